/** The bridge script of a toast. */
import { type ToastContent, toastEnds } from '../../protocol/toast';
import { connectHost } from '../host';

/** In letters. Chinese, Japanese and Korean ones count twice. */
const fitsTwoLines = 80;
const widthOf = (words: string) => [...words].reduce((sum, letter) => sum + (letter >= '\u2e80' ? 2 : 1), 0);

const host = connectHost();
const { text, locale, tone, end } = host.argument as ToastContent;

document.addEventListener('DOMContentLoaded', () => {
  const toast = document.querySelector('.toast') as HTMLElement;
  toast.lang = locale;
  toast.classList.add(`is-${tone}`);
  (toast.firstElementChild as HTMLElement).textContent = text;
  toast.classList.toggle('is-long', widthOf(text) > fitsTwoLines);
  if (end === undefined) return;
  const cross = document.createElement('button');
  cross.ariaLabel = end;
  cross.title = end;
  cross.addEventListener('click', () => host.notify(toastEnds));
  toast.append(cross);
});
