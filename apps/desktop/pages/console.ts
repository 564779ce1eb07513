/** Reports a world's console lines, so that the host can keep them in its log. */
import type { PageNews } from '../protocol/page-world';

export type ConsoleLine = Omit<Extract<PageNews, { kind: 'console' }>, 'kind'>;

const levels = { debug: 0, log: 1, info: 1, warn: 2, error: 3 } as const;

export function watchConsole(tell: (line: ConsoleLine) => void): void {
  for (const [method, level] of Object.entries(levels) as [keyof typeof levels, ConsoleLine['level']][]) {
    const original = console[method].bind(console);
    console[method] = (...args: unknown[]) => {
      original(...args);
      tell({
        level,
        message: args.map(asText).join(' '),
        ...callerIn(new Error().stack),
      });
    };
  }
}

/** Failures that nobody caught, in whichever world of the page. */
export function watchFailures(tell: (line: ConsoleLine) => void): void {
  addEventListener('error', ({ message, lineno, filename }) => {
    // A picture that doesn't load raises a plain event, without a message.
    if (message) tell({ level: 3, message, line: lineno, source: filename });
  });
  addEventListener('unhandledrejection', ({ reason }) =>
    tell({
      level: 3,
      message: `Uncaught (in promise) ${asText(reason)}`,
      line: Number(reason?.line) || 0,
      source: String(reason?.sourceURL ?? location.href),
    }),
  );
  document.addEventListener('securitypolicyviolation', event =>
    tell({
      level: 3,
      message: `Refused by the page's policy (${event.violatedDirective}): ${event.blockedURI}`,
      line: event.lineNumber,
      // Of a file, the engine tells no more than that it is one.
      source: event.sourceFile?.includes(':') ? event.sourceFile : location.href,
    }),
  );
}

function asText(value: unknown): string {
  if (isError(value)) return `${value.name}: ${value.message}`;
  if (typeof value !== 'object' || value === null) return String(value);
  try {
    return JSON.stringify(value);
  } catch {
    return String(value);
  }
}

/** The page's own world has other constructors than the bridge script's, and its failures reach both. */
const isError = (value: unknown): value is Error =>
  value instanceof Error || Object.prototype.toString.call(value) === '[object Error]';

/** A stack line reads `name@address:line:column`; the first is the console's own. */
function callerIn(stack = ''): { line: number; source: string } {
  const [, source = '', line = '0'] = /@(.*):(\d+):\d+$/.exec(stack.split('\n')[1] ?? '') ?? [];
  return { line: Number(line), source };
}
