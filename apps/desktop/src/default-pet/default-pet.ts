/**
 * The user's own pet: one window that comes and goes, whatever wants it to show something. Agents without a pet of
 * their own, plugins and the voice all speak through it.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Position } from '../../protocol/state';
import type { TalkSnapshot } from '../../protocol/talk';
import type { AppStateStore, PetOwner } from '../app';
import { t } from '../i18n';
import type { Log } from '../log';
import type { Motion } from '../motion';
import type { DefaultPetContent, PetEventName, PetWindows } from '../pet-window';
import { defaultPetSprite } from '../pets';
import type { DesktopWindow, Stop } from '../platform';
import { createDefaultPetBody, type DefaultPetBody } from './body';
import { createDefaultPetCarrier, type DefaultPetCarrier } from './carrier';
import { createCleanScreen, wasScreenClean } from './clean-screen';
import { createPetMoves, type PetMoves } from './moves';
import { createPresence, handle } from './presence';
import { createDefaultPetWords, type DefaultPetWords } from './words';

/** Unless its page fails. */
const appearsWithinMs = 3000;

export interface DefaultPet extends PetOwner, PetMoves, DefaultPetCarrier, DefaultPetBody, DefaultPetWords {
  /** Show and hide are the user's: they also decide whether the pet opens at the next start. */
  showDefaultPet(): void;
  hideDefaultPet(): void;
  isDefaultPetVisible(): boolean;
  /** Settles once its page is drawn, at once if there is none, and soon in any case. */
  defaultPetAppears(): Promise<void>;
  /** It visits another machine, as far as anybody knows. Only its user brings it up here then. */
  isDefaultPetElsewhere(): boolean;
  /** It comes home, or visits this machine. `leftAt` is where it stood on the screen that it comes from. */
  showDefaultPetForVisit(leftAt?: Position): void;
  hideDefaultPetForVisit(): void;
  /** For what would be over before anybody sees the pet, which is on its way. */
  tellOnceHome(tell: () => void): void;
  getDefaultPetVisitPosition(): Position | undefined;
  getDefaultPetPaused(): boolean;
  setDefaultPetPaused(paused: boolean): void;
  /**
   * Whether anything may come onto the desktop by itself. While pets are paused and the user's own is hidden, in whichever
   * order, nothing may: who wants such a clean screen has it until they take back either.
   */
  mayAnythingAppear(): boolean;
  /** Whoever hides the pet or pauses pets may be showing the screen to others. Letters only say then who they are from. */
  areLettersSealed(): boolean;
  /** Hears each time one of these two answers changes. */
  subscribeMayAnythingAppear(listener: () => void): Stop;
  /** For whoever moves or photographs the pet. */
  getDefaultPetWindow(): DesktopWindow | undefined;
  /** Shows a hidden pet for what its window shall carry. None while pets are paused, or it is elsewhere, or can't carry anything. */
  summonDefaultPet(): DesktopWindow | undefined;

  /** For the button with which people talk to the pet; none when nobody does. Whoever begins to talk sees the pet. */
  setDefaultPetTalk(talk: TalkSnapshot | undefined): void;
  /** For the button with which people say how they are; none when nobody asks. */
  setDefaultPetDueCheckIns(count: number): void;
  /** A practice that is over makes way for what an agent asks. One that goes on keeps its silence. */
  setDefaultPetSessionOver(isOver: boolean): void;
  recoverDefaultPetMouseInterop(reason: string): void;
  resetDefaultPetToInitialPosition(): void;
}

export interface DefaultPetDeps {
  state: AppStateStore;
  log: Log;
  motion: Motion;
  petWindows: PetWindows;
  refreshTrayMenu(): void;
  /** Whether it opens at the next start is a setting, too. */
  settingsChanged?(): void;
  /** The user has sent it away. */
  hidden?(): void;
  /**
   * A file that is there while pets are paused and this one is hidden. It lies where the login session keeps its files: so after a
   * restart of the program the screen is still clean, and the next morning pets are back.
   */
  cleanScreenMark?: string | undefined;
  /** Says something in the corner of the screen. */
  showNote?(text: string): void;
  openExternalUrl(url: string): Promise<void>;
  /** Where people choose the models with which it thinks, hears and speaks. */
  openProviders?(): void;
  /** Whether it visits another machine, as far as anybody knows. */
  isVisiting?(): boolean;
  /** Its user wants it here, wherever it is. */
  calledHome?(): void;
  /** An agent needs its user, wherever the pet is. */
  calledToWork?(): void;
  /** Or what agents say waits. */
  isSomebodyThere?(): Promise<boolean>;
  /** Tells running plugins. */
  publishPluginPetEvent?(petHandle: string, name: PetEventName, payload: Record<string, unknown>): void;
}

