/**
 * How the host and a pet's layer-shell helper talk: each message is its body's length in 4 bytes, then the body, which begins
 * with one of these tags. All numbers are little-endian.
 */

/** Of one body, in both directions. */
export const MAX_MESSAGE_BODY = 64 * 1024 * 1024;

/** `scale` goes to our own helper alone, and tells how many pixels the next frames have for one of the desktop's. */
export const hostTags = { frame: 0x01, move: 0x02, show: 0x03, hide: 0x04, quit: 0x05, scale: 0x06 } as const;
export const helperTags = { ready: 0x81, pointer: 0x82, position: 0x83 } as const;

/** By their number in a message. */
export const pointerKinds = ['move', 'press', 'release', 'enter', 'leave'] as const;
export type PointerKind = (typeof pointerKinds)[number];

/** The exit code of a helper for which this desktop has no place, however often it starts. */
export const noPlaceHere = 69;
