/** Words that must reach the plugin's user. */
import { maxSayMessageLength, validateSayMessage } from '@burrowly/client';
import type { PluginSdkApi, PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import { asText, check, given, ifGiven, isRecord, readNumber, readWord } from '../reading';
import { validateBubbleSpec } from '../validators/bubble';
import { validateMarkdown } from '../validators/bubble-texts';
import { keyPattern, readWords } from './deliveries';

export type ReminderCalls = Pick<PluginSdkCalls<'ui'>, 'ui.remind' | 'ui.stopReminding'>;

/**
 * Bounds the calls that wait for the host at the same moment: with 32 pending, the next one
 * throws, and a place frees as soon as one settles.
 */
const mostReminders = 32;
/** Enough to come back from the kitchen. */
const bubbleMs = 120_000;

export function createReminderCalls(
  context: PluginSdkContext,
  sounds: Pick<PluginSdkApi, 'audio.play'>,
): ReminderCalls {
  const { needs, host, tell, pluginId } = context;
  let waiting = 0;

  /** There may be quiet hours. */
  async function ring(sound: unknown): Promise<void> {
    // Without a sound nothing is played. The await sits inside the try, so a thrown error and a
    // rejected promise both end as a debug note and the reminder itself goes on.
    try {
      if (sound) await sounds['audio.play'](sound);
    } catch (error) {
      tell('debug', 'plugin reminder is silent', { reason: error });
    }
  }

  return {
    async 'ui.remind'(spec) {
      needs('pet:speak', 'petActions');
      check(isRecord(spec), 'Invalid reminder.');
      const as = ifGiven(spec.as, word =>
        readWord(word, ['letter', 'offer'] as const, 'Invalid reminder form.'),
      );
      // An offer gets by with the right to speak. A letter, or a reminder that names no form,
      // needs the delivery permission too.
      if (as !== 'offer') needs('ui:delivery');
      const { key } = spec;
      check(typeof key === 'string' && keyPattern.test(key), 'Invalid reminder key.');
      const text = readWords(spec.text, 200, 'Invalid reminder text.').trim();
      check(text !== '', 'Invalid reminder text.');
      const title = validateSayMessage(asText(spec.title));
      // Built before the host is asked, so a bad icon or action fails the call at once. The title
      // stands in as text here and gives way to the chosen words below.
      const bubble = validateBubbleSpec(context, {
        text: title,
        indicator: { label: title, icon: spec.icon },
        actions: spec.actions,
        priority: as === 'offer' ? 'normal' : 'urgent',
        durationMs: bubbleMs,
      });
      const discreet = ifGiven(spec.discreet, words => validateSayMessage(asText(words)));
      // The full text goes into the bubble if it may be shown to all, otherwise the discreet words
      // do. With neither, an offer is refused, while other forms go to the host without a bubble.
      const words = isForAll(text) ? text : discreet;
      check(words !== undefined || as !== 'offer', 'Invalid reminder text.');
      check(waiting < mostReminders, 'Plugin reminder quota exceeded.');
      // Nothing is awaited between the check and this step, so two calls can't both take the last
      // place.
      waiting++;
      try {
        // The await matters: returning the bare promise would run the finally block, and free the
        // place, while the host is still busy.
        return await host.reminders.remind(context, {
          ...given({ at: ifGiven(spec.at, at => readNumber(at, 'Invalid reminder time.')), as }),
          key,
          text,
          title,
          ...(words !== undefined && { bubble: { ...bubble, text: words } }),
          // The sound is read when the host rings, not before, so an unknown one doesn't make this
          // call fail.
          ring: () => void ring(spec.sound),
        });
      } finally {
        waiting--;
      }
    },
    'ui.stopReminding': key => host.reminders.withdraw(pluginId, asText(key)),
  };
}

/** Its user has mostly written it, so a "class" is no code here. But others could read it over a shoulder. */
function isForAll(text: string): boolean {
  // The validator reports by throwing, so the catch is the answer "no". Text that passes must
  // still fit the length of a bubble.
  try {
    validateMarkdown(text, false);
    return text.length <= maxSayMessageLength;
  } catch {
    return false;
  }
}
