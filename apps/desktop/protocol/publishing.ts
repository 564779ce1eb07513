/**
 * How a page's bridge script offers one object to the page itself. The two scripts share the document but no value, so
 * the offer is an event with JSON text, and everything after it passes through a message port.
 */
export const offerEvent = 'burrowly:offer';
export const offersWantedEvent = 'burrowly:offers-wanted';
/** What the message says that brings the port. */
export const portGreeting = 'burrowly:port';

export interface Offer {
  name: string;
  /** Functions that answer a promise. */
  requests: string[];
  /** Functions that take a callback and answer what ends the subscription. */
  subscriptions: string[];
}

export type ToBridge =
  | { kind: 'call'; call: number; request: string; args: unknown[] }
  | { kind: 'subscribe'; call: number; subscription: string }
  | { kind: 'unsubscribe'; call: number };

export type ToPage =
  | { kind: 'answer'; call: number; value: unknown }
  | { kind: 'failure'; call: number; message: string }
  | { kind: 'event'; call: number; args: unknown[] };
