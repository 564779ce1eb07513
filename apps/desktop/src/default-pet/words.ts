/** What the default pet says and shows, whoever wants it: agents, plugins, the voice, and whoever answers its user. */
import type { Reaction } from '../../protocol/reactions';
import type { Preferences } from '../../protocol/state';
import type { Log } from '../log';
import {
  createPetBubbleArbiter,
  createPetTransientPolicy,
  createPetTransientPresentation,
  createSeenTime,
  type DefaultPetContent,
  type DefaultPetWindowOptions,
  isArbiterToken,
  type PetBubbleArbiter,
  type PetStatus,
  type PetTransientDisplay,
  type PetWindows,
  type PluginBubbles,
} from '../pet-window';
import { type AnswerOptions, createAnswers } from './answers';
import type { DefaultPetCarrier } from './carrier';
import type { ReasonToStay } from './moves';
import type { Presence } from './presence';
import { createVoiceFace } from './voice-face';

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

type OfAgent = Pick<PetTransientDisplay, 'project' | 'agentPid' | 'session' | 'speaker'>;
type ReactOptions = Asker & OfAgent & { showMessage?: boolean };
/** Without a time, as long as it takes to read. */
type SayOptions = Asker & OfAgent & { durationMs?: number };

export interface DefaultPetWords {
  /** Each shows a hidden pet, unless pets are paused or it is elsewhere. */
  applyExternalPetReaction(reaction: Reaction, options?: ReactOptions): PetApplyResult;
  applyExternalPetSay(message: string, reaction?: Reaction, options?: SayOptions): PetApplyResult;
  applyExternalPetShowMedia(media: PetMedia): PetApplyResult;
  /** Only the status, also while paused. */
  applyExternalPetStatusReaction(
    reaction: Reaction | undefined,
    options?: Asker & Pick<OfAgent, 'session'>,
  ): void;
  /** What the agents that share it are at, until they are at something else. It shows no hidden pet. */
  setDefaultPetWork(work: PetStatus | undefined, onDismissed?: () => void): void;
  /** For whoever talks with it or has written to it: before all other words, which wait, and also while pets are paused. */
  sayToUser(message: string, options?: AnswerOptions): void;
  /** What the voice is doing, over whatever else the pet shows; none when it is done. */
  setDefaultPetVoiceActivity(reaction: Reaction | undefined): void;
  /** How a voice session ended, for a moment. */
  setDefaultPetVoiceTerminalFeedback(reaction: Reaction | undefined): void;
  /** What plugins show on the pet. */
  readonly pluginBubbles: Pick<PetBubbleArbiter, 'show'>;
}

type Said = Omit<DefaultPetContent, 'paused' | 'talk' | 'dueCheckIns'>;

interface Words {
  /** What others may ask for. */
  asked: DefaultPetWords;
  say(display: PetTransientDisplay): PetApplyResult;
  /** All of it, as it stands now. */
  content(): Said;
  isAskingUser(): boolean;
  /** Why the pet doesn't walk about. */
  whyStay(): ReasonToStay | undefined;
  /** What people do with it. */
  handlers: Pick<DefaultPetWindowOptions, 'onBubbleDismissed' | 'onBubbleAction' | 'onBubbleSubmit'>;
  /** The pet has appeared or gone. */
  sightChanged(): void;
  /** A panel or a clean screen takes the place of words, or gives it back. */
  roomChanged(): void;
  /** After a pause, which has kept it back. */
  showOpenQuestion(): void;
  endAnswers(): void;
  endVoice(): void;
  close(): void;
}

interface WordsDeps {
  log: Log;
  preferences(): Preferences;
  presence: Presence;
  petWindows: Pick<PetWindows, 'setPetReactionState' | 'isPointerOnWords'>;
  isPaused(): boolean;
  mayAnythingAppear(): boolean;
  panelState: DefaultPetCarrier['getDefaultPetPanelState'];
  changed(): void;
  openExternalUrl(url: string): Promise<void>;
  openProviders?: (() => void) | undefined;
  calledToWork?: (() => void) | undefined;
  isSomebodyThere?: (() => Promise<boolean>) | undefined;
}

/** Whoever reaches for a button as an agent asks something has so long for it. */
const reachMs = 4000;
/** A click so soon after a button has gone was meant for that. */
const lateClickMs = 1500;

/** So long a plugin's bubble that stays is seen before what agents say meanwhile, and in between. */
const turnMs = 4000;
const looksAgainMs = 1000;

