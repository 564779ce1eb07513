/** Whether anybody still listens where the display server should be. */
import { readFileSync } from 'node:fs';
import { connect } from 'node:net';
import { isAbsolute, join } from 'node:path';

/** True too for a display that takes no more clients, or answers nobody for the moment. */
export async function isDisplayThere(
  environment: NodeJS.ProcessEnv,
  backend: string | undefined,
): Promise<boolean> {
  const { DISPLAY = '' } = environment;
  if (backend === 'wayland' || !DISPLAY) {
    const socket = waylandSocket(environment);
    return socket !== undefined && listens(socket);
  }
  const [, host = '', number] = /^(.*):(\d+)(\.\d+)?$/.exec(DISPLAY) ?? [];
  if (number === undefined) return false;
  if (host && host !== 'unix') return listens({ host, port: 6000 + Number(number) });
  const path = `/tmp/.X11-unix/X${number}`;
  // Some servers listen only at the name that needs no file. Node.js 20 can't connect to it: it fills the name up with zeros.
  return readFileSync('/proc/net/unix', 'utf8').includes(` @${path}\n`) || listens(path);
}

/** None outside of Wayland. */
export function waylandSocket({
  WAYLAND_DISPLAY,
  XDG_RUNTIME_DIR = '',
}: NodeJS.ProcessEnv): string | undefined {
  if (!WAYLAND_DISPLAY) return undefined;
  return isAbsolute(WAYLAND_DISPLAY) ? WAYLAND_DISPLAY : join(XDG_RUNTIME_DIR, WAYLAND_DISPLAY);
}

function listens(address: string | { host: string; port: number }): Promise<boolean> {
  return new Promise(resolve => {
    const connection = typeof address === 'string' ? connect(address) : connect(address);
    connection.setTimeout(5_000, () => settle(true));
    connection.once('connect', () => settle(true));
    connection.once('error', ({ code }: NodeJS.ErrnoException) =>
      settle(code !== 'ENOENT' && code !== 'ECONNREFUSED'),
    );
    function settle(there: boolean): void {
      connection.destroy();
      resolve(there);
    }
  });
}
