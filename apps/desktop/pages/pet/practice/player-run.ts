/**
 * Plays a track part by part, with a breath of silence between them. A part that can't be heard gives people time to read it
 * instead.
 */

export type PartState = 'idle' | 'loading' | 'playing' | 'text-only' | 'gap';

export interface PlayerRun {
  /** To the start of a part. It begins at once while the practice runs, and otherwise when that goes on. */
  skipTo(part: number): void;
  pause(): void;
  resume(): void;
  /** Back to the first part, with nothing heard. */
  reset(): void;
  /** Once more from its start, or the one before. */
  previous(): void;
  next(): void;
  setMuted(muted: boolean): void;
  part(): number;
  state(): PartState;
  /** How much of the part has passed, from 0 to 1. */
  share(): number;
  /** How far its words have been told, or could have been read. */
  told(): number;
  heardSeconds(): number;
}

/** What of an audio element is needed. */
export type Sound = Pick<
  HTMLAudioElement,
  'currentTime' | 'duration' | 'muted' | 'play' | 'pause' | 'addEventListener'
>;

export interface PlayerRunDeps {
  sound: Sound;
  /** Addresses of the track's parts. */
  parts(): readonly string[];
  gapSeconds(): number;
  /** Letters of a part's words. */
  lettersOf?(part: number): number;
  /** Answers whether the sound can be heard now. */
  load(url: string, signal: AbortSignal): Promise<boolean>;
  /** It won't be heard for a while. */
  release(): void;
  /** The host may fetch it already. */
  prepare(url: string): void;
  isActive(): boolean;
  /** The part, or what it does, is another. */
  changed(): void;
  /** The last part is over. */
  finished(): void;
}

const leastReadingMs = 9000;
const readingMsPerLetter = 70;
const rewindsAfterSeconds = 3;

export function createPlayerRun(deps: PlayerRunDeps): PlayerRun {
  const { sound, parts, isActive, changed } = deps;
  let part = 0;
  let state: PartState = 'idle';
  /** In seconds, of the parts that were heard to their end. */
  let lengths: (number | undefined)[] = [];
  let heardBefore = 0;
  let loading = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let readSince = 0;

  const lengthOf = (count: number) =>
    lengths.slice(0, count).reduce<number>((sum, seconds = 0) => sum + seconds, 0);
  const length = () => (Number.isFinite(sound.duration) && sound.duration > 0 ? sound.duration : undefined);

  function wait(ms: number, then: () => void): void {
    clearTimeout(timer);
    timer = setTimeout(() => isActive() && then(), ms);
  }

  function enter(next: PartState): void {
    state = next;
    changed();
  }

  /** Whatever was about to happen doesn't. */
  function silence(): void {
    clearTimeout(timer);
    loading.abort();
    sound.pause();
  }

  function release(): void {
    silence();
    state = 'idle';
    deps.release();
  }

  async function play(place: number): Promise<void> {
    const url = parts()[place];
    if (url === undefined) return;
    silence();
    loading = new AbortController();
    const { signal } = loading;
    part = place;
    enter('loading');
    const isLoaded = await deps.load(url, signal);
    if (signal.aborted) return;
    if (!isLoaded) {
      readInstead();
      return;
    }
    enter('playing');
    start();
    const following = parts()[place + 1];
    if (following !== undefined) deps.prepare(following);
  }

  const readingMs = () => Math.max(leastReadingMs, readingMsPerLetter * (deps.lettersOf?.(part) ?? 0));

  function readInstead(): void {
    readSince = Date.now();
    enter('text-only');
    if (isActive()) wait(readingMs(), finishPart);
  }

  function finishPart(): void {
    if (state === 'playing') lengths[part] = length();
    heardBefore = lengthOf(part + 1);
    if (part >= parts().length - 1) {
      release();
      deps.finished();
      return;
    }
    enter('gap');
    wait(deps.gapSeconds() * 1000, () => void play(part + 1));
  }

  function skipTo(place: number): void {
    heardBefore = lengthOf(place);
    if (isActive()) {
      void play(place);
      return;
    }
    silence();
    part = place;
    enter('idle');
  }

  function start(): void {
    // One that can't be played says so by itself.
    if (isActive()) sound.play().catch(() => {});
  }

  sound.addEventListener('ended', () => {
    if (state === 'playing') finishPart();
  });
  sound.addEventListener('error', () => {
    if (state === 'playing') readInstead();
  });

  function share(): number {
    if (state === 'playing') return Math.min(1, sound.currentTime / (length() ?? Number.POSITIVE_INFINITY));
    return state === 'gap' || state === 'text-only' ? 1 : 0;
  }

  return {
    skipTo,
    pause() {
      clearTimeout(timer);
      sound.pause();
    },
    resume() {
      if (state === 'playing') start();
      else if (state === 'idle') void play(part);
      else if (state !== 'loading') finishPart();
    },
    reset() {
      release();
      part = 0;
      lengths = [];
      heardBefore = 0;
    },
    previous() {
      if (state === 'playing' && sound.currentTime > rewindsAfterSeconds) sound.currentTime = 0;
      else skipTo(Math.max(0, part - 1));
    },
    next() {
      if (part < parts().length - 1) skipTo(part + 1);
      else if (isActive()) finishPart();
    },
    setMuted(muted) {
      sound.muted = muted;
    },
    part: () => part,
    state: () => state,
    share,
    told: () => (state === 'text-only' ? Math.min(1, (Date.now() - readSince) / readingMs()) : share()),
    heardSeconds: () => heardBefore + (state === 'playing' ? sound.currentTime : 0),
  };
}
