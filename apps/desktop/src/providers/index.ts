/** Models that the user has set up: which there are, what each is for, and how they are spoken to. */
import { join } from 'node:path';
import type { Log } from '../log';
import type { SecretsStore } from '../secrets';
import { createPluginAiGateway, type PluginAiGateway } from './ai-gateway';
import { type ConfigurationTests, createConfigurationTests } from './configuration-test';
import { createProviderCredentials } from './credentials';
import { createProviderProfiles, type ProviderProfiles } from './profiles';
import { createProviderOperations, type ProviderOperations } from './service';
import { createProviderSettings, type ProviderSettings, pluginPlatformFileName } from './settings';

export { adviceOn } from './advice';
export type { PluginAiCompletion, PluginAiGateway, PluginAiRequest } from './ai-gateway';
export type { StartTranscriptionTest, TranscriptionTest } from './configuration-test';
export { isProviderRole } from './profile';
export { assertCredential, type ProviderProfiles, validateProviderConfigurationSaveInput } from './profiles';
export type { ProviderOperationSnapshot, ProviderOperations, SpeechOptions } from './service';
export * from './text-model';
export { providerCodeOf } from './transport';

export interface Providers {
  /** Once, before anybody asks for them. */
  initialize(): void;
  /** What plugins may do in the user's name, and when. */
  settings: Pick<ProviderSettings, 'current' | 'isInQuietHours'>;
  profiles: ProviderProfiles;
  tests: ConfigurationTests;
  operations: ProviderOperations;
  ai: PluginAiGateway;
}

export interface ProvidersDeps {
  log: Log;
  userDataPath: string;
  secretsStore: Omit<SecretsStore, 'clear'>;
}

const testTimeoutMs = 20_000;

export function createProviders({ log, userDataPath, secretsStore }: ProvidersDeps): Providers {
  const settings = createProviderSettings({ path: join(userDataPath, pluginPlatformFileName), log });
  const credentials = createProviderCredentials(secretsStore);
  const profiles = createProviderProfiles({ settings, credentials });
  const operations = createProviderOperations({ log, settings, credentials });
  const forTests = createProviderOperations({ log, settings, credentials, timeoutMs: testTimeoutMs });
  return {
    initialize: settings.initialize,
    settings,
    profiles,
    tests: createConfigurationTests({ log, profiles, credentials, operations: forTests }),
    operations,
    ai: createPluginAiGateway(operations),
  };
}
