/**
 * What of a pet window takes the pointer on Linux: what its page says can be seen. Clicks beside that belong to what lies
 * below. Painting is never limited.
 */
import { type PetSeen, petSeen } from '../../protocol/pet-page';
import type { Preferences } from '../../protocol/state';
import type { Log } from '../log';
import { around, defaultPetWindowSize, petBody, restingOffset } from '../motion';
import type { DesktopWindow, Page, Platform, Rect } from '../platform';
import { calculatePetInteractiveShape, type PetInteractiveShapeOptions } from './page';

/** What the page shows. */
type Content = Pick<PetInteractiveShapeOptions, 'scale' | 'hasBubble' | 'hasTallBubble' | 'hasPinned'>;
/** What the default pet's window carries besides. */
export type PetCarrierSurface = Pick<
  PetInteractiveShapeOptions,
  'isExpanded' | 'isCompactOpen' | 'isSessionOpen'
>;

export interface PetInputShape {
  trackPetInputShape(window: DesktopWindow): void;
  /** What isn't named stays, so that a bubble takes clicks again once a panel before it has closed. */
  updatePetInputShape(window: DesktopWindow, change: Partial<Content> & PetCarrierSurface): void;
  /** Of the screen: room for each pet, all that it shows, and a few words that it may say next. */
  whatPetsNeed(): Rect[];
  /** What the page has told last. */
  whatIsSeen(window: DesktopWindow): PetSeen | undefined;
  /** Somebody may be reaching for a button there. */
  isPointerOnWords(window: DesktopWindow): boolean;
  carriesPanel(window: DesktopWindow): boolean;
  carriesPractice(window: DesktopWindow): boolean;
  carriesComposer(window: DesktopWindow): boolean;
  /** What is drawn of the pet, from the corner of its window at rest. None while its page can't tell. */
  outlineOf(window: DesktopWindow): Rect | undefined;
}

interface Known {
  window: DesktopWindow;
  content?: Content & PetCarrierSurface;
  /** None until the page has reported. */
  seen?: PetSeen | undefined;
}

export function createPetInputShape(
  { os, bridge, displays }: Pick<Platform, 'os' | 'bridge' | 'displays'>,
  log: Log,
  preferences: () => Pick<Preferences, 'petScale' | 'hudScale'>,
  seenAnew: (window: DesktopWindow) => void,
): PetInputShape {
  const pets = new Map<Page, Known>();

  bridge.on(petSeen, (sender, seen) => {
    const pet = pets.get(sender);
    if (!pet) return;
    pet.seen = seen;
    apply(pet);
    seenAnew(pet.window);
  });

  function apply({ window, content, seen }: Known): Rect[] {
    if (os !== 'linux' || !content) return [];
    const { width, height } = window.getBounds();
    const { hudScale } = preferences();
    const options = { ...content, windowWidth: width, windowHeight: height, hudScale };
    const shape = calculatePetInteractiveShape(options);
    const { x, y } = restingOffset({ width, height });
    const inWindow = (box: Rect) => ({ ...box, x: box.x + x, y: box.y + y });
    const [place] = shape as [Rect, ...Rect[]];
    // The pet keeps its whole place while its page can't tell its outline.
    window.setInputShape(
      seen ? [...(seen.pet?.map(inWindow) ?? [place]), ...seen.others.map(inWindow)] : shape,
    );
    return shape;
  }

  return {
    trackPetInputShape(window) {
      const pet: Known = { window };
      pets.set(window.page, pet);
      window.page.on('load-started', () => {
        pet.seen = undefined;
      });
      window.on('closed', () => pets.delete(window.page));
    },
    updatePetInputShape(window, change) {
      const pet = pets.get(window.page);
      if (!pet) return;
      const { petScale, hudScale } = preferences();
      pet.content = { scale: petScale, hasBubble: false, ...pet.content, ...change };
      const shape = apply(pet);
      log.debug('pet.window', 'linux window shape applied', {
        windowId: window.id,
        ...pet.content,
        hudScale,
        shape,
      });
    },
    whatIsSeen: ({ page }) => pets.get(page)?.seen,
    isPointerOnWords(window) {
      const bounds = window.getBounds();
      const corner = restingOffset(bounds);
      const pointer = displays.pointer();
      const x = pointer.x - bounds.x - corner.x;
      const y = pointer.y - bounds.y - corner.y;
      const boxes = pets.get(window.page)?.seen?.others ?? [];
      return boxes.some(box => x >= box.x && x < box.x + box.width && y >= box.y && y < box.y + box.height);
    },
    carriesPanel: ({ page }) => pets.get(page)?.content?.isExpanded ?? false,
    carriesPractice: ({ page }) => pets.get(page)?.content?.isSessionOpen ?? false,
    carriesComposer: ({ page }) => pets.get(page)?.content?.isCompactOpen ?? false,
    outlineOf({ page }) {
      const outline = pets.get(page)?.seen?.pet;
      return outline?.length ? around(outline) : undefined;
    },
    whatPetsNeed: () =>
      [...pets.values()].flatMap(
        ({ window, seen = { pet: [petBody(preferences().petScale)], others: [] } }) => {
          if (!window.isVisible()) return [];
          const bounds = window.getBounds();
          const corner = restingOffset(bounds);
          const shown = [...(seen.pet ?? []), ...seen.others];
          if (shown.length === 0) return [];
          const box = around(seen.pet?.length ? [...shown, wordsAbove(around(seen.pet))] : shown);
          return [{ ...box, x: bounds.x + corner.x + box.x, y: bounds.y + corner.y + box.y }];
        },
      ),
  };
}

const fewWords = { width: 240, height: 90 };
const wordsAbove = ({ y }: Rect): Rect => ({
  ...fewWords,
  x: (defaultPetWindowSize.width - fewWords.width) / 2,
  y: y - fewWords.height,
});
