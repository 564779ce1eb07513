/** What every page script starts with: its line to the host. */
import type { Notice, PageHost, Push, Request } from '../protocol/bridge';
import { createLane } from '../protocol/lane';
import {
  type BridgeStart,
  consoleEvent,
  type DroppedFile,
  type PageNews,
  type PushReceiver,
  type pageHandlers,
  parcelScheme,
  pushName,
  startName,
} from '../protocol/page-world';
import { fromBytes, type Parcel, pack, toBytes, unpack } from '../protocol/parcel';
import { largestParcel, longestInlineText } from '../protocol/window-process';
import { type ConsoleLine, watchConsole, watchFailures } from './console';
import { giveDropsTheirFiles } from './dropped-files';

type World = {
  [startName]?: BridgeStart;
  [pushName]?: PushReceiver;
  webkit: {
    messageHandlers: Record<keyof typeof pageHandlers, { postMessage(text: string): Promise<string> }>;
  };
};

type ConnectOptions = {
  /** `named` puts the channel before a failure's message, as in `Error invoking remote method '…': Error: …`. */
  failures?: 'bare' | 'named';
};

export function connectHost({ failures = 'bare' }: ConnectOptions = {}): PageHost {
  const world = globalThis as unknown as World;
  const { messageHandlers } = world.webkit;
  const start = world[startName];
  delete world[startName];
  if (!start) throw new Error('The host is connected already');
  const { key } = start;
  const road = `${parcelScheme}://${key}`;
  const listeners = new Map<string, Set<(params: unknown) => void>>();

  /** What is told in one moment leaves together, since each message wakes four processes. */
  let notices: string[] = [];

  function tellNotices(): void {
    if (notices.length > 0) messageHandlers.tells.postMessage(notices.join('\n'));
    notices = [];
  }

  async function ask(channel: string, params: unknown): Promise<unknown> {
    tellNotices();
    const parcel = pack([channel, params]);
    if (isLong(parcel)) return unpack(fromBytes(await post(`${road}/asks`, parcel)));
    const answer = await messageHandlers.asks.postMessage(parcel.text);
    return unpack(
      answer.startsWith('@') ? await take(answer.slice(1)) : { text: answer.slice(1), bytes: [] },
    );
  }

  function outcome(channel: string, answer: unknown): unknown {
    const { value, failure } = answer as { value?: unknown; failure?: string };
    if (failure === undefined) return value;
    const prefix = failures === 'named' ? `Error invoking remote method '${channel}': Error: ` : '';
    throw new Error(prefix + failure);
  }

  const request = async (channel: string, params: unknown) => outcome(channel, await ask(channel, params));

  function requestNow(channel: string, params: unknown): unknown {
    tellNotices();
    const parcel = pack([channel, params]);
    // The page itself can ask such questions too. The key tells that this script did.
    const answer = isLong(parcel) ? null : prompt(key + parcel.text);
    if (answer === null) throw new Error('The message or its answer is too long');
    return outcome(channel, unpack({ text: answer, bytes: [] }));
  }

  const take = async (file: string) => fromBytes(await (await fetch(`${road}/${file}`)).arrayBuffer());

  const arriving = createLane();
  const leaving = createLane();

  function deliver(parcel: Parcel): void {
    const [channel, params] = unpack(parcel) as [string, unknown];
    for (const listener of [...(listeners.get(channel) ?? [])])
      try {
        listener(params);
      } catch (error) {
        reportError(error);
      }
  }

  world[pushName] = (text, file) =>
    arriving(() =>
      file ? take(file).then(deliver).catch(reportError) : deliver({ text: text ?? '', bytes: [] }),
    );

  giveDropsTheirFiles({
    listFiles: async () => JSON.parse(await messageHandlers.dropped.postMessage('')) as DroppedFile[],
    fetchFile: name => fetch(`${road}/${name}`),
  });
  /** How often each kind of news was told in this minute. */
  const told = new Map<PageNews['kind'], number>();
  let minute = 0;

  function tellNews(news: PageNews): void {
    const now = Math.floor(performance.now() / 60_000);
    if (now !== minute) told.clear();
    minute = now;
    const count = (told.get(news.kind) ?? 0) + 1;
    told.set(news.kind, count);
    if (count <= mostNewsPerMinute) messageHandlers.news.postMessage(JSON.stringify(news));
  }

  if (document.readyState === 'loading')
    document.addEventListener('DOMContentLoaded', () => tellNews({ kind: 'dom-ready' }), { once: true });
  reportTyping(wanted => tellNews({ kind: 'keyboard', wanted }));
  reportLists((background, text) => tellNews({ kind: 'list', background, text }));
  // Lines come from the page's own world as well, with anything in them.
  const tellLine = ({ level, message, line, source }: ConsoleLine) =>
    tellNews({ kind: 'console', level, message: shortened(message), line, source: shortened(source) });
  watchConsole(tellLine);
  watchFailures(tellLine);
  document.addEventListener(consoleEvent, event =>
    tellLine(JSON.parse((event as CustomEvent<string>).detail) as ConsoleLine),
  );

  return {
    argument: start.argument,
    request: <P extends readonly unknown[], R>(message: Request<P, R>, ...params: P) =>
      request(message.channel, params) as Promise<R>,
    requestNow: <P extends readonly unknown[], R>(message: Request<P, R>, ...params: P) =>
      requestNow(message.channel, params) as R,
    notify: <P extends readonly unknown[]>(message: Notice<P>, ...params: P) => {
      const parcel = pack([message.channel, params]);
      leaving(() => {
        if (isLong(parcel) || isLong({ text: [...notices, parcel.text].join('\n'), bytes: [] }))
          tellNotices();
        if (isLong(parcel)) return post(`${road}/tells`, parcel).then(() => {}, reportError);
        if (notices.length === 0) queueMicrotask(tellNotices);
        notices.push(parcel.text);
      });
    },
    takeKeys: () => tellNews({ kind: 'takes-keys' }),
    on: <P extends readonly unknown[]>(message: Push<P>, listener: (...params: P) => void) => {
      const own = (params: unknown) => {
        if (message.fits(params)) listener(...params);
      };
      const others = listeners.get(message.channel) ?? new Set();
      listeners.set(message.channel, others.add(own));
      return () => {
        others.delete(own);
      };
    },
  };
}

