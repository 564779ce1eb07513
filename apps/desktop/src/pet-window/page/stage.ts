/** The one element of a page that is replaced in place: the pet with its buttons, under its bubbles. */
export type PetRole = 'default' | 'agent';

export interface PetStage {
  /** Escaped, like every text here. */
  label: string;
  role: PetRole;
  /** Each the empty text when there is none. */
  pinned: string;
  bubble: string;
  sprite: string;
  buttons: string;
}

export function createPetBodyMarkup(stage: PetStage): string {
  const { role, pinned, bubble, sprite, buttons } = stage;
  const classes = ['stage', pinned && 'has-pinned', bubble && 'has-bubble'].filter(Boolean).join(' ');
  return `<div class="${classes}" aria-label="${stage.label}" data-pet-role="${role}">${pinned}${bubble}<div class="pet-hitbox" aria-hidden="true">${buttons}<div class="pet-shell">${sprite}</div></div></div>`;
}
