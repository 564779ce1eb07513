/** Which terminal holds which pet. A pet without one, or whose terminal can't be seen, roams the desktop. */
import type { Rect } from '../../platform';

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
  /** The frame that holds the pet now. */
  getEffectiveConfinementBounds(petId: string): Rect | undefined;
}

export function createConfinement(): Confinement {
  const states = new Map<string, ConfinementState>();
  let isEnabled = true;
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
      return isFree ? undefined : state.terminalBounds;
    },
  };
}
