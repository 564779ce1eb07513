/** Fern's wardrobe. A frog needs no hat against the rain, but boots are fun. */
import type { Part } from '../figure';
import { bothSides, type Cloth, downwards, onHat, shirt } from '../parts/clothes';
import { feet } from '../parts/limbs';
import { bend, ellipse, line, loop, type Vec } from '../shapes';
import { fern } from '../species/fern';
import type { Outfit } from './shared';

const { ink } = fern.face;
const edge = { colour: ink, width: 2.6 };
const oilskin: Cloth = { fill: '#ffd54a', shade: '#f2b52c', edge: '#a8741a' };

const raincoat = shirt({
  cloth: oilskin,
  hem: -44,
  sleeves: 0.72,
  trim: '#ffe58a',
  details: ({ trunk }, cloth) => [
    {
      path: line([60, 20, -20, -46].map(up => trunk.on([0, up], 1.05))),
      line: { colour: oilskin.edge, width: 1.8 },
      within: cloth,
      flat: true,
    },
    ...[24, 2, -20].map(up => ({
      path: bend(ellipse(5.5, 0, 2.3, 2.3), trunk.patch([0, up], 1.05)),
      fill: '#5b8fd6',
      flat: true,
    })),
  ],
});

const collar: Part = ({ trunk }) => ({
  neck: bothSides(side => ({
    path: bend(
      loop([
        [0, -6],
        [side * 20, -5],
        [side * 15, 6],
        [side * 4, 4],
      ]),
      trunk.patch([0, 42], 1.1),
    ),
    fill: oilskin.fill,
    line: { colour: oilskin.edge, width: 2.2 },
    flat: true,
  })),
});

const boots = feet({
  skin: '#ef6a5b',
  shade: '#ef6a5b',
  belly: '#ef6a5b',
  crease: '#8f2b34',
  foot: '#ef6a5b',
  pad: '#d9503f',
});

const bowTie: Part = ({ trunk }) => {
  const on = trunk.patch([0, 15], 1.1);
  const knot = { colour: '#7c2350', width: 2.2 };
  return {
    neck: [
      ...bothSides(side => ({
        path: bend(
          loop([
            [0, 0],
            [side * 12, -7],
            [side * 14, 0],
            [side * 12, 7],
          ]),
          on,
        ),
        fill: '#ff6f9c',
        line: knot,
        flat: true,
      })),
      { path: bend(ellipse(0, 0, 3.6, 4), on), fill: '#ffd54a', line: knot, flat: true },
    ],
  };
};

const partyHat: Part = ({ head, pose }) => {
  const at = onHat(head);
  const tip: Vec = [at(0.06, 1.76)[0] + pose.sway[0], at(0.06, 1.76)[1] + pose.sway[1]];
  const [left, right] = [at(-0.25, 0.98, 0.2), at(0.27, 0.98, 0.2)];
  const cone = loop([
    left,
    at(0.01, 0.92, 0.3),
    right,
    [(right[0] + tip[0]) / 2, (right[1] + tip[1]) / 2],
    tip,
    [(left[0] + tip[0]) / 2, (left[1] + tip[1]) / 2],
  ]);
  const stripe = (share: number): Vec[] => [
    [left[0] + (tip[0] - left[0]) * share - 3, left[1] + (tip[1] - left[1]) * share],
    [right[0] + (tip[0] - right[0]) * (share + 0.14) + 3, right[1] + (tip[1] - right[1]) * (share + 0.14)],
  ];
  return {
    chin: [
      { path: cone, fill: downwards(tip[1], left[1], '#7fd0ff', '#4c9fe8'), line: edge },
      ...[0.14, 0.44, 0.72].map(share => ({
        path: line(stripe(share)),
        line: { colour: '#fff3b8', width: 4 },
        within: cone,
        flat: true,
      })),
      { path: ellipse(tip[0], tip[1], 5.5, 5.5), fill: '#ff6f9c', line: edge },
    ],
  };
};

export const fernOutfits: Readonly<Record<string, Outfit>> = {
  raincoat: { takesOff: ['feet'], parts: [boots, raincoat, collar] },
  party: { takesOff: ['frond'], parts: [bowTie, partyHat] },
};
