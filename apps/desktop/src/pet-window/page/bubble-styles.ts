/*
 * Builds the stylesheet of a pet's speech bubbles as text, once, when the module loads. State
 * classes on the bubble mostly set custom properties such as `--widest`, `--tone` and
 * `--bubble-face`, which the shared rules then read, so a new state seldom needs a rule for each
 * part. The numbers in `busyDot` feed both the dot's own rule and its keyframes, and
 * `busyDotShade` turns a share of brightness into the colour for these and for
 * `sleepingDotStyles`. That second sheet stands apart, and its longer selector outweighs the
 * animated rule whichever of the two comes first.
 */
import { growing } from './growing';
import { steppedKeyframes } from './stepped-keyframes';

/** It swells between two shades of white, and changes together with a working pet. */
export const busyDot = { size: 8, roundMs: 820, steps: 6, dimmest: 0.52 };
/**
 * Maps a share from 0 to 1 in a straight line onto the white's alpha, from `dimmest` up to opaque:
 * 0 gives 0.52, 0.5 gives 0.52 + 0.48 * 0.5 = 0.76, and 1 gives 1.00. The icon's `--tone` shines
 * through what is missing. The answer is a whole declaration without its semicolon, so whoever
 * puts it among others has to add one, as the sleeping dot does. It has to stand above
 * `bubbleStyles`, which hands it on while the module loads; a constant further down could not be
 * read yet.
 */
const busyDotShade = (share: number) =>
  `background-color: rgb(255 255 255 / ${(busyDot.dimmest + (1 - busyDot.dimmest) * share).toFixed(2)})`;

/** Of every card on a pet. */
export const bubbleShadow =
  '0 0 0 1px rgb(24 28 48 / 0.09), 0 1px 3px rgb(24 28 48 / 0.16), 0 9px 20px -6px rgb(24 28 48 / 0.34)';

/** Fonts of other scripts have nothing between regular and bold, and would always be bold. Ours keeps its own weight. */
const writtenWeight = 'font-weight: 500; font-variation-settings: "wght" 650;';

