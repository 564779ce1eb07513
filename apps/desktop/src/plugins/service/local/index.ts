/** Plugins that lie in folders of the user's disk. */
export { createLocalPlugins, type DevelopmentPlugins, type LocalPlugins } from './local-plugins';
