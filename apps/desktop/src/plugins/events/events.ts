/** Hands on what happens to every plugin that listens. What costs something to know is watched only meanwhile. */
import type { PluginEventName, PluginEvents as PluginPayloads } from '@burrowly/plugin-sdk';
import type { PetDropPayload } from '../../../protocol/pet-page';
import type { BurrowlyActivity } from '../../app';
import type { PetEventName } from '../../pet-window';
import type { Stop } from '../../platform';
import type { PluginFiles } from '../capabilities';
import { createEventSources, type EventSource, type EventSourceDeps } from './sources';

export interface PluginEvents {
  /**
   * Any name is taken. One that no source offers just starts none.
   */
  subscribe(event: string, listener: (payload: unknown) => void): Stop;
  /** `petId` is the pet's handle. */
  publishPetEvent(petId: string, event: PetEventName, payload: Record<string, unknown>): void;
  publishAgentActivity(activity: BurrowlyActivity): void;
}

/** Agents have several news a second, and every message to plugins wakes three processes. */
const gathersForMs = 1_000;

/**
 * Listeners decide which sources run. Sources and pets go through emit, while activities are
 * gathered first and handed out in batches.
 */
export function createPluginEvents(
  platform: EventSourceDeps,
  { addDropped }: Pick<PluginFiles, 'addDropped'>,
): PluginEvents {
  // A name is in here only while it has a listener; isHeard relies on that.
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  const sources = createEventSources(platform);
  const running = new Map<EventSource, Stop>();

  const isHeard = (event: string) => listeners.has(event);
  let activities: PluginPayloads['agent:activity'][] = [];
  /** Runs while what agents do is gathered. */
  let gathering: NodeJS.Timeout | undefined;

  function emit(event: PluginEventName, payload: object): void {
    // What happened first is told first.
    tellActivities();
    hand(event, payload);
  }

  function hand(event: PluginEventName, payload: object): void {
    // Goes over a copy, so listeners that come or go during the round don't change it.
    for (const listener of [...(listeners.get(event) ?? [])]) listener(payload);
  }

  function tellActivities(): void {
    // Swapped out before anything is handed on, so an activity published by a listener lands in
    // the new list and none is told twice.
    const told = activities;
    activities = [];
    for (const activity of told) hand('agent:activity', activity);
  }

  function gatherActivities(): void {
    gathering = setTimeout(() => {
      gathering = undefined;
      // A second without news ends the chain, and the next activity goes out at once.
      if (activities.length === 0) return;
      tellActivities();
      gatherActivities();
    }, gathersForMs).unref();
  }

  // Runs after every change of listeners. A source with several events starts with the first that
  // is heard and stops with the last.
  function runWhatIsHeard(): void {
    for (const source of sources) {
      const stop = running.get(source);
      const isWanted = source.events.some(isHeard);
      if (isWanted && !stop) running.set(source, source.start(emit));
      if (isWanted || !stop) continue;
      running.delete(source);
      stop();
    }
  }

  return {
    subscribe(event, listener) {
      const all = listeners.get(event) ?? new Set();
      listeners.set(event, all.add(listener));
      runWhatIsHeard();
      return () => {
        // Stopping twice does no harm: the second delete gives false, so a newer set under the
        // same name stays.
        if (all.delete(listener) && all.size === 0) listeners.delete(event);
        runWhatIsHeard();
      };
    },
    publishPetEvent(petId, event, payload) {
      if (event !== 'pet:drop') return emit(event, { petId });
      // Files of up to 20 MiB in all aren't kept for nobody.
      if (!isHeard(event)) return;
      const drop = payload as PetDropPayload;
      // The id comes last, so it wins over one in the payload.
      if (drop.kind === 'text') emit(event, { ...drop, petId });
      else emit(event, { kind: drop.kind, files: drop.droppedFiles.map(addDropped), petId });
    },
    // The surface depends on the id as given: with one it is 'agent', without one 'default',
    // unless the caller names it.
    publishAgentActivity({ kind, reaction, petId, surface = petId ? 'agent' : 'default' }) {
      activities.push({ kind, reaction, active: true, petId: petId ?? 'default', surface });
      if (gathering) return;
      tellActivities();
      gatherActivities();
    },
  };
}
