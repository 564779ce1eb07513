/** The pet's ears and its voice: who may use microphone and speaker, for how long, and who gives way to whom. */
import type { AppStateStore } from '../app';
import type { DefaultPetBody } from '../default-pet';
import type { Log } from '../log';
import type { Platform, Stop } from '../platform';
import type { PluginAiGateway, StartTranscriptionTest } from '../providers';
import { createVoicePrivacyIndicator, type VoicePrivacyIndicator } from './badge';
import { createVoiceCapture, type VoiceCaptureService } from './capture';
import { createVoiceDevices, type VoiceDeviceService } from './devices';
import { type OpenVoiceLine, voiceLines } from './line';
import { createVoiceMicrophoneArbiter, type VoiceMicrophoneArbiter } from './microphone';
import { createVoiceOperationState, type VoiceOperationSnapshot } from './operation';
import { createVoiceMediaPlayer, type VoiceMediaPlayer } from './player';
import { createPluginVoice, type PluginVoice } from './plugin-voice';
import { createVoicePreview, type VoicePreview } from './preview';
import { startProviderTranscriptionTest } from './transcription-test';

export { NothingHeardError } from './capture';
export { readVoiceDevicePreferences, type VoiceDeviceService } from './devices';
export type { OpenVoiceLine } from './line';
export { listenOnce } from './listening';
export type { VoiceMicrophoneReservation } from './microphone';
export type { VoicePhase } from './operation';

/**
 * What plugins use, and beside it the parts a conversation needs. These must be the very instances
 * the plugins' recordings run on, or the arbiter couldn't keep two listeners apart and the badge
 * would miscount its live tracks.
 */
export interface Voice extends PluginVoice {
  /** What whoever talks with the pet shares with plugins and tests. */
  shared: {
    microphone: VoiceMicrophoneArbiter;
    capture: VoiceCaptureService;
    indicator: VoicePrivacyIndicator;
    player: VoiceMediaPlayer;
    openLine: OpenVoiceLine;
  };
  devices: VoiceDeviceService;
  preview: VoicePreview;
  startProviderTranscriptionTest: StartTranscriptionTest;
  /** Whoever listens now, for the tray. */
  getPluginVoiceOperation(): VoiceOperationSnapshot | null;
  subscribePluginVoiceOperation(listener: () => void): Stop;
  shutdownPluginVoice(): Promise<void>;
}

export interface VoiceDeps {
  platform: Pick<Platform, 'app' | 'bridge' | 'displays' | 'session' | 'sound' | 'windows'>;
  log: Log;
  state: Pick<AppStateStore, 'getAppStateSnapshot' | 'updatePreferences'>;
  defaultPet: DefaultPetBody;
  gateway: PluginAiGateway;
}

/**
 * Builds one of each part and hands the same ones to all who need them. Recordings and calls both
 * go through the one arbiter and the one indicator; plugins and the transcription test also share
 * the one operation.
 */
export function createVoice(deps: VoiceDeps): Voice {
  const { platform, log, state } = deps;
  const { sound } = platform;
  const devices = createVoiceDevices({ log, sound, state });
  const arbiter = createVoiceMicrophoneArbiter();
  const indicator = createVoicePrivacyIndicator({ log, platform, defaultPet: deps.defaultPet });
  const capture = createVoiceCapture({ log, sound, indicator, arbiter });
  // Passed as a function, so the player can ask for the current choice instead of keeping the one
  // from startup.
  const player = createVoiceMediaPlayer({ sound, preferredSpeaker: () => devices.preferred('speaker') });
  const preview = createVoicePreview({ sound, player });
  const operation = createVoiceOperationState();
  // Reaches only what the operation holds, and does nothing when that is empty. voiceLines isn't
  // given the operation, so whoever opens a line has to listen for this on shared.indicator.
  indicator.onEndWanted(() => void operation.snapshot()?.cancel());
  const preferredMicrophone = () => devices.preferred('microphone');
  // Handed to plugins and to the transcription test alike, so that both show up in the same
  // operation, and thereby in the tray.
  const listeners = { capture, arbiter, operation, preferredMicrophone };
  const pluginVoice = createPluginVoice({ ...deps, ...listeners, player });

  return {
    ...pluginVoice,
    shared: {
      microphone: arbiter,
      capture,
      indicator,
      player,
      openLine: voiceLines({ log, sound, indicator, arbiter, devices }),
    },
    devices,
    preview,
    startProviderTranscriptionTest: transcribe => startProviderTranscriptionTest(listeners, transcribe),
    getPluginVoiceOperation: operation.snapshot,
    subscribePluginVoiceOperation: operation.subscribe,
    // The order matters. The capture goes first: it refuses new recordings, cancels the running
    // one and waits until the microphone is free. Only then is the badge destroyed, so it isn't
    // taken away while that recording still runs. Preview and player don't depend on each other
    // and end side by side.
    async shutdownPluginVoice() {
      await capture.shutdown();
      indicator.shutdown();
      pluginVoice.pluginVoiceStop();
      await Promise.all([preview.stop(), player.shutdown()]);
    },
  };
}
