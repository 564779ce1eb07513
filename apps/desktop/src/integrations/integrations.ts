/** One snapshot of all agents, and one action at a time. */
import { join } from 'node:path';
import { isRecord } from '../../protocol/check';
import {
  type AgentSetupAction,
  type AgentSetupActionResult,
  type AgentSetupCommandPaths,
  type AgentSetupSnapshot,
  agentSetupActions,
  type ConnectableAgent,
  packagesArePublished as packagesArePublishedNow,
} from '../../protocol/integrations';
import { type AppStateStore, normalizeOptionalCommandPath } from '../app';
import type { Log } from '../log';
import { claudeCode } from './claude-code';
import { resolveCommandMode } from './commands/command-mode';
import { createCommandRunner } from './commands/runner';
import { cursor } from './cursor';
import { devin } from './devin';
import type { Integration, SetupRequest } from './integration';
import { createActionJournal } from './journal';
import { createMadePartsNotes } from './made-parts';
import { openclaw } from './openclaw';
import { opencode } from './opencode';
import { findPackageFolder } from './programs';
import { fillSteadyFolder } from './steady-folder';
import { zed } from './zed';

/** A new agent is a row here. */
const integrations: Partial<Record<ConnectableAgent, Integration>> = {
  claude: claudeCode,
  opencode,
  cursor,
  openclaw,
  zed,
  devin,
};

/**
 * Arguments arrive as unknown and are checked inside: a bad pet id, action name or path patch ends
 * the call with an error before any setting is changed.
 */
export interface Integrations {
  /** Of one agent, or of all. */
  getAgentSetupSnapshot(
    selectedPetId?: unknown,
    commandMode?: unknown,
    agent?: unknown,
  ): Promise<AgentSetupSnapshot>;
  /** Answers the agent's snapshot afterwards, with the outcome as its last action. */
  runAgentSetupAction(
    action: unknown,
    selectedPetId?: unknown,
    commandMode?: unknown,
  ): Promise<AgentSetupSnapshot>;
  updateAgentSetupCommandPaths(patch: unknown): AgentSetupCommandPaths;
}

export interface IntegrationsDeps {
  log: Log;
  state: AppStateStore;
  userDataPath: string;
  home: string;
  environment: NodeJS.ProcessEnv;
  /** Of an installed program. A Node.js lies in it. */
  programFolder?: string | undefined;
  /** For tests of the day when they are. */
  packagesArePublished?: boolean;
}

/** In the order in which a change is judged. */
const commandPathLabels = {
  claude: 'Claude',
  node: 'Node.js',
  opencode: 'OpenCode',
  openclaw: 'OpenClaw',
} as const satisfies Record<keyof AgentSetupCommandPaths, string>;

const commandPathKeys = Object.keys(commandPathLabels) as (keyof AgentSetupCommandPaths)[];

