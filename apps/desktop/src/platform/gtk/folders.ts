import { homedir } from 'node:os';
import { join } from 'node:path';

/** Where the desktop's programs keep their settings. */
export const configFolder = (): string => process.env.XDG_CONFIG_HOME || join(homedir(), '.config');

/** What lies there may go at any time, and no backup holds it. */
const cacheFolder = (): string => process.env.XDG_CACHE_HOME || join(homedir(), '.cache');

/** Where the desktop's programs keep their data, and where it finds what they offer. */
export const dataFolder = (): string => process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share');

export const userDataFolder = (name: string): string => join(configFolder(), name);

/** Of a program with other user data, such as a throwaway one, it lies there too. */
export const cacheFolderFor = (userData: string, name: string): string =>
  userData === userDataFolder(name) ? join(cacheFolder(), name) : join(userData, 'cache');
