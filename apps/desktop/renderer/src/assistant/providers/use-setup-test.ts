/** Tries a model before it is saved: it answers, says something, or understands what is said to it. */
import { useEffect, useRef, useState } from 'react';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import {
  type ProviderAdapter,
  type ProviderConfigurationSaveInput,
  providerSupportsRole,
} from '../../../../protocol/providers';
import type { VoicePlaybackOutcome } from '../../../../protocol/voice';
import { stripIpcErrorPrefix } from '../../app/api';
import { useI18n } from '../../app/i18n';

export type Outcome = { kind: 'good' | 'bad'; text: string };

export interface SetupTest {
  /** `opening`: nobody hears yet what is said to the microphone. */
  phase: 'idle' | 'opening' | 'recording' | 'testing';
  start(input: ProviderConfigurationSaveInput, draft: { adapter: ProviderAdapter; voice: string }): void;
  finishRecording(): void;
}

export function useSetupTest(api: ControlCenterApi, tell: (outcome?: Outcome) => void): SetupTest {
  const { t } = useI18n();
  const [phase, setPhase] = useState<SetupTest['phase']>('idle');
  const session = useRef('');

  // Whoever leaves is done with it: with an answer, a voice and a recording.
  useEffect(
    () => () => {
      session.current = '';
      api.cancelProviderTranscriptionTest().catch(() => {});
      api.stopProviderPreview().catch(() => {});
    },
    [api],
  );

  /** `step` answers the phase that follows. */
  async function attempt(
    phase: 'opening' | 'testing',
    step: () => Promise<'idle' | 'recording'>,
  ): Promise<void> {
    setPhase(phase);
    tell();
    try {
      setPhase(await step());
    } catch (failure) {
      tell({ kind: 'bad', text: stripIpcErrorPrefix(failure) });
      setPhase('idle');
    }
  }

  async function record(input: ProviderConfigurationSaveInput) {
    const { sessionId } = await api.beginProviderTranscriptionTest(input);
    session.current = sessionId;
    tell({ kind: 'good', text: t('settings.providers.modal.test.recording') });
    // It also ends by itself: after half a minute, in the tray, or with the microphone.
    const finish = () => finishRecording(sessionId);
    api.awaitProviderTranscriptionTest(sessionId).then(finish, finish);
    return 'recording' as const;
  }

  function finishRecording(sessionId: string): void {
    if (sessionId === '' || sessionId !== session.current) return;
    session.current = '';
    void attempt('testing', async () => {
      const result = await api.finishProviderTranscriptionTest(sessionId);
      if ('detail' in result) tell({ kind: 'good', text: result.detail });
      return 'idle';
    });
  }

  async function ask(input: ProviderConfigurationSaveInput, voice: string) {
    const result = await api.testProviderConfiguration(input);
    if ('detail' in result) tell({ kind: 'good', text: result.detail });
    else if (result.kind === 'realtime') tell({ kind: 'good', text: t('providers.readyToTalk') });
    else {
      tell({ kind: 'good', text: t('settings.providers.modal.test.voicePreviewReady') });
      let reason: VoicePlaybackOutcome['reason'];
      if (result.kind === 'system-tts') await api.speakSystemVoicePreview(voice);
      else ({ reason } = await api.playProviderPreview(result.bytes, result.mimeType));
      // It was heard somewhere else than the user wants.
      const isElsewhere = reason === 'rejected';
      const heard = isElsewhere ? 'settings.voiceDevices.outputDisconnectedNotice' : 'providers.voiceHeard';
      tell({ kind: 'good', text: t(heard) });
    }
    return 'idle' as const;
  }

  return {
    phase,
    start: (input, { adapter, voice }) =>
      void (providerSupportsRole(adapter, 'stt')
        ? attempt('opening', () => record(input))
        : attempt('testing', () => ask(input, voice))),
    finishRecording: () => finishRecording(session.current),
  };
}
