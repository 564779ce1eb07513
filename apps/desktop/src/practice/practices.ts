/**
 * The one practice that is open around the user's own pet. Its page runs it; here it begins, changes and ends, and its plugin
 * hears what people do.
 */
import type { PluginSessionEvent } from '@burrowly/plugin-sdk';
import { isRecord } from '../../protocol/check';
import {
  type BreathingSession,
  type PracticeSession,
  type PracticeSessionUpdate,
  type SessionOverlayControl,
  sessionMediaGet,
  sessionOverlay,
  sessionOverlayContentHeight,
  sessionOverlayControl,
  sessionOverlayEvent,
  sessionPhaseTold,
} from '../../protocol/practice';
import type { DefaultPet } from '../default-pet';
import { type Log, messageOf } from '../log';
import {
  sessionBreathingCardEstimatedHeight,
  sessionGroundingCardEstimatedHeight,
  sessionGuidedBreathingCardEstimatedHeight,
  sessionPlayerCardEstimatedHeight,
  sessionPmrCardEstimatedHeight,
} from '../motion';
import type { Page, Platform } from '../platform';
import type { InfoWindow } from './info-window';
import type { DownloadMedia, SessionMedia } from './media-cache';
import { audioPayload, buildSessionChrome, cuePathsOf, withPictures } from './payload';

export interface PluginSessionOverlayOptions {
  session: PracticeSession;
  sounds?: SessionSounds;
  onEvent(event: PluginSessionEvent): void;
  /** Nothing comes after it. */
  onClosed(): void;
}

/** Those that the session names by their address. */
export interface SessionSounds {
  /**
   * The list of what the page may fetch: an address outside it is answered with null, and nothing
   * is downloaded.
   */
  urls: ReadonlySet<string>;
  download: DownloadMedia;
}

/** All but `close` fail once the session has ended. */
export interface PluginSessionOverlayHandle {
  /**
   * Rejects if the practice ends while the cue sounds are being read, and for a pattern that is
   * not in the list. Outside breathing, a patch may carry just the information.
   */
  update(patch: PracticeSessionUpdate): Promise<void>;
  pause(): void;
  resume(): void;
  stop(): void;
  close(): void;
}

/** One start of the plugin whose practice it is. With the signal, the practice goes. */
export interface PracticeOwner {
  readonly pluginId: string;
  readonly signal: AbortSignal;
}

export interface Practices {
  /**
   * Rejects if the plugin ends during the preparation or the pet can't be summoned. After an
   * abort, the earlier practice stays open.
   */
  open(owner: PracticeOwner, options: PluginSessionOverlayOptions): Promise<PluginSessionOverlayHandle>;
}

export interface PracticeDeps {
  /** The name that stands on the card. What comes with the program needs none. */
  signatureOf(pluginId: string): string | undefined;
  platform: Pick<Platform, 'bridge' | 'sound' | 'windows'>;
  log: Log;
  defaultPet: Pick<
    DefaultPet,
    | 'getDefaultPetPage'
    | 'focusDefaultPetPanel'
    | 'getDefaultPetBounds'
    | 'summonDefaultPet'
    | 'getDefaultPetPanelState'
    | 'setDefaultPetPanelState'
    | 'openDefaultPetSession'
    | 'setDefaultPetSessionMeasuredHeight'
    | 'setDefaultPetSessionOver'
    | 'subscribeDefaultPetPanelState'
  >;
  /** Whether plugins may be heard now. */
  soundsAllowed(): boolean;
  media: Pick<SessionMedia, 'resolveSessionMedia'>;
  info: InfoWindow;
  /** Answers its data address. */
  readSound(path: string): Promise<string>;
}

/**
 * Changed in place and never swapped for a copy: `open === practice` is how handles, signals and
 * late answers find out whether theirs is still the current one.
 */
interface OpenPractice extends PluginSessionOverlayOptions {
  /**
   * Counts up with each opening and stays the same through updates.
   */
  opening: number;
  owner: PracticeOwner;
  /**
   * The id that events carry. For `pmr` and `grounding`, which offer no choice, it is the kind.
   */
  lastPatternId: string;
  /**
   * From 0 to 9999. Kept because an end that comes without a count still has to report one.
   */
  lastCycle: number;
  /** People are practising, and not only looking at it. */
  runActive: boolean;
  /**
   * Starts with what the session says and then follows the user's toggle. Updates leave it alone.
   */
  audioEnabled: boolean;
  /** Where nothing can be heard, a player lets people read, and a soundscape says so. None while nobody can tell. */
  hasSpeaker: boolean | undefined;
  /** Data addresses of its cue sounds, by their paths. */
  cueSounds: ReadonlyMap<string, string>;
}

