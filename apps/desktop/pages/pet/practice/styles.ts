/** The look of a practice: a light card like the pet's bubbles. It comes into the page with the first one. */
import { practiceStyles } from './practice-styles';

export function addStyles(): void {
  if (document.querySelector('#practice-look')) return;
  const sheet = document.createElement('style');
  sheet.id = 'practice-look';
  sheet.textContent = styles;
  document.head.append(sheet);
}

const frameStyles = `
/* The pet rises into the orb. Where the window shows it, the window lets it glide. */
html[data-session-open="true"] .pet-hitbox { transform: translateY(calc(-1 * var(--session-pet-lift, 0px))); }
html:not([data-painted="true"]) .pet-hitbox { transition: transform 1100ms cubic-bezier(0.22, 1, 0.36, 1); }
html[data-session-open="true"] :is(.pet-hitbox, .pet-shell) { cursor: default; }

.burrowly-session-overlay {
  --accent: #2f6fec;
  --phase: var(--session-phase-color, var(--accent));
  --ink: #262b3d;
  --soft-ink: #596178;
  --line: rgb(24 28 48 / 0.1);
  --wash: rgb(24 28 48 / 0.05);
  position: absolute;
  inset: 0;
  pointer-events: none;
}
/* Inside what of the window is on the screen. */
.session-card {
  --top: calc(100% - var(--screen-above) + 14px);
  position: absolute;
  z-index: 40;
  top: var(--top);
  left: max(18px, 50% - var(--screen-left) + 8px);
  right: max(18px, 50% - var(--screen-right) + 8px);
  /* Pet and smallest orb keep their place. */
  max-height: calc(var(--screen-above) - 24px - max(232px, var(--pet-height) + 34px));
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  padding: 12px 14px;
  border-radius: 20px;
  background: #fff;
  box-shadow: 0 0 0 1px rgb(24 28 48 / 0.08), 0 2px 6px rgb(24 28 48 / 0.14), 0 10px 24px -6px rgb(24 28 48 / 0.28);
  color: var(--ink);
  font: 650 12.5px/16px var(--text-fonts);
  text-align: start;
  pointer-events: auto;
  -webkit-user-select: none;
  user-select: none;
  animation: session-card-enter 550ms cubic-bezier(0.16, 1, 0.3, 1) 200ms backwards;
}
@keyframes session-card-enter { from { opacity: 0; transform: translateY(-14px); } }
.burrowly-session-overlay.is-leaving .session-card { pointer-events: none; animation: session-card-leave 160ms ease forwards; }
@keyframes session-card-leave { to { opacity: 0; } }
.session-card [hidden] { display: none !important; }
.session-card button { border: 0; font: inherit; color: inherit; cursor: pointer; }
.session-card button:focus-visible { outline: 2px solid rgb(47 111 236 / 0.55); outline-offset: 1px; }
.session-card svg { display: block; }
.session-card-body {
  flex: 0 1 auto;
  min-height: 0;
  margin: 0 -14px;
  padding: 0 14px;
  overflow: hidden auto;
  scrollbar-width: thin;
}`;

