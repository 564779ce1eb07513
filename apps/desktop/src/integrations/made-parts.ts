/** Notes which parts of agents' settings are there only for us, from an installation to the removal. */
import { join } from 'node:path';
import type { MadeParts } from '@burrowly/agent-events/settings';
import { isRecord, list, text } from '../../protocol/check';
import { openDocumentFile } from '../files';
import type { Log } from '../log';

/** Changes a settings file, and keeps what the change has left in `made` for the next one. */
export type ChangeNotingParts = <T>(settingsPath: string, change: (made: MadeParts) => T) => T;

export function createMadePartsNotes(deps: { log: Log; userDataPath: string }): ChangeNotingParts {
  const file = openDocumentFile(join(deps.userDataPath, 'agent-setup-parts.json'));
  return (settingsPath, change) => {
    const stored = file.read();
    const notes = stored.found === 'document' && isRecord(stored.document) ? stored.document : {};
    const known = notes[settingsPath];
    const made: MadeParts = new Set(list(text())(known) ? known : []);
    const outcome = change(made);
    try {
      file.save({ ...notes, [settingsPath]: made.size > 0 ? [...made] : undefined });
    } catch (error) {
      // An empty object may stay behind then.
      deps.log.warn('app', 'what was made in agent settings could not be noted', { error });
    }
    return outcome;
  };
}
