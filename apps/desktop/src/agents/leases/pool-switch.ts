/** Takes the pool's pets from their sessions when the user switches the pool off, and gives them some again after. */
import { type Log, messageOf } from '../../log';
import type { LeaseManager } from './lease-manager';

export function createPoolSwitch(leases: LeaseManager, log: Log): (enabled: boolean) => void {
  const suspended = new Map<number, string | undefined>();

  function suspend(): void {
    for (const { leaseId } of leases.getExplicitLeaseSnapshots()) {
      const lease = leases.getRawLease(leaseId);
      if (!lease || lease.requestedPetId !== undefined) continue;
      if (lease.clientPid) suspended.set(lease.clientPid, lease.sessionNonce);
      leases.release(leaseId);
    }
  }

  function resume(): void {
    const sessions = [...suspended];
    suspended.clear();
    for (const [pid, nonce] of sessions) {
      if (!isRunning(pid)) continue;
      try {
        // Its heartbeat has failed meanwhile, so it holds a lease on the default pet, which it would get again.
        leases.releaseOfSession(pid, nonce);
        leases.acquire(undefined, pid, nonce);
        log.info('ipc', 'respawned pool pet for suspended session', { pid });
      } catch (error) {
        log.debug('ipc', 'pool respawn acquire failed', { pid, error: messageOf(error) });
      }
    }
  }

  return enabled => (enabled ? resume() : suspend());
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
