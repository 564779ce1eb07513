/**
 * Sounds of a scene, as samples in memory. An hour of them would take a gigabyte, so a long file gives only its beginning, and all
 * files together a few minutes.
 */
export interface Recording {
  samples: AudioBuffer;
  /** It goes on in its file. */
  isCut: boolean;
}

/** 0.35 MB each, at most. */
const mostSeconds = 360;
const longestSeconds = 150;
/** Tells how much time a file holds: engines only guess that before they have read all of it. */
const tasteBytes = 64 * 1024;
/** Where a beginning can't be read by itself. */
const usualBytesPerSecond = 16_000;

export function createRecordings(
  context: BaseAudioContext,
  fetch: (url: string) => Promise<Blob | undefined>,
): (url: string) => Promise<Recording | undefined> {
  const known = new Map<string, Promise<Recording | undefined>>();
  let secondsLeft = mostSeconds;

  async function record(url: string): Promise<Recording | undefined> {
    const file = await (await fetch(url))?.arrayBuffer();
    if (!file) return undefined;
    const size = file.byteLength;
    const taste = await context.decodeAudioData(file.slice(0, tasteBytes)).catch(() => undefined);
    const bytesPerSecond = taste ? Math.min(size, tasteBytes) / taste.duration : usualBytesPerSecond;
    const seconds = Math.min(size / bytesPerSecond, longestSeconds, secondsLeft);
    secondsLeft -= seconds;
    const kept = Math.ceil(seconds * bytesPerSecond);
    return {
      samples: await context.decodeAudioData(kept < size ? file.slice(0, kept) : file),
      isCut: kept < size,
    };
  }

  return url => {
    const asked = known.get(url) ?? record(url).catch(() => undefined);
    known.set(url, asked);
    // The next one who asks tries again.
    void asked.then(found => found || known.delete(url));
    return asked;
  };
}
