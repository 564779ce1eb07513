/*
 * Drives a pet's presentation through requests on a mocked clock, then compares what its page was
 * told, or what the getters return, with what people should see. Most tests follow one pattern:
 * set work, displays or badges for different agents and sessions, let time pass, and look at who
 * is on top. A stub policy keeps durations fixed and merges nothing, so waiting, queueing and
 * coming back are the presentation's own doing. Some tests add a seen time, which holds the clock
 * back while the pet is hidden or nobody is there.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import { createSeenTime, type SeenTime } from './seen-time';
import type { PetTransientPolicy } from './transient-display';
import { createPetTransientPresentation, type PetTransientPresentation } from './transient-presentation';

/** Every display lasts 5 s; "success" moves for 1.68 s of them, all else for as long as it shows. */
const policy: PetTransientPolicy = {
  // The newer request stands alone here, so older words that stay on screen in these tests weren't
  // kept by merging.
  mergePetTransientDisplay: (_current, next) => next,
  getTransientDisplayDurationMs: () => 5000,
  getTransientReactionAnimationMs: ({ reaction }) => (reaction === 'success' ? 1680 : undefined),
};

/** A pet on a clock of its own, and what its page was told to show. */
function present(t: TestContext, time?: SeenTime) {
  // The clock has to be mocked before the pet is made and sets its first timer. `setImmediate`
  // stays real, which lets a test wait for promises.
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  const told: string[] = [];
  // Each render leaves one entry, words first and then the badge: "Built,success", or "-,-" once
  // both are gone. `pet` is declared below, so this must not run before the presentation has been
  // created.
  const show = () =>
    told.push([pet.getDisplay()?.message, pet.getStatus()?.reaction].map(text => text ?? '-').join());
  const pet: PetTransientPresentation = createPetTransientPresentation({
    policy,
    ...(time && { time }),
    onRenderNeeded: show,
    onReactionIdle: () => told.push('still'),
  });
  return { pet, told, wait: (ms: number) => t.mock.timers.tick(ms) };
}

test('a success ends its cheer, then its badge together with its words', t => {
  const { pet, told, wait } = present(t);
  pet.setDisplay({ reaction: 'success', message: 'Built' });
  // This is the end of the stub's animation for "success", with 3320 ms of its display still to
  // come.
  wait(1680);
  // Whatever renders next would let it cheer again.
  assert.equal(pet.getDisplay()?.reaction, undefined);
  // Far more than the rest of the display, to show that words and badge go in a single render and
  // nothing follows.
  wait(60_000);
  assert.deepEqual(told, ['Built,success', 'still', '-,-']);
});

test('a busy badge outlives its display by two minutes, and a newer request starts both anew', t => {
  const { pet, told, wait } = present(t);
  pet.setDisplay({ reaction: 'thinking', message: 'Hm' });
  wait(4999);
  pet.setDisplay({ reaction: 'editing', message: 'Ah' });
  // 9998 ms have passed since the first request but 4999 since the second, so "Ah" is still there
  // only if its time began anew.
  wait(4999);
  assert.equal(pet.getDisplay()?.message, 'Ah');
  wait(120_000);
  assert.deepEqual(told, ['Hm,thinking', 'Ah,editing', '-,editing', '-,-']);
});

test('people can read what an agent is at, however fast it works, and wait for nothing that is for them', t => {
  const { pet, told, wait } = present(t);
  for (const reaction of ['thinking', 'editing', 'running'] as const) {
    pet.setWork({ reaction });
    // The three requests come at 0, 600 and 1200 ms, and at 1800 the first is still the only one
    // told. At 2000 the latest follows, and "editing" in between is never seen.
    wait(600);
  }
  assert.deepEqual(told, ['-,thinking']);
  wait(200);
  pet.setWork({ reaction: 'testing' });
  // `splice(0)` also empties the list, so the last assertion sees only what comes from here on.
  assert.deepEqual(told.splice(0), ['-,thinking', '-,running']);
  // "waiting" is meant for the user and doesn't wait its turn. It also displaces "testing", which
  // was still held back and is never told.
  pet.setWork({ reaction: 'waiting' });
  pet.setWork({ reaction: 'editing' });
  pet.setWork(undefined);
  wait(2000);
  assert.deepEqual(told, ['-,waiting', '-,editing', '-,-']);
});

