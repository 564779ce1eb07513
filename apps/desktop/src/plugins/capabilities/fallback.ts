/** What plugins get where the program has nothing better: the default pet's words and moves, and refusals. */
import type { PluginPetApi } from '../runtime/pet-api';
import type { PluginHostCapabilities } from './capabilities';

/**
 * Takes any arguments and resolves with nothing, so it fits every order whose effect can be left
 * out unnoticed.
 */
const nothing = async () => {};
/**
 * A subscription that brings no events. The caller still gets a function to stop it, and may call
 * it as usual.
 */
const never = () => () => {};

/**
 * The inner function is async, so a call rejects instead of throwing on the spot, and callers that
 * handle promises see it. `Promise<never>` lets it stand in for a method with any answer. The name
 * goes into the message, as in `Plugin host capability is unavailable: files.read`.
 */
export const unavailable = (name: string) => async (): Promise<never> => {
  throw new Error(`Plugin host capability is unavailable: ${name}`);
};

export function createDefaultPluginHostCapabilities(petApi: PluginPetApi): PluginHostCapabilities {
  // In memory alone: nothing is written to disk, and the secrets go with this object.
  const secrets = new Map<string, string>();
  // The zero character keeps the two parts apart. Joined plainly, plugin `a` with key `bc` and
  // plugin `ab` with key `c` would share one entry.
  const secretKey = (pluginId: string, key: string) => `${pluginId}\0${key}`;

  return {
    bubbles: {
      show({ bubble: { text }, callbacks }) {
        // Of the whole bubble just the text is used. A bubble without one, with a picture or a HUD
        // alone, says nothing but still gets a handle.
        if (text !== undefined) petApi.speak(text);
        let hasEnded = false;
        // Both ways to end share `hasEnded`, so the first one reports its reason and a later one
        // is silent: `dismiss` and then `unpin` tells of `manual` alone.
        const endAs = (reason: 'manual' | 'unpinned') => () => {
          if (!hasEnded) callbacks.onDismiss(reason);
          hasEnded = true;
        };
        return {
          id: `bubble-${Math.random().toString(36).slice(2)}`,
          isSeen: () => false,
          update() {},
          pin() {},
          dismiss: endAs('manual'),
          unpin: endAs('unpinned'),
        };
      },
    },
    audio: {
      play: nothing,
      // Reads and stores nothing. Every import gets the same id, which does no harm here because
      // `play` and `forgetUserSound` ignore it.
      importUserSound: async (_pluginId, _fileId, { name = '' }) => ({
        kind: 'user-sound',
        id: '0'.repeat(32),
        name,
      }),
      forgetUserSound: nothing,
      stop: nothing,
    },
    events: { subscribe: never },
    pets: {
      list: async () => [{ id: 'default', name: 'Default pet', kind: 'default', visible: true }],
      spawn: unavailable('pets.spawn'),
      close: unavailable('pets.close'),
      show: nothing,
      hide: nothing,
      // The pet's handle isn't looked at, here and in the moves below: whatever is named, the
      // order goes to `petApi`.
      react: async (_pet, _plugin, reaction, options) => petApi.react(reaction, options),
      async setAnimation(_pet, _plugin, animation) {
        // A sprite is passed over without an error.
        if (animation.kind === 'reaction') petApi.react(animation.reaction);
      },
      setScale: nothing,
      setStatusReaction: nothing,
      moveBy: async (_pet, _plugin, options) => petApi.moveBy(options),
      wander: async (_pet, _plugin, options) => petApi.wander(options),
      moveToHome: async () => petApi.moveToHome(),
      moveTo: unavailable('pets.moveTo'),
      followCursor: nothing,
      physics: nothing,
      // Fixed values, not measurements: a pet that was hidden through `hide` is still reported as
      // visible.
      getState: async () => ({
        position: { x: 0, y: 0 },
        bounds: { x: 0, y: 0, width: 0, height: 0 },
        currentAnimation: 'idle',
        visible: true,
        dragging: false,
      }),
      onTick: never,
      onChange: never,
    },
    toast: nothing,
    notify: nothing,
    panels: { open: unavailable('panels.open') },
    delivery: { register: unavailable('delivery.register'), teardown() {} },
    reminders: { remind: unavailable('reminders.remind'), withdraw() {} },
    session: { open: unavailable('session.open') },
    secrets: {
      get: async (pluginId, key) => secrets.get(secretKey(pluginId, key)),
      async set(pluginId, key, value) {
        secrets.set(secretKey(pluginId, key), value);
      },
      async delete(pluginId, key) {
        secrets.delete(secretKey(pluginId, key));
      },
      has: async (pluginId, key) => secrets.has(secretKey(pluginId, key)),
    },
    ai: {
      // Agrees with the two refusals below, so a plugin that asks first can do without them.
      available: async () => false,
      complete: unavailable('ai.complete'),
      stream: unavailable('ai.stream'),
    },
    voice: { speak: unavailable('voice.speak'), listen: unavailable('voice.listen') },
    auth: {
      oauth: unavailable('auth.oauth'),
      refresh: unavailable('auth.refresh'),
      signOut: nothing,
    },
    files: { pick: async () => [], read: unavailable('files.read'), save: unavailable('files.save') },
    system: {
      // Platform and time zone are real, the rest is fixed. Any system other than macOS and
      // Windows counts as `linux`.
      info: async () => ({
        platform: process.platform === 'darwin' ? 'mac' : process.platform === 'win32' ? 'win' : 'linux',
        locale: 'en-US',
        timezone: Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC',
        theme: 'light',
        appVersion: '0.0.0',
        online: true,
      }),
      // Zeros in place of a measurement, so that the call still has an answer of the right shape.
      metrics: async () => ({ cpuPercent: 0, memUsedPercent: 0 }),
      openExternal: unavailable('system.openExternal'),
      readClipboardText: unavailable('system.readClipboardText'),
      writeClipboardText: unavailable('system.writeClipboardText'),
    },
    settings: {
      // Constant answers that look at no preferences: sound and voice are allowed, dynamic speech
      // and listening aren't, and there are no quiet hours.
      audioAllowed: () => true,
      dynamicSpeechAllowed: () => false,
      voiceAllowed: () => true,
      listenAllowed: () => false,
      inQuietHours: () => false,
    },
    shutdown() {},
  };
}
