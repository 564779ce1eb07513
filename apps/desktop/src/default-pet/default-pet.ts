/**
 * The user's own pet: one window that comes and goes, whatever wants it to show something. Agents without a pet of
 * their own, plugins and the voice all speak through it.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Reaction } from '../../protocol/reactions';
import type { Position } from '../../protocol/state';
import type { TalkSnapshot } from '../../protocol/talk';
import type { AppStateStore, DisplayChangeReason, PetOwner } from '../app';
import { t } from '../i18n';
import type { Log } from '../log';
import { type Motion, placePetWindow } from '../motion';
import {
  createPetBubbleArbiter,
  createPetTransientPolicy,
  createPetTransientPresentation,
  createSeenTime,
  type DefaultPetContent,
  isArbiterToken,
  type PetBubbleArbiter,
  type PetEventName,
  type PetStatus,
  type PetTransientDisplay,
  type PetWindows,
  type PluginBubbles,
} from '../pet-window';
import { defaultPetSprite } from '../pets';
import type { DesktopWindow, Display, Stop } from '../platform';
import { type AnswerOptions, createAnswers } from './answers';
import { createDefaultPetBody, type DefaultPetBody } from './body';
import { createDefaultPetCarrier, type DefaultPetCarrier } from './carrier';
import { createCleanScreen, wasScreenClean } from './clean-screen';
import { createPetMoves, type PetMoves } from './moves';
import { createVoiceFace } from './voice-face';

const handle = 'default';
/** Unless its page fails. */
const appearsWithinMs = 3000;
/** Long enough to get from the pet's menu to that of the panel. */
const sameWishMs = 60_000;

export interface PetApplyResult {
  shown: boolean;
  reason?: 'paused';
}

export interface PetMedia {
  mediaPath: string;
  message?: string | undefined;
  reaction?: Reaction | undefined;
  durationMs?: number | undefined;
  clickUrl?: string | undefined;
}

interface Asker {
  /** What was asked for ends with it, unless something else has taken its place by then. */
  signal?: AbortSignal;
}

type OfAgent = Pick<PetTransientDisplay, 'project' | 'isOfWork'>;
type ReactOptions = Asker & OfAgent & { showMessage?: boolean };
/** Without a time, as long as it takes to read. */
type SayOptions = Asker & OfAgent & { durationMs?: number };

export interface DefaultPet extends PetOwner, PetMoves, DefaultPetCarrier, DefaultPetBody {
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

  /** Each shows a hidden pet, unless pets are paused or it is elsewhere. */
  applyExternalPetReaction(reaction: Reaction, options?: ReactOptions): PetApplyResult;
  applyExternalPetSay(message: string, reaction?: Reaction, options?: SayOptions): PetApplyResult;
  applyExternalPetShowMedia(media: PetMedia): PetApplyResult;
  /** Only the status, also while paused. */
  applyExternalPetStatusReaction(reaction: Reaction | undefined, options?: Asker): void;
  /** What the agents that share it are at, until they are at something else. It shows no hidden pet. */
  setDefaultPetWork(work: PetStatus | undefined, onDismissed?: () => void): void;
  /** For whoever talks with it or has written to it: before all other words, which wait, and also while pets are paused. */
  sayToUser(message: string, options?: AnswerOptions): void;
  /** What the voice is doing, over whatever else the pet shows; none when it is done. */
  setDefaultPetVoiceActivity(reaction: Reaction | undefined): void;
  /** How a voice session ended, for a moment. */
  setDefaultPetVoiceTerminalFeedback(reaction: Reaction | undefined): void;
  /** For the button with which people talk to the pet; none when nobody does. Whoever begins to talk sees the pet. */
  setDefaultPetTalk(talk: TalkSnapshot | undefined): void;
  /** For the button with which people say how they are; none when nobody asks. */
  setDefaultPetDueCheckIns(count: number): void;
  /** A practice that is over makes way for what an agent asks. One that goes on keeps its silence. */
  setDefaultPetSessionOver(isOver: boolean): void;
  /** What plugins show on the pet. */
  readonly pluginBubbles: Pick<PetBubbleArbiter, 'show'>;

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
  const { screens, company, crossings, drags, throws, roaming } = motion;
  const preferences = () => state.getAppStateSnapshot().preferences;

