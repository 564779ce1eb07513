/**
 * Agents keep the paths of our programs. But people move the folder that they have unpacked, or unpack the next version
 * beside it, and where several computers have the same home, it lies elsewhere on each. So what agents run is kept in the
 * home itself, with a script that finds the Node.js of the computer on which it is called.
 */
import { constants } from 'node:fs';
import { access, chmod, lstat, mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join, relative } from 'node:path';
import { replaceFileInBackground, unlessMissing } from '../files';

const packages = 'app/node_modules/@burrowly';

/** Agents show their users each hook that fails. So it ends in peace where the program is gone. */
const findNode = `#!/bin/sh
# Starts the Node.js that came with Burrowly on this computer. Others with the same home have theirs elsewhere.
read -r computer </proc/sys/kernel/hostname
for place in "$0-on/$computer" "$0-on"/*; do
  read -r node 2>/dev/null <"$place" && [ -x "$node" ] && exec "$node" "$@"
done
exit 0
`;

/** With what agents run of an installed program. They find it under the same names as there. */
export async function fillSteadyFolder(folder: string, programFolder: string): Promise<void> {
  // Several computers can't share that link.
  if ((await unlessMissing(lstat(folder)))?.isSymbolicLink()) await rm(folder);
  const node = join(folder, 'node');
  await mkdir(`${node}-on`, { recursive: true, mode: 0o700 });
  await keep(join(`${node}-on`, hostname()), `${join(programFolder, 'node')}\n`);
  await keep(node, findNode);
  await chmod(node, 0o700);
  // Nothing can be started in some homes.
  await access(node, constants.X_OK);

  const files = await listFiles(join(programFolder, packages));
  const dates = await Promise.all(files.map(file => stat(join(programFolder, packages, file))));
  const version = files.map((file, at) => `${file} ${dates[at]?.size} ${dates[at]?.mtimeMs}\n`).join('');
  const note = join(folder, 'version');
  if ((await readText(note)) === version) return;
  for (const file of files)
    await keep(join(folder, packages, file), await readFile(join(programFolder, packages, file)));
  await keep(note, version);
}

async function listFiles(folder: string): Promise<string[]> {
  const entries = await unlessMissing(readdir(folder, { recursive: true, withFileTypes: true }));
  return (entries ?? [])
    .filter(entry => entry.isFile())
    .map(({ parentPath, name }) => relative(folder, join(parentPath, name)))
    .sort();
}

async function keep(path: string, content: string | Buffer): Promise<void> {
  const kept = await unlessMissing(readFile(path));
  if (!kept?.equals(Buffer.from(content))) await replaceFileInBackground(path, content);
}

const readText = (path: string) => unlessMissing(readFile(path, 'utf8'));
