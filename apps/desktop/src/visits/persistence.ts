/** Where the shared pet was last, for a server that starts anew. */
import { join } from 'node:path';
import { isRecord } from '../../protocol/check';
import type { VisitState } from '../../protocol/visits';
import { openDocumentFile } from '../files';
import { normalizeVisitHost } from './contract';

export interface PersistedVisitState {
  version: 1;
  currentHost: string | null;
  updatedAt: number;
}

const open = (userDataPath: string) => openDocumentFile(join(userDataPath, 'lan-state.json'));

/** One that can't be read counts as none. */
export function readPersistedVisitState(userDataPath: string): PersistedVisitState | undefined {
  // A file without a readable document gives undefined. A document of the wrong shape still gives
  // a state, with no host and the time 0.
  const stored = open(userDataPath).read();
  if (stored.found !== 'document') return undefined;
  const { currentHost, updatedAt } = isRecord(stored.document) ? stored.document : {};
  // A missing time becomes NaN here and then 0, so callers can count on a finite number.
  const time = Number(updatedAt);
  return {
    version: 1,
    currentHost: normalizeVisitHost(currentHost),
    updatedAt: Number.isFinite(time) ? time : 0,
  };
}

export function writePersistedVisitState(
  userDataPath: string,
  { currentHost, updatedAt }: Pick<VisitState, 'currentHost' | 'updatedAt'>,
): void {
  // Names the fields one by one, so a caller may hand over a whole `VisitState` without its
  // clients and pets ending up in the file.
  open(userDataPath).save({ version: 1, currentHost, updatedAt } satisfies PersistedVisitState);
}
