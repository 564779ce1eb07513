/** Talks with the whole assistant. Only the model, the plugins and the pet are stand-ins. */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { findUnansweredQuestion, type PetAssistantConversationSnapshot } from '../../protocol/conversation';
import { applyChange, type ConversationChange, findChange } from '../../protocol/conversation-change';
import { pack, unpack } from '../../protocol/parcel';
import { defaultPetAssistantPersonality } from '../../protocol/personality';
import type { TalkEvent, TalkSnapshot } from '../../protocol/talk';
import { createTestLog } from '../log/testing';
import { ProviderError } from '../providers';
import { until } from '../testing';
import { createPetAssistant, type PetAssistantDeps } from '.';
import type { FeedbackPet } from './feedback';

/**
 * Only those parts of a request that the tests look at. `content` is null where a message carries
 * tool calls and no words.
 */
interface Request {
  messages: { role: string; content: string | null; tool_calls?: unknown[] }[];
  tools: { function: { name: string } }[];
}
type Reply = { content: string | null; tool_calls?: object[] };
/**
 * `run` resolves to what a plugin hands back: `{ ok: true, result }` or `{ ok: false, error }`, as
 * `started` and `refusing` make them.
 */
type Capability = { id: string; run(input: unknown): Promise<object> };

const saying = (content: string): Reply => ({ content });
/**
 * Counts across the whole file, so two calls share an id only where a test passes the same one
 * itself.
 */
let calls = 0;
/**
 * The default id is worked out only when none is given. Tests of reused ids pass their own, such
 * as 'a' twice in one turn or 'call-0' in two turns.
 */
const calling = (name: string, input: object = {}, id = `call-${++calls}`): Reply => ({
  content: null,
  tool_calls: [{ id, function: { name, arguments: JSON.stringify(input) } }],
});

interface Options {
  userDataPath?: string;
  /** Of the plugin `timers`. */
  capabilities?: Capability[];
  /** Answers each request in turn; the last one answers all others too. */
  replies?: (Reply | Promise<Reply>)[];
  /**
   * Stands in for the lookup of the model's profile. It can only reject, which is how tests take
   * the model away; without it, a working profile is found.
   */
  snapshot?(): Promise<never>;
  panel?: 'collapsed' | 'expanded-chat';
  isNotStarted?: true;
}

/**
 * Builds a real assistant around a scripted model, recording plugins and a recording pet, and
 * starts it unless told not to. What it returns merges the assistant with its conversation, plus
 * the arrays that fill up while a turn runs. Those arrays are live, so a test may take them out
 * once and read them later.
 */
async function startAssistant(t: TestContext, options: Options = {}) {
  const { capabilities = [], replies = [saying('Hi')], panel = 'collapsed' } = options;
  const userDataPath = options.userDataPath ?? mkdtempSync(join(tmpdir(), 'burrowly-assistant-'));
  // Only a folder made here is removed here. One that was passed in belongs to an earlier
  // assistant of the same test, whose own clean-up takes it away.
  if (!options.userDataPath) t.after(() => rmSync(userDataPath, { recursive: true }));
  const requests: Request[] = [];
  const signals: (AbortSignal | undefined)[] = [];
  const shown: unknown[][] = [];
  const { log, lines } = createTestLog();
  // Does nothing until the assistant registers its listener through `onRecovery`, which happens
  // while it is being created.
  let recover = () => {};
  // Entries are made once and looked up by capability object, so listing twice gives the same
  // entry objects.
  const entries = new Map(
    capabilities.map(capability => [
      capability,
      {
        pluginId: 'timers',
        capability: {
          id: capability.id,
          description: `Does ${capability.id}`,
          inputSchema: { type: 'object' },
        },
        handle: capability,
      },
    ]),
  );
  const profile = { id: 'mine', label: 'Mine', adapter: 'openai-compatible-text', model: 'tiny' };
  const deps = {
    log,
    userDataPath,
    state: {
      getAppStateSnapshot: () => ({
        preferences: { personality: defaultPetAssistantPersonality },
        pets: { installed: [] },
      }),
    },
    providers: {
      onRecovery: (listener: () => void) => void (recover = listener),
      operations: {
        snapshot: options.snapshot ?? (async () => ({ role: 'text', profile })),
        async json(_: unknown, __: string, body: Request, { signal }: { signal?: AbortSignal } = {}) {
          // Recorded before the reply is awaited, so a test can wait for `requests.length` to grow
          // and then act while the model still thinks. It also makes `requests.length - 1` the
          // index of this very request when its reply is picked.
          requests.push(body);
          signals.push(signal);
          return { choices: [{ message: await (replies[requests.length - 1] ?? replies.at(-1)) }] };
        },
      },
    },
    plugins: {
      assistantCapabilities: {
        // Reads the test's own array at the time of the call. A test that sets
        // `capabilities.length = 0` thus takes the plugin away from a running assistant; a copy
        // made earlier would keep it alive.
        list: () => capabilities.map(capability => entries.get(capability)),
        execute: ({ run }: Capability, input: unknown) => run(input),
      },
    },
    defaultPet: new Proxy({} as Record<string, unknown>, {
      get: (_, name) =>
        name === 'getDefaultPetPanelState'
          ? () => panel
          : (...args: unknown[]) => shown.push([name, ...args]),
    }),
  };
  const assistant = createPetAssistant(deps as unknown as PetAssistantDeps);
  const { conversation } = assistant;
  // `told` is the last snapshot a change was worked out from, `heard` is what a listener has
  // pieced together from the changes alone. Both start from the same snapshot, since a change can
  // only be applied to the state it was made against.
  let told = conversation.getSnapshot();
  let heard = told;
  let longestChange = 0;
  conversation.subscribe(() => {
    // Goes through `pack` and `unpack` as it would on the way to a page, so whatever doesn't
    // survive that trip shows up in every test that reads `getSnapshot`.
    const change = pack(findChange(told, conversation.getSnapshot()));
    told = conversation.getSnapshot();
    longestChange = Math.max(longestChange, change.text.length);
    heard = applyChange(heard, unpack(change) as ConversationChange) ?? assert.fail('a change was missed');
  });
  if (!options.isNotStarted) await assistant.startPetAssistantHost();
  return {
    ...assistant,
    ...conversation,
    /** As far as a page knows that hears each change. */
    getSnapshot: () => heard,
    // A function, as the number is still growing; the bare value would be frozen at what it was
    // when the assistant started.
    longestChange: () => longestChange,
    requests,
    signals,
    shown,
    lines,
    userDataPath,
    // Wrapped rather than passed on, so that it calls whatever listener `recover` holds at that
    // time.
    recover: () => recover(),
  };
}

