import { SaxesParser } from 'saxes';
import { createSvgExtent } from './svg-extent';

/**
 * What has an engine draw the same place again and again, or into a picture of its own, whose size nobody can tell from the
 * text. A false alarm does no harm.
 */
const costly = /filter|mask|pattern|marker|clip|dash|blend|reflect|shadow|\\/i;
const moves = /<(?:animate|set)|keyframes/i;

const mostElements = 3_000;
/** Those are drawn at every frame. */
const mostMovingElements = 300;

/**
 * Whether a page may draw it, where it would stand still meanwhile. Takes a drawing that has been cleaned, for others may
 * hide what they hold.
 */
export function isLightDrawing(svg: string): boolean {
  if (costly.test(svg)) return false;
  const parser = new SaxesParser({ xmlns: true, position: false });
  const extent = createSvgExtent();
  let drawn = Number.POSITIVE_INFINITY;
  parser.on('attribute', extent.attribute);
  parser.on('opentag', extent.openElement);
  parser.on('closetag', extent.closeElement);
  parser.on('text', extent.styles);
  parser.on('end', () => {
    drawn = extent.end();
  });
  try {
    parser.write(svg).close();
  } catch {
    return false;
  }
  return drawn <= (moves.test(svg) ? mostMovingElements : mostElements);
}
