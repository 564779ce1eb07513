/** Burrowly's hooks in the text of an agent's settings, beside the user's own: lists below `hooks`, one for each event. */
import { type MadeParts, readSettings, removeSetting, setSetting } from './settings-text';

/** By the name of their event. */
export type HookSettings = Record<string, HookEntry[]>;

/** One command, or a group of them with what they are for. */
export type HookEntry = { command?: unknown; hooks?: { command?: unknown }[] };

/** What the command line of each of our hooks ends in. */
export const hookArguments = ['hook', '--burrowly-managed'];

/** Burrowly's part of what stands there. Throws, as the others do, for a text that is no valid JSON. */
export function findHooks(settings: string): HookSettings {
  return Object.fromEntries(
    Object.entries(readHooks(settings))
      .map(([event, entries]) => [event, entries.filter(isOurs)] as const)
      .filter(([, ours]) => ours.length > 0),
  );
}

/** In place of those that stand there. */
export function withHooks(settings: string, hooks: HookSettings, made?: MadeParts): string {
  let text = withoutHooks(settings, made);
  made?.clear();
  for (const [event, entries] of Object.entries(hooks))
    for (const entry of entries)
      text = setSetting(text, ['hooks', event, readHooks(text)[event]?.length ?? 0], entry, made);
  return text;
}

export function withoutHooks(settings: string, made?: MadeParts): string {
  let text = settings;
  for (const [event, entries] of Object.entries(readHooks(settings)))
    for (const [at, entry] of [...entries.entries()].reverse())
      if (isOurs(entry)) text = removeSetting(text, ['hooks', event, at], made);
  return text;
}

/** Only lists: what else stands there is the user's, and the agent's to judge. */
function readHooks(settings: string): HookSettings {
  const { hooks } = readSettings(settings) as { hooks?: object };
  return Object.fromEntries(Object.entries(hooks ?? {}).filter(([, entries]) => Array.isArray(entries)));
}

/** Groups in which the user has put other commands beside ours count as the user's. */
function isOurs(entry: HookEntry | null): boolean {
  const commands = entry?.hooks ?? [entry];
  return commands.length === 1 && String(commands[0]?.command).endsWith(hookArguments.join(' '));
}
