/** For files in a home that several computers have: there, each sees late what the others have written. */
import { type BigIntStats, chmodSync, statSync } from 'node:fs';

/**
 * sshfs and the like know a file by its earlier length for up to twenty seconds after somebody else has replaced it, and show
 * only so much of it. Setting its rights, even to what they are, has them look.
 */
export function lookAnew(path: string): void {
  try {
    chmodSync(path, statSync(path).mode & 0o777);
  } catch {
    // Whoever uses the file will say why.
  }
}

const second = 1_000_000_000n;

/**
 * Another one for each file that has stood there. Nothing where the file system tells no more than the second: two computers may
 * write in the same one. To be asked of an open file, since it's then that NFS looks at the server.
 */
export const markOf = ({ dev, ino, size, mtimeNs }: BigIntStats): string | undefined =>
  mtimeNs % second === 0n ? undefined : [dev, ino, size, mtimeNs].join();
