/** Bears with a page that wants something now and then, and loses patience with one that never stops. */
import GLib from 'gi://GLib';

/** That much it may want at once, and so much a second all the time: more than one that follows each frame of a screen. */
const most = 300;
const mostASecond = 100;
/** On a busy machine few get through in a second, and then it shows that this process does nothing else. */
const mostInARow = 50;
/** So many characters of a title or an address weigh as much as one more wish. */
const textOfWish = 1_000;
const second = 1_000_000;

export function createPatience(lost: () => void): { try(textLength: number): void } {
  let wishes = 0;
  let countedAt = 0;
  let inARow = 0;
  return {
    try(textLength) {
      const now = GLib.get_monotonic_time();
      wishes = Math.max(0, wishes - ((now - countedAt) / second) * mostASecond) + 1 + textLength / textOfWish;
      countedAt = now;
      if (++inARow === 1)
        GLib.idle_add(GLib.PRIORITY_LOW, () => {
          inARow = 0;
          return false;
        });
      if (wishes < most && inARow !== mostInARow) return;
      wishes = 0;
      lost();
    },
  };
}
