/** What the set-ups of all agents share: their settings files, and what the agents are told. Hooks don't load it. */
export * from './hook-settings';
export * from './instructions';
export * from './mcp-entry';
export * from './settings-text';
