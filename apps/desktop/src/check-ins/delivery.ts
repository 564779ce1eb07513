/** Takes one answer to the organization: once, wherever network or program break off on the way. */
import { TeamApiError } from '../teams';
import type { CheckInClient } from './client';
import type { PendingManagerCheckIn } from './records';
import type { CheckInStore } from './state';

/** Fails unless the answer has arrived. It stays in the store then; of one that is refused, only its note does. */
export type DeliverAnswer = (
  answer: PendingManagerCheckIn,
  credential: string,
  signal: AbortSignal,
) => Promise<void>;

export function createDelivery(store: CheckInStore, client: CheckInClient): DeliverAnswer {
  /** Stored before the answer is sent, since the organization may know the answer by it from then on. */
  async function withReceipt(answer: PendingManagerCheckIn, credential: string, signal: AbortSignal) {
    const { receipt, receiptExpiresAt, failures, failedAt, ...request } = answer;
    if (receipt && !isOver(receiptExpiresAt)) return { ...request, receipt };
    const given = await client.createManagerCheckInSubmissionReceipt(credential, request, signal);
    if (isOver(given.expiresAt)) {
      store.returnPendingSubmission(answer);
      throw new Error('Manager check-in submission receipt is invalid.');
    }
    store.setPendingSubmission({ ...answer, receipt: given.receipt, receiptExpiresAt: given.expiresAt });
    return { ...request, receipt: given.receipt };
  }

  return async (answer, credential, signal) => {
    store.setPendingSubmission(answer);
    try {
      const request = await withReceipt(answer, credential, signal);
      store.commitSubmission(answer, await client.submitManagerCheckIn(credential, request, signal));
    } catch (error) {
      if (isRefusal(error)) store.returnPendingSubmission(answer);
      else if (error instanceof TeamApiError && error.status >= 500) store.countFailure(answer);
      throw error;
    }
  };
}

/** People may be away for a weekend. */
const isOver = (expiresAt: string | undefined): boolean =>
  expiresAt !== undefined && Date.parse(expiresAt) <= Date.now();

/** After anything else, the answer may have arrived all the same. */
const isRefusal = (error: unknown): boolean =>
  error instanceof TeamApiError &&
  error.status >= 400 &&
  error.status < 500 &&
  ![408, 429].includes(error.status);
