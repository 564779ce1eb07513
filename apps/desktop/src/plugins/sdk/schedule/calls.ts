import type { PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import { asText, check, readId, readNumber } from '../reading';
import { parseCronExpression } from './cron';
import { createSchedules, type ScheduleDeps } from './schedules';
import { parseDaily, parseTimestamp, type Timing } from './times';

const mostSchedules = 64;
const shortestIntervalMs = 600_000;

export function createScheduleCalls(
  { needs, listenerOf, signal, state, interrupted }: PluginSdkContext,
  { whenClockMoves }: Pick<ScheduleDeps, 'whenClockMoves'>,
): PluginSdkCalls<'schedule'> {
  const { schedules } = state;
  const { set, cancel, cancelAll } = createSchedules({ schedules, interrupted, signal, whenClockMoves });

  /** What the time is read from comes first, so that its author hears of it even without the permission. */
  const setsBy =
    (read: (value: unknown) => Timing) =>
    (id: unknown, value: unknown, callback: unknown): void => {
      const timing = read(value);
      needs('schedule');
      const name = readId(asText(id), 'Invalid plugin schedule id.');
      check(schedules.has(name) || schedules.size < mostSchedules, 'Plugin schedule quota exceeded.');
      set(name, timing, listenerOf(callback));
    };
  const readDelay = (value: unknown, shortestMs: number) =>
    readNumber(value, 'Invalid plugin schedule delay.', shortestMs);

  return {
    'schedule.once': setsBy(value => ({ type: 'once', delayMs: readDelay(value, 1) })),
    'schedule.every': setsBy(value => ({ type: 'every', delayMs: readDelay(value, shortestIntervalMs) })),
    'schedule.daily': setsBy(value => ({ type: 'daily', daily: parseDaily(value) })),
    'schedule.cron': setsBy(value => ({ type: 'cron', expression: parseCronExpression(asText(value)) })),
    'schedule.at': setsBy(value => ({ type: 'at', timestamp: parseTimestamp(value) })),
    'schedule.list'() {
      needs();
      return [...schedules].map(([id, { nextRunMs }]) => ({ id, nextRunMs }));
    },
    'schedule.cancel'(id) {
      needs();
      cancel(asText(id));
    },
    'schedule.cancelAll'() {
      needs();
      cancelAll();
    },
  };
}
