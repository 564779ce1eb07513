/**
 * What the host has a plugin's page do. It comes as a message and never as a script, since the engine takes a script of the
 * program for a click: with that, a page may write to the clipboard.
 */
import { push, request } from './bridge';
import { integer, oneOf, params, text } from './check';

export interface PluginErrands {
  start(moduleUrl: string): Promise<void>;
  /** Runs a function that the plugin has handed over, and answers what it returned. */
  run(callbackId: string, args: unknown[]): Promise<unknown>;
  stop(): void;
}

/** Each start of a plugin has channels of its own. `args` is JSON. */
export const pluginErrand = (token: string) =>
  push(`burrowly:plugin-errand:${token}`, params(integer, oneOf('start', 'run', 'stop'), text()));

/** The longest JSON text of what an errand answers. Nobody in the host takes more. */
export const longestPluginAnswer = 256 * 1024;

/** `answer` is the JSON of a `PluginErrandAnswer`. */
export const pluginErrandDone = (token: string) =>
  request<void>()(`burrowly:plugin-errand-done:${token}`, params(integer, text(longestPluginAnswer)));

/** `failure` has so many characters at most. It is kept with the plugin, and people may have to read it. */
export const longestPluginFailure = 500;

/** `line` is where the plugin's code failed, if it did there. With `mayPass` it was the engine that failed. */
export type PluginErrandAnswer = { value?: unknown } | { failure: string; line?: number; mayPass?: true };
