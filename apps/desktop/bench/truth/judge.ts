/**
 * Compares what went on with what the pets showed. A pet that several agents share has to show who needs the user, else that
 * somebody works. How the work of any of them went may come between for as long as a pet shows that.
 */
import { isBusyReaction, isOutcomeReaction, type Reaction } from '../../protocol/reactions';
import type { State } from './agents';
import type { Look } from './terminal';

export interface TrialRecord {
  name: string;
  /** Each session has a pet to itself. */
  hasOwnPets: boolean;
  /** Times are in milliseconds since the epoch. */
  looks: { at: number; sessions: (Look & { part: string })[] }[];
  /** Which session got which pet, and when. */
  leases: { at: number; petId: string; session: number }[];
  /** Each change; the user's own pet has no id. */
  shown: { at: number; petId: string; reaction: Reaction; hasWords: boolean }[];
}

/** As long as the pet showed something else than it should. */
export interface Mistake {
  at: number;
  lastsMs: number;
  truth: State;
  shown: Reaction;
  sessions: string[];
}

export interface Verdict {
  name: string;
  beganAt: number;
  totalMs: number;
  /** An agent's call for its user stood above work that went on. */
  staleWordsMs: number;
  mistakes: Mistake[];
  endings: number;
  unseenEndings: { at: number; ending: string; part: string }[];
}

/** Up to this a mistake counts as late, beyond it as wrong. */
export const lateMs = 2000;
/** An outcome that goes sooner escapes people. */
const seenMs = 1000;
/** Longer than any outcome shows. */
const outcomeMs = 6500;

function kindOf(reaction: Reaction): State | 'outcome' {
  if (reaction === 'waiting') return 'waiting';
  if (isBusyReaction(reaction)) return 'working';
  return isOutcomeReaction(reaction) ? 'outcome' : 'none';
}

export function judge(record: TrialRecord): Verdict {
  const { name, looks } = record;
  const sessions = looks[0]?.sessions.map((_, session) => session) ?? [];
  const views = record.hasOwnPets ? sessions.map(session => [session]) : [sessions];
  const judged = views.map(view => judgePet(record, view));
  return {
    name,
    beganAt: looks[0]?.at ?? 0,
    totalMs: sum(judged.map(({ totalMs }) => totalMs)),
    staleWordsMs: sum(judged.map(({ staleWordsMs }) => staleWordsMs)),
    mistakes: judged.flatMap(({ mistakes }) => mistakes),
    endings: sum(judged.map(({ endings }) => endings)),
    unseenEndings: judged.flatMap(({ unseenEndings }) => unseenEndings),
  };
}

type PetVerdict = Omit<Verdict, 'name' | 'beganAt'>;

/** `view` are the sessions that share it. */
function judgePet({ hasOwnPets, looks, leases, shown }: TrialRecord, view: readonly number[]): PetVerdict {
  const petIdAt = (at: number) =>
    (hasOwnPets && leases.findLast(lease => lease.session === view[0] && lease.at <= at)?.petId) || '';
  const verdict: PetVerdict = { totalMs: 0, staleWordsMs: 0, mistakes: [], endings: 0, unseenEndings: [] };
  let lastEndingAt = Number.NEGATIVE_INFINITY;
  let mistake: Mistake | undefined;
  for (const [index, { at, sessions }] of looks.entries()) {
    const lastsMs = (looks[index + 1]?.at ?? at) - at;
    const seen = sessions.filter((_, session) => view.includes(session));
    const petId = petIdAt(at);
    for (const { ending, part } of seen) {
      if (!ending) continue;
      lastEndingAt = at;
      if (ending === 'stopped') continue;
      verdict.endings++;
      if (!isEndingSeen(shown, petId, at, ending)) verdict.unseenEndings.push({ at, ending, part });
    }
    const truth =
      (['waiting', 'working'] as const).find(state => seen.some(one => one.state === state)) ?? 'none';
    const { reaction = 'idle', hasWords = false } =
      shown.findLast(change => change.petId === petId && change.at <= at) ?? {};
    const kind = kindOf(reaction);
    verdict.totalMs += lastsMs;
    if (hasWords && truth === 'working') verdict.staleWordsMs += lastsMs;
    const isRight =
      kind === truth ||
      (kind === 'outcome' && at - lastEndingAt < outcomeMs) ||
      (kind === 'working' && truth === 'none' && seen.some(({ isBusyBeside }) => isBusyBeside));
    if (isRight || mistake?.truth !== truth || kindOf(mistake.shown) !== kind) mistake = undefined;
    if (isRight) continue;
    if (!mistake) {
      const others = seen.map(({ part, state }) => `${part}: ${state}`);
      mistake = { at, lastsMs: 0, truth, shown: reaction, sessions: others };
      verdict.mistakes.push(mistake);
    }
    mistake.lastsMs += lastsMs;
  }
  return verdict;
}

function isEndingSeen(shown: TrialRecord['shown'], petId: string, at: number, ending: string): boolean {
  const isFitting = (reaction: Reaction) =>
    isOutcomeReaction(reaction) && (reaction === 'error') === (ending === 'failed');
  const own = shown.filter(change => change.petId === petId);
  return own.some((change, index) => {
    const next = own.slice(index).find(({ reaction }) => reaction !== change.reaction);
    const lastsMs = (next?.at ?? Number.POSITIVE_INFINITY) - change.at;
    return isFitting(change.reaction) && Math.abs(change.at - at) < 3000 && lastsMs >= seenMs;
  });
}

export function printTable(verdicts: readonly Verdict[]): void {
  const rows = verdicts.map(({ name, totalMs, staleWordsMs, mistakes, endings, unseenEndings }) => {
    const timeOf = (some: readonly Mistake[]) => sum(some.map(({ lastsMs }) => lastsMs));
    const wrong = mistakes.filter(({ lastsMs }) => lastsMs > lateMs);
    const calls = wrong.filter(({ truth }) => truth === 'waiting');
    const falseCalls = wrong.filter(({ truth, shown }) => truth !== 'waiting' && shown === 'waiting');
    return [
      name,
      {
        lasted: seconds(totalMs),
        right: `${(100 - (100 * timeOf(mistakes)) / totalMs).toFixed(1)} %`,
        'wrong for over 2 s': seconds(timeOf(wrong)),
        'longest mistake': seconds(Math.max(0, ...mistakes.map(({ lastsMs }) => lastsMs))),
        'calls unseen': seconds(timeOf(calls)),
        'calls for nothing': seconds(timeOf(falseCalls)),
        'stale words': seconds(staleWordsMs),
        'outcomes unseen': `${unseenEndings.length} of ${endings}`,
      },
    ];
  });
  console.table(Object.fromEntries(rows));
  for (const { name, beganAt, mistakes, unseenEndings } of verdicts) {
    for (const { at, lastsMs, truth, shown, sessions } of mistakes.filter(({ lastsMs }) => lastsMs > lateMs))
      console.log(
        `${name}, after ${seconds(at - beganAt)}: ${truth}, but for ${seconds(lastsMs)} shown as ${shown} (${sessions.join(', ')})`,
      );
    for (const { at, ending, part } of unseenEndings)
      console.log(`${name}, after ${seconds(at - beganAt)}: nobody saw that it ${ending} (${part})`);
  }
}

const sum = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0);
const seconds = (ms: number): string => `${(ms / 1000).toFixed(1)} s`;
