/**
 * Plays the language model of coding agents. A prompt says what it does, one step after the other:
 *
 *     %think{2}        takes 2 s before the next step
 *     %run{npm test}   runs a command                 %back{./work 20}   the same, in the background
 *     %edit{a.txt}     writes a file                  %read{a|b}         reads files, all at once
 *     %ask{}           asks the user something        %plan{}            shows a plan to agree to
 *     %help{a|b;c}     two helpers: one runs a, the other b and then c
 *     %fail{}          the service fails              %full{./work 1}    runs it, and has hardly room left, so the agent compacts
 *
 * When nothing is left it says "All done.".
 */
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';

interface Block {
  type: string;
  text?: string;
  id?: string;
}

interface Conversation {
  model?: string;
  stream?: boolean;
  messages?: { role: string; content?: string | Block[] }[];
  tools?: { name: string }[];
}

interface Step {
  name?: string;
  value?: string;
  say?: string;
  thinkMs: number;
}

interface ToolCall {
  name: string;
  input: object;
}

const leastThinkMs = 300;
const summaryMs = 5000;

const question = {
  question: 'Which colour?',
  header: 'Colour',
  multiSelect: false,
  options: [
    { label: 'Red', description: 'Like a fire engine' },
    { label: 'Blue', description: 'Like the sky' },
  ],
};

/** Agents call the same tool by different names. */
const steps: Record<string, { tools: string[]; inputs(value: string): object[] }> = {
  run: { tools: ['Bash', 'bash'], inputs: command => [{ command, description: 'Do the work' }] },
  back: {
    tools: ['Bash', 'bash'],
    inputs: command => [{ command, description: 'Do it beside', run_in_background: true }],
  },
  edit: {
    tools: ['Write', 'write'],
    inputs: path => [{ file_path: path, filePath: path, content: `${Date.now()}\n` }],
  },
  read: {
    tools: ['Read', 'read'],
    inputs: paths => paths.split('|').map(path => ({ file_path: path, filePath: path })),
  },
  ask: { tools: ['AskUserQuestion', 'question'], inputs: () => [{ questions: [question] }] },
  plan: { tools: ['ExitPlanMode'], inputs: () => [{ plan: 'First this, then that.' }] },
  help: {
    tools: ['Agent', 'task'],
    inputs: work =>
      work.split('|').map(commands => ({
        description: 'Help out',
        prompt: commands
          .split(';')
          .map(command => `%run{${command}}`)
          .join(''),
      })),
  },
};

export interface AgentsModel {
  port: number;
  close(): void;
}

export async function playAgentsModel(): Promise<AgentsModel> {
  let answers = 0;
  const server = createServer(async (request, response) => {
    const body = await text(request);
    if (!/^\/v1\/messages(?:\?|$)/.test(request.url ?? ''))
      return reply(response, { input_tokens: 10, data: [] });
    const asked = JSON.parse(body) as Conversation;
    const step = findStep(asked);
    await sleep(leastThinkMs + step.thinkMs);
    if (step.name === 'fail')
      return reply(
        response,
        { type: 'error', error: { type: 'invalid_request_error', message: 'No.' } },
        400,
      );
    answer(response, asked, callsOf(step, asked), {
      id: ++answers,
      isFull: step.name === 'full',
      say: step.say,
    });
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  return {
    port: (server.address() as AddressInfo).port,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}

/** What the user has said last, and which of its steps are still to be done. */
function readSteps(blocks: readonly (Block & { role: string })[]): { prompt: string; steps: Step[] } {
  const at = blocks.findLastIndex(
    ({ role, type, text: words = '' }) =>
      role === 'user' &&
      type === 'text' &&
      /^(?!\s*(?:$|<system-reminder>|\[Request interrupted))/.test(words),
  );
  const prompt = blocks[at]?.text ?? '';
  const calls = blocks.slice(at + 1).filter(({ type }) => type === 'tool_use');
  // All calls of one answer are one step.
  const done = new Set(calls.map(({ id = '' }) => id.replace(/_\d+$/, ''))).size;
  const wanted: Step[] = [];
  let thinkMs = 0;
  for (const [, name = '', value = ''] of prompt.matchAll(/%(\w+)\{(.*?)\}/gs)) {
    if (name === 'think') {
      thinkMs += Number(value) * 1000;
      continue;
    }
    wanted.push({ name, value, thinkMs });
    thinkMs = 0;
  }
  return { prompt, steps: [...wanted.slice(done), { thinkMs }] };
}

function findStep({ messages = [] }: Conversation): Step {
  const blocks = messages.flatMap(({ role, content = [] }) =>
    (typeof content === 'string' ? [{ type: 'text', text: content }] : content).map(block => ({
      ...block,
      role,
    })),
  );
  const { prompt, steps: left } = readSteps(blocks);
  if (!/summary of (?:the|this) conversation/i.test(prompt)) return left[0] as Step;
  // The next conversation begins with it, and goes on.
  const before = readSteps(
    blocks.slice(
      0,
      blocks.findLastIndex(({ text: words }) => words === prompt),
    ),
  );
  const rest = before.steps.flatMap(({ name, value }) => (name ? [`%${name}{${value}}`] : []));
  return { thinkMs: summaryMs, say: rest.join('') };
}

function callsOf({ name = '', value = '' }: Step, { tools = [] }: Conversation): ToolCall[] {
  const step = steps[name === 'full' ? 'run' : name];
  const tool = step?.tools.find(one => tools.some(offered => offered.name === one));
  if (!step || !tool) return [];
  const kind = { Agent: 'general-purpose', task: 'general' }[tool];
  return step
    .inputs(value)
    .map(input => ({ name: tool, input: { ...input, ...(kind && { subagent_type: kind }) } }));
}

function answer(
  response: ServerResponse,
  { model, stream }: Conversation,
  calls: readonly ToolCall[],
  { id, isFull, say }: { id: number; isFull: boolean; say: string | undefined },
): void {
  const content = calls.length
    ? calls.map((call, at) => ({ type: 'tool_use', id: `toolu_${id}_${at}`, ...call }))
    : [{ type: 'text', text: say || 'All done.' }];
  const stop_reason = calls.length ? 'tool_use' : 'end_turn';
  const usage = { input_tokens: isFull ? 990_000 : 10, output_tokens: 5 };
  const message = { id: `msg_${id}`, type: 'message', role: 'assistant', model, stop_sequence: null, usage };
  if (!stream) {
    reply(response, { ...message, content, stop_reason });
    return;
  }
  const send = (type: string, fields: object) =>
    response.write(`event: ${type}\ndata: ${JSON.stringify({ type, ...fields })}\n\n`);
  response.writeHead(200, { 'content-type': 'text/event-stream' });
  send('message_start', { message: { ...message, content: [], stop_reason: null } });
  for (const [index, block] of content.entries()) {
    // What it holds comes bit by bit.
    const [begun, delta] =
      'input' in block
        ? [
            { ...block, input: {} },
            { type: 'input_json_delta', partial_json: JSON.stringify(block.input) },
          ]
        : [
            { ...block, text: '' },
            { type: 'text_delta', text: block.text },
          ];
    send('content_block_start', { index, content_block: begun });
    send('content_block_delta', { index, delta });
    send('content_block_stop', { index });
  }
  send('message_delta', { delta: { stop_reason, stop_sequence: null }, usage });
  send('message_stop', {});
  response.end();
}

function reply(response: ServerResponse, value: object, status = 200): void {
  response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(value));
}
