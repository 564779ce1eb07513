import type { DesktopSession, Stop } from './platform';

/** Whoever hasn't touched the computer for so long may not look at it either. */
const awaySeconds = 120;

export interface Watch {
  start(): void;
  stop(): void;
  /** The screen is locked, or the machine sleeps. */
  isShut(): boolean;
  isSomebodyThere(): Promise<boolean>;
}

/** Knows whether somebody would see the pet now. */
export function createWatch(session: Pick<DesktopSession, 'idleSeconds' | 'on'>): Watch {
  let isLocked = false;
  let isAsleep = false;
  let wokeAt = Number.NEGATIVE_INFINITY;
  let stops: Stop[] = [];
  const isShut = () => isLocked || isAsleep;
  const stop = () => {
    for (const stop of stops.splice(0)) stop();
  };
  return {
    start() {
      stop();
      stops = [
        session.on('lock', () => {
          isLocked = true;
        }),
        session.on('unlock', () => {
          isLocked = false;
        }),
        session.on('suspend', () => {
          isAsleep = true;
        }),
        session.on('resume', () => {
          isAsleep = false;
          wokeAt = Date.now();
        }),
      ];
    },
    stop,
    isShut,
    async isSomebodyThere() {
      const idleSeconds = await session.idleSeconds().catch(() => 0);
      // Machines wake by themselves, and don't count the time that they have slept.
      const awakeSeconds = (Date.now() - wokeAt) / 1000;
      return !isShut() && idleSeconds < Math.min(awaySeconds, awakeSeconds);
    },
  };
}