/** What a pet says: one light card on every desktop, held together by a hairline and a soft shadow. */
export const bubbleStyles = growing(`
.bubble {
  --widest: 220px;
  --bubble-face: #fff;
  --bubble-ink: #262b3d;
  --bubble-soft-ink: #596178;
  position: relative;
  z-index: 4;
  flex: none;
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  align-items: flex-start;
  min-width: 92px;
  max-width: min(var(--widest) * max(1, var(--text-size)), var(--stage-width) - 18px);
  max-height: 128px;
  margin-top: auto;
  padding: 9px 13px 10px;
  border-radius: 16px;
  background: var(--bubble-face);
  color: var(--bubble-ink);
  font: 650 12.5px/16px var(--text-fonts);
  text-align: left;
  overflow-wrap: anywhere;
  text-rendering: geometricPrecision;
  box-shadow: ${bubbleShadow};
  transform-origin: 64% calc(100% + 7px);
  animation: bubble-enter 180ms var(--ease-out);
  pointer-events: auto;
}
.bubble:is([data-dismiss-token], .is-link) { cursor: pointer; }
.bubble img { pointer-events: none; }
/* Below the bubble's content, above its face. */
.bubble:not(.is-pinned)::before {
  content: "";
  position: absolute;
  z-index: -1;
  left: calc(64% - 6px);
  bottom: -7px;
  width: 12px;
  height: 12px;
  border-radius: 0 0 4px 0;
  background: var(--bubble-face);
  box-shadow: 1px 1px 0 rgb(24 28 48 / 0.1), 3px 3px 5px -1px rgb(24 28 48 / 0.14);
  transform: rotate(45deg);
}
@keyframes bubble-enter {
  from { opacity: 0; transform: translateY(4px) scale(0.96); }
}
.bubble.is-leaving { position: absolute; margin: 0; opacity: 0; animation: bubble-leave 120ms linear; pointer-events: none; }
@keyframes bubble-leave {
  from { opacity: 1; }
}

.bubble-header { display: flex; align-items: center; gap: 7px; max-width: 100%; }
.bubble-status-icon {
  --tone: #3b82f6;
  position: relative;
  flex: none;
  display: grid;
  place-items: center;
  box-sizing: border-box;
  width: 18px;
  height: 18px;
  border-radius: 50%;
  background: var(--tone);
  color: #fff;
  contain: paint;
}
.bubble-status-icon::after { content: attr(data-icon); font: 800 11px/18px var(--glyph-fonts); }
.bubble-status-icon.has-svg::after { content: none; }
.bubble-status-icon :is(svg, img) { width: 14px; height: 14px; }
.bubble-status-icon.is-success { --tone: #10b981; }
.bubble-status-icon.is-error { --tone: #ef4444; }
.bubble-status-icon.is-info { --tone: #38bdf8; }
.bubble-status-icon.is-warning { --tone: #f59e0b; }
.bubble.is-busy .bubble-status-icon { --tone: #3b82f6; }
.bubble.is-waiting .bubble-status-icon { --tone: #f59e0b; }
.bubble.is-success .bubble-status-icon { --tone: #10b981; }
.bubble.is-error .bubble-status-icon { --tone: #ef4444; }
.bubble.is-info .bubble-status-icon { --tone: #38bdf8; }
.bubble:is(.is-busy, .is-waiting) .bubble-status-icon::after { content: ""; box-sizing: border-box; border-radius: 50%; }
.bubble.is-busy .bubble-status-icon::after {
  width: ${busyDot.size}px;
  height: ${busyDot.size}px;
  background: #fff;
  animation: bubble-busy ${busyDot.roundMs}ms step-end infinite;
}
.bubble.is-waiting .bubble-status-icon::after {
  width: 12px;
  height: 12px;
  border: 2px solid #fff;
  border-top-color: rgb(255 255 255 / 0.38);
}
/* The face's own colour, since an animated opacity costs as much as a smooth animation. */
${steppedKeyframes('bubble-busy', busyDot.steps, busyDotShade)}
.bubble-status-label { overflow: hidden; white-space: nowrap; text-overflow: ellipsis; font-weight: 800; }
.bubble-divider { align-self: stretch; flex: none; height: 1px; margin: 8px 0; background: rgb(24 28 48 / 0.1); }
.bubble-body { width: 100%; }
.bubble-text {
  max-width: 100%;
  display: -webkit-box;
  -webkit-box-orient: vertical;
  -webkit-line-clamp: 4;
  overflow: hidden;
  text-align: start;
  text-wrap: balance;
  /* Words from right to left stand on the right. */
  unicode-bidi: plaintext;
  ${writtenWeight}
}
/* What it answers may be a list. */
.bubble.is-answer .bubble-text { white-space: pre-line; }
/* A few words stand in the middle of the least width. */
:is(.bubble.is-message-only, .bubble.is-plugin > .bubble-body:only-child) .bubble-text { margin: 0 auto; width: fit-content; }
/* A longer text in parts, each with its share of eight lines: who says it, what, and what is good to know. */
.bubble-text:has(.bubble-part) { display: flex; flex-direction: column; gap: 2px; font-size: 11.5px; line-height: 15px; }
.bubble-part { display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 3; overflow: hidden; }
.bubble-part:first-child { -webkit-line-clamp: 2; font-weight: 850; font-variation-settings: normal; }
.bubble-part:last-child { color: var(--bubble-soft-ink); }
.bubble-media { align-self: center; max-width: 96px; max-height: 64px; margin-bottom: 2px; }
.bubble-media-preview { align-self: center; flex: 0 1 auto; min-height: 40px; max-width: 100%; max-height: 150px; border-radius: 8px; object-fit: contain; }
.bubble-media-preview + .bubble-body { flex: none; margin-top: 8px; }
.bubble-plugin-icon { align-self: center; font: 13px/16px var(--glyph-fonts); }
/* Nothing else is said. */
.bubble:has(> .bubble-plugin-icon:only-child) { min-width: 0; }
.bubble-plugin-icon:only-child { font-size: 22px; line-height: 26px; }

.bubble.is-status-only { --widest: 156px; padding: 7px 14px 7px 9px; border-radius: 999px; }
/* A status that names its project. */
.bubble.is-status-only:has(bdi) { --widest: 224px; }
.bubble.is-status-only .bubble-header { display: grid; grid-template-columns: 18px auto; align-self: center; }
.bubble.is-message-only { border-bottom-right-radius: 3px; }
/* People read a longer text in the same letters: its bubble grows. */
.bubble:is(.is-long-message, .is-very-long-message) { max-height: 224px; }
.bubble:is(.is-long-message, .is-very-long-message) .bubble-text { -webkit-line-clamp: 10; }
.bubble.has-actions { min-width: 176px; }
.bubble.has-media { --widest: 232px; max-height: 224px; padding: 10px 12px; border-radius: 16px; }

.bubble-actions { display: flex; flex-wrap: wrap; gap: 5px; align-self: stretch; margin-top: 6px; }
.bubble-action {
  flex: 1 0 auto;
  max-width: 100%;
  overflow: hidden;
  padding: 5px 9px;
  border: 0;
  border-radius: 9px;
  background: rgb(24 28 48 / 0.08);
  color: var(--bubble-ink);
  font: 750 11px/14px var(--text-fonts);
  white-space: nowrap;
  text-overflow: ellipsis;
  cursor: pointer;
  pointer-events: auto;
  transition: filter 140ms ease;
}
.bubble-action [aria-hidden] { font-family: var(--glyph-fonts); }
.bubble-action:hover { filter: brightness(0.94); }
.bubble-action:active { filter: brightness(0.88); }
.bubble-action:focus-visible { outline: 2px solid rgb(47 111 236 / 0.55); outline-offset: 1px; }
.bubble-action.is-primary { background: #2f6fec; color: #fff; }
.bubble-action.is-danger { background: #dc3545; color: #fff; }
.bubble-input { display: flex; gap: 5px; align-self: stretch; margin-top: 6px; }
.bubble-input .bubble-action { flex: none; max-width: 50%; }
.bubble-input-control {
  flex: 1 1 0;
  min-width: 0;
  box-sizing: border-box;
  height: 24px;
  padding: 0 8px;
  border: 1px solid rgb(24 28 48 / 0.18);
  border-radius: 9px;
  background: #fff;
  color: var(--bubble-ink);
  color-scheme: light;
  font: 500 11px/14px var(--text-fonts);
  font-variation-settings: "wght" 600;
  unicode-bidi: plaintext;
  pointer-events: auto;
  -webkit-user-select: text;
  user-select: text;
}
.bubble-input-control:focus { outline: 2px solid rgb(47 111 236 / 0.45); outline-offset: 0; border-color: #2f6fec; }

.bubble-close {
  position: absolute;
  top: 5px;
  right: 5px;
  width: 20px;
  height: 20px;
  padding: 0;
  border: 0;
  border-radius: 50%;
  background: none;
  color: var(--bubble-soft-ink);
  font: 15px/20px var(--text-fonts);
  cursor: pointer;
}
.bubble-close::before { content: "×"; }
.bubble-close:hover { background: rgb(24 28 48 / 0.08); }
.bubble:has(.bubble-close) > :first-child { box-sizing: border-box; padding-right: 16px; }

/* Who asks. Its own words can't push it out. */
.bubble-source {
  flex: none;
  max-width: 100%;
  overflow: hidden;
  color: var(--bubble-soft-ink);
  font-size: 10px;
  font-weight: 650;
  line-height: 12px;
  white-space: nowrap;
  text-overflow: ellipsis;
}
.bubble-header:has(.bubble-source) { align-self: stretch; }
.bubble-header .bubble-source { max-width: 45%; margin-inline-start: auto; padding-inline-start: 6px; }

/* Its buttons have room for their words, and its own words give way to them. */
.bubble.is-plugin { gap: 6px; max-height: 224px; }
.bubble.is-plugin.has-actions { --widest: 248px; }
.bubble.is-plugin > .bubble-body { flex: 0 1 auto; min-height: 16px; overflow: hidden; }
.bubble.is-plugin:not(.is-pinned) .bubble-text { -webkit-line-clamp: 8; }
.bubble.is-plugin > :is(.bubble-actions, .bubble-input) { flex: none; }
.bubble.is-plugin :is(.bubble-actions, .bubble-input) { margin-top: 0; }
.bubble.is-plugin .bubble-divider { margin: 2px 0; }
.bubble-markdown strong { font-weight: 900; }
.bubble-markdown code {
  padding: 0 3px;
  border-radius: 4px;
  background: rgb(24 28 48 / 0.07);
  font: 9.5px ui-monospace, "DejaVu Sans Mono", monospace;
}
${createAccentStyles()}`);

