/*
 * Runs the plugin host's capabilities on a test platform and checks what reaches the screen, the
 * pet's page and the keyring. Every test builds its own host through setUp, calls it as a plugin
 * would, and then looks at the windows, notices, messages or refusals that came of it. Hiding the
 * pet and pausing it are separate steps: both together hold things back, while hiding alone
 * changes what a notice tells at first.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { playAudio } from '../../../protocol/pet-page';
import type { ToastContent } from '../../../protocol/toast';
import { createDefaultPet } from '../../default-pet';
import { internet } from '../../network';
import { createTestPetWindows } from '../../pet-window/testing';
import type { Platform } from '../../platform';
import { createInfoWindow } from '../../practice';
import { createProviders } from '../../providers';
import { createSecretsInMemory } from '../../providers/testing';
import { createVoice } from '../../voice';
import {
  createDefaultPluginHostCapabilities,
  createPluginFiles,
  createPluginOauthBroker,
} from '../capabilities';
import { createToasts } from '../desktop/toasts';
import { createUserSounds } from '../package';
import { createPluginPetApi } from '../runtime';
import { createPluginHostCapabilities } from './host';

async function setUp(t: TestContext) {
  const pets = createTestPetWindows(t);
  const shell = { refreshTrayMenu() {}, async openExternalUrl() {} };
  const defaultPet = createDefaultPet({ ...pets, ...shell });
  t.after(defaultPet.close);
  defaultPet.showDefaultPet();
  const window = defaultPet.getDefaultPetWindow();
  assert.ok(window);
  // The sound test looks at what was sent to this page, so nothing starts before it has loaded.
  await new Promise<void>(resolve => window.page.on('loaded', resolve));
  const secretsStore = createSecretsInMemory();
  const petApi = createPluginPetApi({ ...pets, defaultPet });
  const providers = createProviders({ ...pets, secretsStore });
  const host = createPluginHostCapabilities({
    ...pets,
    ...shell,
    defaultPet,
    secretsStore,
    ...createDefaultPluginHostCapabilities(petApi),
    petApi,
    files: createPluginFiles({ log: pets.log, dialogs: pets.platform.dialogs }),
    oauth: createPluginOauthBroker({ ...pets, ...shell, secretsStore, internet }),
    sounds: createUserSounds(join(pets.userDataPath, 'sounds')),
    media: { resolveSessionMedia: async url => url },
    info: createInfoWindow({ ...pets, ...shell }),
    nameOf: pluginId => `The ${pluginId}`,
    // Only the plugin called stranger has a signature; the test of names rests on that difference.
    signatureOf: pluginId => (pluginId === 'stranger' ? 'The stranger' : undefined),
    mostUninvitedPanels: () => 2,
    showToast: createToasts(pets.platform, pets.petWindows, defaultPet),
    providers,
    voice: createVoice({ ...pets, defaultPet, gateway: providers.ai }),
  });
  return { ...pets, host, providers, defaultPet, secretsStore, page: window.page };
}

test('a plugin’s sound reaches the pet’s page whole, or not at all', async t => {
  const { host, desktop, page, userDataPath } = await setUp(t);
  const folder = join(userDataPath, 'plugin');
  mkdirSync(folder);
  // Fills the file with the letter a. Three of them are YWFh in base64, which is what the played
  // sound must carry.
  const write = (name: string, size: number) => {
    writeFileSync(join(folder, name), Buffer.alloc(size, 'a'));
    return { kind: 'file', path: join(folder, name) } as const;
  };
  await host.audio.play({ kind: 'named', name: 'chime' }, 0.5);
  // The extension in capitals must still be taken as audio/wav.
  await host.audio.play(write('bell.WAV', 3), 1);
  assert.deepEqual(desktop.sentTo(page, playAudio), [
    [{ kind: 'named', name: 'chime', volume: 0.5 }],
    [{ kind: 'data', dataUrl: 'data:audio/wav;base64,YWFh', volume: 1 }],
  ]);
  // One byte over 1 MiB, 1048577 in all, is refused rather than cut.
  const tooLarge = write('long.ogg', 1024 * 1024 + 1);
  await assert.rejects(host.audio.play(tooLarge, 1), /^Error: Plugin sound file is missing or too large\.$/);
  await assert.rejects(host.audio.play(write('a.txt', 1), 1), /format is not supported\.$/);
});

const plugin = { pluginId: 'clock', signal: new AbortController().signal };

test('each switch forbids plugins what it says, and nothing else', async t => {
  const { host, providers } = await setUp(t);
  const switches = {
    allowPluginAudio: 'audioAllowed',
    allowDynamicSpeech: 'dynamicSpeechAllowed',
    allowPluginVoice: 'voiceAllowed',
    allowMicrophone: 'listenAllowed',
  } as const;
  const allOn = Object.fromEntries(Object.keys(switches).map(name => [name, true]));
  for (const [name, asked] of Object.entries(switches)) {
    // All four are written in each round, so the switch that was off in the round before is on
    // again.
    await providers.profiles.updateGates({ ...allOn, [name]: false });
    // Collects the questions answered with no. Exactly one may be among them, so a switch that
    // forbids too much fails as well.
    const forbidden = Object.values(switches).filter(question => !host.settings[question]());
    assert.deepEqual(forbidden, [asked]);
  }
});

test('on a clean screen plugins are neither seen nor heard, and the latest word of each comes afterwards', async t => {
  const { host, defaultPet, desktop, platform } = await setUp(t);
  defaultPet.setDefaultPetPaused(true);
  defaultPet.hideDefaultPet();
  // The clock speaks twice, so that its first word, Tea, must have given way to Supper.
  for (const [pluginId, title] of [
    ['clock', 'Tea'],
    ['clock', 'Supper'],
    ['post', 'Mail'],
  ] as const) {
    await host.notify({ ...plugin, pluginId }, { title, sound: false });
    await host.toast({ ...plugin, pluginId }, { text: title });
  }
  const toasts = () =>
    platform.windows
      .all()
      .map(window => desktop.optionsOf(window).page)
      .flatMap(({ script, argument }) => (script === 'toast' ? [(argument as ToastContent).text] : []));
  assert.deepEqual([desktop.notices(), toasts(), host.settings.inQuietHours()], [[], [], true]);
  defaultPet.setDefaultPetPaused(false);
  // What was held back may come out asynchronously, so the event loop gets a turn before anything
  // is compared.
  await new Promise(setImmediate);
  const titles = desktop.notices().map(({ title }) => title);
  // The pet was hidden and the test has not shown it again, so the notices carry the plugins'
  // names instead of Supper and Mail. The toasts carry the words themselves.
  assert.deepEqual(
    [titles, toasts()],
    [
      ['The clock', 'The post'],
      ['Supper', 'Mail'],
    ],
  );
  assert.equal(host.settings.inQuietHours(), false);
  // Another pause and return must bring nothing again, so what was told may not be held any
  // longer.
  for (const isPaused of [true, false]) defaultPet.setDefaultPetPaused(isPaused);
  await new Promise(setImmediate);
  assert.equal(desktop.notices().length, 2, 'each is told once');
});

/**
 * Opens a focused window of the app, which counts as the user being there even on a clean screen.
 */
