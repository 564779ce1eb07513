/** The timed state of one pet: its display, its status badge, and the token with which its bubble is clicked away. */
import { isBusyReaction, isOutcomeReaction, type Reaction } from '../../protocol/reactions';
import { createSeenTime, type SeenTime } from './seen-time';
import type { PetTransientDisplay, PetTransientPolicy } from './transient-display';

/** What the pet says it is at. */
export interface PetStatus {
  reaction: Reaction;
  /** The folder in which the agent works, where several are about. */
  project?: string | undefined;
  /** That agent, where its hooks tell it. */
  agentPid?: number | undefined;
  /** The one whose tools tell it. */
  session?: string | undefined;
  /** Who that is, by whatever way it speaks. None: somebody. */
  speaker?: number | string | undefined;
  /** While it waits for its user: the words in which it has asked, which outlast their time as a display. */
  question?: string | undefined;
}

const busyStatusBadgeMs = 120_000;
const statusBadgeMs = 4000;
/** Nobody shall see a status end before the words below it, or just after. */
const togetherMs = 1000;
/** How work went is seen for so long before others speak. */
const outcomeMs = 2000;
/** What agents are at may change many times a second. Each is seen for so long, or nobody could read it. */
const workMs = 2000;
/** Words that nobody could read for longer are no news. */
const freshMs = 15_000;

export interface PetTransientPresentation {
  getDisplay(): PetTransientDisplay | undefined;
  getStatus(): PetStatus | undefined;
  /** Who waits for the user, also while how others' work went stands above it for a moment. */
  getQuestion(): PetStatus | undefined;
  /** What stands over the words: the status, unless somebody else says them. */
  getHeading(): PetStatus | undefined;
  /** Words, a picture, a question or how work went. What else an agent is at can be read at any time. */
  isForPeople(): boolean;
  /** The bubble of the current render carries it. */
  getDismissToken(): string | undefined;
  // Both end with the signal of whoever asked for them, if nothing else has taken their place by then.
  setDisplay(next: PetTransientDisplay, asker?: AbortSignal): void;
  /** While nobody can see the pet: of what it is asked to show, only the status and the question outlast the moment. */
  keepStatusOf(next: PetTransientDisplay, asker?: AbortSignal): void;
  /** "idle" clears it. */
  setStatusBadge(reaction: Reaction, asker?: AbortSignal, session?: string): void;
  /** What other sessions than this one have asked stays. */
  clearStatusBadge(session?: string): void;
  /** What the pet's agents are at. It lasts until they tell otherwise, or it is clicked away; what others ask for stands above it for its time. */
  setWork(work: PetStatus | undefined, onDismissed?: () => void): void;
  /** Only the current token matches; the caller then renders the pet anew. */
  dismiss(token: string): { matched: boolean; display?: PetTransientDisplay };
  /** Brings back a bubble that its page has taken away by mistake. */
  showAgain(): void;
  reset(): void;
}

export interface PetTransientPresentationOptions {
  policy: PetTransientPolicy;
  /** Where something may hide the pet's words, the time that they are in sight. */
  time?: SeenTime;
  onRenderNeeded(): void;
  /** The reaction's animation has ended while the rest of the display goes on. */
  onReactionIdle(): void;
}

/** An agent by its process, a session by its name. None: somebody. */
type Asker = number | string | undefined;

/** One count for all pets, so that a token names one render of one pet. */
let lastToken = 0;

