/** Sounds that the user chose for a plugin. They are copied, so that no plugin learns where they came from. */
import { createHash } from 'node:crypto';
import { realpath, rm, stat } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import type { UserSoundRef } from '../../../protocol/plugins';
import { readRegularFile, replaceFileInBackground } from '../../files';

/** By the ends of files' names. */
export const userSoundMimeByExtension: Readonly<Record<string, string>> = {
  '.ogg': 'audio/ogg',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
};
/**
 * The limit itself still counts as fitting: a file of exactly 1,048,576 bytes is taken.
 */
export const maxUserSoundBytes = 1024 * 1024;

/**
 * Takes the ids that importFromPath makes, 32 lower-case hex digits. Such an id holds no dot or
 * slash, so find can join it to a path.
 */
export const isValidUserSoundId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-f0-9]{32}$/.test(value);

export interface UserSounds {
  importFromPath(pluginId: string, path: string, options?: { name?: string }): Promise<UserSoundRef>;
  resolvePath(pluginId: string, soundId: string): Promise<string>;
  forget(pluginId: string, sound: Pick<UserSoundRef, 'id'>): Promise<void>;
  clearPlugin(pluginId: string): Promise<void>;
}

export function createUserSounds(root: string): UserSounds {
  const folderOf = (pluginId: string) => join(root, safeSegment(pluginId));

  // An id doesn't tell its format, so the known extensions are tried in turn and the first file
  // found wins. A malformed id throws, while a well-formed one without a file gives undefined:
  // resolvePath makes an error of that, and forget lets it pass.
  async function find(pluginId: string, soundId: string): Promise<string | undefined> {
    if (!isValidUserSoundId(soundId)) throw new Error('User sound reference is invalid.');
    for (const extension of Object.keys(userSoundMimeByExtension)) {
      const path = join(folderOf(pluginId), soundId + extension);
      if ((await stat(path).catch(() => undefined))?.isFile()) return path;
    }
    return undefined;
  }

  return {
    async importFromPath(pluginId, path, { name = basename(path) } = {}) {
      const bytes = await readRegularFile(await realpath(path), size => size <= maxUserSoundBytes);
      if (!bytes) throw new Error('Plugin sound file is missing or too large.');
      // Taken from the path as given, not from where a link leads. Lower case lets "Ding.MP3" pass
      // as ".mp3".
      const extension = extname(path).toLowerCase();
      if (!Object.hasOwn(userSoundMimeByExtension, extension))
        throw new Error('Plugin sound format is not supported.');
      // The same bytes give the same id within a plugin, so a second import with the same
      // extension writes to the same file. The plugin's id goes in first, closed by a zero byte,
      // so that two plugins get different ids for one sound.
      const id = createHash('sha256').update(`${pluginId}\0`).update(bytes).digest('hex').slice(0, 32);
      await replaceFileInBackground(join(folderOf(pluginId), id + extension), bytes);
      return { kind: 'user-sound', id, name };
    },
    async resolvePath(pluginId, soundId) {
      const path = await find(pluginId, soundId);
      if (!path) throw new Error('User sound reference is invalid.');
      return path;
    },
    async forget(pluginId, { id }) {
      const path = await find(pluginId, id);
      // A file that can't be removed, perhaps because it has gone meanwhile, is no failure.
      if (path) await rm(path).catch(() => {});
    },
    clearPlugin: pluginId => rm(folderOf(pluginId), { recursive: true, force: true }),
  };
}

/** One folder's name, whatever the id: none that leads up or elsewhere. */
const safeSegment = (text: string) => text.replace(/^\.+|[^\w.-]/g, '_').slice(0, 80);
