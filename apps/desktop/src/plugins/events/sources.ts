/*
 * Builds the sources of events, each a group of names with a start that begins watching and
 * returns how to stop. Some pass on signals of the platform, others look at intervals and tell
 * only of a change from the look before. What a source remembers mostly begins anew with each
 * start; only the low battery is remembered across starts.
 */
import type { PluginEventName, PluginEvents } from '@burrowly/plugin-sdk';
import type { Platform, Stop } from '../../platform';

export type EventSourceDeps = Pick<Platform, 'session' | 'displays' | 'machine'>;

export interface EventSource {
  readonly events: readonly PluginEventName[];
  start(emit: Emit): Stop;
}

type Emit = <E extends PluginEventName>(event: E, payload: PluginEvents[E]) => void;

const idleFromSeconds = 120;
/**
 * Someone's going or coming may thus be told up to this much late.
 */
const idleLookMs = 15_000;
const dayLookMs = 60_000;
const lowPercent = 15;
/** One that has so much again was charged, maybe while the machine slept. */
const chargedPercent = 20;

export function createEventSources({ session, displays, machine }: EventSourceDeps): EventSource[] {
  return [
    {
      events: ['screen:locked', 'screen:unlocked'],
      start: emit =>
        all(
          session.on('lock', () => emit('screen:locked', {})),
          session.on('unlock', () => emit('screen:unlocked', {})),
        ),
    },
    {
      events: ['display:changed'],
      start(emit) {
        // Tells the number of displays left after the change, whichever of the three changes it
        // was.
        const tell = () => emit('display:changed', { displays: displays.all().length });
        return all(...(['added', 'removed', 'changed'] as const).map(event => displays.on(event, tell)));
      },
    },
    {
      events: ['idle:enter', 'idle:exit'],
      start(emit) {
        // Begins anew with each start, so a user who is already away is told of at the first look.
        let isIdle = false;
        /** The machine. By that alone, nobody goes away or comes back. */
        let isAsleep = false;
        const look = async () => {
          if (isAsleep) return;
          const idleSeconds = Math.floor(await session.idleSeconds());
          const wasIdle = isIdle;
          isIdle = idleSeconds >= idleFromSeconds;
          // Tells only the crossing: 135 seconds after 120 is no news, 2 seconds after that is.
          if (isIdle !== wasIdle) emit(isIdle ? 'idle:enter' : 'idle:exit', { idleSeconds });
        };
        return all(
          every(idleLookMs, () => look().catch(() => {})),
          session.on('suspend', () => {
            isAsleep = true;
          }),
          session.on('resume', () => {
            isAsleep = false;
          }),
        );
      },
    },
    {
      events: ['online', 'offline'],
      start: emit =>
        machine.watch(({ isOnline }, before) => {
          // The first answer has none before it, so the state at the start isn't told as a change.
          if (before && isOnline !== before.isOnline) emit(isOnline ? 'online' : 'offline', {});
        }),
    },
    createPowerSource(machine),
    {
      events: ['day:partChanged'],
      start(emit) {
        let part = partOfDay();
        return every(dayLookMs, () => {
          const before = part;
          part = partOfDay();
          if (part !== before) emit('day:partChanged', { part });
        });
      },
    },
  ];
}

/**
 * The memory lies outside start, so stopping and listening again doesn't repeat a warning.
 */
function createPowerSource(machine: Platform['machine']): EventSource {
  /** Also by those who listened before. */
  let isKnownAsLow = false;
  return {
    events: ['power:charging', 'power:battery-low'],
    start: emit =>
      machine.watch(({ battery }, before) => {
        if (!battery) return;
        const { percent, isPluggedIn } = battery;
        // Needs a battery in both answers; one that has just appeared isn't a change of plug.
        if (before?.battery && isPluggedIn !== before.battery.isPluggedIn)
          emit('power:charging', { charging: isPluggedIn });
        const isLow = !isPluggedIn && percent <= lowPercent;
        if (isLow && !isKnownAsLow) emit('power:battery-low', { percent });
        // Between 16 and 19 percent the last state holds, so a level wavering around 15 warns
        // once. A plug or 20 percent clears it.
        isKnownAsLow = isLow || (isKnownAsLow && !isPluggedIn && percent < chargedPercent);
      }),
  };
}

/**
 * By the local clock: 5:59 is night, 6:00 morning, 12:00 afternoon, 18:00 evening and 22:00 night
 * again.
 */
function partOfDay(): PluginEvents['day:partChanged']['part'] {
  const hour = new Date().getHours();
  if (hour < 6 || hour >= 22) return 'night';
  if (hour < 12) return 'morning';
  return hour < 18 ? 'afternoon' : 'evening';
}

const all =
  (...stops: Stop[]): Stop =>
  () => {
    for (const stop of stops) stop();
  };

function every(ms: number, look: () => void): Stop {
  // The timer alone doesn't keep the process running.
  const timer = setInterval(look, ms).unref();
  return () => clearInterval(timer);
}
