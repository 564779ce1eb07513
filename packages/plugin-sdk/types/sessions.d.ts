/** Guided practices around the user's own pet: breathing, relaxing, noticing, listening. */
import type { PluginAssetRef } from './ui.js';

export type PluginSessionDescriptor =
  | PluginBreathingSession
  | PluginRelaxationSession
  | PluginGroundingSession
  | PluginPlayerSession
  | PluginSoundscapeSession;

interface AnySession {
  title: string;
  subtitle?: string;
  /** False waits for a click. */
  autoStart?: boolean;
  /** Up to 15; five when left out. */
  countdownSeconds?: number;
  /** What people can read about it, in a window of its own. */
  info?: PluginSessionInfo;
  /** Others of the plugin, to which people can change. It hears `practiceSelected`, and opens the one that they want. */
  practices?: { id: string; name: string; icon?: PluginSessionIcon }[];
  /** Which of them this one is. */
  practiceId?: string;
}

export interface PluginBreathingSession extends AnySession {
  kind: 'breathing';
  patterns: PluginBreathingPattern[];
  patternId?: string;
  /** Short sounds that begin a breath. */
  audio?: PluginBreathCues & { enabled?: boolean };
}

export interface PluginBreathingPattern {
  id: string;
  name: string;
  hint?: string;
  phases: { kind: 'in' | 'hold' | 'out'; seconds: number; label?: string }[];
  /** Without a number it goes on until somebody stops it. */
  cycles?: number | null;
  /** In place of the session's. */
  cues?: PluginBreathCues;
}

export interface PluginBreathCues {
  inhale: PluginAssetRef;
  exhale: PluginAssetRef;
}

/** Muscles that are tensed and let go, one group after the other. */
export interface PluginRelaxationSession extends AnySession {
  kind: 'pmr';
  steps: PluginRelaxationStep[];
}

export interface PluginRelaxationStep {
  id: string;
  name: string;
  tenseSeconds: number;
  releaseSeconds: number;
  tenseLabel: string;
  releaseLabel: string;
  tenseCue: string;
  releaseCue: string;
  /** Shorter ones, side by side. Either both lists or none, as with the pictures. */
  tenseCues?: string[];
  releaseCues?: string[];
  tenseIllustration?: PluginAssetRef;
  releaseIllustration?: PluginAssetRef;
}

/** Things to notice and to tick off. */
export interface PluginGroundingSession extends AnySession {
  kind: 'grounding';
  steps: {
    id: string;
    label: string;
    title: string;
    prompt: string;
    icon?: PluginSessionIcon;
    items: { text: string; guidance?: string }[];
  }[];
}

/** Somebody speaks. The sounds come from hosts that the manifest names, so this needs `network` as well. */
export interface PluginPlayerSession extends AnySession {
  kind: 'player';
  tracks: {
    id: string;
    title: string;
    subtitle?: string;
    cover?: PluginAssetRef;
    segments: { audioUrl: string; caption?: string }[];
  }[];
  trackId?: string;
  /** Of silence between two parts; two when left out. */
  segmentGapSeconds?: number;
  narrationNote?: string;
}

/** Rain, waves, birds. Needs `network` as well. */
export interface PluginSoundscapeSession extends AnySession {
  kind: 'soundscape';
  scenes: {
    id: string;
    title: string;
    subtitle?: string;
    cover?: PluginAssetRef;
    layers: PluginSoundLayer[];
  }[];
  sceneId?: string;
  /** What the sleep timer offers. */
  timerMinutes?: number[];
}

/** It either plays on and on (`loop`) or comes again and again (`interval`). Times are in seconds. */
export interface PluginSoundLayer {
  files: string[];
  /** From 0 to 1, as `pan` is. A range lets each playing have its own. */
  volume: number | PluginRange;
  loop?: boolean;
  interval?: PluginRange & { type: 'random' | 'wave'; increment?: number };
  fadeIn?: number;
  fadeOut?: number;
  crossfade?: number;
  duration?: number;
  pan?: number | PluginRange;
  pitch?: PluginRange;
}

export interface PluginRange {
  min: number;
  max: number;
}

export interface PluginSessionInfo {
  intro?: string;
  /** Each has a body, items or cards. */
  sections: {
    heading: string;
    body?: string;
    items?: string[];
    cards?: {
      title: string;
      body: string;
      url?: string;
      icon?: PluginSessionIcon;
      detail?: string;
      highlighted?: boolean;
    }[];
  }[];
  citations?: { label: string; url?: string }[];
  disclaimer?: string;
  site?: { label: string; url: string };
  /** An SVG. */
  logo?: PluginAssetRef;
}

export type PluginSessionIcon =
  | 'activity'
  | 'wind'
  | 'trending-down'
  | 'heart-pulse'
  | 'shield-check'
  | 'brain'
  | 'person-standing'
  | 'armchair'
  | 'calendar-check'
  | 'leaf'
  | 'sparkles'
  | 'timer'
  | 'square'
  | 'moon'
  | 'zap'
  | 'anchor'
  | 'eye'
  | 'hand'
  | 'ear'
  | 'flower'
  | 'coffee'
  | 'headphones'
  | 'waves';

/** All but `close` fail once the session has ended. */
export interface PluginSessionHandle {
  readonly id: string;
  /** Patterns are a breathing session's. */
  update(patch: {
    patternId?: string;
    patterns?: PluginBreathingPattern[];
    info?: PluginSessionInfo;
  }): Promise<void>;
  pause(): Promise<void>;
  resume(): Promise<void>;
  stop(): Promise<void>;
  close(): Promise<void>;
  onEvent(listener: (event: PluginSessionEvent) => void): void;
}

/** `patternId` is the chosen pattern, track or scene, or the session's kind where it has none of these. */
export type PluginSessionEvent =
  | { type: 'started' | 'patternChanged'; patternId: string }
  | { type: 'paused' | 'resumed'; patternId: string; cycle: number }
  | { type: 'stopped'; reason: 'user' | 'replaced' | 'closed'; patternId: string; cycle: number }
  | { type: 'completed'; patternId: string; cycles: number }
  | { type: 'infoOpened' }
  | { type: 'audioToggled'; enabled: boolean }
  | { type: 'practiceSelected'; practiceId: string };
