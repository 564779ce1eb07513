/** Writes one window's page as a picture that can be laid on any background. */
import { mkdir } from 'node:fs/promises';
import { dirname, isAbsolute } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { pictureLibrary } from '../pets';
import type { DesktopWindow, Displays } from '../platform';
import { frameVisibleContent } from './framing';
import { optionalNumber, type Parameters, requireText } from './parameters';

/**
 * Pixels with alpha up to and including this count as empty when the picture is cut.
 */
const alphaThreshold = 8;
const pointsPerInch = 72;

export interface ScreenshotDeps {
  displays: Displays;
  findWindow(parameters: Parameters): DesktopWindow;
  /** Its page is opaque, so that its picture needs no margin. */
  isFramed(window: DesktopWindow): boolean;
}

/**
 * Width and height are in pixels of the written file, margin included; divided by the scale factor
 * they give points.
 */
export interface Screenshot {
  path: string;
  width: number;
  height: number;
  scaleFactor: number;
}

export async function takeScreenshot(parameters: Parameters, deps: ScreenshotDeps): Promise<Screenshot> {
  const path = requireText(parameters, 'path');
  // Tested before the window is looked up, so a bad path is reported whether or not a window is
  // open.
  if (!isAbsolute(path) || !path.endsWith('.png'))
    throw new Error('Shot path must be an absolute .png path.');
  const window = deps.findWindow(parameters);
  if (!window.isVisible()) throw new Error('The window is not visible.');
  // In points, not pixels. A framed page gets none unless asked for.
  const padding = optionalNumber(parameters, 'padding', {
    usual: deps.isFramed(window) ? 0 : 24,
    min: 0,
    max: 400,
  });
  // Gives the page time to finish drawing after an earlier request; 0 skips the pause.
  await sleep(optionalNumber(parameters, 'settleMs', { usual: 250, min: 0, max: 10_000 }));

  const bitmap = await window.page.capture();
  // The bitmap is in physical pixels, so points must be scaled by the display the window is on: a
  // padding of 24 at scale 2 becomes 48 pixels on each side.
  const scaleFactor = deps.displays.nearestTo(window.getBounds()).scale;
  const framed = frameVisibleContent(bitmap, { padding: padding * scaleFactor, alphaThreshold });
  // Thrown before the folder is made, so an empty capture leaves nothing on disk.
  if (!framed) throw new Error('The capture is fully transparent; the pet has not rendered yet.');

  const { width, height } = framed;
  await mkdir(dirname(path), { recursive: true });
  const sharp = await pictureLibrary();
  // Raw bytes carry no shape, so it is given along. The density grows with the scale, 144 at scale
  // 2, which lets viewers that honour it show the picture at its size in points.
  await sharp(framed.data, { raw: { width, height, channels: 4 } })
    .withDensity(pointsPerInch * scaleFactor)
    .png()
    .toFile(path);
  return { path, width, height, scaleFactor };
}
