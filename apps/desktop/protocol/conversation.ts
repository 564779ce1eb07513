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

const item = either(message, action);
export type PetAssistantConversationItem = Checked<typeof item>;

const snapshot = record({
  conversationId: text(),
  /** The oldest first. */
  items: list(item),
  activity: oneOf('idle', 'thinking', 'acting', 'responding', 'cancelled', 'failed'),
  activeTurnId: optional(text()),
  activeToolName: optional(text()),
  /** How the latest turn ended. */
  terminal: optional(
    record({
      turnId: text(),
      status: oneOf('completed', 'failed', 'cancelled'),
      error: optional(text()),
      /** The user has set up none that could be asked. */
      needsModel: optional(boolean),
    }),
  ),
  lastSequence: integer,
  revision: integer,
});
type Snapshot = Checked<typeof snapshot>;
/** Never changed: each change makes a new one, ordered by `lastSequence` and `revision`. */
export type PetAssistantConversationSnapshot = Readonly<Omit<Snapshot, 'items'>> & {
  readonly items: readonly Readonly<PetAssistantConversationItem>[];
};

export const defaultPetChatEvent = push(
  'burrowly:default-pet-chat-event',
  params(record({ type: oneOf('snapshot'), sequence: integer, snapshot })),
);
export const defaultPetChatGetSnapshot = request<PetAssistantConversationSnapshot>()(
  'burrowly:default-pet-chat-get-snapshot',
  params(),
);

/** Answers when the turn has ended; a refusal is an error that people can read. */
export const defaultPetChatSendMessage = request<void>()(
  'burrowly:default-pet-chat-send-message',
  params(text()),
);
export const defaultPetChatCancelTurn = request<void>()('burrowly:default-pet-chat-cancel-turn', params());

// Composer and panel, whose states are those of what the default pet carries

export const defaultPetChatCompactOpen = notice('burrowly:default-pet-chat-compact-open', params());
export const defaultPetChatCompactClose = notice('burrowly:default-pet-chat-compact-close', params());
export const defaultPetChatExpand = notice('burrowly:default-pet-chat-expand', params());
export const defaultPetChatCollapse = notice('burrowly:default-pet-chat-collapse', params());
/** The height that the panel would like to have. */
export const defaultPetChatPanelResize = notice('burrowly:default-pet-chat-panel-resize', params(integer));

export const defaultPetChatCompactChanged = push(
  'burrowly:default-pet-chat-compact-changed',
  params(boolean),
);
export const defaultPetChatExpansionChanged = push(
  'burrowly:default-pet-chat-expansion-changed',
  params(boolean),
);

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
