/**
 * What the host has a plugin's page do. It comes as a message and never as a script, since the engine takes a script of the
 * program for a click: with that, a page may write to the clipboard.
 */
import { push, request } from './bridge';
import { integer, list, oneOf, params, text } from './check';

export interface PluginErrands {
  start(moduleUrl: string): Promise<void>;
  /** Runs a function that the plugin has handed over, and answers what it returned. */
  run(callbackId: string, args: unknown[]): Promise<unknown>;
  stop(): void;
  /** Does nothing, and no page that hangs can do that. */
  rest(): void;
}

/**
 * All of one moment, each with its number and its arguments as JSON: every message wakes four processes. Each start of a plugin
 * has channels of its own.
 */
export const pluginErrands = (token: string) =>
  push(
    `burrowly:plugin-errands:${token}`,
    params(list(params(integer, oneOf('start', 'run', 'stop', 'rest'), text()))),
  );

/** The longest JSON text of what an errand answers. Nobody in the host takes more. */
export const longestPluginAnswer = 256 * 1024;

/** Each errand's number, with the JSON of a `PluginErrandAnswer`. */
export const pluginErrandsDone = (token: string) =>
  request<void>()(
    `burrowly:plugin-errands-done:${token}`,
    params(list(params(integer, text(longestPluginAnswer)))),
  );

/** `failure` has so many characters at most. It is kept with the plugin, and people may have to read it. */
export const longestPluginFailure = 500;

/** `line` is where the plugin's code failed, if it did there. With `mayPass` it was the engine that failed. */
export type PluginErrandAnswer = { value?: unknown } | { failure: string; line?: number; mayPass?: true };
