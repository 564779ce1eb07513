/**
 * Carries the calls of a plugin to the host. What the SDK does in the page's own world a plugin can get round; this it
 * can't. So it is here that a call is kept within its limits, and that a plugin which never stops calling is slowed down.
 */
import { pluginErrands, pluginErrandsDone } from '../../protocol/plugin-errands';
import { measurePluginSdkCall, pluginSdkCall } from '../../protocol/plugin-sdk';
import { connectHost } from '../host';
import { lockWorld } from '../lock-world';
import { publish } from '../publish';
import { takeTurn } from '../take-turn';

lockWorld();
const host = connectHost();
const token = String(host.argument);
const call = pluginSdkCall(token);

type Listener = (errands: [errand: number, name: string, args: string][]) => void;

/** The page's own script may begin to listen after the first errand. */
let listen: (listener: Listener) => void;
const listening = new Promise<Listener>(resolve => {
  listen = resolve;
});
host.on(pluginErrands(token), async errands => (await listening)(errands));

publish('burrowlyPluginLine', {
  requests: {
    async call(route: unknown, args: unknown) {
      await takeTurn(measurePluginSdkCall(args));
      return host.request(call, route, args, false);
    },
    async errandsDone(answers: [errand: number, answer: string][]) {
      await takeTurn(answers.join().length);
      return host.request(pluginErrandsDone(token), answers);
    },
  },
  subscriptions: {
    onErrands(listener) {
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
