/** What can be shown around the pet, by the kind of its session. */
import type { PracticeSession } from '../../../protocol/practice';
import { createBreathingPractice } from './breathing';
import { createGroundingPractice } from './grounding';
import { createPlayerPractice } from './player';
import { createRelaxationPractice } from './relaxation';
import { createSoundscapePractice } from './soundscape';
import type { CreatePractice } from './view';

/**
 * Gives each kind of session the function that builds its view. The mapped type asks for an entry
 * for every kind and pairs it with that kind's own session, so a new kind doesn't compile until it
 * is added here.
 */
export const practices: {
  [Kind in PracticeSession['kind']]: CreatePractice<Extract<PracticeSession, { kind: Kind }>>;
} = {
  breathing: createBreathingPractice,
  pmr: createRelaxationPractice,
  grounding: createGroundingPractice,
  player: createPlayerPractice,
  soundscape: createSoundscapePractice,
};
