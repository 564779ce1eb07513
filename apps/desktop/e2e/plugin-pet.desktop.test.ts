/** A plugin's own pet, in the program as people run it. */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { cpSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import { writeFiles } from '../src/installs/testing';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

/**
 * Runs the program with a plugin that spawns a second pet, and judges from outside, by the titles
 * and corners of the windows, what the pets do. A click on the bubble makes the new pet walk, and
 * a command then makes its tick handler throw, after which only the default pet may be left. Later
 * states are compared with the places read at the start.
 */
const home = createHome();
after(() => home.remove());

const manifest = {
  manifestVersion: 3,
  id: 'try.rex',
  name: 'Rex',
  version: '1.0.0',
  runtime: 'javascript',
  sdkVersion: '3.0.0',
  entry: './main.js',
  permissions: ['commands', 'events', 'pet:speak', 'pet:move', 'pets:manage'],
};

const code = `
export default () => ({
  async start(sdk) {
    const rex = await sdk.pets.spawn({ petId: 'fern', name: 'Rex' });
    const bubble = await rex.speak({ text: 'Shall we?', sticky: true });
    bubble.onDismiss(() => rex.moveBy({ x: -300, y: -400 }));
    await sdk.commands.register({ id: 'break', title: 'Break' }, () => {
      rex.onTick(() => { throw new Error('Oh'); });
    });
  },
});`;

/** Corners of the pets' windows that can be seen. None while one of them goes: the display server trips over it. */
function places(): Record<string, { x: number; y: number }> | undefined {
  const search = ['search', '--onlyvisible', '--name', '^Burrowly — '];
  try {
    const told = execFileSync(
      'xdotool',
      [...search, 'getwindowname', '%@', 'getwindowgeometry', '--shell', '%@'],
      { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] },
    );
    // Names and corners are two separate lists in xdotool's output, in the same order of windows,
    // so the first name belongs to the first corner.
    const corners = [...told.matchAll(/^X=(.*)\nY=(.*)$/gm)].map(([, x, y]) => ({
      x: Number(x),
      y: Number(y),
    }));
    const names = [...told.matchAll(/^Burrowly — (.*)$/gm)].map(([, name]) => name);
    return Object.fromEntries(names.map((name, at) => [name, corners[at]]));
  } catch {
    return undefined;
  }
}

test('a plugin’s pet speaks, walks when it is answered, and is gone when its plugin breaks', async () => {
  const plugin = writeFiles(join(home.path, 'rex'), {
    'burrowly.plugin.json': JSON.stringify(manifest),
    'main.js': code,
  });
  const session = join(home.path, 'session');
  const installed = [{ id: 'fern', displayName: 'Fern' }];
  // The state and the pet's files have to be in the profile before the launch, so that the plugin
  // finds "fern" installed when it spawns it.
  writeFiles(join(session, 'profile'), {
    'burrowly-state.json': JSON.stringify({ version: 1, pets: { installed } }),
  });
  const fern = join(import.meta.dirname, '../../../packages/sample-pets/fern');
  cpSync(fern, join(session, 'profile/pets/fern'), { recursive: true });
  Object.assign(process.env, {
    BURROWLY_CAPTURE_SESSION_DIR: session,
    BURROWLY_DEV_PLUGIN_PATHS: plugin,
  });
  await home.launch().says('Burrowly desktop shell ready.');

  await until(() => Object.keys(places() ?? {}).length === 2);
  const before = places() as { Rex: { x: number; y: number }; 'Default Pet': object };
  const { x, y } = before.Rex;
  assert.deepEqual(before['Default Pet'], { x: x + 144, y });
  xdotool('mousemove', `${x + 170}`, `${y + 216}`);
  // The plugin asks for 300 to the left and 400 up, a way of 500, but the pet goes 160 in the same
  // direction: 300 × 160 / 500 = 96 and 400 × 160 / 500 = 128.
  await until(() => {
    const now = places()?.Rex;
    // A pet on its way would take the click for a hand.
    if (now?.x === x) xdotool('click', '1');
    return now?.x === x - 96 && now.y === y - 128;
  });

  const ended = { pluginId: 'try.rex', commandId: 'break' };
  assert.ok((await askCaptureSession(session, 'plugin.command', ended)).ok);
  // Also shows that the default pet has not moved. While a window is going, places may give
  // undefined, which just leads to another look.
  await until(() => isDeepStrictEqual(places(), { 'Default Pet': before['Default Pet'] }));
});
