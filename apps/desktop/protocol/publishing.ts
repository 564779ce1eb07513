/**
 * How a page's bridge script offers one object to the page itself. The two scripts share the document but no value, so
 * the offer is an event with JSON text, and everything after it passes through an element (`pages/line.ts`).
 */
export const offerEvent = 'burrowly:offer';
export const offersWantedEvent = 'burrowly:offers-wanted';
/**
 * Functions that answer at once don't pass that way: the page asks by the first event, and the second one has come
 * by the time that the first is delivered. Both carry JSON text.
 */
export const askNowEvent = 'burrowly:ask-now';
export const answerNowEvent = 'burrowly:answer-now';
export type AskNow = { request: string; args: unknown[] };
export type AnswerNow = { value?: unknown; failure?: string };

/** The event that brings the element. */
export const lineGreeting = 'burrowly:line';

export interface Offer {
  name: string;
  /** Functions that answer a promise. */
  requests: string[];
  /** Functions that take a callback and answer what ends the subscription. */
  subscriptions: string[];
  /** Functions that answer while the page stands still. */
  immediate: string[];
}

export type ToBridge =
  | { kind: 'call'; call: number; request: string; args: unknown[] }
  | { kind: 'subscribe'; call: number; subscription: string }
  | { kind: 'unsubscribe'; call: number };

export type ToPage =
  | { kind: 'answer'; call: number; value: unknown }
  | { kind: 'failure'; call: number; message: string }
  | { kind: 'event'; call: number; args: unknown[] };