export function createPetTransientPresentation(
  options: PetTransientPresentationOptions,
): PetTransientPresentation {
  const { policy, time = createSeenTime(), onRenderNeeded, onReactionIdle } = options;
  let display: PetTransientDisplay | undefined;
  /** As it was when the display came. */
  let displayStatus: PetStatus | undefined;
  /** Runs until people have had the time to read it, however long it stays after that. */
  let reading: NodeJS.Timeout | undefined;
  let stopWaitingForSight = () => {};
  /** What came while they read, the last of each speaker. */
  let later: { display: PetTransientDisplay; asker: AbortSignal | undefined }[] = [];
  /** Since when the display is there. */
  let displayAt = 0;
  let badge: PetStatus | undefined;
  let work: PetStatus | undefined;
  let onWorkDismissed: (() => void) | undefined;
  let dismissToken: string | undefined;
  let animationTimer: NodeJS.Timeout | undefined;
  /** Runs while the pet shows what an agent is at, and nothing for people. */
  let showingWork: NodeJS.Timeout | undefined;
  let hasChanged = false;
  let stopDisplayTime = () => {};
  let stopBadgeTime = () => {};
  let badgeEndsWithDisplay = false;
  let displayAsker: AbortSignal | undefined;
  let leaveDisplayAsker = () => {};
  let leaveBadgeAsker = () => {};
  /** Who waits for the user, whatever others are at meanwhile. The latest is seen. */
  const asked = new Map<Asker, { status: PetStatus; leave(): void }>();
  const questions = new Map<Asker, { words: string; leave(): void }>();
  /** Agents' work that has failed, until people have had the time to see it. A question goes before, and they come after it. */
  const failures = new Set<PetStatus>();

  /** What is for people waits until somebody has seen it. */
  function after(waitsAs: 'own' | 'status' | false, ms: number, run: () => void): () => void {
    if (waitsAs) return time.after(waitsAs, ms, run);
    const timer = setTimeout(run, ms);
    return () => clearTimeout(timer);
  }

  function ask(by: Asker, words: string | undefined, asker?: AbortSignal): void {
    questions.get(by)?.leave();
    questions.delete(by);
    if (words === undefined) return;
    const leave = endWith(asker, () => {
      ask(by, undefined);
      render();
    });
    questions.set(by, { words, leave });
  }

  function forgetAnswered(): void {
    if (asked.size > 0 || work?.reaction === 'waiting') return;
    for (const by of questions.keys()) ask(by, undefined);
  }

  function getStatus(): PetStatus | undefined {
    return seenBadge() ?? getQuestion() ?? work;
  }

  /** What others are at stands above a question only while it is news. */
  function seenBadge(): PetStatus | undefined {
    const isOld = badge && !display && isBusyReaction(badge.reaction);
    return isOld && getQuestion() ? undefined : badge;
  }

  function getQuestion(): PetStatus | undefined {
    const status = latestAsked() ?? work;
    return status?.reaction === 'waiting' ? { ...status, question: questionOf(status) } : undefined;
  }

  function getHeading(): PetStatus | undefined {
    const status = getStatus();
    const isAboutElse =
      display &&
      status &&
      (speakerOf(display) !== speakerOf(status) || ((reading || hasWords(display)) && isNews(status)));
    return isAboutElse ? displayStatus : status;
  }

  const latestAsked = () => [...asked.values()].at(-1)?.status;
  const questionOf = (of: OfAsker): string | undefined => questions.get(askerOf(of))?.words;

  /** Asked once more, it says so in its own words. */
  function withQuestion(next: PetTransientDisplay): PetTransientDisplay {
    const words = next.reaction === 'waiting' && next.message === undefined && questionOf(next);
    return words ? { ...next, reactionMessage: words } : next;
  }

  /** Nobody shall read a question under what came of it, or under what another agent is at. */
  function forgetQuestionDisplay(): void {
    if (isQuestion(display)) forgetDisplay();
  }

  function keepFailure(failure: PetStatus, asker?: AbortSignal): void {
    failures.add(failure);
    endWith(asker, () => {
      failures.delete(failure);
      if (badge === failure) dropBadge();
    });
  }

  /** The one that is shown. */
  function forgetFailure(): void {
    if (badge) failures.delete(badge);
  }

  function showFailure(): void {
    const [failure] = failures;
    if (failure && !badge && !display && getStatus()?.reaction !== 'waiting') holdBadge(failure);
  }

  function render(): void {
    forgetAnswered();
    showFailure();
    const showsWork = isBusyReaction(getStatus()?.reaction ?? 'idle') && !showsForPeople();
    hasChanged = showsWork && showingWork !== undefined;
    if (hasChanged) return;
    clearTimeout(showingWork);
    showingWork = showsWork ? setTimeout(endShowingWork, workMs).unref() : undefined;
    dismissToken = String(++lastToken);
    if (display) display = { ...display, dismissToken };
    onRenderNeeded();
  }

  function endShowingWork(): void {
    showingWork = undefined;
    if (hasChanged) render();
  }

  const showsForPeople = () => [display, getStatus()].some(shown => shown && isForPeople(shown));

  function holdBadge(status: PetStatus | undefined, asker?: AbortSignal): void {
    stopBadgeTime();
    badgeEndsWithDisplay = false;
    leaveBadgeAsker();
    badge = status?.reaction === 'idle' ? undefined : status;
    if (!badge) return;
    const lasts = isBusyReaction(badge.reaction) ? busyStatusBadgeMs : statusBadgeMs;
    stopBadgeTime = after(isForPeople(badge) && 'status', lasts, endBadge);
    leaveBadgeAsker = endWith(asker, dropBadge);
  }

  function holdAsked(status: PetStatus, asker?: AbortSignal): void {
    const by = askerOf(status);
    asked.get(by)?.leave();
    asked.delete(by);
    const end = () => {
      dropAsked(by);
      render();
    };
    const stops = [after('status', busyStatusBadgeMs, end), endWith(asker, end)];
    const leave = () => {
      for (const stop of stops) stop();
    };
    asked.set(by, { status, leave });
  }

  function dropAsked(by: Asker): void {
    asked.get(by)?.leave();
    asked.delete(by);
    // An agent's own words last as long as its work waits.
    if (typeof by === 'string') ask(by, undefined);
  }

  function holdStatusOf(next: PetTransientDisplay, asker?: AbortSignal): void {
    const { message, agentPid, session } = next;
    const status = statusOf(next);
    if (!status) return;
    const { reaction } = status;
    if (reaction === 'waiting' && message !== undefined) ask(askerOf(next), message, asker);
    if (reaction === 'error' && agentPid) keepFailure(status, asker);
    // Of that `setWork` tells, and for how long.
    const isKnown = agentPid && work && isBusyReaction(reaction);
    const isQuestion = reaction === 'waiting' && !isKnown;
    if (isQuestion) holdAsked(status, asker);
    else if (!agentPid) dropAsked(session);
    holdBadge(isQuestion || isKnown ? undefined : status, asker);
  }

  function endBadge(): void {
    // Somebody else's work goes on under it.
    if (work && display?.message === undefined) forgetDisplay();
    forgetFailure();
    dropBadge();
  }

  function dropBadge(): void {
    holdBadge(undefined);
    render();
  }

  function clearStatusBadge(session?: string): void {
    const hadStatus = badge ?? latestAsked();
    if (display?.session === session) endBusyDisplay();
    holdBadge(undefined);
    dropAsked(session);
    if (hadStatus) render();
  }

  function endAnimation(): void {
    if (display) display = withoutReaction(display);
    onReactionIdle();
  }

  function forgetDisplay(): void {
    stopDisplayTime();
    stopWaitingForSight();
    clearTimeout(animationTimer);
    leaveDisplayAsker();
    display = undefined;
  }

  function endDisplay(): void {
    forgetDisplay();
    if (badgeEndsWithDisplay) {
      forgetFailure();
      holdBadge(undefined);
    }
    if (!showLater()) render();
  }

  function showLater(): boolean {
    for (let next = later.shift(); next; next = later.shift()) {
      const { display, asker } = next;
      const { reaction = 'idle', message } = display;
      const isAnswered = getStatus()?.reaction !== 'waiting' || (message && questionOf(display) !== message);
      if (asker?.aborted || (reaction === 'waiting' && isAnswered)) continue;
      // At what their speaker was then has been told, and may be over.
      setDisplay(display, asker, !isBusyReaction(reaction));
      return true;
    }
    return false;
  }

  function clear(): void {
    forgetDisplay();
    holdBadge(undefined);
    for (const by of asked.keys()) dropAsked(by);
    dismissToken = undefined;
  }

  /** Words stay for those who still read them. */
  function endBusyDisplay(): void {
    if (!display?.reaction || !isBusyReaction(display.reaction)) return;
    if (display.message === undefined) forgetDisplay();
    else display = withoutReaction(display);
  }

  const isQuestion = (shown: PetTransientDisplay | undefined) =>
    [...questions.values()].some(({ words }) => words === shown?.message);

  function letRead(shown: PetTransientDisplay): void {
    clearTimeout(reading);
    reading = undefined;
    stopWaitingForSight();
    if (!hasWords(shown) && !isOutcomeReaction(shown.reaction ?? 'idle')) return;
    const readMs = hasWords(shown) ? policy.getTransientDisplayDurationMs(shown) : outcomeMs;
    const begin = () => {
      clearTimeout(reading);
      reading = setTimeout(() => {
        reading = undefined;
      }, readMs).unref();
    };
    begin();
    if (!time.isSeen('own')) stopWaitingForSight = time.after('own', 0, begin);
  }

  /** A question, or how work went, with which the words that are shown have nothing to do. */
  const isNews = ({ reaction }: PetTransientDisplay) =>
    reaction !== undefined &&
    (reaction === 'waiting' || isOutcomeReaction(reaction)) &&
    reaction !== displayStatus?.reaction &&
    !isQuestion(display);

  /** People read something else. A question gives way to how work went, since it comes back. */
  function mustWait(next: PetTransientDisplay): boolean {
    if (!reading || !display) return false;
    const isOfOthers = speakerOf(next) !== speakerOf(display);
    if (hasWords(next)) return isOfOthers || speakerOf(next) !== undefined;
    return hasWords(display) && (isOfOthers ? !isQuestion(display) : isNews(next));
  }

  /**
   * A question needn't wait for words that something hides: nobody has begun to read them. What its speaker had said before is
   * over with it, and so is what others have said long ago.
   */
  function comeBeforeUnseen(next: PetTransientDisplay): void {
    if (next.reaction !== 'waiting') return;
    later = later.filter(({ display }) => speakerOf(display) !== speakerOf(next));
    if (!display || time.isSeen('own')) return;
    const isOutdated = speakerOf(display) === speakerOf(next) || Date.now() - displayAt > freshMs;
    if (hasWords(display) && !isOutdated) later.unshift({ display, asker: displayAsker });
    forgetDisplay();
  }

  function setDisplay(next: PetTransientDisplay, asker?: AbortSignal, tellsStatus = true): void {
    // Whoever speaks again says it better, and whoever goes on was done with something else.
    later = later.filter(
      ({ display }) => speakerOf(display) !== speakerOf(next) || (hasWords(display) && !hasWords(next)),
    );
    // Others can be at work while somebody waits for an answer. What they say is heard all the same.
    if (asked.size > 0 && isWork(next)) return;
    if (badge && failures.has(badge) && isWork(next) && next.reaction !== 'waiting') return;
    comeBeforeUnseen(next);
    if (mustWait(next)) {
      if (isForPeople(next)) later.push({ display: next, asker });
      if (next.reaction && isBusyReaction(next.reaction)) holdStatusOf(next, asker);
      render();
      return;
    }
    if (next.reaction !== 'waiting') forgetQuestionDisplay();
    // What somebody else is at belongs to no words that were read.
    if (display && (speakerOf(next) !== speakerOf(display) || isNews(next))) forgetDisplay();
    const merged = policy.mergePetTransientDisplay(display, withQuestion(next));
    forgetDisplay();
    display = merged;
    displayStatus = statusOf(next);
    displayAt = Date.now();
    if (display.message === next.message) letRead(display);
    if (tellsStatus) holdStatusOf(next, asker);
    // Who waits goes on to say so, or people would see the bubble change while nothing has happened.
    if (next.reaction === 'waiting' && merged.reactionMessage && !questionOf(next))
      ask(askerOf(next), merged.reactionMessage, asker);
    // Another one's words stay, for as long as that one wants.
    if (display.message === next.message) displayAsker = asker;
    leaveDisplayAsker = endWith(displayAsker, endDisplay);
    const animationMs = policy.getTransientReactionAnimationMs(display);
    const durationMs = policy.getTransientDisplayDurationMs(display);
    if (animationMs !== undefined && animationMs < durationMs)
      animationTimer = setTimeout(endAnimation, animationMs);
    stopDisplayTime = after(isForPeople(display) && 'own', durationMs, endDisplay);
    if (next.reaction && badge && !isBusyReaction(badge.reaction)) {
      badgeEndsWithDisplay = durationMs > statusBadgeMs - togetherMs;
      if (badgeEndsWithDisplay) stopBadgeTime();
    }
    render();
  }

  return {
    getDisplay: () => display,
    getStatus,
    getQuestion,
    getHeading,
    isForPeople: showsForPeople,
    getDismissToken: () => dismissToken,
    setDisplay: (next, asker) => setDisplay(next, asker),
    keepStatusOf(next, asker) {
      endBusyDisplay();
      forgetQuestionDisplay();
      if (!next.reaction) {
        holdBadge(undefined);
        dropAsked(next.session);
      }
      holdStatusOf(next, asker);
      render();
    },
    setStatusBadge(reaction, asker, session) {
      if (reaction === 'idle') return clearStatusBadge(session);
      holdStatusOf({ reaction, session }, asker);
      render();
    },
    clearStatusBadge,
    setWork(next, onDismissed) {
      onWorkDismissed = onDismissed;
      if (isSame(next, work)) return;
      // From here on, nothing of plugins hides any words.
      if (next) comeBeforeUnseen(next);
      work = next;
      if (badge && isBusyReaction(badge.reaction)) holdBadge(undefined);
      if (asked.size === 0) endBusyDisplay();
      render();
    },
    dismiss(token) {
      if (dismissToken === undefined || token !== dismissToken) return { matched: false };
      const dismissed = display;
      const above = seenBadge() ?? latestAsked();
      // What stood above the work doesn't take it along.
      const wasWorkSeen = work !== undefined && (!above || isSame(above, work));
      forgetFailure();
      clear();
      if (wasWorkSeen) {
        work = undefined;
        onWorkDismissed?.();
      }
      forgetAnswered();
      if (!showLater()) showFailure();
      return { matched: true, ...(dismissed && { display: dismissed }) };
    },
    showAgain: render,
    reset() {
      clear();
      clearTimeout(showingWork);
      showingWork = undefined;
      hasChanged = false;
      failures.clear();
      clearTimeout(reading);
      later = [];
      work = undefined;
      forgetAnswered();
    },
  };
}

