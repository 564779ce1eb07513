/** The panel in which people say how they are. What all cards above the pet share stands with the chat's. */
import { defaultPetChatPanelLayout } from '../../motion';

/**
 * The panel stops at the smaller of this and --room: with 700px of room it is at most 520px high,
 * with 400px at most 400px. The body has a cap of its own, 420px, which leaves 100px for header,
 * footer and a possible error banner, so change the two together. Those three are flex: none and
 * keep their height, while min-height: 0 lets the body shrink and scroll when there is less room.
 */
const maxHeight = 520;

/** Tint, border and ink. */
const feelingColors = {
  good: ['#dcf5e7', '#2fa36b', '#126a42'],
  steady: ['#dff1fd', '#2f9bd6', '#0f5e8a'],
  stretched: ['#fdf0cd', '#dd9a12', '#855006'],
  struggling: ['#fee6d3', '#e87a2c', '#96440c'],
  need_support: ['#fde4ea', '#e0476d', '#a51f44'],
};

/**
 * Each entry of feelingColors becomes one rule that sets --tint, --tone and --shade for the button
 * whose data-code equals its key, so good gets #dcf5e7, #2fa36b and #126a42. A renamed key no
 * longer matches its button, and a sixth feeling would wrap, as the grid has five columns. Icons
 * show tint and shade at all times, the button itself only once its input is checked. That input
 * lies invisible over the whole button: with opacity 0 it still takes clicks and focus, which
 * display: none would end. The focus outline in --tone must follow the plain blue one.
 */
export const checkInStyles = `
.burrowly-check-in-panel {
  --widest: ${defaultPetChatPanelLayout.width}px;
  --distance: ${defaultPetChatPanelLayout.gap}px;
  --tail: 12px;
  z-index: 100;
  margin: 0;
  max-height: min(${maxHeight}px, var(--room));
  animation: chat-panel-enter 220ms cubic-bezier(0.16, 1, 0.3, 1);
}
.check-in-header { flex: none; display: flex; align-items: flex-start; gap: 8px; padding: 11px 10px 0 16px; }
.check-in-title { flex: 1; min-width: 0; margin: 0; padding: 4px 0; font-size: 14px; line-height: 18px; font-weight: 800; overflow-wrap: anywhere; text-wrap: balance; }
.check-in-progress { flex: none; margin-top: 4px; padding: 1px 8px; border-radius: 999px; background: #ebebfb; color: #4a4ac4; font-size: 10.5px; line-height: 16px; }
.check-in-close-btn { width: 26px; height: 26px; border-radius: 50%; color: var(--soft-ink); }
.check-in-close-btn:hover { background: var(--faint); }
.check-in-body { min-height: 0; max-height: 420px; box-sizing: border-box; display: flex; flex-direction: column; gap: 12px; margin: -4px 0; padding: 4px 16px 8px; overflow: hidden auto; overscroll-behavior: contain; mask-image: linear-gradient(transparent, #000 6px calc(100% - 8px), transparent); }
.check-in-intro { margin: 0; color: var(--soft-ink); overflow-wrap: anywhere; text-wrap: balance; }
.check-in-body > * { flex: none; }
.check-in-body::-webkit-scrollbar, .check-in-textarea::-webkit-scrollbar { width: 5px; }
.check-in-body::-webkit-scrollbar-thumb, .check-in-textarea::-webkit-scrollbar-thumb { border-radius: 5px; background: rgb(24 28 48 / 0.2); }
.check-in-unread { margin: 0; text-wrap: balance; padding: 7px 10px; border-radius: 10px; background: #ebebfb; color: #4a4ac4; }
.check-in-error-banner { flex: none; margin: 8px 16px 0; padding: 7px 10px; border-radius: 10px; background: #fdebed; color: #a91f2f; overflow-wrap: anywhere; }
.check-in-label { display: flex; align-items: baseline; justify-content: space-between; font-weight: 750; }
.check-in-feelings-grid { display: grid; grid-template-columns: repeat(5, minmax(0, 1fr)); gap: 6px; margin-top: -5px; }
.check-in-feeling-btn { position: relative; box-sizing: border-box; display: flex; flex-direction: column; align-items: center; gap: 5px; min-height: 52px; padding: 8px 3px 5px; border-radius: 12px; box-shadow: inset 0 0 0 1px var(--line); cursor: pointer; transition: background-color 140ms ease, box-shadow 140ms ease; }
.check-in-feeling-btn input { position: absolute; inset: 0; margin: 0; opacity: 0; cursor: inherit; }
.check-in-feeling-icon { display: grid; place-items: center; width: 28px; height: 28px; border-radius: 9px; background: var(--tint); color: var(--shade); }
.check-in-feeling-name { flex: none; width: 100%; min-height: 20px; font-size: 10px; line-height: 12px; text-align: center; overflow-wrap: anywhere; }
.check-in-feeling-btn:hover { background: #f7f8fb; }
.check-in-feeling-btn:has(:checked) { background: var(--tint); box-shadow: inset 0 0 0 2px var(--tone); color: var(--shade); font-weight: 800; }
.check-in-feeling-btn:has(:focus-visible) { outline: 2px solid var(--blue); outline-offset: 1px; }
.check-in-feeling-btn:has(:checked:focus-visible) { outline-color: var(--tone); }
.check-in-feeling-btn:has(:disabled) { opacity: 0.6; cursor: not-allowed; }
${Object.entries(feelingColors)
  .map(
    ([code, [tint, tone, shade]]) =>
      `.check-in-feeling-btn[data-code="${code}"] { --tint: ${tint}; --tone: ${tone}; --shade: ${shade}; }`,
  )
  .join('\n')}
.check-in-note-field { display: flex; flex-direction: column; gap: 5px; }
.check-in-char-counter { color: var(--soft-ink); font: 500 10px/15px ui-monospace, "DejaVu Sans Mono", monospace; }
.check-in-textarea { min-height: 60px; max-height: 96px; padding: 8px 12px; font: 650 12.5px/17px var(--text-fonts); }
.check-in-visibility-notice { flex: 1; display: flex; align-items: center; gap: 7px; color: var(--soft-ink); font-size: 11px; line-height: 14px; text-wrap: balance; }
.check-in-visibility-notice svg { flex: none; }
.check-in-footer { flex: none; display: flex; align-items: center; justify-content: flex-end; gap: 12px; padding: 10px 16px 14px; }
.check-in-submit-btn { display: flex; align-items: center; gap: 6px; justify-content: center; width: 96px; padding: 8px 0; border-radius: 11px; background: #5b5bd6; color: #fff; font-weight: 750; }
.check-in-submit-btn:enabled:hover { background: #4a4ac4; }
.check-in-submit-btn:disabled { opacity: 0.5; cursor: not-allowed; }
.check-in-submit-spinner { width: 13px; height: 13px; animation: check-in-spin 1s linear infinite; }
.check-in-submit-spinner svg { display: block; }
.check-in-kept { margin: 2px 16px; }
.is-kept :is(.check-in-progress, .check-in-body, .check-in-visibility-notice) { display: none; }
@keyframes check-in-spin { to { transform: rotate(360deg); } }`;
