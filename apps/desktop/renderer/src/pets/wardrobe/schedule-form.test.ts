/*
 * Checks the schedule form in both directions, from rule to form and back, along with the reasons
 * for which a form is refused and the words that describe a rule. The tables at the top level make
 * one test per row. The refusals start from a fresh form that is valid as it stands, so the change
 * in the row is what causes the reason.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { OutfitScheduleRule } from '../../../../protocol/wardrobe';
import type { Translate } from '../../../../src/i18n';
import { daysInMonth } from '../../app/dates';
import { describeScheduleRule } from './describe-rule';
import {
  moveArrayItem,
  newScheduleRuleForm,
  scheduleRuleToForm,
  validateScheduleRuleForm,
} from './schedule-form';

const fresh = newScheduleRuleForm('pajamas');

// The second row relies on the preset end: a start of 07:00 meets the fresh form's 07:00.
for (const [title, change, reason] of [
  ['no condition', { useTime: false }, 'pets.wardrobe.error.noCondition'],
  ['a time that ends as it starts', { timeFrom: '07:00' }, 'pets.wardrobe.error.time'],
  ['a missing time', { timeTo: '' }, 'pets.wardrobe.error.noTime'],
  ['what is no time', { timeTo: '19h70' }, 'pets.wardrobe.error.noTime'],
  ['days without a day', { useDays: true, days: [] }, 'pets.wardrobe.error.days'],
] as const)
  test(`${title} is no rule`, () =>
    assert.deepEqual(
      validateScheduleRuleForm({ ...fresh, ...change, days: change.days ?? fresh.days } as never),
      {
        ok: false,
        reason,
      },
    ));

test('a rule survives its editor, and what was switched off is there again', () => {
  const rule: OutfitScheduleRule = { outfit: 'weekend', when: { days: ['sun', 'sat'] }, enabled: false };
  const form = scheduleRuleToForm(rule);
  // The days are already in week order here. Given as sat, sun they would come back as sun, sat
  // and the comparison would fail.
  assert.deepEqual(validateScheduleRuleForm(form), { ok: true, rule });
  // The rule has no time, so its start comes from the fresh form's presets.
  assert.deepEqual([form.useTime, form.timeFrom], [false, '22:00']);
  const when = {
    time: { from: '08:00', to: '09:30' },
    days: ['mon', 'fri'] as const,
    dates: { from: '12-01', to: '12-24' },
  };
  const whole = { outfit: 'scarf', when } as unknown as OutfitScheduleRule;
  // This comparison is strict, so a rule without `enabled` must come back without that key, not
  // with an undefined or true one.
  assert.deepEqual(validateScheduleRuleForm(scheduleRuleToForm(whole)), { ok: true, rule: whole });
  // What isn't used may be as it likes.
  const always = { ...fresh, useTime: false, timeTo: fresh.timeFrom, useDates: true };
  assert.equal(validateScheduleRuleForm(always).ok, true);
});

/**
 * Gives the last part of a key, so 'pets.wardrobe.days.weekends' reads "weekends" and no message
 * catalog is needed.
 */
const t = ((key: string) => key.split('.').at(-1)) as Translate;
for (const [when, words] of [
  [{ days: ['sat', 'sun'] }, 'weekends'],
  [{ days: ['fri', 'mon', 'tue', 'wed', 'thu'] }, 'weekdays'],
  [{ days: ['wed', 'mon'] }, 'Mon, Wed'],
  [
    { dates: { from: '12-20', to: '12-26' }, time: { from: '22:00', to: '07:00' } },
    'Dec 20 – Dec 26 · 22:00–07:00',
  ],
] as const)
  test(`a rule reads "${words}"`, () =>
    assert.equal(describeScheduleRule({ outfit: 'x', when } as never, 'en', t), words));

// The month comes without a year, so the 29th has to be allowed.
test('February has every day that it can have', () => assert.equal(daysInMonth('02'), 29));

test('a rule moves by one place', () =>
  assert.deepEqual(moveArrayItem(['a', 'b', 'c'], 0, 1), ['b', 'a', 'c']));
