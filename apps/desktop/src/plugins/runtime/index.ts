/** Runs plugins. */
export { logPluginDiagnostic, type PluginDiagnosticFields } from './diagnostics';
export { createPluginPetApi } from './pet-api';
export { createPluginRuntime, type PluginRuntime } from './runtime';
