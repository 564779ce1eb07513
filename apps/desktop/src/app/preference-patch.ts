import { isRecord } from '../../protocol/check';
import { type PreferencePatch, settings } from '../../protocol/preferences';

/** Judges what the settings page asks to change. Keys that are no settings are passed over. */
export function validatePreferencePatch(patch: unknown): PreferencePatch {
  if (!isRecord(patch)) throw new Error('Invalid preferences patch.');
  return Object.fromEntries(
    Object.entries(settings)
      .filter(([key]) => key in patch)
      .map(([key, { accept }]) => [key, accept(patch[key])]),
  );
}
