/**
 * Burrowly's hooks in the text of Claude Code's `settings.json`, beside the user's own. An event that a version doesn't
 * know can void the whole file, permissions too, so each is written only for versions that know it.
 */
import { readSettings, removeSetting, setSetting } from '@burrowly/agent-events/settings';

/** Each with the first version that is known to take it. */
const events: Record<string, string> = {
  SessionStart: '0',
  UserPromptSubmit: '0',
  PreToolUse: '0',
  PermissionRequest: '0',
  Notification: '0',
  PreCompact: '0',
  Stop: '0',
  StopFailure: '2.1.100',
  Interrupt: '2.1.358',
  SessionEnd: '0',
};

/** Claude Code waits for its hooks. */
const timeoutSeconds = 5;
const mark = 'hook --burrowly-managed';

interface HookGroup {
  matcher?: string;
  hooks?: { type?: string; command?: unknown; timeout?: number }[];
}

/** Groups of hooks by the name of their event. */
export type ClaudeHooks = Record<string, HookGroup[]>;

/** `command` is a line for the shell that ends in "hook --burrowly-managed". */
export function createBurrowlyHookSettingsPreview(command: string, claudeVersion = ''): ClaudeHooks {
  const known = Object.keys(events).filter(event => isAtLeast(claudeVersion, events[event] as string));
  const group = () => [{ hooks: [{ type: 'command', command, timeout: timeoutSeconds }] }];
  return Object.fromEntries(known.map(event => [event, group()]));
}

/** Burrowly's part of what stands there. Throws, as the others do, for a text that is no valid JSON. */
export function findClaudeHooks(settings: string): ClaudeHooks {
  return Object.fromEntries(
    Object.entries(readHooks(settings))
      .map(([event, groups]) => [event, groups.filter(isOurs)] as const)
      .filter(([, ours]) => ours.length > 0),
  );
}

/** In place of those that stand there. */
export function withClaudeHooks(settings: string, hooks: ClaudeHooks): string {
  let text = withoutClaudeHooks(settings);
  for (const [event, groups] of Object.entries(hooks))
    for (const group of groups)
      text = setSetting(text, ['hooks', event, readHooks(text)[event]?.length ?? 0], group);
  return text;
}

export function withoutClaudeHooks(settings: string): string {
  let text = settings;
  for (const [event, groups] of Object.entries(readHooks(settings)))
    for (const [at, group] of [...groups.entries()].reverse())
      if (isOurs(group)) text = removeSetting(text, ['hooks', event, at]);
  return text;
}

/** Only lists: what else stands there is the user's, and Claude Code's to judge. */
function readHooks(settings: string): ClaudeHooks {
  const { hooks } = readSettings(settings) as { hooks?: object };
  return Object.fromEntries(Object.entries(hooks ?? {}).filter(([, groups]) => Array.isArray(groups)));
}

/** Groups in which the user has put other commands beside ours count as the user's. */
const isOurs = (group: HookGroup | null): boolean =>
  group?.hooks?.length === 1 && String(group.hooks[0]?.command).endsWith(mark);

/** An unknown version gets what every one knows. */
function isAtLeast(version: string, least: string): boolean {
  if (least === '0') return true;
  const [have, want] = [version, least].map(text =>
    (/\d+\.\d+\.\d+/.exec(text)?.[0] ?? '0').split('.').map(Number),
  );
  const at = (want as number[]).findIndex((part, index) => part !== have?.[index]);
  return at === -1 || (have?.[at] ?? 0) > (want?.[at] ?? 0);
}
