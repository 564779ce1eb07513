import type { WireRect } from '../protocol/window-process';

/** In the order in which a panel tells how deep it stands in the desktop. */
export const sides = ['left', 'right', 'top', 'bottom'] as const;

export interface Panel {
  side: (typeof sides)[number];
  /** Where it ends towards the middle of the desktop. */
  end: number;
  /** Along its side. */
  from: number;
  to: number;
}

/** What they leave of a monitor's area. */
export function besidePanels({ x, y, width, height }: WireRect, panels: readonly Panel[]): WireRect {
  let [left, right, top, bottom] = [x, x + width, y, y + height];
  for (const { side, end, from, to } of panels) {
    const [start, stop] = side === 'left' || side === 'right' ? [y, y + height] : [x, x + width];
    if (to < start || from >= stop) continue;
    // One that ends beyond this monitor stands on another.
    if (side === 'left' && end < right) left = Math.max(left, end);
    if (side === 'right' && end > left) right = Math.min(right, end);
    if (side === 'top' && end < bottom) top = Math.max(top, end);
    if (side === 'bottom' && end > top) bottom = Math.min(bottom, end);
  }
  return { x: left, y: top, width: right - left, height: bottom - top };
}
