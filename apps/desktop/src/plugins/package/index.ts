/** What a plugin brings along, checked before anything else of the program meets it. */
export * from './config';
export * from './declared-files';
export * from './install-folder';
export * from './manifest';
export * from './panel-policy';
export { readPluginFile } from './plugin-file';
export * from './source-folder';
export * from './sprites';
export * from './texts';
export * from './user-sounds';
export * from './zip';