/** How long the first words in a bubble are to stay. */
const staying = (shown: unknown[][]) =>
  shown.find(([what]) => what === 'sayToUser')?.[2] as Parameters<FeedbackPet['sayToUser']>[1];

/** The first words in a bubble, and the reaction with them. */
const saidBy = (shown: unknown[][]) =>
  ['sayToUser', 'setDefaultPetVoiceTerminalFeedback'].map(
    wanted => shown.find(([what]) => what === wanted)?.[1],
  );

/**
 * Puts messages and tool calls into one list in their order, a call as its name and status, such
 * as 'timers_start: completed'.
 */
const textsOf = ({ items }: PetAssistantConversationSnapshot) =>
  items.map(item => (item.kind === 'message' ? item.text : `${item.toolName}: ${item.status}`));
const started = async () => ({ ok: true, result: { started: true } });
/**
 * Gives back a function that can serve as a capability's `run`. `more` is spread last and adds to
 * the error, as `missingInformation` does.
 */
const refusing =
  (stage: string, more = {}) =>
  async () => ({
    ok: false,
    error: { stage, message: 'No', ...more },
  });

// Both capability ids would read `timers_start_timer` as tool names, so each gets an ending of its
// own. With a single capability `start`, as in the other tests, the name is plainly
// `timers_start`.
test('a pet sets a timer and says so, in the bubble and in the panel', async t => {
  const asked: unknown[] = [];
  const run = async (input: unknown) => {
    asked.push(input);
    return started();
  };
  const { sendTypedMessage, getSnapshot, requests, shown } = await startAssistant(t, {
    capabilities: [
      { id: 'start.timer', run },
      { id: 'start-timer', run },
    ],
    replies: [calling('timers_start_timer_9edba643', { minutes: 5 }), saying('It **runs**.')],
  });
  assert.equal((await sendTypedMessage('Five minutes, please')).status, 'completed');
  assert.deepEqual(asked, [{ minutes: 5 }]);
  assert.deepEqual(
    requests[0]?.tools.map(tool => tool.function.name),
    ['timers_start_timer_9edba643', 'timers_start_timer_c402c9c4'],
  );
  // The model sees a `status` in place of the plugin's `ok`, next to the untouched result.
  assert.equal(requests[1]?.messages.at(-1)?.content, '{"status":"completed","result":{"started":true}}');
  assert.deepEqual(textsOf(getSnapshot()), [
    'Five minutes, please',
    'timers_start_timer_9edba643: completed',
    'It **runs**.',
  ]);
  // The pet works only between two spells of thinking: one before the tool call and one after it.
  // The closing undefined takes the activity away again.
  assert.deepEqual(
    shown.filter(([what]) => what === 'setDefaultPetVoiceActivity').map(([, reaction]) => reaction),
    ['thinking', 'working', 'thinking', 'thinking', undefined],
  );
  // The bubble shows plain text, so the asterisks are gone there, while the panel above keeps
  // them.
  assert.deepEqual(saidBy(shown), ['It runs.', undefined]);
});

