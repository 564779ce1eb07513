/** What a bubble needs of its page: letters, lines and a size that suit its words. */

import { setOwnProperty } from './root-properties';

/** Of the pet, which a bubble may hide from above. */
const hiddenShare = 0.25;
const sizeStep = 0.125;
/** So that whatever is said can be read, to its end. */
const smallest = 0.75;

/** Draws a bubble in to its longest line, for broken lines leave it as wide as it may be. Again, once its font is there. */
export function fitBubble(fitted: () => void): void {
  const bubble = document.querySelector<HTMLElement>('.bubble:not(.is-pinned, .is-leaving)');
  if (!bubble) return;
  fitTextSize(bubble);
  const text = bubble.querySelector<HTMLElement>('.bubble-text');
  if (!text) return;
  drawIn(text);
  // The engine leaves the shorthand empty where one of its parts can't stand in it.
  const { fontWeight, fontSize, fontFamily } = getComputedStyle(text);
  const font = `${fontWeight} ${fontSize} ${fontFamily}`;
  const words = text.textContent;
  // The engine raises no event when a font arrives, and its promise `ready` can be settled long before.
  if (!document.fonts.check(font, words))
    document.fonts.load(font, words).then(
      () => {
        fitTextSize(bubble);
        drawIn(text);
        fitted();
      },
      () => {},
    );
}

/** The first words shall not wait for their letters. */
export function loadBubbleFont(): void {
  document.fonts.load('650 12.5px "Burrowly Text"').catch(() => {});
}

/**
 * Words are as large as the desktop wants its texts, unless that hides the pet's face, or smaller ones let all of them be
 * read. What is cut off anyway stays readable.
 */
function fitTextSize(bubble: HTMLElement): void {
  const stage = bubble.parentElement as HTMLElement;
  const text = bubble.querySelector<HTMLElement>('.bubble-text');
  text?.style.removeProperty('width');
  setOwnProperty(bubble, '--text-size', null);
  const { paddingBottom } = getComputedStyle(stage);
  const petHeight = document.querySelector<HTMLElement>('.pet-shell')?.offsetHeight ?? 0;
  const room = stage.offsetHeight - Number.parseFloat(paddingBottom) + hiddenShare * petHeight;
  const hides = () => bubble.offsetHeight > room;
  let size = Number(getComputedStyle(stage).getPropertyValue('--text-size'));
  const resize = (next: number) => bubble.style.setProperty('--text-size', String(next));
  while (size > 1 && (hides() || isCut(bubble))) {
    size -= sizeStep;
    resize(size);
  }
  for (let next = size - sizeStep; next >= smallest && isCut(bubble); next -= sizeStep) resize(next);
  if (isCut(bubble)) resize(size);
}

/** It says more than it has room for. */
export function isCut(bubble: Element): boolean {
  const text = bubble.querySelector('.bubble-text');
  return [text, text?.parentElement].some(part => part && part.scrollHeight > part.clientHeight + 1);
}

function drawIn(text: HTMLElement): void {
  text.style.removeProperty('width');
  const words = document.createRange();
  words.selectNodeContents(text);
  const lines = [...words.getClientRects()];
  const widest = Math.max(...lines.map(({ right }) => right)) - Math.min(...lines.map(({ left }) => left));
  // Scaled while the bubble enters, so measured as a share of the box.
  const share = widest / text.getBoundingClientRect().width;
  if (share > 0 && share < 1) text.style.width = `${Math.ceil(share * text.offsetWidth) + 1}px`;
}
