/** The orb that breathes around a pet in a practice. The page tells how it looks, and its window shows it. */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type SessionOrbLook, sessionOrb } from '../../../protocol/practice';
import type { Log } from '../../log';
import type { DesktopWindow, Glow, Page, Platform } from '../../platform';
import { cutPicture } from './cut-picture';

export interface OrbDeps {
  bridge: Platform['bridge'];
  log: Log;
  assetsFolder: string;
  /** For the pieces of its picture. */
  folder: string;
}

type Pictures = Pick<Glow, 'bodies' | 'lights' | 'ring'>;

/** Of the picture that `orb.ts` of the pets' rig draws. */
const moments = 8;
const pictureReach = 1.22;
/** The clouds need so long to come round. */
const roundMs = 16_000;
/** The page tells the next look sooner than that. */
const glideMs = 260;

/** The start is over by then, and hardly anybody has begun a practice yet. */
const calmAfterMs = 60_000;

/** How much of its radius the ball fills when it is empty, and by how much it grows. */
const emptySize = 0.84;
const growth = 0.13;

export function createOrbs({ bridge, log, assetsFolder, folder }: OrbDeps): (window: DesktopWindow) => void {
  const windows = new Map<Page, { window: DesktopWindow; turn: number }>();
  let pictures: Promise<Pictures> | undefined;

  /** They stay on the disk: only the very first time takes long. */
  function getPictures(): Promise<Pictures> {
    pictures ??= cut().catch(error => {
      pictures = undefined;
      throw error;
    });
    return pictures;
  }

  async function cut(): Promise<Pictures> {
    const bytes = await readFile(join(assetsFolder, 'orb.webp'));
    const pieces = await cutPicture(bytes, { columns: moments + 1, rows: 2, firstRow: 0 }, folder);
    const [bodies, lights, [ring = '']] = await Promise.all([
      pieces.filesOf(0, 0, moments),
      pieces.filesOf(1, 0, moments),
      pieces.filesOf(1, moments, 1),
    ]);
    return { bodies, lights, ring };
  }

  bridge.on(sessionOrb, async (sender, look) => {
    const entry = windows.get(sender);
    if (!entry) return;
    const turn = ++entry.turn;
    try {
      const glow = look && glowOf(look, await getPictures());
      if (turn === entry.turn) entry.window.setGlow(glow);
    } catch (error) {
      log.error('pet.window', 'a practice goes on without its orb', error, { windowId: entry.window.id });
    }
  });

  return window => {
    windows.set(window.page, { window, turn: 0 });
    // Whoever needs them hears why they aren't there.
    const timer = setTimeout(() => getPictures().catch(() => {}), calmAfterMs).unref();
    window.on('closed', () => {
      clearTimeout(timer);
      windows.delete(window.page);
    });
  };
}

function glowOf(
  { radius, breath, bottom, tint, energy, still, rippledAt }: SessionOrbLook,
  pictures: Pictures,
): Glow {
  const widthAt = (fullness: number) => 2 * pictureReach * radius * (emptySize + growth * fullness);
  return {
    ...pictures,
    roundMs: still ? 0 : roundMs,
    widest: widthAt(1),
    width: widthAt(breath),
    bottom,
    tint,
    opacity: energy,
    ringStartsAt: rippledAt,
    withinMs: glideMs,
  };
}
