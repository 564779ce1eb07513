import { createGtkPlatform } from './gtk';
import type { PlatformOptions } from './options';
import type { Platform } from './platform';

/** The desktop that this program runs on. Until `app.whenReady` has settled, only `app` works. */
export function createPlatform(options: PlatformOptions): Platform {
  if (process.platform !== 'linux') throw new Error(`Burrowly does not run on ${process.platform} yet`);
  return createGtkPlatform(options);
}
