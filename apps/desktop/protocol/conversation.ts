/** The conversation with the user's pet, typed and spoken: what its page shows of it, and every message between the two. */
import { notice, push, request } from './bridge';
import { boolean, type Checked, either, integer, list, oneOf, optional, params, record, text } from './check';

/** There is one conversation; typing and talking share it. */
export const PET_ASSISTANT_CONVERSATION_ID = 'burrowly-control-center-current';

const message = record({
  kind: oneOf('message'),
  id: text(),
  turnId: text(),
  role: oneOf('user', 'assistant'),
  source: oneOf('typed', 'voice'),
  text: text(),
  /** More of it is being heard. */
  partial: optional(boolean),
});

/** Something that the assistant does through a plugin. */
const action = record({
  kind: oneOf('action'),
  id: text(),
  turnId: text(),
  toolName: text(),
  label: text(),
  status: oneOf('pending', 'running', 'completed', 'unavailable', 'rejected', 'indeterminate'),
  reason: optional(text()),
});

export const conversationItem = either(message, action);
export type PetAssistantConversationItem = Checked<typeof conversationItem>;

const state = {
  conversationId: text(),
  activity: oneOf('idle', 'thinking', 'acting', 'responding', 'cancelled', 'failed'),
  activeTurnId: optional(text()),
  activeToolName: optional(text()),
  /** How the latest turn ended. */
  terminal: optional(
    record({
      turnId: text(),
      status: oneOf('completed', 'failed', 'cancelled'),
      error: optional(text()),
      /** What went wrong, and what people can do. */
      explanation: optional(text()),
    }),
  ),
  lastSequence: integer,
  revision: integer,
};
/** All but what was said. */
export const conversationState = record(state);

/** The oldest item first. */
const snapshot = record({ ...state, items: list(conversationItem) });
type Snapshot = Checked<typeof snapshot>;
/** Never changed: each change makes a new one, ordered by `lastSequence` and `revision`. */
export type PetAssistantConversationSnapshot = Readonly<Omit<Snapshot, 'items'>> & {
  readonly items: readonly Readonly<PetAssistantConversationItem>[];
};

/** What was typed last and has no answer, be it that the pet is still at it or that it failed. */
export function findUnansweredQuestion(snapshot: PetAssistantConversationSnapshot): string | undefined {
  const { items, activeTurnId, terminal } = snapshot;
  const turnId = terminal?.status === 'failed' ? terminal.turnId : activeTurnId;
  const question = items.find(
    item =>
      item.kind === 'message' && item.role === 'user' && item.source === 'typed' && item.turnId === turnId,
  );
  return question?.kind === 'message' ? question.text : undefined;
}

/** Told while composer or panel is open. */
export const defaultPetChatEvent = push(
  'burrowly:default-pet-chat-event',
  params(record({ type: oneOf('snapshot'), sequence: integer, snapshot })),
);

/** Answers once the turn has begun; how it goes on, the snapshots tell. A refusal is an error that people can read. */
export const defaultPetChatSendMessage = request<void>()(
  'burrowly:default-pet-chat-send-message',
  params(text()),
);
export const defaultPetChatCancelTurn = notice('burrowly:default-pet-chat-cancel-turn', params());

/** Whether there is a model that could answer. */
export const defaultPetChatHasModel = push('burrowly:default-pet-chat-has-model', params(boolean));
export const defaultPetChatOpenProviders = notice('burrowly:default-pet-chat-open-providers', params());

// Composer and panel open and close with the state of what the default pet carries

export const defaultPetChatCompactOpen = notice('burrowly:default-pet-chat-compact-open', params());
export const defaultPetChatCompactClose = notice('burrowly:default-pet-chat-compact-close', params());
export const defaultPetChatExpand = notice('burrowly:default-pet-chat-expand', params());
export const defaultPetChatCollapse = notice('burrowly:default-pet-chat-collapse', params());

// What is kept of it

/** One message of the archive. */
export interface ConversationHistoryMessage {
  id: string;
  conversationId: string;
  /** The question and its answer share it. */
  turnId: string;
  role: 'user' | 'assistant';
  text: string;
  /** In milliseconds since the epoch. */
  createdAt: number;
}
