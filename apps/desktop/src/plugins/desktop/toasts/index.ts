/** Toasts of plugins. */
export { createToasts } from './toasts';
