/** Displays come, go and change size in bursts; afterwards every pet puts itself back on a screen, in a fixed order. */
import type { DesktopSession, Display, Displays, Stop } from '../platform';

const displayDebounceMs = 200;
const resumeFollowUpMs = 500;

export type DisplayChangeReason = 'display-added' | 'display-removed' | 'display-metrics-changed';

const reasons = [
  ['added', 'display-added'],
  ['removed', 'display-removed'],
  ['changed', 'display-metrics-changed'],
] as const;

export interface DisplayCoordinatorDeps {
  displays: Pick<Displays, 'on'>;
  session: Pick<DesktopSession, 'on'>;
  reclampDefaultPetWindow(reason: DisplayChangeReason, display: Display): void;
  reclampPinnedPetWindows(reason: DisplayChangeReason): void;
  /** Other kinds of pets, as far as they exist. */
  reclampAgentPetWindows?(reason: DisplayChangeReason): void;
  reclampLanVisitingPetWindows?(): void;
  reclampPluginPetWindows?(reason: DisplayChangeReason): void;
  recoverDefaultPetMouseInterop(reason: string): void;
}

export interface DisplayCoordinator {
  start(): void;
  /** Changes that still wait are dropped. */
  stop(): void;
}

export function createPetDisplayCoordinator(deps: DisplayCoordinatorDeps): DisplayCoordinator {
  const subscriptions: Stop[] = [];
  const displayTimers = new Map<DisplayChangeReason, NodeJS.Timeout>();
  const resumeTimers = new Set<NodeJS.Timeout>();

  function handleDisplayChange(reason: DisplayChangeReason, display: Display): void {
    clearTimeout(displayTimers.get(reason));
    displayTimers.set(
      reason,
      setTimeout(() => fanoutDisplayChange(reason, display), displayDebounceMs),
    );
  }

  function fanoutDisplayChange(reason: DisplayChangeReason, display: Display): void {
    deps.reclampDefaultPetWindow(reason, display);
    deps.reclampAgentPetWindows?.(reason);
    deps.reclampPinnedPetWindows(reason);
    deps.reclampLanVisitingPetWindows?.();
    deps.reclampPluginPetWindows?.(reason);
  }

  /** Pointer handling can still be asleep at the moment of waking, so it is asked twice. */
  function handleResume(): void {
    deps.recoverDefaultPetMouseInterop('power-resume');
    const timer = setTimeout(() => {
      resumeTimers.delete(timer);
      deps.recoverDefaultPetMouseInterop('power-resume+500ms');
    }, resumeFollowUpMs);
    resumeTimers.add(timer);
  }

  return {
    start() {
      if (subscriptions.length > 0) return;
      subscriptions.push(
        ...reasons.map(([event, reason]) =>
          deps.displays.on(event, display => handleDisplayChange(reason, display)),
        ),
        deps.session.on('resume', handleResume),
      );
    },
    stop() {
      for (const stop of subscriptions.splice(0)) stop();
      for (const timer of [...displayTimers.values(), ...resumeTimers]) clearTimeout(timer);
      displayTimers.clear();
      resumeTimers.clear();
    },
  };
}
