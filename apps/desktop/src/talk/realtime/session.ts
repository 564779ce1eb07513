/** Talks with a vendor's model that hears, answers and asks for tools by itself. What is said and done there is kept here. */
import type { TalkSnapshot } from '../../../protocol/talk';
import type {
  PetAssistant,
  PetAssistantRealtimeSession,
  PetAssistantRealtimeTurn,
  PetAssistantToolResult,
} from '../../assistant';
import { t } from '../../i18n';
import type { Log } from '../../log';
import type { Stop } from '../../platform';
import { isJsonObject, type Providers } from '../../providers';
import type { OpenVoiceLine } from '../../voice';
import { openSessionRecord } from '../record';
import type { TalkSession } from '../session';
import { whileWanted } from '../steps';
import { type Call, placeCall } from './call';
import type { VoiceRealtimeEvent } from './messages';
import { buildOpenAIRealtimeSessionConfig } from './session-config';

/**
 * Runs one call as a state machine that is fed by the call's events. Starting takes the
 * conversation, fetches the provider and places the call with `hear` as its listener. From then on
 * `hear` moves the open turn along, passes words and tool calls to the assistant, and lets `watch`
 * show the activity and restart the one timer that hangs up. These functions share `turn`, `call`,
 * `patience` and a few flags. Errors, timers and callers all end it through the single `ending`
 * promise, after which events are ignored.
 */
export interface RealtimeSessionDeps {
  log: Log;
  turnIdPrefix: string;
  /** Keeps people from typing meanwhile. Fails while they do. */
  acquireConversation(): Stop;
  providers: Pick<Providers, 'operations'>;
  turns: Pick<PetAssistant['turns'], 'openRealtimeSession'>;
  openLine: OpenVoiceLine;
  /** What joins line and vendor, unless it is the program's own. */
  callProgram?: string | undefined;
}

type Transcript = Extract<VoiceRealtimeEvent, { type: 'transcript' }>;
type ToolCall = Extract<VoiceRealtimeEvent, { type: 'tool-call' }>;

/**
 * `answer` goes from due to coming to made, and falls back to due when the user speaks again or
 * when tool results call for another response. A turn closes by itself only once it is answered
 * and its question is written down.
 */
interface Turn {
  readonly turnId: string;
  readonly assistant: PetAssistantRealtimeTurn;
  answer: 'due' | 'coming' | 'made';
  /**
   * Calls whose results have not been handed to the vendor yet. Only at zero is it asked to go on.
   */
  toolsAtWork: number;
  /** Vendors may write down a question later than its answer, which waits here so that it stands below. */
  isUnderstood: boolean;
  waiting: Transcript[];
  /** People may go on talking while a tool runs, and the chat has one text of each side in a turn. */
  readonly texts: { user: string[]; assistant: string[] };
}

/**
 * A response that asks for a tool is made before the tool is done, so a running tool keeps the
 * turn open.
 */
const isAnswered = ({ answer, toolsAtWork }: Turn) => answer === 'made' && toolsAtWork === 0;

/** For the vendor alone. The desktop may have asked the user for a password before. */
const longestConnectionMs = 20_000;
const longestSilenceMs = 30_000;
/** Who speaks for so long is no person. */
const longestSpeechMs = 300_000;
/** After an answer, for whoever has more to say. */
const lastWordMs = 1000;