  let window: DesktopWindow | undefined;
  /** Its window is visible, or about to be. */
  let isOut = false;
  /** Its user doesn't want it now, and nothing has brought it up since. While it visits another machine it isn't hidden. */
  let isHidden = true;
  /** When its user last sent it away. */
  let sentAwayAt = Number.NEGATIVE_INFINITY;
  const { cleanScreenMark } = deps;
  let paused = wasScreenClean(cleanScreenMark);
  let toldOnceHome: (() => void)[] = [];
  /** While pets were paused. */
  let wasAskedFor = false;
  let talk: TalkSnapshot | undefined;
  let dueCheckIns = 0;
  let isSessionOver = false;
  const shownByPlugins: PluginBubbles = {};
  const cleanScreen = createCleanScreen({
    log,
    mark: cleanScreenMark,
    isHidden: () => isHidden,
    isPaused: () => paused,
    save,
  });
  const { mayAnythingAppear } = cleanScreen;
  /** As the page's styles have it: a panel hides what passes, a practice also what is pinned, and neither what can't wait. */
  const seenTime = createSeenTime(words => {
    if (!mayAnythingAppear() || (words === 'status' && (paused || isElsewhere()))) return false;
    const panel = carrier.getDefaultPetPanelState();
    if (words === 'pinned') return panel !== 'expanded-session';
    if (answers.shown()) return false;
    if (words === 'urgent') return true;
    return panel === 'collapsed' && (words === 'bubble' || !shownByPlugins.transient);
  }, deps.isSomebodyThere);
  const isTypedInto = () => window?.isFocused() ?? false;
  const policy = createPetTransientPolicy(preferences);
  const answers = createAnswers({
    isTypedInto,
    timeToRead: text => policy.getTransientDisplayDurationMs({ message: text }),
    doOthersWait: () => shownByPlugins.transient !== undefined || presentation.isForPeople(),
    changed() {
      pluginBubbles.sightChanged();
      render();
    },
    openProviders: deps.openProviders,
  });
  const pluginBubbles = createPetBubbleArbiter(
    (place, bubble) => {
      const hasArrived = bubble && bubble.token !== shownByPlugins[place]?.token;
      shownByPlugins[place] = bubble;
      seenTime.changed();
      log.debug('pet.default', 'plugin bubble slot', { slot: place, pluginId: bubble?.pluginId });
      // One that counts minutes would bring a hidden pet back after each. And a plugin that ends takes its bubbles back one
      // by one, which lets in the next for a moment.
      if (hasArrived) queueMicrotask(() => shownByPlugins[place] && showForEvent());
      render();
    },
    isTypedInto,
    seenTime,
  );
  const presentation = createPetTransientPresentation({
    policy,
    time: seenTime,
    onRenderNeeded: render,
    onReactionIdle: () => window && petWindows.setPetReactionState(window, 'idle'),
  });

  const voice = createVoiceFace({ log, isPaused: () => paused, appear: showForEvent, changed: render });

  const { closeSurface, cameToRest, ...carrier } = createDefaultPetCarrier({
    log,
    motion,
    petWindows,
    getWindow: () => window,
    spriteHeight: () => Math.ceil(defaultPetSprite.frameHeight * preferences().petScale),
    isCarriedAway: window => drags.isPetWindowDragging(window) || throws.isPetWindowThrown(window),
    cannotCarry,
  });

  /** Nobody shall wait for what never opens. */
  function cannotCarry(): void {
    apply({ message: t('pet.pointerOnly') });
  }

  carrier.subscribeDefaultPetPanelState(() => {
    // The chat holds it, too.
    if (carrier.getDefaultPetPanelState() === 'expanded-chat') answers.endAll();
    pluginBubbles.sightChanged();
  });
  // It offers the chat only while there is room for it.
  carrier.subscribeDefaultPetPanelState(deps.refreshTrayMenu);

  const isVisible = () => window?.isVisible() ?? false;
  const isElsewhere = () => !isVisible() && (deps.isVisiting?.() ?? false);
  const describe = () => ({ windowId: window?.id, petId: preferences().defaultPetId });
  const skip = (what: string) => log.debug('pet.default', what, { reason: 'no-window' });

