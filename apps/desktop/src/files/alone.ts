/**
 * Lets one computer after the other change a file, where several have the same home. There, locks of one may be unseen on
 * the next, and each sees late what the others have done. But a folder with something in it is never replaced. So who can
 * give such a one the lock's name has the lock, and the server alone decides who that is.
 */
import { randomUUID } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, readlinkSync, renameSync, rmdirSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { isAlive } from '@burrowly/client';

/** Others need it for some milliseconds. Who doesn't get it in this time goes on without: a computer may have died with it. */
const patienceMs = 1000;
const pauseMs = 10;
const abandonedAfterMs = 5000;

/** Who holds locks that this process couldn't get, and since when it knows. */
const holders = new Map<string, { holder: string | undefined; since: number }>();

/** Where the numbers of processes mean the same as here: on this computer, until it starts anew, and in this container. */
const here = [
  encodeURIComponent(hostname()),
  readFileSync('/proc/sys/kernel/random/boot_id', 'utf8').slice(0, 8),
  readlinkSync('/proc/self/ns/pid').replace(/\D/g, ''),
].join('-');

/** Holds up the whole program, so `change` must be quick. */
export function alone<T>(path: string, change: () => T): T {
  let giveBack = take(path);
  for (const end = performance.now() + patienceMs; !giveBack && isWorthWaiting(path, end); ) {
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pauseMs);
    giveBack = take(path);
  }
  try {
    return change();
  } finally {
    giveBack?.();
  }
}

/** Others get their turn until `change` begins. */
export async function aloneInBackground<T>(path: string, change: () => Promise<T> | T): Promise<T> {
  let giveBack = take(path);
  for (const end = performance.now() + patienceMs; !giveBack && isWorthWaiting(path, end); ) {
    await sleep(pauseMs);
    giveBack = take(path);
  }
  try {
    return await change();
  } finally {
    giveBack?.();
  }
}

/** Answers what gives it back, and nothing while somebody else has it. */
function take(path: string): (() => void) | undefined {
  const lock = `${path}.lock`;
  const me = `${here}-${process.pid}-${randomUUID().slice(0, 8)}`;
  const own = `${path}.${me}.tmp`;
  try {
    mkdirSync(own, { mode: 0o700 });
    mkdirSync(join(own, me));
  } catch {
    // Where nothing can be written, whoever saves will say why.
    return () => {};
  }
  try {
    renameSync(own, lock);
  } catch {
    remove(own, me);
    noteHolder(lock);
    return undefined;
  }
  holders.delete(lock);
  return () => remove(lock, me);
}

function noteHolder(lock: string): void {
  const holder = namesIn(lock)[0];
  const known = holders.get(lock);
  const isSame = known !== undefined && known.holder === holder;
  if (!isSame) holders.set(lock, { holder, since: performance.now() });
  const isAbandoned = isSame && performance.now() - known.since > abandonedAfterMs;
  if (!holder || !(isAbandoned || hasDiedHere(holder))) return;
  remove(lock, holder);
  holders.delete(lock);
}

function hasDiedHere(holder: string): boolean {
  const [place, pid] = [holder.slice(0, here.length), holder.slice(here.length + 1).split('-')[0]];
  return place === here && !isAlive(Number(pid));
}

function isWorthWaiting(path: string, end: number): boolean {
  const { since } = holders.get(`${path}.lock`) ?? { since: end };
  return performance.now() < Math.min(end, since + patienceMs);
}

/** Nobody else's: a folder that somebody has put there meanwhile isn't empty. */
function remove(folder: string, holder: string): void {
  try {
    rmdirSync(join(folder, holder));
    rmdirSync(folder);
  } catch {}
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}
