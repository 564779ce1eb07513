/** The panel on a real pet, used by hand. */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type {
  ManagerCheckInPetItem,
  ManagerCheckInPetSnapshot,
  ManagerCheckInSubmissionInput,
} from '../../../protocol/check-ins';
import { createDefaultPet, createDefaultPetCheckIns } from '../../../src/default-pet';
import { createDueCheckIn } from '../../../src/default-pet/testing';
import type { DesktopWindow } from '../../../src/platform';
import { until, xdotool } from '../../../src/platform/gtk/test-rig';
import { openEditor, startPetRig } from '../testing';

/**
 * Opens the panel with a source of questions that lives in this closure, and returns once the
 * first feeling has the focus, so that the next key lands there. The helpers it returns change
 * that source or act on the page as a person would.
 */
async function openCheckIn(t: TestContext, ...due: ManagerCheckInPetItem[]) {
  const test = await startPetRig(t);
  const pet = createDefaultPet({ ...test, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  const answers: ManagerCheckInSubmissionInput[] = [];
  let refusal: Error | undefined;
  let isAnswerKept = false;
  let day = 1;
  // The number of answers tells which question is next. With two due and one answered, one is
  // pending and the second is active. While an answer is kept, nothing is asked, whatever is due.
  const getPetSnapshot = (): ManagerCheckInPetSnapshot => {
    const left = isAnswerKept ? [] : due.slice(answers.length);
    return { pendingCount: left.length, activeItem: left[0] ?? null, isAnswerKept };
  };
  // Does nothing until somebody subscribes. Only the latest listener is told.
  let tell = (_: ManagerCheckInPetSnapshot) => {};
  const { openDefaultPetCheckIn } = createDefaultPetCheckIns({
    bridge: test.platform.bridge,
    defaultPet: pet,
    checkIns: {
      getPetSnapshot,
      subscribe(listener) {
        tell = listener;
        return () => {};
      },
      // The page is told how things stand before its answer is settled, so it has to cope with
      // news while it waits. A refused answer isn't counted, and its question stays the active
      // one.
      async submit(answer) {
        tell(getPetSnapshot());
        if (refusal) throw refusal;
        answers.push(answer);
        return getPetSnapshot();
      },
    },
  });
  openDefaultPetCheckIn();
  const window = pet.getDefaultPetWindow() as DesktopWindow;
  // Takes an expression as text, and asks the page again until it holds, since the page follows a
  // key or a click with some delay.
  const shows = (test: string) => until(() => window.page.runScript(`return ${test}`) as Promise<boolean>);
  // Having the focus isn't being chosen: "good" is checked only after the first press of Right.
  const isReady = () => shows('document.hasFocus() && document.activeElement?.value === "good"');
  await isReady();
  return {
    pet,
    platform: test.platform,
    window,
    shows,
    // Waits until the old form has lost the focus, or `isReady` could be content with that one.
    // What is to happen while nobody looks runs in between.
    async reopen(meanwhile = () => {}) {
      pet.setDefaultPetPanelState('collapsed');
      await shows('!document.activeElement?.value');
      meanwhile();
      openDefaultPetCheckIn();
      await isReady();
    },
    // Measures from the middle of the bottom edge, which page and window share. In a page of 400
    // by 300, an element centred at 220, 280 lies 20 to the right and 20 up. For a window of 200
    // by 250 at 100, 50 that gives 220, 280 on the screen.
    async click(selector: string) {
      // The page may be larger than its window, above and at both sides.
      const [right, down] = (await window.page.runScript(`
        const { x, y, width, height } = document.querySelector('${selector}').getBoundingClientRect();
        return [x + width / 2 - innerWidth / 2, y + height / 2 - innerHeight];`)) as [number, number];
      const { x, y, width, height } = window.getBounds();
      const place = [x + width / 2 + right, y + height + down].map(part => `${Math.round(part)}`);
      xdotool('mousemove', ...place, 'click', '1');
    },
    answers,
    reads: (selector: string, words: string) =>
      shows(`document.querySelector(".check-in-${selector}").innerText === ${JSON.stringify(words)}`),
    refuse(reason: string | undefined) {
      refusal = reason === undefined ? undefined : new Error(reason);
    },
    loseTouch() {
      isAnswerKept = true;
    },
    /** What waited has come too late. */
    askTomorrow(unreadNote: string) {
      // Meant for after one answer: the list then holds two, and the new one is next.
      isAnswerKept = false;
      const tomorrow = { cycleId: 'day:2027-01-02', cycleLocalDate: '2027-01-02', unreadNote };
      due.push({ ...createDueCheckIn('day'), ...tomorrow });
      tell(getPetSnapshot());
    },
    // Tells nobody. The page learns of it when it submits.
    answerElsewhere() {
      due.length = 0;
    },
    // Changes the items in place, so the same question goes on under another cycle: first
    // `day:2027-01-02`, then `day:2027-01-03`. The zero is fixed, which leaves room up to day 9.
    passMidnight() {
      day++;
      for (const item of due) item.cycleId = `${item.scheduleId}:2027-01-0${day}`;
      tell(getPetSnapshot());
    },
  };
}

/**
 * Both are pieces of script for `shows`, read anew in the page each time. Without a choice the
 * first is undefined.
 */
const chosen = 'document.querySelector(".check-in-feeling-btn :checked")?.value';
const note = 'document.querySelector(".check-in-textarea").value';

test('two questions are answered by keyboard alone, each with a form of its own', async t => {
  const { pet, shows, reads, answers, reopen } = await openCheckIn(
    t,
    createDueCheckIn('day'),
    createDueCheckIn('week'),
  );
  await reads('progress', '1 of 2');
  xdotool('key', 'Right');
  await shows(`${chosen} === "good"`);
  xdotool('key', 'Right');
  await shows(`${chosen} === "steady"`);
  // `type` comes last, for it takes all the words that follow it.
  xdotool('key', 'Tab', 'type', ' All in all ');
  await shows(`${note} === " All in all "`);
  xdotool('key', 'Tab', 'key', 'Return');
  await reads('progress', '2 of 2');
  await shows(`${chosen} === undefined && ${note} === "" && document.activeElement.value === "good"`);
  await reopen();
  // A single question shows no count, so the progress is empty although one was answered before.
  await reads('progress', '');
  xdotool('key', 'Right');
  await shows(`${chosen} === "good"`);
  xdotool('key', 'Return');
  await until(() => pet.getDefaultPetPanelState() === 'collapsed');
  // The note arrives without its outer spaces, and an empty one as null.
  assert.deepEqual(
    answers.map(({ scheduleId, feelingCode, note }) => [scheduleId, feelingCode, note]),
    [
      ['day', 'steady', 'All in all'],
      ['week', 'good', null],
    ],
  );
});

test('a refused answer stays in the form, and one that is kept for later says so', async t => {
  const { pet, shows, reads, refuse, loseTouch } = await openCheckIn(t, createDueCheckIn('day'));
  xdotool('key', 'Right');
  await shows(`${chosen} === "good"`);
  refuse('Not today.');
  xdotool('key', 'Return');
  await reads('error-banner', 'Not today.');
  await shows(`${chosen} === "good" && document.activeElement.value === "good"`);
  refuse(undefined);
  loseTouch();
  xdotool('key', 'Return');
  await shows('document.querySelector(".check-in-kept").innerText.includes("keeping your answer")');
  await reads('error-banner', '');
  // The first Return sent the answer, and this one closes the message about it.
  xdotool('key', 'Return');
  await until(() => pet.getDefaultPetPanelState() === 'collapsed');
});

test('whoever comes back after a refusal reads no word of it', async t => {
  const { shows, reads, refuse, reopen } = await openCheckIn(t, createDueCheckIn('day'));
  refuse('Not today.');
  xdotool('key', 'Right', 'key', 'Return');
  await reads('error-banner', 'Not today.');
  await reopen();
  await reads('error-banner', '');
  // The choice outlives the closed panel, unlike the error.
  await shows(`${chosen} === "good"`);
});

test('who still reads that an answer is kept is asked anew the next day, and finds the note again', async t => {
  const { shows, reads, loseTouch, askTomorrow } = await openCheckIn(t, createDueCheckIn('day'));
  loseTouch();
  xdotool('key', 'Right', 'key', 'Return');
  await shows('document.querySelector(".check-in-kept").innerText.includes("keeping your answer")');
  askTomorrow('Slept well');
  await shows(`${note} === "Slept well" && ${chosen} === undefined`);
  await reads('progress', '');
  await reads('unread', 'Your last answer came too late. Here is your note again.');
});

test('whoever writes past midnight loses no word, and finds an empty form the next time', async t => {
  const { shows, reopen, passMidnight } = await openCheckIn(t, createDueCheckIn('day'));
  xdotool('key', 'Right', 'key', 'Tab', 'type', 'Late');
  await shows(`${note} === "Late"`);
  passMidnight();
  xdotool('type', ' shift');
  await shows(`${note} === "Late shift" && ${chosen} === "good"`);
  // The first midnight passed with the form open and left the draft alone. This one passes while
  // it is closed, and the draft is gone.
  await reopen(passMidnight);
  await shows(`${note} === ""`);
});

test('whoever answered in vain reads why, also when nothing is asked any more', async t => {
  const { pet, reads, refuse, answerElsewhere } = await openCheckIn(t, createDueCheckIn('day'));
  refuse('Somebody was faster.');
  // Submitting first brings the news that nothing is asked, then the refusal. The panel has to
  // stay open through both.
  answerElsewhere();
  xdotool('key', 'Right', 'Return');
  await reads('error-banner', 'Somebody was faster.');
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-check-in');
  xdotool('key', 'Escape');
  await until(() => pet.getDefaultPetPanelState() === 'collapsed');
});

test('people who looked elsewhere go on by mouse and keyboard, and a double-click skips no message', async t => {
  const { pet, platform, window, shows, click, loseTouch } = await openCheckIn(t, createDueCheckIn('day'));
  await openEditor(platform);
  await click('[data-code="good"] .check-in-feeling-name');
  await until(() => window.isFocused());
  xdotool('key', 'Right');
  await shows(`${chosen} === "steady"`);
  loseTouch();
  await click('.check-in-submit-btn');
  await shows('document.querySelector(".check-in-kept").innerText.includes("keeping your answer")');
  // A `detail` of 2 marks the second click of a double one, which now meets the button under the
  // message.
  const second = 'new MouseEvent("click", { detail: 2, cancelable: true })';
  await window.page.runScript(`document.querySelector(".check-in-submit-btn").dispatchEvent(${second})`);
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-check-in');
});

test('a long introduction begins at the top, and a feeling that is chosen by keyboard comes into sight', async t => {
  // Long enough to scroll. The focus on the first feeling must not pull the page down, but a
  // choice by key must.
  const { shows, reopen } = await openCheckIn(t, {
    ...createDueCheckIn('day'),
    title: 'How is your day? '.repeat(11),
    introduction: 'Noor reads this. '.repeat(58),
  });
  const scrolled = 'document.querySelector(".check-in-body").scrollTop';
  await shows(`${scrolled} === 0`);
  xdotool('key', 'Right');
  await shows(`${scrolled} > 0`);
  await reopen();
  await shows(`${scrolled} === 0`);
});
