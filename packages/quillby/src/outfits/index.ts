/** What Quillby wears: each outfit adds parts to the same body, and may take the leaf from its quills. */
import type { Part } from '../figure';
import { band, dot, shirt } from '../parts/clothes';
import { bend, ellipse, line, loop, type Vec } from '../shapes';

export type Outfit = { takesOff: readonly string[]; parts: readonly Part[] };

const ink = '#382149';
const edge = { colour: ink, width: 2.6 };

const cap =
  (colour: string, trim: string, ball: string): Part =>
  ({ head, pose }) => {
    const tip = head.place([0.75, -1.25, -0.1]);
    const at: Vec = [tip[0] + pose.sway[0] * 1.5, tip[1] + pose.sway[1] * 1.5];
    const on = ([x, y, z]: [number, number, number]): Vec => head.place([x, y, z]) as unknown as Vec;
    return {
      hat: [
        {
          path: loop([
            on([-0.62, -0.85, 0.4]),
            on([-0.45, -1.3, 0]),
            on([0.05, -1.5, 0]),
            on([0.5, -1.42, 0]),
            at,
            on([0.62, -1.05, 0.2]),
            on([0.62, -0.85, 0.4]),
          ]),
          fill: colour,
          line: edge,
        },
        { path: band(head, 0.86, 0.68, 0.08), fill: trim, line: edge },
        { path: ellipse(at[0], at[1], 8, 8), fill: ball, line: edge },
      ],
    };
  };

export const outfits: Record<string, Outfit> = {
  pajamas: {
    takesOff: ['leaf'],
    parts: [
      shirt({ fill: '#b9b5f2', edge: '#6a5fb0', hem: -34, sleeves: 0.72 }, ({ trunk }) =>
        (
          [
            [-24, 4],
            [24, -4],
            [-44, -20],
            [46, -22],
            [0, 14],
          ] as const
        ).map(spot => dot(trunk.on(spot, 1.05), 2.4, '#fff6c8')),
      ),
      cap('#b9b5f2', '#fff8ee', '#fff6c8'),
    ],
  },
  weekend: {
    takesOff: ['leaf'],
    parts: [
      shirt({ fill: '#5b9be0', edge: '#2f5c9c', hem: -34, sleeves: 0.78 }, ({ trunk }, cloth) => [
        {
          path: bend(ellipse(0, 0, 13, 7), trunk.patch([0, -20], 1.05)),
          fill: '#4a87cc',
          within: cloth,
          flat: true,
        },
      ]),
      ({ head }) => ({
        hat: [
          {
            path: line(
              [-80, -60, -40, -20, 0, 20, 40, 60, 80].map(
                a =>
                  head.place([
                    Math.sin((a * Math.PI) / 180) * 1.06,
                    -Math.cos((a * Math.PI) / 180) * 1.22,
                    0.1,
                  ]) as unknown as Vec,
              ),
            ),
            line: { colour: ink, width: 8 },
          },
          {
            path: line(
              [-80, -60, -40, -20, 0, 20, 40, 60, 80].map(
                a =>
                  head.place([
                    Math.sin((a * Math.PI) / 180) * 1.06,
                    -Math.cos((a * Math.PI) / 180) * 1.22,
                    0.1,
                  ]) as unknown as Vec,
              ),
            ),
            line: { colour: '#f4f7fb', width: 4 },
            flat: true,
          },
          ...([-1, 1] as const).map(side => ({
            path: bend(ellipse(0, 0, 9, 13), head.plate([side * 82, 6], 1.06)),
            fill: '#5b9be0',
            line: edge,
          })),
        ],
      }),
    ],
  },
  halloween: {
    takesOff: ['leaf'],
    parts: [
      shirt({ fill: '#f58a2c', edge: '#a84c12', hem: -46, sleeves: 0.5 }, ({ trunk }) => [
        ...([-1, 1] as const).map(side => ({
          path: bend(
            loop([
              [-4, 3],
              [0, -4],
              [4, 3],
            ]),
            trunk.patch([side * 16, 2], 1.05),
          ),
          fill: '#4a2210',
          flat: true,
        })),
        {
          path: bend(
            loop([
              [-11, -2],
              [-5, 1],
              [0, -1],
              [5, 1],
              [11, -2],
              [6, 5],
              [-6, 5],
            ]),
            trunk.patch([0, -16], 1.05),
          ),
          fill: '#4a2210',
          flat: true,
        },
      ]),
      ({ head, pose }) => {
        const on = (x: number, y: number, z: number): Vec => head.place([x, y, z]) as unknown as Vec;
        const tip = on(0.3, -1.62, -0.1);
        return {
          hat: [
            { path: band(head, 0.84, 0.95, 0.06), fill: '#4b3a63', line: edge },
            {
              path: loop([
                on(-0.5, -0.86, 0.4),
                on(-0.3, -1.2, 0.1),
                [tip[0] + pose.sway[0], tip[1] + pose.sway[1]],
                on(0.36, -1.2, 0.1),
                on(0.5, -0.86, 0.4),
              ]),
              fill: '#4b3a63',
              line: edge,
            },
          ],
        };
      },
    ],
  },
  holidays: {
    takesOff: ['leaf'],
    parts: [
      shirt({ fill: '#d8434e', edge: '#8f2236', hem: -34, sleeves: 0.74 }, ({ trunk }) =>
        [-60, -36, -12, 12, 36, 60].map(right => dot(trunk.on([right, 0], 1.05), 2, '#fff')),
      ),
      cap('#d8434e', '#fff8ee', '#fff8ee'),
    ],
  },
  summer: {
    takesOff: ['leaf'],
    parts: [
      shirt({ fill: '#ffd35c', edge: '#c28a1d', hem: -30, sleeves: 0.42 }, ({ trunk }) =>
        (
          [
            [-26, 6],
            [26, 2],
            [0, -14],
            [-50, -14],
            [52, -16],
          ] as const
        ).map(spot => dot(trunk.on(spot, 1.05), 3, '#ff7d6e')),
      ),
      ({ head }) => ({
        hat: [
          { path: band(head, 0.82, 1.08, 0.06), fill: '#f2d08c', line: edge },
          {
            path: loop(
              (
                [
                  [-0.55, -0.86, 0.4],
                  [-0.48, -1.3, 0],
                  [0, -1.48, 0],
                  [0.48, -1.3, 0],
                  [0.55, -0.86, 0.4],
                ] as const
              ).map(point => head.place(point) as unknown as Vec),
            ),
            fill: '#f7dca2',
            line: edge,
          },
        ],
      }),
    ],
  },
};
