/**
 * What the default pet carries to be written in: a composer on its head, the panel with the conversation, and the one in which
 * people say how they are. All are cards of the bubbles' family, and as legible on every desktop. They stand on the pet and give way to the edges of the screen, for the pet itself stays where it is.
 */
import { defaultPetChatPanelLayout } from '../../motion';
import { bubbleShadow, writtenWeight } from './bubble-styles';
import { checkInStyles } from './check-in-styles';
import { compactComposerGeometry, petBottom } from './geometry';
import { growing } from './growing';
import { steppedKeyframes } from './stepped-keyframes';

/**
 * Read while chatStyles is put together, which happens once, as the module loads. So this
 * constant, panel, margin and tail have to stay above it: composerStyles and panelStyles are
 * hoisted and can be called from further up, but a constant that isn't initialised yet throws.
 */
const composer = compactComposerGeometry;
/**
 * panelStyles takes width, gap, minHeight and maxHeight from it. They belong to the motion module,
 * so a change there alters the drawn panel as well.
 */
const panel = defaultPetChatPanelLayout;
/** Between a card and the edges of the screen. */
const margin = 8;
/**
 * The :is() makes one selector of the three, so that what follows it, such as ::after or a
 * descendant, holds for all of them; after a bare list with commas it would hold for the last
 * alone. It weighs as much as its strongest member, here one class. Within :where() it weighs
 * nothing, which lets a button's own class win over the shared reset of buttons. An id or a longer
 * selector in this list would make the shared rules beat those of a single card.
 */
const cards = ':is(.burrowly-compact-composer, .burrowly-chat-panel, .burrowly-check-in-panel)';
/**
 * With contain: size a field takes no height from its text or its rows, hence the min-height that
 * the composer's field (28px) and the panel's (36px) have in their own rules. The focus ring is an
 * outline of no width that grows to 2px; the rule for focus-visible covers buttons and the
 * transcript, but not these.
 */
const fields = ':is(.compact-composer-textarea, .chat-textarea, .check-in-textarea)';
/**
 * Side in pixels of the square that makes the pointer: turned by 45 degrees, with just its lower
 * half painted. At 12px and with bottom at -6px its middle lies on the card's lower edge, and its
 * tip about 8px below, before rounding; 11px comes to nearly the same. Half the side is taken off
 * its left, so that its middle meets the pet's. A much larger tail needs another bottom.
 */
const tail = { composer: 11, panel: 12 };

/**
 * Cards are placed from the pet's middle. Say the screen reaches 100px to its left and 1000px to
 * its right, and a card is 300px wide: centred it would start at -150px, but the clamp stops at 8
 * - 100 = -92px. Tail and transform origin take the same 92px back, and so still meet the pet.
 * Capping the width at left plus right minus 16px keeps the clamp's upper bound from falling below
 * its lower one. A card has to set --widest, --distance and --tail itself, and the page the
 * --screen values, since none has a fallback here.
 */
