/** Connects agents that keep their MCP servers in a settings file: reads, judges and changes the entry `burrowly` there. */
import { isDeepStrictEqual } from 'node:util';
import { readSettings, removeSetting, setSetting } from '@burrowly/agent-events/settings';
import { isRecord } from '../../protocol/check';
import type { Outcome, SetupRequest } from './integration';
import { explainFile, readText, writeText } from './settings-file';

export type McpEntry = Record<string, unknown>;

export interface McpSettings {
  /** As people know the agent. */
  name: string;
  /** The object that holds the servers. */
  servers: string;
  getPath(request: SetupRequest): string;
  /** Throws when our server isn't there. */
  buildEntry(request: SetupRequest): McpEntry;
}

export type McpChange = 'install' | 'replace' | 'remove';

export type McpEntryStatus =
  'missing' | 'installed' | 'disabled' | 'needs-update' | 'conflict' | 'invalid' | 'error';

export interface McpEntryCheck {
  status: McpEntryStatus;
  message: string;
  /** As it stands in the file. */
  entry?: McpEntry;
}

const labels = {
  missing: ['needs_setup', 'Not configured'],
  installed: ['configured', 'Configured'],
  disabled: ['disabled', 'Disabled'],
  'needs-update': ['needs_update', 'Needs update'],
  conflict: ['conflict', 'Conflict'],
  invalid: ['error', 'Config error'],
  error: ['error', 'Read error'],
} as const;

const allowed: Record<McpEntryStatus, readonly McpChange[]> = {
  missing: ['install'],
  installed: ['remove'],
  disabled: ['replace', 'remove'],
  'needs-update': ['install', 'replace', 'remove'],
  conflict: ['replace'],
  invalid: [],
  error: [],
};

/** What the page shows of it. */
export function describeMcpEntry({ status, message }: McpEntryCheck) {
  const [state, label] = labels[status];
  const can = (change: McpChange) => allowed[status].includes(change);
  return {
    ...{ state, label, details: message },
    ...{ canInstall: can('install'), canReplace: can('replace'), canRemove: can('remove') },
  };
}

export function checkMcpEntry(settings: McpSettings, request: SetupRequest): McpEntryCheck {
  const { name, servers } = settings;
  const path = settings.getPath(request);
  try {
    const { [servers]: found } = readSettings(readText(path) ?? '');
    const entry = isRecord(found) ? found.burrowly : undefined;
    if (entry === undefined) return { status: 'missing', message: `${name} has no Burrowly MCP entry yet.` };
    if (!isRecord(entry) || !isOurs(entry))
      return { status: 'conflict', message: `${name} has another MCP server of the name "burrowly".` };
    const expected = settings.buildEntry(request);
    if (isDeepStrictEqual(entry, expected))
      return { status: 'installed', message: `${name} has the expected Burrowly MCP entry.`, entry };
    if (isDeepStrictEqual({ ...entry, enabled: true }, expected))
      return { status: 'disabled', message: `The Burrowly MCP entry is switched off in ${name}.`, entry };
    const message = `${name} has a Burrowly MCP entry for another pet or version.`;
    return { status: 'needs-update', message, entry };
  } catch (error) {
    const status = error instanceof SyntaxError ? 'invalid' : 'error';
    return { status, message: explainFile(request.formatUserPath(path), error) };
  }
}

/** From the npm registry, this installation or a checkout: the file's name tells. */
const isOurs = ({ command, args }: McpEntry): boolean =>
  /[\\/]mcp[\\/](?:dist|src)[\\/]index\.|@burrowly\/mcp@/.test([command, args].flat().join(' '));

/** Nothing else in the file changes, so it needs no copy. `done` is what the user is told. */
export function changeMcpEntry(
  settings: McpSettings,
  change: McpChange,
  request: SetupRequest,
  done: string,
): Outcome {
  const { name, servers } = settings;
  const check = checkMcpEntry(settings, request);
  if (!allowed[check.status].includes(change)) return { ok: false, message: check.message, changed: false };
  const path = settings.getPath(request);
  try {
    const text = readText(path) ?? '';
    writeText(
      path,
      change === 'remove'
        ? removeSetting(text, [servers, 'burrowly'])
        : setSetting(text, [servers, 'burrowly'], settings.buildEntry(request)),
    );
    return { ok: true, message: done, changed: true };
  } catch (error) {
    const message = explainFile(request.formatUserPath(path), error);
    return { ok: false, message: message || `${name} MCP ${change} failed.`, changed: false };
  }
}
