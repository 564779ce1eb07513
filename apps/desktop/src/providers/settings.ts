/** What the user has decided about models and about plugins' sound, speech and quiet. One document, whole at any moment. */
import { isRecord } from '../../protocol/check';
import {
  type ProviderAdapter,
  type ProviderGates,
  type ProviderGatesPatch,
  type ProviderProfile,
  type ProviderSelections,
  providerDefinition,
  type QuietHours,
} from '../../protocol/providers';
import { openStoreFile } from '../files';
import { type Log, messageOf } from '../log';
import { isProviderProfileId, validateProviderProfile } from './profile';

export interface PluginPlatformSettings extends ProviderGates {
  version: 1;
  /** By their ids, in the order in which they were made. */
  profiles: Readonly<Record<string, ProviderProfile>>;
  /** What can't be used, as it was found. */
  quarantinedProfiles: Readonly<Record<string, { reason: string; value: unknown }>>;
  /**
   * An id here may name no profile, for instance one in quarantine: only its form is checked on
   * reading. Look it up with `findProfile` and expect undefined.
   */
  selections: ProviderSelections;
}

export interface ProviderSettings {
  initialize(): void;
  /** With what others have written since. Never changed: each change makes a new one. */
  current(): PluginPlatformSettings;
  /** Takes what was made of `current()` without waiting. On the disk when it returns; a change that can't be written isn't made. */
  persist(settings: PluginPlatformSettings): PluginPlatformSettings;
  isInQuietHours(): boolean;
}

export const pluginPlatformFileName = 'burrowly-plugin-platform.json';

export function createProviderSettings({ path, log }: { path: string; log: Log }): ProviderSettings {
  // Set by the `read` callback below as a side effect and looked at by `initialize`, which must
  // therefore read before it decides whether to write.
  let isOfAnotherForm = false;
  const file = openStoreFile(path, {
    log,
    what: 'provider settings',
    // Headers may hold keys.
    isSecret: true,
    read(document) {
      isOfAnotherForm = !isRecord(document) || document.version !== 1;
      return normalizeSettings(document);
    },
  });
  // The defaults, so there are whole settings before `initialize` has run and also when the file
  // can't be read.
  let current = normalizeSettings({});

  function initialize(): void {
    try {
      current = file.read() ?? current;
    } catch (error) {
      log.error('provider', 'provider settings could not be read', { reason: messageOf(error) });
      // Leaves before the write below. Saving now would put the defaults over a file whose content
      // is still unknown.
      return;
    }
    if (!isOfAnotherForm) return;
    try {
      // Writes the normalized form back once. If that fails, the settings in memory are good all
      // the same, so it is only a warning.
      persist(current);
    } catch (error) {
      log.warn('provider', 'provider settings not saved in their new form', { reason: messageOf(error) });
    }
  }

  function persist(settings: PluginPlatformSettings): PluginPlatformSettings {
    // Keeps what `save` returns, not the argument. If `save` throws, the assignment doesn't happen
    // and the former settings stay in force.
    current = file.save(settings, current);
    return current;
  }

  function latest(): PluginPlatformSettings {
    current = file.readChanges() ?? current;
    return current;
  }

  return {
    initialize,
    current: latest,
    persist,
    isInQuietHours: () => isInQuietHours(latest().quietHours, new Date()),
  };
}

/** Makes usable settings of anything. */
export function normalizeSettings(value: unknown): PluginPlatformSettings {
  const stored = isRecord(value) ? value : {};
  const isOlderForm = !('version' in stored);
  const members = (value: unknown) => (isRecord(value) ? Object.entries(value) : []);
  const profiles = new Map<string, ProviderProfile>();
  // Starts with those already in quarantine, so they outlive each rewrite of the document. They
  // aren't tried again here.
  const quarantined = new Map(members(stored.quarantinedProfiles) as [string, never][]);
  // Each profile is judged alone: a broken one goes to quarantine with its reason and the others
  // stay usable.
  for (const [id, value] of members(stored.profiles))
    try {
      const profile = isOlderForm ? migrateProfile(value) : value;
      // The key in the document wins over an `id` inside the value, so the two can't disagree. A
      // value that is no object becomes a profile with nothing but its id and is left to the
      // validation.
      profiles.set(id, validateProviderProfile({ ...(isRecord(profile) ? profile : {}), id }));
    } catch (error) {
      const reason = messageOf(error) || 'Provider profile is invalid.';
      quarantined.set(id, { reason, value } as never);
    }
  return {
    version: 1,
    ...normalizeGates(stored),
    profiles: Object.fromEntries(profiles),
    quarantinedProfiles: Object.fromEntries(quarantined),
    selections: normalizeSelections(stored.selections),
  };
}

