/** Every method of the local socket with what it takes and what it answers. */
import type { Reaction } from './reactions.js';

export const burrowlyIpcProtocol = 'burrowly-ipc';
export const burrowlyIpcVersion = 1;
/** For everything that one connection sends. */
export const maxIpcMessageBytes = 16 * 1024;

export const allowedMediaExtensions = ['.png', '.jpg', '.jpeg', '.webp', '.gif'] as const;
export const maxMediaFileBytes = 10 * 1024 * 1024;
export const minMediaDurationMs = 1000;
export const maxMediaDurationMs = 30_000;

/** The process of a coding agent. What its hooks tell by this number goes to the pet that its session holds. */
interface OfAgent {
  agentPid?: number | undefined;
}

/** Whoever speaks by a command. */
export interface Speaker {
  /** An agent's process, or that of somebody's terminals. */
  pid: number;
  /** Which of these; 0 for an agent. */
  terminal: number;
}

/** What one has asked stays while others speak. */
interface OfSpeaker {
  speaker?: Speaker | undefined;
}

export interface IpcMethods {
  hello: {
    params: Record<string, never>;
    result: { ok: true; protocol: string; protocolVersion: number; appVersion: string };
  };
  status: {
    params: { leaseId?: string };
    result: DesktopStatus | LeaseStatus | StaleLeaseStatus;
  };
  'pets.list': {
    params: Record<string, never>;
    result: { ok: true; pets: ListedPet[]; defaultPetId: string };
  };
  'pets.install': { params: { petId: string }; result: PetInstalled };
  'pets.install-local': { params: { path: string; kind: 'zip' | 'folder' }; result: PetInstalled };
  'lease.acquire': {
    /** The nonce tells the same process, asking again, from another one that got its number. */
    params: { requestedPetId?: string; clientPid?: number; sessionNonce?: string } & OfAgent;
    result: LeaseSnapshot;
  };
  'lease.heartbeat': { params: { leaseId: string }; result: { leaseId: string; expiresAt: number } };
  'lease.release': { params: { leaseId: string }; result: { released: boolean } };
  'pet.react': {
    params: { reaction: Reaction; leaseId?: string } & OfAgent & OfSpeaker;
    result: PetShown & { reaction: Reaction };
  };
  'pet.say': {
    params: { message: string; reaction?: Reaction; leaseId?: string } & OfAgent & OfSpeaker;
    result: PetShown;
  };
  'pet.showMedia': {
    params: {
      path: string;
      message?: string;
      reaction?: Reaction;
      durationMs?: number;
      clickUrl?: string;
      leaseId?: string;
    };
    result: PetShown;
  };
}

export type IpcMethod = keyof IpcMethods;
export type IpcParams<M extends IpcMethod> = IpcMethods[M]['params'];
export type IpcResult<M extends IpcMethod> = IpcMethods[M]['result'];

const methodNames: Record<IpcMethod, true> = {
  hello: true,
  status: true,
  'pets.list': true,
  'pets.install': true,
  'pets.install-local': true,
  'lease.acquire': true,
  'lease.heartbeat': true,
  'lease.release': true,
  'pet.react': true,
  'pet.say': true,
  'pet.showMedia': true,
};

export const isIpcMethod = (value: unknown): value is IpcMethod =>
  typeof value === 'string' && Object.hasOwn(methodNames, value);

export interface ListedPet {
  id: string;
  displayName: string;
  builtIn: boolean;
  broken: boolean;
}

export interface DesktopStatus {
  ok: true;
  appRunning: true;
  protocolVersion: number;
  appVersion: string;
  defaultPet: ListedPet;
  paused: boolean;
  defaultPetVisible: boolean;
  /** It visits another computer. */
  defaultPetElsewhere?: boolean;
  openDefaultPetOnLaunch: boolean;
  speechBubblesEnabled: boolean;
}

export interface PetInstalled {
  ok: true;
  petId: string;
  displayName: string;
  installed: true;
}

export interface PetShown {
  ok: true;
  shown: boolean;
  /** Why nothing is to be seen: the pets are paused, or the user closed this session's pet. */
  reason?: string;
  reaction?: Reaction;
  leaseId?: string;
}

/** "explicit": the session has a pet of its own. "default": it shares the user's. */
export type LeaseTargetKind = 'default' | 'explicit';

/** Why a session landed on the default pet although it asked for another. */
export type LeaseFallbackReason =
  'invalid_pet_id' | 'pet_not_installed' | 'pet_broken' | 'default_broken_fallback_builtin';

export interface LeaseSnapshot {
  leaseId: string;
  requestedPetId?: string;
  targetKind: LeaseTargetKind;
  actualTargetPetId: string;
  actualTargetPetName: string;
  usingDefaultPet: boolean;
  fallbackReason?: LeaseFallbackReason;
  expiresAt: number;
  leaseActive: true;
  clientPid?: number;
  terminalOwnerPid?: number;
  terminalAppName?: string;
}

export type LeaseStatus = { ok: true; appRunning: true } & LeaseSnapshot;

export interface StaleLeaseStatus {
  ok: false;
  appRunning: true;
  leaseId: string;
  leaseActive: false;
  staleReason: 'unknown_lease';
}
