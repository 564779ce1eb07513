/** The pet's entry among Claude Code's MCP servers: whether it is there, and how it comes and goes. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { readSettings } from '@burrowly/agent-events/settings';
import {
  buildClaudeMcpGetCommand,
  buildClaudeMcpListCommand,
  type ClaudeMcpEntry,
  classifyClaudeMcpStatus,
  noClaudeMcpEntry,
} from '@burrowly/claude';
import type { ClaudeMcpPreview, ClaudeSetupStatus, CommandSpec } from '../../../protocol/integrations';
import type { CommandResult, RunOptions } from '../commands/runner';
import type { Outcome, SetupRequest } from '../integration';
import { checkNode, startMcpServer } from '../programs';
import { explainFile, readText } from '../settings-file';
import { installMemory, uninstallMemory } from './instructions';
import { safeBuildClaudeMcpPreview } from './preview';

/**
 * Milliseconds between the two attempts in `ask`.
 */
const retryAfterMs = 250;

/**
 * Takes `args` alone: the `command` inside a built spec is not what gets run. The runner goes
 * through the candidates for `claude` and uses the first that exists.
 */
export function runClaude(
  { commands }: SetupRequest,
  { args }: Pick<CommandSpec, 'args'>,
  options?: RunOptions,
): Promise<CommandResult> {
  return commands.runFirst('Claude', commands.candidatesOf('claude'), args, options);
}

/** Claude Code names its damaged settings too, but nobody can be shown the paths that programs print. */
function explainFailure({ commands, home, formatUserPath }: SetupRequest, result: CommandResult): string {
  const path = join(home, '.claude.json');
  try {
    // Called for its throw; the parsed value is dropped. When the settings can't be read, the user
    // gets an explanation of that file, with its path formatted for display, instead of Claude's
    // own output.
    readSettings(readText(path) ?? '');
    return commands.summarize(result);
  } catch (error) {
    return explainFile(formatUserPath(path), error);
  }
}

// What is there

export async function detectClaudeCodeStatus(request: SetupRequest): Promise<ClaudeSetupStatus> {
  const { commands } = request;
  // Derives the flags from what is known so far. Without an `entry` the list was not read, so
  // `mcpListWorks`, `canReplace` and `canRemove` come out false. An entry that is verified and
  // matches can be removed but not replaced.
  const status = (
    told: Pick<ClaudeSetupStatus, 'state' | 'label' | 'details'>,
    version?: string,
    entry?: ClaudeMcpEntry,
  ): ClaudeSetupStatus => ({
    ...told,
    claudeCommand: 'claude',
    ...(version && { version }),
    mcpListWorks: entry !== undefined,
    burrowlyEntry: entry ?? noClaudeMcpEntry,
    ...(entry?.petId && { petId: entry.petId }),
    canConfigure: told.state === 'needs_setup',
    canReplace: (entry?.present ?? false) && !(entry?.verified && entry.matchesExpected),
    canRemove: entry?.present ?? false,
  });

  // Built here just to learn whether our own programs can be started; if not, Claude is not run at
  // all.
  const { failure } = safeBuildClaudeMcpPreview(request);
  if (failure) return status({ state: 'error', label: 'Packaged commands unavailable', details: failure });
  // Side by side, here and below: people wait for the answer.
  const [missingNode, versionRun] = await Promise.all([
    checkNode(request),
    runClaude(request, { args: ['--version'] }),
  ]);
  // Both checks have finished by now. If both went wrong, the missing Node.js is what the user
  // hears about first.
  if (missingNode)
    return status({
      state: 'error',
      label: 'Node required',
      details: `Node.js is required for packaged Burrowly commands. Open Claude configuration, expand Advanced detection, set the Node.js command path, then try again. ${missingNode}`,
    });
  if (!versionRun.ok)
    return status({
      state: 'not_detected',
      label: 'Not detected',
      details: `${commands.isChosen('claude') ? 'Claude Code did not run from the saved command path' : 'Claude Code was not found or did not run'}: ${commands.summarize(versionRun)}`,
    });
  const version = commands.sanitize(versionRun.stdout.trim() || versionRun.stderr.trim());
  const [listRun, getRun] = await inEmptyFolder(cwd =>
    Promise.all([
      ask(request, buildClaudeMcpListCommand(), cwd),
      ask(request, buildClaudeMcpGetCommand(), cwd),
    ]),
  );
  // The list decides alone. A failed `get` is no error: its output is passed on as undefined, and
  // the entry is classified from the list.
  if (!listRun.ok)
    return status(
      {
        state: 'error',
        label: 'Error / needs attention',
        details: `Claude Code was detected, but MCP status failed: ${explainFailure(request, listRun)}`,
      },
      version,
    );
  const entry = classifyClaudeMcpStatus(listRun.stdout, getRun.ok ? getRun.stdout : undefined, petId =>
    startMcpServer(request, petId),
  );
  return status(describeEntry(entry), version, entry);
}

