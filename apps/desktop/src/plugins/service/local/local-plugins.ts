/** Plugins from folders of the user's disk: installed as copies, and anew whenever their folder changes. */
import { lstat, readdir, realpath } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { isMissing, pathExists } from '../../../files';
import { type Log, messageOf } from '../../../log';
import {
  compareNames,
  isUnderPath,
  type PluginSource,
  pluginManifestFileName,
  readLocalPluginSource,
} from '../../package';
import type { PluginRuntime } from '../../runtime';
import type { PluginStateRecord, PluginStateStore } from '../../state';
import { asksForMore, type ConfirmPermissions, type ConsentQuestion, networkHostsOf } from '../consent';
import { installPlugin, isInstalled } from '../install';
import type { PluginRemoval } from '../removal';
import { type DevPluginWatcher, startDevPluginWatcher } from './watcher';

export interface LocalPlugins {
  /** Answers whether the user agreed, if they had to be asked. */
  loadLocalPath(sourceFolder: string): Promise<boolean>;
  /** Why what its folder holds by now can't be installed. */
  findFault(sourceFolder: string): unknown;
  /** Its changes are nobody's business any more. */
  forgetFolder(sourceFolder: string): void;
  /** Loads what developers name, then whatever was loaded before, and follows their changes from then on. */
  start(named: DevelopmentPlugins): Promise<void>;
  stop(): void;
}

export interface DevelopmentPlugins {
  /** Folders whose subfolders are plugins. */
  roots: readonly string[];
  paths: readonly string[];
}

export interface LocalPluginsDeps {
  log: Log;
  store: PluginStateStore;
  runtime: Pick<PluginRuntime, 'reloadPlugin'>;
  removePlugin: PluginRemoval['remove'];
  /** Where the copies are installed. */
  installRoot: string;
  confirmPermissions: ConfirmPermissions;
  /** Without anybody having asked for it. */
  pluginsChanged(): void;
}

