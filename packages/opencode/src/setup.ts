/**
 * What OpenCode's global settings need for a pet: an MCP server, this package as a plugin, and the instructions. It reads
 * the folder and tells what to write; comments and everything that isn't ours stay.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import {
  checkEntry,
  createBurrowlyMemoryBlock,
  type MadeParts,
  readSettings,
  removeBurrowlyMemoryBlock,
  removeSetting,
  setSetting,
  upsertBurrowlyMemoryBlock,
  wholeText,
} from '@burrowly/agent-events/settings';

export interface OpenCodeSetupOptions {
  configDir: string;
  petId?: string | undefined;
  /** Where OpenCode gets this package from: its name and version, or the URL of its folder. */
  plugin: string;
  /** Starts our command line, without the "mcp" that follows. */
  cli: readonly string[];
  made?: MadeParts;
}

/** Without a content the file goes. */
export interface ConfigWrite {
  targetPath: string;
  content: string | undefined;
}

export interface OpenCodePreparedSetup {
  configPath: string;
  instructionPath: string;
  configWrite: ConfigWrite & { content: string };
  instructionWrite: ConfigWrite;
  /** OpenCode merges several files, and what an older one says of us would be in the way. */
  cleanupConfigWrites: ConfigWrite[];
}

export interface OpenCodeDoctorResult {
  status: 'installed' | 'not_installed' | 'needs_update' | 'custom' | 'error';
  message: string;
  /** That OpenCode's sessions get. Absent: the next free one of the pool. */
  petId?: string;
}

const packageName = '@burrowly/opencode';
const instructionName = 'burrowly.md';
/** OpenCode reads them in this order, and the last one counts. */
const configName = 'opencode.jsonc';
const configNames = ['config.json', 'opencode.json', configName];
const newConfig = '{\n  "$schema": "https://opencode.ai/config.json"\n}\n';

interface OpenCodeConfig {
  mcp?: Record<string, { command?: unknown } | undefined>;
  plugin?: unknown[];
  instructions?: unknown[];
}

export function getGlobalOpenCodeConfigDir(environment: NodeJS.ProcessEnv, home: string): string {
  return join(environment.XDG_CONFIG_HOME || join(home, '.config'), 'opencode');
}

/** As the list of plugins names it. */
export const pluginEntry = (plugin: string, petId?: string) => (petId ? [plugin, { pet: petId }] : plugin);

const serverCommand = (cli: readonly string[], petId?: string) => [
  ...cli,
  'mcp',
  ...(petId ? ['--pet', petId] : []),
];

/** Throws for a damaged file. */
export function prepareOpenCodeGlobalSetup(options: OpenCodeSetupOptions): OpenCodePreparedSetup {
  const { configDir, petId, plugin, cli, made } = options;
  const [configPath, instructionPath] = [join(configDir, configName), join(configDir, instructionName)];
  const command = serverCommand(cli, petId);
  let content = withoutSetup(read(configPath), instructionPath, made);
  made?.clear();
  if (!content) {
    made?.add(wholeText);
    content = newConfig;
  }
  content = setSetting(content, ['mcp', 'burrowly'], { type: 'local', command, enabled: true }, made);
  content = append(content, 'plugin', pluginEntry(plugin, petId), made);
  content = append(content, 'instructions', instructionPath, made);
  return {
    configPath,
    instructionPath,
    configWrite: { targetPath: configPath, content },
    instructionWrite: {
      targetPath: instructionPath,
      content: upsertBurrowlyMemoryBlock(read(instructionPath), createBurrowlyMemoryBlock()),
    },
    cleanupConfigWrites: findRemovals(configDir).filter(({ targetPath }) => targetPath !== configPath),
  };
}

