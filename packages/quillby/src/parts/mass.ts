/** Characters without a neck: head and trunk are one round body. */
import type { Figure, Part } from '../figure';
import { type Layer, type Paint, shaded } from '../paint';
import { between, type Path } from '../shapes';

/** Trunk, head, and what lies between them. */
function hull({ trunk, head }: Figure): Path[] {
  // Six blends, from the trunk at 0 to the head at 1, lie so close together that they read as one
  // body.
  const shares = [0, 0.2, 0.4, 0.6, 0.8, 1];
  const { from, curves } = trunk.outline;
  const other = head.outline;
  return shares.map(t => ({
    from: between(from, other.from, t),
    curves: curves.map((curve, index) => {
      // Curves are paired by index, so the head's outline needs at least as many as the trunk's;
      // with fewer, this line throws.
      const [a, b, c] = other.curves[index]!;
      return [between(curve[0], a, t), between(curve[1], b, t), between(curve[2], c, t)] as const;
    }),
    closed: true,
  }));
}

export type Mass = {
  light: string;
  dark: string;
  edge: string;
  /** What else belongs to the outline. */
  lumps?: (figure: Figure) => readonly Path[];
  /**
   * Gets the hull and the lumps together, so that details can be clipped to the whole body; they
   * are listed after it in the same slot.
   */
  details?: (figure: Figure, body: readonly Path[]) => readonly Layer[];
};

export function mass({ light, dark, edge, lumps, details }: Mass): Part {
  return figure => {
    const { trunk, head } = figure;
    const body = [...hull(figure), ...(lumps?.(figure) ?? [])];
    // The shading spans head and trunk as one, from 20 above the head's centre to 40 below the
    // trunk's.
    const fill: Paint = shaded(head.centre[1] - 20, trunk.centre[1] + 40, light, dark);
    return {
      trunk: [{ path: body, fill, line: { colour: edge, width: 2.4 } }, ...(details?.(figure, body) ?? [])],
    };
  };
}
