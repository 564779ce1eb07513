/**
 * The look of every pet's page. All places are measured from the window's bottom edge and its middle, so that the pet
 * stays where it is when its window grows. What is seen is switched by attributes of the root and by classes alone.
 */
import type { PetButtonsPosition, PetButtonsSize } from '../../../protocol/preferences';
import { defaultPetChatPanelLayout, defaultPetWindowSize } from '../../motion';
import { escapeCssUrl } from './addresses';
import { bubbleShadow, bubbleStyles, sleepingDotStyles } from './bubble-styles';
import { createButtonStyles } from './button-styles';
import {
  bubbleGap,
  compactComposerGeometry,
  getPetWindowPinnedLift,
  leastBubbleRoom,
  petBottom,
  petWindowHitPadding,
  scaledSpriteSize,
} from './geometry';
import { givingWayStyles } from './giving-way-styles';
import { groundShadowStyles } from './ground-shadow';
import { menuStyles } from './menu-styles';
import { pinnedBubbleStyles } from './pinned-bubble-styles';
import { petFramesKeyframes } from './sprite-styles';

/** What can change while a page lives. */
export interface PetLookOptions {
  paused: boolean;
  scale: number;
  hudScale: number;
  /** How much larger than usual words are. */
  textSize: number;
  buttonsPosition: PetButtonsPosition;
  buttonsSize: PetButtonsSize;
}

export interface PetWindowCssOptions {
  /** `drag` where the desktop itself moves the window. */
  petDragRegion: PetDragRegion;
  /** Shadows and blur cost too much on Windows' transparent windows. */
  plain: boolean;
  fonts: PetPageFonts;
}

export type PetDragRegion = 'drag' | 'no-drag';

/** Addresses of font files. */
export interface PetPageFonts {
  emoji: string;
  text: string;
  textExtended: string;
}

/** The fonts stand here: a stylesheet that is exchanged loads them anew, and words vanish meanwhile. */
export const createPetWindowCss = (options: PetWindowCssOptions): string =>
  [
    createFontFaces(options.fonts),
    frameStyles,
    createPetStyles(options),
    petFramesKeyframes,
    bubbleStyles,
    givingWayStyles,
    pinnedBubbleStyles,
    ...(options.petDragRegion === 'drag' ? [menuStyles] : []),
    paintedStyles,
    hidingStyles,
    reducedMotionStyles,
  ].join('\n');

export const createPetLookCss = (options: PetLookOptions): string =>
  [createMeasures(options), createButtonStyles(options.buttonsPosition, options.buttonsSize)].join('\n');

const createFontFaces = ({ emoji, text, textExtended }: PetPageFonts) => `
@font-face {
  font-family: "Burrowly Emoji";
  src: url("${escapeCssUrl(emoji)}") format("truetype");
  font-display: block;
  unicode-range: U+200D, U+2139, U+231A-23FF, U+2600-27BF, U+2B05-2B55, U+FE0F, U+1F000-1FAFF;
}
@font-face {
  font-family: "Burrowly Text";
  src: url("${escapeCssUrl(text)}") format("woff2");
  font-weight: 200 1000;
  font-display: block;
  unicode-range: U+0000-00FF, U+0131, U+0152-0153, U+02BB-02DC, U+0300-0323, U+2000-206F, U+20AC, U+2122, U+2212-2215;
}
@font-face {
  font-family: "Burrowly Text";
  src: url("${escapeCssUrl(textExtended)}") format("woff2");
  font-weight: 200 1000;
  font-display: block;
  unicode-range: U+0100-02FF, U+1D00-1DBF, U+1E00-1EFF, U+20A0-20C0, U+2113, U+2C60-2C7F, U+A720-A7FF;
}`;

/** One that people have enlarged already needn't grow with their texts, too. */
const largestHud = 2;

function createMeasures({ paused, scale, hudScale, textSize }: PetLookOptions): string {
  const { width, height } = scaledSpriteSize(scale);
  return `
:root {
  --pet-scale: ${scale};
  --pet-width: ${width}px;
  --pet-height: ${height}px;
  --pet-opacity: ${paused ? 0.62 : 1};
  --play-state: ${paused ? 'paused' : 'running'};
  --hud-scale: ${hudScale};
  --text-size: ${textSize};
  --hud-text-size: ${Math.max(1, Math.min(textSize, largestHud / hudScale))};
  --pinned-lift: ${getPetWindowPinnedLift(true, hudScale)}px;
}`;
}

