/** How people can be, as pet and Control Center show it. */
import type { ManagerCheckInFeelingCode } from './check-ins';
import type { Strokes } from './stroke-icon';

const head = ['circle', { cx: 12, cy: 12, r: 10 }] as const;
/**
 * Faces differ only in the mouth. The eyes are strokes 0.01 long, which show as dots where line
 * caps are round.
 */
const face = (mouth: string): Strokes => [
  head,
  ['path', { d: 'M9 9.5v.01M15 9.5v.01' }],
  ['path', { d: mouth }],
];

/**
 * The type demands a drawing for each code. `need_support` has a question mark in the circle
 * instead of a face.
 */
export const feelingDrawings: Record<ManagerCheckInFeelingCode, Strokes> = {
  good: face('M7.8 14c1 1.7 2.5 2.6 4.2 2.6s3.2-.9 4.2-2.6'),
  steady: face('M8.5 15h7'),
  stretched: face('M8.3 15.9c1.2-1 4.6-1.5 7.4-.9'),
  struggling: face('M8 16.6c1-1.5 2.4-2.2 4-2.2s3 .7 4 2.2'),
  need_support: [
    head,
    ['path', { d: 'M9.2 9.2a2.9 2.9 0 0 1 5.6.9c0 1.9-2.8 2.5-2.8 3.9' }],
    ['path', { d: 'M12 17.2v.01' }],
  ],
};
