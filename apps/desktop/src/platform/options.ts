/** What a driver has to know of the program that it serves. */
import type { Log } from '../log';

export type PlatformOptions = {
  name: string;
  version: string;
  packaged: boolean;
  /** The program's own folder, in which `assets` and `dist` lie. */
  application: string;
  /** Where a packaged program keeps files beside it; the program's own folder when left out. */
  resources?: string;
  /** The picture of windows and dialogs that have none of their own. */
  icon?: string;
  userData: string;
  /** The display backend to use. Left out, the desktop decides. */
  displayBackend?: 'x11' | 'wayland';
  /** The language of the program's texts as they are now. English when left out. */
  language?: () => string;
  /** What of its environment the program keeps to itself. Only one that takes over from it gets that too. */
  ownEnvironment?: NodeJS.ProcessEnv;
  log: Log;
};
