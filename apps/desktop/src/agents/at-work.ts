/**
 * What pets show of the agents that they stand for. Agents tell of it through their hooks, and leave notes of what is under way.
 * A pet may stand for several: it shows who needs the user, else who has told last, and for a moment how somebody's work went.
 */
import { type FSWatcher, readlinkSync, watch } from 'node:fs';
import { homedir } from 'node:os';
import { basename } from 'node:path';
import { findMostUrgent, ownWordsFolder, reviewWork, type Work } from '@burrowly/agent-events';
import { isAlive } from '@burrowly/client';
import { isOutcomeReaction, type Reaction } from '../../protocol/reactions';
import type { PetStatus } from '../pet-window';

/** While anybody is at work: so soon it is seen that an agent was killed, or that it may go on. */
const lookEveryMs = 1000;
/** An agent's own word may come in several pieces. */
const settlesMs = 30;
/** Others wait for so long until they are shown in place of an outcome. */
const outcomeStaysMs = 2000;
/** As long as a pet waves. */
const greetingMs = 4000;

export interface AgentNews {
  agentPid: number;
  reaction: Reaction;
  message?: string | undefined;
}

interface Shown {
  shown: boolean;
  /** Why not. */
  reason?: string;
}

type OfWork = { project: string | undefined; agentPid: number; signal?: AbortSignal };

/** One pet, as agents use it. */
export interface PetOfAgents {
  react(reaction: Reaction, options: OfWork): Shown;
  say(message: string, reaction: Reaction, options: OfWork): Shown;
  setWork(work: PetStatus | undefined, onDismissed: () => void): void;
}

export interface AgentsAtWork {
  /** For what an agent asks without its hooks. It is answered once the agent goes on. */
  untilAnswered(agentPid: number): AbortSignal;
  /** The folder in which an agent works, where several are about, and how many more wait for their user. */
  nameProject(agentPid: number): string | undefined;
  /** For the news of one that holds no pet, there is the user's own. */
  tell(news: AgentNews): Shown;
  /** Of which agent a pet has told last. */
  findLastTold(petId: string | undefined): number | undefined;
  /** At what they have left in their notes. */
  look(): void;
  stop(): void;
}

export interface AgentsAtWorkDeps {
  /** Where the notes are. */
  folder(): string;
  /** The pet that an agent's session holds, unless it was closed; none is the user's own. */
  findPetId(agentPid: number): string | undefined;
  petOf(petId: string | undefined): PetOfAgents;
  /** Its process can't be watched from here. */
  isElsewhere(agentPid: number): boolean;
  /** Those that hold a pet. */
  listAgents(): readonly number[];
}

/** A pet and what it shows. */
interface Face {
  work?: Work | undefined;
  /** Of which agent it has told last. */
  agentPid?: number;
  outcome?: { agentPid: number; at: number } | undefined;
  greeting?: { agentPid: number; at: number } | undefined;
  /** What came too soon after somebody else's outcome. */
  next?: AgentNews | undefined;
  /** Ends the words in which an agent has asked for its user. */
  words: AbortController;
}