/** `user`: the plugin itself has closed it. */
type CloseReason = 'replaced' | 'closed' | 'user' | 'plugin-stopped';

/** For speakers, on a busy machine. The practice opens before that, and its sounds wait. */
const longestLookMs = { opening: 2000, playing: 15_000 };
/** What a window may need, whatever its page says. */
const contentHeight = { min: 240, max: 1400 };
const noLongerOpen = 'Plugin session overlay is no longer open.';
const notAmongPatterns = 'Selected session pattern id is not in the pattern list.';

export function createPractices(deps: PracticeDeps): Practices {
  const { platform, log, defaultPet } = deps;
  const { bridge } = platform;
  // There is at most one. Whoever waits for something must compare again afterwards, as it may
  // have been replaced meanwhile.
  let open: OpenPractice | undefined;
  let openings = 0;

  const isShown = () => defaultPet.getDefaultPetPanelState() === 'expanded-session';
  const isFromPet = (sender: Page) => defaultPet.getDefaultPetPage() === sender;

  // Ends the open practice, if there is one. Clearing `open` comes first: collapsing the panel
  // calls the listener below, which would otherwise finish the same practice a second time.
  function finish(reason: CloseReason): void {
    if (!open) return;
    const closed = open;
    // What follows may change what the pet carries.
    open = undefined;
    const { owner, runActive, lastCycle } = closed;
    log.info('pet.session', 'session overlay closed', {
      pluginId: owner.pluginId,
      reason,
      runActive,
      cycle: lastCycle,
    });
    // A plugin that has stopped is told nothing, as nobody is left there to hear it.
    if (reason !== 'plugin-stopped') tellEnd(closed, reason);
    deps.info.close();
    defaultPet.getDefaultPetPage()?.keep(sessionOverlay, null);
    // If another panel has already taken the place, collapsing here would close that one.
    if (isShown()) defaultPet.setDefaultPetPanelState('collapsed');
  }

  function tellEnd(
    { runActive, lastPatternId, lastCycle, onEvent, onClosed }: OpenPractice,
    reason: Exclude<CloseReason, 'plugin-stopped'>,
  ): void {
    // `stopped` belongs to a run that has begun. After `completed`, or when nobody has started,
    // `closed` comes alone.
    if (runActive) onEvent({ type: 'stopped', reason, patternId: lastPatternId, cycle: lastCycle });
    onClosed();
  }

  // Given to the info window as a callback and so called late, when the practice may be gone or
  // its panel displaced.
  function returnKeyboard(): void {
    if (open && isShown()) defaultPet.focusDefaultPetPanel();
  }

  /** Brings all that shows it to what the open practice is now. */
  function show({ opening, owner, session, audioEnabled, hasSpeaker, cueSounds }: OpenPractice): void {
    // The height is an estimate by kind. The page measures its card and reports what it really
    // needs.
    defaultPet.openDefaultPetSession(estimatedCardHeight(session));
    defaultPet.getDefaultPetPage()?.keep(sessionOverlay, {
      opening,
      descriptor: { ...withPictures(session), from: deps.signatureOf(owner.pluginId) },
      chrome: buildSessionChrome(hasSpeaker !== false),
      audio: audioPayload(session, cueSounds, { enabled: audioEnabled, allowed: deps.soundsAllowed() }),
    });
    deps.info.refresh(session);
  }

  async function update(practice: OpenPractice, patch: PracticeSessionUpdate): Promise<void> {
    const { session } = practice;
    const { info, patterns, patternId } = patch;
    // The other kinds have no patterns and no cue sounds, so there is nothing to wait for.
    if (session.kind !== 'breathing') {
      if (patterns ?? patternId)
        throw new Error('Session patterns can only be updated on breathing sessions.');
      if (info) practice.session = { ...session, info };
      deps.info.refresh(practice.session);
      return;
    }
    // Throws for an unknown pattern before anything has been changed, so a refused patch leaves
    // the practice as it was.
    const next = withPatterns(session, patch);
    const cueSounds = await readCueSounds(next);
    // Reading takes time, and the practice may have ended meanwhile. Showing it now would reopen
    // the panel for something that is gone.
    if (open !== practice) throw new Error(noLongerOpen);
    practice.session = next;
    practice.cueSounds = cueSounds;
    practice.lastPatternId = next.patternId;
    show(practice);
  }

  /** A practice goes on without those that can't be had. */
  async function readCueSounds(session: PracticeSession): Promise<ReadonlyMap<string, string>> {
    // Patterns often share a sound. Each file is read once, however many name it.
    const paths = [...new Set(cuePathsOf(session))];
    // A failed read becomes an empty list. So one missing file doesn't reject the whole, and
    // flattening drops it.
    const sounds = await Promise.all(
      paths.map(path =>
        deps.readSound(path).then(
          dataUrl => [[path, dataUrl] as const],
          error => {
            log.warn('pet.session', 'session cue sound rejected', { error });
            return [];
          },
        ),
      ),
    );
    return new Map(sounds.flat());
  }

  // Three answers: true, false for a list without a speaker, and undefined if the look failed or
  // took too long.
  async function findSpeaker(longestMs: number): Promise<boolean | undefined> {
    const devices = await platform.sound.devices(AbortSignal.timeout(longestMs)).catch(() => undefined);
    return devices?.some(({ kind }) => kind === 'speaker');
  }

  /** One may have been connected since. Whoever can't tell lets people try. */
  async function canBeHeard(practice: OpenPractice): Promise<boolean> {
    // A yes is kept for as long as the practice is open. A no or an unknown is looked into again
    // at each request.
    if (practice.hasSpeaker) return true;
    const found = await findSpeaker(longestLookMs.playing);
    const isNews = found !== practice.hasSpeaker;
    // Set before `show`, which takes the words for the card from it. An answer that is the same as
    // before sends nothing.
    practice.hasSpeaker = found;
    if (isNews && open === practice) show(practice);
    return found !== false;
  }

  // Just passes the wish to the page. The running state changes when the page reports back what it
  // did.
  function control(practice: OpenPractice, action: SessionOverlayControl): void {
    if (open !== practice) throw new Error(noLongerOpen);
    log.debug('pet.session', 'session overlay control', { pluginId: practice.owner.pluginId, action });
    defaultPet.getDefaultPetPage()?.send(sessionOverlayControl, action);
  }

  // Any other panel state means that the practice has lost its place. During `finish` this finds
  // nothing open and returns.
  defaultPet.subscribeDefaultPetPanelState(state => {
    if (!open || state === 'expanded-session') return;
    log.debug('pet.session', 'session overlay displaced by carrier state', {
      state,
      pluginId: open.owner.pluginId,
    });
    finish('closed');
  });

  bridge.on(sessionOverlayContentHeight, (sender, { height, spriteClass, ...measured }) => {
    if (!open || !isFromPet(sender)) return;
    // Rounded and then held within the limits: 700.4 gives 700, 100 gives 240 and 2000 gives 1400.
    const wanted = Math.min(Math.max(Math.round(height), contentHeight.min), contentHeight.max);
    log.debug('pet.session', 'session overlay content height', {
      pluginId: open.owner.pluginId,
      height: wanted,
      spriteClass: spriteClass?.slice(0, 40),
      ...measured,
    });
    defaultPet.setDefaultPetSessionMeasuredHeight(wanted);
  });

  bridge.on(sessionPhaseTold, (sender, words) => {
    if (open && isFromPet(sender)) platform.windows.readOut(words);
  });

  bridge.on(sessionOverlayEvent, (sender, told) => {
    // Despite its name this holds the pet's bounds. They go to the info window as the place to
    // open at.
    const practice = defaultPet.getDefaultPetBounds();
    if (!practice || !isFromPet(sender)) {
      log.warn('pet.session', 'unauthorized session overlay event');
      return;
    }
    if (!open) return;
    const { pluginId } = open.owner;
    // Whatever is not a record counts as an event without a type, which ends in the warning below.
    const event = isRecord(told) ? told : {};
    if (event.type === 'dismissed') {
      log.debug('pet.session', 'session overlay event', { pluginId, type: 'dismissed' });
      finish('closed');
      return;
    }
    // The choice and the count are stored before `readEvent` runs, because it takes both from the
    // practice. An event without a cycle keeps the last one, so a dismissal after a pause at cycle
    // 12 reports 12.
    open.lastPatternId = selectionIn(open, event.patternId);
    if ('cycle' in event) open.lastCycle = countOf(event.cycle);
    const read = readEvent(open, event);
    if (!read) {
      log.warn('pet.session', 'invalid session overlay event', { payload: typeof told });
      return;
    }
    const { lastPatternId: patternId, lastCycle: cycle } = open;
    log.debug('pet.session', 'session overlay event', { pluginId, type: 'event', patternId, cycle });
    if (read.type === 'infoOpened') deps.info.show(open.session, practice, returnKeyboard);
    // The plugin has to hear this first. Marking the session as over can collapse the panel and so
    // end the practice, and nothing may come after `onClosed`.
    open.onEvent(read);
    // These two say nothing about the run. Without the exception, reading about a completed
    // practice would mark it as going on again.
    if (read.type !== 'infoOpened' && read.type !== 'audioToggled')
      defaultPet.setDefaultPetSessionOver(read.type === 'completed');
  });

  bridge.handle(sessionMediaGet, async (sender, url) => {
    if (!open || !isFromPet(sender)) return null;
    // Taken out before the wait, after which `open` may be another practice or none.
    const { owner, sounds } = open;
    if (!sounds?.urls.has(url)) {
      log.warn('pet.session', 'session media url rejected', { pluginId: owner.pluginId });
      return null;
    }
    if (!(await canBeHeard(open))) return null;
    // A failed download is answered like a refused address, with null, so the page's request
    // doesn't reject.
    return deps.media.resolveSessionMedia(url, owner.pluginId, sounds.download).catch(error => {
      log.warn('pet.session', 'session media unavailable', {
        pluginId: owner.pluginId,
        error: messageOf(error),
      });
      return null;
    });
  });

  return {
    async open(owner, options) {
      const { session } = options;
      // Both run at once, so a slow look for speakers delays the opening by 2 seconds at most.
      // Without sounds to fetch nobody looks, and a speaker is taken for granted.
      const [cueSounds, hasSpeaker] = await Promise.all([
        readCueSounds(session),
        options.sounds ? findSpeaker(longestLookMs.opening) : true,
      ]);
      const { pluginId, signal } = owner;
      // Must come before anything visible happens. A signal that has already fired would not call
      // the listener added further down either.
      signal.throwIfAborted();
      if (!defaultPet.summonDefaultPet())
        throw new Error('The default pet window is not available for a session overlay.');
      // The same plugin, with its practice still in view, gets a swap in place: the panel isn't
      // collapsed in between. In other cases the old practice is finished in full.
      const replaced = open?.owner.pluginId === pluginId && isShown() ? open : undefined;
      if (replaced) log.info('pet.session', 'session overlay replaced in-place', { pluginId });
      else finish('replaced');

      const patternId = selectionOf(session);
      // The run is inherited if the replaced practice was running and is the same one. The plugin
      // then gets its `stopped` from the new practice as well, when that ends.
      const practice: OpenPractice = {
        ...options,
        opening: ++openings,
        owner,
        hasSpeaker,
        cueSounds,
        lastPatternId: patternId,
        lastCycle: 0,
        // The page lets the run of a practice go on that it knows.
        runActive: replaced ? replaced.runActive && isSamePractice(replaced.session, session) : false,
        audioEnabled: session.kind === 'breathing' && (session.audio?.enabled ?? true),
      };
      // Set before the old plugin callbacks are told. If they close their own handle in answer, it
      // no longer matches and does nothing.
      open = practice;
      // The flag belongs to the pet and may still stand from a completed practice. Left on, it
      // would let a waiting agent displace this one.
      defaultPet.setDefaultPetSessionOver(false);
      if (replaced) tellEnd(replaced, 'replaced');
      // The listener stays after the practice has ended, hence the comparison: a later abort must
      // not close somebody else's.
      signal.addEventListener('abort', () => open === practice && finish('plugin-stopped'));
      const { kind, autoStart } = session;
      const items = entriesOf(session).length;
      log.info('pet.session', 'session overlay opened', { pluginId, kind, patternId, items, autoStart });
      show(practice);
      // A first opening doesn't ask for the keyboard. A plugin that opens its practice again gives
      // it back to the card.
      if (replaced) returnKeyboard();

      return {
        async update(patch) {
          if (open !== practice) throw new Error(noLongerOpen);
          await update(practice, patch);
        },
        pause: () => control(practice, 'pause'),
        resume: () => control(practice, 'resume'),
        stop: () => control(practice, 'stop'),
        // May be called at any time and more than once. After the end it does nothing.
        close() {
          if (open === practice) finish('user');
        },
      };
    },
  };
}

