/** One character, posed and dressed, as a drawing in the coordinates of a frame. */
import { assemble, type Part, posture, type Species, stand } from './figure';
import type { Outfit } from './outfits';
import { drawing } from './paint';
import { atRest, type Pose } from './pose';

export type Sitting = {
  pose?: Partial<Pose>;
  outfit?: Outfit | undefined;
  props?: readonly Part[];
  /** Tells apart the drawings of one picture. */
  name?: string;
};

export function portrait(species: Species, { pose, outfit, props = [], name }: Sitting = {}): string {
  const held = { ...atRest, ...pose };
  const own = Object.entries(species.parts).filter(([part]) => !outfit?.takesOff.includes(part));
  const parts = [...own.map(([, part]) => part), ...(outfit?.parts ?? []), ...props];
  const layers = assemble(parts, stand(species, held));
  return drawing(layers, species.contour, posture(species.build, held), name);
}
