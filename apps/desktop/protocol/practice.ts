/** A guided practice in the default pet's window: what it consists of, and every message between its page and the host. */
import { notice, push, request } from './bridge';
import {
  anything,
  boolean,
  type Check,
  type Checked,
  isRecord,
  list,
  nullable,
  number,
  oneOf,
  optional,
  params,
  record,
  text,
} from './check';

// What a plugin's session consists of, with files in place of the assets that the plugin named

/** `iconPaths`, `…Url`: what a page needs to show the icon or file named beside it. The host adds them on the way there. */
interface WithIcon {
  icon?: string;
  iconPaths?: string;
}
interface WithCover {
  coverPath?: string;
  coverUrl?: string;
}

export interface SessionPatternCues {
  inhaleSoundPath?: string;
  exhaleSoundPath?: string;
}

export interface SessionPhase {
  kind: 'in' | 'hold' | 'out';
  seconds: number;
  label?: string;
}

export interface SessionBreathingPattern {
  id: string;
  name: string;
  hint?: string;
  phases: SessionPhase[];
  /** `null`: until somebody stops it. */
  cycles: number | null;
  cues?: SessionPatternCues;
}

export interface SessionAudio extends SessionPatternCues {
  enabled: boolean;
}

export interface SessionPmrStep {
  id: string;
  name: string;
  tenseSeconds: number;
  releaseSeconds: number;
  tenseLabel: string;
  releaseLabel: string;
  tenseCue: string;
  releaseCue: string;
  tenseCues?: string[];
  releaseCues?: string[];
  tenseIllustrationPath?: string;
  releaseIllustrationPath?: string;
  tenseImageUrl?: string;
  releaseImageUrl?: string;
}

export interface SessionGroundingItem {
  text: string;
  guidance?: string;
}

export interface SessionGroundingStep extends WithIcon {
  id: string;
  label: string;
  title: string;
  prompt: string;
  items: SessionGroundingItem[];
}

export interface SessionTrackSegment {
  audioUrl: string;
  caption?: string;
}

export interface SessionPlayerTrack extends WithCover {
  id: string;
  title: string;
  subtitle?: string;
  segments: SessionTrackSegment[];
}

export interface SessionValueRange {
  min: number;
  max: number;
}

export interface SessionSoundInterval {
  type: 'random' | 'wave';
  min: number;
  max: number;
  increment?: number;
}

/** It plays throughout (`loop`) or again and again (`interval`), never both. Times are in seconds, volume and pan from 0 to 1. */
export interface SessionSoundLayer {
  files: string[];
  volume: number | SessionValueRange;
  loop: boolean;
  interval?: SessionSoundInterval;
  fadeIn?: number;
  fadeOut?: number;
  crossfade?: number;
  duration?: number;
  pan?: number | SessionValueRange;
  pitch?: SessionValueRange;
}

export interface SessionSoundScene extends WithCover {
  id: string;
  title: string;
  subtitle?: string;
  layers: SessionSoundLayer[];
}

export interface SessionInfoCard {
  title: string;
  body: string;
  url?: string;
  icon?: string;
  detail?: string;
  highlighted?: true;
}

export interface SessionInfoSection {
  heading: string;
  body?: string;
  items?: string[];
  cards?: SessionInfoCard[];
}

export interface SessionInfo {
  intro?: string;
  sections: SessionInfoSection[];
  citations: { label: string; url?: string }[];
  disclaimer?: string;
  site?: { label: string; url: string };
  logoSvgPath?: string;
}

export interface SessionPracticeChoice extends WithIcon {
  id: string;
  name: string;
}

interface AnySession {
  title: string;
  /** Whose it is, unless that came with the program. */
  from?: string | undefined;
  subtitle?: string;
  autoStart: boolean;
  countdownSeconds: number;
  info?: SessionInfo;
  practices?: SessionPracticeChoice[];
  practiceId?: string;
}

export interface BreathingSession extends AnySession {
  kind: 'breathing';
  patterns: SessionBreathingPattern[];
  patternId: string;
  audio?: SessionAudio;
}
export interface PmrSession extends AnySession {
  kind: 'pmr';
  steps: SessionPmrStep[];
}
export interface GroundingSession extends AnySession {
  kind: 'grounding';
  steps: SessionGroundingStep[];
}
export interface PlayerSession extends AnySession {
  kind: 'player';
  tracks: SessionPlayerTrack[];
  trackId: string;
  segmentGapSeconds: number;
  narrationNote?: string;
}
export interface SoundscapeSession extends AnySession {
  kind: 'soundscape';
  scenes: SessionSoundScene[];
  sceneId: string;
  timerMinutes: number[];
}

export type PracticeSession =
  BreathingSession | PmrSession | GroundingSession | PlayerSession | SoundscapeSession;
export type SessionKind = PracticeSession['kind'];

export interface PracticeSessionUpdate {
  patternId?: string;
  patterns?: SessionBreathingPattern[];
  info?: SessionInfo;
}

// What the page gets

