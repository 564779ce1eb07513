/** Network, battery and mains, as the window process hears of them. */
import { machineIs, watchMachine } from '../../../protocol/window-process';
import type { ReportFailure } from '../emitter';
import { createMachineWatch } from '../machine-watch';
import type { Machine } from '../platform';
import type { WindowProcess } from './window-process';

/**
 * A window process that has been started anew doesn't know the earlier order, so rebuild gives it
 * again, but only while somebody watches. Looking away sends the same order with false.
 */
export function createMachine(
  gtk: WindowProcess,
  report: ReportFailure,
): { machine: Machine; rebuild(): void } {
  const look = () => gtk.order(watchMachine, true);
  const machine = createMachineWatch(report, { look, lookAway: () => gtk.order(watchMachine, false) });
  gtk.on(machineIs, machine.told);
  return { machine, rebuild: () => machine.isWatched() && look() };
}