/**
 * The order of the tests matters, as each relies on the ones before: `matchesExpected` counts only
 * once the entry is verified. A verified entry that differs is `needs_update` when `isOurs` is
 * true, and otherwise a custom one that stays `configured`.
 */
function describeEntry(entry: ClaudeMcpEntry): Pick<ClaudeSetupStatus, 'state' | 'label' | 'details'> {
  if (!entry.present)
    return {
      state: 'needs_setup',
      label: 'Needs setup',
      details: 'Claude Code is detected, but Burrowly MCP is not configured.',
    };
  if (!entry.verified)
    return {
      state: 'configured',
      label: 'Installed — unverified',
      details:
        'Claude Code lists a burrowly MCP entry, but command details were not available. Burrowly will leave it alone unless you choose Replace with recommended.',
    };
  if (!entry.matchesExpected && entry.isOurs)
    return {
      state: 'needs_update',
      label: 'Needs update',
      details: 'The Burrowly MCP entry in Claude Code is from another version or place.',
    };
  if (!entry.matchesExpected)
    return {
      state: 'configured',
      label: 'Installed — custom',
      details:
        'Claude Code has a burrowly MCP entry with a custom command. Burrowly will leave it alone unless you choose Replace with recommended.',
    };
  return {
    state: 'configured',
    label: 'Configured',
    details: 'Claude Code has the expected Burrowly MCP entry.',
  };
}

/**
 * Tries again after a timeout, not after other failures. If the second attempt fails too, the
 * first result is returned. With the runner's usual limit of 6000 ms, two timeouts take about 6000
 * + 250 + 6000 = 12,250 ms.
 */
async function ask(request: SetupRequest, command: CommandSpec, cwd: string): Promise<CommandResult> {
  const first = await runClaude(request, command, { cwd });
  if (!first.timedOut) return first;
  await sleep(retryAfterMs);
  const second = await runClaude(request, command, { cwd });
  return second.ok ? second : first;
}