const longestLine = 10_000;
/** Of each kind. A page that never stops would hold up all windows. */
const mostNewsPerMinute = 200;
const shortened = (text: string) => String(text).slice(0, longestLine);

const isLong = ({ text, bytes }: Parcel) => bytes.length > 0 || text.length > longestInlineText;

async function post(url: string, parcel: Parcel): Promise<ArrayBuffer> {
  const body = toBytes(parcel);
  if (body.length > largestParcel) throw new Error('The message is too large');
  const response = await fetch(url, { method: 'POST', body });
  if (!response.ok) throw new Error('The host did not get the message');
  return response.arrayBuffer();
}

/** The engine leaves the look of a field's list to the desktop, which knows nothing of a dark page. */
function reportLists(tell: (background: string, text: string) => void): void {
  for (const opening of ['mousedown', 'keydown'])
    document.addEventListener(
      opening,
      ({ target }) => {
        if (!(target instanceof HTMLSelectElement)) return;
        const { backgroundColor, color } = getComputedStyle(target);
        tell(backgroundColor, color);
      },
      true,
    );
}

/**
 * A window that takes no focus by a click gets the keyboard as soon as somebody wants to type into it, or touches what says by
 * `data-keyboard` that it can be used with keys.
 */
function reportTyping(tell: (wanted: boolean) => void): void {
  const typing = 'input, textarea, select, [contenteditable], [data-keyboard]';
  const isField = (target: EventTarget | null) =>
    target instanceof Element && target.closest(typing) !== null;
  // Not `pointerdown`: where a menu took the release before, that one doesn't come.
  document.addEventListener('mousedown', event => isField(event.target) && tell(true), true);
  document.addEventListener('focusout', event => {
    if (isField(event.target) && !isField(event.relatedTarget)) end();
  });

  // A field that goes while somebody types there says nothing.
  const removals = new MutationObserver(() => isField(document.activeElement) || end());
  document.addEventListener('focusin', event => {
    if (isField(event.target)) removals.observe(document, { childList: true, subtree: true });
  });
  function end(): void {
    removals.disconnect();
    tell(false);
  }
}
