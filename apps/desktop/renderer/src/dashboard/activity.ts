/** What the charts make of the activity counters. */
import type { DashboardSnapshot } from '../../../protocol/control-center';

export interface Ranked {
  id: string;
  count: number;
}

/** What was counted at all, most first; equal counts keep their order. */
export const ranked = (counts: Record<string, number>): Ranked[] =>
  Object.entries(counts)
    .filter(([, count]) => count > 0)
    .map(([id, count]) => ({ id, count }))
    .sort((a, b) => b.count - a.count);

export const totalOf = (ranking: readonly Ranked[]): number =>
  ranking.reduce((sum, { count }) => sum + count, 0);

export const grouped = (count: number, locale: string): string =>
  count.toLocaleString(locale, { useGrouping: true });

export const donutColours = ['#3b82f6', '#a855f7', '#f97316', '#14b8a6'] as const;
/** Of a circle with a radius of 40. */
export const donutLength = 251.327;

export interface DonutSlice extends Ranked {
  colour: string;
  dash: number;
  /** Where it starts, clockwise from the top, as SVG wants it. */
  offset: number;
}

/** The largest few. They count against everything, so that the ring stays open by the share of the others. */
export function donutSlices(ranking: readonly Ranked[]): DonutSlice[] {
  const total = totalOf(ranking);
  return ranking.slice(0, donutColours.length).map(({ id, count }, at) => ({
    id,
    count,
    colour: donutColours[at] as string,
    dash: (count / total) * donutLength,
    offset: -(totalOf(ranking.slice(0, at)) / total) * donutLength,
  }));
}

export interface CompanionBar extends Ranked {
  label: string;
  /** Absent once the pet has moved out. */
  pet?: DashboardSnapshot['companions'][string] | undefined;
  /** In per cent of the track. */
  width: number;
}

/** The user's own goes by the name that it has from them; a pet that has left is known by its id alone. */
const nameOf = (id: string, { defaultPet, companions }: DashboardSnapshot): string =>
  id === defaultPet.id ? defaultPet.displayName : (companions[id]?.displayName ?? id.replace(/[-_]/g, ' '));

export function companionBars(snapshot: DashboardSnapshot): CompanionBar[] {
  const { activity, companions } = snapshot;
  const shown = ranked(activity.perPetActivityCounts).slice(0, 4);
  const scale = shown[0]?.count ?? 1;
  return shown.map(({ id, count }) => ({
    id,
    count,
    label: nameOf(id, snapshot),
    pet: companions[id],
    width: Math.max(8, Math.round((count / scale) * 100)),
  }));
}

/** The busiest pet's name; the companion's own while nobody has done anything. */
export function topCompanion(snapshot: DashboardSnapshot): string {
  const [first] = ranked(snapshot.activity.perPetActivityCounts);
  return first ? nameOf(first.id, snapshot) : snapshot.defaultPet.displayName;
}