export function createRealtimeSession(deps: RealtimeSessionDeps): TalkSession {
  const record = openSessionRecord(deps.log);
  const { tell, subscribe } = record;
  // Aborted by the connection timer or by `finish`. Whatever `begin` waits for then gives up, and
  // a later abort leaves the first reason in place.
  const life = new AbortController();
  // Kept so that repeated starts share one attempt, and so that `finish` can wait until it has
  // settled.
  let starting: Promise<void> | undefined;
  let release: Stop | undefined;
  let assistant: PetAssistantRealtimeSession | undefined;
  let call: Call | undefined;
  let turnsBegun = 0;
  let turn: Turn | undefined;
  // Read only while no turn is open. It tells the second after an answer from the longer wait for
  // somebody to speak.
  let isSettled = false;
  let userSpeaks = false;
  let petSpeaks = false;
  /** What it has thought of last can't be heard yet. */
  let isAboutToSpeak = false;
  let patience: NodeJS.Timeout | undefined;
  let ending: Promise<void> | undefined;

  async function begin(): Promise<void> {
    if (ending) throw new Error('Voice assistant session has ended.');
    // Taken before the first await, so nobody can begin to type while the provider is looked up.
    // `finish` gives it back.
    release = deps.acquireConversation();
    // Nobody is heard yet.
    record.change({ status: 'active', activity: 'listening', canSubmitRecording: false });
    const { operations } = deps.providers;
    const provider = await whileWanted(life.signal, operations.snapshot('realtime'));
    assistant = deps.turns.openRealtimeSession();
    const configuration = buildOpenAIRealtimeSessionConfig(provider.profile.model, assistant);
    const { openLine, callProgram: program } = deps;
    const negotiate = (sdp: string, signal: AbortSignal) =>
      operations.negotiateRealtime(provider, sdp, configuration, signal);
    const late = () => life.abort(new Error(t('problem.offline')));
    // Begins only when the snapshot is there. It shares its variable with the waits of `watch`,
    // and the first `watch` clears it.
    patience = setTimeout(late, longestConnectionMs);
    call = await placeCall({ openLine, negotiate, hear, program }, life.signal);
    // A line that breaks later rejects here. When the session hangs up by itself `ending` is set
    // already, and `fail` ignores the rejection.
    call.ended.catch(fail);
    record.change({ canSubmitRecording: undefined, generation: 1 });
    watch();
  }

  function hear(event: VoiceRealtimeEvent): void {
    if (ending) return;
    switch (event.type) {
      case 'speech-started':
        userSpeaks = true;
        // Speech within an open turn goes on with that turn. Its answer is due anew, and the
        // answer's words wait again until the added question is written down.
        turn ??= openTurn();
        Object.assign(turn, { answer: 'due', isUnderstood: false });
        break;
      case 'speech-stopped':
        userSpeaks = false;
        break;
      case 'interrupted':
        interrupted();
        break;
      case 'response-started':
        if (turn) turn.answer = 'coming';
        // Stays set until sound starts or stops, so `watch` doesn't take the gap between a
        // completed response and its first sound for the end.
        isAboutToSpeak = true;
        break;
      case 'response-completed':
        // Unless what a tool has found came meanwhile.
        if (turn?.answer === 'coming') turn.answer = 'made';
        break;
      case 'response-audio-started':
      case 'response-audio-stopped':
        petSpeaks = event.type === 'response-audio-started';
        isAboutToSpeak = false;
        break;
      case 'transcript':
        if (turn) write(turn, event);
        break;
      case 'tool-call':
        if (turn) void use(turn, event);
        break;
    }
    // Checked after every event, since the written question may come before the answer is complete
    // or after it, and whichever is last closes the turn.
    if (turn?.isUnderstood && isAnswered(turn)) closeTurn();
    watch();
  }

  function openTurn(): Turn {
    const turnId = `${deps.turnIdPrefix}-${++turnsBegun}`;
    record.change({ turnId, userTranscript: null, assistantTranscript: null });
    // `hear` is handed over only after `begin` has opened the assistant's session, so it is there
    // for the first event.
    const opened = (assistant as PetAssistantRealtimeSession).beginTurn(turnId);
    return {
      turnId,
      assistant: opened,
      answer: 'due',
      toolsAtWork: 0,
      isUnderstood: false,
      waiting: [],
      texts: { user: [], assistant: [] },
    };
  }

  function write(own: Turn, transcript: Transcript): void {
    const { speaker, isFinal, text } = transcript;
    // Partial 'He', partial 'Hello' and final 'Hello there' leave only the last of them waiting:
    // finals stay, and a partial is replaced by what follows it.
    if (speaker === 'assistant' && !own.isUnderstood) {
      // Each holds all that the one before it does.
      own.waiting = [...own.waiting.filter(earlier => earlier.isFinal), transcript];
      return;
    }
    if (text) {
      const { turnId } = own;
      // Final pieces 'Hi' and 'Wait' with a partial 'no' show as three lines. The partial isn't
      // kept, so the next one takes its place.
      const whole = [...own.texts[speaker], text].join('\n');
      if (isFinal) {
        // The assistant gets just the new piece, while snapshot and event carry the whole text of
        // that side.
        own.assistant.recordTranscript(speaker, text);
        own.texts[speaker].push(text);
      }
      record.change(speaker === 'user' ? { userTranscript: whole } : { assistantTranscript: whole });
      tell({ type: 'transcript', turnId, speaker, kind: isFinal ? 'final' : 'partial', text: whole });
    }
    // Outside the check for text, because an empty final question must release the waiting answer
    // as well.
    if (speaker === 'user' && isFinal) understood(own);
  }

  function understood(own: Turn): void {
    // Set before the loop, or `write` would put each answer back among the waiting ones.
    own.isUnderstood = true;
    for (const transcript of own.waiting.splice(0)) write(own, transcript);
  }

  async function use(own: Turn, { callId, name, arguments: input }: ToolCall): Promise<void> {
    own.toolsAtWork++;
    const result = await run(own, callId, name, input);
    // The turn may have been interrupted while the tool ran. Its result is dropped then, so that
    // it can't disturb a newer turn.
    if (turn !== own || ending) return;
    own.toolsAtWork--;
    const item = { type: 'function_call_output', call_id: callId, output: JSON.stringify(result) };
    say({ type: 'conversation.item.create', item });
    // Of two tools at work, the first to finish only hands over its result, and the second also
    // asks for a response. Due again, the answer isn't taken as made when the earlier response
    // completes.
    if (own.toolsAtWork === 0) {
      own.answer = 'due';
      say({ type: 'response.create' });
    }
    watch();
  }

  const say = (message: object) => call?.tell({ type: 'provider-event', message: JSON.stringify(message) });

  async function run(own: Turn, id: string, name: string, text: string): Promise<PetAssistantToolResult> {
    const input = parsed(text);
    // The refusal goes back to the model as the tool's output, so the call still gets a result.
    if (!isJsonObject(input))
      return { status: 'rejected', reason: 'Capability arguments must be a strict JSON object.' };
    return own.assistant.executeToolCall({ id, name, arguments: input });
  }

  /** What was thought through to its end counts, even where nobody heard it to the end. */
  function closeTurn(): void {
    if (!turn) return;
    const own = turn;
    // A turn that is cut short may still hold back words of the answer. They are written down
    // before it closes.
    understood(own);
    // Only the last final piece goes along, or undefined where there is none. `write` has recorded
    // the earlier ones.
    const { turnId, status } = isAnswered(own)
      ? own.assistant.complete(own.texts.assistant.at(-1))
      : own.assistant.cancel();
    turn = undefined;
    isSettled = true;
    tell({ type: 'turn-settled', turnId, outcome: status });
  }

  function interrupted(): void {
    closeTurn();
    // Must follow `closeTurn`, which sets it. Whoever interrupts has more to say, and gets thirty
    // seconds instead of one.
    isSettled = false;
    petSpeaks = false;
    isAboutToSpeak = false;
    const { generation, interruptionCount } = record.snapshot;
    record.change({ generation: generation + 1, interruptionCount: interruptionCount + 1 });
    tell({ type: 'interrupted', generation: generation + 1, turnId: null });
  }

  /** Shows what goes on, and hangs up once nothing does. */
  function watch(): void {
    const { activity, muted } = record.snapshot;
    const now = muted ? null : activityNow();
    if (now !== activity) record.change({ activity: now });
    clearTimeout(patience);
    if (petSpeaks || turn?.toolsAtWork) return;
    const isDone = (turn ? isAnswered(turn) : isSettled) && !isAboutToSpeak;
    // A speaking user has 300 seconds, a finished exchange 1 second, and anything else 30, such as
    // a call in which nobody has spoken or an answer that is due. Each event starts the wait over,
    // and none runs while the pet speaks or a tool works.
    const limitMs = userSpeaks ? longestSpeechMs : isDone ? lastWordMs : longestSilenceMs;
    patience = setTimeout(end, limitMs, 'ended');
  }

  function activityNow(): TalkSnapshot['activity'] {
    if (petSpeaks) return 'speaking';
    if (userSpeaks) return 'listening';
    if (turn?.toolsAtWork) return 'acting';
    return isAboutToSpeak || (turn && !isAnswered(turn)) ? 'thinking' : 'listening';
  }

  function fail(error: unknown): void {
    if (ending) return;
    record.change({ status: 'paused', activity: null });
    record.fail('session', error);
    void end('ended');
  }

  function end(reason: 'ended' | 'shutdown'): Promise<void> {
    // The first reason wins. A shutdown after an ordinary end gets the same promise, and 'ended'
    // is what listeners are told.
    ending ??= finish(reason);
    return ending;
  }

  async function finish(reason: 'ended' | 'shutdown'): Promise<void> {
    clearTimeout(patience);
    closeTurn();
    record.change({ status: 'ending', activity: null });
    life.abort(new Error('Voice conversation was closed.'));
    // Once this has settled, `call` is known if it was placed at all, and its end can be awaited.
    // Only then is the conversation released, and listeners hear of the end last.
    await starting?.catch(() => {});
    await call?.ended.catch(() => {});
    release?.();
    record.change({ status: 'ended' });
    tell({ type: 'ended', reason });
  }

  async function setMuted(muted: boolean): Promise<void> {
    if (!call || ending) throw new Error('Voice assistant session is not active.');
    call.tell({ type: 'mute', muted });
    record.change({ muted, status: muted ? 'muted' : 'active' });
    // Muting hides the activity but doesn't stop the clock: the waits go on as before.
    watch();
  }

  return {
    get snapshot() {
      return record.snapshot;
    },
    subscribe,
    async start() {
      starting ??= begin();
      try {
        await starting;
      } catch (error) {
        fail(error);
        throw error;
      }
    },
    // One that has failed is over.
    async retry() {},
    mute: () => setMuted(true),
    unmute: () => setMuted(false),
    async interrupt() {
      if (!call || ending) return;
      call.tell({ type: 'drop' });
      userSpeaks = false;
      interrupted();
      watch();
    },
    end: () => end('ended'),
    shutdown: () => end('shutdown'),
  };
}

/**
 * Valid JSON never yields undefined, so that value can stand for text that can't be parsed.
 */
function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
