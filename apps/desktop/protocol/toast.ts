/** What a toast shows. Its page gets it as its argument. */
export interface ToastContent {
  text: string;
  /** Of the text. */
  locale: string;
  /** `listening`: a microphone is live. */
  tone: 'info' | 'success' | 'warning' | 'error' | 'listening';
}