export function createDefaultPetWords(deps: WordsDeps): Words {
  const { log, preferences, presence, petWindows, isPaused, mayAnythingAppear, panelState, changed } = deps;
  const { openExternalUrl, openProviders, calledToWork, isSomebodyThere } = deps;
  const { getWindow, isElsewhere, describe, showForEvent } = presence;
  /** While pets were paused. */
  let wasAskedFor = false;
  const shownByPlugins: PluginBubbles = {};
  let wasAsking = false;
  /** The bubble for whose buttons somebody reaches. */
  let reachedFor: string | undefined;
  let hadButtons = false;
  /** What agents say stands before a bubble that stays. */
  let isOwnTurn = false;
  let nextTurn: NodeJS.Timeout | undefined;
  let buttonsLeftAt = Number.NEGATIVE_INFINITY;
  /** As the page's styles have it: a panel hides what passes, a practice also what is pinned, and neither what can't wait. */
  const seenTime = createSeenTime(words => {
    if (!mayAnythingAppear() || (words === 'status' && (isPaused() || isElsewhere()))) return false;
    const panel = panelState();
    if (words === 'pinned') return panel !== 'expanded-session';
    if (answers.shown()) return false;
    const isOfPlugins = words === 'urgent' || words === 'bubble';
    if (isOfPlugins !== (shownOfPlugins().transient !== undefined)) return false;
    return words === 'urgent' || panel === 'collapsed';
  }, isSomebodyThere);
  const isTypedInto = () => getWindow()?.isFocused() ?? false;
  const policy = createPetTransientPolicy(preferences);
  const answers = createAnswers({
    isTypedInto,
    timeToRead: text => policy.getTransientDisplayDurationMs({ message: text }),
    doOthersWait: () => shownByPlugins.transient !== undefined || presentation.isForPeople(),
    changed: sightChanged,
    openProviders,
  });
  const pluginBubbles = createPetBubbleArbiter(
    (place, bubble) => {
      const hasArrived = bubble && bubble.token !== shownByPlugins[place]?.token;
      shownByPlugins[place] = bubble;
      if (hasArrived && place === 'transient') isOwnTurn = false;
      takeTurns();
      watchButtons();
      seenTime.changed();
      log.debug('pet.default', 'plugin bubble slot', { slot: place, pluginId: bubble?.pluginId });
      // One that counts minutes would bring a hidden pet back after each. And a plugin that ends takes its bubbles back one
      // by one, which lets in the next for a moment.
      if (hasArrived) queueMicrotask(() => shownByPlugins[place] && showForEvent());
      changed();
    },
    isTypedInto,
    seenTime,
    () => presentation.isForPeople(),
  );
  const presentation = createPetTransientPresentation({
    policy,
    time: seenTime,
    onRenderNeeded: sightChanged,
    onReactionIdle() {
      const window = getWindow();
      if (window) petWindows.setPetReactionState(window, 'idle');
    },
  });

  const voice = createVoiceFace({ log, isPaused, appear: showForEvent, changed });

  const isAskingUser = () => presentation.getQuestion() !== undefined;

  function sightChanged(): void {
    letReach();
    takeTurns();
    watchButtons();
    pluginBubbles.sightChanged();
    changed();
  }

  function letReach(): void {
    const isAsking = isAskingUser();
    const window = getWindow();
    const { transient } = shownByPlugins;
    const isNew = isAsking && !wasAsking;
    wasAsking = isAsking;
    if (!isNew || !transient?.bubble.actions || !window || !petWindows.isPointerOnWords(window)) return;
    reachedFor = transient.token;
    setTimeout(() => {
      reachedFor = undefined;
      sightChanged();
    }, reachMs).unref();
  }

  /** Nobody may answer a reminder for minutes, and what agents say is old by then. */
  function takeTurns(): void {
    const { sticky, durationMs = 0 } = shownByPlugins.transient?.bubble ?? {};
    const bothWait = (sticky || durationMs > 2 * turnMs) && presentation.isForPeople();
    if (bothWait && !isOwnTurn) nextTurn ??= setTimeout(speakUp, turnMs).unref();
    if (bothWait) return;
    isOwnTurn = false;
    clearTimeout(nextTurn);
    nextTurn = undefined;
  }

  function speakUp(): void {
    const window = getWindow();
    const isWrittenIn = shownByPlugins.transient?.bubble.input && isTypedInto();
    const isInUse = isWrittenIn || (window && petWindows.isPointerOnWords(window));
    nextTurn = isInUse ? setTimeout(speakUp, looksAgainMs).unref() : undefined;
    if (isInUse) return;
    isOwnTurn = true;
    sightChanged();
  }

  function watchButtons(): void {
    const hasButtons = shownOfPlugins().transient?.bubble.actions !== undefined;
    if (hadButtons && !hasButtons) buttonsLeftAt = Date.now();
    hadButtons = hasButtons;
  }

  /** What an agent asks comes before them, also before a panel. Only a practice hides that, and nobody loses what they type. */
  function shownOfPlugins(): PluginBubbles {
    const { transient, ...others } = shownByPlugins;
    const isAsked = !isPaused() && isAskingUser() && panelState() !== 'expanded-session';
    const { input, isWished } = transient?.bubble ?? {};
    const isInUse = isWished || (transient && transient.token === reachedFor) || (input && isTypedInto());
    const speaksUp = isOwnTurn && !isPaused() && panelState() === 'collapsed';
    return (isAsked || speaksUp) && !isInUse ? others : shownByPlugins;
  }

  /** The voice speaks over what others asked for; their words stay under it. */
  function content(): Said {
    const voiceReaction = voice.shown();
    const answer = answers.shown();
    // A panel shows nothing else of what agents say, and how others' work went would wait there until it closes.
    const question = panelState() === 'collapsed' ? undefined : presentation.getQuestion();
    const display = question ? undefined : presentation.getDisplay();
    const status = question ?? presentation.getHeading();
    return {
      display: voiceReaction
        ? { ...display, reaction: voiceReaction, suppressReactionMessage: true }
        : display,
      badge: voiceReaction ?? status?.reaction,
      project: voiceReaction ? undefined : status?.project,
      question: voiceReaction ? undefined : status?.question,
      dismissToken: presentation.getDismissToken(),
      pluginBubbles: { ...shownOfPlugins(), ...(answer && { transient: answer }) },
    };
  }

  /** It would have brought up a hidden pet at once. */
  function showOpenQuestion(): void {
    if (wasAskedFor && isAskingUser()) {
      calledToWork?.();
      showForEvent();
    }
    wasAskedFor = false;
  }

  function apply(display: PetTransientDisplay, signal?: AbortSignal): PetApplyResult {
    if (signal?.aborted) return { shown: false };
    if (isPaused() || isElsewhere()) {
      presentation.keepStatusOf(display, signal);
      wasAskedFor ||= isPaused() && display.reaction === 'waiting';
      return { shown: false, ...(isPaused() && { reason: 'paused' }) };
    }
    if (presence.isComing()) {
      presence.tellOnceHome(() => apply(display, signal));
      return { shown: true };
    }
    // Plain words end a status that an earlier request left.
    if (!display.reaction) presentation.clearStatusBadge(display.session);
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
    if (isAskingUser() && Date.now() - buttonsLeftAt < lateClickMs) {
      presentation.showAgain();
      return;
    }
    const { matched, display } = presentation.dismiss(token);
    if (!matched) {
      log.debug('pet.default', 'bubble dismissed stale token', { dismissToken: token, currentGeneration });
      return;
    }
    if (display?.clickUrl) {
      log.info('pet.default', 'media bubble clicked', { windowId: describe().windowId });
      openExternalUrl(display.clickUrl).catch(error =>
        log.debug('pet.default', 'media bubble click open failed', { error }),
      );
    }
    voice.endOutcome();
    sightChanged();
  }

  return {
    asked: {
      applyExternalPetReaction: (reaction, { showMessage = true, signal, ...agent } = {}) =>
        apply({ reaction, ...agent, ...(!showMessage && { suppressReactionMessage: true }) }, signal),
      applyExternalPetSay: (message, reaction, { durationMs, signal, ...agent } = {}) =>
        apply(
          {
            message,
            ...agent,
            ...(reaction && { reaction }),
            ...(durationMs && { displayDurationMs: durationMs }),
          },
          signal,
        ),
      applyExternalPetShowMedia: ({ mediaPath, message, reaction, durationMs, clickUrl }) =>
        apply({
          mediaPath,
          ...(message !== undefined && { message }),
          ...(reaction && { reaction }),
          ...(durationMs !== undefined && { displayDurationMs: durationMs }),
          ...(clickUrl !== undefined && { clickUrl }),
        }),
      applyExternalPetStatusReaction: (reaction = 'idle', { signal, session } = {}) =>
        presentation.setStatusBadge(reaction, signal, session),
      setDefaultPetWork: presentation.setWork,
      sayToUser(text, options = {}) {
        presence.showForUser();
        answers.say(text, options);
      },
      setDefaultPetVoiceActivity: voice.setActivity,
      setDefaultPetVoiceTerminalFeedback: voice.setOutcome,
      pluginBubbles,
    },
    say: apply,
    content,
    isAskingUser,
    whyStay() {
      const { display, badge } = content();
      const isUrgent = shownByPlugins.transient?.bubble.priority === 'urgent';
      if (display || answers.current() || isUrgent) return 'transient-display';
      return badge ? 'status-active' : undefined;
    },
    handlers: {
      onBubbleDismissed: dismissBubble,
      onBubbleAction(token, actionId) {
        answers.handleAction(token, actionId);
        pluginBubbles.handleAction(token, actionId);
      },
      onBubbleSubmit: pluginBubbles.handleSubmit,
    },
    sightChanged: seenTime.changed,
    roomChanged: pluginBubbles.sightChanged,
    showOpenQuestion,
    endAnswers: answers.endAll,
    endVoice: voice.end,
    close() {
      presentation.reset();
      answers.endAll();
      voice.end();
    },
  };
}
