/*
 * Bundles the page's SDK from source in memory and checks it twice: as it is, and with one route
 * renamed.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { buildSync } from 'esbuild';
import { checkPluginSdk } from './check-plugin-sdk';
import { root } from './setup.mjs';

test('a page that forgets to end a subscription is found', async () => {
  const entry = join(root, 'apps/desktop/pages/plugin/own-world.ts');
  const { outputFiles } = buildSync({ entryPoints: [entry], bundle: true, format: 'iife', write: false });
  const script = outputFiles[0]?.text ?? '';
  await checkPluginSdk(script);
  // Both ends of the subscription now send `pet.onTick`. Routes are compared as sets, so the
  // repeat isn't extra and only `pet.offTick` is missing.
  await assert.rejects(checkPluginSdk(script.replaceAll('"pet.offTick"', '"pet.onTick"')), {
    message: 'Plugin SDK page async routes drift. Missing: pet.offTick; extra: none.',
  });
});
