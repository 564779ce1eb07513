/** Plays short sounds: notes of our own, and clips that the host sends. Nobody waits for their end. */
import type { PageHost } from '../../protocol/bridge';
import { type NamedSound, type PetAudioPayload, playAudio, stopAudio } from '../../protocol/pet-page';

/**
 * Times are in seconds, and the start counts from the beginning of the whole sound, not from the
 * end of the note before.
 */
type Note = [wave: OscillatorType, hertz: number, startSeconds: number, seconds: number];

/**
 * Notes may overlap: the second one of chime begins at 0.12 while the first lasts until 0.35.
 */
const namedSoundRecipes: Record<NamedSound, Note[]> = {
  chime: [
    ['sine', 880, 0, 0.35],
    ['sine', 1318.5, 0.12, 0.4],
  ],
  pop: [['square', 420, 0, 0.08]],
  nom: [
    ['triangle', 220, 0, 0.1],
    ['triangle', 180, 0.12, 0.1],
  ],
  alert: [
    ['sawtooth', 660, 0, 0.18],
    ['sawtooth', 660, 0.26, 0.18],
  ],
  'level-up': [
    ['sine', 523.25, 0, 0.12],
    ['sine', 659.25, 0.12, 0.12],
    ['sine', 783.99, 0.24, 0.22],
  ],
  tick: [['square', 1000, 0, 0.03]],
  success: [
    ['sine', 587.33, 0, 0.14],
    ['sine', 880, 0.14, 0.24],
  ],
  error: [
    ['sine', 311.13, 0, 0.18],
    ['sine', 233.08, 0.2, 0.28],
  ],
};

const defaultVolume = 0.6;
const peakGain = 0.35;
const attackSeconds = 0.015;
const silence = 0.001;
/**
 * An oscillator runs this much longer than its note, so that it is cut off only once the fade is
 * over.
 */
const runOnSeconds = 0.05;
/** The engine swallows the beginning of what it plays as soon as it wakes, and the end of what it hasn't passed on when it rests. */
const wakingSeconds = 0.1;
const lingeringMs = 1000;

