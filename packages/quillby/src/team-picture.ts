/** Three colleagues, for those who have no team yet. */
import type { Species } from './figure';
import { scarf } from './outfits/scarf';
import { portrait, type Sitting } from './portrait';
import { image, rasterize } from './render';
import { coral } from './species/coral';
import { marlow } from './species/marlow';
import { quillby } from './species/quillby';

/**
 * Reaches from y 40 to 212, so the feet at 196 to 205 stay just inside the lower edge.
 */
const view = { left: 0, top: 40, width: 360, height: 172 };

/** From the back to the front; `y` is where the feet stand. */
const colleagues: readonly ({ species: Species; x: number; y: number; size: number } & Sitting)[] = [
  {
    species: quillby,
    x: 78,
    y: 196,
    size: 0.98,
    pose: { leftPaw: [-66, -60], palms: [1, 0], rightPaw: [19, 4], mouth: 0.75, smile: 1, headRoll: 5 },
  },
  {
    species: coral,
    x: 284,
    y: 198,
    size: 0.98,
    pose: { lids: [0, 0], mouth: 0.6, smile: 1, headRoll: -6, leftPaw: [-19, 3], rightPaw: [19, 3] },
  },
  {
    species: marlow,
    x: 182,
    y: 205,
    size: 1.06,
    pose: { mouth: 0.4, smile: 1, headRoll: 3, browLift: 2 },
  },
];

/**
 * Paints the colleagues in array order into one SVG string, so a later one covers an earlier one
 * where they overlap, then encodes the pixels as WebP.
 */
export async function teamPicture(): Promise<Buffer> {
  const figures = colleagues.map(({ species, x, y, size, pose }, index) => {
    const outfit = species === marlow ? undefined : { takesOff: [], parts: [scarf] };
    const drawn = portrait(species, { pose, outfit, name: `colleague${index}-` });
    const shadow = '<ellipse cx="96" cy="199" rx="50" ry="6" fill="#24324f" opacity=".16"/>';
    // Takes the scaled foot point (96, 199) off the target, so the feet land on `x`, `y` at any
    // size. For size 1.06 at x 182 the shift is 80.24, and 96 × 1.06 brings it back to 182.
    return `<g transform="translate(${x - 96 * size} ${y - 199 * size}) scale(${size})">${shadow}${drawn}</g>`;
  });
  // Two pixels for each unit of the view: 720 by 344.
  const [width, height] = [view.width * 2, view.height * 2];
  return image(await rasterize(figures.join(''), view, width, height), width, height)
    .webp({ quality: 90, effort: 6, smartSubsample: true })
    .toBuffer();
}
