/**
 * The default pet's window carries one surface at a time above the pet: a panel, a composer, a practice session. Whoever opens
 * one says so here; the window grows for it, takes the keyboard, and the pet stands still.
 */
import { type DefaultPetPanelState, defaultPetPanelState, defaultPetScreen } from '../../protocol/pet-page';
import type { Log } from '../log';
import {
  boundsAtRestingPosition,
  calculateChatPanelBottom,
  calculateExpandedCarrierBounds,
  calculateSessionWindowSize,
  clampIntoWorkArea,
  defaultPetChatPanelLayout,
  defaultPetWindowSize,
  expandedPetWindowSize,
  type Motion,
  restingPositionOf,
  samePoint,
  sessionCardEstimatedHeight,
} from '../motion';
import type { PetWindows } from '../pet-window';
import type { DesktopWindow, Point, Size, Stop } from '../platform';

export interface DefaultPetCarrier {
  /** Not where its window has neither keyboard nor room for more. */
  canDefaultPetCarry(): boolean;
  getDefaultPetPanelState(): DefaultPetPanelState;
  /** Opening one surface closes the other. Nothing happens without a pet, or where it can't carry any. */
  setDefaultPetPanelState(state: DefaultPetPanelState): void;
  /** Gives the keyboard back to what is open above the pet: no key of its user's leads there. */
  focusDefaultPetPanel(): void;
  /** Opens a practice session, or fits the open one to another card. */
  openDefaultPetSession(cardHeight?: number): void;
  /** What the open session really needs. */
  setDefaultPetSessionMeasuredHeight(height: number): void;
  subscribeDefaultPetPanelState(listener: (state: DefaultPetPanelState) => void): Stop;
}

export interface DefaultPetCarrierDeps {
  log: Log;
  motion: Pick<Motion, 'screens' | 'engine'>;
  petWindows: Pick<PetWindows, 'updatePetInputShape' | 'hasKeyboardAndRoom'>;
  getWindow(): DesktopWindow | undefined;
  /** The height at which the pet is shown. */
  spriteHeight(): number;
  /** By the user's hand, or by a throw. */
  isCarriedAway(window: DesktopWindow): boolean;
  /** Somebody wanted it to. */
  cannotCarry(): void;
}

export interface OwnedCarrier extends DefaultPetCarrier {
  /** Whoever has moved the pet has done so: where its panel is in need of room, it steps down. */
  cameToRest(): void;
  /** Before the window hides, and once it is gone. */
  closeSurface(): void;
}

/** With few words in it: then question, answers and note are in sight together. */
const checkInPanelHeight = 344;

const isExpanded = (state: DefaultPetPanelState) => state.startsWith('expanded');

export function createDefaultPetCarrier(deps: DefaultPetCarrierDeps): OwnedCarrier {
  const { log, petWindows, getWindow } = deps;
  const { screens, engine } = deps.motion;
  const listeners = new Set<(state: DefaultPetPanelState) => void>();
  let state: DefaultPetPanelState = 'collapsed';
  let sequence = 0;
  let cardHeight = sessionCardEstimatedHeight;
  let measuredHeight: number | undefined;
  let stopWatchingScreen: Stop | undefined;

  function sizeFor(state: DefaultPetPanelState): Size {
    if (!isExpanded(state)) return defaultPetWindowSize;
    if (state !== 'expanded-session') return expandedPetWindowSize;
    const { width, height } = calculateSessionWindowSize(deps.spriteHeight(), cardHeight);
    return { width, height: measuredHeight ?? height };
  }

  /** From the window's bottom edge on, below which no panel can be used. */
  function neededHeight(): number {
    if (state === 'expanded-session') return sizeFor(state).height;
    const panelHeight =
      state === 'expanded-check-in' ? checkInPanelHeight : defaultPetChatPanelLayout.minHeight;
    return calculateChatPanelBottom(deps.spriteHeight()) + panelHeight;
  }

  /** The pet's feet stay where they are, and glide to where its panel has room. Without one it goes back. */
  function fit(window: DesktopWindow): void {
    const now = window.getBounds();
    const size = sizeFor(state);
    const bounds = boundsAtRestingPosition(restingPositionOf(now), size);
    if (bounds.width !== now.width || bounds.height !== now.height) {
      log.debug('pet.chat', 'carrier fitted', { windowId: window.id, state, from: now, to: bounds });
      window.setBounds(bounds);
    }
    if (!deps.isCarriedAway(window))
      engine.motionStepAside(window, isExpanded(state) ? findRoom(window) : undefined);
  }

  function findRoom(window: DesktopWindow): Point | undefined {
    const own = engine.belongingPlaceOf(window);
    const { workArea } = screens.displayAt(own);
    const { y } = restingPositionOf(
      calculateExpandedCarrierBounds(own, defaultPetWindowSize, sizeFor(state), workArea, neededHeight()),
    );
    const place = { x: clampIntoWorkArea(own, defaultPetWindowSize, workArea).x, y };
    return samePoint(place, own) ? undefined : place;
  }

  /** What opens near an edge of the screen keeps inside it, also while the pet moves. */
  function watchScreen(window: DesktopWindow): void {
    let told = '';
    const tell = () => {
      // While the pet glides, its panel is as large as it will be.
      const place = engine.destinationOf(window);
      const { x, y, width, height } = boundsAtRestingPosition(place, window.getBounds());
      const { workArea } = screens.displayAt(place);
      const screen = {
        left: Math.min(x + width / 2 - workArea.x, width / 2),
        right: Math.min(workArea.x + workArea.width - x - width / 2, width / 2),
        above: Math.min(y + height - workArea.y, height),
        below: Math.max(y + height - workArea.y - workArea.height, 0),
      };
      if (JSON.stringify(screen) === told) return;
      told = JSON.stringify(screen);
      window.page.keep(defaultPetScreen, screen);
    };
    stopWatchingScreen?.();
    stopWatchingScreen = window.on('move', tell);
    tell();
  }

  const canCarry = () => petWindows.hasKeyboardAndRoom(getWindow());

  function setDefaultPetPanelState(next: DefaultPetPanelState): void {
    const window = getWindow();
    if (!window || window.isDestroyed() || next === state) return;
    if (next !== 'collapsed' && !canCarry()) {
      deps.cannotCarry();
      return;
    }
    state = next;
    if (state !== 'expanded-session') measuredHeight = undefined;
    // Nothing of it is seen any more, and the next one mostly opens where this one was.
    if (state === 'collapsed') stopWatchingScreen?.();
    fit(window);
    if (state === 'collapsed') returnKeyboard(window);
    else {
      watchScreen(window);
      window.focus();
    }
    petWindows.updatePetInputShape(window, {
      isExpanded: isExpanded(state),
      isCompactOpen: state === 'compact-chat',
      isSessionOpen: state === 'expanded-session',
    });
    tellPage(window);
    tellListeners();
  }

  /** What is typed in a window that gets the focus waits until its page has heard of this. */
  const tellPage = ({ page }: DesktopWindow) =>
    page.keep(defaultPetPanelState, { type: 'panel-state', sequence: ++sequence, state });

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
    canDefaultPetCarry: canCarry,
    getDefaultPetPanelState: () => state,
    setDefaultPetPanelState,
    focusDefaultPetPanel() {
      const window = getWindow();
      if (!window || state === 'collapsed') return;
      window.focus();
      tellPage(window);
    },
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
    cameToRest() {
      const window = getWindow();
      if (window && isExpanded(state) && !deps.isCarriedAway(window)) fit(window);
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
