/** Turns what a coding agent tells its hooks into what a pet shows. */
import type { Readable } from 'node:stream';
import { type Reaction, request, validateSayMessage } from '@burrowly/client';

/** An agent shall not wait for us, whether it forgets to close the pipe or the pet is slow. */
export const patienceMs = 1000;

/** Never fails, and prints nothing: agents read what their hooks print. */
export async function tellOfHook(input: Readable): Promise<void> {
  try {
    const event = JSON.parse(await readAll(input)) as HookEvent;
    const reaction = reactionTo(event);
    if (!reaction) return;
    const message = reaction === 'waiting' ? speakable(event.message) : undefined;
    if (message) await request('pet.say', { message, reaction }, { timeoutMs: patienceMs });
    else await request('pet.react', { reaction }, { timeoutMs: patienceMs });
  } catch {
    // No event, no pet: the agent has work to do.
  }
}

interface HookEvent {
  hook_event_name?: unknown;
  tool_name?: unknown;
  tool_input?: { command?: unknown };
  message?: unknown;
}

const reactions: Record<string, Reaction | ((event: HookEvent) => Reaction)> = {
  SessionStart: 'waving',
  UserPromptSubmit: 'thinking',
  PreToolUse: reactionToTool,
  PermissionRequest: 'waiting',
  Notification: 'waiting',
  PreCompact: 'thinking',
  Stop: 'success',
  StopFailure: 'error',
  SessionEnd: 'idle',
};

export function reactionTo(event: HookEvent): Reaction | undefined {
  const name = String(event.hook_event_name);
  const reaction = Object.hasOwn(reactions, name) ? reactions[name] : undefined;
  return typeof reaction === 'function' ? reaction(event) : reaction;
}

const testRun =
  /\b(?:(?:npm|pnpm|yarn|bun|cargo|go|dotnet|deno|mix|swift|make) (?:run )?test|pytest|vitest|jest|rspec|phpunit|ctest|mocha|node --test|playwright test)\b/;

function reactionToTool({ tool_name, tool_input }: HookEvent): Reaction {
  const tool = String(tool_name);
  if (/edit|write|patch/i.test(tool)) return 'editing';
  if (!/bash|shell|exec|terminal/i.test(tool)) return 'working';
  return testRun.test(String(tool_input?.command)) ? 'testing' : 'running';
}

function speakable(message: unknown): string | undefined {
  try {
    return validateSayMessage(message);
  } catch {
    return undefined;
  }
}

function readAll(input: Readable): Promise<string> {
  return new Promise(resolve => {
    let text = '';
    const done = () => {
      clearTimeout(timer);
      input.destroy();
      resolve(text);
    };
    const timer = setTimeout(done, patienceMs);
    input.setEncoding('utf8');
    input.on('data', piece => {
      text += piece;
    });
    input.on('end', done).on('error', done);
  });
}
