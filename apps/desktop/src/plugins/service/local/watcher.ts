/** Notices when a developer saves something in a plugin's folder. */
import { existsSync, type FSWatcher, statSync, watch } from 'node:fs';
import { join } from 'node:path';
import { type Log, messageOf } from '../../../log';
import { pluginManifestFileName } from '../../package';

/** Editors write a file in several steps, and builds write several files. */
const debounceMs = 350;

export interface DevPluginWatcher {
  /** What lies directly in it, that is. */
  watchFolder(folder: string): void;
  unwatchFolder(folder: string): void;
  /** A folder whose subfolders are plugins, later ones included. */
  watchRoot(root: string): void;
  stop(): void;
}

export interface DevPluginWatcherDeps {
  log: Log;
  /** Some time after the last change. */
  folderChanged(folder: string): void;
}

export function startDevPluginWatcher({ log, folderChanged }: DevPluginWatcherDeps): DevPluginWatcher {
  const watchers = new Map<string, FSWatcher>();
  const changes = new Map<string, NodeJS.Timeout>();

  function follow(path: string, what: string, changed: (name: string | null) => void): void {
    if (watchers.has(path)) return;
    try {
      const watcher = watch(path, { persistent: false }, (_, name) => changed(name));
      // Its folder is gone, perhaps.
      watcher.on('error', () => {});
      watchers.set(path, watcher);
    } catch (error) {
      log.debug('plugin', `dev ${what} failed`, { folder: path, error: messageOf(error) });
    }
  }

  function schedule(folder: string): void {
    clearTimeout(changes.get(folder));
    const timer = setTimeout(() => {
      changes.delete(folder);
      // Builds often make their folder anew, and its watcher would stay with the old one.
      watchers.get(folder)?.close();
      watchers.delete(folder);
      watchFolder(folder);
      if (existsSync(join(folder, pluginManifestFileName))) folderChanged(folder);
    }, debounceMs);
    changes.set(folder, timer.unref());
  }

  const watchFolder = (folder: string) => follow(folder, 'watch', () => schedule(folder));

  function unwatchFolder(folder: string): void {
    watchers.get(folder)?.close();
    watchers.delete(folder);
    clearTimeout(changes.get(folder));
    changes.delete(folder);
  }

  return {
    watchFolder,
    unwatchFolder,
    watchRoot(root) {
      follow(root, 'root watch', name => {
        const folder = name && !name.startsWith('.') && join(root, name);
        if (!folder || !statSync(folder, { throwIfNoEntry: false })?.isDirectory()) return;
        // It may still be empty, and be filled now.
        watchFolder(folder);
        schedule(folder);
      });
    },
    stop() {
      for (const watcher of watchers.values()) watcher.close();
      for (const timer of changes.values()) clearTimeout(timer);
      watchers.clear();
      changes.clear();
    },
  };
}
