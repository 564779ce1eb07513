/** Whether the system lets programs lock up their processes. */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { type Log, messageOf } from '../../log';

export interface Sandbox {
  canLock(): boolean;
  /** Settles when that is known. */
  tried: Promise<void>;
}

/** The web engine must not find out by itself: it would end the window process. */
export function trySandbox(log: Log): Sandbox {
  let canLock = false;
  const attempt = promisify(execFile)('bwrap', ['--unshare-user', '--dev-bind', '/', '/', 'true']);
  const tried = attempt.then(
    () => {
      canLock = true;
    },
    error => log.warn('platform', 'the system allows no sandbox', { error: messageOf(error) }),
  );
  return { canLock: () => canLock, tried };
}
