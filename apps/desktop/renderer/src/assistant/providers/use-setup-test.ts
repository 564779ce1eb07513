/** Tries a model before it is saved: it answers, says something, or understands what is said to it. */
import { useEffect, useRef, useState } from 'react';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import {
  type ProviderAdapter,
  type ProviderConfigurationSaveInput,
  providerSupportsRole,
} from '../../../../protocol/providers';
import { stripIpcErrorPrefix } from '../../app/api';
import { useI18n } from '../../app/i18n';

export type Outcome = { kind: 'good' | 'bad'; text: string };

export interface SetupTest {
  /** `recording`: until the user ends it. */
  phase: 'idle' | 'testing' | 'recording';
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
      api.cancelProviderTranscriptionTest().catch(() => {});
      api.stopProviderPreview().catch(() => {});
    },
    [api],
  );

  /** `step` answers the phase that follows. */
  async function attempt(step: () => Promise<'idle' | 'recording'>): Promise<void> {
    setPhase('testing');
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
    return 'recording' as const;
  }

  async function ask(input: ProviderConfigurationSaveInput, voice: string) {
    const result = await api.testProviderConfiguration(input);
    if ('detail' in result) tell({ kind: 'good', text: result.detail });
    else {
      const ready = t('settings.providers.modal.test.voicePreviewReady');
      tell({ kind: 'good', text: ready });
      if (result.kind === 'system-tts') await api.speakSystemVoicePreview(voice);
      else {
        const { reason } = await api.playProviderPreview(result.bytes, result.mimeType);
        // It was heard somewhere else than the user wants.
        if (reason === 'rejected')
          tell({ kind: 'good', text: `${ready} ${t('settings.voiceDevices.outputDisconnectedNotice')}` });
      }
    }
    return 'idle' as const;
  }

  return {
    phase,
    start: (input, { adapter, voice }) =>
      void attempt(() => (providerSupportsRole(adapter, 'stt') ? record(input) : ask(input, voice))),
    finishRecording: () =>
      void attempt(async () => {
        const result = await api.finishProviderTranscriptionTest(session.current);
        if ('detail' in result) tell({ kind: 'good', text: result.detail });
        return 'idle';
      }),
  };
}
