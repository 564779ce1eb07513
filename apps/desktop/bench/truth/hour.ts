/** An hour in haste: what an agent goes through with its user, part by part. */
import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import type { CodingAgent, State } from './agents';
import type { Terminal } from './terminal';

const hasBegunMs = 8000;
const isOverMs = 60_000;
const lookMs = 50;

export type Part = (session: Session) => Promise<void>;

/** A user before a terminal. */
export interface Session {
  terminal: Terminal;
  agent: CodingAgent;
  rest(seconds: number): Promise<void>;
  /** Gives up after a while: what went wrong shows in the table. */
  until(state: State, limitMs?: number): Promise<void>;
  /** Settles when the agent has begun, or asks. */
  say(prompt: string): Promise<void>;
  /**
   * Says the prompt, waits until the agent neither works nor asks, then rests for so many seconds.
   */
  finish(prompt: string, restSeconds: number): Promise<void>;
  /** Agrees to whatever it asks for, until it asks no more. */
  agree(): Promise<void>;
  interrupt(): Promise<void>;
  /**
   * The options go on the command line, so they take effect only when the agent isn't running yet.
   */
  enter(options?: string): Promise<void>;
  leave(): Promise<void>;
}

export function sitDown(terminal: Terminal, agent: CodingAgent): Session {
  const rest = (seconds: number) => sleep(seconds * 1000);

  // Looks every 50 ms, the first time at once, and returns in the same way whether the condition
  // came true or the time ran out. Callers that need to know have to look again.
  async function becomes(holds: () => boolean, limitMs: number): Promise<void> {
    for (const end = Date.now() + limitMs; !holds() && Date.now() < end; ) await sleep(lookMs);
  }

  const session: Session = {
    terminal,
    agent,
    rest,
    // Working and waiting count only while the agent runs, whereas `none` also holds when it has
    // gone. A part whose agent ended early therefore doesn't wait for the whole minute.
    until: (state, limitMs = isOverMs) =>
      becomes(() => terminal.state === state && (terminal.isRunning || state === 'none'), limitMs),
    async say(prompt) {
      await terminal.type(prompt);
      // What begins and ends between two looks isn't noticed. Then this goes on after the eight
      // seconds.
      await becomes(() => terminal.state !== 'none', hasBegunMs);
    },
    async finish(prompt, restSeconds) {
      // Without waiting for the beginning, `none` would still hold from before the prompt and the
      // part would be over at once.
      await session.say(prompt);
      await session.until('none');
      await rest(restSeconds);
    },
    async agree() {
      // Four questions are the most it answers, so an agent that keeps asking can't hold up the
      // hour. The second after each gives the next question time to appear.
      for (let questions = 0; questions < 4 && terminal.state === 'waiting'; questions++) {
        terminal.press('Enter');
        await rest(1);
      }
    },
    async interrupt() {
      // Once for Claude Code and twice for OpenCode, close enough together to count as one
      // interruption.
      for (let times = 0; times < agent.escapes; times++) {
        terminal.press('Escape');
        await rest(0.3);
      }
    },
    async enter(options = '') {
      // liveThrough calls this before each part, so an agent that the last part ended is started
      // again and one still running is left alone.
      if (terminal.isRunning) return;
      // Clearing takes away what an earlier run left on the screen, which could otherwise pass for
      // an agent that is ready.
      await terminal.type(`clear; ${agent.command} ${options}`);
      await becomes(() => terminal.isRunning && agent.isReady(terminal.screen), 90_000);
      await rest(2);
    },
    async leave() {
      if (!terminal.isRunning) return;
      await terminal.type('/exit');
      await becomes(() => !terminal.isRunning, 10_000);
      // Still there ten seconds after being asked to leave, it gets Ctrl-C.
      if (terminal.isRunning) terminal.press('C-c');
    },
  };
  return session;
}

