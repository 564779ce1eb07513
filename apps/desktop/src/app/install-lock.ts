/**
 * Keeps the start of the program and the pet-install tool `hatchkit` out of each other's way. Both install into the
 * user-data folder; whoever makes the lock folder holds the lock.
 */
import {
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { isRecord } from '../../protocol/check';
import { isProcessAlive, startTimeOf } from '../platform';

const directInstallLockName = '.hatchkit.lock';
const directInstallLockStaleMs = 10 * 60 * 1000;
const startCommand = 'burrowly-startup';
const otherStartWithinMs = 10_000;
/** Ten a second. */
const mostNamelessLooks = 20;
/** A clock may be set right meanwhile. */
const clockToleranceMs = 5000;

/** Two computers with one home may start the program at once, and each holds the lock only for a moment. */
export async function letOtherStartFinish(userDataPath: string): Promise<void> {
  const lockPath = join(userDataPath, directInstallLockName);
  const end = performance.now() + otherStartWithinMs;
  let wasNamed = false;
  let namelessLooks = 0;
  while (mayBeOtherStart(lockPath) && performance.now() < end) {
    const isNamed = readOwner(lockPath).pid !== undefined;
    // Whoever makes one names it at once. Its name may have gone before this computer first looked.
    if (!isNamed && (wasNamed || ++namelessLooks > mostNamelessLooks)) removeEmpty(lockPath);
    wasNamed ||= isNamed;
    await sleep(100);
  }
}

/** A computer may see for half a minute what another one with the same home has removed, until it puts something in its place. */
function removeEmpty(folder: string): void {
  const another = `${folder}.${process.pid}`;
  try {
    mkdirSync(another);
    renameSync(another, folder);
    rmdirSync(folder);
  } catch {
    rmSync(another, { recursive: true, force: true });
  }
}

/** Somebody else has it. */
export class InstallLockHeld extends Error {}

/** Takes the lock and answers what gives it back. */
export function acquireStartupInstallLock(userDataPath: string): () => void {
  mkdirSync(userDataPath, { recursive: true, mode: 0o700 });
  const lockPath = join(userDataPath, directInstallLockName);
  for (let attempt = 0; attempt < 2; attempt++) {
    if (makeFolder(lockPath)) return holdLock(lockPath);
    if (!isStaleInstallLock(lockPath) || !removeStaleLock(lockPath))
      throw new InstallLockHeld(
        readOwner(lockPath).command === startCommand
          ? 'Burrowly is still starting on another computer with the same home folder.'
          : 'Burrowly cannot start while a direct pet install is in progress. Wait for hatchkit to finish, then reopen Burrowly.',
      );
  }
  throw new Error('Could not acquire Burrowly startup lock.');
}

function mayBeOtherStart(lockPath: string): boolean {
  if (!existsSync(lockPath) || isStaleInstallLock(lockPath)) return false;
  const { pid, command } = readOwner(lockPath);
  return pid === undefined || command === startCommand;
}

/** A holder that has ended, or has held on for too long to be at work still. */
export function isStaleInstallLock(lockPath: string): boolean {
  const { pid, createdAt } = readOwner(lockPath);
  if (typeof createdAt === 'number' && isOld(createdAt)) return true;
  if (typeof pid === 'number' && pid > 0) return !isProcessAlive(pid) || isYounger(pid, createdAt);
  // The holder may not have written its name yet, so only the folder's age can tell.
  const folder = statSync(lockPath, { throwIfNoEntry: false });
  return !folder || isOld(folder.mtimeMs);
}

/** After a power cut another process may have the holder's number. */
const isYounger = (pid: number, createdAt: unknown): boolean =>
  typeof createdAt === 'number' && (startTimeOf(pid) ?? 0) > createdAt + clockToleranceMs;

function holdLock(lockPath: string): () => void {
  const owner = `${JSON.stringify({ pid: process.pid, createdAt: Date.now(), command: startCommand })}\n`;
  const ownerPath = join(lockPath, 'owner.json');
  try {
    writeFileSync(ownerPath, owner);
  } catch (error) {
    rmSync(lockPath, { recursive: true, force: true });
    throw error;
  }
  return () => {
    // After ten minutes the other program may have taken the lock over: then it is no longer ours to remove.
    if (readText(ownerPath) === owner) rmSync(lockPath, { recursive: true, force: true });
  };
}

function makeFolder(path: string): boolean {
  try {
    mkdirSync(path, { mode: 0o700 });
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  }
}

/**
 * Moves the folder out of the way before removing it. Under its new name it is judged once more: somebody else may
 * have taken the lock over since, and gets it back.
 */
function removeStaleLock(lockPath: string): boolean {
  const aside = `${lockPath}.stale-${process.pid}-${Date.now()}`;
  try {
    renameSync(lockPath, aside);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return true;
    throw error;
  }
  if (!isStaleInstallLock(aside)) {
    renameSync(aside, lockPath);
    return false;
  }
  rmSync(aside, { recursive: true, force: true });
  return true;
}

function readOwner(lockPath: string): Record<string, unknown> {
  try {
    const owner: unknown = JSON.parse(readText(join(lockPath, 'owner.json')) ?? '');
    return isRecord(owner) ? owner : {};
  } catch {
    return {};
  }
}

function readText(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return undefined;
  }
}

const isOld = (time: number): boolean => Date.now() - time > directInstallLockStaleMs;
