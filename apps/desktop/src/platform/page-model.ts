/** A page as the host knows it. Loads are counted, so that a late report of an older load changes nothing. */
import { pathToFileURL } from 'node:url';
import type { Push } from '../../protocol/bridge';
import { createEmitter, type ReportFailure } from './emitter';
import type { Bitmap, LoadFailure, Page, PageEvents, PageOptions, ProcessUse } from './platform';

export const noUse: ProcessUse = { heldBytes: 0, takenBytes: 0, workMs: 0 };

/** All that a driver needs to bring the page up, now or again. */
export interface PageState extends Readonly<Omit<PageOptions, 'zoom'>> {
  /**
   * Always filled in, unlike the option: the given name, or one made from the page's id for a
   * sandbox, or the one that all others share.
   */
  readonly storage: string;
  zoom: number;
  url: string;
  /** Counts the loads; 0 before the first. */
  load: number;
}

/**
 * `load` gives no result. The driver reports the outcome through the model's `domReady`, `loaded`
 * or `loadFailed`, with the same load number that it was given here.
 */
export interface PageDriver {
  load(id: number, url: string, load: number): void;
  zoom(id: number, factor: number): void;
  push(id: number, channel: string, params: readonly unknown[]): void;
  runScript(id: number, code: string): Promise<unknown>;
  capture(id: number): Promise<Bitmap>;
  processUse(id: number): ProcessUse;
}

export interface PageModel {
  readonly page: Page;
  readonly state: PageState;
  domReady(load: number): void;
  loaded(load: number): void;
  loadFailed(load: number, failure: Omit<LoadFailure, 'url'>): void;
  report<E extends keyof PageEvents>(event: E, ...args: PageEvents[E]): void;
  /** The page's process ended by itself. */
  processGone(reason: string): void;
  /** Everything behind the page ended. What it showed is loaded again, unless a listener loads something else. */
  restart(reason: string): void;
  /** The window is gone. */
  end(): void;
  /** The same page for whoever has the window next. None while it isn't there. */
  passOn(): PageModel | undefined;
}

/**
 * The two ends of the promise that the latest `loadFile` or `loadUrl` returned. At most one is
 * open at a time.
 */
type PendingLoad = { done(): void; fail(error: Error): void };

/**
 * `options` may also be the state of an earlier model, as in `passOn`. Then address, zoom, storage
 * and load count carry on, and a count above 0 means that the page is taken as loaded.
 */
