/** Runs plugins. */
export { logPluginDiagnostic, type PluginDiagnosticFields } from './diagnostics';
export { createPluginPetApi, type PluginPetApiDeps } from './pet-api';
export { createPluginRuntime, type PluginRuntime } from './runtime';
