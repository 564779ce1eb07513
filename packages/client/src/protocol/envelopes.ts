/** One request and one answer a connection, each a line of JSON. */
import type { IpcErrorCode } from './errors.js';
import type { IpcMethod } from './methods.js';

export interface IpcRequest {
  /** 1 to 120 characters of the client's choice; the answer repeats it. */
  id: string;
  version: number;
  token: string;
  method: IpcMethod;
  params?: unknown;
}

export type IpcResponse =
  | { id: string; ok: true; result: object }
  | { id: string | null; ok: false; error: { code: IpcErrorCode; message: string } };
