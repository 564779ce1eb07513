/** How OpenClaw is asked about this plugin and told to change it, and what its answers mean. It runs nothing. */

export interface CommandSpec {
  command: string;
  args: string[];
}

export type OpenClawChange = 'install' | 'enable' | 'update' | 'remove';
export type OpenClawCommandAction = 'version' | 'config' | 'list' | 'inspect' | OpenClawChange;

/** "configure" brings the plugin to work, whatever that takes. */
export type OpenClawMutation = 'configure' | 'update' | 'remove';

export interface OpenClawPluginStatus {
  state:
    | 'unavailable'
    | 'unsupported-host'
    | 'not-installed'
    | 'installed-disabled'
    | 'installed-enabled'
    | 'invalid'
    | 'conflict';
  label: string;
  details: string;
  /** OpenClaw's own. */
  version?: string;
  installedVersion?: string;
  trackedSource?: 'official-package' | 'custom-source' | 'untracked';
  canInstall: boolean;
  canUpdate: boolean;
  canEnable: boolean;
  canRemove: boolean;
}

const pluginId = 'burrowly';
const packageName = '@burrowly/openclaw';

/** The list tells of every plugin that OpenClaw brings along: 100 KB before anybody has installed one. */
export const openClawMaxStructuredOutputBytes = 4 * 1024 * 1024;

/** Without a `folder`, which holds this package, OpenClaw fetches it from the npm registry. */
export function buildOpenClawCommand(
  action: OpenClawCommandAction,
  targetVersion: string,
  { openclaw, folder }: { openclaw: string; folder?: string | undefined },
): CommandSpec {
  const source = folder ? [folder] : [`npm:${packageName}@${targetVersion}`, '--pin'];
  // Nobody is there to answer its questions.
  const install = ['plugins', 'install', ...source, '--force', '--accept-capabilities'];
  const argsOf = {
    version: ['--version'],
    // Tells where its settings are.
    config: ['config', 'file'],
    list: ['plugins', 'list', '--json'],
    inspect: ['plugins', 'inspect', pluginId, '--json'],
    install,
    enable: ['plugins', 'enable', pluginId, '--accept-capabilities'],
    // Its own "update" stays with the version and the source that were installed.
    update: install,
    remove: ['plugins', 'uninstall', pluginId, '--force'],
  };
  return { command: openclaw, args: argsOf[action] };
}

export const parseOpenClawVersion = (text: string): string | undefined =>
  /\b\d+\.\d+\.\d+(?:-[\w.]+)?/.exec(text)?.[0];

export interface OpenClawAnswers {
  version?: string | undefined;
  /** Parsed, or absent when it was no JSON. */
  list?: unknown;
  inspect?: unknown;
  /** OpenClaw didn't know the plugin, or couldn't tell. */
  inspectMissing?: boolean;
  hostSupported: boolean;
  targetVersion: string;
  /** Why there is no version. */
  problem?: string | undefined;
}

const nothing = { canInstall: false, canUpdate: false, canEnable: false, canRemove: false };

export function classifyOpenClawStatus(answers: OpenClawAnswers): OpenClawPluginStatus {
  const { version, list, inspectMissing, hostSupported, problem } = answers;
  if (!hostSupported)
    return {
      ...{ state: 'unsupported-host', label: 'Unsupported', ...nothing },
      details: 'Burrowly can’t set up OpenClaw on this system.',
    };
  if (!version)
    return {
      ...{ state: 'unavailable', label: 'Not detected', ...nothing },
      details: `OpenClaw was not found or did not run${problem ? `: ${problem}` : '.'}`,
    };
  if (!inspectMissing) return { version, ...classifyPlugin(answers) };
  if (!isRecord(list) || !Array.isArray(list.plugins) || list.plugins.some(plugin => plugin?.id === pluginId))
    return {
      ...{ state: 'invalid', label: 'Invalid', version, ...nothing },
      details: 'OpenClaw knows a plugin named "burrowly", but tells nothing of it.',
    };
  return {
    ...{ state: 'not-installed', label: 'Needs setup', version, ...nothing, canInstall: true },
    details: 'OpenClaw is detected, but has no Burrowly plugin yet.',
  };
}

function classifyPlugin({ inspect, targetVersion }: OpenClawAnswers): OpenClawPluginStatus {
  const { plugin = {}, install } = inspect as {
    plugin?: { enabled?: boolean; status?: string; version?: string; packageName?: string };
    install?: { resolvedName?: string };
  };
  const installedVersion = plugin.version ?? '';
  // One that came from a folder has only the name that it gives itself.
  const isOurs = install && (install.resolvedName ?? plugin.packageName) === packageName;
  const trackedSource = !install ? 'untracked' : isOurs ? 'official-package' : 'custom-source';
  const found = { installedVersion, trackedSource, ...nothing } as const;
  if (!isOurs)
    return {
      ...{ state: 'conflict', label: 'Conflict', ...found },
      details: 'Another source owns the burrowly plugin in OpenClaw.',
    };
  const canUpdate = installedVersion !== targetVersion;
  if (plugin.status === 'error')
    return {
      ...{ state: 'invalid', label: 'Invalid', ...found, canUpdate, canRemove: true },
      details: 'OpenClaw could not load the Burrowly plugin.',
    };
  return plugin.enabled
    ? {
        ...{ state: 'installed-enabled', ...found, canUpdate, canRemove: true },
        ...(canUpdate
          ? { label: 'Needs update', details: 'The Burrowly plugin in OpenClaw is from another version.' }
          : { label: 'Installed', details: 'OpenClaw tells your pet what it is doing.' }),
      }
    : {
        ...{ state: 'installed-disabled', label: 'Disabled', ...found, canUpdate, canRemove: true },
        canEnable: true,
        details: 'The Burrowly plugin is switched off in OpenClaw.',
      };
}

/** In order. Nothing when the plugin is there already, or when nothing may be done. */
export function planOpenClawMutation(
  { canInstall, canUpdate, canEnable, canRemove }: Omit<OpenClawPluginStatus, 'state'>,
  mutation: OpenClawMutation,
): OpenClawChange[] {
  if (mutation === 'remove') return canRemove ? ['remove'] : [];
  // OpenClaw remembers a plugin that was removed as disabled.
  if (canInstall) return mutation === 'configure' ? ['install', 'enable'] : [];
  if (canUpdate) return ['update', 'enable'];
  return canEnable ? ['enable'] : [];
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;
