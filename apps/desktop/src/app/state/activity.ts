/** Counts what agents and plugins did with the pets. */
import { isRecord } from '../../../protocol/check';
import { allowedReactions, type Reaction } from '../../../protocol/reactions';
import type { ActivityCounters } from '../../../protocol/state';
import { isSafePetId } from '../../pets';
import { entryOf } from './pet-lists';

/**
 * One event to count. `countActivity` raises the message counter for `say` alone, while a
 * `reaction` counts by its mere presence, so a `say` that carries a reaction raises both.
 */
export interface BurrowlyActivity {
  kind: 'react' | 'say';
  reaction?: Reaction;
  /** The pet that showed it, the built-in one included. */
  petId?: string;
  /** `agent` for a leased pet, `default` for the default pet. */
  surface?: 'agent' | 'default';
}

/**
 * Rebuilds the counters field by field, so one bad value costs only itself. Each allowed reaction
 * gets an entry, 0 if nothing was stored, and other reaction names vanish; pets stay only with a
 * count above 0 and a valid id.
 */
export function normalizeActivity(value: unknown): ActivityCounters {
  const stored = isRecord(value) ? value : {};
  const reactions = isRecord(stored.reactionCounts) ? stored.reactionCounts : {};
  const pets = isRecord(stored.perPetActivityCounts) ? stored.perPetActivityCounts : {};
  const lastActivityAt = normalizeCount(stored.lastActivityAt);
  return {
    messagesSent: normalizeCount(stored.messagesSent),
    reactionsSent: normalizeCount(stored.reactionsSent),
    reactionCounts: Object.fromEntries(
      allowedReactions.map(reaction => [reaction, normalizeCount(reactions[reaction])]),
    ) as Record<Reaction, number>,
    perPetActivityCounts: Object.fromEntries(
      Object.entries(pets)
        .map(([petId, count]) => [petId, normalizeCount(count)] as const)
        .filter(([petId, count]) => count > 0 && (petId === 'builtin' || isSafePetId(petId))),
    ),
    ...(lastActivityAt > 0 && { lastActivityAt }),
  };
}

/**
 * Answers new counters and leaves the given ones as they are. A malformed `petId` loses its own
 * entry in `normalizeActivity`, but the message or reaction still counts.
 */
export function countActivity(
  counters: ActivityCounters,
  { kind, reaction, petId }: BurrowlyActivity,
  now: number,
): ActivityCounters {
  const { messagesSent, reactionsSent, reactionCounts, perPetActivityCounts } = counters;
  return normalizeActivity({
    messagesSent: messagesSent + (kind === 'say' ? 1 : 0),
    reactionsSent: reactionsSent + (reaction ? 1 : 0),
    reactionCounts: reaction
      ? { ...reactionCounts, [reaction]: (reactionCounts[reaction] ?? 0) + 1 }
      : reactionCounts,
    perPetActivityCounts: petId
      ? { ...perPetActivityCounts, [petId]: (entryOf(perPetActivityCounts, petId) ?? 0) + 1 }
      : perPetActivityCounts,
    lastActivityAt: normalizeCount(now) || Date.now(),
  });
}

/** `there` with what was counted from `before` to `after`. */
export function addActivity(
  there: ActivityCounters,
  before: ActivityCounters,
  after: ActivityCounters,
): ActivityCounters {
  // Works name by name: with 5 in `there`, 2 in `before` and 4 in `after`, the sum is 5 + 4 - 2 =
  // 7. Names missing from `after` keep what `there` has.
  const addAll = (pick: (counters: ActivityCounters) => Record<string, number>) => {
    // The copy keeps `there` unchanged while the sums are written.
    const [sums, earlier] = [{ ...pick(there) }, pick(before)];
    for (const [name, count] of Object.entries(pick(after)))
      sums[name] = (entryOf(sums, name) ?? 0) + count - (entryOf(earlier, name) ?? 0);
    return sums;
  };
  // Totals add up, but the time of the last activity is the later of the two. A difference that
  // falls below zero ends as 0.
  return normalizeActivity({
    messagesSent: there.messagesSent + after.messagesSent - before.messagesSent,
    reactionsSent: there.reactionsSent + after.reactionsSent - before.reactionsSent,
    reactionCounts: addAll(({ reactionCounts }) => reactionCounts),
    perPetActivityCounts: addAll(({ perPetActivityCounts }) => perPetActivityCounts),
    lastActivityAt: Math.max(there.lastActivityAt ?? 0, after.lastActivityAt ?? 0),
  });
}

/**
 * Rounds down, so 2.9 gives 2 and 0.5 gives 0. Text, NaN, infinity and negative numbers give 0 as
 * well.
 */
const normalizeCount = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? Math.floor(value) : 0;
