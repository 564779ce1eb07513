/**
 * What the agents of a machine are at. An agent and its helpers work at the same time, and any of them may need the user, for
 * several things at once. So each has a small file for its work, and one for each question to the user: hooks that run at the
 * same moment don't get in each other's way.
 */
import { createHash } from 'node:crypto';
import { rmSync } from 'node:fs';
import type { Reaction } from '@burrowly/client';
import {
  type AgentFile,
  fileOfAgent,
  findAgentsFolder,
  forgetDeadAgents,
  listAgentFiles,
} from './agent-file';
import { getAgentPid, hasStarted } from './agent-process';
import { readNote, writeNote } from './notes';

export interface Work {
  /** The agent's process. */
  agentPid: number;
  /** The agent itself, or one of its helpers. */
  worker: string;
  reaction: Reaction;
  /** Milliseconds since the epoch. */
  since: number;
  /** Only while the user is needed. */
  question?: Question;
}

/** What the user is asked to allow, or to tell. */
export interface Question {
  tool: string;
  subject: string;
}

/** Not every agent tells that its user has interrupted it, or refused what it asked for. */
const longestMs = { work: 10 * 60_000, question: 2 * 3_600_000 };

export function noteWork(work: Pick<Work, 'worker' | 'reaction' | 'question'>): void {
  const folder = findAgentsFolder();
  const agentPid = getAgentPid();
  if (!folder || !agentPid) return;
  try {
    writeNote(fileOfAgent(folder, agentPid, kindOf(work)), JSON.stringify({ ...work, since: Date.now() }));
  } catch {
    // The pet forgets it after a while.
  }
}

export function forgetWork(work: Work, folder = findAgentsFolder()): void {
  if (folder) rmSync(fileOfAgent(folder, work.agentPid, kindOf(work)), { force: true });
}

/** Hooks look for ".question" themselves, before they start our program. */
function kindOf({ worker, question }: Pick<Work, 'worker' | 'question'>): string {
  const name = worker.replace(/\W/g, '');
  if (!question) return `${name}.work`;
  return `${name}.${createHash('sha256').update(JSON.stringify(question)).digest('hex').slice(0, 12)}.question`;
}

/** Of all agents, the one that has told last in front. */
export function readWork(folder = findAgentsFolder()): Work[] {
  if (!folder) return [];
  return listAgentFiles(folder)
    .flatMap(file => parseWork(folder, file))
    .filter(isCurrent)
    .sort((one, other) => other.since - one.since);
}

function parseWork(folder: string, { agentPid, kind }: AgentFile): Work[] {
  if (!/\.(?:work|question)$/.test(kind)) return [];
  try {
    return [{ ...JSON.parse(readNote(fileOfAgent(folder, agentPid, kind)) ?? ''), agentPid }];
  } catch {
    // It ended meanwhile.
    return [];
  }
}

/**
 * For whoever lives longer than a hook, and looks now and then. Nobody tells that an agent was killed, or that the user lets it go
 * on; but then it starts what it has asked for.
 */
export function reviewWork(folder: string, isElsewhere?: (agentPid: number) => boolean): Work[] {
  forgetDeadAgents(folder, isElsewhere);
  return readWork(folder).filter(work => {
    const { agentPid, question, since } = work;
    if (!question || !hasStarted(agentPid, question.subject, since)) return true;
    forgetWork(work, folder);
    return false;
  });
}

const isCurrent = ({ since, question }: Work): boolean =>
  Date.now() - since < longestMs[question ? 'question' : 'work'];

/** What a pet shows that several share: who needs the user, else who has told last. */
export const findMostUrgent = (works: readonly Work[]): Work | undefined =>
  works.find(({ question }) => question) ?? works[0];
