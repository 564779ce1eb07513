import type { ControlCenterApi } from '../../../protocol/control-center';

/** The page's one way to the host. */
export const controlCenterApi = (globalThis as unknown as { burrowlyControlCenter: ControlCenterApi })
  .burrowlyControlCenter;

export const messageOf = (failure: unknown): string =>
  (failure instanceof Error && failure.message) || String(failure);

/** What the host said, without the name of the request that failed. */
export const stripIpcErrorPrefix = (failure: unknown): string =>
  messageOf(failure).replace(/^Error invoking remote method '[^']+': (?:Error: )?/, '');
