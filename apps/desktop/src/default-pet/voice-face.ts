/** What the pet shows while somebody talks with it: over all that others have asked for, whose words stay under it. */
import type { Reaction } from '../../protocol/reactions';
import type { Log } from '../log';

const outcomeMs = 2500;

export interface VoiceFace {
  shown(): Reaction | undefined;
  /** What the voice is doing; none when it is done. */
  setActivity(reaction: Reaction | undefined): void;
  /** How a talk has ended, for a moment. */
  setOutcome(reaction: Reaction | undefined): void;
  endOutcome(): void;
  end(): void;
}

interface VoiceFaceDeps {
  log: Log;
  isPaused(): boolean;
  /** Brings up a hidden pet. */
  appear(): void;
  changed(): void;
}

export function createVoiceFace({ log, isPaused, appear, changed }: VoiceFaceDeps): VoiceFace {
  let activity: Reaction | undefined;
  let outcome: Reaction | undefined;
  let timer: NodeJS.Timeout | undefined;

  const unlessAtRest = (reaction: Reaction | undefined) =>
    isPaused() || reaction === 'idle' ? undefined : reaction;

  function endOutcome(): void {
    clearTimeout(timer);
    outcome = undefined;
  }

  return {
    shown: () => outcome ?? activity,
    setActivity(reaction) {
      // Who hides the pet meanwhile doesn't want it back with the next word.
      if (unlessAtRest(reaction) === activity) return;
      activity = unlessAtRest(reaction);
      log.debug('pet.default', 'voice activity slot changed', { reaction: activity });
      if (activity) appear();
      changed();
    },
    setOutcome(reaction) {
      endOutcome();
      outcome = unlessAtRest(reaction);
      if (outcome)
        timer = setTimeout(() => {
          endOutcome();
          changed();
        }, outcomeMs);
      changed();
    },
    endOutcome,
    end() {
      activity = undefined;
      endOutcome();
    },
  };
}
