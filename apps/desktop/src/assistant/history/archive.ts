/**
 * What people and their pet have said, across restarts: for a month, and never more than the model and the disk can bear. The
 * file is read once; whatever can't be read just now stays as it is, and is tried again the next time.
 */
import { randomUUID } from 'node:crypto';
import { renameSync } from 'node:fs';
import { isRecord } from '../../../protocol/check';
import {
  type ConversationHistoryMessage,
  PET_ASSISTANT_CONVERSATION_ID,
} from '../../../protocol/conversation';
import { openDocumentFile, replaceFile } from '../../files';
import type { Log } from '../../log';

export interface ConversationArchive {
  /** The oldest first. */
  list(): readonly ConversationHistoryMessage[];
  /** What belongs to one turn has one time. */
  append(messages: readonly Pick<ConversationHistoryMessage, 'turnId' | 'role' | 'text'>[]): void;
  /** Whether there was such a message. */
  delete(id: unknown): boolean;
  clear(): void;
}

const fileVersion = 1;
const mostMessages = 200;
const longestKeptMs = 30 * 24 * 60 * 60_000;
const mostBytes = 512 * 1024;
const longestId = 256;
const longestText = 64 * 1024;

export function createConversationArchive({ path, log }: { path: string; log: Log }): ConversationArchive {
  let kept: readonly ConversationHistoryMessage[] | undefined;

  function open(): readonly ConversationHistoryMessage[] {
    const stored = openDocumentFile(path).read();
    if (stored.found === 'locked') throw stored.error;
    if (stored.found === 'nothing') return save([]);
    const messages = stored.found === 'document' ? readMessages(stored.document) : undefined;
    if (messages) return messages;
    const quarantinePath = `${path}.corrupt-${Date.now()}-${process.pid}`;
    renameSync(path, quarantinePath);
    log.warn('app', 'Pet Assistant conversation archive was invalid; replaced with an empty archive.', {
      path,
      quarantinePath,
    });
    return save([]);
  }

  /** Leaves out the oldest where it is too much. What can't be written isn't changed either. */
  function save(messages: readonly ConversationHistoryMessage[]): readonly ConversationHistoryMessage[] {
    const newest = messages.slice(-mostMessages);
    let text = textOf(newest);
    while (Buffer.byteLength(text) > mostBytes) {
      newest.shift();
      text = textOf(newest);
    }
    replaceFile(path, `${text}\n`, { isSecret: true });
    kept = newest;
    return newest;
  }

  function list(): readonly ConversationHistoryMessage[] {
    kept ??= open();
    const oldest = Date.now() - longestKeptMs;
    const lasting = kept.filter(({ createdAt }) => createdAt >= oldest);
    return lasting.length === kept.length ? kept : save(lasting);
  }

  return {
    list,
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
      save([...list(), ...added]);
    },
    delete(id) {
      const others = list().filter(message => message.id !== id);
      if (others.length === list().length) return false;
      save(others);
      return true;
    },
    clear: () => void save([]),
  };
}

const textOf = (messages: readonly ConversationHistoryMessage[]): string =>
  JSON.stringify({ version: fileVersion, messages }, null, 2);

/** Nothing unless every single one is sound. */
function readMessages(document: unknown): ConversationHistoryMessage[] | undefined {
  if (!isRecord(document) || document.version !== fileVersion) return undefined;
  const { messages } = document;
  if (!Array.isArray(messages) || !messages.every(isMessage)) return undefined;
  const haveOwnIds = new Set(messages.map(({ id }) => id)).size === messages.length;
  return haveOwnIds ? messages : undefined;
}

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