const headerStyles = `
.session-card-header { flex: none; display: flex; align-items: center; gap: 6px; margin-bottom: 14px; }
.session-header-switch {
  flex: 1;
  min-width: 0;
  display: flex;
  align-items: center;
  gap: 10px;
  margin: -4px 0 -4px -6px;
  padding: 4px 6px;
  border-radius: 12px;
  background: none;
  text-align: start;
}
.session-card .session-header-switch:not(.is-switchable) { cursor: default; }
.session-header-switch.is-switchable:hover, .is-practice-menu-open .session-header-switch { background: var(--wash); }
.session-header-icon {
  flex: none;
  display: grid;
  place-items: center;
  width: 28px;
  height: 28px;
  overflow: hidden;
  border-radius: 9px;
  background: color-mix(in srgb, var(--phase) 26%, #fff);
  color: color-mix(in srgb, var(--phase) 45%, var(--ink));
}
.session-header-icon svg { width: 16px; height: 16px; }
.session-header-icon.has-cover img, .session-practice-option-icon.has-image img { width: 100%; height: 100%; object-fit: cover; }
.session-header-titles { flex: 1; min-width: 0; display: grid; }
.session-header-title-row { display: flex; align-items: center; gap: 3px; min-width: 0; }
.session-header-title, .session-header-subtitle { overflow: hidden; white-space: nowrap; text-overflow: ellipsis; unicode-bidi: plaintext; }
.session-header-title { font-size: 15px; line-height: 19px; font-weight: 800; }
.session-header-subtitle { display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 4; color: var(--soft-ink); font-size: 12px; line-height: 15px; white-space: normal; }
.session-header-chevron { flex: none; color: var(--soft-ink); transition: rotate 180ms ease; }
.session-header-chevron svg { width: 14px; height: 14px; }
.is-practice-menu-open .session-header-chevron { rotate: 180deg; }
.session-header-count { flex: none; min-width: 34px; margin-right: 4px; text-align: end; font-variant-numeric: tabular-nums; }
.count-value { font-size: 25px; line-height: 30px; font-weight: 800; }
.count-unit { margin-left: 2px; color: var(--soft-ink); font-size: 12px; }
.session-close-btn {
  flex: none;
  display: grid;
  place-items: center;
  width: 26px;
  height: 26px;
  padding: 0;
  border-radius: 50%;
  background: var(--wash);
}
.session-card .session-close-btn { color: var(--soft-ink); }
.session-close-btn:hover { background: var(--line); }

.session-practice-menu {
  position: absolute;
  z-index: 60;
  top: 58px;
  left: 12px;
  display: none;
  box-sizing: border-box;
  min-width: 220px;
  max-width: calc(100% - 24px);
  max-height: 320px;
  padding: 5px;
  overflow: hidden auto;
  border-radius: 14px;
  background: #fff;
  box-shadow: 0 0 0 1px rgb(24 28 48 / 0.1), 0 8px 24px -4px rgb(24 28 48 / 0.32);
  scrollbar-width: thin;
}
.is-practice-menu-open .session-practice-menu { display: flex; flex-direction: column; }
.session-practice-option {
  flex: none;
  display: flex;
  align-items: center;
  gap: 9px;
  padding: 6px 8px;
  border-radius: 10px;
  background: none;
  text-align: start;
}
.session-practice-option:is(:hover, :focus) { background: var(--wash); }
.session-card .session-practice-option:focus { outline: none; }
.session-practice-option.is-current { font-weight: 800; }
.session-practice-option-icon {
  flex: none;
  display: grid;
  place-items: center;
  width: 26px;
  height: 26px;
  overflow: hidden;
  border-radius: 8px;
  background: var(--wash);
  color: var(--soft-ink);
}
.session-practice-option-icon svg { width: 15px; height: 15px; }
.session-practice-option-name { flex: 1; overflow: hidden; white-space: nowrap; text-overflow: ellipsis; }
.session-practice-option-mark { flex: none; width: 14px; color: var(--accent); }
.session-practice-option-mark svg { width: 14px; height: 14px; }
.session-practice-menu-divider { flex: none; height: 1px; margin: 5px 8px; background: var(--line); }`;

