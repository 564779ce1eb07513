/** Turns a character's layers into one SVG drawing, with one outline and one pale rim around everything solid. */
import { bend, type Mapping, type Path, pathData, type Vec } from './shapes';

export type Fade = { from: Vec; to: Vec; stops: readonly (readonly [offset: number, colour: string])[] };

export type Paint = string | Fade;

/** Colours that run into each other from one place to another; each with the share of the way at which it is pure. */
export const fade = (from: Vec, to: Vec, ...stops: Fade['stops']): Fade => ({ from, to, stops });

/** A colour that darkens from one height to another. */
export const shaded = (top: number, bottom: number, light: string, dark: string): Fade =>
  fade([0, top], [0, bottom], [0, light], [1, dark]);

export type Layer = {
  /** Several paths melt into one shape. */
  path: Path | readonly Path[];
  fill?: Paint;
  /** Drawn around the shape, half of it hidden below the fill. */
  line?: { colour: string; width: number };
  /** Only what lies inside one of these shows. */
  within?: Path | readonly Path[];
  opacity?: number;
  /** Drawn on something else: takes no part in the silhouette. */
  flat?: boolean;
};

export type Contour = { colour: string; width: number; rim: string; rimWidth: number; rimOpacity: number };

/** `name` keeps the fills of several drawings in one picture apart. */
export function drawing(layers: readonly Layer[], contour: Contour, warp: Mapping, name = 'fill'): string {
  const definitions: string[] = [];
  const define = (markup: (id: string) => string): string => {
    const id = `${name}${definitions.length}`;
    definitions.push(markup(id));
    return `url(#${id})`;
  };
  const outlines = (path: Path | readonly Path[]): string[] =>
    ('from' in path ? [path] : path).map(one => `d="${pathData(bend(one, warp))}"`);
  const shape = ({ path, fill, line, within, opacity }: Layer): string => {
    const paint = !fill ? 'none' : typeof fill === 'string' ? fill : define(id => fadeMarkup(id, fill, warp));
    const stroke = line ? ` stroke="${line.colour}" stroke-width="${line.width}"` : '';
    const parts = outlines(path);
    const drawn = [
      ...(line && fill ? parts.map(d => `<path ${d} fill="${line.colour}"${stroke}/>`) : []),
      ...parts.map(d => `<path ${d} fill="${paint}"${fill ? '' : stroke}/>`),
    ].join('');
    const clip =
      within &&
      define(
        id =>
          `<clipPath id="${id}">${outlines(within)
            .map(d => `<path ${d}/>`)
            .join('')}</clipPath>`,
      );
    const limits = [clip && `clip-path="${clip}"`, opacity !== undefined && `opacity="${opacity}"`].filter(
      Boolean,
    );
    return limits.length ? `<g ${limits.join(' ')}>${drawn}</g>` : drawn;
  };
  const silhouette = layers
    .filter(layer => !layer.flat)
    .flatMap(layer => outlines(layer.path))
    .map(d => `<path ${d}/>`);
  const hull = (paint: string, reach: number, opacity: number): string =>
    `<g fill="${paint}" stroke="${paint}" stroke-width="${reach * 2}" opacity="${opacity}">${silhouette.join('')}</g>`;
  const shapes = layers.map(shape);
  return (
    `<defs>${definitions.join('')}</defs><g stroke-linejoin="round" stroke-linecap="round">` +
    hull(contour.rim, contour.width + contour.rimWidth, contour.rimOpacity) +
    hull(contour.colour, contour.width, 1) +
    `${shapes.join('')}</g>`
  );
}

function fadeMarkup(id: string, { from, to, stops }: Fade, warp: Mapping): string {
  const [x1, y1] = warp(from);
  const [x2, y2] = warp(to);
  const marks = stops.map(([offset, colour]) => `<stop offset="${offset}" stop-color="${colour}"/>`).join('');
  const line = { x1, y1, x2, y2 };
  const ends = Object.entries(line).map(([name, value]) => `${name}="${value.toFixed(2)}"`);
  return `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" ${ends.join(' ')}>${marks}</linearGradient>`;
}
