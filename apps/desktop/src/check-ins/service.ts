/** Knows when the organization asks how its people are, has the pet ask them, and takes their answers there. */
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type {
  CheckInOffer,
  ManagerCheckInHistoryPage,
  ManagerCheckInPetItem,
  ManagerCheckInPetSnapshot,
  ManagerCheckInSubmission,
  ManagerCheckInSubmissionInput,
  ManagerCheckInsSnapshot,
} from '../../protocol/check-ins';
import { explainFailure } from '../app';
import { inTurn } from '../files';
import { type MessageKey, t } from '../i18n';
import { type Log, messageOf } from '../log';
import { createWatch, type DesktopSession, type Stop } from '../platform';
import { TeamApiError, type TeamMembership } from '../teams';
import { cycleKey, isRecurrenceDueOnDate, localDateFromDate, localTimeZone } from './calendar';
import { createCheckInClient } from './client';
import { createDelivery } from './delivery';
import { isOwnAnswer, type ManagerCheckInSync, type PendingManagerCheckIn } from './records';
import {
  createCheckInStore,
  findUnreadNote,
  listAnswersToSend,
  listKeptAnswers,
  type ManagerCheckInState,
} from './state';

const usualPauseMs = 15 * 60_000;
/** People unlock their keyring soon after they have logged in. */
const lockedPauseMs = 60_000;

export interface ManagerCheckInService {
  /** Begins to keep up with the organization, and doesn't wait for it. */
  start(): Promise<void>;
  stop(): Promise<void>;

  // For the Control Center
  getSnapshot(): Promise<ManagerCheckInsSnapshot>;
  syncNow(): Promise<ManagerCheckInsSnapshot>;
  getHistory(cursor?: string): Promise<ManagerCheckInHistoryPage>;
  /** The pet no longer asks on this computer. */
  setDevicePaused(paused: boolean): Promise<ManagerCheckInsSnapshot>;

  // For the pet
  getPetSnapshot(): ManagerCheckInPetSnapshot;
  /** Tells it at once, and whenever it may have changed. */
  subscribe(listener: (snapshot: ManagerCheckInPetSnapshot) => void): Stop;
  /** Fails with a sentence. An answer that can't be sent now is kept, and that is no failure. */
  submit(answer: ManagerCheckInSubmissionInput): Promise<ManagerCheckInPetSnapshot>;
}

/**
 * Lets the pet ask. `shown` means now; an offer that waits for its turn calls `presented` when it has come. Each offer takes
 * the place of one that still waits, for it is made anew at every sync until somebody has seen it.
 */
export type OfferCheckIn = (offer: CheckInOffer, presented: () => void) => { shown: boolean };

export interface ManagerCheckInDeps {
  log: Log;
  userDataPath: string;
  membership: TeamMembership;
  session: Pick<DesktopSession, 'idleSeconds' | 'on'>;
  offerWeeklyCheckIn?: OfferCheckIn;
}

