/** Tells clients where this run of the program listens, and takes the file back at the end. */
import { readFileSync, rmSync } from 'node:fs';
import {
  burrowlyIpcProtocol,
  burrowlyIpcVersion,
  getDiscoveryFilePath,
  type IpcDiscoveryFile,
} from '@burrowly/client';
import { replaceFile } from '../../files';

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
  // The person may have named a shared folder, where somebody could lay a link to catch the token.
  replaceFile(getDiscoveryFilePath(), `${JSON.stringify(record, null, 2)}\n`, { isSecret: true });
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
