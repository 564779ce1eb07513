/** Slows down a page of other people's that never stops calling, since each call goes through the process that draws all pets. */

/** For each call this time has to pass. */
const msPerCall = 10;
const charactersPerMs = 8 * 1024;
/** That much may be owed: most pages never wait. */
const mostOwedMs = 1_000;
let paidAt = 0;

export async function takeTurn(size: number): Promise<void> {
  const now = performance.now();
  const waitMs = paidAt - mostOwedMs - now;
  paidAt = Math.max(paidAt, now) + msPerCall + size / charactersPerMs;
  if (waitMs > 0) await new Promise(done => setTimeout(done, waitMs));
}
