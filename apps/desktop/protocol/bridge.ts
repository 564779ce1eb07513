/**
 * The seam between host and pages. Every message is declared once, in this folder; both sides get name, parameters and
 * answer from the declaration.
 */
import type { Check } from './check';

/** Page to host, with a reply. */
export interface Request<P extends readonly unknown[], R> {
  readonly kind: 'request';
  readonly channel: string;
  readonly fits: Check<P>;
  /** Never set: carries the answer's type. */
  readonly answer?: R;
}

/** Page to host, without a reply. */
export interface Notice<P extends readonly unknown[]> {
  readonly kind: 'notice';
  readonly channel: string;
  readonly fits: Check<P>;
}

/** Host to page, without a reply. */
export interface Push<P extends readonly unknown[]> {
  readonly kind: 'push';
  readonly channel: string;
  readonly fits: Check<P>;
}

/** Curried, so that the answer's type is written and the parameters' type follows from their check. */
export const request =
  <R>() =>
  <P extends readonly unknown[]>(channel: string, fits: Check<P>): Request<P, R> => ({
    kind: 'request',
    channel,
    fits,
  });

export const notice = <P extends readonly unknown[]>(channel: string, fits: Check<P>): Notice<P> => ({
  kind: 'notice',
  channel,
  fits,
});

export const push = <P extends readonly unknown[]>(channel: string, fits: Check<P>): Push<P> => ({
  kind: 'push',
  channel,
  fits,
});

/** What every page script gets to talk to the host with. */
export interface PageHost {
  request<P extends readonly unknown[], R>(message: Request<P, R>, ...params: P): Promise<R>;
  /** Stops the page, and all others of its process, until the answer is there. Both must be short. */
  requestNow<P extends readonly unknown[], R>(message: Request<P, R>, ...params: P): R;
  notify<P extends readonly unknown[]>(message: Notice<P>, ...params: P): void;
  /** A push whose parameters don't fit is dropped. Returns what ends the subscription. */
  on<P extends readonly unknown[]>(message: Push<P>, listener: (...params: P) => void): () => void;
  /** What people have typed since a companion got the keyboard has waited for this. */
  takeKeys(): void;
  /** The page's start argument, given when its window was made. */
  readonly argument: unknown;
}
