/**
 * Brings the page to a new stage without starting it anew: a pet that goes on doing the same isn't disturbed, a bubble
 * that changes its words doesn't blink, and a field keeps what is being typed.
 */
import type {
  DefaultPetPanelState,
  DefaultPetScreen,
  GivenWay,
  PetContent,
  PetLook,
} from '../../protocol/pet-page';
import type { PetMotionState, PetSpriteState } from '../../protocol/reactions';
import { fitBubble, loadBubbleFont } from './fit-bubble';
import { setOwnProperty, setRootProperty } from './root-properties';
import { passingBubble, petButtons, pinnedBubble } from './seen';
import { updateElement } from './update-element';

export interface Stage {
  /** Takes the page as it was loaded. */
  settle(): void;
  /** Settles when the look can be put on. The next stage wears it. False: its picture can't be shown. */
  prepare(look: PetLook): Promise<boolean>;
  replace(content: PetContent): void;
  /** Leaves nothing of the pet, for another one. */
  clear(): void;
  animate(name: 'reactionState', state: PetSpriteState): void;
  animate(name: 'motionState', state: PetMotionState): void;
  /** None for the pet's own animation. */
  look(direction: number | null): void;
  /** Clears the place for what the window carries. */
  carry(surface: DefaultPetPanelState): void;
  /** Tells the styles what of the window is on the screen. */
  keepInside(screen: DefaultPetScreen): void;
  /** Its bubble makes room for others. So will the next one, until it hears otherwise. */
  giveWay(way: GivenWay): void;
  /** Shows the pet in another size, on the same feet. None for its own. */
  setScale(scale: number | null): void;
  /** When the pet began the first round of what it does, in milliseconds since 1970. */
  startedAt(): number;
}

const frame = { width: 192, height: 208 };
const noWay: GivenWay = { bubble: { aside: 0, up: 0 }, buttons: { aside: 0, up: 0 } };

/** Of a pet with nothing under it, above the stage's bottom edge. */
const feet = 28;
const belowPinned = 6;
const belowFeet = 4;

/** `changed` hears of everything that makes the page look different, as soon as its styles say so. */
export function createStage(changed: () => void): Stage {
  const root = document.documentElement;
  /** As the host sent it, without what the page itself has added since. */
  let received: Element | undefined;
  let nextLook: PetLook | undefined;
  let startedAt = 0;
  let way = noWay;

  function settle(): void {
    received = document.querySelector('.stage')?.cloneNode(true) as Element | undefined;
    loadBubbleFont();
    fitBubble(changed);
    startOver();
    changed();
  }

  function giveWay(): void {
    for (const [selector, place] of [
      [passingBubble, way.bubble],
      [petButtons, way.buttons],
    ] as const) {
      const element = document.querySelector<HTMLElement>(selector);
      if (!element) continue;
      for (const [name, length] of Object.entries(place))
        setOwnProperty(element, `--${name}`, length ? `${length}px` : null);
      const stays = 'side' in place && element.classList.contains(`is-${place.side}`);
      element.classList.toggle('is-steady', stays);
      for (const side of ['left', 'right'])
        element.classList.toggle(`is-${side}`, 'side' in place && place.side === side);
    }
  }

  /** Its feet stand on what is pinned under it, however large that is. */
  function standOnPinned(): void {
    const pinned = document.querySelector<HTMLElement>(pinnedBubble);
    const pet = document.querySelector<HTMLElement>('.pet-shell');
    const stage = document.querySelector<HTMLElement>('.stage');
    if (!pinned || !pet || !stage) return;
    const height = pinned.offsetHeight * Number(getComputedStyle(root).getPropertyValue('--hud-scale'));
    const most = stage.offsetHeight - feet - pet.offsetHeight;
    const lift = Math.round(Math.min(belowPinned + height + belowFeet - feet, most));
    setRootProperty('--needed-lift', `${lift}px`);
  }

  const sprite = () => document.querySelector<HTMLElement>('.sprite, .installed-sprite');

  /** An animation that only changes its row would go on from where the old one was, often past its end. */
  function startOver(): void {
    const pet = sprite();
    if (!pet) return;
    const isPainted = root.dataset.painted === 'true';
    if (!isPainted) pet.style.animation = 'none';
    const { paused, reactionState, motionState } = root.dataset;
    const rests = reactionState === 'idle' && motionState === 'idle';
    const phase = findPhase(getComputedStyle(pet), rests);
    startedAt = Date.now() - (phase ?? 0);
    if (isPainted) return;
    pet.style.animation = '';
    // Here, not as a custom property of the root: the engine never forgets the styles that each of its values brings.
    if (phase !== undefined && paused !== 'true') pet.style.animationDelay = `${-phase}ms`;
  }

  function animate(name: 'reactionState' | 'motionState', state: string): void {
    if (root.dataset[name] === state) return;
    root.dataset[name] = state;
    startOver();
    changed();
  }

  /** A pet that jumps for joy again jumps again. */
  function playsOnce(): boolean {
    const pet = sprite();
    return pet !== null && getComputedStyle(pet).getPropertyValue('--sprite-iterations') !== 'infinite';
  }

  /** Whether it is another one. */
  function putOn({ styles, attributes }: PetLook): boolean {
    for (const [name, value] of Object.entries(attributes)) root.setAttribute(name, value);
    const sheet = document.querySelector('#look') as HTMLStyleElement;
    if (sheet.textContent === styles) return false;
    sheet.textContent = styles;
    return true;
  }

  return {
    settle,
    animate,
    look(direction) {
      root.dataset.codexGazeIndex = direction === null ? 'neutral' : String(direction);
      if (direction === null) startOver();
      changed();
    },
    async prepare(look) {
      nextLook = look;
      if (look.attributes['data-painted'] === 'true') return true;
      const atlas = new Image();
      atlas.src = look.atlasUrl;
      return atlas.decode().then(
        () => true,
        () => false,
      );
    },
    replace({ bodyHtml, displayName, assetName, reactionState }) {
      Object.assign(root.dataset, { petDisplayName: displayName, petAssetName: assetName });
      const isNewLook = nextLook !== undefined && putOn(nextLook);
      nextLook = undefined;
      const next = parseStage(bodyHtml);
      const live = document.querySelector('.stage');
      if (live) muteCounting(live, next);
      if (live && received) updateElement(live, received, next, takeAway);
      else if (live) live.replaceWith(next.cloneNode(true));
      else document.body.prepend(next.cloneNode(true));
      received = next;
      giveWay();
      fitBubble(changed);
      standOnPinned();
      const isNewReaction = root.dataset.reactionState !== reactionState;
      root.dataset.reactionState = reactionState;
      if (!live || isNewLook || isNewReaction || playsOnce()) startOver();
      changed();
    },
    clear() {
      document.querySelector('.stage')?.remove();
      received = undefined;
      way = noWay;
      Object.assign(root.dataset, { reactionState: 'idle', motionState: 'idle', codexGazeIndex: 'neutral' });
      changed();
    },
    startedAt: () => startedAt,
    carry(surface) {
      root.dataset.compactComposerOpen = String(surface === 'compact-chat');
      root.dataset.chatExpanded = String(surface === 'expanded-chat');
      root.dataset.checkInExpanded = String(surface === 'expanded-check-in');
      root.dataset.sessionOpen = String(surface === 'expanded-session');
      // One that was hidden had no size yet.
      fitBubble(changed);
      changed();
    },
    keepInside(screen) {
      for (const [side, length] of Object.entries(screen)) setRootProperty(`--screen-${side}`, `${length}px`);
      changed();
    },
    giveWay(next) {
      way = next;
      giveWay();
      changed();
    },
    setScale(scale) {
      const sizeOf = (side: number) => (scale === null ? null : `${Math.ceil(side * scale)}px`);
      setRootProperty('--pet-scale', scale === null ? null : String(scale));
      setRootProperty('--pet-width', sizeOf(frame.width));
      setRootProperty('--pet-height', sizeOf(frame.height));
      changed();
    },
  };
}

