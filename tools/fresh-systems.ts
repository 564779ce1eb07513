/**
 * Tries the finished package and the sources on fresh systems, side by side; words choose among the trials. They need root and
 * a network, and most of their minutes go into the packages of others. With `--desktop-tests` these run meanwhile: they leave
 * most processors idle. Whatever fails first ends everything.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { copyFileSync, existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { type CleanSystem, type SystemChoice, useCleanSystem } from './packaging/clean-system';
import { debianPackage, programArchive } from './packaging/layout';
import { tryPackage } from './packaging/try-package';
import { trySources } from './packaging/try-sources';
import { ensureSystemPackages, ensureTestPackages, root } from './setup.mjs';

type Tell = (what: string) => void;
type Trial = SystemChoice & { tryOut(system: CleanSystem, tell: Tell): Promise<void> };

const words = process.argv.slice(2).filter(word => !word.startsWith('--'));
const kept = mkdtempSync(join(tmpdir(), 'burrowly-release-'));
const release = { archive: keep(programArchive), debianPackage: keep(debianPackage) };
const trials: Trial[] = [
  ...['bookworm', 'trixie'].map(suite => ({
    ...{ suite, name: `package-${suite}` },
    tryOut: (system: CleanSystem, tell: Tell) => tryPackage(system, release, tell),
  })),
  { suite: 'bookworm', name: 'sources-bookworm', tryOut: trySources },
];
await ensureTestPackages();
await ensureSystemPackages(['mmdebstrap']);

const failure = new AbortController();
process.once('SIGINT', () => failure.abort()).once('SIGTERM', () => failure.abort());
const runs = trials.filter(({ name }) => words.every(word => name.includes(word))).map(runTrial);
if (process.argv.includes('--desktop-tests')) runs.push(runDesktopTests());
await Promise.allSettled(runs.map(run => run.catch(failNow)));
rmSync(kept, { recursive: true });
process.exit(failure.signal.aborted ? 1 : 0);

function failNow(error: unknown): void {
  // The others fail because of it.
  if (!failure.signal.aborted) console.error(error);
  failure.abort();
}

async function runTrial({ tryOut, ...system }: Trial): Promise<void> {
  const tell: Tell = what => console.log(`${system.name}: ${what}`);
  try {
    await useCleanSystem(system, failure.signal, opened => tryOut(opened, tell));
  } catch (error) {
    throw new Error(`${system.name} has failed`, { cause: error });
  }
}

async function runDesktopTests(): Promise<void> {
  const tests = spawn(process.execPath, ['--import', 'tsx', 'tools/desktop-tests.ts'], {
    cwd: root,
    stdio: 'inherit',
  });
  failure.signal.addEventListener('abort', () => tests.kill());
  const [code] = await once(tests, 'exit');
  if (code !== 0) throw new Error('Desktop tests have failed.');
}

/** The desktop tests pack anew meanwhile. */
function keep(file: string): string {
  const copy = join(kept, basename(file));
  if (existsSync(file)) copyFileSync(file, copy);
  return copy;
}
