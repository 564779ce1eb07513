/** What plugins do with the pet's voice and ears: one says something at a time, and one listens at a time. */
import type { DefaultPetBody } from '../default-pet';
import { type Log, messageOf } from '../log';
import type { PluginAiGateway, SpeechOptions } from '../providers';
import type { VoiceCaptureService } from './capture';
import { listenOnce } from './listening';
import type { VoiceMicrophoneArbiter } from './microphone';
import type { VoiceOperationState } from './operation';
import type { VoiceMediaPlayer } from './player';

export interface PluginVoice {
  /** Settles once it is under way, or waits for whoever talks with the pet. Its plugin takes what it says along when it ends. */
  pluginVoiceSpeak(text: string, options: SpeechOptions, signal: AbortSignal): Promise<void>;
  pluginVoiceStop(): void;
  pluginVoiceListen(timeoutMs: number, signal: AbortSignal): Promise<{ text: string }>;
}

type Deps = {
  log: Log;
  gateway: Pick<PluginAiGateway, 'synthesizeSpeech' | 'beginTranscriptionOperation'>;
  defaultPet: Pick<DefaultPetBody, 'getDefaultPetPage' | 'speakAsDefaultPet' | 'silenceDefaultPet'>;
  player: VoiceMediaPlayer;
  capture: VoiceCaptureService;
  arbiter: VoiceMicrophoneArbiter;
  operation: VoiceOperationState;
  preferredMicrophone(): string | null;
};

export function createPluginVoice(deps: Deps): PluginVoice {
  const { log, gateway, defaultPet, player, capture, arbiter, operation, preferredMicrophone } = deps;
  /** Only the newest thing to say is said. */
  let speeches = 0;
  let isListening = false;
  /** Of the plugin that speaks. */
  let forgetSpeaker = () => {};

  function pluginVoiceStop(): void {
    speeches++;
    forgetSpeaker();
    defaultPet.silenceDefaultPet();
    void player.stop();
  }

  return {
    async pluginVoiceSpeak(text, options, signal) {
      if (!defaultPet.getDefaultPetPage()) throw new Error('No pet window is available for speech.');
      const speech = ++speeches;
      const isNewest = () => speech === speeches;
      const requestId = `plugin-voice-${speech}`;
      /** Whatever else can be heard by then goes on. */
      const fallSilent = () => {
        if (isNewest()) speeches++;
        defaultPet.silenceDefaultPet(requestId);
        void player.stop(requestId);
      };
      forgetSpeaker();
      signal.addEventListener('abort', fallSilent);
      forgetSpeaker = () => signal.removeEventListener('abort', fallSilent);
      const { audio, voice } = await gateway.synthesizeSpeech(text, options);
      const say = async () => {
        if (!isNewest()) return;
        if (audio) {
          defaultPet.silenceDefaultPet();
          player
            .play(requestId, audio.bytes)
            .catch(error => log.info('voice', 'plugin speech cut short', { reason: messageOf(error) }));
          return;
        }
        await player.stop();
        // While the player fell silent, somebody may have wanted something else, or silence.
        if (isNewest())
          defaultPet.speakAsDefaultPet(text, { ...options, ...(voice && { voice }), requestId });
      };
      const owner = arbiter.activeOwner();
      // It would be heard as their words, or take the place of their answer.
      if (owner && owner !== 'listen') void arbiter.talkOver().then(say);
      else await say();
    },

    pluginVoiceStop,

    async pluginVoiceListen(timeoutMs, signal) {
      if (isListening) throw new Error('A voice capture is already in progress.');
      const shared = operation.reserve();
      isListening = true;
      let stop = () => {};
      try {
        // Whoever chooses another model meanwhile chooses it for the next time.
        const transcribe = await gateway.beginTranscriptionOperation();
        if (signal.aborted) throw new Error('Voice capture was cancelled before microphone acquisition.');
        shared.begin(() => listening.cancel());
        const listening = listenOnce({
          capture,
          timeoutMs,
          device: preferredMicrophone(),
          transcribe: ({ bytes, mimeType }, signal) => transcribe(bytes, mimeType, signal),
          phaseChanged: shared.setPhase,
        });
        stop = () => void listening.cancel('The plugin was stopped.');
        signal.addEventListener('abort', stop);
        return await listening.result;
      } finally {
        signal.removeEventListener('abort', stop);
        isListening = false;
        shared.settle();
      }
    },
  };
}
