/** What the machines of an office tell each other about their pets, and the Control Center about it. */
import { type Checked, integer, list, nullable, number, oneOf, optional, record, text } from './check';

export const visitEdges = ['left', 'right', 'up', 'down'] as const;
export type VisitEdge = (typeof visitEdges)[number];

export const oppositeEdge: Readonly<Record<VisitEdge, VisitEdge>> = {
  left: 'right',
  right: 'left',
  up: 'down',
  down: 'up',
};

/** A pet window's top left corner on the desktop of its machine. */
const point = record({ x: integer, y: integer });
export type VisitPoint = Checked<typeof point>;

/** A machine that has been heard of lately. Times are the server's, in milliseconds since the epoch. */
const client = record({
  host: text(),
  lastSeen: number,
  position: optional(point),
  petId: optional(text()),
});
export type VisitClient = Checked<typeof client>;

/** The owner's machine calls its pet back to work. */
const activity = record({ kind: oneOf('work'), sequence: number, createdAt: number });

const pet = record({
  ownerHost: text(),
  petId: text(),
  /** On whose screen it is. */
  currentHost: text(),
  position: optional(point),
  activity: optional(activity),
  /** The machine that has just sent it home, since it isn't installed there. */
  unknownTo: optional(text()),
  /** Or since its user wants to see no pets now. */
  unseenBy: optional(text()),
});
export type VisitPet = Checked<typeof pet>;

export const isVisitState = record({
  enabled: oneOf(true),
  /** Who has the one pet that all share. */
  currentHost: nullable(text()),
  clients: list(client),
  /** Where each machine has a pet of its own: all of them. */
  pets: list(pet),
  updatedAt: number,
});
export type VisitState = Checked<typeof isVisitState>;

export interface VisitTopologyIssue {
  code: 'self_reference' | 'missing_reverse';
  host: string;
  edge: VisitEdge;
  neighbor: string;
}

/**
 * What keeps a machine out of its office: it lacks the server's token, another one has its name, or nobody answers. The
 * server itself finds its port taken.
 */
export type VisitProblem = 'token' | 'name' | 'server' | 'port';

export interface VisitStatusSnapshot {
  mode: 'off' | 'server' | 'client';
  localHost: string;
  serverUrl: string;
  port: number;
  auth: 'token' | 'none';
  authSource: 'env' | 'stored' | 'generated' | 'none';
  authInsecure: boolean;
  problem: VisitProblem | null;
  /** The server has answered, and nothing has gone wrong since. */
  hasJoined: boolean;
  tokenHint: string | null;
  topologyHosts: number;
  topologyLinks: number;
  topologyIssues: VisitTopologyIssue[];
  /** Only the server knows it, and the machines. */
  currentHost: string | null;
  clients: VisitClient[];
  updatedAt: number;
  /** What a restarted server goes by. */
  persistedCurrentHost: string | null;
  persistedUpdatedAt: number | null;
}
