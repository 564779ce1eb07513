/** Which frames of an atlas a preview shows. */
import { codexV1SpriteLayout, codexV2SpriteLayout, type PetSpriteLayout } from '../../../protocol/atlas';

export const spriteLayoutV1 = codexV1SpriteLayout;
export const spriteLayoutV2 = codexV2SpriteLayout;

/**
 * Gives undefined for version 1, for none and for an unknown one. `selectSpriteFrames` takes
 * undefined as the V1 layout.
 */
export const spriteLayoutForVersion = (version: number | undefined): PetSpriteLayout | undefined =>
  version === 2 ? spriteLayoutV2 : undefined;

/** In pixels of the page. */
export const spriteFrameSizes = {
  thumb: { width: 54, height: 58 },
  detail: { width: 144, height: 156 },
  mini: { width: 56, height: 61 },
  face: { width: 30, height: 33 },
} as const;

export type SpriteFrameSize = keyof typeof spriteFrameSizes;

export interface SpriteRun {
  row: number;
  frames: number;
}

/**
 * Rows count from zero, and a run starts at column 0 of its row. `satisfies` checks the shape but
 * keeps the four names, from which `SpritePreviewState` is made.
 */
export const spriteStateAnimations = {
  idle: { row: 0, frames: 6, durationMs: 1650 },
  thinking: { row: 8, frames: 6, durationMs: 1550 },
  wave: { row: 3, frames: 4, durationMs: 1250 },
  happy: { row: 4, frames: 5, durationMs: 1350 },
} as const satisfies Record<string, SpriteRun & { durationMs: number }>;

export type SpritePreviewState = keyof typeof spriteStateAnimations;

export interface SpriteFrameSelection {
  atlasColumns: number;
  atlasRows: number;
  row: number;
  /** From left to right, without gaps. */
  frameColumns: number[];
  animated: boolean;
}

export function selectSpriteFrames(
  layout: PetSpriteLayout | undefined,
  run: SpriteRun,
  preferNeutral = false,
): SpriteFrameSelection {
  const { columns, rows, neutralPose } = layout ?? spriteLayoutV1;
  const atlas = { atlasColumns: columns, atlasRows: rows };
  // The neutral pose stands in only for a run in its own row: with V2, idle in row 0 becomes
  // column 6 alone, while wave in row 3 goes on. A layout without such a pose never matches.
  if (preferNeutral && neutralPose?.row === run.row)
    return { ...atlas, row: run.row, frameColumns: [neutralPose.column], animated: false };
  // Four frames give the columns 0, 1, 2, 3.
  const frameColumns = Array.from({ length: run.frames }, (_, column) => column);
  return { ...atlas, row: run.row, frameColumns, animated: run.frames > 1 };
}
