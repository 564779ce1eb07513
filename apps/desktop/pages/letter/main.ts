/** The bridge script of a courier's window. */
import { letterClicked, letterDragged, letterShown } from '../../protocol/letter';
import { connectHost } from '../host';

/** Where places on the screen are unknown, a letter on its way slips from below a hand that holds still. */
const leastDragPx = 12;
/** In a mouse event's `buttons`. */
const leftButton = 1;
/** Nobody has seen new words any sooner: whoever presses by then meant what was there before. */
const unseenMs = 500;

const host = connectHost();

document.addEventListener('DOMContentLoaded', () => {
  const find = (selector: string) => document.querySelector(selector) as HTMLElement;
  let shown = 0;
  let words = '';
  let wordsSince = 0;
  host.on(letterShown, ({ number, title, detail, from = '', locale, width }) => {
    shown = number;
    const before = words;
    words = JSON.stringify([number, title, detail]);
    if (words !== before) wordsSince = performance.now();
    find('.paper').lang = locale;
    find('.envelope').style.width = `${width}px`;
    find('.from').textContent = from;
    find('.title').textContent = title;
    find('.detail').textContent = detail;
  });

  let grabbedAt: { x: number; y: number } | undefined;
  let isDragged = false;
  let isSeen = false;
  function drag({ screenX, screenY }: MouseEvent, isOver: boolean): void {
    if (!grabbedAt) return;
    const way = { x: screenX - grabbedAt.x, y: screenY - grabbedAt.y };
    isDragged ||= Math.hypot(way.x, way.y) > leastDragPx;
    if (isDragged) host.notify(letterDragged, { ...way, isOver });
    if (isOver) grabbedAt = undefined;
  }
  document.addEventListener('mousedown', ({ button, screenX, screenY, timeStamp }) => {
    isDragged = false;
    // A busy page hears of a press long after it.
    isSeen = timeStamp - wordsSince > unseenMs;
    grabbedAt = button === 0 ? { x: screenX, y: screenY } : undefined;
  });
  document.addEventListener('mousemove', event => drag(event, !(event.buttons & leftButton)));
  document.addEventListener('mouseup', event => drag(event, true));
  document.addEventListener('click', ({ detail: clicks }) => {
    // Who moves a letter aside hasn't read it. And the second click of two would take the next one as well.
    if (!isDragged && isSeen && clicks < 2) host.notify(letterClicked, shown);
  });
});
