/** A rule of the outfit schedule while somebody edits it. What is switched off keeps its values. */

import {
  type OutfitScheduleRule,
  type OutfitScheduleWhen,
  type OutfitWeekday,
  outfitWeekdays,
} from '../../../../protocol/wardrobe';
import type { MessageKey } from '../../../../src/i18n';
import { readTime } from '../../kit/TimeField';

/**
 * Each condition has a switch and its values side by side. The values mean nothing while their
 * switch is off, and they are neither checked nor put into the rule.
 */
export interface ScheduleRuleForm {
  outfit: string;
  useTime: boolean;
  timeFrom: string;
  timeTo: string;
  useDays: boolean;
  days: OutfitWeekday[];
  useDates: boolean;
  dateFrom: string;
  dateTo: string;
  enabled: boolean;
}

/**
 * Valid from the start, as the time is on and runs from 22:00 to 07:00. The presets for days and
 * dates show up once their switches are turned on.
 */
export const newScheduleRuleForm = (outfit: string): ScheduleRuleForm => ({
  outfit,
  useTime: true,
  timeFrom: '22:00',
  timeTo: '07:00',
  useDays: false,
  days: ['sat', 'sun'],
  useDates: false,
  dateFrom: '12-20',
  dateTo: '12-26',
  enabled: true,
});

/**
 * The presets come first and the rule's own values replace them, so a condition that the rule
 * lacks still has something to show when it is switched on. A rule without `enabled` counts as
 * enabled.
 */
export function scheduleRuleToForm({ outfit, when, enabled }: OutfitScheduleRule): ScheduleRuleForm {
  const { time, days, dates } = when;
  return {
    ...newScheduleRuleForm(outfit),
    useTime: time !== undefined,
    ...(time && { timeFrom: time.from, timeTo: time.to }),
    useDays: days !== undefined,
    ...(days && { days }),
    useDates: dates !== undefined,
    ...(dates && { dateFrom: dates.from, dateTo: dates.to }),
    enabled: enabled !== false,
  };
}

export type CheckedRule = { ok: true; rule: OutfitScheduleRule } | { ok: false; reason: MessageKey };

/**
 * The first failing check gives the reason. Readable times are checked before equal ones, so two
 * empty times are reported as missing. An end before the start is accepted: 22:00 to 07:00 passes.
 */
export function validateScheduleRuleForm(form: ScheduleRuleForm): CheckedRule {
  const { useTime, timeFrom, timeTo, useDays, useDates } = form;
  if (!useTime && !useDays && !useDates) return { ok: false, reason: 'pets.wardrobe.error.noCondition' };
  if (useTime && !(readTime(timeFrom) && readTime(timeTo)))
    return { ok: false, reason: 'pets.wardrobe.error.noTime' };
  if (useTime && timeFrom === timeTo) return { ok: false, reason: 'pets.wardrobe.error.time' };
  if (useDays && form.days.length === 0) return { ok: false, reason: 'pets.wardrobe.error.days' };
  // A condition that is off leaves no key at all, which is how `scheduleRuleToForm` knows it as
  // off.
  const when: OutfitScheduleWhen = {
    ...(useTime && { time: { from: timeFrom, to: timeTo } }),
    ...(useDays && { days: inWeekOrder(form.days) }),
    ...(useDates && { dates: { from: form.dateFrom, to: form.dateTo } }),
  };
  return { ok: true, rule: withRuleEnabled({ outfit: form.outfit, when }, form.enabled) };
}

/**
 * Goes through the week rather than the given days, so duplicates vanish too, and the given list
 * stays untouched.
 */
export const inWeekOrder = (days: readonly OutfitWeekday[]): OutfitWeekday[] =>
  outfitWeekdays.filter(day => days.includes(day));

/**
 * Only a rule that is off carries the key.
 */
export const withRuleEnabled = (
  { outfit, when }: OutfitScheduleRule,
  enabled: boolean,
): OutfitScheduleRule => ({ outfit, when, ...(!enabled && { enabled: false }) });

/** Stay with the rules when they change places or are switched off. Equal ones are told apart by their order. */
export function keysOfRules(schedule: readonly OutfitScheduleRule[]): string[] {
  // Written as if enabled, so the switch doesn't change a rule's key.
  const texts = schedule.map(rule => JSON.stringify(withRuleEnabled(rule, true)));
  // The number counts equal rules further up: two equal ones get 0 and 1.
  return texts.map((text, index) => `${texts.slice(0, index).filter(one => one === text).length} ${text}`);
}

/**
 * The target counts in the list without the item: moving a from 0 by 1 in a, b, c puts it at 1 of
 * b, c, which gives b, a, c. Keep `index + delta` at zero or above, since `toSpliced` counts
 * negative positions from the end.
 */
export function moveArrayItem<T>(list: readonly T[], index: number, delta: number): T[] {
  const moved = list.toSpliced(index, 1);
  return moved.toSpliced(index + delta, 0, ...list.slice(index, index + 1));
}