export const chatStyles = `
${cards} {
  --ink: #262b3d;
  --soft-ink: #596178;
  --faint: #f0f2f7;
  --line: rgb(24 28 48 / 0.1);
  --blue: #2f6fec;
  --red: #c92a3a;
  --lift: 0px;
  --width: min(var(--widest) * var(--text-size), var(--screen-left) + var(--screen-right) - ${2 * margin}px);
  /* From the pet's middle to the card's left edge. */
  --start: clamp(${margin}px - var(--screen-left), var(--width) / -2, var(--screen-right) - ${margin}px - var(--width));
  --bottom: calc(${petBottom}px + var(--pet-height) + var(--distance) + var(--lift));
  --room: calc(var(--screen-above) - var(--bottom) - ${margin}px);
  position: absolute;
  left: calc(50% + var(--start));
  bottom: var(--bottom);
  box-sizing: border-box;
  width: var(--width);
  display: none;
  flex-direction: column;
  border-radius: 16px;
  background: #fff;
  color: var(--ink);
  color-scheme: light;
  ${growing('font: 650 12.5px/16px var(--text-fonts);')}
  text-rendering: geometricPrecision;
  box-shadow: ${bubbleShadow};
  transform-origin: calc(0px - var(--start)) calc(100% + 7px);
  pointer-events: auto;
  -webkit-app-region: no-drag;
}
.stage.has-pinned ~ ${cards} { --lift: max(var(--pinned-lift), var(--needed-lift, 0px)); }
html[data-compact-composer-open="true"]:not([data-chat-expanded="true"]) .burrowly-compact-composer,
html[data-chat-expanded="true"] .burrowly-chat-panel,
html[data-check-in-expanded="true"] .burrowly-check-in-panel {
  display: flex;
}
/* It points at the pet, wherever the card had to go. */
${cards}::after {
  content: "";
  position: absolute;
  left: calc(0px - var(--start) - var(--tail) / 2);
  bottom: -6px;
  width: var(--tail);
  height: var(--tail);
  border-radius: 0 0 4px 0;
  background: linear-gradient(135deg, transparent 48%, #fff 48%);
  box-shadow: 1px 1px 0 rgb(24 28 48 / 0.1), 3px 3px 5px -1px rgb(24 28 48 / 0.14);
  transform: rotate(45deg);
  pointer-events: none;
}
${cards} [hidden] { display: none !important; }
:where(${cards}) button {
  flex: none;
  display: grid;
  place-items: center;
  padding: 0;
  border: 0;
  background: none;
  color: inherit;
  font: inherit;
  cursor: pointer;
  transition: background-color 140ms ease, color 140ms ease;
}
:where(${cards}) :is(button, .chat-transcript):focus-visible {
  outline: 2px solid var(--blue);
  outline-offset: 1px;
}
.chat-transcript:focus-visible { outline-offset: -3px; border-radius: 12px; }
${fields} {
  display: block;
  box-sizing: border-box;
  width: 100%;
  margin: 0;
  border: 0;
  border-radius: 10px;
  background: var(--faint);
  color: var(--ink);
  resize: none;
  outline: 0 solid rgb(47 111 236 / 0.5);
  /* Or each key has the whole window laid out and drawn again. */
  contain: size layout;
  -webkit-user-select: text;
  user-select: text;
}
${fields}:focus { outline-width: 2px; }
${fields}::placeholder { color: #6b7389; }
/* People write from either side. */
${cards} :is(textarea, p, h3, li, .chat-msg-bubble, .chat-failure > span, .chat-error-text) { unicode-bidi: plaintext; }
${cards} :is(textarea, .chat-msg-bubble, .chat-failure > span, .chat-error-text) { ${writtenWeight} }
.chat-msg-bubble :is(strong, code) { font-variation-settings: normal; }
.chat-msg-bubble :is(pre, code) { direction: ltr; unicode-bidi: isolate; text-align: left; }
:is(.compact-composer-send-btn, .chat-send-btn):enabled { background: var(--blue); color: #fff; }
:is(.compact-composer-send-btn, .chat-send-btn):enabled:hover { background: #2259c9; }
:is(.compact-composer-send-btn, .chat-send-btn):disabled { background: var(--faint); color: #8a91a5; cursor: not-allowed; }
:is(.compact-composer-cancel-btn, .chat-cancel-turn-btn) { background: #fdebed; color: var(--red); }
:is(.compact-composer-cancel-btn, .chat-cancel-turn-btn):hover { background: #fad9dd; }
/* What is being said is sent, not stopped. */
.is-sending:is(.compact-composer-cancel-btn, .chat-cancel-turn-btn) { background: var(--blue); color: #fff; }
.is-sending:is(.compact-composer-cancel-btn, .chat-cancel-turn-btn):hover { background: #2259c9; }
:is(.compact-composer-cancel-btn, .chat-cancel-turn-btn).is-sending > svg:first-child,
:is(.compact-composer-cancel-btn, .chat-cancel-turn-btn):not(.is-sending) > svg:last-child { display: none; }
:is(.chat-providers-btn, .chat-retry-btn) {
  padding: 3px 10px;
  border-radius: 9px;
  background: var(--blue);
  color: #fff;
  font-weight: 750;
}
.chat-retry-btn { flex: none; }
.chat-retry-btn:not([hidden]) + .chat-providers-btn { background: none; box-shadow: inset 0 0 0 1px currentColor; color: inherit; }
${growing(composerStyles() + panelStyles() + checkInStyles)}
${steppedKeyframes('chat-pulse', 4, share => `opacity: ${(0.52 + 0.48 * share).toFixed(2)}`)}
${steppedKeyframes('chat-voice-wave', 8, share => `height: ${(4 + 8 * share).toFixed(1)}px`)}
@keyframes chat-panel-enter {
  from { opacity: 0; transform: translateY(8px) scale(0.97); }
}
@keyframes chat-message-enter {
  from { opacity: 0; transform: translateY(4px); }
}
@keyframes chat-cursor-blink {
  50% { opacity: 0.15; }
}
@media (prefers-reduced-motion: reduce) {
  ${cards}, ${cards} * { animation: none !important; }
}`;

