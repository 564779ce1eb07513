/** The one diagnostic log of the host. */
export { messageOf } from './format';
export type { Log, LogFields, LogLevel } from './log';
export { createLogger, type Logger, type LoggerDeps } from './logger';
export { redactLogText } from './redact';
