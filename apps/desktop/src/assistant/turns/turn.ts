/** One turn: a person's words, what the model does through plugins to answer them, and its answer. */
import type { PetAssistantPersonality } from '../../../protocol/personality';
import { explainFailure } from '../../app';
import { t } from '../../i18n';
import { messageOf } from '../../log';
import {
  explainModelFailure,
  providerCodeOf,
  type TextModel,
  type TextModelMessage,
  type TextModelRequest,
} from '../../providers';
import { createCallLimits } from './call-limits';
import { byteLengthOf, limits, refuseOver } from './limits';
import type { PetAssistantTurnResult } from './messages';
import { openTurnRecord, type TurnRecord, type TurnRecordDeps } from './record';
import { composeHostSystemPrompt } from './system-prompt';
import { buildPetAssistantTools, type PluginCapabilities } from './tools';

export interface TurnDeps {
  /** Fails where the user has set up none that can be asked. */
  beginOperation(): Promise<TextModel>;
  capabilities: PluginCapabilities;
  getPersonality(): PetAssistantPersonality;
}

export interface Turn extends TurnRecordDeps {
  text: string;
  /** What was said before: the messages of each turn, the oldest first. */
  earlier: readonly (readonly TextModelMessage[])[];
  signal: AbortSignal;
}

/** Never fails: whatever goes wrong is how the turn ended. */
export async function runTurn(deps: TurnDeps, turn: Turn): Promise<PetAssistantTurnResult> {
  const { text, signal } = turn;
  const record = openTurnRecord(turn);
  let model: TextModel | undefined;

  async function answer(): Promise<string> {
    // Before the model is looked for: without one, people still see what they wrote.
    record.add({ role: 'user', content: text });
    record.act('thinking');
    model = await deps.beginOperation();
    return converse(deps, turn, model, record);
  }

  const cancelled = new Promise<never>((_, reject) => {
    // Its end is told from within the abort, before anything that comes late.
    signal.addEventListener('abort', () => {
      record.cancel();
      reject(signal.reason);
    });
  });
  try {
    signal.throwIfAborted();
    const response = await Promise.race([answer(), cancelled]);
    return record.end({ status: 'completed', response });
  } catch (error) {
    if (signal.aborted) return record.cancel();
    const reason = messageOf(error) || 'Assistant operation failed.';
    // Its key may only be locked away.
    const needsModel = !model && providerCodeOf(error) !== undefined;
    const known = explainModelFailure(error);
    const sentence = known ?? explainFailure(error);
    return record.end({
      status: 'failed',
      error: reason,
      // The system's own words say nothing to people.
      explanation:
        sentence === reason ? t(needsModel ? 'assistant.needsModel' : 'assistant.failed') : sentence,
      ...((known || needsModel) && { isOfModel: true }),
    });
  }
}

async function converse(
  { capabilities, getPersonality }: TurnDeps,
  { earlier, signal }: Turn,
  model: TextModel,
  record: TurnRecord,
): Promise<string> {
  const tools = buildPetAssistantTools(capabilities);
  const system = composeHostSystemPrompt(getPersonality(), new Date());
  const admit = createCallLimits();
  // Some vendors refuse to hear of tools where none are on offer.
  const before = tools.offered.length > 0 ? earlier : earlier.map(withoutTools);

  for (let step = 0; step < limits.steps; step++) {
    const request = fitRequest(model, before, turns => ({
      messages: [{ role: 'system', content: system }, ...turns.flat(), ...record.messages],
      tools: tools.offered,
    }));
    const response = await model.generate(request, signal);
    signal.throwIfAborted();
    if (response.type === 'text') {
      refuseOver(limits.answerBytes, response.text, 'Assistant final response is too large.');
      record.act('responding');
      record.add({ role: 'assistant', content: response.text });
      return response.text;
    }
    const { text: content, toolCalls } = response;
    refuseOver(limits.answerBytes, content ?? '', 'Assistant response text is too large.');
    refuseOver(limits.messageBytes, response, 'Text model response is too large.');
    admit(toolCalls);
    record.add({
      role: 'assistant',
      ...(content !== undefined && { content }),
      toolCalls: toolCalls.map(tools.present),
    });
    for (const call of toolCalls) {
      await record.use(call, () => tools.run(call));
      signal.throwIfAborted();
    }
    record.act('thinking');
  }
  throw new Error('Assistant step limit reached.');
}

const withoutTools = (turn: readonly TextModelMessage[]): readonly TextModelMessage[] =>
  turn.filter(message => message.role !== 'tool' && !('toolCalls' in message));

/** Leaves out the oldest turns, each as a whole, until the rest may be sent. */
function fitRequest<T>(
  model: TextModel,
  earlier: readonly T[],
  requestWith: (turns: readonly T[]) => TextModelRequest,
): TextModelRequest {
  const fits = (request: TextModelRequest) =>
    byteLengthOf(request) <= limits.contextBytes && model.fits(request);
  let request = requestWith([]);
  if (!fits(request)) throw new Error('Assistant context is too large.');
  for (let from = earlier.length - 1; from >= 0; from--) {
    const longer = requestWith(earlier.slice(from));
    if (!fits(longer)) break;
    request = longer;
  }
  return request;
}
