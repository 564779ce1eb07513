/** Letters of a plugin, which people take with the mouse. */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { after, test } from 'node:test';
import sharp from 'sharp';
import { writeFiles } from '../src/installs/testing';
import { pixelAt, until, xdotool } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome, isDialogOpen } from './program';

const home = createHome();
after(() => home.remove());

const layout = { frameWidth: 96, frameHeight: 96, frames: 2, durationMs: 400 };
const manifest = {
  manifestVersion: 3,
  id: 'try.post',
  name: 'Post',
  version: '1.0.0',
  runtime: 'javascript',
  sdkVersion: '3.0.0',
  entry: './main.js',
  permissions: ['commands', 'ui:delivery', 'ui:toast'],
  assets: { sprites: { bird: { path: 'bird.webp', ...layout } } },
};

const code = `
export default () => ({
  async start(sdk) {
    for (const key of ['lunch', 'dinner', 'tea']) {
      const letter = await sdk.ui.delivery({
        key,
        courier: sdk.assets.sprite('bird'),
        title: key,
        detail: key === 'dinner' ? 'Soup' : undefined,
        expiresAt: Date.now() + 600_000,
      });
      letter.onDismiss(async reason => {
        await sdk.ui.toast({ text: key });
        await sdk.commands.register({ id: key + '.' + reason, title: key }, () => {});
      });
    }
  },
});`;

test('a letter that is moved aside waits there, and clicks take one after the other, as keys do', async () => {
  const folder = writeFiles(join(home.path, 'post'), {
    'burrowly.plugin.json': JSON.stringify(manifest),
    'main.js': code,
  });
  const bird = sharp({ create: { width: 192, height: 96, channels: 3, background: '#fff' } });
  await bird.toFile(join(folder, 'bird.webp'));
  // For people who want no motion the courier is there at once.
  writeFiles(join(home.path, '.config/gtk-3.0'), { 'settings.ini': '[Settings]\ngtk-enable-animations=0\n' });
  const session = join(home.path, 'session');
  Object.assign(process.env, { BURROWLY_CAPTURE_SESSION_DIR: session, BURROWLY_DEV_PLUGIN_PATHS: folder });
  const program = home.launch();
  await program.says('Burrowly desktop shell ready.');
  const heard = async () => {
    const { result } = await askCaptureSession(session, 'status');
    return (result as { plugins: { commands: string[] }[] }).plugins[0]?.commands.join();
  };
  const path = join(session, 'letter.png');
  await until(async () => (await askCaptureSession(session, 'shot', { window: 'delivery', path })).ok);

  const ground = pixelAt(1000, 600);
  xdotool('mousemove', '1500', '240', 'mousedown', '1', 'mousemove', '1200', '400');
  // The letter comes along, so a press right afterwards would be the second at the same place of it.
  xdotool('mousemove', '1000', '600', 'sleep', '0.6', 'mouseup', '1');
  await until(() => pixelAt(1000, 600) !== ground);
  xdotool('click', '--repeat', '2', '--delay', '60', '1');
  await until(async () => (await heard()) === 'lunch.click');
  // The next one comes there, too, and is the only one with a detail.
  const next = { window: 'delivery', selector: 'body:has(.detail:not(:empty))' };
  await until(async () => (await askCaptureSession(session, 'ui.scroll', next)).ok);
  // Once somebody has had the time to read it. At the same place, it could be the third click of three.
  xdotool(
    ...['mousemove', '1100', '610', 'sleep', '0.6', 'mousedown', '1', 'sleep', '0.1', 'mouseup', '1'],
    // As the second click of two meets a letter that was flying: elsewhere on it.
    ...['sleep', '0.1', 'mousemove', '1060', '610', 'mousedown', '1', 'sleep', '0.1', 'mouseup', '1'],
  );
  await until(async () => (await heard()) === 'lunch.click,dinner.click');

  // Whoever works with keys alone never reaches a courier.
  await askCaptureSession(session, 'control-center.open', { route: 'dashboard' });
  await until(() => isDialogOpen('Burrowly — Control Center'));
  const inLetters = (method: string, button: string) => async () => {
    const found = { window: 'control-center', selector: `.letters ${button}`, text: '' };
    return (await askCaptureSession(session, method, found)).ok;
  };
  await until(inLetters('ui.type', 'button'));
  await until(inLetters('ui.scroll', 'button:focus'));
  xdotool('key', 'space');
  await until(async () => (await heard()) === 'lunch.click,dinner.click,tea.click');
  const { error } = await askCaptureSession(session, 'shot', { window: 'delivery', path });
  assert.equal(error, 'The delivery window is not open.');
});
