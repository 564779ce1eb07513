/** Whether the default pet is on the desktop, and where: its one window comes and goes, and keeps its place. */
import type { Position, Preferences } from '../../protocol/state';
import type { AppStateStore, DisplayChangeReason } from '../app';
import type { Log } from '../log';
import { type Motion, placePetWindow } from '../motion';
import type { PetWindows } from '../pet-window';
import type { DesktopWindow, Display } from '../platform';

export const handle = 'default';
/** Long enough to get from the pet's menu to that of the panel. */
const sameWishMs = 60_000;

export interface Presence {
  getWindow(): DesktopWindow | undefined;
  isVisible(): boolean;
  /** It visits another machine, as far as anybody knows. */
  isElsewhere(): boolean;
  /** Its user doesn't want it now, and nothing has brought it up since. While it visits another machine it isn't hidden. */
  isHidden(): boolean;
  /** It runs in from the edge of the screen. */
  isComing(): boolean;
  /** For the log. */
  describe(): { windowId: number | undefined; petId: string };
  /** Its user has asked for the pet itself. */
  show(): void;
  /** Its user is talking with it, wherever it is and although pets are paused. */
  showForUser(): void;
  showForEvent(): void;
  sendAway(): void;
  /** Its user may want both this and a pause. */
  wasJustSentAway(): boolean;
  showForVisit(leftAt: Position | undefined): void;
  leaveForVisit(): void;
  tellOnceHome(tell: () => void): void;
  recordPosition(position: Position): void;
  reclamp(reason: DisplayChangeReason, changed: Display): void;
  resetPlace(): void;
  close(): void;
}

export interface PresenceDeps {
  log: Log;
  state: AppStateStore;
  motion: Motion;
  petWindows: PetWindows;
  preferences(): Preferences;
  isPaused(): boolean;
  createWindow(position: Position): DesktopWindow;
  /** Whether its user wants it. */
  wishChanged(): void;
  /** Whether it can be seen. */
  sightChanged(): void;
  /** Whatever it carries is over. */
  hasLeft(): void;
  calledHome?: (() => void) | undefined;
  isVisiting?: (() => boolean) | undefined;
  save(what: string, change: () => void): void;
}

