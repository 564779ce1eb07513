/**
 * Clicks beside the pet's body on macOS and Windows, where a window takes either every click or none. The page says
 * whether the pointer is over the pet. A window that lets clicks through still gets the pointer's moves, but the system
 * can stop sending them (after a change of space, a full-screen program, display sleep), so they are asked for anew.
 * Linux needs none of this: there a window has a shape for its clicks.
 */
import { petProbeHitTest } from '../../protocol/pet-page';
import type { Log, LogFields } from '../log';
import type { DesktopWindow, Displays, Platform } from '../platform';

const watchEveryMs = 750;
const rearmAfterLoadMs = [75, 175];
const rearmAfterRecoveryMs = [250, 500, 1000, 1500];
const watchReason = 'idle-forwarding-watch';

export interface MouseForwarding {
  /** The page's answer: the pointer is over something that takes clicks. */
  hitTested(interactive: boolean): void;
  pageReady(): void;
  loadStarted(): void;
  domReady(): void;
  loaded(): void;
  loadFailed(): void;
  dragStarted(): void;
  recover(reason: string): void;
  stop(): void;
}

export interface MouseForwardingDeps {
  os: Platform['os'];
  displays: Pick<Displays, 'pointer'>;
  log: Log;
  isDragging(window: DesktopWindow): boolean;
}

export const isForwardedProbe = (source: string | undefined): boolean => source === watchReason;

export function createMouseForwarding(window: DesktopWindow, deps: MouseForwardingDeps): MouseForwarding {
  const { displays, log } = deps;
  const isWindows = deps.os === 'win32';
  let pageHasReported = false;
  let interactive = false;
  let watch: NodeJS.Timeout | undefined;
  const rearms = new Set<NodeJS.Timeout>();

  const isTaken = () => interactive || deps.isDragging(window);

  /** The watch runs all day and keeps silent. */
  function tell(message: string, fields: LogFields & { reason?: string } = {}): void {
    if (fields.reason !== watchReason) log.debug('pet.window', message, { windowId: window.id, ...fields });
  }

  function setPassthrough(through: boolean): void {
    if (!window.isDestroyed()) window.setClickThrough(through);
  }

  /** Asks the page what is under the pointer now. */
  function probe(reason: string): void {
    if (window.isDestroyed()) return;
    const cursor = displays.pointer();
    const bounds = window.getBounds();
    const [clientX, clientY] = [cursor.x - bounds.x, cursor.y - bounds.y];
    const inside = clientX >= 0 && clientY >= 0 && clientX < bounds.width && clientY < bounds.height;
    tell('cursor hit-test probe', { reason, inside, cursor, bounds });
    if (inside) window.page.send(petProbeHitTest, { clientX, clientY, reason });
  }

  /** Off and on again makes the system send the moves anew. */
  function rearm(reason: string): void {
    if (window.isDestroyed()) return;
    if (isTaken()) {
      tell('mouse forwarding rearm skipped', { reason, dragging: deps.isDragging(window), interactive });
      return;
    }
    tell('mouse forwarding rearm', { reason });
    setPassthrough(false);
    setPassthrough(true);
    probe(reason);
  }

  function rearmLater(reason: string, delays: readonly number[]): void {
    for (const delay of delays) {
      const timer = setTimeout(() => {
        rearms.delete(timer);
        rearm(`${reason}+${delay}ms`);
      }, delay);
      rearms.add(timer);
    }
  }

  function keepWatch(): void {
    if (watch || isTaken() || window.isDestroyed()) return;
    watch = setTimeout(() => {
      watch = undefined;
      rearm(watchReason);
      keepWatch();
    }, watchEveryMs);
  }

  function endWatch(): void {
    clearTimeout(watch);
    watch = undefined;
  }

  function endRearms(): void {
    for (const timer of rearms) clearTimeout(timer);
    rearms.clear();
  }

  function rearmAfterLoad(reason: string): void {
    if (isWindows) {
      rearm(reason);
      rearmLater(reason, rearmAfterLoadMs);
      return;
    }
    setPassthrough(true);
    probe(reason);
    keepWatch();
  }

  return {
    hitTested(now) {
      pageHasReported = true;
      interactive = now;
      setPassthrough(!isTaken());
      if (isTaken()) endWatch();
      else keepWatch();
    },
    pageReady() {
      pageHasReported = true;
      setPassthrough(true);
      keepWatch();
    },
    loadStarted() {
      pageHasReported = false;
      interactive = false;
      endRearms();
      tell('navigation reset passthrough');
      // The new page needs the pointer to say anything about it.
      setPassthrough(false);
    },
    domReady() {
      if (!pageHasReported) setPassthrough(true);
    },
    loaded() {
      interactive = false;
      tell('load rearm passthrough');
      rearmAfterLoad('did-finish-load');
    },
    loadFailed() {
      interactive = false;
      tell('load failure rearm passthrough');
      setPassthrough(true);
    },
    dragStarted() {
      endWatch();
      setPassthrough(false);
    },
    recover(reason) {
      pageHasReported = false;
      interactive = false;
      endRearms();
      setPassthrough(false);
      if (!isWindows) {
        rearmAfterLoad(reason);
        return;
      }
      probe(reason);
      rearmLater(reason, rearmAfterRecoveryMs);
    },
    stop() {
      endWatch();
      endRearms();
    },
  };
}
