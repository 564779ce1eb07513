export type { FileOf } from './reading';
export { validateSessionDescriptor, validateSessionUpdate } from './session';
