/** Guided practices in the default pet's window: what they show, and what they play. */
export { type SessionIconName, sessionIconNames, sessionIconPaths } from './icons';
