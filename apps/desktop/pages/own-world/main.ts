/**
 * Runs in the page's own world, before its scripts: passes its console lines on, and makes the object that the bridge
 * script offers, if it offers one.
 */
import { consoleEvent } from '../../protocol/page-world';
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
} from '../../protocol/publishing';
import { watchConsole } from '../console';
import { createLine, joinLine } from '../line';

// Console lines leave as JSON text in document events, and an offer comes in the same way. The
// offer becomes a frozen global object whose requests and subscriptions run over a line of their
// own, matched by call numbers, while immediate requests go through the document and are answered
// before they return.
watchConsole(line => document.dispatchEvent(new CustomEvent(consoleEvent, { detail: JSON.stringify(line) })));

document.addEventListener(
  offerEvent,
  event => take(JSON.parse((event as CustomEvent<string>).detail) as Offer),
  { once: true },
);
// Events are dispatched synchronously, so the listener above must stand already: the offer may
// arrive during this very call.
document.dispatchEvent(new CustomEvent(offersWantedEvent));

function take({ name, requests, subscriptions, immediate }: Offer): void {
  const line = createLine();
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const callbacks = new Map<number, (...args: unknown[]) => void>();
  let lastCall = 0;

  // Requests and subscriptions draw numbers from one counter, so no number means both. An answer
  // or failure uses up its entry, whereas a callback stays for further events.
  const send = joinLine<ToPage, ToBridge>(line, 'page', message => {
    if (message.kind === 'event') return callbacks.get(message.call)?.(...message.args);
    const { resolve, reject } = waiting.get(message.call) ?? {};
    waiting.delete(message.call);
    if (message.kind === 'answer') resolve?.(message.value);
    else reject?.(new Error(message.message));
  });

  const request =
    (name: string) =>
    (...args: unknown[]) =>
      new Promise((resolve, reject) => {
        const call = ++lastCall;
        // Throws at once for what can't be copied, and so rejects.
        send({ kind: 'call', call, request: name, args });
        // Entered only after sending, so a message that can't be copied leaves nothing behind. No
        // answer is missed, as the line delivers in a later turn.
        waiting.set(call, { resolve, reject });
      });

  const subscription = (name: string) => (callback: (...args: unknown[]) => void) => {
    const call = ++lastCall;
    callbacks.set(call, callback);
    send({ kind: 'subscribe', call, subscription: name });
    return () => {
      // `delete` is true only once, so a repeated call tells the bridge nothing.
      if (callbacks.delete(call)) send({ kind: 'unsubscribe', call });
    };
  };

  const members = [
    ...requests.map(name => [name, request(name)] as const),
    ...subscriptions.map(name => [name, subscription(name)] as const),
    ...immediate.map(name => [name, (...args: unknown[]) => askNow({ request: name, args })] as const),
  ];
  Object.defineProperty(globalThis, name, { value: Object.freeze(Object.fromEntries(members)) });
  // The bridge script keeps it.
  document.documentElement.append(line);
  // The greeting bubbles up to the document only while the element stands in it.
  line.dispatchEvent(new CustomEvent(lineGreeting, { detail: name, bubbles: true }));
  line.remove();
}

/**
 * Relies on dispatch returning only after its listeners have run. Without an answer by then, the
 * result is `undefined`.
 */
function askNow(asked: AskNow): unknown {
  let answer: AnswerNow = {};
  const hear = (event: Event) => {
    answer = JSON.parse((event as CustomEvent<string>).detail) as AnswerNow;
  };
  document.addEventListener(answerNowEvent, hear, { once: true });
  document.dispatchEvent(new CustomEvent(askNowEvent, { detail: JSON.stringify(asked) }));
  if (answer.failure !== undefined) throw new Error(answer.failure);
  return answer.value;
}
