/** Models that the user has set up: which there are, what each is for, and how they are spoken to. */
import { join } from 'node:path';
import type { Log } from '../log';
import { createEmitter, type Stop } from '../platform';
import type { SecretsStore } from '../secrets';
import { createPluginAiGateway, type PluginAiGateway } from './ai-gateway';
import { type ConfigurationTests, createConfigurationTests } from './configuration-test';
import { createProviderCredentials } from './credentials';
import { createProviderProfiles, type ProviderProfiles } from './profiles';
import { createProviderOperations, type ProviderOperations } from './service';
import { createProviderSettings, type ProviderSettings, pluginPlatformFileName } from './settings';

export { adviceOn, explainModelFailure } from './advice';
export type { PluginAiCompletion, PluginAiGateway, PluginAiRequest } from './ai-gateway';
export type { StartTranscriptionTest, TranscriptionTest } from './configuration-test';
export { isProviderRole } from './profile';
export { assertCredential, type ProviderProfiles, validateProviderConfigurationSaveInput } from './profiles';
export type { ProviderOperationSnapshot, ProviderOperations, SpeechOptions } from './service';
export * from './text-model';
export { ProviderError, providerCodeOf } from './transport';
export type { JsonObject, JsonValue, TextModelMessage, TextModelTool, TextModelToolCall } from './vendors';

export interface Providers {
  /** Once, before anybody asks for them. */
  initialize(): void;
  /** What plugins may do in the user's name, and when. */
  settings: Pick<ProviderSettings, 'current' | 'isInQuietHours'>;
  profiles: ProviderProfiles;
  tests: ConfigurationTests;
  operations: ProviderOperations;
  ai: PluginAiGateway;
  /** A model has answered, or the user has changed their models. What was said of a failure no longer holds. */
  onRecovery(listener: () => void): Stop;
}

export interface ProvidersDeps {
  log: Log;
  userDataPath: string;
  secretsStore: Omit<SecretsStore, 'clear'>;
}

/** Somebody sits there and waits. */
const testPatienceMs = { atHome: 60_000, elsewhere: 20_000 };

export function createProviders({ log, userDataPath, secretsStore }: ProvidersDeps): Providers {
  const settings = createProviderSettings({ path: join(userDataPath, pluginPlatformFileName), log });
  const credentials = createProviderCredentials(secretsStore);
  const { on, emit } = createEmitter<{ recovery: [] }>((what, error) => log.error('provider', what, error));
  const recovered = () => emit('recovery');
  const profiles = createProviderProfiles({ settings, credentials, modelsChanged: recovered });
  // Whoever talks to their pet waits for it. Plugins also think while nobody is there, but never listen then.
  const inBackground = createProviderOperations({ log, settings, credentials, answered: recovered });
  const askingCredentials = createProviderCredentials(secretsStore, secretsStore.unlock);
  const forPeople = { log, settings, credentials: askingCredentials, answered: recovered };
  const operations = createProviderOperations(forPeople);
  const forTests = createProviderOperations({ ...forPeople, patienceMs: testPatienceMs });
  return {
    initialize: settings.initialize,
    settings,
    profiles,
    tests: createConfigurationTests({ ...forPeople, profiles, operations: forTests }),
    operations,
    ai: createPluginAiGateway({
      ...operations,
      snapshot: role => (role === 'stt' ? operations : inBackground).snapshot(role),
    }),
    onRecovery: listener => on('recovery', listener),
  };
}