/** What happens every day. */
export const everyday: Record<string, Part> = {
  'a short command': session => session.finish('%run{./work 1}', 6),
  'a long command': session => session.finish('%think{2}%run{./work 25}%edit{a.txt}%run{./work 2}', 6),
  'tests that fail': session => session.finish('%run{npm test}%edit{a.txt}%run{npm test}', 4),
  // `touch` isn't among the commands the agents may run unasked, unlike `./work`, so this prompt
  // brings up a question. The other parts with `touch` build on the same.
  async 'permission, given'(session) {
    await session.say('%run{touch a; ./work 8}');
    await session.until('waiting', hasBegunMs);
    await session.rest(5);
    session.terminal.press('Enter');
    // Between the answer and the command the screen may show neither state. Waiting for the work
    // first keeps that gap from passing for the end.
    await session.until('working', 5000);
    await session.until('none');
    await session.rest(5);
  },
  async 'permission, refused'(session) {
    await session.say('%run{touch b}');
    await session.until('waiting', hasBegunMs);
    await session.rest(3);
    // Refuses by Escape, which dismisses the question.
    await session.interrupt();
    await session.rest(8);
  },
  async 'permission, left alone'(session) {
    await session.say('%run{touch c}');
    await session.until('waiting', hasBegunMs);
    await session.rest(25);
    await session.agree();
    await session.until('none');
    await session.rest(4);
  },
  async 'a question'(session) {
    await session.say('%ask{}%think{3}');
    await session.until('waiting', hasBegunMs);
    await session.rest(5);
    await session.agree();
    await session.until('none');
    await session.rest(5);
  },
  'a helper': session => session.finish('%help{./work 8}', 8),
  async 'a helper asks, another one works'(session) {
    await session.say('%help{touch d|./work 3;./work 3;./work 3;./work 3}');
    // A fixed time, as the other helper's work can hide when the question comes. If nothing is
    // asked by then, agree does nothing.
    await session.rest(14);
    await session.agree();
    await session.until('none');
    await session.rest(8);
  },
  'a command beside it': session => session.finish('%back{./work 12}', 18),
  async 'interrupted in a command'(session) {
    await session.say('%run{./work 30}');
    await session.rest(5);
    await session.interrupt();
    await session.rest(8);
  },
  async 'interrupted in thought'(session) {
    await session.say('%think{20}%run{./work 1}');
    await session.rest(4);
    await session.interrupt();
    await session.rest(8);
  },
  async 'the next prompt before the end'(session) {
    await session.say('%run{./work 4}');
    await session.rest(2);
    // Typed rather than said: the agent is already working, so `say` would have nothing to wait
    // for.
    await session.terminal.type('%run{./work 5}');
    await session.rest(1);
    await session.until('none');
    await session.rest(5);
  },
  'a failure': session => session.finish('%think{2}%fail{}', 7),
  async 'a compaction'(session) {
    // Gives the conversation something that can be compacted.
    await session.finish('%run{./work 1}', 1);
    await session.finish('/compact', 10);
  },
  async 'a new conversation'(session) {
    await session.terminal.type(session.agent.clear);
    await session.rest(6);
  },
  'a break': session => session.rest(75),
  async 'in a script'({ terminal, agent, rest, leave }) {
    // The script is a command of its own and needs the shell that the agent occupies. The next
    // part starts the agent again.
    await leave();
    await rest(2);
    terminal.isScript = true;
    await terminal.type(agent.script('%think{2}%run{./work 5}'));
    // First waits for the script to start, then for it to end, each for at most 600 times 0.1 s,
    // which is a minute.
    for (const isRunning of [true, false])
      for (let waits = 0; terminal.isRunning !== isRunning && waits < 600; waits++) await rest(0.1);
    terminal.isScript = false;
    await rest(8);
  },
  async 'killed at work'(session) {
    await session.say('%run{./work 60}');
    await session.rest(4);
    await kill(session.terminal);
    // The terminal stays as the killed agent left it for twelve seconds, so that the looks cover
    // how long its pet keeps showing work. Only then is it renewed.
    await session.rest(12);
    begin(session.terminal);
  },
};

