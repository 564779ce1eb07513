/** Plugins' sounds, which the default pet's page plays. */
import { extname } from 'node:path';
import type { NamedSound } from '../../../protocol/pet-page';
import type { DefaultPetBody } from '../../default-pet';
import { readRegularFile } from '../../files';
import type { Log } from '../../log';
import { maxUserSoundBytes, type UserSounds, userSoundMimeByExtension } from '../package';
import { classifyPluginError, logPluginDiagnostic } from '../runtime/diagnostics';
import type { Audio, PluginSoundSpec } from './capabilities';
import type { PluginFiles } from './files';

export interface AudioCapabilityDeps {
  log: Log;
  sounds: UserSounds;
  defaultPet: Pick<DefaultPetBody, 'playOnDefaultPet' | 'stopPlayingOnDefaultPet'>;
  files: Pick<PluginFiles, 'pathOf'>;
}

export function createAudioCapability(deps: AudioCapabilityDeps): Audio {
  const { log, sounds, defaultPet } = deps;

  // Both kinds end as a path: a file's own, or the one that the sound store resolves for this
  // plugin and id. The size and format checks in `readSoundFile` therefore hold for either.
  async function readSound(sound: Exclude<PluginSoundSpec, { kind: 'named' }>): Promise<string> {
    return readSoundFile(
      sound.kind === 'file' ? sound.path : await sounds.resolvePath(sound.pluginId, sound.id),
    );
  }

  return {
    async play(sound, volume) {
      try {
        // A named sound goes over by its name and reads no file. The others travel with their
        // whole content as a data address.
        const audio =
          sound.kind === 'named'
            ? { kind: sound.kind, name: sound.name as NamedSound, volume }
            : { kind: 'data' as const, dataUrl: await readSound(sound), volume };
        // Without a window the call still resolves, so the plugin isn't told that nothing was
        // heard.
        if (!defaultPet.playOnDefaultPet(audio))
          logPluginDiagnostic(log, 'debug', 'audio play skipped', { reason: 'no-pet-window' });
      } catch (error) {
        const fields = { reason: error, errorCode: classifyPluginError(error) };
        logPluginDiagnostic(log, 'warn', 'audio play failed', fields);
        // Thrown on after logging, so that the plugin's call rejects too.
        throw error;
      }
    },
    async importUserSound(pluginId, fileId, options) {
      // Knows picked files, not dropped ones: `pick-1` has a path here, while `drop-1` ends in the
      // error below.
      const path = deps.files.pathOf(fileId);
      if (!path) throw new Error('Plugin file handle is invalid.');
      return sounds.importFromPath(pluginId, path, options);
    },
    forgetUserSound: sounds.forget,
    async stop() {
      defaultPet.stopPlayingOnDefaultPet();
    },
  };
}

/** Answers its data address. */
export async function readSoundFile(path: string): Promise<string> {
  // The limit itself still passes. A falsy answer stands for a missing file as well as for one
  // that is too large, hence the wording of the error.
  const bytes = await readRegularFile(path, size => size <= maxUserSoundBytes);
  if (!bytes) throw new Error('Plugin sound file is missing or too large.');
  // The name's ending alone decides the type, in any case: `Ding.WAV` is looked up as `.wav`. The
  // content isn't examined.
  const mime = userSoundMimeByExtension[extname(path).toLowerCase()];
  if (!mime) throw new Error('Plugin sound format is not supported.');
  return `data:${mime};base64,${bytes.toString('base64')}`;
}
