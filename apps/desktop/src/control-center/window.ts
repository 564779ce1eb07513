/** Opens the window, or brings it forward, and leads its page to where somebody wants to be. */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Push } from '../../protocol/bridge';
import { petCatalogOrigin } from '../../protocol/catalog';
import { controlCenterPushes } from '../../protocol/control-center';
import {
  type ControlCenterRouteTarget,
  isControlCenterRoute,
  normalizeControlCenterRoute,
  normalizeControlCenterRouteTarget,
  withoutPluginPictures,
} from '../../protocol/control-center-route';
import { t } from '../i18n';
import { findCatalogHosts } from '../installs';
import type { Log } from '../log';
import { comesBackFromLostDisplays, placeInMiddle } from '../motion';
import type { DesktopWindow, Page, Picture, Platform, Rect, Size } from '../platform';
import { tellInPace } from './pace';

export interface ControlCenterWindow {
  openControlCenterWindow(route?: string): void;
  /** Takes anything; what doesn't fit is dropped. */
  openControlCenterWindowTarget(target: unknown): void;
  /** Brings it to the front if it is open. */
  focusOpenTaskWindows(): void;
  getControlCenterWindow(): DesktopWindow | undefined;
  /** After the language changed. */
  nameControlCenterWindow(): void;
  /** Where its user has gone. A page that loads again goes there, too. */
  showsScreen(screen: unknown): void;
  openDevControlCenterRoute(word: string | undefined): void;
  broadcastDashboardRefresh(): void;
  /** Agents do something all the time, which only the dashboard counts. */
  broadcastActivity(): void;
  broadcastPluginRecordsRefresh(): void;
  broadcastManagerCheckInsRefresh(): void;
}

export interface ControlCenterWindowDeps {
  platform: Pick<Platform, 'app' | 'dialogs' | 'displays' | 'windows'>;
  log: Log;
  environment: NodeJS.ProcessEnv;
  createAppIcon(): Picture;
  getPaperColor(): string;
  /** Where pets and their words stand: above every window, and out of the keyboard's reach. */
  whatPetsNeed(): Rect[];
  /** Its page lists the letters that lie on the desktop, while somebody works there. None: it doesn't. */
  listsLetters(where: Rect | undefined): void;
  /** Nobody waits any more for what it has asked for. */
  pageGone(): void;
}

const nameInLanguage = () => `Burrowly — ${t('app.controlCenter')}`;

const zoom = 0.9;
const largest = { width: 1020, height: 1000 };
const minimumSize = { width: 820, height: 620 };

