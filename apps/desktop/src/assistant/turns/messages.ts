/** What is said and done in a turn, and what the rest of the program hears of it. */
import type { JsonObject, TextModelToolCall } from '../../providers';

/** How the use of a capability ended. The model is told exactly this. */
export type PetAssistantToolResult =
  | { status: 'completed'; result: JsonObject }
  | {
      /** Refused as it was asked for; not there to be used; or it may have been done, and nobody knows. */
      status: 'rejected' | 'unavailable' | 'indeterminate';
      reason: string;
      missingInformation?: true;
    };

/** `displayLabel` is for people. */
export type PresentedToolCall = TextModelToolCall & { displayLabel: string };

export type TurnMessage =
  | { role: 'user'; content: string }
  | { role: 'assistant'; content?: string; toolCalls?: readonly PresentedToolCall[] }
  | { role: 'tool'; toolCallId: string; name: string; result: PetAssistantToolResult };

export interface PetAssistantTurnResult {
  conversationId: string;
  turnId: string;
  status: 'completed' | 'failed' | 'cancelled';
  /** The model's words, and what it asked of plugins in vain. */
  response?: string;
  error?: string;
  /** What went wrong, and what people can do. */
  explanation?: string;
  /** People can mend it where they choose their models. */
  isOfModel?: true;
  /** What plugins were asked for and didn't do, unless a later try has made it good. */
  missed?: readonly MissedAction[];
}

export type MissedAction = Exclude<PetAssistantToolResult, { status: 'completed' }> & {
  /** What people know it by. */
  label: string;
};

interface InTurn {
  conversationId: string;
  turnId: string;
}

/** Numbered from 1, over all conversations. */
export type PetAssistantEvent = { sequence: number } & PetAssistantNews;
export type PetAssistantNews =
  | ({ type: 'lifecycle'; lifecycle: 'opening' | 'idle' } & InTurn)
  | { type: 'lifecycle'; lifecycle: 'closing' }
  | ({
      type: 'activity';
      activity: 'thinking' | 'acting' | 'responding' | 'cancelled' | 'failed';
      toolName?: string;
    } & InTurn)
  | ({ type: 'transcript'; message: TurnMessage } & InTurn)
  | { type: 'terminal'; result: PetAssistantTurnResult };
