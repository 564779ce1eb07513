/**
 * Which agent session holds which pet, and when it loses it. A lease ends when the session gives it back, when its
 * heartbeats stop, or when its process or terminal is gone. Nothing is kept across a restart.
 */
import { randomUUID } from 'node:crypto';
import {
  IpcProtocolError,
  type LeaseFallbackReason,
  type LeaseSnapshot,
  type LeaseTargetKind,
  type StaleLeaseStatus,
} from '@burrowly/client';
import { type LogFields, messageOf } from '../../log';

export interface LeaseTarget {
  targetKind: LeaseTargetKind;
  actualPetId: string;
  fallbackReason?: LeaseFallbackReason;
}

/** Never changed in place: a renewal stores a new one under the same id. */
export interface PetLease extends LeaseTarget, TerminalIdentity {
  leaseId: string;
  requestedPetId?: string;
  acquiredAt: number;
  lastHeartbeatAt: number;
  expiresAt: number;
  clientPid?: number;
  /** In a container or on another machine, so that its process can't be watched from here. */
  isClientElsewhere: boolean;
  sessionNonce?: string;
}

export interface TerminalIdentity {
  terminalOwnerPid?: number;
  terminalAppName?: string;
  terminalWindowId?: number;
}

export interface LeaseManagerOptions {
  ttlMs?: number;
  now?(): number;
  /** Throws like `process.kill(pid, 0)` for a process that can't be reached. */
  probeProcess?(pid: number): void;
  resolveTarget(requestedPetId: string | undefined): LeaseTarget;
  getDefaultPetId(): string;
  getPetDisplayName(petId: string, targetKind: LeaseTargetKind): string;
  /** Whether a pet that a returning session held can still be served. */
  isPetEligible(petId: string): boolean;
  onFirstExplicitLease(petId: string): void;
  onLastExplicitLease(petId: string): void;
  onLeaseReleased(lease: PetLease): void;
  onLog(level: 'debug' | 'info', message: string, fields: LogFields): void;
}

/** While the machine sleeps, so do its agents: none of them has gone. */
const awakeTime = (): number => Math.floor(performance.timeOrigin + performance.now());

const probeBySignal = (pid: number): void => void process.kill(pid, 0);

export class LeaseManager {
  private readonly leases = new Map<string, PetLease>();
  /** Sessions whose terminal is gone. Their agents may live on and ask again, but nobody looks at them any more. */
  private readonly orphans = new Set<string>();
  private readonly ttlMs: number;
  private readonly now: () => number;
  private readonly probeProcess: (pid: number) => void;

  constructor(private readonly options: LeaseManagerOptions) {
    this.ttlMs = options.ttlMs ?? 15_000;
    this.now = options.now ?? awakeTime;
    this.probeProcess = options.probeProcess ?? probeBySignal;
  }

  /** A returning session gets its lease back. No await from here to `set`: two sessions would get the same pool pet. */
  acquire(requestedPetId?: string, clientPid?: number, sessionNonce?: string): LeaseSnapshot {
    if (sessionNonce && this.orphans.has(sessionNonce)) throw unknownLease();
    const now = this.now();
    for (const lease of [...this.leases.values()]) if (lease.expiresAt <= now) this.release(lease.leaseId);

    const own = clientPid && sessionNonce ? this.findOfSession(clientPid, sessionNonce) : undefined;
    if (own && this.isReusable(own, requestedPetId)) {
      this.options.onLog('debug', 'acquire reused existing lease', { leaseId: own.leaseId });
      return this.snapshot(this.renew(own, now));
    }
    if (own) this.release(own.leaseId);

    const id = randomUUID();
    const lease: PetLease = {
      leaseId: id,
      requestedPetId,
      ...this.options.resolveTarget(requestedPetId),
      acquiredAt: now,
      lastHeartbeatAt: now,
      expiresAt: now + this.ttlMs,
      clientPid,
      isClientElsewhere: clientPid !== undefined && this.isGone(clientPid, id),
      sessionNonce,
    };
    const isExplicit = lease.targetKind === 'explicit';
    const isFirst = isExplicit && this.countExplicitLeases(lease.actualPetId) === 0;
    this.leases.set(lease.leaseId, lease);
    const { leaseId, targetKind, actualPetId, fallbackReason, expiresAt } = lease;
    this.options.onLog('info', 'acquired', {
      leaseId,
      requestedPetId,
      targetKind,
      actualPetId,
      fallbackReason,
      clientPid,
      explicitLeaseCount: isExplicit ? this.countExplicitLeases(actualPetId) : undefined,
      expiresAt,
    });
    if (isFirst) this.announceFirst(lease);
    return this.snapshot(lease);
  }

