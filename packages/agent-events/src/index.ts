/** From an agent's event to its pet. Hooks, plugins and the MCP server of every agent meet here. */
export { getAgentPid, getSpeaker, knowAgent } from './agent-process';
export type { HookEvent } from './events';
export { tellOfEvent, tellOfHook } from './hook';
export { ownWordsFolder } from './own-word';
export { localPatienceMs, patienceMs } from './patience';
export { askRemotePet, remindRemotePet, tellRemotePet } from './remote-pet';
export { findMostUrgent, reviewWork, type Work } from './work';
