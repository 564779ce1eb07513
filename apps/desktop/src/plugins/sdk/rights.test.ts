/** What a plugin may do, call by call: nothing without its right, and with it just what it has asked for. */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type PluginSdkRoute, pluginSdkRoutes } from '../../../protocol/plugin-sdk';
import { type PluginPermission, pluginPermissions } from '../../../protocol/plugins';
import { internet } from '../../network';
import { createDefaultPluginHostCapabilities, type PluginHostCapabilities } from '../capabilities';
import { createAssistantCapabilities } from './assistant';
import { createEventCalls } from './calls/events';
import { createSystemCalls } from './calls/system';
import { createPluginSdk } from './sdk';
import { startTestPlugin } from './testing';

type Settings = Partial<PluginHostCapabilities['settings']>;

/** A program that notes what it is asked to do. */
function startPlugin(
  permissions: readonly PluginPermission[],
  settings: Settings = {},
  real?: PluginHostCapabilities,
) {
  const asked: unknown[][] = [];
  const note =
    (name: string) =>
    (...args: unknown[]) => {
      const said = args.filter(
        arg => !(arg instanceof AbortSignal) && !isStart(arg) && typeof arg !== 'function',
      );
      asked.push([name, ...said]);
      return name === 'files.pick' ? [{ fileId: 'picked' }] : Promise.resolve('done');
    };
  const noted = (name: string, part: object | ((...args: never[]) => unknown)): unknown =>
    typeof part === 'function'
      ? note(name)
      : Object.fromEntries(Object.entries(part).map(([key, inner]) => [key, noted(`${name}.${key}`, inner)]));
  const usual = createDefaultPluginHostCapabilities({} as never);
  const host = real ?? {
    ...(Object.fromEntries(
      Object.entries(usual).map(([name, part]) => [name, noted(name, part)]),
    ) as unknown as PluginHostCapabilities),
    settings: { ...usual.settings, listenAllowed: () => true, ...settings },
  };
  const { start, log, stop } = startTestPlugin({
    permissions: [...permissions],
    networkHosts: ['sounds.example'],
    manifest: {
      permissions: [...pluginPermissions],
      panels: { list: 'list.html' },
      assets: { sprites: { bird: { path: 'bird.webp', frameWidth: 8, frameHeight: 8 } as never } },
    },
    functions: { 'cb-1': () => {} },
  });
  const sdk = createPluginSdk({
    log,
    host,
    texts: { makePluginT: () => key => key, resolvePluginText: (_, text) => text },
    storage: {
      open: () =>
        noted('storage', { get() {}, set() {}, delete() {}, keys() {}, followOthers() {} }) as never,
    },
    assistant: createAssistantCapabilities({ getRecord: () => undefined }),
    internet: { ...internet, resolve: async () => ['127.0.0.1'] },
    pluginsChanged() {},
    whenClockMoves: () => () => {},
  });
  const api = sdk.createApi(start);
  return { asked, stop, call: async (route: PluginSdkRoute, ...args: unknown[]) => api[route](...args) };
}

const isStart = (value: unknown) => typeof value === 'object' && value !== null && 'signal' in value;

const pet = 'default';
const at = { x: 1, y: 2 };
const question = {
  messages: [{ role: 'user', content: 'Tea?' }],
  system: 'Be kind.',
  maxTokens: 9000,
  temperature: 1,
};
const [id, google] = ['test.plugin', 'https://www.googleapis.com/auth/calendar.events.readonly'];
const signIn = { provider: 'google', clientId: 'c', scopes: [google] };
const listenIn = {
  provider: 'spotify',
  clientId: 'c',
  scopes: ['user-read-playback-state', 'user-modify-playback-state', 'user-read-currently-playing'],
};
const letter = {
  key: 'a',
  courier: { kind: 'sprite', name: 'bird' },
  title: 'Hi',
  expiresAt: Date.now() + 60_000,
};
const breathing = {
  kind: 'breathing',
  title: 'Breathe',
  patterns: [{ id: 'even', name: 'Even', phases: [{ kind: 'in', seconds: 4 }] }],
};

