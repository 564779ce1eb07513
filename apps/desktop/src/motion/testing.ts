/** A pet window on a desktop in memory, with a clock that only moves when the test says so. */
import type { TestContext } from 'node:test';
import type { DesktopWindow, Display, Point, Rect } from '../platform';
import { createFakePlatform, type FakeOptions } from '../platform/testing';
import { defaultPetWindowSize } from './geometry';

export const testWorkArea: Rect = { x: 0, y: 0, width: 1920, height: 1040 };

export function createTestDesktop(t: TestContext, workArea = testWorkArea, options: FakeOptions = {}) {
  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'] });
  const display: Display = { id: 'first', bounds: { ...workArea, height: 1080 }, workArea, scale: 1 };
  const { platform, desktop } = createFakePlatform({ ...options, displays: [display] });
  function openPet(position: Point): DesktopWindow {
    const window = platform.windows.create({
      title: 'pet',
      kind: 'companion',
      bounds: { ...position, ...defaultPetWindowSize },
      page: { script: 'pet' },
    });
    window.showInactive();
    return window;
  }
  /** In small steps, since the mocked clock stands at its end already while a long one is made. */
  function wait(ms: number): void {
    for (let left = ms; left > 0; left -= 16) t.mock.timers.tick(Math.min(left, 16));
  }
  return { platform, desktop, openPet, wait, now: () => Date.now() };
}
