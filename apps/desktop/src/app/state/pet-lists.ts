/** The lists and maps in which people arrange their pets: the pool, the pins, the mirrored ones. */
import { isRecord } from '../../../protocol/check';
import { maxPinnedPets, maxPooledPets } from '../../../protocol/preferences';
import type { Position } from '../../../protocol/state';
import { isSafePetId } from '../../pets';
import { normalizePosition } from './default-pet-position';

export const normalizePetPoolOrder = (value: unknown): string[] | undefined =>
  safePetIds(value, maxPooledPets);

export const normalizePinnedPetIds = (value: unknown): string[] | undefined =>
  safePetIds(value, maxPinnedPets);

export function normalizePinnedPetPositions(value: unknown): Record<string, Position> | undefined {
  if (!isRecord(value)) return undefined;
  return filledMap(
    Object.entries(value).flatMap(([petId, place]) => {
      const position = isSafePetId(petId) && normalizePosition(place);
      return position ? [[petId, position] as const] : [];
    }),
  );
}

/** Keeps the places of pinned pets alone, so that no way of unpinning leaves one behind. */
export const prunePinnedPetPositions = (
  positions: Record<string, Position> | undefined,
  pinnedPets: readonly string[] | undefined,
): Record<string, Position> | undefined =>
  filledMap(Object.entries(positions ?? {}).filter(([petId]) => pinnedPets?.includes(petId)));

export function normalizePetHorizontalFlip(value: unknown): Record<string, true> | undefined {
  if (!isRecord(value)) return undefined;
  return filledMap(
    Object.entries(value).filter(
      (entry): entry is [string, true] => isFlippable(entry[0]) && entry[1] === true,
    ),
  );
}

export function togglePetHorizontalFlipMap(
  current: Record<string, true> | undefined,
  petId: string,
): Record<string, true> | undefined {
  if (!isFlippable(petId)) throw new Error(`Invalid pet id for horizontal flip: ${petId}`);
  const { [petId]: _, ...others } = current ?? {};
  return normalizePetHorizontalFlip(entryOf(current, petId) ? others : { ...others, [petId]: true });
}

/** The built-in pet has no folder but can be mirrored. */
const isFlippable = (petId: string): boolean => petId === 'builtin' || isSafePetId(petId);

function safePetIds(value: unknown, most: number): string[] | undefined {
  if (!Array.isArray(value)) return undefined;
  const ids = value.flatMap(entry => (typeof entry === 'string' ? [entry.trim()] : [])).filter(isSafePetId);
  return ids.length > 0 ? [...new Set(ids)].slice(0, most) : undefined;
}

/** What a map holds for a pet. One with the id "constructor" would else find something in every object. */
export const entryOf = <T>(map: Readonly<Record<string, T>> | undefined, petId: string): T | undefined =>
  map && Object.hasOwn(map, petId) ? map[petId] : undefined;

/** Empty maps are left out of the document. */
const filledMap = <T>(entries: readonly (readonly [string, T])[]): Record<string, T> | undefined =>
  entries.length > 0 ? Object.fromEntries(entries) : undefined;
