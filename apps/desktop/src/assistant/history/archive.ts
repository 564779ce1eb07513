/**
 * What people and their pet have said, across restarts: for a month, and never more than the model and the disk can bear.
 * Others may replace the file meanwhile, so it is read at each use, and no copy is kept of what they left out: somebody may
 * have deleted it.
 */
import { randomUUID } from 'node:crypto';
import { renameSync } from 'node:fs';
import { integer, isRecord, record, text } from '../../../protocol/check';
import {
  type ConversationHistoryMessage,
  PET_ASSISTANT_CONVERSATION_ID,
} from '../../../protocol/conversation';
import { alone, openDocumentFile, removeUnfinishedSaves, replaceFile } from '../../files';
import type { Log } from '../../log';

export interface ConversationArchive {
  /** The oldest first. */
  list(): readonly ConversationHistoryMessage[];
  /** What belongs to one turn has one time. With it, everything is answered. */
  append(messages: readonly Pick<ConversationHistoryMessage, 'turnId' | 'role' | 'text'>[]): void;
  /** Whether there was such a message. */
  delete(id: unknown): boolean;
  /** Puts a deleted message back to its place. */
  restore(message: unknown): void;
  clear(): void;
  /** The one question that has no answer yet. */
  keepUnanswered(question: string | undefined): void;
  getUnanswered(): string | undefined;
}

interface Archive {
  messages: readonly ConversationHistoryMessage[];
  unanswered?: { text: string; createdAt: number };
}

const fileVersion = 1;
const mostMessages = 200;
const longestKeptMs = 30 * 24 * 60 * 60_000;
const mostBytes = 512 * 1024;
const longestId = 256;
const longestText = 64 * 1024;

export function createConversationArchive({ path, log }: { path: string; log: Log }): ConversationArchive {
  /** For while the file is away. */
  let kept: Archive | undefined;

  function open(): Archive {
    const stored = openDocumentFile(path).read();
    if (stored.found === 'nothing') return kept ?? save({ messages: [] });
    if (stored.found === 'locked') {
      if (kept) return kept;
      throw stored.error;
    }
    // They may hold what somebody has deleted since.
    if (!kept) removeUnfinishedSaves(path);
    const archive = stored.found === 'document' ? readArchive(stored.document) : undefined;
    if (archive) return archive;
    const quarantinePath = `${path}.corrupt-${Date.now()}-${process.pid}`;
    renameSync(path, quarantinePath);
    log.warn('app', 'Pet Assistant conversation archive was invalid; replaced with an empty archive.', {
      path,
      quarantinePath,
    });
    return save({ messages: [] });
  }

  /** Leaves out the oldest where it is too much. What can't be written isn't changed either. */
  function save(archive: Archive): Archive {
    const messages = archive.messages.slice(-mostMessages);
    const fitted = { ...archive, messages };
    let text = textOf(fitted);
    while (Buffer.byteLength(text) > mostBytes) {
      messages.shift();
      text = textOf(fitted);
    }
    replaceFile(path, `${text}\n`, { isSecret: true });
    kept = fitted;
    return fitted;
  }

  function read(): Archive {
    kept = open();
    const oldest = Date.now() - longestKeptMs;
    const isLasting = ({ createdAt }: { createdAt: number }) => createdAt >= oldest;
    const { messages, unanswered } = kept;
    if (messages.every(isLasting) && (!unanswered || isLasting(unanswered))) return kept;
    return save({
      messages: messages.filter(isLasting),
      ...(unanswered && isLasting(unanswered) && { unanswered }),
    });
  }
  const list = () => read().messages;
  /** What is written is made of what was read. */
  const use = <T>(operation: () => T): T => alone(path, operation);

  return {
    list: () => use(list),
    append(messages) {
      const createdAt = Date.now();
      const added = messages.map(({ turnId, role, text }) => ({
        id: randomUUID(),
        conversationId: PET_ASSISTANT_CONVERSATION_ID,
        turnId,
        role,
        text,
        createdAt,
      }));
      // One of them would spoil the whole file for the next start.
      if (!added.every(isMessage)) throw new Error('Conversation archive message is invalid.');
      use(() => save({ messages: [...list(), ...added] }));
    },
    delete: id =>
      use(() => {
        const others = list().filter(message => message.id !== id);
        if (others.length === list().length) return false;
        save({ ...read(), messages: others });
        return true;
      }),
    restore(message) {
      if (!isMessage(message)) throw new Error('Conversation archive message is invalid.');
      const { id, conversationId, turnId, role, text, createdAt } = message;
      use(() => {
        const { messages, ...rest } = read();
        if (messages.some(other => other.id === id)) return;
        // Of one turn, the question comes first.
        const next = messages.findIndex(
          other =>
            other.createdAt > createdAt ||
            (other.turnId === turnId && other.role === 'assistant' && role === 'user'),
        );
        const place = next < 0 ? messages.length : next;
        const restored = { id, conversationId, turnId, role, text, createdAt };
        save({ ...rest, messages: messages.toSpliced(place, 0, restored) });
      });
    },
    clear: () => void use(() => save({ messages: [] })),
    keepUnanswered: text =>
      use(() => {
        const { messages, unanswered } = read();
        if (text !== unanswered?.text)
          save({ messages, ...(text !== undefined && { unanswered: { text, createdAt: Date.now() } }) });
      }),
    getUnanswered: () => use(() => read().unanswered?.text),
  };
}

const textOf = (archive: Archive): string => JSON.stringify({ version: fileVersion, ...archive }, null, 2);

/** Nothing unless every single message is sound. */
function readArchive(document: unknown): Archive | undefined {
  if (!isRecord(document) || document.version !== fileVersion) return undefined;
  const { messages, unanswered } = document;
  if (!Array.isArray(messages) || !messages.every(isMessage)) return undefined;
  const haveOwnIds = new Set(messages.map(({ id }) => id)).size === messages.length;
  if (!haveOwnIds) return undefined;
  return { messages, ...(isQuestion(unanswered) && { unanswered }) };
}

const isQuestion = record({ text: text(longestText), createdAt: integer });

function isMessage(value: unknown): value is ConversationHistoryMessage {
  if (!isRecord(value)) return false;
  const { id, conversationId, turnId, role, text, createdAt } = value;
  return (
    isFilled(id) &&
    id.length <= longestId &&
    conversationId === PET_ASSISTANT_CONVERSATION_ID &&
    typeof turnId === 'string' &&
    /^[\w-]{1,128}$/.test(turnId) &&
    (role === 'user' || role === 'assistant') &&
    isFilled(text) &&
    Buffer.byteLength(text) <= longestText &&
    Number.isSafeInteger(createdAt) &&
    (createdAt as number) > 0
  );
}

const isFilled = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';