// Each row is a way for a call to fail, with the sentence added to the model's words and the pet's
// reaction. Where `run` is undefined, no capability is offered at all, so the model calls a name
// that nobody knows. A refused input is known not to have worked; a plugin that ended midway
// leaves it open.
for (const [what, run, said, reaction] of [
  ['that isn’t there', undefined, "I couldn't complete that.", 'error'],
  [
    'that lacks something',
    refusing('input', { missingInformation: true }),
    'I need more information to finish that.',
    'waiting',
  ],
  ['that is refused', refusing('input'), "This didn't work: “Does start”.", 'error'],
  [
    'whose plugin ends meanwhile',
    refusing('lifecycle'),
    "I can't tell whether this worked: “Does start”.",
    'error',
  ],
] as const)
  test(`what a model says of something ${what} isn’t all that people and model hear`, async t => {
    const { sendTypedMessage, shown, archive, getSnapshot, requests } = await startAssistant(t, {
      capabilities: run ? [{ id: 'start', run }] : [],
      replies: [calling('timers_start'), saying('All done!')],
    });
    // The model claims success in all four cases. The added sentence has to reach the bubble, the
    // panel, the archive and the model's own memory alike, or the next turn would build on the
    // false claim. Only the bubble joins the two with a single line break.
    await sendTypedMessage('Start');
    const words = `All done!\n\n${said}`;
    assert.deepEqual(saidBy(shown), [`All done!\n${said}`, reaction]);
    assert.equal(textsOf(getSnapshot()).at(-1), words);
    assert.equal(archive.list().at(-1)?.text, words);
    await sendTypedMessage('Really?');
    // The last message is the new question, so the one before it is the earlier answer as the
    // model is reminded of it.
    assert.equal(requests.at(-1)?.messages.at(-2)?.content, words);
  });

test('nobody hears of a mistake that the model has mended', async t => {
  // Taken from the front one by one: the first call is refused, the second works. Since the second
  // one succeeds, neither the added sentence nor an error reaction is left.
  const answers = [refusing('input'), started];
  const { sendTypedMessage, shown } = await startAssistant(t, {
    capabilities: [{ id: 'start', run: () => answers.shift()!() }],
    replies: [
      calling('timers_start', { minutes: 'five' }),
      calling('timers_start', { minutes: 5 }),
      saying('It runs.'),
    ],
  });
  await sendTypedMessage('Start');
  assert.deepEqual(saidBy(shown), ['It runs.', undefined]);
});

/**
 * Every call has other minutes and a fresh id, so neither the rule on repeated calls nor the one
 * on reused ids stops the model before the limit under test.
 */
const startTimes = (count: number) =>
  Array.from({ length: count }, (_, minutes) => calling('timers_start', { minutes }));
// The number in each row is how often the plugin may run before the turn is stopped. The order of
// keys doesn't make a call different, so `{ a: 1, b: 2 }` and `{ b: 2, a: 1 }` count as two of the
// same, and the third is stopped before it runs. Of nine steps, eight run. Of seventeen calls in a
// single reply, none does, since they are counted before the first begins.
for (const [what, replies, runs, reason] of [
  [
    'asks for the same a third time',
    [
      { a: 1, b: 2 },
      { b: 2, a: 1 },
      { a: 1, b: 2 },
    ].map(input => calling('timers_start', input)),
    2,
    'Assistant repeated-call limit reached.',
  ],
  ['never comes to an end', startTimes(9), 8, 'Assistant step limit reached.'],
  [
    'wants too much at once',
    [{ content: null, tool_calls: startTimes(17).flatMap(reply => reply.tool_calls ?? []) }],
    0,
    'Assistant tool-call limit reached.',
  ],
  [
    'mixes its calls up',
    [calling('timers_start', { minutes: 1 }, 'a'), calling('timers_start', { minutes: 2 }, 'a')],
    1,
    'Tool-call id was reused in this turn.',
  ],
  ['tells a novel', [saying('x'.repeat(16 * 1024 + 1))], 0, 'Assistant final response is too large.'],
] as [string, Reply[], number, string][])
  test(`a model that ${what} is stopped`, async t => {
    let ran = 0;
    const run = () => {
      ran++;
      return started();
    };
    const { sendTypedMessage, lines, getSnapshot, archive } = await startAssistant(t, {
      capabilities: [{ id: 'start', run }],
      replies,
    });
    // Whoever sent the message gets one general sentence; the precise reason is found only in the
    // log.
    const { status, error } = await sendTypedMessage('Go');
    assert.deepEqual([status, error, ran], ['failed', 'Pet Assistant turn failed.', runs]);
    assert.equal(
      lines.find(({ message }) => message === 'Pet Assistant turn failed')?.fields?.reason,
      reason,
    );
    assert.equal(getSnapshot().activity, 'failed');
    // A failed turn leaves nothing in the archive, not even the question.
    assert.deepEqual(archive.list(), []);
  });

