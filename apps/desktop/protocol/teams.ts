/** What the Control Center sees of the organization that this computer belongs to. */

/** Tells companies what they could have. */
export const organizationsPageUrl = 'https://burrowly.example/organizations';

export interface TeamsSnapshot {
  enrolled: boolean;
  organizationId: string | null;
  organizationName: string | null;
  /** Somebody has opened an invitation and not answered it yet. */
  pendingEnrollment: boolean;
  // Of that invitation, once it has been looked up
  pendingOrganizationId: string | null;
  pendingOrganizationName: string | null;
  pendingEnrollmentStatus: 'started' | 'accepted' | 'completed' | null;
  /** ISO 8601. */
  pendingEnrollmentExpiresAt: string | null;
  installationId: string | null;
  /** What the organization wants this computer to have, and what it has. */
  pendingRevision: number;
  appliedRevision: number;
  /** ISO 8601: when everything was last in place. */
  lastSyncAt?: string;
  /** A code such as `stage_failed`, or a sentence. */
  lastError?: string;
  teamPets: { id: string; displayName: string; source: 'team' }[];
  teamPlugins: TeamPluginEntry[];
}

export interface TeamPluginEntry {
  id: string;
  version: string;
  enabled: boolean;
  policy: 'required' | 'optional';
  source: 'team';
  /** It waits until the user has agreed to what it may do. */
  permissionBlocked: boolean;
  requestedPermissions: string[];
  requestedNetworkHosts: string[];
  /** What the user has agreed to. */
  approvedPermissions: string[];
  approvedNetworkHosts: string[];
  /** Handed back to agree to just this request. */
  approvalToken?: string;
}
