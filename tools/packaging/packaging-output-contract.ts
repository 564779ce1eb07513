/** What lies anywhere in the package output: nothing private, nothing of our own work on it, and no link that leads out. */
import assert from 'node:assert/strict';
import { lstatSync, readdirSync, realpathSync } from 'node:fs';
import { basename, isAbsolute, join, relative } from 'node:path';
import { runtimePackageFolder } from './layout';

/** Everything below the folder. Links are named, but never entered. */
export function walkPackageOutput(folder: string): string[] {
  return readdirSync(folder, { withFileTypes: true }).flatMap(entry => {
    const path = join(folder, entry.name);
    return entry.isDirectory() ? [path, ...walkPackageOutput(path)] : [path];
  });
}

export function assertNoForbiddenPackageOutput(outputDir: string): void {
  for (const path of walkPackageOutput(outputDir)) {
    const relativePath = relative(outputDir, path);
    const segments = relativePath.split(/[\\/]/);
    const forbid = (isForbidden: (segment: string) => boolean) =>
      assert(!segments.some(isForbidden), `package output contains forbidden path segment: ${relativePath}`);
    forbid(segment => segment.startsWith('.env') || segment === '.claude');
    // Other people's packages may name their folders as they like.
    if (segments.includes(basename(runtimePackageFolder))) continue;
    assert(
      !(segments.includes('docs') && segments.includes('phases')),
      `package output must not include phase docs: ${relativePath}`,
    );
    forbid(segment => segment === 'v1' || segment === 'web');
  }
}

export function assertNoEscapingPackageOutputSymlinks(outputDir: string, platform: string): void {
  const realOutputDir = realpathSync(outputDir);
  for (const path of walkPackageOutput(outputDir)) {
    if (!lstatSync(path).isSymbolicLink()) continue;
    const [relativePath, target] = [relative(outputDir, path), realpathSync(path)];
    if (isExpectedMacDmgApplicationsAlias(relativePath, target, platform)) continue;
    const wayThere = relative(realOutputDir, target);
    assert(
      !wayThere.startsWith('..') && !isAbsolute(wayThere),
      `package output symlink escapes package directory: ${relativePath} -> ${target}`,
    );
  }
}

/** Disk images offer the folder into which people drag the program. */
export const isExpectedMacDmgApplicationsAlias = (
  relativePath: string,
  target: string,
  platform: string,
): boolean => platform === 'darwin' && relativePath === 'Applications' && target === '/Applications';
