/** Quillby in all its clothes, for the news of the release that brought the wardrobe. */
import { outfits } from './outfits';
import { portrait, type Sitting } from './portrait';
import { image, rasterize } from './render';
import { quillby } from './species/quillby';

/**
 * Ends at 28 + 272 = 300, the lower edge of the backdrop that the markup draws. Change one and the
 * other has to follow.
 */
const view = { left: 0, top: 28, width: 620, height: 272 };

/**
 * `wears` is a key of `outfits`. Without it the guest is drawn with no outfit, as the last one in
 * front is.
 */
type Guest = { x: number; y: number; size: number; halo: string } & Pick<Sitting, 'pose'> & {
    wears?: string;
  };

/** From the back row to the front; `y` is where the feet stand. */
const guests: readonly Guest[] = [
  {
    wears: 'weekend',
    x: 354,
    y: 204,
    size: 0.88,
    halo: '#bcdcff',
    pose: { lids: [0, 0], smile: 0.9, headRoll: -7, leftPaw: [-36, -4], rightPaw: [30, -8], lean: -3 },
  },
  {
    wears: 'holidays',
    x: 176,
    y: 208,
    size: 0.88,
    halo: '#ffc9c6',
    pose: {
      squint: 1,
      mouth: 0.8,
      smile: 1,
      rightPaw: [68, -62],
      palms: [0, 1],
      headRoll: 5,
      leftPaw: [-19, 3],
    },
  },
  {
    wears: 'halloween',
    x: 532,
    y: 208,
    size: 0.88,
    halo: '#ffd9a3',
    pose: {
      mouth: 0.9,
      smile: 1,
      worry: -0.5,
      leftPaw: [-64, -46],
      rightPaw: [64, -46],
      palms: [1, 1],
      headRoll: -4,
    },
  },
  {
    wears: 'pajamas',
    x: 80,
    y: 282,
    size: 1.0,
    halo: '#d9d3ff',
    pose: {
      lids: [0.6, 0.6],
      worry: 0.8,
      mouth: 0.45,
      smile: 0.3,
      headRoll: 8,
      leftPaw: [-20, 2],
      rightPaw: [16, 8],
      lean: 3,
    },
  },
  {
    wears: 'summer',
    x: 446,
    y: 286,
    size: 1.02,
    halo: '#fff0a8',
    pose: {
      soles: 1,
      sink: 9,
      leftFoot: [-32, 0, -14],
      rightFoot: [32, 0, 14],
      headRoll: 6,
      smile: 0.9,
      mouth: 0.4,
    },
  },
  {
    x: 264,
    y: 288,
    size: 1.1,
    halo: '#d3f0b4',
    pose: {
      leftPaw: [-72, -62],
      palms: [1, 0],
      headRoll: 5,
      smile: 1,
      mouth: 0.75,
      browLift: 2.5,
      rightPaw: [19, 4],
      lean: 2,
    },
  },
];

/**
 * Draws Quillby once for each guest and layers everything into one SVG, which is then rasterized
 * and encoded as WebP.
 */
export async function wardrobePicture(): Promise<Buffer> {
  // The circle hangs on the feet and grows with the figure: at y 288 and size 1.1 its centre is at
  // 202.2 and its radius 94.6, so it ends at 296.8, a little below the feet.
  const halos = guests.map(
    ({ x, y, size, halo }) => `<circle cx="${x}" cy="${y - 78 * size}" r="${86 * size}" fill="${halo}"/>`,
  );
  const figures = guests.map(({ wears, x, y, size, pose }, index) => {
    // The index gives each portrait a name of its own, `guest0-` and so on, as they all end up in
    // the same markup.
    const drawn = portrait(quillby, {
      pose,
      outfit: wears ? outfits[wears] : undefined,
      name: `guest${index}-`,
    });
    const shadow = `<ellipse cx="96" cy="200" rx="54" ry="8" fill="#6b4a7d" opacity=".25"/>`;
    // Moves the scaled foot point (96, 199) onto `x`, `y`, so a new `size` leaves the guest
    // standing where it was.
    return `<g transform="translate(${x - 96 * size} ${y - 199 * size}) scale(${size})">${shadow}${drawn}</g>`;
  });
  // Later markup covers earlier: wall, halos, floor, figures. The floor therefore hides the lower
  // part of the halos, and they seem to glow on the wall behind the guests.
  const markup = `<defs><linearGradient id="room" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#fff4e6"/><stop offset="1" stop-color="#ffe2d6"/></linearGradient></defs>
    <rect width="620" height="300" fill="url(#room)"/>${halos.join('')}
    <path d="M0 196Q310 172 620 196V300H0Z" fill="#f3c9c0"/>${figures.join('')}`;
  // Twice the view in each direction, 1240 by 544 pixels, for both the drawing and the image made
  // of it.
  const [width, height] = [view.width * 2, view.height * 2];
  return image(await rasterize(markup, view, width, height), width, height)
    .webp({ quality: 90, effort: 6, smartSubsample: true })
    .toBuffer();
}
