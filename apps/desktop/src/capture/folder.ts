/** Where a throwaway instance lives. */
import { isAbsolute, join } from 'node:path';

export const captureSessionEnvKey = 'BURROWLY_CAPTURE_SESSION_DIR';

/** None for an ordinary start, and for every installed program. */
export function resolveCaptureSessionDir(
  environment: NodeJS.ProcessEnv,
  packaged: boolean,
): string | undefined {
  const folder = environment[captureSessionEnvKey]?.trim();
  if (!folder || packaged) return undefined;
  if (!isAbsolute(folder)) throw new Error(`${captureSessionEnvKey} must be an absolute path.`);
  return folder;
}

/** Takes the place of the user-data folder, and so lets the instance run beside a person's own. */
export const captureProfileFolder = (sessionDir: string): string => join(sessionDir, 'profile');
