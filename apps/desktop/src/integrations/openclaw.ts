/** OpenClaw, which keeps plugins by itself: it is asked and told through its own command line. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  buildOpenClawCommand,
  classifyOpenClawStatus,
  type OpenClawChange,
  type OpenClawCommandAction,
  type OpenClawMutation,
  openClawMaxStructuredOutputBytes,
  parseOpenClawVersion,
  planOpenClawMutation,
} from '@burrowly/openclaw/management';
import { isRecord } from '../../protocol/check';
import type { OpenClawSetup } from '../../protocol/integrations';
import { type CommandResult, managementCommandTimeoutMs } from './commands/runner';
import type { Integration, Outcome, SetupRequest } from './integration';
import { keepConfigText } from './openclaw-config';
import { findPackageFolder, getWorkspacePackageVersion } from './programs';

const plugin = '@burrowly/openclaw';
type Status = OpenClawSetup['openclawStatus'];

/** OpenClaw needs seconds to tell of its plugins, and on a busy computer many. */
const lookTimeoutMs = 30_000;

export const openclaw: Integration = {
  async getSetup(request): Promise<OpenClawSetup> {
    // The preview shows only the first candidate, while `run` hands all of them to runFirst.
    const [command] = request.commands.candidatesOf('openclaw') as [string];
    const argsOf = (action: OpenClawChange) => buildCommand(request, action, command).args;
    return {
      openclawStatus: await findStatus(request),
      openclawPreview: {
        command,
        install: argsOf('install'),
        enable: argsOf('enable'),
        update: argsOf('update'),
        remove: argsOf('remove'),
        targetVersion: getWorkspacePackageVersion(plugin),
        ...(!request.packagesArePublished && { folder: findPackageFolder(plugin, request) }),
      },
    };
  },
  actions: {
    'openclaw-install': request => mutate(request, 'configure'),
    'openclaw-update': request => mutate(request, 'update'),
    'openclaw-remove': request => mutate(request, 'remove'),
  },
};

/** This installation's own package, unless the user wants the published one. */
const findFolder = (request: SetupRequest): string | undefined =>
  request.commandMode === 'published' ? undefined : findPackageFolder(plugin, request);

const buildCommand = (request: SetupRequest, action: OpenClawCommandAction, openclaw: string) =>
  buildOpenClawCommand(action, getWorkspacePackageVersion(plugin), { openclaw, folder: findFolder(request) });

/**
 * The name given to buildCommand doesn't decide what is started: only the arguments are used, and
 * the program comes from the candidates.
 */
function run(
  request: SetupRequest,
  action: OpenClawCommandAction,
  options?: { timeoutMs: number },
): Promise<CommandResult> {
  const { commands } = request;
  const { args } = buildCommand(request, action, 'openclaw');
  return commands.runFirst('OpenClaw', commands.candidatesOf('openclaw'), args, {
    ...options,
    structuredBytes: openClawMaxStructuredOutputBytes,
  });
}

/**
 * Goes from cheap to expensive and stops at the first clear answer: environment, platform, version
 * and list, our own package.json, and last the slow 'inspect'. Commands that fail become a status
 * here rather than an exception.
 */
async function findStatus(request: SetupRequest): Promise<Status> {
  const { environment, commands } = request;
  if (environment.OPENCLAW_NIX_MODE === '1')
    return unclear({
      state: 'management-disabled',
      label: 'Managed externally',
      details: 'OpenClaw is running in Nix mode; plugin management is disabled in Burrowly.',
    });
  const known = {
    hostSupported: ['darwin', 'linux', 'win32'].includes(process.platform),
    targetVersion: getWorkspacePackageVersion(plugin),
  };
  if (!known.hostSupported) return classifyOpenClawStatus(known);

  // Side by side: each takes seconds.
  const [versionRun, list] = await Promise.all([
    run(request, 'version', { timeoutMs: lookTimeoutMs }),
    run(request, 'list', { timeoutMs: lookTimeoutMs }),
  ]);
  // The version may stand in either stream. The line break keeps the end of one from running into
  // the start of the other.
  const version = versionRun.ok && parseOpenClawVersion(`${versionRun.stdout}\n${versionRun.stderr}`);
  if (!version) return classifyOpenClawStatus({ ...known, problem: commands.summarize(versionRun) });
  // Keeps the version that was found, and through `unclear` offers no action. carryOut stops at
  // this state, too.
  const indeterminate = (details: string) =>
    unclear({ state: 'indeterminate', label: 'Status unavailable', details, version });
  const unread = 'OpenClaw was detected, but plugin status could not be read.';
  // A list that overflowed is treated like a failed one, since output that was cut off can't be
  // relied on to name all plugins.
  if (!list.ok || list.overflow) return indeterminate(unread);
  const answers = { ...known, version, list: tryToParse(list.stdout) };
  // A first judgement from the list alone. Only 'not-installed' is taken from it; for other states
  // the result is dropped and made anew with details of the plugin.
  const unlisted = classifyOpenClawStatus({ ...answers, inspectMissing: true });
  if (unlisted.state === 'not-installed') return unlisted;
  const ours = findOwnPlugin(answers.list);
  if (ours) return classifyOpenClawStatus({ ...answers, inspect: ours });

  const inspect = await run(request, 'inspect', { timeoutMs: lookTimeoutMs });
  // Asked before `ok`, so that too much data gets its own message and not the general one.
  if (inspect.overflow)
    return indeterminate('OpenClaw returned more plugin status data than Burrowly can safely inspect.');
  if (!inspect.ok) return indeterminate(unread);
  const told = tryToParse(inspect.stdout);
  return told
    ? classifyOpenClawStatus({ ...answers, inspect: told })
    : indeterminate('OpenClaw returned malformed plugin status.');
}

