/*
 * Checks how a text model turns one neutral conversation into the requests of two kinds of vendor,
 * and their replies back into a text or tool calls. `askWith` stands in for the network: it
 * records each body that the model sends and answers with a reply fixed beforehand. The tests then
 * compare what was recorded, what `generate` returned or the exact message with which it refused.
 * No state is shared between them but the constant conversation, so they can run in any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ProviderAdapter } from '../../protocol/providers';
import { createTextModel, type TextModelMessage, type TextModelRequest } from '.';

/**
 * The `sent` it returns is the array that `json` goes on filling, so look into it after `generate`
 * has settled. The profile has neither address nor credential, because nothing leaves the process.
 */
function askWith(adapter: ProviderAdapter, reply: unknown) {
  const sent: Record<string, unknown>[] = [];
  const provider = {
    async json(_: unknown, path: string, body: object) {
      sent.push({ path, ...body });
      return reply;
    },
  };
  const profile = { id: 'mine', label: 'Mine', adapter, model: 'm' };
  return { model: createTextModel(provider, { role: 'text', profile }), sent };
}

/**
 * Two system messages in a row show whether a vendor gets them joined. The call and its result
 * belong together through the id "c1".
 */
const messages: TextModelMessage[] = [
  { role: 'system', content: 'Be kind.' },
  { role: 'system', content: 'Be short.' },
  { role: 'user', content: 'Tea?' },
  { role: 'assistant', toolCalls: [{ id: 'c1', name: 'brew', arguments: { cups: 1 } }] },
  { role: 'tool', toolCallId: 'c1', name: 'brew', result: { status: 'rejected' } },
];
const request: TextModelRequest = { messages, tools: [] };
const openAiReply = (message: object) => ({ choices: [{ message }] });
/**
 * `input` is unknown so that a test can hand over arguments that are wrong. OpenAI sends them as
 * JSON in a string, hence '{}' and not {} in the cases below.
 */
const openAiCall = (id: string, input: unknown) => ({ id, function: { name: 'brew', arguments: input } });

test('a conversation with a tool reaches either kind of vendor', async () => {
  const openAi = askWith('openai-compatible-text', openAiReply({ content: 'Sorry' }));
  assert.deepEqual(await openAi.model.generate(request), { type: 'text', text: 'Sorry' });
  assert.equal(openAi.sent[0]?.path, '/chat/completions');
  // Skips the two system messages and the user's, which stay separate here. What is left is the
  // call, with its arguments as a JSON string and null for its missing text, and then the result.
  assert.deepEqual((openAi.sent[0]?.messages as unknown[] | undefined)?.slice(3), [
    {
      role: 'assistant',
      content: null,
      tool_calls: [{ id: 'c1', type: 'function', function: { name: 'brew', arguments: '{"cups":1}' } }],
    },
    { role: 'tool', tool_call_id: 'c1', name: 'brew', content: '{"status":"rejected"}' },
  ]);

  const anthropic = askWith('anthropic-text', {
    content: [
      { type: 'text', text: 'Wait' },
      { type: 'tool_use', id: 'c2', name: 'brew', input: {} },
    ],
  });
  // Words beside a call aren't lost: the answer counts as tool calls and carries the text along.
  assert.deepEqual(await anthropic.model.generate(request), {
    type: 'tool-calls',
    toolCalls: [{ id: 'c2', name: 'brew', arguments: {} }],
    text: 'Wait',
  });
  const { system, messages: sent } = anthropic.sent[0] as { system: string; messages: unknown[] };
  // Anthropic takes its system text outside the list of messages, so both are joined with an empty
  // line between them.
  assert.equal(system, 'Be kind.\n\nBe short.');
  const result = {
    type: 'tool_result',
    tool_use_id: 'c1',
    content: '{"status":"rejected"}',
    is_error: true,
  };
  // The tool's result travels as a message of the user, and its status "rejected" is passed on as
  // `is_error`.
  assert.deepEqual(sent.at(-1), { role: 'user', content: [result] });
});

test('a conversation goes on with another vendor, whose messages hold no empty texts', async () => {
  const calls = [{ id: 'c1', name: 'brew', arguments: {} }];
  const { model, sent } = askWith('anthropic-text', { content: [{ type: 'text', text: 'Hi' }] });
  await model.generate({ messages: [{ role: 'assistant', content: '', toolCalls: calls }], tools: [] });
  const call = { type: 'tool_use', id: 'c1', name: 'brew', input: {} };
  // The empty content leaves no text block behind; only the call remains.
  assert.deepEqual(sent[0]?.messages, [{ role: 'assistant', content: [call] }]);
});

