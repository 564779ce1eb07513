/** What a plugin brings along, checked before anything else of the program meets it. */
export * from './config';
export * from './manifest';
export * from './user-sounds';
