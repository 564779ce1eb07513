/*
 * Checks the manifest rules against two measures: the exact refusals expected for a change to a
 * valid manifest, and a JSON Schema, compiled with Ajv, that must accept and refuse the same
 * documents. Most cases sit in one table, where a small change is laid over a valid base and the
 * result goes through both checks. Further tests cover an empty manifest, very deep and very
 * faulty ones, the order of permissions and which hosts are local. At the end the manifests in the
 * workspace are damaged part by part, and both sides must still agree on each result.
 */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { Ajv } from 'ajv';
import {
  canonicalizePluginPermissions,
  describeManifest,
  isLocalNetworkHost,
  pluginManifestFileName,
  validatePluginManifest,
} from '.';

/**
 * Valid as it stands, like the other bases below, so whatever a case is refused for comes from its
 * change.
 */
const timer = {
  manifestVersion: 1,
  id: 'drink',
  name: 'Drink',
  version: '1.0.0',
  runtime: 'declarative',
  permissions: ['timer', 'pet:speak', 'pet:reaction'],
  triggers: [],
};
/**
 * The entry may begin with `./`, which the rules for assets refuse.
 */
const script = {
  manifestVersion: 3,
  id: 'burrowly.focus',
  name: 'Focus',
  version: '1.0.0-rc.1',
  runtime: 'javascript',
  sdkVersion: '3.0.0',
  entry: './dist/main.mjs',
  permissions: ['schedule'],
};
/**
 * The SDK version has to go down along with the manifest version: 2.4.0 under manifest version 3
 * is refused as invalid_sdk_version.
 */
const script2 = { ...script, manifestVersion: 2, sdkVersion: '2.4.0' };
/**
 * Asks for network:local, so that hosts of the local network are judged by their form and port and
 * not refused for want of the permission.
 */
const local = { ...script2, manifestVersion: 3, sdkVersion: '3.1.0', permissions: ['network:local'] };

/**
 * Takes a plain text or a reference such as `{ config: 'a' }`. Five minutes is an interval that
 * passes, while four is refused, so only the message is in question.
 */
const speak = (message: unknown) => ({
  on: 'timer',
  everyMinutes: 5,
  actions: [{ type: 'pet.speak', message }],
});
const react = (reaction: unknown) => ({
  on: 'timer',
  everyMinutes: 1440,
  actions: [{ type: 'pet.react', reaction }],
});
/**
 * Without actions, nothing but the interval can be at fault.
 */
const every = (everyMinutes: unknown) => ({ on: 'timer', everyMinutes, actions: [] });
/**
 * The first value is also the default. Called without values it gives an empty list and an
 * undefined default, which is lost on the way through JSON.
 */
const select = (...values: string[]) => ({
  type: 'select',
  options: values.map(value => ({ label: value, value })),
  default: values[0],
});
/**
 * The field is called `a`, hence the `$.configSchema.a` in the expected paths.
 */
const field = (settings: object) => ({ configSchema: { a: settings } });
/**
 * Gives the members `n0`, `n1` and so on; many(65, …) is one more than a kind of asset may have.
 */
const many = (count: number, value: unknown) =>
  Object.fromEntries(Array.from({ length: count }, (_, at) => [`n${at}`, value]));

/**
 * The trip through JSON makes the manifest what a file could hold: members set to undefined
 * disappear. The errors keep their order, so the cases check that too.
 */
const refusals = (manifest: unknown) =>
  validatePluginManifest(JSON.parse(JSON.stringify(manifest))).errors.map(
    ({ path, code }) => `${path} ${code}`,
  );

/**
 * Compiled once for all cases. With `strict: false`, Ajv puts up with keywords it doesn't know
 * instead of throwing.
 */
const fitsForEditors = new Ajv({ strict: false }).compile(describeManifest());

/** Where one part of a manifest doesn't fit another, JSON Schema is silent. */
const unsaid =
  /^(Missing required|Duplicate option|Local\/private|network:local hosts|This host|sprite-grid options)| (config reference must point|must match) |^Reaction select/;

/**
 * Compares only whether each side accepts the document, not what it objects to. Errors that the
 * schema can't express are dropped first; if no others are left, the schema has to accept.
 */
function assertEditorsAgree(manifest: unknown): void {
  // Fails for undefined as a whole document, since JSON.stringify gives no text for it; the caller
  // leaves that one out.
  const asRead = JSON.parse(JSON.stringify(manifest));
  // Goes by message because one code can cover both sorts: invalid_default stands for 'Select
  // default must match…', which the schema doesn't know, and for 'Default must be a boolean.',
  // which it does. Rewording a message can therefore change what is compared.
  const errors = validatePluginManifest(asRead).errors.filter(({ message }) => !unsaid.test(message));
  const accepts = fitsForEditors(asRead);
  // On disagreement both lists of errors are printed with the document, as the mutants below have
  // no name to find them by.
  if (accepts !== (errors.length === 0))
    assert.fail(`${JSON.stringify([errors, fitsForEditors.errors], null, 1)} ${JSON.stringify(asRead)}`);
}

