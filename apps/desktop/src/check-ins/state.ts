/** What this computer keeps of check-ins: what is asked, what was answered, and the answer that hasn't arrived yet. */
import { join } from 'node:path';
import { anything, boolean, list, oneOf, record, text } from '../../protocol/check';
import type {
  LateAnswer,
  ManagerCheckInSchedule,
  ManagerCheckInSubmission,
  ManagerCheckInVisibilityNotice,
} from '../../protocol/check-ins';
import { openStoreFile } from '../files';
import type { Log } from '../log';
import { cycleKey } from './calendar';
import {
  isCycleId,
  isLateAnswer,
  isPendingManagerCheckIn,
  type PendingManagerCheckIn,
  validateManagerCheckInSchedule,
  validateManagerCheckInSubmission,
} from './records';

const maxSubmissions = 200;
const maxCycleIds = 512;
const maxStateBytes = 512 * 1024;

export interface ManagerCheckInState {
  version: 2;
  organizationId: string;
  // Whom the rest belongs to
  deviceId?: string;
  employeeIdentityId?: string;
  schedules: ManagerCheckInSchedule[];
  visibilityNotice?: ManagerCheckInVisibilityNotice;
  /** The newest first. */
  submissions: ManagerCheckInSubmission[];
  /** For these the pet has asked. */
  nudgeCycleIds: string[];
  /** These are answered. */
  committedCycleIds: string[];
  devicePaused: boolean;
  /** ISO 8601. */
  lastSyncAt?: string;
  lastError?: string;
  pendingSubmission?: PendingManagerCheckIn;
  /** Answers on which the service keeps failing. They hold nobody up, and are tried ever more rarely. */
  stuckSubmissions?: PendingManagerCheckIn[];
  lateAnswer?: LateAnswer & { isTold: boolean };
}

type Synced = 'organizationId' | 'schedules' | 'submissions';
type Binding = 'deviceId' | 'employeeIdentityId' | 'visibilityNotice' | 'lastSyncAt';
export type SyncedCheckIns = Pick<ManagerCheckInState, Synced> & Required<Pick<ManagerCheckInState, Binding>>;

/** Every change is on the disk when its call returns. While the file can't be read, everything here fails. */
export interface CheckInStore {
  /** Nothing before the first sync. */
  snapshot(): Readonly<ManagerCheckInState> | undefined;
  /** Forgets everything of another organization, except that the pet doesn't ask here. */
  ensureOrganization(organizationId: string): void;
  /** The same for whatever there is. */
  resetBinding(organizationId: string, deviceId: string): void;
  /** What belongs to somebody else goes. An answer that waits may have arrived all the same, or come too late. */
  replaceFromSync(synced: SyncedCheckIns): void;

  // These need a first sync
  setPendingSubmission(pending: PendingManagerCheckIn): void;
  /** The organization doesn't take it. */
  returnPendingSubmission(pending: PendingManagerCheckIn): void;
  /** Its service has failed on the answer. */
  countFailure(pending: PendingManagerCheckIn): void;
  markLateAnswerTold(): void;
  /** It has arrived. */
  commitSubmission(pending: PendingManagerCheckIn, submission: ManagerCheckInSubmission): void;
  markNudgePresented(cycleId: string): void;
  setDevicePaused(devicePaused: boolean): void;
  setError(reason: string): void;
}

