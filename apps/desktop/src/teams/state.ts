/** Which organization this computer belongs to, and how much of what that wants is in place. */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { isRecord } from '../../protocol/check';
import { openStoreFile } from '../files';
import type { Log } from '../log';
import type { Secrets } from '../platform';
import type { TeamEnrollmentLink } from './enrollment-link';
import { isRevision, type TeamPack, validateTeamPack } from './team-pack';

export interface TeamState {
  version: 1;
  /** Stays the same for every organization that comes and goes. */
  installationId: string;
  /** Empty while there is none. */
  organizationId: string;
  organizationName?: string;
  deviceId?: string;
  pendingRevision: number;
  appliedRevision: number;
  /** Everything of it is installed, though plugins may still wait for the user. */
  reconciledRevision?: number;
  /** What the organization wants, but for the settings of its plugins. */
  desiredPack?: TeamPack;
  /** Those settings, encrypted: there may be passwords among them. */
  sealedConfigs?: string;
  /** Names the pack when the service is asked for a newer one. */
  etag?: string;
  /** ISO 8601. */
  lastSyncAt?: string;
  lastError?: string;
  /** The organization knows that it is over, and what it has brought is going. */
  hasLeft?: boolean;
  /** An invitation that somebody has opened. */
  pendingIntent?: TeamEnrollmentLink;
}

/**
 * Every change is on the disk when its call returns. While the file can't be read, everything here fails, and the next
 * call tries again: nobody may take an enrolled computer for a free one.
 */
export interface TeamStateStore {
  /** The caller's own. */
  snapshot(): TeamState;
  /** The same for a computer that belongs to an organization. Fails for another. */
  require(): TeamState;
  /** The wanted pack as it came. Nothing where there is none, or where its settings can't be decrypted. */
  openDesiredPack(): TeamPack | undefined;

  enroll(device: { organizationId: string; organizationName: string; deviceId: string }): void;
  setPending(pack: TeamPack, etag?: string): void;
  setReconciled(revision: number): void;
  setApplied(revision: number): void;
  setError(text: string): void;
  setPendingIntent(link: TeamEnrollmentLink): void;
  setLeft(): void;
  leave(): void;
}

export interface TeamStateStoreDeps {
  userDataPath: string;
  log: Log;
  secrets: Pick<Secrets, 'encrypt' | 'decrypt'>;
}

export function createTeamStateStore({ userDataPath, log, secrets }: TeamStateStoreDeps): TeamStateStore {
  const path = join(userDataPath, 'burrowly-team-state.json');
  const file = openStoreFile(path, { log, what: 'team state', read: readState });
  let known: TeamState | undefined;

  function state(): TeamState {
    known ??= file.read() ?? freeComputer(`desktop-${randomUUID()}`);
    return known;
  }

  function commit(next: TeamState): void {
    known = file.save(next, state());
  }

  function requireState(): TeamState {
    if (!state().organizationId) throw new Error('This desktop is not enrolled in Teams.');
    return state();
  }

  return {
    snapshot: () => structuredClone(state()),
    require: () => structuredClone(requireState()),
    openDesiredPack() {
      const { desiredPack, sealedConfigs } = state();
      if (!desiredPack || !sealedConfigs) return desiredPack && structuredClone(desiredPack);
      try {
        const configs = JSON.parse(secrets.decrypt(Buffer.from(sealedConfigs, 'base64')));
        return validateTeamPack({
          ...desiredPack,
          items: desiredPack.items.map(item => ({
            ...item,
            ...(item.type === 'plugin' && Object.hasOwn(configs, item.id) && { config: configs[item.id] }),
          })),
        });
      } catch {
        return undefined;
      }
    },

    enroll(device) {
      if (state().organizationId)
        throw new Error(
          'This desktop is already enrolled. Leave the current organization before re-enrolling.',
        );
      commit({ ...freeComputer(state().installationId), ...device });
    },
    setPending(pack, etag) {
      const { reconciledRevision: _, lastError: __, sealedConfigs: ___, ...kept } = requireState();
      const items = pack.items.map(item => {
        const { config, ...others } = item.type === 'plugin' ? item : { ...item, config: undefined };
        return others;
      });
      const configs = pack.items.flatMap(item =>
        item.type === 'plugin' && item.config ? [[item.id, item.config]] : [],
      );
      const sealed = () => Buffer.from(secrets.encrypt(JSON.stringify(Object.fromEntries(configs))));
      commit({
        ...kept,
        pendingRevision: pack.revision,
        desiredPack: { ...pack, items },
        ...(configs.length > 0 && { sealedConfigs: sealed().toString('base64') }),
        ...(etag && { etag }),
      });
    },
    setReconciled(revision) {
      const { lastError: _, ...kept } = requireState();
      if (revision !== kept.pendingRevision) throw new Error('Team revision is not pending reconciliation.');
      commit({ ...kept, reconciledRevision: revision });
    },
    setApplied(revision) {
      const { lastError: _, ...kept } = requireState();
      if (revision !== kept.pendingRevision || revision !== kept.reconciledRevision)
        throw new Error('Team revision has not been fully reconciled.');
      commit({ ...kept, appliedRevision: revision, lastSyncAt: new Date().toISOString() });
    },
    setError: text => commit({ ...requireState(), lastError: text.slice(0, 500) }),
    setPendingIntent: ({ intentId }) => commit({ ...state(), pendingIntent: { intentId } }),
    setLeft: () => commit({ ...requireState(), hasLeft: true }),
    leave: () => commit(freeComputer(state().installationId)),
  };
}

const freeComputer = (installationId: string): TeamState => ({
  version: 1,
  installationId,
  organizationId: '',
  pendingRevision: 0,
  appliedRevision: 0,
});

/** Nothing for a document that nobody should act on. */
function readState(document: unknown): TeamState | undefined {
  if (!isRecord(document)) return undefined;
  const { version, installationId, organizationId, desiredPack, reconciledRevision = 0 } = document;
  const isUsable =
    version === 1 &&
    typeof installationId === 'string' &&
    /^desktop-[0-9a-f-]{36}$/.test(installationId) &&
    typeof organizationId === 'string' &&
    organizationId.length <= 160 &&
    [document.pendingRevision, document.appliedRevision, reconciledRevision].every(isRevision);
  if (!isUsable) return undefined;
  try {
    if (desiredPack !== undefined) validateTeamPack(desiredPack);
    return document as unknown as TeamState;
  } catch {
    return undefined;
  }
}
