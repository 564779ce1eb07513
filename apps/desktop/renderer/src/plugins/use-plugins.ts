/** What the program says of its plugins, what can be done to them, and the settings that nobody has saved yet. */
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { ControlCenterApi } from '../../../protocol/control-center';
import type {
  PluginActionResult,
  PluginConfig,
  PluginsSnapshot,
  SafePluginRecord,
} from '../../../protocol/plugins';
import { useI18n } from '../app/i18n';
import { type ScreenAction, useAction } from '../app/use-action';
import { useLatest } from '../app/use-latest';
import { normalizeConfigValues } from './config-values';
import { sortedByName } from './describe';

export interface Plugins extends Pick<ScreenAction, 'busyLabel' | 'error' | 'success'> {
  /** Unknown until the program has started its plugins. */
  list: SafePluginRecord[] | undefined;
  load(): void;

  /** The plugin whose details are open. */
  opened: SafePluginRecord | undefined;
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

  setEnabled(id: string, enabled: boolean): void;
  reload(id: string): void;
  refreshFromFolder(id: string): void;
  /** Asks the user for the folder. */
  loadLocal(): void;
}

export function usePlugins(api: ControlCenterApi): Plugins {
  const { t } = useI18n();
  const [snapshot, setSnapshot] = useState<PluginsSnapshot>();
  const [openedId, setOpenedId] = useState('');
  /** They outlive new snapshots, refused changes and the dialog, but not the choice of another plugin. */
  const [unsaved, setUnsaved] = useState<{ pluginId: string; config: PluginConfig }>(nothingUnsaved);
  const { run: runAction, showError, forgetError, ...said } = useAction();
  const latest = useLatest();

  const load = useCallback(
    () => latest(api.getPluginsSnapshot(), setSnapshot, showError),
    [api, latest, showError],
  );
  useEffect(() => {
    load();
    return api.onPluginsRefresh(load);
  }, [api, load]);

  const list = useMemo(() => snapshot && sortedByName(snapshot.plugins), [snapshot]);
  const opened = list?.find(({ id }) => id === openedId);
  const config = normalizeConfigValues(opened?.configSchema, {
    ...opened?.effectiveConfig,
    ...unsaved.config,
  });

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
    list,
    load() {
      forgetError();
      load();
    },
    opened,
    open(id) {
      setOpenedId(id);
      setUnsaved(known => (known.pluginId === id ? known : { pluginId: id, config: {} }));
    },
    close: () => setOpenedId(''),
    config,
    hasUnsavedConfig: Object.keys(unsaved.config).length > 0,
    changeConfig,
    saveConfig: () =>
      run(
        t('plugins.busy.saving'),
        () => api.savePluginConfig(openedId, config),
        () => {
          // What was typed meanwhile is still to be saved.
          const isNewer = ([key, value]: [string, unknown]) => value !== unsaved.config[key];
          setUnsaved(known => ({
            ...known,
            config: Object.fromEntries(Object.entries(known.config).filter(isNewer)),
          }));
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
        const isNew = plugins.some(({ id }) => !list?.some(known => known.id === id));
        return t(isNew ? 'plugins.toast.localLoaded' : 'plugins.toast.localRefreshed');
      }),
  };
}

const nothingUnsaved = { pluginId: '', config: {} };
