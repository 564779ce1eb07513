/** What a plugin writes into the program's log. */
import type { Log, LogLevel } from '../../../log';
import type { PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';

/** In characters, of all that one call logs. A log that plugins could flood would be of no use to anybody. */
const longestLog = 4000;

export function createLogCalls({ needs, pluginId }: PluginSdkContext, log: Log): PluginSdkCalls<'log'> {
  const write =
    (level: LogLevel) =>
    (...args: unknown[]) => {
      needs(undefined, 'logs');
      log[level]('plugin', 'plugin log', { id: pluginId, args: shorten(args) });
    };
  return {
    'log.debug': write('debug'),
    'log.info': write('info'),
    'log.warn': write('warn'),
    'log.error': write('error'),
  };
}

function shorten(args: unknown[]): unknown {
  let left = longestLog;
  function copy(value: unknown): unknown {
    if (value instanceof Uint8Array) return `${value.length} bytes`;
    if (Array.isArray(value)) return value.slice(0, left).map(copy);
    if (typeof value === 'object' && value !== null)
      return Object.fromEntries(
        Object.entries(value)
          .slice(0, left)
          .map(([key, inner]) => [copy(key), copy(inner)]),
      );
    const text = typeof value === 'string' ? value.slice(0, left) : value;
    left = Math.max(left - String(text).length, 0);
    return text;
  }
  return copy(args);
}
