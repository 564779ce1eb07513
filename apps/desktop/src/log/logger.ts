/** Appends to the log file without ever failing its callers or making them wait. */
import {
  closeSync,
  existsSync,
  fstatSync,
  mkdirSync,
  openSync,
  renameSync,
  statSync,
  write,
  writeSync,
} from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { errorFields, formatLine, messageOf } from './format';
import type { Log, LogFields, LogLevel } from './log';
import { redactLogText } from './redact';

export interface Logger extends Log {
  /** Keeps the logs of the two runs before and opens a new one. Lines written earlier reach the console only. */
  initializeLogger(): void;
  getLogsDir(): string;
  getLogFilePath(): string | null;
  openLogsFolder(): Promise<void>;
  /** Writes at once what is still waiting. For the end of the process, which waits for nothing. */
  flush(): void;
}

export interface LoggerDeps {
  userDataPath: string;
  /** False in a run from the source tree, which shows its log in the terminal. */
  packaged: boolean;
  environment: NodeJS.ProcessEnv;
  openExternally(url: string): Promise<void>;
}

const levelPriority: Record<LogLevel, number> = { debug: 10, info: 20, warn: 30, error: 40 };

/** A run of weeks must not fill the disk; past this size the file makes room as at a start. */
const largestLogBytes = 2 * 1024 * 1024;

export function createLogger(deps: LoggerDeps): Logger {
  const { environment } = deps;
  const threshold = readThreshold(environment.BURROWLY_LOG_LEVEL);
  const mirrors =
    !deps.packaged ||
    environment.BURROWLY_DEV === '1' ||
    environment.NODE_ENV === 'development' ||
    environment.BURROWLY_LOG_CONSOLE === '1';

  const logsDir = join(deps.userDataPath, 'logs');
  const currentPath = join(logsDir, 'burrowly.log');
  const previousPath = join(logsDir, 'burrowly.previous.log');
  const oldestPath = join(logsDir, 'burrowly.previous.old.log');

  let file: { descriptor: number; size: number; inode: number } | undefined;
  let waiting = '';
  let writing = false;

  const logger: Logger = {
    initializeLogger() {
      try {
        mkdirSync(logsDir, { recursive: true, mode: 0o700 });
        rotate();
        openFile();
      } catch (error) {
        console.error(
          `Burrowly file logger unavailable; continuing without log file. ${redactLogText(messageOf(error))}`,
        );
        return;
      }
      logger.info('app', 'logger initialized', {
        logFile: currentPath,
        previousLogFile: previousPath,
        level: threshold,
        console: mirrors,
      });
    },
    debug: (scope, message, fields) => log('debug', scope, message, fields),
    info: (scope, message, fields) => log('info', scope, message, fields),
    warn: (scope, message, fields) => log('warn', scope, message, fields),
    error: (scope, message, errorOrFields, fields) =>
      log('error', scope, message, mergeErrorFields(errorOrFields, fields)),
    getLogsDir: () => logsDir,
    getLogFilePath: () => (file ? currentPath : null),
    async openLogsFolder() {
      try {
        await mkdir(logsDir, { recursive: true, mode: 0o700 });
        await deps.openExternally(pathToFileURL(logsDir).href);
      } catch (error) {
        logger.error('app', 'open logs folder failed', error);
      }
    },
    flush() {
      if (!file || !waiting) return;
      try {
        writeSync(file.descriptor, waiting);
      } catch {
        // The process is ending and the disk refuses: nobody is left to tell.
      }
      waiting = '';
    },
  };
  return logger;

  function log(level: LogLevel, scope: string, message: string, fields?: LogFields): void {
    if (levelPriority[level] < levelPriority[threshold]) return;
    const line = formatLine(new Date(), level, scope, message, fields);
    if (mirrors) console[level === 'error' || level === 'warn' ? 'error' : 'log'](line.trimEnd());
    if (!file) return;
    waiting += line;
    if (!writing) writeWaiting();
  }

  /** One write at a time keeps the lines in the order of their calls. */
  function writeWaiting(): void {
    if (!file || !waiting) return;
    replaceLost(file);
    const text = Buffer.from(waiting);
    waiting = '';
    writing = true;
    write(file.descriptor, text, error => {
      writing = false;
      if (error) complain('Failed to write Burrowly log file.', error);
      else makeRoom(text.length);
      writeWaiting();
    });
  }

  function makeRoom(written: number): void {
    if (!file) return;
    file.size += written;
    if (file.size < largestLogBytes) return;
    closeSync(file.descriptor);
    file = undefined;
    rotate();
    try {
      openFile();
    } catch (error) {
      complain('Failed to write Burrowly log file.', error);
    }
  }

  /** People delete it before they make a fault happen again. */
  function replaceLost({ descriptor, inode }: { descriptor: number; inode: number }): void {
    try {
      if (statSync(currentPath, { throwIfNoEntry: false })?.ino === inode) return;
      // A home that isn't there now comes back.
      if (!existsSync(deps.userDataPath)) return;
      mkdirSync(logsDir, { recursive: true, mode: 0o700 });
      openFile();
      closeSync(descriptor);
    } catch (error) {
      complain('Failed to write Burrowly log file.', error);
    }
  }

  function openFile(): void {
    const descriptor = openSync(currentPath, 'a');
    const { size, ino: inode } = fstatSync(descriptor);
    file = { descriptor, size, inode };
  }

  function rotate(): void {
    try {
      if (sizeOf(currentPath) <= 0) return;
      if (sizeOf(previousPath) >= 0) renameSync(previousPath, oldestPath);
      renameSync(currentPath, previousPath);
    } catch (error) {
      complain('Failed to rotate Burrowly log file.', error);
    }
  }

  function complain(what: string, error: unknown): void {
    if (mirrors) console.error(what, error instanceof Error ? errorFields(error) : error);
  }
}

function readThreshold(value: string | undefined): LogLevel {
  return value && Object.hasOwn(levelPriority, value) ? (value as LogLevel) : 'debug';
}

function mergeErrorFields(errorOrFields: unknown, fields?: LogFields): LogFields {
  if (errorOrFields instanceof Error) return { ...fields, error: errorOrFields };
  if (typeof errorOrFields === 'object' && errorOrFields !== null && !Array.isArray(errorOrFields))
    return { ...errorOrFields, ...fields };
  return { error: errorOrFields, ...fields };
}

function sizeOf(path: string): number {
  return statSync(path, { throwIfNoEntry: false })?.size ?? -1;
}
