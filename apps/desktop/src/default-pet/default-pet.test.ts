/*
 * Drives the whole default pet on a test desktop with two screens, side by side, and checks what
 * its user, agents, plugins and the voice each get to see. `setUp` joins the test windows with
 * `createDefaultPet` and counts the calls that leave it. Tests then call the pet's methods or send
 * messages as its page would, and read the result from the rendered page, the window's place or
 * the log. Most wait with `shown` before they go on, since a window's page loads later than the
 * call that shows it. Where time matters, timers are mocked after that and moved by hand.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import {
  bubbleAction,
  bubbleDismissed,
  type PetAudioPayload,
  petContentState,
  petDragEnd,
  petDragMove,
  petDragStart,
  petEvent,
  petSeen,
  playAudio,
  stopAudio,
} from '../../protocol/pet-page';
import { createTestPetOwner } from '../app/testing';
import { restingOffset } from '../motion';
import type { PetWindows, PluginBubbleDescriptor } from '../pet-window';
import { createTestPetWindows } from '../pet-window/testing';
import type { Display } from '../platform';
import { until } from '../testing';
import { createDefaultPet } from './default-pet';

/**
 * The work area is 40 px lower than the screen, and the second screen begins at 1920, where the
 * first ends. Expected places below follow from these sizes.
 */
const screen = (id: string, x: number): Display => {
  const bounds = { x, y: 0, width: 1920, height: 1080 };
  return { id, bounds, workArea: { ...bounds, height: 1040 }, scale: 1 };
};

function setUp(t: TestContext, stored?: unknown) {
  /** How it was when the others were made to look anew. */
  const refreshed: boolean[] = [];
  const test = createTestPetWindows(t, {
    stored,
    displays: [screen('left', 0), screen('right', 1920)],
    // `pet` is assigned further down, so these closures may run only after `createDefaultPet` has
    // returned. An earlier call would throw.
    mayAppear: () => pet.mayAnythingAppear(),
    arePetsPaused: () => pet.getDefaultPetPaused(),
    owners: {
      pinned: createTestPetOwner({ refresh: () => void refreshed.push(pet.getDefaultPetPaused()) }),
    },
  });
  const opened: string[] = [];
  let farewells = 0;
  let callsHome = 0;
  let isVisiting = false;
  let callsToWork = 0;
  const notes: string[] = [];
  const trayMenus: string[] = [];
  /** What the Control Center reads as often as it is told of a change. */
  const launchChoices: boolean[] = [];
  const events: unknown[][] = [];
  const pet = createDefaultPet({
    ...test,
    publishPluginPetEvent: (...event) => void events.push(event),
    settingsChanged: () => void launchChoices.push(opensOnLaunch()),
    refreshTrayMenu: () => void trayMenus.push(pet.isDefaultPetVisible() ? 'Hide' : 'Show'),
    openExternalUrl: async url => void opened.push(url),
    hidden: () => void farewells++,
    calledHome: () => void callsHome++,
    calledToWork: () => void callsToWork++,
    isVisiting: () => isVisiting,
    showNote: text => void notes.push(text),
    openProviders: () => void opened.push('providers'),
  });
  // Registered here so that a test which fails halfway still closes its pet.
  t.after(() => pet.close());
  const { desktop, platform, state } = test;
  // Needs a window already, or `window` fails its assertion: call one of the showing methods
  // first.
  async function shown(): Promise<void> {
    const { page } = window();
    await until(() => pet.isDefaultPetVisible() && page.getUrl() && !page.isLoading());
  }
  const window = () => {
    const open = pet.getDefaultPetWindow();
    assert.ok(open, 'the pet has no window');
    return open;
  };
  /** What the page shows. */
  const stage = () => desktop.sentTo(window().page, petContentState).at(-1)?.[0].bodyHtml ?? '';
  // Drops width and height, so that places can be compared with plain points.
  const place = () => {
    const { x, y } = window().getBounds();
    return { x, y };
  };
  const opensOnLaunch = () => state.getAppStateSnapshot().preferences.openDefaultPetOnLaunch;
  // Counts log entries, so the message `refresh content` is part of what these tests rely on. The
  // first appearance of a pet logs none, which is why some tests can start from 0.
  const renders = () => test.lines.filter(({ message }) => message === 'refresh content').length;
  return {
    ...test,
    ...{ platform, pet, opened, trayMenus, shown, window, stage, place, opensOnLaunch, renders },
    launchChoices,
    events,
    refreshed,
    notes,
    visit(now: boolean) {
      isVisiting = now;
    },
    farewells: () => farewells,
    callsHome: () => callsHome,
    callsToWork: () => callsToWork,
  };
}

test('the pet stands in the corner, and an agent brings a hidden one back without changing the next start', async t => {
  const { pet, shown, place, opensOnLaunch, launchChoices, callsHome } = setUp(t);
  pet.showDefaultPet();
  await shown();
  // The initial corner on the left screen. Later tests expect the same point after a reset or a
  // walk home.
  assert.deepEqual(place(), { x: 1556, y: 596 });
  pet.hideDefaultPet();
  assert.deepEqual([pet.isDefaultPetVisible(), opensOnLaunch()], [false, false]);
  assert.deepEqual(pet.applyExternalPetReaction('testing'), { shown: true });
  await shown();
  assert.equal(opensOnLaunch(), false);
  // Showing and hiding by the user each store a choice. The agent's reaction adds no third entry,
  // although the pet is visible again.
  assert.deepEqual(launchChoices, [true, false]);
  assert.equal(callsHome(), 1, 'only its user ends a visit');
});

test('who talks with the pet hears of it when its user hides it, and not when it visits somebody', async t => {
  const { pet, shown, farewells } = setUp(t);
  pet.showDefaultPet();
  await shown();
  // Leaving for a visit also takes the pet off the screen, but the talk goes on, so the farewell
  // must hang on the user's hiding and not on visibility.
  pet.hideDefaultPetForVisit();
  assert.equal(farewells(), 0);
  pet.hideDefaultPet();
  assert.equal(farewells(), 1);
});

test('the tray offers to hide a pet that is there, and to show one that isn’t', async t => {
  const { pet, shown, trayMenus } = setUp(t);
  pet.showDefaultPet();
  await shown();
  assert.equal(trayMenus.at(-1), 'Hide');
  // What else it offers depends on what the pet carries.
  trayMenus.length = 0;
  pet.setDefaultPetPanelState('compact-chat');
  assert.ok(trayMenus.length > 0);
  pet.hideDefaultPet();
  // `refreshTrayMenu` reads `isDefaultPetVisible` when called, so the pet has to be hidden before
  // the menu is told.
  assert.equal(trayMenus.at(-1), 'Show');
});

test('a plugin’s bubble brings a hidden pet back, but neither when it changes nor while all are taken away', async t => {
  const { pet, lines } = setUp(t);
  // Visibility alone wouldn't reveal a request that was made and refused, so the requests
  // themselves are counted.
  const calls = () => lines.filter(({ message }) => message === 'show requested').length;
  const say = (text: string) =>
    pet.pluginBubbles.show(
      'try.talker',
      { text, sticky: true },
      { onAction() {}, onSubmit() {}, onDismiss() {} },
    );
  const bubbles = [say('Hi'), say('Still there?')];
  await until(pet.isDefaultPetVisible);
  pet.hideDefaultPet();
  const before = calls();
  bubbles[0]?.update({ text: 'Hello' });
  // Gives work that was put off to the end of this turn a chance to run. Without it the count
  // could be right merely because nothing had happened yet.
  await new Promise(setImmediate);
  assert.equal(calls(), before);
  // Taking away the first bubble makes the second the active one. That is a new bubble on stage,
  // yet no reason to bring back a pet that its user has hidden.
  for (const bubble of bubbles) bubble.dismiss();
  await new Promise(setImmediate);
  assert.equal(calls(), before);
});

