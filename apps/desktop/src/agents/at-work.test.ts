/*
 * Checks which agent's state and words a pet's bubble shows when hooks, requests and an agent's
 * own status file tell of them. The agents are two sleeping child processes with real pids and
 * folders; tell sends hook events in their name, join takes a lease for them, and status and
 * bubble read the HTML last sent to a pet's window. What should appear is awaited with until,
 * since it reaches the window some time after the event. A plain assertion after tell checks that
 * something has stayed as it was, which works because tell returns only after a further request
 * was answered.
 */
import assert from 'node:assert/strict';
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { type HookEvent, tellOfEvent } from '@burrowly/agent-events';
import { type Reaction, request } from '@burrowly/client';
import { bubbleDismissed, petContentState } from '../../protocol/pet-page';
import type { DesktopWindow } from '../platform';
import { until } from '../testing';
import { startTestAgents } from './testing';

/** Agents are processes, and these two only wait, each in a folder of its own. */
async function startAgents(t: TestContext, { pool = [] as string[] } = {}) {
  const { agents, defaultPet, desktop, sessionPets, askedIn } = await startTestAgents(t, { pool });
  defaultPet.showDefaultPet();
  await until(defaultPet.isDefaultPetVisible);
  // The default parameter also applies to an undefined window. So status(sessionPets()[0]) reads
  // the default pet where there is no session pet, and some tests below run the same lines for
  // both. Without a window or any content sent, the text is empty.
  const bubbleOf = (window = defaultPet.getDefaultPetWindow()) =>
    (window && desktop.sentTo(window.page, petContentState).at(-1)?.[0])?.bodyHtml ?? '';
  // Undefined when the bubble has no status label, which the tests read as nothing being shown.
  const headingOf = (window?: DesktopWindow) =>
    /status-label">(.*?)<\/span>/.exec(bubbleOf(window))?.[1]?.replace(/<.*?>/g, '');
  // The folder's name, shop- or site- with a random ending, serves as the project that the heading
  // names when agents share a pet.
  const [ada, ben] = ['shop', 'site'].map(name => {
    const cwd = mkdtempSync(join(tmpdir(), `${name}-`));
    const agent = spawn('sleep', ['1000'], { cwd });
    t.after(() => {
      agent.kill('SIGKILL');
      rmSync(cwd, { recursive: true });
    });
    return Object.assign(agent, { project: basename(cwd) });
  }) as [Agent, Agent];
  return {
    ada,
    ben,
    // Events go one after another, for their order decides the outcome: a question must arrive
    // before the end of its tool does.
    async tell(agent: ChildProcess, ...events: HookEvent[]) {
      for (const event of events) await tellOfEvent(event, { agentPid: agent.pid as number });
      // Hooks don't wait for long, and the answer to this one comes after theirs.
      await request('hello', {});
    },
    /** A pet for the session, or the user's own. */
    join: (agent: ChildProcess, requestedPetId?: string) =>
      request('lease.acquire', { requestedPetId, agentPid: agent.pid }),
    /** What stands in the head of the bubble. */
    status: headingOf,
    bubble: (window?: DesktopWindow) => bubbleOf(window).replace(/<.*?>/g, ''),
    // Session pets take their pause from the default pet's flag, so one flag is set, but both
    // owners have to refresh before either shows the change.
    pause(paused: boolean) {
      defaultPet.setDefaultPetPaused(paused);
      for (const owner of [defaultPet, agents.pets]) owner.refresh();
    },
    defaultPet,
    agents,
    desktop,
    askedIn,
    /** A click on a bubble that is drawn anew just then hits nothing, so people click again. */
    async clickBubble() {
      // Clicks until the heading is another one, so it suits only bubbles whose heading changes
      // once they are dismissed. The token is read anew for each try because a redrawn bubble may
      // carry a new one.
      const heading = headingOf();
      await until(() => {
        if (headingOf() !== heading) return true;
        const token = /data-dismiss-token="(\d+)"/.exec(bubbleOf())?.[1] as string;
        desktop.notify((defaultPet.getDefaultPetWindow() as DesktopWindow).page, bubbleDismissed, token);
        return false;
      });
    },
    async closePet(window: DesktopWindow) {
      await until(() => window.isVisible());
      desktop.emitPage(window.page, 'context-menu', { x: 10, y: 10 });
      await until(() => desktop.openMenus().length > 0);
      desktop.chooseMenu('Close pet');
    },
    sessionPets,
  };
}

