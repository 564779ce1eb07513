/** How the frames of an atlas lie: a grid, with a row for each animation. */

export interface PetSpriteLayout {
  version: 1 | 2;
  frameWidth: number;
  frameHeight: number;
  columns: number;
  rows: number;
  /** A still frame for a pet that shall not move. */
  neutralPose?: AtlasCell;
  /** Another number when the pet's files are others, so that no page shows a picture that it has kept. */
  edition?: number;
}

export type AtlasCell = { row: number; column: number };

export const codexV1SpriteLayout: PetSpriteLayout = Object.freeze({
  version: 1,
  frameWidth: 192,
  frameHeight: 208,
  columns: 8,
  rows: 9,
});

export const codexV2SpriteLayout: PetSpriteLayout = Object.freeze({
  ...codexV1SpriteLayout,
  version: 2,
  rows: 11,
  neutralPose: Object.freeze({ row: 0, column: 6 }),
});
