/** Whoever offers models: the kinds that the program can speak to, the user's own list of them, and how they are doing. */

export const providerRoles = ['text', 'stt', 'tts'] as const;
/** What a profile is chosen for: answering, hearing or speaking. */
export type ProviderRole = (typeof providerRoles)[number];
/** Talking freely is done by the profile that answers, if it can. */
export type ProviderTask = ProviderRole | 'realtime';

/** How a credential goes along with a request: by itself, or behind the word "Bearer". */
export interface ProviderAuth {
  headerName: string;
  strategy: 'bearer' | 'raw';
}

export type ProviderDefinition = {
  role: ProviderRole;
  /** What a new profile begins with. */
  defaultModel?: string;
  defaultRealtimeModel?: string;
  defaultVoice?: string;
} & (OnlineProvider | OfflineProvider);

interface OnlineProvider {
  credentialPolicy: 'required' | 'optional';
  defaultAuth: ProviderAuth;
  /** What its address looks like. */
  exampleUrl: string;
}

interface OfflineProvider {
  credentialPolicy: 'none';
  defaultAuth?: undefined;
  exampleUrl?: undefined;
}

const bearer: ProviderAuth = { headerName: 'authorization', strategy: 'bearer' };
const raw = (headerName: string): ProviderAuth => ({ headerName, strategy: 'raw' });

const openRouter = 'https://openrouter.ai/api/v1';
const openAi = 'https://api.openai.com/v1';
const anthropic = 'https://api.anthropic.com';
const minimax = 'https://api.minimax.io/v1';
const elevenLabs = 'https://api.elevenlabs.io/v1';

export const providerCatalog = {
  'openai-compatible-text': {
    role: 'text',
    credentialPolicy: 'optional',
    defaultAuth: bearer,
    exampleUrl: openRouter,
  },
  'openai-realtime': {
    role: 'text',
    credentialPolicy: 'required',
    defaultAuth: bearer,
    exampleUrl: openAi,
    defaultModel: 'gpt-4o-mini',
    defaultRealtimeModel: 'gpt-realtime-2.1',
  },
  'anthropic-text': {
    role: 'text',
    credentialPolicy: 'required',
    defaultAuth: raw('x-api-key'),
    exampleUrl: anthropic,
  },
  'openai-compatible-transcription': {
    role: 'stt',
    credentialPolicy: 'optional',
    defaultAuth: bearer,
    exampleUrl: openAi,
    defaultModel: 'whisper-1',
  },
  'elevenlabs-transcription': {
    role: 'stt',
    credentialPolicy: 'required',
    defaultAuth: raw('xi-api-key'),
    exampleUrl: elevenLabs,
    defaultModel: 'scribe_v2',
  },
  'system-tts': { role: 'tts', credentialPolicy: 'none' },
  'minimax-tts': {
    role: 'tts',
    credentialPolicy: 'required',
    defaultAuth: bearer,
    exampleUrl: minimax,
    defaultModel: 'speech-2.8-turbo',
    defaultVoice: 'English_expressive_narrator',
  },
  'elevenlabs-tts': {
    role: 'tts',
    credentialPolicy: 'required',
    defaultAuth: raw('xi-api-key'),
    exampleUrl: elevenLabs,
    defaultModel: 'eleven_flash_v2_5',
    defaultVoice: 'od84OdVweqzO3t6kKlWT',
  },
  'openai-compatible-speech': {
    role: 'tts',
    credentialPolicy: 'optional',
    defaultAuth: bearer,
    exampleUrl: openAi,
    defaultModel: 'tts-1',
    defaultVoice: 'alloy',
  },
} as const satisfies Record<string, ProviderDefinition>;

/** One way of speaking to a model; many vendors share one. */
export type ProviderAdapter = keyof typeof providerCatalog;

export const providerDefinition = (adapter: ProviderAdapter): ProviderDefinition => providerCatalog[adapter];

export function defaultProviderAuth(adapter: ProviderAdapter): ProviderAuth {
  const { defaultAuth } = providerDefinition(adapter);
  if (!defaultAuth) throw new Error(`Provider adapter ${adapter} does not use network authentication.`);
  return defaultAuth;
}