type Agent = ChildProcess & { project: string };

/**
 * With an agent_id the event belongs to a helper of the agent, without one to the agent itself.
 */
const begins = (command: string, agent_id?: string): HookEvent => ({
  hook_event_name: 'PreToolUse',
  tool_name: 'Bash',
  tool_input: { command },
  agent_id,
});
/**
 * The name has to follow the spread, or that of begins would win. The command stays the same, so
 * ends('a') can be matched with asks('a').
 */
const ends = (command: string, agent_id?: string): HookEvent => ({
  ...begins(command, agent_id),
  hook_event_name: 'PostToolUse',
});
const asks = (command: string, agent_id?: string): HookEvent => ({
  ...begins(command, agent_id),
  hook_event_name: 'PermissionRequest',
});
/**
 * Another kind of agent names its events in a field of its own and sends no hook_event_name.
 */
const devin = (agent_action_name: string): HookEvent => ({ agent_action_name });
const prompt = { hook_event_name: 'UserPromptSubmit' };
const stop = { hook_event_name: 'Stop' };
const interrupt = { hook_event_name: 'Interrupt' };
const reminder = { hook_event_name: 'Notification', message: 'Please have a look' };
const helperRuns = [{ id: 'h', type: 'subagent', status: 'running' }];

// Each row gives the events in order and the heading after the last one, where undefined means no
// heading. With asks('a'), asks('b'), ends('a') the second question is still open, so Waiting
// stays; a further ends('b') leaves nothing open and gives Thinking.
for (const [what, events, status] of [
  [
    'another helper works while one asks',
    [prompt, asks('a', 'h'), begins('b', 'i'), ends('b', 'i')],
    'Waiting',
  ],
  ['who asked may go on', [prompt, asks('a', 'h'), ends('a', 'h')], 'Thinking'],
  ['one of two questions is answered', [asks('a'), asks('b'), ends('a')], 'Waiting'],
  ['both are', [asks('a'), asks('b'), ends('a'), ends('b')], 'Thinking'],
  ['a tool of the same answer begins', [asks('a'), begins('b')], 'Waiting'],
  ['it asked without a name', [{ hook_event_name: 'PermissionRequest' }, begins('b')], 'Working'],
  ['it had to remind of its question', [asks('a'), reminder, ends('a')], 'Thinking'],
  ['another kind of agent is done', [devin('pre_user_prompt'), devin('post_cascade_response')], 'Done'],
  ['the user says no', [begins('a'), asks('a'), interrupt], undefined],
  ['it was done a minute ago', [stop, { ...reminder, notification_type: 'idle_prompt' }], 'Done'],
  ['it is done, and its helper is not', [prompt, { ...stop, background_tasks: helperRuns }], 'Working'],
  ['it is interrupted, and its helper goes on', [begins('a'), begins('npm test', 'h'), interrupt], 'Testing'],
  [
    'there is nothing to compact',
    [{ hook_event_name: 'PreCompact', transcript_path: '/dev/null' }],
    undefined,
  ],
  [
    'it compacts in the midst of work',
    [prompt, { hook_event_name: 'SessionStart', source: 'compact' }],
    'Thinking',
  ],
  [
    'its session ends in a question',
    [asks('a', 'h'), { hook_event_name: 'SessionEnd', reason: 'clear' }],
    undefined,
  ],
] as [string, HookEvent[], string | undefined][])
  test(`${what}: ${status ?? 'nothing'}`, async t => {
    const { ada, tell, status: read } = await startAgents(t);
    // The last event is held back until the earlier ones have put up a heading, so that the final
    // wait sees what this event changes.
    await tell(ada, ...events.slice(0, -1));
    // Before the first of them there is nothing, either.
    if (events.length > 1) await until(read);
    await tell(ada, ...events.slice(-1));
    await until(() => read() === status);
  });

