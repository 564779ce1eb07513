/** Brings an organization's pets and plugins onto this computer, keeps them as it wants them, and takes them away again. */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { TeamsSnapshot } from '../../protocol/teams';
import type { AppStateStore } from '../app';
import { inTurn } from '../files';
import type { TeamPets } from '../installs';
import { type Log, messageOf } from '../log';
import type { Secrets } from '../platform';
import type { TeamPlugins } from '../plugins';
import { createTeamApiClient, teamDisplayNameMaxLength } from './api/client';
import { type AskTeams, createExchange } from './api/exchange';
import { createTeamCredentialStore } from './credential';
import { parseTeamEnrollmentLink } from './enrollment-link';
import { createInvitation } from './invitation';
import { createTeamItems } from './items';
import { createTeamPluginChoices } from './plugin-choices';
import { type InstalledTeamItem, isSameItem, reconcileTeamPack } from './reconcile';
import { describeTeams } from './snapshot';
import { createTeamStateStore } from './state';
import type { TeamPack } from './team-pack';

const usualPauseMs = 15 * 60_000;
/** People unlock their keyring soon after they have logged in. */
const lockedPauseMs = 60_000;
const noCredential = 'secure_storage_unavailable';

/** Whoever asks for something gets what has become of it. */
export interface TeamService {
  /** Begins to keep up with the organization, and doesn't wait for it. */
  start(): Promise<void>;
  stop(): Promise<void>;
  parseTeamEnrollmentLink: typeof parseTeamEnrollmentLink;
  /** False for anything but an invitation. */
  handleDeepLink(link: unknown): boolean;

  /** Waits until the plugins have started. */
  getSnapshot(): Promise<TeamsSnapshot>;
  /** Somebody is waiting for what comes next, and may be asked for the password of their keyring. */
  unlock(): Promise<void>;
  /** Accepts the invitation. */
  submitEnrollment(displayName: string): Promise<TeamsSnapshot>;
  syncNow(): Promise<TeamsSnapshot>;
  /** Lets a plugin do what it asks for. The token names just this request. */
  approveTeamPluginPermissions(id: string, approvalToken: string): Promise<TeamsSnapshot>;
  setTeamPluginEnabled(id: string, enabled: boolean): Promise<TeamsSnapshot>;
  /** Leaves the organization, or declines its invitation. */
  leave(): Promise<TeamsSnapshot>;

  readonly membership: TeamMembership;
}

/** What it takes to ask the organization for something else than pets and plugins. */
export interface TeamMembership {
  /** Nothing while this computer belongs to none. */
  getOrganization(): { id: string; name: string; deviceId: string | undefined } | undefined;
  /** Nothing where there is none. Fails while the secret store is locked. */
  loadCredential(): Promise<string | undefined>;
  ask: AskTeams;
}

export interface TeamServiceDeps {
  log: Log;
  userDataPath: string;
  environment: NodeJS.ProcessEnv;
  packaged: boolean;
  secrets: Secrets;
  state: Pick<AppStateStore, 'getAppStateSnapshot'>;
  pets: TeamPets;
  plugins: TeamPlugins;
  /** There is an invitation to show, or more is known of it. */
  invitationChanged(): void;
  /** Without anybody having asked for it. */
  teamsChanged(): void;
}