export function createControlCenterWindow(deps: ControlCenterWindowDeps): ControlCenterWindow {
  const { platform, log, environment, createAppIcon, getPaperColor } = deps;
  let window: DesktopWindow | undefined;
  /** The latest one wins. */
  let pendingTarget: ControlCenterRouteTarget | undefined;
  let lastTarget: ControlCenterRouteTarget | undefined;
  let pageIsGone = false;
  const { displays } = platform;
  const askedOn = () => displays.nearestTo(displays.pointer());
  /** Some picture of a plugin may have been too much for its page. */
  let isWary = false;

  const tellWhetherItListsLetters = () =>
    deps.listsLetters(
      window?.isFocused() && lastTarget?.route === 'dashboard' ? window.getBounds() : undefined,
    );

  function openTarget(wanted: unknown): void {
    const target = normalizeControlCenterRouteTarget(wanted);
    lastTarget = target;
    if ((!window || pageIsGone) && platform.app.giveWay(target)) return;
    if (window) {
      bringForward(window);
      pendingTarget = target;
      if (pageIsGone) load(window.page, target);
      else deliver(window);
      // Agents go on while nobody looks.
      push(controlCenterPushes.onDashboardRefresh);
      return;
    }
    window = open();
    pendingTarget = target;
    load(window.page, target);
  }

  /** On the screen where somebody asked for it: another one may be showing slides to others. */
  function placeWhereAsked(size: Size): Rect {
    const { workArea } = askedOn();
    const width = Math.max(minimumSize.width, Math.min(size.width, workArea.width));
    const height = Math.max(minimumSize.height, Math.min(size.height, workArea.height));
    return placeInMiddle({ width, height }, workArea, deps.whatPetsNeed());
  }

  /** On its own screen it stays where its user has put it. */
  function bringForward(opened: DesktopWindow): void {
    const bounds = opened.getBounds();
    if (displays.nearestTo(bounds).id !== askedOn().id) opened.setBounds(placeWhereAsked(bounds));
    if (opened.isMinimized()) opened.restore();
    opened.show();
    opened.focus();
  }

  function open(): DesktopWindow {
    const opened = platform.windows.create({
      title: nameInLanguage(),
      kind: 'ordinary',
      bounds: placeWhereAsked(sizeFor(askedOn().workArea)),
      minimumSize,
      backgroundColor: getPaperColor(),
      icon: createAppIcon(),
      page: { script: 'control-center', zoom },
    });
    const stopWaiting = opened.on('ready-to-show', () => {
      stopWaiting();
      // At the program's start the pet has come meanwhile.
      opened.setBounds(placeWhereAsked(opened.getBounds()));
      opened.show();
      opened.focus();
    });
    opened.on('closed', () => {
      window = undefined;
      pageIsGone = false;
      deps.pageGone();
      tellWhetherItListsLetters();
    });
    opened.on('focus', tellWhetherItListsLetters);
    opened.on('blur', tellWhetherItListsLetters);
    comesBackFromLostDisplays(opened, platform.displays);
    watch(opened);
    return opened;
  }

  function watch(opened: DesktopWindow): void {
    const { page } = opened;
    page.on('loaded', () => {
      // A reload may bring back a zoom that the web view remembers.
      page.setZoom(zoom);
      pendingTarget ??= lastTarget;
      deliver(opened);
    });
    page.on('load-failed', ({ code, description }) => {
      console.error('Failed to load Control Center renderer.', code, description);
      log.error('ui', 'control center load failed', { errorCode: code, errorDescription: description });
    });
    page.on('process-gone', details => {
      pageIsGone = !details.loadsAgain;
      isWary ||= pageIsGone;
      deps.pageGone();
      console.error('Control Center renderer process gone.', details);
      log.error('ui', 'control center renderer gone', { ...details });
      if (pageIsGone) void offerToLoadAgain(opened);
    });
    page.on('console', ({ level, line, source, message }) => {
      const write = level >= 3 ? log.error : level === 2 ? log.warn : log.debug;
      write('ui', 'control center console', { level, line, sourceId: source, message });
    });
  }

  /** What is left of the page is a picture that answers nobody. A box of the desktop's own needs no page. */
  async function offerToLoadAgain(opened: DesktopWindow): Promise<void> {
    const chosen = await platform.dialogs.showMessage({
      type: 'warning',
      title: 'Burrowly',
      message: t('controlCenter.stopped'),
      detail: t('controlCenter.stopped.text'),
      buttons: [t('controlCenter.stopped.loadAgain'), t('common.close')],
      defaultId: 0,
      cancelId: 1,
      parent: opened,
    });
    // Somebody may have opened it anew, from the pet's menu.
    if (opened.isDestroyed() || !pageIsGone) return;
    if (chosen === 0) openTarget(lastTarget);
    else opened.destroy();
  }

  function load(page: Page, target: ControlCenterRouteTarget): void {
    pageIsGone = false;
    const query = { ...(isWary && { [withoutPluginPictures]: '' }), ...target } as Record<string, string>;
    const developed = getSafeControlCenterDevUrl(platform.app.packaged, environment);
    const loading = developed ? page.loadUrl(withQuery(developed, query)) : page.loadFile(findPage(), query);
    loading.catch(error => {
      // Who closes a window that still loads has no use for its page.
      if (!page.isDestroyed()) console.error('Failed to load Control Center.', error);
    });
  }

  /** The page's head says whose pictures it may show, so a catalog on trial gets a page of its own. */
  function findPage(): string {
    const folder = join(platform.app.paths.application, 'dist/renderer');
    const { catalog } = findCatalogHosts(platform.app.packaged, environment);
    const page = join(folder, 'index.html');
    if (catalog === petCatalogOrigin) return page;
    const trial = join(folder, 'trial.html');
    writeFileSync(trial, readFileSync(page, 'utf8').replaceAll(petCatalogOrigin, catalog));
    return trial;
  }

  /** While the page loads, its target waits. */
  function deliver(opened: DesktopWindow): void {
    if (!pendingTarget || opened.isDestroyed() || opened.page.isLoading()) return;
    const target = pendingTarget;
    pendingTarget = undefined;
    opened.page.send(controlCenterPushes.onRouteChange, target);
  }

  const push = (message: Push<[]>) => window?.page.send(message);

  return {
    openControlCenterWindow: route => openTarget(normalizeControlCenterRoute(route)),
    openControlCenterWindowTarget: openTarget,
    focusOpenTaskWindows() {
      if (window) bringForward(window);
    },
    getControlCenterWindow: () => window,
    nameControlCenterWindow: () => window?.setTitle(nameInLanguage()),
    showsScreen(screen) {
      lastTarget = normalizeControlCenterRouteTarget({ route: screen });
      tellWhetherItListsLetters();
    },
    openDevControlCenterRoute(word) {
      const wanted = resolveDevControlCenterRoute(word, platform.app.packaged);
      if (wanted?.kind === 'invalid')
        log.warn('ui', 'ignored invalid BURROWLY_DEV_ROUTE', { value: wanted.rawValue });
      else if (wanted) openTarget(wanted.target);
    },
    broadcastDashboardRefresh: () => push(controlCenterPushes.onDashboardRefresh),
    broadcastActivity: tellInPace(() => {
      if (lastTarget?.route === 'dashboard') push(controlCenterPushes.onDashboardRefresh);
    }),
    broadcastPluginRecordsRefresh: () => push(controlCenterPushes.onPluginsRefresh),
    broadcastManagerCheckInsRefresh: () => push(controlCenterPushes.onManagerCheckInsRefresh),
  };
}

