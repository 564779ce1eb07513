/** Every time of LAN mode, so that tests can shorten all of them together. */
export const visitTimes = {
  /** A machine that was silent for longer is gone. */
  staleClientMs: 15_000,
  /** Between two reports, while the server answers. */
  pollMs: 2500,
  longestPollMs: 15_000,
  /** Between two failures in the log. */
  warningIntervalMs: 10_000,
  requestTimeoutMs: 8000,
  headersTimeoutMs: 9000,
  /** Older calls back to work send no pet home. */
  longestCallMs: 15_000,
  /** To read why the pet leaves. */
  farewellMs: 1500,
};

export type VisitTimes = typeof visitTimes;

export const shortenVisitTimes = (factor: number): VisitTimes =>
  Object.fromEntries(Object.entries(visitTimes).map(([name, ms]) => [name, ms / factor])) as VisitTimes;

/** After so many failures in a row a machine takes its pets off the screen, since another one shows them by now. */
export const missesBeforeHiding = 3;

export function getVisitRetryDelayMs(misses: number, { pollMs, longestPollMs }: VisitTimes): number {
  return Math.min(pollMs * 2 ** Math.min(misses, 3), longestPollMs);
}
