/*
 * Plays both sides of a practice, the plugin that steers it and the host that shows it. A helper
 * starts a test plugin whose host writes the commands it gets into one list and keeps the options
 * it was handed. The tests then send calls one way, fire the host's callbacks the other way, and
 * compare what arrived. The lists are made anew for each opened session, so no test sees another's
 * records.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginSessionEvent } from '@burrowly/plugin-sdk';
import { internet } from '../../../network';
import type { PluginSessionOverlayHandle, PluginSessionOverlayOptions } from '../../../practice';
import { startTestPlugin } from '../testing';
import { createSessionCalls } from './sessions';

const pattern = (id: string) => ({ id, name: id, phases: [{ kind: 'in', seconds: 4 }] });
const breathing = { kind: 'breathing', title: 'Breathe', patterns: [pattern('even'), pattern('long')] };

/** A plugin whose practices open in the test's hands. */
async function openSession(spec: object, failure?: Error) {
  const told: unknown[] = [];
  // Filled in by the fake host once the session opens, which is why the tests can call onEvent,
  // onClosed and download themselves.
  let options = {} as PluginSessionOverlayOptions;
  const note = (what: string) => () => void told.push(what);
  const handle: PluginSessionOverlayHandle = {
    update: async patch => void told.push(patch),
    pause: note('pause'),
    resume: note('resume'),
    stop: note('stop'),
    close: note('close'),
  };
  const heard: PluginSessionEvent[] = [];
  const { context } = startTestPlugin({
    permissions: ['ui:session', 'network'],
    networkHosts: ['sounds.example'],
    functions: { 'cb-1': (event: PluginSessionEvent) => heard.push(event) },
    host: {
      session: {
        async open(_, given) {
          options = given;
          // Thrown inside an async function, so the caller meets it as a rejected promise.
          if (failure) throw failure;
          return handle;
        },
      },
    },
  });
  // Each host name resolves to the machine itself, so a download gets past the host list and then
  // fails on its address.
  const calls = createSessionCalls(context, { ...internet, resolve: async () => ['127.0.0.1'] });
  const { sessionId } = (await calls['ui.session'](spec)) as { sessionId: string };
  return { calls, sessionId, told, heard, options };
}

test('a practice does what its plugin asks, until it is closed', async () => {
  const { calls, sessionId, told, options } = await openSession(breathing);
  await calls['ui.sessionUpdate'](sessionId, { patternId: 'long' });
  for (const route of ['Pause', 'Resume', 'Stop', 'Close'] as const) calls[`ui.session${route}`](sessionId);
  assert.deepEqual(told, [{ patternId: 'long' }, 'pause', 'resume', 'stop', 'close']);
  // From here the session's id is unknown. Pausing throws, but closing again does nothing, so the
  // list stays at five entries: one patch and four commands.
  options.onClosed();
  assert.throws(() => calls['ui.sessionPause'](sessionId), {
    message: 'Plugin session overlay is no longer open.',
  });
  calls['ui.sessionClose'](sessionId);
  assert.equal(told.length, 5);
});

test('a plugin hears of its practice also what came before it listened', async () => {
  const { calls, sessionId, heard, options } = await openSession(breathing);
  const events: PluginSessionEvent[] = [
    { type: 'started', patternId: 'even' },
    { type: 'completed', patternId: 'even', cycles: 3 },
  ];
  // Nobody listens yet, so this event is kept and handed over on subscribing. The next one goes to
  // the listener directly.
  options.onEvent(events[0] as PluginSessionEvent);
  assert.deepEqual(calls['ui.sessionSubscribe'](sessionId, 'cb-1'), { ok: true });
  options.onEvent(events[1] as PluginSessionEvent);
  // Lets pending callbacks run before their results are compared.
  await new Promise(setImmediate);
  assert.deepEqual(heard, events);
  assert.deepEqual(calls['ui.sessionSubscribe']('another', 'cb-1'), { ok: false });
});

test('a practice that can’t open is a failure', () =>
  assert.rejects(openSession(breathing, new Error('The pet is busy.')), /The pet is busy/));

test('the sounds of a practice come only from the internet', async () => {
  const url = 'https://sounds.example/rain.ogg';
  const layers = [{ files: [url], volume: 1, loop: true }];
  // The plugin has the network permission and this host on its list; without either, opening would
  // already fail.
  const { options } = await openSession({
    kind: 'soundscape',
    title: 'Rain',
    scenes: [{ id: 'rain', title: 'Rain', layers }],
  });
  assert.deepEqual([...(options.sounds?.urls ?? [])], [url]);
  await assert.rejects(options.sounds?.download(url, 1000) as Promise<unknown>, /restricted address/);
});
