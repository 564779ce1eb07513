/** What a coding agent has to bring along to be connected, and what it gets for it. */
import type {
  AgentSetupAction,
  AgentSetupActionResult,
  AgentSetupSnapshot,
  CommandMode,
} from '../../protocol/integrations';
import type { CommandRunner } from './commands/runner';
import type { ChangeNotingParts } from './made-parts';

export interface Integration {
  /** The agent's own fields of the snapshot. What is wrong with the agent stands in them; it never fails for that. */
  getSetup(request: SetupRequest): Promise<Partial<AgentSetupSnapshot>>;
  /** One for each of its buttons. What went wrong in the agent is an outcome too. */
  actions: Partial<Record<AgentSetupAction, (request: SetupRequest) => Promise<Outcome>>>;
}

export type Outcome = Omit<AgentSetupActionResult, 'action'>;

/** One question or order of the user's, with all that any agent needs to follow it. */
export interface SetupRequest {
  /** The pet that agents shall get; empty for the next free one of the pool. Absent: each keeps the one that it has. */
  petId?: string | undefined;
  commandMode: CommandMode;
  packagesArePublished: boolean;
  home: string;
  environment: NodeJS.ProcessEnv;
  commands: CommandRunner;
  /** Where an agent always finds a file of the program's. */
  steadyPath(path: string): string;
  /** With the home folder as "~". */
  formatUserPath(path: string): string;
  writeActionJournal(entry: JournalEntry): void;
  changeNotingParts: ChangeNotingParts;
}

/** A change to an agent's settings, as it is told to whoever has to find out what happened to them. */
export interface JournalEntry {
  action: 'configure' | 'replace' | 'remove' | 'update';
  selectedPetId?: string | undefined;
  command: readonly string[];
  previousStatus: string;
  success: boolean;
  message: string;
}
