/** What a plugin can learn of itself: its settings, its texts and its files. */
import { getActiveLocaleLang } from '../../../i18n';
import { type PluginTexts, resolveDeclaredAssetPath, translatePluginConfig } from '../../package';
import type { PluginSdkCalls } from '../api';
import { assetFolders, isAssetKind } from '../assets';
import type { PluginSdkContext } from '../context';
import { asText, check, isRecord } from '../reading';

export type OwnCalls = PluginSdkCalls<'config' | 'i18n' | 'assets'>;

/**
 * The texts come in as a parameter and are bound to the plugin's id here, so a plugin can't ask
 * for the texts of another.
 */
export function createOwnCalls(
  context: PluginSdkContext,
  texts: Pick<PluginTexts, 'makePluginT' | 'resolvePluginText'>,
): OwnCalls {
  const { needs, pluginId, config, manifest, record } = context;
  const t = texts.makePluginT(pluginId);

  return {
    'config.get'() {
      needs();
      // Translated anew on each call, from the settings that the plugin was started with.
      return translatePluginConfig(config, text => texts.resolvePluginText(pluginId, text));
    },
    // New settings start the plugin anew, so a running one never sees them change.
    'config.onChange'(listener) {
      needs();
      // The listener is neither kept nor called; the answer tells just whether one was passed.
      return { ok: Boolean(listener) };
    },
    'config.offChange': () => ({ ok: true }),

    'i18n.t': (key, values) => t(asText(key ?? ''), isRecord(values) ? values : undefined),
    'i18n.locale': getActiveLocaleLang,

    'assets.resolve'(kind, name) {
      needs();
      const asset = { kind: asText(kind), name: asText(name) };
      // Must come before the folder is looked up, which works for known kinds alone.
      check(isAssetKind(asset.kind), 'Invalid plugin asset kind.');
      // The path is dropped on purpose: the call is made for its check of the declaration.
      resolveDeclaredAssetPath(manifest, record.installPath, assetFolders[asset.kind], asset.name);
      // The plugin gets a reference of kind and name back, not a path on the user's disk.
      return asset;
    },
  };
}
