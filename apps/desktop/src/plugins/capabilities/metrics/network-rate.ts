import type { NetworkCounters } from './output';

/** Longer ago, an average says nothing about now. */
const longestGapMs = 300_000;

export interface NetworkRate {
  downloadBytesPerSecond: number;
  uploadBytesPerSecond: number;
}

/** Each call tells the rate since the one before, if there was one and the counters could be read both times. */
export function createNetworkRate(
  read: () => Promise<NetworkCounters | undefined>,
): () => Promise<NetworkRate | undefined> {
  let latest: { counters: NetworkCounters; at: number } | undefined;

  return async () => {
    const counters = await read();
    const before = latest;
    latest = counters && { counters, at: Date.now() };
    const gapMs = before && latest ? latest.at - before.at : 0;
    if (gapMs <= 0 || gapMs > longestGapMs) return undefined;
    const grown = [...(counters ?? [])].flatMap(([id, { receivedBytes, sentBytes }]) => {
      const earlier = before?.counters.get(id);
      if (!earlier) return [];
      const [received, sent] = [receivedBytes - earlier.receivedBytes, sentBytes - earlier.sentBytes];
      // Otherwise it has begun anew.
      return received >= 0 && sent >= 0 ? [{ received, sent }] : [];
    });
    if (grown.length === 0) return undefined;
    const rateOf = (way: 'received' | 'sent') =>
      Math.round((grown.reduce((sum, traffic) => sum + traffic[way], 0) / gapMs) * 100_000) / 100;
    return { downloadBytesPerSecond: rateOf('received'), uploadBytesPerSecond: rateOf('sent') };
  };
}
