/**
 * The light around a pet while its user breathes: a small night sky in a glass ball. Each column shows its wisps a little further
 * on their way round; the last leads to the first. The upper row has its own colours, and the lower one the light that takes the
 * colour of the breath. Behind them stands the ring that runs out from it.
 */
import { image } from './render';

export const orb = { side: 400, moments: 8 };
/** How far the picture reaches, in radii of the ball. */
const reach = 1.22;
/** Of the halo, beyond the ball. */
const haloDepth = 0.21;

type Colour = readonly [number, number, number];
const deep: Colour = [0.1, 0.16, 0.46];
const violet: Colour = [0.54, 0.32, 0.95];
const space: Colour = [0.014, 0.028, 0.082];
const glint: Colour = [0.8, 0.88, 1];
const ice: Colour = [0.85, 0.93, 1];
const sun = [-0.42, -0.58, 0.72].map((part, _, all) => part / Math.hypot(...all)) as [number, number, number];

const clamp = (value: number, least = 0, most = 1) => Math.min(Math.max(value, least), most);
const mix = (a: number, b: number, share: number) => a + (b - a) * share;
function smoothstep(from: number, to: number, value: number): number {
  const t = clamp((value - from) / (to - from));
  return t * t * (3 - 2 * t);
}

function hash(x: number, y: number): number {
  const value = Math.sin(x * 127.1 + y * 311.7) * 43_758.5453123;
  return value - Math.floor(value);
}

function noise(x: number, y: number): number {
  const [column, row] = [Math.floor(x), Math.floor(y)];
  const soft = (t: number) => t * t * (3 - 2 * t);
  const [u, v] = [soft(x - column), soft(y - row)];
  const above = mix(hash(column, row), hash(column + 1, row), u);
  return mix(above, mix(hash(column, row + 1), hash(column + 1, row + 1), u), v);
}

/** Wisps, fine ones within coarse ones. */
function clouds(x: number, y: number): number {
  let sum = 0;
  for (let octave = 0, strength = 0.55; octave < 4; octave++, strength /= 2) {
    sum += strength * noise(x, y);
    [x, y] = [x * 2.03 + 17.7, y * 2.03 + 9.2];
  }
  return sum;
}

/** Of a point in radii from the middle: own colour, own opacity, and how much light of the breath's colour it has. */
function shade(x: number, y: number, round: number): { colour: Colour; opacity: number; light: number } {
  const d = Math.hypot(x, y);
  let colour: Colour = [0, 0, 0];
  let opacity = 0;
  let light = 0;
  if (d < 1) {
    const z = Math.sqrt(1 - d * d);
    const disc = 1 - smoothstep(0.975, 1, d);
    const [cos, sin] = [Math.cos(round), Math.sin(round)];
    const coarse = clouds(x * 1.9 + 0.23 * cos, y * 1.9 + 0.23 * sin);
    const fine = clouds(x * 3.1 + 0.13 * sin, y * 3.1 + 0.13 * cos);
    const wisps = (0.72 * coarse + 0.45 * fine) * (0.35 + 0.65 * z);
    const strands = Math.max(0, wisps - 0.42) * 1.9;
    const core = Math.exp(-4.5 * d * d) * 0.47;
    const edge = (1 - z) ** 2.4;
    const shine = Math.max(x * sun[0] + y * sun[1] + z * sun[2], 0) ** 34 * 0.7;
    const stars = starAt(x, y, round) * z;
    const body = (0.3 + 0.38 * wisps) * z;
    const glow = 1.5 * core + 1.1 * strands + body;
    const [tinted, violetness] = [clamp(0.28 + 0.55 * wisps), clamp(0.65 * fine, 0, 0.65)];
    colour = deep.map(
      (part, at) =>
        space[at]! * disc +
        mix(part * (1 - tinted), violet[at]!, violetness) * glow +
        glint[at]! * shine * 0.5 +
        ice[at]! * stars * 0.55,
    ) as unknown as Colour;
    light = tinted * (1 - violetness) * glow + 0.95 * edge;
    const seen = 1.2 * core + 0.6 * strands + 0.85 * body + 0.9 * edge + 0.5 * shine + 0.55 * stars;
    opacity = Math.max(clamp(seen), 0.96 * disc);
  }
  const rim = Math.exp(-26 * Math.abs(d - 1));
  const fade = 1 - smoothstep(1 + 0.05 * haloDepth, 1 + haloDepth, d);
  const halo = d < 1 ? 0 : Math.exp((-(d - 1) / haloDepth) * 1.76) * 0.28 * fade;
  return {
    colour,
    opacity: clamp(opacity + 0.75 * rim * fade + halo),
    light: clamp(light + 0.85 * rim * fade + halo),
  };
}

/** Few, and each twinkles in its own time. */
function starAt(x: number, y: number, round: number): number {
  const [column, row] = [Math.floor(x * 7), Math.floor(y * 7)];
  if (hash(column + 7.3, row + 7.3) < 0.78) return 0;
  const off = (at: number) => (hash(column + at, row + at) - 0.5) * 0.6;
  const distance = Math.hypot(x * 7 - column - 0.5 - off(0), y * 7 - row - 0.5 - off(19.7));
  const twinkle = 0.5 + 0.5 * Math.sin(3 * round + hash(row, column) * 2 * Math.PI);
  return (1 - smoothstep(0.02, 0.11, distance)) * (0.3 + 0.7 * twinkle);
}

const ringAt = (x: number, y: number) => Math.exp(-34 * Math.abs(Math.hypot(x, y) - 1));

export async function orbPicture(): Promise<Buffer> {
  const { side, moments } = orb;
  const width = side * (moments + 1);
  const pixels = Buffer.alloc(width * side * 2 * 4);
  const put = (column: number, row: number, x: number, y: number, colour: Colour, opacity: number) => {
    const at = ((row * side + y) * width + column * side + x) * 4;
    const own = colour.map(part => Math.round(255 * clamp(opacity > 0 ? part / opacity : 0)));
    pixels.set([...own, Math.round(255 * opacity)], at);
  };
  for (let y = 0; y < side; y++)
    for (let x = 0; x < side; x++) {
      const [across, down] = [x, y].map(at => ((at + 0.5) / side - 0.5) * 2 * reach) as [number, number];
      for (let moment = 0; moment < moments; moment++) {
        const { colour, opacity, light } = shade(across, down, (moment / moments) * 2 * Math.PI);
        // The light brings its own opacity along.
        put(moment, 0, x, y, colour, clamp(Math.max(opacity - light, ...colour)));
        put(moment, 1, x, y, [light, light, light], light);
      }
      const ring = ringAt(across, down);
      put(moments, 1, x, y, [ring, ring, ring], ring);
    }
  return image(pixels, width, side * 2)
    .webp({ quality: 82, alphaQuality: 90 })
    .toBuffer();
}
