/** The one window in which people read about the practice that is open. */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  type PracticeSession,
  type SessionInfo,
  sessionInfoCloses,
  sessionOverlayOpenUrl,
} from '../../protocol/practice';
import { type OpenExternalUrl, paperColorOf } from '../app';
import { inTurn, replaceFileInBackground } from '../files';
import { type Log, messageOf } from '../log';
import { comesBackFromLostDisplays } from '../motion';
import type { DesktopWindow, Platform, Rect } from '../platform';
import { createInfoPage } from './info-page';

export interface InfoWindow {
  /**
   * Brings it to the front, beside the practice. There is none for one that tells nothing about itself. `closed` hears when the
   * desktop has given the keyboard to another window after it.
   */
  show(session: PracticeSession, practice: Rect, closed: () => void): void;
  /** What is open tells of this practice now, and goes if there is nothing to tell. */
  refresh(session: PracticeSession): void;
  /**
   * Does nothing when no window is open.
   */
  close(): void;
}

export interface InfoWindowDeps {
  log: Log;
  platform: Pick<Platform, 'windows' | 'bridge' | 'displays' | 'session'>;
  userDataPath: string;
  openExternalUrl: OpenExternalUrl;
}

const usual = { width: 640, height: 780 };
const least = { width: 480, height: 520 };
/**
 * Kept free above and below together, so a centred window has half of it on each side.
 */
const margin = 48;
/**
 * How long `closed` waits after the window has gone.
 */
const keyboardMovesMs = 150;
/**
 * Compared with the length of the decoded text, so it counts characters, not bytes.
 */
const maxLogoLength = 256 * 1024;

export function createInfoWindow({
  log,
  platform,
  userDataPath,
  openExternalUrl,
}: InfoWindowDeps): InfoWindow {
  const { bridge, displays, session: desktop } = platform;
  const path = join(userDataPath, 'rendered-pets', 'session-info.html');
  // Holds the window from `show` until its "closed" event. Both message handlers compare senders
  // with its page.
  let open: DesktopWindow | undefined;
  /** Links that its page may open. */
  let addresses: ReadonlySet<string> = new Set();

  function createWindow(title: string, practice: Rect, closed: () => void): DesktopWindow {
    const { workArea } = displays.nearestTo(practice);
    const { width } = usual;
    // On a work area 640 high this gives 592. On one 500 high, 452 would be below the minimum, so
    // 520 wins and the window is taller than the area.
    const height = Math.max(Math.min(usual.height, workArea.height - margin), least.height);
    const x = besides(practice, workArea, width);
    const y = workArea.y + Math.round((workArea.height - height) / 2);
    const window = platform.windows.create({
      title,
      kind: 'ordinary',
      bounds: { x, y, width, height },
      minimumSize: least,
      backgroundColor: paperColorOf({ appearanceTheme: 'system' }, desktop),
      page: { script: 'session-info' },
    });
    window.on('closed', () => {
      // Cleared only if it still refers to this window, so a late event can't make a newer one
      // forgotten.
      if (open === window) open = undefined;
      // `unref` keeps this timer from holding the process alive on its own.
      setTimeout(closed, keyboardMovesMs).unref();
    });
    window.page.on('title', window.setTitle);
    comesBackFromLostDisplays(window, displays);
    return window;
  }

  /** One after the other, so that the latest stays. */
  function render(window: DesktopWindow, session: PracticeSession, info: SessionInfo): Promise<void> {
    // Set before the render takes its turn, so links of the previous session stop working at once,
    // even while its page is still on screen.
    addresses = addressesOf(info);
    return inTurn('session info', async () => {
      try {
        const page = createInfoPage(session, info, await readLogo(info.logoSvgPath));
        await replaceFileInBackground(path, page);
        // Reading the logo and writing the file take time, and the window may have been closed
        // meanwhile.
        if (!window.isDestroyed()) await window.page.loadFile(path);
      } catch (error) {
        // The error ends here, so the promise still resolves and a new window comes forward even
        // when its page failed.
        if (!window.isDestroyed()) log.error('pet.session', 'info window render failed', error);
      }
    });
  }

  bridge.on(sessionOverlayOpenUrl, (sender, url) => {
    if (sender !== open?.page) return;
    // Compares whole strings: an address has to be spelled exactly as in the session, down to a
    // final slash.
    if (!addresses.has(url)) {
      log.warn('pet.session', 'info window url rejected');
      return;
    }
    log.debug('pet.session', 'info window url opened');
    openExternalUrl(url).catch(error =>
      log.warn('pet.session', 'info link open failed', { reason: messageOf(error) }),
    );
  });

  bridge.on(sessionInfoCloses, sender => sender === open?.page && open.destroy());

  return {
    show(session, practice, closed) {
      if (!session.info) return;
      const window = open ?? createWindow(session.title, practice, closed);
      // Has to be worked out before the next line, after which the two would always be equal.
      const isNew = window !== open;
      open = window;
      const bringToFront = () => {
        if (window.isDestroyed()) return;
        window.restore();
        window.show();
        window.focus();
      };
      const rendered = render(window, session, session.info);
      // A new window waits for its page so that people don't see it empty. One that is already
      // open comes forward at once, and its page changes afterwards.
      if (isNew) void rendered.then(bringToFront);
      else bringToFront();
    },
    refresh(session) {
      if (!open) return;
      if (session.info) void render(open, session, session.info);
      else open.destroy();
    },
    close: () => open?.destroy(),
  };
}

/** In the middle of the screen, or of what the practice leaves free there. */
function besides(practice: Rect, workArea: Rect, width: number): number {
  const middleOf = (from: number, to: number) => Math.round((from + to - width) / 2);
  const [left, right] = [workArea.x, workArea.x + workArea.width];
  const x = middleOf(left, right);
  // The centred place is kept if it lies wholly to the left or right of the practice; touching
  // edges are fine.
  if (x + width <= practice.x || x >= practice.x + practice.width) return x;
  // On a screen from 0 to 1920, a practice from 1200 to 1660 leaves 1200 and 260. The left is
  // wider, and its middle gives (0 + 1200 - 640) / 2 = 280.
  const [freeLeft, freeRight] = [practice.x - left, right - practice.x - practice.width];
  // Neither side can hold the window, so it stays centred and overlaps the practice.
  if (Math.max(freeLeft, freeRight) < width) return x;
  return freeLeft > freeRight ? middleOf(left, practice.x) : middleOf(practice.x + practice.width, right);
}

/**
 * Cards and citations without an address add nothing, since `flatMap` flattens the empty array
 * away.
 */
const addressesOf = ({ sections, citations, site }: SessionInfo): ReadonlySet<string> =>
  new Set([
    ...sections.flatMap(({ cards = [] }) => cards.flatMap(({ url }) => url ?? [])),
    ...citations.flatMap(({ url }) => url ?? []),
    ...(site ? [site.url] : []),
  ]);

/** None where the file is no picture that fits. */
async function readLogo(path: string | undefined): Promise<string | undefined> {
  if (!path) return undefined;
  try {
    const text = await readFile(path, 'utf8');
    // Only white space may come before `<svg`, so a file that begins with an XML declaration is
    // turned down.
    return text.length <= maxLogoLength && /^\s*<svg/.test(text) ? text : undefined;
  } catch {
    // A file that can't be read costs the page only its logo; the header then shows its own
    // drawing.
    return undefined;
  }
}
