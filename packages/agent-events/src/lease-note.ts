/** Where an agent's MCP server tells its hooks of the lease: in a small file beside the desktop program's own. */
import { rmSync } from 'node:fs';
import { fileOfAgent } from './agent-file';
import { readNote, writeNote } from './notes';

export interface SessionLease {
  leaseId: string;
  /** And not the user's. */
  hasOwnPet: boolean;
}

/** False: no agent has started this process. Fails where nothing can be written. */
export function noteLease({ leaseId, hasOwnPet }: SessionLease): boolean {
  const path = fileOfAgent('lease');
  if (path) writeNote(path, hasOwnPet ? `${leaseId} own` : leaseId);
  return path !== undefined;
}

export function findLease(path = fileOfAgent('lease')): SessionLease | undefined {
  const [leaseId, pet] = (path && readNote(path))?.split(' ') ?? [];
  return leaseId ? { leaseId, hasOwnPet: pet === 'own' } : undefined;
}

/** Unless another session of the same agent has written since. */
export function forgetLease(leaseId: string): void {
  const path = fileOfAgent('lease');
  if (path && findLease(path)?.leaseId === leaseId) rmSync(path, { force: true });
}