test('whoever cancels while a plugin is at work hears nothing more of it', async t => {
  let finish = (_: object) => {};
  const run = () => new Promise<object>(resolve => (finish = resolve));
  const { sendTypedMessage, cancelTypedTurn, subscribe, getSnapshot, shown, requests } = await startAssistant(
    t,
    { capabilities: [{ id: 'start', run }], replies: [calling('timers_start')] },
  );
  subscribe(() => {
    // Put off until after the current notification, so the turn isn't cancelled from inside its
    // own listener and the plugin has been called by then.
    if (getSnapshot().activity === 'acting') setImmediate(cancelTypedTurn);
  });
  assert.equal((await sendTypedMessage('Go')).status, 'cancelled');
  const last = getSnapshot();
  // The plugin had begun and nobody waited for its end, so whether it worked can't be known.
  // Neither 'completed' nor 'failed' would be true.
  assert.deepEqual(textsOf(last), ['Go', 'timers_start: indeterminate']);
  finish(await started());
  // Lets everything that hangs on the late result run first; without this pause the checks below
  // would pass before anything could go wrong.
  await new Promise(setImmediate);
  // Compares the object itself. `heard` is replaced only when the conversation notifies its
  // listeners, so the same object means there was no further change.
  assert.equal(getSnapshot(), last);
  assert.equal(requests.length, 1);
  assert.ok(!shown.some(([what]) => what === 'sayToUser'));
});

test('what a plugin has done stays done for whoever cancels after it', async t => {
  const { sendTypedMessage, cancelTypedTurn, getSnapshot, requests } = await startAssistant(t, {
    capabilities: [{ id: 'start', run: started }],
    replies: [calling('timers_start'), new Promise(() => {})],
  });
  const turn = sendTypedMessage('Go');
  // The second request carries the plugin's result, so by now the call has ended. Cancelling
  // earlier would give the indeterminate case of the test before.
  await until(() => requests.length === 2);
  cancelTypedTurn();
  assert.equal((await turn).status, 'cancelled');
  assert.deepEqual(textsOf(getSnapshot()), ['Go', 'timers_start: completed']);
});

test('whoever cancels while the model thinks pays for no more of it', async t => {
  let answer = (_: Reply) => {};
  // The second reply is there so that a wrongly continued turn would get an answer and show itself
  // in the number of requests.
  const { sendTypedMessage, cancelTypedTurn, requests, signals, getSnapshot } = await startAssistant(t, {
    replies: [new Promise(resolve => (answer = resolve)), saying('More')],
  });
  const turn = sendTypedMessage('Go');
  await until(() => requests.length === 1);
  assert.equal(signals[0]?.aborted, false);
  cancelTypedTurn();
  // Checked right after the call, with nothing awaited in between: the model's request is aborted
  // at once, not when the turn settles.
  assert.equal(signals[0]?.aborted, true);
  assert.equal((await turn).status, 'cancelled');
  // A late reply that asks for a tool is the telling case, as obeying it would lead to a second
  // request.
  answer(calling('timers_start'));
  await new Promise(setImmediate);
  assert.deepEqual([requests.length, textsOf(getSnapshot())], [1, ['Go']]);
});

test('a plugin that went while the model thought does nothing more', async t => {
  const capabilities = [{ id: 'start', run: () => assert.fail('it is gone') }];
  let answer = (_: Reply) => {};
  const { sendTypedMessage, requests } = await startAssistant(t, {
    capabilities,
    replies: [new Promise(resolve => (answer = resolve)), saying('That went')],
  });
  const turn = sendTypedMessage('Go');
  await until(() => requests.length === 1);
  // The tool was in the request the model is answering, so the call itself is well formed; what it
  // names has to be looked up again before it is run. The model is told, and the turn still
  // completes.
  capabilities.length = 0;
  answer(calling('timers_start'));
  assert.equal((await turn).status, 'completed');
  assert.match(String(requests[1]?.messages.at(-1)?.content), /no longer active/);
});

test('nothing is asked of a model before the assistant is ready', async t => {
  const { sendTypedMessage, turns, requests } = await startAssistant(t, { isNotStarted: true });
  await assert.rejects(sendTypedMessage('Hello'), { message: 'Pet Assistant is still starting.' });
  // Throws straight away, while the typed message gives a rejected promise. The method is handed
  // over bare, so it must work without `this`.
  assert.throws(turns.openRealtimeSession, { message: 'Pet Assistant is still starting.' });
  assert.equal(requests.length, 0);
});

test('the end of the program ends a turn, and no other begins', async t => {
  const assistant = await startAssistant(t, { replies: [new Promise<never>(() => {})] });
  const turn = assistant.sendTypedMessage('Go');
  // The refused second message leaves the first turn running, which ends only with the stop below.
  await assert.rejects(assistant.sendTypedMessage('And'), {
    message: 'A typed conversation turn is already active.',
  });
  await assistant.stopPetAssistantHost();
  assert.equal((await turn).status, 'cancelled');
  await assert.rejects(assistant.sendTypedMessage('More'), { message: 'Pet Assistant service is stopped.' });
});