// Each row holds the words for the test's name, a base, the change and the refusals in their
// order. The change replaces whole top-level members: `permissions: []` leaves none of the base's
// permissions.
for (const [what, base, change, expected] of [
  ['a timer', timer, {}, []],
  ['a script', script, {}, []],
  ['a script of version 2', script2, { network: { hosts: ['api.example.org'] } }, []],
  ['an id of three letters', timer, { id: 'a.b' }, []],
  ['an id of two letters', timer, { id: 'ab' }, ['$.id invalid_format']],
  ['a version with two suffixes', timer, { version: '1.0.0-rc+1' }, ['$.version invalid_format']],
  ['an SDK of old', script, { sdkVersion: '2.4.0' }, ['$.sdkVersion invalid_sdk_version']],
  ['a blank entry', script, { entry: ' ' }, ['$.entry invalid_string', '$.entry invalid_entry']],
  ['an entry elsewhere', script, { entry: '../main.js' }, ['$.entry invalid_entry']],
  ['a script that says it is none', timer, { runtime: 'javascript' }, ['$.runtime unsupported_runtime']],
  ['a member called constructor', timer, { constructor: 1 }, ['$.constructor unknown_field']],
  [
    'files in version 2',
    script2,
    { assets: {}, panels: {} },
    ['$.assets unknown_field', '$.panels unknown_field'],
  ],
  // Permissions
  ['too much asked of a timer', timer, { permissions: ['storage'] }, ['$.permissions[0] invalid_permission']],
  [
    'the same asked twice',
    script,
    { permissions: ['bus', 'bus', 'bus?'] },
    ['$.permissions[1] duplicate_permission', '$.permissions[2] invalid_permission'],
  ],
  [
    'what version 2 knows nothing of',
    script2,
    { permissions: ['pet:interact', 'timer'] },
    ['$.permissions invalid_permission', '$.permissions invalid_permission'],
  ],
  // Settings
  ['a setting called constructor', timer, { configSchema: { constructor: { type: 'text' } } }, []],
  [
    'a faulty key',
    timer,
    { configSchema: { '2fast': { type: 'text' } } },
    ['$.configSchema.2fast invalid_config_key'],
  ],
  ['a type of later', timer, field({ type: 'secret' }), ['$.configSchema.a.type deferred_config_type']],
  ['a type of its time', script, field({ type: 'secret' }), []],
  ['no type', timer, field({ label: '' }), ['$.configSchema.a.type invalid_config_type']],
  [
    'options that change',
    timer,
    field({ type: 'text', dynamicOptions: 1 }),
    [
      '$.configSchema.a.dynamicOptions unknown_field',
      '$.configSchema.a.dynamicOptions deferred_config_feature',
    ],
  ],
  [
    'a choice of none',
    timer,
    field({ ...select(), default: 'x' }),
    ['$.configSchema.a.options invalid_options'],
  ],
  [
    'a text with options',
    timer,
    field({ type: 'text', options: [] }),
    ['$.configSchema.a.options invalid_options'],
  ],
  [
    'a choice twice',
    timer,
    field({ ...select('a', 'a'), default: 'b' }),
    ['$.configSchema.a.options[1].value duplicate_option_value', '$.configSchema.a.default invalid_default'],
  ],
  ['several choices', timer, field({ ...select('a'), type: 'multiSelect', default: ['a', 'a'] }), []],
  [
    'a time past midnight',
    timer,
    field({ type: 'time', default: '24:00' }),
    ['$.configSchema.a.default invalid_default'],
  ],
  [
    'a secret that everybody knows',
    script,
    field({ type: 'secret', default: '' }),
    ['$.configSchema.a.default invalid_default'],
  ],
  [
    'pictures to choose several of',
    timer,
    field({ ...select('a'), type: 'multiSelect', default: [], presentation: 'sprite-grid' }),
    ['$.configSchema.a.presentation invalid_presentation'],
  ],
  [
    'a list with faults inside',
    timer,
    field({ type: 'list', maxItems: 2.5, itemSchema: { b: { type: 'number', default: '1' } } }),
    ['$.configSchema.a.maxItems invalid_max_items', '$.configSchema.b.default invalid_default'],
  ],
  // What a timer does
  [
    'a timer that may nothing',
    timer,
    { permissions: [], triggers: [speak('Hi')] },
    ['$.triggers[0] missing_permission', '$.triggers[0].actions[0] missing_permission'],
  ],
  ['a hectic timer', timer, { triggers: [every(4)] }, ['$.triggers[0].everyMinutes invalid_timer_interval']],
  ['a timer to set', timer, { ...field({ type: 'number' }), triggers: [every({ config: 'a' })] }, []],
  [
    'a timer to write',
    timer,
    { ...field({ type: 'text' }), triggers: [every({ config: 'a' })] },
    ['$.triggers[0].everyMinutes.config invalid_timer_config_reference'],
  ],
  [
    'words from a setting called constructor, which is none',
    timer,
    { configSchema: {}, triggers: [speak({ config: 'constructor' })] },
    ['$.triggers[0].actions[0].message.config invalid_config_reference'],
  ],
  [
    'a reaction to choose',
    timer,
    { ...field(select('success', 'error')), triggers: [react({ config: 'a' })] },
    [],
  ],
  [
    'dances to choose',
    timer,
    { ...field(select('dance', 'tango')), triggers: [react({ config: 'a' })] },
    Array(3).fill('$.triggers[0].actions[0].reaction.config invalid_reaction_config_reference'),
  ],
  // Files
  ['files', script, { assets: { icons: { constructor: 'art//A.PNG' } }, panels: { info: 'info.html' } }, []],
  [
    'files elsewhere',
    script,
    { assets: { icons: { a: './a.png', 'B C': 'a.bmp' } } },
    [
      '$.assets.icons.a invalid_asset_path',
      '$.assets.icons.B C invalid_asset_name',
      '$.assets.icons.B C invalid_asset_format',
    ],
  ],
  ['65 icons', script, { assets: { icons: many(65, 'a.png') } }, ['$.assets.icons too_many_assets']],
  ['nine panels', script, { panels: many(9, 'a.html') }, ['$.panels too_many_panels']],
  [
    'a sprite without end',
    script,
    {
      assets: {
        sprites: { a: { path: 'a.webp', frameWidth: 31.5, frameHeight: 64, frames: 17, durationMs: '500' } },
      },
    },
    ['frameWidth', 'frames', 'durationMs'].map(name => `$.assets.sprites.a.${name} invalid_sprite_metadata`),
  ],
  [
    'a choice of sprites that are missing',
    script,
    { ...field({ ...select('a'), presentation: 'sprite-grid' }), assets: { sprites: {} } },
    ['$.configSchema.a.options[0].previewSprite invalid_preview_sprite'],
  ],
  // Hosts
  [
    'hosts of the house',
    local,
    { network: { hosts: ['203.0.113.7', '10.0.0.5:8080', 'LOCALHOST:3000', '10.0.0.5', '10.0.0.5:8080'] } },
    ['$.network.hosts[3] missing_port', '$.network.hosts[4] duplicate_network_host'],
  ],
  [
    'hosts of the house, unasked',
    script,
    { network: { hosts: ['localhost.:5173', '172.32.0.1', '169.254.169.254.:80'] } },
    ['$.network.hosts[0] missing_local_network_permission', '$.network.hosts[2] blocked_host'],
  ],
  [
    'what is no host',
    script,
    { network: { hosts: ['*.example.org', 'https://example.org', '[::1]:80', ' padded', 7], more: 1 } },
    [
      '$.network.more unknown_field',
      ...[0, 1, 2, 3, 4].map(at => `$.network.hosts[${at}] invalid_network_host`),
    ],
  ],
] as [string, object, object, string[]][])
  test(`a manifest with ${what}`, () => {
    // The whole list is compared, so an additional error, a missing one or another order fails the
    // case.
    assert.deepEqual(refusals({ ...base, ...change }), expected);
    assertEditorsAgree({ ...base, ...change });
  });