/**
 * Two sessions of one kind that both lack a `practiceId` count as the same.
 */
const isSamePractice = (one: PracticeSession, other: PracticeSession) =>
  one.kind === other.kind && one.practiceId === other.practiceId;

function withPatterns(
  session: BreathingSession,
  { info, patterns = session.patterns, patternId }: PracticeSessionUpdate,
): BreathingSession {
  const isKnown = (wanted: string) => patterns.some(({ id }) => id === wanted);
  if (patternId !== undefined && !isKnown(patternId)) throw new Error(notAmongPatterns);
  const wanted = patternId ?? session.patternId;
  // The choice survives if its id does. With `box` chosen, the list `even, box` keeps `box`, while
  // `even` alone gives `even`. An empty list has no first entry, so the old id stays.
  const chosen = isKnown(wanted) ? wanted : (patterns[0]?.id ?? wanted);
  return { ...session, ...(info && { info }), patterns, patternId: chosen };
}

/** What people choose from: patterns, tracks or scenes. The others are followed from the first step to the last. */
function entriesOf(session: PracticeSession): readonly { id: string }[] {
  switch (session.kind) {
    case 'breathing':
      return session.patterns;
    case 'player':
      return session.tracks;
    case 'soundscape':
      return session.scenes;
    default:
      return session.steps;
  }
}

