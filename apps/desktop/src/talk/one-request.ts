/** Hears one request, has the assistant answer it, speaks the answer, and ends. */
import type { TalkErrorScope, TalkSnapshot } from '../../protocol/talk';
import type { PetAssistant } from '../assistant';
import { t } from '../i18n';
import type { Log } from '../log';
import type { Stop } from '../platform';
import type { VoiceMicrophoneReservation } from '../voice';
import type { Listen } from './listen';
import { openSessionRecord } from './record';
import type { TalkSession } from './session';
import type { Speak } from './speak';
import { Cancelled, takeStep } from './steps';

export interface OneRequestDeps {
  log: Log;
  turnIdPrefix: string;
  reserveMicrophone(): VoiceMicrophoneReservation;
  /** Keeps people from typing meanwhile. Fails while they do. */
  acquireConversation(): Stop;
  turns: PetAssistant['turns'];
  listen: Listen;
  speak: Speak;
}

interface Turn {
  readonly turnId: string;
  readonly control: AbortController;
  readonly submission: AbortController;
  readonly reservation: VoiceMicrophoneReservation;
  isHeard?: true;
  isOver: Promise<void>;
}

/** Whoever hasn't come back by then begins anew. */
const longestPauseMs = 30_000;

export function createOneRequestSession(deps: OneRequestDeps): TalkSession {
  const record = openSessionRecord(deps.log);
  const { tell, subscribe } = record;
  let turns = 0;
  let requests = 0;
  let turn: Turn | undefined;
  let pause: NodeJS.Timeout | undefined;
  let ending: Promise<void> | undefined;

  function change(changes: Partial<TalkSnapshot>): void {
    const { muted } = { ...record.snapshot, ...changes };
    record.change(muted ? { ...changes, activity: null } : changes);
  }
  /** What was under way before is over. */
  const goOn = (changes: Partial<TalkSnapshot>) =>
    change({ ...changes, generation: record.snapshot.generation + 1 });

  function begin(): void {
    const reservation = deps.reserveMicrophone();
    let release: Stop;
    try {
      release = deps.acquireConversation();
    } catch (error) {
      reservation.release();
      throw error;
    }
    clearTimeout(pause);
    const own: Turn = {
      reservation,
      turnId: `${deps.turnIdPrefix}-${++turns}`,
      control: new AbortController(),
      submission: new AbortController(),
      isOver: Promise.resolve(),
    };
    turn = own;
    goOn({
      status: 'active',
      activity: 'listening',
      canSubmitRecording: false,
      muted: false,
      turnId: own.turnId,
      userTranscript: null,
      assistantTranscript: null,
      error: null,
    });
    own.isOver = converse(own).finally(() => {
      reservation.release();
      release();
      if (turn === own) turn = undefined;
    });
  }

  async function converse(own: Turn): Promise<void> {
    const { turnId, control } = own;
    const { signal } = control;
    let scope: TalkErrorScope = 'input';
    try {
      const question = await hear(own);
      goOn({ userTranscript: question, activity: 'thinking' });
      tell({ type: 'transcript', turnId, speaker: 'user', kind: 'final', text: question });

      scope = 'assistant';
      const answer = await think(question, own);
      if (answer === undefined) return settle(turnId, 'cancelled');
      goOn({ assistantTranscript: answer, activity: 'thinking' });
      tell({ type: 'transcript', turnId, speaker: 'assistant', kind: 'final', text: answer });

      scope = 'synthesis';
      await deps.speak(answer, {
        requestId: `voice-output-${++requests}`,
        signal,
        started() {
          scope = 'playback';
          change({ activity: 'speaking' });
        },
        replaced: failure => record.fail('synthesis', failure, { turnId }),
      });
      settle(turnId, 'completed');
    } catch (error) {
      if (signal.aborted) return;
      if (scope === 'input') return waitForRetry(scope, error);
      record.fail(scope, error, { turnId });
      settle(turnId, 'failed');
    }
  }

  async function hear(own: Turn): Promise<string> {
    const { signal } = own.control;
    const question = await deps.listen({
      requestId: `voice-input-${++requests}`,
      reservation: own.reservation,
      signal,
      submitted: own.submission.signal,
      phaseChanged(phase) {
        if (signal.aborted) return;
        const activity = phase === 'transcribing' ? 'thinking' : 'listening';
        change({ activity, canSubmitRecording: phase === 'recording' });
      },
    });
    signal.throwIfAborted();
    own.isHeard = true;
    return question;
  }

  /** Nothing where somebody else has cancelled it. */
  async function think(question: string, { turnId, control }: Turn): Promise<string | undefined> {
    const { signal } = control;
    const stop = deps.turns.subscribe(event => {
      if (event.type !== 'activity' || event.turnId !== turnId || signal.aborted) return;
      if (event.activity === 'acting' || event.activity === 'thinking') change({ activity: event.activity });
    });
    deps.log.info('voice', 'brain turn requested', { turnId });
    return takeStep({ log: deps.log, name: 'brain turn', fields: { turnId }, signal }, async note => {
      const { status, response, error, explanation } = await deps.turns
        .startTurn(question, signal, turnId)
        .finally(stop);
      signal.throwIfAborted();
      if (status === 'failed')
        throw new Error(explanation ?? t('assistant.failed'), { cause: new Error(error) });
      if (status === 'cancelled') {
        note('cancelled', { reason: 'session' });
        return undefined;
      }
      const answer = response?.trim();
      if (!answer)
        throw new Error(t('model.failed'), { cause: new Error('Pet Assistant returned no response.') });
      note('completed', { replyChars: answer.length });
      return answer;
    });
  }

  function waitForUser(): void {
    clearTimeout(pause);
    pause = setTimeout(end, longestPauseMs, 'ended');
  }

  function waitForRetry(scope: TalkErrorScope, error: unknown): void {
    waitForUser();
    change({ status: 'paused', activity: null, canSubmitRecording: false });
    record.fail(scope, error);
  }

  function settle(turnId: string, outcome: 'completed' | 'failed' | 'cancelled'): void {
    tell({ type: 'turn-settled', turnId, outcome });
    void end('ended');
  }

  /** Settles once it is quiet. */
  async function drop(by: Cancelled['by'] = 'user'): Promise<void> {
    turn?.control.abort(new Cancelled(by));
    await turn?.isOver;
  }

  function end(reason: 'ended' | 'shutdown'): Promise<void> {
    ending ??= finish(reason);
    return ending;
  }

  async function finish(reason: 'ended' | 'shutdown'): Promise<void> {
    clearTimeout(pause);
    goOn({ status: 'ending', activity: null, canSubmitRecording: false });
    await drop('session');
    change({ status: 'ended' });
    tell({ type: 'ended', reason });
  }

  return {
    get snapshot() {
      return record.snapshot;
    },
    subscribe,
    async start() {
      try {
        begin();
      } catch (error) {
        record.fail('session', error);
        throw error;
      }
    },
    async retry() {
      if (record.snapshot.status !== 'paused') return;
      await drop();
      if (!ending) begin();
    },
    async mute() {
      if (ending || record.snapshot.muted) return;
      change({ muted: true, status: 'muted', canSubmitRecording: false });
      if (turn?.isHeard) return;
      await drop();
      if (!ending) waitForUser();
    },
    async unmute() {
      if (ending || !record.snapshot.muted) return;
      if (turn) change({ muted: false, status: 'active' });
      else begin();
    },
    async interrupt() {
      if (ending) return;
      const { interruptionCount, muted, turnId } = record.snapshot;
      goOn({
        status: muted ? 'muted' : 'active',
        activity: null,
        canSubmitRecording: false,
        interruptionCount: interruptionCount + 1,
      });
      tell({ type: 'interrupted', generation: record.snapshot.generation, turnId });
      await drop();
      if (ending) return;
      if (muted) return waitForUser();
      try {
        begin();
      } catch (error) {
        waitForRetry('assistant', error);
      }
    },
    async submitInput() {
      if (!record.snapshot.canSubmitRecording) return false;
      const request = { requestId: `voice-input-${requests}` };
      deps.log.info('voice', 'capture submit requested', request);
      turn?.submission.abort();
      deps.log.info('voice', 'capture submit succeeded', request);
      return true;
    },
    end: () => end('ended'),
    shutdown: () => end('shutdown'),
  };
}
