/**
 * Puts a plugin's folder in place of its earlier one. Whatever cuts that short, the next start finds one of them whole:
 * the earlier folder stays beside the new one until that is recorded.
 */
import { randomUUID } from 'node:crypto';
import { lstatSync, renameSync } from 'node:fs';
import { lstat, mkdir, readdir, readFile, realpath, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { flush, flushTree, inTurn, unlessMissing } from '../../files';

/** A plugin's files by their paths. */
type PluginFiles = ReadonlyMap<string, string | Uint8Array>;

interface PluginFolderChange {
  /** The folder in which all plugins of a kind are installed. */
  root: string;
  id: string;
  /** Stores what the program knows of the new plugin, on the disk when it returns. If it fails, the earlier one is back. */
  record(installPath: string): Promise<void> | void;
}

// No plugin's id begins with a dot.
const earlierName = (id: string) => `.bak-${id}-${newToken()}`;
const earlierPattern = /^\.bak-(.+)-[a-f0-9]{32}$/;
const rubbishPrefix = '.tmp-';
const newToken = () => randomUUID().replaceAll('-', '');

export async function replacePluginFolder({
  files,
  ...change
}: PluginFolderChange & { files: PluginFiles }): Promise<void> {
  await promotePluginFolder({ ...change, candidate: await stagePluginFolder(change.root, files) });
}

/** Puts a plugin on the disk, whole, where nobody takes it for one. The next start sweeps away what is still there. */
export async function stagePluginFolder(root: string, files: PluginFiles): Promise<string> {
  const candidate = join(root, rubbishPrefix + newToken());
  try {
    await writeFolder(candidate, files);
    return candidate;
  } catch (error) {
    await rm(candidate, { recursive: true, force: true });
    throw error;
  }
}

/** Takes the staged folder over, also when it fails. */
export function promotePluginFolder({
  root,
  id,
  candidate,
  record,
}: PluginFolderChange & { candidate: string }): Promise<void> {
  const installPath = join(root, id);
  return inTurn(installPath, async () => {
    const earlier = join(root, earlierName(id));
    const moves: { from: string; to: string }[] = [];
    const move = (from: string, to: string) => {
      renameSync(from, to);
      moves.unshift({ from, to });
    };
    try {
      // Without an await between them: nobody in this process finds the plugin gone.
      if (isThere(installPath)) move(installPath, earlier);
      move(candidate, installPath);
      await flush(root);
      await record(installPath);
    } catch (error) {
      for (const { from, to } of moves) renameSync(to, from);
      await rm(candidate, { recursive: true, force: true });
      throw error;
    }
    // What stays is left to the next start: the plugin is replaced.
    await removeAtOnce(earlier).catch(() => {});
  });
}

/**
 * At a start, before any plugin is read: finishes or takes back what was cut short. `isRecorded` says of a plugin whose
 * new folder is in place whether the program knows of that one; where it fails, the earlier folder is put back.
 */
export async function recoverPluginFolders(
  root: string,
  isRecorded: (id: string, installPath: string) => Promise<boolean>,
): Promise<void> {
  const names = (await unlessMissing(readdir(root))) ?? [];
  for (const name of names) {
    const id = earlierPattern.exec(name)?.[1];
    if (id === undefined) continue;
    const [installPath, earlier] = [join(root, id), join(root, name)];
    if (isThere(installPath) && (await isRecorded(id, installPath).catch(() => false)))
      await removeAtOnce(earlier);
    else {
      await removeAtOnce(installPath);
      renameSync(earlier, installPath);
    }
  }
  for (const name of names)
    if (name.startsWith(rubbishPrefix)) await rm(join(root, name), { recursive: true });
}

/**
 * The real path of an installed plugin's folder. Fails unless it is the one in which plugins of that kind and id are
 * installed, so that nothing else is ever deleted in its place.
 */
export async function resolveSafePluginInstallDir(
  root: string,
  { id, installPath }: { id: string; installPath: string },
): Promise<string> {
  if (!(await lstat(root)).isDirectory()) throw new Error('Plugin directory is invalid.');
  if (!(await lstat(installPath)).isDirectory()) throw new Error('Plugin install directory is invalid.');
  const folder = await realpath(installPath);
  if (folder !== join(await realpath(root), id))
    throw new Error('Refusing to delete unexpected plugin directory.');
  return folder;
}

export const removePluginFolder = (installPath: string): Promise<void> =>
  inTurn(installPath, () => removeAtOnce(installPath));

/** Whether nothing would change if a plugin's files took the place of those in the folder. */
export async function holdsPluginFiles(folder: string, files: ReadonlyMap<string, Buffer>): Promise<boolean> {
  const entries = (await unlessMissing(readdir(folder, { recursive: true, withFileTypes: true }))) ?? [];
  if (entries.filter(entry => !entry.isDirectory()).length !== files.size) return false;
  for (const [name, content] of files) {
    const installed = await unlessMissing(readFile(join(folder, name)));
    if (!installed?.equals(content)) return false;
  }
  return true;
}

async function writeFolder(folder: string, files: PluginFiles): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  for (const [name, content] of files) {
    const path = join(folder, name);
    await mkdir(dirname(path), { recursive: true, mode: 0o700 });
    await writeFile(path, content, { flag: 'wx', mode: 0o600 });
  }
  await flushTree(folder);
}

/** A folder of which half is deleted must not be taken for a plugin. */
async function removeAtOnce(path: string): Promise<void> {
  if (!isThere(path)) return;
  const rubbish = join(dirname(path), rubbishPrefix + newToken());
  renameSync(path, rubbish);
  await flush(dirname(path));
  await rm(rubbish, { recursive: true });
}

/** A link or a file in a plugin's way counts, and goes like an earlier plugin. */
const isThere = (path: string) => lstatSync(path, { throwIfNoEntry: false }) !== undefined;