test('a question can be read until it is answered, whatever else was said meanwhile', t => {
  const { pet, wait } = present(t);
  pet.setWork({ reaction: 'waiting' });
  pet.setDisplay({ reaction: 'waiting', message: 'Delete it?' });
  wait(5000);
  pet.setDisplay({ reaction: 'success', message: 'Built' });
  wait(300_000);
  assert.deepEqual([pet.getDisplay(), pet.getStatus()?.question], [undefined, 'Delete it?']);
  // Going back to work counts as the answer, so a later "waiting" starts without the old question.
  pet.setWork({ reaction: 'working' });
  pet.setWork({ reaction: 'waiting' });
  assert.equal(pet.getStatus()?.question, undefined);
});

test('who waits for the user is seen to wait, whatever agents are at meanwhile', t => {
  const { pet, wait } = present(t);
  const answered = new AbortController();
  // The words of a question end after 5 s, but the status keeps them, so either source counts as
  // readable.
  const shown = () => [pet.getStatus()?.reaction, pet.getDisplay()?.message ?? pet.getStatus()?.question];
  pet.setDisplay({ reaction: 'waiting', message: 'Delete it?' }, answered.signal);
  for (const reaction of ['editing', 'running'] as const) {
    pet.setWork({ reaction });
    pet.setDisplay({ reaction, agentPid: 1 });
    assert.deepEqual(shown(), ['waiting', 'Delete it?']);
    wait(5000);
  }
  // Words of another agent may cover the question for their time, while the badge goes on saying
  // that somebody waits.
  pet.setDisplay({ reaction: 'running', message: 'One test still fails', agentPid: 1 });
  assert.deepEqual(shown(), ['waiting', 'One test still fails']);
  wait(5000);
  // An outcome does take the badge, but for a while only: 10 s later the question is back.
  pet.setDisplay({ reaction: 'success', agentPid: 1 });
  assert.equal(shown()[0], 'success');
  wait(10_000);
  assert.deepEqual(shown(), ['waiting', 'Delete it?']);
  // The question ends with its signal, and what shows through is "running", the last work set in
  // the loop.
  answered.abort();
  assert.deepEqual(shown(), ['running', undefined]);
});

test('a question comes back once another session is done, and goes with its own next word', t => {
  const { pet, wait } = present(t);
  const shown = () => [pet.getStatus()?.reaction, pet.getStatus()?.question];
  pet.setDisplay({ reaction: 'waiting', message: 'Delete it?', session: 'shop' });
  pet.setDisplay({ reaction: 'waiting', message: 'Blue or green?', session: 'site' });
  assert.deepEqual(shown(), ['waiting', 'Blue or green?']);
  // The session's own next request answers its question. The one from "shop" stays below until
  // "site" has finished.
  pet.setDisplay({ reaction: 'editing', session: 'site' });
  assert.deepEqual(shown(), ['editing', undefined]);
  pet.setDisplay({ reaction: 'success', session: 'site' });
  wait(10_000);
  assert.deepEqual(shown(), ['waiting', 'Delete it?']);
  // An "idle" from one session must leave the question of another alone.
  pet.setStatusBadge('idle', undefined, 'site');
  assert.deepEqual(shown(), ['waiting', 'Delete it?']);
  pet.setDisplay({ reaction: 'success', session: 'shop' });
  wait(10_000);
  assert.deepEqual(shown(), [undefined, undefined]);
});

