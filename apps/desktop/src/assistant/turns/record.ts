/** What is said and done in a turn, up to its one end. What still goes on after that is heard by nobody. */
import type { TextModelToolCall } from '../../providers';
import type {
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

type TurnEnd = Pick<PetAssistantTurnResult, 'status' | 'response' | 'error' | 'explanation'>;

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

  function add(message: TurnMessage): void {
    messages.push(message);
    tell({ type: 'transcript', ...turn, message });
  }

  function end(how: TurnEnd): PetAssistantTurnResult {
    if (result) return result;
    const toolOutcomes = messages.flatMap(message =>
      message.role === 'tool' ? [{ id: message.toolCallId, name: message.name, result: message.result }] : [],
    );
    const summary = summarizeCapabilityOutcomes(toolOutcomes.map(outcome => outcome.result.status));
    result = {
      ...turn,
      ...how,
      ...(summary && { response: summary }),
      ...(toolOutcomes.length > 0 && { toolOutcomes }),
    };
    if (how.status === 'completed') {
      const last = messages.at(-1);
      // The model may have claimed what nobody did, and would believe it later.
      if (summary && last?.role === 'assistant' && !last.toolCalls)
        messages.splice(-1, 1, { role: 'assistant', content: summary });
      deps.remember(messages);
    } else {
      const tool = running && { toolName: running.name };
      deps.tell({ type: 'activity', ...turn, activity: how.status, ...tool });
    }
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

/** Nothing where all went well. */
function summarizeCapabilityOutcomes(
  statuses: readonly PetAssistantToolResult['status'][],
): string | undefined {
  if (statuses.every(status => status === 'completed')) return undefined;
  const counts = (['completed', 'rejected', 'unavailable', 'indeterminate'] as const).map(
    status => `${status}=${statuses.filter(other => other === status).length}`,
  );
  return `Capability outcomes: ${counts.join(', ')}.`;
}