/**
 * Adds to the common card what is particular to the small composer. The shared rules show it while
 * data-compact-composer-open is true and data-chat-expanded isn't, so it gives way to the chat
 * panel. Going from display: none to flex plays its entry animation anew. Its cancel button has to
 * hold two pictures, the first for stopping and the last for sending: is-sending decides which one
 * is hidden, and a single svg would be first and last at once and vanish in both states.
 */
function composerStyles(): string {
  // paddingY and gap are used twice below, for the card itself and in the sum that limits the
  // field beside a notice. Replace one use by a fixed number and that sum no longer fits the card.
  const { maxWidth, maxHeight, bottomGap, paddingX, paddingY, gap } = composer;
  // Limits of two rows that compete for the same height. The notice clips what doesn't fit and can
  // shrink, whereas the field keeps at least 28px, so in a tight place it is the notice that loses
  // lines.
  const { textareaMaxHeight, errorMaxHeight } = composer;
  // The header's buttons are taller than the 16px line of its title, and so set the height of the
  // row. The sum for the field needs that height again; buttons enlarged without it would take the
  // difference from the notice.
  const headerHeight = 18;
  // While a notice shows, the field gets what --room leaves after two paddings, two gaps, the
  // header and the notice. With, say, paddingY 8, gap 6 and errorMaxHeight 40 these take 16 + 12 +
  // 18 + 40 = 86px: a room of 130px leaves 44px, if textareaMaxHeight allows it, and one of 100px
  // leaves 14px, which the clamp raises to 28px. The selector needs the form right after the
  // notice in the markup, and an unused notice marked as hidden. A button in it that isn't hidden
  // turns it from red to blue.
  return `
.burrowly-compact-composer {
  --widest: ${maxWidth}px;
  --distance: ${bottomGap}px;
  --tail: ${tail.composer}px;
  z-index: 10;
  gap: ${gap}px;
  max-height: min(${maxHeight}px, var(--room));
  padding: ${paddingY}px ${paddingX}px;
  animation: bubble-enter 180ms var(--ease-out);
}
.compact-composer-header, .compact-composer-title, .compact-composer-actions, .compact-composer-error { display: flex; align-items: center; }
.compact-composer-header { justify-content: space-between; gap: 6px; }
.compact-composer-title { gap: 5px; min-width: 0; font-weight: 800; font-size: 11.5px; }
.compact-composer-label { overflow: hidden; white-space: nowrap; text-overflow: ellipsis; }
.compact-composer-status-dot { flex: none; width: 5px; height: 5px; border-radius: 50%; background: #f59e0b; animation: chat-pulse 800ms step-end infinite; }
.compact-composer-actions { gap: 3px; }
.compact-composer-btn { width: ${headerHeight}px; height: ${headerHeight}px; border-radius: 6px; color: var(--soft-ink); }
.compact-composer-btn.is-open-chat:hover { background: #e4edff; color: var(--blue); }
.compact-composer-btn.is-close:hover { background: #fdebed; color: var(--red); }
.compact-composer-error { justify-content: space-between; gap: 6px; max-height: ${errorMaxHeight}px; overflow: hidden; border-radius: 8px; background: #fdebed; color: #a91f2f; font-size: 10.5px; line-height: 13px; padding: 4px 7px; }
.compact-composer-error:has(button:not([hidden])) { background: #e9f0ff; color: #2a4a94; }
.compact-composer-form { display: flex; align-items: flex-end; gap: 5px; }
.compact-composer-textarea { flex: 1; min-height: 28px; max-height: ${textareaMaxHeight}px; padding: 6px 8px; font: 650 12px/16px var(--text-fonts); }
/* Above a large pet there is room for all of the notice, or for a second line. */
.compact-composer-error:not([hidden]) + .compact-composer-form .compact-composer-textarea { max-height: clamp(28px, var(--room) - ${2 * paddingY + 2 * gap + headerHeight + errorMaxHeight}px, ${textareaMaxHeight}px); }
:is(.compact-composer-send-btn, .compact-composer-cancel-btn) { width: 28px; height: 28px; border-radius: 10px; }`;
}