export function createAgentsAtWork(deps: AgentsAtWorkDeps): AgentsAtWork {
  const faces = new Map<string | undefined, Face>();
  let works: readonly Work[] = [];
  /** What an agent was at when its user clicked that away. */
  const dismissed = new Map<number, { reaction: Reaction; at: number }>();
  /** Who has asked their user something, since when. */
  const asked = new Map<number, { at: number; answered: AbortController }>();
  /** Whose work has failed, until they go on. */
  const failed = new Map<number, AbortController>();
  let timer: NodeJS.Timeout | undefined;
  let ownWords: FSWatcher | undefined;

  function faceOf(petId: string | undefined): Face {
    const face = faces.get(petId) ?? { words: new AbortController() };
    faces.set(petId, face);
    return face;
  }

  function look(): void {
    ownWords ??= watchOwnWords();
    works = reviewWork(deps.folder(), { agents: deps.listAgents(), isElsewhere: deps.isElsewhere });
    for (const [agentPid, { at, answered }] of asked) {
      const hasEnded = !deps.isElsewhere(agentPid) && !isAlive(agentPid);
      if (!hasEnded && !works.some(work => work.agentPid === agentPid && work.since > at)) continue;
      asked.delete(agentPid);
      answered.abort();
    }
    const petIds = works.map(({ agentPid }) => deps.findPetId(agentPid));
    for (const petId of new Set([...faces.keys(), ...petIds]))
      show(petId, findMostUrgent(works.filter((work, at) => petIds[at] === petId && !isDismissed(work))));
    if (works.length > 0) lookIn(Math.min(lookEveryMs, ...[...faces.values()].map(waitsMs)));
  }

  /** Until the agent tells something new, or what it was at is over: no event tells that it may go on. */
  function isDismissed({ agentPid, since }: Work): boolean {
    const { reaction, at = 0 } = dismissed.get(agentPid) ?? {};
    const goesOn = (work: Work) =>
      work.agentPid === agentPid && work.reaction === reaction && work.since <= at;
    return since <= at && works.some(goesOn);
  }

  /** None before the first agent that has such a folder. */
  function watchOwnWords(): FSWatcher | undefined {
    try {
      const watcher = watch(ownWordsFolder(), { persistent: false }, () => lookIn(settlesMs));
      return watcher.on('error', () => watcher.close());
    } catch {
      return undefined;
    }
  }

  function lookIn(ms: number): void {
    clearTimeout(timer);
    timer = setTimeout(look, ms).unref();
  }

  function show(petId: string | undefined, work: Work | undefined): void {
    const face = faceOf(petId);
    if (face.work?.agentPid !== work?.agentPid || face.work?.since !== work?.since) {
      face.words.abort();
      face.words = new AbortController();
      // Whoever begins has greeted for long enough.
      face.next = work && isGreeting(face, work.agentPid) ? newsOf(work) : undefined;
      face.greeting = undefined;
    }
    face.work = work;
    if (work) face.agentPid = work.agentPid;
    const status = work && {
      reaction: work.reaction,
      project: nameProject(work.agentPid),
      agentPid: work.agentPid,
    };
    deps.petOf(petId).setWork(status, () => {
      if (work) dismissed.set(work.agentPid, { reaction: work.reaction, at: Date.now() });
      look();
    });
    const isOutcomeNew = outcomeLeftMs(face) > 0;
    if (work?.question && isOutcomeNew) face.next ??= newsOf(work);
    const { next } = face;
    if (!next || isOutcomeNew) return;
    face.next = undefined;
    if (deps.findPetId(next.agentPid) === petId) display(petId, next);
  }

  /** With several agents people would have to search for the one that is meant, and for those that wait behind it. */
  function nameProject(agentPid: number): string | undefined {
    const agents = new Set([agentPid, ...deps.listAgents(), ...works.map(work => work.agentPid)]);
    if (agents.size === 1) return undefined;
    const petId = deps.findPetId(agentPid);
    const waiting = new Set(
      works
        .filter(work => work.reaction === 'waiting' && !isDismissed(work))
        .map(work => work.agentPid)
        .filter(pid => deps.findPetId(pid) === petId),
    );
    const others = waiting.delete(agentPid) && waiting.size > 0 ? `+${waiting.size}` : '';
    return [findProject(agentPid), others].filter(Boolean).join(' ') || undefined;
  }

  const outcomeLeftMs = ({ outcome }: Face) =>
    outcome ? outcome.at + outcomeStaysMs - performance.now() : 0;

  /** Until what came too soon may be shown. */
  const waitsMs = (face: Face) => (face.next ? Math.max(0, outcomeLeftMs(face)) : Number.POSITIVE_INFINITY);

  function display(petId: string | undefined, { agentPid, reaction, message }: AgentNews): Shown {
    const face = faceOf(petId);
    const options = { project: nameProject(agentPid), agentPid };
    const pet = deps.petOf(petId);
    if (message) return pet.say(message, reaction, { ...options, signal: face.words.signal });
    return pet.react(reaction, {
      ...options,
      ...(reaction === 'error' && { signal: untilItGoesOn(agentPid) }),
    });
  }

  function untilItGoesOn(agentPid: number): AbortSignal {
    const goesOn = new AbortController();
    failed.set(agentPid, goesOn);
    return goesOn.signal;
  }

  return {
    nameProject,
    untilAnswered(agentPid) {
      const answered = new AbortController();
      asked.set(agentPid, { at: Date.now(), answered });
      return answered.signal;
    },
    findLastTold: petId => faces.get(petId)?.agentPid,
    look,
    tell(news) {
      look();
      const { agentPid, reaction } = news;
      failed.get(agentPid)?.abort();
      failed.delete(agentPid);
      const petId = deps.findPetId(agentPid);
      const face = faceOf(petId);
      if (isOutcomeReaction(reaction)) {
        face.agentPid = agentPid;
        face.outcome = { agentPid, at: performance.now() };
        return display(petId, news);
      }
      // A pet rests by itself, and tells of those who are more urgent.
      const isMostUrgent = face.work
        ? face.work.agentPid === agentPid && face.work.reaction === reaction
        : !works.some(work => work.agentPid === agentPid && isDismissed(work));
      if (reaction === 'idle' || !isMostUrgent) return { shown: false };
      const leftMs = face.outcome?.agentPid === agentPid ? 0 : outcomeLeftMs(face);
      if (reaction === 'waving') face.greeting = { agentPid, at: performance.now() };
      if (leftMs <= 0) return display(petId, news);
      face.next = news;
      lookIn(leftMs);
      return { shown: false };
    },
    stop() {
      clearTimeout(timer);
      ownWords?.close();
    },
  };
}

const isGreeting = ({ greeting }: Face, agentPid: number): boolean =>
  greeting?.agentPid === agentPid && performance.now() - greeting.at < greetingMs;

const newsOf = ({ agentPid, reaction }: Work): AgentNews => ({ agentPid, reaction });

/** The name of the folder in which it runs. Only Linux tells. */
function findProject(agentPid: number): string | undefined {
  try {
    const folder = readlinkSync(`/proc/${agentPid}/cwd`);
    return folder === homedir() ? undefined : basename(folder) || undefined;
  } catch {
    return undefined;
  }
}
