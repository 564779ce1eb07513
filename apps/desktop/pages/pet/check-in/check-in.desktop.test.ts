/** The panel on a real pet, used by hand. */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { ManagerCheckInPetSnapshot, ManagerCheckInSubmissionInput } from '../../../protocol/check-ins';
import { createDefaultPet, createDefaultPetCheckIns } from '../../../src/default-pet';
import { createDueCheckIn } from '../../../src/default-pet/testing';
import type { DesktopWindow } from '../../../src/platform';
import { until, xdotool } from '../../../src/platform/gtk/test-rig';
import { startPetRig } from '../testing';

async function openCheckIn(t: TestContext, ...due: string[]) {
  const test = await startPetRig(t);
  const pet = createDefaultPet({ ...test, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  const answers: ManagerCheckInSubmissionInput[] = [];
  let refusal: Error | undefined;
  let isAnswerKept = false;
  const getPetSnapshot = (): ManagerCheckInPetSnapshot => {
    const left = isAnswerKept ? [] : due.slice(answers.length).map(createDueCheckIn);
    return { pendingCount: left.length, activeItem: left[0] ?? null, isAnswerKept };
  };
  createDefaultPetCheckIns({
    bridge: test.platform.bridge,
    defaultPet: pet,
    checkIns: {
      getPetSnapshot,
      subscribe: () => () => {},
      async submit(answer) {
        if (refusal) throw refusal;
        answers.push(answer);
        return getPetSnapshot();
      },
    },
  }).openDefaultPetCheckIn();
  const { page } = pet.getDefaultPetWindow() as DesktopWindow;
  const shows = (test: string) => until(() => page.runScript(`return ${test}`) as Promise<boolean>);
  await shows('document.hasFocus() && document.activeElement?.value === "good"');
  return {
    pet,
    shows,
    answers,
    reads: (selector: string, words: string) =>
      shows(`document.querySelector(".check-in-${selector}").innerText === ${JSON.stringify(words)}`),
    refuse(reason: string | undefined) {
      refusal = reason === undefined ? undefined : new Error(reason);
    },
    loseTouch() {
      isAnswerKept = true;
    },
  };
}

const chosen = 'document.querySelector(".check-in-feeling-btn :checked")?.value';
const note = 'document.querySelector(".check-in-textarea").value';

test('two questions are answered by keyboard alone, each with a form of its own', async t => {
  const { pet, shows, reads, answers } = await openCheckIn(t, 'day', 'week');
  await reads('progress', '1 of 2');
  xdotool('key', 'Right');
  await shows(`${chosen} === "good"`);
  xdotool('key', 'Right');
  await shows(`${chosen} === "steady"`);
  xdotool('key', 'Tab', 'type', ' All in all ');
  await shows(`${note} === " All in all "`);
  xdotool('key', 'Tab', 'key', 'Return');
  await reads('progress', '2 of 2');
  await shows(`${chosen} === undefined && ${note} === "" && document.activeElement.value === "good"`);
  xdotool('key', 'Right');
  await shows(`${chosen} === "good"`);
  xdotool('key', 'Return');
  await until(() => pet.getDefaultPetPanelState() === 'collapsed');
  assert.deepEqual(
    answers.map(({ scheduleId, feelingCode, note }) => [scheduleId, feelingCode, note]),
    [
      ['day', 'steady', 'All in all'],
      ['week', 'good', null],
    ],
  );
});

test('a refused answer stays in the form, and one that is kept for later says so', async t => {
  const { pet, shows, reads, refuse, loseTouch } = await openCheckIn(t, 'day');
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
  xdotool('key', 'Return');
  await until(() => pet.getDefaultPetPanelState() === 'collapsed');
});