test('an agent that says itself what it is at is believed, also where no hook tells', async t => {
  // Renamed because join of node:path is needed for the files below.
  const { ada, ben, tell, join: hold, status, clickBubble } = await startAgents(t);
  const claude = mkdtempSync(join(tmpdir(), 'claude-'));
  t.after(() => rmSync(claude, { recursive: true }));
  process.env.CLAUDE_CONFIG_DIR = claude;
  mkdirSync(join(claude, 'sessions'));
  // The file is named after the agent's pid, which is how its word is linked to the process that
  // the hooks tell of.
  const say = (word: string) =>
    writeFileSync(
      join(claude, 'sessions', `${ada.pid}.json`),
      JSON.stringify({ status: word, statusUpdatedAt: Date.now() }),
    );
  await hold(ada);
  await tell(ada, begins('npm test'), asks('npm test'));
  // The word overrules what the hooks left behind. busy after the open question brings back the
  // begun test run, hence Testing. An unknown word changes nothing. idle drops the test run too,
  // so the next busy has no tool to name and gives Thinking.
  for (const [word, shown] of [
    ['waiting', 'Waiting'],
    ['busy', 'Testing'],
    ['waiting', 'Waiting'],
    ['from tomorrow', 'Waiting'],
    ['idle', undefined],
    ['busy', 'Thinking'],
  ] as const) {
    say(word);
    await until(() => status() === shown);
  }
  // It has a helper write a recap for its user, and no event tells the end of that.
  await tell(ada, begins('npm test', 'recap'));
  await until(() => status() === 'Testing');
  // The helper's tool has begun and never ends, so only the agent's own word can clear Testing
  // here.
  say('idle');
  await until(() => status() === undefined);
  say('waiting');
  await tell(ada, begins('npm test'), asks('npm test'));
  await until(() => status() === 'Waiting');
  await clickBubble();
  await until(() => status() === undefined);
  say('busy');
  await until(() => status() === 'Testing');
  say('idle');
  // ada is idle and ben has no such file, so his hook alone decides. The heading names his project
  // now that two agents share the default pet.
  await tell(ben, begins('npm run build'));
  await until(() => status() === `Working · ${ben.project}`);
  // Of two that work it has told last, in its own way.
  say('busy');
  await until(() => status() === `Thinking · ${ada.project}`);
});

test('who has needed the user for an hour still does', async t => {
  const { ada, ben, tell, join: hold, status } = await startAgents(t);
  await hold(ada);
  await tell(ada, asks('a'));
  const now = Date.now();
  // Moves the clock on by 3,600,000 ms, one hour, after ada has asked and before ben does. The +1
  // in the heading is ada, whose question must not have expired.
  t.mock.method(Date, 'now', () => now + 3_600_000);
  await tell(ben, asks('b'));
  await until(() => status()?.startsWith(`Waiting · ${ben.project}`));
  assert.equal(status(), `Waiting · ${ben.project} +1`);
});

