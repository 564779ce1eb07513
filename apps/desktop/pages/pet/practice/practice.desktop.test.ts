/** A practice on a real desktop, as its user clicks and types through it. */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { PluginSessionEvent } from '@burrowly/plugin-sdk';
import type { BreathingSession, PmrSession, PracticeSession } from '../../../protocol/practice';
import { createDefaultPet } from '../../../src/default-pet';
import type { DesktopWindow } from '../../../src/platform';
import { until, xdotool } from '../../../src/platform/gtk/test-rig';
import { createPractices } from '../../../src/practice';
import { startPetRig } from '../testing';

/**
 * A cycle is one phase in and one phase out, so pattern('long', 3, 30, 30) takes 60 seconds a
 * cycle and 180 for all three. The id also serves as the name.
 */
const pattern = (id: string, cycles: number | null, ...seconds: [number, number]) => ({
  id,
  name: id,
  cycles,
  phases: [
    { kind: 'in' as const, seconds: seconds[0] },
    { kind: 'out' as const, seconds: seconds[1] },
  ],
});
/**
 * It begins with the slow pattern, whose first phase of 30 seconds leaves time to pause in the
 * middle of it. The quick one is over after 1 + 1 seconds, so a test can wait for its end.
 */
const session: BreathingSession = {
  kind: 'breathing',
  title: 'Breathe',
  autoStart: false,
  countdownSeconds: 1,
  patterns: [pattern('long', 3, 30, 30), pattern('quick', 1, 1, 1)],
  patternId: 'long',
  practices: [
    { id: 'breathe', name: 'Breathe' },
    { id: 'rest', name: 'Rest' },
  ],
  practiceId: 'breathe',
};

/**
 * Without a countdown and with a single step of 1 + 1 seconds, a run is over about two seconds
 * after it begins.
 */
const relaxing: PmrSession = {
  kind: 'pmr',
  title: 'Relax',
  autoStart: false,
  countdownSeconds: 0,
  steps: [
    {
      id: 'hands',
      name: 'Hands',
      tenseSeconds: 1,
      releaseSeconds: 1,
      tenseLabel: 'Tense',
      releaseLabel: 'Release',
      tenseCue: 'Make fists',
      releaseCue: 'Let go',
    },
  ],
};

/**
 * It starts by itself. The first step has two items, so that naming one of them leaves the step
 * visibly unfinished.
 */
const noticing: PracticeSession = {
  kind: 'grounding',
  title: 'Notice',
  autoStart: true,
  countdownSeconds: 0,
  steps: [
    {
      id: 'see',
      label: 'See',
      title: 'See',
      prompt: 'What?',
      items: [{ text: 'A cup' }, { text: 'A door' }],
    },
    { id: 'hear', label: 'Hear', title: 'Hear', prompt: 'What?', items: [{ text: 'Rain' }] },
  ],
};

/**
 * Parts differ only in their caption, by which the test tells the one that is playing.
 */
const part = (caption: string) => ({ audioUrl: 'https://tales.example/part.ogg', caption });
const telling: PracticeSession = {
  kind: 'player',
  title: 'Listen',
  autoStart: false,
  countdownSeconds: 0,
  segmentGapSeconds: 2,
  trackId: 'sea',
  tracks: [
    { id: 'sea', title: 'The sea', segments: ['Waves', 'Gulls', 'Sand'].map(part) },
    { id: 'wood', title: 'The wood', segments: ['Leaves', 'Moss'].map(part) },
  ],
};

/**
 * Brings up a pet in its window, waits for its page, and opens the first practice there. What it
 * returns works on this one window, so a test can open further practices over the first, and their
 * events and spoken words go on in the same lists.
 */
