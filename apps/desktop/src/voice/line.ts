/** Microphone and speaker for a call, and never without the badge. */
import { t } from '../i18n';
import type { Log } from '../log';
import { type Sound, SoundFailure, type SoundLine } from '../platform';
import type { VoicePrivacyIndicator } from './badge';
import { inPlainWords } from './capture';
import type { VoiceDeviceService } from './devices';
import type { VoiceMicrophoneArbiter, VoiceMicrophoneLease } from './microphone';

/** Throws while anybody else listens. The signal hangs up, and its reason is what the line ends with. */
export type OpenVoiceLine = (signal: AbortSignal) => Promise<SoundLine>;

type Deps = {
  log: Log;
  sound: Pick<Sound, 'openLine'>;
  indicator: VoicePrivacyIndicator;
  arbiter: VoiceMicrophoneArbiter;
  devices: Pick<VoiceDeviceService, 'preferred'>;
};

export function voiceLines({ log, sound, indicator, arbiter, devices }: Deps): OpenVoiceLine {
  async function open(lease: VoiceMicrophoneLease, signal: AbortSignal): Promise<SoundLine> {
    const failed = (error: unknown): never => {
      lease.release();
      throw inPlainWords(error as Error);
    };
    indicator.prepare();
    const preferred = { microphone: devices.preferred('microphone'), speaker: devices.preferred('speaker') };
    const line = await sound.openLine(preferred, signal).catch(failed);
    if (line.isPreferredSpeaker) log.info('voice', 'realtime output selected');
    else
      log.warn('voice', 'realtime output fallback', {
        reason: preferred.speaker === null ? 'no-selection' : 'rejected',
      });
    let isLive = false;
    const lost = (error: Error) =>
      // It could be opened, so nothing is wrong with the microphone.
      failed(isLive && isBroken(error) ? new Error(t('talk.cutOff'), { cause: error }) : error);
    const ended = line.ended.finally(() => isLive && indicator.trackStopped()).catch(lost);
    ended.catch(() => {});
    return {
      ...line,
      async begin() {
        signal.throwIfAborted();
        isLive = true;
        // People speak when they see it, and not before.
        await indicator.trackStarted();
        signal.throwIfAborted();
        await line.begin().catch(() => ended);
      },
      ended,
    };
  }
  return signal => open(arbiter.acquire('conversation'), signal);
}

const isBroken = (error: Error) => error instanceof SoundFailure && error.reason === 'broken';