/**
 * Where in its round an endless animation begins. Pets that do the same change their frames at the same moments, so that
 * the desktop draws them all at once. But those that rest are each somewhere else in the round, or they would blink as
 * one. In its middle the eyes are shut: none begins there.
 */
function findPhase(sprite: CSSStyleDeclaration, rests: boolean): number | undefined {
  if (sprite.getPropertyValue('--sprite-iterations') !== 'infinite') return undefined;
  const frames = Number(sprite.getPropertyValue('--sprite-frames'));
  const frameMs = Number.parseFloat(sprite.getPropertyValue('--sprite-duration')) / frames;
  const other = Math.floor(Math.random() * (frames - 1));
  const ownFrame = other < Math.floor(frames / 2) ? other : other + 1;
  return Math.round((rests ? ownFrame : 0) * frameMs + (Date.now() % frameMs));
}

/** A bubble that has been read fades out where it stands. */
function takeAway(node: ChildNode): void {
  if (!(node instanceof HTMLElement) || !node.matches('.bubble') || wantsRest.matches) {
    node.remove();
    return;
  }
  const { offsetLeft, offsetTop, offsetWidth } = node;
  Object.assign(node.style, { left: `${offsetLeft}px`, top: `${offsetTop}px`, width: `${offsetWidth}px` });
  // By the stylesheet: the engine never forgets an animation that a script has made.
  node.classList.add('is-leaving');
  node.addEventListener('animationend', () => node.remove());
}

const wantsRest = matchMedia('(prefers-reduced-motion: reduce)');

function parseStage(markup: string): Element {
  const template = document.createElement('template');
  template.innerHTML = markup.trim();
  const [first] = template.content.children;
  if (first?.classList.contains('stage')) return first;
  const stage = document.createElement('div');
  stage.className = 'stage';
  stage.append(template.content);
  return stage;
}

/** Screen readers would read out what is pinned under the pet each time that a minute has passed there. */
function muteCounting(live: Element, next: Element): void {
  const [shown, coming] = [live, next].map(stage => stage.querySelector(pinnedBubble));
  if (shown && coming) shown.ariaLive = wordsOf(shown) === wordsOf(coming) ? 'off' : 'polite';
}
const wordsOf = ({ textContent }: Element) => textContent.replace(/\d+/g, '');
