/** What the calls of all namespaces share: one start of a plugin, what it may do, and how its functions are run. */
import type { PluginSdkCallbackId } from '../../../protocol/plugin-sdk';
import type { PluginPermission } from '../../../protocol/plugins';
import { messageOf } from '../../log';
import type { PluginHostCapabilities } from '../capabilities';
import type { JavascriptPluginManifest } from '../package';
import type { Activation } from '../runtime/activation';
import type { RunPluginCallback } from './api';
import { createRateWindows, type PluginSdkRate, type RateWindows } from './quotas';
import { createPluginSdkState, type PluginSdkState } from './state';

/** What the runtime hands over when it starts a plugin. */
export interface PluginSdkStart extends Activation {
  manifest: JavascriptPluginManifest;
  runCallback: RunPluginCallback;
  /** The plugin's code has failed where nobody waits for it. */
  broke(reason: string): void;
}

/** All that a call begins ends with `signal`, so nothing of it outlives its plugin. */
export interface PluginSdkContext extends PluginSdkStart {
  pluginId: string;
  host: PluginHostCapabilities;
  state: PluginSdkState;
  rates: Pick<RateWindows, 'counts'>;
  /** Begins a call. Fails once the plugin has ended, without the permission, or when it is made too often: in this order. */
  needs(permission?: PluginPermission, rate?: PluginSdkRate): void;
  holds(permission: PluginPermission): boolean;
  /** A function of the plugin whose outcome counts. It fails as the function does. */
  functionOf(id: unknown): PluginFunction;
  /** One that nobody waits for: when it fails, the plugin is broken. Settles once it has run, and never rejects. */
  listenerOf(id: unknown): (...args: unknown[]) => Promise<void>;
  /** For a failure that concerns nobody but the plugin. After the plugin's end it concerns nobody. */
  report(error: unknown): void;
}

export type PluginFunction = (...args: unknown[]) => Promise<unknown>;

export const pluginHasEnded = 'Plugin is no longer active.';

export function createPluginSdkContext(
  start: PluginSdkStart,
  host: PluginHostCapabilities,
): PluginSdkContext {
  const { record, manifest, signal } = start;
  const rates = createRateWindows();

  function needs(permission?: PluginPermission, rate?: PluginSdkRate): void {
    if (signal.aborted) throw new Error(pluginHasEnded);
    if (permission && !holds(permission)) throw new Error(`Plugin permission is not approved: ${permission}`);
    if (rate) rates.tick(rate);
  }

  const holds = (permission: PluginPermission) =>
    record.approvedPermissions.includes(permission) && manifest.permissions.includes(permission);

  function report(error: unknown): void {
    if (!signal.aborted)
      start.broke(messageOf(error).trim() ? messageOf(error) : 'Plugin SDK callback failed.');
  }

  /** Whoever gives no function gets one that does nothing. */
  const functionOf =
    (id: unknown): PluginFunction =>
    async (...args) => {
      needs();
      return typeof id === 'string' ? start.runCallback(id as PluginSdkCallbackId, args) : undefined;
    };

  return {
    ...start,
    pluginId: record.id,
    host,
    state: createPluginSdkState(),
    rates,
    needs,
    holds,
    functionOf,
    listenerOf(id) {
      const run = functionOf(id);
      return (...args) => run(...args).then(() => {}, report);
    },
    report,
  };
}
