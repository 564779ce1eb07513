/** Carries the messages of pages: requests and notices to the host, answers and pushes back. */
import { createLane } from '../../../protocol/lane';
import { type Parcel, pack, unpack } from '../../../protocol/parcel';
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
  /**
   * Undefined once the page is gone, so it is asked again after each wait.
   */
  pageOf(id: number): Page | undefined;
  pointerWasAt(place: Point): void;
};

export interface PageLine {
  push(id: number, channel: string, params: readonly unknown[]): void;
}

export function connectPages({ gtk, exchange, messages, log, pageOf, pointerWasAt }: Deps): PageLine {
  // Notices and pushes have a lane each. Requests use none: their answers may overtake each other,
  // since the number tells which request is meant.
  const arriving = createLane();
  const leaving = createLane();

  gtk.on(pageAsks, async (id, number, wire, pointer) => {
    pointerWasAt(pointer);
    const run = gtk.run();
    const send = (outcome: object) => exchange.send(pack(outcome), wire.file !== undefined);
    try {
      // A failure while packing or sending the answer is caught here as well as one of the
      // handler, and the page gets its text instead. Only if that can't be sent either does the
      // outer catch log it.
      const answer = await outcome(id, wire)
        .then(send)
        .catch(error => send({ failure: messageOf(error) }));
      // A new window process counts its requests from 1 again.
      if (run === gtk.run() && pageOf(id)) gtk.order(answerPage, id, number, answer);
      else exchange.discard(answer);
    } catch (error) {
      log.error('platform', 'a page waits for its answer', error);
    }
  });

  async function outcome(id: number, wire: WireParcel): Promise<{ value: unknown }> {
    const parcel = exchange.receive(wire);
    const message = unpack(parcel instanceof Promise ? await parcel : parcel);
    // Looked up after the parcel has arrived, since the page may have closed in the meantime.
    const sender = pageOf(id);
    if (!sender || !isMessage(message)) throw new Error('The message is unreadable');
    return { value: await messages.answer(sender, ...message) };
  }

  gtk.on(pageTells, (id, wire, pointer) => {
    pointerWasAt(pointer);
    arriving(() => {
      const parcel = exchange.receive(wire);
      return parcel instanceof Promise ? parcel.then(told, unreadable) : told(parcel);
    });

    function told({ text, bytes }: Parcel): void {
      // One parcel may carry several notices, one on each line, which share its bytes. So a packed
      // notice must have no line break of its own. Each is unpacked by itself: a broken one is
      // logged, and those after it are still heard.
      for (const notice of text.split('\n'))
        try {
          const message = unpack({ text: notice, bytes });
          const sender = pageOf(id);
          if (sender && isMessage(message)) messages.hear(sender, ...message);
        } catch (error) {
          unreadable(error);
        }
    }
    function unreadable(error: unknown): void {
      log.warn('platform', 'unreadable notice', { page: id, error: String(error) });
    }
  });

  return {
    push(id, channel, params) {
      // Packed and handed over at the time of the call; only the order to the window process waits
      // for its turn in the lane.
      const wire = exchange.send(pack([channel, params]));
      leaving(() => {
        // Without a wait the order goes out directly. After one, the page may have closed, and
        // then the file is discarded because no page will fetch it.
        if (!(wire instanceof Promise)) return gtk.order(pushToPage, id, wire);
        return wire.then(
          file => (pageOf(id) ? gtk.order(pushToPage, id, file) : exchange.discard(file)),
          error => log.error('platform', 'a push was lost', error, { channel }),
        );
      });
    },
  };
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/**
 * Only the channel is checked. The params stay unknown, and may be missing altogether.
 */
const isMessage = (value: unknown): value is [channel: string, params: unknown] =>
  Array.isArray(value) && typeof value[0] === 'string';
