/** The file in which the running desktop program says where it listens, and the secret that opens the door. */
import { closeSync, existsSync, fstatSync, lstatSync, openSync, readFileSync } from 'node:fs';
import { homedir, hostname } from 'node:os';
import { dirname, join } from 'node:path';
import { isAlive } from './process-alive.js';

export interface IpcDiscoveryFile {
  protocolVersion: number;
  protocol: string;
  endpoint: string;
  token: string;
  appVersion: string;
  pid: number;
  platform: string;
}

export function getDiscoveryFilePath(): string {
  const { BURROWLY_DISCOVERY_FILE, APPDATA } = process.env;
  if (BURROWLY_DISCOVERY_FILE) return BURROWLY_DISCOVERY_FILE;
  if (process.platform === 'darwin')
    return join(homedir(), 'Library', 'Application Support', 'Burrowly', 'runtime', 'ipc.json');
  if (process.platform === 'win32')
    return join(APPDATA || join(homedir(), 'AppData', 'Roaming'), 'Burrowly', 'runtime', 'ipc.json');
  const runtimeFolder = getSecureXdgRuntimeDir();
  if (runtimeFolder) return join(runtimeFolder, 'burrowly', 'ipc.json');
  return inConfigFolder();
}

const inConfigFolder = () =>
  join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'Burrowly', 'runtime', 'ipc.json');

/**
 * The computer on which the desktop program runs, where that is another one with the same home. Its name stands in the lock
 * until it ends, and after a crash still: from here, nobody can tell.
 */
export function findOtherComputer(): string | undefined {
  try {
    const { host } = JSON.parse(readFileSync(join(dirname(inConfigFolder()), '../instance.lock'), 'utf8'));
    return typeof host === 'string' && host !== hostname() ? host : undefined;
  } catch {
    return undefined;
  }
}

/** The session's runtime folder, if nobody but this user can get into it. */
export function getSecureXdgRuntimeDir(): string | undefined {
  const folder = process.env.XDG_RUNTIME_DIR;
  if (!folder) return undefined;
  try {
    const status = lstatSync(folder);
    const isPrivate =
      status.isDirectory() && status.uid === process.getuid?.() && (status.mode & 0o777) === 0o700;
    return isPrivate ? folder : undefined;
  } catch {
    return undefined;
  }
}

/** None when the desktop program isn't running. */
export const readDiscoveryFile = (): IpcDiscoveryFile | undefined => discover()?.record;

/** Where the desktop program listens, or did before it ended. None where it never ran. */
export function findRuntimeFolder(): string | undefined {
  const running = discover()?.path;
  if (running) return dirname(running);
  // A folder that the user has named may have been there for something else.
  if (process.env.BURROWLY_DISCOVERY_FILE) return undefined;
  return listPaths()
    .map(path => dirname(path))
    .find(folder => existsSync(folder));
}

function listPaths(): string[] {
  const { BURROWLY_DISCOVERY_FILE, XDG_RUNTIME_DIR } = process.env;
  const usual = getDiscoveryFilePath();
  if (BURROWLY_DISCOVERY_FILE || process.platform !== 'linux') return [usual];
  // Agents start their MCP servers with hardly a variable of the session, and some sessions start the program so.
  const other = XDG_RUNTIME_DIR ? inConfigFolder() : `/run/user/${process.getuid?.()}/burrowly/ipc.json`;
  return [...new Set([usual, other])];
}

/** A killed program leaves its file behind. From within a container, no process outside can be seen. */
function discover(): { path: string; record: IpcDiscoveryFile } | undefined {
  const found = listPaths().flatMap(path => {
    const record = readRecord(path);
    return record ? [{ path, record }] : [];
  });
  return found.find(({ record }) => isAlive(record.pid)) ?? found[0];
}

function readRecord(path: string): IpcDiscoveryFile | undefined {
  try {
    const found = JSON.parse(readOwnFile(path)) as Partial<IpcDiscoveryFile>;
    return typeof found?.endpoint === 'string' && typeof found.token === 'string'
      ? (found as IpcDiscoveryFile)
      : undefined;
  } catch {
    return undefined;
  }
}

/** In a shared folder somebody else could leave a file, to hear what an agent says and to put words into its ear. */
function readOwnFile(path: string): string {
  const file = openSync(path, 'r');
  try {
    // Root may serve a user, as in a container.
    const user = process.getuid?.();
    if (user && fstatSync(file).uid !== user) throw new Error(`${path} belongs to somebody else.`);
    return readFileSync(file, 'utf8');
  } finally {
    closeSync(file);
  }
}
