/** An organization invites somebody, gives them a pet and two plugins, changes its mind, and is left. */
import assert from 'node:assert/strict';
import { spawn, spawnSync } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { startTeamsServer } from '@burrowly/teams-server';
import { until } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

const home = createHome();
const session = join(home.path, 'session');
const folder = join(home.path, 'team');
// Works on a copy, because the test deletes a plugin from this folder while the server runs.
cpSync(join(import.meta.dirname, '../../../packages/sample-team'), folder, { recursive: true });
const teams = await startTeamsServer({ folder });
/**
 * Startup needs home, which is why this stands below it. The test itself waits until this daemon
 * is the one that answers.
 */
const keyring = startKeyring();
after(async () => {
  await home.remove();
  keyring.kill();
  await teams.close();
});

/** Without one, no computer can prove to its organization that it has joined. */
function startKeyring() {
  const data = join(home.path, 'keyring');
  mkdirSync(data);
  // In the foreground the daemon remains the process that was spawned, so its pid can be compared
  // in isKeyringReady. With --replace it takes over from one that already runs.
  const options = ['--foreground', '--replace', '--unlock', '--components=secrets'];
  const daemon = spawn('gnome-keyring-daemon', options, {
    env: { ...process.env, XDG_DATA_HOME: data },
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  // The daemon reads the password for --unlock from its input up to the end, so the input has to
  // be closed.
  daemon.stdin.end('password');
  return daemon;
}

/** An earlier program may have had the desktop start one that nobody can open. */
const isKeyringReady = () =>
  spawnSync('dbus-send', [
    ...['--session', '--print-reply=literal', '--dest=org.freedesktop.DBus', '/'],
    ...['org.freedesktop.DBus.GetConnectionUnixProcessID', 'string:org.freedesktop.secrets'],
  ])
    .stdout.toString()
    .endsWith(` ${keyring.pid}\n`);

const ask = (method: string, params = {}) => askCaptureSession(session, method, params);
const click = (selector: string) =>
  until(async () => (await ask('ui.click', { window: 'control-center', selector })).ok);
/**
 * Scrolling to the element changes nothing that matters here, but is answered with ok only when
 * the element is found.
 */
const shows = (selector: string) =>
  until(async () => (await ask('ui.scroll', { window: 'control-center', selector })).ok);

test('one link brings what the organization wants, and leaving takes it all away', async () => {
  await until(isKeyringReady);
  // Has to come before the launch, since the program inherits the environment. Both addresses lead
  // to the local server.
  Object.assign(process.env, {
    BURROWLY_CAPTURE_SESSION_DIR: session,
    BURROWLY_TEAMS_API_URL: teams.origin,
    BURROWLY_INTERNET_URL: teams.origin,
  });
  // The invitation is handed over as an argument of the launch, like a link that somebody opens.
  const program = home.launch(teams.invite());
  await program.says('Burrowly desktop shell ready.');
  const profile = join(session, 'profile');
  // Reads the file anew at each call, so the same function shows the pet that was chosen and,
  // after leaving, the built-in one.
  const defaultPet = () =>
    JSON.parse(readFileSync(join(profile, 'burrowly-state.json'), 'utf8')).preferences.defaultPetId;

  // The Control Center has opened by itself.
  await until(
    async () =>
      (
        await ask('ui.type', {
          window: 'control-center',
          selector: '#team-device-name:enabled',
          text: "Ada's laptop",
        })
      ).ok,
  );
  await click('[type="submit"]:enabled');
  await shows('[data-team-pets] li');
  await ask('pet.select', { petId: 'marlow' });
  assert.equal(defaultPet(), 'marlow');

  await click('.team-approval .btn:enabled');
  await click('[aria-label="Enable: Canteen"]:enabled');
  const lunch = { pluginId: 'canteen', commandId: 'today' };
  // A command of the plugin can be answered with ok only once the plugin runs, so this waits for
  // the end of its installation.
  await until(async () => (await ask('plugin.command', lunch)).ok);

  // Whoever is asked on another computer already says so here.
  await click('.status-row button:enabled');
  const answers = join(profile, 'burrowly-manager-check-in-state.json');
  // The program writes this file some time after the click, hence the repeated reading.
  await until(() => JSON.parse(readFileSync(answers, 'utf8')).devicePaused === true);

  // The organization changes its mind: the plugin vanishes from the served folder, and the button
  // below makes the program look again. Its status must then no longer mention the plugin
  // anywhere.
  rmSync(join(folder, 'canteen'), { recursive: true });
  await click('.team-actions .btn-secondary:enabled');
  await until(async () => !JSON.stringify(await ask('status')).includes('canteen'));

  await click('.team-actions .btn-danger:enabled');
  await click('.team-leave .btn-danger:enabled');
  await shows('.team-steps');
  // The steps for joining are on the screen again by now, so the folders have to be gone already
  // and are checked without waiting.
  assert.deepEqual(
    ['team-pets', 'team-plugins'].map(name => existsSync(join(profile, name))),
    [false, false],
  );
  assert.equal(defaultPet(), 'builtin');
  // The last request the server saw has to be the one that signs this device off, so nothing may
  // follow it.
  assert.equal(teams.requests.at(-1)?.route, 'DELETE /v1/device');
});
