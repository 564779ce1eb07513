/** How each practice's own rows look on the card. `styles.ts` has what they share. */

const relaxation = `
.session-illustration { display: flex; align-items: center; justify-content: center; height: 124px; margin-bottom: 10px; border-radius: 14px; background: var(--wash); }
.session-illustration-img { max-width: 100%; max-height: 100%; object-fit: contain; pointer-events: none; user-select: none; -webkit-user-drag: none; }
.session-pmr-cues { display: grid; grid-template-columns: repeat(2, minmax(0, 1fr)); gap: 8px; margin-bottom: 12px; }
.session-cues-col { --tone: var(--soft-ink); box-sizing: border-box; padding: 8px 10px 9px; border-radius: 14px; background: var(--wash); opacity: 0.75; transition: opacity 300ms ease; }
.session-pmr-cues.has-active .session-cues-col { opacity: 0.52; }
.session-pmr-cues .session-cues-col.is-active { opacity: 1; transform: translateY(-0.5px); }
.session-cues-col.is-active.is-tense { --tone: #9a5417; background: #fcf0e4; }
.session-cues-col.is-active.is-release { --tone: #0b6f62; background: #e2f7f2; }
.session-cues-header { margin-bottom: 5px; }
.session-cues-title { overflow: hidden; color: var(--tone); font-size: 10.5px; line-height: 14px; font-weight: 800; letter-spacing: 0.6px; text-transform: uppercase; white-space: nowrap; text-overflow: ellipsis; }
.session-cues-list { display: grid; gap: 4px; margin: 0; padding: 0; list-style: none; }
.session-cue-item { display: flex; gap: 6px; }
.session-cue-badge { flex: none; width: 13px; height: 13px; border-radius: 50%; background: color-mix(in srgb, var(--tone) 18%, transparent); color: var(--tone); font-size: 9px; line-height: 13px; font-weight: 800; text-align: center; }
.session-cue-text { min-width: 0; font-size: 11px; line-height: 13px; overflow-wrap: anywhere; }`;

/**
 * A checked item keeps its colour under the pointer because its rule follows the :hover one at
 * equal specificity, so their order matters. Its ring is an inset shadow, which takes no room and
 * keeps the texts from shifting. The inert rule has one class more and so overrides both
 * backgrounds, but the ring of a checked item stays visible. It changes only the look and the
 * cursor; clicks still arrive. The summary derives all its tints from --tone, which falls back to
 * the accent where no --sense-color is set.
 */
const grounding = `
.session-grounding-list { display: grid; gap: 6px; margin: 0 0 12px; padding: 0; list-style: none; }
.session-grounding-item { display: flex; align-items: flex-start; gap: 10px; box-sizing: border-box; width: 100%; padding: 8px 11px; border-radius: 13px; background: var(--wash); text-align: start; transition: background 150ms ease, box-shadow 150ms ease; }
.session-grounding-item:hover { background: var(--line); }
.session-grounding-check { flex: none; display: grid; place-items: center; box-sizing: border-box; width: 18px; height: 18px; border: 1.5px solid rgb(24 28 48 / 0.26); border-radius: 50%; background: #fff; color: transparent; }
.session-grounding-check svg { width: 10px; height: 10px; }
.session-grounding-item.is-checked { background: color-mix(in srgb, var(--phase) 14%, #fff); box-shadow: inset 0 0 0 1.5px var(--phase); }
.session-grounding-item.is-checked .session-grounding-check { border-color: transparent; background: color-mix(in srgb, var(--phase) 74%, var(--ink)); color: #fff; }
.session-grounding-texts { min-width: 0; display: grid; }
.session-grounding-text { line-height: 18px; overflow-wrap: anywhere; }
.session-grounding-guidance { color: var(--soft-ink); font-size: 11px; line-height: 14px; overflow-wrap: anywhere; }
.session-grounding-list.is-inert .session-grounding-item { background: var(--wash); cursor: default; opacity: 0.72; }
.session-grounding-summary { --tone: var(--sense-color, var(--accent)); display: flex; align-items: center; gap: 10px; padding: 7px 12px 7px 8px; border-radius: 13px; background: color-mix(in srgb, var(--tone) 14%, #fff); }
.session-grounding-summary-icon { flex: none; display: grid; place-items: center; width: 26px; height: 26px; border-radius: 8px; background: color-mix(in srgb, var(--tone) 30%, #fff); color: color-mix(in srgb, var(--tone) 45%, var(--ink)); }
.session-grounding-summary-icon svg { width: 15px; height: 15px; }
.session-grounding-summary-label { flex: 1; overflow: hidden; white-space: nowrap; text-overflow: ellipsis; }
.session-grounding-summary-count { flex: none; color: color-mix(in srgb, var(--tone) 40%, var(--ink)); font-weight: 800; font-variant-numeric: tabular-nums; }
.session-tile-value.is-icon { width: 28px; height: 28px; color: var(--soft-ink); filter: saturate(1.2) brightness(0.86); }`;

