/** The rules for the files that a plugin declares. */
import {
  all,
  entries,
  ifGiven,
  inOrder,
  isList,
  isRecord,
  isString,
  isText,
  isWholeBetween,
  matches,
  member,
  members,
  must,
  named,
  ownMember,
  placeBelow,
  type Rule,
} from './rules';

export const assetNamePattern = /^[a-z0-9][a-z0-9._-]{0,63}$/;

const KiB = 1024;

/** Every kind of file, in the order in which they are judged and read. */
export const pluginFileKinds = {
  icons: { extensions: ['.png', '.webp', '.svg'], maxBytes: 256 * KiB },
  images: { extensions: ['.png', '.webp', '.jpg', '.jpeg', '.gif'], maxBytes: 1024 * KiB },
  svgs: { extensions: ['.svg'], maxBytes: 256 * KiB },
  sprites: { extensions: ['.webp'], maxBytes: 5 * 1024 * KiB },
  sounds: { extensions: ['.ogg', '.mp3', '.wav'], maxBytes: 1024 * KiB },
  panel: { extensions: ['.html'], maxBytes: 1024 * KiB },
} as const;

export type PluginFileKind = keyof typeof pluginFileKinds;

const filePath = (kind: PluginFileKind) => {
  const { extensions } = pluginFileKinds[kind];
  return inOrder(
    must(isText, 'invalid_asset_path', 'Asset path must be a non-empty string.'),
    must(isSafeRelativePath, 'invalid_asset_path', 'Asset path must be a safe relative path.'),
    must<string>(
      path => extensions.some(extension => path.toLowerCase().endsWith(extension)),
      'invalid_asset_format',
      `Asset must end with one of ${extensions.join(', ')}.`,
    ),
  );
};

const isSafeRelativePath = (path: string) =>
  !path.startsWith('/') &&
  !path.includes('\\') &&
  !path.split('/').some(step => step === '.' || step === '..');

const wholeNumber = (label: string, least: number, most: number) =>
  must(
    isWholeBetween(least, most),
    'invalid_sprite_metadata',
    `${label} must be an integer between ${least} and ${most}.`,
  );

const sprite = inOrder(
  must(isRecord, 'invalid_sprite', 'Sprite assets must declare path and frame metadata.'),
  members({
    path: filePath('sprites'),
    frameWidth: wholeNumber('frameWidth', 32, 512),
    frameHeight: wholeNumber('frameHeight', 32, 512),
    frames: wholeNumber('frames', 1, 16),
    durationMs: wholeNumber('durationMs', 100, 4000),
  }),
);

const atMost = (most: number, code: string, message: string) =>
  must<object>(value => Object.keys(value).length <= most, code, message);

const assetsOf = (kind: Exclude<PluginFileKind, 'panel'>, rule = filePath(kind)) =>
  ifGiven(
    inOrder(
      must(isRecord, 'invalid_assets', `assets.${kind} must be an object.`),
      all(
        atMost(64, 'too_many_assets', `assets.${kind} may declare at most 64 entries.`),
        named(
          must(
            matches(assetNamePattern),
            'invalid_asset_name',
            'Asset names must be simple lowercase identifiers.',
          ),
          rule,
        ),
      ),
    ),
  );

export const assets = inOrder(
  must(isRecord, 'invalid_assets', 'assets must be an object.'),
  members({
    icons: assetsOf('icons'),
    images: assetsOf('images'),
    svgs: assetsOf('svgs'),
    sprites: assetsOf('sprites', sprite),
    sounds: assetsOf('sounds'),
  }),
);

export const panels = inOrder(
  must(isRecord, 'invalid_panels', 'panels must be an object.'),
  all(
    atMost(8, 'too_many_panels', 'panels may declare at most 8 entries.'),
    named(
      must(
        matches(assetNamePattern),
        'invalid_panel_name',
        'Panel names must be simple lowercase identifiers.',
      ),
      filePath('panel'),
    ),
  ),
);

const declaredSprite = must<unknown>(
  (name, { manifest }) =>
    isString(name) && ownMember(ownMember(manifest.assets, 'sprites'), name) !== undefined,
  'invalid_preview_sprite',
  'sprite-grid options must reference a declared sprite.',
);

/** Settings that show sprites need them, unless the plugin declares none at all. */
export const spritePreviews: Rule = (_, place) => {
  const { configSchema, assets } = place.manifest;
  if (!isRecord(configSchema) || !isRecord(ownMember(assets, 'sprites'))) return true;
  return Object.entries(configSchema)
    .filter(([, field]) => ownMember(field, 'presentation') === 'sprite-grid')
    .map(([key, field]) => {
      const options = ownMember(field, 'options');
      const at = placeBelow({ ...place, path: '$.configSchema' }, `.${key}.options`);
      return !isList(options) || entries(() => member('previewSprite', declaredSprite))(options, at);
    })
    .every(Boolean);
};
