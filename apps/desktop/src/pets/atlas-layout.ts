/** Where an atlas keeps what: a grid of frames, a row for each animation, and the glances of version 2. */
import {
  type AtlasCell,
  codexV1SpriteLayout,
  codexV2SpriteLayout,
  type PetSpriteLayout,
} from '../../protocol/atlas';
import type { PetMotionState, PetSpriteState } from '../../protocol/reactions';
import type { PetSpriteStateRow } from './animations';

export { type AtlasCell, codexV1SpriteLayout, codexV2SpriteLayout, type PetSpriteLayout };

/** Takes a `pet.json`. The mere presence of `spriteVersionNumber` asks for version 2. */
export function getCodexPetSpriteLayout(petJson: unknown): PetSpriteLayout {
  if (typeof petJson !== 'object' || petJson === null || !Object.hasOwn(petJson, 'spriteVersionNumber'))
    return codexV1SpriteLayout;
  if ((petJson as { spriteVersionNumber: unknown }).spriteVersionNumber === 2) return codexV2SpriteLayout;
  throw new Error('Codex pet spriteVersionNumber must be 2 when provided.');
}

export interface PetSpritePosition {
  row: number;
  startColumn: number;
  /** The column after the last frame; the start column itself for a still frame. */
  endColumn: number;
  animated: boolean;
}

export function getCodexPetSpritePosition(
  layout: PetSpriteLayout,
  { row, frames }: Pick<PetSpriteStateRow, 'row' | 'frames'>,
  useNeutralPose = false,
): PetSpritePosition {
  const still = useNeutralPose && layout.neutralPose?.row === row ? layout.neutralPose.column : undefined;
  return still === undefined
    ? { row, startColumn: 0, endColumn: frames, animated: true }
    : { row, startColumn: still, endColumn: still, animated: false };
}

// Glances: sixteen directions, 0 straight up, growing clockwise.

const gazeDirections = 16;
const firstGazeRow = 9;

const isGazeIndex = (index: number) => Number.isInteger(index) && index >= 0 && index < gazeDirections;

/** The glance that looks the same way once the sprite is mirrored. */
export const mirrorCodexV2GazeIndex = (index: number): number | undefined =>
  isGazeIndex(index) ? (gazeDirections - index) % gazeDirections : undefined;

export function getCodexV2GazeSpritePosition(index: number, flipped = false): AtlasCell | undefined {
  const shown = flipped ? mirrorCodexV2GazeIndex(index) : index;
  if (shown === undefined || !isGazeIndex(shown)) return undefined;
  return {
    row: firstGazeRow + Math.floor(shown / codexV2SpriteLayout.columns),
    column: shown % codexV2SpriteLayout.columns,
  };
}

/** Only a resting pet looks after the pointer. */
export function shouldTrackCodexV2Gaze(pet: {
  spriteVersion: number;
  idleCursorGazeEnabled: boolean;
  paused: boolean;
  reactionState: PetSpriteState;
  motionState: PetMotionState;
  pluginSpriteOverride: boolean;
}): boolean {
  return (
    pet.spriteVersion === 2 &&
    pet.idleCursorGazeEnabled &&
    !pet.paused &&
    pet.reactionState === 'idle' &&
    pet.motionState === 'idle' &&
    !pet.pluginSpriteOverride
  );
}
