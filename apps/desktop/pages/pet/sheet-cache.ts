/** The atlases that the page shows, and showed lately, as bits. */
import type { PageHost } from '../../protocol/bridge';
import { petSpriteBytes } from '../../protocol/pet-page';
import { decodeSpriteSheet, type SpriteSheet } from './sprite-sheet';

/** None while it loads, and when it can't be read. */
export type SheetOf = (url: string) => SpriteSheet | undefined;

/** Kept of the sheets that were shown before. */
const mostSheetBytes = 8 * 1024 * 1024;

/** Loads a sheet once, and says when it is there. What failed isn't tried again while the page lives. */
export function createSheetCache(host: PageHost, arrived: () => void): SheetOf {
  /** Least recently used first; `undefined` while loading and after a failure. */
  const sheets = new Map<string, SpriteSheet | undefined>();

  async function load(url: string): Promise<void> {
    const bytes = await host.request(petSpriteBytes, url);
    if (!bytes?.length) return;
    keep(url, await decodeSpriteSheet(bytes));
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

  return url => {
    const sheet = sheets.get(url);
    if (sheet) keep(url, sheet);
    else if (!sheets.has(url)) {
      sheets.set(url, undefined);
      load(url).catch(() => {});
    }
    return sheet;
  };
}
