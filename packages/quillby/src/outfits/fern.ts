/** Fern's wardrobe. A frog needs no hat against the rain, but boots are fun. */
import type { Part } from '../figure';
import { shaded } from '../paint';
import {
  bothSides,
  bowTie,
  type Cloth,
  onHat,
  print,
  shirt,
  sided,
  swinging,
  thickness,
} from '../parts/clothes';
import { feet } from '../parts/limbs';
import { between, ellipse, line, loop, points, type Vec } from '../shapes';
import { fern } from '../species/fern';
import type { Outfit } from './shared';

const edge = { colour: fern.face.ink, width: 2.6 };
const oilskin: Cloth = { fill: '#ffd54a', shade: '#f2b52c', edge: '#a8741a' };
const rubber = '#ef6a5b';

const raincoat = shirt({
  cloth: oilskin,
  hem: -44,
  sleeves: 0.72,
  trim: '#ffe58a',
  // `cloth` is the shape that `shirt` hands over for `within`, not the colours in `oilskin`. The
  // buttons' centres are shifted by 5.5, so they sit beside the closing line instead of on it.
  details: (figure, cloth) => [
    {
      path: line([60, 20, -20, -46].map(up => figure.trunk.on([0, up], thickness))),
      line: { colour: oilskin.edge, width: 1.8 },
      within: cloth,
      flat: true,
    },
    ...[24, 2, -20].map(up => print(figure, ellipse(5.5, 0, 2.3, 2.3), [0, up], '#5b8fd6')),
  ],
});

const lapel = loop(points('0 -6, 20 -5, 15 6, 4 4'));

const collar: Part = figure => ({
  neck: bothSides(side =>
    print(figure, sided(side, lapel), [0, 42], oilskin.fill, { colour: oilskin.edge, width: 2.2 }),
  ),
});

/**
 * Skin, shade, belly and foot share one colour so that the boot looks like a single piece of
 * rubber; just the crease and the pad stand out.
 */
const boots = feet({
  skin: rubber,
  shade: rubber,
  belly: rubber,
  crease: '#8f2b34',
  foot: rubber,
  pad: '#d9503f',
});

const tie = bowTie({ fill: '#ff6f9c', shade: '#ffd54a', edge: '#7c2350' });

const partyHat: Part = figure => {
  const on = onHat(figure.head);
  // The one point that swings. The sides, the stripes and the ball are worked out from it, so the
  // whole hat leans along while its foot stays on the head.
  const tip = swinging(figure)(on(0.06, 1.76), 1);
  const [left, right] = [on(-0.25, 0.98, 0.2), on(0.27, 0.98, 0.2)];
  const cone = loop([
    left,
    on(0.01, 0.92, 0.3),
    right,
    between(right, tip, 0.5),
    tip,
    between(left, tip, 0.5),
  ]);
  // The right end lies 0.14 further towards the tip, which makes the stripes slant. The highest
  // runs from 0.72 to 0.86; a share above 0.86 would carry the right end past the tip.
  const stripe = (share: number): Vec[] => [between(left, tip, share), between(right, tip, share + 0.14)];
  return {
    chin: [
      { path: cone, fill: shaded(tip[1], left[1], '#7fd0ff', '#4c9fe8'), line: edge },
      ...[0.14, 0.44, 0.72].map(share => ({
        path: line(stripe(share)),
        line: { colour: '#fff3b8', width: 4 },
        within: cone,
        flat: true,
      })),
      { path: ellipse(...tip, 5.5, 5.5), fill: '#ff6f9c', line: edge },
    ],
  };
};

/**
 * The boots are feet drawn anew, so the frog's own have to go first. The party hat likewise takes
 * the place of the frond.
 */
export const fernOutfits: Readonly<Record<string, Outfit>> = {
  raincoat: { takesOff: ['feet'], parts: [boots, raincoat, collar] },
  party: { takesOff: ['frond'], parts: [tie, partyHat] },
};
