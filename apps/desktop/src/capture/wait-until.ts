/*
 * Polls a condition every 100 ms, and throws once a check fails after ten seconds have passed.
 */
import { setTimeout as sleep } from 'node:timers/promises';

export async function waitUntil(holds: () => boolean | Promise<boolean>, description: string): Promise<void> {
  const end = Date.now() + 10_000;
  while (!(await holds())) {
    if (Date.now() > end) throw new Error(`Timed out waiting for ${description}.`);
    await sleep(100);
  }
}
