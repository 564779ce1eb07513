/*
 * Holds the validators of records.ts to what they accept, refuse and drop. Sound samples of a
 * schedule and of a submission are spread together with a few changes, so each case differs from a
 * sound one just where it says. Tables of such changes become one test per row, while the length
 * limits are tried in a single test around their edges. Accepted values are compared with strict
 * deep equality, which also shows that fields meant to be dropped are gone and that lists come
 * back in order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  isOwnAnswer,
  managerCheckInVisibilityNotice,
  validateManagerCheckInSchedule,
  validateManagerCheckInSubmission,
} from './records';

/**
 * Shared by the recurrences that have a valid start, so that a refusal there comes from the other
 * fields.
 */
const startsOn = '2027-01-01';
const question = {
  title: 'How are you?',
  introduction: 'A word is enough.',
  acknowledgement: 'Thank you.',
  notePlaceholder: 'If you like',
  labels: {
    good: 'Good',
    steady: 'Steady',
    stretched: 'Stretched',
    struggling: 'Hard',
    need_support: 'Help',
  },
};
/**
 * The changes are spread last and replace whole fields: changed `labels` must bring all five
 * along, or the schedule is refused for the missing ones.
 */
const schedule = (changes: object = {}) => ({
  ...{
    id: 'today',
    organizationId: 'acme',
    revision: 1,
    name: 'Today',
    enabled: true,
    createdAt: '',
    updatedAt: '',
  },
  recurrence: { kind: 'daily', startsOn, intervalDays: 1 },
  ...question,
  ...changes,
});

/** `kept`: where it isn't all of it, word for word. */
const recurrences: [string, object, object | false | undefined][] = [
  ['every day of a year', { kind: 'daily', startsOn, intervalDays: 365 }, undefined],
  ['after more than a year', { kind: 'daily', startsOn, intervalDays: 366 }, false],
  ['never', { kind: 'daily', startsOn, intervalDays: 0 }, false],
  ['from no day on', { kind: 'daily', startsOn: '2027-02-30', intervalDays: 1 }, false],
  [
    'on some days of the week, in any order',
    { kind: 'weekly', startsOn, intervalWeeks: 52, weekdays: [6, 0, 3], dates: [] },
    { kind: 'weekly', startsOn, intervalWeeks: 52, weekdays: [0, 3, 6] },
  ],
  ['on an eighth day of the week', { kind: 'weekly', startsOn, intervalWeeks: 1, weekdays: [7] }, false],
  ['on no day of the week', { kind: 'weekly', startsOn, intervalWeeks: 1, weekdays: [] }, false],
  ['on one day twice', { kind: 'weekly', startsOn, intervalWeeks: 1, weekdays: [1, 1] }, false],
  ['too many weeks apart', { kind: 'weekly', startsOn, intervalWeeks: 53, weekdays: [1] }, false],
  [
    'on days of the month',
    { kind: 'monthly', startsOn, intervalMonths: 12, dates: [31, 1] },
    { kind: 'monthly', startsOn, intervalMonths: 12, dates: [1, 31] },
  ],
  [
    'on the last day of the month',
    { kind: 'monthly', startsOn, intervalMonths: 1, lastDay: true },
    undefined,
  ],
  ['on both at once', { kind: 'monthly', startsOn, intervalMonths: 1, dates: [1], lastDay: true }, false],
  ['on a 32nd', { kind: 'monthly', startsOn, intervalMonths: 1, dates: [32] }, false],
  ['too many months apart', { kind: 'monthly', startsOn, intervalMonths: 13, dates: [1] }, false],
  [
    'in months of a quarter',
    { kind: 'quarterly', startsOn, quarterMonths: [3, 1], dates: [1] },
    { kind: 'quarterly', startsOn, quarterMonths: [1, 3], dates: [1] },
  ],
  ['in a fourth month of a quarter', { kind: 'quarterly', startsOn, quarterMonths: [4], dates: [1] }, false],
];

