/** The picture that stands for the pet now, and which part of it the styles show. */
import type { PetSheet } from '../../protocol/pet-page';

export type Size = { width: number; height: number };

export interface ShownSprite {
  element: HTMLElement;
  /** As shown, after every transform. */
  rect: DOMRect;
  /** As laid out, which is the size of a frame. */
  frame: Size;
  /** None where the styles don't tell. */
  background: (Size & PetSheet & { x: number; y: number }) | undefined;
  /** A plugin's, with all its frames in one row. */
  isStrip: boolean;
}

/** The first that is there is what people see. */
const selectors = [
  '.pet-shell .plugin-sprite-override',
  '.pet-shell .installed-sprite',
  '.pet-shell .sprite',
];

export function findShownSprite(): ShownSprite | undefined {
  const found = selectors.map(selector => document.querySelector<HTMLElement>(selector));
  const element = found.find(candidate => candidate !== null);
  const rect = element?.getBoundingClientRect();
  if (!element || !rect || rect.width <= 0 || rect.height <= 0) return undefined;
  const frame = { width: element.offsetWidth, height: element.offsetHeight };
  return {
    element,
    rect,
    frame,
    background: readBackground(getComputedStyle(element), frame),
    isStrip: element === found[0],
  };
}

function readBackground(style: CSSStyleDeclaration, frame: Size): ShownSprite['background'] {
  const atlas = parseCssBackgroundImageUrl(style.backgroundImage);
  const x = parseCssPixelLength(style.backgroundPositionX);
  const y = parseCssPixelLength(style.backgroundPositionY);
  const size = parseCssBackgroundSize(style.backgroundSize);
  if (atlas === undefined || x === undefined || y === undefined || !size) return undefined;
  const columns = Math.round(size.width / frame.width);
  const rows = Math.round(size.height / frame.height);
  return { atlas, columns, rows, x, y, ...size };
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

export function parseCssBackgroundSize(value: string): Size | undefined {
  const [width, height, ...more] = value.trim().split(/\s+/).map(parseCssPixelLength);
  return more.length === 0 && width && height && width > 0 && height > 0 ? { width, height } : undefined;
}
