/** Installs plugins, keeps them, and answers for them. */
export { createPluginService, type PluginService, type PluginServiceDeps } from './service';
