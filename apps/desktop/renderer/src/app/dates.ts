/** Writes days and times, and knows the order that a language has for them. `undefined` is the language of the system. */
import { hoursIn } from '../../../protocol/locales';
import { type OutfitWeekday, outfitWeekdays } from '../../../protocol/wardrobe';

const formats = {
  month: { month: 'short' },
  day: { month: 'short', day: 'numeric' },
  minute: { month: 'short', day: 'numeric', year: 'numeric', hour: '2-digit', minute: '2-digit' },
  second: { month: 'short', day: 'numeric', hour: '2-digit', minute: '2-digit', second: '2-digit' },
  short: { dateStyle: 'short', timeStyle: 'short' },
  /** As the language has it. */
  whole: {},
} as const satisfies Record<string, Intl.DateTimeFormatOptions>;

export const writeTime = (
  time: number | string | Date,
  locale: string | undefined,
  format: keyof typeof formats,
): string => new Date(time).toLocaleString(locale, { ...formats[format], ...hoursIn(locale) });

/** `MM-DD` in a leap year, which has every day that there can be. */
function dateOf(monthDay: string): Date {
  const [month = 1, day = 1] = monthDay.split('-').map(Number);
  return new Date(2000, month - 1, day);
}

export const writeMonthDay = (monthDay: string, locale: string): string =>
  writeTime(dateOf(monthDay), locale, 'day');

export const monthName = (month: string, locale: string): string =>
  writeTime(dateOf(`${month}-01`), locale, 'month');

export const daysInMonth = (month: string): number => new Date(2000, Number(month), 0).getDate();

export const isDayBeforeMonth = (locale: string): boolean =>
  new Intl.DateTimeFormat(locale, formats.day).formatToParts()[0]?.type === 'day';

/** 1 January 2023 was a Sunday. */
export const weekdayName = (day: OutfitWeekday, locale: string): string =>
  new Date(2023, 0, 1 + outfitWeekdays.indexOf(day)).toLocaleDateString(locale, { weekday: 'short' });

/** Sunday is 7. */
type WeekInfo = { firstDay: number };
/** Engines have the one or the other, and TypeScript knows neither. */
type LocaleWithWeek = Intl.Locale & { weekInfo: WeekInfo; getWeekInfo?(): WeekInfo };

/** The days as a calendar has them there. */
export function weekIn(locale: string): OutfitWeekday[] {
  const known = new Intl.Locale(locale) as LocaleWithWeek;
  const first = (known.getWeekInfo?.() ?? known.weekInfo).firstDay % 7;
  return [...outfitWeekdays.slice(first), ...outfitWeekdays.slice(0, first)];
}
