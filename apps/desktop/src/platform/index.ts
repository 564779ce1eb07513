export { createPlatform, type PlatformOptions } from './create-platform';
export { userDataFolder } from './gtk/folders';
export type * from './platform';
export { isProcessAlive } from './process-alive';