test('without a model, people see what they wrote and hear what is missing', async t => {
  const { sendTypedMessage, getSnapshot, shown, recover } = await startAssistant(t, {
    // The code on the error tells a missing model from other failures; the test on the locked key
    // uses a plain error and gets another explanation.
    snapshot: () => Promise.reject(new ProviderError('text provider is disabled.', 'provider.disabled')),
  });
  await sendTypedMessage('Hello');
  assert.deepEqual(textsOf(getSnapshot()), ['Hello']);
  assert.match(getSnapshot().terminal?.explanation ?? '', /without a model/);
  assert.match(String(saidBy(shown)[0]), /without a model/);
  // The bubble comes with a signal that takes it away early. It is still open here, and `recover`
  // aborts it because the words are about the model.
  const { isOfModel, stays, signal } = staying(shown) ?? {};
  assert.deepEqual([isOfModel, stays, signal?.aborted], [true, undefined, false]);
  recover();
  assert.equal(signal?.aborted, true, 'nobody is sent to mend what works');
});

test('whoever goes on to the next question has done with the last answer', async t => {
  let answer = (_: Reply) => {};
  const { sendTypedMessage, shown, requests } = await startAssistant(t, {
    replies: [saying('Hi'), new Promise(resolve => (answer = resolve))],
  });
  await sendTypedMessage('Hello');
  // `staying` finds the first words that were shown, so this remains the signal of the first
  // answer even after the second turn.
  const { signal } = staying(shown) ?? {};
  assert.equal(signal?.aborted, false);
  const next = sendTypedMessage('And now?');
  await until(() => requests.length > 1);
  assert.equal(signal?.aborted, true);
  answer(saying('Tea'));
  await next;
});

// The two sides of the limit: at 9,000 milliseconds the answer's bubble goes as usual, at exactly
// 10,000 it is already marked to stay.
for (const [seconds, stays] of [
  [9, undefined],
  [10, true],
] as const)
  test(`an answer after ${seconds} seconds ${stays ? 'waits for whoever looks elsewhere' : 'goes'}`, async t => {
    // Only the clock is replaced. Timers and `setImmediate` stay real, or waiting for the request
    // below would never end.
    t.mock.timers.enable({ apis: ['Date'] });
    let answer = (_: Reply) => {};
    const { sendTypedMessage, shown, requests, recover } = await startAssistant(t, {
      replies: [new Promise(resolve => (answer = resolve))],
    });
    const turn = sendTypedMessage('Hello');
    // The turn has to have begun before the clock moves, or the seconds wouldn't count towards it.
    await until(() => requests.length > 0);
    t.mock.timers.tick(seconds * 1000);
    answer(saying('Hi'));
    await turn;
    // A recovered model clears only words about a missing model. This is an ordinary answer, so
    // its signal stays open.
    recover();
    assert.equal(staying(shown)?.stays, stays);
    assert.equal(staying(shown)?.signal?.aborted, false);
  });

test('nobody is told to choose a model whose key is only locked away', async t => {
  const { sendTypedMessage, getSnapshot } = await startAssistant(t, {
    snapshot: () => Promise.reject(new Error('Secret storage encryption is unavailable on this system.')),
  });
  await sendTypedMessage('Hello');
  assert.match(getSnapshot().terminal?.explanation ?? '', /keyring/);
});

type Assistant = Awaited<ReturnType<typeof startAssistant>>;

// Being killed is played by doing nothing: the first assistant is simply left hanging, and all
// that the next one can know is what was already on the disk. Stopping also cancels the turn, yet
// must keep the question, which a person's own cancelling must not.
for (const [what, end, comesBack] of [
  ['the program was killed', () => {}, true],
  ['the program was quit', (assistant: Assistant) => assistant.stopPetAssistantHost(), true],
  ['its person no longer wanted to know', (assistant: Assistant) => assistant.cancelTypedTurn(), false],
] as const)
  test(`a question without an answer ${comesBack ? 'comes back' : 'stays away'} once ${what}`, async t => {
    const first = await startAssistant(t, { replies: [saying('Tea'), new Promise(() => {})] });
    // An answered question comes first, to show that only the open one returns to the panel.
    await first.sendTypedMessage('Tea or coffee?');
    const turn = first.sendTypedMessage('Why is it red?');
    await end(first);
    const { userDataPath } = first;
    const next = await startAssistant(t, { userDataPath });
    assert.deepEqual(textsOf(next.getSnapshot()), comesBack ? ['Why is it red?'] : []);
    // What was done for it may have been done.
    assert.deepEqual(next.requests, []);
    if (!comesBack) return;
    assert.equal(findUnansweredQuestion(next.getSnapshot()), 'Why is it red?');
    await next.sendTypedMessage('Why is it red?');
    // Asking it again answers the question that came back instead of adding a second copy.
    assert.deepEqual(textsOf(next.getSnapshot()), ['Why is it red?', 'Hi']);
    // Once answered, the question is no longer open, so a third start shows an empty panel.
    const last = await startAssistant(t, { userDataPath });
    assert.deepEqual(textsOf(last.getSnapshot()), []);
    // Not awaited: after a kill, the model never replies and nobody cancels, so this promise never
    // settles.
    void turn;
  });

