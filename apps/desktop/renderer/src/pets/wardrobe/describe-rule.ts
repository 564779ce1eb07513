/** Says in a few words when a rule counts. */
import type { OutfitScheduleRule, OutfitWeekday } from '../../../../protocol/wardrobe';
import type { Translate } from '../../../../src/i18n';
import { weekdayName, weekIn, writeMonthDay } from '../../app/dates';
import { inWeekOrder } from './schedule-form';

/**
 * A condition that the rule lacks is undefined and drops out, so no separator is left hanging. The
 * order is dates, days, time: "Dec 20 – Dec 26 · 22:00–07:00".
 */
export function describeScheduleRule({ when }: OutfitScheduleRule, locale: string, t: Translate): string {
  const { dates, days, time } = when;
  return [
    dates && `${writeMonthDay(dates.from, locale)} – ${writeMonthDay(dates.to, locale)}`,
    days && describeScheduleDays(days, locale, t),
    time && `${time.from}–${time.to}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

export function describeScheduleDays(days: readonly OutfitWeekday[], locale: string, t: Translate): string {
  const named = {
    'sun,mon,tue,wed,thu,fri,sat': 'pets.wardrobe.days.everyDay',
    'mon,tue,wed,thu,fri': 'pets.wardrobe.days.weekdays',
    'sun,sat': 'pets.wardrobe.days.weekends',
  } as const;
  // The keys above must be spelled in the order of `inWeekOrder`: sat, sun becomes 'sun,sat' and
  // finds the weekends. Other sets find nothing and are listed day by day, in the order of the
  // locale's week.
  const name = named[inWeekOrder(days).join() as keyof typeof named];
  if (name) return t(name);
  return weekIn(locale)
    .filter(day => days.includes(day))
    .map(day => weekdayName(day, locale))
    .join(', ');
}
