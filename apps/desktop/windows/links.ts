/*
 * Hands each address the host sends to Gio's asynchronous launcher, and settles the host's request
 * with null once the launch has succeeded, or with the error that finishing it throws.
 */
import Gio from 'gi://Gio';
import { openExternally } from '../protocol/window-process';
import type { Host } from './host';

/** Opens addresses with the programs that the desktop has for them. */
export function serveLinks(host: Host): void {
  host.answer(
    openExternally,
    url =>
      new Promise<null>((resolve, reject) =>
        Gio.AppInfo.launch_default_for_uri_async(url, null, null, (_, result) => {
          try {
            Gio.AppInfo.launch_default_for_uri_finish(result);
            resolve(null);
          } catch (error) {
            reject(error);
          }
        }),
      ),
  );
}
