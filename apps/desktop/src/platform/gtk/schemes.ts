/** Answers the pages' requests to this program's own address schemes. */
import { answerScheme, schemeAsked, serveScheme } from '../../../protocol/window-process';
import type { Log } from '../../log';
import type { SchemeRequest, SchemeResponse, Schemes } from '../platform';
import type { Exchange } from './exchange';
import type { WindowProcess } from './window-process';

type Handler = (request: SchemeRequest) => SchemeResponse | Promise<SchemeResponse>;
/**
 * The body itself doesn't travel in the order, only the file it was stored in. An empty body has
 * no file and length 0.
 */
type Answer = { status: number; headers: Record<string, string>; file?: string | undefined; length: number };
type Deps = { gtk: WindowProcess; exchange: Exchange; log: Log };

export interface SchemesMirror {
  readonly schemes: Schemes;
  /** Tells a new window process every scheme. */
  rebuild(): void;
}

export function createSchemes({ gtk, exchange, log }: Deps): SchemesMirror {
  const handlers = new Map<string, Handler>();

  // Turns failures into a status, so that the request still gets an answer: 404 for a scheme
  // without a handler, 500 if the handler or the storing of its body fails.
  async function answer(request: SchemeRequest): Promise<Answer> {
    const handler = handlers.get(request.url.slice(0, request.url.indexOf(':')));
    if (!handler) return nothing(404);
    try {
      const { status, headers = {}, body = new Uint8Array() } = await handler(request);
      const file = body.length > 0 ? await exchange.store(body) : undefined;
      return { status, headers, file, length: body.length };
    } catch (error) {
      log.error('platform', 'an address could not be answered', error, { url: request.url });
      return nothing(500);
    }
  }

  gtk.on(schemeAsked, async (number, request) => {
    // Remembered before the wait, to notice afterwards whether the asking process has been
    // replaced.
    const run = gtk.run();
    const answered = await answer(request);
    // A new window process counts its requests from 1 again.
    if (run === gtk.run()) gtk.order(answerScheme, number, answered);
    else exchange.discard(answered);
  });

  return {
    schemes: {
      serve(scheme, handler) {
        // A second handler for the same scheme replaces the first.
        handlers.set(scheme, handler);
        gtk.order(serveScheme, scheme);
        return () => {
          // The stop of a replaced handler must not remove its successor. The window process isn't
          // told of a removal; later requests simply get 404.
          if (handlers.get(scheme) === handler) handlers.delete(scheme);
        };
      },
    },
    rebuild() {
      // The handlers outlive a window process, so their names are all that a new one needs.
      for (const scheme of handlers.keys()) gtk.order(serveScheme, scheme);
    },
  };
}

const nothing = (status: number): Answer => ({ status, headers: {}, length: 0 });