test('agents that share a pet show on it who needs the user, else who works, and how it went', async t => {
  const { ada, ben, tell, status } = await startAgents(t);
  await tell(ada, prompt);
  await until(() => status() === 'Thinking');
  await tell(ben, begins('npm test'));
  await until(() => status() === `Testing · ${ben.project}`);
  await tell(ada, asks('a'));
  await until(() => status() === `Waiting · ${ada.project}`);
  // ben's new tool is later news than ada's question, and still the question keeps the bubble.
  await tell(ben, begins('b'));
  assert.equal(status(), `Waiting · ${ada.project}`);
  await tell(ben, stop);
  // That ben is done is shown over the question, but just for a while. Then ada's question
  // returns, without her project's name, since nobody else is at work.
  await until(() => status() === `Done · ${ben.project}`);
  await until(() => status() === 'Waiting');
  await tell(ben, { hook_event_name: 'SessionStart' });
  assert.equal(status(), 'Waiting', 'nobody greets over it');
  // Who is killed can't tell.
  ada.kill('SIGKILL');
  // No hook reports a SIGKILL, so this waits until the desktop has noticed by itself that the
  // process is gone.
  await until(() => status() === undefined);
});

test('what an agent says through its session’s tools names it as its hooks do', async t => {
  const { ada, ben, join: hold, status } = await startAgents(t);
  const { leaseId } = await hold(ada);
  await hold(ben);
  // The request carries only the lease. The agent, and through it the project's name, is found
  // from what join recorded.
  await request('pet.say', { leaseId, message: 'All built', reaction: 'success' });
  await until(() => status() === `Done · ${ada.project}`);
});

test('what is asked by a command in one terminal outlasts what is said in another', async t => {
  const { ada, bubble, pause } = await startAgents(t);
  // Both terminals speak for the same pid, so only the terminal's number tells the two speakers
  // apart.
  const say = (terminal: number, message: string, reaction?: Reaction) =>
    request('pet.say', { message, reaction, speaker: { pid: ada.pid as number, terminal } });
  await say(1, question, 'waiting');
  await until(() => bubble() === `Waiting${question}`);
  // What is said then has no time to be read.
  pause(true);
  // Said while the pet is paused, these words are dropped and the question stands there again
  // afterwards. Said to a pet that is awake, as further down, the same words are shown over it.
  await say(2, 'All built');
  pause(false);
  await until(() => bubble() === `Waiting${question}`);
  await say(2, 'All built');
  await until(() => bubble() === 'All built');
});

test('a click on the bubble of one agent leaves the others theirs', async t => {
  const { ada, ben, tell, status, clickBubble } = await startAgents(t);
  await tell(ada, asks('a'));
  await tell(ben, asks('b'));
  // ben has asked last and heads the bubble, and ada is counted as +1. The first click dismisses
  // just ben's question, the second one ada's.
  await until(() => status() === `Waiting · ${ben.project} +1`);
  await clickBubble();
  await until(() => status() === `Waiting · ${ada.project}`);
  await clickBubble();
  await until(() => status() === undefined);
  // Nobody has answered, and that is no news.
  await tell(ada, reminder);
  assert.equal(status(), undefined);
  await tell(ben, ends('b'), begins('npm test'));
  await until(() => status() === `Testing · ${ben.project}`);
  // A reminder of the dismissed question brought nothing back, but a new question does, even over
  // ben's running tests.
  await tell(ada, asks('c'));
  await until(() => status() === `Waiting · ${ada.project}`);
});

test('a pet that two sessions have chosen is like one that all share', async t => {
  const { ada, ben, tell, join, status, sessionPets } = await startAgents(t, { pool: ['fern'] });
  // Both ask for fern by name, so the two leases share one window, and the default pet has to stay
  // without a bubble.
  for (const agent of [ada, ben]) await join(agent, 'fern');
  const [fern] = sessionPets();
  await tell(ada, asks('a'));
  await tell(ben, begins('b'), interrupt);
  await until(() => status(fern) === `Waiting · ${ada.project}`);
  assert.equal(status(), undefined);
});

