/** The atlases of pets in pieces: frames of the pet on its shadow, for its window, and its outline, for its page. */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { DrawnPixels, PetSheet } from '../../../protocol/pet-page';
import { defaultPetSprite, type ReadSpriteBytes } from '../../pets';
import { drawGroundShadow, groundShadowDepth } from '../page';
import { type CutPicture, cutPicture } from './cut-picture';

/** Cells of an atlas, from one on to the right. */
export interface AtlasCells extends PetSheet {
  row: number;
  column: number;
  count: number;
}

export interface AtlasFrames {
  /** Answers their files. An atlas is cut once, and whole: reading it takes as long for one cell as for all. */
  framesOf(cells: AtlasCells): Promise<string[]>;
  drawnPixelsOf(sheet: PetSheet): Promise<DrawnPixels>;
}

const cell = { width: defaultPetSprite.frameWidth, height: defaultPetSprite.frameHeight };

export function createAtlasFrames(folder: string, readSpriteBytes: ReadSpriteBytes): AtlasFrames {
  const atlases = new Map<string, Promise<CutPicture>>();
  let emptied: Promise<void> | undefined;
  let cuts = 0;

  async function cut({ atlas, columns, rows }: PetSheet, firstRow: number): Promise<CutPicture> {
    const own = join(folder, `${++cuts}`);
    // The last run has left its own. Not before there is a pet: a second instance comes by here as well.
    emptied ??= rm(folder, { recursive: true, force: true });
    await emptied;
    const bytes = await readSpriteBytes(atlas);
    if (!bytes) throw new Error(`${atlas} can't be read`);
    const ground = { drawing: drawGroundShadow(cell), depth: groundShadowDepth };
    return cutPicture(bytes, { columns, rows, firstRow, ground }, own);
  }

  async function ask<Answer>(
    sheet: PetSheet,
    firstRow: number,
    question: (atlas: CutPicture) => Promise<Answer>,
  ): Promise<Answer> {
    const name = [sheet.atlas, sheet.columns, sheet.rows].join();
    const cutting = atlases.get(name) ?? cut(sheet, firstRow);
    atlases.set(name, cutting);
    try {
      return await question(await cutting);
    } catch (error) {
      atlases.delete(name);
      throw error;
    }
  }

  return {
    framesOf: ({ row, column, count, ...sheet }) =>
      ask(sheet, row, atlas => atlas.filesOf(row, column, count)),
    drawnPixelsOf: sheet => ask(sheet, 0, atlas => atlas.drawnPixels()),
  };
}
