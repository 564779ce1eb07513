/** What a manifest may hold, and what is said where it holds something else. */
import { configSchema, defineSettings, ownTexts } from '../../../../protocol/plugin-settings';
import {
  type PluginManifestError,
  type PluginPermission,
  pluginIconNames,
  pluginPermissions,
  pluginPermissionUses,
  pluginV3Permissions,
} from '../../../../protocol/plugins';
import {
  all,
  anything,
  entries,
  explained,
  hasMember,
  ifGiven,
  inOrder,
  is,
  isList,
  isRecord,
  isString,
  type JsonSchema,
  judge,
  matches,
  members,
  must,
  type Passed,
  type Rule,
  rule,
  text,
  unlikeEarlier,
  when,
} from '../../../../protocol/rules';
import { assets, panels, spritePreviews } from './assets';
import { network } from './network-hosts';
import { triggers } from './triggers';

export const pluginManifestFileName = 'burrowly.plugin.json';

/** No code: timers that make the default pet speak or react. */
export type DeclarativePluginManifest = Passed<typeof declarative>;
/** A script that runs in a hidden page. Only one of version 3 brings files along. */
export type JavascriptPluginManifest = Passed<typeof script> | Passed<typeof scriptWithFiles>;
/** The very object that was read: nothing is filled in, trimmed or reordered. */
export type PluginManifest = DeclarativePluginManifest | JavascriptPluginManifest;

/**
 * `errors` is there in both cases, but `manifest` can be reached only after a look at `ok`.
 */
export type PluginManifestValidationResult =
  { ok: true; manifest: PluginManifest; errors: [] } | { ok: false; errors: PluginManifestError[] };

/**
 * One character, 1 to 62 more and a last one make 3 to 64. `a.b` fits; `ab` is too short, and
 * `tea-` ends with a sign.
 */
const idPattern = /^[a-z0-9][a-z0-9._-]{1,62}[a-z0-9]$/;
export const isPluginId = matches(idPattern);
/**
 * Three numbers and at most one suffix: `1.0.0-beta.1` and `1.0.0+5` fit, `1.0`, `v1.0.0` and
 * `1.0.0-beta+5` don't.
 */
export const pluginVersionPattern = /^\d+\.\d+\.\d+(?:[-+][0-9A-Za-z.-]+)?$/;

const declarativePermissions: readonly PluginPermission[] = ['pet:speak', 'pet:reaction', 'timer'];
/** Scripts ask for `schedule` instead of `timer`. */
const scriptPermissions: Record<2 | 3, readonly PluginPermission[]> = {
  2: pluginPermissions.filter(name => name !== 'timer' && !is(...pluginV3Permissions)(name)),
  3: pluginPermissions.filter(name => name !== 'timer'),
};

/** `known` is what an unknown one is told; `allowed` are those of the version. */
const permissions = (known: readonly PluginPermission[], allowed = known) =>
  explained(
    'What the plugin may do. People are asked whether they agree, so ask for as little as possible.',
    rule<PluginPermission[]>(
      inOrder(
        must(isList, 'invalid_permissions', 'permissions must be an array.'),
        entries(() =>
          inOrder(
            must(is(...known), 'invalid_permission', `Permission must be one of ${known.join(', ')}.`),
            unlikeEarlier('duplicate_permission', name => `Duplicate permission ${name}.`),
          ),
        ),
      ),
      () => ({
        type: 'array',
        uniqueItems: true,
        items: { enum: allowed, enumDescriptions: allowed.map(name => pluginPermissionUses[name]) },
      }),
    ),
  );

/** Names each permission that exists, but not for this version. */
const permissionsOfVersion = (version: 2 | 3): Rule => {
  // A name that doesn't exist at all passes here, because `permissions` has already reported it
  // and would otherwise be echoed. What fails is a real permission of another version, such as
  // `timer` in a script.
  const known = must<PluginPermission>(
    name => scriptPermissions[version].includes(name) || !pluginPermissions.includes(name),
    'invalid_permission',
    name => `Permission ${name} is not valid for manifestVersion ${version} javascript plugins.`,
  );
  // Goes through the set in `place` instead of the value, so it needs no list to work on, and a
  // permission that is given twice is named once.
  return rule((_, place) => [...place.permissions].map(name => known(name, place)).every(Boolean));
};

