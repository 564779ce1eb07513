/** One spoken exchange, whoever holds it: our own turns of listening and answering, or a call to a vendor. */
import type { TalkEvent, TalkSnapshot } from '../../protocol/talk';
import type { Stop } from '../platform';

/** One operation at a time, but for the ends: they may come in the middle of any other, and cut it short. */
export interface TalkSession {
  readonly snapshot: TalkSnapshot;
  /** Tells nothing of what was before. */
  subscribe(listener: (event: TalkEvent) => void): Stop;
  start(): Promise<void>;
  /** Listens again after a pause. */
  retry(): Promise<void>;
  mute(): Promise<void>;
  unmute(): Promise<void>;
  /** Drops whatever is under way, and listens again. */
  interrupt(): Promise<void>;
  /** The user has said everything. Absent where the vendor notices that by itself. */
  submitInput?(): Promise<boolean>;
  end(): Promise<void>;
  /** The same, because the program ends. */
  shutdown(): Promise<void>;
}
