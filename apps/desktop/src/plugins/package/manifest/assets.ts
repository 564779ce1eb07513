/** The rules for the files that a plugin declares. */
import { assetNamePattern } from '../../../../protocol/plugin-settings';
import {
  all,
  entries,
  explained,
  hasAtMost,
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
  rule,
} from '../../../../protocol/rules';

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

/**
 * Judges a path step by step. inOrder stops at the first step that fails, so `../a.bmp` as an icon
 * is told of its path, not of its ending. The endings come from pluginFileKinds, so a change there
 * reaches both the pattern and the message.
 */
const filePath = (kind: PluginFileKind) => {
  const { extensions } = pluginFileKinds[kind];
  return inOrder(
    must(isText, 'invalid_asset_path', 'Asset path must be a non-empty string.'),
    must(matches(safeRelativePath), 'invalid_asset_path', 'Asset path must be a safe relative path.'),
    must(
      matches(endingWith(extensions)),
      'invalid_asset_format',
      `Asset must end with one of ${extensions.join(', ')}.`,
    ),
  );
};

/** No step of it leads up or nowhere. */
const safeRelativePath = /^(?!\/)(?!(?:[^\\]*\/)?\.\.?(?:\/|$))[^\\]*$/;

/** In any letters. JSON Schema knows no flags. */
const endingWith = (extensions: readonly string[]) => {
  const inAnyCase = (letter: string) => `[${letter}${letter.toUpperCase()}]`;
  // The dot is cut off here and put back, escaped, in front of the group. `.png` becomes
  // `[pP][nN][gG]`, and `.mp3` becomes `[mM][pP]3`, as only letters are doubled.
  const endings = extensions.map(extension => extension.slice(1).replace(/[a-z]/g, inAnyCase));
  return new RegExp(`\\.(?:${endings.join('|')})$`);
};

/**
 * Label and bounds go into the message as well as the test, so the two can't drift apart. A
 * fraction such as 31.5 fails like a number out of range, and so does a number written as a
 * string.
 */
const wholeNumber = (label: string, least: number, most: number) =>
  must(
    isWholeBetween(least, most),
    'invalid_sprite_metadata',
    `${label} must be an integer between ${least} and ${most}.`,
  );

/**
 * filePath runs as soon as this constant is made and needs safeRelativePath and endingWith, so
 * both have to stand above it.
 */
const sprite = inOrder(
  must(isRecord, 'invalid_sprite', 'Sprite assets must declare path and frame metadata.'),
  members({
    path: explained('A WebP picture in which the frames stand side by side.', filePath('sprites')),
    frameWidth: explained('Of one frame, in pixels.', wholeNumber('frameWidth', 32, 512)),
    frameHeight: explained('Of one frame, in pixels.', wholeNumber('frameHeight', 32, 512)),
    frames: explained('How many there are.', wholeNumber('frames', 1, 16)),
    durationMs: explained('How long all frames together take.', wholeNumber('durationMs', 100, 4000)),
  }),
);

/**
 * Without `file`, an entry is a plain path and T is string, which the cast relies on; sprites pass
 * a rule of their own because their entries are objects. A name and its file are judged side by
 * side, so `'B C': 'a.bmp'` is refused twice.
 */
const assetsOf = <T = string>(
  kind: Exclude<PluginFileKind, 'panel'>,
  file: Rule<T> = filePath(kind) as Rule<T>,
) =>
  ifGiven(
    inOrder(
      must(isRecord, 'invalid_assets', `assets.${kind} must be an object.`),
      all(
        must(hasAtMost(64), 'too_many_assets', `assets.${kind} may declare at most 64 entries.`),
        named(
          must(
            matches(assetNamePattern),
            'invalid_asset_name',
            'Asset names must be simple lowercase identifiers.',
          ),
          file,
        ),
      ),
    ),
  ) as Rule<Record<string, T> | undefined>;

export const assets = inOrder(
  must(isRecord, 'invalid_assets', 'assets must be an object.'),
  members({
    icons: explained('Small pictures, such as the plugin’s own icon.', assetsOf('icons')),
    images: explained('Pictures for bubbles.', assetsOf('images')),
    svgs: explained('Drawings for bubbles and practices.', assetsOf('svgs')),
    sprites: explained('Moving pictures, for pets, couriers and choices.', assetsOf('sprites', sprite)),
    sounds: explained('Sounds, of up to 1 MiB each.', assetsOf('sounds')),
  }),
);

/**
 * No ifGiven here: undefined fails as no object, so whoever uses this rule has to let a missing
 * `panels` through.
 */
export const panels = inOrder(
  must(isRecord, 'invalid_panels', 'panels must be an object.'),
  all(
    must(hasAtMost(8), 'too_many_panels', 'panels may declare at most 8 entries.'),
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

/**
 * Looks at own members only, so a sprite called `constructor` is not found on the prototype. An
 * option without previewSprite fails too, since undefined is no string.
 */
const declaredSprite = must<unknown>(
  (name, { manifest }) =>
    isString(name) && ownMember(ownMember(manifest.assets, 'sprites'), name) !== undefined,
  'invalid_preview_sprite',
  'sprite-grid options must reference a declared sprite.',
);

/** Settings that show sprites need them, unless the plugin declares none at all. */
export const spritePreviews = rule((_, place) => {
  const { configSchema, assets } = place.manifest;
  if (!isRecord(configSchema) || !isRecord(ownMember(assets, 'sprites'))) return true;
  return Object.entries(configSchema)
    .filter(([, field]) => ownMember(field, 'presentation') === 'sprite-grid')
    .map(([key, field]) => {
      const options = ownMember(field, 'options');
      // The path starts anew, because the errors belong to the settings wherever the rule is
      // called from. Field `a` gives `$.configSchema.a.options`, to which a faulty second option
      // adds `[1].previewSprite`.
      const at = placeBelow({ ...place, path: '$.configSchema' }, `.${key}.options`);
      // Options that are no list pass here, as configSchema reports them. map is done before every
      // looks at the results, so one bad field doesn't hide the next.
      return !isList(options) || entries(() => member('previewSprite', declaredSprite))(options, at);
    })
    .every(Boolean);
});
