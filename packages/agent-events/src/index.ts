/** From an agent's event to its pet. Hooks, plugins and the MCP server of every agent meet here. */
export { type HookEvent, reactionTo } from './events';
export { tellOfEvent, tellOfHook } from './hook';
export { localPatienceMs, patienceMs } from './patience';
export { askRemotePet, tellRemotePet } from './remote-pet';
export { forgetDeadAgents, type SharedLease, shareLease } from './shared-lease';
