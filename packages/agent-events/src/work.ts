/**
 * What the agents of a machine are at. An agent and its helpers work at the same time, and any of them may need the user, for
 * several things at once. So each has a small file for its work, and one for each question to the user: hooks that run at the
 * same moment don't get in each other's way.
 */
import { createHash } from 'node:crypto';
import { rmSync } from 'node:fs';
import { isAlive, type Reaction } from '@burrowly/client';
import {
  type AgentFile,
  fileOfAgent,
  findAgentsFolder,
  forgetDeadAgents,
  listAgentFiles,
} from './agent-file';
import { getAgentPid, hasStarted } from './agent-process';
import { readNote, writeNote } from './notes';
import { type OwnWord, readOwnWord } from './own-word';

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
    .sort(lastFirst);
}

const lastFirst = (one: Work, other: Work): number => other.since - one.since;

function parseWork(folder: string, { agentPid, kind }: AgentFile): Work[] {
  if (!/\.(?:work|question)$/.test(kind)) return [];
  try {
    return [{ ...JSON.parse(readNote(fileOfAgent(folder, agentPid, kind)) ?? ''), agentPid }];
  } catch {
    // It ended meanwhile.
    return [];
  }
}

export interface AgentsAround {
  /** They may be at work before the first note of it. */
  agents?: readonly number[];
  /** Its process can't be seen from here. */
  isElsewhere?(agentPid: number): boolean;
}

/** For whoever lives longer than a hook: what goes on, also where no event has told it yet, or none ever will. */
export function reviewWork(
  folder: string,
  { agents = [], isElsewhere = () => false }: AgentsAround = {},
): Work[] {
  forgetDeadAgents(folder, isElsewhere);
  const noted = readWork(folder);
  return [...new Set([...noted.map(({ agentPid }) => agentPid), ...agents])]
    .flatMap(agentPid => {
      const own = noted.filter(work => work.agentPid === agentPid);
      const word = isElsewhere(agentPid) || !isAlive(agentPid) ? undefined : readOwnWord(agentPid);
      if (!word) return own.filter(work => !isAllowed(work, folder));
      const works = correct(own, agentPid, word);
      if (word.is === 'resting') for (const work of own) if (!works.includes(work)) forgetWork(work, folder);
      return works;
    })
    .sort(lastFirst);
}

/** Notes come later than the agent's own word, but say more. */
function correct(noted: readonly Work[], agentPid: number, { is, since }: OwnWord): Work[] {
  const assumed = { agentPid, worker: 'agent', since };
  const works = noted.filter(work => !isAnswered(work, is));
  if (is === 'busy') return works.length > 0 ? works : [{ ...assumed, reaction: 'thinking' }];
  if (is === 'resting') return works.filter(work => isNewer(work, since));
  return works.some(({ question }) => question)
    ? works
    : [...works, { ...assumed, reaction: 'waiting', question: { tool: '', subject: '' } }];
}

/**
 * A hook may be faster than the word, but not for long: one that comes late tells of what is over. Between its helpers' turns
 * an agent rests for a few hundredths of a second.
 */
const isNewer = ({ worker, since }: Work, restsSince: number): boolean =>
  since > restsSince ? Date.now() - since < 3000 : worker !== 'agent' && Date.now() - restsSince < 500;

/** A hook may be faster than the word. And while an agent goes on, its next question may wait behind the one that was answered. */
export const isAnswered = (
  { agentPid, question, since }: Work,
  is = readOwnWord(agentPid)?.is ?? 'asking',
): boolean => question !== undefined && is !== 'asking' && Date.now() - since > 500;

/** Nobody tells that the user lets an agent go on; but then it starts what it has asked for. */
function isAllowed(work: Work, folder: string): boolean {
  const { agentPid, question, since } = work;
  if (!question || !hasStarted(agentPid, question.subject, since)) return false;
  forgetWork(work, folder);
  return true;
}

const isCurrent = ({ since, question }: Work): boolean =>
  Date.now() - since < longestMs[question ? 'question' : 'work'];

/** What a pet shows that several share: who needs the user, else who has told last. */
export const findMostUrgent = (works: readonly Work[]): Work | undefined =>
  works.find(({ question }) => question) ?? works[0];