/**
 * Shared by all versions. `ifGiven` marks what may be left out. The message for `icon` lists the
 * names by hand, so a new one in `pluginIconNames` must be added there too.
 */
const identity = {
  id: explained(
    'Names the plugin for good, such as `jane.tea-timer`: 3 to 64 lower-case letters, digits, `.`, `_` and `-`.',
    text('id', idPattern),
  ),
  name: explained(`What people call the plugin. ${ownTexts}`, text('name')),
  description: explained(`What it does for them, in a sentence. ${ownTexts}`, ifGiven(text('description'))),
  version: explained('Such as `1.0.0`. A higher one is an update.', text('version', pluginVersionPattern)),
  icon: explained(
    'One of the program’s icons. One of your own goes before it: declare it in `assets.icons`.',
    ifGiven(
      must(
        is(...pluginIconNames),
        'invalid_icon',
        'icon must be one of plugin, bell, timer, github, heart, sparkles, coffee, focus, or droplet.',
      ),
    ),
  ),
};

/**
 * Never judged, but it has to be in the tables, or a manifest that names its schema would have an
 * unknown field.
 */
const editorSchema = explained('Lets an editor explain and complete this file.', anything);
/**
 * The message names all three versions whichever is wanted, since a manifest with version 7 is
 * judged by the rules of version 1. The `const` parameter keeps the literal in the type, by which
 * the kinds of manifest can be told apart.
 */
const manifestVersion = <const Version extends number>(version: Version) =>
  explained(
    '1: timers without code. 3: a script, which may bring files along. 2 is an older form of it.',
    must(is(version), 'invalid_manifest_version', 'manifestVersion must be 1, 2, or 3.'),
  );
const settings =
  'What people can set. The Control Center makes a form of it, and `sdk.config` tells what they chose.';

/**
 * `runtime` has two steps so that a script under version 1 learns that its version is the trouble,
 * while any other wrong value gets the plain message.
 */
const declarative = members({
  $schema: editorSchema,
  manifestVersion: manifestVersion(1),
  ...identity,
  runtime: explained(
    '`declarative` for a plugin without code.',
    inOrder(
      must(
        value => value !== 'javascript',
        'unsupported_runtime',
        'Runtime "javascript" is recognized but unsupported in manifest v1. Use "declarative".',
      ),
      must(is('declarative'), 'invalid_runtime', 'runtime must be "declarative".'),
    ),
  ),
  permissions: permissions(declarativePermissions),
  configSchema: explained(settings, ifGiven(configSchema[1])),
  triggers: explained('When the pet does something.', triggers),
});

/**
 * The order of members is the order of the errors. For `entry`, an empty string breaks both rules,
 * while a number is only told that it must be a string. `permissions` first checks against every
 * permission that exists and then against those of the version, so `timer` gets the message that
 * names the version; editors are offered only the allowed ones.
 */
const scriptMembers = <const Version extends 2 | 3>(version: Version) => ({
  $schema: editorSchema,
  manifestVersion: manifestVersion(version),
  ...identity,
  runtime: explained(
    '`javascript` for a script.',
    must(is('javascript'), 'invalid_runtime', `manifestVersion ${version} runtime must be "javascript".`),
  ),
  sdkVersion: explained(
    'The SDK that the script was written for: `3.0.0`.',
    text('sdkVersion', pluginVersionPattern),
  ),
  entry: explained(
    'The script’s path in the plugin’s folder, such as `./main.js`. All of the code stands in it.',
    all(
      text('entry'),
      when(
        isString,
        must(matches(scriptPath), 'invalid_entry', 'entry must be a relative .js or .mjs path.'),
      ),
    ),
  ),
  permissions: all(permissions(pluginPermissions, scriptPermissions[version]), permissionsOfVersion(version)),
  configSchema: explained(settings, ifGiven(configSchema[version])),
  network: explained('The hosts that the plugin talks to, once people have agreed.', ifGiven(network)),
});

