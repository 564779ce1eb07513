/**
 * What the program does for plugins. The SDK has judged every argument and counted every call by then; here is only the
 * effect.
 */
import type {
  PluginAiRequest,
  PluginMoveByOptions,
  PluginMoveToOptions,
  PluginPetListing,
  PluginPetState,
  PluginReactOptions,
  PluginReminder,
  PluginReminderAnswer,
  PluginSystemInfo,
  PluginSystemMetrics,
  PluginTone,
  PluginWanderOptions,
  Point,
} from '@burrowly/plugin-sdk';
import type { LetterChoice } from '../../../protocol/control-center';
import type { PluginSpriteLayout, UserSoundRef } from '../../../protocol/plugins';
import type { Reaction } from '../../../protocol/reactions';
import type { BubbleCallbacks, BubbleHandle, PluginBubbleDescriptor } from '../../pet-window';
import type { Stop } from '../../platform';
import type { Practices } from '../../practice';

export interface PluginHostCapabilities {
  bubbles: Bubbles;
  audio: Audio;
  events: { subscribe(eventName: string, handler: (payload: unknown) => void): Stop };
  pets: Pets;
  toast(plugin: PluginStart, toast: PluginToast): Promise<void>;
  notify(plugin: PluginStart, notification: PluginNotification): Promise<void>;
  panels: { open(options: PluginPanelOptions): Promise<PluginPanelHandle> };
  delivery: {
    /**
     * `ended` hears why, unless a later letter with the same key or the plugin's end came first, and which of the letter's
     * choices somebody has made.
     */
    register(
      plugin: PluginStart,
      letter: Letter,
      ended: (reason: DeliveryEnd, choice?: string) => void,
    ): Promise<DeliveryHandle>;
    /** Ends all deliveries of the plugin, and tells none of them. */
    teardown(pluginId: string): void;
  };
  reminders: Reminders;
  session: Practices;
  secrets: Secrets;
  ai: {
    available(): Promise<boolean>;
    complete(request: PluginAiRequest): Promise<unknown>;
    stream(request: PluginAiRequest, onToken: (text: string) => void): Promise<unknown>;
  };
  voice: {
    speak(text: string, options: { voice?: string; rate?: number }, signal: AbortSignal): Promise<void>;
    listen(timeoutMs: number, signal: AbortSignal): Promise<unknown>;
  };
  auth: {
    oauth(plugin: PluginStart, config: PluginOauthConfig): Promise<PluginOauthTokens>;
    refresh(pluginId: string, provider: string): Promise<Omit<PluginOauthTokens, 'refreshToken'>>;
    signOut(pluginId: string, provider: string): Promise<void>;
  };
  files: Files;
  system: System;
  settings: PluginHostSettings;
  shutdown(): void;
}

export interface PluginToast {
  text: string;
  tone?: PluginTone;
  durationMs?: number;
}

export interface PluginNotification {
  title: string;
  body?: string;
  sound: boolean;
}

/** One start of a plugin. What it has begun goes with the signal. */
export interface PluginStart {
  readonly pluginId: string;
  readonly signal: AbortSignal;
}

/** Asked anew at every call that needs one. */
export interface PluginHostSettings {
  audioAllowed(): boolean;
  dynamicSpeechAllowed(): boolean;
  voiceAllowed(): boolean;
  listenAllowed(): boolean;
  inQuietHours(): boolean;
}

// Bubbles

export interface Bubbles {
  /** `petId` is a pet's handle. */
  show(options: {
    petId: string;
    pluginId: string;
    bubble: PluginBubbleDescriptor;
    callbacks: BubbleCallbacks;
  }): BubbleHandle;
}

// Sounds

export type PluginSoundSpec =
  | { kind: 'named'; name: string }
  | { kind: 'user-sound'; pluginId: string; id: string }
  | { kind: 'file'; path: string };

export interface Audio {
  play(sound: PluginSoundSpec, volume: number): Promise<void>;
  importUserSound(pluginId: string, fileId: string, options: { name?: string }): Promise<UserSoundRef>;
  forgetUserSound(pluginId: string, sound: { kind: 'user-sound'; id: string }): Promise<void>;
  stop(): Promise<void>;
}

// Pets

export type PluginPetAnimation =
  | { kind: 'reaction'; reaction: Reaction }
  | {
      kind: 'sprite';
      spritePath: string;
      frameWidth?: number;
      frameHeight?: number;
      loop: boolean;
      fps: number;
    };

export interface PluginPetSpawnSpec {
  petId: string;
  name?: string;
  position?: Point;
}