async function openPractice(t: TestContext, first: PracticeSession) {
  const test = await startPetRig(t);
  test.state.recordDefaultPetPosition({ x: 700, y: 500 }, 'test');
  const pet = createDefaultPet({ ...test, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  pet.showDefaultPet();
  const window = pet.getDefaultPetWindow() as DesktopWindow;
  const run = (code: string) => window.page.runScript(code);
  // A window can be visible before its page has an address or has finished loading, so all three
  // are awaited before a script runs in it.
  await until(() => window.isVisible() && window.page.getUrl() !== '' && !window.page.isLoading());
  // Shared by every practice that open brings up, so the order of events can be checked across
  // several cards.
  const heard: PluginSessionEvent[] = [];
  const readOut: string[] = [];
  // Collects the words instead of handing them to the platform. The mock belongs to the test's
  // context, which puts the method back when the test ends.
  t.mock.method(test.platform.windows, 'readOut', (text: string) => void readOut.push(text));
  const practices = createPractices({
    ...test,
    defaultPet: pet,
    signatureOf: () => undefined,
    // With sounds off, the words of the phases are read out, which the test of repeated runs
    // counts on.
    soundsAllowed: () => false,
    readSound: async () => '',
    media: { resolveSessionMedia: async url => url },
    info: { show() {}, refresh() {}, close() {} },
  });
  // Nothing keeps the controller, so the signal stays unaborted for the whole test.
  const plugin = { pluginId: 'test', signal: new AbortController().signal };
  const open = (session: PracticeSession) =>
    practices.open(plugin, { session, onEvent: event => heard.push(event), onClosed() {} });
  await open(first);
  // An element that isn't there yet gives no text and is simply waited for. The whole text has to
  // match, not a part of it.
  const shows = (selector: string, text: string) =>
    until(
      async () =>
        (await run(`return document.querySelector(${JSON.stringify(selector)})?.textContent`)) === text,
    );
  /** With the real pointer, once the window lets it through to the element. */
  async function click(selector: string) {
    // Quoting the selector as JSON lets it hold double quotes itself, as [data-pattern-id="quick"]
    // does.
    const element = `document.querySelector(${JSON.stringify(selector)})`;
    let steps = 0;
    await until(async () => {
      // Measured from the middle and the bottom edge of the page, then added to the same points of
      // the window. In a page of 400 by 600, a button at 150, 500 that is 100 wide and 40 high
      // gives 0 and 80; with the window at 500, 100 and of the same size, the pointer goes to 700,
      // 620.
      const at = await run(`
        const { x, y, width, height } = ${element}.getBoundingClientRect();
        return [x + width / 2 - innerWidth / 2, innerHeight - y - height / 2]`);
      const [middle, above] = at as [number, number];
      // Read anew at each try, since the window may move or grow while the card settles.
      const { x, y, width, height } = window.getBounds();
      // Only a pointer that moves is told of.
      const place = [x + width / 2 + middle + (steps++ % 2), y + height - above];
      xdotool('mousemove', ...place.map(part => String(Math.round(part))), 'sleep', '0.1');
      // Only when the page itself reports the hover does the loop end, so the button isn't pressed
      // while the pointer would still miss the element.
      return (await run(`return ${element}.matches(':hover')`)) === true;
    });
    // Pressed wherever the loop has left the pointer, and held for a tenth of a second.
    xdotool('mousedown', '1', 'sleep', '0.1', 'mouseup', '1');
  }
  return { pet, window, open, heard, readOut, run, shows, click, state: test.state };
}

test('people breathe, pause, change the pattern and close the card, by hand and by key', async t => {
  const { pet, window, open, heard, run, shows, click, state } = await openPractice(t, session);
  await shows('.session-header-title', 'Breathe');
  const orbRadius = () =>
    run("return document.documentElement.style.getPropertyValue('--session-orb-radius')");
  // At once as large as the grown window has room for.
  await until(async () => (await orbRadius()) !== '');
  // The radius at the scale that the rig starts with; further down it grows with the pet.
  assert.equal(await orbRadius(), '156');
  // The card comes in from above.
  await until(() => run('return document.getAnimations().length === 0') as Promise<boolean>);
  await click('.session-primary-btn');
  // The countdown of one second comes first, then the first phase.
  await shows('.session-header-title', 'Get ready');
  await shows('.session-header-title', 'Inhale');
  await shows('.session-dots-count', '1 / 3');
  await click('.session-primary-btn');
  await shows('.session-header-title', 'Paused');
  // Sends only the second click of a double click, which carries detail 2. It must not undo what
  // the first one did: here it would resume the practice, and on the header it would close the
  // menu again.
  const finishDoubleClick = (selector: string) =>
    run(`document.querySelector('${selector}').dispatchEvent(new MouseEvent('click', { detail: 2 }))`);
  await finishDoubleClick('.session-primary-btn');
  // Whoever asks for it in the middle of it goes on where they were.
  await open(session);
  // Chosen while the practice is paused, so patternChanged has to come before resumed.
  await click('[data-pattern-id="quick"]');
  await click('.session-primary-btn');
  await shows('.session-header-title', 'Complete');
  assert.deepEqual(
    heard.map(({ type }) => type),
    // Its plugin hears that a new one has taken its place.
    ['started', 'paused', 'stopped', 'patternChanged', 'resumed', 'completed'],
  );

  // The last run is complete, so opening it again shows the title of a fresh card instead of going
  // on.
  await open(session);
  await shows('.session-header-title', 'Breathe');

  // Two cards of the same height, whatever the host expects of them.
  for (const practiceId of ['breathe', 'rest']) {
    await open({ ...relaxing, practiceId });
    await until(() => window.getBounds().height === 644);
  }
  await open(session);

  state.updatePreferences({ petScale: 1 });
  pet.refresh();
  // At scale 1 the orb grows from 156 to 190. That takes a while after the refresh, hence the
  // wait.
  await until(async () => (await orbRadius()) === '190');

  await click('.session-header-switch');
  // Told by the focus, which an open menu holds on its entry Breathe.
  const isMenuOpen = (open: boolean) =>
    until(async () => (await run('return document.activeElement.textContent === "Breathe"')) === open);
  await isMenuOpen(true);
  await finishDoubleClick('.session-header-switch');
  // The first Escape closes only the menu and leaves the card expanded; the second one collapses
  // the panel.
  xdotool('key', 'Escape');
  await isMenuOpen(false);
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-session');
  xdotool('key', 'Escape');
  await until(() => pet.getDefaultPetPanelState() === 'collapsed');
  // The card is waited for separately, as it may stay in the page a little longer than the state
  // says.
  await until(() => run('return document.querySelector(".session-card") === null') as Promise<boolean>);
});

test('people relax and notice, and the plugin hears how far they got', async t => {
  const { open, heard, run, shows } = await openPractice(t, { ...relaxing, autoStart: true });
  // Clicks from within the page, without the pointer, so it needs no hover and no place on the
  // screen.
  const press = (selector: string) => run(`document.querySelector('${selector}').click()`);
  await shows('.session-header-title', 'Complete');
  await open(noticing);
  await shows('.session-header-title', 'See');
  await press('.session-grounding-item');
  await shows('.session-dots-count', '1 / 2');
  // Going on is possible with only one of the two items named, and in the next step with none.
  await press('.session-primary-btn');
  await shows('.session-header-title', 'Hear');
  await press('.session-primary-btn');
  await shows('.session-header-title', 'Complete');
  // The full list is compared, so an extra event for an item or a step would fail the test. A
  // whole run counts as one cycle, however many steps it has.
  assert.deepEqual(heard, [
    { type: 'started', patternId: 'pmr' },
    { type: 'completed', patternId: 'pmr', cycles: 1 },
    { type: 'started', patternId: 'grounding' },
    { type: 'completed', patternId: 'grounding', cycles: 1 },
  ]);
});

test('a practice that is done once more begins at its start', async t => {
  const { open, heard, run, shows, readOut } = await openPractice(t, relaxing);
  // Two cycles of 0.2 + 0.2 seconds make a run of 0.8 seconds; the two steps below take just as
  // long.
  const quick = { ...pattern('quick', 2, 0.2, 0.2), name: 'Quick' };
  const steps = relaxing.steps.flatMap(step =>
    ['Hands', 'Feet'].map(name => ({ ...step, id: name, name, tenseSeconds: 0.2, releaseSeconds: 0.2 })),
  );
  // Each row holds a practice, the end of the class name of the line to watch, and the texts that
  // line has to show in this order.
  const twice: [PracticeSession, string, string[]][] = [
    [{ ...relaxing, steps, practiceId: 'twice' }, 'header-title', ['Hands', 'Feet']],
    [
      { ...session, countdownSeconds: 0, patterns: [quick], patternId: 'quick' },
      'dots-count',
      ['1 / 2', '2 / 2'],
    ],
  ];
  for (const [practice, line, wanted] of twice) {
    await open(practice);
    await shows('.session-header-title', practice.title);
    // A phase of 0.2 seconds could slip between two looks from outside, so the page itself notes
    // each text as it changes.
    await run(`
      const line = document.querySelector('.session-${line}');
      window.read = [];
      new MutationObserver(() => read.push(line.textContent))
        .observe(line, { childList: true, characterData: true, subtree: true });`);
    // The first button starts the run, the second one repeats it once it is complete.
    for (const button of ['primary', 'ghost']) {
      // Emptied in the same script that clicks, so that no text of the new run is lost and none of
      // the old one stays.
      await run(`read.length = 0; document.querySelector('.session-${button}-btn').click();`);
      await shows('.session-header-title', 'Complete');
      const read = (await run('return read')) as string[];
      // A Set keeps the order of first appearance, so Hands, Hands, Feet, Complete becomes Hands,
      // Feet. A second run that began at its last step would lack the first text.
      const seen = [...new Set(read)].filter(words => wanted.includes(words));
      assert.deepEqual(seen, wanted, `${practice.title}, ${button}: ${read}`);
    }
  }
  // Other events give an empty list, which flatMap drops. Relaxation reports 1 for each of its two
  // runs, breathing its 2 cycles.
  const rounds = heard.flatMap(event => (event.type === 'completed' ? event.cycles : []));
  assert.deepEqual(rounds, [1, 1, 2, 2]);
  // One run of two cycles. It is expected twice, as the practice is done twice.
  const twoRounds = ['Inhale', 'Exhale', 'Inhale', 'Exhale'];
  assert.deepEqual(
    readOut.filter(words => twoRounds.includes(words)),
    [...twoRounds, ...twoRounds],
    'without its sounds, whoever can’t see the card hears what to do',
  );
});

test('people listen, skip and choose another track, also without a sound', async t => {
  const { heard, run, shows } = await openPractice(t, telling);
  const press = (selector: string) => run(`document.querySelector('${selector}').click()`);
  const isOff = (selector: string) => run(`return document.querySelector('${selector}').disabled`);
  await shows('.session-header-title', 'The sea');
  // Before the run there is nothing to skip to, so the button is off until playing begins.
  assert.equal(await isOff('.is-next'), true);
  await press('.session-primary-btn');
  await until(async () => !(await isOff('.is-next')));
  await press('.is-next');
  await shows('.session-player-words', 'Gulls');
  await press('.is-next');
  await shows('.session-player-part', '3/3');
  await press('.is-prev');
  await shows('.session-player-words', 'Gulls');

  const muteLabel = () => run(`return document.querySelector('.session-player-btn.is-mute').title`);
  // Compared with itself rather than with a fixed text: the label has to change when muted and
  // come back afterwards.
  const before = await muteLabel();
  await press('.session-player-btn.is-mute');
  assert.notEqual(await muteLabel(), before);
  await press('.session-player-btn.is-mute');
  assert.equal(await muteLabel(), before);

  await press('.session-header-switch');
  // Matches every role that begins with menuitem, and finds the track by its text.
  await run(
    `[...document.querySelectorAll('[role^=menuitem]')].find(item => item.textContent === 'The wood').click()`,
  );
  await shows('.session-header-title', 'The wood');
  // The run goes on with it.
  await shows('.session-player-part', '1/2');
  // The first press goes to part 2 of 2, the second one goes past the end and completes the run.
  await press('.is-next');
  await press('.is-next');
  await shows('.session-header-subtitle', 'Complete');
  // Skipping and muting tell the plugin nothing; only the start, the other track and the end do.
  assert.deepEqual(heard, [
    { type: 'started', patternId: 'sea' },
    { type: 'patternChanged', patternId: 'wood' },
    { type: 'completed', patternId: 'wood', cycles: 2 },
  ]);
});
