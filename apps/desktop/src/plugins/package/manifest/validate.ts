/** What a manifest may hold, and what is said where it holds something else. */
import {
  type PluginManifestError,
  type PluginPermission,
  pluginIconNames,
  pluginPermissions,
  pluginV3Permissions,
} from '../../../../protocol/plugins';
import { assets, panels, spritePreviews } from './assets';
import { configSchema } from './config-schema';
import type { PluginManifest } from './manifest';
import { network } from './network-hosts';
import {
  all,
  anything,
  entries,
  ifGiven,
  inOrder,
  is,
  isList,
  isRecord,
  isString,
  judge,
  matches,
  members,
  must,
  ownMember,
  type Rule,
  text,
  unlikeEarlier,
  when,
} from './rules';
import { triggers } from './triggers';

export type PluginManifestValidationResult =
  { ok: true; manifest: PluginManifest; errors: [] } | { ok: false; errors: PluginManifestError[] };

const idPattern = /^[a-z0-9][a-z0-9._-]{1,62}[a-z0-9]$/;
export const isPluginId = matches(idPattern);
export const pluginVersionPattern = /^\d+\.\d+\.\d+(?:[-+][0-9A-Za-z.-]+)?$/;

const declarativePermissions: readonly PluginPermission[] = ['pet:speak', 'pet:reaction', 'timer'];
/** Scripts ask for `schedule` instead of `timer`. */
const scriptPermissions: Record<2 | 3, readonly PluginPermission[]> = {
  2: pluginPermissions.filter(name => name !== 'timer' && !is(...pluginV3Permissions)(name)),
  3: pluginPermissions.filter(name => name !== 'timer'),
};

const permissions = (allowed: readonly string[]) =>
  inOrder(
    must(isList, 'invalid_permissions', 'permissions must be an array.'),
    entries(() =>
      inOrder(
        must(is(...allowed), 'invalid_permission', `Permission must be one of ${allowed.join(', ')}.`),
        unlikeEarlier('duplicate_permission', name => `Duplicate permission ${name}.`),
      ),
    ),
  );

/** Names each permission that exists, but not for this version. */
const permissionsOfVersion = (version: 2 | 3): Rule => {
  const known = must<PluginPermission>(
    name => scriptPermissions[version].includes(name) || !pluginPermissions.includes(name),
    'invalid_permission',
    name => `Permission ${name} is not valid for manifestVersion ${version} javascript plugins.`,
  );
  return (_, place) => [...place.permissions].map(name => known(name, place)).every(Boolean);
};

const identity = {
  id: text('id', idPattern),
  name: text('name'),
  description: ifGiven(text('description')),
  version: text('version', pluginVersionPattern),
  icon: ifGiven(
    must(
      is(...pluginIconNames),
      'invalid_icon',
      'icon must be one of plugin, bell, timer, github, heart, sparkles, coffee, focus, or droplet.',
    ),
  ),
};

const declarative = members({
  $schema: anything,
  manifestVersion: must(is(1), 'invalid_manifest_version', 'manifestVersion must be 1, 2, or 3.'),
  ...identity,
  runtime: inOrder(
    must(
      value => value !== 'javascript',
      'unsupported_runtime',
      'Runtime "javascript" is recognized but unsupported in manifest v1. Use "declarative".',
    ),
    must(is('declarative'), 'invalid_runtime', 'runtime must be "declarative".'),
  ),
  permissions: permissions(declarativePermissions),
  configSchema: ifGiven(configSchema),
  triggers,
});

const scriptMembers = (version: 2 | 3) => ({
  $schema: anything,
  manifestVersion: anything,
  ...identity,
  runtime: must(
    is('javascript'),
    'invalid_runtime',
    `manifestVersion ${version} runtime must be "javascript".`,
  ),
  sdkVersion: text('sdkVersion', pluginVersionPattern),
  entry: all(
    text('entry'),
    when(isString, must(isScriptPath, 'invalid_entry', 'entry must be a relative .js or .mjs path.')),
  ),
  permissions: all(permissions(pluginPermissions), permissionsOfVersion(version)),
  configSchema: ifGiven(configSchema),
  network: ifGiven(network),
});

const isScriptPath = (path: string) =>
  !path.startsWith('/') && !path.includes('\\') && !path.split('/').includes('..') && /\.m?js$/.test(path);

const script = members(scriptMembers(2));

const scriptWithFiles = members({
  ...scriptMembers(3),
  sdkVersion: all(
    text('sdkVersion', pluginVersionPattern),
    when(
      isString,
      must<string>(
        version => version.startsWith('3.'),
        'invalid_sdk_version',
        'manifestVersion 3 requires sdkVersion 3.x.y.',
      ),
    ),
  ),
  assets: all(ifGiven(assets), spritePreviews),
  panels: ifGiven(panels),
});

const isVersion = (version: number) => (document: unknown) =>
  ownMember(document, 'manifestVersion') === version;

const manifest = inOrder(
  must(isRecord, 'invalid_manifest', 'Plugin manifest must be a JSON object.'),
  when(isVersion(2), script, when(isVersion(3), scriptWithFiles, declarative)),
);

/** Takes any JSON and never fails. Without an error, the manifest is the input itself. */
export function validatePluginManifest(input: unknown): PluginManifestValidationResult {
  const errors = judge(manifest, input);
  return errors.length > 0
    ? { ok: false, errors }
    : { ok: true, manifest: input as PluginManifest, errors: [] };
}

/** The same permissions in the order in which they are stored and compared. */
export function canonicalizePluginPermissions(value: unknown): PluginPermission[] {
  if (!isList(value)) throw new Error('Plugin permissions must be an array.');
  const seen = new Set<unknown>();
  for (const permission of value) {
    if (!is(...pluginPermissions)(permission)) throw new Error(`Invalid plugin permission: ${permission}`);
    if (seen.has(permission)) throw new Error(`Duplicate plugin permission: ${permission}`);
    seen.add(permission);
  }
  return pluginPermissions.filter(permission => seen.has(permission));
}
