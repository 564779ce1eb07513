import { isDeepStrictEqual } from 'node:util';
import { createEmitter, type ReportFailure } from './emitter';
import type { Machine, MachineState } from './platform';

export interface MachineWatch extends Machine {
  /** How it stands, told as often as a driver likes. */
  told(now: MachineState): void;
  isWatched(): boolean;
}

/** `look` asks the driver to tell how the machine stands now, and at each change until nobody watches any more. */
export function createMachineWatch(
  report: ReportFailure,
  driver: { look(): void; lookAway(): void },
): MachineWatch {
  const { on, emit } = createEmitter<{ told: [MachineState] }>(report);
  let watching = 0;
  return {
    watch(listener) {
      let latest: MachineState | undefined;
      const stop = on('told', now => {
        const before = latest;
        latest = now;
        if (!isDeepStrictEqual(now, before)) listener(now, before);
      });
      let isOver = false;
      watching++;
      driver.look();
      return () => {
        if (isOver) return;
        isOver = true;
        stop();
        if (--watching === 0) driver.lookAway();
      };
    },
    told: now => emit('told', now),
    isWatched: () => watching > 0,
  };
}
