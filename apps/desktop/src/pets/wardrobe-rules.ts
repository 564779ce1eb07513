/** What a wardrobe may say, and which outfit it chooses at a given local time. */
import { isRecord } from '../../protocol/check';
import {
  type OutfitScheduleRule,
  type OutfitScheduleWhen,
  type OutfitWeekday,
  outfitWeekdays,
  type PetOutfit,
  type PetWardrobe,
  type PetWardrobePreference,
} from '../../protocol/wardrobe';

/** The pet's base atlas, addressed like an outfit. */
export const defaultOutfitId = 'default';
/** The choice that follows the schedule. */
export const automaticOutfitChoice = 'auto';
/**
 * Counts the outfits that a creator lists; the default outfit comes on top and is not listed.
 */
export const maxPetOutfits = 16;
/**
 * A creator's schedule with more rules is refused, while a stored one is cut to this length.
 */
export const maxOutfitScheduleRules = 32;

const maxOutfitDisplayNameLength = 40;
const maxWardrobePreferencePets = 256;
const petIdPattern = /^[a-z0-9][a-z0-9_-]{0,63}$/;
/**
 * February has 29 days because a rule names no year, so `02-29` has to be accepted.
 */
const daysPerMonth = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];

/**
 * One to 32 characters, beginning with a lower-case letter or a digit. Dots and slashes fail,
 * which lets an id stand in a file path. The words `default` and `auto` pass here, so a caller
 * that can't take them has to refuse them itself.
 */
export const isSafeOutfitId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z0-9][a-z0-9_-]{0,31}$/.test(value);

// A creator's wardrobe: the first defect refuses it, with a message for the creator.

export function validatePetWardrobe(value: unknown): PetWardrobe {
  if (!isRecord(value)) throw new Error('Pet wardrobe must be an object.');
  const { outfits, schedule } = value;
  if (!Array.isArray(outfits) || outfits.length === 0 || outfits.length > maxPetOutfits)
    throw new Error(`Pet wardrobe must list between 1 and ${maxPetOutfits} outfits.`);
  const accepted: PetOutfit[] = [];
  for (const candidate of outfits) {
    const outfit = validatePetOutfit(candidate);
    // Each outfit is compared with those accepted before it, so the second of two equal ids is the
    // one refused.
    if (accepted.some(({ id }) => id === outfit.id))
      throw new Error(`Pet wardrobe outfit id is duplicated: ${outfit.id}`);
    accepted.push(outfit);
  }
  // The schedule comes last because its rules may name only accepted outfits, or the default one.
  return { outfits: accepted, schedule: validateCreatorSchedule(schedule, accepted) };
}

function validatePetOutfit(value: unknown): PetOutfit {
  if (!isRecord(value)) throw new Error('Pet wardrobe outfit must be an object.');
  const { id, spritesheetPath } = value;
  // Both reserved words have a meaning of their own as a choice, so an outfit with such an id
  // could not be told from them.
  if (!isSafeOutfitId(id) || id === defaultOutfitId || id === automaticOutfitChoice)
    throw new Error('Pet wardrobe outfit id is invalid.');
  // Trimmed before it is measured, so blanks alone count as empty. Anything but a text becomes
  // empty too and fails the same check.
  const displayName = typeof value.displayName === 'string' ? value.displayName.trim() : '';
  if (displayName === '' || displayName.length > maxOutfitDisplayNameLength)
    throw new Error(`Pet wardrobe outfit displayName is invalid: ${id}`);
  // The path has to equal one of two texts built from the id, so `outfits/../cape.svg` is refused
  // without any path being resolved.
  if (spritesheetPath !== `outfits/${id}.webp` && spritesheetPath !== `outfits/${id}.svg`)
    throw new Error(`Pet wardrobe outfit spritesheetPath must be outfits/${id}.webp or outfits/${id}.svg.`);
  return { id, displayName, spritesheetPath };
}

function validateCreatorSchedule(value: unknown, outfits: PetOutfit[]): OutfitScheduleRule[] {
  // Leaving the schedule out is allowed; null is not, and fails the array check below.
  if (value === undefined) return [];
  if (!Array.isArray(value) || value.length > maxOutfitScheduleRules)
    throw new Error(`Pet wardrobe schedule must be an array of at most ${maxOutfitScheduleRules} rules.`);
  // The order of the rules is kept, since the first one that matches decides.
  return value.map(candidate => {
    const rule = parseOutfitScheduleRule(candidate);
    if (!isWardrobeOutfit({ outfits }, rule.outfit))
      throw new Error(`Pet wardrobe schedule references an unknown outfit: ${rule.outfit}`);
    return rule;
  });
}

