/**
 * Plugin icons become part of the page, so only their drawing gets in: no styles, which would reach the whole page, no
 * code, no references out of the picture, and no marks by which the page knows its own elements.
 */
import { isHarmfulSvgAttribute } from '@burrowly/pet-package';
import { SaxesParser } from 'saxes';
import { escapeHtml } from './markup';

const drawingElements = new Set(
  `svg g defs symbol use path rect circle ellipse line polyline polygon text tspan linearGradient radialGradient stop
  clipPath mask pattern marker image filter feBlend feColorMatrix feComponentTransfer feComposite feDropShadow feFlood
  feFuncA feFuncB feFuncG feFuncR feGaussianBlur feMerge feMergeNode feMorphology feOffset`.split(/\s+/),
);
const svgNamespace = 'http://www.w3.org/2000/svg';

/** Fails for text that is no XML; answers the empty text for a file without a picture. */
export function cleanInlineSvg(text: string): string {
  const parser = new SaxesParser({ xmlns: true, position: false });
  let markup = '';
  /** How many elements deep the parser is in something that stays out. */
  let outside = 0;
  const write = (part: string) => {
    if (outside === 0) markup += part;
  };

  parser.on('error', error => {
    throw error;
  });
  parser.on('opentag', ({ local, uri, attributes }) => {
    const isDrawing = drawingElements.has(local) && (uri === svgNamespace || uri === '');
    if (outside > 0 || !isDrawing) {
      outside++;
      return;
    }
    const kept = Object.values(attributes).filter(
      ({ name, local, value }) =>
        !/^(?:class|data-.*|role|aria-.*|xmlns(?::.*)?)$/i.test(name) &&
        !isHarmfulSvgAttribute({ name, local, value }),
    );
    write(`<${local}${kept.map(({ name, value }) => ` ${name}="${escapeHtml(value)}"`).join('')}>`);
  });
  parser.on('closetag', ({ local }) => {
    if (outside > 0) outside--;
    else write(`</${local}>`);
  });
  parser.on('text', part => write(escapeHtml(part)));
  parser.write(text.trim()).close();
  return markup;
}
