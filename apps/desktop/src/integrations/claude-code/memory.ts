/**
 * Tells Claude Code when to use its pet: in a file of ours, `burrowly.md`, which the user's `CLAUDE.md` imports. In both
 * only what stands between our markers is ever written, moved or removed.
 */
import { lstatSync, rmSync, type Stats } from 'node:fs';
import { join } from 'node:path';
import {
  createBurrowlyMemoryBlock,
  createManagedBlock,
  joinGaps,
  memoryBlock,
  removeBurrowlyMemoryBlock,
  upsertBurrowlyMemoryBlock,
} from '@burrowly/agent-events/settings';
import type { ClaudeMemoryStatus } from '../../../protocol/integrations';
import { isMissing, replaceFile } from '../../files';
import { readText, refuseReadOnly } from '../settings-file';

const burrowlyClaudeImportLine = '@~/.claude/burrowly.md';
/**
 * A file of exactly 1,048,576 bytes is still accepted; one byte more is refused.
 */
const maxClaudeMemoryBytes = 1024 * 1024;

const importBlock = createManagedBlock('BURROWLY:IMPORT', [burrowlyClaudeImportLine]);

// The texts

/** None of ours where the user imports the file already. */
export function ensureManagedImport(text: string): string {
  // Removes our block before adding it again, so a repeated install leaves a single one, at the
  // end. If 'mine' is left over, the result is 'mine', an empty line and the block; if nothing is,
  // the block stands alone.
  const own = removeManagedImport(text).trimEnd();
  if (hasOwnImport(own)) return `${own}\n`;
  return `${own && `${own}\n\n`}${importBlock.text}\n`;
}

export function removeManagedImport(text: string): string {
  const own = joinGaps(text.replace(importBlock.all, ''));
  const kept = own.trimEnd();
  // Whatever blank space ended the text shrinks to one line break if it held any, and to nothing
  // otherwise: 'a\n\n' ends as 'a\n', 'a  ' as 'a'.
  return own.slice(kept.length).includes('\n') ? `${kept}\n` : kept;
}

/**
 * Our blocks are cut out first, or the import line inside them would pass for the user's. Trimming
 * allows for indentation and for the '\r' of Windows line ends.
 */
const hasOwnImport = (text: string): boolean =>
  text
    .replace(importBlock.all, '')
    .split('\n')
    .some(line => line.trim() === burrowlyClaudeImportLine);

// The files

export function getClaudeMemoryPaths(home: string) {
  const claudeDir = join(home, '.claude');
  return {
    claudeDir,
    claudeMdPath: join(claudeDir, 'CLAUDE.md'),
    burrowlyMemoryPath: join(claudeDir, 'burrowly.md'),
  };
}

/** Both answer whether anything changed, and throw what the user is told. */
export function installClaudeBurrowlyMemory(home: string): boolean {
  // Writes `burrowly.md` before the import, so a failure in between leaves no import that points
  // to a missing file.
  const { claudeMdPath, burrowlyMemoryPath } = getClaudeMemoryPaths(home);
  checkSafety(home);
  const isNew = change(burrowlyMemoryPath, text =>
    upsertBurrowlyMemoryBlock(text, createBurrowlyMemoryBlock()),
  );
  // `change` has to stand on the left: after a true `isNew`, `||` would skip it and the import
  // would not be written.
  return change(claudeMdPath, ensureManagedImport) || isNew;
}

export function uninstallClaudeBurrowlyMemory(home: string): boolean {
  const { claudeMdPath, burrowlyMemoryPath } = getClaudeMemoryPaths(home);
  checkSafety(home);
  // With an import of the user's own, `burrowly.md` must remain even when nothing is left in it.
  const isStillImported = hasOwnImport(readText(claudeMdPath) ?? '');
  const wasImported = change(claudeMdPath, removeManagedImport);
  // It was made for the import.
  if (wasImported && !readText(claudeMdPath)?.trim()) rmSync(claudeMdPath, { force: true });
  const left = removeBurrowlyMemoryBlock(readText(burrowlyMemoryPath) ?? '');
  if (left || isStillImported) return change(burrowlyMemoryPath, () => left) || wasImported;
  // Nothing is left to keep here. A file that is missing or already empty doesn't count as a
  // change and is not deleted.
  if (!readText(burrowlyMemoryPath)) return wasImported;
  rmSync(burrowlyMemoryPath, { force: true });
  return true;
}

/**
 * Reports a refused or unreadable file as status 'error' instead of throwing, unlike the two
 * functions above.
 */
export function doctorClaudeBurrowlyMemory(home: string): ClaudeMemoryStatus {
  const { claudeDir: _, ...paths } = getClaudeMemoryPaths(home);
  try {
    checkSafety(home);
    const claudeMd = readText(paths.claudeMdPath) ?? '';
    const isImported = claudeMd.search(importBlock.all) !== -1 || hasOwnImport(claudeMd);
    const memory = readText(paths.burrowlyMemoryPath) ?? '';
    // Instructions without our markers count too, if they mention the tool or the server by name.
    const isThere = memory.search(memoryBlock.all) !== -1 || /burrowly_say|Burrowly MCP/i.test(memory);
    return {
      status: isImported && isThere ? 'installed' : 'not_installed',
      message: isImported
        ? isThere
          ? 'Claude will load Burrowly instructions from ~/.claude/burrowly.md.'
          : 'Claude imports Burrowly instructions, but the Burrowly memory file is missing or incomplete.'
        : isThere
          ? 'Burrowly instructions exist, but Claude is not importing them yet.'
          : 'Claude Burrowly instructions are not installed.',
      ...paths,
    };
  } catch (error) {
    const { message } = error as Error;
    return {
      status: 'error',
      message: message || 'Claude Burrowly instruction status is unavailable.',
      ...paths,
    };
  }
}

/** New files, and a new folder around them, are their owner's alone. */
function change(path: string, edit: (text: string) => string): boolean {
  // A missing file is edited as empty text. If the edit leaves it empty, nothing is created.
  const before = readText(path) ?? '';
  const after = edit(before);
  // Comes before the read-only check, so a protected file that already has the right text raises
  // no error.
  if (after === before) return false;
  refuseReadOnly(path);
  replaceFile(path, after, { isSecret: true });
  return true;
}

/** Whatever stands behind a link is somebody else's business. */
function checkSafety(home: string): void {
  const { claudeDir, ...files } = getClaudeMemoryPaths(home);
  // A missing folder is fine, since installing creates it. `lstatSync` describes a link itself and
  // not its target, so a linked folder is no directory here.
  if (!(look(claudeDir)?.isDirectory() ?? true))
    throw new Error('Claude memory directory is not a safe directory.');
  for (const file of Object.values(files).map(look)) {
    if (!(file?.isFile() ?? true)) throw new Error('Claude memory file is not a safe regular file.');
    if (file && file.size > maxClaudeMemoryBytes)
      throw new Error('Claude memory file is too large for Burrowly to update safely.');
  }
}

function look(path: string): Stats | undefined {
  try {
    return lstatSync(path);
  } catch (error) {
    // Only absence becomes undefined; other errors, such as a denied permission, go on to the
    // caller.
    if (isMissing(error)) return undefined;
    throw error;
  }
}
