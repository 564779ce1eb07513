/**
 * OpenClaw writes its settings anew for each change, without comments, and puts a file where a link to one was. So what it
 * has changed for us is put into the text that its user wrote.
 */
import { lstatSync, readlinkSync, realpathSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { parseJson5, readSettings, restoreText } from '@burrowly/agent-events/settings';
import { replaceFile } from '../files';
import { readText } from './settings-file';

/** Answers what puts the texts back. Where that can't be done, OpenClaw's own stay. */
export function keepConfigText(path: string): () => void {
  const files = readFiles(path);
  return () => {
    for (const file of files)
      try {
        restore(file);
      } catch {
        // All that OpenClaw needs is there.
      }
  };
}

interface ConfigFile {
  path: string;
  text: string;
  /** Where the file really is. */
  target: string;
  link: string | undefined;
}

/** With those that it includes: OpenClaw changes a setting where it stands. */
function readFiles(path: string, known: readonly string[] = []): ConfigFile[] {
  try {
    const text = readText(path);
    if (text === undefined || known.includes(path)) return [];
    const included: string[] = [];
    JSON.stringify(readSettings(text, parseJson5), (key, value) => {
      if (key === '$include') included.push(...[value].flat().map(String));
      return value;
    });
    const link = lstatSync(path).isSymbolicLink() ? readlinkSync(path) : undefined;
    return [
      { path, text, target: realpathSync(path), link },
      ...included.flatMap(name => readFiles(resolve(dirname(path), name), [...known, path])),
    ];
  } catch {
    return [];
  }
}

function restore({ path, text, target, link }: ConfigFile): void {
  const rewritten = readText(path);
  const restored = rewritten === undefined || rewritten === text ? undefined : restoreText(text, rewritten);
  if (restored === undefined) return;
  replaceFile(target, restored);
  if (!link || lstatSync(path).isSymbolicLink()) return;
  const temporary = `${path}.${process.pid}.tmp`;
  rmSync(temporary, { force: true });
  symlinkSync(link, temporary);
  renameSync(temporary, path);
}
