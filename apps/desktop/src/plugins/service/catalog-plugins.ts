/** Plugins from the catalog: listed, installed, updated, and switched off where the catalog says so. */
import { createHash } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type { PluginCatalogListing, PluginCatalogSnapshot } from '../../../protocol/plugins';
import { isVersionNewer } from '../../app';
import { inTurn } from '../../files';
import { t } from '../../i18n';
import { type Log, messageOf } from '../../log';
import type { PluginCatalogClient, PluginCatalogEntry } from '../catalog';
import { type PluginPackage, readPluginZip } from '../package';
import type { PluginRuntime } from '../runtime';
import type { PluginStateRecord, PluginStateStore } from '../state';
import { asksForMore, type ConfirmPermissions } from './consent';
import { safeError } from './failure-texts';
import { installPlugin } from './install';
import type { PluginRemoval } from './removal';

export interface CatalogPlugins {
  /** Never fails: without a catalog it is empty, and says why. */
  getCatalogSnapshot(refresh: boolean): Promise<PluginCatalogSnapshot>;
  // Both answer whether the user agreed, if they had to be asked.
  installCatalog(id: string): Promise<boolean>;
  updateCatalog(id: string): Promise<boolean>;
}

export interface CatalogPluginsDeps {
  log: Log;
  store: PluginStateStore;
  runtime: Pick<PluginRuntime, 'reloadPlugin'>;
  catalog: PluginCatalogClient;
  appVersion: string;
  installRoot: string;
  confirmPermissions: ConfirmPermissions;
  forgetLeftovers: PluginRemoval['forgetLeftovers'];
  /** Without anybody having asked for it. */
  pluginsChanged(): void;
}

