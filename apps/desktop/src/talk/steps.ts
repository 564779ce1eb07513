/** Notes in the diagnostic log how long each step of an exchange takes, and how it ends. What is said stays out of it. */
import type { Log, LogFields } from '../log';
import { providerCodeOf } from '../providers';
import type { TalkSession } from './session';

/** Why a step is given up. */
export class Cancelled extends Error {
  constructor(readonly by: 'user' | 'session') {
    super('Talk was cancelled.');
  }
}

/** Whoever has just pressed the key reads it at once: they are to say it again, to wait a moment, or to choose a model first. */
export class TryAgain extends Error {}

/**
 * Waits for something that nobody can call back, such as the desktop's question for a password, but no longer than the session
 * that wants it.
 */
export const whileWanted = <T>(signal: AbortSignal, awaited: Promise<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    const give = () => reject(signal.reason);
    signal.addEventListener('abort', give);
    if (signal.aborted) give();
    awaited.then(resolve, reject);
  });

type Note = (how: string, fields?: LogFields, write?: Log['info']) => void;

interface Step {
  log: Log;
  name: string;
  fields?: LogFields;
}

function beginStep({ log, name, fields }: Step): Note {
  const begun = performance.now();
  return (how, more, write = log.info) =>
    write('voice', `${name} ${how}`, {
      ...fields,
      elapsedMs: Math.round(performance.now() - begun),
      ...more,
    });
}

/** Whoever takes it notes how it went. `signal` is of whoever may cancel it. */
export async function takeStep<T>(
  { signal, ...step }: Step & { signal: AbortSignal },
  take: (note: Note) => Promise<T>,
): Promise<T> {
  const note = beginStep(step);
  try {
    return await take(note);
  } catch (error) {
    const { aborted, reason } = signal;
    if (aborted) note('cancelled', { reason: reason instanceof Cancelled ? reason.by : 'session' });
    else note('failed', { errorCode: providerCodeOf(error) }, step.log.warn);
    throw error;
  }
}

/** In a call the vendor answers, and only the session tells of its turns. */
export function noteTurns(session: TalkSession, log: Log): void {
  let turn: { id: string; note: Note } | undefined;
  session.subscribe(event => {
    if (event.type === 'snapshot') {
      const { turnId } = event.snapshot;
      if (turnId === null || turnId === turn?.id) return;
      log.info('voice', 'brain turn requested', { turnId });
      turn = { id: turnId, note: beginStep({ log, name: 'brain turn', fields: { turnId } }) };
    } else if (event.type === 'turn-settled' && event.turnId === turn?.id) {
      const replyChars = session.snapshot.assistantTranscript?.length ?? 0;
      turn.note(event.outcome, event.outcome === 'completed' ? { replyChars } : {});
    }
  });
}
