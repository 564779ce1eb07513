/** What the teams service tells of check-ins, and what of it may be kept. Whatever is said there beyond that is refused. */
import {
  anything,
  boolean,
  type Check,
  type Checked,
  filled,
  isRecord,
  list,
  nothing,
  nullable,
  oneOf,
  optional,
  record,
  text,
} from '../../protocol/check';
import {
  type ManagerCheckInLabels,
  type ManagerCheckInRecurrence,
  type ManagerCheckInSchedule,
  type ManagerCheckInSubmission,
  type ManagerCheckInVisibilityNotice,
  managerCheckInFeelingCodes,
} from '../../protocol/check-ins';
import { cycleKey, isLocalDate } from './calendar';

/** Whoever answers has read this, word for word. */
export const managerCheckInVisibilityNotice =
  "Submitted check-ins are visible to your organization's Teams dashboard.";

/**
 * What is left once `validateManagerCheckInSync` has accepted a page: schedules without the fields
 * that aren't used here, and recurrences in one fixed form.
 */
export interface ManagerCheckInSync {
  schedules: ManagerCheckInSchedule[];
  visibilityNotice: ManagerCheckInVisibilityNotice;
  /** Who has this computer. */
  employee: { id: string; displayName: string } | null;
  history: ManagerCheckInSubmission[];
  nextCursor: string | null;
}

// Values

const matching =
  (pattern: RegExp): Check<string> =>
  (value): value is string =>
    typeof value === 'string' && pattern.test(value);

/**
 * Numbers written as text, fractions, NaN and infinities all fail `isSafeInteger`. Both ends of
 * the range belong to it.
 */
const whole =
  (lowest: number, highest = Number.MAX_SAFE_INTEGER): Check<number> =>
  (value): value is number =>
    Number.isSafeInteger(value) && Number(value) >= lowest && Number(value) <= highest;

/** Some of these numbers, each once. */
const choice =
  (lowest: number, highest: number): Check<number[]> =>
  (value): value is number[] =>
    list(whole(lowest, highest))(value) && value.length > 0 && new Set(value).size === value.length;

/** With these fields and no others. */
function exactly<const F extends Record<string, Check<unknown>>>(fields: F) {
  // `fits` has to come first: `Object.keys` would throw on null, and this way anything that is no
  // record is simply refused.
  const fits = record(fields);
  return ((value: unknown) =>
    fits(value) && Object.keys(value).every(name => Object.hasOwn(fields, name))) as typeof fits;
}

/**
 * At most 128 characters and never a colon, so the colon in a cycle id can only be the one before
 * the date.
 */
const isScheduleId = matching(/^[A-Za-z0-9][\w.-]{0,127}$/);
const isRevision = whole(0);
/**
 * Looks at the shape alone: the digits needn't be a day that exists.
 */
export const isCycleId = matching(/^[A-Za-z0-9][\w.-]{0,127}:\d{4}-\d\d-\d\d$/);
export const isReceipt = matching(/^[\w-]{20,128}$/);

// Schedules

const isLabels = exactly(
  Object.fromEntries(managerCheckInFeelingCodes.map(code => [code, filled(80)])),
) as unknown as Check<ManagerCheckInLabels>;

/**
 * The text must match to the letter. If the wording changed on one side only, every sync would be
 * refused, and so would each submission whose snapshot has the other wording.
 */
const isNotice = exactly({ version: oneOf(1), text: oneOf(managerCheckInVisibilityNotice) });

/**
 * Shared by schedules and by the snapshots in submissions, so a question that passes as a schedule
 * also passes within an answer to it.
 */
const question = {
  title: filled(200),
  introduction: filled(1000),
  acknowledgement: filled(500),
  notePlaceholder: filled(200),
  labels: isLabels,
};

/**
 * Fields checked with `anything` are named because `exactly` refuses what it doesn't know. The
 * recurrence is among them since it is checked afterwards, with an error of its own.
 */
const schedule = exactly({
  id: isScheduleId,
  organizationId: anything,
  revision: isRevision,
  name: filled(60),
  enabled: boolean,
  recurrence: anything,
  createdAt: anything,
  updatedAt: anything,
  ...question,
});

export function validateManagerCheckInSchedule(value: unknown): ManagerCheckInSchedule {
  if (!schedule(value)) throw new Error('Manager check-in schedule response is invalid.');
  // Taken out by name so that the rest can be returned without them.
  const { organizationId: _, createdAt: __, updatedAt: ___, recurrence, ...others } = value;
  return { ...others, recurrence: validateRecurrence(recurrence) };
}

const startsOn = isLocalDate as Check<string>;
/**
 * The recurrences use `record` and not `exactly`, so fields of another kind may be there too. A
 * weekly one with `dates: []` passes and loses them in `validateRecurrence`.
 */
const daily = record({ kind: oneOf('daily'), startsOn, intervalDays: whole(1, 365) });
const weekly = record({
  kind: oneOf('weekly'),
  startsOn,
  intervalWeeks: whole(1, 52),
  weekdays: choice(0, 6),
});
/**
 * Says nothing of the days, which are checked apart because monthly and quarterly recurrences
 * choose them in the same way.
 */
const monthly = record({ kind: oneOf('monthly'), startsOn, intervalMonths: whole(1, 12) });
const quarterly = record({ kind: oneOf('quarterly'), startsOn, quarterMonths: choice(1, 3) });
/**
 * Together with the next check this allows either dates or the last day. `dates: [1]` with
 * `lastDay: true` fails both, as does having neither.
 */
