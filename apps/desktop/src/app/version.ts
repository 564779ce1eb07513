/** What counts as a release's version, and which of two is newer. A pre-release counts as its release. */

const versionPattern = /^v?(\d+)\.(\d+)\.(\d+)(?:[-+][A-Za-z\d.-]+)?$/;

/** `v1.02.3-beta.1` becomes `1.2.3`; what is no version becomes null. */
export const normalizeVersion = (value: unknown): string | null =>
  parseVersionParts(value)?.join('.') ?? null;

export function isVersionNewer(candidate: unknown, current: unknown): boolean {
  const newer = parseVersionParts(candidate);
  const older = parseVersionParts(current);
  if (!newer || !older) return false;
  const differing = newer.findIndex((part, at) => part !== older[at]);
  return differing >= 0 && newer[differing]! > older[differing]!;
}

function parseVersionParts(value: unknown): bigint[] | undefined {
  if (typeof value !== 'string') return undefined;
  return versionPattern.exec(value.trim())?.slice(1).map(BigInt);
}
