/** Burrowly's hooks in an agent's own settings, with a copy beside them of what stood there before. */
import {
  findHooks,
  type HookSettings,
  type MadeParts,
  withHooks,
  withoutHooks,
} from '@burrowly/agent-events/settings';
import { readText, refuseReadOnly, writeText } from './settings-file';

export const backupPathOf = (path: string): string => `${path}.before-burrowly`;

/** In place of ours that stand there. Both answer where the copy lies, if one was needed. */
export function installHooksIn(path: string, hooks: HookSettings): string | undefined {
  refuseReadOnly(path);
  const text = readText(path);
  const isUntouched = text !== undefined && Object.keys(findHooks(text)).length === 0;
  if (isUntouched) writeText(backupPathOf(path), text);
  writeText(path, withHooks(text ?? '', hooks));
  return isUntouched ? backupPathOf(path) : undefined;
}

export function removeHooksFrom(path: string): string | undefined {
  const text = readText(path) ?? '';
  const backupPath = backupPathOf(path);
  const before = readText(backupPath);
  const made: MadeParts = new Set();
  // Nobody has changed anything since, so it can be as it was to the last blank.
  if (withHooks(before ?? '', findHooks(text), made) === text) {
    writeText(path, before);
    writeText(backupPath, undefined);
    return undefined;
  }
  writeText(backupPath, text);
  writeText(path, withoutHooks(text, made) || undefined);
  return backupPath;
}