const onDates = record({ dates: choice(1, 31), lastDay: nothing });
const onLastDay = record({ dates: nothing, lastDay: oneOf(true) });

/** Without what its kind doesn't use. */
function validateRecurrence(value: unknown): ManagerCheckInRecurrence {
  if (daily(value)) {
    const { kind, startsOn, intervalDays } = value;
    return { kind, startsOn, intervalDays };
  }
  if (weekly(value)) {
    const { kind, startsOn, intervalWeeks, weekdays } = value;
    return { kind, startsOn, intervalWeeks, weekdays: inOrder(weekdays) };
  }
  // Worked out after daily and weekly have returned, so stray dates can't get those refused. For
  // the other two kinds, undefined here leads to the error at the end.
  const days = onDates(value)
    ? { dates: inOrder(value.dates) }
    : onLastDay(value)
      ? { lastDay: value.lastDay }
      : undefined;
  if (days && monthly(value)) {
    const { kind, startsOn, intervalMonths } = value;
    return { kind, startsOn, intervalMonths, ...days };
  }
  if (days && quarterly(value)) {
    const { kind, startsOn, quarterMonths } = value;
    return { kind, startsOn, quarterMonths: inOrder(quarterMonths), ...days };
  }
  throw new Error('Manager check-in recurrence is invalid.');
}

/**
 * Sorts a copy and leaves the given list as it was. Without the comparison, numbers would be
 * ordered as text, with 10 before 9.
 */
const inOrder = (numbers: number[]) => numbers.toSorted((one, other) => one - other);

// Answers

const answer = {
  clientGeneratedId: matching(/^[A-Za-z0-9][\w.:-]{0,127}$/),
  scheduleId: isScheduleId,
  scheduleRevision: isRevision,
  cycleLocalDate: isLocalDate as Check<string>,
  feelingCode: oneOf(...managerCheckInFeelingCodes),
  note: nullable(text(1000)),
};
/**
 * Lets further fields pass, as it is also used on whole submissions, which have more than these.
 */
const isAnswer = record(answer);

/** What a person may write. */
export const isOwnAnswer = record({
  scheduleId: isScheduleId,
  scheduleRevision: isRevision,
  cycleId: isCycleId,
  feelingCode: answer.feelingCode,
  note: optional(nullable(text(500))),
});

/** An answer on its way. It keeps its id however often it is sent, so it never counts twice. */
const request = { ...answer, timeZone: filled(100) };
export type ManagerCheckInSubmissionRequest = Checked<typeof isRequest>;
const isRequest = record(request);

/** The same once the organization is ready to take it. From `receiptExpiresAt` on, it no longer is. */
export const isPendingManagerCheckIn = record({
  ...request,
  receipt: optional(isReceipt),
  receiptExpiresAt: optional(text()),
  /** How often the organization's service has failed on it, and when it did last. */
  failures: optional(whole(1)),
  failedAt: optional(whole(0)),
});
export type PendingManagerCheckIn = Checked<typeof isPendingManagerCheckIn>;

export const isLateAnswer = record({ scheduleId: isScheduleId, note: answer.note, isTold: boolean });

/**
 * The cycle id may be any text here because `validateManagerCheckInSubmission` compares it with
 * the one key it can be. The snapshot need only be a record until it is checked there too.
 */
const submission = exactly({
  ...answer,
  id: filled(160),
  cycleId: text(),
  submittedAt: filled(64),
  scheduleSnapshot: isRecord as Check<Record<string, unknown>>,
});
const snapshot = exactly({
  scheduleId: text(),
  scheduleName: text(),
  scheduleRevision: whole(Number.MIN_SAFE_INTEGER),
  recurrence: anything,
  visibilityNotice: isNotice,
  ...question,
});

/**
 * Goes from the outside in: the answer's own fields, then the whole submission with its cycle,
 * then the snapshot and its recurrence. Each step relies on the one before, and the first that
 * fails decides the message.
 */
export function validateManagerCheckInSubmission(value: unknown): ManagerCheckInSubmission {
  if (isRecord(value) && !isAnswer({ note: null, ...value }))
    throw new Error('Manager check-in submission is invalid.');
  // For schedule `today` on 2027-01-04 the key is `today:2027-01-04`. An id ending in 2027-01-05
  // is refused, though its form is right.
  if (!submission(value) || value.cycleId !== cycleKey(value.scheduleId, value.cycleLocalDate))
    throw new Error('Manager check-in submission response is invalid.');
  const { scheduleSnapshot } = value;
  if (!snapshot(scheduleSnapshot)) throw new Error('Manager check-in prompt snapshot is invalid.');
  const recurrence = validateRecurrence(scheduleSnapshot.recurrence);
  // Only the recurrence is replaced, by its ordered form without unused fields. All else is
  // returned as it came.
  return { ...value, scheduleSnapshot: { ...scheduleSnapshot, recurrence } };
}

// All of it

const sync = exactly({
  schedules: list(anything, 32),
  employee: nullable(exactly({ id: filled(160), displayName: filled(120) })),
  visibilityNotice: isNotice,
  history: list(anything, 100),
  nextCursor: nullable(text(256)),
});

/**
 * One unsound schedule or answer refuses the whole page, so callers never get a part of it. The
 * outer check comes first and makes sure that there are lists to go through.
 */
export function validateManagerCheckInSync(value: unknown): ManagerCheckInSync {
  if (!sync(value)) throw new Error('Manager check-in sync response is invalid.');
  return {
    ...value,
    schedules: value.schedules.map(validateManagerCheckInSchedule),
    history: value.history.map(validateManagerCheckInSubmission),
  };
}
