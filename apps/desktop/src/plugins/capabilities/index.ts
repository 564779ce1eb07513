/** What the program does for plugins. */
export * from './bubble';
export * from './capabilities';
