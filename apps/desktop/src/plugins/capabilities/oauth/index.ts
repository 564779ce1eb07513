/** Signs plugins in to services where their users have accounts. */
export { createPluginOauthBroker, type PluginOauthBroker, type PluginOauthBrokerDeps } from './broker';
