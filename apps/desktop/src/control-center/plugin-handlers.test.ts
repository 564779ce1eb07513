/*
 * Checks which requests reach the plugin service and with what arguments, by giving the handlers a
 * service that just notes what is called on it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createTestLog } from '../log/testing';
import type { PluginService } from '../plugins';
import { createPluginHandlers } from './plugin-handlers';

const heard: unknown[][] = [];
/**
 * Reading a property gives a function that notes its own name and its arguments, so methods which
 * the handlers take over at creation are noted, too.
 */
const plugins = new Proxy({} as PluginService, {
  get:
    (_, name) =>
    (...params: unknown[]) =>
      void heard.push([name, ...params]),
});
const handlers = createPluginHandlers({ log: createTestLog().log, plugins });

test('what people tell a plugin beside its name arrives whole, or not at all', () => {
  // Others may have changed the rest of its settings meanwhile.
  handlers.savePluginConfig('drink.water', { line: 'Sip', every: 5 }, ['line']);
  handlers.executePluginCommand('drink.water', 'sip', { cups: 2 });
  handlers.getPluginCatalogSnapshot(true);
  // The text 'true' isn't the boolean, so it asks for no refresh.
  handlers.getPluginCatalogSnapshot('true');
  // Taking the notes out with `splice` leaves an empty list, so the last check sees just the two
  // refused calls.
  assert.deepEqual(heard.splice(0), [
    ['saveConfig', 'drink.water', { line: 'Sip', every: 5 }, ['line']],
    ['executeCommand', 'drink.water', 'sip', { cups: 2 }],
    ['getCatalogSnapshot', true],
    ['getCatalogSnapshot', false],
  ]);
  handlers.savePluginConfig('drink.water', 'Sip', []);
  handlers.executePluginCommand('drink.water', 'sip', 'two');
  assert.deepEqual(heard, []);
});