function normalizeSelections(value: unknown): ProviderSelections {
  const stored = isRecord(value) ? value : {};
  // An id of the wrong form becomes null, which means that the role is switched off.
  const chosen = (id: unknown) => (isProviderProfileId(id) ? id : null);
  return { text: chosen(stored.text), stt: chosen(stored.stt), tts: chosen(stored.tts) };
}

/** There was one field for a model, and no speech without a voice. */
function migrateProfile(value: unknown): unknown {
  if (!isRecord(value)) return value;
  // Works on a copy, because the caller puts the value as it was found into quarantine if the
  // migrated one is refused.
  const profile = { ...value };
  // `{ model: 'm' }` becomes `{ realtimeModel: 'm', model: '' }`. The text model is left empty,
  // and realtime is reported as incomplete until one is chosen.
  if (
    profile.adapter === 'openai-realtime' &&
    typeof profile.model === 'string' &&
    typeof profile.realtimeModel !== 'string'
  )
    Object.assign(profile, { realtimeModel: profile.model, model: '' });
  const adapter = profile.adapter as ProviderAdapter;
  // The adapter is still unchecked at this point; the list makes sure that `providerDefinition` is
  // asked only about adapters named here.
  const isSpeech = ['elevenlabs-tts', 'minimax-tts', 'openai-compatible-speech'].includes(adapter);
  if (isSpeech && typeof profile.voice !== 'string') profile.voice = providerDefinition(adapter).defaultVoice;
  return profile;
}

// What plugins may do, and when

const timeOfDay = /^([01]\d|2[0-3]):([0-5]\d)$/;
const isTimeOfDay = (value: unknown): value is string => typeof value === 'string' && timeOfDay.test(value);

function normalizeGates(stored: Record<string, unknown>): ProviderGates {
  const quietHours = isRecord(stored.quietHours) ? stored.quietHours : {};
  // The comparison sets the default: `!== false` leaves a gate open unless it was closed, `===
  // true` leaves it closed unless it was opened. A value of the wrong type counts as missing.
  return {
    allowPluginAudio: stored.allowPluginAudio !== false,
    allowDynamicSpeech: stored.allowDynamicSpeech === true,
    allowPluginVoice: stored.allowPluginVoice !== false,
    allowMicrophone: stored.allowMicrophone === true,
    quietHours: {
      enabled: quietHours.enabled === true,
      start: isTimeOfDay(quietHours.start) ? quietHours.start : '22:00',
      end: isTimeOfDay(quietHours.end) ? quietHours.end : '08:00',
    },
  };
}

const gateFlags = ['allowPluginAudio', 'allowDynamicSpeech', 'allowPluginVoice', 'allowMicrophone'] as const;

/**
 * Refuses a wrong value, where `normalizeGates` would put a default in its place. Members left out
 * are valid. The same object is returned, not a copy.
 */
export function validateProviderGatesPatch(value: unknown): ProviderGatesPatch {
  const check = (ok: boolean, message: string) => {
    if (!ok) throw new Error(message);
  };
  const isFlag = (flag: unknown) => flag === undefined || typeof flag === 'boolean';
  // Thrown directly, not through `check`, so that the compiler knows from here on that the value
  // is a record.
  if (!isRecord(value)) throw new Error('Provider gate update must be an object.');
  check(
    gateFlags.every(name => isFlag(value[name])),
    'Provider gate update contains an invalid flag.',
  );
  const { quietHours } = value;
  if (quietHours === undefined) return value;
  if (!isRecord(quietHours)) throw new Error('Provider quiet hours update is invalid.');
  const { enabled, start, end } = quietHours;
  check(isFlag(enabled), 'Provider quiet hours enabled flag is invalid.');
  check(start === undefined || isTimeOfDay(start), 'Provider quiet hours start is invalid.');
  check(end === undefined || isTimeOfDay(end), 'Provider quiet hours end is invalid.');
  return value;
}

/** Hours that begin when they end are none, not all. */
export function isInQuietHours({ enabled, start, end }: QuietHours, now: Date): boolean {
  const minutesOf = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3));
  const [minute, from, to] = [now.getHours() * 60 + now.getMinutes(), minutesOf(start), minutesOf(end)];
  if (!enabled || from === to) return false;
  // The end is exclusive, and a start later than the end runs over midnight. From 22:00 to 08:00
  // is 1320 to 480: 23:30 (1410) and 07:59 (479) are inside, 08:00 (480) is not. Within one day
  // both limits must hold; over midnight either is enough.
  return from < to ? from <= minute && minute < to : minute >= from || minute < to;
}

/**
 * Asks for an own member, so an id like "constructor" doesn't find what objects inherit.
 */
export const findProfile = (
  { profiles }: Pick<PluginPlatformSettings, 'profiles'>,
  id: string,
): ProviderProfile | undefined => (Object.hasOwn(profiles, id) ? profiles[id] : undefined);
