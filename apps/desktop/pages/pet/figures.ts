/**
 * Where the window shows the pet, its page only says what the styles would show, and sleeps: whatever moves in a page has the
 * whole window drawn anew for each frame.
 */
import type { PageHost } from '../../protocol/bridge';
import { frameAt } from '../../protocol/moving-picture';
import { type PetFigure, type PetFigures, petFigures, petStaysInPage } from '../../protocol/pet-page';
import { findShownSprite } from './shown-sprite';

export interface Figures {
  /** After every change of what the page looks like. `startedAt` is when the pet began what it does. */
  tell(startedAt: number): void;
  /** How many cells the pet has walked on from the one that its styles name. */
  cellsWalked(): number;
}

/** The window hears of a change sooner than it gets the page's picture, and would put the light on other words. */
const untilLitMs = 1500;
const wantsRest = matchMedia('(prefers-reduced-motion: reduce)');

export function createFigures(host: PageHost): Figures {
  const root = document.documentElement;
  const standing = new WeakSet<Element>();
  let pet: PetFigure | undefined;
  let told = '';
  let began = 0;
  let dotPlace = '';
  let isDotLit = false;
  let lighting: number | undefined;

  function tell(startedAt: number): void {
    const isPainted = root.dataset.painted === 'true';
    began = startedAt;
    pet = isPainted ? readPet(startedAt) : undefined;
    if (!isPainted) return;
    const busyDot = findBusyDot();
    lightUp(JSON.stringify(busyDot) ?? '');
    const figures: PetFigures = { pet, ...(isDotLit && { busyDot }) };
    const text = JSON.stringify(figures);
    if (text === told) return;
    told = text;
    host.notify(petFigures, figures);
  }

  /** Words that change all the time show by that alone that work goes on. */
  function lightUp(place: string): void {
    if (place === dotPlace) return;
    dotPlace = place;
    isDotLit = false;
    clearTimeout(lighting);
    if (!place) return;
    lighting = setTimeout(() => {
      isDotLit = true;
      tell(began);
    }, untilLitMs);
  }

  function readPet(startedAt: number): PetFigure | undefined {
    const sprite = findShownSprite();
    // A plugin's strip stays in the page.
    if (!sprite?.background || sprite.isStrip) return undefined;
    const { element, rect, frame, background } = sprite;
    const { atlas, columns, rows } = background;
    const style = getComputedStyle(element);
    const own = (name: string) => style.getPropertyValue(`--sprite-${name}`).trim();
    const moves =
      own('animation').startsWith('pet-frames') && root.dataset.paused !== 'true' && !wantsRest.matches;
    const count = moves ? Number(own('frames')) : 1;
    const rounds = Number(own('iterations'));
    return {
      atlas,
      columns,
      rows,
      column: Math.round(-background.x / frame.width),
      row: Math.round(-background.y / frame.height),
      count,
      frameMs: Number.parseFloat(own('duration')) / count,
      ...(moves && Number.isFinite(rounds) && { rounds }),
      startsAt: moves ? startedAt : 0,
      ...placeOf(rect),
      width: rect.width,
      height: rect.height,
      mirrored: root.dataset.flipX === 'true',
      opacity: Number(style.getPropertyValue('--pet-opacity')),
      ...(!wantsRest.matches && { lift: liftOf(element) }),
    };
  }

  /** The dot stays in the page, and still, while its bubble moves or a menu lies over it. */
  function findBusyDot(): PetFigures['busyDot'] {
    if (document.querySelector('.burrowly-context-menu')) return undefined;
    const icon = document.querySelector('.bubble.is-busy:not(.is-leaving) .bubble-status-icon');
    const bubble = icon?.closest('.bubble');
    if (!icon || !bubble || !standing.has(bubble) || wantsRest.matches) return undefined;
    const rect = icon.getBoundingClientRect();
    const { middle, bottom } = placeOf(rect);
    const size = Number.parseFloat(getComputedStyle(icon, '::after').width);
    return rect.height > 0 ? { middle, bottom: bottom + rect.height / 2, size } : undefined;
  }

  // Whoever looks for changes hears of it as well, behind this.
  document.addEventListener('animationend', ({ target, animationName }) => {
    if (animationName === 'bubble-enter') standing.add(target as Element);
  });
  host.on(petStaysInPage, () => {
    root.dataset.painted = 'false';
    pet = undefined;
    told = '';
  });

  return { tell, cellsWalked: () => (pet ? frameAt(pet, Date.now()) : 0) };
}

/** By the window's middle and its bottom edge, so that it holds while the window grows. */
const placeOf = ({ left, right, bottom }: DOMRect) => ({
  middle: (left + right - innerWidth) / 2,
  bottom: innerHeight - bottom,
});

/** By a practice, and by what is pinned under the pet. */
function liftOf(sprite: Element): number {
  const hitbox = sprite.closest('.pet-hitbox');
  if (!hitbox) return 0;
  const { bottom, transform } = getComputedStyle(hitbox);
  return (Number.parseFloat(bottom) || 0) - (transform === 'none' ? 0 : new DOMMatrix(transform).f);
}