export function createTeamService(deps: TeamServiceDeps): TeamService {
  const { log, userDataPath, secrets, plugins } = deps;
  const state = createTeamStateStore({ log, userDataPath, secrets });
  const credentials = createTeamCredentialStore(userDataPath, secrets);
  const client = createTeamApiClient(deps);
  const invitation = createInvitation({ ...deps, state, credentials, client });
  const items = createTeamItems({ ...deps, client });
  const choices = createTeamPluginChoices(state, plugins);

  let isStarted = false;
  let timer: NodeJS.Timeout | undefined;
  /** Ends all that was asked for so far, when the organization is left or the program ends. */
  let session = new AbortController();
  let syncing: Promise<void> | undefined;
  let enrolling: Promise<void> | undefined;

  /** One after the other. */
  const inOrder = <T>(operation: () => Promise<T>) => inTurn(`teams ${userDataPath}`, operation);
  const everythingBefore = () => inOrder(async () => {});

  const getSnapshot = async () =>
    describeTeams({
      plugins: await plugins.list(),
      pets: deps.state.getAppStateSnapshot().pets.installed,
      state: state.snapshot(),
      preview: invitation.getPreview(),
      isCredentialLost: await isCredentialLost(),
    });

  /** Whoever has made their keyring anew can only join again. While it is locked, nobody knows. */
  const isCredentialLost = async () =>
    state.snapshot().lastError === noCredential &&
    (await credentials.load().then(
      credential => !credential,
      () => false,
    ));

  async function enroll(displayName: string): Promise<void> {
    const { signal } = session;
    const { organization, deviceId, deviceCredential } = await invitation.accept(displayName, signal);
    await inOrder(async () => {
      if (signal.aborted) throw new Error('Teams enrollment was cancelled.');
      await credentials.save(deviceCredential);
      state.enroll({ organizationId: organization.id, organizationName: organization.name, deviceId });
      invitation.forget();
      log.info('teams', 'Teams enrollment completed', { organizationId: organization.id });
    });
  }

  // Keeping up

  function schedule(pauseMs: number): void {
    clearTimeout(timer);
    if (isStarted) timer = setTimeout(() => syncNow().catch(() => {}), pauseMs).unref();
  }

  /** Computers that start together don't go on asking together. */
  const scheduleNext = () => schedule(usualPauseMs * (0.8 + 0.4 * Math.random()));

  /** Whoever asks while one is under way gets its outcome. */
  function syncNow(): Promise<void> {
    const { signal } = session;
    syncing ??= inOrder(() => sync(signal)).finally(() => {
      syncing = undefined;
      deps.teamsChanged();
    });
    return syncing;
  }

  async function sync(signal: AbortSignal): Promise<void> {
    if (signal.aborted) return;
    // For a state or a credential that can't be read yet.
    schedule(lockedPauseMs);
    const { organizationId } = state.snapshot();
    if (!organizationId) {
      clearTimeout(timer);
      return invitation.refresh(signal);
    }
    const credential = await loadCredential();
    try {
      await bringIn(await fetchPack(credential, signal), organizationId, credential, signal);
    } catch (error) {
      if (signal.aborted) return;
      const reason = (messageOf(error) || 'sync_failed').slice(0, 200);
      state.setError(reason);
      log.warn('teams', 'Teams sync failed', { reason });
      throw error;
    } finally {
      if (!signal.aborted) scheduleNext();
    }
  }

  async function loadCredential(): Promise<string> {
    try {
      const credential = await credentials.load();
      if (!credential) throw new Error('Teams secure credential is unavailable.');
      return credential;
    } catch (error) {
      if (state.snapshot().lastError !== noCredential) {
        state.setError(noCredential);
        log.error('teams', 'Teams secure credential storage is unavailable');
      }
      throw error;
    }
  }

  async function fetchPack(credential: string, signal: AbortSignal): Promise<TeamPack> {
    const stored = state.openDesiredPack();
    const { etag, appliedRevision } = state.snapshot();
    const answer = await client.getTeamPack(credential, stored && etag, signal);
    const pack = answer.pack ?? stored;
    if (!pack) throw new Error('Teams server did not return a Team Pack.');
    if (pack.revision < appliedRevision)
      throw new Error('Teams server returned an older Team Pack revision.');
    signal.throwIfAborted();
    state.setPending(pack, answer.etag);
    return pack;
  }

  async function bringIn(
    pack: TeamPack,
    organizationId: string,
    credential: string,
    signal: AbortSignal,
  ): Promise<void> {
    const { revision } = pack;
    const steps = await items.prepareSteps(organizationId, credential, signal);
    const outcome = await reconcileTeamPack(pack, await items.list(), steps, signal);
    if (signal.aborted) return;
    if (!outcome.ok) {
      const { ok: _, ...failure } = outcome;
      log.warn('teams', 'Team Pack reconcile failed', { revision, ...failure });
      state.setError(failure.failureCode);
      return report(credential, revision, 'error');
    }
    state.setReconciled(revision);
    if (outcome.isBlocked) return report(credential, revision, 'out_of_date');
    state.setApplied(revision);
    await report(credential, revision, 'current');
    log.info('teams', 'Teams Pack reconciled', { revision, itemCount: pack.items.length });
  }

  /** Nothing depends on whether the organization hears of it. */
  const report = (...deployment: Parameters<typeof client.reportDeployment>) =>
    client.reportDeployment(...deployment).catch(() => {});

  /** The last plugin that waited for its user may have been all that was missing. */
  async function finishIfApproved(): Promise<void> {
    const { pendingRevision, reconciledRevision } = state.require();
    const isWaiting = (await items.list()).some(({ isBlocked }) => isBlocked);
    if (isWaiting || reconciledRevision !== pendingRevision) return;
    state.setApplied(pendingRevision);
    const credential = await credentials.load().catch(() => undefined);
    if (credential) await report(credential, pendingRevision, 'current');
  }

  // Taking away

  /** At a start: finishes what was cut short, and removes what no organization of this computer has brought. */
  async function removeLeftovers(): Promise<void> {
    const { organizationId, desiredPack, hasLeft } = state.snapshot();
    if (hasLeft) return finishLeaving();
    const installed = await items.list();
    const wanted = desiredPack?.items ?? [];
    // Removals come last, so everything else has to be in place.
    const mayRemove =
      desiredPack !== undefined &&
      wanted.every(item =>
        installed.some(
          known => isSameItem(known, item) && known.ownership.artifactVersionId === item.versionId,
        ),
      );
    const isLeftover = (item: InstalledTeamItem) =>
      item.ownership.organizationId !== organizationId ||
      (mayRemove && !wanted.some(other => isSameItem(other, item)));
    await removeAll(installed.filter(isLeftover));
  }

  /** Fails with the first failure, once it has tried them all. */
  async function removeAll(unwanted: readonly InstalledTeamItem[]): Promise<void> {
    const failures: unknown[] = [];
    for (const item of unwanted)
      await items.remove(item).catch(error => {
        failures.push(error);
        const reason = messageOf(error).slice(0, 160) || 'cleanup_failed';
        log.warn('teams', 'Teams local cleanup item failed', { itemId: item.id, reason });
      });
    if (failures.length > 0) throw failures[0];
  }

  async function leave(): Promise<void> {
    if (state.snapshot().organizationId) {
      const credential = await credentials.load();
      if (credential)
        await client.leaveOrganization(credential).catch(error => {
          state.setError('leave_failed');
          throw error;
        });
      try {
        state.setLeft();
      } catch {
        // On a full disk, what goes now makes room.
      }
    }
    await finishLeaving();
  }

  /** The next start does it if this one comes to an end before. */
  async function finishLeaving(): Promise<void> {
    await removeAll(await items.list());
    for (const folder of ['team-pets', 'team-plugins'])
      await rm(join(userDataPath, folder), { recursive: true, force: true });
    await credentials.clear();
    state.leave();
    invitation.forget();
    log.info('teams', 'Teams enrollment left');
  }

  return {
    async start() {
      isStarted = true;
      inOrder(removeLeftovers)
        .catch(() => {})
        .then(syncNow)
        // The state and the log know why.
        .catch(() => {});
    },
    async stop() {
      isStarted = false;
      clearTimeout(timer);
      session.abort();
      await enrolling?.catch(() => {});
      await everythingBefore();
    },
    parseTeamEnrollmentLink,
    handleDeepLink(link) {
      const { signal } = session;
      const enrollment = parseTeamEnrollmentLink(link);
      if (enrollment) void inOrder(() => invitation.receive(enrollment.intentId, signal));
      return enrollment !== null;
    },

    getSnapshot,
    async unlock() {
      if (state.snapshot().organizationId) await secrets.unlock();
    },
    async submitEnrollment(displayName) {
      await everythingBefore();
      if (!displayName.trim() || displayName.length > teamDisplayNameMaxLength)
        throw new Error('A valid display name is required.');
      if (enrolling) throw new Error('Teams enrollment is already in progress.');
      enrolling = enroll(displayName.trim()).finally(() => {
        enrolling = undefined;
      });
      await enrolling;
      // The computer belongs to the organization, and the snapshot tells of a failure.
      await syncNow().catch(() => {});
      return getSnapshot();
    },
    async syncNow() {
      await syncNow();
      return getSnapshot();
    },
    async approveTeamPluginPermissions(id, approvalToken) {
      await inOrder(async () => {
        await choices.approve(id, approvalToken);
        await finishIfApproved();
      });
      return getSnapshot();
    },
    async setTeamPluginEnabled(id, enabled) {
      await inOrder(() => choices.setEnabled(id, enabled));
      return getSnapshot();
    },
    async leave() {
      session.abort();
      session = new AbortController();
      clearTimeout(timer);
      await inOrder(leave).catch(error => {
        schedule(lockedPauseMs);
        throw error;
      });
      return getSnapshot();
    },

    membership: {
      getOrganization() {
        const { organizationId: id, organizationName: name = '', deviceId } = state.snapshot();
        return id ? { id, name, deviceId } : undefined;
      },
      loadCredential: credentials.load,
      ask: createExchange(deps),
    },
  };
}