// Two orders and two ways back make four tests, which all expect the same four answers.
for (const [first, second] of [
  ['pause', 'hide'],
  ['hide', 'pause'],
] as const)
  for (const back of ['show', 'resume'] as const)
    test(`whoever does ${first} and ${second} has a clean screen until they do ${back}`, async t => {
      const { pet, shown, petWindows } = setUp(t);
      // A second pet, pinned by an agent, shows that the clean screen holds for the other pets and
      // not just for the default one.
      const pinned = petWindows.createAgentPetWindow({
        ...{ petId: 'builtin', displayName: 'Fern', position: { x: 0, y: 0 }, content: {} },
        onCloseRequested() {},
      });
      petWindows.showPetWindowInactive(pinned);
      pet.showDefaultPet();
      await shown();
      await until(pinned.isVisible);
      const steps = {
        pause: () => pet.setDefaultPetPaused(true),
        resume: () => pet.setDefaultPetPaused(false),
        hide: pet.hideDefaultPet,
        show: pet.showDefaultPet,
      };
      const answers: string[] = [];
      // Writes both answers as one string, such as `true false`: something may appear, and letters
      // are open.
      const ask = () => answers.push(`${pet.mayAnythingAppear()} ${pet.areLettersSealed()}`);
      ask();
      pet.subscribeMayAnythingAppear(ask);
      steps[first]();
      // One wish alone leaves the pinned pet where it is.
      assert.ok(pinned.isVisible());
      steps[second]();
      // An agent's news and a return from a visit both bring a pet at other times. Neither may do
      // so here.
      pet.applyExternalPetReaction('success');
      pet.showDefaultPetForVisit();
      await new Promise(setImmediate);
      assert.deepEqual([pet.isDefaultPetVisible(), pinned.isVisible()], [false, false]);
      steps[back]();
      // The pinned pet may come back a little later than the call, so this waits for its `show`
      // unless it is visible already.
      await new Promise<void>(resolve => (pinned.isVisible() ? resolve() : pinned.on('show', resolve)));
      // At the start nothing is sealed. The first step seals letters, the second also forbids
      // appearing, and taking back one of the two leaves letters sealed. Each change is heard
      // once, so the list has four entries.
      assert.deepEqual(answers, ['true false', 'true true', 'false true', 'true true']);
    });

test('a pet that is just appearing doesn’t run in from another computer', async t => {
  const { pet, shown, place } = setUp(t);
  pet.showDefaultPet();
  // Read before the page has loaded, while the pet is still appearing. A run would begin off the
  // screen and give another place.
  const belongs = place();
  pet.showDefaultPetForVisit();
  await shown();
  assert.deepEqual(place(), belongs);
});

test('news between hiding and pausing don’t cost the clean screen', async t => {
  const { pet, shown } = setUp(t);
  pet.showDefaultPet();
  await shown();
  pet.hideDefaultPet();
  // This brings the pet back without its user, so the earlier wish to have it hidden still counts
  // and the pause takes it away again.
  pet.applyExternalPetReaction('testing');
  await shown();
  pet.setDefaultPetPaused(true);
  assert.deepEqual([pet.isDefaultPetVisible(), pet.mayAnythingAppear()], [false, false]);
  // Now the user has called it, which ends that wish. The next pause therefore leaves it visible.
  pet.showDefaultPet();
  await shown();
  pet.setDefaultPetPaused(true);
  assert.ok(pet.isDefaultPetVisible(), 'who wanted it back keeps it, asleep');
});

test('after a pause, a hidden pet comes with a question that is still open, and with nothing else', async t => {
  const { pet, shown, stage, callsToWork } = setUp(t);
  pet.showDefaultPet();
  await shown();
  pet.hideDefaultPet();
  // Neither of these leaves an open question: the first is a finished message, and in the second
  // the same agent goes on working after asking. The hidden pet stays hidden after both pauses.
  for (const happens of [
    () => pet.applyExternalPetSay('Tests pass', 'success'),
    () => {
      pet.applyExternalPetSay('Shall I delete it?', 'waiting');
      pet.applyExternalPetStatusReaction('working');
    },
  ]) {
    pet.setDefaultPetPaused(true);
    happens();
    pet.setDefaultPetPaused(false);
    await new Promise(setImmediate);
    assert.equal(pet.isDefaultPetVisible(), false);
  }
  pet.setDefaultPetPaused(true);
  // The question is refused for now but remembered under its session, to be asked when the pause
  // ends.
  assert.deepEqual(pet.applyExternalPetReaction('waiting', { session: 'one' }), {
    shown: false,
    reason: 'paused',
  });
  // What another agent tells answers nothing.
  pet.applyExternalPetSay('Tests pass', 'success', { session: 'two' });
  // The call to work waits for the end of the pause. It comes once then, before the window is
  // shown.
  assert.equal(callsToWork(), 0);
  pet.setDefaultPetPaused(false);
  assert.equal(callsToWork(), 1, 'wherever it is');
  await shown();
  assert.ok(stage());
});

test('a clean screen stays so when the program starts anew', t => {
  const test = createTestPetWindows(t);
  const cleanScreenMark = join(test.userDataPath, 'clean');
  // Each call is a new run over the same stored state and the same mark file, which is how a
  // restart is played here.
  const start = () =>
    createDefaultPet({ ...test, cleanScreenMark, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  const first = start();
  first.showDefaultPet();
  first.setDefaultPetPaused(true);
  // Paused but not hidden is no clean screen, so no mark was written and the next run starts
  // awake.
  assert.equal(start().getDefaultPetPaused(), false, 'pets wake up with the program');
  first.hideDefaultPet();
  // Closing must leave the mark in place, since the next run finds out from it that the screen was
  // clean.
  first.close();
  const second = start();
  assert.equal(second.mayAnythingAppear(), false);
  // Taking back one wish removes the file, and the third run may show things again.
  second.setDefaultPetPaused(false);
  assert.ok(start().mayAnythingAppear());
});

test('whoever begins to talk has the pet there, and ends no visit by going on', async t => {
  const { pet, shown, callsHome } = setUp(t);
  // The cast leaves out the rest of a talk. The status is enough for what is tested here.
  const talk = { status: 'active' } as Parameters<typeof pet.setDefaultPetTalk>[0];
  pet.setDefaultPetTalk(talk);
  await shown();
  assert.equal(callsHome(), 1);
  // A fresh object with the same status, an end, and another beginning: none of them calls the pet
  // home a second time while it is there.
  for (const now of [{ ...talk }, undefined, talk]) pet.setDefaultPetTalk(now as typeof talk);
  assert.equal(callsHome(), 1);
  pet.hideDefaultPet();
  // A change of status within a talk that is under way is no beginning, so it doesn't undo the
  // hiding.
  pet.setDefaultPetTalk({ ...talk, status: 'connecting' } as unknown as typeof talk);
  assert.equal(callsHome(), 1, 'who hides it meanwhile doesn’t want it back with the next word');
});

test('a pet that the desktop has put away comes back when it is called', async t => {
  const { pet, shown, window } = setUp(t);
  pet.showDefaultPet();
  await shown();
  for (const call of [pet.showDefaultPet, pet.showDefaultPetForVisit]) {
    // A minimized window exists and hasn't been hidden by the pet's own methods, so both ways of
    // showing it have to restore it as well.
    window().minimize();
    call();
    assert.ok(!window().isMinimized());
  }
});

test('all pets go to sleep with a pause, and wake up with its end', t => {
  const { pet, refreshed } = setUp(t);
  for (const paused of [true, false]) {
    pet.setDefaultPetPaused(paused);
    // `refresh` of the other pets records the pause as they would read it. The new value must
    // therefore be set before they are refreshed; the other order would give the old one.
    assert.deepEqual(refreshed.splice(0), [paused]);
  }
});

test('whoever clicks away how their talk ended has done with it', async t => {
  const { pet, shown, stage, desktop, window, lines } = setUp(t);
  const badge = () => lines.findLast(({ message }) => message === 'refresh content')?.fields?.badge;
  pet.showDefaultPet();
  await shown();
  pet.applyExternalPetSay('Reading');
  // The feedback lies over the agent's message as a badge while the message stays readable. One
  // click has to end the feedback too, or the badge would be left behind.
  pet.setDefaultPetVoiceTerminalFeedback('error');
  await until(() => stage().includes('Reading'));
  assert.equal(badge(), 'error');
  // The page sends back the token that it was rendered with, so the test takes it from the markup.
  const [, token = ''] = /data-dismiss-token="(\d+)"/.exec(stage()) ?? [];
  desktop.notify(window().page, bubbleDismissed, token);
  assert.equal(badge(), undefined);
});

test('the looks of another pet are none of its business', async t => {
  const { pet, shown, renders } = setUp(t);
  pet.showDefaultPet();
  await shown();
  pet.refresh('fern');
  // This pet wears the builtin looks here, so `fern` concerns others and costs no render.
  assert.equal(renders(), 0);
  pet.refresh('builtin');
  assert.equal(renders(), 1);
});

test('what is shown for a while goes by itself', async t => {
  const { pet, shown, renders } = setUp(t);
  pet.showDefaultPet();
  await shown();
  // Mocked after the page has loaded, so that just the timers of what is shown next move with
  // `tick`.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  for (const [show, durationMs] of [
    [() => pet.applyExternalPetShowMedia({ mediaPath: '/tmp/a.png', durationMs: 60_000 }), 60_000],
    [() => pet.setDefaultPetVoiceTerminalFeedback('success'), 2500],
  ] as const) {
    show();
    const begun = renders();
    // One millisecond before its end nothing has been rendered again, and the next one brings
    // exactly one render.
    t.mock.timers.tick(durationMs - 1);
    assert.equal(renders(), begun);
    t.mock.timers.tick(1);
    assert.equal(renders(), begun + 1);
  }
});

