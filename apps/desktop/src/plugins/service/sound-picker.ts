/** Lets the user choose a sound for a plugin's settings. Saving the settings is up to them. */
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import type { PluginActionResult } from '../../../protocol/plugins';
import { t } from '../../i18n';
import type { Log, LogLevel } from '../../log';
import type { DesktopWindow, Dialogs } from '../../platform';
import type { PluginManifest, UserSounds } from '../package';
import { logPluginDiagnostic, type PluginDiagnosticFields } from '../runtime';
import { safeSoundError } from './failure-texts';

export interface SoundPickerDeps {
  log: Log;
  dialogs: Dialogs;
  sounds: Pick<UserSounds, 'importFromPath'>;
  readManifest(pluginId: string): Promise<PluginManifest>;
  getParentWindow(): DesktopWindow | undefined;
}

/**
 * The returned function checks the manifest, asks for one file and imports it for that plugin. It
 * gives back either the sound or `canceled`, and changes no settings.
 */
export function createSoundPicker({ log, dialogs, sounds, readManifest, getParentWindow }: SoundPickerDeps) {
  return async (pluginId: string): Promise<Pick<PluginActionResult, 'sound' | 'canceled'>> => {
    const tell = (level: LogLevel, what: string, fields?: PluginDiagnosticFields) =>
      logPluginDiagnostic(log, level, `Plugin config sound ${what}.`, { pluginId, ...fields });

    const { configSchema = {} } = await readManifest(pluginId);
    // Refuses before a dialog opens. A manifest without a `configSchema` counts as one without
    // sound fields.
    if (!Object.values(configSchema).some(({ type }) => type === 'sound'))
      throw new Error('Plugin does not declare a sound config field.');

    const paths = await dialogs.openFiles({
      title: t('plugins.chooseSound'),
      choose: 'file',
      filters: [{ name: 'Audio', extensions: ['ogg', 'mp3', 'wav'] }],
      parent: getParentWindow(),
    });
    // No list and an empty list both count as canceled, which is a result and not an error.
    const path = paths?.[0];
    if (!path) {
      tell('debug', 'pick canceled', { canceled: true });
      return { canceled: true };
    }
    // The size is only for the log. If it can't be read, the reason is logged instead and the
    // import is still tried.
    const size = await stat(path).then(
      ({ size: sizeBytes }) => ({ sizeBytes }),
      () => ({ reason: 'stat-unavailable' }),
    );
    tell('debug', 'file selected', { basename: basename(path), ext: path, ...size });
    try {
      const sound = await sounds.importFromPath(pluginId, path);
      tell('info', 'import succeeded', { kind: sound.kind });
      return { sound };
    } catch (error) {
      // The same reduced text goes to the log and to the caller; the original error travels along
      // as the cause.
      const reason = safeSoundError(error);
      tell('warn', 'import failed', { reason });
      throw new Error(reason, { cause: error });
    }
  };
}
