/**
 * Round bodies in space: a character's head and trunk are ellipsoids that turn, and whatever is drawn on them (a face,
 * a belly, a pocket) follows the surface. Space is seen from the front: x to the right, y down, z towards the viewer.
 */
import { bend, ellipse, type Mapping, type Path, radians, type Vec } from './shapes';

export type Space = readonly [x: number, y: number, z: number];

/** Leaves the depth away. */
export const flat = ([x, y]: Space): Vec => [x, y];

/** In degrees. Yaw turns the front to the viewer's right, pitch lifts it, roll tilts it clockwise. */
export type Turn = { yaw: number; pitch: number; roll: number };

/** A place on a solid, in degrees from the middle of its front: to the viewer's right, and up. */
export type Spot = readonly [right: number, up: number];

/** The same place as a way from the middle of the front: clockwise from straight up, and how far. */
export const towards = (clockwise: number, away: number): Spot => {
  const [cos, sin] = circle(clockwise);
  const [near, far] = circle(away);
  const [x, y, z] = [far * sin, far * cos, near];
  return [(Math.atan2(x, z) * 180) / Math.PI, (Math.asin(y) * 180) / Math.PI];
};

export type Solid = {
  centre: Vec;
  turn: Turn;
  outline: Path;
  /** Where a point given in radii lands on the picture, with its depth. */
  place(point: Space): Space;
  /** A point above the surface (lift 1 lies on it), with its depth. */
  at(spot: Spot, lift?: number): Space;
  /** The same on the picture; what lies behind ends at the rim. */
  on(spot: Spot, lift?: number): Vec;
  /** Lays a flat drawing, in pixels around (0, 0), on the surface at the spot. */
  patch(spot: Spot, lift?: number): Mapping;
  /** A flat plate that stands on the surface and faces halfway between outwards and the front. */
  plate(spot: Spot, lift?: number): Mapping;
  /** Turns a direction of the body into one of the picture. */
  aim(way: Space): Space;
};

export function solid(centre: Vec, radii: Space, turn: Turn): Solid {
  const rotate = rotation(turn);
  const axes = [rotate([radii[0], 0, 0]), rotate([0, radii[1], 0]), rotate([0, 0, radii[2]])] as const;
  // The picture of an ellipsoid is the ellipse whose square this matrix is; its root turns the unit circle into it.
  const xx = axes.reduce((sum, a) => sum + a[0] * a[0], 0);
  const xy = axes.reduce((sum, a) => sum + a[0] * a[1], 0);
  const yy = axes.reduce((sum, a) => sum + a[1] * a[1], 0);
  const root = [Math.sqrt(xx), xy / Math.sqrt(xx), Math.sqrt(yy - (xy * xy) / xx)] as const;
  const fromCircle = ([u, v]: Vec): Vec => [centre[0] + u * root[0], centre[1] + u * root[1] + v * root[2]];
  const place = ([x, y, z]: Space): Space => {
    const moved = rotate([x * radii[0], y * radii[1], z * radii[2]]);
    return [centre[0] + moved[0], centre[1] + moved[1], moved[2]];
  };
  const visible = (point: Space, lift: number): Vec => {
    if (point[2] >= 0) return flat(point);
    const u = (point[0] - centre[0]) / root[0];
    const v = (point[1] - centre[1] - u * root[1]) / root[2];
    const length = Math.hypot(u, v) || 1;
    return fromCircle([(u / length) * lift, (v / length) * lift]);
  };
  return {
    centre,
    turn,
    outline: bend(ellipse(0, 0, 1, 1), fromCircle),
    place,
    at: (spot, lift = 1) => place(scale(direction(spot), lift)),
    on: (spot, lift = 1) => visible(place(scale(direction(spot), lift)), lift),
    aim: rotate,
    plate(spot, lift = 1) {
      const [x, y] = place(scale(direction(spot), lift));
      const [dx, dy, dz] = direction(spot);
      const facing = normal([dx * 0.55, dy * 0.1, Math.max(dz, 0.2) + 0.6]);
      const east = normal([facing[2], 0, -facing[0]]);
      const right = rotate(east);
      const down = rotate(cross(facing, east));
      return ([u, v]) => [x + right[0] * u + down[0] * v, y + right[1] * u + down[1] * v];
    },
    patch(spot, lift = 1) {
      const middle = direction(spot);
      const east = normal([middle[2], 0, -middle[0]]);
      const south = cross(middle, east);
      return ([x, y]) => {
        const u = x / radii[0];
        const v = y / radii[1];
        const angle = Math.hypot(u, v);
        const reach = angle < 1e-6 ? 1 : Math.sin(angle) / angle;
        const point = add(scale(middle, Math.cos(angle)), scale(add(scale(east, u), scale(south, v)), reach));
        return visible(place(scale(point, lift)), lift);
      };
    },
  };
}

export function direction([right, up]: Spot): Space {
  const [near, aside] = circle(right);
  const [level, high] = circle(up);
  return [level * aside, -high, level * near];
}

export function rotation({ yaw, pitch, roll }: Turn): (point: Space) => Space {
  const [cy, sy] = circle(yaw);
  const [cp, sp] = circle(pitch);
  const [cr, sr] = circle(roll);
  return ([x, y, z]) => {
    const y1 = y * cp - z * sp;
    const z1 = z * cp + y * sp;
    const x2 = x * cy + z1 * sy;
    return [x2 * cr - y1 * sr, x2 * sr + y1 * cr, z1 * cy - x * sy];
  };
}

const circle = (degrees: number): [cos: number, sin: number] => [
  Math.cos(radians(degrees)),
  Math.sin(radians(degrees)),
];

export const scale = ([x, y, z]: Space, by: number): Space => [x * by, y * by, z * by];

export const add = (a: Space, b: Space): Space => [a[0] + b[0], a[1] + b[1], a[2] + b[2]];

export function normal(v: Space): Space {
  const length = Math.hypot(v[0], v[1], v[2]) || 1;
  return [v[0] / length, v[1] / length, v[2] / length];
}

const cross = (a: Space, b: Space): Space => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];
