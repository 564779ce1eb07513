/**
 * Where people have their pets, for each arrangement of displays: after a game's resolution or a projector, all of them
 * stand there again. Walks change nothing here.
 */
import type { DesktopWindow, Displays, Point } from '../platform';

export interface OwnPlaces {
  /** None while the displays stand as they never did since the pet was there. */
  ownPlaceOf(window: DesktopWindow): Point | undefined;
  keepPlace(window: DesktopWindow, place: Point): void;
  /** False until the pet's place is kept for them: some desktops move every window with their displays. */
  areDisplaysAsBefore(window: DesktopWindow): boolean;
}

export function createOwnPlaces(displays: Pick<Displays, 'all'>): OwnPlaces {
  const known = new WeakMap<DesktopWindow, { latest: string; places: Map<string, Point> }>();
  const arrangement = () =>
    JSON.stringify(displays.all().map(({ bounds, workArea, scale }) => [bounds, workArea, scale]));
  return {
    ownPlaceOf: window => known.get(window)?.places.get(arrangement()),
    keepPlace(window, place) {
      const latest = arrangement();
      const places = known.get(window)?.places ?? new Map<string, Point>();
      known.set(window, { latest, places: places.set(latest, place) });
    },
    areDisplaysAsBefore: window => known.get(window)?.latest === arrangement(),
  };
}