export function createIntegrations(deps: IntegrationsDeps): Integrations {
  const { log, state, userDataPath, home, environment, programFolder } = deps;
  const { packagesArePublished = packagesArePublishedNow } = deps;
  const localDevAvailable = environment.BURROWLY_DEV_AGENTS === '1';
  // Stays undefined without a programFolder, and steadyPath then gives paths back as they are. It
  // has to be set before prepareAgentsFolder is called, since that function reads it at once.
  let agentsFolder = programFolder && join(userDataPath, 'program');
  // At each start: another computer with the same home may connect agents that run here, too.
  const agentsFolderIsReady = prepareAgentsFolder();
  // Maps a path in the program's folder to the copy: with programFolder /opt/b and userDataPath
  // /home/ana/data, /opt/b/cli.js becomes /home/ana/data/program/cli.js. The replacement is a
  // function because a `$` in a plain replacement string could be read as a pattern.
  const steadyPath = (path: string) =>
    programFolder && agentsFolder ? path.replace(programFolder, () => agentsFolder as string) : path;
  const commands = createCommandRunner({
    home,
    environment,
    // A function and not a value, since agentsFolder may still change to programFolder when the
    // copy can't be filled.
    getCarriedNode: () => agentsFolder && join(agentsFolder, 'node'),
    getCommandPaths: getAgentSetupCommandPaths,
  });
  const formatUserPath = (path: string) => path.replace(home, () => '~');
  const writeActionJournal = createActionJournal({ ...deps, formatUserPath, sanitize: commands.sanitize });
  const changeNotingParts = createMadePartsNotes(deps);
  let running: AgentSetupAction | undefined;
  // Kept in memory only and shown in later snapshots. An action that throws leaves the previous
  // result in place.
  let lastAction: AgentSetupActionResult | undefined;

  // A failed fill is only logged, so the promise still resolves and the methods that await it go
  // on.
  async function prepareAgentsFolder(): Promise<void> {
    if (!programFolder || !agentsFolder) return;
    try {
      await fillSteadyFolder(agentsFolder, programFolder);
    } catch (error) {
      log.warn('app', 'agents will lose the program when its folder moves', { error });
      // From here on steadyPath replaces the folder by itself, so paths come out unchanged, and
      // the carried Node.js is looked for in the program's own folder.
      agentsFolder = programFolder;
    }
  }

  function getAgentSetupCommandPaths(): AgentSetupCommandPaths {
    const { preferences } = state.getAppStateSnapshot();
    return {
      claude: preferences.claudeCommandPath ?? '',
      node: preferences.nodeCommandPath ?? '',
      opencode: preferences.opencodeCommandPath ?? '',
      openclaw: preferences.openclawCommandPath ?? '',
    };
  }

  const readRequest = (selectedPetId: unknown, commandMode: unknown): SetupRequest => ({
    petId: validateSelectedPetId(selectedPetId, state),
    commandMode: resolveCommandMode(commandMode, { isInstalled: !localDevAvailable, packagesArePublished }),
    packagesArePublished,
    home,
    environment,
    commands,
    steadyPath,
    formatUserPath,
    writeActionJournal,
    changeNotingParts,
  });

  // One getSetup that rejects makes the whole snapshot reject.
  async function look(request: SetupRequest, asked: readonly Integration[]): Promise<AgentSetupSnapshot> {
    // Side by side: each waits for programs of its agent.
    const setups = await Promise.all(asked.map(({ getSetup }) => getSetup(request)));
    // Read after the wait, so pets and preferences that changed while the agents' programs ran are
    // already in the answer.
    const { pets, preferences } = state.getAppStateSnapshot();
    return {
      ...Object.assign({}, ...setups),
      ...(request.petId && { selectedPetId: request.petId }),
      commandMode: request.commandMode,
      localDevAvailable,
      petOptions: pets.installed
        .filter(({ broken, builtIn }) => !broken && !builtIn)
        .map(({ id, displayName }) => ({ id, displayName, default: id === preferences.defaultPetId })),
      commandPaths: getAgentSetupCommandPaths(),
      ...findPiPackage(request),
      busy: running !== undefined,
      ...(running && { runningAction: running }),
      ...(lastAction && { lastAction }),
    };
  }

  return {
    async getAgentSetupSnapshot(selectedPetId, commandMode, agent) {
      await agentsFolderIsReady;
      // An agent id that has no row matches nothing: the snapshot then holds just the common
      // fields, without an error.
      return look(
        readRequest(selectedPetId, commandMode),
        Object.entries(integrations).flatMap(([id, one]) => (agent === undefined || agent === id ? one : [])),
      );
    },

    async runAgentSetupAction(name, selectedPetId, commandMode) {
      await agentsFolderIsReady;
      if (!isAgentSetupAction(name)) throw new Error('Invalid agent setup action.');
      // From this check to the assignment of `running` nothing is awaited, so two calls can't both
      // get through. The second is refused, not queued.
      if (running) throw new Error('Another integration setup operation is already running.');
      // Throws on a bad pet id, so it has to come before `running` is set: a throw between that
      // and the try would leave all later actions refused.
      const request = readRequest(selectedPetId, commandMode);
      const integration = Object.values(integrations).find(({ actions }) => actions[name]);
      const run = integration?.actions[name];
      // Reached by a name that the protocol knows but no row here carries.
      if (!run) throw new Error('Unsupported agent setup action.');
      running = name;
      try {
        // An outcome with `ok: false` is stored like a success. Only a throw skips the assignment,
        // and it reaches the caller after `running` is cleared.
        lastAction = { action: name, ...(await run(request)) };
      } finally {
        running = undefined;
      }
      // Only the agent that was changed is asked again. `running` is cleared by now, so the answer
      // isn't busy unless another action has begun meanwhile.
      return look(request, [integration]);
    },

    updateAgentSetupCommandPaths(patch) {
      if (!isRecord(patch)) throw new Error('Invalid command path settings.');
      if (Object.keys(patch).some(key => !Object.hasOwn(commandPathLabels, key)))
        throw new Error('Invalid command path setting.');
      // All paths are normalized before the single update below, so one that is refused leaves the
      // preferences untouched. A key that the patch lacks keeps its value: `{ node: path }`
      // changes just `nodeCommandPath`.
      const changes = commandPathKeys
        .filter(key => key in patch)
        .map(key => [
          `${key}CommandPath`,
          normalizeOptionalCommandPath(patch[key], commandPathLabels[key], key === 'node' ? 'node' : 'tool'),
        ]);
      if (changes.length > 0) state.updatePreferences(Object.fromEntries(changes));
      return getAgentSetupCommandPaths();
    },
  };
}

function findPiPackage(request: SetupRequest): Pick<AgentSetupSnapshot, 'piPackage'> {
  if (request.packagesArePublished) return { piPackage: 'npm:@burrowly/pi' };
  try {
    const folder = findPackageFolder('@burrowly/pi', request);
    // With the home folder /home/ana, /home/ana/dev/pi is given as ~/dev/pi without quotes.
    // /home/ana/my apps/pi has a space, so its full path is given in single quotes.
    const short = request.formatUserPath(folder);
    // A shell knows the home folder only outside of quotes.
    return { piPackage: /^[\w@~./-]+$/.test(short) ? short : `'${folder}'` };
  } catch {
    // Without a package folder the field is left out, and the rest of the snapshot still goes
    // through.
    return {};
  }
}

const isAgentSetupAction = (value: unknown): value is AgentSetupAction =>
  agentSetupActions.includes(value as AgentSetupAction);

function validateSelectedPetId(value: unknown, state: AppStateStore): string | undefined {
  // No pet was named. changeMcpEntry and OpenCode's `prepare` then fall back to the pet that is
  // already in the settings.
  if (value === undefined || value === null) return undefined;
  if (value === '') return '';
  if (typeof value !== 'string') throw new Error('Invalid selected pet id.');
  const pet = state.getAppStateSnapshot().pets.installed.find(({ id }) => id === value);
  // A built-in pet passes here, though `petOptions` doesn't list it.
  if (!pet || pet.broken) throw new Error('Selected pet is not installed or is broken.');
  return value;
}
