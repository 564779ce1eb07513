/*
 * Tests the SDK as a whole: what plugins call, what the user does with them, and what remains
 * after their end. Each test builds a program and starts plugins in it, then uses `call` for the
 * plugin's side and `sdk` for the user's. A function that a plugin passes is named by a text,
 * `cb-1`, which stands for an entry of that plugin's own `functions`. Where waiting matters,
 * setTimeout is mocked before anything starts, so that ticks decide when a time is over.
 */
import assert from 'node:assert/strict';
import { afterEach, mock, test } from 'node:test';
import type { PluginSdkRoute } from '../../../protocol/plugin-sdk';
import { internet } from '../../network';
import { createAssistantCapabilities } from './assistant';
import { createPluginSdk } from './sdk';
import { startTestPlugin, type TestPluginOptions } from './testing';

// These mocked timers belong to the whole process, so if left on they would reach into the next
// test.
afterEach(() => mock.timers.reset());

/** Plugins of one program, each started once. */
function createProgram() {
  // Started for its log and host alone, which go to the SDK. It is given no API of its own.
  const { log, lines, host } = startTestPlugin();
  const texts = {
    makePluginT: () => (key: string) => key,
    resolvePluginText: <T>(_: string, text: T) => text,
  };
  const storage = { open: () => ({}) as never };
  const assistant = createAssistantCapabilities({ getRecord: () => undefined });
  const pluginsChanged = mock.fn();
  const whenClockMoves = () => () => {};
  const sdk = createPluginSdk({
    log,
    host,
    texts,
    storage,
    assistant,
    internet,
    pluginsChanged,
    whenClockMoves,
  });
  return {
    sdk,
    host,
    lines,
    pluginsChanged,
    start(options: TestPluginOptions) {
      const plugin = startTestPlugin(options);
      const api = sdk.createApi(plugin.start);
      // Being async turns a throw into a rejection, so tests can treat refused calls alike.
      const call = async (route: PluginSdkRoute, ...args: unknown[]) => api[route](...args);
      return { ...plugin, call };
    },
  };
}
const id = 'test.plugin';

test('whoever shows plugins hears once of all that one of them changes at a time', async () => {
  mock.timers.enable({ apis: ['setTimeout'] });
  const { start, pluginsChanged } = createProgram();
  const { call } = start({ permissions: ['status', 'commands'] });
  await call('status.set', 'Signed in');
  await call('commands.register', { id: 'wave', title: 'Wave' });
  // Both changes fall into the 300 ms that begin with the first, so one telling covers them.
  mock.timers.tick(1_000);
  assert.equal(pluginsChanged.mock.callCount(), 1);
  for (const [route, ...args] of [['commands.unregister', 'wave'], ['status.clear']] as const) {
    const before = pluginsChanged.mock.callCount();
    await call(route, ...args);
    mock.timers.tick(1_000);
    assert.equal(pluginsChanged.mock.callCount(), before + 1, route);
  }
});

test('what a plugin logs stands in the program’s log', async () => {
  const { start, lines } = createProgram();
  await start({}).call('log.warn', 'No tea left');
  assert.deepEqual(lines.at(-1)?.fields?.args, ['No tea left']);
});

test('a command that its user runs gets the answers of its form, and may then read the clipboard', async () => {
  mock.timers.enable({ apis: ['setTimeout'] });
  const { sdk, start } = createProgram();
  const answers: unknown[] = [];
  const { call, broken, stop } = start({
    permissions: ['commands', 'clipboard'],
    functions: { 'cb-1': (values: unknown) => answers.push(values) },
  });
  const fields = [{ id: 'minutes', type: 'number', label: 'Minutes', min: 5 }];
  await call('commands.register', { id: 'focus', title: 'Focus', form: { fields } }, 'cb-1');
  await call('commands.register', { id: 'stop', title: 'Stop' }, 'cb-1');
  assert.deepEqual(
    sdk.getPublicState(id).commands.map(({ title }) => title),
    ['Focus', 'Stop'],
  );

  const readClipboard = () => call('system.readClipboardText');
  const notNow = /^Error: Clipboard reads are only allowed inside a user-invoked command\.$/;
  await assert.rejects(readClipboard, notNow);
  // 3 is below the minimum of 5 and never gets to the function, while the text '25' arrives there
  // as a number. `stop` has no form, so its function gets undefined although something is passed.
  await assert.rejects(sdk.executeCommand(id, 'focus', { minutes: 3 }), /^Error: Minutes is too small\.$/);
  await sdk.executeCommand(id, 'focus', { minutes: '25' });
  await sdk.executeCommand(id, 'stop', { minutes: 1 });
  assert.deepEqual(answers, [{ minutes: 25 }, undefined]);
  // Reading stays open for 2000 ms, and no time has passed since the last command, as the timers
  // stand still. After 1999 ms the call fails for another reason, and one millisecond later
  // because the time is over.
  mock.timers.tick(1999);
  await assert.rejects(readClipboard, /unavailable: system\.readClipboardText$/);
  mock.timers.tick(1);
  await assert.rejects(readClipboard, notNow);

  await assert.rejects(sdk.executeCommand(id, 'go'), {
    message: `Plugin command "go" is not registered for plugin "${id}". Registered command IDs: focus, stop.`,
  });
  stop();
  // After its end the SDK knows no commands of the plugin, so the message comes without a list.
  await assert.rejects(sdk.executeCommand(id, 'stop'), {
    message: `Plugin command "stop" is not registered for plugin "${id}".`,
  });
  assert.deepEqual([sdk.getPublicState(id).commands, broken], [[], []]);
});

