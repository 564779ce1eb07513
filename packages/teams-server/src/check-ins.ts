/** What the organization asks its people through their pets, and what they have answered. */
import { randomBytes, randomUUID } from 'node:crypto';
import { answer, type Routes, refuse } from './http';
import { digestOf, type OrganizationFile, type Schedule } from './pack';
import type { CheckInAnswer, Store } from './records';

const path = '/v1/device/manager-check-ins';
const visibilityNotice = {
  version: 1,
  text: "Submitted check-ins are visible to your organization's Teams dashboard.",
};
const receiptMs = 24 * 60 * 60 * 1000;
/** Clients read no more than half a megabyte. */
const longestHistory = 256 * 1024;

/**
 * A computer first syncs the schedules, then gets a receipt for an id that it made up itself, and
 * submits its answer with both. Schedules come from the organization's file at each request;
 * revisions, receipts and answers live in the records.
 */
export function createCheckIns(
  { records, save }: Store,
  readOrganization: () => Promise<OrganizationFile>,
): Routes {
  /** Each change of a schedule gives it a new revision. */
  function withRevision(schedule: Schedule) {
    // Taken from the JSON text, so the order of the keys counts as well. A new schedule starts at
    // revision 1, and the first edit that is noticed makes it 2.
    const digest = digestOf(JSON.stringify(schedule));
    let known = records.schedules[schedule.id];
    if (known?.digest !== digest) {
      known = { digest, revision: (known?.revision ?? 0) + 1 };
      records.schedules[schedule.id] = known;
      save();
    }
    // The order matters: an `enabled: false` in the file wins over the default, while a `revision`
    // in the file loses to the counted one.
    return { enabled: true, ...schedule, revision: known.revision };
  }
  const readSchedules = async () => ((await readOrganization()).checkIns ?? []).map(withRevision);

  /** The newest first. The cursor is the last one that came before. */
  function readHistory(limit: number, cursor: string | null) {
    const newestFirst = records.answers.toReversed();
    // A cursor that isn't found gives -1 + 1 = 0, so reading starts again with the newest.
    const rest = newestFirst.slice(cursor ? newestFirst.findIndex(({ id }) => id === cursor) + 1 : 0);
    let length = 0;
    // The index of the first submission that no longer fits is also the number of those that do:
    // if the fourth goes over the limit, this is 3. It is -1 when all of them fit.
    const tooLong = rest.findIndex(submission => {
      length += Buffer.byteLength(JSON.stringify(submission));
      return length > longestHistory;
    });
    const history = rest.slice(0, Math.min(limit, tooLong < 0 ? limit : tooLong));
    // A cursor is given only while older submissions remain.
    const nextCursor = history.length < rest.length ? history.at(-1)?.id : undefined;
    return { history, nextCursor: nextCursor ?? null };
  }

  return {
    async [`GET ${path}/sync`]({ query }) {
      const { employee = null } = await readOrganization();
      return answer({
        schedules: await readSchedules(),
        employee,
        visibilityNotice,
        ...readHistory(Number(query.get('limit') ?? 100), query.get('cursor')),
      });
    },

    [`POST ${path}/submission-receipts`]({ body }) {
      const receipt = randomBytes(24).toString('base64url');
      const expiresAt = new Date(Date.now() + receiptMs).toISOString();
      // `Object()` turns a missing body into an empty object, so reading from it doesn't throw.
      records.receipts[receipt] = { clientGeneratedId: Object(body).clientGeneratedId, expiresAt };
      save();
      return answer({ receipt, expiresAt });
    },

    async [`POST ${path}/submissions`]({ body }) {
      // Takes the receipt and the time zone out, so neither is stored with the answer.
      const {
        receipt,
        timeZone: _,
        ...given
      } = body as CheckInAnswer & { receipt: string; timeZone: string };
      const { clientGeneratedId, scheduleId, scheduleRevision, cycleLocalDate } = given;
      // Comes before the check of the receipt, so a client that repeats a submission gets the
      // stored one back even when its receipt has expired.
      const earlier = records.answers.find(other => other.clientGeneratedId === clientGeneratedId);
      if (earlier) return answer({ submission: earlier });

      const permission = records.receipts[receipt];
      if (
        permission?.clientGeneratedId !== clientGeneratedId ||
        Date.parse(permission.expiresAt) <= Date.now()
      )
        return refuse(403, 'receipt_refused');
      const schedule = (await readSchedules()).find(({ id }) => id === scheduleId);
      // A schedule that has left the file has no revision, so an answer to it is refused like one
      // to an outdated wording.
      if (schedule?.revision !== scheduleRevision) return refuse(409, 'schedule_revision_conflict');
      const cycleId = `${scheduleId}:${cycleLocalDate}`;
      // One answer for each schedule and local date. Nothing is awaited from here to the push, so
      // two requests can't both pass for the same cycle.
      if (records.answers.some(other => other.cycleId === cycleId)) return refuse(409, 'cycle_answered');

      // What is left in `question` are the free details of the schedule, which go into the
      // snapshot.
      const { id: __, name: scheduleName, enabled: ___, revision: ____, ...question } = schedule;
      // Follows `...given`, so the server's own values replace any that the client sent under
      // these names. The snapshot keeps the question as it was asked, whatever the file says
      // later.
      const submission = {
        ...given,
        id: randomUUID(),
        cycleId,
        submittedAt: new Date().toISOString(),
        scheduleSnapshot: { scheduleId, scheduleName, scheduleRevision, ...question, visibilityNotice },
      };
      records.answers.push(submission);
      save();
      return answer({ submission });
    },
  };
}
