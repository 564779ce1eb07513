/**
 * Where a page's bridge script and the window process meet. The script runs in a world of its own: the page sees neither
 * its names nor its handlers.
 */
export const bridgeWorld = 'burrowly';

/** Message handlers of the window process that the bridge script finds in its world. */
export const pageHandlers = {
  /** A parcel's text for the host; answered with `=text` or `@file`. */
  asks: 'asks',
  /** A parcel's text for the host. */
  tells: 'tells',
  /** JSON of a `PageNews`. */
  news: 'news',
  /** Answered with JSON: the `DroppedFile`s of the last drop. */
  dropped: 'dropped',
} as const;

/** `file` is the name under which the parcel scheme hands out its bytes, once. */
export type DroppedFile = { name: string; size: number; file: string };

export type PageNews =
  | { kind: 'dom-ready' }
  /** Somebody is about to type into a field, or has left it. */
  | { kind: 'keyboard'; wanted: boolean }
  /** What is typed from here on arrives where it belongs. */
  | { kind: 'takes-keys' }
  /** A list is about to open from a field with these colours. */
  | { kind: 'list'; background: string; text: string }
  | { kind: 'console'; level: 0 | 1 | 2 | 3; message: string; line: number; source: string };

/** Parcels too long for a message are posted here, and fetched from here: `<scheme>://<the page's key>/…`. */
export const parcelScheme = 'burrowly-parcel';

/** What the window process leaves in the bridge script's world before the script runs. */
export interface BridgeStart {
  /** The page's start argument. */
  argument: unknown;
  /** Opens the parcel scheme to this script alone, and begins the questions that it stops the page with. */
  key: string;
}
export const startName = 'burrowlyStart';

/** The function by which the window process hands over a push: its parcel's text, or the name of its file. */
export const pushName = 'burrowlyPush';
export type PushReceiver = (text: string | null, file: string | null) => void;

/** The event by which the page's own world hands its console lines to the bridge script, as JSON text. */
export const consoleEvent = 'burrowly:console';
