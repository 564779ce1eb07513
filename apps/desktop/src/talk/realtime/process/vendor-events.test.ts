/*
 * Feeds the follower of vendor messages with made-up events and compares what it tells the app and
 * what it sends back. Small builders make the events, and `follow` wraps a fresh follower that
 * writes down both directions as plain lists. The table covers what is told for one run of events
 * each. The last test covers when an answer may be requested; there each step builds on the state
 * left by those before, so their order matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { followVendor } from './vendor-events';

const speech = (item_id: string) => ({ type: 'input_audio_buffer.speech_started', item_id });
const created = (id: string) => ({ type: 'response.created', response: { id } });
const done = (id: string) => ({ type: 'response.done', response: { id } });
/**
 * All pieces share one item, since text adds up by item: 'Hello ' and 'you' are told as 'Hello'
 * and 'Hello you', trimmed only on the way out.
 */
const said = (response_id: string, delta: string) => ({
  type: 'response.output_audio_transcript.delta',
  ...{ response_id, item_id: 'words', delta },
});
/**
 * Two calls with the same `call_id` count as one, so a second tool needs an id of its own.
 */
const called = (response_id: string, input = '{}', call_id = 'c1') => ({
  type: 'response.function_call_arguments.done',
  ...{ response_id, item_id: 'call', call_id, name: 'remind', arguments: input },
});
const spoken = (item_id: string) => ({ type: 'input_audio_buffer.speech_stopped', item_id });
/**
 * Words with a `delta` are a piece to be added, those with a `transcript` the final text that
 * replaces the pieces.
 */
const understood = (item_id: string, words: object) => ({
  type: `conversation.item.input_audio_transcription.${'delta' in words ? 'delta' : 'completed'}`,
  ...{ item_id, ...words },
});
const request = { type: 'response.create' };

function follow() {
  const told: string[] = [];
  const sent: string[] = [];
  const vendor = followVendor({
    // A transcript is noted by its text alone, so its speaker and whether it is final aren't
    // compared.
    tell: event => told.push('text' in event ? event.text : event.type),
    send: message => sent.push(JSON.parse(message).type),
  });
  return {
    ...vendor,
    told,
    sent,
    hears(...events: object[]) {
      for (const event of events) vendor.hear(JSON.stringify(event));
    },
    asks: () => vendor.say(JSON.stringify(request)),
    // The follower strikes the tool off those at work by this `call_id`; the result itself isn't
    // looked at.
    learns: (call_id: string) =>
      vendor.say(JSON.stringify({ type: 'conversation.item.create', item: { call_id } })),
  };
}

for (const [what, events, expected] of [
  [
    'words of an answer add up',
    [speech('1'), created('a'), said('a', 'Hello '), said('a', 'you'), done('a')],
    ['speech-started', 'response-started', 'Hello', 'Hello you', 'response-completed'],
  ],
  [
    'a long answer is written down whole',
    [speech('1'), created('a'), said('a', 'x'.repeat(60_000))],
    ['speech-started', 'response-started', 'x'.repeat(60_000)],
  ],
  [
    'an interrupted answer is heard of no more',
    [speech('1'), created('a'), speech('2'), said('a', 'Well'), called('a'), done('a'), created('b')],
    ['speech-started', 'response-started', 'interrupted', 'speech-started', 'response-started'],
  ],
  [
    'a call that is told twice is made once',
    [
      ...[speech('1'), created('a'), called('a')],
      {
        type: 'response.output_item.done',
        response_id: 'a',
        item: { ...called('a'), type: 'function_call' },
      },
    ],
    ['speech-started', 'response-started', 'tool-call'],
  ],
  [
    'only the end of what is being said counts',
    [speech('1'), spoken('1'), speech('2'), spoken('1'), spoken('2')],
    ['speech-started', 'speech-stopped', 'speech-started', 'speech-stopped'],
  ],
  [
    'of what people say, the last understanding counts',
    [
      speech('1'),
      understood('1', { delta: 'Good ' }),
      understood('1', { delta: 'mourning' }),
      understood('0', { delta: 'Old' }),
      understood('1', { transcript: 'Good morning' }),
    ],
    ['speech-started', 'Good', 'Good mourning', 'Good morning'],
  ],
  [
    'an answer that fails is no answer',
    [speech('1'), created('a'), { type: 'response.done', response: { id: 'a', status: 'failed' } }],
    ['speech-started', 'response-started', 'error'],
  ],
  ['nobody asked for an answer', [created('a'), said('a', 'Hello'), done('a')], []],
  ['what nobody knows is passed over', [{ type: 'toString' }, { type: 7 }, []], []],
] as const)
  test(what, () => {
    const vendor = follow();
    vendor.hears(...events);
    assert.deepEqual(vendor.told, expected);
  });

test('the vendor is asked for an answer only while it makes none', () => {
  const vendor = follow();
  vendor.hears(speech('1'), created('a'), called('a'));
  vendor.learns('c1');
  // Held back, because answer a is still being made.
  vendor.asks();
  assert.deepEqual(vendor.sent, ['conversation.item.create']);
  // One tool was done before the next was asked for.
  vendor.hears(called('a', '{}', 'c2'), done('a'));
  // Answer a is over, but c2 is still at work, so the request waits on.
  assert.equal(vendor.sent.length, 1);
  vendor.learns('c2');
  vendor.asks();
  // `splice` takes the results away, so from here on `sent` holds the one request for an answer.
  assert.deepEqual(vendor.sent.splice(0, 2), ['conversation.item.create', 'conversation.item.create']);
  assert.deepEqual(vendor.sent, ['response.create']);
  // Until it has begun, another one would be refused.
  vendor.asks();
  // The start of answer b clears the held request, so its end sends nothing.
  vendor.hears(created('b'), done('b'));
  assert.equal(vendor.sent.length, 1);
  // It answers speech by itself, and knows then what was found.
  vendor.hears(speech('2'));
  vendor.asks();
  vendor.hears(created('c'), done('c'));
  assert.equal(vendor.sent.length, 1);
});
