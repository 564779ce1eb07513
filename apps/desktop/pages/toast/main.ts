/** The bridge script of a toast. */
import { type ToastContent, toastEnds, toastSays } from '../../protocol/toast';
import { connectHost } from '../host';

/** In letters. Chinese, Japanese and Korean ones count twice. */
const fitsTwoLines = 80;
/**
 * Goes by code points, so a surrogate pair is one letter, though it counts twice as well. `Hi 日本`
 * is 3 + 4 = 7.
 */
const widthOf = (words: string) => [...words].reduce((sum, letter) => sum + (letter >= '\u2e80' ? 2 : 1), 0);

const host = connectHost();

function say({ text, from, locale, tone, end }: ToastContent): void {
  const toast = document.querySelector('.toast') as HTMLElement;
  const words = document.createElement('span');
  words.textContent = text;
  if (from !== undefined) {
    const source = document.createElement('small');
    source.textContent = from;
    words.prepend(source);
  }
  toast.lang = locale;
  // Overwrites all classes, `is-long` too, so that one has to be set afterwards.
  toast.className = `toast is-${tone}`;
  // A sender halves the room: 41 narrow letters are long with one, but not without.
  toast.classList.toggle('is-long', widthOf(text) > (from === undefined ? fitsTwoLines : fitsTwoLines / 2));
  // Also takes away the cross of an earlier toast.
  toast.replaceChildren(words);
  if (end === undefined) return;
  const cross = document.createElement('button');
  cross.ariaLabel = end;
  cross.title = end;
  cross.addEventListener('click', () => host.notify(toastEnds));
  toast.append(cross);
}

// Waits until the document is parsed, as `say` needs the `.toast` element.
document.addEventListener('DOMContentLoaded', () => say(host.argument as ToastContent));
host.on(toastSays, say);