export function createPresence(deps: PresenceDeps): Presence {
  const { log, state, motion, petWindows, preferences, isPaused, save } = deps;
  const { screens, company, crossings, drags, roaming } = motion;
  let window: DesktopWindow | undefined;
  /** Its window is visible, or about to be. */
  let isOut = false;
  let isHidden = true;
  let sentAwayAt = Number.NEGATIVE_INFINITY;
  let toldOnceHome: (() => void)[] = [];

  const isVisible = () => window?.isVisible() ?? false;
  const isElsewhere = () => !isVisible() && (deps.isVisiting?.() ?? false);
  const describe = () => ({ windowId: window?.id, petId: preferences().defaultPetId });
  const skip = (what: string) => log.debug('pet.default', what, { reason: 'no-window' });

  function open(): DesktopWindow {
    const last = state.getDefaultPetPositionState().position;
    const position = screens.getSafeDefaultPetPosition(motion.findPlaceAgain(handle, last));
    const opened = deps.createWindow(position);
    motion.keepPlace(opened, position, handle);
    for (const event of ['show', 'hide'] as const) opened.on(event, deps.sightChanged);
    opened.on('closed', () => {
      if (window !== opened) return;
      roaming.unregisterRoamingPet(handle);
      log.info('pet.default', 'closed', { windowId: opened.id });
      window = undefined;
      deps.hasLeft();
    });
    const { defaultPetId: petId } = preferences();
    log.info('pet.default', 'created', { windowId: opened.id, position, paused: isPaused(), petId });
    return opened;
  }

  function show(source: 'user' | 'external-event'): void {
    window ??= open();
    const minimized = window.isMinimized();
    log.info('pet.default', 'show requested', {
      source,
      visible: isVisible(),
      minimized,
      paused: isPaused(),
      ...describe(),
    });
    if (minimized) window.restore();
    if (source === 'user') deps.calledHome?.();
    const wasAway = !isOut;
    isOut = true;
    isHidden = false;
    deps.wishChanged();
    petWindows.showPetWindowInactive(window);
    roaming.registerRoamingPet(handle, () => window);
    if (wasAway) company.makeWayFor(window);
    if (source === 'user') tellAll();
  }

  function tellAll(): void {
    const all = toldOnceHome;
    toldOnceHome = [];
    for (const tell of all) tell();
  }

  function hide(): void {
    if (!window) {
      skip('hide skipped');
      return;
    }
    isOut = false;
    deps.hasLeft();
    crossings.stop(window);
    const position = isVisible() ? motion.restingPlaceOf(window) : undefined;
    petWindows.hidePetWindow(window);
    roaming.unregisterRoamingPet(handle);
    if (!position) return;
    log.info('pet.default', 'hide requested', { position, ...describe() });
    recordPosition(position);
  }

  function comeBack(window: DesktopWindow, reason: DisplayChangeReason, changed: Display): void {
    const current = motion.placeOf(window);
    const key = screens.getDisplayKey(changed.bounds);
    // A display that comes back gets its pet back.
    const returned =
      reason === 'display-added' &&
      key !== screens.getDisplayKeyForPosition(current) &&
      screens.getAllDisplayKeys().includes(key);
    const remembered = returned ? state.getDefaultPetPositionState().perMonitorPositions?.[key] : undefined;
    company.putBack(window, screens.getSafeDefaultPetPosition(remembered ?? current));
    const position = motion.placeOf(window);
    log.info('pet.default', 'reclamp position', {
      windowId: window.id,
      position,
      restored: remembered !== undefined,
      reason,
      changedDisplayKey: key,
    });
    recordPosition(position);
    petWindows.recoverPetMouseInterop(window, 'display-change');
  }

  function recordPosition(position: Position): void {
    const displayKey = screens.getDisplayKeyForPosition(position);
    save('position', () => state.recordDefaultPetPosition(position, displayKey));
  }

  return {
    getWindow: () => window,
    isVisible,
    isElsewhere,
    isHidden: () => isHidden,
    isComing: () => window !== undefined && crossings.isCrossing(window) && !crossings.isLeaving(window),
    describe,
    show() {
      sentAwayAt = Number.NEGATIVE_INFINITY;
      if (window) crossings.stop(window);
      show('user');
    },
    showForUser() {
      if (isOut) return;
      if (window) crossings.stop(window);
      show('user');
    },
    showForEvent() {
      if (isPaused()) {
        const { openDefaultPetOnLaunch } = preferences();
        const fields = { reason: 'paused', visible: isVisible(), openDefaultPetOnLaunch };
        log.debug('pet.default', 'external show skipped', fields);
      } else if (!isElsewhere()) show('external-event');
    },
    sendAway() {
      isHidden = true;
      sentAwayAt = Date.now();
      toldOnceHome = [];
      hide();
      deps.wishChanged();
    },
    wasJustSentAway: () => Date.now() - sentAwayAt < sameWishMs,
    showForVisit(leftAt) {
      // This is asked for again and again. Only a pet that comes from another screen is news.
      if (isHidden && (isPaused() || !leftAt)) return;
      if (window && isOut && !window.isMinimized() && !crossings.isLeaving(window)) return;
      window ??= open();
      // Others may have taken its place while it was away.
      if (!isOut) placePetWindow(window, company.findRoom(screens.readWindowPosition(window)));
      crossings.comeIn(window, leftAt, tellAll);
      show('external-event');
    },
    leaveForVisit() {
      if (!window || !isOut || crossings.isLeaving(window) || drags.isPetWindowDragging(window)) return;
      crossings.leave(window, hide);
    },
    tellOnceHome: tell => void toldOnceHome.push(tell),
    recordPosition,
    reclamp(reason, changed) {
      // In the hand it goes where the user takes it, and comes to a screen when it is let go.
      if (window && !drags.isPetWindowDragging(window)) comeBack(window, reason, changed);
    },
    resetPlace() {
      const position = screens.getSafeDefaultPetPosition();
      state.resetDefaultPetPosition(position);
      if (!window) return;
      placePetWindow(window, position);
      motion.keepPlace(window, position);
    },
    close() {
      if (!window) {
        skip('destroy skipped');
        return;
      }
      const position = motion.placeOf(window);
      log.info('pet.default', 'destroy requested', { position, ...describe() });
      recordPosition(position);
      roaming.unregisterRoamingPet(handle);
      const last = window;
      window = undefined;
      last.destroy();
    },
  };
}
