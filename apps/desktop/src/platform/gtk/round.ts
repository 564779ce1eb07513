/** Shows again and again what a window has shown once, while the window process sleeps: a pet does the same all day. */
import { frameAt, frameLastsMs, soonMs } from '../../../protocol/moving-picture';
import type { WireRound } from '../../../protocol/window-process';
import type { Stop } from '../platform';

/** `show` answers whether anybody sees it. If not, it ends. */
export function repeatRound({ numbers, ...pace }: WireRound, show: (number: number) => boolean): Stop {
  const round = { ...pace, count: numbers.length };
  let timer: NodeJS.Timeout | undefined;

  function showNext(): void {
    const soon = Date.now() + soonMs;
    if (show(numbers[frameAt(round, soon)] as number))
      timer = setTimeout(showNext, frameLastsMs(round, soon) + soonMs).unref();
  }

  showNext();
  return () => clearTimeout(timer);
}
