/** What people do with their plugins. */
import type { PluginActionResult, PluginConfig } from '../../../protocol/plugins';
import { t } from '../../i18n';
import type { DesktopWindow, Platform } from '../../platform';
import { type PluginManifest, validatePluginConfigReplacement } from '../package';
import type { PluginRuntime } from '../runtime';
import type { PluginStateRecord, PluginStateStore } from '../state';
import type { CatalogPlugins } from './catalog-plugins';
import { sanitizePluginUiMessage } from './failure-texts';
import type { LocalPlugins } from './local';
import type { PluginRemoval } from './removal';
import type { SecretSettings } from './secret-settings';

/** Each answers with the plugins as they are afterwards, also when it failed. */
export interface PluginActions {
  setEnabled(id: string, enabled: boolean): Promise<PluginActionResult>;
  /** `changed` names the settings that somebody has touched, if not all. Others stay as they are by now. */
  saveConfig(id: string, config: unknown, changed?: unknown): Promise<PluginActionResult>;
  pickConfigSound(id: string): Promise<PluginActionResult>;
  reload(id: string): Promise<PluginActionResult>;
  /** Reads a local plugin's folder again. */
  refreshLocal(id: string): Promise<PluginActionResult>;
  /** Lets the user choose a folder. */
  loadLocal(): Promise<PluginActionResult>;
  installCatalog(id: string): Promise<PluginActionResult>;
  updateCatalog(id: string): Promise<PluginActionResult>;
  uninstall(id: string): Promise<PluginActionResult>;
  /** `args` are the answers to the command's form. */
  executeCommand(id: string, commandId: string, args?: unknown): Promise<PluginActionResult>;
}

/**
 * What an operation adds to the answer. Undefined means it is done and has nothing to add, as
 * after an uninstall.
 */
type Outcome = Partial<PluginActionResult> | undefined;

export interface PluginActionDeps {
  /**
   * Operations throw to refuse, and this turns it into a failed result. Work done outside the
   * operation would escape that.
   */
  answer(operation: () => Promise<Outcome>): Promise<PluginActionResult>;
  /** Fails for one that isn't installed. */
  find(id: string): PluginStateRecord;
  readKnownManifest(record: PluginStateRecord): Promise<PluginManifest>;
  openConfig(record: PluginStateRecord): PluginConfig;
  pickSound(id: string): Promise<Outcome>;
  runCommand(id: string, commandId: string, args?: unknown): Promise<void>;
  store: PluginStateStore;
  runtime: Pick<PluginRuntime, 'reloadPlugin'>;
  removal: Pick<PluginRemoval, 'remove'>;
  secretSettings: Pick<SecretSettings, 'seal'>;
  localPlugins: Pick<LocalPlugins, 'loadLocalPath' | 'forgetFolder'>;
  catalogPlugins: Pick<CatalogPlugins, 'installCatalog' | 'updateCatalog'>;
  platform: Pick<Platform, 'dialogs' | 'secrets'>;
  /**
   * A function rather than a window, so that the folder dialog gets the window there is when it
   * opens, not the one from when the actions were made.
   */
  getParentWindow(): DesktopWindow | undefined;
}

/**
 * Every action runs wholly inside `answer`, including its first lookup, so an unknown id also ends
 * as a result and not as a rejected promise.
 */
