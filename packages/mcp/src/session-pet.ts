/** The pet of one agent session: asked for at the start, kept while the process lives, given back at its end. */
import { randomUUID } from 'node:crypto';
import { askRemotePet, getAgentPid, patienceMs, remindRemotePet } from '@burrowly/agent-events';
import {
  BurrowlyUnavailableError,
  findRemoteDesktop,
  type IpcMethods,
  IpcProtocolError,
  type LeaseSnapshot,
  request,
} from '@burrowly/client';

/** The desktop program takes a pet back after 15 s of silence. */
const renewEveryMs = 5000;

/** So soon a pet on another machine shows that the agent may go on, or was killed. */
const remindEveryMs = 2000;

type PetMethod = 'pet.react' | 'pet.say';

export interface SessionPet {
  /** Fails like any request: with a refusal, or because nobody is there. */
  ask<M extends PetMethod>(method: M, params: IpcMethods[M]['params']): Promise<IpcMethods[M]['result']>;
  /** None on a machine that was paired: from there, all sessions share the user's own pet. */
  getLease(): Promise<LeaseSnapshot | undefined>;
  release(): Promise<void>;
}

/** It hears of this session only what the hooks tell. */
function holdRemotePet(): SessionPet {
  const timer = setInterval(() => remindRemotePet().catch(() => {}), remindEveryMs).unref();
  return {
    ask: askRemotePet,
    async getLease() {
      await askRemotePet('status', {});
      return undefined;
    },
    async release() {
      clearInterval(timer);
    },
  };
}

export function holdSessionPet(requestedPetId: string | undefined): SessionPet {
  if (findRemoteDesktop()) return holdRemotePet();
  const session = {
    requestedPetId,
    clientPid: process.pid,
    sessionNonce: randomUUID(),
    // Its hooks tell by this whose events they bring.
    agentPid: getAgentPid(),
  };
  let leaseId: string | undefined;

  /** Asking again renews the lease. After a restart of the desktop program it brings a new one. */
  async function getLease(): Promise<LeaseSnapshot> {
    const lease = await request('lease.acquire', session, { timeoutMs: patienceMs });
    leaseId = lease.leaseId;
    return lease;
  }
  const renew = () =>
    getLease().catch(error => {
      // The terminal of this session is gone, so it will get no pet any more.
      if (isUnknownLease(error)) clearInterval(timer);
    });
  const timer = setInterval(renew, renewEveryMs).unref();
  const begun = renew();

  return {
    getLease,
    async ask(method, params) {
      const askFor = (lease?: string) =>
        request(method, lease ? { ...params, leaseId: lease } : params, { timeoutMs: patienceMs });
      try {
        return await askFor(leaseId ?? (await getLease()).leaseId);
      } catch (error) {
        if (!isUnknownLease(error)) throw error;
      }
      const lease = await getLease().catch(error => {
        // A long job may outlive its terminal, and still tells the user's own pet that it is done.
        if (!isUnknownLease(error)) throw error;
      });
      return askFor(lease?.leaseId);
    },
    async release() {
      clearInterval(timer);
      // Some agents hang up before their pet has come.
      await begun;
      if (leaseId) await request('lease.release', { leaseId }, { timeoutMs: 500 }).catch(() => {});
    },
  };
}

const isUnknownLease = (error: unknown) =>
  error instanceof IpcProtocolError && error.code === 'unknown_lease';

export const isUnavailable = (error: unknown): boolean => error instanceof BurrowlyUnavailableError;