test('a manifest that says nothing is told everything, in order', () => {
  assert.deepEqual(refusals({}), [
    '$.manifestVersion invalid_manifest_version',
    '$.id invalid_string',
    '$.name invalid_string',
    '$.version invalid_string',
    '$.runtime invalid_runtime',
    '$.permissions invalid_permissions',
    '$.triggers invalid_triggers',
  ]);
  // What is no object gets a single error at the root; a list counts as none, though JavaScript
  // calls it an object.
  for (const document of [null, [], '', 1]) assert.deepEqual(refusals(document), ['$ invalid_manifest']);
});

test('a manifest is judged to the end, however deep and however faulty it is', () => {
  // Deep enough to matter to a walk that calls itself once per level.
  const deep = 1800;
  // Each repeat opens two braces, one for the schema and one for the field `a`, so each needs `}}`
  // at the end. The innermost `a` is 0 and no field.
  const nested = `${'{"a":{"type":"list","itemSchema":'.repeat(deep)}{"a":0}${'}}'.repeat(deep)}`;
  // One fault, 1800 lists down, is reported once and with a short path, because the fields of
  // items are named as if they stood at the top.
  assert.deepEqual(refusals({ ...timer, configSchema: JSON.parse(nested) }), [
    '$.configSchema.a invalid_config_field',
  ]);
  // None of the 1200 values is a reaction, and 500 triggers refer to them. Reported one by one for
  // each trigger, that would make more than half a million errors.
  const dances = select(...Array.from({ length: 1200 }, (_, at) => `dance ${at}`));
  const triggers = Array(500).fill(react({ config: 'a' }));
  // The list of errors ends at 1000, so a faulty manifest can't make it grow without bound.
  assert.equal(refusals({ ...timer, ...field(dances), triggers }).length, 1000);
});

