/** What the host adds to the looks of a pet's page (`pages/pet/look.css`): its fonts, and the measures that it reckons with itself. */
import type { PetButtonsPosition, PetButtonsSize } from '../../../protocol/preferences';
import { defaultPetChatPanelLayout, defaultPetWindowSize } from '../../motion';
import { escapeCssUrl } from './addresses';
import { busyDotStyles } from './busy-dot';
import {
  bubbleGap,
  compactComposerGeometry,
  getPetWindowPinnedLift,
  leastBubbleRoom,
  petBottom,
  petWindowHitPadding,
  scaledSpriteSize,
} from './geometry';
import { groundShadowStyles } from './ground-shadow';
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
  /** Shadows and blur cost too much on Windows' transparent windows. */
  plain: boolean;
  fonts: PetPageFonts;
}

/** Addresses of font files. */
export interface PetPageFonts {
  emoji: string;
  text: string;
  textExtended: string;
}

/** The fonts stand here: a stylesheet that is exchanged loads them anew, and words vanish meanwhile. */
export const createPetWindowCss = ({ plain, fonts }: PetWindowCssOptions): string =>
  [
    createFontFaces(fonts),
    placeMeasures,
    petFramesKeyframes,
    busyDotStyles,
    plain ? '' : groundShadowStyles,
    paintedStyles,
  ].join('\n');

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

const buttonSizes: Record<PetButtonsSize, number> = { small: 18, medium: 22, large: 28 };

/** One that people have enlarged already needn't grow with their texts, too. */
const largestHud = 2;

export function createPetLookCss(options: PetLookOptions): string {
  const { paused, scale, hudScale, textSize, buttonsPosition, buttonsSize } = options;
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
  --buttons-inset: ${buttonsPosition === 'left' ? '0 auto' : 'auto 0'};
  --button-size: ${buttonSizes[buttonsSize] ?? buttonSizes.medium}px;
}`;
}

/** What the host reckons with as well. */
const placeMeasures = `
:root {
  --pet-bottom: ${petBottom}px;
  --hit-padding: ${petWindowHitPadding}px;
  --bubble-gap: ${bubbleGap}px;
  --bubble-room: ${leastBubbleRoom}px;
  --stage-width: ${defaultPetWindowSize.width}px;
  --stage-height: ${defaultPetWindowSize.height}px;
  --composer-width: ${compactComposerGeometry.maxWidth}px;
  --composer-height: ${compactComposerGeometry.maxHeight}px;
  --composer-distance: ${compactComposerGeometry.bottomGap}px;
  --panel-width: ${defaultPetChatPanelLayout.width}px;
  --panel-height: ${defaultPetChatPanelLayout.maxHeight}px;
  --panel-least-height: ${defaultPetChatPanelLayout.minHeight}px;
  --panel-distance: ${defaultPetChatPanelLayout.gap}px;
}`;

/** The window shows the pet in the page's place. An animation that runs on unseen would double the cost. */
const paintedStyles = `
html[data-painted="true"] .pet-shell:not(:has(.plugin-sprite-override))::before { content: none; }
html[data-painted="true"] :is(.sprite, .installed-sprite) { visibility: hidden; animation: none !important; }`;
