/**
 * Refuses an SVG picture with too much to draw. A few lines that show each other again and again would fill all memory,
 * and neither the program nor a page would ever come to an end with them.
 */
import type { SaxesTagNS } from 'saxes';
import { countPixels, mostPicturePixels, PictureTooHeavy } from './picture-cost';
import { withoutEscapes } from './svg-safety';

// Far more than an atlas needs.
const mostElements = 100_000;
const mostAttributes = 1000;
const deepestElement = 256;
/** Of a turbulence. Pages count to whatever number stands there; nobody sees more than a few. */
const mostOctaves = 16;
/** A path with so many characters counts as one more element. */
const longPath = 500;
/** A picture is stretched over its place each time. */
const elementsOfPicture = 20;
/** As much as one element. */
const pixelsOfElement = 500;

/** An element with all that is in it: how many elements, and which of the ids that are shown again. */
interface Part {
  elements: number;
  ids: [from: number, to: number];
}

/** Takes a picture's elements as they open and close. */
export function createSvgExtent() {
  let elements = 0;
  let attributes = 0;
  let embeddedPixels = 0;
  const shownAgain: string[] = [];
  const open: { id: string | undefined; elements: number; ids: number }[] = [];
  /** An id that stands twice counts twice. */
  const parts = new Map<string, Part[]>();
  const extents = new Map<string, number>();

  return {
    attribute({ value }: { value: string }) {
      if (++attributes > mostAttributes) throw tooMuch(`${mostAttributes} attributes on one element`);
      countEmbedded(value);
    },
    /** The text of a style sheet. */
    styles: countEmbedded,
    openElement(tag: SaxesTagNS) {
      attributes = 0;
      open.push({ id: tag.attributes.id?.value, elements, ids: shownAgain.length });
      if (open.length > deepestElement) throw tooMuch(`${deepestElement} elements inside each other`);
      const { d, points } = tag.attributes;
      elements += 1 + Math.floor((d ?? points ?? { value: '' }).value.length / longPath);
      if (tag.local === 'image') elements += elementsOfPicture;
      if (elements > mostElements) throw tooMuch(`${mostElements} elements`);
      if (Number(tag.attributes.numOctaves?.value) > mostOctaves) throw tooMuch(`${mostOctaves} octaves`);
      if (tag.local !== 'use') return;
      for (const { local, value } of Object.values(tag.attributes))
        if (local === 'href') shownAgain.push(value.replace('#', ''));
    },
    closeElement() {
      const before = open.pop();
      if (before?.id === undefined) return;
      const namesakes = parts.get(before.id) ?? [];
      namesakes.push({ elements: elements - before.elements, ids: [before.ids, shownAgain.length] });
      parts.set(before.id, namesakes);
    },
    /** Answers how much there is to draw: elements, each as often as it is drawn, and pixels of pictures. */
    end(): number {
      const extent = extentOf({ elements, ids: [0, shownAgain.length] }, 0);
      if (extent > mostElements)
        throw tooMuch(`${mostElements} elements, each counted as often as it is drawn`);
      return extent + embeddedPixels / pixelsOfElement;
    },
  };

  function countEmbedded(text: string): void {
    if (!/data|\\/i.test(text)) return;
    for (const [, picture = ''] of withoutEscapes(text).matchAll(/data:image\/[^,]{1,64},([\w+/=%\s-]*)/gi))
      embeddedPixels += countPixels(Buffer.from(picture.replace(/%([0-9a-f]{2})/gi, fromHex), 'base64'));
    if (embeddedPixels > mostPicturePixels) throw tooMuch(`${mostPicturePixels} pixels in pictures`);
  }

  function extentOf(part: Part, depth: number): number {
    return shownAgain
      .slice(...part.ids)
      .reduce((extent, id) => extent + extentOfId(id, depth + 1), part.elements);
  }

  function extentOfId(id: string, depth: number): number {
    const known = extents.get(id);
    if (known !== undefined) return known;
    // What shows itself never ends.
    extents.set(id, Number.POSITIVE_INFINITY);
    if (depth > deepestElement) return Number.POSITIVE_INFINITY;
    const extent = (parts.get(id) ?? []).reduce((sum, part) => sum + extentOf(part, depth), 0);
    extents.set(id, extent);
    return extent;
  }
}

const fromHex = (_: string, code: string) => String.fromCharCode(Number.parseInt(code, 16));

const tooMuch = (what: string) =>
  new PictureTooHeavy(`SVG spritesheet must not have more than ${what}: it is too heavy to draw.`);
