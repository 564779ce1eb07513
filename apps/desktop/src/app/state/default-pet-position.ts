/** Where the default pet stood: its last place, and its last place on each of the displays it visited lately. */
import { isRecord } from '../../../protocol/check';
import type { DefaultPetPositionState, Position } from '../../../protocol/state';

const maxPerMonitorPositions = 8;

/**
 * Names a display by its geometry, since systems may number displays anew at every start. A display that changes
 * its resolution becomes another one.
 */
export const deriveDisplayKey = (bounds: Position & { width: number; height: number }): string =>
  `${bounds.x},${bounds.y},${bounds.width}x${bounds.height}`;

export const isDisplayKey = (value: unknown): value is string =>
  typeof value === 'string' && /^-?\d+,-?\d+,\d+x\d+$/.test(value);

export function normalizePosition(value: unknown): Position | undefined {
  if (!isRecord(value) || !Number.isFinite(value.x) || !Number.isFinite(value.y)) return undefined;
  // Adding 0 turns -0 into 0, which would otherwise differ from what is read back from the file.
  return { x: Math.round(value.x as number) + 0, y: Math.round(value.y as number) + 0 };
}

export function normalizeDefaultPetPositionState(value: unknown): DefaultPetPositionState {
  if (!isRecord(value)) return {};
  const position = normalizePosition(value.position);
  const stored = isRecord(value.perMonitorPositions) ? Object.entries(value.perMonitorPositions) : [];
  const places = stored.flatMap(([key, place]) => {
    const normalized = isDisplayKey(key) && normalizePosition(place);
    return normalized ? [[key, normalized] as const] : [];
  });
  return positionState(position, places);
}

export function recordDefaultPetPositionState(
  value: unknown,
  position: unknown,
  displayKey: unknown,
): DefaultPetPositionState {
  const state = normalizeDefaultPetPositionState(value);
  const place = normalizePosition(position);
  if (!place) return state;
  if (!isDisplayKey(displayKey)) return { ...state, position: place };
  const others = Object.entries(state.perMonitorPositions ?? {}).filter(([key]) => key !== displayKey);
  return positionState(place, [...others, [displayKey, place]]);
}

export const resetDefaultPetPositionState = (position: unknown): DefaultPetPositionState =>
  positionState(normalizePosition(position), []);

/** Keeps the places recorded last, which stand at the end. */
function positionState(
  position: Position | undefined,
  places: readonly (readonly [string, Position])[],
): DefaultPetPositionState {
  return {
    ...(position && { position }),
    ...(places.length > 0 && {
      perMonitorPositions: Object.fromEntries(places.slice(-maxPerMonitorPositions)),
    }),
  };
}