/** Where credentials go along with requests. */
export const credentialHeaders: readonly string[] = Object.values<ProviderDefinition>(
  providerCatalog,
).flatMap(({ defaultAuth }) => defaultAuth?.headerName ?? []);

export const providerSupportsRole = (adapter: ProviderAdapter, role: ProviderTask): boolean =>
  providerDefinition(adapter).role === role;

// Where a new profile can begin

export interface ProviderPreset {
  id: string;
  label: string;
  adapter: ProviderAdapter;
  model: string;
  realtimeModel?: string;
  voice?: string;
  baseUrl?: string;
  /** Whether the user is asked for a key. */
  credentialMode: 'required' | 'none';
  suggestedHeaders?: ProviderHeader[];
}

export const providerPresets: readonly ProviderPreset[] = [
  {
    id: 'openrouter',
    label: 'OpenRouter',
    adapter: 'openai-compatible-text',
    model: 'openai/gpt-4o-mini',
    baseUrl: openRouter,
    credentialMode: 'required',
    suggestedHeaders: [
      { name: 'HTTP-Referer', value: 'https://burrowly.example/' },
      { name: 'X-Title', value: 'Burrowly Desktop' },
    ],
  },
  {
    id: 'openai',
    label: 'OpenAI',
    adapter: 'openai-realtime',
    model: 'gpt-4o-mini',
    realtimeModel: 'gpt-realtime-2.1',
    baseUrl: openAi,
    credentialMode: 'required',
  },
  {
    id: 'anthropic',
    label: 'Anthropic',
    adapter: 'anthropic-text',
    model: 'claude-haiku-4-5-20251001',
    baseUrl: anthropic,
    credentialMode: 'required',
  },
  {
    id: 'ollama',
    label: 'Ollama',
    adapter: 'openai-compatible-text',
    model: 'llama3.2',
    baseUrl: 'http://127.0.0.1:11434/v1',
    credentialMode: 'none',
  },
  {
    id: 'lm-davovi',
    label: 'Local server',
    adapter: 'openai-compatible-text',
    model: 'local-model',
    baseUrl: 'http://127.0.0.1:1234/v1',
    credentialMode: 'none',
  },
  {
    id: 'vllm',
    label: 'vLLM',
    adapter: 'openai-compatible-text',
    model: 'local-model',
    baseUrl: 'http://127.0.0.1:8000/v1',
    credentialMode: 'none',
  },
  {
    id: 'minimax-chat',
    label: 'MiniMax chat',
    adapter: 'openai-compatible-text',
    model: 'MiniMax-M3',
    baseUrl: minimax,
    credentialMode: 'required',
  },
  {
    id: 'whisper',
    label: 'Whisper-compatible STT',
    adapter: 'openai-compatible-transcription',
    model: 'whisper-1',
    baseUrl: openAi,
    credentialMode: 'required',
  },
  {
    id: 'elevenlabs-scribe',
    label: 'ElevenLabs Scribe STT',
    adapter: 'elevenlabs-transcription',
    model: 'scribe_v2',
    baseUrl: elevenLabs,
    credentialMode: 'required',
  },
  {
    id: 'elevenlabs',
    label: 'ElevenLabs TTS',
    adapter: 'elevenlabs-tts',
    model: 'eleven_flash_v2_5',
    voice: 'od84OdVweqzO3t6kKlWT',
    baseUrl: elevenLabs,
    credentialMode: 'required',
  },
  { id: 'system-tts', label: 'System voice', adapter: 'system-tts', model: '', credentialMode: 'none' },
];

// Profiles

export interface ProviderHeader {
  name: string;
  value: string;
}

/** What is stored for one server goes to no other: neither its key nor the values of its headers. */
export const isSameServer = (one = '', other = ''): boolean =>
  URL.canParse(one) && URL.canParse(other) && new URL(one).origin === new URL(other).origin;

