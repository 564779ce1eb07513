/** Answers the page. Whoever else asks is refused before anybody looks at what they want. */
import type { Request } from '../../protocol/bridge';
import { controlCenterRequests } from '../../protocol/control-center';
import { explainFailure } from '../app';
import { type Log, messageOf } from '../log';
import type { Bridge, Page } from '../platform';

type Requests = typeof controlCenterRequests;

/** Parameters arrive as the page sent them: their types are a promise that each handler checks. */
export type Handler<M> =
  M extends Request<infer P, infer R> ? (...params: { [K in keyof P]: unknown }) => R | Promise<R> : never;

/** One for every message that is declared. */
export type Handlers = { [K in keyof Requests]: Handler<Requests[K]> };

export function serveControlCenter(
  { platform: { bridge }, log }: { platform: { bridge: Bridge }; log: Log },
  handlers: Handlers,
  isControlCenter: (sender: Page) => boolean,
): void {
  for (const [name, message] of Object.entries<Request<unknown[], unknown>>(controlCenterRequests)) {
    const handler = handlers[name as keyof Requests] as (...params: unknown[]) => unknown;
    bridge.handle(message, async (sender, ...params) => {
      if (!isControlCenter(sender))
        throw new Error('Burrowly internal UI request came from an unexpected window.');
      try {
        return await handler(...params);
      } catch (failure) {
        const sentence = explainFailure(failure);
        if (sentence === messageOf(failure)) throw failure;
        log.warn('ui', 'control center request failed', { name, reason: messageOf(failure) });
        throw new Error(sentence, { cause: failure });
      }
    });
  }
}
