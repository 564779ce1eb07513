/** Displays come, go and change size in bursts; afterwards every pet puts itself back on a screen, in a fixed order. */
import { type DisplayChangeReason, type PetOwners, petOwnersInOrder } from '../app';
import type { DesktopSession, Display, Displays, Stop } from '../platform';

const displayDebounceMs = 200;
const resumeFollowUpMs = 500;

/**
 * Pairs the event to subscribe to with the reason that owners are given.
 */
const reasons = [
  ['added', 'display-added'],
  ['removed', 'display-removed'],
  ['changed', 'display-metrics-changed'],
] as const;

const reclampingOrder = petOwnersInOrder('default', 'agent', 'pinned', 'visits', 'plugin');

export interface DisplayCoordinatorDeps {
  displays: Pick<Displays, 'on'>;
  session: Pick<DesktopSession, 'on'>;
  owners: PetOwners;
  recoverDefaultPetMouseInterop(reason: string): void;
}

export interface DisplayCoordinator {
  start(): void;
  /** Changes that still wait are dropped. */
  stop(): void;
}

export function createPetDisplayCoordinator(deps: DisplayCoordinatorDeps): DisplayCoordinator {
  const subscriptions: Stop[] = [];
  // One timer for each reason, so a removal doesn't cancel a waiting metrics change: both reach
  // the owners.
  const displayTimers = new Map<DisplayChangeReason, NodeJS.Timeout>();
  const resumeTimers = new Set<NodeJS.Timeout>();

  function handleDisplayChange(reason: DisplayChangeReason, display: Display): void {
    // Each new change starts the 200 ms again, and the display of the last one is passed on.
    // Clearing a timer that has fired, or none, does nothing.
    clearTimeout(displayTimers.get(reason));
    displayTimers.set(
      reason,
      setTimeout(() => fanoutDisplayChange(reason, display), displayDebounceMs),
    );
  }

  function fanoutDisplayChange(reason: DisplayChangeReason, display: Display): void {
    // An owner that isn't there is skipped.
    for (const name of reclampingOrder) deps.owners[name]?.reclamp(reason, display);
  }

  /** Pointer handling can still be asleep at the moment of waking, so it is asked twice. */
  function handleResume(): void {
    deps.recoverDefaultPetMouseInterop('power-resume');
    const timer = setTimeout(() => {
      // Only timers that still wait stay in the set, for `stop` to clear.
      resumeTimers.delete(timer);
      deps.recoverDefaultPetMouseInterop('power-resume+500ms');
    }, resumeFollowUpMs);
    resumeTimers.add(timer);
  }

  return {
    start() {
      // Subscribing twice would double the recovery after each waking.
      if (subscriptions.length > 0) return;
      subscriptions.push(
        ...reasons.map(([event, reason]) =>
          deps.displays.on(event, display => handleDisplayChange(reason, display)),
        ),
        deps.session.on('resume', handleResume),
      );
    },
    stop() {
      // `splice` empties the list as well, without which `start` would take the coordinator for
      // running and do nothing.
      for (const stop of subscriptions.splice(0)) stop();
      // Ending the subscriptions doesn't end timers already set; they would still call owners
      // after the stop.
      for (const timer of [...displayTimers.values(), ...resumeTimers]) clearTimeout(timer);
      displayTimers.clear();
      resumeTimers.clear();
    },
  };
}
