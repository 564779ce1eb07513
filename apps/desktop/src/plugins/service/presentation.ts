/** Tells of an installed plugin what people may see of it: in their language, and nothing of where it lies. */
import { existsSync } from 'node:fs';
import { realpath } from 'node:fs/promises';
import { join } from 'node:path';
import {
  type PluginCommandMeta,
  type PluginConfig,
  type PluginConfigSchema,
  type PluginPresentation,
  type PluginSpritePreview,
  type PluginWishes,
  pluginPermissions,
  type SafePluginRecord,
} from '../../../protocol/plugins';
import {
  collectDeclaredPluginFiles,
  compareNames,
  eachConfigField,
  getEffectivePluginConfig,
  type PluginManifest,
  type PluginTexts,
  pluginManifestFileName,
  pluginSpriteUrl,
  readPluginFile,
  tooHeavyEnding,
  translatePluginConfig,
} from '../package';
import type { PluginRuntime } from '../runtime';
import type { PluginSdk } from '../sdk';
import type { PluginStateRecord } from '../state';
import { safeError, sanitizePluginUiMessage } from './failure-texts';
import type { LocalPlugins } from './local';

export interface PresentationDeps {
  readManifest(record: PluginStateRecord): Promise<PluginManifest>;
  openConfig(record: PluginStateRecord): PluginConfig;
  texts: PluginTexts;
  getPublicState: PluginSdk['getPublicState'];
  isStarting: PluginRuntime['isStarting'];
  findFault: LocalPlugins['findFault'];
}

/** Names what is absent, too: whatever is declared anew can't be forgotten here. */
type Whole<T> = { [K in keyof Required<T>]: T[K] };

/**
 * The result comes in two parts. What the record itself tells is gathered first and can't be lost;
 * what needs the plugin's folder comes from present, which may fail. A plugin with an unreadable
 * manifest is therefore still listed, with a reason why it is broken.
 */
export function createPresentation(deps: PresentationDeps) {
  const { readManifest, openConfig, texts, getPublicState } = deps;

  // Gathers what only the manifest and the running code can tell. The catalogs have to be loaded
  // before the first text is translated, and the manifest must be one that nobody else holds,
  // because its schema is changed on the way.
  async function present(record: PluginStateRecord): Promise<Whole<PluginPresentation>> {
    const { id, installPath } = record;
    const manifest = await readManifest(record);
    // Only these bring catalogs along.
    if (manifest.manifestVersion === 3) await texts.ensurePluginLocales(id, installPath);
    const translate = <T extends string | undefined>(text: T) => texts.resolvePluginText(id, text);
    // The commands come as the plugin registered them, with keys in place of texts, and are
    // translated further down.
    const { commands, status } = getPublicState(id);
    const { iconDataUrl, iconIsTooHeavy } = await readPluginIcon(manifest, installPath);
    const settings = getEffectivePluginConfig(manifest, openConfig(record));
    return {
      name: texts.nameOf(manifest),
      description: translate(manifest.description),
      icon: manifest.icon,
      iconDataUrl,
      iconIsTooHeavy,
      configSchema: manifest.configSchema && inLanguage(manifest.configSchema, translate),
      effectiveConfig: translatePluginConfig(settings.config, translate),
      configErrors: settings.errors,
      spritePreviews: getSafeSpritePreviews(manifest),
      commands: commands.map(command => translateCommand(command, translate)),
      status,
    };
  }

  return async (record: PluginStateRecord): Promise<SafePluginRecord> => {
    // Only a plugin that was loaded from a folder of its user has a source path, and so a fault to
    // look for.
    const fault = record.sourcePath && deps.findFault(record.sourcePath);
    // Written out field by field instead of spread, so that nothing of the record gets out
    // unnamed. The type demands each key even where its value is undefined: a field added to
    // SafePluginRecord won't compile until it is dealt with here or in present.
    const known: Whole<Omit<SafePluginRecord, keyof PluginPresentation>> = {
      id: record.id,
      version: record.version,
      source: record.source,
      sourcePath: record.sourcePath,
      teamOwnership: record.teamOwnership,
      teamPolicy: record.teamPolicy,
      bundled: record.bundled,
      enabled: record.enabled,
      brokenReason: sanitizePluginUiMessage(record.brokenReason),
      approvedPermissions: record.approvedPermissions,
      runtime: record.runtime,
      sdkVersion: record.sdkVersion,
      catalogDisabled: record.catalogDisabled,
      catalogDeprecated: record.catalogDeprecated,
      catalogStatusReason: record.catalogStatusReason,
      isStarting: deps.isStarting(record.id) || undefined,
      waitsFor: declinedWishes(record),
      folderFault: fault ? safeError(fault).replace(manifestFault, `${pluginManifestFileName}: `) : undefined,
    };
    // The await has to stand within the try, or a failure of present would pass by the catch.
    try {
      return { ...known, ...(await present(record)) };
    } catch (error) {
      // A reason that the record already has goes first. The failure met just now only fills the
      // gap.
      return { ...known, brokenReason: known.brokenReason ?? safeError(error) };
    }
  };
}

/**
 * Matches at the start only. A fault of the manifest then reads as the file's name and what is
 * wrong in it, and any other fault stays as it was.
 */
const manifestFault = /^Plugin manifest validation failed: /;

