/** What plugins change of a pet for longer. It goes with the plugin that wanted it last. */
import type { Stop } from '../../../platform';
import type { PluginStart } from '../../capabilities';

export interface LastingChanges {
  /** In place of the same change by whoever made it before. */
  keep(name: string, plugin: PluginStart, undo: Stop): void;
  undo(name: string): void;
  has(name: string): boolean;
  /** The pet is gone, and what was changed of it. */
  forget(): void;
}

export function createLastingChanges(): LastingChanges {
  const changes = new Map<string, { signal: AbortSignal; undo: Stop }>();
  const watched = new Set<AbortSignal>();
  const gone = new AbortController();

  function undo(name: string): void {
    const change = changes.get(name);
    changes.delete(name);
    change?.undo();
  }

  function undoAllOf(signal: AbortSignal): void {
    watched.delete(signal);
    for (const [name, change] of changes) if (change.signal === signal) undo(name);
  }

  return {
    keep(name, { signal }, undo) {
      changes.set(name, { signal, undo });
      if (watched.has(signal)) return;
      watched.add(signal);
      signal.addEventListener('abort', () => undoAllOf(signal), { once: true, signal: gone.signal });
    },
    undo,
    has: name => changes.has(name),
    forget() {
      changes.clear();
      gone.abort();
    },
  };
}
