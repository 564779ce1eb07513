/** The catalog of plugins on the network. */
export { createPluginCatalogClient, type PluginCatalogClient } from './catalog';
export type { PluginCatalog, PluginCatalogEntry } from './document';
