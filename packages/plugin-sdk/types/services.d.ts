/** What a plugin can ask of the program beside its pets. */
import type { PluginReaction, Stop } from './pets.js';
import type { PluginAssetRef, PluginHostIcon, PluginTone } from './ui.js';

/** Only the plugin knows what it is. */
// biome-ignore lint/suspicious/noExplicitAny: authors would have to say it again at each use.
export type OwnData = any;

// Commands and status

export interface Commands {
  /**
   * Stands in the pet's menu and in the Control Center. What its handler fails with, whoever has chosen it reads. Needs
   * `commands`.
   */
  register<const Command extends PluginCommand>(
    command: Command,
    handler: (values: PluginCommandValues<Command>) => unknown,
  ): Promise<void>;
  unregister(id: string): Promise<void>;
}

export interface PluginCommand {
  id: string;
  title: string;
  description?: string;
  /** Up to eight fields, asked before the handler runs, which gets the answers by their ids. */
  form?: { fields: readonly PluginCommandField[]; submitLabel?: string };
  /** Where it stands in the pet's menu: at the top, or in a submenu with the plugin's name, as it does when left out. */
  placement?: 'top' | 'submenu';
  /** The highest comes first. */
  priority?: number;
  /** At the top as well. */
  featured?: boolean;
  icon?: PluginHostIcon | PluginAssetRef;
  /**
   * From 1,000 to 300,000; five seconds when left out. A handler that takes longer goes on, but people read that it failed, unless
   * it has opened a panel or a file dialog.
   */
  timeoutMs?: number;
}

export interface PluginCommandField {
  id: string;
  type: keyof FieldValues;
  label: string;
  required?: boolean;
  default?: unknown;
  options?: readonly { value: string; label: string }[];
  min?: number;
  max?: number;
  maxLength?: number;
}

interface FieldValues {
  text: string;
  textarea: string;
  number: number;
  boolean: boolean;
  select: string;
  multiSelect: string[];
  /** Such as `09:30`. */
  time: string;
  /** Such as `2027-01-31`. */
  date: string;
  list: string[];
}

/** What a command's form answers, as far as the editor can read the form. */
export type PluginCommandValues<Command> = Command extends {
  form: { fields: readonly (infer Field extends PluginCommandField)[] };
}
  ? { [F in Field as F['id']]: FieldValues[F['type']] }
  : Record<string, unknown> | undefined;

export interface Status {
  /** A few words in the plugin's details, which "Configure" opens. Needs `status`. */
  set(status: string | { text: string; tone?: PluginTone }): Promise<void>;
  clear(): Promise<void>;
}

// Time

/**
 * All need `schedule`. The id names the schedule: a later one with the same id takes its place. None outlives its plugin, so set
 * them at each start. At most 64 at a time.
 */
export interface Schedule {
  /** After 1 ms at least. */
  once(id: string, delayMs: number, callback: () => unknown): Promise<void>;
  /** After 600,000 ms (ten minutes) at least, counted from the end of each run. */
  every(id: string, intervalMs: number, callback: () => unknown): Promise<void>;
  /** At a local time such as `09:30`, with two digits each; days count from Sunday, 0. */
  daily(id: string, at: string | { time: string; days?: number[] }, callback: () => unknown): Promise<void>;
  /** Five fields: minute, hour, day of the month, month, day of the week. */
  cron(id: string, expression: string, callback: () => unknown): Promise<void>;
  at(id: string, isoTimestamp: string, callback: () => unknown): Promise<void>;
  list(): Promise<{ id: string; nextRunMs: number }[]>;
  cancel(id: string): Promise<void>;
  cancelAll(): Promise<void>;
}

// What is kept

/**
 * JSON values, 5 MiB in all. However long their lists are, they are kept whole. A key has up to 128 characters: letters from a to
 * z in either case, digits, `.`, `_`, `:` and `-`. Needs `storage`.
 */
export interface Storage {
  get(key: string): Promise<OwnData>;
  set(key: string, value: unknown): Promise<void>;
  delete(key: string): Promise<void>;
  keys(): Promise<string[]>;
  subscribe(key: string, listener: (value: OwnData) => void): Stop;
}

/** Encrypted, and gone with the plugin. Needs `secrets`. */
export interface Secrets {
  get(key: string): Promise<string | undefined>;
  set(key: string, value: string): Promise<void>;
  delete(key: string): Promise<void>;
  has(key: string): Promise<boolean>;
}