export function createCheckInStore({ userDataPath, log }: { userDataPath: string; log: Log }): CheckInStore {
  const path = join(userDataPath, 'burrowly-manager-check-in-state.json');
  const file = openStoreFile(path, { log, what: 'check-in state', read: readState });
  let known: { state: ManagerCheckInState | undefined } | undefined;

  function snapshot(): ManagerCheckInState | undefined {
    known ??= { state: file.read() };
    return known.state;
  }

  function require(): ManagerCheckInState {
    const state = snapshot();
    if (!state) throw new Error('Manager check-in state is unavailable.');
    return state;
  }

  function commit(next: ManagerCheckInState): void {
    known = { state: file.save(fitState(next), snapshot()) };
  }

  const change = (changes: Partial<ManagerCheckInState>) => commit({ ...require(), ...changes });
  const resetState = (organizationId: string) =>
    emptyState(organizationId, snapshot()?.devicePaused ?? false);

  return {
    snapshot,
    ensureOrganization(organizationId) {
      if (snapshot()?.organizationId !== organizationId) commit(resetState(organizationId));
    },
    resetBinding: (organizationId, deviceId) => commit({ ...resetState(organizationId), deviceId }),
    replaceFromSync(synced) {
      const before = snapshot();
      const isSame = (['organizationId', 'deviceId', 'employeeIdentityId'] as const).every(
        name => before?.[name] === synced[name],
      );
      const { lastError: _, ...kept } = (isSame && before) || resetState(synced.organizationId);
      const answered = synced.submissions.map(({ cycleId }) => cycleId);
      const committedCycleIds = [...kept.committedCycleIds, ...answered];
      commit(settleKeptAnswers({ ...kept, ...synced, committedCycleIds }));
    },

    setPendingSubmission(pendingSubmission) {
      if (isStuck(require(), pendingSubmission)) return commit(withKept(require(), pendingSubmission));
      const { lateAnswer, ...others } = require();
      const isReplaced = findUnreadNote(require(), pendingSubmission.scheduleId) !== undefined;
      commit({ ...others, ...(!isReplaced && lateAnswer && { lateAnswer }), pendingSubmission });
    },
    returnPendingSubmission: pending => commit(withLateAnswer(require(), pending)),
    countFailure({ clientGeneratedId }) {
      const kept = listKeptAnswers(require()).find(answer => answer.clientGeneratedId === clientGeneratedId);
      if (kept)
        commit(withKept(require(), { ...kept, failures: (kept.failures ?? 0) + 1, failedAt: Date.now() }));
    },
    markLateAnswerTold() {
      const { lateAnswer, ...others } = require();
      // Without a note, there is nothing to keep.
      commit({ ...others, ...(lateAnswer?.note && { lateAnswer: { ...lateAnswer, isTold: true } }) });
    },
    commitSubmission(pending, submission) {
      const kept = withoutKept(require(), pending);
      const others = kept.submissions.filter(
        ({ clientGeneratedId }) => clientGeneratedId !== submission.clientGeneratedId,
      );
      commit({
        ...kept,
        submissions: [submission, ...others],
        committedCycleIds: [...kept.committedCycleIds, submission.cycleId],
      });
    },
    markNudgePresented: cycleId => change({ nudgeCycleIds: [...require().nudgeCycleIds, cycleId] }),
    setDevicePaused: devicePaused => change({ devicePaused }),
    setError: reason => change({ lastError: reason.slice(0, 128) }),
  };
}

// Answers on their way

/** After so many failures in a row, an answer makes way for the next ones. */
const mostFailures = 3;
const hourMs = 60 * 60_000;
const longestPauseMs = 24 * hourMs;

/** The newest last. */
export const listKeptAnswers = ({ stuckSubmissions = [], pendingSubmission }: ManagerCheckInState) => [
  ...stuckSubmissions,
  ...(pendingSubmission ? [pendingSubmission] : []),
];

/** Those whose time has come again. */
export const listAnswersToSend = (state: ManagerCheckInState): PendingManagerCheckIn[] =>
  listKeptAnswers(state).filter(answer => {
    const { failures = 0, failedAt = 0 } = answer;
    const pauseMs = Math.min(hourMs * 2 ** (failures - mostFailures), longestPauseMs);
    // Somebody may also have put the clock back.
    return !isStuck(state, answer) || Math.abs(Date.now() - failedAt) >= pauseMs;
  });

const isSame = (one: PendingManagerCheckIn, other: PendingManagerCheckIn | undefined): boolean =>
  one.clientGeneratedId === other?.clientGeneratedId;

const isStuck = ({ stuckSubmissions = [] }: ManagerCheckInState, answer: PendingManagerCheckIn): boolean =>
  stuckSubmissions.some(stuck => isSame(stuck, answer));

function withKept(state: ManagerCheckInState, answer: PendingManagerCheckIn): ManagerCheckInState {
  if (!isStuck(state, answer)) return { ...state, pendingSubmission: answer };
  const stuckSubmissions = state.stuckSubmissions?.map(stuck => (isSame(stuck, answer) ? answer : stuck));
  return { ...state, ...(stuckSubmissions && { stuckSubmissions }) };
}

function withoutKept(state: ManagerCheckInState, answer: PendingManagerCheckIn): ManagerCheckInState {
  const { pendingSubmission, stuckSubmissions = [], ...others } = state;
  const stuck = stuckSubmissions.filter(other => !isSame(other, answer));
  return {
    ...others,
    ...(pendingSubmission && !isSame(pendingSubmission, answer) && { pendingSubmission }),
    ...(stuck.length > 0 && { stuckSubmissions: stuck }),
  };
}

const settleKeptAnswers = (state: ManagerCheckInState): ManagerCheckInState =>
  listKeptAnswers(state).reduce(settleKeptAnswer, state);

