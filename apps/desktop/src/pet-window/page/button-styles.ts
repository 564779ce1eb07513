/*
 * Turns two preferences, the side of the pet and the size, into the style sheet of the round
 * buttons. One size in pixels sets the button, its icon, its count badge and the drop under a
 * bubble, so these keep their proportions. The talk button's ring and breathing run with step-end
 * over stepped keyframes, and so change in a few jumps instead of in every frame.
 */
import type { PetButtonsPosition, PetButtonsSize } from '../../../protocol/preferences';
import { steppedKeyframes } from './stepped-keyframes';

/**
 * Diameters in pixels. At 0.55 of them the icons come out at 10, 12 and 15px.
 */
const buttonSizes: Record<PetButtonsSize, number> = { small: 18, medium: 22, large: 28 };

/** The small round buttons beside the default pet's head. */
export function createButtonStyles(position: PetButtonsPosition, chosenSize: PetButtonsSize): string {
  // The types rule out other sizes, but not at run time: an unknown one finds nothing in the table
  // and becomes medium.
  const size = buttonSizes[chosenSize] ?? buttonSizes.medium;
  // 0.58 of 18 rounds to 10px, too tight for digits of at least 8px within a border, so the floor
  // makes it 12. The other sizes give 13 and 16.
  const badge = Math.max(12, Math.round(0.58 * size));
  // The order matters here. The hover rule of the check-in button is as strong as the general one
  // for a press and comes later, so without :not(:active) a press would no longer shrink that
  // button. In the same way transform: none keeps a disabled talk button from growing under the
  // pointer.
  return `
.burrowly-pet-buttons {
  position: absolute;
  z-index: 5;
  /* Beside the head of a large pet, too, round which there is more empty space. */
  top: calc(4px + 0.35 * max(0px, var(--pet-height) - 156px));
  ${position === 'left' ? 'left' : 'right'}: calc(12px + 0.3 * max(0px, var(--pet-width) - 144px));
  display: flex;
  flex-direction: column;
  gap: 4px;
  pointer-events: auto;
}
/* Under the corner of what the pet says. */
.stage.has-bubble .burrowly-pet-buttons { top: ${size + 8}px; }
.burrowly-companion-launcher {
  position: relative;
  display: grid;
  place-items: center;
  width: ${size}px;
  height: ${size}px;
  padding: 0;
  border: 0;
  border-radius: 50%;
  background: #fff;
  color: #4b5573;
  box-shadow: 0 0 0 1px rgb(24 28 48 / 0.1), 0 1px 2px rgb(24 28 48 / 0.2), 0 4px 10px -2px rgb(24 28 48 / 0.28);
  cursor: pointer;
  transition: transform 140ms ease, background-color 140ms ease, color 140ms ease;
}
.burrowly-companion-launcher svg { width: ${Math.round(0.55 * size)}px; height: ${Math.round(0.55 * size)}px; }
.burrowly-companion-launcher:hover { transform: scale(1.1); }
.burrowly-companion-launcher:active { transform: scale(0.95); }
.burrowly-talk-button { color: #12805c; }
.burrowly-talk-button.is-active { background: #e5484d; color: #fff; }
.burrowly-talk-button.is-active::after { content: ""; position: absolute; inset: 0; border-radius: 50%; animation: talk-ring 1.8s step-end infinite; }
.burrowly-talk-button:disabled { background: #eceef4; color: #7a8197; cursor: not-allowed; transform: none; animation: talk-breathe 2s step-end infinite; }
${steppedKeyframes('talk-ring', 8, share => `box-shadow: 0 0 0 ${(4 * share).toFixed(1)}px rgb(229 72 77 / 0.4)`)}
${steppedKeyframes('talk-breathe', 6, share => `opacity: ${(0.65 + 0.3 * share).toFixed(2)}`)}
.burrowly-check-in-button { color: #5b5bd6; }
.burrowly-check-in-button:hover:not(:active) { transform: scale(1.08); }
.burrowly-check-in-badge {
  position: absolute;
  top: -5px;
  right: -5px;
  box-sizing: border-box;
  min-width: ${badge}px;
  height: ${badge}px;
  padding: 0 3px;
  border: 1px solid #fff;
  border-radius: ${badge}px;
  background: #e5484d;
  color: #fff;
  font: 800 ${Math.max(8, Math.round(0.36 * size))}px/${badge - 2}px var(--text-fonts);
  text-align: center;
}`;
}