export function createDefaultPet(deps: DefaultPetDeps): DefaultPet {
  const { state, log, motion, petWindows } = deps;
  const { drags, throws } = motion;
  const preferences = () => state.getAppStateSnapshot().preferences;

  const { cleanScreenMark } = deps;
  let paused = wasScreenClean(cleanScreenMark);
  let talk: TalkSnapshot | undefined;
  let dueCheckIns = 0;
  let isSessionOver = false;
  const cleanScreen = createCleanScreen({
    log,
    mark: cleanScreenMark,
    isHidden: () => presence.isHidden(),
    isPaused: () => paused,
    save,
  });
  const { mayAnythingAppear } = cleanScreen;
  const presence = createPresence({
    log,
    state,
    motion,
    petWindows,
    preferences,
    isPaused: () => paused,
    createWindow,
    wishChanged: cleanScreen.judge,
    sightChanged() {
      words.sightChanged();
      deps.refreshTrayMenu();
    },
    hasLeft: () => closeSurface(),
    calledHome: deps.calledHome,
    isVisiting: deps.isVisiting,
    save,
  });
  const { getWindow, isVisible, isElsewhere, describe, showForEvent } = presence;
  const words = createDefaultPetWords({
    log,
    preferences,
    presence,
    petWindows,
    isPaused: () => paused,
    mayAnythingAppear,
    panelState: () => carrier.getDefaultPetPanelState(),
    changed: render,
    openExternalUrl: deps.openExternalUrl,
    openProviders: deps.openProviders,
    calledToWork: deps.calledToWork,
    isSomebodyThere: deps.isSomebodyThere,
  });

  const { closeSurface, cameToRest, ...carrier } = createDefaultPetCarrier({
    log,
    motion,
    petWindows,
    getWindow,
    spriteHeight: () => Math.ceil(defaultPetSprite.frameHeight * preferences().petScale),
    isCarriedAway: window => drags.isPetWindowDragging(window) || throws.isPetWindowThrown(window),
    cannotCarry,
  });

  /** Nobody shall wait for what never opens. */
  function cannotCarry(): void {
    words.say({ message: t('pet.pointerOnly') });
  }

  carrier.subscribeDefaultPetPanelState(() => {
    // The chat holds it, too.
    if (carrier.getDefaultPetPanelState() === 'expanded-chat') words.endAnswers();
    words.roomChanged();
    render();
  });
  // It offers the chat only while there is room for it.
  carrier.subscribeDefaultPetPanelState(deps.refreshTrayMenu);

  const content = (): DefaultPetContent => ({ paused, talk, dueCheckIns, ...words.content() });

  function makeWayForQuestion(): void {
    const isAsked = !paused && words.isAskingUser();
    if (isAsked && isSessionOver && carrier.getDefaultPetPanelState() === 'expanded-session')
      carrier.setDefaultPetPanelState('collapsed');
  }

  function render(): void {
    const window = getWindow();
    if (!window) {
      log.debug('pet.default', 'refresh skipped', { reason: 'no-window' });
      return;
    }
    makeWayForQuestion();
    const shown = content();
    log.debug('pet.default', 'refresh content', {
      paused,
      hasDisplay: shown.display !== undefined,
      badge: shown.badge,
      ...describe(),
    });
    petWindows.loadDefaultPetContent(window, shown);
  }

  function createWindow(position: Position): DesktopWindow {
    const window = petWindows.createDefaultPetWindow({
      position,
      content: content(),
      onPositionChanged(position) {
        presence.recordPosition(position);
        cameToRest();
      },
      onHideRequested: hideDefaultPet,
      onPauseRequested: () => setDefaultPetPaused(!paused),
      onWindowCloseRequested: presence.sendAway,
      ...words.handlers,
      onPetEvent(name, payload) {
        if (name === 'pet:dragEnd') cameToRest();
        deps.publishPluginPetEvent?.(handle, name, payload);
      },
    });
    // What waited until nobody types there any more.
    window.on('blur', () => {
      words.roomChanged();
      render();
    });
    return window;
  }

  function hideDefaultPet(): void {
    openOnLaunch(false);
    words.endAnswers();
    // As long as the pet stands there, notes leave it its place, and it may be back before this one has gone.
    if (!paused && !preferences().hasReadOfHiding) tellOfHiding();
    presence.sendAway();
    deps.hidden?.();
  }

  function tellOfHiding(): void {
    save('note', () => state.updatePreferences({ hasReadOfHiding: true }));
    deps.showNote?.(t('pet.hidden'));
  }

  function setDefaultPetPaused(now: boolean): void {
    paused = now;
    if (paused) words.endVoice();
    log.info('pet.default', 'pause changed', { paused });
    // Who wants a clean screen does both, and news may have brought the pet back in between.
    if (paused && presence.wasJustSentAway()) presence.sendAway();
    cleanScreen.judge();
    if (!paused) words.showOpenQuestion();
    petWindows.refreshAllPets('pause');
    deps.refreshTrayMenu();
  }

  function openOnLaunch(open: boolean): void {
    save('choice', () => state.updatePreferences({ openDefaultPetOnLaunch: open }));
    deps.settingsChanged?.();
  }

  /** A full disk keeps no pet from coming and going. */
  function save(what: string, change: () => void): void {
    try {
      change();
    } catch (error) {
      log.error('pet.default', `${what} not saved`, error);
    }
  }

  cleanScreen.subscribe(petWindows.followMayAppear);
  cleanScreen.subscribe(words.roomChanged);

  return {
    ...carrier,
    ...createDefaultPetBody(petWindows, getWindow),
    ...words.asked,
    ...createPetMoves({
      log,
      motion,
      petHandle: handle,
      getWindow,
      whyStay() {
        if (paused) return 'paused';
        // Nor does it walk away from somebody who writes to it.
        return carrier.getDefaultPetPanelState() === 'collapsed' ? words.whyStay() : 'transient-display';
      },
    }),

    showDefaultPet() {
      openOnLaunch(true);
      presence.show();
    },
    hideDefaultPet,
    isDefaultPetVisible: isVisible,
    async defaultPetAppears() {
      const window = getWindow();
      const drawn = new Promise<void>(resolve => void window?.on('ready-to-show', resolve));
      if (window) await Promise.race([drawn, sleep(appearsWithinMs, undefined, { ref: false })]);
    },
    isDefaultPetElsewhere: isElsewhere,
    mayAnythingAppear,
    areLettersSealed: cleanScreen.areLettersSealed,
    subscribeMayAnythingAppear: cleanScreen.subscribe,
    showDefaultPetForVisit: presence.showForVisit,
    hideDefaultPetForVisit() {
      // It would take along what people are writing to it.
      if (carrier.getDefaultPetPanelState() === 'collapsed') presence.leaveForVisit();
    },
    tellOnceHome: presence.tellOnceHome,
    getDefaultPetVisitPosition() {
      const window = getWindow();
      return window && motion.placeOf(window);
    },
    getDefaultPetPaused: () => paused,
    setDefaultPetPaused,
    refresh(petId) {
      if (petId === undefined || petId === preferences().defaultPetId) render();
      // What it can carry may have changed.
      deps.refreshTrayMenu();
    },
    getDefaultPetWindow: getWindow,
    summonDefaultPet() {
      if (!isVisible()) showForEvent();
      if ((paused || isElsewhere()) && !isVisible()) return undefined;
      if (carrier.canDefaultPetCarry()) return getWindow();
      cannotCarry();
      return undefined;
    },

    setDefaultPetTalk(now) {
      const looksAlike = (['status', 'activity', 'canSubmitRecording'] as const).every(
        what => now?.[what] === talk?.[what],
      );
      const begins = !talk && now;
      talk = now;
      if (begins) presence.showForUser();
      // Each word that is heard makes a new one.
      if (!looksAlike) render();
    },
    setDefaultPetDueCheckIns(count) {
      if (count === dueCheckIns) return;
      dueCheckIns = count;
      render();
    },
    setDefaultPetSessionOver(isOver) {
      isSessionOver = isOver;
      makeWayForQuestion();
    },

    recoverDefaultPetMouseInterop(reason) {
      const window = getWindow();
      if (!window) {
        const fields = { reason, skippedReason: 'no-window' };
        log.debug('pet.default', 'mouse interop recovery skipped', fields);
        return;
      }
      log.debug('pet.default', 'mouse interop recovery requested', { reason, ...describe() });
      petWindows.recoverPetMouseInterop(window, reason);
    },
    reclamp(reason, changed) {
      presence.reclamp(reason, changed);
      // The shape for its clicks depends on the display's scale.
      if (getWindow() && reason === 'display-metrics-changed') render();
    },
    resetDefaultPetToInitialPosition: presence.resetPlace,
    close() {
      words.close();
      presence.close();
    },
  };
}
