import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { forgetLinksIfGone, getsLaunchedAtLogin, launchAtLogin, openLinksWith } from './desktop-entries';

const program = { name: 'Burrowly', command: ['/opt/burrowly'], userData: '' };
const { XDG_CONFIG_HOME, XDG_DATA_HOME, XDG_DATA_DIRS } = process.env;
const report = (what: string, error: unknown) => assert.fail(`${what}: ${error}`);
let home: string;

before(() => {
  home = mkdtempSync(join(tmpdir(), 'burrowly-entries-'));
  program.userData = join(home, 'config/Burrowly');
  process.env.XDG_CONFIG_HOME = join(home, 'config');
  process.env.XDG_DATA_HOME = join(home, 'data');
  process.env.XDG_DATA_DIRS = join(home, 'system');
});
after(() => {
  rmSync(home, { recursive: true });
  for (const [name, value] of Object.entries({ XDG_CONFIG_HOME, XDG_DATA_HOME, XDG_DATA_DIRS }))
    if (value === undefined) delete process.env[name];
    else process.env[name] = value;
});

test('launch at login follows the switch, and what the desktop itself has switched off', () => {
  assert.equal(getsLaunchedAtLogin('Burrowly'), false);
  launchAtLogin(program, true);
  assert.equal(getsLaunchedAtLogin('Burrowly'), true);
  const entry = join(home, 'config/autostart/burrowly.desktop');
  writeFileSync(entry, `${readFileSync(entry, 'utf8')}X-GNOME-Autostart-enabled=false\n`);
  assert.equal(getsLaunchedAtLogin('Burrowly'), false);
  launchAtLogin(program, true);
  launchAtLogin(program, false);
  launchAtLogin(program, false);
  assert.equal(getsLaunchedAtLogin('Burrowly'), false);
});

test('taking over a kind of link leaves every other default as it was', () => {
  const list = join(home, 'config/mimeapps.list');
  mkdirSync(join(home, 'config'), { recursive: true });
  for (const [before, expected] of [
    ['', '[Default Applications]\nx-scheme-handler/pet=burrowly-links.desktop\n'],
    [
      '[Added Associations]\na=b\n\n[Default Applications]\nx-scheme-handler/pet=old.desktop\nc=d\n\n[Other]\ne=f\n',
      '[Added Associations]\na=b\n\n[Default Applications]\nx-scheme-handler/pet=burrowly-links.desktop\nc=d\n\n[Other]\ne=f\n',
    ],
  ] as const) {
    writeFileSync(list, before);
    for (let time = 0; time < 2; time++) assert.ok(openLinksWith(program, 'pet', report));
    assert.equal(readFileSync(list, 'utf8'), expected);
  }
});

test('where a package has told the system who opens a kind of link, nothing of ours says so too', () => {
  const list = join(home, 'config/mimeapps.list');
  const entries = join(home, 'system/applications');
  const own = '[Default Applications]\nx-scheme-handler/web=browser.desktop\n';
  mkdirSync(entries, { recursive: true });
  writeFileSync(list, own);
  assert.ok(openLinksWith(program, 'pet', report));

  const packaged = '[Desktop Entry]\nExec=/opt/burrowly %u\nMimeType=x-scheme-handler/pet;\n';
  writeFileSync(join(entries, 'burrowly.desktop'), packaged);
  // Another copy of the program still has to take its links itself.
  assert.ok(openLinksWith({ ...program, command: ['/elsewhere/burrowly'] }, 'pet', report));
  assert.match(readFileSync(list, 'utf8'), /pet=burrowly-links/);

  for (let time = 0; time < 2; time++) assert.ok(openLinksWith(program, 'pet', report));
  assert.equal(readFileSync(list, 'utf8'), own);
  assert.deepEqual(readdirSync(join(home, 'data/applications')), []);
});

test('links reach a program in a folder with blanks, until that folder is thrown away', () => {
  const folder = join(home, "Eve's new projects");
  const executable = join(folder, 'burrowly');
  mkdirSync(folder);
  writeFileSync(executable, '#!/bin/sh\nprintf "%s" "$*"\n', { mode: 0o755 });
  const userData = join(home, 'config/Burrowly');
  const unpacked = { name: 'Burrowly', command: [executable], userData };
  const list = join(home, 'config/mimeapps.list');
  const entries = join(home, 'data/applications');
  const defaults = '[Default Applications]\nx-scheme-handler/web=browser.desktop\n';
  writeFileSync(list, defaults);
  assert.ok(openLinksWith(unpacked, 'pet', report));

  // As `xdg-open` reads it.
  const entry = readFileSync(join(entries, 'burrowly-links.desktop'), 'utf8');
  const [command = '', ...args] = /^Exec=(.*)$/m.exec(entry)?.[1]?.split(' ') ?? [];
  assert.equal(args.pop(), '%u');
  const follow = () => execFileSync(command, [...args, 'pet://a b'], { encoding: 'utf8' });
  assert.equal(follow(), 'pet://a b');

  // Another computer with the same home has it elsewhere, and goes on with it.
  const other = join(userData, 'open-link-on/another');
  writeFileSync(other, 'exit 7\n');
  assert.equal(follow(), 'pet://a b');
  forgetLinksIfGone(unpacked, ['pet'], report);
  rmSync(folder, { recursive: true });
  forgetLinksIfGone(unpacked, ['pet'], report);
  assert.throws(follow, { status: 7 });
  rmSync(other);
  forgetLinksIfGone(unpacked, ['pet'], report);
  assert.deepEqual(readdirSync(entries), []);
  assert.equal(readFileSync(list, 'utf8'), defaults);
});
