/** What the user and the default pet say to each other aloud, as the pet's page, the tray and the pet itself see it. */

import { push, request } from './bridge';
import { ownCheck, params } from './check';

/** Never changed: each change makes a new one. */
export interface TalkSnapshot {
  /** `paused`: nothing was heard, and it waits for another try or its end. */
  readonly status: 'idle' | 'active' | 'paused' | 'muted' | 'ending' | 'ended';
  /** `acting`: it gets something done through a plugin. */
  readonly activity: 'listening' | 'thinking' | 'acting' | 'speaking' | null;
  readonly muted: boolean;
  readonly conversationId: string;
  readonly generation: number;
  /** The turn that is being listened for or answered; it stays after its end. */
  readonly turnId: string | null;
  readonly userTranscript: string | null;
  readonly assistantTranscript: string | null;
  readonly interruptionCount: number;
  readonly error: TalkError | null;
  /** Whether the user can say that this was all. Absent where they talk freely, and are heard all the time. */
  readonly canSubmitRecording?: boolean | undefined;
}

/** Nobody talks while it waits for another try. */
export const isTalkOn = ({ status }: Pick<TalkSnapshot, 'status'>): boolean =>
  !['idle', 'paused', 'ended'].includes(status);

export type TalkErrorScope = 'input' | 'assistant' | 'synthesis' | 'playback' | 'session';

export interface TalkError {
  readonly scope: TalkErrorScope;
  readonly message: string;
  /** People can mend it where they choose their models. */
  readonly isOfModel?: true;
  /** Another try is all it takes. */
  readonly isPassing?: true;
}

/** Numbered by `sequence` from 1, without gaps. */
export type TalkEvent = Readonly<
  { sequence: number } & (
    | { type: 'snapshot'; snapshot: TalkSnapshot }
    | {
        type: 'transcript';
        turnId: string;
        speaker: 'user' | 'assistant';
        kind: 'partial' | 'final';
        /** All of it so far. */
        text: string;
      }
    /** A turn that was cut short by an interruption or by the end never settles. */
    | { type: 'turn-settled'; turnId: string; outcome: 'completed' | 'failed' | 'cancelled' }
    | { type: 'interrupted'; generation: number; turnId: string | null }
    | ({ type: 'error'; turnId?: string } & TalkError)
    | { type: 'ended'; reason: 'ended' | 'shutdown' }
  )
>;

/** Told while composer or panel is open. */
export const defaultPetChatVoiceEvent = push(
  'burrowly:default-pet-chat-voice-event',
  ownCheck<[TalkSnapshot]>(),
);

const ask = (what: string) => request<void>()(`burrowly:default-pet-chat-voice-${what}`, params());

/** What people ask for on the pet and in its panel. A refusal is an error that they can read. */
export const defaultPetChatVoiceRequests = {
  toggle: ask('toggle'),
  start: ask('start'),
  retry: ask('retry'),
  mute: ask('mute'),
  unmute: ask('unmute'),
  interrupt: ask('interrupt'),
  end: ask('end'),
};
export type TalkOperation = keyof typeof defaultPetChatVoiceRequests;
