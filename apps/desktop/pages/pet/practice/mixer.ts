/**
 * Mixes the sounds of a scene: beds that play throughout, and accents that come and go. Each scene has an audio context of its
 * own, so all that it has begun ends with that.
 */
import type { SessionSoundInterval, SessionSoundLayer, SessionValueRange } from '../../../protocol/practice';
import { createRecordings, type Recording } from './recordings';

/**
 * Plays one scene at a time through the Web Audio API. `createMixer` keeps the volume and the
 * current scene, and `start` ends the old scene before `playScene` builds the next. Within a
 * scene, voices run through a gain of their own into one master gain, which carries the volume and
 * the final fade. `begin` tries the beds first, and only if one of them plays does it schedule
 * accents and retries. Timers, sources and `hasEnded` are shared by the whole scene, so `end` can
 * also halt work that is still waiting for a file.
 */
export type MixerState = 'idle' | 'preparing' | 'playing' | 'unavailable';

export interface Mixer {
  start(layers: readonly SessionSoundLayer[]): void;
  stop(): void;
  pause(): void;
  resume(): void;
  /** From 0 to 1. */
  setVolume(volume: number): void;
  fadeOut(seconds: number): void;
  state(): MixerState;
  /** Beds that are ready, or never will be. */
  prepared(): { count: number; total: number };
}

export interface MixerDeps {
  fetch(url: string): Promise<Blob | undefined>;
  /**
   * Asked once, as a scene begins, so that one started during a pause stays silent until `resume`.
   */
  isPaused(): boolean;
  changed(): void;
}

interface Voice {
  gain: AudioParam;
  /** In time of the context. */
  stopAt(seconds: number): void;
}

/** Where a long file's beginning follows itself. */
const cutOverlapSeconds = 6;
const volumeGlideSeconds = 0.15;
/**
 * A source stops this many seconds after its ramp has reached zero, so the cut falls into silence.
 */
const stopsAfterFade = 0.05;
/** Timers come late, so a bed's next copy may begin a little early. */
const handOverSlack = 0.25;
/**
 * Waits between tries, not times since the start: a bed is tried again after 5, then 10, then 20
 * seconds more, and then given up.
 */
const retriesAfterSeconds = [5, 10, 20];

export function createMixer(deps: MixerDeps): Mixer {
  let volume = 1;
  let scene: ReturnType<typeof playScene> | undefined;

  function stop(): void {
    scene?.end();
    scene = undefined;
  }

  return {
    start(layers) {
      stop();
      scene = playScene(layers, volume, deps);
      deps.changed();
    },
    stop,
    pause: () => scene?.pause(),
    resume: () => scene?.resume(),
    setVolume(next) {
      volume = next;
      scene?.glide(volume, volumeGlideSeconds);
    },
    // The kept `volume` is not touched, so the next scene starts at the old loudness. The scene
    // itself plays on in silence until `stop`.
    fadeOut: seconds => scene?.glide(0, seconds),
    state: () => scene?.state() ?? 'idle',
    prepared: () => scene?.prepared() ?? { count: 0, total: 0 },
  };
}