test('an agent’s words and questions wait until the panel above the pet has closed', async t => {
  const { pet, shown, lines } = setUp(t);
  pet.showDefaultPet();
  await shown();
  const isShown = () => lines.findLast(({ message }) => message === 'refresh content')?.fields?.hasDisplay;
  t.mock.timers.enable({ apis: ['setTimeout'] });
  for (const ask of [
    () => pet.applyExternalPetSay('Shall I delete it?'),
    () => pet.applyExternalPetReaction('waiting'),
  ]) {
    pet.setDefaultPetPanelState('expanded-chat');
    ask();
    // Ten minutes below an open panel use up nothing. The 4000 ms begin when the panel closes, so
    // the words are still there after 3999 and gone one later.
    t.mock.timers.tick(600_000);
    pet.setDefaultPetPanelState('collapsed');
    t.mock.timers.tick(3999);
    assert.equal(isShown(), true);
    t.mock.timers.tick(1);
    assert.equal(isShown(), false);
  }
});

test('what an agent asks comes before all that plugins say, and they come after it', async t => {
  const { pet, shown, stage } = setUp(t);
  pet.showDefaultPet();
  await shown();
  const seen: string[] = [];
  const say = (text: string, priority: 'normal' | 'urgent') =>
    pet.pluginBubbles.show(
      text,
      { text, sticky: true, priority },
      { onPresent: () => seen.push(text), onAction() {}, onSubmit() {}, onDismiss() {} },
    );
  // Waits its turn first, to show that the question pushes aside a bubble that is already on
  // stage.
  const song = say('Paper Lanterns', 'normal');
  await until(() => stage().includes('Paper Lanterns'));
  pet.applyExternalPetSay('Shall I delete it?', 'waiting');
  await until(() => stage().includes('Shall I delete it?'));
  song.dismiss();
  // Even an urgent bubble queues behind the question. Its `onPresent` stays silent until then,
  // which `seen` proves.
  say('The bus leaves', 'urgent');
  // A panel that opens in between must not hand the turn to the urgent bubble either.
  pet.setDefaultPetPanelState('expanded-chat');
  await until(() => stage().includes('Shall I delete it?'));
  assert.deepEqual(seen, ['Paper Lanterns']);
  // `idle` takes the question back, and the bubble that waited is presented for the first time.
  pet.applyExternalPetReaction('idle');
  await until(() => stage().includes('The bus leaves'));
  assert.deepEqual(seen, ['Paper Lanterns', 'The bus leaves']);
});

test('an agent’s question stays before a reminder for as long as it waits, and nothing from before comes after it', async t => {
  const { pet, shown, petWindows, desktop } = setUp(t);
  pet.showDefaultPet();
  await shown();
  // Nobody is at the pet's window, so nothing is held back for the sake of a person who is using
  // it.
  desktop.focusWindow(undefined);
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  const seen = watchWords(t, petWindows);
  // The same agent is heard in two ways: its words come with a session and a speaker, its work
  // with a process id. The question has to survive the mixture.
  const ofTools = { session: 'shop', speaker: 1 };
  const ofHooks = { agentPid: 1 };
  // First a bare reaction, then a question in words. Both must hold their place equally.
  for (const question of [undefined, 'May I push?']) {
    const reminder = pet.pluginBubbles.show('post', openReminder, nobodyClicks);
    pet.setDefaultPetWork({ reaction: 'working', ...ofHooks });
    pet.applyExternalPetSay('Reading the tests', 'working', ofTools);
    assert.equal(seen(), 'Call Ada');
    // The reminder has been seen for three seconds only. A question doesn't wait for the rest of
    // its turn, so the loop below expects it at once.
    t.mock.timers.tick(3000);
    pet.setDefaultPetWork({ reaction: 'waiting', ...ofHooks });
    if (question) pet.applyExternalPetSay(question, 'waiting', ofTools);
    else pet.applyExternalPetReaction('waiting', ofHooks);
    // Goes second by second, because a short swap with the reminder or with older words would be
    // missed by one long step.
    for (let seconds = 0; seconds < 60; seconds++) {
      const words = seen() ?? '';
      // `seen` puts a colon only between two parts. So even without words of its own, the question
      // must show some text behind its badge.
      assert.ok(words.startsWith(`waiting: ${question ?? ''}`), `${words} after ${seconds} s`);
      assert.ok(!words.includes('Reading'), words);
      t.mock.timers.tick(1000);
    }
    // Work that goes on answers the question in both channels, and the reminder returns. The
    // earlier `Reading the tests` is outdated by then and must not follow.
    pet.setDefaultPetWork({ reaction: 'editing', ...ofHooks });
    pet.applyExternalPetReaction('editing', ofHooks);
    pet.applyExternalPetStatusReaction('idle', ofTools);
    assert.equal(seen(), 'Call Ada');
    reminder.dismiss();
    t.mock.timers.tick(10_000);
    // Just the badge is left: the agent is at work, and its last words have gone.
    assert.equal(seen(), 'editing');
  }
});

test('a question that comes while people write to the pet is back after the answer, whatever plugins do', async t => {
  const { pet, shown, petWindows } = setUp(t);
  pet.showDefaultPet();
  await shown();
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  const seen = watchWords(t, petWindows);
  // The chat is open when the question arrives, so it can't be seen yet and must be kept.
  pet.setDefaultPetPanelState('compact-chat');
  pet.pluginBubbles.show('post', openReminder, nobodyClicks);
  pet.applyExternalPetSay('Shall I delete it?', 'waiting', { session: 'shop', speaker: 1 });
  // So the assistant does before it answers.
  pet.applyExternalPetStatusReaction(undefined);
  pet.sayToUser('All done.');
  pet.setDefaultPetPanelState('collapsed');
  assert.equal(seen(), 'All done.');
  // The answer has its time first. After that the question comes back, ahead of the reminder that
  // has waited since before it.
  t.mock.timers.tick(10_000);
  assert.equal(seen(), 'waiting: Shall I delete it?');
  // Words and reactions without a session may cover the question for a while, but they don't
  // settle it. After twenty seconds it stands there again each time.
  pet.applyExternalPetSay('A round is over');
  for (const reaction of ['celebrating', 'working'] as const) {
    pet.applyExternalPetReaction(reaction);
    for (const wait of [10_000, 10_000]) t.mock.timers.tick(wait);
    assert.equal(seen(), 'waiting: Shall I delete it?');
  }
  // Only news from the session that asked ends the question, and then the reminder has its turn.
  pet.applyExternalPetStatusReaction('idle', { session: 'shop' });
  assert.equal(seen(), 'Call Ada');
});

test('a question leaves the buttons under a hand for a moment, and no late click throws it away', async t => {
  const { pet, shown, petWindows, desktop, window } = setUp(t);
  pet.showDefaultPet();
  await shown();
  const { page } = window();
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  const seen = watchWords(t, petWindows);
  const bubble = { x: 90, y: 180, width: 160, height: 40 };
  // Tells where the page has drawn the bubble. The pet compares the pointer with this area to know
  // whether a hand is on the buttons.
  desktop.notify(page, petSeen, { pet: null, others: [bubble], bubble, buttons: null, fixed: [] });
  const { x, y, width, height } = window().getBounds();
  const corner = restingOffset({ width, height });
  // With 100 the pointer is inside the bubble, which reaches from 90 to 250 across and from 180 to
  // 220 down. With 10 it is to the left of it.
  const point = (to: number) => desktop.movePointer({ x: x + corner.x + to, y: y + corner.y + 200 });
  const click = () => desktop.notify(page, bubbleDismissed, seen.token());
  const reminder = pet.pluginBubbles.show('post', openReminder, nobodyClicks);
  // On the bubble, the question lets the reminder stay for four seconds more. Beside it, the
  // question comes at once.
  for (const [to, staysMs] of [
    [100, 4000],
    [10, 0],
  ] as const) {
    point(to);
    pet.applyExternalPetSay('Shall I delete it?', 'waiting', { session: 'shop' });
    if (staysMs) {
      assert.equal(seen(), 'Call Ada');
      t.mock.timers.tick(staysMs);
    }
    assert.equal(seen(), 'waiting: Shall I delete it?');
    // Half a second after the change, a click was probably meant for the buttons that stood there
    // before. It must not dismiss the question.
    t.mock.timers.tick(500);
    const clicked = seen.token();
    click();
    assert.equal(seen(), 'waiting: Shall I delete it?');
    // The page removes a bubble as soon as it is clicked. A new token makes it draw the question
    // again; with the old one the page would stay empty.
    assert.notEqual(seen.token(), clicked, 'the page has taken the bubble away');
    // Another second later people have had time to see what they click on, and the same click
    // counts.
    t.mock.timers.tick(1000);
    click();
    assert.equal(seen(), 'Call Ada');
  }
  reminder.dismiss();
});

