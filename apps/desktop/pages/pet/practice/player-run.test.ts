/*
 * Drives the player run through whole tracks without real audio or real waiting. A fake sound
 * merely notes whether it was told to play, mocked timers move only when a test passes seconds,
 * and the outcome is read back as a short string such as "2 b". Loading still goes through real
 * promises, so a test has to await load after anything that starts a part, before it looks at what
 * is heard. Gaps and reading time, by contrast, need pass.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { createPlayerRun, type Sound } from './player-run';

/** A track on a clock that the test moves. A part named `missing` can't be had, one named `broken` not be played. */
function start(t: TestContext, parts: string[], gapSeconds = 2) {
  // Only these two are mocked. setImmediate stays real because settle depends on it, and Date has
  // to move along with the timers because told() computes reading progress from Date.now().
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  const listeners = new Map<string, () => void>();
  let isPlaying = false;
  let loaded = '';
  const sound = {
    currentTime: 0,
    duration: 20,
    muted: false,
    // Async because the run chains catch onto the result; a plain function would make it throw.
    play: async () => void (isPlaying = true),
    pause: () => void (isPlaying = false),
    addEventListener: (event: string, listener: () => void) => listeners.set(event, listener),
  };
  // Stands for the practice's own state. The run asks for it at each step, so pause and resume
  // below change it before they call the run, as resume would otherwise start nothing.
  let isActive = true;
  let hasFinished = false;
  const run = createPlayerRun({
    sound: sound as unknown as Sound,
    parts: () => parts,
    gapSeconds: () => gapSeconds,
    async load(url) {
      // Noted before the answer is given, so even a part that can't be had counts as loaded. It
      // shows up in now() only once play has been called.
      loaded = url;
      return url !== 'missing';
    },
    release: () => void (loaded = ''),
    prepare() {},
    isActive: () => isActive,
    changed() {},
    finished: () => void (hasFinished = true),
  });
  // Runs after the pending promise callbacks, by which time the run has dealt with the answer of
  // load.
  const settle = () => new Promise<void>(resolve => setImmediate(resolve));
  const tell = (event: string) => listeners.get(event)?.();
  return {
    run,
    sound,
    tell,
    /** What is heard, or what the part does. */
    now: () => `${run.part() + 1} ${isPlaying ? loaded : run.state()}`,
    hasFinished: () => hasFinished,
    /** Until the part can be heard. */
    async load() {
      await settle();
      // The error has to come after settling: the run ignores it unless the part's state is
      // already playing.
      if (loaded === 'broken') tell('error');
    },
    pass: (seconds: number) => t.mock.timers.tick(seconds * 1000),
    pause() {
      isActive = false;
      run.pause();
    },
    resume() {
      isActive = true;
      run.resume();
    },
  };
}

test('one part follows the other, and the last one ends the run', async t => {
  const { run, sound, tell, now, hasFinished, load, pass } = start(t, ['a', 'b']);
  run.skipTo(0);
  await load();
  assert.equal(now(), '1 a');
  tell('ended');
  // The gap counts as a part fully passed, hence share 1, and the 20 seconds are the fake
  // duration, not currentTime, which is still 0.
  assert.deepEqual([run.state(), run.share(), run.heardSeconds()], ['gap', 1, 20]);
  pass(2);
  await load();
  assert.equal(now(), '2 b');
  sound.currentTime = 5;
  // 5 of 20 seconds give 0.25, and the 20 of the first part plus 5 give 25.
  assert.deepEqual([run.share(), run.heardSeconds()], [0.25, 25]);
  tell('ended');
  assert.deepEqual([hasFinished(), run.heardSeconds()], [true, 40]);
});

for (const part of ['missing', 'broken'])
  test(`people get time to read a part that is ${part}`, async t => {
    const { run, now, load, pass } = start(t, [part, 'b']);
    run.skipTo(0);
    await load();
    assert.equal(run.state(), 'text-only');
    pass(4.5);
    // Without lettersOf the least reading time of 9 seconds applies, so 4.5 are half of it. The
    // steps below stop at 8.9 and then reach 9.0.
    assert.equal(run.told(), 0.5);
    pass(4.4);
    assert.equal(run.state(), 'text-only');
    pass(0.1);
    // A part that was read adds nothing to the seconds heard, as only one that is playing gets its
    // length noted.
    assert.deepEqual([run.state(), run.heardSeconds()], ['gap', 0]);
    pass(2);
    await load();
    assert.equal(now(), '2 b');
  });

test('a pause holds everything back', async t => {
  const { run, tell, now, load, pass, pause, resume } = start(t, ['a', 'b', 'missing', 'd']);
  run.skipTo(0);
  pause();
  await load();
  // Loading goes on during a pause and reaches playing, but the sound isn't started until resume.
  assert.equal(now(), '1 playing');
  resume();
  assert.equal(now(), '1 a');
  tell('ended');
  pass(1.9);
  pause();
  pass(60);
  resume();
  // The gap begins anew after a pause: 1.9 seconds had passed before it, and yet the full 2 are
  // needed again.
  pass(1.9);
  assert.equal(run.state(), 'gap');
  pass(0.1);
  await load();
  pause();
  run.next();
  // Skipping while paused only moves the place. The part isn't loaded until resume finds the run
  // idle.
  assert.equal(now(), '3 idle');
  resume();
  await load();
  pause();
  pass(60);
  assert.equal(run.state(), 'text-only');
  resume();
  // After a pause the reading isn't timed again; resume takes the part as read and goes on to the
  // gap.
  assert.equal(run.state(), 'gap');
});

test('previous begins a part anew that has played for a while', async t => {
  const { run, sound, now, load, hasFinished } = start(t, ['a', 'b']);
  run.skipTo(1);
  await load();
  // Just over the 3 seconds from which previous rewinds instead of going back. The second call
  // finds 0 and so goes to the part before.
  sound.currentTime = 3.1;
  run.previous();
  assert.deepEqual([now(), sound.currentTime], ['2 b', 0]);
  run.previous();
  await load();
  assert.equal(now(), '1 a');
  run.previous();
  await load();
  assert.equal(now(), '1 a');
  run.next();
  // No load is needed in between: skipTo sets the part before it waits for anything, so this call
  // already finds the last part and ends the run.
  run.next();
  assert.ok(hasFinished());
});

test('what comes late is never heard', async t => {
  const { run, now, load, pause } = start(t, ['a', 'b']);
  run.skipTo(0);
  pause();
  // Skipping aborts the load of the first part, so its late answer is dropped instead of turning
  // the state to playing.
  run.next();
  await load();
  assert.equal(now(), '2 idle');
});
