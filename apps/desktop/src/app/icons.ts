/** The program's pictures for the tray and its windows, drawn by itself where their files are missing. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Bitmap, Picture } from '../platform';

export interface Icons {
  createTrayIcon(): Picture;
  createAppIcon(): Picture;
}

/** `application` is the folder in which `assets` lies. */
export function createIcons(application: string): Icons {
  const load = (kind: string, fileName: string): Picture => {
    const path = join(application, 'assets', fileName);
    if (isWholePng(path)) return { path };
    console.error(
      `Burrowly ${kind} icon asset could not be loaded from ${path}; using generated fallback icon.`,
    );
    return { bitmap: drawFallbackIcon() };
  };
  let appIcon: Picture | undefined;
  return {
    createTrayIcon: () => load('tray', 'tray-icon.png'),
    createAppIcon: () => (appIcon ??= load('app', 'app-icon.png')),
  };
}

/** Without this look, a damaged file would leave the program without its tray icon, and so out of reach. */
function isWholePng(path: string): boolean {
  try {
    const text = readFileSync(path, 'latin1');
    return text.startsWith('\x89PNG\r\n\x1a\n') && text.endsWith('IEND\xaeB`\x82');
  } catch {
    return false;
  }
}

const size = 32;
const dark = [17, 24, 39, 255];
const light = [249, 250, 251, 255];

/** A small face: light eyes and a smile on a dark rounded square. */
export function drawFallbackIcon(): Bitmap {
  const data = new Uint8Array(size * size * 4);
  const paint = (colour: number[], covers: (x: number, y: number) => boolean) => {
    for (let y = 0; y < size; y++)
      for (let x = 0; x < size; x++) if (covers(x, y)) data.set(colour, (y * size + x) * 4);
  };
  const disc = (centreX: number, centreY: number, radius: number) => (x: number, y: number) =>
    (x - centreX) ** 2 + (y - centreY) ** 2 <= radius ** 2;

  const isBetweenCorners = (place: number) => place >= 8 && place <= 23;
  const corners = [8, 23].flatMap(y => [8, 23].map(x => disc(x, y, 8)));
  paint(dark, (x, y) => isBetweenCorners(x) || isBetweenCorners(y) || corners.some(corner => corner(x, y)));
  for (const eye of [11, 21]) paint(light, disc(eye, 13, 3));
  for (const eye of [11, 21]) paint(dark, disc(eye, 13, 1));
  for (let x = 10; x <= 22; x++)
    paint(light, disc(x, Math.round(21 + 3 * Math.sin(((x - 10) / 12) * Math.PI)), 1));
  return { width: size, height: size, scale: 1, data };
}
