/**
 * The default pet's window carries one surface at a time above the pet: a panel, a composer, a practice session. Whoever opens
 * one says so here; the window grows for it, takes the keyboard, and the pet stands still.
 */
import { type DefaultPetPanelState, defaultPetPanelState } from '../../protocol/pet-page';
import type { Log } from '../log';
import {
  calculateCollapsedCarrierBounds,
  calculateExpandedCarrierBounds,
  calculateSessionWindowSize,
  defaultPetWindowSize,
  expandedPetWindowSize,
  restingPositionOf,
  type Screens,
  sessionCardEstimatedHeight,
} from '../motion';
import type { PetWindows } from '../pet-window';
import type { DesktopWindow, Size, Stop } from '../platform';

export interface DefaultPetCarrier {
  getDefaultPetPanelState(): DefaultPetPanelState;
  /** Opening one surface closes the other. Nothing happens without a pet. */
  setDefaultPetPanelState(state: DefaultPetPanelState): void;
  /** Opens a practice session, or fits the open one to another card. */
  openDefaultPetSession(cardHeight?: number): void;
  /** What the open session really needs. */
  setDefaultPetSessionMeasuredHeight(height: number): void;
  subscribeDefaultPetPanelState(listener: (state: DefaultPetPanelState) => void): Stop;
}

export interface DefaultPetCarrierDeps {
  log: Log;
  screens: Pick<Screens, 'displayAt'>;
  petWindows: Pick<PetWindows, 'updatePetInputShape'>;
  getWindow(): DesktopWindow | undefined;
  /** The height at which the pet is shown. */
  spriteHeight(): number;
}

export interface OwnedCarrier extends DefaultPetCarrier {
  /** Before the window hides, and once it is gone. */
  closeSurface(): void;
}

const isExpanded = (state: DefaultPetPanelState) => state.startsWith('expanded');

export function createDefaultPetCarrier(deps: DefaultPetCarrierDeps): OwnedCarrier {
  const { log, screens, petWindows, getWindow } = deps;
  const listeners = new Set<(state: DefaultPetPanelState) => void>();
  let state: DefaultPetPanelState = 'collapsed';
  let sequence = 0;
  let cardHeight = sessionCardEstimatedHeight;
  let measuredHeight: number | undefined;

  function sizeFor(state: DefaultPetPanelState): Size {
    if (!isExpanded(state)) return defaultPetWindowSize;
    if (state !== 'expanded-session') return expandedPetWindowSize;
    const { width, height } = calculateSessionWindowSize(deps.spriteHeight(), cardHeight);
    return { width, height: measuredHeight ?? height };
  }

  /** Its feet stay where they are, unless the panel would reach beyond the screen. */
  function fit(window: DesktopWindow): void {
    const now = window.getBounds();
    const size = sizeFor(state);
    if (now.width === size.width && now.height === size.height) return;
    const { workArea } = screens.displayAt(now, now);
    const bounds = isExpanded(state)
      ? calculateExpandedCarrierBounds(restingPositionOf(now), defaultPetWindowSize, size, workArea)
      : calculateCollapsedCarrierBounds(now, now, size, workArea);
    log.debug('pet.chat', 'carrier fitted', { windowId: window.id, state, from: now, to: bounds });
    window.setBounds(bounds);
  }

  function setDefaultPetPanelState(next: DefaultPetPanelState): void {
    const window = getWindow();
    if (!window || window.isDestroyed() || next === state) return;
    state = next;
    if (state !== 'expanded-session') measuredHeight = undefined;
    fit(window);
    if (isExpanded(state)) window.focus();
    else returnKeyboard(window);
    petWindows.updatePetInputShape(window, {
      isExpanded: isExpanded(state),
      isCompactOpen: state === 'compact-chat',
      isSessionOpen: state === 'expanded-session',
    });
    window.page.keep(defaultPetPanelState, { type: 'panel-state', sequence: ++sequence, state });
    tellListeners();
  }

  /** Bubbles may want it again. */
  function returnKeyboard(window: DesktopWindow): void {
    window.setFocusable(false);
    window.setFocusable(true);
  }

  function tellListeners(): void {
    for (const listener of listeners)
      try {
        listener(state);
      } catch (error) {
        log.error('pet.chat', 'panel state listener failed', error);
      }
  }

  function fitSession(): void {
    const window = getWindow();
    if (!window || state !== 'expanded-session') return;
    fit(window);
    petWindows.updatePetInputShape(window, {});
  }

  return {
    getDefaultPetPanelState: () => state,
    setDefaultPetPanelState,
    openDefaultPetSession(height = sessionCardEstimatedHeight) {
      if (!getWindow()) return;
      cardHeight = height;
      measuredHeight = undefined;
      if (state === 'expanded-session') fitSession();
      else setDefaultPetPanelState('expanded-session');
    },
    setDefaultPetSessionMeasuredHeight(height) {
      if (state !== 'expanded-session') return;
      measuredHeight = height;
      fitSession();
    },
    subscribeDefaultPetPanelState(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    closeSurface() {
      setDefaultPetPanelState('collapsed');
      if (state === 'collapsed') return;
      state = 'collapsed';
      measuredHeight = undefined;
      tellListeners();
    },
  };
}
