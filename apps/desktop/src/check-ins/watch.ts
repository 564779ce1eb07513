import type { DesktopSession, Stop } from '../platform';

/** Whoever hasn't touched the computer for so long may not look at it either. */
const awaySeconds = 120;

/** Knows whether somebody would see the pet now. */
export function createWatch(session: Pick<DesktopSession, 'idleSeconds' | 'on'>) {
  let isLocked = false;
  let stops: Stop[] = [];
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
      ];
    },
    stop,
    isSomebodyThere: async () => !isLocked && (await session.idleSeconds().catch(() => 0)) < awaySeconds,
  };
}