test('what the agent of a closed pet asks is shown by the default pet, until another session brings that pet back', async t => {
  const { ada, ben, tell, join, status, closePet, sessionPets } = await startAgents(t, { pool: ['fern'] });
  const { leaseId } = await join(ada, 'fern');
  await tell(ada, asks('a'));
  await until(() => status(sessionPets()[0]) === 'Waiting');
  // After this the lease still exists, but findPetId treats its pet as dismissed and answers
  // undefined, so ada's question moves to the default pet.
  await closePet(sessionPets()[0] as DesktopWindow);
  await until(() => status() === 'Waiting');
  await tell(ada, ends('a'), begins('npm test'));
  await until(() => status() === 'Testing');
  assert.deepEqual(sessionPets(), []);

  // ada's session has to end first, or her test run would still stand on the default pet and the
  // last assertion would fail.
  await tell(ada, { hook_event_name: 'SessionEnd', reason: 'clear' });
  await request('lease.release', { leaseId });
  await join(ben, 'fern');
  await tell(ben, asks('b'));
  await until(() => status(sessionPets()[0])?.startsWith('Waiting'));
  assert.equal(status(), undefined);
});

/**
 * A test further up reads this as well. It awaits startAgents first, and by then the module has
 * been evaluated to its end.
 */
const question = 'May I deploy?';
const permission: HookEvent = {
  hook_event_name: 'Notification',
  notification_type: 'permission_prompt',
  message: question,
};

test('a failure has no words of the agent that waits, and comes back once that one is answered', async t => {
  const { ada, ben, tell, status, bubble } = await startAgents(t);
  // The first event opens the question, and the notification adds its words.
  await tell(ada, asks('a'), permission);
  await until(() => bubble().includes(question));
  await tell(ben, { hook_event_name: 'StopFailure' });
  await until(() => status() === `Oops · ${ben.project}`);
  assert.doesNotMatch(bubble(), /deploy/);
  await until(() => bubble() === `Waiting${question}`);
  // The failure was shown over the question only for a time, yet it isn't forgotten: with the
  // question gone it is back, and it stays until ben gets a new prompt.
  await tell(ada, ends('a'));
  await until(() => status() === `Oops · ${ben.project}`);
  await tell(ben, prompt);
  await until(() => status() === `Thinking · ${ben.project}`);
});

for (const pool of [[], ['fern']])
  for (const way of ['a hook', 'a request'])
    test(`what is asked through ${way} while ${pool[0] ?? 'the default pet'} is paused is read afterwards`, async t => {
      const { ada, tell, join, bubble, status, pause, sessionPets, defaultPet } = await startAgents(t, {
        pool,
      });
      // No pet is asked for by name, so the pool decides: with fern in it the session gets a pet
      // of its own, with an empty pool it shares the default pet.
      const { leaseId } = await join(ada);
      const pet = () => sessionPets()[0];
      // The same three steps by either way: hook events sent for the agent, or requests that carry
      // its lease. The rest of the test doesn't need to know which.
      const [thinks, needsUser, isDone] =
        way === 'a hook'
          ? [prompt, permission, stop].map(event => () => tell(ada, event))
          : [
              () => request('pet.react', { reaction: 'thinking', leaseId }),
              () => request('pet.say', { message: question, reaction: 'waiting', leaseId }),
              () => request('pet.react', { reaction: 'success', leaseId }),
            ];
      await thinks?.();
      await until(() => status(pet()) === 'Thinking');
      // The user's own may be hidden, too.
      if (!pet()) defaultPet.hideDefaultPet();
      // The question comes in the pause. A hidden default pet must stay hidden until the pause is
      // over, and must then appear by itself with the question.
      pause(true);
      await needsUser?.();
      assert.ok(pet() || !defaultPet.isDefaultPetVisible());
      pause(false);
      await until(() => bubble(pet()) === `Waiting${question}`);
      await until(() => (pet() ?? defaultPet.getDefaultPetWindow())?.isVisible());

      pause(true);
      // The work is finished in a second pause, so Done has to replace the question on waking,
      // without its old words.
      await isDone?.();
      pause(false);
      await until(() => status(pet()) === 'Done');
      assert.doesNotMatch(bubble(pet()), /deploy/);
    });

