/** Puts the calls of a plugin's start together, and clears away what the plugin leaves behind. */
import type { Log } from '../../log';
import type { PluginHostCapabilities } from '../capabilities';
import type { PluginTexts } from '../package';
import type { PluginSdkApi } from './api';
import { createLogCalls } from './calls/log';
import { createOwnCalls } from './calls/own';
import { createPetCalls } from './calls/pets';
import { createPluginSdkContext, type PluginSdkContext, type PluginSdkStart } from './context';
import { createNetCalls } from './net';
import { createScheduleCalls, type ScheduleDeps } from './schedule';
import { createStorageCalls, type PluginStorage } from './storage';

export interface PluginSdkDeps {
  log: Log;
  host: PluginHostCapabilities;
  texts: Pick<PluginTexts, 'makePluginT'>;
  storage: Pick<PluginStorage, 'open'>;
  /** The machine has slept. */
  whenAwake: ScheduleDeps['whenAwake'];
}

export interface PluginSdk {
  /** For one start of a plugin. With its signal, every call is refused. */
  createApi(start: PluginSdkStart): Partial<PluginSdkApi>;
}

export function createPluginSdk({ log, host, texts, storage, whenAwake }: PluginSdkDeps): PluginSdk {
  return {
    createApi(start) {
      const context = createPluginSdkContext(start, host);
      start.signal.addEventListener('abort', () => clearAway(context), { once: true });
      return {
        ...createPetCalls(context),
        ...createLogCalls(context, log),
        ...createOwnCalls(context, texts),
        ...createNetCalls(context),
        ...createScheduleCalls(context, { whenAwake }),
        ...createStorageCalls(context, storage),
      };
    },
  };
}

/** Nobody waits for any of it. */
function clearAway({ state, host, pluginId }: PluginSdkContext): void {
  state.subscriptions.endAll();
  host.delivery.teardown(pluginId);
  for (const pet of state.spawnedPets) host.pets.close(pluginId, pet).catch(() => {});
}