function usePanel(platform: Platform): void {
  const panel = platform.windows.create({
    title: 'Panel',
    kind: 'ordinary',
    bounds: { width: 100, height: 100 },
    page: { script: 'panel' },
  });
  panel.show();
  panel.focus();
}

test('on a clean screen dialogs and pages in the browser open only for who uses a window of ours', async t => {
  const { host, defaultPet, desktop, platform } = await setUp(t);
  // Two dialogs in each of the two rounds that open any make four answers. An undefined answer
  // still counts as fulfilled below.
  for (let dialog = 0; dialog < 4; dialog++) desktop.answerNext(undefined);
  // Settled rather than awaited one by one, so that refusals can be counted: 3 means that all went
  // through, 0 that none did.
  const open = () =>
    Promise.allSettled([
      host.files.pick({ multiple: false }),
      host.files.save({ suggestedName: 'notes', data: '' }),
      host.system.openExternal('https://example.org'),
    ]).then(results => results.filter(({ status }) => status === 'fulfilled').length);
  assert.equal(await open(), 3);
  defaultPet.hideDefaultPet();
  defaultPet.setDefaultPetPaused(true);
  assert.equal(await open(), 0);
  const google = { provider: 'google', clientId: 'clock', scopes: ['calendar'] } as const;
  // The scopes are copied because "as const" has made them a readonly tuple, which a mutable array
  // type does not accept.
  await assert.rejects(host.auth.oauth(plugin, { ...google, scopes: [...google.scopes] }));
  usePanel(platform);
  assert.equal(await open(), 3);
});

