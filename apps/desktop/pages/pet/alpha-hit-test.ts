/**
 * Whether the pet is drawn at a point. Reads which pixel of its atlas the styles show there. Whenever that can't be
 * told, the point counts as the pet, so that it never becomes unreachable.
 */
import type { SpriteSheet } from './sprite-sheet';

export interface PetAlphaHitTester {
  isOpaqueAt(clientX: number, clientY: number): boolean;
}

/** Kept of the sheets that were shown before. */
const mostSheetBytes = 8 * 1024 * 1024;

/** The first that is there is what people see. */
const shownSprites = [
  '.pet-shell .plugin-sprite-override',
  '.pet-shell .installed-sprite',
  '.pet-shell .sprite',
];

export function createPetAlphaHitTester(load: (url: string) => Promise<SpriteSheet>): PetAlphaHitTester {
  const sheetOf = createSheetCache(load);

  function isOpaqueAt(clientX: number, clientY: number): boolean {
    const sprite = shownSprites
      .map(selector => document.querySelector<HTMLElement>(selector))
      .find(element => element !== null);
    const rect = sprite?.getBoundingClientRect();
    if (!sprite || !rect || rect.width <= 0 || rect.height <= 0) return true;
    if (clientX < rect.left || clientX >= rect.right || clientY < rect.top || clientY >= rect.bottom)
      return false;
    const background = readBackground(getComputedStyle(sprite));
    const sheet = background && sheetOf(background.url);
    if (!sheet) return true;
    const { x, y } = mapClientPointToSpritePixel({
      clientX,
      clientY,
      rect,
      element: { width: sprite.offsetWidth, height: sprite.offsetHeight },
      background,
      image: sheet,
      flipped: document.documentElement.dataset.flipX === 'true',
    });
    return sheet.isOpaqueNear(x, y);
  }

  return {
    isOpaqueAt(clientX, clientY) {
      try {
        return isOpaqueAt(clientX, clientY);
      } catch {
        return true;
      }
    },
  };
}

/** Loads a sheet once. What failed isn't tried again while the page lives. */
function createSheetCache(load: (url: string) => Promise<SpriteSheet>) {
  /** Least recently used first; `undefined` while loading and after a failure. */
  const sheets = new Map<string, SpriteSheet | undefined>();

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

  return (url: string): SpriteSheet | undefined => {
    const sheet = sheets.get(url);
    if (sheet) keep(url, sheet);
    else if (!sheets.has(url)) {
      sheets.set(url, undefined);
      load(url).then(
        loaded => keep(url, loaded),
        () => {},
      );
    }
    return sheet;
  };
}

interface Background {
  url: string;
  x: number;
  y: number;
  width: number;
  height: number;
}

function readBackground(style: CSSStyleDeclaration): Background | undefined {
  const url = parseCssBackgroundImageUrl(style.backgroundImage);
  const x = parseCssPixelLength(style.backgroundPositionX);
  const y = parseCssPixelLength(style.backgroundPositionY);
  const size = parseCssBackgroundSize(style.backgroundSize);
  return url === undefined || x === undefined || y === undefined || !size
    ? undefined
    : { url, x, y, ...size };
}

export function parseCssBackgroundImageUrl(value: string): string | undefined {
  const [, double, single, bare] =
    /^\s*url\(\s*(?:"([^"]*)"\s*|'([^']*)'\s*|([^"')][^)]*?)\s*)\)\s*$/.exec(value) ?? [];
  return double || single || bare || undefined;
}

export function parseCssPixelLength(value: string): number | undefined {
  const [, pixels] = /^\s*(-?\d+(?:\.\d+)?)px\s*$/.exec(value) ?? [];
  return pixels === undefined ? undefined : Number(pixels);
}

export function parseCssBackgroundSize(value: string): { width: number; height: number } | undefined {
  const [width, height, ...more] = value.trim().split(/\s+/).map(parseCssPixelLength);
  return more.length === 0 && width && height && width > 0 && height > 0 ? { width, height } : undefined;
}

type Box = { width: number; height: number };

export interface SpritePoint {
  clientX: number;
  clientY: number;
  /** The sprite as shown, after every transform. */
  rect: Box & { left: number; top: number };
  /** The sprite as laid out. */
  element: Box;
  background: Box & { x: number; y: number };
  image: Box;
  flipped: boolean;
}

/** Works through shares of the shown box, so that neither size nor mirroring matters. */
export function mapClientPointToSpritePixel(point: SpritePoint): { x: number; y: number } {
  const { rect, element, background, image } = point;
  const across = (point.clientX - rect.left) / rect.width;
  // The left edge of a mirrored sprite is the last column of its frame, not the first of the next one.
  const shareX = Math.min(point.flipped ? 1 - across : across, 1 - 1e-9);
  const shareY = (point.clientY - rect.top) / rect.height;
  return {
    x: Math.floor((shareX * element.width - background.x) * (image.width / background.width)),
    y: Math.floor((shareY * element.height - background.y) * (image.height / background.height)),
  };
}
