/** Leaves of a plugin's SVG only its drawing: no code, and no references out of the picture. */
import { createSvgExtent, cssReachesOutside, isHarmfulSvgAttribute } from '@burrowly/pet-package';
import { SaxesParser } from 'saxes';
import { escapeHtml } from '../../../protocol/markup';

const words = (list: string) => list.split(/\s+/);

const drawingElements = words(
  `svg g defs symbol use path rect circle ellipse line polyline polygon text tspan linearGradient radialGradient stop
  clipPath mask pattern marker image filter feBlend feColorMatrix feComponentTransfer feComposite feDropShadow feFlood
  feFuncA feFuncB feFuncG feFuncR feGaussianBlur feMerge feMergeNode feMorphology feOffset`,
);
const elementsOfPictures = words(
  `style title desc textPath switch feConvolveMatrix feDiffuseLighting feDisplacementMap feDistantLight fePointLight
  feSpecularLighting feSpotLight feTile feTurbulence`,
);
const movingElements = words('animate animateMotion animateTransform mpath set');
const svgNamespace = 'http://www.w3.org/2000/svg';
const linkNamespace = 'http://www.w3.org/1999/xlink';

interface Keeps {
  elements: ReadonlySet<string>;
  attribute(name: string): boolean;
  isStill?: boolean;
}

/** Part of a page: without styles, which would reach all of it, and without the marks by which it knows its elements. */
const inline: Keeps = {
  elements: new Set(drawingElements),
  attribute: name => !/^(?:class|data-.*|role|aria-.*|xmlns(?::.*)?)$/i.test(name),
};

/** Shown as a picture, where its styles are its own. Prefixes that nobody explains would make it unreadable. */
const picture: Keeps = {
  elements: new Set([...drawingElements, ...elementsOfPictures, ...movingElements]),
  attribute: name => /^(?:(?:xlink|xml):)?[^:]+$/.test(name) && name !== 'xmlns',
};

/** One that moves has its whole page drawn again at every frame. */
const stillPicture: Keeps = {
  ...picture,
  elements: new Set([...drawingElements, ...elementsOfPictures]),
  isStill: true,
};

/** Fails for text that is no XML; answers the empty text for a file without a picture. */
export const cleanInlineSvg = (text: string): string => clean(text, inline);

/** For a file that pages load as a picture. Fails unless it is one. */
export function cleanSvgFile(text: string, { isStill = false } = {}): string {
  const markup = clean(text, isStill ? stillPicture : picture);
  if (!markup.startsWith('<svg')) throw new Error('There is no SVG picture in the file.');
  return markup.replace('<svg', `<svg xmlns="${svgNamespace}" xmlns:xlink="${linkNamespace}"`);
}

function clean(text: string, keeps: Keeps): string {
  const parser = new SaxesParser({ xmlns: true, position: false });
  const extent = createSvgExtent();
  let markup = '';
  /** How many elements deep the parser is in something that stays out. */
  let outside = 0;
  /** The text of an open style sheet, which only makes sense as a whole. */
  let styles: string | undefined;
  const write = (part: string) => {
    if (outside === 0) markup += part;
  };
  const writeText = (part: string) => {
    if (styles === undefined) write(escapeHtml(part));
    else if (outside === 0) styles += part;
  };

  parser.on('error', error => {
    throw error;
  });
  parser.on('attribute', extent.attribute);
  parser.on('opentag', tag => {
    extent.openElement(tag);
    const { local, uri, attributes } = tag;
    const isKept = keeps.elements.has(local) && (uri === svgNamespace || uri === '');
    if (outside > 0 || styles !== undefined || !isKept) {
      outside++;
      return;
    }
    const kept = Object.values(attributes).filter(
      ({ name, local, value }) => keeps.attribute(name) && !isHarmfulSvgAttribute({ name, local, value }),
    );
    write(`<${local}${kept.map(({ name, value }) => ` ${name}="${escapeHtml(value)}"`).join('')}>`);
    if (local === 'style') styles = '';
  });
  parser.on('closetag', ({ local }) => {
    extent.closeElement();
    if (outside > 0) {
      outside--;
      return;
    }
    if (styles !== undefined) {
      const own = cleanStyles(styles);
      write(escapeHtml(keeps.isStill ? withoutKeyframes(own) : own));
    }
    styles = undefined;
    write(`</${local}>`);
  });
  parser.on('text', writeText);
  parser.on('cdata', writeText);
  parser.on('end', extent.end);
  parser.write(text.trim()).close();
  return markup;
}

/** The engine skips rules that it doesn't know. Their names may be written in escapes. */
const withoutKeyframes = (css: string) => css.replace(/@(?=[\w-]*(?:\\|keyframes))/gi, '@no-');

/** Fonts and pictures from elsewhere go, and the styles with them if they are still up to something. */
function cleanStyles(css: string): string {
  if (!cssReachesOutside(css)) return css;
  // Neither pattern runs past where the next match could begin, or a long text would take for ever.
  const own = css.replace(/@import[^;@]*;/gi, '').replace(/url\((?!["']?#)[^()]*\)/gi, 'none');
  return cssReachesOutside(own) ? '' : own;
}
