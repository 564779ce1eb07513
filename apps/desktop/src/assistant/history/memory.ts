/** What the model is reminded of: the latest turns in full, and before them what the archive still holds of earlier ones. */
import { randomUUID } from 'node:crypto';
import type { ConversationHistoryMessage } from '../../../protocol/conversation';
import type { TextModelMessage } from '../../providers';
import type { TurnMessage } from '../turns';
import type { ConversationArchive } from './archive';

export interface PetAssistantMemory {
  commitCompletedTurn(messages: readonly TurnMessage[]): void;
  /** The messages of each turn, the oldest first. */
  getPromptContext(): readonly (readonly TextModelMessage[])[];
  /** Across restarts. Without a question, everything is answered. */
  keepUnanswered(question: string | undefined): void;
  getUnanswered(): string | undefined;
}

export interface PetAssistantMemoryDeps {
  archive: Pick<ConversationArchive, 'list' | 'append' | 'keepUnanswered' | 'getUnanswered'>;
  /** People and their pet still talk then. */
  archiveFailed(error: unknown): void;
}

const mostTurns = 20;
const mostArchivedMessages = 24;
const mostArchivedBytes = 128 * 1024;

export function createPetAssistantMemory(deps: PetAssistantMemoryDeps): PetAssistantMemory {
  const { archive, archiveFailed } = deps;
  let completed: { archiveTurnId: string; messages: readonly TurnMessage[] }[] = [];

  function tryWithArchive<T>(use: () => T): T | undefined {
    try {
      return use();
    } catch (error) {
      archiveFailed(error);
      return undefined;
    }
  }

  return {
    commitCompletedTurn(messages) {
      const archiveTurnId = randomUUID();
      completed = [...completed, { archiveTurnId, messages }].slice(-mostTurns);
      tryWithArchive(() =>
        archive.append(wordsOf(messages).map(words => ({ turnId: archiveTurnId, ...words }))),
      );
    },
    getPromptContext() {
      const held = new Set(completed.map(({ archiveTurnId }) => archiveTurnId));
      const archived = tryWithArchive(archive.list) ?? [];
      return [
        ...selectArchivedContext(archived.filter(({ turnId }) => !held.has(turnId))),
        ...completed.map(({ messages }) => messages),
      ];
    },
    keepUnanswered: question => tryWithArchive(() => archive.keepUnanswered(question)),
    getUnanswered: () => tryWithArchive(archive.getUnanswered),
  };
}

/** The question, and what came of it in the end. Who is heard by a vendor may be written down after something was done for them. */
function wordsOf(messages: readonly TurnMessage[]) {
  const question = messages.find(({ role }) => role === 'user');
  const answer = messages.findLast(message => message.role === 'assistant' && !message.toolCalls);
  return [question, answer].flatMap(message =>
    message && message.role !== 'tool' && message.content?.trim()
      ? [{ role: message.role, text: message.content }]
      : [],
  );
}

/** The newest turns that fit. An answer whose question is gone tells nothing, and some vendors refuse to begin with one. */
function selectArchivedContext(messages: readonly ConversationHistoryMessage[]): TextModelMessage[][] {
  const turns = new Map<string, TextModelMessage[]>();
  for (const { turnId, role, text } of messages.slice(-mostArchivedMessages))
    turns.set(turnId, [...(turns.get(turnId) ?? []), { role, content: text }]);
  const answered = [...turns.values()].filter(([first]) => first?.role === 'user');
  while (Buffer.byteLength(JSON.stringify(answered.flat())) > mostArchivedBytes) answered.shift();
  return answered;
}
