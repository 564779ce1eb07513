/** Writes one log call as one line of text. */
import type { LogFields, LogLevel } from './log';
import { isSensitiveKey, redactLogText } from './redact';

const longestList = 20;
const mostKeys = 30;

export function formatLine(
  time: Date,
  level: LogLevel,
  scope: string,
  message: string,
  fields?: LogFields,
): string {
  const start = `${time.toISOString()} ${level.toUpperCase().padEnd(5)} ${scope.padEnd(12)} ${redactLogText(message)}`;
  try {
    return `${start}${formatFields(fields)}\n`;
  } catch (error) {
    return `${start} logFormatError=${JSON.stringify(redactLogText(messageOf(error)))}\n`;
  }
}

export function messageOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { code, errno, message } = error as NodeJS.ErrnoException;
  // Of what Node.js has no name for, such as a quota, some calls tell only here which it is.
  return code === 'UNKNOWN' ? `Unknown system error ${errno}: ${message}` : message;
}

export const errorFields = ({ name, message, stack }: Error) => ({
  name,
  message: redactLogText(message),
  ...(stack && { stack: redactLogText(stack) }),
});

function formatFields(fields: LogFields | undefined): string {
  return Object.entries(fields ?? {})
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => ` ${key}=${isSensitiveKey(key) ? '"[redacted]"' : formatValue(value)}`)
    .join('');
}

function formatValue(value: unknown): string {
  if (typeof value === 'number' || typeof value === 'boolean' || typeof value === 'bigint')
    return String(value);
  return JSON.stringify(clean(value));
}

/** What may stand in the log of a value at any depth. Numbers below the top become texts. */
function clean(value: unknown): unknown {
  if (value === undefined || value === null) return value;
  if (value instanceof Error) return errorFields(value);
  if (Array.isArray(value)) return value.slice(0, longestList).map(clean);
  if (isPlainRecord(value))
    return Object.fromEntries(
      Object.entries(value)
        .slice(0, mostKeys)
        .map(([key, inner]) => [key, isSensitiveKey(key) ? '[redacted]' : clean(inner)]),
    );
  return redactLogText(String(value));
}

/** Dates, addresses and their like have a text form of their own. */
const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
  Object.prototype.toString.call(value) === '[object Object]';
