/** Burrowly's hooks in Claude Code's `settings.json`, through which a pet sees its agent think, work and finish. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { findHooks, type HookSettings, readSettings } from '@burrowly/agent-events/settings';
import { createBurrowlyHookSettingsPreview } from '@burrowly/claude';
import type { ClaudeHookStatus } from '../../../protocol/integrations';
import { backupPathOf, installHooksIn, removeHooksFrom } from '../hook-file';
import type { JournalEntry, Outcome, SetupRequest } from '../integration';
import { buildHookCommand } from '../programs';
import { explainFile, readText } from '../settings-file';
import { findBlock, runClaude } from './mcp';

const settingsPathIn = (home: string): string => join(home, '.claude', 'settings.json');

/** Throws when the program that they run isn't there. */
const wantedHooks = (request: SetupRequest, claudeVersion?: string): HookSettings =>
  createBurrowlyHookSettingsPreview(
    buildHookCommand({ package: '@burrowly/claude', entry: 'cli' }, request),
    claudeVersion,
  );

/**
 * Compares the hooks in the settings with those wanted for this version, and changes nothing.
 * Trouble inside the try becomes a status of 'error' with an empty preview, so a missing program
 * or unreadable settings still give the caller something to show.
 */
export function getClaudeHookStatus(request: SetupRequest, claudeVersion?: string): ClaudeHookStatus {
  const { home, formatUserPath } = request;
  const settingsPath = settingsPathIn(home);
  const backupPath = backupPathOf(settingsPath);
  // Both results share these fields. The backup's path is left out unless the backup exists.
  const shown = {
    settingsPath: formatUserPath(settingsPath),
    ...(existsSync(backupPath) && { backupPath: formatUserPath(backupPath) }),
    exists: existsSync(settingsPath),
    // Claude Code ends them with a short session, so they don't run in the background.
    asyncSupported: false,
  };
  try {
    const preview = wantedHooks(request, claudeVersion);
    const text = readText(settingsPath) ?? '';
    const found = findHooks(text);
    refuseExtras(text);
    return { ...shown, ...judge(found, preview), valid: true, preview, ...findMissingPermission(text) };
  } catch (error) {
    const message = explainFile(shown.settingsPath, error);
    return { ...shown, status: 'error', valid: false, message, preview: {} };
  }
}

/** A second "permissions" would silently switch off the rules in the first. */
function findMissingPermission(settings: string): Pick<ClaudeHookStatus, 'missingPermission'> {
  const found = readSettings(settings) as { permissions?: { allow?: unknown } };
  // The block ends with a comma, which needs something behind it. Installing the hooks puts them there.
  if (Object.keys(found).length === 0) return {};
  if (!('permissions' in found)) return { missingPermission: 'block' };
  // Flattening lets one test cover a list, a single text and a missing "allow". Only the exact
  // name counts: ['Bash', 'mcp__burrowly'] lacks nothing, while ['mcp__burrowly__x'] still lacks
  // the entry.
  return [found.permissions?.allow].flat().includes('mcp__burrowly') ? {} : { missingPermission: 'entry' };
}

/** Other agents take them, but Claude Code skips the whole file. */
function refuseExtras(settings: string): void {
  try {
    // Empty settings pass, though JSON.parse would refuse them. Both callers have had findHooks
    // read the text before, so an error from there comes first.
    if (settings.trim()) JSON.parse(settings);
  } catch {
    throw new SyntaxError('Claude Code skips it as long as it has comments, or a comma behind a last entry.');
  }
}

/**
 * The order of keys doesn't matter to this comparison, but the order within a list does. Any hooks
 * that differ from the wanted ones mean an update; none at all mean a first setup.
 */
function judge(found: HookSettings, wanted: HookSettings): Pick<ClaudeHookStatus, 'status' | 'message'> {
  if (isDeepStrictEqual(found, wanted))
    return { status: 'installed', message: 'Claude Code tells your pet what it is doing.' };
  return Object.keys(found).length > 0
    ? { status: 'needs_update', message: 'The Burrowly hooks in Claude Code are from another version.' }
    : noHooks;
}

