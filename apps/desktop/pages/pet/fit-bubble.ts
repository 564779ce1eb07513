/** Broken lines leave a bubble as wide as it may be. This draws it in to its longest line, and again with its font. */
export function fitBubble(fitted: () => void): void {
  const text = document.querySelector<HTMLElement>('.bubble:not(.is-pinned) .bubble-text');
  if (!text) return;
  drawIn(text);
  const { font } = getComputedStyle(text);
  const words = text.textContent;
  // The engine raises no event when a font arrives, and its promise `ready` can be settled long before.
  if (!document.fonts.check(font, words))
    document.fonts.load(font, words).then(
      () => {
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
