/**
 * Brings a pet's page to what its owner wants it to show. The page is loaded once, and again when its process has ended:
 * everything else changes in place, so that nobody loses what they are typing there. The latest call wins.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { longestStage, petAtlasUnreadable, petContentState, petLook } from '../../protocol/pet-page';
import { t } from '../i18n';
import type { Log } from '../log';
import type { Bridge, DesktopWindow } from '../platform';
import type { PetRender } from './page';
import { createTextMarkup } from './page/plugin-bubble';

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
  /** The pet has left the user's hand. */
  petLetGo(window: DesktopWindow): void;
  /** The pet can't be shown. If its picture is the reason, the page gets another one. */
  doubtPicture(window: DesktopWindow): void;
}

export interface PetContentDeps {
  log: Log;
  bridge: Pick<Bridge, 'on'>;
  /** For this program alone. */
  folder: string;
  /** The pet would fall out of the hand if its page were loaded now. */
  isHeld(window: DesktopWindow): boolean;
  /** A page could not show it. */
  doubtAtlas(url: string): void;
  /** The window shall show this now; shape and gaze follow. */
  rendered(window: DesktopWindow, render: PetRender): void;
}

interface PageState {
  /** Counts the calls. */
  sequence: number;
  request: PetContentRequest;
  isUpdatePlanned: boolean;
  updatedAt: number;
  /** There is a page, or it is on its way. */
  hasPage: boolean;
  /** What the page was told last. */
  shown?: PetRender;
  waitsForHand: boolean;
  revivedAt: number[];
}

/** Nobody sees what a page shows for less than a frame, and agents can send thousands of requests a second. */
const frameMs = 16;

export function createPetContentLoader(deps: PetContentDeps): PetContentLoader {
  const { log, bridge, folder, isHeld, doubtAtlas, rendered } = deps;
  const pages = new Map<DesktopWindow, PageState>();
  /** Addresses of pictures that stood on a page when its process ended. Any of them may have been too much for it. */
  const suspects = new Set<string>();
  let isEmptied = false;

  bridge.on(petAtlasUnreadable, sender => {
    for (const window of pages.keys()) if (window.page === sender) doubtPicture(window);
  });

  function doubtPicture(window: DesktopWindow): void {
    const state = pages.get(window);
    if (!state?.shown) return;
    doubtAtlas(state.shown.atlas.url);
    planUpdate(window, state);
  }

  /** A page that another pet has left keeps its address. */
  const pathOf = ({ page }: DesktopWindow, { request }: PageState) =>
    page.getUrl() ? fileURLToPath(page.getUrl()) : join(folder, `${request.name}.html`);

  function showPetContent(window: DesktopWindow, request: PetContentRequest): void {
    if (window.isDestroyed()) return;
    const state = pages.get(window) ?? watch(window, request);
    state.request = request;
    planUpdate(window, state);
  }

  function planUpdate(window: DesktopWindow, state: PageState): void {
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
    const sequence = ++state.sequence;
    const fields = { windowId: window.id, name: request.name, sequence };
    const skip = (what: string) =>
      log.debug('pet.window', what, {
        ...fields,
        latestSequence: state.sequence,
        reason: window.isDestroyed() ? 'destroyed' : 'superseded',
      });

    const render = withoutPictures(await request.render(sequence), suspects);
    if (sequence !== state.sequence || window.isDestroyed()) return skip('content update skipped');
    // The page takes no stage that is longer, but shows one that it was loaded with.
    const fitsMessage = render.bodyHtml.length <= longestStage;
    state.waitsForHand = !fitsMessage && isHeld(window);
    if (state.waitsForHand) return;

    rendered(window, render);
    if (state.hasPage && fitsMessage) {
      log.debug('pet.window', 'content update in place', { ...fields, reactionState: render.reactionState });
      tellPage(window, state, render);
      return;
    }

    const path = pathOf(window, state);
    // A run that was killed has left its own.
    if (!isEmptied) rmSync(folder, { recursive: true, force: true });
    isEmptied = true;
    mkdirSync(folder, { recursive: true });
    writeFileSync(path, render.html);
    log.debug('pet.window', 'load file begin', { ...fields, filePath: path });
    const load = window.page.loadFile(path);
    state.hasPage = true;
    tellPage(window, state, render);
    try {
      await load;
    } catch (error) {
      if (window.isDestroyed() || window.page.isLoading()) return skip('load skipped');
      log.error('pet.window', 'load file rejected', error);
      throw error;
    }
    log.debug('pet.window', 'load file complete', { ...fields, url: window.page.getUrl() });
  }

  function tellPage({ page }: DesktopWindow, state: PageState, render: PetRender): void {
    const { cacheKey, bodyHtml, displayName, assetName, reactionState } = render;
    if (state.shown?.cacheKey !== cacheKey) page.keep(petLook, render.look);
    state.shown = render;
    page.keep(petContentState, { bodyHtml, displayName, assetName, reactionState });
  }

  function watch(window: DesktopWindow, request: PetContentRequest): PageState {
    const state: PageState = {
      sequence: 0,
      request,
      isUpdatePlanned: false,
      updatedAt: Number.NEGATIVE_INFINITY,
      hasPage: window.page.getUrl() !== '',
      waitsForHand: false,
      revivedAt: [],
    };
    pages.set(window, state);
    window.page.on('load-failed', () => {
      state.hasPage = false;
    });
    window.page.on('process-gone', ({ loadsAgain }) => {
      const shown = loadsAgain ? '' : (state.shown?.bodyHtml ?? '');
      for (const [, address = ''] of shown.matchAll(pictures)) suspects.add(address);
      // Where the whole window process went, the next one loads the page by itself: as it was, and not as it began.
      if (state.shown) writeFileSync(pathOf(window, state), state.shown.html);
      setImmediate(() => {
        if (!window.page.isLoading()) revive(window, state);
      });
    });
    window.on('closed', () => {
      pages.delete(window);
      rmSync(pathOf(window, state), { force: true });
    });
    return state;
  }

  function revive(window: DesktopWindow, state: PageState): void {
    state.hasPage = false;
    const now = performance.now();
    state.revivedAt = state.revivedAt.filter(at => now - at < revivalsCountForMs);
    if (state.revivedAt.length >= mostRevivals) {
      log.error('pet.window', 'page keeps ending; resting', { windowId: window.id });
      setTimeout(() => state.hasPage || revive(window, state), revivalsCountForMs).unref();
      return;
    }
    state.revivedAt.push(now);
    update(window, state).catch(state.request.failed);
  }

  return {
    showPetContent,
    doubtPicture,
    petLetGo(window) {
      const state = pages.get(window);
      if (state?.waitsForHand) planUpdate(window, state);
    },
  };
}

const pictures = /<img\b[^>]*? src="([^"]+)"[^>]*>/g;

function withoutPictures(render: PetRender, suspects: ReadonlySet<string>): PetRender {
  if (suspects.size === 0) return render;
  const bodyHtml = render.bodyHtml.replace(pictures, (picture, address) => {
    if (!suspects.has(address)) return picture;
    // A bubble may hold nothing else.
    return picture.includes('class="bubble-media') ? createTextMarkup(t('pet.pictureLeftOut')) : '';
  });
  // Its document is built of whatever it holds when somebody asks.
  return Object.create(render, { bodyHtml: { value: bodyHtml, enumerable: true } });
}