test('a failure stands above no other agent’s question, and comes back once that is answered', t => {
  const { pet, wait } = present(t);
  const shown = () => {
    const { reaction, project, question } = pet.getStatus() ?? {};
    const { message, reactionMessage } = pet.getDisplay() ?? {};
    return [reaction, project, message ?? reactionMessage ?? question];
  };
  const shop = { project: 'shop', agentPid: 1 };
  const site = { project: 'site', agentPid: 2 };
  const goesOn = new AbortController();
  pet.setWork({ reaction: 'waiting', ...shop });
  pet.setDisplay({ reaction: 'waiting', message: 'May I?', ...shop });
  // The failure may cover the question at first, until "shop" asks again below. Its signal serves
  // to withdraw it later.
  pet.setDisplay({ reaction: 'error', ...site }, goesOn.signal);
  assert.deepEqual(shown(), ['error', 'site', undefined]);
  wait(2000);
  pet.setDisplay({ reaction: 'waiting', ...shop });
  assert.deepEqual(shown(), ['waiting', 'shop', 'May I?']);
  wait(60_000);
  assert.deepEqual(shown(), ['waiting', 'shop', 'May I?']);
  // Both calls tell that "shop" goes on, which answers its question and uncovers the failure.
  pet.setWork({ reaction: 'editing', ...shop });
  pet.setDisplay({ reaction: 'editing', ...shop });
  assert.deepEqual(shown(), ['error', 'site', undefined]);
  // The failure had been seen for 2000 of its 5000 ms, so 4000 more are enough. A whole new
  // showing would still be running.
  wait(4000);
  assert.deepEqual(shown(), ['editing', 'shop', undefined]);

  pet.setDisplay({ reaction: 'error', ...site }, goesOn.signal);
  // Once its signal is aborted, a failure goes at once, without using up its time.
  goesOn.abort();
  assert.deepEqual(shown(), ['editing', 'shop', undefined]);

  // Seen to its end, it doesn't come back.
  pet.setDisplay({ reaction: 'error', message: 'No luck', ...site });
  wait(60_000);
  pet.setDisplay({ reaction: 'success', ...shop });
  wait(60_000);
  assert.deepEqual(shown(), ['editing', 'shop', undefined]);
});

test('nobody’s words stand under what another one is at, and how that went is seen after them', t => {
  const { pet, wait } = present(t);
  const shown = () => [pet.getHeading()?.reaction, pet.getDisplay()?.message];
  pet.setDisplay({ reaction: 'editing', message: 'Two files left', speaker: 1 });
  // Speaker 1 and agent 1 count as the same one, so the new work may head the words. Agent 2 below
  // is another one, and the heading falls back to the reaction that came with the words.
  pet.setWork({ reaction: 'testing', agentPid: 1 });
  assert.deepEqual(shown(), ['testing', 'Two files left']);
  pet.setWork({ reaction: 'waiting', agentPid: 2 });
  assert.deepEqual(shown(), ['editing', 'Two files left']);
  pet.setDisplay({ reaction: 'success', agentPid: 2 });
  wait(4999);
  assert.deepEqual(shown(), ['editing', 'Two files left']);
  // The words end at exactly 5000 ms, and the outcome that came during them takes its turn.
  wait(1);
  // This comes while the outcome shows and has to wait in turn: outcomes and words each get their
  // 5 s, whichever came first.
  pet.setDisplay({ message: 'Nearly there' });
  assert.deepEqual(shown(), ['success', undefined]);
  wait(5000);
  assert.deepEqual(shown(), [undefined, 'Nearly there']);
  pet.setDisplay({ reaction: 'error' });
  assert.deepEqual(shown(), [undefined, 'Nearly there']);
  wait(5000);
  assert.deepEqual(shown(), ['error', undefined]);
});

