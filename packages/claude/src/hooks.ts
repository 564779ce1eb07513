/**
 * Burrowly's hooks in Claude Code's `settings.json`. An event that a version doesn't know can void the whole file,
 * permissions too, so each is written only for versions that know it.
 */
import type { HookSettings } from '@burrowly/agent-events/settings';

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

/** `command` is a line for the shell. */
export function createBurrowlyHookSettingsPreview(command: string, claudeVersion = ''): HookSettings {
  const known = Object.keys(events).filter(event => isAtLeast(claudeVersion, events[event] as string));
  const group = () => [{ hooks: [{ type: 'command', command, timeout: timeoutSeconds }] }];
  return Object.fromEntries(known.map(event => [event, group()]));
}

/** An unknown version gets what every one knows. */
function isAtLeast(version: string, least: string): boolean {
  if (least === '0') return true;
  const [have, want] = [version, least].map(text =>
    (/\d+\.\d+\.\d+/.exec(text)?.[0] ?? '0').split('.').map(Number),
  );
  const at = (want as number[]).findIndex((part, index) => part !== have?.[index]);
  return at === -1 || (have?.[at] ?? 0) > (want?.[at] ?? 0);
}
