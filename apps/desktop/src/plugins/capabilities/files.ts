/** Files that people hand to plugins. An id says nothing of where its file lies. */
import { readFile, stat, writeFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { pathExists, replaceFileInBackground } from '../../files';
import { t } from '../../i18n';
import type { Log } from '../../log';
import type { Dialogs } from '../../platform';
import { logPluginDiagnostic } from '../runtime/diagnostics';
import type { Files, PickedFile } from './capabilities';

export interface PluginFiles extends Files {
  /** Something that was dropped on a pet. Without bytes it was too large to come along. */
  addDropped(file: { name: string; sizeBytes: number; bytes?: Uint8Array }): PickedFile;
  /** Where a file lies that the user has picked. */
  pathOf(fileId: string): string | undefined;
}

/**
 * Taken from `Files`, so the two can't drift apart.
 */
type Encoding = Parameters<Files['read']>[1];

const mostPicked = 16;
/**
 * 16 MiB, or 16,777,216 bytes; a file of exactly that size is still read.
 */
const largestRead = 16 * 1024 * 1024;
/**
 * Ten minutes.
 */
const keepDroppedMs = 600_000;

export function createPluginFiles({
  log,
  dialogs,
}: {
  log: Log;
  dialogs: Pick<Dialogs, 'openFiles' | 'saveFile'>;
}): PluginFiles {
  /** How each file is read. */
  const files = new Map<string, (encoding: Encoding) => Promise<Buffer>>();
  // Apart from `files`, because dropped files have no path to tell. `pathOf` answers `undefined`
  // for them.
  const pickedPaths = new Map<string, string>();
  // Counted apart and never reset, so an id isn't given out again after its dropped file has gone.
  const counts = { pick: 0, drop: 0 };

  function add(from: 'pick' | 'drop', read: (encoding: Encoding) => Promise<Buffer>): string {
    const fileId = `${from}-${++counts[from]}`;
    files.set(fileId, read);
    return fileId;
  }

  /** None for what isn't a file. */
  async function addPicked(path: string): Promise<PickedFile | undefined> {
    // A path that can't be examined is skipped like a folder, and doesn't spoil the rest of the
    // choice. `stat` follows links, so a link to a file counts as one.
    const found = await stat(path).catch(() => undefined);
    if (!found?.isFile()) return undefined;
    const name = basename(path);
    const fileId = add('pick', async () => {
      // Measured anew at each read, since the file may have grown after it was picked, and before
      // its content is loaded into memory. The `sizeBytes` handed out stays that of the picking.
      const { size } = await stat(path);
      if (size > largestRead) throw new Error('Picked file is too large to read.');
      logPluginDiagnostic(log, 'debug', 'file read', { basename: name, ext: name, sizeBytes: size });
      return readFile(path);
    });
    pickedPaths.set(fileId, path);
    return { fileId, name, sizeBytes: found.size };
  }

  return {
    async pick({ accept = [], multiple }) {
      // Plugins may write `.txt` or `txt`; the dialog gets `txt` for both.
      const extensions = accept.map(extension => extension.replace(/^\./, ''));
      const paths = await dialogs.openFiles({
        title: t(multiple ? 'plugins.chooseFiles' : 'plugins.chooseFile'),
        choose: 'file',
        multiple,
        ...(extensions.length > 0 && { filters: [{ name: 'Allowed files', extensions }] }),
      });
      if (!paths) return [];
      const picked: PickedFile[] = [];
      // Cut before folders are sorted out, so a folder uses up one of the 16 places. What lies
      // beyond them isn't counted as skipped in the log either.
      const chosen = paths.slice(0, mostPicked);
      // One after the other, so that ids follow the order of the choice.
      for (const path of chosen) {
        const file = await addPicked(path);
        if (file) picked.push(file);
      }
      const [count, skipped] = [picked.length, chosen.length - picked.length];
      logPluginDiagnostic(log, 'debug', 'files picked', { count, skipped });
      return picked;
    },

    async read(fileId, encoding) {
      const read = files.get(fileId);
      if (!read) throw new Error('Plugin file handle is invalid.');
      const bytes = await read(encoding);
      // Text is decoded as UTF-8, and bytes that aren't valid become replacement characters
      // instead of an error.
      return encoding === 'text' ? bytes.toString() : bytes;
    },

    async save({ suggestedName, data }) {
      const path = await dialogs.saveFile({ title: t('plugins.saveFile'), suggestedName });
      // The dialog was cancelled. The plugin's call resolves as after a save, and it never learns
      // the path.
      if (!path) return;
      // A new one gets the rights that its owner's files usually have.
      await ((await pathExists(path)) ? replaceFileInBackground(path, data) : writeFile(path, data));
      const name = basename(path);
      // Bytes and not characters, for strings too: `é` counts 2.
      const sizeBytes = Buffer.byteLength(data);
      logPluginDiagnostic(log, 'debug', 'file saved', { basename: name, ext: name, sizeBytes });
    },

    pathOf: fileId => pickedPaths.get(fileId),

    addDropped({ name, sizeBytes, bytes }) {
      const fileId = add('drop', async encoding => {
        // Fails at reading and not at the drop, so the plugin still gets the name and size of a
        // large file.
        if (!bytes) throw new Error('Dropped file is too large to read.');
        // A zero byte is taken as the sign of something other than text. The same file can still
        // be read as `bytes`.
        if (encoding === 'text' && bytes.includes(0)) throw new Error('Dropped file is not a text.');
        // A copy, so a plugin that changes what it got doesn't change what the next read answers.
        return Buffer.from(bytes);
      });
      // Runs from the drop, and reading doesn't prolong it. Deleting the reader also lets go of
      // the bytes that it holds. Picked files have no such timer.
      setTimeout(() => files.delete(fileId), keepDroppedMs).unref();
      return { fileId, name, sizeBytes };
    },
  };
}
