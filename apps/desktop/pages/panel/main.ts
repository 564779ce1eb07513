/** The bridge script of a plugin's panel: its line to the plugin, and the keys that close it. */
import {
  largestPanelMessage,
  longestAddress,
  panelCloses,
  panelMessage,
  panelRefused,
  tellPanel,
} from '../../protocol/panel';
import { connectHost } from '../host';
import { lockWorld } from '../lock-world';
import { publish } from '../publish';
import { takeTurn } from '../take-turn';

// Carries messages between a panel's page and its plugin, and tells the host when the panel should
// close or was refused something. The token from the host's argument goes into each of these
// messages. Locking comes first, so that the built-in prototypes are frozen before there is a
// connection.
lockWorld();
const host = connectHost();
const { token, locale } = host.argument as { token: string; locale: string };
const close = () => host.notify(panelCloses(token));

/** A plugin often speaks before its page listens. */
const early: never[] = [];
const mostEarly = 100;
const listeners = new Set<(message: never) => void>();

host.on(tellPanel(token), message => {
  // Once the queue is full, later messages are dropped and the oldest stay.
  if (listeners.size === 0 && early.length < mostEarly) early.push(message as never);
  for (const listener of listeners) listener(message as never);
});

publish('burrowlyPanel', {
  requests: {
    async postMessage(message: unknown) {
      const json = asJson(message);
      // Counts UTF-8 bytes, not characters: `"é"` with its quotes has 3 characters but 4 bytes.
      const sizeBytes = json === undefined ? undefined : new TextEncoder().encode(json).length;
      // Messages that turn out not to fit wait for their turn too.
      await takeTurn(sizeBytes ?? 0);
      const fits = sizeBytes !== undefined && sizeBytes <= largestPanelMessage;
      // Of a message that doesn't fit, the host learns the size at most, and the page gets the
      // error.
      host.notify(panelMessage(token), fits ? { json } : { sizeBytes });
      if (!fits) throw new Error('A panel message must be JSON-compatible and have at most 64 KiB.');
    },
    close: async () => close(),
  },
  subscriptions: {
    onMessage(listener) {
      listeners.add(listener);
      // `splice` empties the queue, so only the first listener gets the early messages.
      for (const message of early.splice(0)) listener(message);
      return () => listeners.delete(listener);
    },
  },
});

// What a panel doesn't get

let mostRefusals = 50;

function tellRefused(what: 'request' | 'navigation' | 'download', address: string): void {
  // All three kinds share this count, so the 51st refusal goes untold whatever it is.
  if (mostRefusals-- > 0) host.notify(panelRefused(token), what, address.slice(0, longestAddress));
}

// Failed loads don't bubble, so only a capturing listener hears them here. Script errors have the
// window as target and drop out at the `Element` check.
addEventListener(
  'error',
  ({ target }) => {
    const { src, href } = target as { src?: unknown; href?: unknown };
    const address = src || href;
    if (target instanceof Element && typeof address === 'string') tellRefused('request', address);
  },
  true,
);

addEventListener('click', event => {
  const link = event.target instanceof Element && event.target.closest<HTMLAnchorElement>('a[href]');
  if (!link || event.defaultPrevented) return;
  // Links that differ from the page only after the `#` merely scroll, so they aren't told.
  const isHere = link.href.split('#')[0] === location.href.split('#')[0];
  if (!isHere) tellRefused(link.hasAttribute('download') ? 'download' : 'navigation', link.href);
});

// Chinese, Japanese and Korean share letters that each writes in its own way.
document.addEventListener('DOMContentLoaded', () => {
  document.documentElement.lang ||= locale;
});

/**
 * `undefined` becomes `null`, while a circular object or a function gives no text.
 */
function asJson(message: unknown): string | undefined {
  try {
    return JSON.stringify(message ?? null);
  } catch {
    return undefined;
  }
}

addEventListener('keydown', event => {
  if (event.defaultPrevented || event.isComposing) return;
  // Whoever types, or has a dialog open, means that.
  const isBusy = document.querySelector(':modal, :is(input, textarea, select, [contenteditable]):focus');
  // Ctrl+W closes even while somebody types; Escape doesn't.
  if (event.key === 'Escape' ? !isBusy : event.ctrlKey && event.key.toLowerCase() === 'w') close();
});
