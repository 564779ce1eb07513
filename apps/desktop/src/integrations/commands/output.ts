/** Keeps what a program writes within bounds, while it writes. */
import type { ChildProcess } from 'node:child_process';

export interface CollectedOutput {
  stdout: string;
  stderr: string;
  overflow: boolean;
}

/** Usually the end tells most. `structuredBytes` keeps the beginning instead, and tells when something was left out. */
export function collectOutput(usualLength: number, structuredBytes?: number) {
  const kept: CollectedOutput = { stdout: '', stderr: '', overflow: false };

  function add(stream: 'stdout' | 'stderr', text: string): void {
    if (structuredBytes === undefined) {
      kept[stream] = (kept[stream] + text).slice(-usualLength);
    } else if (!kept.overflow) {
      const room = structuredBytes - Buffer.byteLength(kept[stream]);
      kept.overflow = Buffer.byteLength(text) > room;
      kept[stream] += kept.overflow ? Buffer.from(text).subarray(0, room).toString() : text;
    }
  }

  return {
    listen(child: ChildProcess): void {
      for (const stream of ['stdout', 'stderr'] as const)
        child[stream]?.setEncoding('utf8').on('data', (text: string) => add(stream, text));
    },
    read: (): CollectedOutput => ({ ...kept }),
  };
}
