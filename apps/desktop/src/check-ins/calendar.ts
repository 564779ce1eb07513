/** On which days an organization asks. A day is the one on the calendar of whoever is asked, written as YYYY-MM-DD. */
import type { ManagerCheckInRecurrence } from '../../protocol/check-ins';

const dayMs = 24 * 60 * 60 * 1000;

export const localTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC';

export function localDateFromDate(moment: Date): string {
  const [year, month, day] = [moment.getFullYear(), moment.getMonth() + 1, moment.getDate()];
  return [String(year).padStart(4, '0'), ...[month, day].map(part => String(part).padStart(2, '0'))].join(
    '-',
  );
}

/** False for days that no calendar has. */
export function isLocalDate(value: unknown): value is string {
  if (typeof value !== 'string' || !/^\d{4}-\d\d-\d\d$/.test(value) || value < '0001') return false;
  const day = Date.parse(value);
  return !Number.isNaN(day) && new Date(day).toISOString().startsWith(value);
}

/** Names a schedule on one of its days. */
export const cycleKey = (scheduleId: string, date: string): string => `${scheduleId}:${date}`;

export function isRecurrenceDueOnDate(recurrence: ManagerCheckInRecurrence, date: string): boolean {
  if (!isLocalDate(date)) throw new Error('Local date is invalid.');
  if (date < recurrence.startsOn) return false;
  // Days as midnights of UTC: no clock is ever changed there.
  const [start, day] = [new Date(recurrence.startsOn), new Date(date)];
  switch (recurrence.kind) {
    case 'daily':
      return daysBetween(start, day) % recurrence.intervalDays === 0;
    case 'weekly':
      return (
        (daysBetween(mondayOf(start), mondayOf(day)) / 7) % recurrence.intervalWeeks === 0 &&
        recurrence.weekdays.includes(day.getUTCDay())
      );
    case 'monthly':
      return monthsBetween(start, day) % recurrence.intervalMonths === 0 && isDayOfMonth(recurrence, day);
    case 'quarterly':
      return recurrence.quarterMonths.includes((day.getUTCMonth() % 3) + 1) && isDayOfMonth(recurrence, day);
  }
}

const daysAfter = (day: Date, days: number) => new Date(day.getTime() + days * dayMs);
const daysBetween = (first: Date, second: Date) => (second.getTime() - first.getTime()) / dayMs;
const mondayOf = (day: Date) => daysAfter(day, -((day.getUTCDay() + 6) % 7));
const monthsBetween = (first: Date, second: Date) =>
  (second.getUTCFullYear() - first.getUTCFullYear()) * 12 + second.getUTCMonth() - first.getUTCMonth();

/** A day that the month doesn't have isn't made up for. */
function isDayOfMonth(days: { dates: number[] } | { lastDay: true }, day: Date): boolean {
  return 'lastDay' in days ? daysAfter(day, 1).getUTCDate() === 1 : days.dates.includes(day.getUTCDate());
}
