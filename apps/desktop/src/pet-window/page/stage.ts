/** The one element of a page that is replaced in place: the pet with its buttons, under its bubbles. */
import { chatIcon } from './icons';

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
}

export function createPetBodyMarkup(stage: PetStage): string {
  const { role, pinned, bubble, sprite, showChatButton } = stage;
  const classes = ['stage', pinned && 'has-pinned', bubble && 'has-bubble'].filter(Boolean).join(' ');
  const buttons = role === 'default' && !bubble && showChatButton ? chatButton : '';
  return `<div class="${classes}" aria-label="${stage.label}" data-pet-role="${role}">${pinned}${bubble}<div class="pet-hitbox" aria-hidden="true">${buttons}<div class="pet-shell">${sprite}</div></div></div>`;
}

const chatButton = `<div class="burrowly-pet-buttons"><button type="button" class="burrowly-companion-launcher" data-burrowly-companion-launcher aria-label="Open companion chat" title="Open companion chat">${chatIcon}</button></div>`;
