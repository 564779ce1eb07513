/** Closed and open outlines made of cubic curves, built from few points and bent by any mapping of the plane. */

export type Vec = readonly [x: number, y: number];

export type Path = { from: Vec; curves: readonly (readonly [Vec, Vec, Vec])[]; closed: boolean };

export type Mapping = (point: Vec) => Vec;

export const mix = (a: number, b: number, t: number): number => a + (b - a) * t;

export const clamp = (value: number, low: number, high: number): number =>
  Math.min(high, Math.max(low, value));

export const between = (a: Vec, b: Vec, t: number): Vec => [mix(a[0], b[0], t), mix(a[1], b[1], t)];

export const radians = (degrees: number): number => (degrees * Math.PI) / 180;

/** Points written as "0 5, 0.5 -6". */
export const points = (text: string): Vec[] =>
  text.split(',').map(pair => {
    const [x, y] = pair.trim().split(' ').map(Number);
    return [x!, y!];
  });

/** An outline written as in SVG, with absolute M, C and Z. */
export function trace(data: string): Path {
  const [from, ...numbers] = [...data.matchAll(/(-?[\d.]+(?:e-?\d+)?) (-?[\d.]+(?:e-?\d+)?)/g)].map(
    ([, x, y]): Vec => [Number(x), Number(y)],
  );
  const curves = Array.from({ length: numbers.length / 3 }, (_, index) => {
    const [a, b, c] = numbers.slice(index * 3, index * 3 + 3);
    return [a!, b!, c!] as const;
  });
  return { from: from!, curves, closed: data.endsWith('Z') };
}

/** Pins a drawing made around (0, 0) to a place, turned clockwise. */
export function pinned([x, y]: Vec, degrees: number): Mapping {
  const [cos, sin] = [Math.cos(radians(degrees)), Math.sin(radians(degrees))];
  return ([u, v]) => [x + u * cos - v * sin, y + u * sin + v * cos];
}

/** Four curves that make a circle. */
const circle = trace(
  'M1 0 C1 0.5522847 0.5522847 1 0 1 C-0.5522847 1 -1 0.5522847 -1 0 C-1 -0.5522847 -0.5522847 -1 0 -1 C0.5522847 -1 1 -0.5522847 1 0 Z',
);

export function ellipse(x: number, y: number, rx: number, ry: number): Path {
  return bend(circle, ([u, v]) => [x + u * rx, y + v * ry]);
}

/** A soft closed outline through the points. */
export function loop(points: readonly Vec[]): Path {
  const at = (index: number): Vec => points[(index + points.length) % points.length] as Vec;
  return { from: at(0), curves: points.map((_, index) => softCurve(at, index)), closed: true };
}

/** A closed outline with straight edges. */
export const polygon = (corners: readonly Vec[]): Path => ({
  from: corners.at(-1)!,
  curves: corners.map(corner => [corner, corner, corner]),
  closed: true,
});

/** A soft open line through the points. */
export function line(points: readonly Vec[]): Path {
  const at = (index: number): Vec => points[clamp(index, 0, points.length - 1)] as Vec;
  return { from: at(0), curves: points.slice(1).map((_, index) => softCurve(at, index)), closed: false };
}

function softCurve(at: (index: number) => Vec, index: number): [Vec, Vec, Vec] {
  const [before, start, end, after] = [at(index - 1), at(index), at(index + 1), at(index + 2)];
  return [
    [start[0] + (end[0] - before[0]) / 6, start[1] + (end[1] - before[1]) / 6],
    [end[0] - (after[0] - start[0]) / 6, end[1] - (after[1] - start[1]) / 6],
    end,
  ];
}

/** A limb: a line of changing width around the curve from `root` over `knee` to `tip`, with round ends. */
export function limb(root: Vec, knee: Vec, tip: Vec, widths: readonly number[]): Path {
  const left: Vec[] = [];
  const right: Vec[] = [];
  const last = widths.length - 1;
  for (const [index, width] of widths.entries()) {
    const t = index / last;
    const [x, y] = onCurve(root, knee, tip, t);
    const [dx, dy] = directionOn(root, knee, tip, t);
    const half = width / 2;
    if (index === 0) right.push([x - dx * half * 0.6, y - dy * half * 0.6]);
    left.push([x - dy * half, y + dx * half]);
    right.push([x + dy * half, y - dx * half]);
    if (index === last) left.push([x + dx * half * 0.8, y + dy * half * 0.8]);
  }
  return loop([...left, ...right.reverse()]);
}

/** A leaf-shaped blade along the curve, widest near its root; `point` is the radius of its soft tip. */
export function blade(root: Vec, knee: Vec, tip: Vec, width: number, point: number): Path {
  const [start, belly, neck, stub] = [0.35, 0.61, 0.39, 0.15].map(share => width * share) as [
    number,
    number,
    number,
    number,
  ];
  const [shoulder, crown] = [point * 0.55, point * 0.3];
  const straight = trace(
    `M0 ${start} C0.2 ${belly} 0.64 ${neck} 0.93 ${point} C0.98 ${shoulder} 1 ${crown} 1 0 ` +
      `C1 ${-crown} 0.98 ${-shoulder} 0.93 ${-point} C0.64 ${-neck} 0.2 ${-belly} 0 ${-start} ` +
      `C-0.12 ${-stub} -0.12 ${stub} 0 ${start} Z`,
  );
  return bend(straight, ([along, across]) => {
    const [x, y] = onCurve(root, knee, tip, along);
    const [dx, dy] = directionOn(root, knee, tip, clamp(along, 0, 1));
    return [x - dy * across, y + dx * across];
  });
}

export function onCurve(root: Vec, knee: Vec, tip: Vec, t: number): Vec {
  return between(between(root, knee, t), between(knee, tip, t), t);
}

export function directionOn(root: Vec, knee: Vec, tip: Vec, t: number): Vec {
  const a = between(root, knee, t);
  const b = between(knee, tip, t);
  const length = Math.hypot(b[0] - a[0], b[1] - a[1]) || 1;
  return [(b[0] - a[0]) / length, (b[1] - a[1]) / length];
}

export function bend(path: Path, map: Mapping): Path {
  return {
    from: map(path.from),
    curves: path.curves.map(([a, b, c]) => [map(a), map(b), map(c)] as const),
    closed: path.closed,
  };
}

export function pathData(path: Path): string {
  const curves = path.curves.map(([a, b, c]) => `C${number(a)} ${number(b)} ${number(c)}`).join('');
  return `M${number(path.from)}${curves}${path.closed ? 'Z' : ''}`;
}

const number = ([x, y]: Vec): string => `${+x.toFixed(2)} ${+y.toFixed(2)}`;
