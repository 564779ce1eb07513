/** Notes in the diagnostic log how long each step of an exchange takes, and how it ends. What is said stays out of it. */
import type { Log, LogFields } from '../log';
import { providerCodeOf } from '../providers';
import type { VoiceAssistantSessionContract } from './session';

export interface Step {
  ended(how: string, fields?: LogFields): void;
  /** `signal`: of whoever may have cancelled it. */
  failed(error: unknown, signal: AbortSignal): void;
}

/** Why a step is given up. */
export class Cancelled extends Error {
  constructor(readonly by: 'user' | 'session') {
    super('Talk was cancelled.');
  }
}

export function beginStep(log: Log, name: string, fields: LogFields = {}): Step {
  const begun = performance.now();
  const took = () => ({ ...fields, elapsedMs: Math.round(performance.now() - begun) });
  return {
    ended: (how, more) => log.info('voice', `${name} ${how}`, { ...took(), ...more }),
    failed(error, { aborted, reason }) {
      const by = reason instanceof Cancelled ? reason.by : 'session';
      if (aborted) log.info('voice', `${name} cancelled`, { ...took(), reason: by });
      else log.warn('voice', `${name} failed`, { ...took(), errorCode: providerCodeOf(error) });
    },
  };
}

/** In a call the vendor answers, and only the session tells of its turns. */
export function noteTurns(session: VoiceAssistantSessionContract, log: Log): void {
  let turn: { id: string; step: Step } | undefined;
  session.subscribe(event => {
    if (event.type === 'snapshot') {
      const { turnId } = event.snapshot;
      if (turnId === null || turnId === turn?.id) return;
      log.info('voice', 'brain turn requested', { turnId });
      turn = { id: turnId, step: beginStep(log, 'brain turn', { turnId }) };
    } else if (event.type === 'turn-settled' && event.turnId === turn?.id) {
      const replyChars = session.snapshot.assistantTranscript?.length ?? 0;
      turn.step.ended(event.outcome, event.outcome === 'completed' ? { replyChars } : {});
    }
  });
}
