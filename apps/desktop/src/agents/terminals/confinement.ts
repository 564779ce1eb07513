/** Which terminal holds which pet. A pet without one, or whose terminal can't be seen, roams the desktop. */
import type { Screens } from '../../motion';
import type { Rect } from '../../platform';
import { area, leastSeenShare, overlap } from './terminal-window';

export interface ConfinementState {
  terminalBounds: Rect | undefined;
  terminalMinimized: boolean;
  terminalOccluded: boolean;
  terminalOwnerPid: number;
  appName: string;
}

export interface Confinement {
  /** Mirrors the preference. Off, every pet is free at once. */
  setConfinementEnabled(enabled: boolean): void;
  setConfinementState(petId: string, state: ConfinementState): void;
  clearConfinementState(petId: string): void;
  getConfinementState(petId: string): ConfinementState | undefined;
  /** The frame that holds the pet now, as far as it is on the screen. */
  getEffectiveConfinementBounds(petId: string): Rect | undefined;
}

export function createConfinement({ displayAt }: Pick<Screens, 'displayAt'>): Confinement {
  const states = new Map<string, ConfinementState>();
  let isEnabled = true;

  function onScreen(frame: Rect): Rect | undefined {
    const seen = overlap(frame, displayAt(frame, frame).workArea);
    return area(seen) > area(frame) * leastSeenShare ? seen : undefined;
  }

  return {
    setConfinementEnabled(enabled) {
      isEnabled = enabled;
    },
    setConfinementState: (petId, state) => void states.set(petId, state),
    clearConfinementState: petId => void states.delete(petId),
    getConfinementState: petId => states.get(petId),
    getEffectiveConfinementBounds(petId) {
      const state = states.get(petId);
      const isFree = !isEnabled || !state || state.terminalMinimized || state.terminalOccluded;
      return isFree || !state.terminalBounds ? undefined : onScreen(state.terminalBounds);
    },
  };
}
