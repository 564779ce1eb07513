/** Talks to the running desktop program. */
export * from './protocol';