/** Leaves open whether the pet has the outfit. */
export function parseOutfitScheduleRule(value: unknown): OutfitScheduleRule {
  if (!isRecord(value)) throw new Error('Outfit schedule rule must be an object.');
  const { outfit, enabled, when } = value;
  if (!isSafeOutfitId(outfit)) throw new Error('Outfit schedule rule outfit is invalid.');
  if (enabled !== undefined && typeof enabled !== 'boolean')
    throw new Error('Outfit schedule rule enabled must be a boolean.');
  if (!isRecord(when)) throw new Error('Outfit schedule rule needs a when object.');
  // Copies the known conditions that are present. Unknown keys are dropped, and a missing
  // condition leaves no key behind, which the count below relies on.
  const conditions: OutfitScheduleWhen = {
    ...(when.time !== undefined && { time: parseTimeWindow(when.time) }),
    ...(when.days !== undefined && { days: parseDays(when.days) }),
    ...(when.dates !== undefined && { dates: parseDateWindow(when.dates) }),
  };
  // A rule without conditions would match at every moment and hide all rules after it.
  if (Object.keys(conditions).length === 0)
    throw new Error('Outfit schedule rule needs at least one condition.');
  // A rule counts as enabled unless it says false, so `enabled: true` is left out and equal rules
  // are stored alike.
  return { outfit, when: conditions, ...(enabled === false && { enabled }) };
}

function parseTimeWindow(value: unknown): { from: string; to: string } {
  if (isRecord(value)) {
    const { from, to } = value;
    // Equal ends are refused because the matcher would take them for a window over midnight: from
    // 08:00 to 08:00 no minute is both before 480 and at or after 480, so the whole day would
    // match.
    if (clockMinutes(from) !== undefined && clockMinutes(to) !== undefined && from !== to)
      return { from: from as string, to: to as string };
  }
  throw new Error('Outfit schedule time must have different from/to values in HH:MM.');
}

function parseDays(value: unknown): OutfitWeekday[] {
  if (!Array.isArray(value) || value.length === 0 || value.some(day => !outfitWeekdays.includes(day)))
    throw new Error('Outfit schedule days must be a non-empty list of sun..sat.');
  // Filtering the week instead of the input puts the days in week order and drops duplicates: sat,
  // sun, sat becomes sun, sat.
  return outfitWeekdays.filter(day => value.includes(day));
}

function parseDateWindow(value: unknown): { from: string; to: string } {
  if (isRecord(value)) {
    const { from, to } = value;
    // Equal ends are fine here, unlike for times, because the last day is included: `02-29` to
    // `02-29` is one day. A start after the end runs over the turn of the year.
    if (monthDay(from) !== undefined && monthDay(to) !== undefined)
      return { from: from as string, to: to as string };
  }
  throw new Error('Outfit schedule dates must have from/to values in MM-DD.');
}

/** Minutes since midnight of a text `HH:MM`. */
function clockMinutes(value: unknown): number | undefined {
  const [, hours, minutes] = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(typeof value === 'string' ? value : '') ?? [];
  // `22:30` gives 22 × 60 + 30 = 1350. A text that doesn't fit leaves `hours` undefined.
  return hours === undefined ? undefined : Number(hours) * 60 + Number(minutes);
}

/** Month × 100 + day of a text `MM-DD`, so that dates compare as numbers. */
function monthDay(value: unknown): number | undefined {
  const [, month, day] = /^(\d{2})-(\d{2})$/.exec(typeof value === 'string' ? value : '') ?? [];
  // Month 00 looks up index -1 and month 13 index 12, and a text that didn't fit looks up NaN; all
  // three find undefined and are refused below.
  const longest = daysPerMonth[Number(month) - 1];
  if (longest === undefined || Number(day) < 1 || Number(day) > longest) return undefined;
  return Number(month) * 100 + Number(day);
}

// The owner's stored choices: what is defective is dropped, the rest stays.

export function normalizeOutfitSchedule(value: unknown): OutfitScheduleRule[] | undefined {
  // Undefined means that the owner has no schedule, so the creator's applies. An empty list is a
  // schedule of its own and is kept.
  if (!Array.isArray(value)) return undefined;
  // Cut before the rules are read, so a defective rule among the first 32 still uses up a place.
  return value.slice(0, maxOutfitScheduleRules).flatMap(candidate => {
    try {
      return [parseOutfitScheduleRule(candidate)];
    } catch {
      return [];
    }
  });
}