/** The window lights up the dot of a page that sleeps. */
export const sleepingDotStyles = `
@media (prefers-reduced-motion: no-preference) {
  html[data-painted="true"] .bubble.is-busy .bubble-status-icon::after { animation: none; ${busyDotShade(0)}; }
}`;

/**
 * Makes one rule for each tint, to go at the end of the bubble's sheet. Being a function
 * declaration, it can be called from the template above it; that is also why the tints live
 * inside, since a constant of the module down here would not be set when the template is built.
 * Two classes in the selector outweigh the plain `.bubble` rule, so the gradient replaces the
 * white face wherever the accent class is present. A bubble with an accent that isn't listed
 * matches none of these rules and stays white. The status icon keeps its colour, which comes from
 * `--tone`.
 */
function createAccentStyles(): string {
  // The key becomes the end of the class name, so renaming one here leaves bubbles that carry the
  // old class white. In each pair the paler shade comes first, for the upper left corner, and the
  // deeper one second, for the lower right. Both have to stay light: the accents change the face
  // alone, while the text keeps the dark `--bubble-ink` and `--bubble-soft-ink`. The order of the
  // keys matters only for a bubble with two accents: the rules weigh the same, so the later one
  // wins, and red with pink gives pink.
  const tints = {
    blue: ['#eef5ff', '#dbe9ff'],
    purple: ['#f6f1ff', '#e9deff'],
    green: ['#eefbf3', '#d8f4e3'],
    amber: ['#fff8ea', '#ffecc7'],
    red: ['#fff2f1', '#ffdedb'],
    pink: ['#fff1f8', '#ffdcec'],
    slate: ['#f5f7fa', '#e3e8ef'],
  };
  // For blue this gives `.bubble.accent-blue { --bubble-face: #dbe9ff; background:
  // linear-gradient(135deg, #eef5ff, #dbe9ff); }`. The gradient is written out as the background,
  // yet `--bubble-face` is needed as well: the little tail below the bubble is a separate box that
  // takes its colour from there, and without it would stay white under a tinted card. It gets the
  // second shade because it hangs from the lower edge, right of the middle, where the gradient is
  // nearing its end. The tail has one flat colour, so a pair with shades far apart would show a
  // seam there.
  return Object.entries(tints)
    .map(
      ([name, [from, to]]) =>
        `.bubble.accent-${name} { --bubble-face: ${to}; background: linear-gradient(135deg, ${from}, ${to}); }`,
    )
    .join('\n');
}