// The expected order is neither that of the input nor the alphabet's: `timer` comes before
// `network`.
test('permissions have one order', () => {
  assert.deepEqual(canonicalizePluginPermissions(['timer', 'pet:speak', 'network:local', 'network']), [
    'pet:speak',
    'timer',
    'network',
    'network:local',
  ]);
  // Unlike the validator, which returns its errors, this function throws at a faulty list.
  // `constructor` would slip through a lookup that also finds inherited members.
  for (const [value, message] of [
    ['timer', 'Plugin permissions must be an array.'],
    [['constructor'], 'Invalid plugin permission: constructor'],
    [['timer', 'timer'], 'Duplicate plugin permission: timer'],
  ] as const)
    assert.throws(() => canonicalizePluginPermissions(value), { message });
});

for (const [host, isLocal] of [
  ['pets.localhost:80', true],
  ['192.168.1.5:8080', true],
  ['100.64.0.1', true],
  ['10.0.0.256:80', false],
  ['10.0.0.1.example.org', false],
  [undefined, false],
] as const)
  test(`${host} is ${isLocal ? '' : 'not '}near`, () => assert.equal(isLocalNetworkHost(host), isLocal));

/**
 * Six steps up from this folder: package, plugins, src, desktop, apps and then the root. Moving
 * the test changes the count.
 */
const workspace = join(import.meta.dirname, '../../../../../..');
/**
 * Values of each JSON type, some of them nearly right: `9:00` lacks a digit for a time, 2.5 is a
 * number but not whole, and `{ config: 'x' }` looks like a reference. Undefined stands for a part
 * left out; inside a list, JSON turns it into null.
 */
const oddValues = [
  undefined,
  null,
  '',
  ' ',
  'x',
  '9:00',
  0,
  -1,
  2.5,
  1000,
  true,
  [],
  [7],
  {},
  { config: 'x' },
];

/** The document with each of its parts in turn replaced by each odd value. */
function* mutants(document: unknown): Generator<unknown> {
  // Replaces the document itself first, then goes down into its members. `{ a: 1, b: 2 }` yields
  // 45 mutants: the 15 odd values in its own place, 15 for `a` and 15 for `b`.
  yield* oddValues;
  // Asks for null as well, because its typeof is 'object' too and Object.entries would throw.
  if (typeof document !== 'object' || document === null) return;
  for (const [key, inner] of Object.entries(document))
    for (const mutant of mutants(inner)) {
      // Copies only the level that changes, so the original stays whole for the next mutant while
      // untouched parts are shared. A list has to stay a list, or the mutant would have a second
      // fault.
      const copy = (Array.isArray(document) ? [...document] : { ...document }) as Record<string, unknown>;
      copy[key] = mutant;
      yield copy;
    }
}

for (const folder of ['plugins/official', 'packages/sample-plugins', 'packages/plugin-sdk/samples'])
  test(`editors say of the plugins in ${folder} what the program says, whatever is wrong with them`, () => {
    // Loose files beside the plugins' folders are passed over.
    const plugins = readdirSync(join(workspace, folder), { withFileTypes: true }).filter(entry =>
      entry.isDirectory(),
    );
    // Without this, an empty folder would pass, as the loop below would check nothing.
    assert.ok(plugins.length > 0);
    for (const { name } of plugins) {
      const manifest = JSON.parse(
        readFileSync(join(workspace, folder, name, pluginManifestFileName), 'utf8'),
      );
      // These manifests must be free of errors before they are damaged, and here the messages
      // unknown to the schema count as well.
      assert.deepEqual(refusals(manifest), []);
      for (const mutant of [manifest, ...mutants(manifest)])
        if (mutant !== undefined) assertEditorsAgree(mutant);
    }
  });
