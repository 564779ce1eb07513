import { notice, push } from './bridge';
import { type Checked, oneOf, optional, params, record, text } from './check';

const content = record({
  text: text(),
  /** Who says it, unless that came with the program. */
  from: optional(text()),
  /** Of the text. */
  locale: text(),
  /** `listening`: a microphone is live. */
  tone: oneOf('info', 'success', 'warning', 'error', 'listening'),
  /** Gives it a cross, of which this tells what it does. */
  end: optional(text()),
});
/** What a toast shows. Its page gets it as its argument. */
export type ToastContent = Checked<typeof content>;

/** In place of what it has shown. */
export const toastSays = push('burrowly:toast-says', params(content));

/** Somebody has clicked the cross. */
export const toastEnds = notice('burrowly:toast-ends', params());
