/** The atlases that the page shows, and showed lately, as bits. */
import type { PageHost } from '../../protocol/bridge';
import { type PetSheet, petDrawnPixels } from '../../protocol/pet-page';
import { createSpriteSheet, type SpriteSheet } from '../../protocol/sprite-sheet';

/** None while it loads, and when it can't be read. */
export type SheetOf = (picture: PetSheet) => SpriteSheet | undefined;

/** Kept of the sheets that were shown before. */
const mostSheetBytes = 8 * 1024 * 1024;

/** Loads a sheet once, and says when it is there. What failed isn't tried again while the page lives. */
export function createSheetCache(host: PageHost, arrived: () => void): SheetOf {
  /** Least recently used first; `undefined` while loading and after a failure. */
  const sheets = new Map<string, SpriteSheet | undefined>();

  async function load({ atlas, columns, rows }: PetSheet): Promise<void> {
    const drawn = await host.request(petDrawnPixels, { atlas, columns, rows });
    if (!drawn) return;
    keep(atlas, createSpriteSheet(drawn));
    arrived();
  }

  function keep(url: string, sheet: SpriteSheet): void {
    sheets.delete(url);
    sheets.set(url, sheet);
    let bytes = [...sheets.values()].reduce((sum, kept) => sum + (kept?.byteLength ?? 0), 0);
    for (const [old, kept] of sheets) {
      if (bytes <= mostSheetBytes) return;
      if (!kept || kept === sheet) continue;
      sheets.delete(old);
      bytes -= kept.byteLength;
    }
  }

  return picture => {
    const { atlas } = picture;
    const sheet = sheets.get(atlas);
    if (sheet) keep(atlas, sheet);
    else if (!sheets.has(atlas)) {
      sheets.set(atlas, undefined);
      load(picture).catch(() => {});
    }
    return sheet;
  };
}
