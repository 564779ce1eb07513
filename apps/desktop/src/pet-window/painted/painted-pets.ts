/**
 * Pets that their windows show beside a page that sleeps. The page says after each change what its styles would show;
 * what was there stays until the new frames are cut. So no page ever decodes an atlas, and it asks here where its pet is
 * drawn.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { type PetFigures, petDrawnPixels, petFigures, petStaysInPage } from '../../../protocol/pet-page';
import type { Log } from '../../log';
import { defaultPetSprite, type ReadSpriteBytes } from '../../pets';
import type { DesktopWindow, MovingPicture, Page, Platform } from '../../platform';
import { busyDot, groundShadowDepth, type PetRender } from '../page';
import { createAtlasFrames } from './atlas-frames';
import { drawBusyDot } from './busy-dot';

export interface PaintedPetsDeps {
  bridge: Platform['bridge'];
  log: Log;
  /** For the frames, which stay there for the next time. */
  folder: string;
  readSpriteBytes: ReadSpriteBytes;
  /** Its picture may be the reason. */
  notPainted(window: DesktopWindow): void;
}

export interface PaintedPets {
  /** Shows what the window's page says. */
  paintPet(window: DesktopWindow): void;
  /** Has the frames cut while the page is still on its way, and answers when the first ones are there. */
  preparePet(atlas: PetRender['atlas']): Promise<unknown>;
  /** Shows it as it rested when an earlier start showed it, while its page is still on its way. */
  recallPet(window: DesktopWindow, render: PetRender): Promise<void>;
}

interface PaintedPet {
  window: DesktopWindow;
  turn: number;
  /** Names its look, until its page has told how it rests in that. */
  restsIn?: string | undefined;
  opacity?: number;
  lift?: number;
  /** The latest, which may be over. */
  rise?: MovingPicture['rise'];
}

const riseMs = 1100;

export function createPaintedPets(deps: PaintedPetsDeps): PaintedPets {
  const { bridge, log, folder, readSpriteBytes, notPainted } = deps;
  const atlases = createAtlasFrames(join(folder, 'atlases'), readSpriteBytes);
  const pets = new Map<Page, PaintedPet>();
  const lastRest = join(folder, 'last-rest.json');
  let dotFrames: Promise<string[]> | undefined;

  async function picturesOf(
    { pet, busyDot: dot }: PetFigures,
    opacity: number,
    rise: MovingPicture['rise'],
  ): Promise<MovingPicture[]> {
    const pictures: MovingPicture[] = [];
    if (pet) {
      const { frameMs, rounds, startsAt, middle, width, mirrored } = pet;
      const below = pet.height * groundShadowDepth;
      pictures.push({
        layer: 'under',
        frames: await atlases.framesOf(pet),
        frameMs,
        ...(rounds !== undefined && { rounds }),
        startsAt,
        middle,
        bottom: pet.bottom - below,
        width,
        height: pet.height + below,
        mirrored,
        opacity,
        ...(rise && { rise }),
      });
    }
    if (dot) {
      dotFrames ??= drawBusyDot(join(folder, 'busy-dot')).catch(error => {
        dotFrames = undefined;
        throw error;
      });
      pictures.push({
        // Its badge may have gone already.
        layer: 'on',
        frames: await dotFrames,
        frameMs: busyDot.roundMs / busyDot.steps,
        startsAt: 0,
        middle: dot.middle,
        bottom: dot.bottom - dot.size / 2,
        width: dot.size,
        height: dot.size,
        mirrored: false,
        opacity: 1,
      });
    }
    return pictures;
  }

  bridge.on(petFigures, async (sender, figures) => {
    const entry = pets.get(sender);
    if (!entry) return;
    const { window } = entry;
    const turn = ++entry.turn;
    // It walks, falls or looks about already.
    if (figures.pet?.row !== defaultPetSprite.states.idle.row) entry.restsIn = undefined;
    const lift = figures.pet ? (figures.pet.lift ?? 0) : entry.lift;
    if (lift !== undefined && lift !== (entry.lift ?? lift))
      entry.rise = { from: lift - (entry.lift ?? lift), startsAt: Date.now(), lastsMs: riseMs };
    if (lift !== undefined) entry.lift = lift;
    try {
      const end = figures.pet?.opacity ?? 1;
      for (const opacity of fade(entry.opacity, end)) {
        const pictures = await picturesOf(figures, opacity, entry.rise);
        if (turn !== entry.turn) return;
        entry.opacity = opacity;
        window.setMovingPictures(pictures);
        if (opacity !== end) await sleep(fadeStepMs);
      }
      if (entry.restsIn && figures.pet) {
        const rest = { look: entry.restsIn, pet: { ...figures.pet, count: 1, startsAt: 0 } };
        entry.restsIn = undefined;
        await writeFile(lastRest, JSON.stringify(rest)).catch(() => {});
      }
    } catch (error) {
      log.error('pet.window', 'the page shows its pet itself', error, { windowId: window.id });
      window.page.send(petStaysInPage);
      window.setMovingPictures([]);
      notPainted(window);
    }
  });

  bridge.handle(petDrawnPixels, async (sender, sheet) =>
    pets.has(sender) ? atlases.drawnPixelsOf(sheet).catch(() => null) : null,
  );

  return {
    preparePet({ url, layout: { columns, rows } }) {
      const none = { row: 0, column: 0, count: 0 };
      // Whoever needs them hears why they aren't there.
      return atlases.framesOf({ atlas: url, columns, rows, ...none }).catch(() => {});
    },
    async recallPet(window, { cacheKey, reactionState, hasBubble, hasPinned }) {
      const entry = pets.get(window.page);
      if (!entry || entry.turn > 0) return;
      entry.restsIn = reactionState === 'idle' && !hasBubble && !hasPinned ? cacheKey : undefined;
      try {
        const { look, pet } = JSON.parse(await readFile(lastRest, 'utf8'));
        if (look !== entry.restsIn) return;
        const pictures = await picturesOf({ pet }, pet.opacity, undefined);
        if (entry.turn === 0) window.setMovingPictures(pictures);
      } catch {
        // Nothing was kept, or its pictures are gone: the page says soon how it looks.
      }
    },
    paintPet(window) {
      pets.set(window.page, { window, turn: 0 });
      window.on('closed', () => pets.delete(window.page));
    },
  };
}

/** A pet that is paused, or goes on, fades in a few steps, for each has its window drawn anew. */
const fadeStepMs = 30;
const fadeSteps = [1 / 6, 2 / 6, 3 / 6, 4 / 6, 5 / 6];

const fade = (from: number | undefined, to: number): number[] =>
  from === undefined || from === to ? [to] : [...fadeSteps.map(share => from + (to - from) * share), to];
