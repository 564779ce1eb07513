/** Installs plugins, keeps them, and answers for them. */
export type { PluginStateRecord } from '../state';
export { createPluginService, type PluginService, type PluginServiceDeps } from './service';
export type { StagedTeamPlugin, TeamPlugins } from './team-plugins';
