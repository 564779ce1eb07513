/** What the program and its plugins ask of models, and how each kind of vendor wants to be asked. */
import type { SpeechOptions } from '../service';

export type JsonValue = string | number | boolean | null | readonly JsonValue[] | JsonObject;
export interface JsonObject {
  readonly [name: string]: JsonValue;
}

export interface TextModelTool {
  name: string;
  description: string;
  /** Of its arguments. */
  inputSchema: JsonObject;
}

export interface TextModelToolCall {
  id: string;
  name: string;
  arguments: JsonObject;
}

export type TextModelMessage =
  | { role: 'system' | 'user'; content: string }
  | { role: 'assistant'; content?: string; toolCalls?: readonly TextModelToolCall[] }
  /** Its `status` is "completed" where all went well. */
  | { role: 'tool'; toolCallId: string; name: string; result: JsonObject };

export interface TextRequest {
  messages: readonly TextModelMessage[];
  tools: readonly { name: string; description?: string; inputSchema: object }[];
  maxTokens?: number | undefined;
  /** For vendors who want to be told how long an answer may be. */
  usualTokens: number;
  temperature?: number | undefined;
}

/** What was found of an answer, however odd it is. */
export interface TextReply {
  text?: string;
  calls: { id: unknown; name: unknown; input: unknown }[];
}

interface Vendor {
  /** Beside the key, which goes as the profile says. */
  headers?: Record<string, string>;
}

export interface TextVendor extends Vendor {
  path: string;
  encode(model: string, request: TextRequest): object;
  /** `object` hears of everything that no such vendor should answer. */
  decode(reply: unknown, object: (fault: string) => void): TextReply;
  /** For one answer that comes bit by bit: what each event adds to its text. */
  listen(): (event: unknown) => string;
}

export interface TranscriptionVendor extends Vendor {
  path: string;
  modelField: string;
}

export interface SpeechVendor extends Vendor {
  path(voice: string): string;
  encode(model: string, text: string, options: SpeechOptions & { voice: string }): object;
  /** Where the audio comes within JSON. */
  decode?(reply: unknown): Uint8Array;
  longestReply?: number;
}
