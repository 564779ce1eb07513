/** Talking freely: a call to a vendor whose model hears and speaks by itself. */
export { createRealtimeSession, type RealtimeSessionDeps } from './session';
