/** The bridge script of a courier's window. */
import { letterClicked, letterShown } from '../../protocol/letter';
import { connectHost } from '../host';

const host = connectHost();

document.addEventListener('DOMContentLoaded', () => {
  const find = (selector: string) => document.querySelector(selector) as HTMLElement;
  let shown = 0;
  host.on(letterShown, ({ number, title, detail, locale, width }) => {
    shown = number;
    find('.paper').lang = locale;
    find('.envelope').style.width = `${width}px`;
    find('.title').textContent = title;
    find('.detail').textContent = detail;
  });
  document.addEventListener('click', ({ detail: clicks }) => {
    // The second click of two would take the next letter as well.
    if (clicks < 2) host.notify(letterClicked, shown);
  });
});
