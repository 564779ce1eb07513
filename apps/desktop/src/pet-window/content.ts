/**
 * Brings a pet's page to what its owner wants it to show. A page that only changes its stage is updated in place by one
 * message; anything else is written to a file and loaded. The latest call wins.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { longestStage, petContentState } from '../../protocol/pet-page';
import type { Log } from '../log';
import type { DesktopWindow } from '../platform';
import type { PetRender } from './page';

/** A page that keeps dying gets a rest before it is tried again, unless its owner wants something new of it. */
const mostRevivals = 3;
const revivalsCountForMs = 60_000;

export interface PetContentRequest {
  /** Names the page's file. */
  name: string;
  /** `sequence` is the render's number in the log. */
  render(sequence: number): Promise<PetRender>;
  failed(error: unknown): void;
}

export interface PetContentLoader {
  showPetContent(window: DesktopWindow, request: PetContentRequest): void;
}

export interface PetContentDeps {
  log: Log;
  /** `rendered-pets` of the user-data folder. */
  folder: string;
  /** The window shall show this now; shape and gaze follow. */
  rendered(window: DesktopWindow, render: PetRender): void;
}

interface PageState {
  /** Counts the calls. */
  sequence: number;
  request: PetContentRequest;
  isUpdatePlanned: boolean;
  updatedAt: number;
  /** What the page was last told to show, in place or by a load. */
  shown?: PetRender | undefined;
  /** What the file behind the page holds. */
  loaded?: PetRender | undefined;
  /** Loads that wait or run; they never overlap. */
  loads: number;
  queue: Promise<void>;
  revivedAt: number[];
}

/** Nobody sees what a page shows for less than a frame, and agents can send thousands of requests a second. */
const frameMs = 16;

export function createPetContentLoader({ log, folder, rendered }: PetContentDeps): PetContentLoader {
  const pages = new Map<DesktopWindow, PageState>();

  function showPetContent(window: DesktopWindow, request: PetContentRequest): void {
    if (window.isDestroyed()) return;
    const state = pages.get(window) ?? watch(window, request);
    state.request = request;
    if (state.isUpdatePlanned) return;
    state.isUpdatePlanned = true;
    const pauseMs = state.updatedAt + frameMs - performance.now();
    if (pauseMs > 0) setTimeout(beginUpdate, pauseMs, window, state);
    else queueMicrotask(() => beginUpdate(window, state));
  }

  function beginUpdate(window: DesktopWindow, state: PageState): void {
    state.isUpdatePlanned = false;
    state.updatedAt = performance.now();
    update(window, state).catch(state.request.failed);
  }

  async function update(window: DesktopWindow, state: PageState): Promise<void> {
    const { request } = state;
    const { name } = request;
    const sequence = ++state.sequence;
    const isLatest = () => sequence === state.sequence && !window.isDestroyed();
    const fields = { windowId: window.id, name, sequence };
    const skip = (what: string, reason = window.isDestroyed() ? 'destroyed' : 'superseded') =>
      log.debug('pet.window', what, { ...fields, latestSequence: state.sequence, reason });

    const render = await request.render(sequence);
    if (!isLatest()) return skip('content update skipped');
    rendered(window, render);
    if (state.loads === 0 && fitsLoadedPage(state, render)) {
      log.debug('pet.window', 'content update in place', { ...fields, reactionState: render.reactionState });
      state.shown = render;
      sendStage(window, render);
      return;
    }

    state.loads++;
    const load = state.queue.then(async () => {
      if (!isLatest()) return skip('load skipped');
      const path = join(folder, `${name}.html`);
      await mkdir(folder, { recursive: true });
      await writeFile(path, render.html);
      if (window.isDestroyed()) {
        skip('load skipped', 'destroyed-after-write');
        return rm(path, { force: true });
      }
      log.debug('pet.window', 'load file begin', { ...fields, filePath: path });
      state.loaded = state.shown = render;
      await window.page.loadFile(path).catch(error => {
        log.error('pet.window', 'load file rejected', error);
        throw error;
      });
      log.debug('pet.window', 'load file complete', { ...fields, url: window.page.getUrl() });
    });
    state.queue = load.catch(() => {}).finally(() => state.loads--);
    await load;
  }

  function watch(window: DesktopWindow, request: PetContentRequest): PageState {
    const state: PageState = {
      sequence: 0,
      request,
      isUpdatePlanned: false,
      updatedAt: Number.NEGATIVE_INFINITY,
      loads: 0,
      queue: Promise.resolve(),
      revivedAt: [],
    };
    pages.set(window, state);
    // The window layer may load the page by itself, from a file that is older than the latest stage.
    window.page.on('loaded', () => {
      if (state.shown && state.shown !== state.loaded) sendStage(window, state.shown);
    });
    window.page.on('load-failed', () => {
      state.loaded = state.shown = undefined;
    });
    window.page.on('process-gone', () => {
      // Nobody listens there any more, so nothing can be changed in place.
      setImmediate(() => {
        if (!window.page.isLoading()) revive(window, state);
      });
    });
    window.on('closed', () => {
      pages.delete(window);
      if (state.loaded) rm(join(folder, `${state.request.name}.html`), { force: true }).catch(() => {});
    });
    return state;
  }

  function revive(window: DesktopWindow, state: PageState): void {
    state.loaded = state.shown = undefined;
    const now = performance.now();
    state.revivedAt = state.revivedAt.filter(at => now - at < revivalsCountForMs);
    if (state.revivedAt.length >= mostRevivals) {
      log.error('pet.window', 'page keeps ending; resting', { windowId: window.id });
      setTimeout(() => state.loaded || revive(window, state), revivalsCountForMs).unref();
      return;
    }
    state.revivedAt.push(now);
    update(window, state).catch(state.request.failed);
  }

  return { showPetContent };
}

const fitsLoadedPage = ({ loaded }: PageState, { cacheKey, bodyHtml }: PetRender): boolean =>
  loaded?.cacheKey === cacheKey && bodyHtml.length <= longestStage;

function sendStage(window: DesktopWindow, render: PetRender): void {
  const { bodyHtml, displayName, assetName, reactionState } = render;
  window.page.send(petContentState, { bodyHtml, displayName, assetName, reactionState });
}
