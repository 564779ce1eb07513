/** Reads the pictures that pet pages show. The page names the file, so only pictures within two folders are read. */
import { realpath } from 'node:fs/promises';
import { extname, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { readRegularFile } from '../files';
import type { Log } from '../log';
import { maxCodexSpritesheetBytes } from './metadata';

const allowedSpriteExtensions = ['.png', '.webp', '.svg', '.jpg', '.jpeg', '.gif'];

export interface SpriteBytesDeps {
  log: Log;
  /** The program's pictures, and everything that is installed. */
  roots: readonly string[];
}

/** Answers none for what pages may not have. */
export type ReadSpriteBytes = (url: string) => Promise<Uint8Array | null>;

export function createSpriteReader({ log, roots }: SpriteBytesDeps): ReadSpriteBytes {
  const canonicalRoots = new Map<string, string>();

  /** Compares canonical paths, so that no link leads out of the roots. */
  async function resolveAllowedSpritePath(path: string): Promise<string | undefined> {
    const canonical = await realpath(path).catch(() => undefined);
    if (canonical === undefined) return undefined;
    for (const root of roots) {
      const inside = await canonicalRoot(root);
      if (inside !== undefined && (canonical === inside || canonical.startsWith(inside + sep)))
        return canonical;
    }
    return undefined;
  }

  async function canonicalRoot(root: string): Promise<string | undefined> {
    const known = canonicalRoots.get(root) ?? (await realpath(root).catch(() => undefined));
    if (known !== undefined) canonicalRoots.set(root, known);
    return known;
  }

  return async url => {
    const filePath = localPathOf(url);
    if (filePath === undefined) return null;
    const allowed = await resolveAllowedSpritePath(filePath);
    if (allowed === undefined) {
      log.warn('pet.window', 'sprite bytes request outside allowed roots', { filePath });
      return null;
    }
    if (!allowedSpriteExtensions.includes(extname(allowed).toLowerCase())) return null;
    const fits = (size: number) => size > 0 && size <= maxCodexSpritesheetBytes;
    return (await readRegularFile(allowed, fits).catch(() => null)) ?? null;
  };
}

function localPathOf(url: string): string | undefined {
  if (!url.startsWith('file://')) return undefined;
  try {
    return fileURLToPath(url);
  } catch {
    return undefined;
  }
}