/** A small card: a picture, what is heard, and round buttons in a row. */
const players = `
.session-card.is-compact .session-header-icon { width: 44px; height: 44px; border-radius: 13px; }
.session-card.is-compact .session-header-icon svg { width: 23px; height: 23px; }
.session-card.is-compact .session-footer, .session-card.is-compact .session-controls-spacer { display: none; }
.session-card.is-compact .session-controls { justify-content: space-between; }
/* Its place stays, or the others would stand askew. */
.session-card.is-compact .session-info-btn[hidden] { display: flex !important; visibility: hidden; }
.session-player-controls { display: contents; }
.is-compact .session-info-btn { order: 1; }
.is-compact .is-prev { order: 2; }
.is-compact .session-primary-btn { order: 3; }
.is-compact .is-next { order: 4; }
.is-compact .session-ghost-btn { order: 5; }
.is-compact .is-mute { order: 6; }
.is-compact .session-primary-btn { min-width: 0; width: 46px; height: 46px; margin: 0; padding: 0; border-radius: 50%; }
.is-compact .session-primary-btn svg { width: 20px; height: 20px; }
.is-compact .session-ghost-btn { width: 32px; height: 32px; padding: 0; }
/* Heard, not seen. */
.is-compact .session-button-label { position: absolute; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%); }
.session-player-btn { width: 38px; height: 38px; padding: 0; }
.session-player-btn svg { width: 18px; height: 18px; }
.session-card .session-player-btn:disabled { background: none; opacity: 0.4; cursor: default; }

.session-player-caption { height: 34px; margin-bottom: 10px; overflow: hidden auto; scrollbar-width: none; scroll-behavior: smooth; line-height: 17px; white-space: pre-line; overflow-wrap: anywhere; transition: opacity 300ms ease; }
.session-player-words { display: block; }
/* Without its sound, all of it is there to be read. */
.session-player-caption.is-read { height: auto; max-height: 136px; }
.session-player-caption.is-loading { opacity: 0.55; }
.session-player-caption:not([data-status=""])::before { content: attr(data-status); position: sticky; top: 0; display: block; background: #fff; overflow: hidden; color: var(--soft-ink); font-size: 11px; white-space: nowrap; text-overflow: ellipsis; }
.session-player-progress { display: flex; align-items: center; gap: 10px; margin-bottom: 10px; color: var(--soft-ink); font-size: 12px; font-variant-numeric: tabular-nums; }
.session-player-bar { flex: 1; height: 6px; overflow: hidden; border-radius: 9px; background: var(--line); }
.session-player-bar-fill { display: block; width: 0; height: 100%; border-radius: inherit; background: var(--phase); }

.session-sound-row { display: flex; align-items: center; gap: 10px; margin-bottom: 10px; color: var(--soft-ink); }
.session-sound-volume-icon svg { width: 18px; height: 18px; }
.session-sound-volume-input { flex: 1; min-width: 0; height: 20px; margin: 0; background: none; -webkit-appearance: none; appearance: none; cursor: pointer; }
.session-sound-volume-input::-webkit-slider-runnable-track { height: 6px; border-radius: 9px; background: linear-gradient(to right, var(--accent) var(--filled), var(--line) var(--filled)); }
.session-sound-volume-input::-webkit-slider-thumb { -webkit-appearance: none; width: 16px; height: 16px; margin-top: -5px; border-radius: 50%; background: #fff; box-shadow: 0 0 0 1px rgb(24 28 48 / 0.14), 0 1px 4px rgb(24 28 48 / 0.3); }
.session-sound-timer-btn { flex: none; display: flex; align-items: center; gap: 6px; height: 30px; padding: 0 11px; border-radius: 15px; background: var(--wash); font-variant-numeric: tabular-nums; }
.session-card .session-sound-timer-btn { color: var(--soft-ink); }
.session-sound-timer-btn:hover { background: var(--line); }
.session-card .session-sound-timer-btn.is-set { background: color-mix(in srgb, var(--accent) 12%, #fff); color: var(--accent); }`;

/**
 * Order counts between rules of equal specificity, where the later string wins. Among the players'
 * rules, display: contents removes the box around the transport's buttons, so that order can mix
 * them with the card's own. The caption's 34 px are two lines of 17 and the 136 px for reading are
 * eight, so these change along with lineHeight in player.ts. The slider's thumb is centred by its
 * margin: (6 - 16) / 2 = -5. Its track names --filled twice to get a hard edge instead of a fade.
 */
export const practiceStyles = [relaxation, grounding, players].join('\n');
