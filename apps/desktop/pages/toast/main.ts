/** The bridge script of a toast. */
import type { ToastContent } from '../../protocol/toast';
import { connectHost } from '../host';

const { text, locale, tone } = connectHost().argument as ToastContent;

document.addEventListener('DOMContentLoaded', () => {
  const toast = document.querySelector('.toast') as HTMLElement;
  toast.lang = locale;
  toast.classList.add(`is-${tone}`);
  (toast.firstElementChild as HTMLElement).textContent = text;
});