const sizeFor = (workArea: Size): Size => ({
  width: Math.max(minimumSize.width, Math.min(largest.width, Math.floor(workArea.width * 0.9))),
  height: Math.max(minimumSize.height, Math.min(largest.height, Math.floor(workArea.height * 0.9))),
});

export type DevControlCenterRoute =
  { kind: 'target'; target: ControlCenterRouteTarget } | { kind: 'invalid'; rawValue: string };

const longestLoggedWord = 80;

/** Where a developer wants the program to open. An installed program never asks. */
export function resolveDevControlCenterRoute(
  word: string | undefined,
  packaged: boolean,
): DevControlCenterRoute | undefined {
  if (packaged || word === undefined) return undefined;
  if (word === 'providers')
    return { kind: 'target', target: { route: 'assistant', assistantTab: 'providers' } };
  if (isControlCenterRoute(word)) return { kind: 'target', target: { route: word } };
  return {
    kind: 'invalid',
    rawValue: word.slice(0, longestLoggedWord).replace(/[\0-\x1f\x7f]/g, '\ufffd'),
  };
}

/** A page server of the developer's own machine, never of an installed program. */
export function getSafeControlCenterDevUrl(
  packaged: boolean,
  { BURROWLY_RENDERER_URL: wanted }: NodeJS.ProcessEnv,
): string | undefined {
  if (packaged || !wanted || !URL.canParse(wanted)) return undefined;
  const url = new URL(wanted);
  const isLocal = ['localhost', '127.0.0.1', '[::1]'].includes(url.hostname);
  return isLocal && /^https?:$/.test(url.protocol) ? url.href : undefined;
}

function withQuery(address: string, query: Record<string, string>): string {
  const url = new URL(address);
  for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value);
  return url.href;
}
