/** What counts as a host, a point, an edge or a pet, and how the machines of an office stand to each other. */
import { isRecord } from '../../protocol/check';
import {
  type LanEdge,
  type LanPoint,
  type LanTopologyIssue,
  lanEdges,
  oppositeLanEdge,
} from '../../protocol/lan';

const longestHostName = 80;
const petIdPattern = /^[a-z0-9][a-z0-9_-]{0,63}$/;

/** Each machine that has neighbours, with their names. */
export type LanTopology = ReadonlyMap<string, Partial<Record<LanEdge, string>>>;

export const normalizeLanHost = (value: unknown): string | null =>
  (typeof value === 'string' && value.trim().slice(0, longestHostName)) || null;

export function normalizeLanPoint(value: unknown): LanPoint | undefined {
  if (!isRecord(value)) return undefined;
  const [x, y] = [Math.round(Number(value.x)), Math.round(Number(value.y))];
  return Number.isSafeInteger(x) && Number.isSafeInteger(y) ? { x, y } : undefined;
}

export const normalizeLanEdge = (value: unknown): LanEdge | null =>
  lanEdges.find(edge => edge === value) ?? null;

export const normalizeLanPetId = (value: unknown): string | null =>
  typeof value === 'string' && petIdPattern.test(value) ? value : null;

export function normalizeLanTopology(value: unknown): LanTopology {
  const topology = new Map<string, Partial<Record<LanEdge, string>>>();
  for (const [name, given] of Object.entries(isRecord(value) ? value : {})) {
    const host = normalizeLanHost(name);
    if (!host || !isRecord(given)) continue;
    const neighbors = lanEdges.flatMap(edge => {
      const neighbor = normalizeLanHost(given[edge]);
      return neighbor ? [[edge, neighbor] as const] : [];
    });
    if (neighbors.length > 0) topology.set(host, Object.fromEntries(neighbors));
  }
  return topology;
}

export const countLanTopologyLinks = (topology: LanTopology): number =>
  [...topology.values()].reduce((links, neighbors) => links + Object.keys(neighbors).length, 0);

/** A link in one direction works, but pets don't come back the way they went. */
export function validateLanTopology(topology: LanTopology): LanTopologyIssue[] {
  const issues: LanTopologyIssue[] = [];
  for (const [host, neighbors] of topology)
    for (const edge of lanEdges) {
      const neighbor = neighbors[edge];
      if (neighbor === undefined) continue;
      if (neighbor === host) issues.push({ code: 'self_reference', host, edge, neighbor });
      else if (topology.get(neighbor)?.[oppositeLanEdge[edge]] !== host)
        issues.push({ code: 'missing_reverse', host, edge, neighbor });
    }
  return issues;
}
