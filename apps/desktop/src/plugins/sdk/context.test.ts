/*
 * Pins down the rules that a plugin's calls and callbacks pass through: the order in which a call
 * is checked, which permissions count, and where a failing function is reported. A stopped plugin
 * is used to show what changes after its end.
 */
import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { startTestPlugin } from './testing';

test('a call needs a running plugin first, then its permission, then room in its minute', () => {
  // Puts the clock in the test's hands, so a minute can pass at once.
  mock.timers.enable({ apis: ['Date'] });
  const { context, stop } = startTestPlugin({ permissions: ['pet:speak'], manifest: {} });
  const speak = () => context.needs('pet:speak', 'petActions');
  for (let count = 0; count < 60; count++) speak();
  for (const _ of [61, 62]) assert.throws(speak, /^Error: Plugin pet action quota exceeded\.$/);
  assert.throws(
    () => context.needs('pet:move', 'petActions'),
    /^Error: Plugin permission is not approved: pet:move$/,
  );
  // The two calls over the limit were counted as well, but the one without permission was not: it
  // failed before the quota was reached.
  assert.equal(context.rates.counts().petActions, 62);
  mock.timers.tick(60_000);
  speak();
  assert.equal(context.rates.counts().petActions, 1);
  stop();
  // The plugin never had this permission, yet the error speaks of its end, so that is checked
  // first.
  assert.throws(() => context.needs('pet:move'), /^Error: Plugin is no longer active\.$/);
  mock.timers.reset();
});

test('an approval counts only for what the manifest still asks for', () => {
  const { context } = startTestPlugin({ permissions: ['pet:speak'], manifest: { permissions: [] } });
  assert.equal(context.holds('pet:speak'), false);
});

test('a function that fails while nobody waits breaks its plugin, unless that has ended', async () => {
  const fail = () => {
    throw new Error('Oh');
  };
  const { context, broken, stop } = startTestPlugin({ functions: { 'cb-1': fail } });
  await context.listenerOf('cb-1')();
  // Taking the entries out leaves the list empty, so the last check sees only what came later.
  assert.deepEqual(broken.splice(0), ['Oh']);
  // Here the caller gets the failure, and the plugin isn't reported as broken.
  await assert.rejects(context.functionOf('cb-1')(), /^Error: Oh$/);
  await context.listenerOf(undefined)();
  stop();
  await context.listenerOf('cb-1')();
  assert.deepEqual(broken, []);
});
