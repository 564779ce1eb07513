/** The bridge script of a toast. */
import { type ToastContent, toastEnds } from '../../protocol/toast';
import { connectHost } from '../host';

const host = connectHost();
const { text, locale, tone, end } = host.argument as ToastContent;

document.addEventListener('DOMContentLoaded', () => {
  const toast = document.querySelector('.toast') as HTMLElement;
  toast.lang = locale;
  toast.classList.add(`is-${tone}`);
  (toast.firstElementChild as HTMLElement).textContent = text;
  if (end === undefined) return;
  const cross = document.createElement('button');
  cross.ariaLabel = end;
  cross.title = end;
  cross.addEventListener('click', () => host.notify(toastEnds));
  toast.append(cross);
});
