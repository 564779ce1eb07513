/** Ordinary windows when their display goes. Some window managers leave no more of them to be seen than a strip. */
import type { DesktopWindow, Displays } from '../platform';
import { areaOf, clampIntoWorkArea, overlap } from './geometry';

export function comesBackFromLostDisplays(window: DesktopWindow, displays: Displays): void {
  const stop = displays.on('removed', lost => {
    const bounds = window.getBounds();
    if (areaOf(overlap(bounds, lost.bounds)) === 0) return;
    window.setPosition(clampIntoWorkArea(bounds, bounds, displays.nearestTo(bounds).workArea));
  });
  window.on('closed', stop);
}
