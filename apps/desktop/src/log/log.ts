export type LogLevel = 'debug' | 'info' | 'warn' | 'error';
export type LogFields = Record<string, unknown>;

export interface Log {
  debug(scope: string, message: string, fields?: LogFields): void;
  info(scope: string, message: string, fields?: LogFields): void;
  warn(scope: string, message: string, fields?: LogFields): void;
  /** The third argument may be a caught error, which is logged as the field `error`. */
  error(scope: string, message: string, errorOrFields?: unknown, fields?: LogFields): void;
}