  /** The voice speaks over what others asked for; their words stay under it. */
  function content(): DefaultPetContent {
    const voiceReaction = voice.shown();
    const answer = answers.shown();
    const display = presentation.getDisplay();
    const status = presentation.getStatus();
    return {
      paused,
      talk,
      dueCheckIns,
      display: voiceReaction
        ? { ...display, reaction: voiceReaction, suppressReactionMessage: true }
        : display,
      badge: voiceReaction ?? status?.reaction,
      project: voiceReaction ? undefined : status?.project,
      question: voiceReaction ? undefined : status?.question,
      dismissToken: presentation.getDismissToken(),
      pluginBubbles: { ...shownByPlugins, ...(answer && { transient: answer }) },
    };
  }

  function makeWayForQuestion(): void {
    const isAsked = !paused && presentation.getStatus()?.reaction === 'waiting';
    if (isAsked && isSessionOver && carrier.getDefaultPetPanelState() === 'expanded-session')
      carrier.setDefaultPetPanelState('collapsed');
  }

  function render(): void {
    if (!window) {
      skip('refresh skipped');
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

  // The window

  function openWindow(): DesktopWindow {
    const last = state.getDefaultPetPositionState().position;
    const position = screens.getSafeDefaultPetPosition(motion.findPlaceAgain(handle, last));
    const opened = petWindows.createDefaultPetWindow({
      position,
      content: content(),
      onPositionChanged(position) {
        recordPosition(position);
        cameToRest();
      },
      onHideRequested: hideDefaultPet,
      onPauseRequested: () => setDefaultPetPaused(!paused),
      onWindowCloseRequested: sendAway,
      onBubbleDismissed: dismissBubble,
      onBubbleAction(token, actionId) {
        answers.handleAction(token, actionId);
        pluginBubbles.handleAction(token, actionId);
      },
      onBubbleSubmit: pluginBubbles.handleSubmit,
      onPetEvent(name, payload) {
        if (name === 'pet:dragEnd') cameToRest();
        deps.publishPluginPetEvent?.(handle, name, payload);
      },
    });
    motion.keepPlace(opened, position, handle);
    for (const event of ['show', 'hide'] as const)
      opened.on(event, () => {
        seenTime.changed();
        deps.refreshTrayMenu();
      });
    opened.on('closed', () => {
      if (window !== opened) return;
      roaming.unregisterRoamingPet(handle);
      log.info('pet.default', 'closed', { windowId: opened.id });
      window = undefined;
      closeSurface();
    });
    const { defaultPetId: petId } = preferences();
    log.info('pet.default', 'created', { windowId: opened.id, position, paused, petId });
    return opened;
  }

  function show(source: 'user' | 'external-event'): void {
    window ??= openWindow();
    const minimized = window.isMinimized();
    log.info('pet.default', 'show requested', {
      source,
      visible: isVisible(),
      minimized,
      paused,
      ...describe(),
    });
    if (minimized) window.restore();
    if (source === 'user') deps.calledHome?.();
    isOut = true;
    isHidden = false;
    cleanScreen.judge();
    petWindows.showPetWindowInactive(window);
    roaming.registerRoamingPet(handle, () => window);
    if (source === 'user') tellAll();
  }

  function tellAll(): void {
    const all = toldOnceHome;
    toldOnceHome = [];
    for (const tell of all) tell();
  }

  function showForEvent(): void {
    if (paused) {
      const { openDefaultPetOnLaunch } = preferences();
      const fields = { reason: 'paused', visible: isVisible(), openDefaultPetOnLaunch };
      log.debug('pet.default', 'external show skipped', fields);
    } else if (!isElsewhere()) show('external-event');
  }

  /** Wherever it is, and although pets are paused. */
  function showForUser(): void {
    if (isOut) return;
    if (window) crossings.stop(window);
    show('user');
  }

  function hide(): void {
    if (!window) {
      skip('hide skipped');
      return;
    }
    isOut = false;
    closeSurface();
    crossings.stop(window);
    const position = isVisible() ? motion.restingPlaceOf(window) : undefined;
    petWindows.hidePetWindow(window);
    roaming.unregisterRoamingPet(handle);
    if (!position) return;
    log.info('pet.default', 'hide requested', { position, ...describe() });
    recordPosition(position);
  }

  function sendAway(): void {
    isHidden = true;
    sentAwayAt = Date.now();
    toldOnceHome = [];
    hide();
    cleanScreen.judge();
  }

  function hideDefaultPet(): void {
    openOnLaunch(false);
    answers.endAll();
    sendAway();
    deps.hidden?.();
    if (paused || preferences().hasReadOfHiding) return;
    save('note', () => state.updatePreferences({ hasReadOfHiding: true }));
    deps.showNote?.(t('pet.hidden'));
  }

  function setDefaultPetPaused(now: boolean): void {
    paused = now;
    if (paused) {
      voice.end();
    }
    log.info('pet.default', 'pause changed', { paused });
    // Who wants a clean screen does both, and news may have brought the pet back in between.
    if (paused && Date.now() - sentAwayAt < sameWishMs) sendAway();
    cleanScreen.judge();
    if (!paused) showOpenQuestion();
    petWindows.refreshAllPets('pause');
    deps.refreshTrayMenu();
  }

  /** It would have brought up a hidden pet at once. */
  function showOpenQuestion(): void {
    if (wasAskedFor && presentation.getStatus()?.reaction === 'waiting') {
      deps.calledToWork?.();
      showForEvent();
    }
    wasAskedFor = false;
  }

  function openOnLaunch(open: boolean): void {
    save('choice', () => state.updatePreferences({ openDefaultPetOnLaunch: open }));
    deps.settingsChanged?.();
  }

  function comeBack(window: DesktopWindow, reason: DisplayChangeReason, changed: Display): void {
    const current = screens.readWindowPosition(window);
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

  /** A full disk keeps no pet from coming and going. */
  function save(what: string, change: () => void): void {
    try {
      change();
    } catch (error) {
      log.error('pet.default', `${what} not saved`, error);
    }
  }

  cleanScreen.subscribe(petWindows.followMayAppear);
  cleanScreen.subscribe(pluginBubbles.sightChanged);

  // What it shows

  function apply(display: PetTransientDisplay, { signal }: Asker = {}): PetApplyResult {
    if (signal?.aborted) return { shown: false };
    if (paused || isElsewhere()) {
      presentation.keepStatusOf(display, signal);
      wasAskedFor ||= paused && display.reaction === 'waiting';
      return { shown: false, ...(paused && { reason: 'paused' }) };
    }
    if (window && crossings.isCrossing(window) && !crossings.isLeaving(window)) {
      toldOnceHome.push(() => apply(display, { signal }));
      return { shown: true };
    }
    // Plain words end a status that an earlier request left.
    if (!display.reaction) presentation.clearStatusBadge();
    presentation.setDisplay(display, signal);
    log.debug('pet.default', 'transient display set', {
      reaction: display.reaction,
      hasMessage: display.message !== undefined,
      hasReactionMessage: presentation.getDisplay()?.reactionMessage !== undefined,
    });
    showForEvent();
    // A hidden pet needs a moment to appear.
    return { shown: true };
  }

  function dismissBubble(token: string): void {
    const currentGeneration = presentation.getDismissToken();
    log.debug('pet.default', 'bubble dismissed callback', {
      windowId: window?.id,
      dismissToken: token,
      currentGeneration,
    });
    if (isArbiterToken(token)) {
      answers.handleDismissed(token);
      pluginBubbles.handleDismissed(token);
      return;
    }
    const { matched, display } = presentation.dismiss(token);
    if (!matched) {
      log.debug('pet.default', 'bubble dismissed stale token', { dismissToken: token, currentGeneration });
      return;
    }
    if (display?.clickUrl) {
      log.info('pet.default', 'media bubble clicked', { windowId: window?.id });
      deps
        .openExternalUrl(display.clickUrl)
        .catch(error => log.debug('pet.default', 'media bubble click open failed', { error }));
    }
    voice.endOutcome();
    render();
  }

  return {
    ...carrier,
    ...createDefaultPetBody(petWindows, () => window),
    ...createPetMoves({
      log,
      motion,
      petHandle: handle,
      getWindow: () => window,
      whyNot() {
        if (paused) return 'paused';
        const { display, badge } = content();
        // Nor does it walk away from somebody who writes to it.
        const carries = carrier.getDefaultPetPanelState() !== 'collapsed';
        return display || answers.current() || carries
          ? 'transient-display'
          : badge
            ? 'status-active'
            : undefined;
      },
    }),

    showDefaultPet() {
      openOnLaunch(true);
      sentAwayAt = Number.NEGATIVE_INFINITY;
      if (window) crossings.stop(window);
      show('user');
    },
    hideDefaultPet,
    isDefaultPetVisible: isVisible,
    async defaultPetAppears() {
      const drawn = new Promise<void>(resolve => void window?.on('ready-to-show', resolve));
      if (window) await Promise.race([drawn, sleep(appearsWithinMs, undefined, { ref: false })]);
    },
    isDefaultPetElsewhere: isElsewhere,
    mayAnythingAppear,
    areLettersSealed: cleanScreen.areLettersSealed,
    subscribeMayAnythingAppear: cleanScreen.subscribe,
    showDefaultPetForVisit(leftAt) {
      // This is asked for again and again. Only a pet that comes from another screen is news.
      if (isHidden && (paused || !leftAt)) return;
      if (window && isOut && !window.isMinimized() && !crossings.isLeaving(window)) return;
      window ??= openWindow();
      // Others may have taken its place while it was away.
      if (!isOut) placePetWindow(window, company.findRoom(screens.readWindowPosition(window)));
      crossings.comeIn(window, leftAt, tellAll);
      show('external-event');
    },
    hideDefaultPetForVisit() {
      if (!window || !isOut || crossings.isLeaving(window) || drags.isPetWindowDragging(window)) return;
      // It would take along what people are writing to it.
      if (carrier.getDefaultPetPanelState() !== 'collapsed') return;
      crossings.leave(window, hide);
    },
    tellOnceHome: tell => void toldOnceHome.push(tell),
    getDefaultPetVisitPosition: () => window && motion.placeOf(window),
    getDefaultPetPaused: () => paused,
    setDefaultPetPaused,
    refresh(petId) {
      if (petId === undefined || petId === preferences().defaultPetId) render();
      // What it can carry may have changed.
      deps.refreshTrayMenu();
    },
    getDefaultPetWindow: () => window,
    summonDefaultPet() {
      if (!isVisible()) showForEvent();
      if ((paused || isElsewhere()) && !isVisible()) return undefined;
      if (carrier.canDefaultPetCarry()) return window;
      cannotCarry();
      return undefined;
    },

    applyExternalPetReaction: (reaction, { showMessage = true, project, isOfWork, ...asker } = {}) =>
      apply({ reaction, project, isOfWork, ...(!showMessage && { suppressReactionMessage: true }) }, asker),
    applyExternalPetSay: (message, reaction, { durationMs, project, isOfWork, ...asker } = {}) =>
      apply(
        {
          message,
          project,
          isOfWork,
          ...(reaction && { reaction }),
          ...(durationMs && { displayDurationMs: durationMs }),
        },
        asker,
      ),
    applyExternalPetShowMedia: ({ mediaPath, message, reaction, durationMs, clickUrl }) =>
      apply({
        mediaPath,
        ...(message !== undefined && { message }),
        ...(reaction && { reaction }),
        ...(durationMs !== undefined && { displayDurationMs: durationMs }),
        ...(clickUrl !== undefined && { clickUrl }),
      }),
    applyExternalPetStatusReaction: (reaction = 'idle', { signal } = {}) =>
      presentation.setStatusBadge(reaction, signal),
    setDefaultPetWork: presentation.setWork,
    sayToUser(text, options = {}) {
      showForUser();
      answers.say(text, options);
    },
    setDefaultPetVoiceActivity: voice.setActivity,
    setDefaultPetVoiceTerminalFeedback: voice.setOutcome,
    setDefaultPetTalk(now) {
      const looksAlike = (['status', 'activity', 'canSubmitRecording'] as const).every(
        what => now?.[what] === talk?.[what],
      );
      const begins = !talk && now;
      talk = now;
      if (begins) showForUser();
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
    pluginBubbles,

    recoverDefaultPetMouseInterop(reason) {
      if (!window) {
        const fields = { reason, skippedReason: 'no-window' };
        log.debug('pet.default', 'mouse interop recovery skipped', fields);
        return;
      }
      log.debug('pet.default', 'mouse interop recovery requested', { reason, ...describe() });
      petWindows.recoverPetMouseInterop(window, reason);
    },
    reclamp(reason, changed) {
      if (!window) return;
      // In the hand it goes where the user takes it, and comes to a screen when it is let go.
      if (!drags.isPetWindowDragging(window)) comeBack(window, reason, changed);
      // The shape for its clicks depends on the display's scale.
      if (reason === 'display-metrics-changed') render();
    },
    resetDefaultPetToInitialPosition() {
      const position = screens.getSafeDefaultPetPosition();
      state.resetDefaultPetPosition(position);
      if (!window) return;
      placePetWindow(window, position);
      motion.keepPlace(window, position);
    },
    close() {
      presentation.reset();
      answers.endAll();
      voice.end();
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