// In the second row, the reused id 'a' makes the turn fail on its second step.
for (const [how, replies, reactions] of [
  ['the answer', [saying('Hi')], []],
  ['why there is none', [calling('gone', {}, 'a'), calling('gone', {}, 'a')], ['error']],
] as const)
  test(`an open panel tells ${how} itself`, async t => {
    const { sendTypedMessage, shown } = await startAssistant(t, {
      panel: 'expanded-chat',
      replies: [...replies],
    });
    await sendTypedMessage('Hello');
    assert.ok(!shown.some(([what]) => what === 'sayToUser'));
    const shows = shown.filter(([what]) => what === 'applyExternalPetReaction');
    // The pet may still pull a face at a failure, but without words, since the panel already has
    // them.
    assert.deepEqual(
      shows.map(([, reaction, how]) => [reaction, how]),
      reactions.map(reaction => [reaction, { showMessage: false }]),
    );
  });

test('what is no message is refused, and the next one is answered', async t => {
  const { sendTypedMessage, requests, getSnapshot } = await startAssistant(t);
  await assert.rejects(sendTypedMessage(' \n'), { message: /must not be empty/ });
  // The limit counts bytes. An 'é' takes two in UTF-8, so 32 × 1024 of them make 65,536 bytes and
  // are accepted below, while one more makes 65,538 and is refused.
  await assert.rejects(sendTypedMessage('é'.repeat(32 * 1024 + 1)), { message: /too large/ });
  assert.deepEqual([requests, getSnapshot().items], [[], []]);
  assert.equal((await sendTypedMessage('é'.repeat(32 * 1024))).status, 'completed');
});

test('a vendor’s model that hears people itself gets one thing done after the other, and all of it is remembered', async t => {
  const ran: unknown[] = [];
  // Holds the end of the call that began last. As calls run one after the other, that is the one
  // at work, and the next call replaces it.
  let finish = (_: object) => {};
  const run = (input: unknown) => {
    ran.push(input);
    return new Promise<object>(resolve => {
      finish = resolve;
    });
  };
  const { turns, archive, getSnapshot, sendTypedMessage, requests, stopPetAssistantHost } =
    await startAssistant(t, { capabilities: [{ id: 'start', run }] });
  const { tools, instructions, beginTurn } = turns.openRealtimeSession();
  assert.deepEqual(
    tools.map(({ name }) => name),
    ['timers_start'],
  );
  assert.match(instructions, /never claim an action succeeded/);
  const turn = beginTurn('call-1');
  const use = (minutes: number) =>
    turn.executeToolCall({ id: `tool-${minutes}`, name: 'timers_start', arguments: { minutes } });
  // Both are asked for at once, without waiting. What people said is recorded only afterwards, and
  // still has to stand before the calls in the panel.
  const results = [use(1), use(2)];
  // What people have said may be understood later than what they want.
  turn.recordTranscript('user', 'Two timers');
  await until(() => ran.length > 0);
  // Gives the second call the chance to begin too early, before the check that only the first has.
  await new Promise(setImmediate);
  assert.deepEqual(ran, [{ minutes: 1 }]);
  finish(await started());
  // `finish` belongs to the first call until the second has begun; resolving too soon would end
  // the first twice and leave the second hanging.
  await until(() => ran.length > 1);
  finish(await refusing('execution')());
  assert.deepEqual(
    (await Promise.all(results)).map(({ status }) => status),
    ['completed', 'indeterminate'],
  );
  turn.recordTranscript('assistant', 'Both run.');
  // One of the two calls has no certain outcome, so one sentence is missing from what the voice
  // said. It comes back in `missed` and is also added to the response that is kept.
  const { response, missed } = turn.complete('Both run.');
  assert.match(response ?? '', /^Both run\.\n\n./);
  assert.equal(missed?.length, 1);
  assert.deepEqual(textsOf(getSnapshot()), [
    ...['Two timers', 'timers_start: completed', 'timers_start: indeterminate', response],
  ]);
  // The archive keeps what was said and leaves out the tool calls, which the panel shows.
  const kept = ['Two timers', response];
  assert.deepEqual(
    archive.list().map(({ text }) => text),
    kept,
  );

  // Of what a voice has said, nobody may have written down a word.
  const spoken = beginTurn('call-1b').complete('It is ten.');
  assert.deepEqual([spoken.status, spoken.response], ['completed', 'It is ten.']);

  const next = beginTurn('call-2');
  next.recordTranscript('user', 'One more');
  // The id 'tool-1' was used in the first turn already. That is allowed, since ids must differ
  // only within a turn.
  void next.executeToolCall({ id: 'tool-1', name: 'timers_start', arguments: {} });
  await until(() => ran.length > 2);
  assert.equal(next.cancel().status, 'cancelled');
  assert.equal(textsOf(getSnapshot()).at(-1), 'timers_start: indeterminate');
  // Still two: neither the turn without a transcript nor the cancelled one has added to the
  // archive.
  assert.equal(archive.list().length, kept.length);

  await sendTypedMessage('Thanks');
  // Shortens each message after the leading one to a line: role, content or tool status, and
  // number of tool calls. Nulls and zeros are filtered out, so an assistant message without words
  // and with one call becomes 'assistant 1'. Each call is followed by its own result, and the
  // cancelled 'One more' is absent.
  const heard = requests[0]!.messages
    .slice(1)
    .map(({ role, content, tool_calls = [] }) =>
      [role, role === 'tool' ? JSON.parse(content!).status : content, tool_calls.length]
        .filter(Boolean)
        .join(' '),
    );
  assert.deepEqual(heard, [
    'user Two timers',
    ...['assistant 1', 'tool completed', 'assistant 1', 'tool indeterminate'],
    `assistant ${response}`,
    'user Thanks',
  ]);
  await stopPetAssistantHost();
  assert.throws(turns.openRealtimeSession, { message: 'Pet Assistant service is stopped.' });
});