test('what agents say and a reminder that nobody answers take turns', async t => {
  const { pet, shown, petWindows, desktop } = setUp(t);
  pet.showDefaultPet();
  await shown();
  desktop.focusWindow(undefined);
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  const seen = watchWords(t, petWindows);
  // Moves in steps of one second, so that a turn which ends can start the next one's time before
  // the clock goes on.
  const inSeconds = (seconds: number) => {
    for (let passed = 0; passed < seconds; passed++) t.mock.timers.tick(1000);
    return seen();
  };
  pet.pluginBubbles.show('post', openReminder, nobodyClicks);
  // In seconds from here: the reminder has 0 to 4, the first words 4 to 9, the second 9 to 13.
  // Then the reminder is back until 17, when the last words come.
  pet.applyExternalPetSay('I found the slow query', undefined, { speaker: 1 });
  assert.equal(seen(), 'Call Ada');
  assert.equal(inSeconds(4), 'I found the slow query');
  // Said at 4, but the words on stage keep their turn. They are still there at 7 and give way by
  // 9.
  pet.applyExternalPetSay('All green', undefined, { speaker: 2 });
  assert.equal(inSeconds(3), 'I found the slow query');
  assert.equal(inSeconds(2), 'All green');
  assert.equal(inSeconds(4), 'Call Ada');
  // Said just as the reminder has returned, so it waits the same four seconds as at the beginning.
  pet.applyExternalPetSay('Two files left', undefined, { speaker: 1 });
  assert.equal(inSeconds(3), 'Call Ada');
  assert.equal(inSeconds(1), 'Two files left');
});

test('what people have just asked a plugin for is told at once, and all else is back after it', async t => {
  const { pet, shown, petWindows } = setUp(t);
  pet.showDefaultPet();
  await shown();
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  const seen = watchWords(t, petWindows);
  // `isWished` marks an answer to something people have just done, and that puts it before an
  // agent's question.
  const note = { text: 'Got it: 5:12 PM', durationMs: 4000, isWished: true } as const;
  pet.pluginBubbles.show('post', openReminder, nobodyClicks);
  pet.applyExternalPetSay('Shall I delete it?', 'waiting', { session: 'shop' });
  // In the first round the question is on stage, and `idle` at the end of the round takes it away.
  // The second round has the reminder on stage instead.
  for (const before of ['waiting: Shall I delete it?', 'Call Ada']) {
    assert.equal(seen(), before);
    pet.pluginBubbles.show('post', note, nobodyClicks);
    assert.equal(seen(), 'Got it: 5:12 PM');
    t.mock.timers.tick(4000);
    assert.equal(seen(), before);
    pet.applyExternalPetStatusReaction('idle', { session: 'shop' });
  }
});

test('how another agent’s work went takes no question away for longer than it is seen', async t => {
  const { pet, shown, lines } = setUp(t);
  pet.showDefaultPet();
  await shown();
  const badge = () => lines.findLast(({ message }) => message === 'refresh content')?.fields?.badge;
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const silent = { onAction() {}, onSubmit() {}, onDismiss() {} };
  pet.pluginBubbles.show('post', { text: 'The bus leaves', sticky: true, priority: 'urgent' }, silent);
  pet.applyExternalPetSay('Shall I delete it?', 'waiting', { session: 'shop' });
  t.mock.timers.tick(10_000);
  pet.setDefaultPetPanelState('compact-chat');
  // Arrives while the chat covers the bubbles, so the badge still shows the question. The success
  // is kept for the moment when it can be seen.
  pet.applyExternalPetReaction('success', { session: 'blog' });
  assert.equal(badge(), 'waiting');
  pet.setDefaultPetPanelState('collapsed');
  assert.equal(badge(), 'success');
  // Its time ran from the closing of the panel. Once it is over, the question of the other session
  // has its badge again.
  t.mock.timers.tick(10_000);
  assert.equal(badge(), 'waiting');
});

test('a paused pet refuses to speak and says so', async t => {
  const { pet, shown, stage } = setUp(t);
  pet.showDefaultPet();
  await shown();
  pet.setDefaultPetPaused(true);
  // The caller learns the reason from the result and can try again later, as is done here after
  // the pause.
  assert.deepEqual(pet.applyExternalPetSay('Hello'), { shown: false, reason: 'paused' });
  pet.setDefaultPetPaused(false);
  assert.deepEqual(pet.applyExternalPetSay('Hello'), { shown: true });
  await until(() => stage().includes('Hello'));
});

test('a picture’s link opens once, when its own bubble is clicked away', async t => {
  const { pet, shown, stage, desktop, window, opened } = setUp(t);
  pet.showDefaultPet();
  await shown();
  const tokenOf = (html: string) => /data-dismiss-token="(\d+)"/.exec(html)?.[1] as string;
  pet.applyExternalPetSay('Look');
  await until(() => stage().includes('Look'));
  // Belongs to the bubble with `Look`. By the time it is sent, the picture has taken that place,
  // so it must neither close the picture nor open its link.
  const outdated = tokenOf(stage());
  pet.applyExternalPetShowMedia({ mediaPath: '/tmp/chart.png', clickUrl: 'https://example.org/chart' });
  await until(() => stage().includes('chart.png'));
  desktop.notify(window().page, bubbleDismissed, outdated);
  assert.deepEqual(opened, []);
  const token = tokenOf(stage());
  desktop.notify(window().page, bubbleDismissed, token);
  // The same click twice, as from an impatient hand. The token is used up by the first, so the
  // link isn't opened again.
  desktop.notify(window().page, bubbleDismissed, token);
  await until(() => !stage().includes('chart.png'));
  assert.deepEqual(opened, ['https://example.org/chart']);
});

test('the voice speaks over an agent, whose words stay and whose status returns', async t => {
  const { pet, shown, stage } = setUp(t);
  pet.showDefaultPet();
  await shown();
  pet.applyExternalPetSay('Reading', 'thinking');
  // The voice replaces the badge and leaves the words. When its activity ends, the agent's own
  // status has to reappear, so it must be kept meanwhile.
  pet.setDefaultPetVoiceActivity('waiting');
  await until(() => stage().includes('Reading') && !stage().includes('Thinking'));
  pet.setDefaultPetVoiceActivity(undefined);
  await until(() => stage().includes('Thinking'));
});

test('what it answers its user comes before a reminder, an agent and a pause, and they come after it', async t => {
  const { pet, shown, stage } = setUp(t);
  pet.showDefaultPet();
  await shown();
  const silent = { onAction() {}, onSubmit() {}, onDismiss() {} };
  const stretch = { text: 'Stretch', sticky: true, priority: 'urgent' } as const;
  pet.pluginBubbles.show('reminders', stretch, silent);
  const read = new AbortController();
  pet.sayToUser('It is ten', { signal: read.signal, durationMs: 600_000 });
  pet.applyExternalPetSay('All tests pass');
  // The pause comes while the answer is being read. It silences agents, but not what the user has
  // asked for.
  pet.setDefaultPetPaused(true);
  await until(() => stage().includes('It is ten') && !stage().includes('Stretch'));
  // Aborting the signal ends the answer long before its ten minutes, and the reminder that stood
  // behind it returns.
  read.abort();
  await until(() => stage().includes('Stretch'));
  // The pet is hidden and still paused now. An answer to its user brings it back all the same.
  pet.hideDefaultPet();
  pet.sayToUser('It is eleven');
  await shown();
});