  heartbeat(leaseId: string): { leaseId: string; expiresAt: number } {
    const now = this.now();
    const lease = this.leases.get(leaseId);
    if (!lease) throw unknownLease();
    if (lease.expiresAt <= now) {
      const { actualPetId, targetKind, expiresAt } = lease;
      this.options.onLog('info', 'heartbeat expired', { leaseId, actualPetId, targetKind, expiresAt, now });
      this.release(leaseId);
      throw unknownLease();
    }
    const { expiresAt } = this.renew(lease, now);
    this.options.onLog('debug', 'heartbeat', { leaseId, expiresAt });
    return { leaseId, expiresAt };
  }

  /** Never fails: whoever listens may, and the lease is gone all the same. */
  release(leaseId: string): { released: boolean } {
    const lease = this.leases.get(leaseId);
    if (!lease) {
      this.options.onLog('debug', 'release skipped', { leaseId, reason: 'unknown' });
      return { released: false };
    }
    this.leases.delete(leaseId);
    const { targetKind, actualPetId } = lease;
    const isExplicit = targetKind === 'explicit';
    const remainingExplicitLeases = isExplicit ? this.countExplicitLeases(actualPetId) : undefined;
    this.options.onLog('info', 'released', { leaseId, targetKind, actualPetId, remainingExplicitLeases });

    if (remainingExplicitLeases === 0)
      this.shield('last explicit lease callback failed', { leaseId, actualPetId }, () =>
        this.options.onLastExplicitLease(actualPetId),
      );
    this.shield('release callback failed', { leaseId }, () => this.options.onLeaseReleased(lease));
    return { released: true };
  }

  releaseOfSession(clientPid: number, sessionNonce: string | undefined): void {
    const lease = sessionNonce && this.findOfSession(clientPid, sessionNonce);
    if (lease) this.release(lease.leaseId);
  }

  get(leaseId: string): LeaseSnapshot | undefined {
    const lease = this.leases.get(leaseId);
    if (!lease) return undefined;
    if (lease.expiresAt > this.now()) return this.snapshot(lease);
    this.release(leaseId);
    return undefined;
  }

  cleanupExpired(): LeaseSnapshot[] {
    const now = this.now();
    return this.releaseWhere(lease => {
      if (lease.expiresAt > now) return false;
      const { leaseId, targetKind, actualPetId, expiresAt } = lease;
      this.options.onLog('info', 'cleanup expired', { leaseId, targetKind, actualPetId, expiresAt, now });
      return true;
    });
  }

  /** A dead terminal ends the lease even while the orphaned client lives on. */
  checkPidLiveness(): LeaseSnapshot[] {
    return this.releaseWhere(lease => {
      const { leaseId, clientPid, isClientElsewhere, terminalOwnerPid, actualPetId, sessionNonce } = lease;
      if (!clientPid || isClientElsewhere) return false;
      const dead = [terminalOwnerPid, clientPid].find(pid => pid && this.isGone(pid, leaseId));
      if (!dead) return false;
      const name = dead === terminalOwnerPid ? 'terminalOwnerPid' : 'clientPid';
      if (sessionNonce && dead === terminalOwnerPid) this.orphans.add(sessionNonce);
      this.options.onLog('info', 'pid dead — releasing lease', { leaseId, [name]: dead, actualPetId });
      return true;
    });
  }

  getExplicitLeaseSnapshots(): LeaseSnapshot[] {
    const now = this.now();
    return [...this.leases.values()]
      .filter(lease => lease.targetKind === 'explicit' && lease.expiresAt > now)
      .map(lease => this.snapshot(lease));
  }

