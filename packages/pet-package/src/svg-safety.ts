/** What an SVG picture that comes from outside may not hold: code, foreign documents, and references out of itself. */

const activeElements = new Set([
  'script',
  'foreignobject',
  'iframe',
  'object',
  'embed',
  'audio',
  'video',
  'handler',
  'listener',
]);

const embeddedPicture = /^data:image\/(?:png|jpe?g|gif|webp);base64,/i;

/** An element that runs code or brings another document along, told by its name without prefix. */
export const isActiveSvgElement = (local: string): boolean => activeElements.has(local.toLowerCase());

/** An attribute that runs code or points out of the picture. */
export function isHarmfulSvgAttribute({ name, local, value }: SvgAttribute): boolean {
  const key = local.toLowerCase();
  if (/^on[a-z]/.test(key) || name.toLowerCase() === 'xml:base') return true;
  if (key === 'href' || key === 'src') return !staysInside(value);
  // An animation can write any attribute of its target.
  if (key === 'attributename') return /^(?:on|(?:.*:)?href$|src$|numOctaves$)/i.test(value.trim());
  return cssReachesOutside(value);
}

export interface SvgAttribute {
  name: string;
  local: string;
  value: string;
}

/** Nobody hides so many characters for a good reason, and the program would wait while they are brought to light. */
const longestEscapedCss = 1_000_000;

export function cssReachesOutside(css: string): boolean {
  if (css.length > longestEscapedCss && css.includes('\\')) return true;
  const plain = withoutEscapes(css);
  if (/@import|image-set\s*\(/i.test(plain)) return true;
  // One after the other: a list of them all can take a hundred times the room of the text.
  for (const { 0: opening, index } of plain.matchAll(/url\(\s*["']?\s*/gi))
    if (!staysInside(plain.slice(index + opening.length, index + opening.length + 64))) return true;
  return false;
}

export const withoutEscapes = (css: string): string =>
  css.replace(/\\(?:([0-9a-f]{1,6})\s?|([^\n]))/gi, (_, code?: string, character?: string) =>
    code ? characterAt(Number.parseInt(code, 16)) : (character ?? ''),
  );

const staysInside = (address: string) => {
  const start = address.trimStart();
  return start === '' || start.startsWith('#') || embeddedPicture.test(start.slice(0, 64));
};

const characterAt = (code: number) => (code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : '\ufffd');
