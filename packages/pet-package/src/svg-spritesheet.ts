/*
 * Checks the bytes of an SVG spritesheet in one pass and rejects at the first thing that isn't
 * allowed. The bytes are decoded and fed to an XML parser slice by slice, and the parser's
 * handlers judge while it reads: the first element must be an SVG root of the given size, each
 * element is tested with its attributes when its tag opens, and a style sheet when its element
 * closes. The handlers share the root flag, the stack of texts and the extent, so a checker serves
 * one document only.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { TextDecoder } from 'node:util';
import { SaxesParser, type SaxesTagNS } from 'saxes';
import { createSvgExtent } from './svg-extent';
import { cssReachesOutside, isActiveSvgElement, isHarmfulSvgAttribute } from './svg-safety';

const svgNamespace = 'http://www.w3.org/2000/svg';
/** Not even an atlas that embeds itself as a picture takes more. */
const mostBytes = 24 * 1024 * 1024;
/** Parsed between two turns of the event loop. */
const sliceBytes = 32 * 1024;

/** Fails unless the bytes are a harmless SVG picture of exactly this size. */
export async function validateSvgSpritesheet(
  bytes: Uint8Array,
  width: number,
  height: number,
): Promise<void> {
  if (bytes.length > mostBytes)
    throw new Error(`SVG spritesheet must not have more than ${mostBytes} bytes.`);
  const parser = createChecker(width, height);
  const decoder = new TextDecoder('utf-8', { fatal: true });
  for (let at = 0; at < bytes.length; at += sliceBytes) {
    // A picture of the full 24 MiB makes 768 slices, and other work gets its turn between them.
    if (at > 0) await nextTurn();
    parser.write(decodeSlice(decoder, bytes.subarray(at, at + sliceBytes)));
  }
  parser.write(decodeSlice(decoder)).close();
}

function decodeSlice(decoder: TextDecoder, slice?: Uint8Array): string {
  try {
    // With a slice, the decoder keeps a character that is cut at the end for the next call.
    // Without one it finishes, and a character still incomplete throws.
    return decoder.decode(slice, { stream: slice !== undefined });
  } catch (cause) {
    throw new Error('SVG spritesheet must be UTF-8 text.', { cause });
  }
}

function createChecker(width: number, height: number): SaxesParser<{ xmlns: true }> {
  const parser = new SaxesParser({ xmlns: true, position: false });
  const extent = createSvgExtent();
  let isRoot = true;
  /** The text of each open element so far. */
  const texts: string[] = [];

  parser.on('error', cause => {
    throw new Error('SVG spritesheet must be well-formed XML.', { cause });
  });
  parser.on('xmldecl', ({ encoding }) => {
    // Read in another encoding, the same bytes could hold other markup than what is checked here.
    if (encoding && !/^(?:utf-8|us-ascii)$/i.test(encoding))
      throw new Error('SVG spritesheet must be UTF-8 text.');
  });
  parser.on('doctype', text => {
    if (text.includes('[')) throw new Error('SVG spritesheet must not declare entities.');
  });
  parser.on('processinginstruction', ({ target }) => {
    throw new Error(`SVG spritesheet must not contain the instruction ${target}.`);
  });
  parser.on('attribute', extent.attribute);
  parser.on('opentag', tag => {
    if (isRoot) assertRoot(tag, width, height);
    isRoot = false;
    assertHarmless(tag);
    extent.openElement(tag);
    // Pushed here and popped at the closing tag, so text goes to the innermost open element:
    // `<style>a<b>c</b>d</style>` leaves `ad` for the style.
    texts.push('');
  });
  parser.on('text', text => collect(text));
  parser.on('cdata', text => collect(text));
  parser.on('closetag', ({ local }) => {
    extent.closeElement();
    const text = texts.pop() ?? '';
    if (local.toLowerCase() !== 'style') return;
    if (cssReachesOutside(text))
      throw new Error('SVG spritesheet must not refer to anything outside itself.');
    extent.styles(text);
  });
  parser.on('end', extent.end);
  return parser;

  function collect(text: string) {
    // Text outside the root has no entry to go to and is passed over.
    if (texts.length > 0) texts[texts.length - 1] += text;
  }
}

function assertRoot(tag: SaxesTagNS, width: number, height: number): void {
  if (tag.local !== 'svg' || tag.uri !== svgNamespace)
    throw new Error('SVG spritesheet must be an SVG picture.');
  const size = [tag.attributes.width, tag.attributes.height].map(pixels);
  if (size[0] !== width || size[1] !== height)
    throw new Error(`SVG spritesheet must be exactly ${width}x${height}.`);
}

/**
 * `64` and `64px` both give 64. A missing length, `100%` or `1e3` gives NaN, which equals no
 * number, so the root is refused.
 */
const pixels = (length?: { value: string }) =>
  Number(/^\s*(\d+(?:\.\d+)?)(?:px)?\s*$/.exec(length?.value ?? '')?.[1]);

function assertHarmless(tag: SaxesTagNS): void {
  if (isActiveSvgElement(tag.local)) throw new Error(`SVG spritesheet must not contain ${tag.local}.`);
  for (const attribute of Object.values(tag.attributes))
    if (isHarmfulSvgAttribute(attribute))
      throw new Error(`SVG spritesheet must not contain the attribute ${attribute.name} with this value.`);
}