function playScene(
  layers: readonly SessionSoundLayer[],
  volume: number,
  { fetch, isPaused, changed }: MixerDeps,
) {
  const context = new AudioContext();
  const master = new GainNode(context, { gain: volume });
  master.connect(context.destination);
  const beds = layers.filter(({ loop }) => loop);
  const accents = layers.filter(({ loop }) => !loop);
  const load = createRecordings(context, fetch);
  const timers = new Set<ReturnType<typeof setTimeout>>();
  const sources = new Set<AudioBufferSourceNode>();
  let prepared = 0;
  let state: MixerState = 'preparing';
  let hasEnded = false;

  // Timers of a scene have to be set here: `end` clears what is in `timers`, and a bare
  // `setTimeout` would outlive it.
  function later(seconds: number, then: () => void): void {
    const timer = setTimeout(() => {
      timers.delete(timer);
      then();
    }, seconds * 1000);
    timers.add(timer);
  }

  // Voices

  function play(samples: AudioBuffer, { pan, rate = 1, loops = false }: VoiceOptions): Voice {
    // A voice is silent until its caller schedules a ramp on the gain.
    const gain = new GainNode(context, { gain: 0 });
    // `pan` runs from 0 to 1 and the panner from -1 to 1, so 0.25 becomes -0.5. Without a `pan`
    // the panner is left out.
    if (pan === undefined) gain.connect(master);
    else gain.connect(new StereoPannerNode(context, { pan: (pan - 0.5) * 2 })).connect(master);
    const source = new AudioBufferSourceNode(context, { buffer: samples, playbackRate: rate, loop: loops });
    sources.add(source);
    source.onended = () => sources.delete(source);
    source.connect(gain);
    source.start();
    return { gain: gain.gain, stopAt: seconds => source.stop(seconds) };
  }

  /** From where it is now. */
  function glide(gain: AudioParam, to: number, seconds: number): void {
    const now = context.currentTime;
    // A linear ramp runs from the event before it. Pinning the present value gives it that start;
    // without this, a glide that interrupts another would jump.
    gain.cancelScheduledValues(now);
    gain.setValueAtTime(gain.value, now);
    gain.linearRampToValueAtTime(to, now + seconds);
  }

  // Beds

  function playBed(layer: SessionSoundLayer, { samples, isCut }: Recording): void {
    const { volume, pan, crossfade = 0, fadeIn = 0.5 } = layer;
    const seconds = samples.duration;
    const level = pick(volume);
    // A cut file of 30 seconds with a `crossfade` of 2 overlaps by 6; one of 9 seconds by only 3,
    // since a third is the limit. That way a copy has finished fading in before it fades out. With
    // no overlap, the source loops by itself and no further copies are made.
    const overlap = Math.min(Math.max(crossfade, isCut ? cutOverlapSeconds : 0), seconds / 3);
    const voice = { pan: pan === undefined ? undefined : pick(pan), loops: overlap === 0 };

    /** Each copy gives way to the next, which begins before it ends. */
    function playCopy(fadeSeconds: number, before?: Voice): void {
      const now = context.currentTime;
      const copy = play(samples, voice);
      glide(copy.gain, level, Math.max(0.05, fadeSeconds));
      if (before) {
        glide(before.gain, 0, overlap);
        before.stopAt(now + overlap + stopsAfterFade);
      }
      if (overlap === 0) return;
      const handsOverAt = now + seconds - overlap;
      // By the context's clock, which rests in a pause.
      const handOver = () => {
        // Timers run on through a pause while `currentTime` stands still. If a bed of 60 seconds
        // with an overlap of 6 is paused at 20, the timer still fires after 54 seconds, finds 34
        // left and waits again.
        const left = handsOverAt - context.currentTime;
        if (left > handOverSlack) later(left, handOver);
        else playCopy(overlap, copy);
      };
      later(seconds - overlap, handOver);
    }
    playCopy(fadeIn);
  }

  async function tryBed(layer: SessionSoundLayer): Promise<boolean> {
    const recording = await load(layer.files[0] as string);
    if (recording && !hasEnded) playBed(layer, recording);
    // Tells whether the file was loaded, even if the scene ended meanwhile, so callers check
    // `hasEnded` themselves.
    return recording !== undefined;
  }

  function retryBed(layer: SessionSoundLayer, attempt = 0): void {
    const seconds = retriesAfterSeconds[attempt];
    // Past the end of the table there is no wait left, which ends the retries.
    if (seconds === undefined) return;
    later(seconds, async () => {
      if (!(await tryBed(layer)) && !hasEnded) retryBed(layer, attempt + 1);
    });
  }

  // Accents

  function playAccents(layer: SessionSoundLayer, interval: SessionSoundInterval): void {
    const nextDelay = createDelays(interval);
    async function fire(): Promise<void> {
      // The clock of a suspended context stands still, so accents begun now would all sound
      // together on `resume`. Look again each second instead.
      if (context.state !== 'running') {
        later(1, fire);
        return;
      }
      const recording = await load(layer.files[Math.floor(Math.random() * layer.files.length)] as string);
      // The scene may have ended while the file was loading; neither a voice nor a timer may begin
      // after that.
      if (hasEnded) return;
      if (recording) playAccent(layer, recording);
      later(nextDelay(), fire);
    }
    later(nextDelay(), fire);
    // Loads the files ahead, while the first delay runs. The results are not needed here, as
    // `fire` asks again.
    for (const file of layer.files) void load(file);
  }

  function playAccent(layer: SessionSoundLayer, { samples }: Recording): void {
    const { volume, pan, pitch, duration = Number.POSITIVE_INFINITY, fadeIn = 0.1, fadeOut = 0.3 } = layer;
    const rate = pitch ? pick(pitch) : 1;
    const level = pick(volume);
    // In seconds as heard: 4 seconds of samples at rate 2 last 2.
    const length = Math.min(duration, samples.duration / rate);
    const now = context.currentTime;
    const { gain, stopAt } = play(samples, { pan: pan === undefined ? undefined : pick(pan), rate });
    gain.setValueAtTime(0, now);
    gain.linearRampToValueAtTime(level, now + Math.max(0.02, Math.min(fadeIn, length / 2)));
    // Holds the level until the fade begins; otherwise the ramp to zero would start right at the
    // peak. With a length of 0.4 and the default fades, fading out is limited to 0.2 and starts at
    // 0.2, after fading in has ended at 0.1.
    gain.setValueAtTime(level, now + length - Math.min(fadeOut, length / 2));
    gain.linearRampToValueAtTime(0, now + length);
    stopAt(now + length + stopsAfterFade);
  }

  async function begin(): Promise<void> {
    const started = await Promise.all(
      beds.map(async bed => {
        const isPlaying = await tryBed(bed);
        if (hasEnded) return false;
        prepared++;
        changed();
        return isPlaying;
      }),
    );
    if (hasEnded) return;
    state = started.includes(true) ? 'playing' : 'unavailable';
    changed();
    if (state === 'unavailable') return;
    // `started` has the order of `beds`, so the index leads back to the layer that failed.
    for (const [at, isPlaying] of started.entries()) if (!isPlaying) retryBed(beds[at] as SessionSoundLayer);
    for (const accent of accents) if (accent.interval) playAccents(accent, accent.interval);
  }

  function pause(): void {
    context.suspend().catch(() => {});
  }

  if (isPaused()) pause();
  void begin();

  return {
    state: () => state,
    prepared: () => ({ count: prepared, total: beds.length }),
    glide: (to: number, seconds: number) => glide(master.gain, to, seconds),
    pause,
    resume() {
      context.resume().catch(() => {});
    },
    end() {
      // Clearing timers doesn't reach loads already under way; they find this flag when they
      // return.
      hasEnded = true;
      for (const timer of timers) clearTimeout(timer);
      for (const source of sources) {
        source.stop();
        source.disconnect();
      }
      context.close().catch(() => {});
    },
  };
}

interface VoiceOptions {
  pan: number | undefined;
  rate?: number;
  loops?: boolean;
}

const pick = (value: number | SessionValueRange): number =>
  typeof value === 'number' ? value : value.min + Math.random() * (value.max - value.min);

/** Seconds from one accent to the next: by chance, or slower and faster in turn, as waves come. */
export function createDelays({ type, min, max, increment = 5 }: SessionSoundInterval): () => number {
  if (type === 'random') return () => pick({ min, max });
  // With `min` 10, `max` 30 and the default step the delays are 10, 15, 20, 25, 30, 25, 20 and so
  // on: the step turns round at each limit.
  let position = min;
  let step = increment;
  return () => {
    const delay = position;
    position = Math.min(Math.max(position + step, min), max);
    if (position === max) step = -increment;
    else if (position === min) step = increment;
    return delay;
  };
}
