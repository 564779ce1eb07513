/** What a plugin keeps under the pet, in a corner that has no room for it. */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { writeFiles } from '../src/installs/testing';
import { until } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

const home = createHome({ hasOfficialPlugins: true });
after(() => home.remove());

/**
 * Gives text such as `X=1690` and `Y=680` on two lines, ready to be compared. It throws while no
 * window has that name.
 */
function petIsAt(): string {
  const found = execFileSync('xdotool', ['search', '--name', 'Burrowly — Default Pet'], { encoding: 'utf8' });
  const place = execFileSync('xdotool', ['getwindowgeometry', '--shell', found.trim()], { encoding: 'utf8' });
  return /X=.*\nY=.*/.exec(place)?.[0] ?? '';
}

test('a pet makes room for a focus round, and has its corner back after it', async () => {
  const session = join(home.path, 'session');
  // Written into the saved state before the launch, so the pet starts there and the test needn't
  // drag it.
  const corner = { x: 1690, y: 680 };
  writeFiles(join(session, 'profile'), {
    'burrowly-state.json': JSON.stringify({ version: 1, defaultPet: { position: corner } }),
  });
  process.env.BURROWLY_CAPTURE_SESSION_DIR = session;
  await home.launch().says('Burrowly desktop shell ready.');
  const garden = (commandId: string) =>
    askCaptureSession(session, 'plugin.command', { pluginId: 'focus-garden', commandId });
  // Asked again until the answer is ok, since the shell may be ready before the plugin has its
  // command.
  await until(async () => (await garden('start')).ok);
  const atCorner = `X=${corner.x}\nY=${corner.y}`;
  await until(() => petIsAt() !== atCorner);
  assert.ok((await garden('stop')).ok);
  // The very same numbers must return, not just some place near the corner.
  await until(() => petIsAt() === atCorner);
});
