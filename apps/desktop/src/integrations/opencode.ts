/** OpenCode: its global settings, which give it an MCP server, a plugin and instructions. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type MadeParts, readSettings } from '@burrowly/agent-events/settings';
import {
  type ConfigWrite,
  doctorOpenCodeGlobalSetup,
  getGlobalOpenCodeConfigDir,
  type OpenCodeDoctorResult,
  type OpenCodePreparedSetup,
  pluginEntry,
  prepareOpenCodeGlobalRemove,
  prepareOpenCodeGlobalSetup,
} from '@burrowly/opencode/setup';
import type { OpenCodeSetup } from '../../protocol/integrations';
import type { Integration, Outcome, SetupRequest } from './integration';
import { checkNode, findPackageFolder, getWorkspacePackageVersion, startProgram } from './programs';
import { explainFile, refuseLinkedFolders, writeText } from './settings-file';

const plugin = '@burrowly/opencode';

export const opencode: Integration = {
  async getSetup(request): Promise<OpenCodeSetup> {
    const { home, environment, formatUserPath } = request;
    const configDir = getGlobalOpenCodeConfigDir(environment, home);
    const version = await runOpenCode(request, ['--version']);
    // Its first start may take longer than people wait.
    const isDetected = version.ok || version.timedOut;
    // Looks at the files and not at the program, so a setup is recognized even where OpenCode
    // doesn't run.
    const doctor = findStatus(request);
    // A dry run of what `install` does: the writes are computed but not carried out, and the
    // preview below is taken from them. If they can't be computed, canInstall is false and the
    // paths stay blank.
    const prepared = doctor.status === 'error' ? undefined : tryToPrepare(request, doctor.petId);
    const config = prepared && (readSettings(prepared.configWrite.content) as PreparedConfig);
    return {
      opencodeStatus: {
        ...describe(doctor, isDetected, request.commands.isChosen('opencode')),
        configDir: formatUserPath(configDir),
        canInstall: prepared !== undefined && doctor.status !== 'installed',
        canRemove: doctor.status === 'installed' || doctor.status === 'needs_update',
        ...(doctor.petId && { petId: doctor.petId }),
      },
      opencodePreview: {
        global: true,
        configDir: formatUserPath(configDir),
        configPath: prepared ? formatUserPath(prepared.configPath) : '',
        instructionPath: prepared ? formatUserPath(prepared.instructionPath) : '',
        cleanupConfigPaths: (prepared?.cleanupConfigWrites ?? []).map(write =>
          formatUserPath(write.targetPath),
        ),
        mcpCommand: config?.mcp.burrowly.command ?? [],
        plugin: config?.plugin.at(-1) ?? pluginEntry(findPlugin(request), request.petId),
        configPreview: { ...config },
      },
    };
  },
  actions: { 'opencode-install': install, 'opencode-remove': remove },
};

/**
 * Only the parts that the preview reads. Of the plugins it shows the last in the list, and without
 * a prepared setup it builds the entry itself.
 */
type PreparedConfig = { mcp: { burrowly: { command: string[] } }; plugin: unknown[] };

/**
 * The order matters: what is found in the settings comes before detection, so an existing setup
 * isn't reported as missing just because OpenCode didn't start.
 */
function describe(
  { status, message }: OpenCodeDoctorResult,
  isDetected: boolean,
  isChosen: boolean,
): Pick<OpenCodeSetup['opencodeStatus'], 'state' | 'label' | 'details'> {
  if (status === 'installed') return { state: 'configured', label: 'Installed', details: message };
  if (status === 'needs_update') return { state: status, label: 'Needs update', details: message };
  if (status === 'custom') return { state: 'error', label: 'Needs attention', details: message };
  const label = isDetected ? 'Ready' : 'Not detected';
  // The label still tells whether OpenCode was detected, while the state and the details tell of
  // the error.
  if (status === 'error') return { state: 'error', label, details: message };
  if (isDetected)
    return {
      state: 'needs_setup',
      label,
      details: 'OpenCode was detected. Desktop setup writes global OpenCode config.',
    };
  // A saved path replaces the search, so blaming PATH would send the user to the wrong place.
  const reason = isChosen
    ? 'OpenCode did not run from the saved command path.'
    : 'OpenCode was not found on PATH or in a Scoop shim directory.';
  return {
    state: 'not_detected',
    label,
    details: `${reason} You can still preview setup, but OpenCode must be installed to use it.`,
  };
}

async function install(request: SetupRequest): Promise<Outcome> {
  const { commandMode, formatUserPath } = request;
  // Bundled commands need Node.js, so its absence is reported before any file is touched. The
  // other modes skip this check.
  if (commandMode === 'bundled') {
    const missingNode = await checkNode(request);
    if (missingNode)
      return failed(
        `Node.js is required for packaged Burrowly commands. Open OpenCode configuration, set the Node.js command path, then try again. ${missingNode}`,
      );
  }
  return change(request, made => {
    // The status is read again for the pet in the current settings, which is kept when the request
    // names none. `made` goes along so that a later removal knows which parts were created for us.
    const prepared = prepare(request, findStatus(request).petId, made);
    // The settings last: until then OpenCode knows nothing of the rest.
    write([prepared.instructionWrite, ...prepared.cleanupConfigWrites, prepared.configWrite]);
    const [config, instructions] = [prepared.configPath, prepared.instructionPath].map(formatUserPath);
    return {
      message: `Installed global OpenCode Burrowly setup. Config: ${config}. Instructions: ${instructions}.`,
      changed: true,
    };
  });
}

