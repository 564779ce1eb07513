/** The list of pets and plugins that an organization wants on its people's computers. */
import { isRecord } from '../../protocol/check';

export interface TeamPack {
  version: 1;
  /** Grows with every change. */
  revision: number;
  /**
   * Absent and null are both allowed, and the copy keeps them apart.
   */
  digest?: string | null;
  items: TeamPackItem[];
}

export type TeamPackItem = TeamPetItem | TeamPluginItem;

interface TeamItem {
  id: string;
  /** What the organization calls it. */
  name: string;
  /** Names the one ZIP that holds it, with the size and checksum below. */
  versionId: string;
  version: string;
  sha256: string;
  size: number;
  itemId: string;
  releaseId: string;
}

export interface TeamPetItem extends TeamItem {
  type: 'pet';
}

export interface TeamPluginItem extends TeamItem {
  type: 'plugin';
  policy: 'required' | 'optional';
  /**
   * Missing in the pack as the state stores it, where settings are kept encrypted beside it and
   * put back by openDesiredPack.
   */
  config?: Record<string, unknown>;
}

export const maxArtifactBytes = 50 * 1024 * 1024;

const itemFields = [
  'id',
  'type',
  'name',
  'versionId',
  'version',
  'sha256',
  'size',
  'itemId',
  'releaseId',
  'policy',
  'config',
];

/** A copy, in which every field is as it has to be. */
export function validateTeamPack(value: unknown): TeamPack {
  if (
    !isRecord(value) ||
    value.version !== 1 ||
    !isRevision(value.revision) ||
    !Array.isArray(value.items) ||
    value.items.length > 256
  )
    throw new Error('Team Pack is invalid.');
  const { revision, digest } = value;
  if (!hasOnly(value, ['version', 'revision', 'digest', 'items']))
    throw new Error('Team Pack contains unsupported fields.');
  // Shared by all readItem calls of this pack. Each adds its key, so the second of two equal items
  // is the one that fails.
  const known = new Set<string>();
  const items = value.items.map((item: unknown) => readItem(item, known));
  if (digest !== undefined && digest !== null && !matches(digest, sha256Pattern))
    throw new Error('Team Pack digest is invalid.');
  return { version: 1, revision, ...(digest !== undefined && { digest }), items };
}

/** `known` are the items before it. */
function readItem(item: unknown, known: Set<string>): TeamPackItem {
  // Comes before isItem so that an extra field gets its own message. `policy` and `config` pass
  // here even for a pet, and are refused further down.
  if (isRecord(item) && !hasOnly(item, itemFields))
    throw new Error('Team Pack item contains unsupported fields.');
  if (!isItem(item)) throw new Error('Team Pack item is invalid.');
  const { id, type, name, versionId, version, sha256, size, itemId, releaseId } = item;
  // The type is part of the key: `pet:fern` and `plugin:fern` can stand in one pack.
  const key = `${type}:${id}`;
  if (known.has(key)) throw new Error('Team Pack contains duplicate items.');
  known.add(key);
  // isItem hasn't looked at these two, whatever its type says, so they are read as unknown and
  // checked here.
  const { policy, config } = item as unknown as Record<string, unknown>;
  if (type === 'plugin' && policy !== 'required' && policy !== 'optional')
    throw new Error('Team plugin policy is invalid.');
  if (type === 'pet' && ('policy' in item || 'config' in item))
    throw new Error('Team pet item contains plugin fields.');
  // Leaving the settings out is fine, but null is not undefined and fails in isConfig.
  if (config !== undefined && !isConfig(config)) throw new Error('Team plugin configuration is invalid.');
  // Built field by field, with the settings cloned, so later changes to the input don't reach the
  // pack.
  return {
    id,
    type,
    name,
    versionId,
    version,
    sha256,
    size,
    itemId,
    releaseId,
    ...(type === 'plugin' && { policy }),
    ...(config !== undefined && { config: structuredClone(config) }),
  } as TeamPackItem;
}

const sha256Pattern = /^[a-f0-9]{64}$/;

function isItem(item: unknown): item is TeamPackItem {
  if (!isRecord(item)) return false;
  const { id, type, name, size } = item;
  // A pet's id has to match both patterns, which leaves it no dot. The second asks for 2 to 64
  // characters with a letter or digit at both ends, so `../x` fails at its first character.
  return (
    (type === 'plugin' || (type === 'pet' && matches(id, /^[a-z0-9_-]+$/))) &&
    matches(id, /^[a-z0-9][a-z0-9._-]{0,62}[a-z0-9]$/) &&
    item.itemId === id &&
    matches(name, /^[\s\S]{1,200}$/) &&
    isTeamVersionId(item.versionId) &&
    isTeamVersionId(item.releaseId) &&
    matches(item.version, /^\d+\.\d+\.\d+(?:[-+][0-9A-Za-z.-]+)?$/) &&
    matches(item.sha256, sha256Pattern) &&
    isArtifactSize(size)
  );
}

/** What a plugin's configuration may be at most, whatever its manifest allows. */
function isConfig(value: unknown): value is Record<string, unknown> {
  // The order matters: isBounded stops below depth 8 even in an object that contains itself, on
  // which JSON.stringify would throw. The length counts UTF-16 units, not bytes.
  return isRecord(value) && isBounded(value, 0) && JSON.stringify(value).length <= 128 * 1024;
}

function isBounded(value: unknown, depth: number): boolean {
  if (depth > 8) return false;
  // NaN and the infinities are refused because JSON would turn them into null. Undefined,
  // functions and bigints fail here too.
  if (typeof value !== 'object' || value === null)
    return value === null || ['string', 'boolean'].includes(typeof value) || Number.isFinite(value);
  const names = Array.isArray(value) ? [] : Object.keys(value);
  const members: unknown[] = Object.values(value);
  // The limit of 128 holds for each object or array by itself, not for the sum of them.
  return (
    members.length <= 128 &&
    names.every(name => name.length <= 128) &&
    members.every(member => isBounded(member, depth + 1))
  );
}

export const isRevision = (value: unknown): value is number =>
  Number.isSafeInteger(value) && (value as number) >= 0;
export const isTeamVersionId = (value: unknown): value is string => matches(value, /^[\w-]{1,160}$/);
/**
 * Both ends are included: 1 and 52,428,800 pass, 0 and 52,428,801 don't.
 */
export const isArtifactSize = (value: unknown): value is number =>
  isRevision(value) && value >= 1 && value <= maxArtifactBytes;
export const isSha256 = (value: unknown): value is string => matches(value, sha256Pattern);

/**
 * The type comes first because `test` would turn a number such as 7 into text and might match it.
 */
const matches = (value: unknown, pattern: RegExp): value is string =>
  typeof value === 'string' && pattern.test(value);
/**
 * Tells only that nothing else is there. A field that is missing has to be noticed by the other
 * checks.
 */
const hasOnly = (value: Record<string, unknown>, fields: readonly string[]): boolean =>
  Object.keys(value).every(field => fields.includes(field));