test('how an agent’s work went is seen after its words, not above them', t => {
  const { pet, wait } = present(t);
  const shown = () => [pet.getHeading()?.reaction, pet.getDisplay()?.message];
  const blog = { agentPid: 1 };
  pet.setDisplay({ message: 'Two files left', ...blog });
  // Even from the same agent the outcome isn't used as a heading, since it would seem to belong to
  // the older words.
  pet.setDisplay({ reaction: 'success', ...blog });
  assert.deepEqual(shown(), [undefined, 'Two files left']);
  wait(5000);
  assert.deepEqual(shown(), ['success', undefined]);
});

// Agent 1 is the one that waits later on. Words of agent 3 are still news after 5 s in hiding but
// not after 60 s, and agent 1's own words are outdated by its waiting.
for (const [of, speaker, hiddenMs, isSaid] of [
  ['another agent', 3, 5000, true],
  ['another agent, long ago', 3, 60_000, false],
  ['the same agent', 1, 5000, false],
] as const)
  test(`a question comes before words that something has hidden, and what is news comes after it: ${of}`, t => {
    let isHidden = true;
    const time = createSeenTime(() => !isHidden);
    const { pet, wait } = present(t, time);
    const shown = () => [pet.getHeading()?.reaction, pet.getDisplay()?.message ?? pet.getStatus()?.question];
    pet.setDisplay({ message: 'All tests pass again', agentPid: speaker });
    wait(hiddenMs);
    pet.setWork({ reaction: 'waiting', agentPid: 1 });
    isHidden = false;
    // The flag is a plain variable, so the seen time has to be told to look at it again.
    time.changed();
    assert.deepEqual(shown(), ['waiting', undefined]);
    pet.setDisplay({ reaction: 'waiting', message: 'Delete it?', agentPid: 2 });
    assert.deepEqual(shown(), ['waiting', 'Delete it?']);
    wait(5000);
    assert.deepEqual(shown(), isSaid ? [undefined, 'All tests pass again'] : ['waiting', undefined]);
  });

test('what comes too soon after an agent’s words waits for them, and its work takes nothing of it away', t => {
  const { pet, wait } = present(t);
  const said = () => pet.getDisplay()?.message;
  pet.setDisplay({ message: 'Two files left', speaker: 1 });
  // Of one speaker's waiting words the latest stays, so "One left" is never heard. Words of
  // speaker 2 queue behind them and don't replace them.
  for (const message of ['One left', 'Shall I push?']) pet.setDisplay({ message, speaker: 1 });
  pet.setDisplay({ message: 'All green', speaker: 2 });
  pet.setDisplay({ reaction: 'editing', agentPid: 2 });
  const heard = [said()];
  for (let rounds = 0; rounds < 3; rounds++) {
    wait(5000);
    heard.push(said());
  }
  assert.deepEqual(heard, ['Two files left', 'Shall I push?', 'All green', undefined]);
});

test('"idle" takes the badge away at once', t => {
  const { pet, told } = present(t);
  pet.setStatusBadge('working');
  pet.setDisplay({ reaction: 'idle' });
  // No time passes in this test: a badge that lingered even briefly would leave the second entry
  // out.
  assert.deepEqual(told, ['-,working', '-,-']);
});

test('only the bubble on screen can be clicked away', t => {
  const { pet, told, wait } = present(t);
  pet.setDisplay({ message: 'Old' });
  const outdated = pet.getDismissToken()!;
  pet.setDisplay({ message: 'New', clickUrl: 'https://example.org' });
  assert.deepEqual(pet.dismiss(outdated), { matched: false });
  const { matched, display } = pet.dismiss(pet.getDismissToken()!);
  assert.deepEqual([matched, display?.clickUrl], [true, 'https://example.org']);
  assert.equal(pet.getDismissToken(), undefined);
  wait(10_000);
  // Dismissing causes no render of its own, and the timer of the dismissed bubble doesn't cause
  // one later.
  assert.deepEqual(told, ['Old,-', 'New,-']);
  // A click takes the badge along with the words, even for "waiting", whose question would
  // otherwise stay.
  for (const reaction of ['editing', 'waiting'] as const) {
    pet.setDisplay({ reaction, message: 'Once more' });
    pet.dismiss(pet.getDismissToken()!);
    assert.deepEqual([pet.getDisplay(), pet.getStatus()], [undefined, undefined]);
  }
});

