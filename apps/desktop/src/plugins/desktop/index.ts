/** The windows that plugins bring onto the desktop. */
export { createToasts } from './toasts/toasts';