test('why it has no answer stays until somebody has read it, and only lets others speak meanwhile', async t => {
  const { pet, shown, stage, window, desktop } = setUp(t);
  pet.showDefaultPet();
  await shown();
  // With `stays`, the duration is no end but the time after which others may speak. One
  // millisecond lets the agent in almost at once.
  pet.sayToUser('My model is gone', { stays: true, durationMs: 1 });
  const read = new AbortController();
  pet.applyExternalPetSay('All tests pass', undefined, { signal: read.signal, durationMs: 600_000 });
  await until(() => stage().includes('All tests pass'));
  read.abort();
  // The agent's words are over, and the answer is back. It leaves only with the click below.
  await until(() => stage().includes('My model is gone'));
  const [, token = ''] = /data-dismiss-token="([^"]+)"/.exec(stage()) ?? [];
  desktop.notify(window().page, bubbleDismissed, token);
  await until(() => !stage().includes('My model is gone'));
});

test('each answer that stays has all of its own time before others speak', async t => {
  const { pet, shown, stage } = setUp(t);
  pet.showDefaultPet();
  await shown();
  t.mock.timers.enable({ apis: ['setTimeout'] });
  let turn = new AbortController();
  pet.applyExternalPetSay('All tests pass', undefined, { durationMs: 600_000 });
  // With the second added below, the answers stand for 41, 51, 71 and 2 seconds. Had the second
  // gone on with the time of the first, it would be at 92 of its 60 seconds and the agent would be
  // seen. Only the third outlasts its own time.
  for (const [text, seconds, seen] of [
    ['My model is gone', 40, 'My model is gone'],
    ['It is still gone', 50, 'It is still gone'],
    ['Nobody knows why', 70, 'All tests pass'],
    ['It is back', 1, 'It is back'],
  ] as const) {
    // As with a new turn of a talk, the earlier answer is withdrawn before the next is given.
    turn.abort();
    turn = new AbortController();
    pet.sayToUser(text, { signal: turn.signal, stays: true, durationMs: 60_000 });
    t.mock.timers.tick(seconds * 1000);
    // The page hears of it a moment later.
    t.mock.timers.tick(1000);
    await new Promise(setImmediate);
    assert.ok(stage().includes(seen), seen);
  }
});

test('the pet comes back to where it was left, on the screen that still exists', async t => {
  // This place is beyond both screens, which end at 3840. It is brought to the nearest x that is
  // allowed: 1678 on a screen, plus 1920 for the second, gives 3598. The height is fine as it is.
  const { pet, shown, place } = setUp(t, { defaultPet: { position: { x: 5000, y: 200 } } });
  pet.showDefaultPet();
  await shown();
  assert.deepEqual(place(), { x: 3598, y: 200 });
});

test('an unplugged screen gives its pet back, and gets it again when it returns', async t => {
  const { pet, shown, place, desktop, platform, state, window } = setUp(t);
  pet.showDefaultPet();
  await shown();
  desktop.moveWindow(window(), { x: 2500, y: 300 });
  pet.hideDefaultPet();
  pet.showDefaultPet();
  await shown();
  // Kept before the display goes, because `reclamp` needs it afterwards and it is no longer in the
  // list.
  const [, right] = platform.displays.all() as [Display, Display];
  desktop.removeDisplay('right');
  pet.reclamp('display-removed', right);
  // Moved just far enough to fit on the left screen. The place on the other one is remembered and
  // not overwritten by this.
  assert.deepEqual(place(), { x: 1678, y: 300 });
  desktop.addDisplay(right);
  pet.reclamp('display-added', right);
  assert.deepEqual(place(), { x: 2500, y: 300 });
  // A reset also drops what was remembered of displays: the stored state holds the corner and
  // nothing more.
  pet.resetDefaultPetToInitialPosition();
  assert.deepEqual(place(), { x: 1556, y: 596 });
  assert.deepEqual(state.getDefaultPetPositionState(), { position: { x: 1556, y: 596 } });
});

test('a full disk keeps the pet from nothing', async t => {
  const { pet, shown, state, lines, desktop, window } = setUp(t);
  // Both ways of storing fail from here on. Showing, moving, hiding and closing must each get
  // through in spite of the error.
  for (const change of ['recordDefaultPetPosition', 'updatePreferences'] as const)
    t.mock.method(state, change, () => {
      throw new Error('disk full');
    });
  pet.showDefaultPet();
  await shown();
  desktop.moveWindow(window(), { x: 100 });
  // The move is stored later than it happens, so the test waits for the log entry that reports the
  // failure.
  await until(() => lines.some(({ message }) => message === 'position not saved'));
  pet.hideDefaultPet();
  assert.ok(!pet.isDefaultPetVisible());
  pet.close();
  assert.equal(pet.getDefaultPetWindow(), undefined);
});

test('a plugin moves the pet as far as it may, one move at a time', async t => {
  const { pet, shown, place, desktop, window } = setUp(t);
  pet.showDefaultPet();
  await shown();
  desktop.moveWindow(window(), { x: 600, y: 100 });
  // The way wanted is 500 px long, and 160 is the most a plugin gets. Both parts shrink by 0.32,
  // to 96 and 128, so the direction stays and the pet arrives at 696, 228.
  const going = pet.applyExternalPetMoveBy({ x: 300, y: 400, durationMs: 250 });
  // The second move is refused at once instead of queued, and the first goes on undisturbed.
  assert.deepEqual(await pet.applyExternalPetMoveBy({ x: 9, y: 9 }), {
    moved: false,
    reason: 'already-moving',
  });
  assert.deepEqual(await going, { moved: true });
  assert.deepEqual(place(), { x: 696, y: 228 });
  for (const x of [0, Number.NaN])
    assert.equal((await pet.applyExternalPetMoveBy({ x, y: 0 })).reason, 'invalid-distance');
});

test('a pet finds home from wherever it is', async t => {
  const { pet, shown, place, desktop, window } = setUp(t);
  pet.showDefaultPet();
  await shown();
  desktop.moveWindow(window(), { x: 100, y: 100 });
  // The way home is far longer than the 160 px of a plugin's move, and isn't cut short.
  assert.deepEqual(await pet.applyExternalPetMoveToHome(), { moved: true });
  assert.deepEqual(place(), { x: 1556, y: 596 });
});

test('a wander gives way to a move, and is stopped by a pause but not by an agent', async t => {
  const { pet, shown, place, desktop, window } = setUp(t);
  pet.showDefaultPet();
  await shown();
  desktop.moveWindow(window(), { x: 600, y: 300 });
  const wandering = pet.applyExternalPetWander({ durationMs: 1500 });
  // A wander isn't worth refusing a move for. It ends early and still counts as moved.
  assert.deepEqual(await pet.applyExternalPetMoveBy({ x: 100, y: 0, durationMs: 250 }), { moved: true });
  assert.deepEqual(await wandering, { moved: true });
  const halted = pet.applyExternalPetWander();
  pet.setDefaultPetPaused(true);
  assert.deepEqual(await halted, { moved: false, reason: 'paused' });
  pet.setDefaultPetPaused(false);
  const before = place();
  // The distance is held to 160 px as with a move. The check allows 2 px because the window's
  // place need not match the length exactly.
  const further = pet.applyExternalPetWander({ distance: 1000, durationMs: 250 });
  // The same words would stop a move that a plugin asked for, but a wander goes on below them.
  pet.applyExternalPetSay('Tests pass');
  assert.deepEqual(await further, { moved: true });
  const way = Math.hypot(place().x - before.x, place().y - before.y);
  assert.ok(Math.abs(way - 160) < 2, `it went ${way} px`);
});

test('a pet in the hand stays there while displays come and go', async t => {
  const { pet, shown, place, desktop, platform, motion, window } = setUp(t);
  pet.showDefaultPet();
  await shown();
  desktop.moveWindow(window(), { x: 2500, y: 300 });
  const [, right] = platform.displays.all() as [Display, Display];
  // The hand holds the window 100 px from its left and its top. That distance stays, so dragging
  // to 1800, 400 puts it at 1700, 300.
  motion.drags.startDrag(window(), { x: 2600, y: 400 });
  desktop.removeDisplay('right');
  pet.reclamp('display-removed', right);
  // The screen below it is gone, yet nothing pulls it out of the hand.
  assert.deepEqual(place(), { x: 2500, y: 300 });
  motion.drags.dragTo(window(), { x: 1800, y: 400 });
  assert.deepEqual(place(), { x: 1700, y: 300 });
  motion.drags.endDrag(window(), { gravityEnabled: false, bounciness: 0.5, floorFriction: 0.3 }, []);
  // 1700 is 22 px too far right for this screen. That is put right only once the pet has been let
  // go.
  await until(() => place().x === 1678);
});

const urgent = { text: 'Tea is ready', priority: 'urgent' } as const;
/** A letter that somebody has taken, to choose. */
const openReminder: PluginBubbleDescriptor = {
  text: 'Call Ada',
  sticky: true,
  priority: 'urgent',
  actions: [{ id: 'done', label: 'Done', style: 'primary' }],
};