/** Where the user trusts a folder, a look at the list starts all of their MCP servers, and waits for the slowest. */
async function inEmptyFolder<T>(look: (folder: string) => Promise<T>): Promise<T> {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-claude-'));
  try {
    // The `await` is needed: without it `finally` would delete the folder while the commands were
    // still running in it.
    return await look(folder);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

// How it comes and goes

export async function configure(request: SetupRequest): Promise<Outcome> {
  // Adds the entry only where none is present. One that is unverified or different is refused, and
  // one that matches gets its instructions refreshed without running a Claude command that changes
  // anything.
  const found = await prepare(request, 'configure');
  // `message` exists on an `Outcome` but not on the prepared pair, so this check tells the two
  // results of `prepare` apart.
  if ('message' in found) return found;
  const { preview, status } = found;
  const { present, verified, matchesExpected } = status.burrowlyEntry;
  if (!present) return add(request, preview, 'configure', status.label);
  if (!verified || !matchesExpected)
    return failed(
      'Claude already has a burrowly MCP entry. Burrowly will keep it as installed; use Replace only if you want to recreate it with the recommended command.',
    );
  // `changed` below is read from the wording: the sentence has to start with 'Added' exactly when
  // something was written. Reword `installMemory` and this breaks.
  const { sentence } = installMemory(request.home);
  return {
    ok: true,
    message: `Burrowly MCP is already configured for Claude Code. ${sentence}`,
    changed: sentence.startsWith('Added'),
  };
}

export async function replace(request: SetupRequest): Promise<Outcome> {
  const found = await prepare(request, 'replace');
  if ('message' in found) return found;
  const { preview, status } = found;
  if (!status.burrowlyEntry.present) return add(request, preview, 'replace', status.label);
  // The old entry has to go before the new one is added. If removing fails, nothing is added and
  // the old entry's failure is the answer.
  const removed = await take(request, preview, 'replace', status.label);
  if (!removed.ok) return removed;
  const added = await add(request, preview, 'replace', status.label);
  // `add` reports `changed: false` when it fails, but by now the previous entry is gone. The
  // outcome therefore says `changed: true` and hands the user the command that brings the entry
  // back.
  if (!added.ok)
    return {
      ok: false,
      message: `${added.message} The previous burrowly entry was removed; use this command to restore the intended entry: ${preview.displayCommand}`,
      changed: true,
    };
  // Drops the first sentence of both messages and keeps what was said of the instructions:
  // 'Removed Claude Code Burrowly MCP entry. Removed Claude Burrowly instructions.' becomes
  // 'Removed Claude Burrowly instructions.' This needs the `done` texts to contain no earlier '.
  // '.
  const sentences = [removed, added].map(({ message }) => message.slice(message.indexOf('. ') + 2));
  return {
    ok: true,
    message: ['Replaced Claude Code Burrowly MCP entry.', ...sentences].join(' '),
    changed: true,
  };
}

/** Without a look before: it shall work whatever is wrong. */
export const remove = (request: SetupRequest): Promise<Outcome> =>
  take(request, safeBuildClaudeMcpPreview(request).preview, 'remove', 'Unknown');

/**
 * The action the user asked for, as the journal records it. A replacement that runs both commands
 * writes two records, both named 'replace'.
 */
type Change = 'configure' | 'replace' | 'remove';

/**
 * Gives either an `Outcome` that the caller returns as it is, or the commands together with the
 * status they were built from.
 */
async function prepare(
  request: SetupRequest,
  action: Change,
): Promise<Outcome | { preview: ClaudeMcpPreview; status: ClaudeSetupStatus }> {
  const blocked = await findBlock(request);
  if (blocked) return failed(blocked);
  const status = await detectClaudeCodeStatus(request);
  // Built after the status, because the pet of the existing entry is known only then. It keeps
  // that pet when the request names none.
  const { preview } = safeBuildClaudeMcpPreview(request, status.petId);
  if (status.state !== 'not_detected') return { preview, status };
  const message = 'Claude Code was not found. Install Claude Code or use Copy command to configure manually.';
  // Nothing was run, yet the attempt is recorded, with the add command whatever the action was. A
  // block found above is returned without a record.
  journal(request, action, preview.add, status.label, { ok: false, message });
  return failed(message);
}

/** What stands in the way of letting Claude Code start our programs. */
export async function findBlock(request: SetupRequest): Promise<string | undefined> {
  // Node.js comes first; the preview is tried only once it is there. Undefined means that nothing
  // is in the way.
  const missingNode = await checkNode(request);
  return missingNode
    ? `Node.js is required for packaged Burrowly commands. Open Claude configuration, set the Node.js command path, then try again. ${missingNode}`
    : safeBuildClaudeMcpPreview(request).failure;
}

const add = (request: SetupRequest, preview: ClaudeMcpPreview, action: Change, previousStatus: string) =>
  change(request, preview.add, action, previousStatus, {
    done: 'Configured Claude Code Burrowly MCP entry.',
    failed: 'Claude MCP add failed:',
    thenMemory: installMemory,
  });

const take = (request: SetupRequest, preview: ClaudeMcpPreview, action: Change, previousStatus: string) =>
  change(request, preview.remove, action, previousStatus, {
    done: 'Removed Claude Code Burrowly MCP entry.',
    failed: 'Claude MCP remove failed:',
    thenMemory: uninstallMemory,
  });

/**
 * The instructions follow the entry: they are touched only after Claude's command has succeeded,
 * so a failed add or remove leaves the memory files as they were. `ok` and `changed` speak of the
 * command alone, and trouble with the instructions shows up just in the message.
 */
async function change(
  request: SetupRequest,
  command: CommandSpec,
  action: Change,
  previousStatus: string,
  words: { done: string; failed: string; thenMemory: typeof installMemory },
): Promise<Outcome> {
  const result = await runClaude(request, command);
  const message = result.ok
    ? `${words.done} ${words.thenMemory(request.home).sentence}`
    : `${words.failed} ${explainFailure(request, result)}`;
  journal(request, action, command, previousStatus, { ok: result.ok, message });
  return { ok: result.ok, message, changed: result.ok };
}

/**
 * An empty `petId` is recorded as undefined. The message is the same one the user gets.
 */
function journal(
  { petId, writeActionJournal }: SetupRequest,
  action: Change,
  { command, args }: CommandSpec,
  previousStatus: string,
  { ok, message }: { ok: boolean; message: string },
): void {
  writeActionJournal({
    action,
    selectedPetId: petId || undefined,
    command: [command, ...args],
    previousStatus,
    success: ok,
    message,
  });
}

const failed = (message: string): Outcome => ({ ok: false, message, changed: false });
