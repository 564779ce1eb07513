/** Turns in which a vendor's model hears, answers and asks for tools by itself. Here is done and noted what comes of it. */
import type { TextModelTool, TextModelToolCall } from '../../providers';
import type { PetAssistantToolResult, PetAssistantTurnResult } from './messages';
import { openTurnRecord, type TurnRecordDeps } from './record';
import { composeHostSystemPrompt } from './system-prompt';
import { buildPetAssistantTools } from './tools';
import type { TurnDeps } from './turn';

export interface PetAssistantRealtimeSession {
  readonly tools: readonly TextModelTool[];
  readonly instructions: string;
  /** One after the other. */
  beginTurn(turnId: string): PetAssistantRealtimeTurn;
}

export interface PetAssistantRealtimeTurn {
  recordTranscript(role: 'user' | 'assistant', text: string): void;
  /** Once those before it are done. */
  executeToolCall(call: TextModelToolCall): Promise<PetAssistantToolResult>;
  complete(response: string | undefined): PetAssistantTurnResult;
  cancel(): PetAssistantTurnResult;
}

/**
 * Tools and instructions are made once, when the session opens, and are shared by its turns. The
 * time in the instructions is therefore that of the opening, and plugins that start later aren't
 * offered.
 */
export function openRealtimeSession(
  { capabilities, getPersonality }: Pick<TurnDeps, 'capabilities' | 'getPersonality'>,
  deps: Omit<TurnRecordDeps, 'turnId'>,
): PetAssistantRealtimeSession {
  const tools = buildPetAssistantTools(capabilities);
  return {
    tools: tools.offered,
    instructions: composeHostSystemPrompt(getPersonality(), new Date()),
    beginTurn(turnId) {
      const record = openTurnRecord({ ...deps, turnId });
      let last: Promise<unknown> = Promise.resolve();
      return {
        recordTranscript: (role, content) => record.add({ role, content }),
        executeToolCall(call) {
          // Noted at once, even while an earlier call still runs, so that the record already holds
          // the call when its result looks for its place behind it.
          record.add({ role: 'assistant', toolCalls: [tools.present(call)] });
          // Calls wait in a queue because the record knows only one running call, and that is the
          // one a cancel marks as indeterminate.
          const done = last.then(() => record.use(call, () => tools.run(call)));
          // The next call waits for this too, so its "acting" is told after this "thinking".
          last = done.then(() => record.act('thinking'));
          return done;
        },
        // These words aren't added to the transcript here. If a plugin missed something, the
        // record answers with its own closing words instead.
        complete: response =>
          record.end({ status: 'completed', ...(response !== undefined && { response }) }),
        cancel: record.cancel,
      };
    },
  };
}