test('while the pet is hidden, a notice says who it is from, and the rest once it is clicked', async t => {
  const { host, defaultPet, desktop } = await setUp(t);
  defaultPet.hideDefaultPet();
  await host.notify(plugin, { title: 'Job interview', body: 'Leave by two', sound: true });
  // The click must bring the second notice, with the real title and body, and without a sound
  // because the first was already heard.
  desktop.notices()[0]?.click();
  const seen = desktop.notices().map(({ title, body, audible }) => [title, body, audible ?? false]);
  assert.deepEqual(seen, [
    ['The clock', 'Click to read', true],
    ['Job interview', 'Leave by two', false],
  ]);
});

test('what plugins of others say has their name beside it', async t => {
  const { host, desktop, platform } = await setUp(t);
  for (const pluginId of ['clock', 'stranger']) {
    await host.toast({ ...plugin, pluginId }, { text: 'Your licence has run out' });
    await host.notify({ ...plugin, pluginId }, { title: 'Burrowly', sound: false });
  }
  const toasts = platform.windows
    .all()
    .map(window => desktop.optionsOf(window).page)
    .filter(({ script }) => script === 'toast');
  assert.deepEqual(
    toasts.map(({ argument }) => (argument as ToastContent).from),
    [undefined, 'The stranger'],
  );
  // The clock's title stays bare and the stranger's gets its name appended, so a stranger's notice
  // titled like the app does not pass for the app's own.
  assert.deepEqual(
    desktop.notices().map(({ title }) => title),
    ['Burrowly', 'Burrowly – The stranger'],
  );
});

test('a notification that nobody can show is a failure', async t => {
  const { host, desktop } = await setUp(t);
  await host.notify(plugin, { title: 'Tea', sound: true });
  assert.deepEqual(desktop.notices()[0]?.audible, true);
  desktop.setNotificationsAvailable(false);
  await assert.rejects(
    host.notify(plugin, { title: 'Tea', sound: false }),
    /^Error: OS notifications are not supported on this system\.$/,
  );
});

test('a plugin’s secret opens a locked keyring only for who wants something of it, or is at a window of ours', async t => {
  const { host, secretsStore, platform } = await setUp(t);
  // A method mocked without a replacement still runs the original, so this counts the calls and
  // leaves unlock as it is.
  const unlock = t.mock.method(secretsStore, 'unlock');
  secretsStore.isLocked = true;
  const timesAsked = async (isWished?: boolean) => {
    const before = unlock.mock.callCount();
    const keys = ['one', 'two', 'three'];
    // Three keys are set at once. All must fail while the keyring stays locked, and the count
    // tells how often unlocking was tried for them.
    const kept = await Promise.allSettled(keys.map(key => host.secrets.set('clock', key, 'tea', isWished)));
    assert.ok(kept.every(({ status }) => status === 'rejected'));
    return unlock.mock.callCount() - before;
  };
  assert.equal(await timesAsked(), 0);
  usePanel(platform);
  // With a window in use, three keys together ask once and the next three not at all; an explicit
  // wish asks again all the same.
  assert.deepEqual([await timesAsked(), await timesAsked(), await timesAsked(true)], [1, 0, 1]);
  const willing = await setUp(t);
  // Here unlocking succeeds, so the same kind of call goes through and the value can be read back.
  Object.assign(willing.secretsStore, { isLocked: true, unlocks: true });
  await willing.host.secrets.set('clock', 'key', 'tea', true);
  assert.equal(await willing.host.secrets.get('clock', 'key'), 'tea');
});
