/** What the set-ups of all agents share: their settings files, and what the agents are told. Hooks don't load it. */
export * from './hook-settings';
export * from './instructions';
export { parseJson5 } from './json5';
export * from './mcp-entry';
export { restoreText } from './rewritten';
export * from './settings-text';