  countExplicitLeases(petId: string): number {
    let count = 0;
    for (const lease of this.leases.values())
      if (lease.targetKind === 'explicit' && lease.actualPetId === petId) count++;
    return count;
  }

  setTerminalIdentity(leaseId: string, identity: TerminalIdentity): void {
    const lease = this.leases.get(leaseId);
    if (!lease) return;
    // Told twice a second, and nearly always the same.
    const names = Object.keys(identity) as (keyof TerminalIdentity)[];
    if (names.every(name => lease[name] === identity[name])) return;
    this.leases.set(leaseId, { ...lease, ...identity });
    this.options.onLog('debug', 'terminal identity set', { leaseId, ...identity });
  }

  /** Expired or not: unlike `get` it never ends a lease. */
  getRawLease(leaseId: string): PetLease | undefined {
    return this.leases.get(leaseId);
  }

  /** What clients get to see. A lease on the default pet follows the user's choice. */
  private snapshot(lease: PetLease): LeaseSnapshot {
    const usingDefaultPet = lease.targetKind === 'default';
    const petId = usingDefaultPet ? this.options.getDefaultPetId() : lease.actualPetId;
    return {
      leaseId: lease.leaseId,
      requestedPetId: lease.requestedPetId,
      targetKind: lease.targetKind,
      actualTargetPetId: petId,
      actualTargetPetName: this.options.getPetDisplayName(petId, lease.targetKind),
      usingDefaultPet,
      fallbackReason: lease.fallbackReason,
      expiresAt: lease.expiresAt,
      leaseActive: true,
      clientPid: lease.clientPid,
      terminalOwnerPid: lease.terminalOwnerPid,
      terminalAppName: lease.terminalAppName,
    };
  }

  private findOfSession(clientPid: number, sessionNonce: string): PetLease | undefined {
    for (const lease of this.leases.values())
      if (lease.clientPid === clientPid && lease.sessionNonce === sessionNonce) return lease;
    return undefined;
  }

  private isReusable({ leaseId, ...lease }: PetLease, requestedPetId: string | undefined): boolean {
    if (lease.requestedPetId !== requestedPetId) return false;
    if (lease.targetKind === 'default' || this.options.isPetEligible(lease.actualPetId)) return true;
    this.options.onLog('info', 'acquire reuse rejected — target pet no longer eligible', {
      leaseId,
      actualPetId: lease.actualPetId,
    });
    return false;
  }

  private renew(lease: PetLease, now: number): PetLease {
    const renewed = { ...lease, lastHeartbeatAt: now, expiresAt: now + this.ttlMs };
    this.leases.set(lease.leaseId, renewed);
    return renewed;
  }

  private announceFirst({ leaseId, actualPetId }: PetLease): void {
    try {
      this.options.onFirstExplicitLease(actualPetId);
    } catch (error) {
      // The client learns of no lease, so nobody would give it back.
      this.release(leaseId);
      throw error;
    }
  }

  private releaseWhere(isOver: (lease: PetLease) => boolean): LeaseSnapshot[] {
    return [...this.leases.values()].filter(isOver).map(lease => {
      const snapshot = this.snapshot(lease);
      this.release(lease.leaseId);
      return snapshot;
    });
  }

  private isGone(pid: number, leaseId: string): boolean {
    try {
      this.probeProcess(pid);
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      if (code === 'EPERM')
        this.options.onLog('debug', 'pid liveness check EPERM — treating as alive', { leaseId, pid });
      return code === 'ESRCH';
    }
    return false;
  }

  private shield(message: string, fields: LogFields, callback: () => void): void {
    try {
      callback();
    } catch (error) {
      this.options.onLog('info', message, { ...fields, error: messageOf(error) });
    }
  }
}

export const unknownLease = () => new IpcProtocolError('unknown_lease', 'Unknown or expired lease.');

export const createStaleLeaseStatus = (leaseId: string): StaleLeaseStatus => ({
  ok: false,
  appRunning: true,
  leaseId,
  leaseActive: false,
  staleReason: 'unknown_lease',
});