/** Notes and clips alike: in a page that is shown off the screen, sound elements never start. */
export function answerSoundRequests(host: PageHost): void {
  // Holds a node from the moment it is scheduled until it ends, so it includes notes that are
  // still waiting for their turn.
  const playing = new Set<AudioScheduledSourceNode>();
  /** Clips that are still being read. */
  let read = new AbortController();
  let context: AudioContext | undefined;
  let lingering: ReturnType<typeof setTimeout> | undefined;

  host.on(playAudio, payload => {
    // A missing volume becomes 0.6, and others are brought into 0 to 1: 1.7 plays as 1.
    const volume = Math.min(Math.max(payload.volume ?? defaultVolume, 0), 1);
    audioLog('debug', 'play requested', { kind: payload.kind, volume });
    // Catches only what fails at once, such as creating the context. A clip fails later, through
    // its promise, and is logged in play.
    try {
      play(payload, volume);
    } catch (error) {
      audioLog('warn', 'play request threw', { reason: reasonOf(error) });
    }
  });

  host.on(stopAudio, () => {
    audioLog('debug', 'stop requested', { nodes: playing.size });
    // Clips that are still being decoded have no node to stop. Their signal keeps them from
    // starting, and the new controller lets later clips play.
    read.abort();
    read = new AbortController();
    for (const node of playing) node.stop();
  });

  function play(payload: PetAudioPayload, volume: number): void {
    // A clip calls rest however it ends, because decoding may have created a context without any
    // node whose end would do so. If the clip has just begun, its node in the playing set prevents
    // the suspension.
    if (payload.kind === 'named') playNamed(payload.name, volume);
    else if (payload.dataUrl.startsWith('data:audio/'))
      playClip(payload.dataUrl, volume, read.signal)
        .catch(error =>
          audioLog('warn', 'data sound playback failed', { reason: reasonOf(error), name: error?.name }),
        )
        .finally(rest);
    else audioLog('warn', 'play request ignored', { kind: payload.kind, reason: 'invalid-payload' });
  }

  function playNamed(name: string, volume: number): void {
    // Only the table's own keys count: an inherited name such as toString would otherwise pass as
    // a recipe.
    if (!Object.hasOwn(namedSoundRecipes, name)) {
      audioLog('warn', 'named sound skipped', { name, reason: 'unknown-sound' });
      return;
    }
    const notes = namedSoundRecipes[name as NamedSound];
    const { audio, from } = wake();
    for (const note of notes) schedule(audio, from, note, volume);
    audioLog('debug', 'named sound scheduled', { name, notes: notes.length, contextState: audio.state });
  }

  /** Answers from when on all can be heard. */
  function wake(): { audio: AudioContext; from: number } {
    // Sounding or waiting nodes, or a pending timer, mean that the context hasn't been suspended
    // yet, so the sound may begin right away. Otherwise, as with a new context, it begins 0.1
    // seconds later.
    const isAwake = playing.size > 0 || lingering !== undefined;
    context ??= new AudioContext();
    // Also one that still runs: it may be about to rest.
    context
      .resume()
      .catch(error => audioLog('warn', 'audio context resume failed', { reason: reasonOf(error) }));
    return { audio: context, from: context.currentTime + (isAwake ? 0 : wakingSeconds) };
  }

  /** A context that runs computes silence all day. */
  function rest(): void {
    // Each end starts the wait anew, so sounds in quick succession share one running context. The
    // timer checks the set again, since a sound may have begun meanwhile; that one's end sets the
    // next timer.
    clearTimeout(lingering);
    lingering = setTimeout(() => {
      lingering = undefined;
      if (playing.size === 0) context?.suspend().catch(() => {});
    }, lingeringMs);
  }

  function begin(node: AudioScheduledSourceNode, at: number): void {
    node.start(at);
    playing.add(node);
    node.onended = () => {
      playing.delete(node);
      rest();
    };
  }

  // Shapes one note: up from zero within 0.015 seconds, then down until its end, which avoids
  // clicks. The first chime note at volume 0.6 peaks at 0.6 * 0.35 = 0.21, nears silence at 0.35
  // and stops at 0.4 seconds.
  function schedule(
    audio: AudioContext,
    begins: number,
    [wave, hertz, start, seconds]: Note,
    volume: number,
  ): void {
    const from = begins + start;
    const gain = audio.createGain();
    gain.gain.setValueAtTime(0, from);
    gain.gain.linearRampToValueAtTime(volume * peakGain, from + attackSeconds);
    // An exponential ramp can't reach zero, hence the small remainder.
    gain.gain.exponentialRampToValueAtTime(silence, from + seconds);
    const node = new OscillatorNode(audio, { type: wave, frequency: hertz });
    node.connect(gain).connect(audio.destination);
    begin(node, from);
    node.stop(from + seconds + runOnSeconds);
  }

  async function playClip(dataUrl: string, gain: number, signal: AbortSignal): Promise<void> {
    // Decoding needs a context but not a running one, so it is woken only when there is something
    // to play.
    context ??= new AudioContext();
    const buffer = await decodeSound(context, dataUrl);
    // A stop may have come during decoding. The signal is the one from the time of the request,
    // not the current one.
    if (signal.aborted) return;
    const { audio, from } = wake();
    const node = new AudioBufferSourceNode(audio, { buffer });
    node.connect(new GainNode(audio, { gain })).connect(audio.destination);
    begin(node, from);
    audioLog('debug', 'data sound playback started', { volume: gain });
  }
}

/** From its data address. */
export async function decodeSound(context: BaseAudioContext, dataUrl: string): Promise<AudioBuffer> {
  // What follows the first comma is taken as base64. Each letter that atob returns stands for one
  // byte.
  const bytes = atob(dataUrl.slice(dataUrl.indexOf(',') + 1));
  return context.decodeAudioData(Uint8Array.from(bytes, letter => letter.charCodeAt(0)).buffer);
}

const reasonOf = (error: unknown) => (error instanceof Error && error.message) || String(error);

function audioLog(level: 'debug' | 'warn', message: string, fields: Record<string, unknown>): void {
  console[level](`[burrowly:pet-audio] ${message}`, JSON.stringify(fields));
}