/**
 * The settings: what the user has saved in the plugin's form, and the manifest's defaults for the rest. One without a `default`
 * is missing until then, though the form shows a 0, an empty list or the like.
 */
export interface Config {
  /** By the keys of the manifest's `configSchema`. Whoever saves new ones starts the plugin anew, so read them once. */
  get(): Promise<Record<string, OwnData>>;
  onChange(listener: (config: Record<string, OwnData>) => void): Stop;
}

// Events

/** What comes with each event. */
export interface PluginEvents {
  'pet:clicked': { petId: string };
  'pet:doubleClicked': { petId: string };
  'pet:dragStart': { petId: string };
  'pet:dragEnd': { petId: string };
  'pet:hover': { petId: string };
  /** Needs `pet:drop`, too. */
  'pet:drop':
    | { kind: 'text'; text: string; petId: string }
    | { kind: 'files'; files: PluginDroppedFile[]; petId: string };
  'idle:enter': { idleSeconds: number };
  'idle:exit': { idleSeconds: number };
  /** Also when a plugin moves the user's own pet to words or reactions. */
  'agent:activity': {
    kind: 'react' | 'say';
    reaction?: PluginReaction;
    active: boolean;
    petId: string;
    surface: 'agent' | 'default';
  };
  'config:changed': Record<string, unknown>;
  'screen:locked': Record<string, never>;
  'screen:unlocked': Record<string, never>;
  'power:battery-low': { percent: number };
  'power:charging': { charging: boolean };
  'display:changed': { displays: number };
  online: Record<string, never>;
  offline: Record<string, never>;
  'day:partChanged': { part: 'morning' | 'afternoon' | 'evening' | 'night' };
}
export type PluginEventName = keyof PluginEvents;

export interface Events {
  /** Needs `events`. */
  on<Name extends PluginEventName>(event: Name, listener: (payload: PluginEvents[Name]) => void): Stop;
}

/** Messages between plugins. Needs `bus`. */
export interface Bus {
  /** Reaches every other plugin that listens. */
  publish(topic: string, payload?: unknown): Promise<void>;
  subscribe(topic: string, listener: (payload: unknown) => void): Stop;
}

// Sounds, notifications, voice

export interface Audio {
  /** A sound of the program, one of the plugin's own, or one that the user chose. Needs `audio`. */
  play(
    sound: PluginHostSound | PluginAssetRef | PluginUserSound,
    options?: { volume?: number },
  ): Promise<void>;
  /** Keeps a sound that the user has picked. Needs `files`, too. */
  importUserSound(file: PluginFileHandle, options?: { name?: string }): Promise<PluginUserSound>;
  forgetUserSound(sound: PluginUserSound): Promise<void>;
  stop(): Promise<void>;
}

export type PluginHostSound = 'chime' | 'pop' | 'nom' | 'alert' | 'level-up' | 'tick' | 'success' | 'error';

export interface PluginUserSound {
  kind: 'user-sound';
  id: string;
  name?: string;
}

export interface Notify {
  /** A notification of the system. Needs `notify`. */
  notify(notification: { title: string; body?: string; sound?: boolean }): Promise<void>;
}

export interface Voice {
  /** Needs `voice:speak`. */
  speak(text: string, options?: { voice?: string; rate?: number }): Promise<void>;
  /** Needs `voice:listen`. */
  listen(options?: { timeoutMs?: number }): Promise<{ text: string }>;
}

// The network

/**
 * Reaches only the hosts that the manifest names, over `https:`. Needs `network`, and `network:write` for anything but GET. With
 * `network:local` it also reaches this computer and its own network, and there over `http:` too; such hosts stand in the manifest
 * with their port, as in `localhost:8080`. Redirects are refused.
 */
export interface Net {
  fetch(url: string, options?: PluginFetchOptions): Promise<PluginHttpResponse>;
  /** Ends when the listener fails. */
  stream(
    url: string,
    options: PluginFetchOptions | undefined,
    onChunk: (text: string) => unknown,
  ): Promise<{ status: number; ok: boolean }>;
}

/** The same for GET alone, and never to this computer or its own network: `net.fetch` goes there. */
export interface Http {
  fetch(
    url: string,
    options?: Pick<PluginFetchOptions, 'headers' | 'timeoutMs'>,
  ): Promise<PluginHttpResponse>;
}

