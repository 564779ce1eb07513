/** Who answers and who hears the messages of pages. Every driver delivers through it. */
import type { Notice, Request } from '../../protocol/bridge';
import type { ReportFailure } from './emitter';
import type { Bridge, Page, Stop } from './platform';

/**
 * The driver's side of the bridge: `handle` and `on` fill the two tables, and `answer` and `hear`
 * look a channel up in them.
 */
export interface PageMessages extends Bridge {
  /** Rejects with the message that the page gets to see. */
  answer(sender: Page, channel: string, params: unknown): Promise<unknown>;
  hear(sender: Page, channel: string, params: unknown): void;
}

/**
 * The common form in which handlers and listeners are stored: parameters are still unchecked here,
 * and each wrapper tests them with its message's `fits` before it spreads them.
 */
type Handler = (sender: Page, params: unknown) => unknown;

export function createPageMessages(report: ReportFailure): PageMessages {
  const handlers = new Map<string, Handler>();
  const listeners = new Map<string, Set<Handler>>();

  return {
    handle<P extends readonly unknown[], R>(
      message: Request<P, R>,
      handler: (sender: Page, ...params: P) => R | Promise<R>,
    ): Stop {
      if (handlers.has(message.channel)) throw new Error(`${message.channel} has a handler already`);
      const own: Handler = (sender, params) => {
        if (!message.fits(params)) throw new Error(`Invalid parameters for '${message.channel}'`);
        return handler(sender, ...params);
      };
      handlers.set(message.channel, own);
      return () => {
        // A stop that is called again later must not remove a successor on the same channel, so it
        // deletes only its own wrapper.
        if (handlers.get(message.channel) === own) handlers.delete(message.channel);
      };
    },
    on<P extends readonly unknown[]>(
      message: Notice<P>,
      listener: (sender: Page, ...params: P) => void,
    ): Stop {
      const own: Handler = (sender, params) => {
        // A notice has nobody waiting for an answer, so parameters that don't fit are dropped
        // silently, while a request throws.
        if (message.fits(params)) listener(sender, ...params);
      };
      const others = listeners.get(message.channel) ?? new Set();
      listeners.set(message.channel, others.add(own));
      return () => others.delete(own);
    },
    // Being async, it turns a missing handler, unfit parameters and a handler's own throw into
    // rejections.
    async answer(sender, channel, params) {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`No handler registered for '${channel}'`);
      return handler(sender, params);
    },
    hear(sender, channel, params) {
      // Goes through a copy, so a listener that subscribes or stops another one meanwhile doesn't
      // change who hears this message.
      for (const listener of [...(listeners.get(channel) ?? [])])
        try {
          listener(sender, params);
        } catch (error) {
          report(`a listener of ${channel} failed`, error);
        }
    },
  };
}
