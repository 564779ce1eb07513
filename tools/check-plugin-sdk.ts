/**
 * Whether the SDK in a plugin's page and the host's list of its calls agree: runs the built script against a host that only
 * notes what it is asked, and uses everything that a plugin can reach.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createContext, runInContext } from 'node:vm';
import {
  pluginSdkAsyncRoutes,
  pluginSdkHostOnlyRoutes,
  pluginSdkPreloadAsyncRoutes,
  pluginSdkSyncRoutes,
} from '../apps/desktop/protocol/plugin-sdk';
import { assertSetEqual, type CallRecord, cannedReply, exercisePublicSdk } from './exercise-plugin-sdk';
import { runSelfCheck } from './self-check';
import { root } from './setup.mjs';

/**
 * Takes the script as text, so a test can pass a changed one. Rejects at the first list that
 * differs.
 */
export async function checkPluginSdk(script: string): Promise<void> {
  const calls: CallRecord[] = [];
  const immediate: CallRecord[] = [];
  const page = createContext({
    addEventListener() {},
    burrowlyPluginLine: {
      async call(path: string, args: unknown[]) {
        calls.push({ path, args });
        // The call is already in the list here, so the count starts at 1 and gives each
        // subscription an id of its own.
        return cannedReply(path, calls.length);
      },
      callNow(path: string, args: unknown[]) {
        immediate.push({ path, args });
        return path === 'i18n.locale' ? 'en' : 'translated';
      },
    },
  });
  runInContext(script, page);
  // The script hands these over as globals of its context, so they exist only after it has run.
  const { __burrowlySdk: sdk, __burrowlyRunCallback: runCallback } = page;
  if (!sdk || !runCallback) throw new Error("The plugin page's script did not expose its public interfaces.");
  // Has to end before the comparisons, because it is what fills both lists.
  await exercisePublicSdk({ sdk, calls, runCallback });

  const routesOf = (records: CallRecord[]) => records.map(({ path }) => path);
  // The wider type lets `includes` below take any route.
  const sentByPage: readonly string[] = pluginSdkPreloadAsyncRoutes;
  assertSetEqual('Plugin SDK page async routes', routesOf(calls), sentByPage);
  assertSetEqual('Plugin SDK page sync routes', routesOf(immediate), pluginSdkSyncRoutes);
  // What the page doesn't send has to be exactly the host-only list: a new async route fails here
  // until it stands in one of the two.
  const others = pluginSdkAsyncRoutes.filter(route => !sentByPage.includes(route));
  assertSetEqual('Plugin SDK host-only routes', others, pluginSdkHostOnlyRoutes);
}

// Runs only when started as a program; the test imports this module without needing a built
// `dist`.
if (process.argv[1] === import.meta.filename)
  await runSelfCheck('Plugin SDK conformance validation passed.', () =>
    checkPluginSdk(readFileSync(join(root, 'apps/desktop/dist/pages/plugin.own-world.js'), 'utf8')),
  );
