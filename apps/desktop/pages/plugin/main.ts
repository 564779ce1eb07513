/**
 * Carries the calls of a plugin to the host. What the SDK does in the page's own world a plugin can get round; this it
 * can't. So it is here that a call is kept within its limits, and that a plugin which never stops calling is slowed down.
 */
import { measurePluginSdkCall, pluginSdkCall } from '../../protocol/plugin-sdk';
import { connectHost } from '../host';
import { publish } from '../publish';
import { lockWorld } from './lock-world';

lockWorld();
const host = connectHost();
const call = pluginSdkCall(String(host.argument));

/** Every call goes through the process that draws all pets, so for each one this time has to pass. */
const msPerCall = 10;
const charactersPerMs = 8 * 1024;
/** That much may be owed: most plugins never wait. */
const mostOwedMs = 1_000;
let paidAt = 0;

async function takeTurn(size: number): Promise<void> {
  const now = performance.now();
  const waitMs = paidAt - mostOwedMs - now;
  paidAt = Math.max(paidAt, now) + msPerCall + size / charactersPerMs;
  if (waitMs > 0) await new Promise(done => setTimeout(done, waitMs));
}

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
