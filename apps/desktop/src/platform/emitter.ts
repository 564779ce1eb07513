import type { Stop } from './platform';

/** Tells what failed without stopping whoever was at work. */
export type ReportFailure = (what: string, error: unknown) => void;

export interface Emitter<Events extends { [E in keyof Events]: unknown[] }> {
  on<E extends keyof Events>(event: E, listener: (...args: Events[E]) => void): Stop;
  emit<E extends keyof Events>(event: E, ...args: Events[E]): void;
}

/** Listeners hear an event in the order they came. One that throws is reported, and the others hear it all the same. */
export function createEmitter<Events extends { [E in keyof Events]: unknown[] }>(
  report: ReportFailure,
): Emitter<Events> {
  const listeners: { [E in keyof Events]?: Set<(...args: Events[E]) => void> } = {};
  return {
    on(event, listener) {
      // One function may listen twice, and each stop ends only its own.
      const own = (...args: Events[typeof event]) => listener(...args);
      listeners[event] ??= new Set();
      listeners[event].add(own);
      return () => listeners[event]?.delete(own);
    },
    emit(event, ...args) {
      for (const listener of [...(listeners[event] ?? [])])
        try {
          listener(...args);
        } catch (error) {
          report(`a listener of ${String(event)} failed`, error);
        }
    },
  };
}
