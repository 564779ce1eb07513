/** What the program says of its plugins, what can be done to them, and the settings that nobody has saved yet. */
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { ControlCenterApi } from '../../../protocol/control-center';
import type {
  PluginActionResult,
  PluginCatalogSnapshot,
  PluginConfig,
  PluginsSnapshot,
  SafePluginRecord,
} from '../../../protocol/plugins';
import { useI18n } from '../app/i18n';
import { type ScreenAction, useAction } from '../app/use-action';
import { useArrival } from '../app/use-arrival';
import { useLatest } from '../app/use-latest';
import { usePlacesHeld } from '../app/use-places-held';
import { configToSave, normalizeConfigValues, typedSince, unfitFields } from './config-values';
import { type PluginFilter, pluginFilters } from './describe';
import { mergePluginEntries, type PluginEntry } from './entries';

export interface Plugins extends Pick<ScreenAction, 'busyLabel' | 'error' | 'success'> {
  /** Unknown until the program has started its plugins. */
  entries: PluginEntry[] | undefined;
  trouble: PluginsSnapshot['trouble'];
  load(): Promise<void>;
  filter: PluginFilter;
  setFilter(filter: PluginFilter): void;
  /** What passes the filter. */
  shown: PluginEntry[];
  /** Unknown until it has answered. */
  catalog: PluginCatalogSnapshot | undefined;
  refreshCatalog(): Promise<unknown>;

  /** The plugin whose details are open. */
  opened: PluginEntry | undefined;
  open(id: string): void;
  close(): void;
  /** Its settings as the form shows them. */
  config: PluginConfig;
  hasUnsavedConfig: boolean;
  changeConfig(key: string, value: unknown): void;
  saveConfig(): Promise<boolean>;
  importSound(key: string): void;
  /** Answers whether it went well. */
  runCommand(id: string, commandId: string, values?: PluginConfig): Promise<boolean>;

  install(id: string): void;
  update(id: string): void;
  uninstall(id: string): Promise<void>;
  setEnabled(id: string, enabled: boolean): void;
  reload(id: string): void;
  refreshFromFolder(id: string): void;
  /** Asks the user for the folder. */
  loadLocal(): void;
}