/** Each call, the rights that it takes, what it is given, and what the program is asked for then. */
const calls: [PluginSdkRoute, PluginPermission[], unknown[], ...unknown[]][] = [
  ['pet.speak', ['pet:speak'], [pet, 'Hi'], 'bubbles.show'],
  ['pet.react', ['pet:reaction'], [pet, 'waving'], 'pets.react', pet, 'waving'],
  [
    'pet.setAnimation',
    ['pet:reaction'],
    [pet, 'waving'],
    'pets.setAnimation',
    pet,
    { kind: 'reaction', reaction: 'waving' },
  ],
  ['pet.setAnimation', ['pet:animate'], [pet, { sprite: letter.courier }], 'pets.setAnimation'],
  ['pet.setScale', ['pet:animate'], [pet, 2], 'pets.setScale', pet, 2],
  ['pet.setStatusReaction', ['pet:reaction'], [pet, 'waving'], 'pets.setStatusReaction', pet, 'waving'],
  ['pet.moveBy', ['pet:move'], [pet, at], 'pets.moveBy', pet, at],
  ['pet.wander', ['pet:move'], [pet, { distance: 9 }], 'pets.wander', pet, { distance: 9 }],
  ['pet.moveToHome', ['pet:move'], [pet], 'pets.moveToHome', pet],
  ['pet.moveTo', ['pet:move'], [pet, at], 'pets.moveTo', pet, at],
  ['pet.followCursor', ['pet:move'], [pet], 'pets.followCursor', pet, { enabled: true }],
  [
    'pet.physics',
    ['pet:move'],
    [pet, { gravity: true }],
    'pets.physics',
    pet,
    { gravity: true, climbEdges: false },
  ],
  ['pet.onTick', ['events'], [pet, 'cb-1'], 'pets.onTick', pet],
  ['pet.getState', ['pets:read'], [pet], 'pets.getState', pet],
  ['pet.show', ['pets:manage'], [pet], 'pets.show', pet],
  ['pet.hide', ['pets:manage'], [pet], 'pets.hide', pet],
  ['pets.list', ['pets:read'], [], 'pets.list'],
  [
    'pets.spawn',
    ['pets:manage'],
    [{ petId: 'fern', position: at }],
    'pets.spawn',
    { petId: 'fern', position: at },
  ],
  ['pets.onChange', ['pets:read'], ['cb-1'], 'pets.onChange'],
  ['ui.bubble', ['pet:speak'], ['Hi'], 'bubbles.show'],
  ['ui.alert', ['pet:speak'], ['Hi'], 'bubbles.show'],
  ['ui.toast', ['ui:toast'], [{ text: 'Hi', durationMs: 1 }], 'toast', { text: 'Hi', durationMs: 1000 }],
  ['ui.toast', ['ui:toast'], [{ text: 'Hi', durationMs: 1e6 }], 'toast', { text: 'Hi', durationMs: 15_000 }],
  ['ui.panel', ['ui:panel'], [{ panel: 'list' }], 'panels.open'],
  ['ui.delivery', ['ui:delivery'], [letter], 'delivery.register'],
  ['ui.remind', ['pet:speak', 'ui:delivery'], [{ key: 'a', text: 'Tea', title: 'Tea' }], 'reminders.remind'],
  ['ui.session', ['ui:session'], [breathing], 'session.open'],
  ['ui.menuSetItems', ['commands'], [[{ id: 'a', title: 'A' }]]],
  ['ui.menuOnSelect', ['commands'], ['cb-1']],
  ['audio.play', ['audio'], ['chime'], 'audio.play', { kind: 'named', name: 'chime' }, 0.6],
  [
    'audio.play',
    ['audio'],
    [{ kind: 'user-sound', id: 'x' }, { volume: 2 }],
    'audio.play',
    { kind: 'user-sound', pluginId: id, id: 'x' },
    1,
  ],
  ['audio.forgetUserSound', ['audio'], [{ kind: 'user-sound', id: 'x' }], 'audio.forgetUserSound', id],
  ['audio.stop', ['audio'], [], 'audio.stop'],
  ['events.on', ['events'], ['idle:enter', 'cb-1'], 'events.subscribe', 'idle:enter'],
  ['events.on', ['events', 'pet:drop'], ['pet:drop', 'cb-1'], 'events.subscribe', 'pet:drop'],
  ['bus.publish', ['bus'], ['tea', 1]],
  ['bus.subscribe', ['bus'], ['tea', 'cb-1']],
  ['schedule.once', ['schedule'], ['a', 1e6, 'cb-1']],
  ['schedule.every', ['schedule'], ['a', 1e6, 'cb-1']],
  ['schedule.daily', ['schedule'], ['a', '09:00', 'cb-1']],
  ['schedule.cron', ['schedule'], ['a', '0 9 * * *', 'cb-1']],
  ['schedule.at', ['schedule'], ['a', new Date(Date.now() + 1e6).toISOString(), 'cb-1']],
  ['storage.get', ['storage'], ['a'], 'storage.get', 'a'],
  ['storage.set', ['storage'], ['a', '{"b":1}'], 'storage.set', 'a', { b: 1 }],
  ['storage.delete', ['storage'], ['a'], 'storage.delete', 'a'],
  ['storage.keys', ['storage'], [], 'storage.keys'],
  ['storage.subscribe', ['storage'], ['a', 'cb-1'], 'storage.followOthers'],
  ['notify.notify', ['notify'], [{ title: 'Hi', sound: true }], 'notify', { title: 'Hi', sound: true }],
  ['ai.available', ['ai'], [], 'ai.available'],
  ['ai.complete', ['ai'], [question], 'ai.complete', { ...question, maxTokens: 8192 }],
  ['ai.stream', ['ai'], [question, 'cb-1'], 'ai.stream', { ...question, maxTokens: 8192 }],
  ['secrets.get', ['secrets'], ['a'], 'secrets.get', id, 'a'],
  ['secrets.set', ['secrets'], ['a', 'b'], 'secrets.set', id, 'a', 'b'],
  ['secrets.delete', ['secrets'], ['a'], 'secrets.delete', id, 'a'],
  ['secrets.has', ['secrets'], ['a'], 'secrets.has', id, 'a'],
  ['voice.speak', ['voice:speak'], [' Hi ', { rate: 9 }], 'voice.speak', 'Hi', { rate: 2 }],
  ['voice.listen', ['voice:listen'], [{ timeoutMs: 1e6 }], 'voice.listen', 30_000],
  ['auth.oauth', ['auth'], [signIn], 'auth.oauth', signIn],
  ['auth.oauth', ['auth'], [listenIn], 'auth.oauth', listenIn],
  ['auth.refresh', ['auth'], ['google'], 'auth.refresh', id, 'google'],
  ['auth.signOut', ['auth'], ['google'], 'auth.signOut', id, 'google'],
  ['files.pick', ['files'], [{ accept: ['txt'] }], 'files.pick', { accept: ['txt'], multiple: false }],
  [
    'files.save',
    ['files'],
    [{ suggestedName: '../a', data: 'b' }],
    'files.save',
    { suggestedName: '..a', data: 'b' },
  ],
  ['system.metrics', ['system:metrics'], [], 'system.metrics'],
  [
    'system.openExternal',
    ['system:openExternal'],
    ['https://a.example/b'],
    'system.openExternal',
    'https://a.example/b',
  ],
  ['system.writeClipboardText', ['clipboard'], ['a'], 'system.writeClipboardText', 'a'],
  ['commands.register', ['commands'], [{ id: 'a', title: 'A' }, 'cb-1']],
  ['commands.unregister', ['commands'], ['a']],
  ['status.set', ['status'], ['Hi']],
  ['status.clear', ['status'], []],
];

