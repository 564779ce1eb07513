/** What the host and the process that holds a call tell each other. */

export type VoiceRealtimeCommand =
  /** Comes with the samples of the line. */
  | { type: 'start' }
  | { type: 'answer'; sdp: string }
  | { type: 'mute'; muted: boolean }
  /** Neither what was said last nor the answer to it counts any more. */
  | { type: 'drop' }
  /** For the vendor, in its own words. */
  | { type: 'provider-event'; message: string }
  | { type: 'close' };

export type VoiceRealtimeEvent =
  | { type: 'offer'; sdp: string }
  | { type: 'connected' }
  | { type: 'speech-started' }
  | { type: 'speech-stopped' }
  /** The user speaks into an answer. */
  | { type: 'interrupted' }
  | { type: 'response-started' }
  /** The vendor has thought of everything. Its words may still be on their way. */
  | { type: 'response-completed' }
  /** Whether an answer can be heard. */
  | { type: 'response-audio-started' }
  | { type: 'response-audio-stopped' }
  /** All of it so far. */
  | { type: 'transcript'; speaker: 'user' | 'assistant'; isFinal: boolean; text: string }
  /** The arguments are as the vendor wrote them. */
  | { type: 'tool-call'; callId: string; name: string; arguments: string }
  /** In the vendor's words. */
  | { type: 'error'; error: string }
  /** Nobody is at the other end any more. */
  | { type: 'lost' };