/** What the pet's bubble says: a plugin's stands before its own. */
function watchWords(t: TestContext, petWindows: Pick<PetWindows, 'loadDefaultPetContent'>) {
  // No replacement is given, so the real method still runs and the calls are merely recorded.
  const { mock } = t.mock.method(petWindows, 'loadDefaultPetContent');
  const content = () => mock.calls.at(-1)?.arguments[1];
  const seen = () => {
    const { pluginBubbles, display, badge, question } = content() ?? {};
    if (pluginBubbles?.transient) return pluginBubbles.transient.bubble.text;
    return [badge, display?.message ?? question].filter(Boolean).join(': ');
  };
  // The token is read anew on each call, since it changes with what is on stage.
  return Object.assign(seen, { token: () => content()?.dismissToken ?? '' });
}

const nobodyClicks = { onAction() {}, onSubmit() {}, onDismiss() {} };

for (const [what, reason] of [
  ['an agent’s message', 'transient-display'],
  ['a reminder', 'transient-display'],
  ['a pause', 'paused'],
  ['the end of its plugin', 'stopped'],
] as const)
  test(`${what} stops a plugin’s move where it is`, async t => {
    const { pet, shown, place, window } = setUp(t);
    pet.showDefaultPet();
    await shown();
    const start = place();
    const plugin = new AbortController();
    const going = pet.applyExternalPetMoveBy({ x: -160, y: 0, durationMs: 1500, signal: plugin.signal });
    // Acts on the first step of the move, so the interruption falls in the middle of the way. It
    // unsubscribes first, or each further step would act again.
    const stop = window().on('move', () => {
      stop();
      if (reason === 'stopped') plugin.abort();
      else if (reason === 'paused') pet.setDefaultPetPaused(true);
      else if (what === 'a reminder') pet.pluginBubbles.show('post', urgent, nobodyClicks);
      else pet.applyExternalPetSay('Tests pass');
    });
    assert.deepEqual(await going, { moved: false, reason });
    // The whole way would end exactly 160 px to the left. Standing further right proves that it
    // was cut short.
    assert.ok(place().x > start.x - 160);
    // What stopped the move is still there and refuses the next one for the same reason. An
    // aborted signal concerns just its own move, so that case is left out.
    if (reason !== 'stopped') assert.equal((await pet.applyExternalPetWander()).reason, reason);
  });

test('whoever hides the pet for the first time reads how it comes back', async t => {
  const { pet, shown, notes } = setUp(t);
  // The first round hides a paused pet, which makes a clean screen, and no note comes. That round
  // doesn't use up the note: it comes in the second, and the third adds none.
  for (const paused of [true, false, false]) {
    pet.showDefaultPet();
    await shown();
    pet.setDefaultPetPaused(paused);
    pet.hideDefaultPet();
    assert.equal(notes.length, paused ? 0 : 1);
  }
});

test('a pet that visits another computer stays there for all but its user', async t => {
  const { pet, shown, stage, visit } = setUp(t);
  pet.showDefaultPet();
  await shown();
  pet.hideDefaultPetForVisit();
  await until(() => !pet.isDefaultPetVisible());
  // The test says by hand that the pet has arrived at the other computer. Hiding it for the visit
  // doesn't set this.
  visit(true);
  assert.ok(pet.isDefaultPetElsewhere());
  // Refused without a reason, unlike in a pause. The status is remembered all the same, as the end
  // of this test shows.
  assert.deepEqual(pet.applyExternalPetSay('Tests pass', 'thinking'), { shown: false });
  assert.equal(pet.summonDefaultPet(), undefined);
  await new Promise(setImmediate);
  assert.equal(pet.isDefaultPetVisible(), false);
  assert.ok(pet.mayAnythingAppear(), 'it isn’t hidden');
  pet.showDefaultPet();
  await shown();
  // `visit(true)` still holds here, so a pet that is visible on this desktop counts as being here
  // whatever the visit says.
  assert.equal(pet.isDefaultPetElsewhere(), false);
  // The status is still true when the pet comes back, but the words were refused and must not turn
  // up late.
  await until(() => stage().includes('Thinking') && !stage().includes('Tests pass'));
});

test('a pet to which somebody writes, or that is in the hand, makes no visits', async t => {
  const { pet, shown, motion, window } = setUp(t);
  pet.showDefaultPet();
  await shown();
  // Asks for a visit each time and then looks at whether the window is on its way out. A refusal
  // gives no other sign.
  const isLeaving = () => {
    pet.hideDefaultPetForVisit();
    return motion.crossings.isLeaving(window());
  };
  pet.setDefaultPetPanelState('compact-chat');
  assert.deepEqual([isLeaving(), pet.getDefaultPetPanelState()], [false, 'compact-chat']);
  pet.setDefaultPetPanelState('collapsed');
  motion.drags.startDrag(window(), { x: 0, y: 0 });
  assert.equal(isLeaving(), false);
  // Forgetting the drag ends it without letting the pet fall or settle, so the last request finds
  // it at rest.
  motion.drags.forgetDrag(window());
  assert.equal(isLeaving(), true);
});

for (const end of ['hideDefaultPet', 'close'] as const)
  test(`what a pet has answered goes with it: ${end}`, async t => {
    const { pet, shown, stage } = setUp(t);
    pet.showDefaultPet();
    await shown();
    pet.sayToUser('My model is gone', { stays: true });
    await until(() => stage().includes('My model is gone'));
    // An answer that stays would otherwise be there again with the next show, long after its talk.
    pet[end]();
    pet.showDefaultPet();
    await shown();
    await until(() => !stage().includes('My model is gone'));
  });

// 48 seconds are still close enough for hiding and pausing to count as one wish, and two minutes
// are too far apart. The limit lies between them.
for (const [minutes, isHidden] of [
  [0.8, true],
  [2, false],
] as const)
  test(`a pause ${minutes} minutes after the pet was hidden ${isHidden ? 'belongs to that' : 'leaves it where news have brought it'}`, async t => {
    const { pet, shown } = setUp(t);
    pet.showDefaultPet();
    await shown();
    // Only the date is mocked, so the timers that waiting for the page may need keep running.
    t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
    pet.hideDefaultPet();
    t.mock.timers.tick(minutes * 60_000);
    pet.applyExternalPetReaction('testing');
    await shown();
    // In both cases the pet is on the screen again because of the agent. Whether it goes depends
    // just on how long ago it was hidden.
    pet.setDefaultPetPaused(true);
    assert.equal(pet.isDefaultPetVisible(), !isHidden);
  });

test('a pet that comes has others make way once, and tells its user at once what it has heard', async t => {
  const { pet, shown, motion } = setUp(t);
  const makeWay = t.mock.method(motion.company, 'makeWayFor');
  // Starts a run from the edge to this place. The user's call below comes while it is still
  // running.
  pet.showDefaultPetForVisit({ x: 1580, y: 300 });
  const told: string[] = [];
  pet.tellOnceHome(() => told.push('home'));
  pet.showDefaultPet();
  assert.deepEqual(told, ['home'], 'who calls it doesn’t wait for its run');
  await shown();
  pet.applyExternalPetReaction('testing');
  // Being called during the run, and an agent's news after it, bring no new arrival, so the others
  // aren't moved a second time.
  assert.equal(makeWay.mock.callCount(), 1);
});

test('a pet that runs in from another computer tells what it has heard once it is here', async t => {
  const { pet, stage, place, platform, window } = setUp(t);
  // Without a place to run from, this doesn't open a pet that nobody has shown yet. The next
  // request has one but meets a pause. So there is no window after either.
  pet.showDefaultPetForVisit();
  pet.setDefaultPetPaused(true);
  pet.showDefaultPetForVisit({ x: 1580, y: 300 });
  assert.equal(
    platform.windows.all().length,
    0,
    'a hidden one doesn’t come by itself, nor to a clean screen',
  );
  pet.setDefaultPetPaused(false);
  pet.showDefaultPetForVisit({ x: 1580, y: 300 });
  const told: string[] = [];
  pet.tellOnceHome(() => told.push('home'));
  // Taken as shown, although the pet is still outside the left edge at this moment. The words are
  // rendered when it has come in.
  assert.deepEqual(pet.applyExternalPetSay('Tests pass'), { shown: true });
  assert.deepEqual([told, window().getBounds().x < 0], [[], true]);
  await until(() => stage().includes('Tests pass'));
  // What `tellOnceHome` was given has waited for the end of the run, and was told once.
  assert.deepEqual([told, place().x > 1000], [['home'], true]);
});