export function normalizePetWardrobePreference(value: unknown): PetWardrobePreference | undefined {
  if (!isRecord(value)) return undefined;
  const schedule = normalizeOutfitSchedule(value.schedule);
  const preference = {
    ...(isSafeOutfitId(value.outfit) && { outfit: value.outfit }),
    ...(schedule && { schedule }),
  };
  // An empty schedule still makes a preference, because its key is present.
  return Object.keys(preference).length > 0 ? preference : undefined;
}

export function normalizePetWardrobePreferences(
  value: unknown,
): Record<string, PetWardrobePreference> | undefined {
  if (!isRecord(value)) return undefined;
  const kept = Object.entries(value)
    .slice(0, maxWardrobePreferencePets)
    .flatMap(([petId, stored]) => {
      // An id that doesn't fit the pattern loses its entry, however good the stored choice is.
      const preference = petIdPattern.test(petId) && normalizePetWardrobePreference(stored);
      return preference ? [[petId, preference] as const] : [];
    });
  return kept.length > 0 ? Object.fromEntries(kept) : undefined;
}

// What is worn when.

/** The host's local time. */
export interface LocalTime {
  /** Sunday is 0. */
  weekday: number;
  hours: number;
  minutes: number;
  /** January is 1. */
  month: number;
  day: number;
}

export const localTimeOf = (date: Date): LocalTime => ({
  weekday: date.getDay(),
  hours: date.getHours(),
  minutes: date.getMinutes(),
  month: date.getMonth() + 1,
  day: date.getDate(),
});

/**
 * The owner's schedule replaces the creator's as a whole; the two are not merged. An empty one
 * replaces it too, which leaves the default outfit.
 */
export const getEffectiveOutfitSchedule = (
  wardrobe: PetWardrobe,
  preference?: PetWardrobePreference,
): OutfitScheduleRule[] => preference?.schedule ?? wardrobe.schedule;

/**
 * The default outfit belongs to each wardrobe though none lists it.
 */
export const isWardrobeOutfit = ({ outfits }: Pick<PetWardrobe, 'outfits'>, id: unknown): boolean =>
  id === defaultOutfitId || outfits.some(outfit => outfit.id === id);

/** Days count by the calendar, also in a time window that began the evening before. */
export function matchesOutfitScheduleWhen(
  { days, time, dates }: OutfitScheduleWhen,
  now: LocalTime,
): boolean {
  if (days && !days.includes(outfitWeekdays[now.weekday] as OutfitWeekday)) return false;
  if (time) {
    const [from, to] = [clockMinutes(time.from), clockMinutes(time.to)];
    if (from === undefined || to === undefined) return false;
    const minute = now.hours * 60 + now.minutes;
    // The start is inside and the end outside. From 22:00 to 07:00 is 1320 to 420, so the window
    // runs over midnight: 23:00 is 1380 and matches, while noon, 720, is both before 1320 and at
    // or after 420 and doesn't.
    if (from < to ? minute < from || minute >= to : minute < from && minute >= to) return false;
  }
  if (dates) {
    const [from, to] = [monthDay(dates.from), monthDay(dates.to)];
    if (from === undefined || to === undefined) return false;
    const today = now.month * 100 + now.day;
    // Built like the time window, but the last day is inside. From 12-15 to 01-02 is 1215 to 102:
    // 1231 and 102 match, 103 doesn't.
    if (from <= to ? today < from || today > to : today < from && today > to) return false;
  }
  return true;
}

/** The first rule that counts now, or -1. */
export const findActiveOutfitRuleIndex = (
  wardrobe: PetWardrobe,
  schedule: readonly OutfitScheduleRule[],
  now: LocalTime,
): number =>
  schedule.findIndex(
    ({ enabled, outfit, when }) =>
      enabled !== false && isWardrobeOutfit(wardrobe, outfit) && matchesOutfitScheduleWhen(when, now),
  );

/** The outfit that the schedule alone chooses. */
export const findScheduledOutfitId = (
  wardrobe: PetWardrobe,
  schedule: readonly OutfitScheduleRule[],
  now: LocalTime,
): string => schedule[findActiveOutfitRuleIndex(wardrobe, schedule, now)]?.outfit ?? defaultOutfitId;

export function resolveWornOutfitId(
  wardrobe: PetWardrobe | undefined,
  preference: PetWardrobePreference | undefined,
  now: LocalTime,
): string {
  if (!wardrobe) return defaultOutfitId;
  // A chosen outfit wins over the schedule. One that the wardrobe doesn't have is passed over, so
  // the schedule decides again.
  if (preference?.outfit !== undefined && isWardrobeOutfit(wardrobe, preference.outfit))
    return preference.outfit;
  return findScheduledOutfitId(wardrobe, getEffectiveOutfitSchedule(wardrobe, preference), now);
}
