/** Bears with a page that wants something now and then, and loses patience with one that never stops. */
import GLib from 'gi://GLib';

/** A page that follows each frame of a screen stays far below. */
const mostASecond = 300;
const second = 1_000_000;

/** `lost` is called once. */
export function createPatience(lost: () => void): { try(): void } {
  let since = 0;
  let wishes = 0;
  return {
    try() {
      const now = GLib.get_monotonic_time();
      if (now - since > second) {
        since = now;
        wishes = 0;
      }
      if (++wishes === mostASecond) lost();
    },
  };
}
