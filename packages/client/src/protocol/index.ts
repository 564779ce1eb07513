/** What the desktop program and its clients agree on. Runs anywhere, pages included. */
export * from './envelopes.js';
export * from './errors.js';
export * from './methods.js';
export * from './reactions.js';
export * from './remote.js';
export * from './validators.js';
