/** Takes one answer to the organization: once, wherever network or program break off on the way. */
import { TeamApiError } from '../teams';
import { cycleKey } from './calendar';
import type { CheckInClient } from './client';
import type { PendingManagerCheckIn } from './records';
import type { CheckInStore, ManagerCheckInState } from './state';

export interface Delivery {
  /** Fails unless the answer has arrived. It stays in the store then, but for one that was refused. */
  send(answer: PendingManagerCheckIn, credential: string, signal: AbortSignal): Promise<void>;
  /** After a sync: tries again with what is still in the store, unless nobody waits for it any more. */
  sendKept(credential: string, signal: AbortSignal): Promise<void>;
}

export function createDelivery(store: CheckInStore, client: CheckInClient): Delivery {
  /** Stored before the answer is sent, since the organization may know the answer by it from then on. */
  async function withReceipt(answer: PendingManagerCheckIn, credential: string, signal: AbortSignal) {
    const { receipt } = answer;
    if (receipt) return { ...answer, receipt };
    const given = await client.createManagerCheckInSubmissionReceipt(credential, answer, signal);
    const next = { ...answer, receipt: given.receipt, receiptExpiresAt: given.expiresAt };
    if (!mayStillArrive(next)) {
      store.clearPendingSubmission();
      throw new Error('Manager check-in submission receipt is invalid.');
    }
    store.setPendingSubmission(next);
    return next;
  }

  async function send(answer: PendingManagerCheckIn, credential: string, signal: AbortSignal): Promise<void> {
    store.setPendingSubmission(answer);
    try {
      const { receiptExpiresAt: _, ...request } = await withReceipt(answer, credential, signal);
      store.commitSubmission(await client.submitManagerCheckIn(credential, request, signal));
    } catch (error) {
      if (isRefusal(error)) store.clearPendingSubmission();
      throw error;
    }
  }

  return {
    send,
    async sendKept(credential, signal) {
      const state = store.snapshot();
      const answer = state?.pendingSubmission;
      if (!answer) return;
      if (mayStillArrive(answer) && isWaitedFor(answer, state)) await send(answer, credential, signal);
      else store.clearPendingSubmission();
    },
  };
}

export const mayStillArrive = ({ receiptExpiresAt }: PendingManagerCheckIn): boolean =>
  receiptExpiresAt === undefined || Date.parse(receiptExpiresAt) > Date.now();

/** False once it has arrived, or once something else is asked. */
export function isWaitedFor(answer: PendingManagerCheckIn, state: ManagerCheckInState): boolean {
  const { scheduleId, scheduleRevision, cycleLocalDate } = answer;
  const schedule = state.schedules.find(({ id }) => id === scheduleId);
  return (
    schedule?.enabled === true &&
    schedule.revision === scheduleRevision &&
    !state.committedCycleIds.includes(cycleKey(scheduleId, cycleLocalDate))
  );
}

/** After anything else, the answer may have arrived all the same. */
const isRefusal = (error: unknown): boolean =>
  error instanceof TeamApiError &&
  error.status >= 400 &&
  error.status < 500 &&
  ![408, 429].includes(error.status);
