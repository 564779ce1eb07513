/** Installs the finished package on a fresh system, and does there what people do. */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import sharp from 'sharp';
import { version } from '../../apps/desktop/package.json';
import type { CleanSystem } from './clean-system';

/**
 * The steps build on each other in one system: the archive can only complain before the package
 * has brought its dependencies, the upgrade needs the reaction sent before it, and the purge comes
 * last.
 */
export async function tryPackage(
  { run, asPerson, bring, outside }: CleanSystem,
  release: { archive: string; debianPackage: string },
  tell: (what: string) => void,
): Promise<void> {
  const isRunning = async () =>
    (await asPerson('burrowly status || true')).includes(`Burrowly ${version} is running.`);
  // Each start begins a new log.
  const hasLogged = async (words: string) =>
    (await asPerson('cat ~/.config/Burrowly/logs/*')).includes(words);
  const countReactions = async () =>
    JSON.parse(await asPerson('cat ~/.config/Burrowly/burrowly-state.json')).activity.reactionsSent;

  const archive = bring(release.archive);
  // The braces print the program's exit status and then clean up, so the refusal and its status
  // arrive together as ordinary output.
  const refusal = await asPerson(
    `cd && tar -xzf ${archive} && { burrowly/burrowly 2>&1; echo "status $?"; rm -r burrowly; }`,
  );
  // With `s`, `.*` runs across lines from the package names to the status; with `m`, `$` matches
  // at a line's end.
  assert.match(refusal, /lacks gjs, gir1\.2-gtk-3\.0, gir1\.2-webkit2-4\.1.*status 1$/ms);
  tell('the archive says what the system lacks');

  // Run twice. The second time this version is already there, and without `--reinstall` apt would
  // leave it alone.
  const install = `apt-get install -y --no-install-recommends --reinstall ${bring(release.debianPackage)}`;
  await run(`apt-get update && ${install}`);
  await asPerson(`dbus-daemon --session --fork --address=unix:path=/run/ann/bus`);
  await asPerson('burrowly');
  await until(isRunning);
  const picture = join(outside.HOME as string, 'desktop.png');
  // A screen of one colour has a deviation of 0 in every channel; more than 1 in any channel means
  // that something is drawn.
  await until(async () => {
    execFileSync('import', ['-window', 'root', picture], { env: outside });
    // By its path, it would be read only once.
    const { channels } = await sharp(readFileSync(picture)).stats();
    return channels.some(({ stdev }) => stdev > 1);
  });
  tell('the pet is on the desktop');

  await asPerson('xdg-open "burrowly://install?url=https://example.org/pet.zip"');
  await until(() => hasLogged('second instance requested'));
  // An empty answer, also given when the folder doesn't exist, shows that no entry was written for
  // this person.
  assert.equal(await asPerson('ls ~/.local/share/applications 2>/dev/null || true'), '');
  tell('links reach it, by the entry of the package alone');

  await asPerson('burrowly react success');
  await until(async () => (await countReactions()) === 1);
  await run(install);
  // Its successor would be the new version's.
  await run('pkill --exact gjs');
  await until(() => hasLogged('anew'));
  await until(isRunning);
  assert.equal(await countReactions(), 1);
  tell('after an upgrade it starts anew as a whole, with all that it knew');

  await run('apt-get purge -y burrowly');
  await until(() => hasLogged(' ended '));
  assert.equal(await asPerson('xdg-mime query default x-scheme-handler/burrowly'), '');
  // `grep` fails when it has nothing to print, which is the hoped-for result here, hence `||
  // true`.
  const traces = await run('find / -xdev -iname "*burrowly*" | grep -vE "^/(home|run|srv)/" || true');
  assert.equal(traces, '');
  tell('once removed, it has left nothing but its user’s data');
}

async function until(isTrue: () => Promise<boolean> | boolean): Promise<void> {
  // Asks at once, then every 250 ms, for up to five minutes. An error thrown by `isTrue` ends the
  // wait and isn't retried.
  for (const end = Date.now() + 300_000; !(await isTrue()); await sleep(250))
    if (Date.now() > end) throw new Error(`It never came true: ${isTrue}`);
}
