/** The last changes made to agents' settings, for whoever has to find out what happened to them. */
import { join } from 'node:path';
import { isRecord } from '../../protocol/check';
import { openDocumentFile } from '../files';
import type { Log } from '../log';
import type { JournalEntry, Outcome, SetupRequest } from './integration';

export interface JournalDeps {
  log: Log;
  userDataPath: string;
  formatUserPath(path: string): string;
  sanitize(text: string): string;
}

const mostEntries = 20;

/** An action is no worse for a journal that can't be written. */
export function createActionJournal(deps: JournalDeps): (entry: JournalEntry) => void {
  const file = openDocumentFile(join(deps.userDataPath, 'agent-setup-actions.json'));
  return entry => {
    try {
      const stored = file.read();
      const entries = stored.found === 'document' && Array.isArray(stored.document) ? stored.document : [];
      const told = {
        ...entry,
        command: entry.command.map(deps.formatUserPath),
        message: deps.sanitize(entry.message),
        timestamp: new Date().toISOString(),
      };
      file.save([...entries.filter(isEntry), told].slice(-mostEntries));
    } catch (error) {
      deps.log.error(
        'app',
        'Failed to write Burrowly agent setup action journal.',
        error instanceof Error ? error : undefined,
      );
    }
  };
}

const isEntry = (value: unknown): boolean => isRecord(value) && typeof value.timestamp === 'string';

/** Of an agent that has no command line of its own: `command` names it, and what was done. Gives the outcome back. */
export function journalChange(
  { petId, writeActionJournal }: SetupRequest,
  command: [agent: string, change: string],
  previousStatus: string,
  outcome: Outcome,
): Outcome {
  const change = command[1].replace('-hooks', '');
  writeActionJournal({
    action: change === 'install' ? 'configure' : (change as JournalEntry['action']),
    selectedPetId: petId || undefined,
    command: petId ? [...command, '--pet', petId] : command,
    previousStatus,
    success: outcome.ok,
    message: outcome.message,
  });
  return outcome;
}