/** The labels around a practice, each the message `session.` followed by its name. Their placeholders are the page's to fill. */
export const sessionChromeNames = [
  ...(['inhale', 'hold', 'exhale', 'inhaleGuidance', 'holdGuidance', 'exhaleGuidance', 'paused'] as const),
  ...([
    'pausedGuidance',
    'complete',
    'completeGuidance',
    'idleGuidance',
    'pause',
    'resume',
    'start',
  ] as const),
  ...(['done', 'restart', 'again', 'remaining', 'elapsed', 'breathPace', 'cyclesCount', 'cycleN'] as const),
  ...([
    'untilStopped',
    'footerBreathing',
    'footerComplete',
    'footerReady',
    'close',
    'about',
    'mute',
  ] as const),
  ...([
    'unmute',
    'getReady',
    'getReadyGuidance',
    'startNow',
    'references',
    'readStudy',
    'openStudy',
  ] as const),
  ...(['next', 'back', 'finish', 'noticed', 'footerGrounding', 'switchPractice', 'footerListening'] as const),
  ...(['partOf', 'rewind', 'previousPart', 'nextPart', 'mediaLoading', 'mediaUnavailable'] as const),
  ...([
    'chooseTrack',
    'muteAudio',
    'unmuteAudio',
    'noTimer',
    'minutesShort',
    'sleepTimer',
    'volume',
  ] as const),
  ...(['preparingSounds', 'soundsUnavailable', 'playingFor', 'stopsIn', 'tense', 'release'] as const),
  ...(['groupProgress', 'footerRelaxing', 'practice'] as const),
] as const;
export type SessionChromeStrings = Record<(typeof sessionChromeNames)[number], string>;

interface CueSounds {
  inhaleDataUrl?: string;
  exhaleDataUrl?: string;
}

/** The cue sounds of a breathing session. */
export interface SessionAudioPayload extends CueSounds {
  enabled: boolean;
  /** Not in quiet hours, nor where the user lets no plugin sound. */
  allowed: boolean;
  /** Sounds of single patterns, by their ids. */
  patterns?: Record<string, CueSounds>;
}

export interface SessionRendererPayload {
  /** Another one with each session that a plugin opens. */
  opening: number;
  descriptor: PracticeSession;
  chrome: SessionChromeStrings;
  audio: SessionAudioPayload | null;
}

/** The host has judged the session; here it only has to be one. */
const payload: Check<SessionRendererPayload | null> = (value): value is SessionRendererPayload | null =>
  value === null || (isRecord(value) && isRecord(value.descriptor) && isRecord(value.chrome));

/** `null` while no session is open. */
export const sessionOverlay = push('burrowly:session-overlay', params(payload));

export const sessionOverlayControls = ['pause', 'resume', 'stop'] as const;
export type SessionOverlayControl = (typeof sessionOverlayControls)[number];
export const sessionOverlayControl = push(
  'burrowly:session-overlay-control',
  params(oneOf(...sessionOverlayControls)),
);

// What the page tells

/** `patternId` is the chosen pattern, track or scene, or the session's kind where it has none of these. */
export type SessionOverlayEvent =
  | { type: 'started' | 'patternChanged'; patternId: string }
  | { type: 'paused' | 'resumed' | 'stopped'; patternId: string; cycle: number }
  | { type: 'completed'; patternId: string; cycles: number }
  | { type: 'infoOpened' | 'dismissed' }
  | { type: 'audioToggled'; enabled: boolean }
  | { type: 'practiceSelected'; practiceId: string };

/** The host judges it, and warns of one that it doesn't know. */
export const sessionOverlayEvent = notice('burrowly:session-overlay-event', params(anything));

/** What to do now, for those who can't see it. */
export const sessionPhaseTold = notice('burrowly:session-phase-told', params(text()));

/** The height that the window needs; the other fields are for the log. */
const contentHeight = record({
  height: number,
  cardHeight: optional(number),
  spriteHeight: optional(number),
  spriteClass: optional(text()),
  viewportWidth: optional(number),
  viewportHeight: optional(number),
  devicePixelRatio: optional(number),
  orbRadius: optional(number),
  petLift: optional(number),
});
export const sessionOverlayContentHeight = notice(
  'burrowly:session-overlay-content-height',
  params(contentHeight),
);

/** How the orb looks from a moment on. Whoever paints it glides there. */
const orb = record({
  radius: number,
  /** Of its centre, above the window's bottom edge. */
  bottom: number,
  /** From 0, empty, to 1. */
  breath: number,
  /** Brightness, from 0 to 1. */
  energy: number,
  /** Red, green and blue, from 0 to 1. */
  tint: list(number, 3),
  /** It only changes its size. */
  still: boolean,
  /** When a ripple ran out from it, in milliseconds since 1970. */
  rippledAt: number,
});
export type SessionOrbLook = Checked<typeof orb>;
export const sessionOrb = notice('burrowly:session-orb', params(nullable(orb)));

/** Where the page can fetch what lies at one of the session's own addresses; `null` where it can't be had. */
export const sessionMediaGet = request<string | null>()('burrowly:session-media-get', params(text()));
// The window in which people read about the practice

/** They want to see what a link leads to. */
export const sessionOverlayOpenUrl = notice('burrowly:session-overlay-open-url', params(text()));
export const sessionInfoCloses = notice('burrowly:session-info-closes', params());
