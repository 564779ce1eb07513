/** What people do to a pet with the pointer: its page tells, the window moves, and the pet's owner hears of it. */
import {
  bubbleAction,
  bubbleDismissed,
  bubbleSubmit,
  petDragEnd,
  petDragMove,
  petDragStart,
  petEvent,
  petHitTest,
  petReady,
} from '../../protocol/pet-page';
import type { PetThrowPhysics } from '../app';
import type { Log } from '../log';
import type { Motion } from '../motion';
import type { DesktopWindow, Page, Platform } from '../platform';
import type { PetGaze } from './gaze';
import { createMouseForwarding, isForwardedProbe, type MouseForwarding } from './mouse-forwarding';
import type { PetWindowInteractionHooks } from './pet-windows';

const mostSubmittedValues = 8;
const longestSubmittedText = 1000;

export interface PetInteraction {
  /**
   * Call it once for each window: a second call would add every listener again and replace the
   * forwarding without stopping the first.
   */
  installPetWindowInteraction(window: DesktopWindow, hooks: PetWindowInteractionHooks): void;
  /** Makes a window hear the pointer again: after sleep, a change of displays, or of the pet. */
  recoverPetMouseInterop(window: DesktopWindow, reason: string): void;
}

export interface PetInteractionDeps {
  platform: Pick<Platform, 'os' | 'bridge' | 'displays'>;
  log: Log;
  motion: Pick<Motion, 'drags' | 'throws' | 'screens'>;
  gaze: PetGaze;
  /** Then it isn't thrown either. */
  isMovedByDesktop(): boolean;
  /**
   * Read at each release, so a changed setting counts from the next throw.
   */
  getPetThrowPhysics(): PetThrowPhysics;
  /** Whatever is pressed, window managers put before all others. */
  comeForward(window: DesktopWindow): void;
  /**
   * Also called whenever a drag is forgotten, on hiding, reloading or recovery, even if nothing
   * was being dragged. A closed window doesn't cause it.
   */
  petLetGo(window: DesktopWindow): void;
}

interface PetPage {
  window: DesktopWindow;
  hooks: PetWindowInteractionHooks;
  /**
   * Undefined on Linux, where the window's input shape decides what takes the pointer.
   */
  forwarding: MouseForwarding | undefined;
}