export function createManagerCheckIns(deps: ManagerCheckInDeps): ManagerCheckInService {
  const { log, userDataPath, membership, offerWeeklyCheckIn } = deps;
  const store = createCheckInStore(deps);
  const client = createCheckInClient(membership.ask);
  const deliverAnswer = createDelivery(store, client);
  const watch = createWatch(deps.session);
  const listeners = new Set<(snapshot: ManagerCheckInPetSnapshot) => void>();

  let isStarted = false;
  let timer: NodeJS.Timeout | undefined;
  /** Ends all that was asked for so far. */
  let session = new AbortController();
  let syncing: Promise<void> | undefined;
  /** Who has this computer, as the organization has told since the start; `null` for nobody that it knows. */
  let employeeId: string | null | undefined;

  /** One after the other. */
  const inOrder = <T>(operation: () => Promise<T>) => inTurn(`check-ins ${userDataPath}`, operation);

  // What there is

  /** What is stored, once the organization has told that it belongs to whoever sits here. */
  function confirmed(): ManagerCheckInState | undefined {
    if (!employeeId) return undefined;
    const [state, organization] = [store.snapshot(), membership.getOrganization()];
    const isTheirs =
      state?.employeeIdentityId === employeeId &&
      state.organizationId === organization?.id &&
      state.deviceId === organization.deviceId;
    return isTheirs ? state : undefined;
  }

  async function getSnapshot(): Promise<ManagerCheckInsSnapshot> {
    const { id, name } = membership.getOrganization() ?? {};
    const nothing = {
      organization: id === undefined ? null : { id, name: name ?? '' },
      visibilityNotice: null,
      schedules: [],
      submissions: [],
      devicePaused: store.snapshot()?.devicePaused ?? false,
      isAnswerKept: false,
    };
    if (id === undefined) return { availability: 'unenrolled', ...nothing };
    const unavailable = { availability: 'unavailable', ...nothing } as const;
    if (!(await membership.loadCredential().catch(() => undefined)))
      return { ...unavailable, unavailableReason: 'secure_storage_unavailable' };
    if (employeeId === null) return { ...unavailable, unavailableReason: 'employee_identity_required' };
    const state = confirmed();
    if (!state) return { availability: 'available', ...nothing };
    const { visibilityNotice = null, schedules, submissions, lastSyncAt, lastError, lateAnswer } = state;
    return {
      availability: 'available',
      ...nothing,
      visibilityNotice,
      schedules,
      submissions,
      ...(lastSyncAt && { lastSyncAt }),
      ...(lastError && { lastError: inWords(lastError, 'teams.checkIn.error.failedToLoad') }),
      isAnswerKept: listKeptAnswers(state).length > 0,
      ...(lateAnswer && { lateAnswer }),
    };
  }

  function getPetSnapshot(): ManagerCheckInPetSnapshot {
    const state = confirmed();
    const isAnswerKept = state?.pendingSubmission !== undefined;
    const due = state && !isAnswerKept ? deriveDueItems(state) : [];
    return { pendingCount: due.length, activeItem: due[0] ?? null, isAnswerKept };
  }

  function notify(): void {
    const snapshot = getPetSnapshot();
    for (const listener of listeners)
      try {
        listener(snapshot);
      } catch (error) {
        log.warn('teams', 'Manager check-in pet listener failed', { error: messageOf(error) });
      }
  }

  function recordError(error: unknown): void {
    const reason = reasonOf(error);
    log.warn('teams', 'Manager check-in sync failed', { reason });
    try {
      store.setError(reason);
    } catch {
      // Before the first sync, or on a full disk.
    }
    notify();
  }

  // Keeping up

  function schedule(pauseMs: number): void {
    clearTimeout(timer);
    if (isStarted) timer = setTimeout(() => syncNow().catch(() => {}), pauseMs).unref();
  }

  /** Whoever asks while one is under way gets its outcome. */
  function syncNow(): Promise<void> {
    syncing ??= inOrder(sync).finally(() => {
      syncing = undefined;
    });
    return syncing;
  }

  async function sync(): Promise<void> {
    const { signal } = session;
    if (!isStarted) return;
    // For a state or a credential that can't be read yet.
    schedule(lockedPauseMs);
    if (!membership.getOrganization()) {
      // What people have told an organization doesn't stay here once they have left it.
      if (store.snapshot()) store.ensureOrganization('');
      clearTimeout(timer);
      return notify();
    }
    const credential = await loadCredential();
    try {
      const first = await client.getManagerCheckInSync(credential, undefined, signal);
      const second =
        first.nextCursor && (await client.getManagerCheckInSync(credential, first.nextCursor, signal));
      accept(first, [...first.history, ...(second ? second.history : [])]);
      const state = store.snapshot();
      for (const kept of state ? listAnswersToSend(state) : [])
        await deliverAnswer(kept, credential, signal).catch(recordUnlessEnded);
      await offer();
      notify();
    } catch (error) {
      recordUnlessEnded(error);
      throw error;
    } finally {
      schedule(usualPauseMs);
    }

    function recordUnlessEnded(error: unknown): void {
      if (!signal.aborted) recordError(error);
    }
  }

  async function loadCredential(): Promise<string> {
    const failure = (words: string) => {
      employeeId = undefined;
      notify();
      return new Error(words);
    };
    if (!membership.getOrganization()?.deviceId) throw failure('Teams device binding is unavailable.');
    const credential = await membership.loadCredential().catch(() => {
      throw failure('Teams secure credential storage is unavailable.');
    });
    if (!credential) throw failure('Teams secure credential is unavailable.');
    return credential;
  }

  function accept(answer: ManagerCheckInSync, submissions: ManagerCheckInSubmission[]): void {
    const { id: organizationId, deviceId } = membership.getOrganization() ?? {};
    if (!organizationId || !deviceId) throw new Error('Teams device binding is unavailable.');
    const { employee, schedules, visibilityNotice } = answer;
    employeeId = employee?.id ?? null;
    if (employeeId === null) store.resetBinding(organizationId, deviceId);
    else
      store.replaceFromSync({
        organizationId,
        deviceId,
        employeeIdentityId: employeeId,
        schedules,
        visibilityNotice,
        submissions,
        lastSyncAt: new Date().toISOString(),
      });
  }

  /** Once for each time that something is due, or that an answer came too late. */
  async function offer(): Promise<void> {
    const { activeItem: item } = getPetSnapshot();
    const findNews = () => {
      const { nudgeCycleIds = [], lateAnswer } = confirmed() ?? {};
      return {
        isAsked: item !== null && !nudgeCycleIds.includes(item.cycleId),
        lateAnswer: lateAnswer?.isTold ? undefined : lateAnswer,
      };
    };
    const presented = () => {
      const { isAsked, lateAnswer } = findNews();
      if (!isAsked && !lateAnswer) return;
      try {
        if (item && isAsked) store.markNudgePresented(item.cycleId);
        if (lateAnswer) store.markLateAnswerTold();
        notify();
      } catch (error) {
        recordError(error);
      }
    };
    const { isAsked, lateAnswer } = findNews();
    if (!(isAsked || lateAnswer) || !offerWeeklyCheckIn || !(await watch.isSomebodyThere())) return;
    if (offerWeeklyCheckIn({ item, lateAnswer }, presented).shown) presented();
  }

  // Answering

  async function answer(input: ManagerCheckInSubmissionInput): Promise<void> {
    if (!isStarted) throw new Error('Manager check-ins are not running.');
    const credential = await loadCredential();
    if (!isOwnAnswer(input)) throw new Error('Invalid manager check-in submission.');
    const state = confirmed();
    if (!state) throw new Error('Manager check-in binding is unavailable.');

    const { cycleId, scheduleRevision, feelingCode } = input;
    const [scheduleId = '', cycleLocalDate = ''] = cycleId.split(':');
    const given = { scheduleId, scheduleRevision, cycleLocalDate, feelingCode, note: input.note || null };
    const kept = state.pendingSubmission;
    if (kept) {
      if (!isDeepStrictEqual({ ...kept, ...given }, kept))
        throw new Error('A manager check-in submission is already pending.');
      return deliver(kept, credential);
    }
    const [due] = deriveDueItems(state);
    if (due?.cycleId !== cycleId || due.scheduleRevision !== scheduleRevision) {
      // Since midnight, something else may be due.
      notify();
      throw new Error('Manager check-in cycle is no longer the active queue item.');
    }
    return deliver({ clientGeneratedId: randomUUID(), ...given, timeZone: localTimeZone() }, credential);
  }

  /** Fails when the organization refuses the answer. Then it knows something that this computer doesn't. */
  async function deliver(given: PendingManagerCheckIn, credential: string): Promise<void> {
    const { signal } = session;
    try {
      await deliverAnswer(given, credential, signal);
    } catch (error) {
      if (!signal.aborted) recordError(error);
      if (store.snapshot()?.pendingSubmission) return;
      // They are about to read why.
      store.markLateAnswerTold();
      await sync().catch(() => {});
      throw error;
    }
    notify();
    syncNow().catch(() => {});
  }

  return {
    async start() {
      isStarted = true;
      session = new AbortController();
      watch.start();
      // The state and the log know why.
      syncNow().catch(() => {});
    },
    async stop() {
      isStarted = false;
      clearTimeout(timer);
      session.abort();
      watch.stop();
      await inOrder(async () => {});
    },

    getSnapshot,
    async syncNow() {
      await syncNow();
      return getSnapshot();
    },
    getHistory: cursor =>
      inOrder(async () => {
        const page = await client.getManagerCheckInSync(await loadCredential(), cursor, session.signal);
        const { history, nextCursor } = page;
        accept(page, cursor ? mergeHistory(store.snapshot()?.submissions ?? [], history) : history);
        return { submissions: history, nextCursor: nextCursor || null };
      }),
    async setDevicePaused(paused) {
      await inOrder(async () => {
        store.setDevicePaused(paused);
        await offer();
        notify();
      });
      return getSnapshot();
    },

    getPetSnapshot,
    subscribe(listener) {
      listeners.add(listener);
      listener(getPetSnapshot());
      return () => void listeners.delete(listener);
    },
    async submit(given) {
      try {
        await inOrder(() => answer(given));
      } catch (error) {
        throw new Error(inWords(reasonOf(error), 'teams.checkIn.error.submitFailed'), { cause: error });
      }
      return getPetSnapshot();
    },
  };
}

