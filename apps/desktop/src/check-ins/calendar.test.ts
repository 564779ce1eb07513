/*
 * Checks the calendar rules against days worked out by hand. Each recurrence in the table becomes
 * one test, in which `dueDays` walks day by day and gathers what is due. The other tests cover
 * impossible dates and what "today" is in several time zones; the latter sets `TZ` for the whole
 * process, which is put back at the end.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { ManagerCheckInRecurrence } from '../../protocol/check-ins';
import { isLocalDate, isRecurrenceDueOnDate, localDateFromDate, localTimeZone } from './calendar';

const dayMs = 24 * 60 * 60 * 1000;

/** The first days on which it is due, looked for from before its start. */
function dueDays(recurrence: ManagerCheckInRecurrence, count: number): string[] {
  const days: string[] = [];
  // Starting 40 days early would expose a rule that ignores `startsOn`. The walk ends only when
  // enough days are found, so a recurrence that is never due goes on until the year has five
  // digits and the date is refused.
  for (let day = Date.parse(recurrence.startsOn) - 40 * dayMs; days.length < count; day += dayMs) {
    const date = new Date(day).toISOString().slice(0, 10);
    if (isRecurrenceDueOnDate(recurrence, date)) days.push(date);
  }
  return days;
}

/**
 * Weeks are counted from Monday to Monday. 2025-01-01 is a Wednesday in the week of 30 December,
 * so with an interval of two, 6 January is one week on and skipped, and 13 January is two weeks on
 * and due. Sunday 5 January still belongs to the week of 30 December and is due.
 */
const recurrences: [string, ManagerCheckInRecurrence, string[]][] = [
  [
    'every third day, across the end of a month',
    { kind: 'daily', intervalDays: 3, startsOn: '2025-02-27' },
    ['2025-02-27', '2025-03-02', '2025-03-05', '2025-03-08'],
  ],
  [
    'every other Monday, counted from the week of a Wednesday',
    { kind: 'weekly', intervalWeeks: 2, weekdays: [1], startsOn: '2025-01-01' },
    ['2025-01-13', '2025-01-27', '2025-02-10'],
  ],
  [
    'a Sunday belongs to the Monday before it',
    { kind: 'weekly', intervalWeeks: 2, weekdays: [0, 1], startsOn: '2025-01-01' },
    ['2025-01-05', '2025-01-13', '2025-01-19', '2025-01-27'],
  ],
  [
    'the 31st, only where there is one',
    { kind: 'monthly', intervalMonths: 1, dates: [31], startsOn: '2025-01-31' },
    ['2025-01-31', '2025-03-31', '2025-05-31', '2025-07-31', '2025-08-31'],
  ],
  [
    'the last day of each month, in a leap year',
    { kind: 'monthly', intervalMonths: 1, lastDay: true, startsOn: '2024-01-31' },
    ['2024-01-31', '2024-02-29', '2024-03-31', '2024-04-30'],
  ],
  [
    'every other month, whose first day came before the start',
    { kind: 'monthly', intervalMonths: 2, dates: [15], startsOn: '2025-01-20' },
    ['2025-03-15', '2025-05-15', '2025-07-15'],
  ],
  [
    'every fifth month, across the end of a year',
    { kind: 'monthly', intervalMonths: 5, dates: [2], startsOn: '2025-10-01' },
    ['2025-10-02', '2026-03-02', '2026-08-02', '2027-01-02'],
  ],
  [
    'the first day of each quarter',
    { kind: 'quarterly', quarterMonths: [1], dates: [1], startsOn: '2025-02-10' },
    ['2025-04-01', '2025-07-01', '2025-10-01'],
  ],
  [
    'the last day of each quarter',
    { kind: 'quarterly', quarterMonths: [3], lastDay: true, startsOn: '2025-01-01' },
    ['2025-03-31', '2025-06-30', '2025-09-30', '2025-12-31'],
  ],
];
// The number of expected days limits the search, so an extra day between them fails the test as a
// missing one does.
for (const [name, recurrence, days] of recurrences)
  test(`due: ${name}`, () => assert.deepEqual(dueDays(recurrence, days.length), days));

test('days that no calendar has', () => {
  // 1900 was no leap year, and year 0 is refused although it has the right form.
  for (const date of ['2025-02-29', '2025-13-01', '2025-1-05', '0000-01-01', '1900-02-29', null])
    assert.ok(!isLocalDate(date), `${date}`);
  assert.ok(isLocalDate('2024-02-29') && isLocalDate('0001-01-01'));
  const recurrence = { kind: 'daily', intervalDays: 1, startsOn: '2025-01-01' } as const;
  // An impossible date throws instead of counting as not due.
  assert.throws(() => isRecurrenceDueOnDate(recurrence, '2025-02-29'), /Local date is invalid/);
});

const { TZ } = process.env;
after(() => {
  // Assigning undefined would store the text "undefined" in the environment, so the variable is
  // deleted.
  if (TZ === undefined) delete process.env.TZ;
  else process.env.TZ = TZ;
});

test('today is the day on the calendar beside its person', () => {
  // Kiritimati is 14 hours ahead of UTC, so 10:30 there is 00:30 on the next day. New York is five
  // behind in winter, so 04:30 is 23:30 on the day before. The two Berlin moments are the first
  // and last seconds of a day of 25 hours.
  for (const [zone, moment, date] of [
    ['Pacific/Kiritimati', '2025-12-31T10:30:00Z', '2026-01-01'],
    ['America/New_York', '2026-01-01T04:30:00Z', '2025-12-31'],
    // On these days the clock skips an hour, here the one after midnight, or has one twice.
    ['America/Sao_Paulo', '2018-11-04T03:00:00Z', '2018-11-04'],
    ['Europe/Berlin', '2025-10-25T22:00:00Z', '2025-10-26'],
    ['Europe/Berlin', '2025-10-26T22:59:59Z', '2025-10-26'],
  ] as const) {
    // Node takes up a changed `TZ` while running, so the dates read below follow it.
    process.env.TZ = zone;
    assert.equal(localDateFromDate(new Date(moment)), date, zone);
    assert.equal(localTimeZone(), zone);
  }
});
