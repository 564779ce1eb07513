/** Composer and panel as they are built, once a page. Their styles stand with those of the bubbles. */
import { type IconNode, MessageCircle, Mic, SendHorizontal, Square, X } from 'lucide';
import { strokeIcon, strokesOf } from '../../../protocol/stroke-icon';
import type { TalkOperation } from '../../../protocol/talk';

/**
 * Both templates below call this while the module loads, so it has to stand above them. The
 * crosses ask for a heavier line than the usual 2.4: 3 at size 10, 2.8 at size 12.
 */
const icon = (drawing: IconNode, size: number, width = 2.4) =>
  strokeIcon(strokesOf(drawing), { size, width });
/**
 * Filled with `currentColor`, the square follows the text colour of the button it stands in.
 */
const stopIcon = (size: number) => strokeIcon(strokesOf(Square), { size, fill: 'currentColor' });

/** Any model can answer these. */
const defaultPromptSuggestions = ['What can you do?', 'Help me plan my day', 'Tell me a short story'];

/**
 * The name becomes both the class and the `data-voice` of a button, the label its words, and the
 * order here is the order on the screen. All of them start hidden, and `showTalk` uncovers those
 * that `offeredBy` returns: a muted talk without a recording to submit shows "Unmute" and "End"
 * while the pet listens. An operation that is offered there but has no row here gets no button in
 * the banner. `start` needs none, since the button in the panel's head begins with it.
 */
const voiceActions: [TalkOperation, string][] = [
  ['toggle', 'Send'],
  ['retry', 'Retry'],
  ['unmute', 'Unmute'],
  ['mute', 'Mute'],
  ['interrupt', 'Interrupt'],
  ['end', 'End'],
];

/**
 * `createMessageField` takes the first two buttons of its form by their order, the one that sends
 * before the one that cancels, so a button put before them would get their work. The second needs
 * `type="button"`, or its click would submit the form as well. It holds both drawings, because
 * `setAnswering` changes no icon and only toggles `is-sending`. The string begins with a line
 * break: its first node is text, and the card is its first element.
 */
export const composerMarkup = `
<div class="carried-card burrowly-compact-composer" role="region" aria-label="Compact Pet Chat">
  <div class="compact-composer-header">
    <div class="compact-composer-title">
      <span aria-hidden="true">✨</span>
      <span class="compact-composer-label" role="status"></span>
      <span class="compact-composer-status-dot" hidden></span>
    </div>
    <div class="compact-composer-actions">
      <button type="button" class="compact-composer-btn is-open-chat" aria-label="Open chat" title="Open chat">${icon(MessageCircle, 11)}</button>
      <button type="button" class="compact-composer-btn is-close" aria-label="Close composer" title="Close (Esc)">${icon(X, 10, 3)}</button>
    </div>
  </div>
  <div class="compact-composer-error" role="alert" hidden>
    <span class="chat-error-text"></span>
    <button type="button" class="chat-retry-btn" hidden>Try again</button>
    <button type="button" class="chat-providers-btn" hidden>Providers</button>
  </div>
  <form class="compact-composer-form">
    <textarea dir="auto" class="card-field compact-composer-textarea" rows="1" placeholder="Message your pet…" aria-label="Message your pet"></textarea>
    <button type="submit" class="compact-composer-send-btn" aria-label="Send message" title="Send (Enter)">${icon(SendHorizontal, 13)}</button>
    <button type="button" class="compact-composer-cancel-btn" aria-label="Cancel turn" title="Cancel turn" hidden>${stopIcon(12)}${icon(SendHorizontal, 13)}</button>
  </form>
</div>`;

/**
 * `showTalk` finds the voice parts by their classes and doesn't check that they exist, so a class
 * renamed here alone makes it throw. Several buttons share `chat-providers-btn`, which is why it
 * looks for its own within `.chat-voice-actions`. The transcript has a `tabindex` so that it can
 * be scrolled by keyboard. The suggestions go in unescaped: a `<` in one of them would be read as
 * markup.
 */
export const panelMarkup = `
<div class="carried-card burrowly-chat-panel" role="region" aria-label="Pet Assistant Chat">
  <div class="chat-header">
    <div class="chat-header-left">
      <span class="chat-avatar" aria-hidden="true">✨</span>
      <span class="chat-title"></span>
      <span class="chat-status-pill" role="status">
        <span class="chat-status-dot"></span>
        <span class="chat-status-text"></span>
      </span>
    </div>
    <div class="chat-header-right">
      <button type="button" class="chat-voice-btn" data-voice="start">${icon(Mic, 13)}<span class="chat-voice-label">Talk</span></button>
      <button type="button" class="chat-close-btn" aria-label="Collapse chat" title="Collapse chat (Esc)">${icon(X, 12, 2.8)}</button>
    </div>
  </div>
  <div class="chat-voice-banner" hidden>
    <div class="chat-voice-banner-info">
      <span class="chat-voice-wave" aria-hidden="true">${'<span class="chat-voice-bar"></span>'.repeat(4)}</span>
      <span class="chat-voice-text" role="status"></span>
    </div>
    <div class="chat-voice-actions"><button type="button" class="chat-providers-btn" hidden>Providers</button>${voiceActions.map(([name, label]) => `<button type="button" class="chat-voice-action-btn is-${name}" data-voice="${name}" hidden>${label}</button>`).join('')}</div>
  </div>
  <div class="chat-error-banner" role="alert" hidden>
    <span class="chat-error-text"></span>
    <button type="button" class="chat-providers-btn" hidden>Providers</button>
    <button type="button" class="chat-error-dismiss" aria-label="Dismiss error">${icon(X, 10, 3)}</button>
  </div>
  <div class="chat-transcript" tabindex="0" role="log" aria-live="polite" aria-label="Conversation"></div>
  <div class="chat-suggestions" hidden>${defaultPromptSuggestions.map(text => `<button type="button" class="chat-chip">${text}</button>`).join('')}</div>
  <form class="chat-composer">
    <div class="chat-input-wrapper">
      <textarea dir="auto" class="card-field chat-textarea" rows="1" placeholder="Message your pet…" aria-label="Message your pet"></textarea>
    </div>
    <button type="submit" class="chat-send-btn" aria-label="Send message" title="Send message (Enter)">${icon(SendHorizontal, 15)}</button>
    <button type="button" class="chat-cancel-turn-btn" aria-label="Cancel turn" title="Cancel turn" hidden>${stopIcon(14)}${icon(SendHorizontal, 15)}</button>
  </form>
</div>`;
