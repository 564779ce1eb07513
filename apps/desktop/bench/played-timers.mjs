/** A played day takes half a minute, so whoever looks at the clock once a minute does it every other second. */
import { syncBuiltinESMExports } from 'node:module';
import os from 'node:os';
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

// A plugin tells when the processor is busy, and how busy this machine is says nothing about weeks of use.
const processors = os.cpus();
os.cpus = () => processors;
syncBuiltinESMExports();