export function createPageModel(
  id: number,
  options: PageOptions & Partial<Pick<PageState, 'url' | 'load'>>,
  driver: PageDriver,
  reportFailure: ReportFailure,
): PageModel {
  const { on, emit } = createEmitter<PageEvents>(reportFailure);
  const state: PageState = {
    ...options,
    storage: options.storage ?? (options.sandbox ? `page ${id}` : 'own'),
    zoom: options.zoom ?? 1,
    url: options.url ?? '',
    load: options.load ?? 0,
  };
  let destroyed = false;
  let loading = false;
  let pending: PendingLoad | undefined;
  /** The page has loaded and its process lives. */
  let listens = state.load > 0;
  /** By channel, the latest last. */
  const kept = new Map<string, readonly unknown[]>();

  function load(url: string): Promise<void> {
    if (destroyed) return Promise.reject(new Error(`The window closed before ${url} could load`));
    // The new promise takes its place in `pending` before the older one is rejected. That has to
    // come before `state.url` changes, because the message names the address that was given up.
    const overtaken = pending;
    const result = new Promise<void>((done, fail) => {
      pending = { done, fail };
    });
    overtaken?.fail(new Error(`A newer load took over from ${state.url}`));
    loading = true;
    listens = false;
    state.url = url;
    // Counted before the driver is called, so that reports of the load before no longer match from
    // here on.
    state.load++;
    driver.load(id, url, state.load);
    emit('load-started');
    return result;
  }

  function keep(channel: string, params: readonly unknown[]): void {
    // Setting a key that a Map already has would leave it at its old position. Deleting it first
    // moves it to the end, so that a replay follows the order of the latest calls.
    kept.delete(channel);
    kept.set(channel, params);
  }

  // Clears the pending load before it is settled, and does nothing more where nobody waits, as
  // after a restart of a page that had loaded.
  function settle(settled: (load: PendingLoad) => void): void {
    const load = pending;
    pending = undefined;
    loading = false;
    if (load) settled(load);
  }

  const page: Page = {
    loadFile: (path, query) => {
      const url = pathToFileURL(path);
      for (const [name, value] of Object.entries(query ?? {})) url.searchParams.set(name, value);
      return load(url.href);
    },
    loadUrl: load,
    reload: () => {
      // Its outcome is told by the events alone.
      if (state.url && !destroyed) load(state.url).catch(() => {});
    },
    isLoading: () => loading,
    getUrl: () => state.url,
    isDestroyed: () => destroyed,
    send: <P extends readonly unknown[]>(message: Push<P>, ...params: P) => {
      if (!destroyed) driver.push(id, message.channel, params);
    },
    keep: ({ channel }, ...params) => {
      keep(channel, params);
      if (listens) driver.push(id, channel, params);
    },
    keepChanging: <P extends readonly unknown[]>(
      { channel }: Push<P>,
      params: readonly [...P],
      tellChange: (...last: P) => void,
    ) => {
      // Read before `keep` overwrites it. While the page listens, a kept value has already been
      // pushed to it, so `tellChange` can build on this one. With none, the whole value is sent.
      const last = kept.get(channel) as P | undefined;
      keep(channel, params);
      if (!listens) return;
      if (last) tellChange(...last);
      else driver.push(id, channel, params);
    },
    runScript: code =>
      destroyed ? Promise.reject(new Error('The window is closed')) : driver.runScript(id, code),
    capture: () => (destroyed ? Promise.reject(new Error('The window is closed')) : driver.capture(id)),
    setZoom: factor => {
      if (destroyed) return;
      state.zoom = factor;
      driver.zoom(id, factor);
    },
    processUse: () => (destroyed ? noUse : driver.processUse(id)),
    on,
  };

  return {
    page,
    state,
    domReady(load) {
      if (load === state.load && loading) emit('dom-ready');
    },
    loaded(load) {
      // Passes over an older load's report, and a second report of a load that has already ended.
      if (load !== state.load || !loading) return;
      // Listeners first: whoever awaits the load finds the page as they left it.
      const waiting = pending;
      pending = undefined;
      loading = false;
      listens = true;
      // What is kept goes out before `loaded` is told, so a message that a listener sends then
      // arrives after it.
      for (const [channel, params] of kept) driver.push(id, channel, params);
      emit('loaded');
      waiting?.done();
    },
    loadFailed(load, failure) {
      if (load !== state.load || !loading) return;
      const { url } = state;
      settle(({ fail }) => fail(new Error(`${url} did not load: ${failure.description}`)));
      emit('load-failed', { ...failure, url });
    },
    report: emit,
    processGone(reason) {
      // From here on, `keep` only stores. The values are pushed when the page has loaded again.
      listens = false;
      settle(({ fail }) => fail(new Error(`The page's process ended while ${state.url} was loading`)));
      emit('process-gone', { reason });
    },
    restart(reason) {
      // Remembered to find out whether a listener of `process-gone` starts a load of its own. If
      // it does, that one stands and nothing is repeated.
      const lost = state.load;
      listens = false;
      emit('process-gone', { reason, loadsAgain: true });
      if (destroyed || !state.url || state.load !== lost) return;
      // Takes a new number but leaves the loading to the driver, which finds address and number in
      // `state`. A promise still pending isn't rejected: it settles with this repeated load.
      state.load++;
      loading = true;
      emit('load-started');
    },
    end() {
      destroyed = true;
      listens = false;
      settle(({ fail }) => fail(new Error(`The window closed while ${state.url} was loading`)));
    },
    // Must be called before `end`, after which nothing listens any more. The new model has the
    // same id and a copy of the state, but no listeners and none of the kept messages.
    passOn: () => (listens ? createPageModel(id, state, driver, reportFailure) : undefined),
  };
}
