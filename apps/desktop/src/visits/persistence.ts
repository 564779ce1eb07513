/** Where the shared pet was last, for a server that starts anew. */
import { join } from 'node:path';
import { isRecord } from '../../protocol/check';
import type { LanState } from '../../protocol/lan';
import { openDocumentFile } from '../files';
import { normalizeLanHost } from './contract';

export interface PersistedLanState {
  version: 1;
  currentHost: string | null;
  updatedAt: number;
}

const open = (userDataPath: string) => openDocumentFile(join(userDataPath, 'lan-state.json'));

/** One that can't be read counts as none. */
export function readPersistedLanState(userDataPath: string): PersistedLanState | undefined {
  const stored = open(userDataPath).read();
  if (stored.found !== 'document') return undefined;
  const { currentHost, updatedAt } = isRecord(stored.document) ? stored.document : {};
  const time = Number(updatedAt);
  return {
    version: 1,
    currentHost: normalizeLanHost(currentHost),
    updatedAt: Number.isFinite(time) ? time : 0,
  };
}

export function writePersistedLanState(
  userDataPath: string,
  { currentHost, updatedAt }: Pick<LanState, 'currentHost' | 'updatedAt'>,
): void {
  open(userDataPath).save({ version: 1, currentHost, updatedAt } satisfies PersistedLanState);
}
