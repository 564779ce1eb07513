/*
 * Runs the whole page against a host made of plain functions, one for each request by its name. A
 * test opens the page, presses and types by the words a user would see, and then checks the text
 * on the page or the requests that reached the host. `tell` goes the other way and plays an event
 * from the host. Tests that check requests call `askedSince` first, so that those of the page's
 * start don't count.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { getActiveMessages } from '../../../src/i18n';
import { until } from '../../../src/testing';
import {
  type Answers,
  askedSince,
  choose,
  nextAsked,
  offers,
  press,
  pressKey,
  show,
  shows,
  tell,
  text,
  type,
  valueIn,
} from '../testing';

/**
 * `api.ts` reads the host's object from the global scope once, when it is loaded. A dynamic import
 * loads the page only after the static imports above have run.
 */
const { ControlCenterRoot } = await import('./ControlCenterRoot');

/**
 * The stored tone has to differ from the one typed in the first test, which tells the two apart.
 */
const settings = {
  preferences: { appearanceTheme: 'dark', personality: { tone: 'calm' } },
  defaultPetName: 'Quillby',
  areKept: true,
};

/**
 * The letters cover three cases: a sealed one to read, a plain one to put away, and one that is
 * answered by a choice.
 */
const dashboard = {
  defaultPet: { id: 'builtin', displayName: 'Quillby' },
  letters: [
    { number: 3, title: 'From Ada', detail: '', isSealed: true, choices: [] },
    { number: 4, title: 'Lunch', detail: 'At noon', isSealed: false, choices: [] },
    {
      ...{ number: 5, title: 'Oven', detail: 'Due now', isSealed: false },
      choices: [
        { id: 'done', label: 'Done' },
        { id: 'later', label: 'In 10 min' },
      ],
    },
  ],
  installedPetCount: 1,
  catalog: {},
  updateStatus: { state: 'current', currentVersion: '4.1.0' },
  activity: { reactionCounts: {}, perPetActivityCounts: {}, messagesSent: 0, reactionsSent: 0 },
  companions: {},
};

/**
 * The given answers are spread last and replace a default of the same name as a whole, without
 * merging. A test that changes one setting therefore spreads `settings` itself.
 */
function open(t: TestContext, answers: Answers = {}) {
  show(t, <ControlCenterRoot />, {
    getI18n: () => ({
      locale: 'en',
      localePreference: 'system',
      availableLocales: [],
      messages: getActiveMessages(),
    }),
    getSettingsState: () => settings,
    getDashboardSnapshot: () => dashboard,
    getWhatsNew: () => null,
    showsScreen: () => undefined,
    // Answers with the same settings whatever was asked, which is why "calm" is back after "dry"
    // has been saved.
    updatePreferences: () => settings,
    ...answers,
  });
}

test('a look at another screen costs nobody what they have typed about their pet', async t => {
  open(t);
  await press('Assistant');
  await shows('Chat button');
  await press('Personality');
  await type('Tone', 'dry');
  await press('Dashboard');
  await shows('Change Pet');
  // The way back is led by the host, while the way out was a press on a tab: the typed text has to
  // survive both.
  tell('onRouteChange', { route: 'assistant' });
  await shows('Chat button');
  await press('Personality');
  assert.equal(valueIn('Tone'), 'dry');
  askedSince();
  await press('Save personality');
  // Another computer may have changed the rest.
  assert.deepEqual(await nextAsked(), ['updatePreferences', { personality: { tone: 'dry' } }]);
  await shows('Personality saved.');
  assert.equal(valueIn('Tone'), 'calm', 'what the host has stored shows again');
});

test('people hear that their choices won’t last', async t => {
  open(t, { getSettingsState: () => ({ ...settings, areKept: false }) });
  await shows("Burrowly can't read its saved settings");
});

test('letters are read, answered or put away, and news of a version are shown once', async t => {
  const entry = { version: '4.1.0', headlineKey: 'whatsNew.v4_1_0.headline', summaryKey: 'x', items: [] };
  const links = [{ id: 'more', labelKey: 'whatsNew.releaseNotes', url: '', emphasis: 'primary' }];
  open(t, {
    getWhatsNew: () => ({ currentVersion: '4.1.0', entries: [{ ...entry, links }] }),
    markWhatsNewSeen: () => undefined,
    openWhatsNewLink: () => undefined,
    takeLetter: () => undefined,
  });
  await shows('Outfits & wardrobes');
  askedSince();
  // One press causes two requests, and their order counts: first the link with its version and id,
  // then the mark that the news has been seen.
  await press('Release notes');
  assert.deepEqual(await nextAsked(), ['openWhatsNewLink', '4.1.0', 'more']);
  assert.deepEqual(await nextAsked(), ['markWhatsNewSeen']);
  await press('Read: From Ada');
  // The third value is the id of the choice, and undefined for a letter without choices. "In 10
  // min" below thus arrives as "later".
  assert.deepEqual(await nextAsked(), ['takeLetter', 3, undefined]);
  await press('Put away: Lunch');
  assert.deepEqual(await nextAsked(), ['takeLetter', 4, undefined]);
  await press('In 10 min: Oven');
  assert.deepEqual(await nextAsked(), ['takeLetter', 5, 'later']);
  assert.ok(!text().includes('Outfits & wardrobes'));
});

