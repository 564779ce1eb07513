/** How agents on other machines reach a pet, once its user has paired them: one request a connection, in plain text. */
import type { Reaction } from './reactions.js';

export const burrowlyRemoteProtocol = 'burrowly-remote';
export const burrowlyRemoteVersion = 1;
/** For a request and for an answer, each with its line feed. */
export const maxRemoteMessageBytes = 4096;

/** What a paired client may do, in the order in which it is always told. Only `say` is a choice. */
export const remoteScopes = ['status', 'react', 'say'] as const;
export type RemoteScope = (typeof remoteScopes)[number];

/** They only ever reach the user's own pet. */
export interface RemoteMethods {
  status: { params: Record<string, never>; result: RemoteStatusSnapshot };
  'pet.react': { params: { reaction: Reaction }; result: { shown: boolean; reaction: Reaction } };
  'pet.say': {
    params: { message: string; reaction?: Reaction };
    result: { shown: boolean; reaction?: Reaction };
  };
}

export type RemoteMethod = keyof RemoteMethods;
export const remoteMethods = ['status', 'pet.react', 'pet.say'] as const satisfies readonly RemoteMethod[];

export const isRemoteMethod = (value: unknown): value is RemoteMethod =>
  remoteMethods.includes(value as RemoteMethod);

export interface RemoteStatusSnapshot {
  ok: true;
  appRunning: true;
  protocolVersion: 1;
  defaultPet: { id: string; builtIn: boolean; broken: boolean };
  paused: boolean;
  defaultPetVisible: boolean;
  openDefaultPetOnLaunch: boolean;
  speechBubblesEnabled: boolean;
}

export type RemoteErrorCode =
  | 'invalid_request'
  | 'invalid_version'
  | 'unknown_method'
  | 'unauthorized'
  | 'forbidden'
  | 'invalid_params'
  | 'rate_limited'
  | 'request_failed'
  | 'response_too_large';

export type RemoteResponse =
  | { id: string; ok: true; result: object }
  /** The message is always the same: strangers learn nothing from it. */
  | { id: string | null; ok: false; error: { code: RemoteErrorCode; message: string } };
