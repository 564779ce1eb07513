import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { getsLaunchedAtLogin, launchAtLogin, openLinksWith } from './desktop-entries';

const program = { name: 'Burrowly', command: ['/opt/burrowly'] };
const { XDG_CONFIG_HOME, XDG_DATA_HOME } = process.env;
let home: string;

before(() => {
  home = mkdtempSync(join(tmpdir(), 'burrowly-entries-'));
  process.env.XDG_CONFIG_HOME = join(home, 'config');
  process.env.XDG_DATA_HOME = join(home, 'data');
});
after(() => {
  rmSync(home, { recursive: true });
  for (const [name, value] of Object.entries({ XDG_CONFIG_HOME, XDG_DATA_HOME }))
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
  const report = (what: string, error: unknown) => assert.fail(`${what}: ${error}`);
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
