/**
 * Where people have their pets, for each arrangement of displays: after a game's resolution or a projector, all of them
 * stand there again, also when the program has ended meanwhile. Walks change nothing here.
 */
import { type Checked, mapOf, number, record, text } from '../../protocol/check';
import { openStoreFile } from '../files';
import type { Log } from '../log';
import type { DesktopWindow, Displays, Point } from '../platform';
import { samePoint } from './geometry';

const petPlaces = record({ latest: text(), places: mapOf(record({ x: number, y: number })) });
type PetPlaces = Checked<typeof petPlaces>;
const isSaved = record({ pets: mapOf(petPlaces) });
type Saved = Checked<typeof isSaved>;

/** Of each pet. The oldest make room. */
const mostArrangements = 12;

export interface OwnPlaces {
  /** None while the displays stand as they never did since the pet was there. */
  ownPlaceOf(window: DesktopWindow): Point | undefined;
  /** On the displays that were there then. */
  lastPlaceOf(window: DesktopWindow): Point | undefined;
  /** With the pet's name, this and its later places outlast the program. */
  keepPlace(window: DesktopWindow, place: Point, name?: string): void;
  /** False until the pet's place is kept for them: some desktops move every window with their displays. */
  areDisplaysAsBefore(window: DesktopWindow): boolean;
  /** Where a pet that last stood at `last` comes back: displays may have changed since. One without a last place is new. */
  findPlaceAgain(name: string, last: Point | undefined): Point | undefined;
  /** For a pet whose only place is here: it has one for as long as nobody forgets it. */
  findOnlyPlace(name: string): Point | undefined;
  forgetPlace(name: string): void;
}

export function createOwnPlaces(
  displays: Pick<Displays, 'all'>,
  saved?: { path: string; log: Log },
): OwnPlaces {
  const known = new WeakMap<DesktopWindow, PetPlaces>();
  const names = new WeakMap<DesktopWindow, string>();
  const file =
    saved &&
    openStoreFile<Saved>(saved.path, {
      log: saved.log,
      what: 'places',
      read: document => (isSaved(document) ? document : undefined),
    });
  let pets: Saved['pets'] | undefined;

  const screens = () => JSON.stringify(displays.all().map(({ bounds, scale }) => [bounds, scale]));
  /** A panel may come later than the pets. */
  const arrangement = () => `${screens()} ${JSON.stringify(displays.all().map(({ workArea }) => workArea))}`;

  function savedPets(): Saved['pets'] {
    try {
      pets ??= file?.read()?.pets ?? {};
    } catch (error) {
      saved?.log.error('pet.window', 'places not read', error);
    }
    return pets ?? {};
  }

  /** A full disk keeps no pet from moving. */
  function save(next: Saved['pets']): void {
    const before = savedPets();
    pets = next;
    try {
      if (file) pets = file.save({ pets: next }, { pets: before }).pets;
    } catch (error) {
      saved?.log.error('pet.window', 'places not saved', error);
    }
  }

  function forgetPlace(name: string): void {
    const { [name]: pet, ...others } = savedPets();
    if (pet) save(others);
  }

  return {
    ownPlaceOf: window => known.get(window)?.places[arrangement()],
    lastPlaceOf(window) {
      const { latest = '', places = {} } = known.get(window) ?? {};
      return places[latest];
    },
    keepPlace(window, place, name = names.get(window)) {
      const latest = arrangement();
      const before = known.get(window) ?? (name === undefined ? undefined : savedPets()[name]);
      const { [latest]: last, ...others } = before?.places ?? {};
      const isNews = before?.latest !== latest || !last || !samePoint(last, place);
      const places = Object.fromEntries(
        [...Object.entries(others), [latest, place]].slice(-mostArrangements),
      );
      known.set(window, { latest, places });
      if (name === undefined) return;
      names.set(window, name);
      if (isNews) save({ ...savedPets(), [name]: { latest, places } });
    },
    areDisplaysAsBefore: window => known.get(window)?.latest === arrangement(),
    findPlaceAgain(name, last) {
      if (!last) forgetPlace(name);
      const pet = savedPets()[name];
      return last && pet && !pet.latest.startsWith(`${screens()} `)
        ? (pet.places[arrangement()] ?? last)
        : last;
    },
    findOnlyPlace(name) {
      const { latest = '', places = {} } = savedPets()[name] ?? {};
      return places[arrangement()] ?? places[latest];
    },
    forgetPlace,
  };
}
