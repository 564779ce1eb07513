/**
 * Where orb and pet stand below the card, and how high the window has to be for all three. Everything is measured from the
 * window's bottom edge: its page may be higher than what is seen of it.
 */
import type { PageHost } from '../../../protocol/bridge';
import { type SessionOrbLook, sessionOverlayContentHeight } from '../../../protocol/practice';
import { setRootProperty } from '../root-properties';

export const orbGlowReach = 40;
const cardTopInset = 14;
const orbCardGap = 10;
/** The line on which everything of a pet's window is stacked. */
const petBottom = 22;
const windowWidth = 460;
const smallestOrbRadius = 96;
const largestOrbRadius = windowWidth / 2 - orbGlowReach;
/** Of the window's height; less is not worth a change. */
const leastChange = 2;

export type OrbPlace = Pick<SessionOrbLook, 'radius' | 'bottom'>;

/** Answers what measures and sets everything anew; `tells` the host even what it has heard. Without a pet nothing happens. */
export function createPlacing(
  host: PageHost,
  { element: card, body }: { element: HTMLElement; body: HTMLElement },
  placed: (orb: OrbPlace) => void,
): (tells?: boolean) => void {
  const root = document.documentElement;
  let toldHeight = 0;

  return (tells = false) => {
    const pet = document.querySelector<HTMLElement>('.pet-shell');
    const hitbox = document.querySelector<HTMLElement>('.pet-hitbox');
    const above = Number.parseFloat(root.style.getPropertyValue('--screen-above'));
    if (!pet || !hitbox || !(above > 0)) return;
    // The window has just grown, and its page will in a moment. Until then texts have too little room.
    if (innerWidth < windowWidth) return;

    const spriteHeight = pet.offsetHeight;
    const cardHeight = Math.max(card.offsetHeight, 110);
    const wanted = Math.max(smallestOrbRadius, Math.min(largestOrbRadius, spriteHeight));
    const room = above - cardTopInset - cardHeight - orbCardGap;
    const radius = Math.max(smallestOrbRadius, Math.min(wanted, Math.floor((room - orbGlowReach) / 2)));
    // As the pet stands without a practice: layout knows nothing of transforms.
    const ground =
      (hitbox.offsetParent?.clientHeight ?? 0) - hitbox.offsetTop - hitbox.offsetHeight + petBottom;
    const rest = ground + spriteHeight / 2;
    const lowest = orbGlowReach + radius;
    const bottom = Math.round(Math.min(room - radius, Math.max(lowest, rest)));
    const petLift = Math.max(0, Math.round(bottom - rest));

    const hidden = body.scrollHeight - body.clientHeight;
    const height = Math.round(cardTopInset + cardHeight + hidden + orbCardGap + 2 * wanted + orbGlowReach);
    if (tells || Math.abs(height - toldHeight) >= leastChange) {
      toldHeight = height;
      host.notify(sessionOverlayContentHeight, {
        height,
        cardHeight,
        spriteHeight,
        viewportWidth: innerWidth,
        viewportHeight: above,
        devicePixelRatio,
        orbRadius: radius,
        petLift,
      });
    }
    setRootProperty('--session-orb-radius', String(radius));
    setRootProperty('--session-orb-center-bottom', String(bottom));
    setRootProperty('--session-pet-lift', `${petLift}px`);
    placed({ radius, bottom });
  };
}
