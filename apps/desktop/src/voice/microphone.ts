/** Who has the microphone. One way of listening has it at a time, for one recording or for several. */

const names = {
  listen: 'one-shot voice listening',
  conversation: 'a realtime voice conversation',
  'assistant-session': 'an assistant voice session',
};
export type VoiceMicrophoneOwner = keyof typeof names;

export interface VoiceMicrophoneLease {
  owner: VoiceMicrophoneOwner;
  /**
   * Counts up from 1 with each successful take. All tracks of a reservation share its number.
   */
  generation: number;
  release(): void;
}

/** Keeps the microphone across several recordings, one after the other. */
export interface VoiceMicrophoneReservation {
  generation: number;
  acquireTrack(): VoiceMicrophoneLease;
  /** Fails while a recording runs. */
  release(): void;
}

export interface VoiceMicrophoneArbiter {
  /** Settles once nobody talks with the pet, perhaps at once. */
  talkOver(): Promise<void>;
  activeOwner(): VoiceMicrophoneOwner | null;
  acquire(owner: VoiceMicrophoneOwner): VoiceMicrophoneLease;
  reserve(owner: VoiceMicrophoneOwner): VoiceMicrophoneReservation;
}

export function createVoiceMicrophoneArbiter(): VoiceMicrophoneArbiter {
  // Compared by object identity further down, so a holder whose time is over can't be mistaken for
  // a later one with the same owner name.
  let active: { owner: VoiceMicrophoneOwner; generation: number } | undefined;
  let generations = 0;
  const waiting = new Set<() => void>();

  function take(owner: VoiceMicrophoneOwner) {
    if (active) throw new Error(`The microphone is already in use by ${names[active.owner]}.`);
    const ownership = { owner, generation: ++generations };
    active = ownership;
    return ownership;
  }

  function leave(): void {
    // Cleared before the waiters are called, because each look reads it again and would otherwise
    // go on waiting.
    active = undefined;
    for (const look of waiting) look();
  }

  return {
    activeOwner: () => active?.owner ?? null,
    talkOver: () =>
      new Promise(resolve => {
        const look = () => {
          // One-shot listening doesn't count as talking with the pet, so only the other two owners
          // hold this up. A waiter that still sees one of them stays in the set for the next
          // leave.
          if (active && active.owner !== 'listen') return;
          waiting.delete(look);
          resolve();
        };
        waiting.add(look);
        look();
      }),
    acquire(owner) {
      const ownership = take(owner);
      return {
        ...ownership,
        release() {
          // Does nothing the second time, or once somebody else has the microphone.
          if (active === ownership) leave();
        },
      };
    },
    reserve(owner) {
      const ownership = take(owner);
      const { generation } = ownership;
      let track: object | undefined;
      return {
        generation,
        acquireTrack() {
          if (active !== ownership) throw new Error('The microphone reservation is no longer active.');
          if (track) throw new Error('The microphone reservation already has an active track.');
          // An empty object serves as the track's identity: releasing an old track again leaves a
          // newer one open.
          const opened = {};
          track = opened;
          return {
            owner: 'listen',
            generation,
            release() {
              if (track === opened) track = undefined;
            },
          };
        },
        release() {
          if (active !== ownership) return;
          // The reservation stays in force after this error, so its holder can release the track
          // and then try again.
          if (track) throw new Error('Cannot release a microphone reservation with an active track.');
          leave();
        },
      };
    },
  };
}
