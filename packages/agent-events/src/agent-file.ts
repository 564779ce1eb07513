/** Small files beside the desktop program's own, named after an agent's process. They end with it. */
import { dirname, join } from 'node:path';
import { findDiscoveryFilePath } from '@burrowly/client';
import { getAgentPid } from './agent-process';

/** None without an agent, or while the desktop program isn't running. */
export function fileOfAgent(kind: 'lease' | 'stand-in' | 'work'): string | undefined {
  const desktop = findDiscoveryFilePath();
  const agent = getAgentPid();
  return desktop && agent ? join(dirname(desktop), `agent-${agent}.${kind}`) : undefined;
}
