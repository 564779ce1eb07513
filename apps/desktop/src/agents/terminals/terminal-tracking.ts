/**
 * Follows the terminal of every agent session that has a pet of its own. What can't be found is looked for again, less
 * and less often, for as long as the session holds its pet.
 */
import { type Log, messageOf } from '../../log';
import type { Stop } from '../../platform';
import type { PetLease, TerminalIdentity } from '../leases/lease-manager';
import type { ConfinementState } from './confinement';
import type { TerminalWindowInfo } from './terminal-window';
import type { WindowTracker } from './window-tracker';

export interface TerminalTracking {
  /** Does nothing for a session on the default pet, or for one that is followed already. */
  trackLease(leaseId: string, clientPid: number): void;
  stopLease(leaseId: string): void;
}

export interface TerminalTrackingDeps extends WindowTracker {
  getRawLease(leaseId: string): PetLease | undefined;
  setTerminalIdentity(leaseId: string, identity: TerminalIdentity): void;
  /** Whether it is the agent of this session that its pet has told of last. */
  isToldOf(leaseId: string): boolean;
  terminalSeen(petId: string, terminal: ConfinementState): void;
  /** Something may keep this program from seeing the windows of others. */
  terminalMissing?: ((leaseId: string) => void) | undefined;
  log: Log;
}

export const computeBackoffDelayMs = (misses: number): number => Math.min(500 * 1.5 ** misses, 5000);

interface Session {
  leaseId: string;
  petId: string;
  seesTerminal: boolean;
  stop: Stop;
}

export function createTerminalTracking(deps: TerminalTrackingDeps): TerminalTracking {
  const { getRawLease, log } = deps;
  const tracked = new Map<string, Session>();

  /** Sessions may share a pet, which can't be in two terminals: it goes where people find what it tells of. */
  function hostOf(petId: string): Session | undefined {
    const hosts = [...tracked.values()].filter(session => session.petId === petId && session.seesTerminal);
    return hosts.find(({ leaseId }) => deps.isToldOf(leaseId)) ?? hosts.at(-1);
  }

  function trackLease(leaseId: string, clientPid: number): void {
    const lease = getRawLease(leaseId);
    if (lease?.targetKind !== 'explicit' || tracked.has(leaseId)) return;
    const petId = lease.actualPetId;
    let misses = 0;
    let isOver = false;
    let stopWatching: Stop | undefined;
    let retry: NodeJS.Timeout | undefined;

    const session: Session = { leaseId, petId, seesTerminal: false, stop };
    tracked.set(leaseId, session);

    function stop(): void {
      isOver = true;
      tracked.delete(leaseId);
      clearTimeout(retry);
      stopWatching?.();
    }

    function watch(): void {
      stopWatching = deps.subscribeWindowTracking({
        clientPid,
        found: attempt(found),
        missing: attempt(miss),
      });
    }

    function watchLater(): void {
      stopWatching?.();
      if (!isOver) retry = setTimeout(watch, computeBackoffDelayMs(misses)).unref();
    }

    function found({ window, terminalPid, appName, isMinimized, isOccluded }: TerminalWindowInfo): void {
      misses = 0;
      session.seesTerminal = true;
      deps.setTerminalIdentity(leaseId, {
        terminalOwnerPid: terminalPid,
        terminalAppName: appName,
        terminalWindowId: window?.id,
      });
      if (hostOf(petId) !== session) return;
      deps.terminalSeen(petId, {
        terminalBounds: window?.bounds,
        terminalMinimized: isMinimized,
        terminalOccluded: isOccluded,
        terminalOwnerPid: terminalPid,
        appName,
      });
    }

    function countMiss(): void {
      misses++;
      session.seesTerminal = false;
      deps.terminalMissing?.(leaseId);
    }

    function miss(): void {
      countMiss();
      watchLater();
    }

    /** A failure costs one look, not the tracking. */
    function attempt<T extends unknown[]>(step: (...args: T) => void): (...args: T) => void {
      return (...args) => {
        try {
          if (!isOver) step(...args);
        } catch (error) {
          log.info('ipc', 'confinement poller resilience failure', { leaseId, error: messageOf(error) });
          watchLater();
        }
      };
    }

    /** At once, so that nobody sees the pet outside its terminal until the next regular look. */
    async function lookNow(): Promise<void> {
      const terminal = await deps.findTerminalWindowForPid(clientPid);
      if (isOver) return;
      watch();
      if (terminal) {
        const { window: _, ...identity } = terminal;
        log.info('ipc', 'terminal identity resolved', { leaseId, clientPid, ...identity });
        attempt(found)(terminal);
      } else {
        log.info('ipc', 'terminal identity first resolve returned null — poller will self-heal', {
          leaseId,
          clientPid,
        });
        attempt(countMiss)();
      }
    }

    void lookNow();
  }

  return { trackLease, stopLease: leaseId => tracked.get(leaseId)?.stop() };
}
