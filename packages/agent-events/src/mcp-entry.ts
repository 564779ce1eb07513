/** The pet's MCP server in the settings of agents that keep their servers there: an entry named `burrowly`. */
import { isDeepStrictEqual } from 'node:util';
import { type MadeParts, readSettings, removeSetting, setSetting } from './settings-text';

export interface ServerCommand {
  command: string;
  args: string[];
}

export type McpEntry = Record<string, unknown>;

/** How an agent wants it. */
export interface McpSettings {
  /** As people know the agent. */
  name: string;
  /** The object that holds the servers. */
  servers: string;
  buildEntry(server: ServerCommand): McpEntry;
}

export interface McpEntryClassification {
  status: 'missing' | 'installed' | 'disabled' | 'needs-update' | 'conflict';
  /** For the user. */
  message: string;
  /** As it stands in the settings. */
  entry?: McpEntry;
}

/** Throws for a text that its agent couldn't read either. */
export function classifyMcpEntry(
  { name, servers, buildEntry }: McpSettings,
  text: string,
  server: ServerCommand,
): McpEntryClassification {
  const found = readSettings(text)[servers] as McpEntry | undefined;
  const entry = found?.burrowly as McpEntry | undefined;
  if (entry === undefined) return { status: 'missing', message: `${name} has no Burrowly MCP entry yet.` };
  if (!isOurs(entry))
    return { status: 'conflict', message: `${name} has another MCP server of the name "burrowly".` };
  if (!isDeepStrictEqual(withoutSwitch(entry), withoutSwitch(buildEntry(server)))) {
    const message = `${name} has a Burrowly MCP entry for another pet or version.`;
    return { status: 'needs-update', message, entry };
  }
  return entry.enabled === false || entry.disabled === true
    ? { status: 'disabled', message: `The Burrowly MCP entry is switched off in ${name}.`, entry }
    : { status: 'installed', message: `${name} has the expected Burrowly MCP entry.`, entry };
}

export const withMcpEntry = (
  { servers, buildEntry }: McpSettings,
  text: string,
  server: ServerCommand,
  made?: MadeParts,
): string => setSetting(text, [servers, 'burrowly'], buildEntry(server), made);

export const withoutMcpEntry = ({ servers }: McpSettings, text: string, made?: MadeParts): string =>
  removeSetting(text, [servers, 'burrowly'], made);

/** From the npm registry, this installation or a checkout: the file's name tells. */
const isOurs = (entry: McpEntry | null): boolean =>
  /[\\/]mcp[\\/](?:dist|src)[\\/]index\.|@burrowly\/mcp@/.test(
    [entry?.command, entry?.args].flat().join(' '),
  );

function withoutSwitch({ enabled: _, disabled: __, ...rest }: McpEntry): McpEntry {
  return rest;
}
