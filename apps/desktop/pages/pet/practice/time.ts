/** How practices reckon with time, and how they write it. */

/** `m:ss`, and `h:mm:ss` from one hour on. */
export function formatClock(seconds: number): string {
  const whole = Math.round(seconds);
  const [hours, minutes] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60];
  const two = (part: number) => String(part).padStart(2, '0');
  return `${hours ? `${hours}:${two(minutes)}` : minutes}:${two(whole % 60)}`;
}

/** With at most two decimals: `4`, `4.5`, `4.25`. */
export const formatNumber = (value: number): string => String(Number(value.toFixed(2)));

export const formatSeconds = (seconds: number): string => `${formatNumber(seconds)}s`;

/** From 0 to 1 and no further. */
export const easeInOutSine = (t: number): number =>
  0.5 - 0.5 * Math.cos(Math.PI * Math.min(Math.max(t, 0), 1));

const frameMs = 1000 / 60;
/** Closes so much of a gap in each sixtieth of a second, however seldom it is asked. */
export const approach = (from: number, to: number, share: number, passedMs: number): number =>
  from + (to - from) * (1 - (1 - share) ** (passedMs / frameMs));