test('a dashboard that can’t be had is asked for again', async t => {
  // Read at each request, so the same open page fails first and succeeds after Retry.
  let isAway = true;
  open(t, {
    getDashboardSnapshot() {
      if (isAway) throw new Error('Not now.');
      return dashboard;
    },
  });
  await shows('Not now.');
  isAway = false;
  await press('Retry');
  await shows('Change Pet');
  assert.ok(!offers('Retry'));
});

test('a token, which is told only once, stays on any screen until its user is done with it', async t => {
  // Address and port come back in the endpoint that is copied below.
  const config = { enabled: true, address: '127.0.0.1', port: 18420, listening: true };
  const copied: string[] = [];
  // Collects the copied texts in the order of the presses: the bare token first, then the lines
  // for the shell.
  Object.assign(navigator, { clipboard: { writeText: async (words: string) => void copied.push(words) } });
  open(t, {
    getRemoteSnapshot: () => ({ config, clients: [], addresses: [], commandPackage: '/opt/cli.tgz' }),
    pairRemoteClient: () => ({ clientId: 'c1', token: 'secret-1' }),
  });
  await press('Settings');
  await press('Remote Control');
  await press('Pair New Client');
  await type('Client / Agent Name', 'Server');
  await press('Generate Token');
  await shows('secret-1');
  // Neither Escape nor a change of screen may close the dialog; the copy buttons pressed next are
  // found only if it is still there.
  pressKey('Escape');
  tell('onRouteChange', { route: 'dashboard' });
  await shows('Change Pet');
  await press('Copy Token: Bearer Token');
  await press('Copy: POSIX / Bash Environment');
  assert.equal(copied[0], 'secret-1');
  assert.match(
    copied[1] ?? '',
    /^export BURROWLY_REMOTE_ENDPOINT="tcp:..127.0.0.1:18420"\nexport .*="c1"\nexport .*="secret-1"$/,
  );
  await press('Done');
  assert.ok(!text().includes('secret-1'));
});

test('the page is as light or dark as its user or the system wants it', async t => {
  // In the first two cases the system wants the opposite of the user, so a page that merely
  // followed the system would fail.
  for (const [appearanceTheme, isDark, scheme] of [
    ['dark', false, 'dark'],
    ['light', true, 'light'],
    ['system', true, 'dark'],
    ['system', false, 'light'],
  ] as const)
    await t.test(`${appearanceTheme} on a ${isDark ? 'dark' : 'light'} system`, async t => {
      // Has to be in place before the page opens. The listeners do nothing, since the system's
      // wish stays the same within a case.
      const query = { matches: isDark, addEventListener() {}, removeEventListener() {} };
      Object.assign(globalThis, { matchMedia: () => query });
      open(t, {
        getSettingsState: () => ({ ...settings, preferences: { ...settings.preferences, appearanceTheme } }),
      });
      await shows('Change Pet');
      await until(() => document.body.style.colorScheme === scheme);
    });
});

test('a language counts at once, on every part of the page', async t => {
  // Label and switch in one: saving the preferences changes it, and the new word reaches the page
  // only if the texts are asked for again.
  let nav = 'Dashboard';
  open(t, {
    getI18n: () => ({
      locale: 'fr',
      localePreference: nav === 'Dashboard' ? 'system' : 'fr',
      availableLocales: [{ value: 'fr', label: 'français' }],
      messages: { ...getActiveMessages(), 'nav.dashboard': nav },
    }),
    updatePreferences() {
      nav = 'Tableau de bord';
      return settings;
    },
    getReactionAnimationSettings: () => ({ overrides: {}, reactions: [] }),
    getLaunchAtLogin: () => ({ supported: false }),
    getUpdateStatus: () => ({ state: 'current' }),
    getLanStatus: () => undefined,
  });
  await press('Settings');
  await choose('Language', 'français');
  // The tab belongs to the header, outside the settings screen where the language was chosen.
  await until(() => offers('Tableau de bord'));
});
