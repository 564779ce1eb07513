/** The manifest: what it may hold, and how an installed one is read. */
export { type PluginFileKind, pluginFileKinds } from './assets';
export * from './files';
export { isLocalNetworkHost } from './network-hosts';
export * from './read';
export {
  type ConfigReference,
  leastTimerMinutes,
  type PluginAction,
  type PluginTimerTrigger,
} from './triggers';
export * from './validate';
