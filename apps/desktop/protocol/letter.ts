/** Every message between the host and the page of a courier's window. */
import { notice, push } from './bridge';
import { boolean, integer, number, optional, params, record, text } from './check';

const letter = record({
  /** Counts the letters of the window. */
  number: integer,
  title: text(),
  detail: text(),
  /** Who has written it, unless that came with the program. */
  from: optional(text()),
  /** Of both texts. */
  locale: text(),
  /** In pixels. The courier needs the rest of the window. */
  width: number,
});
export const letterShown = push('burrowly:delivery-letter', params(letter));

/** The letter of this number, on its envelope or its courier. */
export const letterClicked = notice('burrowly:delivery-clicked', params(integer));

/** How far it was carried since it was grabbed, and whether it was let go there. */
export const letterDragged = notice(
  'burrowly:delivery-dragged',
  params(record({ x: number, y: number, isOver: boolean })),
);
