/** The bridge script's side of `own-world/main.ts`: offers one object to the page itself. */
import {
  type AnswerNow,
  type AskNow,
  answerNowEvent,
  askNowEvent,
  lineGreeting,
  type Offer,
  offerEvent,
  offersWantedEvent,
  type ToBridge,
  type ToPage,
} from '../protocol/publishing';
import { joinLine } from './line';

type Published = {
  requests: Record<string, (...args: never[]) => Promise<unknown>>;
  /** Each takes the page's callback and answers what ends the subscription. */
  subscriptions: Record<string, (callback: (...args: never[]) => void) => () => void>;
  /** The page stands still while they run. Their values are plain data. */
  immediate?: Record<string, (...args: never[]) => unknown>;
};

/** The page finds the object under `name` on its global scope, before its own scripts run. */
export function publish(name: string, { requests, subscriptions, immediate = {} }: Published): void {
  // Only names cross over, since JSON can't carry functions. These stay here, and the page calls
  // them by name.
  const offer: Offer = {
    name,
    requests: Object.keys(requests),
    subscriptions: Object.keys(subscriptions),
    immediate: Object.keys(immediate),
  };
  // The element that the greeting comes from becomes the line for requests and subscriptions. Only
  // the first greeting is served.
  const connect = ({ target }: Event) => serve(target as HTMLDetailsElement, requests, subscriptions);
  document.addEventListener(lineGreeting, connect, { once: true });
  const make = () => document.dispatchEvent(new CustomEvent(offerEvent, { detail: JSON.stringify(offer) }));
  // Either script may be the first.
  document.addEventListener(offersWantedEvent, make, { once: true });
  // Reaches a page script that already listens. One that comes later asks for the offer, and
  // `make` runs a second time.
  make();

  if (offer.immediate.length > 0)
    document.addEventListener(askNowEvent, event => {
      // Events are dispatched synchronously, so the answer goes out before the page's own dispatch
      // of the question returns. A promise would arrive as `{}`.
      const asked = JSON.parse((event as CustomEvent<string>).detail) as AskNow;
      const detail = JSON.stringify(answerNow(immediate, asked));
      document.dispatchEvent(new CustomEvent(answerNowEvent, { detail }));
    });
}

function serve(
  line: HTMLDetailsElement,
  requests: Published['requests'],
  subscriptions: Published['subscriptions'],
): void {
  // What ends each subscription, by the call number that the page gave it. Ending an unknown one
  // does nothing.
  const running = new Map<number, () => void>();
  const send = joinLine<ToBridge, ToPage>(line, 'bridge', async message => {
    const { call } = message;
    if (message.kind === 'unsubscribe') {
      running.get(call)?.();
      running.delete(call);
    } else if (message.kind === 'subscribe') {
      // An unknown subscription is passed over without a word, whereas an unknown request is
      // answered with a failure.
      const subscribe = own(subscriptions, message.subscription);
      if (subscribe)
        running.set(
          call,
          subscribe((...args) => send({ kind: 'event', call, args })),
        );
    } else {
      // Catches a missing request, one that throws at once and one that rejects later, so that the
      // page's call doesn't stay open.
      try {
        const request = own(requests, message.request);
        if (!request) throw new Error(`There is no ${message.request}`);
        send({ kind: 'answer', call, value: await request(...(message.args as never[])) });
      } catch (error) {
        send({ kind: 'failure', call, message: messageOf(error) });
      }
    }
  });
}

/**
 * An error has to travel as data, for one thrown in a listener never reaches whoever dispatched
 * the event. An unknown name gives an undefined value, which JSON leaves out.
 */
function answerNow(immediate: NonNullable<Published['immediate']>, { request, args }: AskNow): AnswerNow {
  try {
    return { value: own(immediate, request)?.(...(args as never[])) };
  } catch (error) {
    return { failure: messageOf(error) };
  }
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/**
 * Names come from the page. Without this, `toString` would find what each object inherits.
 */
const own = <T>(record: Record<string, T>, name: string): T | undefined =>
  Object.hasOwn(record, name) ? record[name] : undefined;
