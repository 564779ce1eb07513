/** Talking with the pet: press a key, say what you want, and hear the answer. */
export type { TalkSession } from './session';
export { createTalk, type Talk, type TalkDeps } from './talk';
