/** Puts the domain together. */
import { dirname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { getDiscoveryFilePath } from '@burrowly/client';
import { isBusyReaction } from '../../protocol/reactions';
import type { AppStateStore, PetOwner } from '../app';
import type { DefaultPet } from '../default-pet';
import type { Log } from '../log';
import type { Motion } from '../motion';
import type { PetWindows } from '../pet-window';
import type { Platform, Rect } from '../platform';
import { createAgentsAtWork } from './at-work';
import { getCurrentDefaultPetWithFallback } from './leases/effective-default-pet';
import { createFallbackNotice } from './leases/fallback-notice';
import { LeaseManager } from './leases/lease-manager';
import { resolveLeaseTarget } from './leases/lease-target';
import { createPoolSwitch } from './leases/pool-switch';
import { agentPetHandle, createAgentPets, petIdOfHandle } from './session-pets/agent-pets';
import { createMediaReader } from './socket/media';
import { createLocalIpcRequestHandler, type LocalInstallers } from './socket/request-handler';
import { createLocalIpcServer } from './socket/server';
import { type ConfinementState, createConfinement } from './terminals/confinement';
import { createMacTerminals, type MacPermissions } from './terminals/mac-terminals';
import { createProcesses } from './terminals/processes';
import { createTerminalTracking } from './terminals/terminal-tracking';
import { createWindowTracker } from './terminals/window-tracker';

export interface Agents {
  readonly pets: PetOwner;
  /** Completes when clients can find the socket. */
  startLocalIpcServer(): Promise<void>;
  stopLocalIpcServer(): void;
  /** After a change of the preference: takes the pool's pets from their sessions, or gives them some again. */
  dispatchPoolToggle(enabled: boolean): void;
  /** After a pet was removed: it leaves at once, and its sessions get another pet with their next word. */
  releaseRemovedPet(petId: string): void;
  /** The user keeps this pet on the desktop: sessions that had it from the pool get another one with their next word. */
  releasePinnedPet(petId: string): void;
  /** After a change of the preference. */
  setConfinementEnabled(enabled: boolean): void;
  /** The terminal's frame that holds a session's pet now. */
  getEffectiveConfinementBounds(petHandle: string): Rect | undefined;
  isFocusActionAvailable(): boolean;
}

/**
 * The optional members switch features off by their absence. Without macPermissions there is no
 * mac object, so terminals can't be raised, no screen permission is explained, and
 * isFocusActionAvailable answers false.
 */
export interface AgentsDeps {
  platform: Pick<Platform, 'os' | 'app' | 'windows' | 'displays' | 'notifications' | 'dialogs'>;
  log: Log;
  state: AppStateStore;
  motion: Motion;
  petWindows: PetWindows;
  defaultPet: DefaultPet;
  installs: LocalInstallers;
  openExternalUrl(url: string): Promise<void>;
  /** An agent asks its user something in this terminal. */
  askedIn?(terminal: Rect): void;
  /** Or what they say waits. */
  isSomebodyThere?(): Promise<boolean>;
  /** Given where the system asks its user before one program may see or raise another's windows. */
  macPermissions?: MacPermissions;
}

/** How soon a dead session's pet is gone, and a lost socket back. */
const sweepIntervalMs = 5000;

/**
 * The parts know each other in a circle: leases tell tracking, tracking asks leases and atWork,
 * and atWork asks leases again. That works because they reach each other in callbacks that run
 * later. One confinement is shared by agentPets, atWork and holdInTerminal, so all three see the
 * same frame for a pet.
 */
export function createAgents(deps: AgentsDeps): Agents {
  const { platform, log, state, motion, petWindows, defaultPet, openExternalUrl, macPermissions } = deps;
  const mac =
    macPermissions &&
    createMacTerminals({
      dialogs: platform.dialogs,
      notifications: platform.notifications,
      log,
      permissions: macPermissions,
    });
  const confinement = createConfinement(platform.displays);
  const agentPets = createAgentPets({
    arePetsPaused: defaultPet.getDefaultPetPaused,
    isSomebodyThere: deps.isSomebodyThere,
    state,
    log,
    motion,
    petWindows,
    confinement,
    openExternalUrl,
    focusTerminalWindow: mac?.focusTerminalWindow,
  });
  // createLeases reads agentPets at once, so this has to stand after it. Its callbacks also name
  // leases, tracking, leasesOfAgents and sessionEnds, which have no value yet, so none of them may
  // run before createAgents has got past their declarations.
  const leases = createLeases();
  const tracking = createTerminalTracking({
    ...createWindowTracker({
      foreignWindows: platform.windows.foreign,
      processes: createProcesses(platform.os),
      log,
    }),
    getRawLease: leaseId => leases.getRawLease(leaseId),
    setTerminalIdentity: (leaseId, identity) => leases.setTerminalIdentity(leaseId, identity),
    // Several sessions may share a pet, and this is true just for the lease whose agent was the
    // last that the pet told of. Where no agent is found, 0 is looked up; onLeaseAcquired never
    // enters that pid, so the answer is false.
    isToldOf(leaseId) {
      const petId = leases.getRawLease(leaseId)?.actualPetId;
      return leasesOfAgents.get(atWork.findLastTold(petId) ?? 0) === leaseId;
    },
    terminalSeen: holdInTerminal,
    terminalMissing: mac?.explainScreenPermission,
    log,
  });
  /** Which lease the session of an agent has got. */
  const leasesOfAgents = new Map<number, string>();
  const findLeaseOfAgent = (agentPid: number) => leases.getRawLease(leasesOfAgents.get(agentPid) ?? '');
  // The map leads from agent to lease, so the way back is a search through its entries. Undefined
  // means that the lease was taken without an agent's pid or is released.
  const findAgentOf = (leaseId: string) => [...leasesOfAgents].find(([, held]) => held === leaseId)?.[0];
  const atWork = createAgentsAtWork({
    folder: () => dirname(getDiscoveryFilePath()),
    // Undefined stands for the default pet here and in petOf. It is the answer for an agent
    // without a lease, for one whose lease isn't explicit, and for one whose pet was closed.
    findPetId(agentPid) {
      const lease = findLeaseOfAgent(agentPid);
      // Whoever closed it still wants to hear of questions.
      const hasPet = lease?.targetKind === 'explicit' && !agentPets.isDismissed(lease.actualPetId);
      return hasPet ? lease.actualPetId : undefined;
    },
    petOf: petId =>
      petId === undefined
        ? {
            react: defaultPet.applyExternalPetReaction,
            say: defaultPet.applyExternalPetSay,
            setWork: defaultPet.setDefaultPetWork,
          }
        : {
            react: (...shown) => agentPets.applyAgentPetReaction(petId, ...shown),
            say: (...said) => agentPets.applyAgentPetSay(petId, ...said),
            // Words and work go to the pet first, then its terminal is looked up. askedIn is
            // called just for a pet that a terminal holds and for work that waits, so the default
            // pet never calls it from here.
            setWork(work, onDismissed) {
              agentPets.setAgentPetWork(petId, work, onDismissed);
              const terminal = confinement.getEffectiveConfinementBounds(petId);
              if (terminal && work?.reaction === 'waiting') deps.askedIn?.(terminal);
            },
          },
    isElsewhere: agentPid => findLeaseOfAgent(agentPid)?.isClientElsewhere ?? false,
    listAgents: () => [...leasesOfAgents.keys()],
  });
  const warnPetFallback = createFallbackNotice(platform.notifications, log);
  /** Of sessions that have asked their user something, by their leases. */
  const sessionEnds = new Map<string, AbortController>();
  /** The session at whose work the default pet is. */
  let sessionAtWork: string | undefined;
  const server = createLocalIpcServer({
    appVersion: platform.app.version,
    log,
    handleRawRequest: createLocalIpcRequestHandler({
      appVersion: platform.app.version,
      state,
      log,
      defaultPet,
      agentPets,
      leases,
      installs: deps.installs,
      readMedia: createMediaReader(join(platform.app.paths.userData, 'shown-pictures')),
      findLeaseOfAgent: agentPid => findLeaseOfAgent(agentPid)?.leaseId,
      // The signal aborts when the lease is released or, if its agent is known, as soon as atWork
      // counts the question as answered. A session's later questions reuse its controller, which
      // stays in sessionEnds until onLeaseReleased aborts and removes it.
      untilAnswered(leaseId) {
        const agentPid = findAgentOf(leaseId);
        const ended = sessionEnds.get(leaseId) ?? new AbortController();
        sessionEnds.set(leaseId, ended);
        return agentPid === undefined
          ? ended.signal
          : AbortSignal.any([ended.signal, atWork.untilAnswered(agentPid)]);
      },
      findAgentOf,
      atWork,
      nameProjectOf(leaseId) {
        const agentPid = findAgentOf(leaseId);
        return agentPid === undefined ? undefined : atWork.nameProject(agentPid);
      },
      onLeaseAcquired(requestedPetId, { leaseId, fallbackReason }, clientPid, agentPid) {
        // An agent that takes a second lease replaces its first one here. When the first is
        // released afterwards, the entry no longer matches it and stays, so the agent keeps its
        // new lease.
        if (agentPid) leasesOfAgents.set(agentPid, leaseId);
        if (defaultPet.mayAnythingAppear()) warnPetFallback(requestedPetId, fallbackReason);
        if (clientPid) tracking.trackLease(leaseId, clientPid);
      },
      // A reaction that isn't busy clears the session whoever sent it, because the default pet
      // then shows nobody's work that would have to be ended later.
      onDefaultPetReaction(reaction, leaseId) {
        sessionAtWork = isBusyReaction(reaction) ? leaseId : undefined;
      },
    }),
  });
  let sweep: NodeJS.Timeout | undefined;

  function createLeases(): LeaseManager {
    const installedPet = (petId: string) =>
      state.getAppStateSnapshot().pets.installed.find(({ id }) => id === petId);
    return new LeaseManager({
      resolveTarget: requestedPetId =>
        resolveLeaseTarget(requestedPetId, state.getAppStateSnapshot(), petId =>
          leases.countExplicitLeases(petId),
        ),
      getDefaultPetId: () => getCurrentDefaultPetWithFallback(state.getAppStateSnapshot()).pet.id,
      getPetDisplayName: petId => installedPet(petId)?.displayName ?? petId,
      // A pet that is no longer installed is as little eligible as one that is marked broken.
      isPetEligible(petId) {
        const pet = installedPet(petId);
        return pet !== undefined && !pet.broken;
      },
      onFirstExplicitLease: agentPets.showAgentPet,
      onLastExplicitLease(petId) {
        log.info('ipc', 'last explicit lease ended', { petId });
        agentPets.clearAgentPetLeaseState(petId);
      },
      // Undoes what onLeaseAcquired and untilAnswered have set up for this lease: the tracking,
      // the agent's entry and the open questions. The default pet comes last, and only if this
      // session was at work on it.
      onLeaseReleased({ leaseId }) {
        tracking.stopLease(leaseId);
        for (const [agentPid, held] of leasesOfAgents) if (held === leaseId) leasesOfAgents.delete(agentPid);
        sessionEnds.get(leaseId)?.abort();
        sessionEnds.delete(leaseId);
        // Without this check the end of any session would set the default pet idle in the midst of
        // another one's work.
        if (leaseId !== sessionAtWork) return;
        // Some agents end before they could say that their work is done.
        sessionAtWork = undefined;
        defaultPet.applyExternalPetStatusReaction('idle', { session: leaseId });
      },
      onLog: (level, message, fields) => log[level]('lease', message, fields),
    });
  }

  // The old frame must be read before the new state is set, or there would be nothing to compare.
  // Frames are compared by value, so a terminal that is reported again at the same place doesn't
  // wake its pet, though the pet is repositioned each time.
  function holdInTerminal(petId: string, terminal: ConfinementState): void {
    const before = confinement.getEffectiveConfinementBounds(petId);
    confinement.setConfinementState(petId, terminal);
    // A pet that rests on its floor doesn't notice that the floor has moved.
    if (!isDeepStrictEqual(before, confinement.getEffectiveConfinementBounds(petId)))
      motion.engine.motionWake(agentPetHandle(petId));
    agentPets.repositionConfinedPet(petId);
  }

  return {
    pets: agentPets,
    async startLocalIpcServer() {
      const { petConfinementEnabled } = state.getAppStateSnapshot().preferences;
      confinement.setConfinementEnabled(petConfinementEnabled);
      await server.start();
      // Agents may have been at work before.
      atWork.look();
      // A second start without a stop keeps the running timer instead of adding another. Unref
      // lets the process end while the timer is still set.
      sweep ??= setInterval(() => {
        leases.cleanupExpired();
        leases.checkPidLiveness();
        // Not awaited, so a slow check of the socket doesn't hold up the look at the agents.
        void server.assureReachable();
        atWork.look();
      }, sweepIntervalMs).unref();
    },
    stopLocalIpcServer() {
      clearInterval(sweep);
      // Forgetting the timer lets a later start set a new one, as ??= would otherwise keep the
      // cleared one.
      sweep = undefined;
      atWork.stop();
      server.stop();
    },
    dispatchPoolToggle: createPoolSwitch(leases, log),
    releaseRemovedPet(petId) {
      for (const { leaseId, actualTargetPetId } of leases.getExplicitLeaseSnapshots())
        if (actualTargetPetId === petId) leases.release(leaseId);
    },
    releasePinnedPet(petId) {
      // A lease without a requested pet got its pet from the pool. If two sessions have fern, one
      // by name and one from the pool, pinning fern releases the second and leaves the first,
      // whereas releaseRemovedPet releases both.
      for (const { leaseId, actualTargetPetId, requestedPetId } of leases.getExplicitLeaseSnapshots())
        if (actualTargetPetId === petId && requestedPetId === undefined) leases.release(leaseId);
    },
    setConfinementEnabled: confinement.setConfinementEnabled,
    // Takes the handle of a window, such as agent:fern, and not the bare id under which
    // confinement keeps its frames. A handle that yields no pet id has no frame.
    getEffectiveConfinementBounds(petHandle) {
      const petId = petIdOfHandle(petHandle);
      return petId === undefined ? undefined : confinement.getEffectiveConfinementBounds(petId);
    },
    isFocusActionAvailable: () => mac?.isFocusActionAvailable() ?? false,
  };
}
