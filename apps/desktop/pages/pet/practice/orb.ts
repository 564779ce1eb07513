/** The light around the pet. The window paints it beside the page, which only tells how it looks a few times a second. */
import type { PageHost } from '../../../protocol/bridge';
import { type SessionOrbLook, sessionOrb } from '../../../protocol/practice';

export interface Orb {
  show(look: Omit<SessionOrbLook, 'still'>): void;
  close(): void;
}

export function createOrb(host: PageHost): Orb {
  let told = '';
  return {
    show({ breath, energy, tint, rippledAt, ...place }) {
      const still = wantsRest.matches;
      const rounded = {
        ...place,
        breath: fine(breath),
        energy,
        tint: tint.map(fine),
        still,
        rippledAt: still ? 0 : rippledAt,
      };
      if (JSON.stringify(rounded) === told) return;
      told = JSON.stringify(rounded);
      host.notify(sessionOrb, rounded);
    },
    close: () => host.notify(sessionOrb, null),
  };
}

const wantsRest = matchMedia('(prefers-reduced-motion: reduce)');
const fine = (value: number): number => Math.round(value * 1000) / 1000;
