/** What a toast shows. Its page gets it as its argument. */
export interface ToastContent {
  text: string;
  tone: 'info' | 'success' | 'warning' | 'error';
}
