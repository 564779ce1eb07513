/**
 * Names for what plugins can do that every vendor accepts: readable, the same in every request with the same
 * capabilities, and never two alike.
 */
const longestName = 64;

interface Named {
  pluginId: string;
  capability: { id: string };
}

/** In the order of the capabilities. */
export function assignProviderToolNames(capabilities: readonly Named[]): string[] {
  const entries = capabilities.map(({ pluginId, capability: { id } }) => ({
    identity: `${pluginId}\0${id}`,
    base: [pluginId, id].map(normalizeNamePart).filter(Boolean).join('_') || 'capability',
  }));
  const needsSuffix = new Set(
    doubled(
      entries,
      entries.map(({ base }) => base),
    ),
  );
  for (const digits of [8, 16]) {
    const names = entries.map(entry =>
      needsSuffix.has(entry) || entry.base.length > longestName
        ? `${entry.base.slice(0, longestName - digits - 1)}_${identitySuffix(entry.identity).slice(0, digits)}`
        : entry.base,
    );
    const colliding = doubled(entries, names);
    if (colliding.length === 0) return names;
    for (const entry of colliding) needsSuffix.add(entry);
  }
  throw new Error('Assistant tool name collision could not be resolved.');
}

function doubled<T>(entries: readonly T[], names: readonly string[]): T[] {
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return entries.filter((_, at) => counts.get(names[at] as string) !== 1);
}

const normalizeNamePart = (part: string): string =>
  part
    .normalize('NFKD')
    .toLowerCase()
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');

/** Two FNV-1a hashes; the second also counts where each letter stands. */
export function identitySuffix(identity: string): string {
  const prime = 0x01000193;
  let first = 0x811c9dc5;
  let second = 0x9e3779b9;
  for (let at = 0; at < identity.length; at++) {
    const unit = identity.charCodeAt(at);
    first = Math.imul(first ^ unit, prime);
    second = Math.imul(second ^ (unit + at), prime);
  }
  return [first, second].map(hash => (hash >>> 0).toString(16).padStart(8, '0')).join('');
}
