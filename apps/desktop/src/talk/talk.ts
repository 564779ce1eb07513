/** Lets people talk with the default pet: one session at a time, whoever asks for it. */
import type { TalkEvent, TalkSnapshot } from '../../protocol/talk';
import type { PetAssistant } from '../assistant';
import { type MessageKey, t } from '../i18n';
import type { Log } from '../log';
import { createEmitter, type Stop } from '../platform';
import type { Providers } from '../providers';
import type { Voice } from '../voice';
import { createListen } from './listen';
import { createOneRequestSession } from './one-request';
import { createRealtimeSession, type RealtimeSessionDeps } from './realtime';
import { silence } from './record';
import type { TalkSession } from './session';
import { createSpeak, type SpeakDeps } from './speak';
import { noteTurns, TryAgain } from './steps';

export interface Talk {
  /** Once the assistant answers. */
  startTalkHost(): Promise<void>;
  stopTalkHost(): Promise<void>;
  /** The user has chosen models that hear and answer. */
  canTalk(): boolean;
  /** Of the latest session; `ended` while there is none. */
  getTalkSnapshot(): TalkHostSnapshot;
  /** Hears of every change. */
  onTalkEvent(listener: () => void): Stop;
  /** Begins a session, sends what was said, or ends a call. While the pet thinks or speaks by turns, nothing happens. */
  toggleTalk(): Promise<void>;
  /** Begins one where there is none. */
  startTalk(): Promise<void>;
  retryTalk(): Promise<void>;
  muteTalk(): Promise<void>;
  unmuteTalk(): Promise<void>;
  interruptTalk(): Promise<void>;
  /** Also a session that is still starting. */
  endTalk(): Promise<void>;
}

export interface TalkHostSnapshot extends TalkSnapshot {
  /** Counts the sessions. */
  readonly sessionId: number;
}

export interface TalkDeps extends SpeakDeps, Pick<RealtimeSessionDeps, 'callProgram'> {
  log: Log;
  providers: Pick<Providers, 'ai' | 'operations' | 'settings'>;
  voice: Pick<Voice, 'shared' | 'devices' | 'pluginVoiceStop'>;
  assistant: Pick<PetAssistant, 'conversation' | 'turns' | 'modalities' | 'feedback'>;
}

/** Some press everything twice. */
const doublePressMs = 500;

export function createTalk(deps: TalkDeps): Talk {
  const { log, providers, voice, assistant } = deps;
  const { on, emit } = createEmitter<{ change: [] }>((what, error) => log.error('voice', what, error));
  const listen = createListen(deps);
  const speak = createSpeak(deps);
  let refusal: string | undefined = 'Voice assistant is still starting.';
  let sessions = 0;
  let held: TalkSession | undefined;
  let begunAt = 0;
  let last: Promise<unknown> = Promise.resolve();

  /** Two quick presses make one session. */
  function inOrder(act: () => Promise<unknown>): Promise<void> {
    const done = last.then(async () => void (await act()));
    last = done.catch(() => {});
    return done;
  }

  function createSession(sessionId: number): TalkSession {
    const { turns, modalities } = assistant;
    const unlessBusy = <T>(listen: () => T) => orSay('talk.microphoneBusy', listen);
    const session = {
      log,
      turnIdPrefix: `voice-session-${sessionId}`,
      acquireConversation: () => orSay('talk.stillAnswering', () => modalities.acquire('voice')),
      turns,
    };
    if (isForTalkingFreely()) {
      const openLine = (signal: AbortSignal) => {
        voice.pluginVoiceStop();
        return unlessBusy(() => voice.shared.openLine(signal));
      };
      const { callProgram } = deps;
      const call = createRealtimeSession({ ...session, openLine, providers, callProgram });
      noteTurns(call, log);
      return call;
    }
    const reserveMicrophone = () => unlessBusy(() => voice.shared.microphone.reserve('assistant-session'));
    return createOneRequestSession({ ...session, reserveMicrophone, listen, speak });
  }

  /** The model that answers can hear and speak by itself. */
  function isForTalkingFreely(): boolean {
    const { profiles, selections } = providers.settings.current();
    return selections.text !== null && profiles[selections.text]?.adapter === 'openai-realtime';
  }

  function hear(event: TalkEvent): void {
    assistant.feedback.hearTalk(event);
    if (event.type === 'transcript') {
      const { turnId, speaker, text, kind } = event;
      assistant.conversation.applyVoiceTranscript({ turnId, speaker, text, isPartial: kind === 'partial' });
    } else if (event.type === 'ended') {
      log.info('voice', 'talk session ended', { sessionId: sessions, reason: event.reason });
    }
    emit('change');
  }

  async function begin(): Promise<void> {
    if (refusal) throw new Error(refusal);
    const session = createSession(++sessions);
    held = session;
    begunAt = performance.now();
    session.subscribe(hear);
    try {
      await session.start();
      log.info('voice', 'talk session started', { sessionId: sessions });
    } catch (error) {
      await discard();
      // Whoever ended it knows.
      if (session.snapshot.error) throw error;
    }
  }

  async function discard(how: 'end' | 'shutdown' = 'end'): Promise<void> {
    await held?.[how]();
  }

  const isOver = () => !held || held.snapshot.status === 'ended';
  /** Also one that still connects. It has nothing to send, and who can't see the pet has no other way to hang up. */
  const isCalling = () => !isOver() && !held?.submitInput && held?.snapshot.status !== 'paused';

  /** The one that is there, even while it starts, and whatever was asked for before. */
  async function endAll(how?: 'end' | 'shutdown'): Promise<void> {
    await discard(how);
    await inOrder(() => discard(how));
  }
  const endTalk = () => endAll();

  voice.shared.indicator.onEndWanted(() => isOver() || void endTalk());

  const control = (operation: 'retry' | 'mute' | 'unmute' | 'interrupt') => () =>
    inOrder(async () => {
      if (!held) throw new Error('Voice assistant is not active.');
      await held[operation]();
    });

  return {
    async startTalkHost() {
      refusal = undefined;
      log.info('app', 'Voice assistant host ready');
      // The first look at the devices takes a second, in which the first word would be lost.
      if (providers.settings.current().selections.text !== null) void voice.devices.refresh();
    },
    async stopTalkHost() {
      refusal = 'Voice assistant host has stopped.';
      await endAll('shutdown');
      log.info('app', 'Voice assistant host stopped');
    },
    canTalk() {
      const { profiles, selections } = providers.settings.current();
      const isThere = (id: string | null) => id !== null && Object.hasOwn(profiles, id);
      return isThere(selections.text) && (isThere(selections.stt) || isForTalkingFreely());
    },
    getTalkSnapshot: () => ({
      ...(held?.snapshot ?? { ...silence, status: 'ended' }),
      sessionId: sessions,
    }),
    onTalkEvent: listener => on('change', listener),
    async toggleTalk() {
      if (isCalling()) {
        if (performance.now() - begunAt > doublePressMs) await endTalk();
        return;
      }
      await inOrder(async () => {
        if (held?.snapshot.status === 'paused') await discard();
        if (isOver()) await begin();
        else await held?.submitInput?.();
      });
    },
    startTalk: () => inOrder(async () => isOver() && (await begin())),
    retryTalk: control('retry'),
    muteTalk: control('mute'),
    unmuteTalk: control('unmute'),
    interruptTalk: control('interrupt'),
    endTalk,
  };
}

function orSay<T>(key: MessageKey, act: () => T): T {
  try {
    return act();
  } catch (error) {
    throw new TryAgain(t(key), { cause: error });
  }
}
