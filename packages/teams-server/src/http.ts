/** Questions and answers, as the routes of the service see them. */
import type { IncomingHttpHeaders } from 'node:http';

export interface Asked {
  /** Such as `GET /v1/enrollment/intents/ID/preview`. */
  route: string;
  /** What stands in the place of `ID`. */
  id: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** Of a computer that has joined. */
  credential: string | undefined;
  /** JSON that was sent. */
  body: unknown;
}

/** Content other than bytes goes out as JSON. */
export interface Answer {
  status: number;
  headers?: Record<string, string>;
  content?: Buffer | object;
  /** After so many bytes the connection breaks. */
  breaksAfter?: number;
}

export type Routes = Record<string, (asked: Asked) => Answer | Promise<Answer>>;

export const answer = (content: object): Answer => ({ status: 200, content });

export const refuse = (status: number, code: string): Answer => ({ status, content: { error: { code } } });
