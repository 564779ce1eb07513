/** What the log may tell of plugins: which one, what it did and how that ended, but nothing that is its users'. */
import { basename, extname } from 'node:path';
import { type Log, type LogFields, type LogLevel, messageOf } from '../../log';

/** Kinds of failures by words of their messages. The first that fits counts. */
const errorClasses = {
  permission: /permission|not approved|denied/i,
  quota: /quota|too many|rate/i,
  validation: /invalid|validation|must|unsupported/i,
  network: /http|network|fetch|host|url|redirect|timed out|dns|status/i,
  callback: /callback|handler/i,
  host: /unavailable|renderer|window|panel|host/i,
};

export type PluginErrorClass = keyof typeof errorClasses | 'unknown';

export function classifyPluginError(error: unknown): PluginErrorClass {
  const message = messageOf(error ?? '');
  const classes = Object.keys(errorClasses) as (keyof typeof errorClasses)[];
  return classes.find(name => errorClasses[name].test(message)) ?? 'unknown';
}

/** What a refusal means is its cause, if it says more than its words. */
export const explainPluginError = (error: unknown): unknown =>
  error instanceof Error && typeof error.cause === 'string' ? `${error.message} (${error.cause})` : error;

const beginning = (text: string) => text.slice(0, 80);
const fileName = (path: string) => basename(path).slice(0, 120);
const sentence = (text: string) => redactPluginDiagnosticText(text).slice(0, 180);

/** Every field that may be logged, and how it is written if it is a text. */
const fields = {
  pluginId: sentence,
  runtime: beginning,
  route: beginning,
  operation: beginning,
  phase: beginning,
  reason: sentence,
  errorCode: sentence,
  durationMs: sentence,
  sizeBytes: sentence,
  status: sentence,
  subscriberCount: sentence,
  scheduleId: sentence,
  eventName: sentence,
  topic: sentence,
  method: beginning,
  host: beginning,
  panelId: sentence,
  commandId: sentence,
  menuItemId: sentence,
  bubbleId: sentence,
  kind: beginning,
  level: beginning,
  line: sentence,
  source: fileName,
  basename: fileName,
  ext: (name: string) => extname(name) || name.slice(0, 16),
  ok: sentence,
  canceled: sentence,
  count: sentence,
  skipped: sentence,
  sourceBasename: fileName,
  provider: sentence,
  model: sentence,
  keyHash: sentence,
  keyLength: sentence,
};

export type PluginDiagnosticFields = Partial<Record<keyof typeof fields, unknown>>;

export function logPluginDiagnostic(
  log: Log,
  level: LogLevel,
  message: string,
  given: PluginDiagnosticFields = {},
): void {
  log[level]('plugin', message, sanitizePluginDiagnosticsFields(given));
}

export function sanitizePluginDiagnosticsFields(given: LogFields): LogFields {
  const safe: LogFields = {};
  for (const [name, value] of Object.entries(given)) {
    if (!Object.hasOwn(fields, name) || value === undefined || value === null) continue;
    if (typeof value === 'boolean') safe[name] = value;
    else if (typeof value !== 'number') safe[name] = fields[name as keyof typeof fields](messageOf(value));
    else if (Number.isFinite(value)) safe[name] = Math.round(value);
  }
  return safe;
}

const addresses = /(https?:\/\/[^\s)]*)/i;
const paths = /(?:\/|[A-Za-z]:\\)[^\s)'"]*/g;
const keys = [
  /\b(?:token|secret|password|api[_-]?key)=[^\s&]+/gi,
  /\b[spr]k-[\w-]{12,}/g,
  /\bgh[opsur]_[A-Za-z0-9]{20,}\b/g,
];

/** Addresses keep their host, paths their last part, and nothing stays that looks like a key. */
export function redactPluginDiagnosticText(text: string): string {
  const parts = text.split(addresses);
  const withoutPlaces = parts.map((part, at) =>
    at % 2 === 1 ? hostOf(part) : part.replace(paths, lastPart),
  );
  return keys.reduce((redacted, key) => redacted.replace(key, '[redacted]'), withoutPlaces.join(''));
}

function hostOf(address: string): string {
  if (!URL.canParse(address)) return '[url]';
  const { protocol, hostname } = new URL(address);
  return `${protocol}//${hostname}/…`;
}

const lastPart = (path: string) => path.split(/[/\\]/).at(-1) || '[path]';
