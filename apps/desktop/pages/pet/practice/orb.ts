/** The light around the pet. The window paints it beside the page, which only tells how it looks a few times a second. */
import type { PageHost } from '../../../protocol/bridge';
import { type SessionOrbLook, sessionOrb } from '../../../protocol/practice';

export interface Orb {
  show(look: SessionOrbLook): void;
  close(): void;
}

export function createOrb(host: PageHost): Orb {
  let told = '';
  return {
    show(look) {
      const { breath, tint, still, rippledAt } = look;
      const rounded = {
        ...look,
        breath: fine(breath),
        tint: tint.map(fine),
        rippledAt: still ? 0 : rippledAt,
      };
      if (JSON.stringify(rounded) === told) return;
      told = JSON.stringify(rounded);
      host.notify(sessionOrb, rounded);
    },
    close: () => host.notify(sessionOrb, null),
  };
}

const fine = (value: number): number => Math.round(value * 1000) / 1000;
