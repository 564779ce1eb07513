/**
 * Carries the calls of a plugin to the host. What the SDK does in the page's own world a plugin can get round; this it
 * can't. So it is here that a call is kept within its limits, and that a plugin which never stops calling is slowed down.
 */
import { measurePluginSdkCall, pluginSdkCall } from '../../protocol/plugin-sdk';
import { connectHost } from '../host';
import { lockWorld } from '../lock-world';
import { publish } from '../publish';
import { takeTurn } from '../take-turn';

lockWorld();
const host = connectHost();
const call = pluginSdkCall(String(host.argument));

publish('burrowlyPluginLine', {
  requests: {
    async call(route: unknown, args: unknown) {
      await takeTurn(measurePluginSdkCall(args));
      return host.request(call, route, args, false);
    },
  },
  subscriptions: {},
  immediate: {
    callNow(route: unknown, args: unknown) {
      measurePluginSdkCall(args);
      return host.requestNow(call, route, args, true);
    },
  },
});
