/** Picks an agent's terminal out of the windows on the desktop, front-most first, and judges whether it is covered. */
import { areaOf, overlap } from '../../motion';
import type { ForeignWindow } from '../../platform';
import type { GetParentPid, Processes } from './processes';

export interface TerminalWindowInfo {
  /** None while all its windows are minimized or on another workspace. */
  window?: ForeignWindow;
  terminalPid: number;
  appName: string;
  isMinimized: boolean;
  isOccluded: boolean;
}

/** A terminal of which no more than this can be seen might as well not be there. */
export const leastSeenShare = 0.1;

/**
 * The nearest ancestor with a window, whatever program it is: editors have terminals too. `lastWindowId` is where the agent
 * was found before.
 */
export async function findTerminal(
  clientPid: number,
  windows: readonly ForeignWindow[],
  { getParentPid, getWindowId }: Processes,
  lastWindowId?: number,
): Promise<TerminalWindowInfo | undefined> {
  const found = await findTerminalPidInChain(clientPid, windows, getParentPid);
  if (!found) return undefined;
  const { terminalPid, shellPid } = found;
  const own = windows.filter(({ pid }) => pid === terminalPid);
  const onScreen = windows.filter(({ visible }) => visible);
  // Many terminals show all their windows from one process. Some tell each shell which one is its own. Otherwise it is the
  // one in which the user has just started the agent.
  const windowId = own.length > 1 ? await getWindowId(shellPid) : undefined;
  const host =
    own.find(({ id }) => id === windowId) ??
    own.find(({ id }) => id === lastWindowId) ??
    own.find(({ visible }) => visible);
  const window = host?.visible ? host : undefined;
  return {
    window,
    terminalPid,
    appName: own[0]?.program ?? '',
    isMinimized: window === undefined,
    isOccluded: window !== undefined && isWindowOccluded(window, onScreen),
  };
}

/** Between an agent and its terminal. */
const mostProcesses = 10;

export async function findTerminalPidInChain(
  clientPid: number,
  windows: readonly ForeignWindow[],
  getParentPid: GetParentPid,
): Promise<{ terminalPid: number; shellPid: number } | undefined> {
  const owners = new Set(windows.map(({ pid }) => pid));
  const visited = new Set([clientPid]);
  let current = clientPid;
  for (let depth = 0; depth < mostProcesses; depth++) {
    const parent = await getParentPid(current);
    if (parent === undefined || parent <= 1 || visited.has(parent)) return undefined;
    if (owners.has(parent)) return { terminalPid: parent, shellPid: current };
    visited.add(parent);
    current = parent;
  }
  return undefined;
}

/** One window must do it: two halves leave the person something to see between them. */
export function isWindowOccluded(target: ForeignWindow, windows: readonly ForeignWindow[]): boolean {
  const place = windows.findIndex(({ id }) => id === target.id);
  if (place === -1 || areaOf(target.bounds) <= 0) return true;
  return windows
    .slice(0, place)
    .some(
      ({ bounds }) => areaOf(overlap(bounds, target.bounds)) / areaOf(target.bounds) >= 1 - leastSeenShare,
    );
}
