/**
 * The line to the host. Reads and writes are synchronous and whole lines: asynchronous reads freeze gjs after some ten
 * thousand messages, and every read of bytes leaks.
 */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import System from 'system';
import { answered, type Order, type Question, type Report } from '../protocol/window-process';

export interface Host {
  on<P extends readonly unknown[]>(order: Order<P>, obey: (...params: P) => void): void;
  answer<P extends readonly unknown[], R>(
    question: Question<P, R>,
    answer: (...params: P) => R | Promise<R>,
  ): void;
  tell<P extends readonly unknown[]>(report: Report<P>, ...params: P): void;
  /** Counts work that leaves garbage: a signal from GTK, or a text of some length. */
  worked(textLength?: number): void;
  /** Something has ended that holds much outside of this script's own memory. */
  collectSoon(): void;
}

type Handler = (params: unknown, call: number | undefined) => void;

// A collection that gjs starts by itself runs in slices, and a callback that falls into one is dropped: once it was the
// one that reads this line, nothing runs again. Collecting early and whole leaves it no reason to start one.
const worksPerCollection = 2_000;
const textPerCollection = 4 * 1024 * 1024;

export function connectToHost(fd: number, hostGone: () => void): Host {
  const { InputStream, OutputStream } = findUnixStreams();
  const input = new Gio.DataInputStream({
    base_stream: new InputStream({ fd, close_fd: false }),
  });
  const output = new Gio.DataOutputStream({
    base_stream: new OutputStream({ fd, close_fd: false }),
  });
  const handlers = new Map<string, Handler>();
  let works = 0;
  let text = 0;

  GLib.io_add_watch(
    GLib.IOChannel.unix_new(fd),
    GLib.PRIORITY_DEFAULT,
    GLib.IOCondition.IN | GLib.IOCondition.HUP,
    () => {
      do {
        const [line] = input.read_line_utf8(null);
        if (line === null) {
          hostGone();
          return false;
        }
        handle(line);
      } while (input.get_available() > 0);
      return true;
    },
  );

  function handle(line: string): void {
    worked(line.length);
    try {
      const [name, params, call] = JSON.parse(line) as [string, unknown, number | undefined];
      const handler = handlers.get(name);
      if (!handler) throw new Error('nobody obeys it');
      handler(params, call);
    } catch (error) {
      console.error(`window process: ${line.slice(0, 200)}: ${error}`);
    }
  }

  function worked(textLength = 0): void {
    works++;
    text += textLength;
    if (works < worksPerCollection && text < textPerCollection) return;
    works = text = 0;
    System.gc();
  }

  let collectionsLeft = 0;

  /** Several times, since what a collected object held can itself go only the next time. */
  function collectSoon(): void {
    const isWaiting = collectionsLeft > 0;
    collectionsLeft = 3;
    if (isWaiting) return;
    GLib.timeout_add(GLib.PRIORITY_DEFAULT, 1_000, () => {
      System.gc();
      return --collectionsLeft > 0;
    });
  }

  function write(name: string, params: readonly unknown[]): void {
    const line = JSON.stringify([name, params]);
    worked(line.length);
    try {
      output.put_string(`${line}\n`, null);
    } catch {
      hostGone();
    }
  }

  const reply = (call: number | undefined, fine: boolean, value: unknown) =>
    write(answered.name, [call, fine, value]);
  const refuse = (call: number | undefined, error: unknown) =>
    reply(call, false, error instanceof Error ? error.message : String(error));

  return {
    on(order, obey) {
      handlers.set(order.name, params => {
        if (!order.fits(params)) throw new Error('its parameters do not fit');
        obey(...params);
      });
    },
    answer(question, answer) {
      handlers.set(question.name, (params, call) => {
        if (!question.fits(params)) return refuse(call, 'Its parameters do not fit');
        try {
          const result = answer(...params);
          if (result instanceof Promise)
            result.then(
              value => reply(call, true, value),
              error => refuse(call, error),
            );
          else reply(call, true, result);
        } catch (error) {
          refuse(call, error);
        }
      });
    },
    tell: (report, ...params) => write(report.name, params),
    worked,
    collectSoon,
  };
}

/** They have moved, and newer systems complain where they are looked for in the old place. */
function findUnixStreams(): typeof imports.gi.GioUnix {
  try {
    return imports.gi.GioUnix;
  } catch {
    return { InputStream: Gio.UnixInputStream, OutputStream: Gio.UnixOutputStream };
  }
}
