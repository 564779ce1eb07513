/** The robin that brings letters. It flies to the right with its load behind it, and glides while it waits. */
import { drawing, fade, type Layer, shaded } from './paint';
import { type Box, image, rasterize } from './render';
import { blade, ellipse, loop, type Path, points, radians, trace, type Vec } from './shapes';

/** People see it half as large. */
const frame: Box = { left: -4, top: -8, width: 208, height: 176 };

const ink = '#382149';
const contour = { colour: ink, width: 5.2, rim: '#fff7ee', rimWidth: 3.6, rimOpacity: 0.6 };
const edge = { colour: ink, width: 4 };
const feathers = { light: '#9a74c8', dark: '#5f4192' };
/**
 * The far wing starts with the dark tone of the near one and gets darker still, which sets the two
 * apart.
 */
const shadow = { light: feathers.dark, dark: '#4a3177' };

/** How high the wings stand, in degrees, and how far that lifts the body. The last one is the glide. */
const beats = [
  [40, 1],
  [54, 4],
  [34, 3],
  [-6, -1],
  [-56, -5],
  [-68, -5],
  [-36, -2],
  [12, 0],
] as const;

const spot = (x: number, y: number, rx: number, ry: number, fill: string): Layer => ({
  path: ellipse(x, y, rx, ry),
  fill,
  flat: true,
});
/**
 * Leaves the key out altogether when there is no fill, instead of setting it to undefined.
 */
const patch = (path: Path, fill: Layer['fill']): Layer => ({ path, ...(fill && { fill }), flat: true });

/** Three feathers, which spread the more the further the wing is from the body. */
function wing(root: Vec, degrees: number, length: number, { light, dark }: typeof feathers): Layer[] {
  // The shortest feather comes first and the full length last, so the longest one lies on top.
  return [0.26, 0.13, 0].map(behind => {
    // At 0 degrees all three point the same way, at 162. At 40 degrees they point to about 146,
    // 134 and 122, so the fan opens by 24 degrees. A negative value turns the wing below the body.
    const angle = radians(162 - degrees * (1 - behind * 2.3));
    const reach = length * (1 - behind);
    // The sine is subtracted because y grows downwards. With a length of 84 the feathers reach
    // about 62, 73 and 84 from the root.
    const tip: Vec = [root[0] + Math.cos(angle) * reach, root[1] - Math.sin(angle) * reach];
    // Halfway to the tip, then 12 to the right and 6 up, so that the feather is bent instead of
    // straight.
    const knee: Vec = [(root[0] + tip[0]) / 2 + 12, (root[1] + tip[1]) / 2 - 6];
    return {
      path: blade(root, knee, tip, 34 + behind * 30, 7),
      fill: fade(root, tip, [0, light], [1, dark]),
      line: edge,
    };
  });
}

const body = loop(points('52 104, 74 78, 108 66, 130 34, 164 36, 186 62, 184 92, 160 122, 118 142, 78 134'));
const breast = loop(points('158 62, 186 74, 184 94, 160 122, 118 141, 88 134, 96 116, 128 104, 144 84'));
const belly = loop(points('92 124, 128 118, 152 122, 118 141, 84 136'));
const cap = loop(points('124 44, 128 22, 150 12, 172 24, 178 42, 152 36'));

/**
 * The layers go from back to front: the far wing, tail and beak come before the body, which covers
 * where they begin, and the near wing comes last. The far wing is raised 6 degrees more, is 10
 * shorter and starts further to the right, so it shows beside the near one.
 */
function robin(degrees: number, lift: number): string {
  const layers: Layer[] = [
    ...wing([108, 88], degrees + 6, 74, shadow),
    { path: blade([62, 104], [34, 104], [8, 92], 30, 7), fill: feathers.dark, line: edge },
    { path: blade([62, 110], [36, 114], [14, 110], 26, 7), fill: feathers.light, line: edge },
    { path: trace('M184 74 C192 76 197 80 199 84 C194 88 188 90 180 89 Z'), fill: '#ffb84d', line: edge },
    { path: body, fill: shaded(40, 140, feathers.light, feathers.dark) },
    patch(breast, shaded(60, 140, '#ff9a62', '#f2684f')),
    patch(belly, '#fff1dc'),
    spot(160, 66, 9.5, 11.5, '#24102f'),
    spot(163.5, 61, 3.6, 4.2, '#ffffff'),
    spot(157, 72, 2.4, 2.4, '#b79be0'),
    spot(148, 84, 7, 4.6, '#ffb3a0'),
    { path: cap, fill: shaded(14, 42, '#5f8df0', '#3a62cf'), line: edge },
    { path: trace('M150 40 C164 36 180 38 194 46 C184 50 166 50 152 48 Z'), fill: '#2d4da8', line: edge },
    spot(158, 27, 4.4, 4.4, '#ffd166'),
    ...wing([92, 92], degrees, 84, feathers),
  ];
  const drawn = drawing(layers, contour, point => point, `beat${lift}-`);
  // Moves the whole bird against the direction of y: a lift of 4 raises it by 4, and -5 lets it
  // drop by 5.
  return `<g transform="translate(0 ${-lift})">${drawn}</g>`;
}

/** Its pictures, side by side. */
export async function renderCourier(): Promise<Buffer> {
  // Each beat is drawn into the same box of 208 by 176, so eight of them make a strip of 1664 by
  // 176. Their order is kept, and the glide begins at x = 1456.
  const { width, height } = frame;
  const pictures = await Promise.all(
    beats.map(([degrees, lift]) => rasterize(robin(degrees, lift), frame, width, height)),
  );
  const row = width * 4;
  const pixels = Buffer.alloc(row * height * pictures.length);
  for (const [index, picture] of pictures.entries())
    for (let y = 0; y < height; y++)
      picture.copy(pixels, (y * pictures.length + index) * row, y * row, (y + 1) * row);
  // `exact` also keeps the colour values of fully transparent pixels, which the encoder may
  // otherwise change even without a loss.
  return image(pixels, width * pictures.length, height)
    .webp({ lossless: true, exact: true, effort: 6 })
    .toBuffer();
}