// The default steps in for undefined only. A row ending in undefined thus expects its own
// recurrence back, while false stays false and expects a refusal.
for (const [when, recurrence, kept = recurrence] of recurrences)
  test(`a question ${when} is ${kept ? 'kept' : 'refused'}`, () => {
    // Wrapped in a function, since `assert.throws` has to make the call itself to catch the error.
    const read = () => validateManagerCheckInSchedule(schedule({ recurrence }));
    if (kept)
      assert.deepEqual(read(), {
        ...question,
        id: 'today',
        revision: 1,
        name: 'Today',
        enabled: true,
        recurrence: kept,
      });
    else assert.throws(read, { message: 'Manager check-in recurrence is invalid.' });
  });

// Each text is tried empty, at its limit and one beyond it. For `name` that is 0, 60 and 61
// characters, expected as refused, kept and refused. The `id` fits in with the others because a
// row of x's also matches its pattern, whose longest match is 128 characters.
test('texts fit where people read and write them', () => {
  const refuses = (changes: object) => {
    try {
      validateManagerCheckInSchedule(schedule(changes));
      return false;
    } catch {
      return true;
    }
  };
  for (const [name, longest] of Object.entries({
    ...{ name: 60, title: 200, introduction: 1000, acknowledgement: 500, notePlaceholder: 200, id: 128 },
  }))
    assert.deepEqual(
      [0, longest, longest + 1].map(length => refuses({ [name]: 'x'.repeat(length) })),
      [true, false, true],
      name,
    );
  // A label may have 80 characters, and none of the five may be missing.
  assert.ok(refuses({ labels: { ...question.labels, good: 'x'.repeat(81) } }));
  assert.ok(refuses({ labels: { good: 'Good' } }));
  const own = { scheduleId: 'today', scheduleRevision: 1, cycleId: 'today:2027-01-04', feelingCode: 'good' };
  // A person's own note may be left out, null or up to 500 characters long. Notes in submissions
  // from the service are held to a wider limit, 1000.
  assert.deepEqual(
    [undefined, null, 'x'.repeat(500), 'x'.repeat(501)].map(note => isOwnAnswer({ ...own, note })),
    [true, true, true, false],
  );
  assert.ok(!isOwnAnswer({ ...own, feelingCode: 'great' }));
});

/**
 * `cycleId` has to be made of this `scheduleId` and this `cycleLocalDate`. A case that changes one
 * of the three alone is therefore refused.
 */
const submission = {
  ...{
    id: '1',
    clientGeneratedId: 'a',
    scheduleId: 'today',
    scheduleRevision: 1,
    cycleId: 'today:2027-01-04',
  },
  ...{ cycleLocalDate: '2027-01-04', feelingCode: 'good', note: null, submittedAt: '2027-01-04T09:00:00Z' },
  scheduleSnapshot: {
    ...{ scheduleId: 'today', scheduleName: 'Today', scheduleRevision: 1, ...question },
    recurrence: schedule().recurrence,
    visibilityNotice: { version: 1, text: managerCheckInVisibilityNotice },
  },
};

// The second and third cases are well formed in themselves and fail only because the id no longer
// agrees with the other fields. The one with `mood` fails because submissions may have no fields
// beyond the known ones.
for (const [what, changes, isSound] of [
  ['as it was given', {}, true],
  ['of another day than it says', { cycleId: 'today:2027-01-05' }, false],
  ['to another question than it says', { cycleId: 'work:2027-01-04' }, false],
  ['with a feeling that nobody could choose', { feelingCode: 'great' }, false],
  ['with more than a note', { mood: 'curious' }, false],
  [
    'given under another promise of who sees it',
    {
      scheduleSnapshot: { ...submission.scheduleSnapshot, visibilityNotice: { version: 1, text: 'Nobody.' } },
    },
    false,
  ],
] as const)
  test(`an answer ${what} is ${isSound ? 'kept' : 'refused'}`, () => {
    const read = () => validateManagerCheckInSubmission({ ...submission, ...changes });
    // The pattern is matched against the error as a string, hence the leading `Error:`. It has two
    // endings because a wrong notice is found in the snapshot, which has a message of its own.
    if (isSound) assert.deepEqual(read(), submission);
    else assert.throws(read, /^Error: Manager check-in (submission|prompt)/);
  });
