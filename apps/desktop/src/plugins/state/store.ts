/** Keeps what the program knows of its plugins, in one document that is on the disk whenever a change returns. */
import { copyFileSync, mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import { isRecord } from '../../../protocol/check';
import type { PluginConfig } from '../../../protocol/plugins';
import { keepCorrupt, openDocumentFile, removeUnfinishedSaves } from '../../files';
import type { Log } from '../../log';
import { compareNames } from '../package';
import { type PluginStateRecord, readPluginRecord } from './record';

export const burrowlyPluginStateFileName = 'burrowly-plugin-state.json';

/** Records are the caller's own: changing one changes nothing here. */
export interface PluginStateStore {
  /** Once, before anything else. */
  initialize(): void;
  /** Whether that found a damaged document, and so fewer plugins than there were. */
  hasLostPlugins(): boolean;
  /** In the order of their ids. */
  listRecords(): PluginStateRecord[];
  getRecord(id: string): PluginStateRecord | undefined;
  upsertRecord(record: PluginStateRecord): PluginStateRecord;
  removeRecord(id: string): void;
  // These fail for a plugin that isn't installed.
  setEnabled(id: string, enabled: boolean): PluginStateRecord;
  replaceConfig(id: string, config: PluginConfig): PluginStateRecord;
  setBrokenReason(id: string, reason: string): PluginStateRecord;
  clearBrokenReason(id: string): PluginStateRecord;
}

const version = 1;

export function createPluginStateStore({ path, log }: { path: string; log: Log }): PluginStateStore {
  const file = openDocumentFile(path);
  let known: ReadonlyMap<string, PluginStateRecord> | undefined;
  let hasLost = false;

  function records(): ReadonlyMap<string, PluginStateRecord> {
    if (!known) throw new Error('Burrowly plugin state has not been initialized.');
    return known;
  }

  function commit(next: ReadonlyMap<string, PluginStateRecord>): void {
    file.save({ version, plugins: Object.fromEntries(next) });
    known = next;
  }

  function read(): Map<string, PluginStateRecord> {
    const stored = file.read();
    if (stored.found === 'nothing') return new Map();
    if (stored.found !== 'document') {
      console.error(`Failed to read Burrowly plugin state from ${path}; using defaults.`, stored.error);
      hasLost = true;
      keepForRescue('damaged');
      return new Map();
    }
    const { document } = stored;
    if (!isRecord(document) || !isRecord(document.plugins)) {
      hasLost = true;
      keepForRescue('of another kind');
      return new Map();
    }
    const plugins = Object.entries(document.plugins);
    const usable = plugins.flatMap(([id, value]) => {
      const record = readPluginRecord(value);
      return record?.id === id ? [[id, record] as const] : [];
    });
    hasLost = usable.length < plugins.length;
    if (hasLost) keepForRescue('with records that cannot be used', copyFileSync);
    else if (Number(document.version) > version) keepForRescue('of a newer version', copyFileSync);
    return new Map(usable);
  }

  function keepForRescue(what: string, keep?: typeof copyFileSync): void {
    log.error('plugin', `plugin state ${what} kept aside`, { rescued: keepCorrupt(path, keep) });
  }

  function find(id: string): PluginStateRecord {
    const record = records().get(id);
    if (!record) throw new Error(`Plugin is not installed: ${id}`);
    return record;
  }

  function upsertRecord(value: PluginStateRecord): PluginStateRecord {
    const record = readPluginRecord(structuredClone(value));
    if (!record) throw new Error('Invalid plugin state record.');
    commit(new Map(records()).set(record.id, record));
    return structuredClone(record);
  }

  return {
    initialize() {
      mkdirSync(dirname(path), { recursive: true });
      removeUnfinishedSaves(path);
      commit(read());
    },
    hasLostPlugins: () => hasLost,
    listRecords: () =>
      structuredClone([...records().values()].sort((one, other) => compareNames(one.id, other.id))),
    getRecord: id => structuredClone(records().get(id)),
    upsertRecord,
    removeRecord(id) {
      const remaining = new Map(records());
      if (remaining.delete(id)) commit(remaining);
    },
    setEnabled: (id, enabled) => upsertRecord({ ...find(id), enabled }),
    replaceConfig: (id, config) => upsertRecord({ ...find(id), config }),
    setBrokenReason: (id, brokenReason) => upsertRecord({ ...find(id), brokenReason }),
    clearBrokenReason(id) {
      const { brokenReason, ...whole } = find(id);
      // Each plugin does this at each start, and mostly for nothing.
      return brokenReason === undefined ? structuredClone(whole) : upsertRecord(whole);
    },
  };
}
