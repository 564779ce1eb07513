/** Where coding agents reach the pets: the local socket, the sessions' pets, and the terminals that hold them. */
export { type Agents, type AgentsDeps, createAgents } from './agents';
export type { MacPermissions } from './terminals/mac-terminals';