/** Empty when nothing of ours is there. The instructions go with the settings that name them. */
export function prepareOpenCodeGlobalRemove(
  configDir: string,
  made?: MadeParts,
): {
  configWrites: ConfigWrite[];
  instructionWrite: ConfigWrite;
} {
  const targetPath = join(configDir, instructionName);
  return {
    configWrites: findRemovals(configDir, made),
    instructionWrite: { targetPath, content: removeBurrowlyMemoryBlock(read(targetPath)) || undefined },
  };
}

/** Against what would be written now for the pet that OpenCode has. */
export function doctorOpenCodeGlobalSetup(
  configDir: string,
  { plugin, cli }: Pick<OpenCodeSetupOptions, 'plugin' | 'cli'>,
): OpenCodeDoctorResult {
  let name = '';
  try {
    const configs = configNames.map(file => {
      name = file;
      return readSettings(read(join(configDir, file))) as OpenCodeConfig;
    });
    const command = configs.findLast(({ mcp }) => mcp?.burrowly)?.mcp?.burrowly?.command;
    const plugins = configs.flatMap(config => listed(config.plugin).filter(isOurPlugin));
    const isInstructed = configs.some(({ instructions }) =>
      listed(instructions).includes(join(configDir, instructionName)),
    );
    if (command === undefined && plugins.length === 0 && !isInstructed)
      return { status: 'not_installed', message: 'OpenCode has no Burrowly setup yet.' };
    const { status, petId } = checkEntry({ command, plugins, isInstructed }, pet => ({
      command: serverCommand(cli, pet),
      plugins: [pluginEntry(plugin, pet)],
      isInstructed: true,
    }));
    const pet = petId && { petId };
    if (status === 'installed')
      return { status, message: 'OpenCode has its pet, and tells it what it is doing.', ...pet };
    if (status === 'conflict' && command !== undefined)
      return { status: 'custom', message: 'OpenCode has an MCP server of your own named "burrowly".' };
    return {
      status: 'needs_update',
      message: 'The Burrowly setup in OpenCode is incomplete, or from another version or place.',
      ...pet,
    };
  } catch (error) {
    return { status: 'error', message: `${name}: ${(error as Error).message}` };
  }
}

function findRemovals(configDir: string, made?: MadeParts): ConfigWrite[] {
  return configNames.flatMap(name => {
    const targetPath = join(configDir, name);
    const before = read(targetPath);
    const content = withoutSetup(
      before,
      join(configDir, instructionName),
      name === configName ? made : undefined,
    );
    return content === before ? [] : [{ targetPath, content: content || undefined }];
  });
}

function withoutSetup(text: string, instructionPath: string, made?: MadeParts): string {
  const withoutServer = removeSetting(text, ['mcp', 'burrowly'], made);
  const withoutPlugin = drop(withoutServer, 'plugin', isOurPlugin, made);
  const left = drop(withoutPlugin, 'instructions', entry => entry === instructionPath, made);
  return left === newConfig && made?.delete(wholeText) ? '' : left;
}

type List = 'plugin' | 'instructions';

function drop(text: string, list: List, isOurs: (entry: unknown) => boolean, made?: MadeParts): string {
  const entries = listed((readSettings(text) as OpenCodeConfig)[list]);
  return entries.reduceRight<string>(
    (left, entry, at) => (isOurs(entry) ? removeSetting(left, [list, at], made) : left),
    text,
  );
}

const append = (text: string, list: List, entry: unknown, made?: MadeParts): string =>
  setSetting(text, [list, listed((readSettings(text) as OpenCodeConfig)[list]).length], entry, made);

const listed = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** By its name, or in a folder: others may have one called "opencode" too. */
function isOurPlugin(entry: unknown): boolean {
  const plugin = String(Array.isArray(entry) ? entry[0] : entry);
  if (!plugin.startsWith('file:')) return plugin.startsWith(`${packageName}@`);
  if (plugin.endsWith(`/${packageName}`)) return true;
  try {
    return JSON.parse(read(join(fileURLToPath(plugin), 'package.json'))).name === packageName;
  } catch {
    return false;
  }
}

function read(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return '';
    throw error;
  }
}
