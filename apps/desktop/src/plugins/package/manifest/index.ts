/** The manifest: what it may hold, and how an installed one is read. */
export { assetNamePattern, type PluginFileKind, pluginFileKinds } from './assets';
export * from './manifest';
export { isLocalNetworkHost } from './network-hosts';
export * from './read';
export { leastTimerMinutes } from './triggers';
export * from './validate';
