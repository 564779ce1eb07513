/** What a plugin lets people hear: sounds, speech and notifications. */
import { validateSayMessage } from '@burrowly/client';
import { namedSounds } from '../../../../protocol/pet-page';
import type { PluginSoundSpec } from '../../capabilities';
import type { PluginSdkCalls } from '../api';
import { resolveAssetRef } from '../assets';
import type { PluginSdkContext } from '../context';
import { asRecord, asText, check, clampNumber, given, ifGiven, isRecord } from '../reading';

/**
 * Taken when a call leaves the volume out; a given volume is clamped to between 0 and 1 instead.
 */
const usualVolume = 0.6;

export function createSoundCalls(context: PluginSdkContext): PluginSdkCalls<'audio' | 'notify' | 'voice'> {
  const { needs, host, state, pluginId, signal } = context;
  const { settings } = host;
  // Throws, so playing and speaking fail during quiet hours. A notification asks the same question
  // itself and merely goes without its sound.
  const staysQuiet = () => check(!settings.inQuietHours(), 'Quiet hours are active.');

  // Turns what a plugin passes into one of three forms: a string must be a known host sound, a
  // user-sound record names an imported one, and whatever else is left is resolved as an asset of
  // the plugin.
  function readSound(sound: unknown): PluginSoundSpec {
    if (typeof sound === 'string') {
      check((namedSounds as readonly string[]).includes(sound), `Unknown host sound: ${sound}`);
      return { kind: 'named', name: sound };
    }
    const { kind, id } = asRecord(sound);
    // The plugin's id comes from the context and not from the record, so a plugin can't name
    // another's sound by writing a different id into it.
    if (kind === 'user-sound' && typeof id === 'string') return { kind, pluginId, id };
    return { kind: 'file', path: resolveAssetRef(context, sound, 'sound') };
  }

  return {
    'audio.play'(sound, options) {
      // Comes before the settings are asked, so a call that is then refused for quiet hours has
      // already used up some of the plugin's quota.
      needs('audio', 'audio');
      check(settings.audioAllowed(), 'Plugin sound is disabled in settings.');
      staysQuiet();
      const { volume = usualVolume } = asRecord(options);
      return host.audio.play(readSound(sound), clampNumber(volume, 0, 1));
    },
    'audio.importUserSound'(file, options) {
      needs('audio');
      needs('files');
      const { fileId } = asRecord(file);
      // Takes either a record with a fileId or the bare id.
      const id = typeof fileId === 'string' ? fileId : asText(file);
      // The id must be among the picked files, where files.pick enters what the user chose. An id
      // the plugin made up fails here.
      check(state.pickedFiles.has(id), 'Plugin file handle is invalid.');
      const name = ifGiven(asRecord(options).name, text => asText(text).slice(0, 80));
      return host.audio.importUserSound(pluginId, id, given({ name }));
    },
    'audio.forgetUserSound'(sound) {
      needs('audio');
      const { kind, id } = asRecord(sound);
      // Stricter than playing: a named host sound or an asset of the plugin can't be forgotten.
      check(kind === 'user-sound' && typeof id === 'string', 'Invalid user sound reference.');
      return host.audio.forgetUserSound(pluginId, { kind, id });
    },
    'audio.stop'() {
      needs('audio');
      return host.audio.stop();
    },

    'notify.notify'(notification) {
      needs('notify', 'notify');
      check(isRecord(notification), 'Invalid notification spec.');
      const { title, body, sound } = notification;
      // Title and body are checked as spoken messages. A sound is requested by exactly true, and
      // settings or quiet hours turn it off without stopping the notification.
      return host.notify(context, {
        title: validateSayMessage(asText(title ?? '')),
        ...given({ body: ifGiven(body, text => validateSayMessage(asText(text))) }),
        sound: sound === true && settings.audioAllowed() && !settings.inQuietHours(),
      });
    },

    'voice.speak'(words, options) {
      needs('voice:speak', 'voice');
      check(settings.voiceAllowed(), 'Plugin voice is disabled in settings.');
      staysQuiet();
      const text = asText(words).trim();
      // Holds for 1 to 500 characters after trimming. Tab, line feed and carriage return pass,
      // while the other control characters below the space are refused.
      const isSpoken = text && text.length <= 500 && !/[\0-\x08\x0b\x0c\x0e-\x1f]/.test(text);
      check(isSpoken, 'Invalid voice text.');
      const { voice, rate } = asRecord(options);
      const manner = given({
        voice: ifGiven(voice, name => asText(name).slice(0, 80)),
        rate: ifGiven(rate, value => clampNumber(value, 0.5, 2)),
      });
      // The plugin's signal goes along, so the host can learn that it was aborted while speech is
      // under way.
      return host.voice.speak(text, manner, signal);
    },
    'voice.listen'(options) {
      needs('voice:listen', 'voice');
      check(settings.listenAllowed(), 'Microphone access for plugins is disabled in settings.');
      const { timeoutMs = 10_000 } = asRecord(options);
      // Listens for 10 seconds unless told otherwise, and within 1 to 30 seconds: a wish for 500
      // ms becomes 1000.
      return host.voice.listen(clampNumber(timeoutMs, 1000, 30_000), signal);
    },
  };
}
