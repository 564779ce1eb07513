/** The door for tests of other domains. */
export * from './fake';