test('what an agent asks can be read until it has its answer', async t => {
  const { ada, ben, tell, bubble, status } = await startAgents(t);
  const asksFor = (command: string, message: string): HookEvent => ({ ...asks(command), message });
  await tell(ada, prompt, asksFor('rm -r build', 'May I?'));
  await until(() => bubble().includes('May I?'));
  await tell(ben, begins('npm test'));
  await tell(ada, ends('rm -r build'));
  // Either agent may head the bubble now, ada with Thinking or ben with Testing, and the T stands
  // for both.
  await until(() => status()?.startsWith('T') && !bubble().includes('May I?'));
});

for (const [whose, pool] of [
  ['the pet that all share', []],
  ['its own pet', ['fern']],
] as const)
  for (const asleep of [false, true])
    test(`a question that a session asks on ${whose}${asleep ? ', asleep,' : ''} goes once its agent works on`, async t => {
      const { ada, tell, join: hold, bubble, pause, sessionPets } = await startAgents(t, { pool: [...pool] });
      const { leaseId } = await hold(ada);
      const words = () => bubble(sessionPets()[0]);
      // With asleep the question is asked during the pause and has to survive until the pet wakes.
      // Otherwise neither call to pause changes anything.
      pause(asleep);
      await request('pet.say', { leaseId, message: question, reaction: 'waiting' });
      pause(false);
      await until(() => words().includes(question));
      // The question came by a request with the lease, but its end comes from a hook with the
      // agent's pid. The link is the entry that hold made for the two.
      await tell(ada, begins('npm test'));
      await until(() => !words().includes(question));
    });

test('a question that a command asks for an agent goes once that works on, or has ended', async t => {
  const { ada, tell, bubble } = await startAgents(t);
  const speaker = { pid: ada.pid as number, terminal: 0 };
  // The kill has to come last, because the first way needs a living agent.
  for (const goOn of [
    () => tell(ada, begins('npm test')),
    async () => {
      ada.kill('SIGKILL');
      await once(ada, 'exit');
    },
  ]) {
    await request('pet.say', { speaker, message: question, reaction: 'waiting' });
    await until(() => bubble().includes(question));
    await goOn();
    await until(() => !bubble().includes(question));
  }
});

test('whoever stands before a terminal hears of a question there, and of nothing else', async t => {
  const { ada, tell, agents, desktop, askedIn } = await startAgents(t, { pool: ['fern'] });
  const bounds = { x: 100, y: 100, width: 500, height: 600 };
  // The window belongs to the parent of this process, and the lease below names this process as
  // its client, so the terminal is found by going up from the client.
  desktop.setForeignWindows([
    { id: 1, pid: process.ppid, program: 'xterm', title: '', bounds, visible: true },
  ]);
  await request('lease.acquire', { clientPid: process.pid, agentPid: ada.pid });
  // Until the terminal holds the pet, a question would call nobody, so the events have to wait for
  // this.
  await until(() => agents.getEffectiveConfinementBounds('agent:fern'));
  await tell(ada, prompt, begins('a'));
  assert.deepEqual(askedIn, []);
  await tell(ada, asks('a'));
  await until(() => askedIn.length > 0);
  assert.deepEqual(askedIn[0], bounds);
});

test('whoever only goes on takes the pet from nobody who waits for an answer', async t => {
  const { ada, ben, tell, status } = await startAgents(t);
  await tell(ada, prompt, asks('a'));
  await until(() => status()?.startsWith('Waiting'));
  // ben has no lease and names only his pid, so he speaks through the default pet. The request
  // succeeds, but shown tells him that ada's question kept its place.
  const { shown } = await request('pet.react', { reaction: 'editing', agentPid: ben.pid as number });
  assert.deepEqual([shown, status()?.startsWith('Waiting')], [false, true]);
});
