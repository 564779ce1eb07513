/** Says in a few words when a rule counts. */
import { type OutfitScheduleRule, type OutfitWeekday, outfitWeekdays } from '../../../../protocol/wardrobe';
import type { Translate } from '../../../../src/i18n';
import { inWeekOrder } from './schedule-form';

export function describeScheduleRule({ when }: OutfitScheduleRule, locale: string, t: Translate): string {
  const { dates, days, time } = when;
  return [
    dates && `${formatMonthDay(dates.from, locale)} – ${formatMonthDay(dates.to, locale)}`,
    days && describeScheduleDays(days, locale, t),
    time && `${time.from}–${time.to}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

export function describeScheduleDays(days: readonly OutfitWeekday[], locale: string, t: Translate): string {
  const sorted = inWeekOrder(days);
  const named = {
    'sun,mon,tue,wed,thu,fri,sat': 'pets.wardrobe.days.everyDay',
    'mon,tue,wed,thu,fri': 'pets.wardrobe.days.weekdays',
    'sun,sat': 'pets.wardrobe.days.weekends',
  } as const;
  const name = named[sorted.join() as keyof typeof named];
  return name ? t(name) : sorted.map(day => weekdayName(day, locale)).join(', ');
}

/** 1 January 2023 was a Sunday. */
export const weekdayName = (day: OutfitWeekday, locale: string): string =>
  new Date(2023, 0, 1 + outfitWeekdays.indexOf(day)).toLocaleDateString(locale, { weekday: 'short' });

/** `MM-DD` in a leap year, which has every day that there can be. */
export const formatMonthDay = (monthDay: string, locale: string): string =>
  dateOf(monthDay).toLocaleDateString(locale, { month: 'short', day: 'numeric' });

export const monthName = (month: string, locale: string): string =>
  dateOf(`${month}-01`).toLocaleDateString(locale, { month: 'short' });

export const daysInMonth = (month: string): number => new Date(2000, Number(month), 0).getDate();

function dateOf(monthDay: string): Date {
  const [month = 1, day = 1] = monthDay.split('-').map(Number);
  return new Date(2000, month - 1, day);
}