/**
 * Lays the panel out as a column in which the transcript gives way and scrolls, while header,
 * banners, suggestions and composer keep their height by flex: none. The scrolling has to stay
 * with the transcript, for overflow on the panel itself would cut off the tail that hangs below
 * its edge. Parts with display: flex can still be put away by the hidden attribute, thanks to the
 * !important in the shared rules.
 */
function panelStyles(): string {
  // min-height is capped by --room as well, since in CSS it wins over max-height: with 200px of
  // room and a minimum of, say, 260px the panel would otherwise pass the screen's edge. The delays
  // of the voice bars need their !important, because the animation shorthand stands in a stronger
  // selector and resets them to 0; without it the bars would move as one. The states of the pill
  // set --tone, from which the dot takes its colour. In a failure the text fills a line of its
  // own, which sends the buttons to the next.
  return `
.burrowly-chat-panel {
  --widest: ${panel.width}px;
  --distance: ${panel.gap}px;
  --tail: ${tail.panel}px;
  z-index: 100;
  min-height: min(${panel.minHeight}px, var(--room));
  max-height: min(${panel.maxHeight}px, var(--room));
  animation: chat-panel-enter 220ms cubic-bezier(0.16, 1, 0.3, 1);
}
.chat-header { flex: none; display: flex; align-items: center; justify-content: space-between; box-sizing: border-box; height: 46px; padding: 0 10px 0 14px; }
.chat-header-left { display: flex; align-items: center; gap: 8px; min-width: 0; }
.chat-avatar { flex: none; display: grid; place-items: center; width: 18px; height: 18px; border-radius: 50%; }
.chat-title { overflow: hidden; font-size: 13px; font-weight: 800; white-space: nowrap; text-overflow: ellipsis; }
.chat-status-pill { --tone: #10b981; flex: none; display: flex; align-items: center; gap: 5px; box-sizing: border-box; max-width: 130px; padding: 2px 8px; border-radius: 999px; background: var(--faint); color: var(--soft-ink); font-size: 11px; }
.chat-status-text { overflow: hidden; white-space: nowrap; text-overflow: ellipsis; }
.chat-status-dot { flex: none; width: 6px; height: 6px; border-radius: 50%; background: var(--tone); }
.chat-status-pill:is(.is-thinking, .is-acting, .is-responding) .chat-status-dot { animation: chat-pulse 800ms step-end infinite; }
.chat-status-pill.is-thinking { --tone: #f59e0b; }
.chat-status-pill.is-acting { --tone: #3b82f6; }
.chat-status-pill.is-responding { --tone: #8b5cf6; }
.chat-status-pill.is-voice { --tone: #e0559a; }
.chat-status-pill.is-voice .chat-status-dot { animation: chat-pulse 600ms step-end infinite; }
.chat-header-right { flex: none; display: flex; align-items: center; gap: 4px; }
.chat-voice-btn { display: flex; align-items: center; gap: 5px; height: 26px; padding: 0 10px 0 8px; border-radius: 999px; background: #e3f5ed; color: #0e6b4d; font-size: 11.5px; font-weight: 750; }
.chat-voice-btn:hover { background: #d0eee0; }
.chat-voice-btn.is-active { background: #fde8f2; color: #a82768; }
.chat-voice-btn.is-muted { background: #fdebed; color: #a91f2f; }
.chat-voice-banner { flex: none; display: flex; align-items: center; justify-content: space-between; gap: 8px; margin: 0 14px 8px; padding: 7px 8px 7px 12px; border-radius: 12px; background: #fdf0f6; color: #8d2058; }
.chat-voice-banner-info { display: flex; align-items: center; gap: 9px; min-width: 0; }
.chat-voice-wave { flex: none; display: flex; align-items: center; gap: 2px; height: 12px; }
.chat-voice-bar { width: 2.5px; height: 4px; border-radius: 2px; background: currentColor; }
.chat-voice-banner:is([data-activity="listening"], [data-activity="speaking"]) .chat-voice-bar { animation: chat-voice-wave 1s step-end infinite; }
.chat-voice-bar:nth-child(2) { animation-delay: 0.15s !important; }
.chat-voice-bar:nth-child(3) { animation-delay: 0.3s !important; }
.chat-voice-bar:nth-child(4) { animation-delay: 0.45s !important; }
.chat-voice-actions { flex: none; display: flex; gap: 5px; }
.chat-voice-action-btn { padding: 3px 9px; border-radius: 9px; background: #fff; font-size: 11.5px; font-weight: 750; }
.chat-voice-action-btn.is-toggle { background: var(--blue); color: #fff; }
.chat-voice-action-btn.is-end { color: var(--red); }
.chat-close-btn { width: 26px; height: 26px; border-radius: 50%; color: var(--soft-ink); }
.chat-close-btn:hover { background: var(--faint); }
.chat-error-banner { flex: none; display: flex; align-items: center; gap: 8px; margin: 4px 14px; padding: 7px 10px; border-radius: 10px; background: #fdebed; color: #a91f2f; }
.chat-error-text { flex: 1; min-width: 0; overflow-wrap: anywhere; }
.chat-error-dismiss { width: 18px; height: 18px; border-radius: 50%; }
.chat-transcript { flex: 1 1 auto; min-height: 0; display: flex; flex-direction: column; gap: 10px; padding: 4px 14px 12px; overflow: hidden auto; overscroll-behavior: contain; }
:is(.chat-transcript, .chat-code-block, .chat-textarea, .compact-composer-textarea)::-webkit-scrollbar { width: 5px; height: 5px; }
:is(.chat-transcript, .chat-code-block, .chat-textarea, .compact-composer-textarea)::-webkit-scrollbar-thumb { border-radius: 5px; background: rgb(24 28 48 / 0.2); }
.chat-empty { flex: 1 0 auto; display: flex; flex-direction: column; align-items: center; justify-content: center; gap: 5px; text-align: center; }
.chat-empty-icon { display: grid; place-items: center; width: 46px; height: 46px; margin: 2px 0 4px; border-radius: 50%; background: #ebe6fb; color: #6b51c4; }
.chat-empty-title { font-size: 14px; line-height: 20px; font-weight: 800; }
.chat-empty-subtitle { max-width: 240px; color: var(--soft-ink); text-wrap: balance; }
.chat-empty .chat-providers-btn { margin-top: 7px; padding: 6px 14px; }
.chat-transcript > .is-new { animation: chat-message-enter 160ms cubic-bezier(0.16, 1, 0.3, 1); }
.chat-msg { flex: none; max-width: 88%; }
.chat-msg.is-user { align-self: flex-end; }
.chat-msg.is-assistant { align-self: flex-start; max-width: 92%; }
.chat-msg-bubble { padding: 8px 12px; margin-trim: block; border-radius: 14px; overflow-wrap: anywhere; -webkit-user-select: text; user-select: text; cursor: text; font-size: 12.5px; line-height: 18px; }
.is-user .chat-msg-bubble { border-bottom-right-radius: 4px; background: var(--blue); color: #fff; white-space: pre-wrap; }
.is-assistant .chat-msg-bubble { border-bottom-left-radius: 4px; background: #f0f2f7; }
.chat-msg-bubble ul { margin: 6px 0; padding: 0; padding-inline-start: 16px; }
.chat-msg-bubble li { margin: 2px 0; }
.chat-msg-bubble strong { font-weight: 850; }
:is(.chat-code-inline, .chat-code-block) { font: 500 11px/15px ui-monospace, "DejaVu Sans Mono", "Noto Sans Mono CJK JP", monospace; background: rgb(24 28 48 / 0.07); }
.chat-code-inline { padding: 1px 4px; border-radius: 5px; }
.chat-code-block { margin: 6px 0; padding: 8px 10px; border-radius: 9px; overflow-x: auto; white-space: pre; overflow-wrap: normal; }
.chat-code-block code { font: inherit; }
.chat-typing-cursor { display: inline-block; width: 5px; height: 12px; margin-left: 3px; border-radius: 1px; background: currentColor; vertical-align: -1px; animation: chat-cursor-blink 750ms step-end infinite; }
.chat-action-card { flex: none; display: flex; align-items: center; justify-content: space-between; gap: 10px; padding: 7px 10px; border-radius: 10px; box-shadow: inset 0 0 0 1px var(--line); }
.chat-action-left { display: flex; align-items: center; gap: 7px; min-width: 0; color: var(--soft-ink); }
.chat-action-icon { flex: none; width: 14px; height: 14px; }
.chat-action-name { min-width: 0; overflow-wrap: anywhere; font-size: 11.5px; line-height: 15px; }
.chat-action-badge { flex: none; padding: 1px 7px; border-radius: 999px; background: var(--faint); color: var(--soft-ink); font-size: 9.5px; line-height: 15px; font-weight: 800; letter-spacing: 0.3px; text-transform: uppercase; }
.chat-action-badge.is-running { background: #e4edff; color: #1f4fd1; }
.chat-action-badge.is-completed { background: #dcf5e7; color: #126a42; }
.chat-action-badge:is(.is-unavailable, .is-rejected, .is-indeterminate) { background: #fdebed; color: #a91f2f; }
.chat-failure { flex: none; display: flex; flex-wrap: wrap; gap: 8px 6px; padding: 9px 12px 10px; border-radius: 12px; background: #fdebed; color: #a91f2f; }
.chat-failure > span { flex: 1 0 100%; }
.chat-suggestions { flex: none; display: flex; flex-wrap: wrap; justify-content: center; gap: 6px; padding: 0 14px 10px; }
.chat-chip { padding: 5px 11px; border-radius: 999px; box-shadow: inset 0 0 0 1px var(--line); color: var(--soft-ink); transition: transform 140ms ease, color 140ms ease; }
.chat-chip:hover { color: var(--blue); transform: translateY(-1px); }
.chat-composer { flex: none; display: flex; align-items: flex-end; gap: 8px; padding: 10px 12px 12px; border-top: 1px solid var(--line); }
.chat-input-wrapper { flex: 1; min-width: 0; }
.chat-textarea { min-height: 36px; max-height: 96px; padding: 9px 12px; font: 650 12.5px/18px var(--text-fonts); }
:is(.chat-send-btn, .chat-cancel-turn-btn) { width: 36px; height: 36px; border-radius: 12px; }`;
}