/** Inside the folder. */
const scriptPath = /^(?!\/)(?!(?:[^\\]*\/)?\.\.(?:\/|$))[^\\]*\.m?js$/;

/**
 * Must stay below `scriptPath`, which `scriptMembers` reads as soon as it is called. That pattern
 * takes `./main.js`, `lib/a.mjs` and `a..b.js`, but not `/main.js`, `lib/../main.js` or a path
 * with a backslash.
 */
const script = members(scriptMembers(2));

/**
 * The spread comes first so that the stricter `sdkVersion` replaces the shared one, yet keeps its
 * place in the order. `2.9.0` has a good format but the wrong major version; `3.1` has only a bad
 * format. `spritePreviews` stands outside `ifGiven`, so it is tried even without `assets`.
 */
const scriptWithFiles = members({
  ...scriptMembers(3),
  sdkVersion: explained(
    'The SDK that the script was written for: `3.0.0`.',
    all(
      text('sdkVersion', pluginVersionPattern),
      when(
        isString,
        must(matches(/^3\./), 'invalid_sdk_version', 'manifestVersion 3 requires sdkVersion 3.x.y.'),
      ),
    ),
  ),
  assets: explained(
    'Pictures and sounds of the plugin’s folder, by names of your own. `sdk.assets` leads to them.',
    all(ifGiven(assets), spritePreviews),
  ),
  panels: explained(
    'Pages for windows of the plugin’s own, by names: `{ "notes": "notes.html" }`. `sdk.ui.panel` opens them.',
    ifGiven(panels),
  ),
});

/**
 * Whatever isn't version 2 or 3 falls to `declarative`, even a missing version, and is told there
 * that its version is wrong. The check for an object goes first because the choice looks inside
 * the value.
 */
const manifest = inOrder(
  must(isRecord, 'invalid_manifest', 'Plugin manifest must be a JSON object.'),
  when(
    hasMember('manifestVersion', 2),
    script,
    when(hasMember('manifestVersion', 3), scriptWithFiles, declarative),
  ),
);

/** The same rules for editors, which complete and explain each member by it. */
export const describeManifest = (): JsonSchema => ({
  $schema: 'http://json-schema.org/draft-07/schema#',
  title: 'A plugin of Burrowly',
  ...manifest.describe(),
  // Before it is there, editors would take the manifest for one of version 1, and offer nothing else.
  properties: { manifestVersion: { enum: [3, 1, 2], default: 3 } },
  definitions: defineSettings(),
});

/** Takes any JSON and never fails. Without an error, the manifest is the input itself. */
export function validatePluginManifest(input: unknown): PluginManifestValidationResult {
  // The cast below rests on this: `PluginManifest` is derived from the very rules that have just
  // been kept.
  const errors = judge(manifest, input);
  return errors.length > 0
    ? { ok: false, errors }
    : { ok: true, manifest: input as PluginManifest, errors: [] };
}

/** The same permissions in the order in which they are stored and compared. */
export function canonicalizePluginPermissions(value: unknown): PluginPermission[] {
  // Unlike the rules above, this throws at the first fault instead of collecting them.
  if (!isList(value)) throw new Error('Plugin permissions must be an array.');
  const seen = new Set<unknown>();
  for (const permission of value) {
    if (!is(...pluginPermissions)(permission)) throw new Error(`Invalid plugin permission: ${permission}`);
    if (seen.has(permission)) throw new Error(`Duplicate plugin permission: ${permission}`);
    seen.add(permission);
  }
  // Filtering the full list gives its order, not that of the input: `['timer', 'pet:speak']` and
  // `['pet:speak', 'timer']` come out alike and can be compared entry by entry. Reordering
  // `pluginPermissions` would therefore change what is compared with lists stored earlier.
  return pluginPermissions.filter(permission => seen.has(permission));
}