const frameStyles = `
:root {
  color-scheme: dark;
  --ease-out: cubic-bezier(0.2, 0, 0, 1);
  --bubble-shadow: ${bubbleShadow};
  --pet-bottom: ${petBottom}px;
  --composer-width: ${compactComposerGeometry.maxWidth}px;
  --composer-height: ${compactComposerGeometry.maxHeight}px;
  --composer-distance: ${compactComposerGeometry.bottomGap}px;
  --panel-width: ${defaultPetChatPanelLayout.width}px;
  --panel-height: ${defaultPetChatPanelLayout.maxHeight}px;
  --panel-least-height: ${defaultPetChatPanelLayout.minHeight}px;
  --panel-distance: ${defaultPetChatPanelLayout.gap}px;
  --stage-width: ${defaultPetWindowSize.width}px;
  --text-fonts: "Burrowly Text", "Burrowly Emoji", "Hiragino Sans", "Noto Sans CJK JP", "Apple SD Gothic Neo", "Noto Sans CJK KR", "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif;
  --glyph-fonts: "Burrowly Emoji", "Apple Color Emoji", "Segoe UI Emoji", "Noto Color Emoji", system-ui, sans-serif;
}
html, body {
  width: 100%;
  height: 100%;
  margin: 0;
  overflow: hidden;
  background: transparent;
  -webkit-user-select: none;
  user-select: none;
}
body { pointer-events: none; }
/* Korean breaks between words. */
body:lang(ko) { overflow-wrap: break-word; word-break: keep-all; }
/* No Japanese line begins with a long vowel's sign or a small letter. */
body:lang(ja) { line-break: strict; }
/* As large as a window at rest, in one that has room for panels. Bubbles stand in the flow above the pet: one that is too tall for the room there sinks over the pet's head instead of losing its top. */
.stage {
  --lift: 0px;
  position: absolute;
  left: 50%;
  bottom: 0;
  box-sizing: border-box;
  width: ${defaultPetWindowSize.width}px;
  height: ${defaultPetWindowSize.height}px;
  margin-left: ${defaultPetWindowSize.width / -2}px;
  padding-bottom: calc(min(${petBottom + bubbleGap}px + var(--pet-height), ${defaultPetWindowSize.height - leastBubbleRoom}px) + var(--lift));
  display: flex;
  flex-direction: column;
  align-items: center;
  overflow: visible;
}
.stage.has-pinned { --lift: max(var(--pinned-lift), var(--needed-lift, 0px)); }`;

const createPetStyles = ({ plain }: PetWindowCssOptions) => `
.pet-hitbox {
  position: absolute;
  z-index: 1;
  left: 50%;
  bottom: var(--lift);
  width: calc(var(--pet-width) + ${2 * petWindowHitPadding}px);
  height: calc(var(--pet-height) + ${2 * petWindowHitPadding}px);
  margin-left: calc(var(--pet-width) / -2 - ${petWindowHitPadding}px);
  display: grid;
  place-items: center;
}
.pet-shell {
  position: relative;
  width: var(--pet-width);
  height: var(--pet-height);
  opacity: var(--pet-opacity);
  transition: opacity 180ms var(--ease-out);
}
${plain ? '' : groundShadowStyles}
.pet-hitbox, .pet-shell { pointer-events: auto; cursor: grab; }
html[data-flip-x="true"] .pet-shell { transform: scaleX(-1); }
html[data-pet-alpha-transparent="true"] :is(.pet-hitbox, .pet-shell) { cursor: default; }
.installed-card {
  position: relative;
  width: var(--pet-width);
  height: var(--pet-height);
  overflow: visible;
}
.installed-sprite { position: absolute; inset: 0 auto auto 0; }
.pet-shell:has(.plugin-sprite-override) :is(.sprite, .installed-card) { visibility: hidden; }
.plugin-sprite-override { position: absolute; left: 50%; bottom: 0; background-repeat: no-repeat; pointer-events: none; }`;

/** The window shows the pet in the page's place. An animation that runs on unseen would double the cost. */
const paintedStyles = `
html[data-painted="true"] .pet-shell:not(:has(.plugin-sprite-override))::before { content: none; }
html[data-painted="true"] :is(.sprite, .installed-sprite) { visibility: hidden; animation: none !important; }
${sleepingDotStyles}`;

const carrying =
  'html:is([data-compact-composer-open="true"], [data-chat-expanded="true"], [data-check-in-expanded="true"], [data-session-open="true"])';

/** Both have a button of their own for whoever talks. */
const chatting = 'html:is([data-compact-composer-open="true"], [data-chat-expanded="true"])';

/** What can't wait, and what agents ask. During a practice they keep silent. */
const pressing = ':is(.bubble.is-urgent, html:not([data-session-open="true"]) .bubble.is-waiting)';

/**
 * A bubble or a panel takes the place of the buttons, and a panel that of the bubble. What is pressing the pet holds up before
 * itself then, below the panel. To an answer people write back.
 */
const hidingStyles = `
${carrying} ${pressing} {
  position: absolute;
  z-index: 110;
  inset: auto 0 calc(max(8px, var(--screen-below, 0px) + 4px) + var(--lift));
  width: fit-content;
  margin: 0 auto;
  translate: var(--aside, 0px) 0;
}
${carrying} ${pressing}::before { content: none; }
/* In few lines, which leave the pet's face free. */
${carrying} .bubble.is-waiting { --widest: 322px; flex-direction: row; align-items: center; gap: 8px; max-height: calc(var(--pet-height) + 16px); padding: 8px 12px; }
${carrying} .bubble.is-waiting :is(.bubble-divider, .bubble-header:not(:only-child) .bubble-status-label:not(:has(bdi))) { display: none; }
.stage:has(.bubble:not(.is-pinned, .is-answer)) .burrowly-companion-launcher:not(.is-in-use),
${carrying} :is(.burrowly-companion-launcher:not(.is-in-use), .bubble:not(.is-pinned, ${pressing})),
${chatting} .burrowly-pet-buttons,
html[data-session-open="true"] .bubble.is-pinned {
  display: none !important;
}`;

const reducedMotionStyles = `
@media (prefers-reduced-motion: reduce) {
  .sprite, .installed-sprite, .bubble, .bubble-status-icon::after, .burrowly-talk-button, .burrowly-talk-button::after { animation: none !important; }
}`;