function settleKeptAnswer(state: ManagerCheckInState, answer: PendingManagerCheckIn): ManagerCheckInState {
  const { clientGeneratedId, scheduleId, scheduleRevision, cycleLocalDate, failures = 0 } = answer;
  const others = withoutKept(state, answer);
  if (state.submissions.some(submission => submission.clientGeneratedId === clientGeneratedId)) return others;
  const isStillAsked =
    state.schedules.some(
      ({ id, enabled, revision }) => id === scheduleId && enabled && revision === scheduleRevision,
    ) && !state.committedCycleIds.includes(cycleKey(scheduleId, cycleLocalDate));
  if (!isStillAsked) return withLateAnswer(state, answer);
  if (failures < mostFailures || isStuck(state, answer)) return state;
  return { ...others, stuckSubmissions: [...(others.stuckSubmissions ?? []), answer] };
}

function withLateAnswer(state: ManagerCheckInState, answer: PendingManagerCheckIn): ManagerCheckInState {
  const { scheduleId, note } = answer;
  const { lateAnswer: earlier, ...others } = withoutKept(state, answer);
  // Several may come back at once, and words outweigh none.
  const late = note === null && earlier?.note ? earlier : { scheduleId, note };
  return { ...others, lateAnswer: { ...late, isTold: false } };
}

/** Belongs to the next time that the same is asked. Where it never will be, the next question gets it. */
export function findUnreadNote(state: ManagerCheckInState, scheduleId: string): string | undefined {
  const { lateAnswer, schedules } = state;
  if (!lateAnswer?.note) return undefined;
  const isAskedAgain = schedules.some(({ id, enabled }) => enabled && id === lateAnswer.scheduleId);
  return !isAskedAgain || lateAnswer.scheduleId === scheduleId ? lateAnswer.note : undefined;
}

const emptyState = (organizationId: string, devicePaused: boolean): ManagerCheckInState => ({
  version: 2,
  organizationId,
  schedules: [],
  submissions: [],
  nudgeCycleIds: [],
  committedCycleIds: [],
  devicePaused,
});

// Reading

const isFrame = record({
  version: oneOf(2),
  organizationId: text(),
  schedules: list(anything),
  submissions: list(anything),
  nudgeCycleIds: list(isCycleId),
  committedCycleIds: list(isCycleId),
  devicePaused: boolean,
});
const isVersion1 = record({ version: oneOf(1), organizationId: text(), scheduledOffersPaused: boolean });

/** Nothing for a document that can't be trusted. */
function readState(document: unknown): ManagerCheckInState | undefined {
  if (isVersion1(document)) return emptyState(document.organizationId, document.scheduledOffersPaused);
  if (!isFrame(document)) return undefined;
  const { pendingSubmission, stuckSubmissions, lateAnswer, ...others } = document as ManagerCheckInState;
  try {
    return {
      ...others,
      schedules: document.schedules.map(validateManagerCheckInSchedule),
      submissions: document.submissions.map(validateManagerCheckInSubmission),
      ...(isPendingManagerCheckIn(pendingSubmission) && { pendingSubmission }),
      ...(list(isPendingManagerCheckIn)(stuckSubmissions) && { stuckSubmissions }),
      ...(isLateAnswer(lateAnswer) && { lateAnswer }),
    };
  } catch {
    return undefined;
  }
}

// Room

/** The newest of everything. The organization has the older answers, too. */
function fitState(state: ManagerCheckInState): ManagerCheckInState {
  let submissions = state.submissions.slice(0, maxSubmissions).map(cutToFit);
  for (;;) {
    const fitted = {
      ...state,
      submissions,
      nudgeCycleIds: lastOf(state.nudgeCycleIds),
      committedCycleIds: lastOf(state.committedCycleIds),
    };
    const bytes = Buffer.byteLength(JSON.stringify(fitted, null, 2)) + 1;
    const { length } = submissions;
    if (bytes <= maxStateBytes || length === 0) return fitted;
    submissions = submissions.slice(0, Math.min(length - 1, Math.floor((length * maxStateBytes) / bytes)));
  }
}

const lastOf = (ids: string[]): string[] => [...new Set(ids)].slice(-maxCycleIds);

/** Answers that weren't written here may be longer. */
const cutToFit = ({ note, scheduleSnapshot, ...others }: ManagerCheckInSubmission) => ({
  ...others,
  note: note && cut(note, 500),
  scheduleSnapshot: { ...scheduleSnapshot, scheduleName: cut(scheduleSnapshot.scheduleName, 60) },
});

/** Never in the middle of an emoji. */
const cut = (words: string, longest: number): string =>
  words.length > longest ? words.slice(0, longest).replace(/[\uD800-\uDBFF]$/, '') : words;