/**
 * What the list tells of our own package is enough. OpenClaw works for fifteen seconds and more on what it tells of a single
 * plugin, so only strangers are worth that.
 */
function findOwnPlugin(list: unknown): object | undefined {
  // Gives undefined whenever something is missing or doesn't fit, and findStatus then pays for a
  // full 'inspect'. Entries of the list may be null, hence the `?.` below.
  const plugins: (ListedPlugin | null)[] = isRecord(list) && Array.isArray(list.plugins) ? list.plugins : [];
  const listed = plugins.find(plugin => plugin?.id === 'burrowly');
  if (!listed?.rootDir || !listed.trust?.installSource) return undefined;
  // The id alone doesn't prove whose plugin it is, as another package could use the same one. The
  // name in the package.json on disk decides.
  const packageName = readPackageName(listed.rootDir);
  // Built with `plugin` and `install` because it is passed as `inspect`, in place of that
  // command's answer.
  return packageName === plugin ? { plugin: { ...listed, packageName }, install: {} } : undefined;
}

interface ListedPlugin {
  id?: string;
  rootDir?: string;
  /** Absent for one that OpenClaw hasn't installed itself. */
  trust?: { installSource?: string };
}

function readPackageName(folder: string): unknown {
  try {
    return JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')).name;
  } catch {
    return undefined;
  }
}

/**
 * Where the state isn't known, or isn't ours to manage, no button is offered.
 */
const unclear = (told: Pick<Status, 'state' | 'label' | 'details' | 'version'>): Status => ({
  ...told,
  ...{ canInstall: false, canUpdate: false, canEnable: false, canRemove: false },
});

function tryToParse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** What counts is how OpenClaw is afterwards, not what its commands say of themselves. */
async function mutate(request: SetupRequest, mutation: OpenClawMutation): Promise<Outcome> {
  // Also the base of the plan, so OpenClaw is asked before anything is changed.
  const before = await findStatus(request);
  const plan = planOpenClawMutation(before, mutation);
  // An empty plan means either that nothing is left to do or that nothing can be done. For
  // anything but a removal, 'enable' is the measure: a current but disabled plugin isn't taken as
  // done.
  if (plan.length === 0)
    return isReached(before, mutation === 'remove' ? 'remove' : 'enable')
      ? { ok: true, message: 'OpenClaw Burrowly setup is already in the requested state.', changed: false }
      : failed(before.details);
  // Has to run before the first step, as the user's text must be read while it is still there. The
  // trim drops the line end after the path. If the file can't be read, nothing is kept and the
  // change still goes on.
  const { stdout: configPath } = await run(request, 'config', { timeoutMs: lookTimeoutMs });
  const restoreConfigText = keepConfigText(configPath.trim());
  try {
    // The `await` matters: without it `finally` would put the text back while OpenClaw is still
    // working on the file.
    return await carryOut(request, plan);
  } finally {
    restoreConfigText();
  }
}

/**
 * Takes a plan of install and enable like this: after the install the plugin is current but
 * disabled, which is enough for that step, so the loop goes on. Once the plugin is enabled, the
 * second step returns success.
 */
async function carryOut(request: SetupRequest, plan: readonly OpenClawChange[]): Promise<Outcome> {
  for (const step of plan) {
    const result = await run(request, step, { timeoutMs: managementCommandTimeoutMs });
    // Asked even when the command failed: a step that timed out but took effect still counts as
    // reached.
    const status = await findStatus(request);
    if (status.state === 'indeterminate')
      return failed(
        'OpenClaw management completed without a verifiable status refresh; the outcome is indeterminate. Refresh status before retrying.',
      );
    if (isReached(status, step)) {
      if (step === 'remove') return { ok: true, message: 'Removed Burrowly from OpenClaw.', changed: true };
      if (step === 'enable')
        return { ok: true, message: 'Burrowly is installed and enabled in OpenClaw.', changed: true };
    } else if (!result.ok) {
      // Ends the plan, so later steps don't build on one that failed. A command that succeeded
      // without reaching its state doesn't stop here; the next step is tried.
      return failed(
        result.timedOut
          ? 'OpenClaw management timed out; the final state is indeterminate. Refresh status before retrying.'
          : `OpenClaw ${step} failed.`,
      );
    }
  }
  // Reached when the plan runs out and no 'remove' or 'enable' step has returned success.
  return failed('OpenClaw management did not establish its target postcondition.');
}

/**
 * Apart from removal, the installed version must equal the workspace's: an older one doesn't count
 * even if it is enabled. A disabled plugin is enough for 'install' and 'update', not for 'enable'.
 */
function isReached({ state, installedVersion }: Status, step: OpenClawChange): boolean {
  if (step === 'remove') return state === 'not-installed';
  const isCurrent = installedVersion === getWorkspacePackageVersion(plugin);
  return (
    isCurrent && (state === 'installed-enabled' || (state === 'installed-disabled' && step !== 'enable'))
  );
}

const failed = (message: string): Outcome => ({ ok: false, message, changed: false });
