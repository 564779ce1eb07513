/** What the desktop program and its clients agree on. Runs anywhere, pages included. */
export * from './envelopes';
export * from './errors';
export * from './methods';
export * from './reactions';
export * from './validators';
