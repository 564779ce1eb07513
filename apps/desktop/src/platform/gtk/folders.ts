import { homedir } from 'node:os';
import { join } from 'node:path';

/** Where the desktop's programs keep their settings. */
export const configFolder = (): string => process.env.XDG_CONFIG_HOME || join(homedir(), '.config');

/** Where the desktop's programs keep their data, and where it finds what they offer. */
export const dataFolder = (): string => process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share');

export const userDataFolder = (name: string): string => join(configFolder(), name);
