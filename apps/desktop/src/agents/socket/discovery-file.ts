/** Tells clients where this run of the program listens, and takes the file back at the end. */
import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import {
  burrowlyIpcProtocol,
  burrowlyIpcVersion,
  getDiscoveryFilePath,
  type IpcDiscoveryFile,
} from '@burrowly/client';

export function writeDiscoveryFile(endpoint: string, token: string, appVersion: string): IpcDiscoveryFile {
  const record: IpcDiscoveryFile = {
    protocolVersion: burrowlyIpcVersion,
    protocol: burrowlyIpcProtocol,
    endpoint,
    token,
    appVersion,
    pid: process.pid,
    platform: process.platform,
  };
  const path = getDiscoveryFilePath();
  const unfinished = `${path}.${process.pid}.tmp`;
  // The person may have named a shared folder, so folders that exist keep their rights.
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  // In a shared folder somebody could have laid a link there to catch the token: only a new file will do.
  rmSync(unfinished, { force: true });
  try {
    writeFileSync(unfinished, `${JSON.stringify(record, null, 2)}\n`, { mode: 0o600, flag: 'wx' });
    renameSync(unfinished, path);
  } catch (error) {
    rmSync(unfinished, { force: true });
    throw error;
  }
  return record;
}

/** Leaves the file alone when another run has written it since. */
export function removeDiscoveryFile(record: IpcDiscoveryFile): void {
  try {
    const path = getDiscoveryFilePath();
    const found = JSON.parse(readFileSync(path, 'utf8')) as Partial<IpcDiscoveryFile>;
    const isOurs = (['pid', 'token', 'endpoint'] as const).every(field => found[field] === record[field]);
    if (isOurs) rmSync(path);
  } catch {
    // No file, or none that we could have written.
  }
}