async function remove(request: SetupRequest): Promise<Outcome> {
  return change(request, made => {
    const configDir = getGlobalOpenCodeConfigDir(request.environment, request.home);
    // `made` holds what earlier installations noted under the same folder, and it tells the
    // removal which parts were there only for us.
    const { configWrites, instructionWrite } = prepareOpenCodeGlobalRemove(configDir, made);
    // With no settings to change, the instruction file isn't written either, and the outcome is
    // still a success.
    if (configWrites.length === 0)
      return { message: 'Global OpenCode Burrowly setup was already absent.', changed: false };
    // The reverse of the order in `install`: the settings come first, and the instruction file
    // that belongs to them follows.
    write([...configWrites, instructionWrite]);
    return { message: 'Removed global OpenCode Burrowly setup.', changed: true };
  });
}

function findStatus(request: SetupRequest): OpenCodeDoctorResult {
  const { environment, home, formatUserPath } = request;
  const configDir = getGlobalOpenCodeConfigDir(environment, home);
  // Serves the check for linked folders and the error message; the doctor itself gets the whole
  // folder.
  const path = join(configDir, 'opencode.jsonc');
  try {
    refuseLinkedFolders(path, home);
    // Finding the sources is inside the try as well, so a missing package or program is reported
    // as an 'error' status instead of breaking the snapshot.
    return doctorOpenCodeGlobalSetup(configDir, findSources(request));
  } catch (error) {
    return { status: 'error', message: explainFile(formatUserPath(path), error) };
  }
}

/**
 * The frame that `install` and `remove` share: it refuses on an 'error' status, hands over the
 * noted parts and turns exceptions into an outcome.
 */
function change(request: SetupRequest, apply: (made: MadeParts) => Omit<Outcome, 'ok'>): Outcome {
  const configDir = getGlobalOpenCodeConfigDir(request.environment, request.home);
  const { status, message } = findStatus(request);
  const folder = request.formatUserPath(configDir);
  if (status === 'error') return failed(`Nothing was changed in ${folder}. ${message}`);
  try {
    // The notes are kept under the folder, not under one file, since a single change may write
    // several. Both actions must use this same key, or a removal wouldn't find what the
    // installation noted. If `apply` throws, the notes aren't saved.
    return { ok: true, ...request.changeNotingParts(configDir, apply) };
  } catch (error) {
    return failed(explainFile(folder, error));
  }
}

const failed = (message: string): Outcome => ({ ok: false, message, changed: false });

function write(writes: readonly ConfigWrite[]): void {
  // Written one after another, in the order given. A write that throws stops the rest, and those
  // before it stay.
  for (const { targetPath, content } of writes) writeText(targetPath, content);
}

/** OpenCode fetches a plugin that it knows by name from the npm registry, and loads one from a folder as it lies there. */
const findPlugin = (request: SetupRequest): string =>
  request.packagesArePublished
    ? `${plugin}@${getWorkspacePackageVersion(plugin)}`
    : pathToFileURL(findPackageFolder(plugin, request)).href;

/**
 * The doctor and the preparation both take their sources from here. If they differed, a setup just
 * installed could be judged as out of date.
 */
function findSources(request: SetupRequest): { plugin: string; cli: string[] } {
  const { command, args } = startProgram({ package: '@burrowly/cli' }, [], request);
  // Program and arguments become one list: a command `node` with the argument `cli.js` gives
  // `['node', 'cli.js']`.
  return { plugin: findPlugin(request), cli: [command, ...args] };
}

const prepare = (
  request: SetupRequest,
  currentPetId: string | undefined,
  made?: MadeParts,
): OpenCodePreparedSetup =>
  prepareOpenCodeGlobalSetup({
    configDir: getGlobalOpenCodeConfigDir(request.environment, request.home),
    petId: request.petId ?? currentPetId,
    ...findSources(request),
    ...(made && { made }),
  });

/** Nothing where a damaged file or a missing program stands in the way. */
function tryToPrepare(
  request: SetupRequest,
  currentPetId: string | undefined,
): OpenCodePreparedSetup | undefined {
  try {
    // Called without `made`, so a preview leaves no trace in the notes.
    return prepare(request, currentPetId);
  } catch {
    return undefined;
  }
}

function runOpenCode({ commands, environment, home }: SetupRequest, args: readonly string[]) {
  // A path that the user has saved rules out the Scoop folders. Otherwise the shims go ahead of
  // the usual candidates.
  const shims = commands.isChosen('opencode') ? [] : findScoopShims(environment, home);
  return commands.runFirst('OpenCode', [...shims, ...commands.candidatesOf('opencode')], args);
}

/** A package manager of Windows, whose programs aren't always on the search path. */
function findScoopShims({ SCOOP, SCOOP_GLOBAL, ProgramData }: NodeJS.ProcessEnv, home: string): string[] {
  if (process.platform !== 'win32') return [];
  // Variables that aren't set drop out below. With only SCOOP set to D:\scoop, the roots are that
  // folder and `scoop` in the home folder, and each is searched for shims\opencode.exe.
  const roots = [SCOOP, join(home, 'scoop'), SCOOP_GLOBAL, ProgramData && join(ProgramData, 'scoop')];
  // The set keeps a folder from being tried twice, as when SCOOP names the one in the home folder.
  // Shims that don't exist are left out.
  return [...new Set(roots.flatMap(root => root || []))]
    .map(root => join(root, 'shims', 'opencode.exe'))
    .filter(existsSync);
}
