/** Follows the terminals of all agents with one look at the desktop every half second, while anybody is interested. */
import { type Log, messageOf } from '../../log';
import type { ForeignWindow, Stop } from '../../platform';
import type { Processes } from './processes';
import { findTerminal, type TerminalWindowInfo } from './terminal-window';

const pollerIntervalMs = 500;
/** A look that takes longer has been lost, and the next one may begin. */
const longestLookMs = 10_000;

export interface WindowTracker {
  findTerminalWindowForPid(clientPid: number): Promise<TerminalWindowInfo | undefined>;
  subscribeWindowTracking(subscription: Subscription): Stop;
}

interface Subscription {
  clientPid: number;
  found(terminal: TerminalWindowInfo): void;
  missing(): void;
}

export interface WindowTrackerDeps {
  /** Other programs' windows, front-most first. */
  foreignWindows(): Promise<ForeignWindow[]>;
  processes: Processes;
  log: Log;
}

export function createWindowTracker({ foreignWindows, processes, log }: WindowTrackerDeps): WindowTracker {
  const subscriptions = new Set<Subscription>();
  /** By agent. */
  const lastWindowIds = new Map<number, number>();
  let timer: NodeJS.Timeout | undefined;
  let lookingSince: number | undefined;

  async function listWindows(): Promise<ForeignWindow[]> {
    try {
      return await foreignWindows();
    } catch (error) {
      log.info('window-tracker', 'listWindows failed — likely Screen Recording permission denied', {
        error: messageOf(error),
        windowCount: 0,
      });
      return [];
    }
  }

  async function find(
    clientPid: number,
    windows: readonly ForeignWindow[],
  ): Promise<TerminalWindowInfo | undefined> {
    const terminal = await findTerminal(clientPid, windows, processes, lastWindowIds.get(clientPid));
    if (terminal?.window) lastWindowIds.set(clientPid, terminal.window.id);
    return terminal;
  }

  async function serve(subscription: Subscription, windows: readonly ForeignWindow[]): Promise<void> {
    try {
      const terminal = await find(subscription.clientPid, windows);
      if (!subscriptions.has(subscription)) return;
      if (terminal) subscription.found(terminal);
      else subscription.missing();
    } catch (error) {
      log.debug('window-tracker', 'poll subscription error', { error: messageOf(error) });
    }
  }

  async function look(): Promise<void> {
    const now = Date.now();
    if (lookingSince !== undefined && now - lookingSince < longestLookMs) return;
    lookingSince = now;
    const windows = await listWindows();
    for (const subscription of subscriptions) await serve(subscription, windows);
    if (lookingSince === now) lookingSince = undefined;
  }

  return {
    async findTerminalWindowForPid(clientPid) {
      const windows = await listWindows();
      const terminal = await find(clientPid, windows);
      if (!terminal)
        log.info('window-tracker', 'no terminal found in ppid chain', {
          clientPid,
          windowCount: windows.length,
        });
      return terminal;
    },

    subscribeWindowTracking(subscription) {
      subscriptions.add(subscription);
      timer ??= setInterval(look, pollerIntervalMs).unref();
      return () => {
        subscriptions.delete(subscription);
        lastWindowIds.delete(subscription.clientPid);
        if (subscriptions.size > 0) return;
        clearInterval(timer);
        timer = undefined;
      };
    },
  };
}
