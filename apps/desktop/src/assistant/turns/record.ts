/** What is said and done in a turn, up to its one end. What still goes on after that is heard by nobody. */
import { t } from '../../i18n';
import type { TextModelToolCall } from '../../providers';
import type {
  MissedAction,
  PetAssistantNews,
  PetAssistantToolResult,
  PetAssistantTurnResult,
  TurnMessage,
} from './messages';

export interface TurnRecord {
  readonly messages: readonly TurnMessage[];
  add(message: TurnMessage): void;
  act(activity: 'thinking' | 'responding'): void;
  /** Lets a plugin do something, and notes how that went. */
  use(call: TextModelToolCall, run: () => Promise<PetAssistantToolResult>): Promise<PetAssistantToolResult>;
  /** Answers how the turn ended the first time. */
  end(how: TurnEnd): PetAssistantTurnResult;
  cancel(): PetAssistantTurnResult;
}

type TurnEnd = Pick<PetAssistantTurnResult, 'status' | 'response' | 'error' | 'explanation' | 'isOfModel'>;

export interface TurnRecordDeps {
  conversationId: string;
  turnId: string;
  tell(news: PetAssistantNews): void;
  /** A completed turn, before anybody hears that it has ended. */
  remember(messages: readonly TurnMessage[]): void;
}

export function openTurnRecord({ conversationId, turnId, ...deps }: TurnRecordDeps): TurnRecord {
  const turn = { conversationId, turnId };
  const messages: TurnMessage[] = [];
  /** What a plugin is at work on. */
  let running: TextModelToolCall | undefined;
  let result: PetAssistantTurnResult | undefined;

  function tell(news: PetAssistantNews): void {
    if (!result) deps.tell(news);
  }

  /**
   * Whoever talks to a vendor's model may be written down late, or say more while a tool runs. Later requests hold all of it, and
   * vendors refuse a result that doesn't follow its call.
   */
  function placeOf(message: TurnMessage): number {
    const { length } = messages;
    const after = (isBefore: (earlier: TurnMessage) => boolean, from = 0) => {
      const place = messages.findIndex((earlier, at) => at >= from && !isBefore(earlier));
      return place < 0 ? length : place;
    };
    if (message.role === 'user') return after(({ role }) => role === 'user');
    if (message.role === 'assistant') return length;
    const call = messages.findIndex(
      earlier =>
        earlier.role === 'assistant' && earlier.toolCalls?.some(({ id }) => id === message.toolCallId),
    );
    return after(({ role }) => role === 'tool', call + 1);
  }

  function add(message: TurnMessage): void {
    messages.splice(placeOf(message), 0, message);
    tell({ type: 'transcript', ...turn, message });
  }

  function addToAnswer(more: string): string {
    const last = messages.at(-1);
    const said = last?.role === 'assistant' && !last.toolCalls ? last.content?.trim() : undefined;
    if (said) messages.pop();
    const content = said ? `${said}\n\n${more}` : more;
    add({ role: 'assistant', content });
    return content;
  }

  function end(how: TurnEnd): PetAssistantTurnResult {
    if (result) return result;
    const missed = findMissed(messages);
    let response: string | undefined;
    if (how.status === 'completed') {
      // The model may have claimed what nobody did, and would believe it later.
      if (missed.length > 0) response = addToAnswer(explainMissed(missed));
      deps.remember(messages);
    } else {
      const tool = running && { toolName: running.name };
      deps.tell({ type: 'activity', ...turn, activity: how.status, ...tool });
    }
    result = { ...turn, ...how, ...(response && { response }), ...(missed.length > 0 && { missed }) };
    deps.tell({ type: 'lifecycle', lifecycle: 'idle', ...turn });
    deps.tell({ type: 'terminal', result });
    return result;
  }

  tell({ type: 'lifecycle', lifecycle: 'opening', ...turn });
  return {
    messages,
    add,
    act: activity => tell({ type: 'activity', ...turn, activity }),
    async use(call, run) {
      const { id: toolCallId, name } = call;
      tell({ type: 'activity', ...turn, activity: 'acting', toolName: name });
      running = call;
      const outcome = await run();
      running = undefined;
      add({ role: 'tool', toolCallId, name, result: outcome });
      return outcome;
    },
    end,
    cancel() {
      if (result || !running) return end({ status: 'cancelled', error: 'Pet Assistant turn cancelled.' });
      const reason = 'Capability invocation was cancelled after it started.';
      const { id: toolCallId, name } = running;
      add({ role: 'tool', toolCallId, name, result: { status: 'indeterminate', reason } });
      const error = 'Pet Assistant turn cancelled after capability invocation started.';
      return end({ status: 'cancelled', error });
    },
  };
}

/** What didn't go well, and wasn't made good by a later try. */
function findMissed(messages: readonly TurnMessage[]): MissedAction[] {
  let missed: (MissedAction & { name: string })[] = [];
  /** Of the calls that the model has made at once. */
  let latest: typeof missed = [];
  const labels = new Map<string, string>();
  for (const message of messages) {
    if (message.role === 'assistant') {
      missed.push(...latest);
      latest = [];
      for (const { id, displayLabel } of message.toolCalls ?? []) labels.set(id, displayLabel);
    }
    if (message.role !== 'tool') continue;
    const { name, toolCallId, result } = message;
    if (result.status === 'completed') {
      const mended = missed.findIndex(earlier => earlier.name === name);
      missed = missed.filter((_, at) => at !== mended);
    } else latest.push({ name, label: labels.get(toolCallId) ?? name, ...result });
  }
  return [...missed, ...latest];
}

function explainMissed(missed: readonly MissedAction[]): string {
  if (missed.some(({ missingInformation }) => missingInformation)) return t('assistant.needsInformation');
  const isOpen = missed.some(({ status }) => status === 'indeterminate');
  // What isn't there has no name that people know.
  const known = missed.filter(({ status }) => status !== 'unavailable');
  if (known.length === 0) return t('assistant.failed');
  const actions = [...new Set(known.map(({ label }) => `“${label}”`))].join(', ');
  return t(isOpen ? 'assistant.maybeMissed' : 'assistant.missed', { actions });
}
