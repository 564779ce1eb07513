/** Switches plugins, keeps their settings and loads them from folders, for the page. */
import { isRecord } from '../../protocol/check';
import type { PluginActionResult } from '../../protocol/plugins';
import { type Log, messageOf } from '../log';
import { isPluginCommandId, isPluginId, type PluginService } from '../plugins';
import type { Handlers } from './handlers';

/**
 * Nearly all requests check what the page sends before the service sees it, and answer a bad one
 * with a failed result instead of an error. `getSnapshot` and `loadLocal` are handed over as bare
 * functions, so they must work without their `this`.
 */
export function createPluginHandlers({ log, plugins }: { log: Log; plugins: PluginService }) {
  return {
    getPluginsSnapshot: plugins.getSnapshot,
    setPluginEnabled: (id, enabled) =>
      isPluginId(id) && typeof enabled === 'boolean'
        ? plugins.setEnabled(id, enabled)
        : refused('Invalid plugin enable request.'),
    savePluginConfig: (id, config, changed) =>
      isPluginId(id) && isRecord(config)
        ? plugins.saveConfig(id, config, changed)
        : refused('Invalid plugin config request.'),
    reloadPlugin: id => (isPluginId(id) ? plugins.reload(id) : refused('Invalid plugin reload request.')),
    refreshLocalPlugin: id =>
      isPluginId(id) ? plugins.refreshLocal(id) : refused('Invalid plugin refresh request.'),
    // Arguments may be left out, but if they are there they must be a record: `{ cups: 2 }` goes
    // through, 'two' is refused.
    executePluginCommand: (id, commandId, args) =>
      isPluginId(id) && isPluginCommandId(commandId) && (args === undefined || isRecord(args))
        ? plugins.executeCommand(id, commandId, args)
        : refused('Invalid plugin command request.'),
    // Throws on a bad id, unlike its neighbours, because its answer is an inspector state and not
    // an action result.
    getPluginInspector(id) {
      if (!isPluginId(id)) throw new Error('Invalid plugin inspector request.');
      return plugins.getInspectorState(id);
    },
    loadLocalPlugin: plugins.loadLocal,
    getPluginCatalogSnapshot: refresh => plugins.getCatalogSnapshot(refresh === true),
    installCatalogPlugin: id =>
      isPluginId(id) ? plugins.installCatalog(id) : refused('Invalid plugin install request.'),
    updateCatalogPlugin: id =>
      isPluginId(id) ? plugins.updateCatalog(id) : refused('Invalid plugin update request.'),
    uninstallPlugin: id =>
      isPluginId(id) ? plugins.uninstall(id) : refused('Invalid plugin uninstall request.'),

    // The answer goes back to the page unchanged; the branches differ just in what they log. An
    // `ok` without a sound means that the user closed the dialog without choosing.
    async pickPluginConfigSound(pluginId) {
      if (!isPluginId(pluginId)) {
        log.warn('ui', 'Plugin sound pick invalid request.', { ok: false, reason: 'invalid-plugin-id' });
        return refused('Invalid plugin sound request.');
      }
      log.debug('ui', 'Plugin sound pick requested.', { pluginId });
      try {
        const answer = await plugins.pickConfigSound(pluginId);
        const { ok, sound, error: reason } = answer;
        if (!ok) log.warn('ui', 'Plugin sound pick failed.', { pluginId, ok, reason });
        else if (sound) log.debug('ui', 'Plugin sound pick succeeded.', { pluginId, ok, soundId: sound.id });
        else log.debug('ui', 'Plugin sound pick canceled.', { pluginId, ok, canceled: true });
        return answer;
      } catch (error) {
        // An error with an empty message is logged as 'unknown'. It is thrown on afterwards, so
        // the page hears of it as a failed request.
        const reason = messageOf(error) || 'unknown';
        log.error('ui', 'Plugin sound pick errored.', { pluginId, ok: false, reason });
        throw error;
      }
    },
  } satisfies Partial<Handlers>;
}

/**
 * The empty plugin list is there for the shape of the answer. The service wasn't asked, so it
 * doesn't mean that no plugins are installed.
 */
const refused = (error: string): PluginActionResult => ({ ok: false, error, snapshot: { plugins: [] } });
