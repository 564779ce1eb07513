/**
 * Broken lines leave a bubble as wide as it may be. This draws it in to its longest line, now and whenever another font
 * has arrived.
 */
export function keepBubbleFitting(): () => void {
  // Not `fonts.ready`: it can be settled while the fonts still call themselves loading.
  document.fonts.addEventListener('loadingdone', fitBubble);
  return fitBubble;
}

function fitBubble(): void {
  const text = document.querySelector<HTMLElement>('.bubble:not(.is-pinned) .bubble-text');
  if (!text) return;
  text.style.removeProperty('width');
  const words = document.createRange();
  words.selectNodeContents(text);
  const longest = Math.max(...[...words.getClientRects()].map(line => line.right));
  const { left, right } = text.getBoundingClientRect();
  // Scaled while the bubble enters, so measured as a share of the box.
  const share = (longest - left) / (right - left);
  if (share > 0 && share < 1) text.style.width = `${Math.ceil(share * text.offsetWidth) + 1}px`;
}
