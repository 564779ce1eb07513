/** The colours that every character has, whatever else its parts bring along. */
export type FaceColours = {
  skin: string;
  shade: string;
  ink: string;
  iris: string;
  pupil: string;
  /** Of eyes whose `pupil` is bright. */
  slit?: string;
  /** Of closed eyes, on faces as dark as ink. */
  lashes?: string;
  blush: string;
  brow: string;
  nose: string;
  tongue: string;
};

/** Mixes two colours written as #rrggbb. */
export function mixColours(a: string, b: string, t: number): string {
  const part = (colour: string, index: number): number =>
    Number.parseInt(colour.slice(1 + index * 2, 3 + index * 2), 16);
  const mixed = [0, 1, 2].map(index => Math.round(part(a, index) * (1 - t) + part(b, index) * t));
  return `#${mixed.map(value => Math.min(255, Math.max(0, value)).toString(16).padStart(2, '0')).join('')}`;
}
