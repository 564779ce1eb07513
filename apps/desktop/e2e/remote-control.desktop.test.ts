/*
 * Pairs a server through the Control Center of a running desktop program, then proves the pairing
 * by running the command line client with the variables that the dialog copied. Requests go
 * through the session folder, so its environment variable has to be set before the launch. Each
 * click and each typed text is repeated until the program answers ok, and this is how one step
 * waits for the screen that the step before it brings.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { freePort } from '../src/network/testing';
import { end, startPlatform, until, xdotool } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

const home = createHome();
const session = join(home.path, 'session');
after(home.remove);

const ask = async (method: string, params: Record<string, string>) =>
  (await askCaptureSession(session, method, { window: 'control-center', ...params })).ok;
/** As soon as the Control Center shows it. */
const click = (selector: string) => until(() => ask('ui.click', { selector }));
const type = (selector: string, text: string) => until(() => ask('ui.type', { selector, text }));

test('a server that was paired in the Control Center reaches the pet', async () => {
  process.env.BURROWLY_CAPTURE_SESSION_DIR = session;
  const program = home.launch();
  await program.says('Burrowly desktop shell ready.');
  await ask('control-center.open', { route: 'settings' });
  await click('.side-nav div:last-child button:last-child');
  await type('.remote-place input:enabled', '127.0.0.1');
  await type('.remote-place [type="number"]', String(await freePort()));
  await click('.switch:enabled');
  await click('.remote-choice input');
  await click('.confirm .btn-primary:enabled');
  await click('.settings-head .btn-primary:enabled');
  await type('.remote-pairing .text-field', 'Server');
  await click('.remote-pairing [type="submit"]:enabled');

  // The token is told once, so nothing but its own button closes the dialog.
  await until(() => ask('ui.scroll', { selector: '.remote-token' }));
  // The click on the copy button below can succeed only if the dialog is still there, so it also
  // checks that Escape did nothing.
  xdotool('key', 'Escape');
  // Above it stands how the server gets the command.
  await click('.remote-token .section .field + .field .btn');
  const { platform, remove } = await startPlatform();
  after(() => {
    end(platform);
    remove();
  });
  const copied = async () => (await platform.clipboard.readText()).split('\n');
  // The click may be answered before the text has arrived, so the clipboard is read until it holds
  // three lines.
  await until(async () => (await copied()).length === 3);
  // A line such as export NAME="value" becomes the pair NAME and value, because slice(1) drops the
  // whole match.
  const variables = (await copied()).map(
    line => /^export (\w+)="(.*)"$/.exec(line)?.slice(1) as [string, string],
  );
  const command = join(import.meta.dirname, '../../../packages/cli/dist/index.js');
  // Replaces the environment instead of adding to it, so the client finds the pairing only in the
  // copied variables.
  const env = { PATH: process.env.PATH, HOME: home.path, ...Object.fromEntries(variables) };
  const said = execFileSync(process.execPath, [command, 'status'], { env, encoding: 'utf8' });
  assert.match(said, /^The pairing works/);
  await click('.remote-token .detail-actions .btn');
});
