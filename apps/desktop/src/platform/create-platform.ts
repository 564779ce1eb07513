import type { Log } from '../log';
import { createGtkPlatform } from './gtk';
import type { Platform } from './platform';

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
  log: Log;
};

/** The desktop that this program runs on. Until `app.whenReady` has settled, only `app` works. */
export function createPlatform(options: PlatformOptions): Platform {
  if (process.platform !== 'linux') throw new Error(`Burrowly does not run on ${process.platform} yet`);
  return createGtkPlatform(options);
}
