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
  PostToolUse: '0',
  PostToolUseFailure: '0',
  PermissionRequest: '0',
  Notification: '0',
  SubagentStop: '0',
  PreCompact: '0',
  PostCompact: '2.1.358',
  Stop: '0',
  StopFailure: '2.1.100',
  Interrupt: '2.1.358',
  SessionEnd: '0',
};

/** Claude Code waits for its hooks. */
const timeoutSeconds = 5;

/**
 * The end of a tool, and of a helper, is news only while the user is asked something, which files of `@burrowly/agent-events`
 * tell. So the shell looks, and hardly ever starts our program.
 */
const endsQuestion = ['PostToolUse', 'PostToolUseFailure', 'SubagentStop'];
const ifAsked = 'set -- "$XDG_RUNTIME_DIR/burrowly/agent-$PPID".*.question; [ ! -e "$1" ] || ';

/** `command` is a line for the shell. */
export function createBurrowlyHookSettingsPreview(command: string, claudeVersion = ''): HookSettings {
  const known = Object.keys(events).filter(event => isAtLeast(claudeVersion, events[event] as string));
  const lineFor = (event: string) => (endsQuestion.includes(event) ? ifAsked + command : command);
  return Object.fromEntries(
    known.map(event => [
      event,
      [{ hooks: [{ type: 'command', command: lineFor(event), timeout: timeoutSeconds }] }],
    ]),
  );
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
