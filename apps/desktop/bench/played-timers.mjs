/** A played day takes half a minute, so whoever looks at the clock once a minute does it every other second. */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

const played =
  wait =>
  (act, ms, ...rest) =>
    wait(act, ms >= 60_000 ? ms / 30 : ms, ...rest);
Object.assign(globalThis, { setTimeout: played(setTimeout), setInterval: played(setInterval) });

// Within a real day garbage is collected, too.
setFlagsFromString('--expose-gc');
setInterval(runInNewContext('gc'), 10_000).unref();