export function createPluginActions(deps: PluginActionDeps): PluginActions {
  const { answer, find, readKnownManifest, openConfig, pickSound, runCommand, store, runtime } = deps;
  const { removal, secretSettings, localPlugins, catalogPlugins, platform } = deps;

  // Saying no isn't a failure: false becomes `canceled`, true adds nothing. A rejection passes
  // through and is answered as an error.
  const unlessDeclined = async (agreement: Promise<boolean>): Promise<Partial<PluginActionResult>> =>
    (await agreement) ? {} : { canceled: true };
  const load = (folder: string) => unlessDeclined(localPlugins.loadLocalPath(folder));

  // All refusals come before the first change, so a team or bundled plugin keeps its folder and
  // its record.
  async function uninstall(id: string): Promise<undefined> {
    const record = find(id);
    if (record.source === 'team')
      throw new Error(
        'Team plugins can only be removed by leaving the organization or by organization policy.',
      );
    if (record.bundled) throw new Error('Bundled plugins cannot be uninstalled. Disable the plugin instead.');
    // Only a plugin loaded from a folder of the user's has a source path. It is forgotten first,
    // and then stays forgotten even if the removal fails.
    if (record.sourcePath) localPlugins.forgetFolder(record.sourcePath);
    await removal.remove(record);
  }

  return {
    setEnabled: (id, enabled) =>
      answer(async () => {
        // The catalog's ban stops only switching on. Switching off stays possible for a plugin
        // that is banned or broken.
        const { source, catalogDisabled, brokenReason, enabled: isOn } = find(id);
        if (source === 'team') throw new Error('Team plugin settings are managed by your organization.');
        if (enabled && catalogDisabled) throw new Error('Plugin is disabled in the catalog.');
        // Concerns a plugin that is already on and broken: its known reason is given and nothing
        // is reloaded. One that is off and broken goes on and is tried again.
        if (enabled && isOn && brokenReason) throw new Error(sanitizePluginUiMessage(brokenReason));
        // The reload gets nothing but the id, so the new state has to be in the store before it.
        store.setEnabled(id, enabled);
        await runtime.reloadPlugin(id);
        // Whoever switches it on again sees whether it works by now.
        const { brokenReason: stillBroken } = find(id);
        if (enabled && stillBroken) throw new Error(sanitizePluginUiMessage(stillBroken));
      }),

    saveConfig: (id, config, changed) =>
      answer(async () => {
        const record = find(id);
        if (record.source === 'team')
          throw new Error('Team plugin configuration is managed by your organization.');
        const manifest = await readKnownManifest(record);
        // The config comes from outside as unknown. From here on only the validated settings are
        // used, not `config` itself.
        const settings = validatePluginConfigReplacement(manifest, config);
        if (!settings.ok) throw new Error('Plugin config is invalid.');
        // Only a secret setting that has a value in this form counts. One that is declared in the
        // schema but left empty doesn't call for unlocking.
        const hasSecret = Object.entries(manifest.configSchema ?? {}).some(
          ([name, { type }]) => type === 'secret' && settings.config[name],
        );
        // Has to be awaited before the stored config is opened and the new one sealed below.
        await (hasSecret ? platform.secrets.unlock() : platform.secrets.reach());
        // What doesn't fit this version of the plugin couldn't be in the form, and may fit the next one.
        const stored = openConfig(record);
        // Tries each setting alone, as a config with one entry, so one that fits isn't lost to
        // another that doesn't. The opened value is judged, but the entry kept below comes from
        // `record.config`, in its stored form.
        const doesNotFit = ([key]: [string, unknown]) =>
          !validatePluginConfigReplacement(manifest, { [key]: stored[key] }).ok;
        const unused = Object.fromEntries(Object.entries(record.config).filter(doesNotFit));
        // The form comes last, so its value wins wherever both have the same key.
        const next = { ...unused, ...settings.config };
        const sealed = secretSettings.seal(manifest.configSchema, next, record.config);
        // Without an array of changed names nothing counts as untouched, and the whole form is
        // taken as the user's wish.
        const untouched = Object.entries(sealed).filter(
          ([key]) => Array.isArray(changed) && !changed.includes(key),
        );
        // The third argument is what the new config is compared with. For untouched settings it
        // repeats the new value, so they show no difference. Say the record has a 2 and b 3, the
        // form sends a 1 and b 5, and only b was changed: the base is a 1 and b 3, and just b
        // differs.
        store.replaceConfig(id, sealed, { ...record.config, ...Object.fromEntries(untouched) });
        // One that is switched off isn't tried now, and its earlier fault would keep it from being switched on.
        if (!record.enabled) store.clearBrokenReason(id);
        await runtime.reloadPlugin(id);
      }),

    pickConfigSound: id => answer(() => pickSound(id)),

    reload: id =>
      answer(async () => {
        if (find(id).catalogDisabled) throw new Error('Plugin is disabled in the catalog.');
        await runtime.reloadPlugin(id);
      }),

    refreshLocal: id =>
      answer(async () => {
        // Goes through the same loading as a first choice of folder, so this can end as canceled
        // too.
        const { sourcePath } = find(id);
        if (!sourcePath) throw new Error('Plugin does not have a local source folder.');
        return load(sourcePath);
      }),

    loadLocal: () =>
      answer(async () => {
        const folders = await platform.dialogs.openFiles({
          title: t('plugins.footer.loadLocal'),
          choose: 'folder',
          confirm: t('plugins.developer.loadUnpacked'),
          parent: deps.getParentWindow(),
        });
        // Closing the dialog gives no folder and counts as canceled. Of several folders only the
        // first is loaded.
        return folders?.[0] ? load(folders[0]) : { canceled: true };
      }),

    installCatalog: id => answer(() => unlessDeclined(catalogPlugins.installCatalog(id))),
    updateCatalog: id => answer(() => unlessDeclined(catalogPlugins.updateCatalog(id))),
    uninstall: id => answer(() => uninstall(id)),

    executeCommand: (id, commandId, args) =>
      answer(async () => {
        await runCommand(id, commandId, args);
        return {};
      }),
  };
}
