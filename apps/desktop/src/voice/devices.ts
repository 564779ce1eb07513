/** Which microphone and which speaker the user has chosen, and which are there. */
import type { SoundDevice } from '../../protocol/sound-process';
import type {
  VoiceDeviceList,
  VoiceDevicePreferences,
  VoiceDeviceResolution,
  VoiceDeviceSnapshot,
} from '../../protocol/voice';
import { type AppStateStore, normalizeVoiceDeviceId } from '../app';
import { type Log, messageOf } from '../log';
import type { Sound } from '../platform';

export interface VoiceDeviceService {
  /** Looks for them anew. */
  refresh(): Promise<VoiceDeviceSnapshot>;
  /** Counts from the next recording and the next clip on. */
  savePreferences(preferences: VoiceDevicePreferences): VoiceDeviceSnapshot;
  /** None leaves it to the system. Whoever begins something asks anew. */
  preferred(kind: SoundDevice['kind']): string | null;
}

type Deps = {
  log: Log;
  sound: Pick<Sound, 'devices'>;
  state: Pick<AppStateStore, 'getAppStateSnapshot' | 'updatePreferences'>;
};

/** Only people who look at the list wait for it. */
const longestLookMs = 10_000;

/**
 * Holds the devices of the last look in found and joins them with the stored preferences whenever
 * a snapshot is taken. Until the first refresh both lists are empty and count as unavailable.
 */
export function createVoiceDevices({ log, sound, state }: Deps): VoiceDeviceService {
  let found: SoundDevice[] = [];

  function preferred(kind: SoundDevice['kind']): string | null {
    // Read from the state at each call and not kept here, so a saved choice counts for the next
    // one who asks.
    const { preferredVoiceInputDeviceId, preferredVoiceOutputDeviceId } =
      state.getAppStateSnapshot().preferences;
    return kind === 'microphone' ? preferredVoiceInputDeviceId : preferredVoiceOutputDeviceId;
  }

  const listOf = (kind: SoundDevice['kind']): VoiceDeviceList => {
    const devices = found
      .filter(device => device.kind === kind)
      .map(({ id, label }) => ({ deviceId: id, label }));
    return { status: devices.length > 0 ? 'available' : 'unavailable', devices };
  };

  function resolutionOf(kind: SoundDevice['kind']): VoiceDeviceResolution {
    const id = preferred(kind);
    if (id === null) return 'system-default';
    // The kind must match as well: a speaker with the same id doesn't make a chosen microphone
    // present. One that is missing stays the preference, and preferred still returns its id.
    const isThere = found.some(device => device.kind === kind && device.id === id);
    return isThere ? 'preferred' : 'preferred-unavailable';
  }

  const snapshot = (): VoiceDeviceSnapshot => ({
    input: listOf('microphone'),
    output: listOf('speaker'),
    preferredInputDeviceId: preferred('microphone'),
    preferredOutputDeviceId: preferred('speaker'),
    inputResolution: resolutionOf('microphone'),
    outputResolution: resolutionOf('speaker'),
  });

  return {
    async refresh() {
      try {
        found = await sound.devices(AbortSignal.timeout(longestLookMs));
      } catch (error) {
        // A failed look doesn't reject. It empties the list, so a device from an earlier look
        // isn't shown as present, and a saved choice reads as preferred-unavailable until a later
        // look finds it.
        found = [];
        log.warn('voice', 'sound devices not found', { reason: messageOf(error) });
      }
      return snapshot();
    },
    savePreferences({ preferredInputDeviceId, preferredOutputDeviceId }) {
      // Undefined leaves a preference as it is, for spreading false adds no key. Null is passed on
      // and puts the choice back to the system's default.
      state.updatePreferences({
        ...(preferredInputDeviceId !== undefined && { preferredVoiceInputDeviceId: preferredInputDeviceId }),
        ...(preferredOutputDeviceId !== undefined && {
          preferredVoiceOutputDeviceId: preferredOutputDeviceId,
        }),
      });
      // Looks for no devices: the new choice is held against those found last.
      return snapshot();
    },
    preferred,
  };
}

/** Judges what the page sends. */
export function readVoiceDevicePreferences(value: unknown): VoiceDevicePreferences {
  // Arrays and null need their own checks, since typeof calls both an object.
  if (typeof value !== 'object' || value === null || Array.isArray(value))
    throw new Error('Voice device preferences must be an object.');
  const { preferredInputDeviceId, preferredOutputDeviceId } = value as Record<string, unknown>;
  // Null is a valid choice and undefined means not mentioned, so neither is tested. Normalizing
  // serves only as the test; the id is handed on as it came.
  const read = (id: unknown, kind: string) => {
    if (id !== undefined && id !== null && normalizeVoiceDeviceId(id) === null)
      throw new Error(`Preferred ${kind} device id is invalid.`);
    return id as string | null | undefined;
  };
  const input = read(preferredInputDeviceId, 'input');
  const output = read(preferredOutputDeviceId, 'output');
  // Given only a null input id, this returns just that key. The output key stays away, so
  // savePreferences doesn't touch the speaker.
  return {
    ...(input !== undefined && { preferredInputDeviceId: input }),
    ...(output !== undefined && { preferredOutputDeviceId: output }),
  };
}
