/** Tries a profile that isn't saved yet. Whoever starts another test, or leaves, is done with the last one. */
import {
  type ProviderConfigurationSaveInput,
  type ProviderTestResult,
  providerSupportsRole,
} from '../../protocol/providers';
import { inTurn } from '../files';
import { type MessageKey, t } from '../i18n';
import type { Log } from '../log';
import type { ProviderCredentials } from './credentials';
import type { ProviderProfiles } from './profiles';
import { createProviderOperationSnapshot, type ProviderOperations } from './service';
import { createTextModel } from './text-model';
import { ProviderError, providerCodeOf } from './transport';

export interface ConfigurationTests {
  run(input: ProviderConfigurationSaveInput): Promise<ProviderTestResult>;
  cancel(): void;
}

type Deps = {
  log: Log;
  profiles: Pick<ProviderProfiles, 'preview'>;
  credentials: Pick<ProviderCredentials, 'get'>;
  operations: Pick<ProviderOperations, 'json'>;
};

const question = 'Reply with the single word connected.';
const longestDetail = 240;

export function createConfigurationTests(deps: Deps): ConfigurationTests {
  const { log, profiles, credentials, operations } = deps;
  const running = new Set<AbortController>();

  function cancel(): void {
    for (const test of running) test.abort();
  }

  async function ask(
    input: ProviderConfigurationSaveInput,
    signal: AbortSignal,
  ): Promise<ProviderTestResult> {
    const profile = profiles.preview(input);
    const { id: profileId, adapter, secretRef } = profile;
    log.debug('provider', 'Testing unsaved provider configuration', { profileId, adapter });
    if (!providerSupportsRole(adapter, 'text'))
      throw new Error('Only models that answer in text can be tested.');
    const stored = secretRef === undefined ? undefined : await credentials.get(secretRef);
    const snapshot = createProviderOperationSnapshot(profile, 'text', input.credentialValue ?? stored);
    const request = { messages: [{ role: 'user', content: question } as const], tools: [] };
    const answer = await createTextModel(operations, snapshot)
      .generate(request, signal)
      .catch(failure => {
        throw explained(failure);
      });
    const detail = answer.type === 'text' ? answer.text : 'Provider returned a tool request.';
    return { kind: 'text', detail: detail.slice(0, longestDetail) };
  }

  return {
    async run(input) {
      cancel();
      const test = new AbortController();
      running.add(test);
      try {
        return await inTurn('provider test', () => {
          if (test.signal.aborted) throw new Error('Provider configuration test was cancelled.');
          return ask(input, test.signal);
        });
      } finally {
        running.delete(test);
      }
    },
    cancel,
  };
}

const advice: Record<number, MessageKey> = {
  401: 'providers.checkKey',
  403: 'providers.checkKey',
  404: 'providers.checkModel',
  429: 'providers.tryLater',
  503: 'providers.tryLater',
};

/** The usual reasons, and what to do about them. */
function explained(failure: unknown): unknown {
  const code = providerCodeOf(failure);
  if (code === 'provider.timeout') return new Error(t('providers.testTimedOut'));
  if (code === 'provider.response.invalid') return new Error(t('providers.noModelThere'));
  if (failure instanceof ProviderError) {
    const key = failure.status && advice[failure.status];
    return key ? new Error(`${failure.message} ${t(key)}`) : failure;
  }
  // The network's own words are for those who know it.
  const isFromNetwork = failure instanceof Error && failure.cause instanceof TypeError;
  return isFromNetwork ? new Error(t('providers.nobodyThere'), { cause: failure }) : failure;
}
