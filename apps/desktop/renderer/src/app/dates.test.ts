/*
 * Checks in three languages on which day the week begins, whether the day precedes the month, and
 * how 25 December is written.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isDayBeforeMonth, weekIn, writeMonthDay } from './dates';

for (const [locale, firstDay, isDayFirst, christmas] of [
  ['en', 'sun', false, 'Dec 25'],
  ['fr', 'mon', true, '25 déc.'],
  ['ja', 'sun', false, '12月25日'],
] as const)
  test(`the week and the days are those of "${locale}"`, () => {
    assert.deepEqual(
      [weekIn(locale)[0], isDayBeforeMonth(locale), writeMonthDay('12-25', locale)],
      [firstDay, isDayFirst, christmas],
    );
    // Turning the week must neither lose nor repeat a day.
    assert.equal(new Set(weekIn(locale)).size, 7);
  });