/** On this computer or in the same house, where most ask for no key. */
export function isLocalEndpoint(baseUrl = ''): boolean {
  const address = baseUrl.includes('://') ? baseUrl : `http://${baseUrl}`;
  if (!URL.canParse(address)) return false;
  const { hostname } = new URL(address);
  return (
    ['localhost', '[::1]'].includes(hostname) ||
    /\.local$|^(127|10)(\.\d+){3}$|^192\.168(\.\d+){2}$|^172\.(1[6-9]|2\d|3[01])(\.\d+){2}$/.test(hostname)
  );
}

/** Some vendors are reached like a model on somebody's own computer, and want a key all the same. */
export const needsCredential = ({
  adapter,
  baseUrl,
}: Pick<ProviderProfile, 'adapter' | 'baseUrl'>): boolean =>
  providerDefinition(adapter).credentialPolicy === 'required' ||
  providerPresets.some(
    preset => preset.credentialMode === 'required' && isSameServer(preset.baseUrl, baseUrl),
  );

/** One model that the user has set up. The credential itself lies elsewhere, under `secretRef`. */
export interface ProviderProfile {
  id: string;
  label: string;
  adapter: ProviderAdapter;
  /** Empty for the system's voice, and where a profile is for talking freely alone. */
  model: string;
  realtimeModel?: string;
  voice?: string;
  baseUrl?: string;
  secretRef?: string;
  auth?: ProviderAuth;
  headers?: readonly ProviderHeader[];
}

/** What is left out stays; null takes a field away. */
export type ProviderProfilePatch = Partial<Pick<ProviderProfile, 'id' | 'label' | 'adapter' | 'model'>> & {
  [K in 'realtimeModel' | 'voice' | 'baseUrl' | 'secretRef' | 'auth']?: ProviderProfile[K] | null;
} & { headers?: readonly ProviderHeader[]; headerPatch?: readonly ProviderHeaderPatch[] };

/** The page knows the names of headers, but not their values, so it changes them one by one. */
export type ProviderHeaderPatch =
  | ({ op: 'add' } & ProviderHeader)
  | ({ op: 'replace'; oldName: string } & ProviderHeader)
  | { op: 'delete'; name: string };

/** Which profile does what. */
export type ProviderSelections = Record<ProviderRole, string | null>;

export interface QuietHours {
  enabled: boolean;
  /** As `HH:MM`, by the user's clock. */
  start: string;
  end: string;
}

/** What plugins may do in the user's name. */
export interface ProviderGates {
  allowPluginAudio: boolean;
  allowDynamicSpeech: boolean;
  allowPluginVoice: boolean;
  allowMicrophone: boolean;
  quietHours: QuietHours;
}

export type ProviderGatesPatch = Partial<Omit<ProviderGates, 'quietHours'>> & {
  quietHours?: Partial<QuietHours>;
};

// What the Control Center sees and sends

export type ProviderProfileSummary = Omit<ProviderProfile, 'headers' | 'secretRef'> & {
  headerNames: string[];
  hasCredential: boolean;
  /** Without a key, it is asked nothing. */
  lacksCredential: boolean;
};

export interface ProviderProfileStatus {
  role: ProviderTask;
  state: 'disabled' | 'invalid' | 'unsupported' | 'missing-secret' | 'ready';
  code: string;
  message: string;
  profileId?: string;
}

export interface ProviderControlCenterSnapshot {
  gates: ProviderGates;
  profiles: ProviderProfileSummary[];
  selections: ProviderSelections;
  statuses: Record<ProviderTask, ProviderProfileStatus>;
  presets: readonly ProviderPreset[];
}

/** A profile with its credential and its tasks, saved or tried in one step. */
export interface ProviderConfigurationSaveInput {
  isEditing: boolean;
  profileId: string;
  /** A whole profile for a new one, else what changes. */
  payload: ProviderProfile | ProviderProfilePatch;
  credentialValue?: string;
  activatedRoles: ProviderRole[];
  deactivatedRoles: ProviderRole[];
}

export type ProviderTestResult =
  /** What the model answered, or understood. */
  | { kind: 'text' | 'stt'; detail: string }
  /** What it said, to be played. */
  | { kind: 'tts'; bytes: Uint8Array; mimeType: string }
  | { kind: 'system-tts' }
  /** It would talk with us. */
  | { kind: 'realtime' };
