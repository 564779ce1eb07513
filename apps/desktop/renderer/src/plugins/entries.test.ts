/*
 * Checks that `mergePluginEntries` joins both lists by id and sorts the result.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginCatalogListing, SafePluginRecord } from '../../../protocol/plugins';
import { mergePluginEntries } from './entries';

test('a plugin that is installed and in the catalog is one, and what people have comes first', () => {
  const installed = [
    { id: 'b', name: 'Zeta' },
    { id: 'a', name: 'alpha' },
  ] as SafePluginRecord[];
  const catalog = [
    { id: 'a', name: 'Alpha' },
    { id: 'c', name: 'Beta' },
  ] as PluginCatalogListing[];
  // Among the installed ones "alpha" goes before "Zeta", though it was given second. "Beta" comes
  // last despite its name, because it isn't installed.
  assert.deepEqual(mergePluginEntries(installed, catalog), [
    { id: 'a', installed: installed[1], catalog: catalog[0] },
    { id: 'b', installed: installed[0] },
    { id: 'c', catalog: catalog[1] },
  ]);
});
