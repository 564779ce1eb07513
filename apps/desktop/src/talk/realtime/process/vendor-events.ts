/** Follows what the vendor tells of a call, and leaves out whatever belongs to an answer that nobody wants any more. */
import { isRecord } from '../../../../protocol/check';
import type { VoiceRealtimeEvent } from '../messages';

export interface VendorEvents {
  /** One message of the vendor's. */
  hear(message: string): void;
  /** One message for the vendor. Asking for an answer waits until none is under way. */
  say(message: string): void;
  /** Whether an answer can be heard. */
  sounds(isHeard: boolean): void;
  drop(): void;
  /** Whether anybody wants what the vendor says now. */
  isWanted(): boolean;
}

type Deps = { tell(event: VoiceRealtimeEvent): void; send(message: string): void };
type VendorEvent = Record<string, unknown>;

const longestMessage = 256 * 1024;
const longestText = 64 * 1024;

export function followVendor({ tell, send }: Deps): VendorEvents {
  /** What the user said last, and the answer to it that is being made. */
  let item: string | undefined;
  let response: string | undefined;
  let isWanted = false;
  let isHeard = false;
  /** By item. */
  const transcripts = new Map<string, string>();
  const toolCalls = new Set<string>();
  /** Those whose results the vendor doesn't know yet. */
  const toolsAtWork = new Set<string>();
  /** The vendor answers speech by itself, and refuses to make two answers at once. */
  let isAnswering = false;
  let willAnswer = false;
  let request: string | undefined;

  function drop(): void {
    item = undefined;
    response = undefined;
    request = undefined;
    toolsAtWork.clear();
    isWanted = false;
    isHeard = false;
  }

  function ask(): void {
    if (request === undefined || isAnswering || willAnswer || toolsAtWork.size > 0) return;
    willAnswer = true;
    send(request);
    request = undefined;
  }

  const isCurrent = (id: unknown) => response !== undefined && id === response;

  function transcribe(event: VendorEvent, speaker: 'user' | 'assistant', isFinal: boolean): void {
    const itemId = idOf(event.item_id);
    const piece = isFinal ? event.transcript : event.delta;
    if (!itemId || typeof piece !== 'string') return;
    if (speaker === 'user' ? itemId !== item : !isCurrent(event.response_id)) return;
    const text = isFinal ? piece : (transcripts.get(itemId) ?? '') + piece;
    // Speech without words still has been heard to its end.
    const isWorthTelling = text.trim() || (speaker === 'user' && isFinal);
    if (!isWorthTelling || Buffer.byteLength(text) > longestText) return;
    if (isFinal) transcripts.delete(itemId);
    else transcripts.set(itemId, text);
    tell({ type: 'transcript', speaker, isFinal, text: text.trim() });
  }

  function call(responseId: unknown, { call_id, name, arguments: input }: VendorEvent): void {
    const [callId, tool] = [idOf(call_id), idOf(name)];
    if (!callId || !tool || typeof input !== 'string' || !isCurrent(responseId)) return;
    // The vendor tells of each in two ways.
    if (toolCalls.has(callId)) return;
    toolCalls.add(callId);
    toolsAtWork.add(callId);
    tell({ type: 'tool-call', callId, name: tool, arguments: input });
  }

  function complain(error: unknown): void {
    const { code, type, message } = isRecord(error) ? error : {};
    const words = [code ?? type, message].filter(word => typeof word === 'string' && word);
    tell({ type: 'error', error: words.join(': ') || 'Realtime voice provider reported an error.' });
  }

  const listeners: Record<string, (event: VendorEvent) => void> = {
    'input_audio_buffer.speech_started'({ item_id }) {
      const spoken = idOf(item_id);
      if (!spoken || spoken === item) return;
      const interrupts = response !== undefined || isHeard;
      drop();
      item = spoken;
      willAnswer = true;
      if (interrupts) tell({ type: 'interrupted' });
      tell({ type: 'speech-started' });
    },
    'input_audio_buffer.speech_stopped'({ item_id }) {
      if (item && item_id === item) tell({ type: 'speech-stopped' });
    },
    'response.created'({ response: created }) {
      isAnswering = true;
      willAnswer = false;
      // It knows by now what it was to be asked for.
      request = undefined;
      const id = isRecord(created) ? idOf(created.id) : undefined;
      if (!id || !item || response) return;
      response = id;
      isWanted = true;
      tell({ type: 'response-started' });
    },
    'response.done'({ response: done }) {
      isAnswering = false;
      if (isRecord(done) && isCurrent(done.id)) {
        // Nobody would hear why there is no answer.
        if (done.status === 'failed')
          return complain(isRecord(done.status_details) && done.status_details.error);
        response = undefined;
        tell({ type: 'response-completed' });
      }
      ask();
    },
    'conversation.item.input_audio_transcription.delta': event => transcribe(event, 'user', false),
    'conversation.item.input_audio_transcription.completed': event => transcribe(event, 'user', true),
    'response.output_audio_transcript.delta': event => transcribe(event, 'assistant', false),
    'response.output_audio_transcript.done': event => transcribe(event, 'assistant', true),
    'response.function_call_arguments.done': event => call(event.response_id, event),
    'response.output_item.done'({ response_id, item: made }) {
      if (isRecord(made) && made.type === 'function_call') call(response_id, made);
    },
    error: ({ error }) => complain(error),
  };

  return {
    hear(message) {
      const event = message.length > longestMessage ? undefined : parsed(message);
      if (typeof event?.type === 'string' && Object.hasOwn(listeners, event.type))
        listeners[event.type]?.(event);
    },
    say(message) {
      const { type, item: made } = parsed(message) ?? {};
      if (isRecord(made)) toolsAtWork.delete(String(made.call_id));
      if (type !== 'response.create') return send(message);
      request = message;
      ask();
    },
    sounds(now) {
      if (now === isHeard) return;
      isHeard = now;
      tell({ type: now ? 'response-audio-started' : 'response-audio-stopped' });
    },
    drop,
    isWanted: () => isWanted,
  };
}

const idOf = (value: unknown): string | undefined =>
  typeof value === 'string' && /^[\w-]{1,256}$/.test(value) ? value : undefined;

function parsed(message: string): VendorEvent | undefined {
  try {
    const value: unknown = JSON.parse(message);
    return isRecord(value) ? value : undefined;
  } catch {
    return undefined;
  }
}
