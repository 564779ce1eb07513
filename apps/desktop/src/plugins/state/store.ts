/** Keeps what the program knows of its plugins, in one document that is on the disk whenever a change returns. */
import { closeSync, copyFileSync, existsSync, openSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { isRecord } from '../../../protocol/check';
import type { PluginConfig, PluginSource } from '../../../protocol/plugins';
import { changeThere, isMissing, keepCorrupt, openStoreFile } from '../../files';
import { type Log, messageOf } from '../../log';
import { compareNames, pluginManifestFileName } from '../package';
import { type PluginStateRecord, readPluginRecord } from './record';

export const burrowlyPluginStateFileName = 'burrowly-plugin-state.json';

/** Records are the caller's own: changing one changes nothing here. */
export interface PluginStateStore {
  /** Before anything else. False while the document can't be read: it is left alone, and there are no plugins. */
  initialize(): boolean;
  /** Whether that found a damaged document, and so fewer plugins than there were. */
  hasLostPlugins(): boolean;
  /**
   * Those that have to run otherwise since others wrote the document, as the program on another computer with the same home
   * does. Each is told once.
   */
  takeChangedOutside(): string[];
  /** In the order of their ids. */
  listRecords(): PluginStateRecord[];
  getRecord(id: string): PluginStateRecord | undefined;
  upsertRecord(record: PluginStateRecord): PluginStateRecord;
  removeRecord(id: string): void;
  // These fail for a plugin that isn't installed.
  setEnabled(id: string, enabled: boolean): PluginStateRecord;
  /** `shown` is what `config` was made of, if not what is stored. What others have changed since stays. */
  replaceConfig(id: string, config: PluginConfig, shown?: PluginConfig): PluginStateRecord;
  setBrokenReason(id: string, reason: string): PluginStateRecord;
  clearBrokenReason(id: string): PluginStateRecord;
  setHasRunWell(id: string): PluginStateRecord;
}

const version = 1;

export interface PluginStateStoreDeps {
  path: string;
  log: Log;
  /** Each plugin lies in the folder of its kind, by whatever name this computer calls its user's home. */
  installRoots?: Record<PluginSource, string>;
}

export function createPluginStateStore({ path, log, installRoots }: PluginStateStoreDeps): PluginStateStore {
  const file = openStoreFile<ReadonlyMap<string, PluginStateRecord>>(path, {
    log,
    what: 'list of plugins',
    read,
    write: plugins => ({ version, plugins: Object.fromEntries(plugins) }),
    worthKeeping: plugins => new Map([...plugins].filter(([, { manifestPath }]) => isThere(manifestPath))),
  });
  let known: ReadonlyMap<string, PluginStateRecord> | undefined;
  let hasLost = false;
  let isOutOfReach = false;
  const changedOutside = new Set<string>();

  function records(): ReadonlyMap<string, PluginStateRecord> {
    if (!known) throw new Error('Burrowly plugin state has not been initialized.');
    return known;
  }

  function latest(): ReadonlyMap<string, PluginStateRecord> {
    const theirs = file.readChanges();
    return theirs ? learn(theirs, records()) : records();
  }

  function commit(next: ReadonlyMap<string, PluginStateRecord>, before = records()): void {
    learn(file.save(next, before), next);
  }

  function learn(
    found: ReadonlyMap<string, PluginStateRecord>,
    expected: ReadonlyMap<string, PluginStateRecord>,
  ): ReadonlyMap<string, PluginStateRecord> {
    for (const id of new Set([...expected.keys(), ...found.keys()])) {
      const [before, now] = [expected.get(id), found.get(id)];
      if (!runsAlike(before, now)) changedOutside.add(id);
      if (isUpdate(before, now)) setTimeout(() => changedOutside.add(id), updatesSettleMs).unref();
    }
    known = new Map(Array.from(found, ([id, record]) => [id, withOwnFault(record, expected.get(id))]));
    return known;
  }

  function place(record: PluginStateRecord): PluginStateRecord {
    if (!installRoots) return record;
    const installPath = join(installRoots[record.source], record.id);
    return { ...record, installPath, manifestPath: join(installPath, pluginManifestFileName) };
  }

  function read(document: unknown): ReadonlyMap<string, PluginStateRecord> | undefined {
    if (!isRecord(document) || !isRecord(document.plugins)) return undefined;
    const plugins = Object.entries(document.plugins);
    const usable = plugins.flatMap(([id, value]) => {
      const record = readPluginRecord(value);
      return record?.id === id ? [[id, place(record)] as const] : [];
    });
    if (usable.length < plugins.length) {
      hasLost = true;
      const rescued = keepCorrupt(path, copyFileSync);
      log.error('plugin', 'plugin state with records that cannot be used kept aside', { rescued });
    }
    return new Map(usable);
  }

  /** Another computer with the same home may have changed the rest of it, or removed it: then it stays away. */
  function change(id: string, make: (record: PluginStateRecord) => PluginStateRecord): PluginStateRecord {
    const record = records().get(id);
    if (!record) throw new Error(`Plugin is not installed: ${id}`);
    const now = latest().get(id);
    return now ? upsertRecord(make(now)) : structuredClone(make(record));
  }

  function upsertRecord(value: PluginStateRecord): PluginStateRecord {
    const record = readPluginRecord(structuredClone(value));
    if (!record) throw new Error('Invalid plugin state record.');
    const isChange = records().has(record.id);
    // Another computer with the same home has removed it, so only a new install brings it back.
    if (isChange && !latest().has(record.id)) return record;
    commit(new Map(records()).set(record.id, record));
    return structuredClone(record);
  }

  return {
    initialize() {
      const isNew = !existsSync(path);
      known = new Map();
      try {
        const stored = file.read();
        if (!stored && !isNew) {
          console.error(`Failed to read Burrowly plugin state from ${path}; using defaults.`);
          hasLost = true;
        }
        known = stored ?? known;
      } catch (error) {
        // Whoever waits for it asks every few seconds.
        if (!isOutOfReach)
          log.error('plugin', 'list of plugins cannot be read', { reason: messageOf(error) });
        isOutOfReach = true;
        return false;
      }
      commit(known);
      changedOutside.clear();
      return true;
    },
    hasLostPlugins: () => hasLost,
    takeChangedOutside() {
      latest();
      const ids = [...changedOutside];
      changedOutside.clear();
      return ids;
    },
    listRecords: () =>
      structuredClone([...latest().values()].sort((one, other) => compareNames(one.id, other.id))),
    getRecord: id => structuredClone(latest().get(id)),
    upsertRecord,
    removeRecord(id) {
      const remaining = new Map(latest());
      if (remaining.delete(id)) commit(remaining);
    },
    setEnabled: (id, enabled) => change(id, record => ({ ...record, enabled })),
    replaceConfig(id, config, shown) {
      const record = shown && latest().get(id);
      if (!record) return change(id, now => ({ ...now, config }));
      // What nobody has touched is no change, also where it's stored for the first time.
      const before = { ...record, config: { ...shown, ...record.config } };
      const next = { ...record, config: changeThere(before.config, shown, config) as PluginConfig };
      commit(new Map(records()).set(id, next), new Map(records()).set(id, before));
      return structuredClone(next);
    },
    setBrokenReason: (id, brokenReason) =>
      change(id, record => ({ ...record, brokenReason, isUntried: true })),
    clearBrokenReason(id) {
      const record = latest().get(id);
      // Each plugin does this at each start, and mostly for nothing.
      if (record && record.brokenReason === undefined) return structuredClone(record);
      return change(id, ({ brokenReason, ...whole }) => whole);
    },
    setHasRunWell: id => change(id, ({ isUntried, ...record }) => record),
  };
}

/** Opened, since a computer may remember for a while what another one with the same home has removed. */
function isThere(path: string): boolean {
  try {
    closeSync(openSync(path, 'r'));
    return true;
  } catch (error) {
    return !isMissing(error);
  }
}

/** A computer with the same home may see cut-off files for so long. */
const updatesSettleMs = 30_000;

/** Those of the program's own plugins are for the program that has brought them. */
const isUpdate = (one?: PluginStateRecord, other?: PluginStateRecord): boolean =>
  one !== undefined && other !== undefined && !other.bundled && one.version !== other.version;

/** What is broken on one computer may run well on another. */
function withOwnFault(record: PluginStateRecord, own: PluginStateRecord | undefined): PluginStateRecord {
  if (!own || own.brokenReason === record.brokenReason) return record;
  const { brokenReason, ...whole } = record;
  return own.brokenReason === undefined ? whole : { ...whole, brokenReason: own.brokenReason };
}

/** What only one of its computers has to know, or learns at its next start, doesn't count. */
const runsAlike = (one?: PluginStateRecord, other?: PluginStateRecord): boolean =>
  one?.enabled === other?.enabled &&
  one?.catalogDisabled === other?.catalogDisabled &&
  isDeepStrictEqual(one?.config, other?.config);
