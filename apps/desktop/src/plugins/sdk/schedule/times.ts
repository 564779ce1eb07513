/** When schedules run. All calendar times are local. */
import { isRecord } from '../../../../protocol/check';
import { type CronExpression, nextCronRunMs } from './cron';

export type Timing =
  /** These count the time in which the machine is awake. */
  | { type: 'once' | 'every'; delayMs: number }
  | { type: 'at'; timestamp: number }
  | { type: 'daily'; daily: DailyTime }
  | { type: 'cron'; expression: CronExpression };

export interface DailyTime {
  hours: number;
  minutes: number;
  /** Sunday is 0. Every day when left out. */
  days?: readonly number[];
}

const dayMs = 86_400_000;
const soonestMs = 1000;

/** The first run after a moment, or none. */
export function findNextRun(timing: Timing, after: number): number | undefined {
  switch (timing.type) {
    case 'once':
    case 'every':
      return after + Math.max(1, timing.delayMs);
    case 'at':
      return Math.max(after + soonestMs, timing.timestamp);
    case 'daily':
      return nextDailyRunMs(timing.daily, after);
    case 'cron': {
      const run = nextCronRunMs(timing.expression, after);
      return run && Math.max(after + soonestMs, run);
    }
  }
}

/** A time that the clock skips in spring comes as much later as it skips. */
function nextDailyRunMs({ hours, minutes, days }: DailyTime, after: number): number {
  const today = new Date(after);
  for (let ahead = 0; ahead <= 7; ahead++) {
    const run = new Date(today.getFullYear(), today.getMonth(), today.getDate() + ahead, hours, minutes);
    if (run.getTime() > after && (days?.includes(run.getDay()) ?? true)) return run.getTime();
  }
  return after + dayMs;
}

export function parseDaily(value: unknown): DailyTime {
  const { time, days } = isRecord(value) ? value : { time: value, days: undefined };
  const [, hours, minutes] = (typeof time === 'string' && /^([01]\d|2[0-3]):([0-5]\d)$/.exec(time)) || [];
  if (!hours) throw new Error('Daily schedule time must be HH:mm between 00:00 and 23:59.');
  const isWeekday = (day: unknown) => Number.isInteger(day) && (day as number) >= 0 && (day as number) <= 6;
  if (days && !(Array.isArray(days) && days.every(isWeekday)))
    throw new Error('Daily schedule days must be weekdays 0-6.');
  return {
    hours: Number(hours),
    minutes: Number(minutes),
    ...(days ? { days: days as number[] } : {}),
  };
}

/** Anything else that the engine takes for a date is a guess. */
const isoTime = /^\d{4}(?:-\d\d(?:-\d\d)?)?(?:[T ]\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:\d\d)?)?$/;

export function parseTimestamp(value: unknown): number {
  const timestamp = isoTime.test(String(value)) ? Date.parse(String(value)) : Number.NaN;
  if (Number.isNaN(timestamp)) throw new Error('Invalid schedule timestamp.');
  return timestamp;
}
