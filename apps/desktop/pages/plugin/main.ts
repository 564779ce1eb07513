/**
 * Carries the calls of a plugin to the host. What the SDK does in the page's own world a plugin can get round; this it
 * can't. So it is here that a call is kept within its limits, and that a plugin which never stops calling is slowed down.
 */
import { pluginErrand, pluginErrandDone } from '../../protocol/plugin-errands';
import { measurePluginSdkCall, pluginSdkCall } from '../../protocol/plugin-sdk';
import { connectHost } from '../host';
import { lockWorld } from '../lock-world';
import { publish } from '../publish';
import { takeTurn } from '../take-turn';

lockWorld();
const host = connectHost();
const token = String(host.argument);
const call = pluginSdkCall(token);

type Listener = (errand: number, name: string, args: string) => void;

/** The page's own script may begin to listen after the first errand. */
let listen: (listener: Listener) => void;
const listening = new Promise<Listener>(resolve => {
  listen = resolve;
});
host.on(pluginErrand(token), async (...errand) => (await listening)(...errand));

publish('burrowlyPluginLine', {
  requests: {
    async call(route: unknown, args: unknown) {
      await takeTurn(measurePluginSdkCall(args));
      return host.request(call, route, args, false);
    },
    async errandDone(errand: number, answer: string) {
      await takeTurn(answer.length);
      return host.request(pluginErrandDone(token), errand, answer);
    },
  },
  subscriptions: {
    onErrand(listener) {
      listen(listener as Listener);
      return () => {};
    },
  },
  immediate: {
    callNow(route: unknown, args: unknown) {
      measurePluginSdkCall(args);
      return host.requestNow(call, route, args, true);
    },
  },
});
