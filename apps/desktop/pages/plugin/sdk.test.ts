/*
 * Drives the plugin SDK with no host behind it: `connect` gives `createPluginSdk` a line that
 * records what is asked and answers from a function of the test's own. The tests play both sides,
 * calling the SDK as a plugin would and `runCallback` as the host would. Each SDK numbers its
 * callbacks from `cb-1` in the order they are handed over, so a test can name an id outright. The
 * last test leaves the line out and checks `normalizeForIpc` alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate as settle } from 'node:timers/promises';
import { normalizeForIpc } from './normalize';
import { createPluginSdk } from './sdk';

type Call = { path: string; args: unknown[] };

/**
 * `calls` stays the same array throughout, so a test empties it by its length. What `answer`
 * throws becomes a rejection, since `call` is async.
 */
function connect(answer: (call: Call) => unknown = () => undefined) {
  const calls: Call[] = [];
  const page = createPluginSdk({
    async call(path, args) {
      calls.push({ path, args });
      return answer({ path, args });
    },
    // Refuses everything and names the route in the message, which shows what `t` and `locale`
    // have asked for.
    callNow: path => ({ __burrowlyError: { message: `no ${path}` } }),
  });
  return { ...page, calls };
}

test('a refused call rejects with the reason, and with the code that programs go by', async () => {
  const { sdk } = connect(() => ({
    __burrowlyError: { message: 'Invalid pet reaction.', code: 'invalid_params' },
  }));
  await assert.rejects(sdk.pet.react('idle'), { message: 'Invalid pet reaction.', code: 'invalid_params' });
  assert.throws(() => sdk.t('hello'), { message: 'no i18n.t' });
  assert.throws(() => sdk.locale, { message: 'no i18n.locale' });
  // Without a line the SDK is still built, and only its use fails.
  const { sdk: alone } = createPluginSdk(undefined);
  await assert.rejects(alone.pet.show(), { message: 'Burrowly plugin SDK is unavailable.' });
});

type Functions = Record<string, (...args: unknown[]) => unknown>;

test('each function of the SDK asks the host for just that', async () => {
  // One reply with the ids of all kinds, so that each sort of handle finds its own in it.
  const made = { petHandleId: 'p1', bubbleId: 'b1', panelId: 'w1', deliveryId: 'd1', sessionId: 's1' };
  const { sdk, calls } = connect(() => made);
  /** By its name, with what it is given. */
  async function asks(functions: object, prefix: string, ...first: unknown[]) {
    for (const [name, run] of Object.entries(functions as Functions)) {
      // Leaves out listeners, checked further down, and members that are no functions, such as
      // `id`.
      if (typeof run !== 'function' || /^on[A-Z]/.test(name)) continue;
      calls.length = 0;
      await run('a', 'b');
      const { path = '', args = [] } = calls[0] ?? {};
      // Lower case lets prefix and name simply be joined: `ui.bubble` and `update` must match
      // `ui.bubbleUpdate`.
      assert.deepEqual([path.toLowerCase(), args], [`${prefix}${name}`.toLowerCase(), [...first, 'a', 'b']]);
    }
  }
  const { audio, ai, secrets, voice, auth, system, status, log, net, http, notify, commands } = sdk;
  // These send a callback id as third argument, here undefined, and so wouldn't match plain `a`
  // and `b`.
  const { once, every, daily, cron, at, ...schedule } = sdk.schedule;
  const [{ stream: _, ...models }, { stream: __, ...network }] = [ai, net];
  const plain = {
    audio,
    ai: models,
    secrets,
    voice,
    auth,
    system,
    status,
    log,
    net: network,
    http,
    notify,
    schedule,
  };
  for (const [name, functions] of Object.entries(plain)) await asks(functions, `${name}.`);
  await asks({ unregister: commands.unregister }, 'commands.');

  const { speak, ...pet } = await sdk.pets.spawn({ petId: 'fern' });
  await asks(pet, 'pet.', 'p1');
  for (const bubble of [await speak('Hi'), await sdk.ui.bubble('Hi')]) {
    assert.equal(bubble.id, 'b1');
    await asks(bubble, 'ui.bubble', 'b1');
  }
  const { postMessage, ...panel } = await sdk.ui.panel({ panel: 'list' });
  // Its route is `ui.panelPost`, so it is checked under the name `post`.
  await asks({ ...panel, post: postMessage }, 'ui.panel', 'w1');
  await asks(await sdk.ui.delivery({} as never), 'ui.delivery', 'd1');
  await asks(await sdk.ui.session({} as never), 'ui.session', 's1');

  calls.length = 0;
  const heard = () => {};
  const bubble = await sdk.ui.bubble('Hi');
  for (const [listen, ...asked] of [
    [() => bubble.onAction(heard), 'ui.bubbleSubscribe', 'b1', 'action'],
    [() => bubble.onSubmit(heard), 'ui.bubbleSubscribe', 'b1', 'submit'],
    [() => bubble.onDismiss(heard), 'ui.bubbleSubscribe', 'b1', 'dismiss'],
    [() => sdk.schedule.daily('tea', '16:00', heard), 'schedule.daily', 'tea', '16:00'],
    [() => sdk.events.on('idle:enter', heard), 'events.on', 'idle:enter'],
    [() => commands.register({ id: 'a', title: 'A' }, heard), 'commands.register', { id: 'a', title: 'A' }],
    [() => ai.stream({ messages: [] }, heard), 'ai.stream', { messages: [] }],
  ] as [() => unknown, ...unknown[]][]) {
    // Some of these return nothing to wait for, but the line has recorded the call before they
    // return.
    await listen();
    const { path, args = [] } = calls.at(-1) ?? {};
    assert.deepEqual([path, ...args.slice(0, -1)], asked);
    assert.match(String(args.at(-1)), /^cb-\d+$/);
  }
});

