/** Where a plugin's page and the host's side of its SDK meet. */
import type { PluginSdkCallbackId, PluginSdkRoute } from '../../../protocol/plugin-sdk';

/**
 * One function for each route, made for one start of a plugin. It gets the arguments as the plugin gave them, with ids in the
 * place of functions, so each call checks its own.
 */
export type PluginSdkApi = Record<PluginSdkRoute, (...args: unknown[]) => unknown>;

/** Runs a function of the plugin in its page, and answers what it returned. Rejects when it fails, or the page is gone. */
export type RunPluginCallback = (id: PluginSdkCallbackId, args: unknown[]) => Promise<unknown>;

/** The part of it that belongs to some namespaces. */
export type PluginSdkCalls<Namespace extends string> = {
  [Route in PluginSdkRoute as Route extends `${Namespace}.${string}` ? Route : never]: PluginSdkApi[Route];
};
