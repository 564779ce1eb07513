/** Folders that the session names for what lasts no longer than it. They may be gone by now, or somebody else's since `su`. */
import { accessSync, constants } from 'node:fs';
import { tmpdir } from 'node:os';

export function isUsableFolder(path: string | undefined): path is string {
  try {
    accessSync(path ?? '', constants.R_OK | constants.W_OK | constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** From now on, this process and all that it starts use the system's own. */
export function dropLostTemporaryFolder(): void {
  if (!isUsableFolder(tmpdir())) for (const name of ['TMPDIR', 'TMP', 'TEMP']) delete process.env[name];
}

/** Without one, programs make do with the user's cache folder. */
export const withoutLostRuntimeFolder = ({ XDG_RUNTIME_DIR, ...others }: NodeJS.ProcessEnv) =>
  isUsableFolder(XDG_RUNTIME_DIR) ? { ...others, XDG_RUNTIME_DIR } : others;