const noHooks = {
  status: 'needs_setup',
  message: 'Claude Code has no Burrowly hooks yet, so your pet can’t see it work.',
} as const;

export async function doctorHooks(request: SetupRequest): Promise<Outcome> {
  const { status, message } = getClaudeHookStatus(request, await readVersion(request));
  // Missing or outdated hooks are a finding and not a failure, so only 'error' makes the outcome
  // not ok.
  return finish(request, 'doctor-hooks', status, { ok: status !== 'error', message, changed: false });
}

export async function installHooks(request: SetupRequest): Promise<Outcome> {
  const blocked = await findBlock(request);
  if (blocked) return { ok: false, message: blocked, changed: false };
  // The version is fetched before the settings are read, because the change runs without a pause.
  // Nothing else in this process can then touch the file between reading and writing it.
  const version = await readVersion(request);
  return changeSettings(request, 'install-hooks', (path, found) => {
    // This comes before any writing, so settings that Claude Code would skip stay as they are and
    // the user gets the reason.
    refuseExtras(readText(path) ?? '');
    const wanted = wantedHooks(request, version);
    // Compared with themselves the wanted hooks count as installed, which yields the same sentence
    // that the status shows.
    if (isDeepStrictEqual(found, wanted)) return judge(wanted, wanted).message;
    return { done: 'Installed Burrowly Claude hooks.', backupPath: installHooksIn(path, wanted) };
  });
}

/**
 * Needs neither the version nor the program that the hooks run, so they can be removed after that
 * program is gone. Strict JSON isn't demanded here either.
 */
export async function uninstallHooks(request: SetupRequest): Promise<Outcome> {
  return changeSettings(request, 'uninstall-hooks', (path, found) =>
    Object.keys(found).length === 0
      ? noHooks.message
      : { done: 'Uninstalled Burrowly Claude hooks.', backupPath: removeHooksFrom(path) },
  );
}

/** Answers a text for nothing to do; else what was done, and where the old settings are. */
type Change = (
  path: string,
  found: HookSettings,
) => string | { done: string; backupPath?: string | undefined };

/**
 * Reads the settings, hands the hooks found there to the change, and turns its answer into an
 * outcome. A text means the file was left alone, an object that it was written. An error thrown on
 * the way becomes a failed outcome, so callers needn't catch it.
 */
function changeSettings(
  request: SetupRequest,
  action: 'install-hooks' | 'uninstall-hooks',
  change: Change,
): Outcome {
  const { home, formatUserPath } = request;
  const path = settingsPathIn(home);
  try {
    const result = change(path, findHooks(readText(path) ?? ''));
    const status = action === 'install-hooks' ? 'installed' : 'needs_setup';
    if (typeof result === 'string')
      return finish(request, action, status, { ok: true, message: result, changed: false });
    const backup = result.backupPath ? formatUserPath(result.backupPath) : 'not needed';
    const message = `${result.done} Backup: ${backup}`;
    return finish(request, action, status, { ok: true, message, changed: true });
  } catch (error) {
    return { ok: false, message: explainFile(formatUserPath(path), error), changed: false };
  }
}

/** Nothing when Claude Code doesn't run: then it gets the hooks that every version knows. */
async function readVersion(request: SetupRequest): Promise<string | undefined> {
  const { ok, stdout } = await runClaude(request, { args: ['--version'] });
  return ok ? stdout : undefined;
}

function finish(
  { petId, writeActionJournal }: SetupRequest,
  step: string,
  previousStatus: string,
  outcome: Outcome,
): Outcome {
  const action: JournalEntry['action'] = step === 'uninstall-hooks' ? 'remove' : 'update';
  // Only an update names the pet. With petId 'fern', installing is recorded as burrowly-claude
  // install-hooks --pet fern, and uninstalling as burrowly-claude uninstall-hooks.
  const pet = petId && action === 'update' ? ['--pet', petId] : [];
  writeActionJournal({
    action,
    selectedPetId: petId || undefined,
    command: ['burrowly-claude', step, ...pet],
    previousStatus,
    success: outcome.ok,
    message: outcome.message,
  });
  // The outcome goes back unchanged, so callers can return this call directly.
  return outcome;
}
