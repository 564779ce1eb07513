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

/**
 * Lets the instance run beside a person's own: its data lies in the session's folder, and agents find it only by the
 * discovery file there. Answers the user-data folder.
 */
export function prepareCaptureProfile(sessionDir: string, environment: NodeJS.ProcessEnv): string {
  environment.BURROWLY_DISCOVERY_FILE ??= join(sessionDir, 'ipc.json');
  return join(sessionDir, 'profile');
}
