/** One call: answers what is said as its model thinks fit, and tells of it as the vendor does. */
import { fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import type { FromPeer, ToPeer } from './peer';
import type { Answer, Model } from './server';

/**
 * The handle on a running call. Its two lists keep growing as the peer process reports, and
 * readonly only prevents putting other lists in their place.
 */
export interface Call {
  /** What the caller has asked for: instructions, tools and the like. */
  readonly session: Record<string, unknown>;
  /** What came over the channel. */
  readonly received: Record<string, unknown>[];
  /** How loud the caller was at most, in each tenth of a second. */
  readonly loudness: number[];
  isOpen: boolean;
  /** As if somebody spoke. By itself, it notices that on the line. */
  speechBegins(): void;
  speechEnds(samples?: Int16Array): void;
  end(): void;
}

/**
 * Starts a process for the vendor's end, hands it the caller's offer, and resolves with the
 * description it sends back. The call lives on after that, driven by the messages of that process.
 */
export async function answerCall(sdp: string, session: Record<string, unknown>, model: Model) {
  const program = fileURLToPath(new URL('../dist/peer.js', import.meta.url));
  // Advanced serialization carries an Int16Array as what it is, which JSON would not. The empty
  // execArgv keeps Node.js flags of this process from being passed on.
  const peer = fork(program, { serialization: 'advanced', execArgv: [] });
  // A model may still be thinking when the call ends, so orders to a peer that is gone are dropped
  // here.
  const order = (what: ToPeer) => peer.connected && peer.send(what);
  const tell = (event: object) => order({ type: 'message', text: JSON.stringify(event) });
  const tools = (session.tools as { name: string }[]).map(({ name }) => name);
  let ids = 0;
  // One counter serves every kind, so the numbers run on: item_1 for what was heard, resp_2 for
  // the answer, item_3 for what it says.
  const newId = (kind: string) => `${kind}_${++ids}`;
  let item = '';
  // The id of the answer under way, or undefined. It keeps a second one from starting, and lets a
  // cancelled one notice that it is out of date.
  let response: string | undefined;

  const call: Call = {
    session,
    received: [],
    loudness: [],
    isOpen: true,
    // Speaking interrupts the answer: the sound still waiting is thrown away, and clearing the
    // response makes an answer that is still being thought out stop once it comes.
    speechBegins() {
      item = newId('item');
      tell({ type: 'input_audio_buffer.speech_started', item_id: item });
      order({ type: 'hush' });
      if (response) tell({ type: 'response.done', response: { id: response, status: 'cancelled' } });
      response = undefined;
    },
    async speechEnds(samples = new Int16Array(0)) {
      // Kept apart, because somebody may speak again while the model is still busy, and item then
      // names the newer words.
      const item_id = item;
      tell({ type: 'input_audio_buffer.speech_stopped', item_id });
      const transcript = await model.understand(samples);
      await answer(() => model.answer({ heard: transcript, tools }));
      // What was said is written down beside the answer, and often after all of it.
      tell({ type: 'conversation.item.input_audio_transcription.completed', item_id, transcript });
    },
    end() {
      // The peer process ends itself on losing its connection. Calling this twice does no harm,
      // since the second time there is nothing left to disconnect.
      call.isOpen = false;
      if (peer.connected) peer.disconnect();
    },
  };

  async function answer(think: () => Promise<Answer> | Answer): Promise<void> {
    if (response) {
      const message = 'Conversation already has an active response in progress.';
      return void tell({ type: 'error', error: { message } });
    }
    const response_id = newId('resp');
    response = response_id;
    tell({ type: 'response.created', response: { id: response_id } });
    const { say, use = [], failure } = await think();
    // Comparing ids rather than asking whether there is a response matters: if resp_2 was
    // cancelled and resp_5 has begun since, the late result of resp_2 must not be told as part of
    // it. From here on nothing is awaited, so no interruption can come between the events.
    if (response !== response_id) return;
    if (failure) {
      response = undefined;
      const failed = { id: response_id, status: 'failed', status_details: { error: failure } };
      return void tell({ type: 'response.done', response: failed });
    }
    if (say) {
      const item_id = newId('item');
      // The peer plays this at the pace of speech, while the events below go out at once. They say
      // that all was sent, not that all was heard.
      order({ type: 'speak', samples: model.speak(say) });
      // Each piece keeps the space after its word, so "You said: hi." becomes "You ", "said: " and
      // "hi.", which joined give the text again.
      for (const delta of say.match(/\S+\s*/g) ?? [])
        tell({ type: 'response.output_audio_transcript.delta', response_id, item_id, delta });
      tell({ type: 'response.output_audio.done', response_id, item_id });
      tell({ type: 'response.output_audio_transcript.done', response_id, item_id, transcript: say });
    }
    for (const { name, arguments: input } of use) {
      // The same call_id goes into both events, the short one and the whole item.
      const made = { name, call_id: newId('call'), arguments: JSON.stringify(input) };
      const item_id = newId('item');
      tell({ type: 'response.function_call_arguments.done', response_id, item_id, ...made });
      const whole = { id: item_id, type: 'function_call', ...made };
      tell({ type: 'response.output_item.done', response_id, item: whole });
    }
    // Without this, the next response.create would be refused as coming during an active response.
    response = undefined;
    tell({ type: 'response.done', response: { id: response_id, status: 'completed' } });
  }

  function obey(event: Record<string, unknown>): void {
    call.received.push(event);
    if (event.type !== 'response.create') return;
    // Results arrive as events of their own before the response.create, so they are looked up
    // among everything received, and the last one counts. With none so far, found is undefined.
    const results = call.received.flatMap(({ item: made }) => {
      const { type, output } = (made ?? {}) as { type?: string; output?: string };
      return type === 'function_call_output' ? [JSON.parse(output ?? 'null')] : [];
    });
    void answer(() => model.answer({ found: results.at(-1), tools }));
  }

  const described = new Promise<string>(resolve => {
    peer.on('message', (news: FromPeer) => {
      if (news.type === 'answer') resolve(news.sdp);
      else if (news.type === 'message') obey(JSON.parse(news.text));
      else if (news.type === 'loudness') call.loudness.push(news.peak);
      else if (news.type === 'speech-begins') call.speechBegins();
      else if (news.type === 'speech-ends') call.speechEnds(news.samples);
      else call.end();
    });
  });
  order({ type: 'offer', sdp });
  return { call, sdp: await described };
}