for (const [route, rights, args, ...wanted] of calls)
  test(`${route} takes ${rights.join(' and ')}`, async () => {
    for (const right of rights) {
      const { call, asked } = startPlugin(pluginPermissions.filter(other => other !== right));
      await assert.rejects(call(route, ...args), { message: `Plugin permission is not approved: ${right}` });
      assert.deepEqual(asked, []);
    }
    const { call, asked } = startPlugin(rights);
    await call(route, ...args);
    const [done = []] = asked;
    assert.deepEqual(done.slice(0, wanted.length), wanted);
  });

/** They end or change what a call above has begun, or are about the plugin itself. */
const free: PluginSdkRoute[] = [
  ...(['pet.offTick', 'pet.close', 'pets.offChange', 'events.off', 'bus.unsubscribe'] as const),
  ...([
    'ui.bubbleUpdate',
    'ui.bubbleDismiss',
    'ui.bubblePin',
    'ui.bubbleUnpin',
    'ui.bubbleSubscribe',
  ] as const),
  ...(['ui.panelShow', 'ui.panelHide', 'ui.panelPost', 'ui.panelClose', 'ui.panelOnMessage'] as const),
  ...(['ui.deliveryDismiss', 'ui.deliverySubscribe', 'ui.stopReminding', 'ui.menuOffSelect'] as const),
  ...(['ui.sessionUpdate', 'ui.sessionPause', 'ui.sessionResume', 'ui.sessionStop'] as const),
  ...(['ui.sessionClose', 'ui.sessionSubscribe', 'audio.importUserSound', 'files.read'] as const),
  ...(['schedule.list', 'schedule.cancel', 'schedule.cancelAll', 'storage.unsubscribe'] as const),
  ...([
    'config.get',
    'config.onChange',
    'config.offChange',
    'i18n.t',
    'i18n.locale',
    'assets.resolve',
  ] as const),
  ...(['system.info', 'system.readClipboardText', 'log.debug', 'log.info', 'log.warn', 'log.error'] as const),
  ...(['assistant.registerCapability', 'assistant.unregisterCapability'] as const),
  // They have tests of their own.
  ...(['net.fetch', 'net.stream', 'http.fetch'] as const),
];