/** Those that its user hasn't agreed to in another way since. */
function declinedWishes(record: PluginStateRecord): PluginWishes | undefined {
  const { id, declined, approvedPermissions, approvedNetworkHosts = [] } = record;
  // The plugin's id is struck out together with what has been agreed to, since whatever is no
  // permission counts as a host below. For drink.water with "drink.water,commands,a.example"
  // declined and commands approved since, only the host a.example is left.
  const known: readonly string[] = [id, ...approvedPermissions, ...approvedNetworkHosts];
  const wishes = declined?.split(',').filter(wish => !known.includes(wish)) ?? [];
  // In the order of pluginPermissions, not in that of the declined text. A word that isn't in that
  // list ends up among the hosts.
  const permissions = pluginPermissions.filter(permission => wishes.includes(permission));
  const hosts = wishes.filter(wish => !permissions.some(permission => permission === wish));
  return wishes.length > 0 ? { permissions, hosts } : undefined;
}

/**
 * What is undefined stays undefined, so optional texts can be passed without a check.
 */
type Translate = <T extends string | undefined>(text: T) => T;

/**
 * Makes a copy, because the command given belongs to the running plugin and is translated anew for
 * each look at it. The pet's menu uses this as well. A title whose translation is empty falls back
 * to the text as registered, so no command is left without a name. Of a form, only the label of
 * its button and its fields are carried over.
 */
export function translateCommand(command: PluginCommandMeta, translate: Translate): PluginCommandMeta {
  const { title, description, form } = command;
  return {
    ...command,
    title: translate(title) || title,
    ...(description && { description: translate(description) }),
    ...(form && {
      form: {
        submitLabel: translate(form.submitLabel),
        fields: form.fields.map(field => ({
          ...field,
          label: translate(field.label),
          ...(field.options && {
            options: field.options.map(option => ({ ...option, label: translate(option.label) })),
          }),
        })),
      },
    }),
  };
}

/** Changes the schema itself, which was read for this alone: it can be nested too deeply for a copy. */
function inLanguage(schema: PluginConfigSchema, translate: Translate): PluginConfigSchema {
  // Each key is overwritten by its text. A manifest that was kept for later would stay in the
  // language of the first call.
  for (const field of eachConfigField(schema)) {
    field.label = translate(field.label);
    field.description = translate(field.description);
    for (const option of field.options ?? []) option.label = translate(option.label);
  }
  return schema;
}

// Pictures

const pluginIconDataUrlMaxBytes = 64 * 1024;

/**
 * Never fails over a picture: without a usable icon the plugin is presented all the same.
 */
async function readPluginIcon(
  manifest: PluginManifest,
  installPath: string,
): Promise<Pick<PluginPresentation, 'iconDataUrl' | 'iconIsTooHeavy'>> {
  // Only files that the manifest declares as icons are considered, whatever else lies in the
  // folder.
  const icons = collectDeclaredPluginFiles(manifest).filter(({ kind }) => kind === 'icons');
  const chosen = choosePluginIconAssetName(
    manifest.id,
    manifest.icon,
    icons.map(({ name }) => name),
  );
  const icon = icons.find(({ name }) => name === chosen);
  // Ends here, too, if the plugin has no icons. Where the chosen one is no SVG, no other is tried
  // in its place.
  if (!icon?.relPath.toLowerCase().endsWith('.svg')) return {};
  try {
    const bytes = await readPluginFile(await realpath(installPath), icon.relPath, {
      maxBytes: pluginIconDataUrlMaxBytes,
      invalid: 'The icon is no file.',
      tooLarge: 'The icon is too large.',
    });
    // The limit holds for the file, not for this text, which is a third longer: 65,536 bytes
    // become 87,384 characters of base64.
    return { iconDataUrl: `data:image/svg+xml;base64,${bytes.toString('base64')}` };
  } catch {
    // Whatever went wrong above, only a file of the same name with tooHeavyEnding added makes it
    // count as too heavy. Otherwise the icon is just absent.
    return existsSync(join(installPath, icon.relPath + tooHeavyEnding)) ? { iconIsTooHeavy: true } : {};
  }
}

/** Plugins may have icons for many things. The one that is called like the plugin is most likely its own. */
export function choosePluginIconAssetName(
  pluginId: string,
  manifestIcon: string | undefined,
  names: readonly string[],
): string | undefined {
  // Sorted into a new array, so the choice doesn't depend on the order in which the manifest names
  // its icons.
  const sorted = names.toSorted(compareNames);
  const wanted = [pluginId.split('.').at(-1), manifestIcon?.toLowerCase()].filter(word => word !== undefined);
  // An exact match of either word beats a partial match of both. For drink.water with the icon
  // "cup" and the names "cup" and "water-glass", the words are "water" and "cup": "cup" is taken,
  // though "water" comes first and is part of the other. Without any match it is the first by
  // name, and undefined if there are none.
  return (
    wanted.map(word => sorted.find(name => name === word)).find(Boolean) ??
    wanted.map(word => sorted.find(name => name.includes(word))).find(Boolean) ??
    sorted[0]
  );
}

function getSafeSpritePreviews(manifest: PluginManifest): Record<string, PluginSpritePreview> | undefined {
  if (manifest.manifestVersion !== 3) return undefined;
  const { id: pluginId, version } = manifest;
  // Files without a layout are no sprites and drop out. A plugin that has none gets an empty
  // object, while one with an older manifest gets undefined.
  const previews = collectDeclaredPluginFiles(manifest).flatMap(({ name, layout }) =>
    layout
      ? [[name, { url: pluginSpriteUrl({ pluginId, assetName: name, version }), ...layout }] as const]
      : [],
  );
  return Object.fromEntries(previews);
}
