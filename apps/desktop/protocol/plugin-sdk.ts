/** The calls that a plugin's page may send to the host, each by its route: a namespace, a point and an operation. */
import { request } from './bridge';
import { ownCheck } from './check';

/** Sent by the page, and answered later. */
export const pluginSdkPreloadAsyncRoutes = [
  'pet.speak',
  'pet.react',
  'pet.setAnimation',
  'pet.setScale',
  'pet.setStatusReaction',
  'pet.moveBy',
  'pet.wander',
  'pet.moveToHome',
  'pet.moveTo',
  'pet.followCursor',
  'pet.physics',
  'pet.onTick',
  'pet.offTick',
  'pet.getState',
  'pet.show',
  'pet.hide',
  'pet.close',
  'pets.list',
  'pets.spawn',
  'pets.onChange',
  'pets.offChange',
  'ui.bubble',
  'ui.alert',
  'ui.bubbleUpdate',
  'ui.bubbleDismiss',
  'ui.bubblePin',
  'ui.bubbleUnpin',
  'ui.bubbleSubscribe',
  'ui.toast',
  'ui.panel',
  'ui.panelShow',
  'ui.panelHide',
  'ui.panelPost',
  'ui.panelClose',
  'ui.panelOnMessage',
  'ui.delivery',
  'ui.deliveryDismiss',
  'ui.deliverySubscribe',
  'ui.remind',
  'ui.stopReminding',
  'ui.session',
  'ui.sessionUpdate',
  'ui.sessionPause',
  'ui.sessionResume',
  'ui.sessionStop',
  'ui.sessionClose',
  'ui.sessionSubscribe',
  'ui.menuSetItems',
  'ui.menuOnSelect',
  'ui.menuOffSelect',
  'audio.play',
  'audio.importUserSound',
  'audio.forgetUserSound',
  'audio.stop',
  'events.on',
  'events.off',
  'bus.publish',
  'bus.subscribe',
  'bus.unsubscribe',
  'schedule.once',
  'schedule.every',
  'schedule.daily',
  'schedule.cron',
  'schedule.at',
  'schedule.list',
  'schedule.cancel',
  'schedule.cancelAll',
  'storage.get',
  'storage.set',
  'storage.delete',
  'storage.keys',
  'storage.subscribe',
  'storage.unsubscribe',
  'config.get',
  'config.onChange',
  'config.offChange',
  'net.fetch',
  'net.stream',
  'notify.notify',
  'ai.available',
  'ai.complete',
  'ai.stream',
  'secrets.get',
  'secrets.set',
  'secrets.delete',
  'secrets.has',
  'voice.speak',
  'voice.listen',
  'auth.oauth',
  'auth.refresh',
  'auth.signOut',
  'files.pick',
  'files.read',
  'files.save',
  'system.info',
  'system.metrics',
  'system.openExternal',
  'system.readClipboardText',
  'system.writeClipboardText',
  'commands.register',
  'commands.unregister',
  'status.set',
  'status.clear',
  'http.fetch',
  'assistant.registerCapability',
  'assistant.unregisterCapability',
  'log.debug',
  'log.info',
  'log.warn',
  'log.error',
] as const;

/** Never sent: the page builds references to a plugin's files by itself. */
export const pluginSdkHostOnlyRoutes = ['assets.resolve'] as const;

export const pluginSdkAsyncRoutes = [...pluginSdkPreloadAsyncRoutes, ...pluginSdkHostOnlyRoutes] as const;

/** The page's script stands still until they are answered. */
export const pluginSdkSyncRoutes = ['i18n.t', 'i18n.locale'] as const;

export const pluginSdkRoutes = [...pluginSdkAsyncRoutes, ...pluginSdkSyncRoutes] as const;

export type PluginSdkSyncRoute = (typeof pluginSdkSyncRoutes)[number];
export type PluginSdkRoute = (typeof pluginSdkRoutes)[number];

export const isPluginSdkRoute = (path: unknown): path is PluginSdkRoute =>
  pluginSdkRoutes.includes(path as PluginSdkRoute);

/** Stands for a function of the plugin among a call's arguments: `cb-1`, `cb-2` and so on. */
export type PluginSdkCallbackId = string;

/** What answers a call that failed. */
export interface PluginSdkErrorEnvelope {
  __burrowlyError: { message: string; code?: string };
}

export const pluginSdkErrorCode = /^[a-z][a-z0-9_-]{0,63}$/;

/** The most that one call may carry: single values, and characters and bytes together. A saved file has up to 16 MiB. */
export const pluginSdkCallLimits = { values: 250_000, size: 17 * 1024 * 1024 };
export const pluginSdkCallTooLarge = 'Plugin SDK call is too large.';

/** The characters and bytes that a call carries. Fails for one beyond the limits. */
export function measurePluginSdkCall(args: unknown): number {
  let { values, size } = pluginSdkCallLimits;
  const waiting: unknown[] = [args];
  while (waiting.length > 0) {
    const value = waiting.pop();
    values--;
    if (typeof value === 'string' || value instanceof Uint8Array) size -= value.length;
    else if (typeof value === 'object' && value !== null) {
      const names = Object.keys(value);
      for (const name of names.slice(0, values + 1)) {
        size -= name.length;
        waiting.push((value as Record<string, unknown>)[name]);
      }
    }
    if (values < waiting.length || size < 0) throw new Error(pluginSdkCallTooLarge);
  }
  return pluginSdkCallLimits.size - size;
}

/** Each start of a plugin has a channel of its own. `waits`: the page stands still until the answer is there. */
export const pluginSdkCall = (token: string) =>
  request<unknown>()(
    `burrowly:plugin-sdk:${token}`,
    ownCheck<[route: unknown, args: unknown, waits: unknown]>(),
  );