test('of a long conversation, the page shows the latest, and the model hears what fits', async t => {
  const { sendTypedMessage, getSnapshot, userDataPath, longestChange } = await startAssistant(t, {
    replies: [saying('"'.repeat(16 * 1024))],
  });
  for (let at = 0; at < 101; at++) await sendTypedMessage(`Question ${at}`);
  const { items } = getSnapshot();
  // 101 turns make 202 items, of which the oldest two, 'Question 0' and its answer, have dropped
  // out.
  assert.equal(items.length, 200);
  assert.equal(textsOf(getSnapshot())[0], 'Question 1');
  // Leaves room for one packed answer and a little around it. A change that carried two answers,
  // let alone the whole conversation, would be far longer.
  assert.ok(longestChange() < 33 * 1024, 'only what is new is told');

  const next = await startAssistant(t, { userDataPath });
  await next.sendTypedMessage('And?');
  // Without the leading message and the new question, this is what the model is reminded of: at
  // least two turns, starting with a question and ending with the newest answer.
  const earlier = next.requests[0]!.messages.slice(1, -1);
  assert.ok(earlier.length >= 4 && earlier.length < 12, String(earlier.length));
  assert.equal(earlier[0]?.role, 'user');
  assert.equal(earlier.at(-2)?.content, 'Question 100');
});

test('people and their pet still talk while what they say can’t be kept', async t => {
  const { sendTypedMessage, userDataPath, requests, lines } = await startAssistant(t);
  const path = join(userDataPath, 'burrowly-conversation-history.json');
  // Removal throws if the file isn't there, so this also relies on the start having written it. A
  // folder with something in it then takes its place, which can't be overwritten as a file can.
  rmSync(path);
  mkdirSync(join(path, 'in the way'), { recursive: true });
  for (const text of ['One', 'Two']) assert.equal((await sendTypedMessage(text)).status, 'completed');
  // The second request still has the first exchange, so the running conversation doesn't depend on
  // the disk.
  assert.deepEqual(
    requests[1]?.messages.slice(1).map(({ content }) => content),
    ['One', 'Hi', 'Two'],
  );
  assert.ok(lines.some(({ message }) => message === 'Pet Assistant conversation archive write failed'));
});

test('the pet shows each step of a spoken turn, and its words once they are heard', async t => {
  const { feedback, turns, shown, applyVoiceTranscript, getSnapshot } = await startAssistant(t, {
    capabilities: [{ id: 'start', run: refusing('execution') }],
    replies: [saying('**Hi**'), calling('timers_start'), saying('It runs')],
  });
  const hear = (event: object) => feedback.hearTalk({ sequence: 1, ...event } as TalkEvent);
  const step = (turnId: string, activity: TalkSnapshot['activity'], status = 'active') =>
    hear({ type: 'snapshot', snapshot: { status, activity, turnId } });
  // Empties the list as it reads, so each check sees only what came since the one before, and
  // leftovers of an earlier step make the next check fail.
  const shownNow = () => shown.splice(0).map(([what, value]) => `${what} ${value}`);
  const voice = 'setDefaultPetVoiceActivity';
  step('none', null, 'ended');
  assert.deepEqual(shownNow(), []);

  // Plays one spoken turn up to its heard words. After `startTurn` has the whole answer, the pet
  // has shown only its two activities; words and verdict come with the final transcript. The
  // shared `turnId` ties the events of the talk to the assistant's turn.
  const answer = async (turnId: string, text: string) => {
    for (const activity of ['listening', 'thinking'] as const) step(turnId, activity);
    await turns.startTurn('Hello', new AbortController().signal, turnId);
    assert.deepEqual(shownNow(), [`${voice} waiting`, `${voice} thinking`]);
    hear({ type: 'transcript', turnId, speaker: 'assistant', kind: 'final', text });
    const [status, said, ...others] = shownNow();
    assert.deepEqual([status, others.length], ['applyExternalPetStatusReaction undefined', 1]);
    return [said, others[0]];
  };
  // The answer exists but can't be spoken. After a good turn this is news and gets a bubble; after
  // one that already ended in an error it adds nothing.
  const silent = (turnId: string) => hear({ type: 'error', turnId, scope: 'synthesis', message: 'No voice' });
  assert.deepEqual(await answer('one', '**Hi**'), [
    'sayToUser Hi',
    'setDefaultPetVoiceTerminalFeedback undefined',
  ]);
  silent('one');
  assert.deepEqual(shownNow(), ['sayToUser No voice']);
  // Shows nothing more, or the first check within the next `answer` would find it.
  hear({ type: 'turn-settled', turnId: 'one', outcome: 'failed' });

  const [said, verdict] = await answer('two', 'It runs');
  // The call failed, so the bubble goes on after the model's words and the verdict is an error,
  // though the model said that it runs.
  assert.doesNotMatch(String(said), /runs$/);
  assert.equal(verdict, 'setDefaultPetVoiceTerminalFeedback error');
  // They know it by now.
  silent('two');
  hear({ type: 'turn-settled', turnId: 'two', outcome: 'completed' });
  assert.deepEqual(shownNow(), []);

  step('three', 'thinking');
  for (const [text, isPartial] of [
    ['How', true],
    ['How are you?', false],
  ] as const)
    applyVoiceTranscript({ turnId: 'three', speaker: 'user', text, isPartial });
  assert.equal(textsOf(getSnapshot()).at(-1), 'How are you?');
  // This turn fails before any answer was heard, so the pet has to find words itself. The end of
  // the talk then clears the activity.
  hear({ type: 'turn-settled', turnId: 'three', outcome: 'failed' });
  step('three', null, 'ended');
  const last = shownNow();
  assert.match(last[2] ?? '', /^sayToUser ./);
  assert.deepEqual(last.slice(3), ['setDefaultPetVoiceTerminalFeedback error', `${voice} undefined`]);
});

