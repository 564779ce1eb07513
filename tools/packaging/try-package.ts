/**
 * Installs the finished package on fresh systems, and does there what people do. `npm run try-package` packs first; with
 * `-- trixie` it tries one Debian alone. It needs root and a network, and most of its minutes go into the packages of others.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import sharp from 'sharp';
import { version } from '../../apps/desktop/package.json';
import { ensureSystemPackages, testPackages } from '../setup.mjs';
import { startVirtualDesktop } from '../virtual-desktop';
import { openCleanSystem } from './clean-system';
import { debianPackage, programArchive } from './layout';

await ensureSystemPackages(['mmdebstrap', ...testPackages]);
const chosen = process.argv.slice(2);
for (const suite of chosen.length > 0 ? chosen : ['bookworm', 'trixie']) await tryOn(suite);

async function tryOn(suite: string): Promise<void> {
  const desktop = await startVirtualDesktop();
  const { run, asPerson, bring, stop } = await openCleanSystem(suite, String(desktop.env.DISPLAY));
  const tell = (what: string) => console.log(`${suite}: ${what}`);
  const isRunning = () => asPerson('burrowly status || true').includes(`Burrowly ${version} is running.`);
  // Each start begins a new log.
  const hasLogged = (words: string) => asPerson('cat ~/.config/Burrowly/logs/*').includes(words);
  const countReactions = () =>
    JSON.parse(asPerson('cat ~/.config/Burrowly/burrowly-state.json')).activity.reactionsSent;

  try {
    const archive = bring(programArchive);
    const refusal = asPerson(
      `cd && tar -xzf ${archive} && { burrowly/burrowly 2>&1; echo "status $?"; rm -r burrowly; }`,
    );
    assert.match(refusal, /lacks gjs, gir1\.2-gtk-3\.0, gir1\.2-webkit2-4\.1.*status 1$/ms);
    tell('the archive says what the system lacks');

    const install = `apt-get install -y --no-install-recommends --reinstall ${bring(debianPackage)}`;
    run(`apt-get update && ${install}`);
    asPerson(`dbus-daemon --session --fork --address=unix:path=/run/ann/bus`);
    asPerson('burrowly');
    await until(isRunning);
    const picture = join(tmpdir(), `burrowly-${suite}.png`);
    await until(async () => {
      execFileSync('import', ['-window', 'root', picture], { env: desktop.env });
      // By its path, it would be read only once.
      const { channels } = await sharp(readFileSync(picture)).stats();
      return channels.some(({ stdev }) => stdev > 1);
    });
    tell(`the pet is on the desktop: ${picture}`);

    asPerson('xdg-open "burrowly://install?url=https://example.org/pet.zip"');
    await until(() => hasLogged('second instance requested'));
    assert.equal(asPerson('ls ~/.local/share/applications 2>/dev/null || true'), '');
    tell('links reach it, by the entry of the package alone');

    asPerson('burrowly react success');
    await until(() => countReactions() === 1);
    run(install);
    // Its successor would be the new version's.
    run('pkill --exact gjs');
    await until(() => hasLogged('anew'));
    await until(isRunning);
    assert.equal(countReactions(), 1);
    tell('after an upgrade it starts anew as a whole, with all that it knew');

    run('apt-get purge -y burrowly');
    await until(() => hasLogged(' ended '));
    assert.equal(asPerson('xdg-mime query default x-scheme-handler/burrowly'), '');
    const traces = run('find / -xdev -iname "*burrowly*" | grep -vE "^/(home|run|srv)/" || true');
    assert.equal(traces, '');
    tell('once removed, it has left nothing but its user’s data');
  } finally {
    stop();
    await desktop.stop();
  }
}

async function until(isTrue: () => Promise<boolean> | boolean): Promise<void> {
  for (const end = Date.now() + 300_000; !(await isTrue()); await sleep(250))
    if (Date.now() > end) throw new Error(`It never came true: ${isTrue}`);
}
