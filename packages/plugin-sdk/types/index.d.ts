/**
 * What a plugin's code can do. The program hands `PluginSdk` to the plugin's `start`; everything else is reached from there.
 *
 * ```js
 * // main.js, named as "entry" in burrowly.plugin.json
 * export default () => ({
 *   async start(sdk) {
 *     await sdk.commands.register({ id: 'wave', title: 'Say hello' }, () => sdk.pet.react('waving'));
 *   },
 * });
 * ```
 *
 * A call that is refused rejects with an `Error` that says why, for example that the manifest doesn't name its permission. The
 * program's log has the same, with an explanation and the line.
 *
 * Of each list and each record that a call is given, 100 entries arrive, and the log says when some didn't. Only what goes into
 * `storage` has no such limit.
 */
import type { Pets, PluginPetHandle } from './pets.js';
import type {
  Ai,
  Assistant,
  Audio,
  Auth,
  Bus,
  Commands,
  Config,
  Events,
  Files,
  Http,
  Log,
  Net,
  Notify,
  Schedule,
  Secrets,
  Status,
  Storage,
  System,
  Voice,
} from './services.js';
import type { Assets, Ui } from './ui.js';

export type * from './pets.js';
export type * from './services.js';
export type * from './sessions.js';
export type * from './ui.js';

/** Returned by the function that a plugin's module exports as `default` or `register`, or handed to `BurrowlyPlugin.register`. */
export interface Plugin {
  /** The plugin counts as started when this has settled, which may take ten seconds. */
  start?(sdk: PluginSdk): void | Promise<void>;
  /** The plugin is about to end. Nothing waits for it, and the SDK is closed already. */
  stop?(): void;
}

export interface PluginSdk {
  /** The user's own pet. */
  readonly pet: PluginPetHandle;
  readonly pets: Pets;
  readonly ui: Ui;
  readonly assets: Assets;
  readonly audio: Audio;
  readonly events: Events;
  readonly bus: Bus;
  readonly schedule: Schedule;
  readonly storage: Storage;
  readonly config: Config;
  readonly net: Net;
  readonly http: Http;
  readonly notify: Notify;
  readonly ai: Ai;
  readonly secrets: Secrets;
  readonly voice: Voice;
  readonly auth: Auth;
  readonly files: Files;
  readonly system: System;
  readonly commands: Commands;
  readonly status: Status;
  readonly assistant: Assistant;
  readonly log: Log;
  /** A text of the plugin's own `locales`, in the user's language. `{name}` in it stands for the value of that name. */
  t(key: string, values?: Record<string, unknown>): string;
  /** The user's language, such as `en` or `pt-BR`. */
  readonly locale: string;
}

declare global {
  /** For plugins that export nothing. */
  var BurrowlyPlugin: { register(plugin: Plugin): void };
}
