/** Whether the finished files hold the whole program, each as its users unpack it. */
import assert from 'node:assert/strict';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { runSelfCheck } from '../self-check';
import { extractArtifactPayload } from './artifact-payload';
import { checkPackageOutput, getPackagingTarget } from './check-packaging-contract';
import { packageOutput } from './layout';

/**
 * Unpacks the first file with this ending into a temporary folder, and puts the payload through
 * the same checks as the packager's own folder. `check` adds what only this kind of file has. The
 * temporary folder goes even when a check throws.
 */
function checkReleaseFile(ending: string, check: (payloadDir: string) => void): void {
  const name = readdirSync(packageOutput).find(file => file.endsWith(ending));
  assert(name, 'desktop Linux packaging must include deb and tar.gz targets.');
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-release-'));
  try {
    const { payloadDir, cleanup } = extractArtifactPayload(join(packageOutput, name), folder);
    checkPackageOutput(payloadDir, getPackagingTarget([]));
    check(payloadDir);
    cleanup();
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** How desktops find the program, know its windows and show it. */
function assertDesktopEntry(payloadDir: string): void {
  const share = join(payloadDir, 'usr', 'share');
  const entry = readFileSync(join(share, 'applications', 'burrowly.desktop'), 'utf8');
  // Reads the first line that begins with the key, so `Name` doesn't match `GenericName=`. A
  // missing key gives an empty string, which the checks below refuse.
  const read = (key: string) => new RegExp(`^${key}=(.*)$`, 'm').exec(entry)?.[1] ?? '';
  assert.equal(read('Name'), 'Burrowly');
  assert.equal(read('StartupWMClass'), 'burrowly');
  // Only the first word is the program; what follows in `Exec` are its arguments. `join` puts the
  // absolute path below the payload, so `/usr/lib/burrowly/burrowly` is looked for in what was
  // unpacked, not on this machine.
  const [command = ''] = read('Exec').split(' ');
  assert.match(command, /\/burrowly$/);
  assert(existsSync(join(payloadDir, command)), `desktop entry starts what isn't there: ${command}`);
  const icons = join(share, 'icons', 'hicolor');
  const icon = join('apps', `${read('Icon')}.png`);
  // One size with the icon is enough.
  assert(
    readdirSync(icons).some(size => existsSync(join(icons, size, icon))),
    `desktop entry has no icon: ${icon}`,
  );
}

await runSelfCheck('Release files validation passed.', () => {
  checkReleaseFile('.deb', assertDesktopEntry);
  checkReleaseFile('.tar.gz', () => {});
});
const finished = readdirSync(packageOutput).find(file => file.endsWith('.deb'));
// The path is told only while no failing exit code is set.
if (!process.exitCode)
  console.log(
    `Burrowly to install, or to give away: ${relative(process.cwd(), join(packageOutput, String(finished)))}`,
  );
