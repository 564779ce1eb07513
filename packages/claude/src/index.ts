/** What Claude Code has to be told to get a pet, and how it tells what it knows. It runs nothing and touches no file. */
export { createBurrowlyHookSettingsPreview } from './hooks';
export {
  buildClaudeMcpAddCommand,
  buildClaudeMcpGetCommand,
  buildClaudeMcpListCommand,
  buildClaudeMcpRemoveCommand,
  type ClaudeMcpEntry,
  type CommandSpec,
  classifyClaudeMcpStatus,
  noClaudeMcpEntry,
} from './mcp';
