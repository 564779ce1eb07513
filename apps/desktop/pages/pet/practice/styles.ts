/** How practices look. It comes into the page with the first one. */
import breathing from './breathing.css' with { type: 'text' };
import card from './card.css' with { type: 'text' };
import grounding from './grounding.css' with { type: 'text' };
import players from './players.css' with { type: 'text' };
import relaxation from './relaxation.css' with { type: 'text' };

export function addStyles(): void {
  if (document.querySelector('#practice-look')) return;
  const sheet = document.createElement('style');
  sheet.id = 'practice-look';
  sheet.textContent = [card, breathing, relaxation, grounding, players].join('\n');
  document.head.append(sheet);
}
