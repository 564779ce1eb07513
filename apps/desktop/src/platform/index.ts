export { createPlatform } from './create-platform';
export { createEmitter } from './emitter';
export { userDataFolder } from './gtk/folders';
export { drawingProcessName } from './gtk/memory-guard';
export type { PlatformOptions } from './options';
export type * from './platform';
export { isProcessAlive, startTimeOf } from './process-alive';
export { SoundFailure } from './sound-failure';
export { createWatch, type Watch } from './watch';