const rowStyles = `
.session-dots-row { display: flex; align-items: center; gap: 10px; min-height: 16px; margin-bottom: 12px; }
.session-dots { flex: 1; display: flex; flex-wrap: wrap; gap: 6px; }
.session-dot { width: 8px; height: 8px; border-radius: 50%; background: var(--line); }
.session-dot.is-done { background: color-mix(in srgb, var(--accent) 62%, #fff); }
.session-dot.is-current { background: var(--phase); scale: var(--beat, 1); }
.session-dots-bar, .session-step-bar { display: block; overflow: hidden; border-radius: 9px; background: var(--line); }
.session-dots-bar { flex: 1; height: 6px; }
.session-dots-bar-fill, .session-step-fill { display: block; width: 0; height: 100%; border-radius: inherit; background: var(--phase); }
.session-dots-count { flex: none; color: var(--soft-ink); font-size: 12px; font-variant-numeric: tabular-nums; }
.count-current { color: var(--ink); font-weight: 800; }

.session-tiles { display: flex; gap: 8px; margin-bottom: 14px; }
.session-tile {
  flex: 1 1 0;
  min-width: 0;
  box-sizing: border-box;
  display: flex;
  align-items: center;
  gap: 9px;
  height: 56px;
  padding: 0 12px;
  border-radius: 14px;
  background: var(--wash);
}
.session-tile.is-middle { flex: none; justify-content: center; width: 64px; padding: 0; }
.session-tile-icon { flex: none; color: var(--soft-ink); }
.session-tile-icon svg { width: 18px; height: 18px; }
.session-tile-content { min-width: 0; display: grid; }
.session-tile-value { overflow: hidden; font-size: 16px; line-height: 20px; font-weight: 800; font-variant-numeric: tabular-nums; white-space: nowrap; text-overflow: ellipsis; }
.session-tile-value.is-icon svg { width: 28px; height: 28px; }
/* Some languages need two lines. */
.session-tile-label { display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 2; overflow: hidden; color: var(--soft-ink); font-size: 11px; line-height: 13px; }
.session-lungs { color: var(--soft-ink); transform-origin: 50% 45%; }
.session-lungs svg { width: 34px; height: 34px; }

.session-steps { display: flex; gap: 6px; margin-bottom: 14px; }
.session-step { flex: 1 1 0; min-width: 0; }
.session-step-bar { height: 6px; margin-bottom: 5px; }
.session-step.is-done .session-step-fill { width: 100% !important; opacity: 0.45; }
.session-step.is-sense-done .session-step-fill { opacity: 0.55; }
.session-step-label { display: block; overflow: hidden; color: var(--soft-ink); font-size: 11px; line-height: 14px; white-space: nowrap; text-overflow: ellipsis; }
.session-step.is-active .session-step-label { color: var(--accent); font-weight: 800; }

.session-controls { position: relative; isolation: isolate; flex: none; display: flex; align-items: center; gap: 8px; }
/* What scrolls above them fades away. At its end there is nothing in this place. */
.session-controls::before { content: ""; position: absolute; z-index: -1; inset: auto 0 100%; height: 10px; background: linear-gradient(rgb(255 255 255 / 0), #fff); pointer-events: none; }
.session-controls-spacer { flex: 1; }
.session-info-btn, .session-ghost-btn, .session-primary-btn, .session-player-btn {
  flex: none;
  display: flex;
  align-items: center;
  justify-content: center;
  gap: 6px;
  box-sizing: border-box;
  height: 34px;
  padding: 0 12px;
  border-radius: 12px;
  background: none;
}
.session-card :is(.session-info-btn, .session-ghost-btn, .session-player-btn) { color: var(--soft-ink); }
.session-info-btn { width: 34px; padding: 0; background: var(--wash); }
:is(.session-info-btn, .session-ghost-btn, .session-player-btn):hover { background: var(--line); }
.session-card :is(.session-ghost-btn, .session-primary-btn) { font-size: 11.5px; font-weight: 800; letter-spacing: 0.5px; text-transform: uppercase; }
.session-ghost-btn { padding: 0 8px; }
.session-ghost-btn + .session-primary-btn { margin-left: 6px; }
.session-primary-btn { min-width: 122px; padding: 0 18px 0 14px; background: var(--accent); }
.session-card .session-primary-btn { color: #fff; }
.session-primary-btn:hover { background: #235fd8; }
.session-primary-btn:active { background: #1c51bd; }
.session-button-icon svg { width: 15px; height: 15px; }
.session-footer { flex: none; display: flex; align-items: center; justify-content: center; gap: 7px; margin-top: 11px; color: var(--soft-ink); font-size: 11px; line-height: 14px; }
.session-footer-text { overflow: hidden; white-space: nowrap; text-overflow: ellipsis; }
.session-footer-paw { flex: none; opacity: 0.55; }
.session-footer-paw:first-child { rotate: -14deg; }
.session-footer-paw:last-child { rotate: 14deg; }`;

const breathingStyles = `
/* Equal ones in a row, and in a further one before they get too narrow to be read. */
.session-pattern-chips { display: grid; grid-template-columns: repeat(auto-fit, minmax(84px, 1fr)); gap: 6px; margin-bottom: 12px; }
.session-pattern-chip {
  display: grid;
  justify-items: center;
  box-sizing: border-box;
  height: 48px;
  padding: 7px 6px;
  border-radius: 12px;
  background: var(--wash);
}
.session-pattern-chip:hover { background: var(--line); }
.session-pattern-chip.is-selected { background: color-mix(in srgb, var(--accent) 12%, #fff); box-shadow: inset 0 0 0 1.5px var(--accent); }
:is(.session-chip-name, .session-chip-timing) { max-width: 100%; overflow: hidden; white-space: nowrap; text-overflow: ellipsis; }
.session-chip-name { font-weight: 800; }
.session-chip-timing { color: var(--soft-ink); font-size: 11px; line-height: 15px; font-variant-numeric: tabular-nums; }`;

const restStyles = `
@media (prefers-reduced-motion: reduce) {
  .pet-hitbox, .session-header-chevron { transition: none !important; }
  .session-card { animation: none; }
  .session-player-caption { scroll-behavior: auto; }
}`;

const styles = [frameStyles, headerStyles, rowStyles, breathingStyles, practiceStyles, restStyles].join('\n');
