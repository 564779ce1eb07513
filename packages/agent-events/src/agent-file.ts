/** Small files beside the desktop program's own, named after an agent's process. They end with it. */
import { readdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { findRemoteDesktop, findRuntimeFolder, getDiscoveryFilePath, isAlive } from '@burrowly/client';

/** None where the desktop program never ran: one that starts later reads what agents are at. One on another machine has nothing here. */
export const findAgentsFolder = (): string | undefined =>
  findRemoteDesktop() ? dirname(getDiscoveryFilePath()) : findRuntimeFolder();

export const fileOfAgent = (folder: string, agentPid: number, kind: string): string =>
  join(folder, `agent-${agentPid}.${kind}`);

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
