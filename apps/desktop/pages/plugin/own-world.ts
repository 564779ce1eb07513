/** Runs in the page's own world, before the plugin's code: has its SDK ready, and starts the plugin when the host says so. */
import type { Plugin, PluginSdk } from '@burrowly/plugin-sdk';
import { longestPluginResult } from '../../protocol/plugin-sdk';
import { createPluginSdk, type PluginLine } from './sdk';

declare global {
  /** By the page's bridge script. It may come later than this one. */
  var burrowlyPluginLine: PluginLine;
  var __burrowlySdk: PluginSdk;
  /** Runs a function that the plugin has handed over, and answers what it returned. */
  var __burrowlyRunCallback: (id: string, args: unknown) => Promise<unknown>;
  var __burrowlyStartPlugin: (moduleUrl: string) => Promise<void>;
  var __burrowlyRegisteredPlugin: Plugin | undefined;
}

const { sdk, runCallback } = createPluginSdk({
  call: (route, args) => burrowlyPluginLine.call(route, args),
  callNow: (route, args) => burrowlyPluginLine.callNow(route, args),
});

globalThis.__burrowlySdk = sdk;
globalThis.__burrowlyRunCallback = async (id, args) => {
  const result = await runCallback(id, args);
  // Most plugins return something that nobody has asked for, such as all that they have just fetched.
  return (JSON.stringify(result) ?? '').length > longestPluginResult ? undefined : result;
};

globalThis.__burrowlyStartPlugin = async moduleUrl => {
  let started: Promise<void> | undefined;
  const host = Object.freeze({
    /** Only the first one counts. */
    register(plugin: unknown) {
      started ??= start(plugin);
    },
  });
  Object.defineProperty(globalThis, 'BurrowlyPlugin', { value: host });

  const loading = import(moduleUrl) as Promise<Record<string, unknown>>;
  refuseMoreModules();
  const module = await loading;
  const register = [module.register, module.default].find(exported => typeof exported === 'function');
  if (register) host.register(await register(host));
  // Some register a moment after their module has run.
  else await new Promise(done => setTimeout(done));
  if (!started) throw new Error('JavaScript plugin did not register.');
  await started;
};

async function start(plugin: unknown): Promise<void> {
  globalThis.__burrowlyRegisteredPlugin = plugin as Plugin | undefined;
  if (typeof (plugin as Plugin | undefined)?.start === 'function') await (plugin as Plugin).start?.(sdk);
}

/** The page's policy opens `data:` addresses for the plugin's own module, and would open them for any other. */
function refuseMoreModules(): void {
  const policy = document.createElement('meta');
  policy.httpEquiv = 'Content-Security-Policy';
  policy.content = "script-src 'none'";
  document.head.append(policy);
}