test('a practice that is over makes way for a question, and one that goes on doesn’t', async t => {
  const { pet, shown } = setUp(t);
  pet.showDefaultPet();
  await shown();
  pet.openDefaultPetSession();
  // A question during a practice doesn't close it, for people are still busy with it.
  pet.setDefaultPetWork({ reaction: 'waiting' });
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-session');
  // While paused, the end of the practice closes nothing, since the question couldn't be shown
  // then anyway. Told again after the pause, it makes room.
  pet.setDefaultPetPaused(true);
  pet.setDefaultPetSessionOver(true);
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-session');
  pet.setDefaultPetPaused(false);
  pet.setDefaultPetSessionOver(true);
  assert.equal(pet.getDefaultPetPanelState(), 'collapsed');
});

test('why the model doesn’t answer leads to where it can be mended, and goes when the chat tells it', async t => {
  const { pet, shown, stage, desktop, window, opened } = setUp(t);
  pet.showDefaultPet();
  await shown();
  // `isOfModel` adds the button that leads to the providers. The second answer below lacks it and
  // still goes when the chat opens.
  pet.sayToUser('My model is gone', { isOfModel: true, stays: true });
  await until(() => stage().includes('My model is gone'));
  assert.match(stage(), /data-bubble-action="providers"/);
  const [, token = ''] = /data-dismiss-token="([^"]+)"/.exec(stage()) ?? [];
  desktop.notify(window().page, bubbleAction, token, 'providers');
  assert.deepEqual(opened, ['providers']);
  pet.sayToUser('It is still gone', { stays: true });
  await until(() => stage().includes('It is still gone'));
  // The small chat doesn't repeat the reason, so opening and closing it must leave the answer
  // there. The large one does, and takes it away.
  for (const state of ['compact-chat', 'collapsed'] as const) pet.setDefaultPetPanelState(state);
  pet.refresh();
  await new Promise(setImmediate);
  assert.ok(stage().includes('It is still gone'), 'only the chat itself tells it, too');
  pet.setDefaultPetPanelState('expanded-chat');
  pet.setDefaultPetPanelState('collapsed');
  await until(() => !stage().includes('It is still gone'));
});

test('people see of which project an agent speaks, and how often they are asked how they are', async t => {
  const { pet, shown, stage } = setUp(t);
  pet.showDefaultPet();
  await shown();
  pet.setDefaultPetDueCheckIns(2);
  await until(() => stage().includes('Check-in, 2 due'));
  pet.setDefaultPetDueCheckIns(0);
  await until(() => !stage().includes('Check-in'));
  pet.applyExternalPetSay('Tests pass', 'success', { project: 'garden' });
  await until(() => stage().includes('garden'));
  // The project belongs to the latest news, not to the pet: the new one replaces the old.
  pet.applyExternalPetReaction('thinking', { project: 'kitchen' });
  await until(() => stage().includes('kitchen') && !stage().includes('garden'));
  // Words without a reaction or a project clear both of the earlier ones, or they would seem to
  // come from the kitchen.
  pet.applyExternalPetSay('All is clean');
  await until(() => stage().includes('All is clean') && !stage().includes('Thinking'));
});

test('a pet is found where it was when the program ended', async t => {
  const { pet, shown, desktop, window, state, place, platform } = setUp(t);
  pet.showDefaultPet();
  await shown();
  desktop.moveWindow(window(), { x: 700, y: 200 });
  // Closing stores the place at once. Waiting for the usual delayed storing would lose the last
  // move.
  pet.close();
  assert.deepEqual(state.getDefaultPetPositionState().position, { x: 700, y: 200 });
  pet.showDefaultPet();
  assert.deepEqual(pet.getDefaultPetVisitPosition(), { x: 700, y: 200 });
  pet.resetDefaultPetToInitialPosition();
  const corner = { x: 1556, y: 596 };
  assert.deepEqual(place(), corner);
  // Nor does a game's resolution bring back where it was before.
  const [left] = platform.displays.all() as [Display];
  // The corner lies outside this small screen, so the pet has to move while it lasts. When the
  // full size is back it must return to the corner, and not to 700, 200 from before the reset.
  const small = { x: 0, y: 0, width: 1024, height: 768 };
  for (const { bounds, workArea } of [{ bounds: small, workArea: small }, left]) {
    desktop.changeDisplay('left', { bounds, workArea });
    pet.reclamp('display-metrics-changed', left);
  }
  assert.deepEqual(place(), corner);
});

test('only a pet that is there makes a sound', async t => {
  const { pet, shown, window, desktop } = setUp(t);
  const chime = { source: 'named', name: 'chime', volume: 1 } as unknown as PetAudioPayload;
  // There is no window yet. Playing reports false, and stopping must get through without one as
  // well.
  assert.equal(pet.playOnDefaultPet(chime), false);
  pet.stopPlayingOnDefaultPet();
  pet.showDefaultPet();
  await shown();
  assert.equal(pet.playOnDefaultPet(chime), true);
  assert.equal(desktop.sentTo(window().page, playAudio).length, 1);
  pet.stopPlayingOnDefaultPet();
  assert.equal(desktop.sentTo(window().page, stopAudio).length, 1);
});

for (const move of ['applyExternalPetWander', 'applyExternalPetMoveToHome'] as const)
  test(`${move} ends with its plugin, and a pet that isn’t there doesn’t move`, async t => {
    const { pet, shown, desktop, window } = setUp(t);
    // Before the first show there is no window at all. After hiding there is one that can't be
    // seen, and the reason differs: `hidden`.
    assert.deepEqual(await pet[move](), { moved: false, reason: 'no-window' });
    pet.showDefaultPet();
    await shown();
    desktop.moveWindow(window(), { x: 300, y: 300 });
    const plugin = new AbortController();
    const going = pet[move]({ signal: plugin.signal });
    // Ends the plugin on the first step, so the walk is surely under way when its signal aborts.
    const stop = window().on('move', () => {
      stop();
      plugin.abort();
    });
    assert.deepEqual(await going, { moved: false, reason: 'stopped' });
    pet.hideDefaultPet();
    assert.equal((await pet[move]()).reason, 'hidden');
  });

test('a pet in the hand goes where its user takes it, and plugins hear of that', async t => {
  const { pet, shown, desktop, window, events, motion } = setUp(t);
  pet.showDefaultPet();
  await shown();
  // The desktop's own pointer is moved along with each message, as it would be under a real hand.
  desktop.movePointer({ x: 1700, y: 800 });
  desktop.notify(window().page, petDragStart, { screenX: 1700, screenY: 800 });
  // The user's hand goes before a plugin, which is told why it was refused. The refused move
  // leaves no trace among the events.
  assert.deepEqual(await pet.applyExternalPetMoveBy({ x: 9, y: 9 }), { moved: false, reason: 'dragging' });
  desktop.movePointer({ x: 1600, y: 800 });
  desktop.notify(window().page, petDragMove, { screenX: 0, screenY: 0 });
  desktop.notify(window().page, petDragEnd);
  assert.ok(!motion.drags.isPetWindowDragging(window()));
  desktop.notify(window().page, petEvent, 'pet:clicked', { button: 'left' });
  assert.deepEqual(events, [
    ['default', 'pet:dragStart', {}],
    ['default', 'pet:dragEnd', {}],
    ['default', 'pet:clicked', { button: 'left' }],
  ]);
});

test('what its asker has taken back is never said, and each word stays for the time it was given', async t => {
  const { pet, shown, renders } = setUp(t);
  pet.showDefaultPet();
  await shown();
  // A signal that has aborted before the call. Listening for its abort would come too late, so it
  // has to be checked first, and nothing is rendered.
  const gone = AbortSignal.abort();
  assert.deepEqual(pet.applyExternalPetSay('Too late', undefined, { signal: gone }), { shown: false });
  assert.equal(renders(), 0);
  t.mock.timers.enable({ apis: ['setTimeout'] });
  pet.applyExternalPetSay('Short', undefined, { durationMs: 60_000 });
  const begun = renders();
  t.mock.timers.tick(59_999);
  assert.equal(renders(), begun);
  t.mock.timers.tick(1);
  assert.equal(renders(), begun + 1);
});