/**
 * Where nothing can be chosen, the kind serves as the id, so events carry one in each case.
 */
function selectionOf(session: PracticeSession): string {
  switch (session.kind) {
    case 'breathing':
      return session.patternId;
    case 'player':
      return session.trackId;
    case 'soundscape':
      return session.sceneId;
    default:
      return session.kind;
  }
}

/**
 * The page's word counts only if it names an entry of this session. Otherwise the last choice
 * holds, and plugins never hear an id that the page made up.
 */
function selectionIn({ session, lastPatternId }: OpenPractice, told: unknown): string {
  if (session.kind === 'pmr' || session.kind === 'grounding') return session.kind;
  return entriesOf(session).find(({ id }) => id === told)?.id ?? lastPatternId;
}

/** What the plugin hears of it. The practice keeps what it needs later. */
function readEvent(
  practice: OpenPractice,
  { type, cycles, enabled, practiceId }: Record<string, unknown>,
): PluginSessionEvent | undefined {
  const { lastPatternId: patternId, lastCycle: cycle, session } = practice;
  switch (type) {
    case 'started':
      practice.runActive = true;
      return { type, patternId };
    // `runActive` is left as it is: a paused run has not ended, and closing it is still reported
    // as a stop.
    case 'paused':
      return { type, patternId, cycle };
    case 'resumed':
      practice.runActive = true;
      return { type, patternId, cycle };
    case 'stopped':
      // Cleared so that closing afterwards doesn't report the same stop again.
      practice.runActive = false;
      return { type, reason: 'user', patternId, cycle };
    case 'completed':
      practice.runActive = false;
      return { type, patternId, cycles: countOf(cycles) };
    // Written back into the session, from which the info window, later updates and the next
    // payload take the choice.
    case 'patternChanged':
      if (session.kind === 'breathing') practice.session = { ...session, patternId };
      if (session.kind === 'player') practice.session = { ...session, trackId: patternId };
      if (session.kind === 'soundscape') practice.session = { ...session, sceneId: patternId };
      return { type, patternId };
    case 'infoOpened':
      return { type };
    case 'audioToggled':
      // Anything but a real `true` switches the sound off.
      practice.audioEnabled = enabled === true;
      return { type, enabled: practice.audioEnabled };
    case 'practiceSelected':
      return typeof practiceId === 'string' && practiceId ? { type, practiceId } : undefined;
    default:
      return undefined;
  }
}

/**
 * 2.4 becomes 2, -3 becomes 0 and 12000 becomes 9999. What is not a number counts as 0, and so
 * does NaN, since it fails the comparison.
 */
const countOf = (value: unknown): number =>
  typeof value === 'number' && value >= 0 ? Math.min(Math.round(value), 9999) : 0;

function estimatedCardHeight(session: PracticeSession): number {
  switch (session.kind) {
    case 'breathing':
      // With several patterns the card also needs room to choose among them.
      return session.patterns.length > 1
        ? sessionGuidedBreathingCardEstimatedHeight
        : sessionBreathingCardEstimatedHeight;
    case 'pmr':
      return sessionPmrCardEstimatedHeight;
    case 'grounding':
      return sessionGroundingCardEstimatedHeight;
    // Soundscapes share the estimate of the player.
    default:
      return sessionPlayerCardEstimatedHeight;
  }
}