export function usePlugins(api: ControlCenterApi): Plugins {
  const { t } = useI18n();
  const [snapshot, setSnapshot] = useState<PluginsSnapshot>();
  const [catalog, setCatalog] = useState<PluginCatalogSnapshot>();
  const [openedId, setOpenedId] = useState('');
  /** They outlive new snapshots, refused changes and the dialog, but not the choice of another plugin. */
  const [unsaved, setUnsaved] = useState<{ pluginId: string; config: PluginConfig }>(nothingUnsaved);
  const { run: runAction, showError, forgetError, ...said } = useAction();
  const showArrival = useArrival();
  const latest = useLatest();
  const latestCatalog = useLatest();

  const load = useCallback(
    () => latest(api.getPluginsSnapshot(), setSnapshot, showError),
    [api, latest, showError],
  );
  /** The catalog waits for the network, and nothing else waits for the catalog. */
  const loadAll = useCallback(() => {
    void latestCatalog(api.getPluginCatalogSnapshot(), setCatalog, () => setCatalog({ plugins: [] }));
    return load();
  }, [api, load, latestCatalog]);
  useEffect(() => {
    void loadAll();
    return api.onPluginsRefresh(load);
  }, [api, load, loadAll]);

  const entries = useMemo(() => mergePluginEntries(snapshot?.plugins, catalog?.plugins), [snapshot, catalog]);
  const [filter, setFilter] = useState<PluginFilter>('all');
  const passing = useMemo(() => entries.filter(pluginFilters[filter].keeps), [entries, filter]);
  const { shown, hold } = usePlacesHeld(passing, filter, said.busyLabel !== '');
  const opened = entries.find(({ id }) => id === openedId);
  const formOf = (plugin?: SafePluginRecord) =>
    normalizeConfigValues(plugin?.configSchema, { ...plugin?.effectiveConfig, ...unsaved.config });

  const changeConfig = (key: string, value: unknown) =>
    setUnsaved(known =>
      known.pluginId === openedId ? { ...known, config: { ...known.config, [key]: value } } : known,
    );

  /** `done` says what happened, if there is something to say. */
  async function run(
    label: string,
    action: () => Promise<PluginActionResult>,
    done: (result: PluginActionResult) => string,
  ): Promise<boolean> {
    hold();
    const wentWell = await runAction(label, async () => {
      const result = await action();
      setSnapshot(result.snapshot);
      if (!result.ok) throw new Error(result.error ?? t('problem.unknown'));
      return done(result);
    });
    // A list that was asked for before may be older than this answer, and would replace it.
    load();
    return wentWell;
  }

  return {
    ...said,
    entries: snapshot && entries,
    trouble: snapshot?.trouble,
    filter,
    setFilter,
    // One that has just been installed no longer passes as one of the catalog, and stays as it is now.
    shown: shown.flatMap(entry => (entry.isGone ? (entries.find(({ id }) => id === entry.id) ?? []) : entry)),
    load() {
      forgetError();
      return loadAll();
    },
    catalog,
    refreshCatalog: () =>
      runAction(t('plugins.busy.refreshing'), async () => {
        const answer = await api.getPluginCatalogSnapshot(true);
        if (answer.error) throw new Error(answer.error);
        // An earlier request may still wait for the network, and fail.
        latestCatalog(Promise.resolve(answer), setCatalog, showError);
        return t('plugins.toast.catalogRefreshed');
      }),
    opened,
    open(id) {
      // It may be about another one.
      forgetError();
      // Another computer with the same home may have changed its settings.
      void load();
      setOpenedId(id);
      setUnsaved(known => (known.pluginId === id ? known : { pluginId: id, config: {} }));
    },
    close: () => setOpenedId(''),
    config: formOf(opened?.installed),
    hasUnsavedConfig: Object.keys(unsaved.config).length > 0,
    changeConfig,
    saveConfig: () =>
      run(
        t('plugins.busy.saving'),
        async () => {
          // All of them are saved, and those that nobody has touched here stay as they are by now.
          const { plugins } = await api.getPluginsSnapshot();
          const plugin = plugins.find(({ id }) => id === openedId);
          const settings = configToSave(formOf(plugin), unsaved.config, unfitFields(plugin ?? {}));
          return api.savePluginConfig(openedId, settings, Object.keys(unsaved.config));
        },
        () => {
          setUnsaved(known => ({ ...known, config: typedSince(unsaved.config, known.config) }));
          return t('plugins.toast.configSaved');
        },
      ),
    importSound: key =>
      run(
        t('plugins.busy.loading'),
        () => api.pickPluginConfigSound(openedId),
        ({ sound }) => {
          if (!sound) return '';
          changeConfig(key, sound);
          return t('plugins.toast.soundImported');
        },
      ),
    runCommand: (id, commandId, values) =>
      run(
        t('plugins.busy.running'),
        () => api.executePluginCommand(id, commandId, values),
        () => t('plugins.toast.commandRan'),
      ),
    install: id =>
      run(
        t('plugins.busy.installing'),
        () => api.installCatalogPlugin(id),
        ({ canceled }) => t(canceled ? 'plugins.toast.noPluginInstalled' : 'plugins.toast.pluginInstalled'),
      ),
    update: id =>
      run(
        t('plugins.busy.updating'),
        () => api.updateCatalogPlugin(id),
        ({ canceled }) => t(canceled ? 'plugins.toast.noPluginUpdate' : 'plugins.toast.pluginUpdated'),
      ),
    async uninstall(id) {
      const isGone = await run(
        t('plugins.busy.uninstalling'),
        () => api.uninstallPlugin(id),
        () => t('plugins.toast.pluginUninstalled'),
      );
      if (isGone) setOpenedId('');
    },
    setEnabled: (id, enabled) =>
      run(
        t('plugins.busy.saving'),
        () => api.setPluginEnabled(id, enabled),
        () => t(enabled ? 'plugins.toast.pluginEnabled' : 'plugins.toast.pluginDisabled'),
      ),
    reload: id =>
      run(
        t('plugins.busy.reloading'),
        () => api.reloadPlugin(id),
        () => t('plugins.toast.pluginReloaded'),
      ),
    refreshFromFolder: id =>
      run(
        t('plugins.busy.refreshingSource'),
        () => api.refreshLocalPlugin(id),
        ({ canceled }) => t(canceled ? 'plugins.refreshDeclined' : 'plugins.toast.localRefreshed'),
      ),
    loadLocal: () =>
      run(t('plugins.busy.loading'), api.loadLocalPlugin, ({ canceled, snapshot: { plugins } }) => {
        if (canceled) return t('plugins.toast.noLocalLoaded');
        const arrived = plugins.find(({ id }) => !snapshot?.plugins.some(known => known.id === id));
        if (!arrived) return t('plugins.toast.localRefreshed');
        setFilter('all');
        showArrival(`plugin-${arrived.id}`);
        return t('plugins.toast.localLoaded');
      }),
  };
}

const nothingUnsaved = { pluginId: '', config: {} };
