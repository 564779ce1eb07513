/**
 * Tells a pet on another machine what agents here are doing. They share few connections a minute, and that machine may be
 * asleep, for which each hook would hold up its agent. So a note keeps what was told last, and since when nobody answers.
 */
import { dirname, join } from 'node:path';
import {
  type Answer,
  BurrowlyRemoteError,
  BurrowlyUnavailableError,
  findRemoteDesktop,
  getDiscoveryFilePath,
  type IpcParams,
  isAlive,
  isBusyReaction,
  type PetShown,
  type Reaction,
  type RemoteMethod,
  request,
} from '@burrowly/client';
import { findAgentsFolder } from './agent-file';
import { getAgentPid } from './agent-process';
import { readNote, writeNote } from './notes';
import { readOwnWord } from './own-word';
import { patienceMs } from './patience';
import { findMostUrgent, isAnswered, readWork, reviewWork } from './work';

const betweenBusyMs = 4000;
const staysNewsMs = 60_000;
const staysSilentMs = 30_000;
/** The pet forgets after two minutes what an agent is at. */
const staysShownMs = 110_000;
/** How somebody's work went is seen before others go on. */
const outcomeStaysMs = 4000;

interface Told {
  reaction: Reaction;
  message: string | undefined;
  /** Its process. */
  agent: number | undefined;
  at: number;
}

/** Times are in milliseconds since the epoch. */
interface Note {
  /** Whom it is about. */
  endpoint: string | undefined;
  silentAt?: number;
  busyAt?: number | undefined;
  told?: Told;
}

/** Answers nothing where that is no news, or nobody would hear it. Fails like any request. */
export async function tellRemotePet(reaction: Reaction, message?: string): Promise<PetShown | undefined> {
  const note = read();
  // An agent that needs its user waits anyway, and won't tell again.
  if (reaction !== 'waiting' && isLately(note.silentAt, staysSilentMs)) return undefined;
  const told: Told = { reaction, message, agent: getAgentPid(), at: Date.now() };
  if (!isNews(told, note)) return undefined;
  // First, since other hooks run beside this one.
  write({ told, busyAt: isBusyReaction(reaction) ? told.at : note.busyAt });
  if (!message) return askRemotePet('pet.react', { reaction });
  try {
    return await askRemotePet('pet.say', { message, reaction });
  } catch (error) {
    if (!(error instanceof BurrowlyRemoteError) || error.code !== 'forbidden') throw error;
    return askRemotePet('pet.react', { reaction });
  }
}

/**
 * For whoever lives as long as the agent. The pet forgets, and has shown news of others meanwhile, but an agent that needs its
 * user tells it only once. Fails like any request.
 */
export async function remindRemotePet(): Promise<void> {
  const folder = findAgentsFolder();
  const work = folder && findMostUrgent(reviewWork(folder));
  const note = read();
  const { told } = note;
  if (!work) {
    if (told?.agent && rests(told.agent)) await tellRemotePet('idle');
  } else if (told?.reaction !== work.reaction) {
    const isOutcomeNew = told && !isBusyReaction(told.reaction) && isLately(told.at, outcomeStaysMs);
    if (!isOutcomeNew) await tellRemotePet(work.reaction);
  } else if (!isLately(told.at, staysShownMs)) {
    write({ ...note, told: { ...told, at: Date.now() } });
    // Old news doesn't bring back a pet that its user has hidden.
    const status = await askRemotePet('status', {});
    if ('defaultPetVisible' in status && status.defaultPetVisible)
      await askRemotePet('pet.react', { reaction: work.reaction });
  }
}

/** Not every end has an event. */
const rests = (agentPid: number): boolean => !isAlive(agentPid) || readOwnWord(agentPid)?.is === 'resting';

/** Rejects at once while the other machine is silent. */
export async function askRemotePet<M extends RemoteMethod>(
  method: M,
  params: IpcParams<M>,
): Promise<Answer<M>> {
  if (isLately(read().silentAt, staysSilentMs)) throw new BurrowlyUnavailableError('no_answer');
  try {
    return await request(method, params, { timeoutMs: patienceMs });
  } catch (error) {
    if (error instanceof BurrowlyUnavailableError) write({ silentAt: Date.now() });
    throw error;
  }
}

function isNews({ reaction, message }: Told, { busyAt, told }: Note): boolean {
  const work = findMostUrgent(readWork().filter(one => !isAnswered(one)));
  // Only an end to what was told: the pet may stand for others by now.
  if (reaction === 'idle') return !work && told !== undefined && isBusyReaction(told.reaction);
  if (!isBusyReaction(reaction)) return true;
  const isKnown = told?.reaction === reaction && told.message === message;
  if (isKnown && isLately(told.at, staysNewsMs)) return false;
  if (reaction === 'waiting') return true;
  // Whoever is needed has to see it until that agent goes on, whatever others do meanwhile.
  if (work?.question) return false;
  return told?.reaction === 'waiting' || !isLately(busyAt, betweenBusyMs);
}

/** The clock may have been set back since. */
const isLately = (at: number | undefined, forMs: number): boolean =>
  at !== undefined && Math.abs(Date.now() - at) < forMs;

const path = () => join(dirname(getDiscoveryFilePath()), 'remote-pet.json');
const endpoint = () => findRemoteDesktop()?.endpoint;

function read(): Note {
  try {
    const note = JSON.parse(readNote(path()) ?? '') as Note;
    if (note.endpoint === endpoint()) return note;
  } catch {}
  return { endpoint: endpoint() };
}

function write(note: Omit<Note, 'endpoint'>): void {
  try {
    writeNote(path(), JSON.stringify({ endpoint: endpoint(), ...note }));
  } catch {
    // Without a note, more is told than needed.
  }
}