test('a sleeping pet shows nothing of a talk, and one at rest has nothing to show', async t => {
  const { pet, shown, lines } = setUp(t);
  pet.showDefaultPet();
  await shown();
  const badge = () => lines.findLast(({ message }) => message === 'refresh content')?.fields?.badge;
  pet.applyExternalPetStatusReaction('editing');
  // The voice covers the agent's status, and its `idle` uncovers it again. An agent's `idle`
  // leaves no badge at all.
  pet.setDefaultPetVoiceActivity('thinking');
  assert.equal(badge(), 'thinking');
  pet.setDefaultPetVoiceActivity('idle');
  assert.equal(badge(), 'editing');
  pet.applyExternalPetStatusReaction('idle');
  assert.equal(badge(), undefined);
  pet.setDefaultPetPaused(true);
  pet.setDefaultPetVoiceActivity('thinking');
  pet.setDefaultPetVoiceTerminalFeedback('success');
  assert.equal(badge(), undefined);
  pet.setDefaultPetPaused(false);
  pet.setDefaultPetVoiceActivity('thinking');
  // Going to sleep drops what the voice was at, so waking up alone doesn't bring back the thinking
  // from before.
  for (const paused of [true, false]) pet.setDefaultPetPaused(paused);
  pet.refresh();
  assert.equal(badge(), undefined, 'a pause ends what the voice was at');

  t.mock.timers.enable({ apis: ['setTimeout'] });
  // The error comes at 0 and the success at 2000. The clock then stands at 4000, past 2500, when
  // the error would have ended. Its timer must not take the success away, which has its own 2500
  // ms until 4500.
  for (const outcome of ['error', 'success'] as const) {
    pet.setDefaultPetVoiceTerminalFeedback(outcome);
    t.mock.timers.tick(2000);
  }
  assert.equal(badge(), 'success');
  t.mock.timers.tick(500);
  assert.equal(badge(), undefined);
});

test('whoever needs the pet for a panel gets it, hidden or not, unless pets sleep', async t => {
  const { pet, shown, lines, platform } = setUp(t);
  const calls = () => lines.filter(({ message }) => message === 'show requested').length;
  pet.setDefaultPetPaused(true);
  assert.equal(pet.summonDefaultPet(), undefined);
  pet.setDefaultPetPaused(false);
  // Unlike the bubbles of an agent, a panel needs the window itself, so it is created here and
  // handed back.
  const window = pet.summonDefaultPet();
  assert.ok(window);
  await shown();
  const before = calls();
  assert.equal(pet.summonDefaultPet(), window);
  // The pet is there already: the same window comes back, and no further show is asked for.
  assert.equal(calls(), before);
  pet.hideDefaultPet();
  pet.setDefaultPetPaused(true);
  assert.equal(pet.summonDefaultPet(), undefined, 'its window is there, and hidden');
  pet.close();
  // Closing destroys the window, whereas hiding has kept it for the next show.
  assert.deepEqual([window.isDestroyed(), platform.windows.all().length], [true, 0]);
});

test('other displays and other looks are followed at once', async t => {
  const { pet, shown, renders, trayMenus, desktop, window, place, platform } = setUp(t);
  const [left, right] = platform.displays.all() as [Display, Display];
  pet.showDefaultPet();
  await shown();
  trayMenus.length = 0;
  pet.refresh();
  assert.ok(trayMenus.length > 0);
  const before = renders();
  pet.reclamp('display-metrics-changed', left);
  // Its place still fits, but other metrics may change how it looks, so it is rendered once more.
  assert.equal(renders(), before + 1);
  // It stands there already, wherever it last stood on that display.
  desktop.moveWindow(window(), { x: 2500, y: 300 });
  pet.hideDefaultPet();
  pet.showDefaultPet();
  await shown();
  desktop.moveWindow(window(), { x: 2700, y: 300 });
  pet.reclamp('display-added', right);
  assert.deepEqual(place(), { x: 2700, y: 300 });
});

for (const state of ['awake', 'asleep', 'on its way in'] as const)
  test(`what a pet is asked to say while it is ${state} goes with whoever asked`, async t => {
    const { pet, shown, stage } = setUp(t);
    if (state === 'on its way in') pet.showDefaultPetForVisit({ x: 1580, y: 300 });
    else pet.showDefaultPet();
    if (state !== 'on its way in') await shown();
    // One signal for the words and one for the bare reaction, so that ending the first can't end
    // the second by accident.
    const [words, look] = [new AbortController(), new AbortController()];
    pet.setDefaultPetPaused(state === 'asleep');
    // Asleep, the question is kept for later, and on the way in until the arrival. In both cases
    // the signal has to stay tied to it, or it would outlive its asker.
    pet.applyExternalPetSay('May I?', 'waiting', { signal: words.signal });
    pet.setDefaultPetPaused(false);
    pet.refresh();
    await until(() => stage().includes('May I?'));
    words.abort();
    // The badge goes with the words, because both came from the same request.
    await until(() => !stage().includes('May I?') && !stage().includes('Waiting'));
    pet.applyExternalPetReaction('waiting', { signal: look.signal });
    await until(() => stage().includes('Waiting'));
    look.abort();
    await until(() => !stage().includes('Waiting'));
  });

test('what waits for a pet to come home is forgotten when its user hides it on the way', async t => {
  const { pet, shown } = setUp(t);
  pet.showDefaultPetForVisit({ x: 1580, y: 300 });
  let told = 0;
  pet.tellOnceHome(() => told++);
  // Hiding cuts off the run, so the arrival never comes. The listener must be dropped then, or the
  // next show would tell old news.
  pet.hideDefaultPet();
  pet.showDefaultPet();
  await shown();
  assert.equal(told, 0);
});

test('whoever closes the pet’s window hides the pet', async t => {
  const { pet, shown, desktop, window } = setUp(t);
  pet.showDefaultPet();
  await shown();
  // Plays a close that comes from the desktop. It is turned into hiding, so the window survives
  // and can be shown again.
  desktop.closeWindow(window());
  assert.deepEqual([pet.isDefaultPetVisible(), window().isDestroyed()], [false, false]);
});

test('what people couldn’t read has its whole time once they can', async t => {
  const { pet, shown, desktop, window } = setUp(t);
  pet.showDefaultPet();
  await shown();
  desktop.focusWindow(undefined);
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const ended: string[] = [];
  const say = (text: string, more = {}) =>
    pet.pluginBubbles.show(
      'post',
      { text, durationMs: 5000, ...more },
      { ...nobodyClicks, onDismiss: () => ended.push(text) },
    );
  // Moves the clock and hands over which bubbles have ended since the last call, emptying the list
  // for the next.
  const pass = (ms: number) => {
    t.mock.timers.tick(ms);
    return ended.splice(0);
  };
  say('Stretch');
  // The answer covers `Stretch` for a minute. None of that counts, and its 5000 ms begin only when
  // the answer has gone.
  pet.sayToUser('It is ten', { durationMs: 60_000 });
  assert.deepEqual([pass(59_999), pass(1), pass(4999), pass(1)], [[], [], [], ['Stretch']]);

  say('Tea at four', { pin: true });
  // A practice covers even a pinned bubble, so its time stands still for that minute. With the
  // large chat it can be seen again, and its 5000 ms run.
  pet.openDefaultPetSession();
  assert.deepEqual(pass(60_000), [], 'a practice hides what is pinned');
  pet.setDefaultPetPanelState('expanded-chat');
  assert.deepEqual([pass(4999), pass(1)], [[], ['Tea at four']]);
  pet.setDefaultPetPanelState('collapsed');

  say('Your name?', { input: { id: 'name', type: 'text' } });
  // A bubble with a field doesn't run out while the pet's window has the focus, so nobody loses a
  // half-written answer. Without the focus it ends.
  desktop.focusWindow(window());
  assert.deepEqual(pass(5000), [], 'somebody may be writing');
  desktop.focusWindow(undefined);
  assert.deepEqual(pass(600_000), ['Your name?']);
});

test('a plugin’s move lasts as long as it wants, within reason, and none begins while the pet answers', async t => {
  const { pet, shown, motion } = setUp(t);
  pet.showDefaultPet();
  await shown();
  const lasted: unknown[] = [];
  // Replaces the walk itself and keeps its fourth argument, so the test reads the chosen durations
  // without waiting for them.
  t.mock.method(motion.engine, 'motionMoveTo', async (...[, , , options]: unknown[]) => {
    lasted.push((options as { durationMs: number }).durationMs);
    return true;
  });
  for (const durationMs of [1, 600, 600_000])
    for (const move of [pet.applyExternalPetWander, pet.applyExternalPetMoveBy])
      await move({ x: 50, y: 0, durationMs });
  // Each wish is used twice, for a wander and for a move. 1 is raised to 250, 600 is kept, and
  // 600,000 is lowered to 1500.
  assert.deepEqual(lasted, [250, 250, 600, 600, 1500, 1500]);
  pet.sayToUser('It is ten');
  assert.equal((await pet.applyExternalPetWander()).reason, 'transient-display');
});
