import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import sharp from 'sharp';
import { until } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

const home = createHome();
after(() => home.remove());

test('a throwaway instance is photographed beside a person’s own, which never notices', async () => {
  const own = home.launch();
  await own.says('Burrowly desktop shell ready.');
  const ownState = readFileSync(join(home.userData, 'burrowly-state.json'), 'utf8');

  const session = join(home.path, 'session');
  process.env.BURROWLY_CAPTURE_SESSION_DIR = session;
  const throwaway = home.launch();
  delete process.env.BURROWLY_CAPTURE_SESSION_DIR;
  await throwaway.says('Burrowly desktop shell ready.');
  const ask = (method: string, params?: object) => askCaptureSession(session, method, { ...params });

  assert.deepEqual(await ask('pet.react', { reaction: 'dance' }), {
    ok: false,
    error: 'Invalid pet reaction.',
  });
  // The window shows a moment after the program is ready, and paints a moment later.
  const answer = JSON.stringify({ ok: true, result: { shown: true } });
  await until(async () => JSON.stringify(await ask('pet.react', { reaction: 'success' })) === answer);
  const path = join(session, 'pictures/success.png');
  await until(async () => (await ask('shot', { path, padding: 10 })).ok);

  const picture = sharp(path);
  const { width, height, hasAlpha } = await picture.metadata();
  assert.ok(hasAlpha);
  const { data } = await picture.raw().toBuffer({ resolveWithObject: true });
  const alpha = (x: number, y: number) => data[(y * width + x) * 4 + 3]!;
  const columns = Array.from({ length: width }, (_, x) => x);
  // Clear up to the margin, and something right behind it.
  assert.ok(columns.every(x => alpha(x, 9) === 0 && alpha(x, height - 10) === 0));
  assert.ok(columns.some(x => alpha(x, 10) > 8));

  await ask('quit');
  assert.equal(await throwaway.ended, 0);
  assert.equal(own.process.exitCode, null);
  assert.equal(readFileSync(join(home.userData, 'burrowly-state.json'), 'utf8'), ownState);
});
