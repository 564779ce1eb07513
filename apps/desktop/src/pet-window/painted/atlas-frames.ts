/** The atlases of pets in pieces: frames of the pet on its shadow, for its window, and its outline, for its page. */
import { readdir, rm, stat } from 'node:fs/promises';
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
  let tidied: Promise<void> | undefined;

  async function cut({ atlas, columns, rows }: PetSheet, firstRow: number): Promise<CutPicture> {
    // Not before there is a pet: a second instance comes by here as well.
    tidied ??= keepLatest(folder).catch(() => {});
    await tidied;
    const bytes = await readSpriteBytes(atlas);
    if (!bytes) throw new Error(`${atlas} can't be read`);
    const ground = { drawing: drawGroundShadow(cell), depth: groundShadowDepth };
    return cutPicture(bytes, { columns, rows, firstRow, ground }, folder);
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

/** Two megabytes each: the looks of some weeks. */
const mostKept = 24;

async function keepLatest(folder: string): Promise<void> {
  const names = await readdir(folder);
  const kept = await Promise.all(
    names.map(async name => {
      const path = join(folder, name);
      return { path, usedAt: (await stat(path)).mtimeMs };
    }),
  );
  kept.sort((a, b) => b.usedAt - a.usedAt);
  await Promise.all(kept.slice(mostKept).map(({ path }) => rm(path, { recursive: true, force: true })));
}