for (const reaction of ['error', 'celebrating'] as const)
  test(`how work went stays until somebody is there, and for its whole time then: ${reaction}`, async t => {
    let isSomebodyThere = false;
    const { pet, wait } = present(
      t,
      createSeenTime(undefined, async () => isSomebodyThere),
    );
    const pass = async (ms: number) => {
      wait(ms);
      // Whether somebody is there is answered by a promise, which a tick of the mocked clock
      // doesn't settle. A real turn of the event loop does.
      await turn();
      return pet.getStatus()?.reaction;
    };
    pet.setDisplay({ reaction, reactionMessage: 'Oh no' });
    assert.equal(await pass(5000), reaction);
    for (let minutes = 0; minutes < 3; minutes++) assert.equal(await pass(60_000), reaction);
    isSomebodyThere = true;
    assert.equal(await pass(2000), reaction);
    // 5900 ms after somebody has come the reaction still shows, and it is gone at 7000: its full 5
    // s start when the presence is noticed, not at the return itself.
    assert.equal(await pass(3900), reaction);
    await pass(1100);
    assert.equal(await pass(0), undefined);
  });

test('what is shown for somebody ends with that one, but not what has taken its place', t => {
  const { pet } = present(t);
  const [first, second] = [new AbortController(), new AbortController()];
  const shown = () => [pet.getDisplay()?.message, pet.getStatus()?.reaction];
  pet.setDisplay({ message: 'One', reaction: 'working' }, first.signal);
  pet.setDisplay({ message: 'Two', reaction: 'testing' }, second.signal);
  // The first signal ends late, when its display has already been replaced, and must not take the
  // second one with it.
  first.abort();
  assert.deepEqual(shown(), ['Two', 'testing']);
  second.abort();
  assert.deepEqual(shown(), [undefined, undefined]);
  const third = new AbortController();
  pet.setStatusBadge('thinking', third.signal);
  assert.deepEqual(shown(), [undefined, 'thinking']);
  third.abort();
  assert.deepEqual(shown(), [undefined, undefined]);
});

test('of what a hidden pet is asked to show, the status and the question can be read later', t => {
  const { pet, wait } = present(t);
  const shown = () => [pet.getDisplay()?.message, pet.getStatus()?.reaction, pet.getStatus()?.question];
  // Plain words leave nothing behind when the pet is hidden. Only a status, and the question that
  // belongs to it, is kept.
  pet.keepStatusOf({ message: 'Hello' });
  assert.deepEqual(shown(), [undefined, undefined, undefined]);
  pet.keepStatusOf({ message: 'Delete it?', reaction: 'waiting', session: 'shop' });
  wait(60_000);
  assert.deepEqual(shown(), [undefined, 'waiting', 'Delete it?']);
  // Any later word of the same session answers the question, even if it carries no reaction.
  pet.keepStatusOf({ message: 'Thanks', session: 'shop' });
  assert.deepEqual(shown(), [undefined, undefined, undefined]);
});

test('whoever clicks agents’ work away sees it no more, but not by a click on what stands above it', t => {
  const { pet, wait } = present(t);
  let dismissals = 0;
  const click = () => pet.dismiss(pet.getDismissToken() ?? '').matched;
  pet.setWork({ reaction: 'editing', project: 'shop' }, () => dismissals++);
  pet.setDisplay({ reaction: 'success', message: 'Built' });
  // This click hits the success on top, so the work below survives and its callback isn't called.
  assert.ok(click());
  assert.deepEqual([dismissals, pet.getStatus()?.reaction], [0, 'editing']);
  pet.setDisplay({ message: 'Hi' });
  wait(5000);
  // "Hi" has had its 5 s, so the badge of the work itself is what gets clicked. It has a token
  // too, though no words are left.
  assert.ok(click());
  assert.deepEqual([dismissals, pet.getStatus()], [1, undefined]);
});

