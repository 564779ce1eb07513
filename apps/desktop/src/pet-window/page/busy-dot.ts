import { steppedKeyframes } from './stepped-keyframes';

/** It swells between two shades of white, and changes together with a working pet. Page and window draw it by the same figures. */
export const busyDot = { size: 8, roundMs: 820, steps: 6, dimmest: 0.52 };

const shade = (share: number) =>
  `background-color: rgb(255 255 255 / ${(busyDot.dimmest + (1 - busyDot.dimmest) * share).toFixed(2)})`;

/**
 * The face's own colour, since an animated opacity costs as much as a smooth animation. In a page that sleeps, the window lights up
 * the dot.
 */
export const busyDotStyles = `
.bubble.is-busy .bubble-status-icon::after {
  width: calc(${busyDot.size}px * var(--text-size));
  height: calc(${busyDot.size}px * var(--text-size));
  background: #fff;
  animation: bubble-busy ${busyDot.roundMs}ms step-end infinite;
}
${steppedKeyframes('bubble-busy', busyDot.steps, shade)}
@media (prefers-reduced-motion: no-preference) {
  html[data-painted="true"] .bubble.is-busy .bubble-status-icon::after { animation: none; ${shade(0)}; }
}`;
