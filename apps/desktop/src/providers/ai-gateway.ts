/** The model that the user has chosen, as plugins meet it: plain texts in, a plain text out, and what the vendor adds is smoothed over. */
import { isRecord } from '../../protocol/check';
import type { ProviderOperations, SpeechOptions, SynthesizedSpeech } from './service';
import * as anthropic from './text-model/anthropic';
import * as openAi from './text-model/openai';

/** Judged by the plugins' SDK. */
export interface PluginAiRequest {
  messages: { role: 'user' | 'assistant'; content: string }[];
  system?: string;
  maxTokens?: number;
  temperature?: number;
  tools?: { name: string; description?: string; inputSchema: Record<string, unknown> }[];
}

export interface PluginAiCompletion {
  text: string;
  toolCalls?: { name: string; input: unknown }[];
}

export interface PluginAiGateway {
  /** Whether a request could be sent now. */
  available(): Promise<boolean>;
  complete(request: PluginAiRequest): Promise<PluginAiCompletion>;
  stream(request: PluginAiRequest, onToken: (text: string) => void): Promise<{ text: string }>;
  /** Without audio the system's own voice is to speak: the one that is named, or its usual one. */
  synthesizeSpeech(
    text: string,
    options: SpeechOptions,
  ): Promise<{ audio?: SynthesizedSpeech; voice?: string | undefined }>;
  /** With the model that is chosen now, whenever there is something to transcribe. */
  beginTranscriptionOperation(): Promise<
    (audio: Uint8Array, mimeType: string, signal: AbortSignal) => Promise<string>
  >;
}

const defaultAnthropicTokens = 1024;

export function createPluginAiGateway(
  provider: Pick<ProviderOperations, 'snapshot' | 'json' | 'stream' | 'synthesize' | 'transcribe'>,
): PluginAiGateway {
  async function begin() {
    const snapshot = await provider.snapshot('text');
    const { adapter, model } = snapshot.profile;
    return { snapshot, model, vendor: adapter === 'anthropic-text' ? anthropicVendor : openAiVendor };
  }

  return {
    available: () =>
      provider.snapshot('text').then(
        () => true,
        () => false,
      ),
    async complete(request) {
      const { snapshot, model, vendor } = await begin();
      const reply = await provider.json(snapshot, vendor.path, vendor.encode(model, request));
      const { text, toolCalls } = vendor.read(reply);
      return toolCalls.length > 0 ? { text, toolCalls } : { text };
    },
    async stream({ tools: _, ...request }, onToken) {
      const { snapshot, model, vendor } = await begin();
      const body = vendor.encode(model, { ...request, system: request.system || undefined });
      let text = '';
      await provider.stream(snapshot, vendor.path, body, data => {
        const piece = vendor.readPiece(parsed(data));
        if (typeof piece !== 'string' || piece === '') return;
        text += piece;
        onToken(piece);
      });
      return { text };
    },
    async synthesizeSpeech(text, options) {
      const snapshot = await provider.snapshot('tts');
      const audio = await provider.synthesize(snapshot, text, options);
      return audio ? { audio } : { voice: options.voice ?? snapshot.profile.voice };
    },
    async beginTranscriptionOperation() {
      const snapshot = await provider.snapshot('stt');
      return (audio, mimeType, signal) => provider.transcribe(snapshot, audio, mimeType, signal);
    },
  };
}

type Request = Omit<PluginAiRequest, 'system'> & { system?: string | undefined };
type Reply = { text: string; toolCalls: { name: string; input: unknown }[] };

const recordsIn = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);
const textIn = (value: unknown) => (typeof value === 'string' ? value : '');
const memberOf = (value: unknown, name: string) => (isRecord(value) ? value[name] : undefined);

const openAiVendor = {
  path: openAi.path,
  encode: (model: string, { messages, system, maxTokens, temperature, tools }: Request) => ({
    model,
    max_tokens: maxTokens,
    temperature,
    messages: [...(system ? [{ role: 'system', content: system }] : []), ...messages],
    tools: tools?.map(({ name, description, inputSchema }) => ({
      type: 'function',
      function: { name, description, parameters: inputSchema },
    })),
  }),
  read(reply: unknown): Reply {
    const message = memberOf(recordsIn(memberOf(reply, 'choices'))[0], 'message');
    const toolCalls = recordsIn(memberOf(message, 'tool_calls')).flatMap(call => {
      const name = textIn(memberOf(call.function, 'name'));
      const input = parsed(textIn(memberOf(call.function, 'arguments') ?? '{}')) ?? {};
      return name ? [{ name, input }] : [];
    });
    return { text: textIn(memberOf(message, 'content')), toolCalls };
  },
  readPiece: (event: unknown) =>
    memberOf(memberOf(recordsIn(memberOf(event, 'choices'))[0], 'delta'), 'content'),
};

const anthropicVendor: typeof openAiVendor = {
  path: anthropic.path,
  encode: (model, { messages, system, maxTokens = defaultAnthropicTokens, temperature, tools }) =>
    ({
      model,
      max_tokens: maxTokens,
      temperature,
      system,
      messages,
      tools: tools?.map(({ name, description, inputSchema }) => ({
        name,
        description,
        input_schema: inputSchema,
      })),
    }) as never,
  read(reply) {
    const blocks = recordsIn(memberOf(reply, 'content'));
    return {
      text: blocks.map(({ type, text }) => (type === 'text' ? textIn(text) : '')).join(''),
      toolCalls: blocks.flatMap(({ type, name, input = {} }) =>
        type === 'tool_use' && typeof name === 'string' && name ? [{ name, input }] : [],
      ),
    };
  },
  readPiece: event => memberOf(memberOf(event, 'delta'), 'text'),
};

/** Lines that keep a connection open aren't JSON, and neither is the last one. */
function parsed(data: string): unknown {
  try {
    return JSON.parse(data);
  } catch {
    return undefined;
  }
}