/** Questions, and how work went. What else an agent is at is over by the time that somebody looks. */
const isForPeople = ({ reaction, ...shown }: PetTransientDisplay): boolean =>
  hasWords(shown) || reaction === 'waiting' || (reaction !== undefined && isOutcomeReaction(reaction));

const hasWords = ({ message, mediaPath }: PetTransientDisplay): boolean =>
  message !== undefined || mediaPath !== undefined;

const isWork = ({ agentPid, reaction, message }: PetTransientDisplay): boolean =>
  agentPid !== undefined && message === undefined && reaction !== undefined && isBusyReaction(reaction);

const statusOf = ({
  reaction,
  project,
  agentPid,
  session,
  speaker,
}: PetTransientDisplay): PetStatus | undefined =>
  reaction && { reaction, project, agentPid, session, speaker };

const speakerOf = ({ agentPid, speaker }: Pick<PetStatus, 'agentPid' | 'speaker'>) => agentPid ?? speaker;

type OfAsker = Pick<PetStatus, 'agentPid' | 'session'>;
const askerOf = ({ agentPid, session }: OfAsker): Asker => agentPid ?? session;

const isSame = (one: PetStatus | undefined, other: PetStatus | undefined): boolean =>
  one?.reaction === other?.reaction && one?.project === other?.project;

/** Answers what makes it forget the asker. */
function endWith(asker: AbortSignal | undefined, end: () => void): () => void {
  asker?.addEventListener('abort', end);
  return () => asker?.removeEventListener('abort', end);
}

function withoutReaction({ reaction: _ended, ...rest }: PetTransientDisplay): PetTransientDisplay {
  return rest;
}
