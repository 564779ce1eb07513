import type { PetButtonsPosition, PetButtonsSize } from '../../../protocol/preferences';

const buttonSizes: Record<PetButtonsSize, number> = { small: 18, medium: 22, large: 28 };

/** The small round buttons beside the default pet's head. */
export function createButtonStyles(position: PetButtonsPosition, chosenSize: PetButtonsSize): string {
  const size = buttonSizes[chosenSize] ?? buttonSizes.medium;
  const badge = Math.max(12, Math.round(0.58 * size));
  return `
.burrowly-pet-buttons {
  position: absolute;
  z-index: 5;
  top: 4px;
  ${position === 'left' ? 'left' : 'right'}: 12px;
  display: flex;
  flex-direction: column;
  gap: 4px;
  pointer-events: auto;
  -webkit-app-region: no-drag;
}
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
.burrowly-check-in-button { color: #5b5bd6; }
.burrowly-check-in-button:hover:not(:active) { transform: scale(1.08); }
.burrowly-check-in-badge {
  position: absolute;
  top: -5px;
  right: -5px;
  display: none;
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
}
.burrowly-check-in-badge.is-visible { display: block; }`;
}