export function createLocalPlugins(deps: LocalPluginsDeps): LocalPlugins {
  const { log, store, runtime, installRoot } = deps;
  let named: DevelopmentPlugins = { roots: [], paths: [] };
  const watcher: DevPluginWatcher = startDevPluginWatcher({ log, folderChanged: reload });
  let isStopped = false;
  /** Folders that are being loaded, and whether they have changed again since. */
  const loading = new Map<string, boolean>();
  const faults = new Map<string, unknown>();

  async function readSource(sourceFolder: string): Promise<PluginSource> {
    try {
      const source = await readLocalPluginSource(sourceFolder);
      if (faults.delete(source.folder)) deps.pluginsChanged();
      return source;
    } catch (error) {
      // Whoever has thrown the folder away keeps the copy.
      if (!isMissing(error)) {
        faults.set(sourceFolder, error);
        deps.pluginsChanged();
      }
      throw error;
    }
  }

  function refuseTaken(id: string): PluginStateRecord | undefined {
    const record = store.getRecord(id);
    if (record?.source === 'team')
      throw new Error('A Team plugin with this id is managed by your organization.');
    if (record?.source === 'catalog') throw new Error('A catalog plugin with this id is already installed.');
    return record;
  }

  /** Until the user agrees, the earlier copy runs on. */
  async function install(source: PluginSource, agree: ConfirmPermissions): Promise<boolean> {
    const { manifest, folder } = source;
    // It would change with every load of itself, and be loaded again.
    if (isUnderPath(folder, installRoot)) throw new Error('Selected plugin folder is invalid.');
    const isNeeded = () => {
      const known = refuseTaken(manifest.id);
      // What somebody agreed to in one folder isn't for another one that calls itself the same.
      return known?.sourcePath !== folder || asksForMore(manifest, known);
    };
    const known = store.getRecord(manifest.id);
    const approved = known?.sourcePath === folder ? known : undefined;
    if (isNeeded() && !(await agree({ manifest, approved, isNeeded }))) return false;
    refuseTaken(manifest.id);
    await installPlugin(store, {
      ...source,
      root: installRoot,
      origin: { source: 'local', sourcePath: folder },
    });
    watcher.watchFolder(folder);
    return true;
  }

  // By itself

  const isNamed = (folder: string) => named.paths.includes(folder) || named.roots.includes(dirname(folder));

  /** Neither at every save nor at every start. */
  async function askOnce(question: ConsentQuestion, folder: string): Promise<boolean> {
    const { manifest } = question;
    const asked = [manifest.id, ...manifest.permissions, ...networkHostsOf(manifest)].sort().join();
    // The folder may hold another plugin by now.
    const find = () => store.listRecords().find(({ sourcePath }) => sourcePath === folder);
    if (find()?.declined === asked) return false;
    const agreed = await deps.confirmPermissions({ ...question, isUnexpected: true });
    const known = find();
    // The program's end closes the box as well, and declines nothing.
    if (!agreed && known && !isStopped) {
      store.upsertRecord({ ...known, declined: asked });
      deps.pluginsChanged();
    }
    return agreed;
  }

  /** The runtime starts its copy by itself. One that is broken may do better when its author saves it once more. */
  async function isCurrent(source: PluginSource, isSaved: boolean): Promise<boolean> {
    const known = store.getRecord(source.manifest.id);
    if (known?.sourcePath !== source.folder || (isSaved && known.brokenReason)) return false;
    return isInstalled(known, source);
  }

  /** Whoever names a folder to the program has agreed to what is in it. Others are asked. */
  async function loadByItself(folder: string, failure: string, isSaved = false): Promise<void> {
    if (loading.has(folder)) {
      loading.set(folder, true);
      return;
    }
    let started: Promise<void> | undefined;
    do {
      loading.set(folder, false);
      try {
        const source = await readSource(folder);
        if (await isCurrent(source, isSaved)) continue;
        const agree = isNamed(folder)
          ? async () => true
          : (question: ConsentQuestion) => askOnce(question, source.folder);
        if (await install(source, agree))
          started = runtime.reloadPlugin(source.manifest.id).then(deps.pluginsChanged);
      } catch (error) {
        log.error('plugin', failure, { folder, reason: messageOf(error) });
      }
    } while (loading.get(folder));
    loading.delete(folder);
    // What is saved meanwhile doesn't wait for it.
    await started;
  }

  function reload(folder: string): void {
    // A folder that another has taken the place of may still be watched.
    if (!isNamed(folder) && !sourceFolders().includes(folder)) return;
    log.info('plugin', 'dev hot reload', { sourceFolder: folder });
    void loadByItself(folder, 'dev hot reload failed', true);
  }

  const sourceFolders = () => store.listRecords().flatMap(({ sourcePath }) => sourcePath ?? []);

  // Folders full of plugins

  async function foldersIn(root: string): Promise<string[]> {
    const entries = await readdir(root, { withFileTypes: true });
    return entries
      .filter(entry => entry.isDirectory() && !entry.name.startsWith('.'))
      .map(({ name }) => join(root, name))
      .sort(compareNames);
  }

  /** Removes plugins whose folder is gone from a root, or now holds another one. A fault in a folder removes nothing. */
  async function pruneStale(root: string): Promise<void> {
    for (const record of store.listRecords()) {
      const { id, sourcePath } = record;
      if (!sourcePath || dirname(sourcePath) !== root || !(await isStale(id, sourcePath))) continue;
      await deps.removePlugin(record).catch(error => {
        log.warn('plugin', 'dev plugin not removed whole', { pluginId: id, reason: messageOf(error) });
      });
    }
  }

  return {
    async loadLocalPath(sourceFolder) {
      const source = await readSource(sourceFolder);
      const isInstalled = await install(source, deps.confirmPermissions);
      if (isInstalled) await runtime.reloadPlugin(source.manifest.id);
      return isInstalled;
    },
    findFault: folder => faults.get(folder),
    forgetFolder: watcher.unwatchFolder,
    async start({ roots, paths }) {
      named = {
        roots: await Promise.all(roots.map(root => realpath(root).catch(() => resolve(root)))),
        paths: await Promise.all(paths.map(behindLinks)),
      };
      for (const folder of named.paths) {
        watcher.watchFolder(folder);
        await loadByItself(folder, 'dev plugin path load failed');
      }
      for (const root of named.roots) {
        watcher.watchRoot(root);
        try {
          for (const folder of await foldersIn(root)) {
            watcher.watchFolder(folder);
            if (await pathExists(join(folder, pluginManifestFileName)))
              await loadByItself(folder, 'dev plugin root load failed');
          }
          await pruneStale(root);
        } catch (error) {
          log.error('plugin', 'dev plugin root load failed', { folder: root, reason: messageOf(error) });
        }
      }
      // Side by side: some may wait for their user's word.
      const others = sourceFolders().filter(folder => !isNamed(folder));
      for (const folder of others) watcher.watchFolder(folder);
      log.info('plugin', 'dev plugin watcher started', {
        roots: named.roots.length,
        paths: named.paths.length + others.length,
      });
      await Promise.all(others.map(folder => loadByItself(folder, 'persisted local plugin load failed')));
    },
    stop() {
      isStopped = true;
      watcher.stop();
    },
  };
}

async function isStale(id: string, sourcePath: string): Promise<boolean> {
  try {
    await lstat(sourcePath);
  } catch (error) {
    return isMissing(error);
  }
  const source = await readLocalPluginSource(sourcePath).catch(() => undefined);
  return source !== undefined && source.manifest.id !== id;
}

/** Folders above it may be links, as some people's homes are. The folder itself may not, and may still be missing. */
const behindLinks = async (path: string) =>
  join(await realpath(dirname(path)).catch(() => dirname(path)), basename(path));
