/** Carries the messages of pages: requests and notices to the host, answers and pushes back. */
import { pack, unpack } from '../../../protocol/parcel';
import { answerPage, pageAsks, pageTells, pushToPage } from '../../../protocol/window-process';
import type { Log } from '../../log';
import type { PageMessages } from '../page-messages';
import type { Page, Point } from '../platform';
import type { Exchange, WireParcel } from './exchange';
import type { WindowProcess } from './window-process';

type Deps = {
  gtk: WindowProcess;
  exchange: Exchange;
  messages: PageMessages;
  log: Log;
  pageOf(id: number): Page | undefined;
  pointerWasAt(place: Point): void;
};

export interface PageLine {
  push(id: number, channel: string, params: readonly unknown[]): void;
}

export function connectPages({ gtk, exchange, messages, log, pageOf, pointerWasAt }: Deps): PageLine {
  gtk.on(pageAsks, async (id, number, wire, pointer) => {
    pointerWasAt(pointer);
    const run = gtk.run();
    const answer = await exchange.send(pack(await outcome(id, wire)), wire.file !== undefined);
    // A new window process counts its requests from 1 again.
    if (run === gtk.run()) gtk.order(answerPage, id, number, answer);
  });

  async function outcome(id: number, wire: WireParcel): Promise<{ value: unknown } | { failure: string }> {
    try {
      const message = unpack(
        wire.file === undefined ? { text: wire.text ?? '', bytes: [] } : await exchange.receive(wire),
      );
      const sender = pageOf(id);
      if (!sender || !isMessage(message)) throw new Error('The message is unreadable');
      return { value: await messages.answer(sender, ...message) };
    } catch (error) {
      return { failure: error instanceof Error ? error.message : String(error) };
    }
  }

  gtk.on(pageTells, async (id, wire, pointer) => {
    pointerWasAt(pointer);
    try {
      // Short notices are heard at once, so that they keep their order and the pointer's place.
      const parcel = exchange.receive(wire);
      const message = unpack(parcel instanceof Promise ? await parcel : parcel);
      const sender = pageOf(id);
      if (sender && isMessage(message)) messages.hear(sender, ...message);
    } catch (error) {
      log.warn('platform', 'unreadable notice', { page: id, error: String(error) });
    }
  });

  return {
    push(id, channel, params) {
      const wire = exchange.send(pack([channel, params]));
      if (!(wire instanceof Promise)) gtk.order(pushToPage, id, wire);
      else
        wire.then(
          file => gtk.order(pushToPage, id, file),
          error => log.error('platform', 'a push was lost', error, { channel }),
        );
    },
  };
}

const isMessage = (value: unknown): value is [channel: string, params: unknown] =>
  Array.isArray(value) && typeof value[0] === 'string';