test('a pet that has left says nothing of before when it comes back', t => {
  const { pet, told, wait } = present(t);
  pet.setWork({ reaction: 'editing' });
  pet.setDisplay({ message: 'One', speaker: 1 });
  pet.setDisplay({ message: 'Two', speaker: 2 });
  pet.setDisplay({ reaction: 'error', agentPid: 3 });
  pet.reset();
  // Emptied in place, because `show` keeps writing to this same array.
  told.length = 0;
  wait(300_000);
  assert.deepEqual([pet.getDisplay(), pet.getStatus(), told], [undefined, undefined, []]);
  // Speaker 1 had words on screen before the reset, yet these are shown at once and nothing from
  // the old queue follows them.
  pet.setDisplay({ message: 'Back', speaker: 1 });
  wait(300_000);
  assert.deepEqual(told, ['Back,-', '-,-']);
});

test('a question goes with whoever has asked it, though its words have had their time', t => {
  const { pet, wait } = present(t);
  const asker = new AbortController();
  pet.setWork({ reaction: 'waiting', agentPid: 1 });
  pet.setDisplay({ reaction: 'waiting', message: 'May I?', agentPid: 1 }, asker.signal);
  wait(60_000);
  assert.equal(pet.getStatus()?.question, 'May I?');
  asker.abort();
  // The signal belongs to the display alone, so the waiting set as work stays without its
  // question.
  assert.deepEqual([pet.getStatus()?.reaction, pet.getStatus()?.question], ['waiting', undefined]);
});

test('what a panel hides while somebody is looked for has its whole time after it', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  let isHidden = false;
  // Replaced each time somebody is looked for, so the test decides when that search ends.
  let answer = (_: boolean) => {};
  const time = createSeenTime(
    () => !isHidden,
    () =>
      new Promise(resolve => {
        answer = resolve;
      }),
  );
  let hasEnded = false;
  time.after('own', 5000, () => {
    hasEnded = true;
  });
  // The time is up, but the callback waits for the answer, which is still open.
  t.mock.timers.tick(5000);
  for (const hides of [true, false]) {
    isHidden = hides;
    time.changed();
  }
  // The answer arrives after the pet was hidden and shown again, so it must not end a wait that
  // has to start over.
  answer(true);
  await turn();
  assert.equal(hasEnded, false);
  t.mock.timers.tick(5000);
  answer(true);
  await turn();
  assert.equal(hasEnded, true);
});

test('what waits while people read is no longer said once its asker has gone, or it is answered', t => {
  const { pet, wait, told } = present(t);
  const asker = new AbortController();
  pet.setDisplay({ message: 'All is built', speaker: 1 });
  pet.setDisplay({ message: 'Too late', speaker: 2 }, asker.signal);
  pet.setDisplay({ message: 'In time', speaker: 3 });
  // "Too late" is withdrawn while still queued, so "In time" moves up and follows directly.
  asker.abort();
  wait(5000);
  assert.equal(pet.getDisplay()?.message, 'In time');
  pet.setWork({ reaction: 'waiting', agentPid: 4 });
  pet.setDisplay({ reaction: 'waiting', message: 'May I?', speaker: 4, agentPid: 4 });
  // The question is answered while other words are still on screen, before it had its turn.
  // Showing it afterwards would ask for something already settled.
  pet.setWork({ reaction: 'working', agentPid: 4 });
  wait(5000);
  wait(5000);
  // Searches all renders, as a short appearance between two waits would escape the getters.
  assert.ok(!told.some(line => /Too late|May I/.test(line)), told.join(' '));
});
