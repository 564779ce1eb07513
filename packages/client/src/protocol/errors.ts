export type IpcErrorCode =
  | 'invalid_request'
  | 'invalid_version'
  | 'invalid_token'
  | 'unknown_method'
  | 'invalid_params'
  | 'install_failed'
  | 'unknown_lease'
  | 'internal_error';

/** A request that was refused: the code is for programs, the message for people. */
export class IpcProtocolError extends Error {
  override readonly name = 'IpcProtocolError';

  constructor(
    readonly code: IpcErrorCode,
    message: string,
  ) {
    super(message);
  }
}
