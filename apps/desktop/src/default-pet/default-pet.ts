/**
 * The user's own pet: one window that comes and goes, whatever wants it to show something. Agents without a pet of
 * their own, plugins and the voice all speak through it.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Reaction } from '../../protocol/reactions';
import type { Position } from '../../protocol/state';
import type { TalkSnapshot } from '../../protocol/talk';
import type { AppStateStore, PetOwner } from '../app';
import { t } from '../i18n';
import type { Log } from '../log';
import type { Motion } from '../motion';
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
import type { DesktopWindow, Stop } from '../platform';
import { type AnswerOptions, createAnswers } from './answers';
import { createDefaultPetBody, type DefaultPetBody } from './body';
import { createDefaultPetCarrier, type DefaultPetCarrier } from './carrier';
import { createCleanScreen, wasScreenClean } from './clean-screen';
import { createPetMoves, type PetMoves } from './moves';
import { createPresence, handle } from './presence';
import { createVoiceFace } from './voice-face';

/** Unless its page fails. */
const appearsWithinMs = 3000;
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
  const { drags, throws } = motion;
  const preferences = () => state.getAppStateSnapshot().preferences;

  const { cleanScreenMark } = deps;
  let paused = wasScreenClean(cleanScreenMark);
  /** While pets were paused. */
  let wasAskedFor = false;
  let talk: TalkSnapshot | undefined;
  let dueCheckIns = 0;
  let isSessionOver = false;
  const shownByPlugins: PluginBubbles = {};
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
      seenTime.changed();
      deps.refreshTrayMenu();
    },
    hasLeft: () => closeSurface(),
    calledHome: deps.calledHome,
    isVisiting: deps.isVisiting,
    save,
  });
  const { getWindow, isVisible, isElsewhere, describe, showForEvent } = presence;
  /** As the page's styles have it: a panel hides what passes, a practice also what is pinned, and neither what can't wait. */
  const seenTime = createSeenTime(words => {
    if (!mayAnythingAppear() || (words === 'status' && (paused || isElsewhere()))) return false;
    const panel = carrier.getDefaultPetPanelState();
    if (words === 'pinned') return panel !== 'expanded-session';
    if (answers.shown()) return false;
    if (words === 'urgent') return true;
    return panel === 'collapsed' && (words === 'bubble' || !shownByPlugins.transient);
  }, deps.isSomebodyThere);
  const isTypedInto = () => getWindow()?.isFocused() ?? false;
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
    onReactionIdle() {
      const window = getWindow();
      if (window) petWindows.setPetReactionState(window, 'idle');
    },
  });

  const voice = createVoiceFace({ log, isPaused: () => paused, appear: showForEvent, changed: render });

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
    apply({ message: t('pet.pointerOnly') });
  }

  carrier.subscribeDefaultPetPanelState(() => {
    // The chat holds it, too.
    if (carrier.getDefaultPetPanelState() === 'expanded-chat') answers.endAll();
    pluginBubbles.sightChanged();
  });
  // It offers the chat only while there is room for it.
  carrier.subscribeDefaultPetPanelState(deps.refreshTrayMenu);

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
    return petWindows.createDefaultPetWindow({
      position,
      content: content(),
      onPositionChanged(position) {
        presence.recordPosition(position);
        cameToRest();
      },
      onHideRequested: hideDefaultPet,
      onPauseRequested: () => setDefaultPetPaused(!paused),
      onWindowCloseRequested: presence.sendAway,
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
  }

  function hideDefaultPet(): void {
    openOnLaunch(false);
    answers.endAll();
    presence.sendAway();
    deps.hidden?.();
    if (paused || preferences().hasReadOfHiding) return;
    save('note', () => state.updatePreferences({ hasReadOfHiding: true }));
    deps.showNote?.(t('pet.hidden'));
  }

  function setDefaultPetPaused(now: boolean): void {
    paused = now;
    if (paused) voice.end();
    log.info('pet.default', 'pause changed', { paused });
    // Who wants a clean screen does both, and news may have brought the pet back in between.
    if (paused && presence.wasJustSentAway()) presence.sendAway();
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
    if (presence.isComing()) {
      presence.tellOnceHome(() => apply(display, { signal }));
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
      windowId: describe().windowId,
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
      log.info('pet.default', 'media bubble clicked', { windowId: describe().windowId });
      deps
        .openExternalUrl(display.clickUrl)
        .catch(error => log.debug('pet.default', 'media bubble click open failed', { error }));
    }
    voice.endOutcome();
    render();
  }

  return {
    ...carrier,
    ...createDefaultPetBody(petWindows, getWindow),
    ...createPetMoves({
      log,
      motion,
      petHandle: handle,
      getWindow,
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
      presence.showForUser();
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
    pluginBubbles,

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
      presentation.reset();
      answers.endAll();
      voice.end();
      presence.close();
    },
  };
}
