/** What counts as a host, a point, an edge or a pet, and how the machines of an office stand to each other. */
import { isRecord } from '../../protocol/check';
import {
  oppositeEdge,
  type VisitEdge,
  type VisitPoint,
  type VisitTopologyIssue,
  visitEdges,
} from '../../protocol/visits';

const longestHostName = 80;
/**
 * One to 64 signs, in lower case, and no hyphen or underscore at the start.
 */
const petIdPattern = /^[a-z0-9][a-z0-9_-]{0,63}$/;

/** Each machine that has neighbours, with their names. */
export type VisitTopology = ReadonlyMap<string, Partial<Record<VisitEdge, string>>>;

/**
 * Blanks go before the cut, so they don't use up the 80 signs. Blank text ends as null, like
 * anything that isn't text.
 */
export const normalizeVisitHost = (value: unknown): string | null =>
  (typeof value === 'string' && value.trim().slice(0, longestHostName)) || null;

export function normalizeVisitPoint(value: unknown): VisitPoint | undefined {
  if (!isRecord(value)) return undefined;
  // Numbers given as text count too: "12.6" becomes 13. A missing coordinate becomes NaN, which
  // the next line refuses together with infinity and whatever is too large to be exact.
  const [x, y] = [Math.round(Number(value.x)), Math.round(Number(value.y))];
  return Number.isSafeInteger(x) && Number.isSafeInteger(y) ? { x, y } : undefined;
}

export const normalizeVisitEdge = (value: unknown): VisitEdge | null =>
  visitEdges.find(edge => edge === value) ?? null;

export const normalizeVisitPetId = (value: unknown): string | null =>
  typeof value === 'string' && petIdPattern.test(value) ? value : null;

/**
 * Drops what makes no sense piece by piece and keeps the rest. Two names that are the same once
 * trimmed and cut share one entry, and the later one replaces the earlier.
 */
export function normalizeVisitTopology(value: unknown): VisitTopology {
  const topology = new Map<string, Partial<Record<VisitEdge, string>>>();
  for (const [name, given] of Object.entries(isRecord(value) ? value : {})) {
    const host = normalizeVisitHost(name);
    if (!host || !isRecord(given)) continue;
    const neighbors = visitEdges.flatMap(edge => {
      const neighbor = normalizeVisitHost(given[edge]);
      return neighbor ? [[edge, neighbor] as const] : [];
    });
    // A machine without a usable neighbour gets no entry at all, so a lookup must expect
    // undefined.
    if (neighbors.length > 0) topology.set(host, Object.fromEntries(neighbors));
  }
  return topology;
}

/**
 * Counts directions, not pairs: a with b on its right and b with a on its left make 2.
 */
export const countVisitTopologyLinks = (topology: VisitTopology): number =>
  [...topology.values()].reduce((links, neighbors) => links + Object.keys(neighbors).length, 0);

/** A link in one direction works, but pets don't come back the way they went. */
export function validateVisitTopology(topology: VisitTopology): VisitTopologyIssue[] {
  const issues: VisitTopologyIssue[] = [];
  for (const [host, neighbors] of topology)
    for (const edge of visitEdges) {
      const neighbor = neighbors[edge];
      if (neighbor === undefined) continue;
      // Comes first so that a link to oneself is reported once, and not as a missing way back too.
      if (neighbor === host) issues.push({ code: 'self_reference', host, edge, neighbor });
      else if (topology.get(neighbor)?.[oppositeEdge[edge]] !== host)
        issues.push({ code: 'missing_reverse', host, edge, neighbor });
    }
  return issues;
}
