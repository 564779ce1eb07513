/** Small files beside the desktop program's own, named after an agent's process. They end with it. */
import { readdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { findDiscoveryFilePath, findRemoteDesktop, getDiscoveryFilePath } from '@burrowly/client';
import { getAgentPid, isAlive } from './agent-process';

/** None while the desktop program isn't running. One on another machine has nothing here. */
export function findAgentsFolder(): string | undefined {
  const desktop = findRemoteDesktop() ? getDiscoveryFilePath() : findDiscoveryFilePath();
  return desktop && dirname(desktop);
}

export const fileOfAgent = (folder: string, agentPid: number, kind: string): string =>
  join(folder, `agent-${agentPid}.${kind}`);

/** None without an agent, or a desktop program. */
export function ownFile(kind: string): string | undefined {
  const folder = findAgentsFolder();
  const agentPid = getAgentPid();
  return folder && agentPid ? fileOfAgent(folder, agentPid, kind) : undefined;
}

export interface AgentFile {
  agentPid: number;
  kind: string;
}

export function listAgentFiles(folder: string): AgentFile[] {
  try {
    return readdirSync(folder).flatMap(name => {
      const [, pid, kind] = /^agent-(\d+)\.(\S+)$/.exec(name) ?? [];
      return pid && kind ? [{ agentPid: Number(pid), kind }] : [];
    });
  } catch {
    // No folder, no agents.
    return [];
  }
}

/** Whoever was killed took nothing back. The processes of a container can't be seen from outside. */
export function forgetDeadAgents(folder: string, isElsewhere = (_agentPid: number) => false): void {
  for (const { agentPid, kind } of listAgentFiles(folder))
    if (!isAlive(agentPid) && !isElsewhere(agentPid))
      rmSync(fileOfAgent(folder, agentPid, kind), { force: true });
}