test('no call is forgotten here', () => {
  const known = new Set([...free, ...calls.map(([route]) => route)]);
  assert.deepEqual(
    pluginSdkRoutes.filter(route => !known.has(route)),
    [],
  );
});

for (const [what, settings, route, args, refusal] of [
  ['sounds', { audioAllowed: () => false }, 'audio.play', ['chime'], /sound is disabled/],
  ['sounds at night', { inQuietHours: () => true }, 'audio.play', ['chime'], /Quiet hours/],
  ['voices', { voiceAllowed: () => false }, 'voice.speak', ['Hi'], /voice is disabled/],
  ['voices at night', { inQuietHours: () => true }, 'voice.speak', ['Hi'], /Quiet hours/],
  ['microphone', { listenAllowed: () => false }, 'voice.listen', [], /Microphone access .* is disabled/],
] as [string, Settings, PluginSdkRoute, unknown[], RegExp][])
  test(`whoever wants no ${what} of plugins hears none, whatever right they have`, async () => {
    const { call, asked } = startPlugin(pluginPermissions, settings);
    await assert.rejects(call(route, ...args), refusal);
    await call('notify.notify', { title: 'Hi', sound: true });
    assert.deepEqual(asked, [['notify', { title: 'Hi', sound: what === 'voices' || what === 'microphone' }]]);
  });

test('a plugin reads and imports only files that its user has chosen for it', async () => {
  const { call, asked } = startPlugin(pluginPermissions);
  const reads = [
    ['files.read', 'picked', 'text'],
    ['audio.importUserSound', 'picked', { name: 'Rain' }],
  ] as const;
  for (const [route, ...args] of reads) await assert.rejects(call(route, ...args), /file handle is invalid/);
  await call('files.pick');
  asked.length = 0;
  for (const [route, ...args] of reads) await call(route, ...args);
  assert.deepEqual(asked, [
    ['files.read', 'picked', 'text'],
    ['audio.importUserSound', id, 'picked', { name: 'Rain' }],
  ]);
});

test('what people drop on a pet may be read by whoever hears of it', async () => {
  let drop = (_: unknown) => {};
  const { host } = startTestPlugin();
  const { context } = startTestPlugin({
    permissions: ['events', 'pet:drop'],
    functions: { 'cb-1': () => {} },
    host: {
      events: {
        subscribe(_, heard) {
          drop = heard;
          return () => {};
        },
      },
      files: { ...host.files, read: async id => `in ${id}` },
    },
  });
  const read = async () => createSystemCalls(context)['files.read']('dropped', 'text');
  createEventCalls(context)['events.on']('pet:drop', 'cb-1');
  await assert.rejects(read(), /file handle is invalid/);
  drop({ files: [{ fileId: 'dropped' }] });
  assert.equal(await read(), 'in dropped');
});

