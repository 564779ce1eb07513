/** Small drawings of one stroke's width, on a field of 24 by 24, in the colour of the text around them. */

/** A drawing's shapes, as the icon package has them. */
export type Strokes = readonly (readonly [shape: string, attributes: object])[];

export const strokesOf = (shapes: Strokes): string =>
  shapes
    .map(([shape, attributes]) => {
      const written = Object.entries(attributes).map(([name, value]) => ` ${name}="${value}"`);
      return `<${shape}${written.join('')}/>`;
    })
    .join('');

/** `inside` is what `strokesOf` answers. Without a size, whoever holds the icon says how large it is. */
export function strokeIcon(inside: string, { size, width = 2, fill = 'none' }: IconLook = {}): string {
  const measures = size === undefined ? '' : ` width="${size}" height="${size}"`;
  return `<svg${measures} viewBox="0 0 24 24" fill="${fill}" stroke="currentColor" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${inside}</svg>`;
}

interface IconLook {
  size?: number;
  width?: number;
  fill?: 'none' | 'currentColor';
}
