/** A plugin's schedules. None runs twice for the same time, whatever sleep or its user does to the clock. */
import type { Stop } from '../../../platform';
import type { InterruptedSchedules } from '../../runtime/recovery';
import { findNextRun, type Timing } from './times';

export interface Schedules {
  /** Takes the place of an earlier one of that id. One that never runs is none. */
  set(id: string, timing: Timing, run: () => Promise<void>): void;
  /** A run that is under way still ends. */
  cancel(id: string): void;
  cancelAll(): void;
}

export interface ScheduleDeps {
  /** In the order in which they were first set. */
  schedules: Map<string, PluginSchedule>;
  /** What the plugin had still to run when it failed. Whatever repeats, and should have run since, does so at once. */
  interrupted: InterruptedSchedules;
  /** Ends them all. */
  signal: AbortSignal;
  /** The machine has slept, or is in another time zone. */
  whenClockMoves(listener: () => void): Stop;
}

export interface PluginSchedule {
  type: Timing['type'];
  nextRunMs: number;
}

interface Schedule extends PluginSchedule {
  timing: Timing;
  /** Never rejects. */
  run: () => Promise<void>;
  /** The time that it last ran for. */
  ranForMs: number;
  isRunning: boolean;
  timer?: NodeJS.Timeout;
}

/** Node.js waits for 24 days at most, and a clock that is set meanwhile shall be noticed sooner. */
const longestWaitMs = 3_600_000;
/** A run that is later than this was slept through. */
const missedMs = 60_000;
/** What should have run already does so after this. */
const overdueMs = 1_000;
/** By no more than this is a clock put right. Beyond it, what ran by the wrong clock tells nothing. */
const correctionMs = 86_400_000;

const followsClock = ({ type }: Timing) => type !== 'once' && type !== 'every';
const repeats = ({ type }: Timing) => type !== 'once' && type !== 'at';

export function createSchedules(deps: ScheduleDeps): Schedules {
  const { signal, whenClockMoves } = deps;
  const schedules = deps.schedules as Map<string, Schedule>;
  const interrupted = new Map(deps.interrupted);

  function isOverdue(id: string, { type }: Timing): boolean {
    const before = interrupted.get(id);
    interrupted.delete(id);
    return before?.type === type && before.nextRunMs <= Date.now();
  }

  function arm(id: string, timing: Timing, run: Schedule['run'], ranForMs = 0): void {
    clearTimeout(schedules.get(id)?.timer);
    const now = Date.now();
    const isSetBack = ranForMs > now && ranForMs - now < correctionMs;
    const nextRunMs =
      repeats(timing) && isOverdue(id, timing)
        ? now + overdueMs
        : findNextRun(timing, isSetBack && followsClock(timing) ? ranForMs : now);
    if (nextRunMs === undefined) {
      schedules.delete(id);
      return;
    }
    const schedule = { type: timing.type, nextRunMs, timing, run, ranForMs, isRunning: false };
    schedules.set(id, schedule);
    wait(id, schedule, nextRunMs - now);
  }

  function wait(id: string, schedule: Schedule, leftMs: number): void {
    const waitMs = Math.ceil(Math.min(leftMs, longestWaitMs));
    schedule.timer = setTimeout(() => {
      const { timing, run, ranForMs } = schedule;
      const stillMs = followsClock(timing) ? schedule.nextRunMs - Date.now() : leftMs - waitMs;
      if (stillMs <= 0) void runNow(id, schedule);
      // The clock may have been set, and even otherwise it and the timer don't agree to the millisecond.
      else if (followsClock(timing)) arm(id, timing, run, ranForMs);
      else wait(id, schedule, stillMs);
    }, waitMs).unref();
  }

  async function runNow(id: string, schedule: Schedule): Promise<void> {
    const { timing, run, nextRunMs } = schedule;
    const isMissed = repeats(timing) && followsClock(timing) && Date.now() - nextRunMs > missedMs;
    schedule.isRunning = true;
    if (!isMissed) await run();
    if (schedules.get(id) !== schedule) return;
    if (repeats(timing)) arm(id, timing, run, nextRunMs);
    else schedules.delete(id);
  }

  function cancel(id: string): void {
    clearTimeout(schedules.get(id)?.timer);
    schedules.delete(id);
  }

  function cancelAll(): void {
    for (const id of schedules.keys()) cancel(id);
  }

  const stopListening = whenClockMoves(() => {
    for (const [id, { timing, run, ranForMs, isRunning }] of schedules)
      if (followsClock(timing) && !isRunning) arm(id, timing, run, ranForMs);
  });
  signal.addEventListener('abort', () => {
    stopListening();
    cancelAll();
  });

  return { set: (id, timing, run) => arm(id, timing, run), cancel, cancelAll };
}
