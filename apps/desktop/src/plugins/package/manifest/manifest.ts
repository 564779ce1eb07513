/** What `burrowly.plugin.json` says of its plugin, once it is checked. */
import type {
  PluginConfigSchema,
  PluginIconName,
  PluginPermission,
  PluginSpriteLayout,
} from '../../../../protocol/plugins';

export const pluginManifestFileName = 'burrowly.plugin.json';

/** The very object that was read: nothing is filled in, trimmed or reordered. */
export type PluginManifest = DeclarativePluginManifest | JavascriptPluginManifest;

interface ManifestBase {
  id: string;
  /** Like every text that people read, perhaps a reference into the plugin's own catalogs. */
  name: string;
  description?: string;
  version: string;
  icon?: PluginIconName;
  permissions: PluginPermission[];
  configSchema?: PluginConfigSchema;
}

/** No code: timers that make the default pet speak or react. */
export interface DeclarativePluginManifest extends ManifestBase {
  manifestVersion: 1;
  runtime: 'declarative';
  triggers: PluginTimerTrigger[];
}

/** A script that runs in a hidden page. */
export interface JavascriptPluginManifest extends ManifestBase {
  manifestVersion: 2 | 3;
  runtime: 'javascript';
  sdkVersion: string;
  /** The script's path in the plugin's folder, perhaps with a `./` that no archive knows. */
  entry: string;
  network?: { hosts: string[] };
  /** Version 3 only, and so are the panels. */
  assets?: PluginAssets;
  /** HTML files by the names of their panels. */
  panels?: Record<string, string>;
}

/** A setting that takes the place of a value. */
export interface ConfigReference {
  config: string;
}

export interface PluginTimerTrigger {
  on: 'timer';
  everyMinutes: number | ConfigReference;
  actions: PluginAction[];
}

export type PluginAction =
  | { type: 'pet.speak'; message: string | ConfigReference }
  | { type: 'pet.react'; reaction: string | ConfigReference };

/** Files by kind and name. */
export type PluginAssets = Partial<Record<'icons' | 'images' | 'svgs' | 'sounds', Record<string, string>>> & {
  sprites?: Record<string, PluginSpriteAsset>;
};

export interface PluginSpriteAsset extends PluginSpriteLayout {
  path: string;
}
