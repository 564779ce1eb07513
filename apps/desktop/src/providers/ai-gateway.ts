/** The model that the user has chosen, as plugins meet it: plain texts in, a plain text out, and what the vendor adds is smoothed over. */
import type { ProviderOperations, SpeechOptions, SynthesizedSpeech } from './service';
import { providerCodeOf } from './transport';
import { vendorFor } from './vendors';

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

const usualTokens = 1024;

export function createPluginAiGateway(
  provider: Pick<ProviderOperations, 'snapshot' | 'json' | 'stream' | 'synthesize' | 'transcribe'>,
): PluginAiGateway {
  async function begin({ messages, system, tools = [], ...request }: PluginAiRequest) {
    const snapshot = await provider.snapshot('text');
    const { adapter, model } = snapshot.profile;
    const vendor = vendorFor(adapter, 'text');
    const instructions = system === undefined ? [] : [{ role: 'system' as const, content: system }];
    const all = { ...request, messages: [...instructions, ...messages], tools, usualTokens };
    return { snapshot, vendor, body: vendor.encode(model, all) };
  }

  return {
    available: () =>
      provider.snapshot('text').then(
        () => true,
        () => false,
      ),
    async complete(request) {
      const { snapshot, vendor, body } = await begin(request);
      const reply = await provider.json(snapshot, vendor.path, body);
      const { text = '', calls } = vendor.decode(reply, () => {});
      const toolCalls = calls.flatMap(({ name, input }) =>
        typeof name === 'string' && name ? [{ name, input: input ?? {} }] : [],
      );
      return toolCalls.length > 0 ? { text, toolCalls } : { text };
    },
    async stream({ tools: _, system, ...request }, onToken) {
      const { snapshot, vendor, body } = await begin({ ...request, ...(system && { system }) });
      const read = vendor.listen();
      let text = '';
      await provider.stream(snapshot, vendor.path, body, event => {
        const piece = read(event);
        if (piece === '') return;
        text += piece;
        onToken(piece);
      });
      return { text };
    },
    async synthesizeSpeech(text, options) {
      const snapshot = await provider.snapshot('tts').catch(error => {
        // Nobody has chosen a voice.
        if (providerCodeOf(error) !== 'provider.disabled') throw error;
      });
      if (!snapshot) return { voice: options.voice };
      const audio = await provider.synthesize(snapshot, text, options);
      return audio ? { audio } : { voice: options.voice ?? snapshot.profile.voice };
    },
    async beginTranscriptionOperation() {
      const snapshot = await provider.snapshot('stt');
      return (audio, mimeType, signal) => provider.transcribe(snapshot, audio, mimeType, signal);
    },
  };
}