// Each row holds the test's name, the adapter, the reply and the exact error. `as const` keeps the
// adapters as literals, which `askWith` requires. The realtime adapter is used for the OpenAI
// rows, so they also show that its text replies are read in that form.
for (const [what, adapter, reply, message] of [
  [
    'two choices',
    'openai-realtime',
    { choices: [{}, {}] },
    'Text model returned an invalid OpenAI response.',
  ],
  ['no words', 'openai-realtime', openAiReply({ content: ' ' }), 'Text model returned no assistant text.'],
  [
    'calls that are no list',
    'openai-realtime',
    openAiReply({ content: 'x', tool_calls: 'brew' }),
    'Text model returned invalid OpenAI tool calls.',
  ],
  [
    'arguments that are a list',
    'openai-realtime',
    openAiReply({ tool_calls: [openAiCall('c', '[]')] }),
    'Text model returned malformed tool-call arguments.',
  ],
  [
    'an id twice',
    'openai-realtime',
    openAiReply({ tool_calls: [openAiCall('c', '{}'), openAiCall('c', '{}')] }),
    'Text model returned missing or duplicate tool-call ids.',
  ],
  [
    'nothing but thoughts',
    'anthropic-text',
    { content: [{ type: 'thinking', thinking: 'Hm.' }] },
    'Text model returned no assistant text.',
  ],
  [
    'a block of another kind',
    'anthropic-text',
    { content: [{ type: 'picture' }] },
    'Text model returned an unsupported Anthropic content block.',
  ],
] as const)
  test(`an answer with ${what} is refused`, () =>
    assert.rejects(askWith(adapter, reply).model.generate(request), { message }));

test('no vendor gets an empty list of tools', async () => {
  for (const [adapter, reply] of [
    ['openai-compatible-text', openAiReply({ content: 'Hi' })],
    ['anthropic-text', { content: [{ type: 'text', text: 'Hi' }] }],
  ] as const) {
    const { model, sent } = askWith(adapter, reply);
    await model.generate(request);
    // Looks for the key itself, since an empty list would still be sent. The first half makes sure
    // that a request was made at all.
    assert.ok(sent[0] && !('tools' in sent[0]), adapter);
  }
});

test('an answer that says it holds no calls is a plain one', async () => {
  // Both an empty list and null mean no calls, unlike the string in the table above, which is
  // refused.
  for (const calls of [[], null]) {
    const { model } = askWith('openai-compatible-text', openAiReply({ content: 'Hi', tool_calls: calls }));
    assert.deepEqual(await model.generate(request), { type: 'text', text: 'Hi' });
  }
});

test('an answer holds none of what a model thought before it', async () => {
  const thoughts = '<think>\nThey greet me.\n</think>\n\n';
  const ask = (content: string) =>
    askWith('openai-compatible-text', openAiReply({ content })).model.generate(request);
  // Only the thoughts at the start go, together with the blank lines after them. The later
  // "<think>" is part of the answer and stays.
  assert.deepEqual(await ask(`${thoughts}Hi, <think> is a tag.`), {
    type: 'text',
    text: 'Hi, <think> is a tag.',
  });
  // Once the thoughts are cut nothing is left, and that is refused like any answer without words.
  await assert.rejects(ask(thoughts), { message: 'Text model returned no assistant text.' });
  const blocks = [
    { type: 'thinking', thinking: 'They greet me.' },
    { type: 'text', text: 'Hi' },
  ];
  const anthropic = askWith('anthropic-text', { content: blocks });
  assert.deepEqual(await anthropic.model.generate(request), { type: 'text', text: 'Hi' });
});

test('what is too long or no plain data is never sent', async () => {
  const { model, sent } = askWith('anthropic-text', {});
  // The content alone is 262,144 characters, before the rest of the request is added.
  const long = [{ role: 'user' as const, content: 'x'.repeat(256 * 1024) }];
  await assert.rejects(model.generate({ messages: long, tools: [] }), {
    message: 'Text model request is too large.',
  });
  // `JSON.stringify` would quietly turn NaN into null, and the vendor would get a result that the
  // tool never gave.
  const odd = [{ role: 'tool' as const, toolCallId: 'c', name: 'brew', result: { cups: Number.NaN } }];
  await assert.rejects(model.generate({ messages: odd, tools: [] }), {
    message: 'Text model request contains malformed tool result.',
  });
  // Covers both requests above: each was refused before `json` was called, so the empty reply was
  // never read.
  assert.deepEqual(sent, []);
});
