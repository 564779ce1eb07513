/**
 * Pictures that rise to their place, ever slower. While their window holds still they do, too, and then go on from there. One
 * whose place moves on meanwhile takes what is left of its way along.
 */
import type { WireMovingPicture } from '../protocol/window-process';

export interface WayUp {
  /** How far the picture is below its place. */
  leftOf(picture: WireMovingPicture, time: number): number;
  /** Before the one's pictures take the place of the other's. */
  replace(before: readonly WireMovingPicture[], next: readonly WireMovingPicture[], time: number): void;
  isHeld(): boolean;
  hold(time: number): void;
  letGo(time: number): void;
}

export function createWayUp(): WayUp {
  let heldSince: number | undefined;
  /** The latest way: by how much it is late, and longer. */
  let latest = { startsAt: 0, lateMs: 0, more: 0 };

  function leftOf({ rise }: WireMovingPicture, time: number): number {
    if (!rise) return 0;
    const { from, startsAt, lastsMs } = rise;
    const { lateMs, more } = startsAt === latest.startsAt ? latest : { lateMs: 0, more: 0 };
    const seenAt = heldSince === undefined ? time : Math.max(heldSince, startsAt);
    const left = 1 - (seenAt - lateMs - startsAt) / lastsMs;
    // Nobody sees the last tenth of a pixel.
    const distance = (from + more) * Math.min(1, Math.max(0, left)) ** 5;
    return Math.abs(distance) < 0.1 ? 0 : distance;
  }

  return {
    leftOf,
    replace(before, next, time) {
      const rise = next.find(picture => picture.rise)?.rise;
      if (!rise || rise.startsAt === latest.startsAt) return;
      const rising = before.find(picture => picture.rise);
      latest = { startsAt: rise.startsAt, lateMs: 0, more: rising ? leftOf(rising, time) : 0 };
    },
    isHeld: () => heldSince !== undefined,
    hold(time) {
      heldSince = time;
    },
    letGo(time) {
      if (heldSince !== undefined) latest.lateMs += time - Math.max(heldSince, latest.startsAt);
      heldSince = undefined;
    },
  };
}