export function createPetInteraction(deps: PetInteractionDeps): PetInteraction {
  const { log, gaze, isMovedByDesktop, getPetThrowPhysics, comeForward, petLetGo } = deps;
  const { os, bridge, displays } = deps.platform;
  const { drags, throws, screens } = deps.motion;
  // Keyed by page, because the bridge names the sending page and not its window.
  const pages = new Map<Page, PetPage>();

  /** A message counts only when it comes from a pet's own page. */
  function fromPet<P extends readonly unknown[]>(handle: (pet: PetPage, ...params: P) => void) {
    return (sender: Page, ...params: P) => {
      // Messages from an unknown page, or from one whose window has closed, are dropped silently.
      const pet = pages.get(sender);
      if (pet) handle(pet, ...params);
    };
  }

  bridge.on(
    petReady,
    fromPet(({ forwarding }) => forwarding?.pageReady()),
  );
  bridge.on(
    petHitTest,
    fromPet(({ window, forwarding }, interactive, source) => {
      // Only a miss reported by a forwarded probe stays out of the log; the forwarding below still
      // gets every result.
      if (interactive || !isForwardedProbe(source))
        log.debug('pet.window', 'hit test', { windowId: window.id, interactive, source });
      forwarding?.hitTested(interactive);
    }),
  );
  // Where the press was, only the page knows; but its idea of the screen is wrong while its window moves.
  bridge.on(
    petDragStart,
    fromPet(({ window, forwarding }, point) => {
      // While this is set the pet doesn't look at the pointer, so every way a drag can end has to
      // clear it again.
      gaze.updatePetGaze(window, { dragging: true });
      if (isMovedByDesktop()) {
        // Nobody else moves it meanwhile.
        drags.startDrag(window, displays.pointer());
        // From here the desktop moves the window: later moves are ignored, and the release only
        // forgets the drag.
        window.dragByDesktop();
        return;
      }
      const isMoving = throws.isPetWindowThrown(window);
      // A window at rest takes the page's own press point, which still holds if the pointer has
      // moved on since. One in flight takes the pointer as the displays report it now.
      drags.startDrag(window, isMoving ? displays.pointer() : { x: point.screenX, y: point.screenY });
      comeForward(window);
      log.debug('pet.window', 'drag start', { windowId: window.id, point });
      forwarding?.dragStarted();
    }),
  );
  bridge.on(
    petDragMove,
    fromPet(({ window, hooks }, _point) => {
      // The drag is announced from a move and not from the press, so a plain click doesn't
      // announce one. The point sent by the page is ignored, since the window is moving under it.
      if (!isMovedByDesktop() && drags.dragTo(window, displays.pointer()))
        hooks.onPetEvent?.('pet:dragStart', {});
    }),
  );
  bridge.on(
    petDragEnd,
    fromPet(({ window, hooks }) => {
      // No throw, no coming forward and no pet:dragEnd here, but the gaze is freed and petLetGo is
      // still called.
      if (isMovedByDesktop()) return forgetDrag(window);
      gaze.updatePetGaze(window, { dragging: false });
      // The last stroke of the pointer goes along with the physics, for the throw that may follow.
      const hasMoved = drags.endDrag(window, getPetThrowPhysics(), displays.lastStroke());
      comeForward(window);
      petLetGo(window);
      // A press without movement ends here: petLetGo has been called, but the hooks hear of no
      // drag end.
      if (!hasMoved) return;
      const position = screens.readWindowPosition(window);
      log.debug('pet.window', 'drag end', { windowId: window.id, position });
      hooks.onPetEvent?.('pet:dragEnd', {});
    }),
  );
  bridge.on(
    petEvent,
    fromPet(({ window, hooks }, name, payload) => {
      // Hovering is passed on like any other event and only kept out of the log.
      if (name !== 'pet:hover') log.debug('pet.window', 'pet event', { windowId: window.id, name });
      hooks.onPetEvent?.(name, payload);
    }),
  );
  bridge.on(
    bubbleDismissed,
    fromPet(({ window, hooks }, dismissToken) => {
      log.debug('pet.window', 'bubble dismissed', { windowId: window.id, dismissToken });
      hooks.onBubbleDismissed?.(dismissToken);
    }),
  );
  bridge.on(
    bubbleAction,
    fromPet(({ window, hooks }, dismissToken, actionId) => {
      log.debug('pet.window', 'bubble action', { windowId: window.id, dismissToken, actionId });
      hooks.onBubbleAction?.(dismissToken, actionId);
    }),
  );
  bridge.on(
    bubbleSubmit,
    fromPet(({ window, hooks }, dismissToken, values) => {
      // The submitted values are left out of the log, as they may hold what somebody typed.
      log.debug('pet.window', 'bubble submit', { windowId: window.id, dismissToken });
      hooks.onBubbleSubmit?.(dismissToken, submittedValues(values));
    }),
  );

  // Ends a drag without a throw and without telling the hooks. It may be called when there is
  // none.
  function forgetDrag(window: DesktopWindow): void {
    drags.forgetDrag(window);
    gaze.updatePetGaze(window, { dragging: false });
    petLetGo(window);
  }

  return {
    installPetWindowInteraction(window, hooks) {
      const { page } = window;
      // Handed over as a bare function, so it must work without its object; the forwarding can
      // then ask for the current state at any time.
      const isDragging = drags.isPetWindowDragging;
      const forwarding =
        os === 'linux' ? undefined : createMouseForwarding(window, { os, displays, log, isDragging });
      pages.set(page, { window, hooks, forwarding });
      // Nobody tells any more when the hand opens.
      page.on('process-gone', () => forgetDrag(window));
      page.on('load-started', () => {
        // The new page knows nothing of a press in the old one and would never report its release.
        forgetDrag(window);
        forwarding?.loadStarted();
      });
      page.on('dom-ready', () => forwarding?.domReady());
      page.on('loaded', () => forwarding?.loaded());
      page.on('load-failed', () => forwarding?.loadFailed());
      page.on('context-menu', () => comeForward(window));
      // The release of a button over a hidden window is never told.
      window.on('hide', () => forgetDrag(window));
      window.on('closed', () => {
        // Not the local forgetDrag, which would also call petLetGo with a window that is gone. The
        // gaze drops its own entry when the window closes.
        drags.forgetDrag(window);
        forwarding?.stop();
        pages.delete(page);
      });
    },
    recoverPetMouseInterop(window, reason) {
      const pet = pages.get(window.page);
      if (!pet || window.isDestroyed()) return;
      log.debug('pet.window', 'mouse interop recovery', { windowId: window.id, reason });
      // The drag goes first, so that the forwarding doesn't recover in the middle of one.
      forgetDrag(window);
      pet.forwarding?.recover(reason);
    },
  };
}

/** The first eight entries; of those, short texts and real numbers. */
function submittedValues(values: Record<string, unknown>): Record<string, string | number> {
  // Cut before filtering, so a rejected entry isn't replaced: of nine entries with a bad first
  // one, seven remain and the ninth is still lost.
  const kept = Object.entries(values)
    .slice(0, mostSubmittedValues)
    .filter((entry): entry is [string, string | number] => {
      const [, value] = entry;
      // A text of 1000 characters passes, while one of 1001 is dropped whole and not shortened.
      // Number.isFinite converts nothing, so NaN, infinities, booleans, null and objects all fail.
      return typeof value === 'string' ? value.length <= longestSubmittedText : Number.isFinite(value);
    });
  return Object.fromEntries(kept);
}
