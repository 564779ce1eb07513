export { createPlatform } from './create-platform';
export { userDataFolder } from './gtk/folders';
export type { PlatformOptions } from './options';
export type * from './platform';
export { isProcessAlive } from './process-alive';
