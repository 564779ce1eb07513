/** What the check-ins ask of the teams service. */
import { record, text } from '../../protocol/check';
import type { ManagerCheckInSubmission } from '../../protocol/check-ins';
import type { AskTeams } from '../teams';
import {
  isReceipt,
  type ManagerCheckInSubmissionRequest,
  type ManagerCheckInSync,
  validateManagerCheckInSubmission,
  validateManagerCheckInSync,
} from './records';

/**
 * The sync check in records.ts takes at most 100 answers in one history, so asking for longer
 * pages here would get a full page refused as a whole.
 */
const pageLength = 100;

export interface ManagerCheckInSubmissionReceipt {
  receipt: string;
  /** ISO 8601. */
  expiresAt: string;
}

export interface CheckInClient {
  /** A page of what was answered, and everything else that there is. */
  getManagerCheckInSync(
    credential: string,
    cursor: string | undefined,
    signal: AbortSignal,
  ): Promise<ManagerCheckInSync>;
  createManagerCheckInSubmissionReceipt(
    credential: string,
    answer: ManagerCheckInSubmissionRequest,
    signal: AbortSignal,
  ): Promise<ManagerCheckInSubmissionReceipt>;
  submitManagerCheckIn(
    credential: string,
    answer: ManagerCheckInSubmissionRequest & { receipt: string },
    signal: AbortSignal,
  ): Promise<ManagerCheckInSubmission>;
}

/**
 * The expiry only has to be a text at this point. Whether it has passed is for the delivery to
 * decide.
 */
const isReceiptAnswer = record({ receipt: isReceipt, expiresAt: text() });

export function createCheckInClient(ask: AskTeams): CheckInClient {
  const path = '/v1/device/manager-check-ins';
  // Hands back `toOwnClock` beside the body, because the times in an answer can only be converted
  // with what came along with it.
  const post = (name: string, credential: string, body: object, signal: AbortSignal) =>
    ask(
      `${path}/${name}`,
      { method: 'POST', credential, body, signal },
      async ({ readJson, toOwnClock }) => ({ given: await readJson(), toOwnClock }),
    );

  return {
    async getManagerCheckInSync(credential, cursor, signal) {
      // Without a cursor nothing is spread in, so the first page is asked for with `limit=100`
      // alone.
      const query = new URLSearchParams({ limit: String(pageLength), ...(cursor && { cursor }) });
      const answer = await ask(`${path}/sync?${query}`, { credential, signal }, ({ readJson }) => readJson());
      return validateManagerCheckInSync(answer);
    },
    async createManagerCheckInSubmissionReceipt(credential, answer, signal) {
      const { given, toOwnClock } = await post('submission-receipts', credential, answer, signal);
      if (!isReceiptAnswer(given))
        throw new Error('Manager check-in submission receipt response is invalid.');
      // The delivery compares this time with `Date.now()` on this computer. Left on the service's
      // clock, a receipt could seem over too early or too late.
      return { ...given, expiresAt: toOwnClock(given.expiresAt) };
    },
    async submitManagerCheckIn(credential, answer, signal) {
      const { given } = await post('submissions', credential, answer, signal);
      // `Object` turns null into an empty object. A missing submission therefore ends in the
      // validator's own error and not in a TypeError.
      return validateManagerCheckInSubmission(Object(given).submission);
    },
  };
}
