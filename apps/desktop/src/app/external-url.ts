/** Opens addresses in the user's browser. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';

const XDG_OPEN_TIMEOUT_MS = 10_000;

/** Addresses that would read files or run scripts. Which others may be opened is for the callers to say. */
const refusedSchemes = ['file:', 'javascript:', 'data:'];

export type OpenExternalUrl = (url: string) => Promise<void>;

export interface ExternalUrlOpenerDeps {
  platform: NodeJS.Platform | string;
  environment: NodeJS.ProcessEnv;
  /** The desktop's own way, where there is no launcher or it fails. */
  openWithShell(url: string): Promise<void>;
  onXdgFailure(error: unknown): void;
}

export class ExternalUrlLaunchTimeoutError extends Error {
  override name = 'ExternalUrlLaunchTimeoutError';
  constructor() {
    super(`xdg-open did not finish within ${XDG_OPEN_TIMEOUT_MS}ms`);
  }
}

export function createExternalUrlOpener(deps: ExternalUrlOpenerDeps): OpenExternalUrl {
  const { platform, environment, openWithShell, onXdgFailure } = deps;

  return async text => {
    const url = checkedUrl(text);
    if (platform !== 'linux') return openWithShell(url);

    const limit = AbortSignal.timeout(XDG_OPEN_TIMEOUT_MS);
    try {
      return await openWithXdg(url, environment, limit);
    } catch (error) {
      const failure = limit.aborted ? new ExternalUrlLaunchTimeoutError() : error;
      onXdgFailure(failure);
      // A slow launcher may have opened the page already; a second try would open it twice.
      if (limit.aborted) throw failure;
    }
    return openWithShell(url);
  };
}

/** A whole address never begins with a hyphen, so none can pass for an option of the launcher. */
function checkedUrl(text: string): string {
  if (!URL.canParse(text)) throw new Error('Only a complete address can be opened.');
  const { protocol, href } = new URL(text);
  if (refusedSchemes.includes(protocol)) throw new Error(`Addresses of ${protocol} cannot be opened.`);
  return href;
}

async function openWithXdg(url: string, environment: NodeJS.ProcessEnv, signal: AbortSignal): Promise<void> {
  // The display backend of our windows is not the browser's business.
  const { GDK_BACKEND: _, ...env } = environment;
  const launcher = spawn('xdg-open', [url], {
    env,
    signal,
    killSignal: 'SIGKILL',
    stdio: 'ignore',
    // A browser that it starts shall outlive us, also when we are ended from a terminal.
    detached: true,
  });
  const [code, endedBy] = await once(launcher, 'exit');
  if (code !== 0) throw new Error(`xdg-open ended with ${endedBy ?? `exit status ${code}`}`);
}