test('a command that never ends keeps nobody waiting', async () => {
  mock.timers.enable({ apis: ['setTimeout'] });
  const { sdk, start } = createProgram();
  const { call } = start({
    permissions: ['commands'],
    functions: { 'cb-1': () => new Promise(() => {}) },
  });
  await call('commands.register', { id: 'wait', title: 'Wait' }, 'cb-1');
  const running = sdk.executeCommand(id, 'wait');
  // Lets the command get as far as its own timer. A tick before that would pass without ending
  // anything.
  await new Promise(setImmediate);
  mock.timers.tick(5000);
  await assert.rejects(running, /^Error: Plugin command timed out\.$/);
});

test('what a plugin has in the menu tells it of its choice', async () => {
  const { sdk, start } = createProgram();
  const chosen: unknown[] = [];
  const { call } = start({
    permissions: ['commands'],
    functions: { 'cb-1': (item: unknown) => chosen.push(item) },
  });
  // 'no' isn't a boolean, so the item is kept without its `enabled`.
  await call('ui.menuSetItems', [{ id: 'loud', title: 'Loud', checked: true, enabled: 'no' }]);
  assert.deepEqual(sdk.getPublicState(id).menuItems, [{ id: 'loud', title: 'Loud', checked: true }]);
  const { subscriptionId } = (await call('ui.menuOnSelect', 'cb-1')) as { subscriptionId: string };
  await sdk.executeMenuSelect(id, 'loud');
  await call('events.off', subscriptionId);
  // With no listener left, the choice succeeds and tells nobody, while an unknown item is refused.
  await sdk.executeMenuSelect(id, 'loud');
  await assert.rejects(sdk.executeMenuSelect(id, 'soft'), /^Error: Plugin menu item is not registered\.$/);
  assert.deepEqual(chosen, ['loud']);
});

test('what a plugin tells the others doesn’t come back to it', async () => {
  const { start } = createProgram();
  const heard: unknown[] = [];
  const listener = (name: string) => (payload: unknown) => heard.push([name, payload]);
  const [one, other] = ['one', 'other'].map(name =>
    start({ id: name, permissions: ['bus'], functions: { 'cb-1': listener(name) } }),
  );
  for (const plugin of [one, other]) await plugin?.call('bus.subscribe', 'tea/time', 'cb-1');
  // Of three messages only the second is heard: the first has a topic that nobody subscribed to,
  // and by the third the other subscriber has ended. The sender is subscribed to `tea/time` as
  // well, yet hears nothing of its own.
  await one?.call('bus.publish', 'coffee/time', { cups: 1 });
  await one?.call('bus.publish', 'tea/time', { cups: 2 });
  other?.stop();
  await one?.call('bus.publish', 'tea/time', { cups: 3 });
  assert.deepEqual(heard, [['other', { cups: 2 }]]);
});

test('after its end, a plugin’s old calls do nothing, also while it runs anew', async () => {
  const { sdk, start, host } = createProgram();
  const dismiss = mock.fn();
  mock.method(host.bubbles, 'show', () => ({ dismiss }));
  const permissions = ['pet:speak', 'status'] as const;
  const before = start({ permissions: [...permissions] });
  await before.call('status.set', 'Old');
  await before.call('pet.speak', 'default', 'Hi');
  before.stop();
  assert.equal(dismiss.mock.callCount(), 1);
  // The same id again, but with a state of its own: calls of the old start can't change it, and
  // the old bubble isn't counted.
  const after = start({ permissions: [...permissions] });
  await after.call('status.set', { text: 'New', tone: 'success' });
  await assert.rejects(before.call('status.set', 'Old'), /^Error: Plugin is no longer active\.$/);
  const { status, activeBubbles } = sdk.getInspectorState(id);
  assert.deepEqual([status, activeBubbles], [{ text: 'New', tone: 'success' }, 0]);
});