// The same id in two turns is neither taken for reuse nor merged in the panel: the first call
// keeps its status when the second one is unavailable.
test('two turns whose models count their calls alike stay apart', async t => {
  const { sendTypedMessage, getSnapshot } = await startAssistant(t, {
    capabilities: [{ id: 'start', run: started }],
    replies: [calling('timers_start', {}, 'call-0'), saying('1'), calling('gone', {}, 'call-0'), saying('2')],
  });
  await sendTypedMessage('One');
  await sendTypedMessage('Two');
  assert.deepEqual(textsOf(getSnapshot()), [
    ...['One', 'timers_start: completed', '1'],
    ...['Two', 'gone: unavailable', "2\n\nI couldn't complete that."],
  ]);
});

test('once a plugin is gone, its vendor hears only what was said', async t => {
  const capabilities = [{ id: 'start', run: started }];
  const { sendTypedMessage, requests } = await startAssistant(t, {
    capabilities,
    replies: [calling('timers_start'), saying('It runs.')],
  });
  await sendTypedMessage('Go');
  // Emptied only after the first turn, so the call had worked. The next request leaves out the
  // call and its result, as the tool is no longer offered, and keeps the words around it.
  capabilities.length = 0;
  await sendTypedMessage('Thanks');
  assert.deepEqual(
    requests
      .at(-1)
      ?.messages.slice(1)
      .map(({ content }) => content),
    ['Go', 'It runs.', 'Thanks'],
  );
});

test('ten long messages are all answered, with as much of the earlier ones as fits', async t => {
  const { sendTypedMessage, requests } = await startAssistant(t);
  // Quotation marks and line breaks both double in JSON. A message has 60,001 characters, within
  // the limit for typing, but about 120,000 once escaped, so few of them fit into a request.
  const letters = '"\n'.repeat(15_000);
  for (let at = 0; at < 10; at++)
    assert.equal((await sendTypedMessage(`${at}${letters}${letters}`)).status, 'completed');
  const { messages } = requests.at(-1)!;
  assert.deepEqual(
    messages.filter(({ role }) => role === 'user').map(({ content }) => content?.[0]),
    ['8', '9'],
  );
  // Room is made by dropping from the oldest end, and what is left starts with a question, never
  // with an answer whose question is gone.
  assert.equal(messages[1]?.role, 'user');
});

test('after a restart, the model is reminded of what was said', async t => {
  const { sendTypedMessage, userDataPath } = await startAssistant(t, { replies: [saying('Hello, Ada.')] });
  await sendTypedMessage('I am Ada');
  const path = join(userDataPath, 'burrowly-conversation-history.json');
  // The mask leaves out the bits for the file type. Only the owner may read or write what was
  // said.
  assert.equal(statSync(path).mode & 0o777, 0o600);
  // Question and answer share their turn and their time, so they can be told to belong together.
  const [question, answer] = JSON.parse(readFileSync(path, 'utf8')).messages;
  assert.deepEqual([question.turnId, question.createdAt], [answer.turnId, answer.createdAt]);

  const next = await startAssistant(t, { userDataPath });
  // The panel starts empty although the archive isn't: earlier talk goes to the model alone.
  assert.deepEqual(next.getSnapshot().items, []);
  await next.sendTypedMessage('Who am I?');
  await next.sendTypedMessage('Sure?');
  // The second request joins what came from the disk with the running conversation, and no message
  // appears twice.
  assert.deepEqual(
    next.requests[1]?.messages.slice(1).map(({ content }) => content),
    ['I am Ada', 'Hello, Ada.', 'Who am I?', 'Hi', 'Sure?'],
  );
});
