/** How much a plugin may have, and how often it may ask. */

/** Calls in one minute. The names are those of the counters that developers see, the words those of refusals. */
export const pluginSdkRates = {
  petActions: { perMinute: 60, word: 'pet action' },
  logs: { perMinute: 200, word: 'log' },
  http: { perMinute: 30, word: 'HTTP' },
  bus: { perMinute: 120, word: 'bus' },
  audio: { perMinute: 20, word: 'audio' },
  notify: { perMinute: 10, word: 'notification' },
  toast: { perMinute: 20, word: 'toast' },
  /** Opened or shown. More would only flicker. */
  panels: { perMinute: 10, word: 'panel' },
  deliveries: { perMinute: 9, word: 'delivery' },
  ai: { perMinute: 20, word: 'AI' },
  voice: { perMinute: 10, word: 'voice' },
  browser: { perMinute: 10, word: 'browser' },
} as const;

export type PluginSdkRate = keyof typeof pluginSdkRates;

export interface RateWindows {
  /** Refused calls count, too. */
  tick(rate: PluginSdkRate): void;
  counts(): Record<PluginSdkRate, number>;
}

const windowMs = 60_000;

/** Each minute begins with the first call after the one before. */
export function createRateWindows(): RateWindows {
  const begun = Date.now();
  const rates = Object.keys(pluginSdkRates) as PluginSdkRate[];
  const windows = new Map(rates.map(rate => [rate, { started: begun, count: 0 }]));
  return {
    tick(rate) {
      const now = Date.now();
      const window = windows.get(rate)!;
      // Somebody may also put the clock back.
      if (Math.abs(now - window.started) >= windowMs) Object.assign(window, { started: now, count: 0 });
      window.count += 1;
      const { perMinute, word } = pluginSdkRates[rate];
      if (window.count > perMinute) throw new Error(`Plugin ${word} quota exceeded.`);
    },
    counts: () =>
      Object.fromEntries([...windows].map(([rate, { count }]) => [rate, count])) as Record<
        PluginSdkRate,
        number
      >,
  };
}
