/** The one element of a page that is replaced in place: the pet with its buttons, under its bubbles. */
import { chatIcon, microphoneIcon } from './icons';

export type PetRole = 'default' | 'agent';

export interface PetStage {
  /** Escaped, like every text here. */
  label: string;
  role: PetRole;
  /** Each the empty text when there is none. */
  pinned: string;
  bubble: string;
  sprite: string;
  showChatButton: boolean;
  showTalkButton: boolean;
  /** The voice speaks for the pet, so the Talk button shows that it is busy. */
  isVoiceActive: boolean;
}

export function createPetBodyMarkup(stage: PetStage): string {
  const { role, pinned, bubble, sprite } = stage;
  const classes = ['stage', pinned && 'has-pinned', bubble && 'has-bubble'].filter(Boolean).join(' ');
  const buttons = role === 'default' && !bubble ? createButtonsMarkup(stage) : '';
  return `<div class="${classes}" aria-label="${stage.label}" data-pet-role="${role}">${pinned}${bubble}<div class="pet-hitbox" aria-hidden="true">${buttons}<div class="pet-shell">${sprite}</div></div></div>`;
}

function createButtonsMarkup({ showChatButton, showTalkButton, isVoiceActive }: PetStage): string {
  const buttons = [
    showChatButton &&
      createButton(
        'burrowly-companion-launcher',
        'Open companion chat',
        'data-burrowly-companion-launcher',
        chatIcon,
      ),
    isVoiceActive
      ? createButton(
          'burrowly-companion-launcher burrowly-talk-button is-processing',
          'Processing...',
          'data-burrowly-talk-button disabled aria-disabled="true"',
          microphoneIcon,
        )
      : showTalkButton &&
        createButton(
          'burrowly-companion-launcher burrowly-talk-button',
          'Talk to companion',
          'data-burrowly-talk-button',
          microphoneIcon,
        ),
  ].filter(Boolean);
  return buttons.length > 0 ? `<div class="burrowly-pet-buttons">${buttons.join('')}</div>` : '';
}

const createButton = (classes: string, label: string, attributes: string, icon: string) =>
  `<button type="button" class="${classes}" ${attributes} aria-label="${label}" title="${label}">${icon}</button>`;
