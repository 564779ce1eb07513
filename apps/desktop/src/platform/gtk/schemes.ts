/** Answers the pages' requests to this program's own address schemes. */
import { answerScheme, schemeAsked, serveScheme } from '../../../protocol/window-process';
import type { Log } from '../../log';
import type { SchemeRequest, SchemeResponse, Schemes } from '../platform';
import type { Exchange } from './exchange';
import type { WindowProcess } from './window-process';

type Handler = (request: SchemeRequest) => SchemeResponse | Promise<SchemeResponse>;
type Deps = { gtk: WindowProcess; exchange: Exchange; log: Log };

export interface SchemesMirror {
  readonly schemes: Schemes;
  /** Tells a new window process every scheme. */
  rebuild(): void;
}

export function createSchemes({ gtk, exchange, log }: Deps): SchemesMirror {
  const handlers = new Map<string, Handler>();

  async function response(request: SchemeRequest): Promise<SchemeResponse> {
    const handler = handlers.get(request.url.slice(0, request.url.indexOf(':')));
    if (!handler) return { status: 404 };
    try {
      return await handler(request);
    } catch (error) {
      log.error('platform', 'an address could not be answered', error, { url: request.url });
      return { status: 500 };
    }
  }

  gtk.on(schemeAsked, async (number, request) => {
    const run = gtk.run();
    const { status, headers = {}, body } = await response(request);
    const file = body && body.length > 0 ? await exchange.store(body) : undefined;
    if (run === gtk.run())
      gtk.order(answerScheme, number, { status, headers, file, length: body?.length ?? 0 });
  });

  return {
    schemes: {
      serve(scheme, handler) {
        handlers.set(scheme, handler);
        gtk.order(serveScheme, scheme);
        return () => {
          if (handlers.get(scheme) === handler) handlers.delete(scheme);
        };
      },
    },
    rebuild() {
      for (const scheme of handlers.keys()) gtk.order(serveScheme, scheme);
    },
  };
}
