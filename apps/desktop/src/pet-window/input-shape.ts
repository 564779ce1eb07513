/**
 * The parts of a pet window that take the pointer on Linux; clicks beside them belong to what lies below. Painting is
 * never limited.
 */
import type { Preferences } from '../../protocol/state';
import type { Log } from '../log';
import type { DesktopWindow, Platform } from '../platform';
import { calculatePetInteractiveShape, type PetInteractiveShapeOptions } from './page';

/** What the page shows. */
type Content = Pick<PetInteractiveShapeOptions, 'scale' | 'hasBubble' | 'hasMedia' | 'hasPinned'>;
/** What the default pet's window carries besides. */
export type PetCarrierSurface = Pick<
  PetInteractiveShapeOptions,
  'isExpanded' | 'isCompactOpen' | 'isSessionOpen' | 'panelHeight'
>;

export interface PetInputShape {
  /** What isn't named stays, so that a bubble takes clicks again once a panel before it has closed. */
  updatePetInputShape(window: DesktopWindow, change: Partial<Content> & PetCarrierSurface): void;
}

export function createPetInputShape(
  { os }: Pick<Platform, 'os'>,
  log: Log,
  preferences: () => Pick<Preferences, 'petScale' | 'hudScale'>,
): PetInputShape {
  const known = new WeakMap<DesktopWindow, Content & PetCarrierSurface>();
  return {
    updatePetInputShape(window, change) {
      if (os !== 'linux' || window.isDestroyed()) return;
      const { petScale, hudScale } = preferences();
      const content = { scale: petScale, hasBubble: false, ...known.get(window), ...change };
      known.set(window, content);
      const { width, height } = window.getBounds();
      const options = { ...content, windowWidth: width, windowHeight: height, hudScale };
      const { shape } = calculatePetInteractiveShape(options);
      window.setInputShape(shape);
      log.debug('pet.window', 'linux window shape applied', {
        windowId: window.id,
        ...content,
        hudScale,
        shape,
      });
    },
  };
}
