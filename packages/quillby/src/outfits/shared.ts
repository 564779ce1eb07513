import type { Part } from '../figure';
import { quills } from '../parts/quills';
import { coat, ears } from '../species/quillby';

/** An outfit adds parts to the body and may take others off. */
export type Outfit = { takesOff: readonly string[]; parts: readonly Part[] };

export const ink = '#382149';
export const edge = { colour: ink, width: 2.6 };

/** A hat leaves no room for the leaf, flattens the quills and pushes the ears down. */
export const underHat: Outfit = {
  takesOff: ['leaf', 'quills', 'ears'],
  parts: [quills({ ...coat, pressed: 0.45 }), ears([75, 24])],
};
