/** Brings an organization's pets and plugins onto this computer, and takes them away again. */
import type { TeamsSnapshot } from '../../protocol/teams';
import type { Log } from '../log';
import type { Platform } from '../platform';
import { createTeamStateStore } from './state';

/** Whoever asks for something gets what has become of it. */
export interface TeamService {
  getSnapshot(): Promise<TeamsSnapshot>;
  /** Accepts the invitation. */
  submitEnrollment(displayName: string): Promise<TeamsSnapshot>;
  syncNow(): Promise<TeamsSnapshot>;
  /** Lets a plugin do what it asks for. The token names just this request. */
  approveTeamPluginPermissions(id: string, approvalToken: string): Promise<TeamsSnapshot>;
  setTeamPluginEnabled(id: string, enabled: boolean): Promise<TeamsSnapshot>;
  /** Leaves the organization, or declines its invitation. */
  leave(): Promise<TeamsSnapshot>;
}

export interface TeamServiceDeps {
  log: Log;
  userDataPath: string;
  platform: Pick<Platform, 'secrets'>;
}

export function createTeamService({ log, userDataPath, platform }: TeamServiceDeps): TeamService {
  const state = createTeamStateStore({ log, userDataPath, secrets: platform.secrets });

  async function getSnapshot(): Promise<TeamsSnapshot> {
    const { organizationId, organizationName, pendingIntent, lastSyncAt, lastError, ...known } =
      state.snapshot();
    const enrolled = organizationId !== '';
    return {
      enrolled,
      organizationId: organizationId || null,
      organizationName: organizationName ?? null,
      pendingEnrollment: pendingIntent !== undefined,
      pendingOrganizationId: null,
      pendingOrganizationName: null,
      pendingEnrollmentStatus: null,
      pendingEnrollmentExpiresAt: null,
      installationId: enrolled ? known.installationId : null,
      pendingRevision: known.pendingRevision,
      appliedRevision: known.appliedRevision,
      ...(lastSyncAt && { lastSyncAt }),
      ...(lastError && { lastError }),
      teamPets: [],
      teamPlugins: [],
    };
  }

  return {
    getSnapshot,
    async submitEnrollment() {
      throw new Error('No pending Teams enrollment link.');
    },
    syncNow: getSnapshot,
    async approveTeamPluginPermissions() {
      state.require();
      return getSnapshot();
    },
    async setTeamPluginEnabled() {
      state.require();
      return getSnapshot();
    },
    async leave() {
      state.leave();
      return getSnapshot();
    },
  };
}