test('who ends a subscription early is still unsubscribed, and hears no more', async () => {
  const { sdk, calls, runCallback } = connect(() => ({ subscriptionId: 's1' }));
  let heard = 0;
  const stop = sdk.bus.subscribe('topic', () => heard++);
  await runCallback('cb-1', ['payload']);
  stop();
  await runCallback('cb-1', ['payload']);
  // The unsubscribing waits for the reply to the subscription, so pending promises must run first.
  await settle();
  assert.equal(heard, 1);
  assert.deepEqual(calls, [
    { path: 'bus.subscribe', args: ['topic', 'cb-1'] },
    { path: 'bus.unsubscribe', args: ['s1'] },
  ]);
});

test('a capability is answered by the handler that the host accepted last', async () => {
  const { sdk, runCallback } = connect(({ path, args }) => {
    // Refuses the third handler. Ids are given out at once, in the order of the calls, even while
    // the requests wait for their turn.
    if (path === 'assistant.registerCapability' && args[1] === 'cb-3') throw new Error('refused');
  });
  const capability = { id: 'tea', description: 'Makes tea', inputSchema: {} };
  const registered = ['first', 'second', 'refused'].map(name =>
    sdk.assistant.registerCapability(capability, () => ({ name })),
  );
  assert.deepEqual(
    (await Promise.allSettled(registered)).map(({ status }) => status),
    ['fulfilled', 'fulfilled', 'rejected'],
  );
  // The first was forgotten when the second was accepted, and the third when it was refused.
  const answers = ['cb-1', 'cb-2', 'cb-3'].map(id => runCallback(id, []));
  assert.deepEqual(await Promise.all(answers), [undefined, { name: 'second' }, undefined]);
});

test('files that were dropped on a pet are read through the host', async () => {
  const { sdk, calls, runCallback } = connect(({ path }) => (path === 'files.read' ? 'text' : undefined));
  let text: string | undefined;
  sdk.events.on('pet:drop', async payload => {
    if (payload.kind === 'files') text = await payload.files[0]?.readText();
  });
  // The host sends plain data with a file id; `readText` is what the SDK has added.
  await runCallback('cb-1', [{ kind: 'files', files: [{ fileId: 'drop-1', name: 'a', sizeBytes: 4 }] }]);
  assert.equal(text, 'text');
  assert.deepEqual(calls.at(-1), { path: 'files.read', args: ['drop-1', 'text'] });
});

test('what is stored is never cut; elsewhere a long list is, and the log says so once', async () => {
  const stored = new Map<unknown, unknown>();
  const { sdk, calls } = connect(({ path, args: [key, value] }) =>
    path === 'storage.set' ? void stored.set(key, value) : stored.get(key),
  );
  const long = Array.from({ length: 300_000 }, (_, at) => at);
  // 30 levels, more than the 20 that `normalizeForIpc` lets through.
  const deep = Array.from({ length: 30 }).reduce<unknown>(inner => ({ inner }), long);
  await sdk.storage.set('deep', deep);
  assert.deepEqual(await sdk.storage.get('deep'), deep);
  assert.equal(await sdk.storage.get('nothing'), undefined);
  // One `set` and two `get`: no warning was logged for the long list.
  assert.equal(calls.length, 3);

  for (let time = 0; time < 3; time++) await sdk.bus.publish('topic', long);
  const told = calls.filter(({ path }) => path === 'log.warn');
  assert.deepEqual(told, [
    { path: 'log.warn', args: ['bus.publish got only the first 100 entries of a longer list or record.'] },
  ]);
  assert.deepEqual(calls.at(-1)?.args, ['topic', long.slice(0, 100)]);
});

test('arguments become plain data of a bounded size', () => {
  const bytes = new Uint8Array([1]);
  const given = {
    big: 2n ** 60n,
    small: 7n,
    // Left out as a member, while a function in a list leaves undefined, so that the entries after
    // it keep their places.
    gone: () => {},
    list: [() => {}, 1],
    date: new Date(0),
    error: new TypeError('no'),
    bytes,
    ['__proto__']: 1,
  };
  assert.deepEqual(normalizeForIpc(given), {
    big: String(2n ** 60n),
    small: 7,
    list: [undefined, 1],
    date: {},
    error: { name: 'TypeError', message: 'no' },
    bytes,
  });

  const endless: Record<string, unknown> = {};
  endless.self = endless;
  // Depths 0 to 20 are copied, which makes 21 records, and the value at depth 21 is null.
  assert.match(JSON.stringify(normalizeForIpc(endless)), /^(\{"self":){21}null\}{21}$/);
  endless.again = endless;
  // Two members double the copies at each level, to 2^20 records at depth 20 alone, so the count
  // of values runs out.
  assert.throws(() => normalizeForIpc(endless), { message: 'Plugin SDK call is too large.' });
});
