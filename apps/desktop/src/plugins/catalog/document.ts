/** The catalog's document, checked field by field: the first broken rule refuses it whole. */
import { isLightDrawing } from '@burrowly/pet-package';
import { isRecord } from '../../../protocol/check';
import { type PluginPermission, type PluginRuntimeKind, pluginIconNames } from '../../../protocol/plugins';
import { cleanSvgFile } from '../../pet-window';
import { canonicalizePluginPermissions, isPluginId, pluginVersionPattern } from '../package';

export interface PluginCatalog {
  version: 1 | 2;
  generatedAt: string;
  plugins: PluginCatalogEntry[];
}
export type PluginCatalogEntry = ReturnType<typeof readEntry>;

const longestCatalog = 1000;

export function validatePluginCatalog(input: unknown): PluginCatalog {
  if (!isRecord(input)) throw new Error('Plugin catalog must be an object.');
  refuseUnknown(input, ['version', 'generatedAt', 'plugins'], 'catalog');
  const { version, plugins } = input;
  if (version !== 1 && version !== 2) throw new Error('Plugin catalog version must be 1 or 2.');
  const generatedAt = text(1, 128)(input.generatedAt, 'generatedAt');
  if (!Array.isArray(plugins)) throw new Error('Plugin catalog plugins must be an array.');
  if (plugins.length > longestCatalog) throw new Error('Plugin catalog contains too many plugins.');
  const seenIds = new Set<string>();
  return {
    version,
    generatedAt,
    plugins: plugins.map((entry, at) => readEntry(entry, at, version, seenIds)),
  };
}

// An entry

type Reader<T> = (value: unknown, field: string) => T;
type Readers = Record<string, Reader<unknown>>;
type Read<R extends Readers> = { [K in keyof R]: ReturnType<R[K]> };

const refusal = (field: string) => new Error(`Invalid plugin catalog ${field}.`);

/** In UTF-16 code units. */
function text(least: number, most: number, pattern = /^/): Reader<string> {
  return (value, field) => {
    const fits =
      typeof value === 'string' &&
      value.length <= most &&
      (least === 0 || (value.length >= least && value.trim() !== '')) &&
      pattern.test(value);
    if (!fits) throw refusal(field);
    return value;
  };
}

const optional =
  <T>(read: Reader<T>): Reader<T | undefined> =>
  (value, field) =>
    value === undefined ? undefined : read(value, field);

const oneOf =
  <const T>(...choices: T[]): Reader<T> =>
  (value, field) => {
    const chosen = choices.find(choice => choice === value);
    if (chosen === undefined) throw refusal(field);
    return chosen;
  };

const version = text(1, 80, pluginVersionPattern);

const runtimeOf = (...known: PluginRuntimeKind[]): Reader<PluginRuntimeKind> => {
  const read = oneOf(...known);
  return (value, field) => {
    try {
      return read(value, field);
    } catch {
      throw new Error(`Plugin runtime must be ${known.map(name => `"${name}"`).join(' or ')}.`);
    }
  };
};

const host = text(1, 253, /^[A-Za-z0-9.-]+(?::\d{1,5})?$/);

function network(value: unknown): { hosts: string[] } {
  const field = 'network.hosts';
  if (!isRecord(value) || !Array.isArray(value.hosts)) throw refusal(field);
  refuseUnknown(value, ['hosts'], 'network');
  return { hosts: value.hosts.map(name => host(name, field)) };
}

const iconAddress = text(1, 100_000, /^data:image\/svg\+xml;base64,[A-Za-z0-9+/=]+$/);

/** The page shows all of the catalog at once, so one that is costly to draw stays out. */
function drawing(value: unknown, field: string): string | undefined {
  const [start = '', svg = ''] = iconAddress(value, field).split(',');
  try {
    const clean = cleanSvgFile(Buffer.from(svg, 'base64').toString(), { isStill: true });
    return isLightDrawing(clean) ? `${start},${Buffer.from(clean).toString('base64')}` : undefined;
  } catch {
    return undefined;
  }
}

/** In the order in which they are judged. */
const fields = {
  name: text(1, 120),
  version,
  description: text(0, 1000),
  runtime: runtimeOf('declarative', 'javascript'),
  icon: optional(oneOf(...pluginIconNames)),
  downloadUrl: text(1, 2048),
  sha256: text(64, 64, /^[0-9a-f]{64}$/),
  minBurrowlyVersion: optional(version),
} satisfies Readers;

/** What the first version of the document doesn't know. */
const laterFields = {
  iconDataUrl: optional(drawing),
  sdkVersion: optional(version),
  maxBurrowlyVersion: optional(version),
  disabled: optional(oneOf(true, false)),
  deprecated: optional(oneOf(true, false)),
  statusReason: optional(text(1, 500)),
  network: optional(network),
  publisherType: optional(oneOf('official', 'community')),
} satisfies Readers;

function readEntry(value: unknown, index: number, catalogVersion: 1 | 2, seenIds: Set<string>) {
  if (!isRecord(value)) throw new Error(`Plugin catalog entry ${index} must be an object.`);
  const isLater = catalogVersion === 2;
  const known = { id: 0, permissions: 0, ...fields, ...(isLater && laterFields) };
  refuseUnknown(value, Object.keys(known), `plugins[${index}]`);

  const { id } = value;
  if (typeof id !== 'string' || !isPluginId(id)) throw refusal('id');
  if (seenIds.has(id)) throw new Error(`Duplicate plugin id: ${id}`);
  seenIds.add(id);
  const permissions = canonicalizePluginPermissions(value.permissions);
  const first = readFields(value, isLater ? fields : { ...fields, runtime: runtimeOf('declarative') });
  if (isLater) judgeTogether(value, permissions);
  const later: Partial<Read<typeof laterFields>> = isLater ? readFields(value, laterFields) : {};
  return {
    id,
    permissions,
    ...first,
    ...later,
    ...(isLater && { publisherType: later.publisherType ?? 'official' }),
  };
}

function judgeTogether(entry: Record<string, unknown>, permissions: PluginPermission[]): void {
  const isScript = entry.runtime === 'javascript';
  if (isScript && entry.sdkVersion === undefined) throw refusal('sdkVersion');
  if (isScript && permissions.includes('timer')) throw refusal('permissions');
  if (permissions.includes('network') !== (entry.network !== undefined)) throw refusal('network.hosts');
}

/** Without the members that are absent. */
function readFields<R extends Readers>(value: Record<string, unknown>, readers: R): Read<R> {
  const read = Object.entries(readers).map(([name, reader]) => [name, reader(value[name], name)] as const);
  return Object.fromEntries(read.filter(([, member]) => member !== undefined)) as Read<R>;
}

function refuseUnknown(value: Record<string, unknown>, known: readonly string[], path: string): void {
  const unknown = Object.keys(value).find(key => !known.includes(key));
  if (unknown !== undefined) throw new Error(`Unknown field ${path}.${unknown}.`);
}