export interface PluginFetchOptions {
  method?: string;
  /** Those that say who asks, such as `cookie` and `referer`, are left out. */
  headers?: Record<string, string>;
  /** A text goes as it is, a list or a record as JSON. Say which it is with a `content-type`. */
  body?: unknown;
  /** From 1,000 to 120,000; 10,000 when left out. */
  timeoutMs?: number;
}

export interface PluginHttpResponse {
  status: number;
  /** From 200 to 299. Others don't fail the call. */
  ok: boolean;
  /** `content-type`, `etag`, `last-modified`, `retry-after` and `x-ratelimit-remaining`. */
  headers: Record<string, string>;
  /** Up to 4 MiB. */
  text: string;
  /** If the server calls it `application/json`, and it is. */
  json?: OwnData;
}

export interface Auth {
  /**
   * Opens the service's page in the user's browser, and settles once they have decided there, after five minutes at the
   * latest: a command should not wait for it. Needs `auth`, as all of these do.
   */
  oauth(config: {
    provider: 'google' | 'spotify';
    clientId: string;
    clientSecret?: string;
    scopes: string[];
  }): Promise<{ accessToken: string; refreshToken?: string; expiresAt?: number }>;
  /** Also after a new start. Fails with the code `invalid_grant` when the user has to sign in anew. */
  refresh(provider: string): Promise<{ accessToken: string; expiresAt?: number }>;
  /** Also ends a sign-in that still waits for its user. */
  signOut(provider: string): Promise<void>;
}

// Models and the assistant

/** The model that the user has chosen for plugins. Needs `ai`. */
export interface Ai {
  available(): Promise<boolean>;
  complete(
    request: PluginAiRequest,
  ): Promise<{ text: string; toolCalls?: { name: string; input: unknown }[] }>;
  stream(request: PluginAiRequest, onToken: (text: string) => void): Promise<{ text: string }>;
}

export interface PluginAiRequest {
  messages: { role: 'user' | 'assistant'; content: string }[];
  system?: string;
  maxTokens?: number;
  temperature?: number;
  tools?: { name: string; description?: string; inputSchema: Record<string, unknown> }[];
}

export interface Assistant {
  /** Something that the pet can do when its user asks for it. The schema's type is `object`. */
  registerCapability(
    capability: { id: string; description: string; inputSchema: Record<string, unknown> },
    handler: (input: never) => Record<string, unknown> | Promise<Record<string, unknown>>,
  ): Promise<void>;
  unregisterCapability(id: string): Promise<void>;
}

// Files and the system

export interface Files {
  /**
   * Lets the user choose; empty when they don't. A plugin can have one file dialog open at a time. Needs `files`.
   */
  pick(options?: { accept?: string[]; multiple?: boolean }): Promise<PluginFileHandle[]>;
  /** Asks the user where to. It settles just so when they cancel, so don't tell them that it's saved. Needs `files`. */
  save(file: { suggestedName: string; data: string | Uint8Array }): Promise<void>;
}

export interface PluginFileHandle {
  readonly fileId: string;
  readonly name: string;
  readonly sizeBytes: number;
  readText(): Promise<string>;
  readBytes(): Promise<Uint8Array>;
}

export interface PluginDroppedFile {
  readonly name: string;
  readonly sizeBytes: number;
  readText(): Promise<string>;
}

export interface System {
  info(): Promise<PluginSystemInfo>;
  /** Needs `system:metrics`. */
  metrics(): Promise<PluginSystemMetrics>;
  /** Needs `system:openExternal`. */
  openExternal(url: string): Promise<void>;
  /** Only while a command of the plugin runs. Needs `clipboard`. */
  readClipboardText(): Promise<string>;
  /** Needs `clipboard`. */
  writeClipboardText(text: string): Promise<void>;
}

export interface PluginSystemInfo {
  platform: 'mac' | 'win' | 'linux';
  locale: string;
  timezone: string;
  theme: 'dark' | 'light';
  appVersion: string;
  online: boolean;
}

export interface PluginSystemMetrics {
  cpuPercent: number;
  memUsedPercent: number;
  gpuPercent?: number;
  diskUsedPercent?: number;
  battery?: { percent: number; charging: boolean };
  network?: { downloadBytesPerSecond: number; uploadBytesPerSecond: number };
  /** Whether the figures that may be missing are from the last 15 seconds. */
  extendedMetricsFresh?: boolean;
  extendedMetricsSampledAt?: number;
}

export interface Log {
  debug(...values: unknown[]): void;
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
}