test('a plugin ends what it has begun', async () => {
  let stopped = 0;
  const begin = () => () => void stopped++;
  const { host } = startTestPlugin();
  Object.assign(host.pets, { onTick: begin, onChange: begin });
  host.events.subscribe = begin;
  const { call } = startPlugin(pluginPermissions, {}, host);
  for (const [on, off, ...args] of [
    ['pet.onTick', 'pet.offTick', pet],
    ['pets.onChange', 'pets.offChange'],
    ['events.on', 'events.off', 'idle:enter'],
  ] as const) {
    const { subscriptionId } = (await call(on, ...args, 'cb-1')) as { subscriptionId: string };
    const before = stopped;
    await call(off, subscriptionId);
    await call(off, subscriptionId);
    assert.equal(stopped, before + 1, off);
  }
  for (const name of ['a', 'b', 'c']) await call('schedule.once', name, 1e6, 'cb-1');
  const left = async () => ((await call('schedule.list')) as { id: string }[]).map(({ id }) => id);
  await call('schedule.cancel', 'b');
  assert.deepEqual(await left(), ['a', 'c']);
  await call('schedule.cancelAll');
  assert.deepEqual(await left(), []);
});

for (const [route, right] of [
  ['pet.close', 'pets:manage'],
  ['ui.bubblePin', 'pet:pin'],
  ['files.read', 'files'],
  ['audio.importUserSound', 'audio'],
  ['system.readClipboardText', 'clipboard'],
] as const)
  test(`${route} takes ${right}, too`, () =>
    assert.rejects(startPlugin([]).call(route, 'a'), {
      message: `Plugin permission is not approved: ${right}`,
    }));

const long = 'x'.repeat(32_769);
const sounds = (host: string) => ({
  kind: 'soundscape',
  title: 'Rain',
  scenes: [{ id: 'a', title: 'A', layers: [{ files: [`https://${host}/a.ogg`], volume: 1, loop: true }] }],
});
for (const [route, args, refusal] of [
  ['auth.oauth', [{ ...signIn, tokenUrl: 'https://a.example' }], /are host-controlled/],
  ['auth.oauth', [{ ...signIn, provider: 'constructor' }], /not supported/],
  ['auth.oauth', [{ ...signIn, scopes: [`${google}x`] }], /scopes are not allowed/],
  ['auth.oauth', [{ ...signIn, scopes: [google, google] }], /scopes are not allowed/],
  ['auth.oauth', [{ ...signIn, clientId: 'a b' }], /Invalid OAuth clientId/],
  ['secrets.set', ['a', 'x'.repeat(8193)], /too large/],
  ['secrets.get', ['a b'], /Invalid plugin storage key/],
  ['ai.complete', [{ messages: [] }], /needs 1-64 messages/],
  ['ai.complete', [{ messages: [{ role: 'system', content: 'a' }] }], /Invalid AI message/],
  ['ai.complete', [{ messages: [{ role: 'user', content: long }] }], /too long/],
  ['ai.complete', [{ ...question, tools: Array(17).fill({}) }], /at most 16 tools/],
  ['ai.stream', [{ ...question, tools: [{ name: 'a b', inputSchema: {} }] }], /Invalid AI tool/],
  ['voice.speak', ['x'.repeat(501)], /Invalid voice text/],
  ['audio.play', ['drum'], /Unknown host sound/],
  ['bus.publish', ['a b'], /Invalid bus topic/],
  ['bus.publish', ['a', long], /too large/],
  ['events.on', ['toString', 'cb-1'], /Unknown plugin event/],
  ['pet.close', [pet], /only close pets they spawned/],
  ['files.save', [{ suggestedName: '/', data: 'a' }], /Invalid suggested file name/],
  ['files.save', [{ suggestedName: 'a', data: 'x'.repeat(2 ** 24 + 1) }], /too large/],
  ['system.openExternal', ['http://a.example'], /requires an HTTPS URL/],
  ['system.openExternal', ['https://me:key@a.example'], /must not carry credentials/],
  ['system.readClipboardText', [], /only allowed inside a user-invoked command/],
  ['ui.remind', [{ key: 'a b', text: 'Tea', title: 'Tea' }], /Invalid reminder key/],
  ['assets.resolve', ['panel', 'list'], /Invalid plugin asset kind/],
  ['assets.resolve', ['sprite', 'cat'], /not declared/],
  ['ui.session', [sounds('other.example')], /"other.example" is not an approved network host/],
] as [PluginSdkRoute, unknown[], RegExp][])
  test(`${route} with ${JSON.stringify(args).slice(0, 60)} never reaches the program`, async () => {
    const { call, asked } = startPlugin(pluginPermissions);
    await assert.rejects(call(route, ...args), refusal);
    assert.deepEqual(asked, []);
  });

