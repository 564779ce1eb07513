/** Which terminal holds which pet. A pet without one, or whose terminal can't be seen, roams the desktop. */
import { areaOf, around, overlap } from '../../motion';
import type { Displays, Rect } from '../../platform';
import { leastSeenShare } from './terminal-window';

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

export function createConfinement(displays: Pick<Displays, 'all'>): Confinement {
  const states = new Map<string, ConfinementState>();
  let isEnabled = true;

  /** It may reach over several displays. */
  function onScreen(frame: Rect): Rect | undefined {
    const parts = displays
      .all()
      .map(({ workArea }) => overlap(frame, workArea))
      .filter(part => areaOf(part) > 0);
    const seen = parts.reduce((sum, part) => sum + areaOf(part), 0);
    return seen > areaOf(frame) * leastSeenShare ? around(parts) : undefined;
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