const reasonOf = (error: unknown): string => (error instanceof TeamApiError ? error.code : messageOf(error));

/** Codes that only the organization's service knows mean nothing to people. */
function inWords(reason: string, otherwise: MessageKey): string {
  const sentence = explainFailure(reason);
  return /^[\w.-]+$/.test(sentence) ? t(otherwise) : sentence;
}

/** Each day's answer once, the newest first. */
function mergeHistory(known: ManagerCheckInSubmission[], page: ManagerCheckInSubmission[]) {
  const byCycle = new Map([...known, ...page].map(submission => [submission.cycleId, submission]));
  return [...byCycle.values()].toSorted((one, other) => other.submittedAt.localeCompare(one.submittedAt));
}

/** What is asked today, in the organization's order, and not answered yet. */
function deriveDueItems(state: ManagerCheckInState): ManagerCheckInPetItem[] {
  const { devicePaused, visibilityNotice, schedules, committedCycleIds } = state;
  const answered = listKeptAnswers(state).map(kept => cycleKey(kept.scheduleId, kept.cycleLocalDate));
  if (devicePaused || !visibilityNotice) return [];
  const cycleLocalDate = localDateFromDate(new Date());
  return schedules
    .filter(({ enabled, recurrence }) => enabled && isRecurrenceDueOnDate(recurrence, cycleLocalDate))
    .map(({ id, revision, title, introduction, acknowledgement, notePlaceholder, labels }) => ({
      unreadNote: findUnreadNote(state, id),
      scheduleId: id,
      scheduleRevision: revision,
      cycleId: cycleKey(id, cycleLocalDate),
      cycleLocalDate,
      title,
      introduction,
      acknowledgement,
      notePlaceholder,
      labels,
      visibilityNotice,
    }))
    .filter(({ cycleId }) => ![...committedCycleIds, ...answered].includes(cycleId));
}
