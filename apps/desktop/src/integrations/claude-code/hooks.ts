/** Burrowly's hooks in Claude Code's `settings.json`, through which a pet sees its agent think, work and finish. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { findHooks, type HookSettings, withHooks, withoutHooks } from '@burrowly/agent-events/settings';
import { createBurrowlyHookSettingsPreview } from '@burrowly/claude';
import type { ClaudeHookStatus } from '../../../protocol/integrations';
import type { JournalEntry, Outcome, SetupRequest } from '../integration';
import { buildHookCommand } from '../programs';
import { explainFile, readText, writeText } from '../settings-file';
import { findBlock, runClaude } from './mcp';

const pathsIn = (home: string) => {
  const settingsPath = join(home, '.claude', 'settings.json');
  // What stood there before our hooks came.
  return { settingsPath, backupPath: `${settingsPath}.before-burrowly` };
};

/** Throws when the program that they run isn't there. */
const wantedHooks = (request: SetupRequest, claudeVersion?: string): HookSettings =>
  createBurrowlyHookSettingsPreview(
    buildHookCommand({ package: '@burrowly/claude', entry: 'cli' }, request),
    claudeVersion,
  );

export function getClaudeHookStatus(request: SetupRequest, claudeVersion?: string): ClaudeHookStatus {
  const { home, formatUserPath } = request;
  const { settingsPath, backupPath } = pathsIn(home);
  const shown = {
    settingsPath: formatUserPath(settingsPath),
    ...(existsSync(backupPath) && { backupPath: formatUserPath(backupPath) }),
    exists: existsSync(settingsPath),
    // Claude Code ends them with a short session, so they don't run in the background.
    asyncSupported: false,
  };
  try {
    const preview = wantedHooks(request, claudeVersion);
    const found = findHooks(readText(settingsPath) ?? '');
    return { ...shown, ...judge(found, preview), valid: true, preview };
  } catch (error) {
    const message = explainFile(shown.settingsPath, error);
    return { ...shown, status: 'error', valid: false, message, preview: {} };
  }
}

function judge(found: HookSettings, wanted: HookSettings): Pick<ClaudeHookStatus, 'status' | 'message'> {
  if (isDeepStrictEqual(found, wanted))
    return { status: 'installed', message: 'Claude Code tells your pet what it is doing.' };
  return Object.keys(found).length > 0
    ? { status: 'needs_update', message: 'The Burrowly hooks in Claude Code are from another version.' }
    : noHooks;
}

const noHooks = { status: 'needs_setup', message: 'Claude Code has no Burrowly hooks yet.' } as const;

export async function doctorHooks(request: SetupRequest): Promise<Outcome> {
  const { status, message } = getClaudeHookStatus(request, await readVersion(request));
  return finish(request, 'doctor-hooks', status, { ok: status !== 'error', message, changed: false });
}

export async function installHooks(request: SetupRequest): Promise<Outcome> {
  const blocked = await findBlock(request);
  if (blocked) return { ok: false, message: blocked, changed: false };
  const version = await readVersion(request);
  return changeSettings(request, 'install-hooks', (text, { settingsPath, backupPath }) => {
    const wanted = wantedHooks(request, version);
    if (isDeepStrictEqual(findHooks(text ?? ''), wanted)) return judge(wanted, wanted).message;
    const isUntouched = text !== undefined && Object.keys(findHooks(text)).length === 0;
    if (isUntouched) writeText(backupPath, text);
    writeText(settingsPath, withHooks(text ?? '', wanted));
    return { done: 'Installed Burrowly Claude hooks.', ...(isUntouched && { backupPath }) };
  });
}

export async function uninstallHooks(request: SetupRequest): Promise<Outcome> {
  return changeSettings(request, 'uninstall-hooks', (text = '', { settingsPath, backupPath }) => {
    const ours = findHooks(text);
    const done = 'Uninstalled Burrowly Claude hooks.';
    if (Object.keys(ours).length === 0) return noHooks.message;
    const before = readText(backupPath);
    // Nobody has changed anything since, so it can be as it was to the last blank.
    if (withHooks(before ?? '', ours) === text) {
      writeText(settingsPath, before);
      writeText(backupPath, undefined);
      return { done };
    }
    writeText(backupPath, text);
    writeText(settingsPath, withoutHooks(text));
    return { done, backupPath };
  });
}

/** A text for nothing to do; else what was done, and where the old settings are. */
type Change = (
  text: string | undefined,
  paths: ReturnType<typeof pathsIn>,
) => string | { done: string; backupPath?: string };

function changeSettings(
  request: SetupRequest,
  action: 'install-hooks' | 'uninstall-hooks',
  change: Change,
): Outcome {
  const { home, formatUserPath } = request;
  const paths = pathsIn(home);
  try {
    const result = change(readText(paths.settingsPath), paths);
    const status = action === 'install-hooks' ? 'installed' : 'needs_setup';
    if (typeof result === 'string')
      return finish(request, action, status, { ok: true, message: result, changed: false });
    const backup = result.backupPath ? formatUserPath(result.backupPath) : 'not needed';
    const message = `${result.done} Backup: ${backup}`;
    return finish(request, action, status, { ok: true, message, changed: true });
  } catch (error) {
    return { ok: false, message: explainFile(formatUserPath(paths.settingsPath), error), changed: false };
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
  const pet = petId && action === 'update' ? ['--pet', petId] : [];
  writeActionJournal({
    action,
    selectedPetId: petId,
    command: ['burrowly-claude', step, ...pet],
    previousStatus,
    success: outcome.ok,
    message: outcome.message,
  });
  return outcome;
}
