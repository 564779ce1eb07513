/** The bridge script of the window that tells of a practice. Its page has no script, and goes nowhere by itself. */
import { sessionInfoCloses, sessionOverlayOpenUrl } from '../../protocol/practice';
import { connectHost } from '../host';

const host = connectHost();

document.addEventListener('click', event => {
  const link = (event.target as Element).closest('a');
  if (!link) return;
  event.preventDefault();
  // A click of a person's, not one that something else has made, nor the second half of a double click.
  if (event.isTrusted && event.detail <= 1) host.notify(sessionOverlayOpenUrl, link.href);
});

addEventListener('keydown', ({ key, ctrlKey }) => {
  if (key === 'Escape' || (ctrlKey && key.toLowerCase() === 'w')) host.notify(sessionInfoCloses);
});
