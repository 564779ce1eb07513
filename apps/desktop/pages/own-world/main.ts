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
  type Offer,
  offerEvent,
  offersWantedEvent,
  portGreeting,
  type ToBridge,
  type ToPage,
} from '../../protocol/publishing';
import { watchConsole } from '../console';

watchConsole(line => document.dispatchEvent(new CustomEvent(consoleEvent, { detail: JSON.stringify(line) })));

document.addEventListener(
  offerEvent,
  event => take(JSON.parse((event as CustomEvent<string>).detail) as Offer),
  { once: true },
);
document.dispatchEvent(new CustomEvent(offersWantedEvent));

function take({ name, requests, subscriptions, immediate }: Offer): void {
  const { port1: port, port2 } = new MessageChannel();
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const callbacks = new Map<number, (...args: unknown[]) => void>();
  let lastCall = 0;

  const send = (message: ToBridge) => port.postMessage(message);
  port.onmessage = ({ data }: MessageEvent<ToPage>) => {
    if (data.kind === 'event') return callbacks.get(data.call)?.(...data.args);
    const { resolve, reject } = waiting.get(data.call) ?? {};
    waiting.delete(data.call);
    if (data.kind === 'answer') resolve?.(data.value);
    else reject?.(new Error(data.message));
  };

  const request =
    (name: string) =>
    (...args: unknown[]) =>
      new Promise((resolve, reject) => {
        const call = ++lastCall;
        // Throws at once for what can't be copied, and so rejects.
        send({ kind: 'call', call, request: name, args });
        waiting.set(call, { resolve, reject });
      });

  const subscription = (name: string) => (callback: (...args: unknown[]) => void) => {
    const call = ++lastCall;
    callbacks.set(call, callback);
    send({ kind: 'subscribe', call, subscription: name });
    return () => {
      if (callbacks.delete(call)) send({ kind: 'unsubscribe', call });
    };
  };

  const members = [
    ...requests.map(name => [name, request(name)] as const),
    ...subscriptions.map(name => [name, subscription(name)] as const),
    ...immediate.map(name => [name, (...args: unknown[]) => askNow({ request: name, args })] as const),
  ];
  Object.defineProperty(globalThis, name, { value: Object.freeze(Object.fromEntries(members)) });
  postMessage(portGreeting + name, '*', [port2]);
}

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
