/** A log that tests can read. */
import type { Log, LogFields, LogLevel } from './log';

/**
 * Holds one call as it was made; `fields` stays undefined when a debug, info or warn call passed
 * none.
 */
export interface LoggedLine {
  level: LogLevel;
  scope: string;
  message: string;
  fields: LogFields | undefined;
}

/**
 * `messages` maps over the live array at each call, and `lines` is that same array.
 */
export function createTestLog(): { log: Log; lines: LoggedLine[]; messages(): string[] } {
  const lines: LoggedLine[] = [];
  const write = (level: LogLevel) => (scope: string, message: string, fields?: LogFields) => {
    lines.push({ level, scope, message, fields });
  };
  return {
    lines,
    messages: () => lines.map(({ message }) => message),
    log: {
      debug: write('debug'),
      info: write('info'),
      warn: write('warn'),
      // An Error goes under `error`, replacing a field of that name; otherwise the third argument
      // is spread as fields and the fourth wins on equal names.
      error: (scope, message, errorOrFields, fields) =>
        write('error')(
          scope,
          message,
          errorOrFields instanceof Error
            ? { ...fields, error: errorOrFields }
            : { ...(errorOrFields as LogFields), ...fields },
        ),
    },
  };
}
