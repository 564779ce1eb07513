/** A played day takes half a minute, so whoever looks at the clock once a minute does it every other second. */
const played =
  wait =>
  (act, ms, ...rest) =>
    wait(act, ms >= 60_000 ? ms / 30 : ms, ...rest);
Object.assign(globalThis, { setTimeout: played(setTimeout), setInterval: played(setInterval) });
