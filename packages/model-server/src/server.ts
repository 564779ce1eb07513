/** Plays a vendor whose model hears, speaks and uses tools, for trials and tests. */
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { answerCall, type Call } from './call';

export type { Call } from './call';
export { pauseMs } from './pause';

/** 48000 samples a second. */
export interface Model {
  understand(samples: Int16Array): string | Promise<string>;
  speak(text: string): Int16Array;
  answer(to: {
    /** What was said, or what the tool has found that was used last. */
    heard?: string;
    found?: unknown;
    /** Their names. */
    tools: string[];
  }): Answer | Promise<Answer>;
}

export interface Answer {
  say?: string;
  /** All at once. */
  use?: { name: string; arguments: object }[];
  /** Why there is no answer. Only in calls. */
  failure?: { code: string; message: string };
}

export interface ModelServer {
  /** What a provider's address shall be. */
  baseUrl: string;
  calls: Call[];
  /** Takes requests from now on, but answers none. */
  keepWaiting(): void;
  /** Answers every request with this status from now on, and with whatever else it has to say. */
  refuse(status: number, content?: string): void;
  close(): void;
}

export async function startModelServer(model: Model, port = 0): Promise<ModelServer> {
  const calls: Call[] = [];
  let isBusy = false;
  let refusal: { status: number; content: string } | undefined;

  async function reply(request: IncomingMessage): Promise<{ status: number; content: string }> {
    const body = await buffer(request);
    if (!request.headers.authorization)
      return { status: 401, content: JSON.stringify({ error: { message: 'You are not signed in.' } }) };
    if (request.url === '/v1/chat/completions') {
      const message = await write(JSON.parse(body.toString()), model);
      return { status: 200, content: JSON.stringify({ choices: [{ message }] }) };
    }
    if (request.url === '/v1/realtime/sessions') return { status: 200, content: '{}' };
    if (request.url !== '/v1/realtime/calls') return { status: 404, content: '{}' };
    const headers = { 'content-type': request.headers['content-type'] ?? '' };
    const form = await new Response(new Uint8Array(body), { headers }).formData();
    const session = JSON.parse(String(form.get('session')));
    const { call, sdp } = await answerCall(String(form.get('sdp')), session, model);
    calls.push(call);
    return { status: 201, content: sdp };
  }

  const server = createServer(async (request, response) => {
    if (isBusy) return;
    if (refusal) return void response.writeHead(refusal.status).end(refusal.content);
    const { status, content } = await reply(request);
    response.writeHead(status).end(content);
  });
  await new Promise<void>((resolve, reject) =>
    server.once('error', reject).listen(port, '127.0.0.1', resolve),
  );
  return {
    baseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`,
    calls,
    keepWaiting() {
      isBusy = true;
    },
    refuse(status, content = '{}') {
      refusal = { status, content };
    },
    close() {
      for (const call of calls) if (call.isOpen) call.end();
      server.close();
      server.closeAllConnections();
    },
  };
}

interface Typed {
  messages: { role: string; content: string }[];
  tools?: { function: { name: string } }[];
}

/** The same model, for those who write to it. */
async function write({ messages, tools = [] }: Typed, model: Model): Promise<object> {
  const { role = '', content = '' } = messages.at(-1) ?? {};
  const to = role === 'tool' ? { found: JSON.parse(content) } : { heard: content };
  const { say, use } = await model.answer({ ...to, tools: tools.map(tool => tool.function.name) });
  if (!use) return { role: 'assistant', content: say };
  return {
    role: 'assistant',
    content: null,
    tool_calls: use.map(({ name, arguments: input }, at) => ({
      id: `call_${messages.length}_${at}`,
      function: { name, arguments: JSON.stringify(input) },
    })),
  };
}
