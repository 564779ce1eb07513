/** What a session tells of itself: its snapshots, and the events between them, numbered without a gap. */
import { PET_ASSISTANT_CONVERSATION_ID } from '../../protocol/conversation';
import type { TalkErrorScope, TalkEvent, TalkSnapshot } from '../../protocol/talk';
import { explainFailure } from '../app';
import { type Log, messageOf } from '../log';
import { createEmitter, type Stop } from '../platform';
import { explainModelFailure, providerCodeOf } from '../providers';
import { TryAgain } from './steps';

/**
 * Holds a session's current snapshot and sends what happens to its listeners. `change` replaces
 * the snapshot and announces it through `tell`, which gives each event the next number, beginning
 * with 1. `fail` logs the innermost cause, puts the readable error into the snapshot, and then
 * tells it once more as an event of its own.
 */
export interface SessionRecord {
  readonly snapshot: TalkSnapshot;
  subscribe(listener: (event: TalkEvent) => void): Stop;
  change(changes: Partial<TalkSnapshot>): void;
  tell(event: TalkNews): void;
  /** People read what they can do about it, and the log keeps the exact words. */
  fail(scope: TalkErrorScope, error: unknown, turn?: { turnId: string }): void;
}

/**
 * The condition makes Omit work on each kind of event by itself. Applied to the whole union, it
 * would keep only the fields that all kinds share.
 */
type WithoutNumber<Event> = Event extends unknown ? Omit<Event, 'sequence'> : never;
export type TalkNews = WithoutNumber<TalkEvent>;

export const silence: TalkSnapshot = Object.freeze({
  status: 'idle',
  activity: null,
  muted: false,
  conversationId: PET_ASSISTANT_CONVERSATION_ID,
  generation: 0,
  turnId: null,
  userTranscript: null,
  assistantTranscript: null,
  interruptionCount: 0,
  error: null,
});

export function openSessionRecord(log: Log): SessionRecord {
  const { on, emit } = createEmitter<{ event: [TalkEvent] }>((what, error) =>
    log.error('voice', what, error),
  );
  let snapshot = silence;
  let events = 0;

  const tell = (event: TalkNews) =>
    emit('event', Object.freeze({ sequence: ++events, ...event } as TalkEvent));

  function change(changes: Partial<TalkSnapshot>): void {
    // A new frozen object each time, so a listener may keep an earlier snapshot without seeing it
    // change.
    snapshot = Object.freeze({ ...snapshot, ...changes });
    tell({ type: 'snapshot', snapshot });
  }

  return {
    get snapshot() {
      return snapshot;
    },
    subscribe: listener => on('event', listener),
    change,
    tell,
    fail(scope, error, turn) {
      log.warn('voice', 'talk failed', { scope, reason: messageOf(rootOf(error)) });
      const known = explainModelFailure(error);
      // An empty explanation falls back to the fixed sentence as well, which `??` would not do.
      const message = (known ?? explainFailure(error)) || 'Voice assistant operation failed.';
      const isOfModel = known !== undefined || providerCodeOf(rootOf(error)) !== undefined;
      const failure = {
        scope,
        message,
        ...(isOfModel && { isOfModel }),
        ...(error instanceof TryAgain && { isPassing: true as const }),
      };
      change({ error: failure });
      tell({ type: 'error', ...failure, ...turn });
    },
  };
}

/**
 * Follows causes down to the last Error: A caused by B caused by C gives C.
 */
const rootOf = (error: unknown): unknown =>
  error instanceof Error && error.cause instanceof Error ? rootOf(error.cause) : error;
