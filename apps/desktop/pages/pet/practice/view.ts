/**
 * What a practice shows on the card around the pet, and what it gets for that. The overlay has the run: countdown, pause, end,
 * buttons and orb. A practice has the content: `practices.ts` lists them all, one file each.
 */
import type {
  PracticeSession,
  SessionChromeStrings,
  SessionOverlayEvent,
  SessionPhase,
} from '../../../protocol/practice';
import type { Card } from './card';

export type SessionRunState = 'idle' | 'countdown' | 'active' | 'paused' | 'complete';
export const isUnderWay = (state: SessionRunState): boolean => state === 'active' || state === 'paused';
export type ChromeKey = keyof SessionChromeStrings;
/** Red, green and blue, each from 0 to 1. */
export type Tint = readonly [number, number, number];

/** Made anew for each practice that is shown. */
export type CreatePractice<Session extends PracticeSession> = (
  ui: SessionPracticeContext,
  session: Session,
) => SessionPracticeView<Session>;

export interface SessionPracticeView<Session extends PracticeSession = PracticeSession> {
  // How the card looks with it

  /** Between the header and the rows that all practices share. */
  topRows: HTMLElement[];
  /** Beside the card's own buttons. */
  extraControls?: HTMLElement;
  footerActiveKey: ChromeKey;
  /** While it runs, there is no time to hear more than the name of each phase. */
  isBrisk?: true;
  /** A small card, as players have. */
  compact?: boolean;
  /** Without dots, tiles and steps. */
  hidesSharedRows?: boolean;
  /** While it runs, the header counts nothing. */
  hidesCount?: boolean;
  /** Behind the header's count; "s" when left out. */
  countUnit?: string;
  /** In the right tile, in place of the waveform. */
  paceIconSvg?: string;

  // Its run

  /** The plugin has changed something. The run goes on. */
  update(session: Session): void;
  /** Back to the beginning. */
  reset(): void;
  canStart(): boolean;
  /** False: nothing pauses it. */
  pausable?: boolean;
  eventProgress(): SessionEventProgress;
  onBegin(): void;
  onPause?(): void;
  onResume?(): void;
  /** Many times a second while it runs. An answer ends the run. */
  advance(deltaMs: number, nowSeconds: number): SessionRunCompletion | undefined;
  /** It leaves the card for good. */
  end?(): void;

  // Buttons and header. Without an answer they are as usual.

  primaryContent?(state: SessionRunState): ButtonFace | undefined;
  /** True: the click has been dealt with. */
  onPrimary?(state: SessionRunState): boolean;
  /** `null` hides the button. */
  secondaryContent?(state: SessionRunState): ButtonFace | null | undefined;
  onSecondary?(state: SessionRunState): boolean;
  headerText?(state: SessionRunState): HeaderText | undefined;
  /** Above the plugin's practices in the header's menu. */
  headerMenuItems?(): SessionHeaderMenuItem[];

  // What it draws

  /** After each change of the run's state, and whenever the practice asks for it. */
  renderStatics(): void;
  renderProgressMeta(): void;
  renderIdle?(): void;
  /** The header of what goes on now. */
  runningPhase(): { name: string; guidance: string } | undefined;
  renderPhaseDetails(): void;
  /** How full the orb shall be, from 0 to 1. `settling`: the countdown is about to end. */
  breathTarget(nowSeconds: number, settling: boolean): number;
  /** Whatever moves: bars, lungs, seconds. A few times a second, or many where a graphics card draws. */
  renderFrame(breath: number, phaseCss: string): void;
}

export interface HeaderText {
  title: string;
  subtitle?: string;
}

export interface SessionRunCompletion {
  patternId: string;
  cycles: number;
}

export interface SessionEventProgress {
  /** What people have chosen, or the session's kind; `null` while there is nothing to run. */
  patternId: string | null;
  cycle: number;
}

export interface SessionHeaderMenuItem {
  label: string;
  imageUrl?: string | undefined;
  iconSvg?: string;
  current: boolean;
  select(): void;
}

export interface ButtonFace {
  /** Markup of our own. */
  icon: string;
  label: string;
  /** It leads on, so it stands behind the label. */
  iconLast?: true;
}

export interface SessionPracticeContext {
  /** The parts of the card that practices share. */
  readonly card: Card;
  runState(): SessionRunState;
  chromeText(key: ChromeKey, values?: Record<string, string | number>): string;
  send(event: SessionOverlayEvent): void;
  /** Where the page can fetch a sound of the session; `null` when it can't be had. */
  resolveMedia(url: string): Promise<string | null>;

  completeRun(completion: SessionRunCompletion): void;
  /** After the end of a run, when people choose something else. */
  returnToIdle(): void;
  /** Begins the practice anew without ending its run. */
  resetClock(): void;

  playPhaseCue(kind: SessionPhase['kind'], patternId: string): void;
  stopCuePlayback(): void;
  /** A ripple runs out from the orb. */
  triggerPulse(): void;
  /** The same colour for orb and card. */
  setPhaseColor(tint: Tint, css: string): void;
  setCountText(text: string): void;
  /** As wide as it lasts, compared with the others. */
  appendStepSegment(seconds: number, label: string): void;

  renderStatics(): void;
  renderPhaseText(): void;
  renderProgressMeta(): void;
  /** The card may have another height now. */
  scheduleGeometry(): void;
}
