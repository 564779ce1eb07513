import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { PluginSessionEvent } from '@burrowly/plugin-sdk';
import {
  type BreathingSession,
  type PracticeSession,
  type SessionOverlayEvent,
  sessionMediaGet,
  sessionOverlay,
  sessionOverlayContentHeight,
  sessionOverlayControl,
  sessionOverlayEvent,
} from '../../protocol/practice';
import { createDefaultPet } from '../default-pet';
import { createTestPetWindows } from '../pet-window/testing';
import type { DesktopWindow } from '../platform';
import { until } from '../testing';
import { createPractices } from '.';

/**
 * One phase and two cycles are enough, as nothing here runs the breathing itself.
 */
const pattern = (id: string) => ({ id, name: id, phases: [{ kind: 'in' as const, seconds: 4 }], cycles: 2 });
const breathing: BreathingSession = {
  kind: 'breathing',
  title: 'Breathe',
  autoStart: true,
  countdownSeconds: 0,
  patterns: [pattern('calm')],
  patternId: 'calm',
};
const grounding: PracticeSession = {
  kind: 'grounding',
  title: 'Notice',
  autoStart: true,
  countdownSeconds: 0,
  steps: [
    { id: 'see', label: 'See', title: 'See', prompt: 'What?', icon: 'eye', items: [{ text: 'A cup' }] },
  ],
};

/**
 * The pet is shown before the practices are created, so that its window and page exist for the
 * helpers that look at them.
 */
