import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createTestScreen } from '../../../default-pet/testing';
import { createFakePlatform } from '../../../platform/testing';
import { createToasts } from './toasts';

const nobodySpeaks = { keepBeforePets() {}, whereThereIsToRead: () => [] };

test('toasts stand above each other where the pointer is, and each goes by itself', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { platform, desktop } = createFakePlatform();
  const workArea = { x: 1920, y: 0, width: 1280, height: 984 };
  desktop.addDisplay({ id: '2', bounds: { ...workArea, height: 1024 }, workArea, scale: 1 });
  desktop.movePointer({ x: 2000, y: 500 });
  const toast = createToasts(platform, nobodySpeaks, createTestScreen());
  const seen = () =>
    platform.windows
      .all()
      .filter(window => window.isVisible())
      .map(window => [desktop.optionsOf(window).page.argument, window.getBounds().x, window.getBounds().y]);

  const first = [{ text: '<b>Hi</b>', locale: 'en', tone: 'info' }, 2884, 904];
  const second = [{ text: 'Full', locale: 'en', tone: 'error' }, 2884, 832];
  await Promise.all([
    toast({ text: '<b>Hi</b>' }),
    toast({ text: 'Full', tone: 'error', durationMs: 15_000 }),
  ]);
  assert.deepEqual(seen(), [first, second]);
  t.mock.timers.tick(4000);
  assert.deepEqual(seen(), [second]);
  await toast({ text: '<b>Hi</b>' });
  assert.deepEqual(seen(), [second, [first[0], 2884, 760]], 'it covers none that is still read');
});

test('a toast that could not be shown takes no place', async () => {
  const { platform, desktop } = createFakePlatform();
  const toast = createToasts(platform, nobodySpeaks, createTestScreen());
  desktop.holdLoads(true);
  const shown = toast({ text: 'Hi' });
  desktop.failLoad(platform.windows.all()[0]!.page);
  await shown;
  assert.deepEqual(platform.windows.all(), []);
});

test('a toast leaves what a pet says to be read, as long as there is room on the screen', async () => {
  const { platform } = createFakePlatform();
  const { workArea } = platform.displays.primary();
  const bottom = workArea.y + workArea.height;
  let bubble = { x: workArea.x + workArea.width - 200, y: bottom - 240, width: 90, height: 40 };
  const toast = createToasts(
    platform,
    { ...nobodySpeaks, whereThereIsToRead: () => [bubble] },
    createTestScreen(),
  );
  for (let count = 0; count < 3; count++) await toast({ text: 'Hi' });
  bubble = { ...workArea };
  await toast({ text: 'Hi' });
  assert.deepEqual(
    platform.windows.all().map(window => bottom - window.getBounds().y),
    [80, 152, 368, 296],
  );
});
