/** What the pet's page shows of the conversation: each event makes a new snapshot of the one before it. */
import {
  PET_ASSISTANT_CONVERSATION_ID,
  type PetAssistantConversationItem,
  type PetAssistantConversationSnapshot,
} from '../../../protocol/conversation';
import { t } from '../../i18n';
import type { PetAssistantEvent, PetAssistantToolResult } from '../turns';

type Snapshot = PetAssistantConversationSnapshot;
type Item = Readonly<PetAssistantConversationItem>;
type Action = Extract<Item, { kind: 'action' }>;
type Transcript = Extract<PetAssistantEvent, { type: 'transcript' }>;

/** A question of an earlier run of the program. */
export function withUnanswered(snapshot: Snapshot, question: string): Snapshot {
  const turnId = 'earlier';
  return {
    ...snapshot,
    revision: snapshot.revision + 1,
    items: setText([], { turnId, role: 'user', text: question }),
    activity: 'failed',
    terminal: { turnId, status: 'failed', error: turnFailed, explanation: t('assistant.interrupted') },
  };
}

export const emptyConversation: Snapshot = {
  conversationId: PET_ASSISTANT_CONVERSATION_ID,
  items: [],
  activity: 'idle',
  lastSequence: 0,
  revision: 0,
};

/** What one side of a spoken turn has said so far. */
export interface VoiceTranscript {
  /** Also of the assistant's turn that answers it. */
  turnId: string;
  speaker: 'user' | 'assistant';
  text: string;
  /** More of it is being heard. */
  isPartial: boolean;
}

/** Why itself stays in the log. */
export const turnFailed = 'Pet Assistant turn failed.';

const mostItems = 200;

export const projectAssistantEvent = (snapshot: Snapshot, event: PetAssistantEvent): Snapshot => ({
  ...snapshot,
  ...changesOf(snapshot, event),
  lastSequence: event.sequence,
  revision: snapshot.revision + 1,
});

export const projectVoiceTranscript = (
  snapshot: Snapshot,
  { turnId, speaker: role, text, isPartial }: VoiceTranscript,
): Snapshot => {
  const said = { turnId, role, text, source: 'voice', partial: isPartial || undefined } as const;
  return {
    ...snapshot,
    revision: snapshot.revision + 1,
    items: setText(snapshot.items, said).slice(-mostItems),
  };
};

const atRest = { activeTurnId: undefined, activeToolName: undefined };

function changesOf({ items }: Snapshot, event: PetAssistantEvent): Partial<Snapshot> {
  switch (event.type) {
    case 'lifecycle':
      if (event.lifecycle === 'idle') return atRest;
      if (event.lifecycle === 'closing') return { ...atRest, activity: 'idle' };
      return { ...atRest, activeTurnId: event.turnId, terminal: undefined, activity: 'idle' };
    case 'activity': {
      const { activity, turnId } = event;
      if (activity !== 'acting') return { ...atRest, activity, activeTurnId: turnId };
      const { toolName } = event;
      // Where two calls of one tool wait, the newer one.
      const acting = items.findLast(item => isUnfinished(item, turnId) && item.toolName === toolName);
      return {
        activity,
        activeTurnId: turnId,
        activeToolName: toolName,
        items: items.map(item => (item === acting ? { ...acting, status: 'running' } : item)),
      };
    }
    case 'transcript':
      return { items: addMessage(items, event).slice(-mostItems) };
    case 'terminal': {
      const { turnId, status, explanation } = event.result;
      return {
        ...atRest,
        activity: status === 'completed' ? 'idle' : status,
        terminal: { turnId, status, ...(status === 'failed' && { error: turnFailed, explanation }) },
        items: items.map(item => (isUnfinished(item, turnId) ? finish(item, 'indeterminate') : item)),
      };
    }
  }
}

function addMessage(items: readonly Item[], { turnId, message }: Transcript): readonly Item[] {
  if (message.role === 'tool')
    return items.map(item =>
      // Only within their turn, calls have ids of their own.
      item.kind === 'action' && item.turnId === turnId && item.id === message.toolCallId
        ? finish(item, message.result.status)
        : item,
    );
  const { role, content: text = '' } = message;
  const calls = message.role === 'assistant' ? (message.toolCalls ?? []) : [];
  const last = items.at(-1);
  const isAskedAgain =
    role === 'user' && last?.kind === 'message' && last.role === role && last.text === text;
  const others = isAskedAgain && last.turnId !== turnId ? items.slice(0, -1) : items;
  return [
    ...(text.trim() ? setText(others, { turnId, role, text, partial: undefined }) : items),
    ...calls.map(
      ({ id, name: toolName, displayLabel: label }): Action => ({
        kind: 'action',
        id,
        turnId,
        toolName,
        label,
        status: 'pending',
      }),
    ),
  ];
}

/** Each side has one text in a turn, and what it says later takes the place of what it said first. */
function setText(
  items: readonly Item[],
  said: Omit<Extract<Item, { kind: 'message' }>, 'kind' | 'id' | 'source'> & { source?: 'voice' },
): readonly Item[] {
  const isSame = (item: Item) =>
    item.kind === 'message' && item.turnId === said.turnId && item.role === said.role;
  if (items.some(isSame)) return items.map(item => (isSame(item) ? { ...item, ...said } : item));
  const begun = items.findIndex(({ turnId }) => turnId === said.turnId);
  // A question stands above what was done about it, however late it was understood.
  const place = said.role === 'user' && begun >= 0 ? begun : items.length;
  const id = `message:${said.turnId}:${said.role}`;
  return items.toSpliced(place, 0, { kind: 'message', id, source: 'typed', ...said });
}

const isUnfinished = (item: Item, turnId: string): item is Action =>
  item.kind === 'action' && item.turnId === turnId && ['pending', 'running'].includes(item.status);

/** Plugins' own words stay out of the page. */
const displaySafeToolResultReason = {
  completed: undefined,
  unavailable: 'Capability is unavailable.',
  rejected: 'Capability request was rejected.',
  indeterminate: 'Capability result was unavailable.',
};

const finish = (action: Action, status: PetAssistantToolResult['status']): Action => ({
  ...action,
  status,
  reason: displaySafeToolResultReason[status],
});
