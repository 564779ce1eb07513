/** Connects coding agents to the pets: their MCP settings, hooks and instructions. */
export { createIntegrations, type Integrations, type IntegrationsDeps } from './integrations';