function setUp(t: TestContext) {
  const rig = createTestPetWindows(t);
  const { desktop, log, platform } = rig;
  const pet = createDefaultPet({ ...rig, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  pet.showDefaultPet();
  const window = pet.getDefaultPetWindow() as DesktopWindow;
  let isRead = false;
  let closeInfo = () => {};
  const read: PracticeSession[] = [];
  let areSoundsAllowed = true;
  const practices = createPractices({
    log,
    platform,
    defaultPet: pet,
    // No signature, as for a plugin that comes with the program.
    signatureOf: () => undefined,
    soundsAllowed: () => areSoundsAllowed,
    // The path comes back inside the data address, so a test can see which file was read. The path
    // `missing` stands for a file that can't be read.
    async readSound(path) {
      if (path === 'missing') throw new Error('There is no such file.');
      return `data:audio/ogg;base64,${path}`;
    },
    media: { resolveSessionMedia: async url => url },
    info: {
      // Keeps the callback, so a test can close the info window as a person would.
      show(_session, _place, closed) {
        isRead = true;
        closeInfo = closed;
      },
      // Both the opening of a practice and an update end here, so tests compare counts and don't
      // expect a fixed number.
      refresh: session => void read.push(session),
      close: () => void (isRead = false),
    },
  });
  return {
    pet,
    window,
    // Wrapped, because tests take it out of the rig before `show` has put the real callback in its
    // place.
    closeInfo: () => closeInfo(),
    forbidSounds() {
      areSoundsAllowed = false;
    },
    /** What the page has to show now. */
    shown: () => desktop.sentTo(window.page, sessionOverlay).at(-1)?.[0] ?? undefined,
    // Has the pet's bounds but another page, so the sender is what tells the two apart.
    otherPage: () =>
      platform.windows.create({
        title: 'Other',
        kind: 'ordinary',
        bounds: window.getBounds(),
        page: { script: 'toast' },
      }).page,
    desktop,
    /** Whether the window is open that tells about the practice. */
    isRead: () => isRead,
    updatesToRead: () => read.length,
    whatIsRead: () => read.at(-1),
    /** Answers what its plugin hears, and gets to control it. */
    async open(
      pluginId: string,
      session: PracticeSession,
      urls: string[] = [],
      plugin = new AbortController(),
    ) {
      // Events and the end go into one list, which lets a test check that `closed` comes last.
      const heard: (PluginSessionEvent | 'closed')[] = [];
      const handle = await practices.open(
        { pluginId, signal: plugin.signal },
        {
          session,
          sounds: { urls: new Set(urls), download: () => Promise.reject(new Error('There is no network.')) },
          onEvent: event => heard.push(event),
          onClosed: () => heard.push('closed'),
        },
      );
      // `stop` ends the plugin by its signal, while `handle.close` ends just the practice.
      return { heard, handle, stop: () => plugin.abort() };
    },
    tell: (event: SessionOverlayEvent) => desktop.notify(window.page, sessionOverlayEvent, event),
    sound: platform.sound,
    // Reads the words of the latest payload, so they change when the practice is shown again.
    wordsForNoSound: () => desktop.sentTo(window.page, sessionOverlay).at(-1)?.[0]?.chrome.soundsUnavailable,
    fetchSound: (url: string) => desktop.request(window.page, sessionMediaGet, url),
    controls: () => desktop.sentTo(window.page, sessionOverlayControl).map(([action]) => action),
    needs: (height: number) => desktop.notify(window.page, sessionOverlayContentHeight, { height }),
  };
}

const started = { type: 'started', patternId: 'calm' } as const;
/**
 * The cycle is 0 unless the page has told another one.
 */
const stopped = (reason: 'user' | 'replaced' | 'closed', cycle = 0) =>
  ({ type: 'stopped', reason, patternId: 'calm', cycle }) as const;

test('a practice grows the window, as far as its page may ask, and ends where people close it', async t => {
  const { pet, window, open, tell, needs } = setUp(t);
  // Taken before anything opens, to check at the end that the window gets back both its place and
  // its size.
  const atRest = window.getBounds();
  const { heard, handle } = await open('a', breathing);
  // The pet is shown at three quarters of its size.
  assert.deepEqual([window.getBounds().width, window.getBounds().height], [460, 644]);
  // A second pattern switches to the taller estimate, from 644 to 704 here, before the page has
  // measured anything.
  await handle.update({ patterns: [pattern('calm'), pattern('box')] });
  assert.equal(window.getBounds().height, 704, 'people choose from several');
  // 700.4 is rounded to 700, 100 is raised to the lower limit of 240, and 2000 is cut to the upper
  // limit of 1400.
  for (const [asked, height] of [
    [700.4, 700],
    [100, 240],
    [2000, 1400],
  ] as const) {
    needs(asked);
    assert.equal(window.getBounds().height, height);
  }
  tell(started);
  // A paused run still counts as begun. Its cycle is remembered, so the dismissal, which carries
  // none, is reported as a stop at cycle 12.
  tell({ type: 'paused', patternId: 'calm', cycle: 12 });
  tell({ type: 'dismissed' });
  assert.deepEqual(heard, [
    started,
    { type: 'paused', patternId: 'calm', cycle: 12 },
    stopped('closed', 12),
    'closed',
  ]);
  assert.equal(pet.getDefaultPetPanelState(), 'collapsed');
  assert.deepEqual(window.getBounds(), atRest);
  assert.throws(() => handle.pause(), /^Error: Plugin session overlay is no longer open\.$/);
  // Unlike `pause`, a late `close` neither throws nor tells the plugin anything more.
  handle.close();
  assert.equal(heard.length, 4);
});

test('what nobody has begun isn’t stopped, and what people read about it goes with it', async t => {
  const { open, tell, isRead } = setUp(t);
  const { heard } = await open('a', breathing);
  // Neither switching the sound nor opening the information begins a run, so the dismissal adds
  // `closed` without a `stopped`.
  tell({ type: 'audioToggled', enabled: false });
  tell({ type: 'infoOpened' });
  assert.ok(isRead());
  tell({ type: 'dismissed' });
  assert.deepEqual(heard, [{ type: 'audioToggled', enabled: false }, { type: 'infoOpened' }, 'closed']);
  assert.ok(!isRead());
});

test('whoever has read about a practice, or opens it again, has the keyboard there', async t => {
  const { open, tell, closeInfo, window, desktop } = setUp(t);
  // The window has to be visible before its focus can be checked.
  await until(window.isVisible);
  await open('a', breathing);
  tell({ type: 'infoOpened' });
  // The keyboard comes back by two paths: the callback of the info window, and an opening by the
  // same plugin in place of its earlier practice.
  const waysBack: (() => unknown)[] = [closeInfo, () => open('a', breathing)];
  for (const comeBack of waysBack) {
    // Takes the focus away first, or the second way would pass on what the first had done.
    desktop.focusWindow(undefined);
    await comeBack();
    assert.ok(window.isFocused());
  }
  tell({ type: 'dismissed' });
  desktop.focusWindow(undefined);
  // The callback outlives the practice. It has to look whether one is still open before it moves
  // the focus.
  closeInfo();
  assert.ok(!window.isFocused(), 'nothing is left there to be typed in');
});

test('a page gets only the sounds that its practice names', async t => {
  const { open, fetchSound } = setUp(t);
  const [named, other] = ['https://a.example/rain.ogg', 'https://a.example/secret.ogg'];
  // The set handed over with the practice decides. The second address has the same host and is
  // still answered with null.
  await open('a', breathing, [named]);
  assert.deepEqual([await fetchSound(named), await fetchSound(other)], [named, null]);
});

test('where nothing can be heard, a practice says so as soon as a busy machine can tell', async t => {
  const { open, fetchSound, sound, wordsForNoSound } = setUp(t);
  const rain = 'https://a.example/rain.ogg';
  // A look that fails leaves the answer unknown, which is not the same as finding no speaker.
  const devices = t.mock.method(sound, 'devices', () => Promise.reject(new Error('It took too long.')));
  await open('a', breathing, [rain]);
  const atFirst = wordsForNoSound();
  // While nobody can tell, the sound is handed out.
  assert.equal(await fetchSound(rain), rain);
  // An empty list is a definite no. The next request looks again, refuses the sound and shows the
  // practice anew with other words.
  devices.mock.mockImplementation(async () => []);
  assert.equal(await fetchSound(rain), null);
  assert.notEqual(wordsForNoSound(), atFirst);
});

test('another plugin takes the place, and the first one hears of it', async t => {
  const { open, tell, pet, controls } = setUp(t);
  const first = await open('a', breathing);
  tell(started);
  // The plugin differs, so the first practice is finished before the second is shown, and nothing
  // of its run is carried over.
  const second = await open('b', grounding);
  const gone = { message: 'Plugin session overlay is no longer open.' };
  // `pause` throws at once, while `update` is asynchronous and rejects. Both give the same
  // message.
  assert.throws(() => first.handle.pause(), gone);
  await assert.rejects(first.handle.update({ patternId: 'calm' }), gone);
  // Its own end comes later, and is no longer that of a practice.
  first.stop();
  // Neither the signal nor the handle of the first plugin may touch the practice that is open now.
  // The controls sent next still reach the page.
  first.handle.close();
  second.handle.pause();
  second.handle.resume();
  assert.deepEqual(controls(), ['pause', 'resume']);
  assert.deepEqual(first.heard, [started, stopped('replaced'), 'closed']);
  // Grounding offers no choice, so the id from the page is dropped and the kind stands in its
  // place.
  tell({ type: 'completed', patternId: 'whatever', cycles: 1 });
  assert.deepEqual(second.heard, [{ type: 'completed', patternId: 'grounding', cycles: 1 }]);
  // A plugin that has ended isn't told of it: the list keeps its single event, though the panel
  // does collapse.
  second.stop();
  assert.deepEqual(second.heard.length, 1);
  assert.equal(pet.getDefaultPetPanelState(), 'collapsed');
  // With another practice open, the old handle must still fail, and not change the newcomer.
  await open('c', breathing);
  await assert.rejects(second.handle.update({ info: { sections: [], citations: [] } }), gone);
});

test('the run of a practice that its plugin opens anew goes on, and ends with the new one', async t => {
  const { open, tell, shown } = setUp(t);
  const first = await open('a', breathing);
  tell(started);
  // The number of the opening is how the page can tell a new practice from an update of the one it
  // shows.
  const opening = shown()?.opening;
  const second = await open('a', { ...breathing, title: 'Breathe again' });
  assert.notEqual(shown()?.opening, opening);
  assert.deepEqual(first.heard, [started, stopped('replaced'), 'closed']);
  // The second was never started by the page. It reports a stop because it took over the running
  // state of the first, which had the same kind and no `practiceId` either.
  second.handle.close();
  assert.deepEqual(second.heard, [stopped('user'), 'closed']);

  await open('a', breathing);
  tell(started);
  // Same plugin and kind but another `practiceId`, so the run isn't carried over and closing gives
  // no `stopped`.
  const other = await open('a', { ...breathing, practiceId: 'evening' });
  other.handle.close();
  assert.deepEqual(other.heard, ['closed'], 'nobody has begun it');
});

test('only the pet’s own page has a say in a practice', async t => {
  const { open, otherPage, desktop, window, isRead } = setUp(t);
  const rain = 'https://a.example/rain.ogg';
  const { heard } = await open('a', breathing, [rain]);
  const { height } = window.getBounds();
  const page = otherPage();
  // From the pet's page these would start the run, open the information and end the practice. From
  // here they leave no trace.
  for (const event of [started, { type: 'infoOpened' }, { type: 'dismissed' }] as const)
    desktop.notify(page, sessionOverlayEvent, event);
  desktop.notify(page, sessionOverlayContentHeight, { height: 900 });
  // The address is one that the practice names, so it is the sender alone that gets it refused.
  assert.equal(await desktop.request(page, sessionMediaGet, rain), null);
  assert.deepEqual([heard, isRead(), window.getBounds().height], [[], false, height]);
});

/**
 * Offered in each of the sessions below, so each has at least one icon to draw.
 */
const choices = [{ id: 'evening', name: 'Evening', icon: 'moon' }];
const usual = { title: 'Title', autoStart: false, countdownSeconds: 3, practices: choices };
/**
 * The blank in the path shows whether the address is encoded: it must arrive as `%20`.
 */
const cover = { id: 'a', title: 'A', coverPath: '/covers/a b.png' };
const player: PracticeSession = {
  ...{ ...usual, kind: 'player', segmentGapSeconds: 0, trackId: 'a' },
  tracks: [
    { ...cover, segments: [] },
    { id: 'b', title: 'B', segments: [] },
  ],
};
const soundscape: PracticeSession = {
  ...{ ...usual, kind: 'soundscape', timerMinutes: [], sceneId: 'a' },
  scenes: [
    { ...cover, layers: [] },
    { id: 'b', title: 'B', layers: [] },
  ],
};
const muscle = {
  ...{ id: 'hand', name: 'Hand', tenseSeconds: 5, releaseSeconds: 9, tenseLabel: '', releaseLabel: '' },
  ...{
    tenseCue: '',
    releaseCue: '',
    tenseIllustrationPath: '/fist.png',
    releaseIllustrationPath: '/palm.png',
  },
};
const pmr: PracticeSession = { ...usual, kind: 'pmr', steps: [muscle] };

// A number counts the icons expected on the steps, and a list holds the picture addresses in the
// order in which they are sent.
for (const [session, pictures] of [
  [{ ...breathing, practices: choices }, 0],
  [{ ...grounding, practices: choices }, 1],
  [player, ['file:///covers/a%20b.png']],
  [soundscape, ['file:///covers/a%20b.png']],
  [pmr, ['file:///fist.png', 'file:///palm.png']],
] as [PracticeSession, string[] | number][])
  test(`a page gets the pictures of a ${session.kind} practice beside their names`, async t => {
    const { open, shown, tell } = setUp(t);
    const { heard } = await open('a', session);
    const sent = JSON.stringify(shown()?.descriptor);
    const drawings = typeof pictures === 'number' ? pictures : 0;
    // The 1 is the icon of the offered practice. Grounding has one more on its step, which makes
    // 2.
    assert.equal(sent.match(/"iconPaths":"<path/g)?.length, 1 + drawings);
    assert.deepEqual(sent.match(/file:[^"]+/g) ?? [], typeof pictures === 'number' ? [] : pictures);
    tell({ type: 'practiceSelected', practiceId: '' });
    tell({ type: 'practiceSelected', practiceId: 'evening' });
    assert.deepEqual(heard, [{ type: 'practiceSelected', practiceId: 'evening' }]);
  });

// Tracks and scenes keep their choice under different keys, so the same course is run for both.
for (const [session, chosen] of [
  [player, 'trackId'],
  [soundscape, 'sceneId'],
] as const)
  test(`what people choose of a ${session.kind} is what its plugin hears of`, async t => {
    const { open, tell, whatIsRead } = setUp(t);
    const { heard, handle } = await open('a', session);
    // An id that isn't in the list falls back to the last known choice, `a` from the session
    // itself.
    tell({ type: 'started', patternId: 'unknown' });
    tell({ type: 'patternChanged', patternId: 'b' });
    await handle.update({ info: { sections: [], citations: [] } });
    // Choosing must change the stored session and not just the event, since the info window is
    // given that session.
    assert.equal((whatIsRead() as unknown as Record<string, string>)[chosen], 'b');
    // The unknown id becomes `b`, the choice made before, and 2.4 is rounded to 2. This also ends
    // the run, so `close` adds no second `stopped`.
    tell({ type: 'stopped', patternId: 'unknown', cycle: 2.4 });
    handle.close();
    assert.deepEqual(heard, [
      { type: 'started', patternId: 'a' },
      { type: 'patternChanged', patternId: 'b' },
      { type: 'stopped', reason: 'user', patternId: 'b', cycle: 2 },
      'closed',
    ]);
  });

test('breaths are heard as their plugin and their user want it', async t => {
  const { open, tell, shown, forbidSounds } = setUp(t);
  const cues = { inhaleSoundPath: 'in', exhaleSoundPath: 'out' };
  // `box` names an inhale sound and no exhale sound, so its own entry has to come out with one
  // key.
  const patterns = [pattern('calm'), { ...pattern('box'), cues: { inhaleSoundPath: 'box' } }];
  const { handle } = await open('a', { ...breathing, patterns, audio: { enabled: true, ...cues } });
  const sound = (path: string) => `data:audio/ogg;base64,${path}`;
  const all = { inhaleDataUrl: sound('in'), exhaleDataUrl: sound('out') };
  const own = { patterns: { box: { inhaleDataUrl: sound('box') } } };
  assert.deepEqual(shown()?.audio, { enabled: true, allowed: true, ...all, ...own });
  // Neither the toggle nor the ban sends a payload by itself. Both show up with the update that
  // follows.
  tell({ type: 'audioToggled', enabled: false });
  forbidSounds();
  const info = { sections: [], citations: [], intro: 'Why' };
  await handle.update({ patterns: [pattern('calm')], info });
  // `enabled` is the wish of the user and `allowed` the rule for plugins. An update must not set
  // the user's choice back to what the session began with.
  assert.deepEqual(shown()?.audio, { enabled: false, allowed: false, ...all });
  assert.deepEqual(shown()?.descriptor.info, info);
  // One of the two files can't be read. The update still succeeds and carries the other.
  const renewed = { inhaleSoundPath: 'new', exhaleSoundPath: 'missing' };
  await handle.update({ patterns: [{ ...pattern('calm'), cues: renewed }] });
  assert.deepEqual(shown()?.audio?.patterns, { calm: { inhaleDataUrl: sound('new') } });
  const silent = await open('a', { ...breathing, audio: { enabled: false, ...cues } });
  assert.equal(shown()?.audio?.enabled, false);
  silent.handle.close();
  assert.equal(shown(), undefined);
});

test('a panel that people open takes the place of a practice', async t => {
  const { pet, open, tell } = setUp(t);
  const { heard } = await open('a', breathing);
  tell(started);
  // The change of panel itself ends the practice. The new panel must stay open, and not be
  // collapsed along with it.
  pet.setDefaultPetPanelState('expanded-chat');
  assert.deepEqual(heard, [started, stopped('closed'), 'closed']);
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-chat');
});

test('what an agent asks waits for the end of a practice, and takes the place of one that is over', async t => {
  const { pet, open, tell } = setUp(t);
  const completed = { type: 'completed', patternId: 'calm', cycles: 2 } as const;
  const { heard } = await open('a', breathing);
  tell(started);
  // An agent that waits may not interrupt a run, so the session panel stays.
  pet.setDefaultPetWork({ reaction: 'waiting' });
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-session');
  // Completion lets the waiting agent in. The plugin hears `completed` before `closed`, and no
  // `stopped`, because the run was already over.
  tell(completed);
  assert.equal(pet.getDefaultPetPanelState(), 'collapsed');
  assert.deepEqual(heard, [started, completed, 'closed']);

  pet.setDefaultPetWork({ reaction: 'working' });
  await open('a', breathing);
  tell(started);
  tell(completed);
  // Reading about a completed practice doesn't make it a running one. The agent that asks next
  // still takes its place.
  tell({ type: 'infoOpened' });
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-session');
  pet.setDefaultPetWork({ reaction: 'waiting' });
  assert.equal(pet.getDefaultPetPanelState(), 'collapsed');

  pet.setDefaultPetWork({ reaction: 'working' });
  await open('a', breathing);
  tell(completed);
  // Opening resets the completed state that the previous practice left on the pet. Otherwise the
  // agent would push the new one away at once.
  await open('a', grounding);
  pet.setDefaultPetWork({ reaction: 'waiting' });
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-session', 'the next one has only begun');
});

test('a practice that ends while its plugin changes it stays away', async t => {
  const { open, pet, shown, tell } = setUp(t);
  const { handle } = await open('a', { ...breathing, audio: { enabled: true, inhaleSoundPath: 'in' } });
  // Not awaited: the dismissal has to arrive while the cue sounds are still being read.
  const update = handle.update({ patterns: [pattern('box')] });
  tell({ type: 'dismissed' });
  await assert.rejects(update, { message: 'Plugin session overlay is no longer open.' });
  // Without a second check after the reading, the update would show the practice again and reopen
  // its panel.
  assert.deepEqual([shown(), pet.getDefaultPetPanelState()], [undefined, 'collapsed']);
});

test('an update keeps the chosen pattern, unless it is gone', async t => {
  const { open, tell, updatesToRead, whatIsRead } = setUp(t);
  const { handle, heard } = await open('a', { ...breathing, patterns: [pattern('calm'), pattern('box')] });
  tell({ type: 'patternChanged', patternId: 'box' });
  const before = updatesToRead();
  // `box` moves to the second place and stays chosen: what counts is the id and not the position.
  await handle.update({ patterns: [pattern('even'), pattern('box')] });
  assert.equal(updatesToRead(), before + 1, 'whoever reads about it reads what was before');
  // `calm` went with the update before, so it can't be chosen any more, and the refused patch
  // changes nothing.
  await assert.rejects(handle.update({ patternId: 'calm' }), {
    message: 'Selected session pattern id is not in the pattern list.',
  });
  tell({ type: 'started', patternId: 'unknown' });
  // Now `box` is gone and the first of the new list, `even`, takes over. The event below shows
  // this, along with a cycle of -3 that counts as 0.
  await handle.update({ patterns: [pattern('even')] });
  tell({ type: 'resumed', patternId: 'unknown', cycle: -3 });
  assert.deepEqual(heard, [
    { type: 'patternChanged', patternId: 'box' },
    { type: 'started', patternId: 'box' },
    { type: 'resumed', patternId: 'even', cycle: 0 },
  ]);
  const other = await open('a', grounding);
  await assert.rejects(other.handle.update({ patternId: 'even' }), {
    message: 'Session patterns can only be updated on breathing sessions.',
  });
  const info = { sections: [{ heading: 'Why' }], citations: [] };
  // Information can be changed for any kind, and the rest of the session stays as it was.
  await other.handle.update({ info });
  assert.deepEqual(whatIsRead(), { ...grounding, info });
});

test('a hidden pet comes for a practice, unless pets are paused', async t => {
  const { pet, open } = setUp(t);
  pet.hideDefaultPet();
  // Paused pets refuse to be summoned, which makes the opening fail. Once the pause is lifted, the
  // hidden pet does come.
  pet.setDefaultPetPaused(true);
  await assert.rejects(open('a', breathing), {
    message: 'The default pet window is not available for a session overlay.',
  });
  pet.setDefaultPetPaused(false);
  await open('a', breathing);
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-session');
});

test('a plugin that ends while its practice is made ready opens none, and the one before goes on', async t => {
  const { open, shown, otherPage, desktop } = setUp(t);
  const { heard } = await open('a', breathing);
  const plugin = new AbortController();
  const opening = open('b', grounding, [], plugin);
  // The abort falls between the call and the end of its preparation, before the open practice has
  // been touched.
  plugin.abort();
  await assert.rejects(opening, { name: 'AbortError' });
  assert.deepEqual([shown()?.descriptor.kind, heard], ['breathing', []]);
  // A foreign page stays without a say after a failed opening too.
  desktop.notify(otherPage(), sessionOverlayEvent, started);
  assert.deepEqual(heard, []);
});
