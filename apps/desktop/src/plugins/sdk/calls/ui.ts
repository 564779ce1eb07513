/** Bubbles on pets, toasts, and what stands in the pet's menu. */
import { validateSayMessage } from '@burrowly/client';
import type { PluginTexts } from '../../package';
import type { PluginSdkApi, PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import {
  asText,
  check,
  clampNumber,
  given,
  ifGiven,
  isRecord,
  opaqueId,
  readWord,
  validatePetHandleId,
} from '../reading';
import type { LiveBubble } from '../state';
import { tones, validateBubbleSpec } from '../validators/bubble';
import { validateMenuItems } from '../validators/menu';
import type { DeliveryCalls } from './deliveries';
import type { PanelCalls } from './panels';
import type { ReminderCalls } from './reminders';
import type { SessionCalls } from './sessions';

/**
 * Also bounds how many ends are remembered for bubbles that nobody listened to.
 */
const mostBubbles = 8;
/** Nobody shall miss for longer what an agent asks. */
const longestWishedMs = 6000;
const bubbleListeners = ['action', 'submit', 'dismiss'] as const;

/**
 * What remains of the ui calls once those made by the session, delivery, reminder and panel
 * modules are taken away, plus pet.speak, which shares its code with ui.bubble.
 */
export type UiCalls = Omit<
  PluginSdkCalls<'ui'>,
  keyof (SessionCalls & DeliveryCalls & ReminderCalls & PanelCalls)
> &
  Pick<PluginSdkApi, 'pet.speak'>;

/** An alert also rings and notifies, as the plugin itself could. */
export function createUiCalls(
  context: PluginSdkContext,
  other: Pick<PluginSdkApi, 'audio.play' | 'notify.notify'>,
  texts: Pick<PluginTexts, 'resolvePluginText'>,
): UiCalls {
  const { needs, host, state, tell, pluginId, signal } = context;
  const { bubbles, subscriptions, menuListeners } = state;
  /** How bubbles ended that were over before their plugin could listen. The oldest are forgotten. */
  const ends = new Map<string, string>();

  function showBubble(pet: unknown, spec: unknown): { bubbleId: string } {
    needs('pet:speak', 'petActions');
    const bubble = validateBubbleSpec(context, spec);
    const { sticky, pin, durationMs = 0 } = bubble;
    // During a user's command, a bubble that is neither sticky nor pinned and lasts at most 6
    // seconds counts as wished. One without a duration counts as 0 and qualifies; one of 120,000
    // ms doesn't.
    if (state.userCommandDepth > 0 && !sticky && !pin && durationMs <= longestWishedMs)
      bubble.isWished = true;
    // Waiting bubbles count too, since each stays in the map until it is dismissed. The ninth
    // throws before the host is asked.
    check(bubbles.size < mostBubbles, 'Plugin active bubble quota exceeded.');
    const bubbleId = opaqueId('bubble');
    // The callbacks and the map entry share this one object, so a listener added later is found by
    // callbacks made now. Actions and submits that come before then are lost.
    const listeners: LiveBubble['listeners'] = {};
    // The host may dismiss the bubble before show has returned. Without this flag the dead bubble
    // would be entered afterwards and keep its place in the quota for good.
    let hasEnded = false;
    const handle = host.bubbles.show({
      petId: validatePetHandleId(pet),
      pluginId,
      bubble,
      callbacks: {
        onAction: actionId => listeners.action?.(actionId),
        onSubmit: values => listeners.submit?.(values),
        onDismiss(reason) {
          hasEnded = true;
          bubbles.delete(bubbleId);
          // With a listener the reason goes straight to it. Otherwise it is kept for a plugin that
          // subscribes afterwards.
          if (listeners.dismiss) return listeners.dismiss(reason);
          ends.set(bubbleId, reason);
          // A Map keeps the order of insertion, so its first key is the oldest: the ninth end
          // pushes out the first.
          if (ends.size > mostBubbles) ends.delete([...ends.keys()][0] as string);
        },
      },
    });
    // The pet may not have wanted it.
    if (!hasEnded) bubbles.set(bubbleId, { handle, listeners });
    return { bubbleId };
  }

  function find(bubbleId: unknown): LiveBubble {
    const bubble = bubbles.get(asText(bubbleId));
    check(bubble, 'Plugin bubble is no longer live.');
    return bubble;
  }

  /** Whatever goes wrong here doesn't take the alert back. */
  async function also(what: string, call: () => unknown): Promise<void> {
    // Awaiting inside the try catches both a call that throws at once and one whose promise is
    // rejected.
    try {
      await call();
    } catch (error) {
      tell('warn', `plugin alert ${what} skipped`, { reason: error });
    }
  }

  return {
    'pet.speak': showBubble,
    'ui.bubble': spec => showBubble('default', spec),
    'ui.alert'(value) {
      // Anything but a record is taken as the text. The indicator is split off because false means
      // none, and the key must then be left out of the spec.
      const { indicator, ...alert }: Record<string, unknown> = isRecord(value) ? value : { text: value };
      // Shown first, so an alert that is refused neither rings nor notifies. Sticky and priority
      // come after the spread, so the plugin's own values can't replace them.
      const shown = showBubble('default', {
        ...alert,
        ...(indicator !== false && { indicator }),
        sticky: true,
        priority: 'high',
      });
      const { sound, volume, notify, body } = alert;
      // Not awaited: the plugin gets its bubble's id without waiting for the sound.
      if (sound !== undefined) void also('sound', () => other['audio.play'](sound, { volume }));
      if (notify !== undefined) {
        // The first of title, text and plugin name that is neither null nor undefined.
        const title = alert.title ?? alert.text ?? texts.resolvePluginText(pluginId, context.manifest.name);
        void also('notify', () => other['notify.notify'](notify === true ? { title, body } : notify));
      }
      return shown;
    },
    'ui.bubbleUpdate'(bubbleId, patch) {
      // Updating or pinning a bubble that is gone throws, whereas dismissing or unpinning it does
      // nothing.
      const { handle } = find(bubbleId);
      handle.update(validateBubbleSpec(context, patch, true));
    },
    'ui.bubbleDismiss': bubbleId => bubbles.get(asText(bubbleId))?.handle.dismiss(),
    'ui.bubblePin'(bubbleId) {
      needs('pet:pin');
      find(bubbleId).handle.pin();
    },
    'ui.bubbleUnpin': bubbleId => bubbles.get(asText(bubbleId))?.handle.unpin(),
    'ui.bubbleSubscribe'(bubbleId, kind, listener) {
      const id = asText(bubbleId);
      const bubble = bubbles.get(id);
      // Only a dismissal is remembered, so for a bubble that has ended, the kinds action and
      // submit return ok: false.
      const end = kind === 'dismiss' ? ends.get(id) : undefined;
      if (!bubble && end === undefined) {
        tell('debug', 'plugin bubble subscribe skipped', { bubbleId: id, reason: 'not-live' });
        return { ok: false };
      }
      const run = context.functionOf(listener);
      // Such a failure is the button's, not the plugin's.
      const hear = (value: unknown) =>
        void run(value).catch(error => {
          // Once the plugin has been aborted, a failing callback is no longer worth a warning.
          if (!signal.aborted) tell('warn', 'plugin callback failed', { reason: error });
        });
      // An unknown kind throws here. Subscribing again to the same kind replaces the earlier
      // listener.
      if (bubble)
        bubble.listeners[readWord(kind, bubbleListeners, 'Invalid bubble subscription kind.')] = hear;
      else {
        // Forgotten before it is told, so each end is heard once.
        ends.delete(id);
        hear(end);
      }
      return { ok: true };
    },

    'ui.toast'(toast) {
      needs('ui:toast', 'toast');
      check(isRecord(toast), 'Invalid toast spec.');
      return host.toast(context, {
        text: validateSayMessage(asText(toast.text ?? '')),
        ...given({
          tone: ifGiven(toast.tone, tone => readWord(tone, tones, 'Invalid toast tone.')),
          durationMs: ifGiven(toast.durationMs, ms => clampNumber(ms, 1000, 15_000)),
        }),
      });
    },

    'ui.menuSetItems'(items) {
      needs('commands');
      // Replaces the whole list. Should the validation throw, the old items stay.
      state.menuItems = validateMenuItems(items);
    },
    'ui.menuOnSelect'(listener) {
      needs('commands');
      return subscriptions.add('menu', () => {
        // The same function must be added and later deleted, so it is made once and kept for the
        // cleanup that runs when the subscription ends.
        const tellItem = context.listenerOf(listener);
        menuListeners.add(tellItem);
        return () => menuListeners.delete(tellItem);
      });
    },
    'ui.menuOffSelect': subscription => subscriptions.end(subscription),
  };
}
