/** Connects agents that keep their MCP servers in a settings file. */
import {
  classifyMcpEntry,
  type McpEntryClassification,
  type McpSettings,
  withMcpEntry,
  withoutMcpEntry,
} from '@burrowly/agent-events/settings';
import type { Outcome, SetupRequest } from './integration';
import { journalChange } from './journal';
import { explainMissingNode, startMcpServer } from './programs';
import { explainFile, readText, refuseLinkedFolders, writeText } from './settings-file';

export interface McpSettingsFile extends McpSettings {
  getPath(request: SetupRequest): string;
}

export type McpChange = 'install' | 'replace' | 'remove';

/**
 * The two added states come from reading the file, not from classifying an entry, and neither
 * permits a change.
 */
type McpEntryCheck = Omit<McpEntryClassification, 'status'> & {
  status: McpEntryClassification['status'] | 'invalid' | 'error';
};

const labels = {
  missing: ['needs_setup', 'Not configured'],
  installed: ['configured', 'Configured'],
  disabled: ['disabled', 'Disabled'],
  'needs-update': ['needs_update', 'Needs update'],
  conflict: ['conflict', 'Conflict'],
  invalid: ['error', 'Config error'],
  error: ['error', 'Read error'],
} as const;

/**
 * Both the buttons and changeMcpEntry go by this table, so a new status or change has to be
 * settled here. An entry in conflict can be replaced but not removed.
 */
const allowed: Record<McpEntryCheck['status'], readonly McpChange[]> = {
  missing: ['install'],
  installed: ['replace', 'remove'],
  disabled: ['replace', 'remove'],
  'needs-update': ['install', 'replace', 'remove'],
  conflict: ['replace'],
  invalid: [],
  error: [],
};

/** What the page shows of it. */
export function describeMcpEntry({ status, message, petId }: McpEntryCheck) {
  const [state, label] = labels[status];
  // For 'needs-update' all three changes are allowed: canInstall is false because replacing covers
  // it, while canReplace and canRemove are true. Only 'missing' gives canInstall.
  const can = (change: McpChange) => allowed[status].includes(change);
  return {
    ...{ state, label, details: message, ...(petId && { petId }) },
    // One button for what is the same.
    ...{
      canInstall: can('install') && !can('replace'),
      // Where another pet is chosen, the page offers it too.
      canReplace: can('replace') && status !== 'installed',
      canRemove: can('remove'),
    },
  };
}

export function checkMcpEntry(settings: McpSettingsFile, request: SetupRequest): McpEntryCheck {
  const path = settings.getPath(request);
  try {
    // Comes before the read, so a path that is refused is never opened. The refusal ends up as a
    // status below, like a failed read.
    refuseLinkedFolders(path, request.home);
    return classifyMcpEntry(settings, readText(path) ?? '', petId => startMcpServer(request, petId));
  } catch (error) {
    // Only text that doesn't parse counts as 'invalid'. Whatever else is thrown, also while the
    // server's command is built, becomes 'error'.
    const status = error instanceof SyntaxError ? 'invalid' : 'error';
    return { status, message: explainFile(request.formatUserPath(path), error) };
  }
}

/** As it stands in the settings, or as it would. */
export const previewMcpEntry = (settings: McpSettingsFile, { entry }: McpEntryCheck, request: SetupRequest) =>
  entry ?? settings.buildEntry(startMcpServer(request, request.petId));

/** Nothing else in the file changes, so it needs no copy. `done` is what the user is told. */
export function changeMcpEntry(
  settings: McpSettingsFile,
  change: McpChange,
  request: SetupRequest,
  done: string,
): Outcome {
  // Checked anew right before the change, so a button on an outdated page can't do what the file
  // no longer permits.
  const check = checkMcpEntry(settings, request);
  if (!allowed[check.status].includes(change)) return { ok: false, message: check.message, changed: false };
  const path = settings.getPath(request);
  try {
    const text = readText(path) ?? '';
    request.changeNotingParts(path, made => {
      // With no entry in the file, notes from an earlier installation no longer apply and would
      // mislead a later removal.
      if (check.status === 'missing') made.clear();
      // Text that is empty after a removal is passed on as undefined. When installing without a
      // named pet, the pet found by the check is kept.
      writeText(
        path,
        change === 'remove'
          ? withoutMcpEntry(settings, text, made) || undefined
          : withMcpEntry(settings, text, startMcpServer(request, request.petId ?? check.petId), made),
      );
    });
    return { ok: true, message: done, changed: true };
  } catch (error) {
    // A throw inside the change also skips the saving of the notes, so they still fit the earlier
    // state.
    return { ok: false, message: explainFile(request.formatUserPath(path), error), changed: false };
  }
}

/** For agents that start the server of this installation. The journal tells of it. */
export async function changeOwnMcpEntry(
  settings: McpSettingsFile,
  change: McpChange,
  request: SetupRequest,
  done: string,
): Promise<Outcome> {
  const { name } = settings;
  // Read before the change, because the journal records it as the previous status.
  const { status } = checkMcpEntry(settings, request);
  // A removal starts no server, so it must stay possible on a computer without Node.js.
  const message = change === 'remove' ? undefined : await explainMissingNode(name, request);
  const outcome = message
    ? { ok: false, message, changed: false }
    : changeMcpEntry(settings, change, request, done);
  // Refused and failed changes are journaled as well. The journal turns 'install' into the action
  // 'configure'.
  return journalChange(request, [name.toLowerCase(), change], status, outcome);
}
