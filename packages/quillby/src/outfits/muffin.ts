/** Muffin's wardrobe: what it would wear all day. */
import { nightcap, pajamas } from './pajamas';
import type { Outfit } from './shared';

export const muffinOutfits: Readonly<Record<string, Outfit>> = {
  pajamas: { takesOff: ['tufts'], parts: [pajamas, nightcap] },
};