for (const [route, most, refusal, argsOf] of [
  ['events.on', 64, /event subscription quota/, () => ['idle:enter', 'cb-1']],
  ['pet.onTick', 64, /tick subscription quota/, () => [pet, 'cb-1']],
  ['schedule.once', 64, /schedule quota/, (at: number) => [`s${at}`, 1e6, 'cb-1']],
] as const)
  test(`a plugin has room for ${most} of ${route}`, async () => {
    const { call } = startPlugin(pluginPermissions);
    for (let at = 0; at < most; at++) await call(route, ...argsOf(at));
    await assert.rejects(call(route, ...argsOf(most)), refusal);
  });

test('what just fits arrives', async () => {
  const { call } = startPlugin(pluginPermissions);
  for (const [route, ...args] of [
    ['bus.publish', 'tea', 'x'.repeat(32_000)],
    ['secrets.set', 'a', 'x'.repeat(8192)],
    ['ai.complete', { messages: [{ role: 'assistant', content: 'x'.repeat(32_768) }] }],
    ['voice.speak', 'x'.repeat(500)],
    ['files.save', { suggestedName: 'a', data: 'x'.repeat(2 ** 24) }],
  ] as const)
    await call(route, ...args);
});

for (const [route, most, ...args] of [
  ['pet.react', 60, pet, 'waving'],
  ['log.info', 200, 'Hi'],
  ['net.fetch', 30, 'https://sounds.example/'],
  ['bus.publish', 120, 'tea', 1],
  ['audio.play', 20, 'chime'],
  ['notify.notify', 10, { title: 'Hi' }],
  ['ui.toast', 20, { text: 'Hi' }],
  ['ui.delivery', 9, letter],
  ['ai.complete', 20, question],
  ['ai.stream', 20, question, 'cb-1'],
  ['voice.speak', 10, 'Hi'],
  ['voice.listen', 10],
  ['system.openExternal', 10, 'https://a.example'],
] as [PluginSdkRoute, number, ...unknown[]][])
  test(`a plugin that never stops has ${most} of ${route} in a minute`, async t => {
    t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
    const { call } = startPlugin(pluginPermissions);
    const isRefused = () =>
      call(route, ...args).then(
        () => false,
        error => /quota exceeded/.test(error.message),
      );
    // Somebody may also put the clock back.
    for (const passedMs of [0, 60_000, -3_600_000]) {
      t.mock.timers.setTime(Date.now() + passedMs);
      let granted = 0;
      while (granted <= most && !(await isRefused())) granted++;
      assert.equal(granted, most, `after ${passedMs} ms`);
    }
  });

test('with a plugin go its letters and reminders', async () => {
  const { asked, call, stop } = startPlugin(pluginPermissions);
  await call('ui.delivery', letter);
  asked.length = 0;
  stop();
  assert.deepEqual(asked, [
    ['reminders.withdraw', id],
    ['delivery.teardown', id],
  ]);
});

test('a plugin’s words come from the pet that it has chosen', async () => {
  const { call, asked } = startPlugin(['pet:speak']);
  await call('pet.speak', 'plugin-pet-1', 'Hi');
  assert.equal((asked[0]?.[1] as { petId: string } | undefined)?.petId, 'plugin-pet-1');
});

test('a plugin finds the files that it has declared', async () =>
  assert.deepEqual(await startPlugin([]).call('assets.resolve', 'sprite', 'bird'), {
    kind: 'sprite',
    name: 'bird',
  }));

test('a practice takes its sounds from hosts that its user has approved', async () => {
  const { call, asked } = startPlugin(['ui:session', 'network']);
  await call('ui.session', sounds('sounds.example'));
  assert.equal(asked[0]?.[0], 'session.open');
  await assert.rejects(
    startPlugin(['ui:session']).call('ui.session', sounds('sounds.example')),
    /: network$/,
  );
});
