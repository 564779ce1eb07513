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

/** What an agent's settings say of us, against what would be written there now. */
export interface EntryCheck {
  status: 'missing' | 'installed' | 'needs-update' | 'conflict';
  /** That its sessions get. Absent: the next free one of the pool. */
  petId?: string;
}

/**
 * The one judge of every agent's entry. The pet is its user's choice, so `build` gets the one that stands there, and an entry
 * is outdated only by what else would change.
 */
export function checkEntry(found: unknown, build: (petId: string | undefined) => unknown): EntryCheck {
  if (found === undefined) return { status: 'missing' };
  const words = wordsIn(found);
  if (!words.some(word => ourPrograms.test(word))) return { status: 'conflict' };
  const petId = words.includes('--pet') ? words[words.indexOf('--pet') + 1] : undefined;
  const status = isDeepStrictEqual(found, build(petId)) ? 'installed' : 'needs-update';
  return { status, ...(petId && { petId }) };
}

/** From the npm registry, this installation or a checkout, whichever version has written it: the file's name tells. */
const ourPrograms = /[\\/](?:mcp|cli)[\\/](?:dist|src)[\\/]index\.|^@burrowly\/(?:mcp|cli)(?:@|$)/;

/** Some agents tell of all arguments as one text. */
const wordsIn = (entry: unknown): string[] =>
  typeof entry === 'string'
    ? entry.split(/\s+/)
    : typeof entry === 'object' && entry !== null
      ? Object.values(entry).flatMap(wordsIn)
      : [];

export interface McpEntryClassification extends Omit<EntryCheck, 'status'> {
  status: EntryCheck['status'] | 'disabled';
  /** For the user. */
  message: string;
  /** As it stands in the settings. */
  entry?: McpEntry;
}

/** Throws for a text that its agent couldn't read either, and where an entry would have no place. */
export function classifyMcpEntry(
  settings: McpSettings,
  text: string,
  startServer: (petId: string | undefined) => ServerCommand,
): McpEntryClassification {
  const { name, servers, buildEntry } = settings;
  const found = readSettings(text)[servers] as McpEntry | undefined;
  const entry = found?.burrowly as McpEntry | undefined;
  const { status, petId } = checkEntry(entry && withoutSwitch(entry), pet =>
    withoutSwitch(buildEntry(startServer(pet))),
  );
  if (status === 'missing') withMcpEntry(settings, text, startServer(undefined));
  const isOff = status === 'installed' && (entry?.enabled === false || entry?.disabled === true);
  const actual = isOff ? 'disabled' : status;
  return {
    status: actual,
    message: messages[actual](name),
    ...(petId && { petId }),
    ...(entry && status !== 'conflict' && { entry }),
  };
}

const messages: Record<McpEntryClassification['status'], (agent: string) => string> = {
  missing: agent => `${agent} has no Burrowly MCP entry yet.`,
  conflict: agent => `${agent} has another MCP server of the name "burrowly".`,
  'needs-update': agent => `The Burrowly MCP entry in ${agent} is from another version or place.`,
  disabled: agent => `The Burrowly MCP entry is switched off in ${agent}.`,
  installed: agent => `${agent} has the expected Burrowly MCP entry.`,
};

export const withMcpEntry = (
  { servers, buildEntry }: McpSettings,
  text: string,
  server: ServerCommand,
  made?: MadeParts,
): string => setSetting(text, [servers, 'burrowly'], buildEntry(server), made);

export const withoutMcpEntry = ({ servers }: McpSettings, text: string, made?: MadeParts): string =>
  removeSetting(text, [servers, 'burrowly'], made);

function withoutSwitch({ enabled: _, disabled: __, ...rest }: McpEntry): McpEntry {
  return rest;
}
