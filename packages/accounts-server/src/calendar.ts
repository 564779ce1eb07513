/** The events of somebody's calendar. */
import type { Answer, Asked } from './server';

export interface CalendarEvent {
  id: string;
  summary?: string;
  start: { dateTime: string } | { date: string };
  end: { dateTime: string } | { date: string };
  hangoutLink?: string;
  location?: string;
  attendees?: { self?: boolean; responseStatus: string }[];
}

/**
 * A day without a time begins at local midnight. The bare date would be read as midnight in UTC.
 */
const timeOf = (place: CalendarEvent['start']) =>
  Date.parse('dateTime' in place ? place.dateTime : `${place.date}T00:00`);

export const createCalendar =
  (events: readonly CalendarEvent[]) =>
  ({ url }: Asked): Answer => {
    // A missing or unreadable limit parses to NaN, which is falsy, so the usual one applies.
    const limit = (name: string, usual: number) => Date.parse(url.searchParams.get(name) ?? '') || usual;
    const [from, to] = [limit('timeMin', 0), limit('timeMax', Number.POSITIVE_INFINITY)];
    // Keeps what overlaps the span: an event that ends exactly at `timeMin` or starts exactly at
    // `timeMax` is left out. Sorting makes a new array, so the caller's order stays.
    const items = events
      .filter(({ start, end }) => timeOf(end) > from && timeOf(start) < to)
      .toSorted((one, other) => timeOf(one.start) - timeOf(other.start));
    return { status: 200, content: { kind: 'calendar#events', summary: 'ada@example.org', items } };
  };