/** A pet as plugins reach it, whoever has it. */
export interface PluginPet {
  show(): void;
  hide(): void;
  react(plugin: PluginStart, reaction: Reaction, options?: PluginReactOptions): void;
  setAnimation(plugin: PluginStart, animation: PluginPetAnimation): void;
  setScale(plugin: PluginStart, scale: number): void;
  setStatusReaction(plugin: PluginStart, reaction: Reaction | null): void;
  // Each settles when the move has ended, however it did. The first three only begin on the user's pet.
  moveBy(plugin: PluginStart, options: PluginMoveByOptions): Promise<void>;
  wander(plugin: PluginStart, options: PluginWanderOptions): Promise<void>;
  moveToHome(plugin: PluginStart): Promise<void>;
  moveTo(plugin: PluginStart, point: Point, options: PluginMoveToOptions): Promise<void>;
  followCursor(plugin: PluginStart, options: { enabled: boolean; lag?: number }): void;
  physics(plugin: PluginStart, options: { gravity: boolean; bounce?: number; climbEdges: boolean }): void;
  getState(): PluginPetState;
}

/** Each order begins with the pet's handle: `default`, or what `spawn` has answered. */
type ByHandle<Pet> = {
  [Order in keyof Pet]: Pet[Order] extends (...args: infer Args) => infer Answer
    ? (pet: string, ...args: Args) => Promise<Awaited<Answer>>
    : never;
};

export interface Pets extends ByHandle<PluginPet> {
  list(): Promise<PluginPetListing[]>;
  /** Goes with its plugin, if nobody closes it before. `closed` hears of either. */
  spawn(plugin: PluginStart, spec: PluginPetSpawnSpec, closed: () => void): Promise<string>;
  close(pet: string): Promise<void>;
  onTick(pet: string, listener: (elapsedMs: number) => void): Stop;
  onChange(listener: (pets: PluginPetListing[]) => void): Stop;
}

// Panels, deliveries

export interface PluginPanelOptions {
  pluginId: string;
  /** Its abort closes the panel, whether it is open yet or not. */
  signal: AbortSignal;
  installPath: string;
  panelPath: string;
  /** Its plugin's name stands behind it. */
  title: string | undefined;
  width: number;
  height: number;
  /** The user has just asked for it, and gets the keyboard there. */
  isWanted: boolean;
  onMessage(message: unknown): void;
  onClosed(): void;
}

/** None of it does anything once the panel is closed. */
export interface PluginPanelHandle {
  show(isWanted: boolean): void;
  hide(): void;
  postMessage(message: unknown): void;
  close(): void;
}

export interface Letter {
  /** The plugin has one letter of each. */
  key: string;
  courier: CourierSprite;
  title: string;
  detail: string;
  /** Buttons for whoever reads it in a list. A courier has none: a click there chooses nothing. */
  choices?: readonly LetterChoice[];
  expiresAt: number;
}

/** A strip of frames beside each other. */
export interface CourierSprite extends PluginSpriteLayout {
  path: string;
}

export type DeliveryEnd = 'click' | 'manual' | 'expired';

export interface DeliveryHandle {
  dismiss(): Promise<void>;
}

// Reminders

export interface Reminders {
  /** Settles when its user has confirmed it, or when nothing comes of it any more. */
  remind(plugin: PluginStart, reminder: Reminder): Promise<PluginReminderAnswer>;
  /** Without a key, all that the plugin has promised. */
  withdraw(pluginId: string, key?: string): void;
}

export interface Reminder extends Pick<PluginReminder, 'key' | 'text' | 'title' | 'at' | 'as'> {
  /** None for words that others had better not read over a shoulder. */
  bubble?: PluginBubbleDescriptor;
  ring(): void;
}

// Secrets and sign-ins

/** Apart for each plugin. */
export interface Secrets {
  get(pluginId: string, key: string): Promise<string | undefined>;
  /** `isWished`: its user has just chosen something of the plugin. */
  set(pluginId: string, key: string, value: string, isWished?: boolean): Promise<void>;
  delete(pluginId: string, key: string): Promise<void>;
  has(pluginId: string, key: string): Promise<boolean>;
}

export interface PluginOauthConfig {
  provider: 'google' | 'spotify';
  clientId: string;
  clientSecret?: string;
  scopes: string[];
}

export interface PluginOauthTokens {
  accessToken: string;
  refreshToken?: string;
  expiresAt?: number;
}

// Files and the system

export interface PickedFile {
  fileId: string;
  name: string;
  sizeBytes: number;
}

export interface Files {
  pick(options: { accept?: string[]; multiple: boolean }): Promise<PickedFile[]>;
  read(fileId: string, encoding: 'text' | 'bytes'): Promise<string | Uint8Array>;
  save(file: { suggestedName: string; data: string | Uint8Array }): Promise<void>;
}

export interface System {
  info(): Promise<PluginSystemInfo>;
  metrics(): Promise<PluginSystemMetrics>;
  openExternal(url: string): Promise<void>;
  readClipboardText(): Promise<string>;
  writeClipboardText(text: string): Promise<void>;
}
