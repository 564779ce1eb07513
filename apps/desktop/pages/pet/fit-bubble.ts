/** Broken lines leave a bubble as wide as it may be. This draws it in to its longest line. */
export function fitBubble(): void {
  const text = document.querySelector<HTMLElement>('.bubble:not(.is-pinned) .bubble-text');
  if (!text) return;
  text.style.removeProperty('width');
  const words = document.createRange();
  words.selectNodeContents(text);
  // Asking for the lines' places starts the font's loading, if nothing has yet.
  const lines = [...words.getClientRects()].map(line => line.right);
  if (document.fonts.status === 'loading') {
    document.fonts.ready.then(fitBubble);
    return;
  }
  const { left, right } = text.getBoundingClientRect();
  // Scaled while the bubble enters, so measured as a share of the box.
  const share = (Math.max(...lines) - left) / (right - left);
  if (share > 0 && share < 1) text.style.width = `${Math.ceil(share * text.offsetWidth) + 1}px`;
}