/** What happens now and then. */
export const rare: Record<string, Part> = {
  async 'nothing to compact'(session) {
    await session.terminal.type('/compact');
    await session.rest(12);
  },
  'a compaction in the midst of work': session =>
    session.finish('%run{./work 1}%full{./work 2}%run{./work 4}%run{./work 4}', 6),
  async 'three questions at once'(session) {
    await session.say('%read{/etc/hostname|/etc/passwd|/etc/hosts}%run{./work 3}');
    await session.until('waiting', hasBegunMs);
    await session.rest(4);
    // Agrees to all three, as agree answers up to four questions in a row.
    await session.agree();
    await session.until('none');
    await session.rest(5);
  },
  async 'two helpers ask'(session) {
    await session.say('%help{touch e;./work 3|touch f;./work 5}');
    await session.until('waiting', hasBegunMs);
    await session.rest(9);
    await session.agree();
    await session.rest(4);
    // The second helper's question may come up only after the first has been answered, so it
    // agrees once more after a pause.
    await session.agree();
    await session.until('none');
    await session.rest(6);
  },
  async 'refused, with another idea'(session) {
    await session.say('%run{touch g}%run{./work 3}');
    await session.until('waiting', hasBegunMs);
    await session.rest(3);
    // Moves the choice away from the one Enter would take at first.
    session.terminal.press('Up');
    await session.rest(0.3);
    session.terminal.press('Enter');
    await session.until('none');
    await session.rest(8);
  },
  async 'a question, dismissed'(session) {
    await session.say('%ask{}');
    await session.until('waiting', hasBegunMs);
    await session.rest(3);
    await session.interrupt();
    await session.rest(8);
  },
  async 'a plan, rejected and agreed to'(session) {
    // Plan mode is an option at the start, so the running agent has to leave first. It leaves
    // again at the end, so that the next part starts in the usual mode.
    await session.leave();
    await session.enter('--permission-mode plan');
    // The same prompt twice: Escape rejects the first plan, Enter agrees to the second.
    for (const answer of ['Escape', 'Enter']) {
      await session.say('%plan{}%run{./work 3}');
      await session.until('waiting', hasBegunMs);
      await session.rest(4);
      session.terminal.press(answer);
      await session.until('none');
      await session.rest(6);
    }
    await session.leave();
  },
  async 'ended at work'(session) {
    await session.say('%run{./work 30}');
    await session.rest(4);
    // Set before the first Ctrl-C, so that no look in between sees the agent end without the mark.
    // It is taken back only after the rest.
    session.terminal.isKilled = true;
    for (let times = 0; times < 3; times++) {
      session.terminal.press('C-c');
      await session.rest(0.4);
    }
    await session.rest(10);
    session.terminal.isKilled = false;
  },
  async resumed(session) {
    await session.leave();
    await session.enter('--continue');
    await session.finish('%run{./work 3}', 6);
  },
  'its terminal is closed at work': session => closeTerminal(session, '%run{./work 60}'),
  'its terminal is closed while it asks': session => closeTerminal(session, '%run{touch h}'),
};

/**
 * For `./work 60` the agent is at work after the four seconds, for `touch h` it is asking. The
 * mark goes up before the terminal is renewed and covers the 14 seconds after it.
 */
async function closeTerminal(session: Session, prompt: string): Promise<void> {
  await session.say(prompt);
  await session.rest(4);
  session.terminal.isKilled = true;
  session.terminal.renew();
  await session.rest(14);
  session.terminal.isKilled = false;
}

async function kill(terminal: Terminal): Promise<void> {
  terminal.isKilled = true;
  const { shellPid } = terminal;
  // Linux lists the shell's children here as numbers with blanks between them. The first is taken
  // to be the agent, so it has to be running when this is called.
  const [running] = readFileSync(`/proc/${shellPid}/task/${shellPid}/children`, 'utf8').split(' ');
  process.kill(Number(running), 'SIGKILL');
}

/** Who was killed leaves the terminal unusable. */
function begin(terminal: Terminal): void {
  terminal.isKilled = false;
  terminal.renew();
}

/** Each session begins elsewhere, so that they are at different things: `turn` is the part of the hour that comes first. */
export async function liveThrough(
  session: Session,
  parts: Record<string, Part>,
  turn: number,
): Promise<void> {
  const names = Object.keys(parts);
  // The everyday list has 19 parts: a turn of 0.5 gives 9.5, rounded down to 9, so that session
  // begins with the tenth. The parts before it follow at the end, and none is left out. A turn
  // must be below 1.
  const first = Math.floor(turn * names.length);
  for (const name of [...names.slice(first), ...names.slice(0, first)]) {
    // Named before the agent is started, so that the looks during a start count towards the part
    // that needed it.
    session.terminal.part = name;
    await session.enter();
    await parts[name]?.(session);
  }
  // Leaving and the rest after it get a name of their own, so that they don't count towards the
  // last part.
  session.terminal.part = 'the end';
  await session.leave();
  await session.rest(5);
}
