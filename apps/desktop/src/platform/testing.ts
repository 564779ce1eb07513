/** The door for tests of other domains. */
export * from './fake';
export { fakeMicrophone, fakeSpeaker } from './fake-sound';