export function createCatalogPlugins(deps: CatalogPluginsDeps): CatalogPlugins {
  const { log, store, runtime, catalog } = deps;

  // The list

  function isCatalogEntryCompatible({ minBurrowlyVersion, maxBurrowlyVersion }: PluginCatalogEntry): boolean {
    // Both bounds are inclusive, since an equal version is not newer: with bounds 1.2.0 and 1.4.0,
    // the app versions 1.2.0 and 1.4.0 both fit and 1.4.1 does not.
    return (
      !isVersionNewer(minBurrowlyVersion, deps.appVersion) &&
      !isVersionNewer(deps.appVersion, maxBurrowlyVersion)
    );
  }

  function describe(entry: PluginCatalogEntry): PluginCatalogListing {
    // What is named here stays out of the listing, and the rest is passed on. A new field of an
    // entry therefore reaches the listing unless it is named as well.
    const { downloadUrl, sha256, minBurrowlyVersion, maxBurrowlyVersion, network, ...listed } = entry;
    const { disabled, deprecated, ...shown } = listed;
    // A record from another source leaves installed false, so a local plugin with the same id does
    // not count as this one.
    const record = store.getRecord(entry.id);
    return {
      ...shown,
      installed: record?.source === 'catalog',
      ...(record?.bundled && { bundled: true }),
      ...(deprecated && { deprecated }),
    };
  }

  /** Answers whether anything is other than before. */
  async function updateCatalogMetadata(entry: PluginCatalogEntry): Promise<boolean> {
    const record = store.getRecord(entry.id);
    if (record?.source !== 'catalog' || record.bundled) return false;
    // The old marks are taken off first, because the spreads below only add. A mark that the
    // catalog has since dropped would otherwise stay in the record.
    const { catalogDisabled, catalogDeprecated, catalogStatusReason, ...others } = record;
    // Enabled can go from true to false here, but not back. An entry that is disabled and later
    // allowed again gives true && false, then false && true, so the plugin stays off until
    // something else switches it on.
    const marked: PluginStateRecord = {
      ...others,
      enabled: record.enabled && !entry.disabled,
      ...(entry.disabled && { catalogDisabled: true }),
      ...(entry.deprecated && { catalogDeprecated: true }),
      ...(entry.statusReason && { catalogStatusReason: entry.statusReason }),
      ...(entry.sdkVersion && { sdkVersion: entry.sdkVersion }),
    };
    // Entries without news end here, so a refresh writes nothing for them and the caller has
    // nothing to announce.
    if (isDeepStrictEqual(marked, record)) return false;
    store.upsertRecord(marked);
    if (record.enabled && !marked.enabled) await runtime.reloadPlugin(entry.id);
    return true;
  }

  // One plugin

  function findRecord(id: string, isUpdate: boolean): PluginStateRecord | undefined {
    // Asked before the download and again around the question, because the answer can change in
    // between. It returns undefined for a new install and the catalog record for an update, and
    // throws in all other cases.
    const record = store.getRecord(id);
    if (record?.bundled)
      throw new Error(
        isUpdate
          ? 'Bundled plugins update with Burrowly.'
          : 'Plugin is already installed as a bundled plugin.',
      );
    if (record?.source === 'local') throw new Error('A local plugin with this id is already loaded.');
    if (record && !isUpdate) throw new Error('Plugin is already installed.');
    if (isUpdate && record?.source !== 'catalog') throw new Error('Catalog plugin is not installed.');
    return record;
  }

  // Holds for updates as well: a deprecated plugin that is installed stays enabled with its mark,
  // but gets no further version from here.
  function refuseUnfit(entry: PluginCatalogEntry): void {
    if (entry.disabled) throw new Error('Plugin is disabled in the catalog.');
    if (entry.deprecated) throw new Error('Plugin is deprecated in the catalog.');
    if (!isCatalogEntryCompatible(entry))
      throw new Error('Plugin is incompatible with this Burrowly version.');
  }

  /** Exactly what the catalog promises, or a failure. */
  async function download(entry: PluginCatalogEntry): Promise<PluginPackage> {
    const { id: pluginId, version, sha256, downloadUrl } = entry;
    const zip = await catalog.downloadCatalogPluginZip(entry);
    const downloadHost = new URL(downloadUrl).hostname;
    log.debug('plugin', 'Plugin catalog ZIP downloaded.', { pluginId, sizeBytes: zip.length, downloadHost });
    // Checked over the raw bytes before anything is unpacked. The digest is lowercase hex and the
    // comparison is exact, so the checksum of the entry has to be lowercase too.
    if (createHash('sha256').update(zip).digest('hex') !== sha256)
      throw new Error(t('plugins.catalog.damaged'));
    const plugin = await readPluginZip(zip);
    const { manifest } = plugin;
    // The records were looked up under the entry's id, so a manifest with another id would slip
    // past those checks even if its checksum matched.
    if (manifest.id !== pluginId || manifest.version !== version)
      throw new Error(t('plugins.catalog.damaged'));
    log.debug('plugin', 'Plugin catalog manifest previewed.', { pluginId, ...kindOf(manifest) });
    return plugin;
  }

  // Refusals that need no download come first, then the package is fetched, then the user is
  // asked, and only then is anything installed. False means that the user declined.
  async function installOrUpdateCatalog(id: string, isUpdate: boolean): Promise<boolean> {
    findRecord(id, isUpdate);
    const entry = await catalog.getCatalogPlugin(id, isUpdate);
    const { version, runtime: runtimeKind, sdkVersion, statusReason } = entry;
    log.debug('plugin', 'Plugin catalog entry selected.', {
      pluginId: id,
      version,
      runtime: runtimeKind,
      sdkVersion,
      currentAppVersion: deps.appVersion,
    });
    refuseUnfit(entry);
    const plugin = await download(entry);
    // While somebody is asked, the plugin may come or go by another way.
    const isNeeded = () => asksForMore(plugin.manifest, findRecord(id, isUpdate));
    const question = { manifest: plugin.manifest, approved: findRecord(id, isUpdate), isNeeded };
    // A new install has no record and therefore asks; an update asks only for wishes beyond those
    // approved. isNeeded looks up the record anew on each call, and throws if the plugin has come
    // or gone meanwhile.
    if (isNeeded() && !(await deps.confirmPermissions(question))) return false;
    // Undefined here means a new install, since an update without a record throws. Looking again
    // after the question also stops an install whose id was taken meanwhile.
    if (!findRecord(id, isUpdate)) await deps.forgetLeftovers(id);
    await installPlugin(store, {
      ...plugin,
      root: deps.installRoot,
      origin: { source: 'catalog', sdkVersion, catalogStatusReason: statusReason },
    });
    await runtime.reloadPlugin(id);
    return true;
  }

  /** One after the other, so that a second request finds what the first one did. */
  const logged = (id: string, isUpdate: boolean) =>
    inTurn(`catalog plugin ${id}`, async () => {
      const what = `Plugin catalog ${isUpdate ? 'update' : 'install'}`;
      const begun = performance.now();
      const outcome = () => ({ pluginId: id, durationMs: performance.now() - begun });
      log.info('plugin', `${what} requested.`, { pluginId: id });
      try {
        const hasAgreed = await installOrUpdateCatalog(id, isUpdate);
        const version = store.getRecord(id)?.version;
        // A declined question is neither a success nor a failure, so no outcome is logged for it.
        if (hasAgreed) log.info('plugin', `${what} succeeded.`, { ...outcome(), version });
        return hasAgreed;
      } catch (error) {
        const reasons = { reason: messageOf(error), uiReason: safeError(error) };
        log.warn('plugin', `${what} failed.`, { ...outcome(), ...reasons });
        throw error;
      }
    });

  return {
    async getCatalogSnapshot(refresh) {
      try {
        const { plugins } = await catalog.getPluginCatalog(refresh);
        let isOther = false;
        // The await has to stand before isOther: the other way round, the first change would
        // short-circuit the rest and leave their records as they were.
        for (const entry of plugins) isOther = (await updateCatalogMetadata(entry)) || isOther;
        if (isOther) deps.pluginsChanged();
        // Filtered after the records were marked, so an installed plugin is still switched off by
        // a disabled entry that the list no longer shows.
        const offered = plugins.filter(entry => !entry.disabled && isCatalogEntryCompatible(entry));
        return { plugins: offered.map(describe) };
      } catch (error) {
        log.warn('plugin', 'Plugin catalog snapshot failed.', { reason: messageOf(error) });
        return { plugins: [], error: safeError(error) };
      }
    },
    installCatalog: id => logged(id, false),
    updateCatalog: id => logged(id, true),
  };
}

const kindOf = (manifest: PluginPackage['manifest']) => ({
  manifestVersion: manifest.manifestVersion,
  runtime: manifest.runtime,
  ...(manifest.runtime === 'javascript' && { sdkVersion: manifest.sdkVersion }),
});
