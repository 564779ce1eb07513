/**
 * Windows that pets have left, for the next ones: hidden, with an empty page. Each web view that closes leaves something
 * behind for good, and agents come and go all day.
 */
import { petHasLeft, petLeaves } from '../../protocol/pet-page';
import type { Bridge, DesktopWindow, Rect } from '../platform';
import type { PetShowing } from './showing';

const mostSpare = 2;
const waitsForMs = 10 * 60_000;

export interface SpareWindows {
  /**
   * Instead of `destroy`: for whoever knows the window it closes, once its page has loaded. Not yet for pets with a size, strip, sound or speech of
   * their own, which would stay in the page.
   */
  leavePetWindow(window: DesktopWindow): void;
  /** Hidden, with a page to which the next pet's look can be told. */
  takeSpareWindow(title: string, bounds: Rect): DesktopWindow | undefined;
  /** At the end of the program. */
  closeSpareWindows(): void;
}

export function createSpareWindows(
  bridge: Pick<Bridge, 'on'>,
  hidePetWindow: PetShowing['hidePetWindow'],
): SpareWindows {
  /** Each with whether its page is empty. What it told before that was of its last pet. */
  const spare = new Map<DesktopWindow, boolean>();

  bridge.on(petHasLeft, sender => {
    for (const window of spare.keys()) if (window.page === sender) spare.set(window, true);
  });

  function empty(window: DesktopWindow): void {
    spare.set(window, false);
    const goes = setTimeout(window.destroy, waitsForMs).unref();
    window.on('closed', () => {
      clearTimeout(goes);
      spare.delete(window);
    });
    window.page.on('process-gone', window.destroy);
    window.setInputShape([]);
    window.setMovingPictures([]);
    window.page.send(petLeaves);
  }

  function passOn(window: DesktopWindow): void {
    const left = spare.size < mostSpare ? window.passOn() : window.destroy();
    if (left) empty(left);
  }

  return {
    leavePetWindow(window) {
      hidePetWindow(window);
      if (window.page.isLoading()) {
        // The page's file goes with its pet.
        window.page.on('loaded', () => passOn(window));
        window.page.on('load-failed', window.destroy);
      } else passOn(window);
    },
    takeSpareWindow(title, bounds) {
      const window = [...spare.keys()].findLast(window => spare.get(window))?.passOn();
      window?.setTitle(title);
      window?.setBounds(bounds);
      return window;
    },
    closeSpareWindows() {
      for (const window of spare.keys()) window.destroy();
    },
  };
}
