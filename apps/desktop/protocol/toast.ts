import { notice } from './bridge';
import { params } from './check';

/** What a toast shows. Its page gets it as its argument. */
export interface ToastContent {
  text: string;
  /** Of the text. */
  locale: string;
  /** `listening`: a microphone is live. */
  tone: 'info' | 'success' | 'warning' | 'error' | 'listening';
  /** Gives it a cross, of which this tells what it does. */
  end?: string;
}

/** Somebody has clicked the cross. */
export const toastEnds = notice('burrowly:toast-ends', params());
