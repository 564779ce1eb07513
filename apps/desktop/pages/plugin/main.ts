/**
 * Carries the calls of a plugin to the host. What the SDK does in the page's own world a plugin can get round; this it
 * can't, so here a call is kept within its limits before it leaves the page.
 */
import { fitsPluginSdkCall, pluginSdkCall, pluginSdkCallTooLarge } from '../../protocol/plugin-sdk';
import { connectHost } from '../host';
import { publish } from '../publish';

const host = connectHost();
const call = pluginSdkCall(String(host.argument));

const limited = (args: unknown) => {
  if (fitsPluginSdkCall([args])) return args;
  throw new Error(pluginSdkCallTooLarge);
};

publish('burrowlyPluginLine', {
  requests: {
    call: async (route: unknown, args: unknown) => host.request(call, route, limited(args), false),
  },
  subscriptions: {},
  immediate: {
    callNow: (route: unknown, args: unknown) => host.requestNow(call, route, limited(args), true),
  },
});
