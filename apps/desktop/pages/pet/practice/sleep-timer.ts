/** How long sounds have played, and when they shall fade away. */
export interface SleepTimer {
  /** Without one, sounds play until somebody ends them. */
  minutes(): number | undefined;
  /** It counts from now. */
  chooseNext(): void;
  /** True when the time is up. */
  advance(ms: number): boolean;
  elapsedSeconds(): number;
  remainingSeconds(): number | undefined;
  /** The choice stays. */
  reset(): void;
}

export function createSleepTimer(choices: () => readonly number[]): SleepTimer {
  let minutes: number | undefined;
  let elapsedMs = 0;
  let chosenAtMs = 0;

  const remainingMs = () =>
    minutes === undefined ? undefined : Math.max(0, minutes * 60_000 - (elapsedMs - chosenAtMs));

  return {
    minutes: () => minutes,
    chooseNext() {
      const all = [undefined, ...choices()];
      minutes = all[(all.indexOf(minutes) + 1) % all.length];
      chosenAtMs = elapsedMs;
    },
    advance(ms) {
      elapsedMs += ms;
      return remainingMs() === 0;
    },
    elapsedSeconds: () => elapsedMs / 1000,
    remainingSeconds() {
      const ms = remainingMs();
      return ms === undefined ? undefined : ms / 1000;
    },
    reset() {
      elapsedMs = 0;
      chosenAtMs = 0;
    },
  };
}
