/**
 * Tells the host what people see of the page: the pet's outline, its bubbles and its buttons. Clicks beside them belong
 * to the desktop behind.
 */
import type { PageHost } from '../../protocol/bridge';
import { type Box, outlineOf } from '../../protocol/outline';
import { petSeen } from '../../protocol/pet-page';
import type { SpriteSheet } from '../../protocol/sprite-sheet';
import type { SheetOf } from './sheet-cache';
import { findShownSprite, type ShownSprite } from './shown-sprite';
import { panels } from './surface';

/** The one that passes. It stands in the flow above the pet. */
export const passingBubble = '.stage > .bubble:not(.is-pinned, .is-leaving)';
/** A plugin's, under the pet. */
export const pinnedBubble = '.bubble.is-pinned:not(.is-leaving)';
export const petButtons = '.burrowly-pet-buttons';
const fixedWords = `${pinnedBubble}, ${panels}`;
const besidePet = `.bubble:not(.is-leaving), .burrowly-pet-buttons, ${panels}`;

/** Answers what looks and tells, if there is something new. */
export function createSeenReport(host: PageHost, sheetOf: SheetOf): () => void {
  const { dataset } = document.documentElement;
  const outlines = new WeakMap<SpriteSheet, Map<string, Box[]>>();
  let told = '';

  /** None while nobody can tell. */
  function outlineOnPage(): Box[] | null {
    const sprite = findShownSprite();
    const sheet = sprite?.background && sheetOf(sprite.background);
    if (!sprite?.background || !sheet) return null;
    const { rect, background } = sprite;
    const shown = rowsShown(sprite, dataset);
    const known = outlines.get(sheet) ?? new Map<string, Box[]>();
    outlines.set(sheet, known);
    const outline = known.get(shown.join()) ?? outlineOf(sheet, background.columns, background.rows, shown);
    known.set(shown.join(), outline);
    return outline.map(({ x, y, width, height }) =>
      wholePixels({
        x: rect.x + (dataset.flipX === 'true' ? 1 - x - width : x) * rect.width,
        y: rect.y + y * rect.height,
        width: width * rect.width,
        height: height * rect.height,
      }),
    );
  }

  /** Neither moved aside nor as small as it enters. */
  function placeOnStage(selector: string): Box | null {
    const element = document.querySelector<HTMLElement>(selector);
    if (!element?.offsetWidth) return null;
    const { offsetLeft, offsetTop, offsetWidth: width, offsetHeight: height, offsetParent } = element;
    const hitbox = offsetParent?.matches('.pet-hitbox') ? (offsetParent as HTMLElement) : undefined;
    const { offsetLeft: left = 0, offsetTop: top = 0 } = hitbox ?? {};
    return { x: left + offsetLeft, y: top + offsetTop, width, height };
  }

  return () => {
    // The page may have room for panels above and beside its stage.
    const { x = 0, y = 0 } = document.querySelector('.stage')?.getBoundingClientRect() ?? {};
    const onStage = (box: Box) => ({ ...box, x: box.x - x, y: box.y - y });
    const seen = {
      pet: outlineOnPage()?.map(onStage) ?? null,
      others: boxesOf(besidePet).map(wholePixels).map(onStage),
      bubble: placeOnStage(passingBubble),
      buttons: placeOnStage(petButtons),
      fixed: boxesOf(fixedWords).map(wholePixels).map(onStage),
    };
    const text = JSON.stringify(seen);
    if (text === told) return;
    told = text;
    host.notify(petSeen, seen);
  };
}

const boxesOf = (selector: string): DOMRect[] =>
  [...document.querySelectorAll(selector)]
    .map(element => element.getBoundingClientRect())
    .filter(({ width }) => width > 0);

function wholePixels({ x, y, width, height }: Box): Box {
  const [left, top] = [Math.floor(x), Math.floor(y)];
  return { x: left, y: top, width: Math.ceil(x + width) - left, height: Math.ceil(y + height) - top };
}

/**
 * The rows of the atlas that may be seen before the pet does something else. At rest those are its glances too, which a
 * version 2 atlas has at its end.
 */
function rowsShown({ frame, background, isStrip }: ShownSprite, root: DOMStringMap): number[] {
  const row = Math.round(-(background?.y ?? 0) / frame.height);
  if (isStrip || root.reactionState !== 'idle' || root.motionState !== 'idle') return [row];
  return root.codexSpriteVersion === '2' ? [0, 9, 10] : [0];
}
