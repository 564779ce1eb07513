/*
 * Keeps at most one remote control service and passes calls on to it. It has to be initialized
 * first: until then, starting or fetching the service throws, while stopping resolves without
 * doing anything.
 */
import type { RemoteStatusSnapshot } from '@burrowly/client/protocol';
import {
  createRemoteControlService,
  type RemoteControlService,
  type RemoteControlServiceOptions,
} from './service';

export interface RemoteControl {
  /** Reads what is kept. A second time changes nothing. */
  initializeRemoteControlService(options: { getStatusSnapshot(): RemoteStatusSnapshot }): void;
  start(): Promise<void>;
  stopRemoteControlService(): Promise<void>;
  getRemoteControlService(): RemoteControlService;
}

export function createRemoteControl(
  deps: Omit<RemoteControlServiceOptions, 'getStatusSnapshot'>,
): RemoteControl {
  let service: RemoteControlService | undefined;
  function getRemoteControlService(): RemoteControlService {
    if (!service) throw new Error('Remote control service is not initialized.');
    return service;
  }
  return {
    initializeRemoteControlService: options => {
      // The right side runs only while `service` is unset, so the status getter of a later call is
      // ignored.
      service ??= createRemoteControlService({ ...deps, ...options });
    },
    getRemoteControlService,
    start: () => getRemoteControlService().start(),
    stopRemoteControlService: async () => service?.stop(),
  };
}
