/** The small round buttons beside the default pet's head, where people want them. */
import type { Preferences } from '../../../protocol/state';
import type { TalkOperation, TalkSnapshot } from '../../../protocol/talk';
import { chatIcon, checkInIcon, microphoneIcon } from './icons';

interface TalkButtonPresentation {
  className: '' | 'is-active' | 'is-processing';
  label: string;
  asks?: TalkOperation;
}

/** The empty text when there are none. Whoever talks by keyboard alone sees how far it is. */
export function createButtonsMarkup(
  { showChatButton, showTalkButton }: Pick<Preferences, 'showChatButton' | 'showTalkButton'>,
  {
    talk,
    dueCheckIns = 0,
    hasKeyboardAndRoom = true,
  }: {
    talk?: TalkSnapshot | undefined;
    dueCheckIns?: number | undefined;
    hasKeyboardAndRoom?: boolean | undefined;
  },
): string {
  const buttons = [
    hasKeyboardAndRoom && showChatButton && chatButton,
    (showTalkButton || talk) && createTalkButton(deriveTalkButtonPresentation(talk), talk !== undefined),
    hasKeyboardAndRoom && dueCheckIns > 0 && createCheckInButton(dueCheckIns),
  ].filter(Boolean);
  return buttons.length > 0 ? `<div class="burrowly-pet-buttons">${buttons.join('')}</div>` : '';
}

const chatButton = `<button type="button" class="burrowly-companion-launcher" data-burrowly-companion-launcher aria-label="Open companion chat" title="Open companion chat">${chatIcon}</button>`;

function deriveTalkButtonPresentation(talk: TalkSnapshot | undefined): TalkButtonPresentation {
  if (!talk || ['idle', 'ended'].includes(talk.status)) return { className: '', label: 'Talk to companion' };
  // It begins anew.
  if (talk.status === 'paused') return { className: '', label: 'Try again' };
  if (talk.canSubmitRecording) return { className: 'is-active', label: 'Stop recording and send' };
  // Where the panel is closed, nothing else on the pet shows it.
  if (talk.muted && talk.canSubmitRecording !== undefined && talk.status !== 'ending')
    return { className: '', label: 'Unmute', asks: 'unmute' };
  // Whoever talks freely has nothing to send, and is heard until the end.
  if (talk.canSubmitRecording === undefined && talk.status !== 'ending')
    return { className: 'is-active', label: 'End talk', asks: 'end' };
  const labels = { speaking: 'Speaking...', thinking: 'Thinking...', acting: 'Acting...' } as const;
  const label = talk.activity && talk.activity !== 'listening' ? labels[talk.activity] : 'Processing...';
  return { className: 'is-processing', label };
}

/** Words and panels hide the others, but not the one that somebody needs now. Once there is nothing to press, no tip covers the answer. */
const createTalkButton = ({ className, label, asks = 'toggle' }: TalkButtonPresentation, isInUse: boolean) =>
  `<button type="button" class="burrowly-companion-launcher burrowly-talk-button ${isInUse ? 'is-in-use ' : ''}${className}" data-burrowly-talk-button data-voice="${asks}" aria-label="${label}"${className === 'is-processing' ? ' disabled' : ` title="${label}"`}>${microphoneIcon}</button>`;

/** A single one needs no number. */
function createCheckInButton(due: number): string {
  const label = due > 1 ? `Check-in, ${due} due` : 'Check-in';
  const badge = due > 1 ? `<span class="burrowly-check-in-badge">${due}</span>` : '';
  return `<button type="button" class="burrowly-companion-launcher burrowly-check-in-button" data-burrowly-check-in-button aria-label="${label}" title="${label}">${checkInIcon}${badge}</button>`;
}
