/** Turns one request line into one answer: each method checks everything it was given before it does anything. */
import { stat } from 'node:fs/promises';
import {
  burrowlyIpcProtocol,
  burrowlyIpcVersion,
  type DesktopStatus,
  type IpcMethod,
  IpcProtocolError,
  type IpcResponse,
  type IpcResult,
  type LeaseSnapshot,
  type ListedPet,
  type PetInstalled,
  type Reaction,
  type Speaker,
  validateReaction,
  validateSayMessage,
} from '@burrowly/client';
import { isRecord } from '../../../protocol/check';
import type { AppState, InstalledPet } from '../../../protocol/state';
import type { AppStateStore, BurrowlyActivity } from '../../app';
import type { DefaultPet, PetMedia } from '../../default-pet';
import { type Log, messageOf } from '../../log';
import { builtInPet } from '../../pets';
import type { AgentsAtWork } from '../at-work';
import { getCurrentDefaultPetWithFallback } from '../leases/effective-default-pet';
import { createStaleLeaseStatus, type LeaseManager, unknownLease } from '../leases/lease-manager';
import type { AgentPets, ShowOptions } from '../session-pets/agent-pets';
import { errorResponse, okResponse, parseIpcRequest } from './envelopes';
import type { Media } from './media';
import {
  validateClientPid,
  validateInstallLocalKind,
  validateInstallLocalPath,
  validateInstallPetId,
  validateLeaseId,
  validateMediaClickUrl,
  validateMediaDurationMs,
  validateMediaPath,
  validateOptionalLeaseId,
  validateRequestedPetId,
  validateSessionNonce,
  validateSpeaker,
} from './request-params';

/**
 * Everything the handler touches comes in through here, mostly as narrow picks of larger objects,
 * so a test or another caller need supply only these members.
 */
export interface LocalIpcRequestHandlerDeps {
  appVersion: string;
  state: Pick<AppStateStore, 'getAppStateSnapshot' | 'recordBurrowlyActivity'>;
  log: Log;
  defaultPet: Pick<
    DefaultPet,
    | 'getDefaultPetPaused'
    | 'isDefaultPetElsewhere'
    | 'isDefaultPetVisible'
    | 'applyExternalPetReaction'
    | 'applyExternalPetSay'
    | 'applyExternalPetShowMedia'
  >;
  agentPets: Pick<AgentPets, 'applyAgentPetReaction' | 'applyAgentPetSay' | 'applyAgentPetShowMedia'>;
  leases: Pick<LeaseManager, 'acquire' | 'get' | 'heartbeat' | 'release'>;
  onLeaseAcquired(
    requestedPetId: string | undefined,
    lease: LeaseSnapshot,
    clientPid?: number,
    agentPid?: number,
  ): void;
  /** That of its session. */
  findLeaseOfAgent(agentPid: number): string | undefined;
  /** Whose session it is. */
  findAgentOf(leaseId: string): number | undefined;
  /** Ends what the session has asked its user. */
  untilAnswered(leaseId: string): AbortSignal;
  /** For what hooks tell, and for agents without a session. */
  atWork: Pick<AgentsAtWork, 'tell' | 'untilAnswered' | 'nameProject'>;
  /** The folder in which a session's agent works, where several are about. */
  nameProjectOf(leaseId: string): string | undefined;
  /** The lease is that of a session without a pet of its own. */
  onDefaultPetReaction(reaction: Reaction, leaseId?: string): void;
  installs: LocalInstallers;
  readMedia(path: string): Promise<Media>;
}

/**
 * A catalog install is asked for by id, so the state is enough. For a folder or zip file the id
 * isn't known beforehand and has to come back with the result.
 */
export interface LocalInstallers {
  installPet(petId: string): Promise<AppState>;
  installPetFromFolderWithResult(path: string): Promise<{ state: AppState; petId: string }>;
  installPetFromZipFileWithResult(path: string): Promise<{ state: AppState; petId: string }>;
}

/**
 * Values straight from the client: nothing about them is known until a validator has seen them.
 */
type Params = Record<string, unknown>;
/**
 * Mapped over IpcMethod, so a method added to the protocol won't compile until it has a handler
 * here with the matching result. Handlers may answer at once or later, as the caller awaits both.
 */
type Methods = {
  [M in IpcMethod]: (params: Params, requestId: string) => IpcResult<M> | Promise<IpcResult<M>>;
};

/** Whose pet a request is for. */
interface Target {
  /**
   * Three cases arise: no lease at all, a lease shown on the default pet (`lease` set, `leaseId`
   * not), and a lease with a pet of its own (both set). Code that picks the pet must test
   * `leaseId`; code that wants to know the session must use `lease`.
   */
  petId: string;
  lease?: LeaseSnapshot;
  /** Set when the pet belongs to the session alone. */
  leaseId?: string;
  /** Who speaks without a session. */
  speaker?: Speaker | undefined;
}

export function createLocalIpcRequestHandler(deps: LocalIpcRequestHandlerDeps) {
  const { appVersion, state, log, defaultPet, agentPets, leases, installs } = deps;

  /** Never fails: every failure becomes an answer. */
  async function handleRawRequest(line: string, token: string): Promise<IpcResponse> {
    // Stays null until the line has been parsed, so a refused line is answered without an id.
    let requestId: string | null = null;
    try {
      const { id, method, params } = parseIpcRequest(line, token);
      requestId = id;
      log.debug('ipc', 'request received', { requestId, method });
      // The await must stay inside the try: without it a rejected method would escape the catch.
      // Params that are no record become an empty object, so required values fail in their
      // validators rather than on reading a property.
      return okResponse(id, await methods[method](isRecord(params) ? params : {}, id));
    } catch (failure) {
      if (failure instanceof Error) log.error('ipc', 'request failed', failure);
      else log.error('ipc', 'request failed', { requestId, error: failure });
      return errorResponse(requestId, failure);
    }
  }

  const methods: Methods = {
    hello: () => ({
      ok: true,
      protocol: burrowlyIpcProtocol,
      protocolVersion: burrowlyIpcVersion,
      appVersion,
    }),

    // Without a lease id this describes the whole desktop. A lease that is no longer known gets a
    // stale status here, not an error as in findTarget, so a client can ask whether its lease
    // still stands.
    status(params) {
      const leaseId = validateOptionalLeaseId(params.leaseId);
      if (leaseId === undefined) return desktopStatus();
      const lease = leases.get(leaseId);
      return lease ? { ok: true, appRunning: true, ...lease } : createStaleLeaseStatus(leaseId);
    },

    'pets.list'() {
      const { pets, preferences } = state.getAppStateSnapshot();
      return { ok: true, pets: pets.installed.map(listedPet), defaultPetId: preferences.defaultPetId };
    },

    async 'pets.install'(params) {
      const petId = validateInstallPetId(params.petId);
      return installedPet(await installs.installPet(petId), petId, 'Pet install did not complete.');
    },

    async 'pets.install-local'(params) {
      const path = validateInstallLocalPath(params.path);
      const kind = validateInstallLocalKind(params.kind);
      // If nothing is there, stat rejects, and the client gets internal_error with the system's
      // message. The two checks below cover a path that exists but is of the wrong kind.
      const found = await stat(path);
      if (kind === 'folder' && !found.isDirectory())
        throw new IpcProtocolError('invalid_params', 'Local pet path must be a folder.');
      if (kind === 'zip' && !found.isFile())
        throw new IpcProtocolError('invalid_params', 'Local pet path must be a zip file.');
      const installed = await (kind === 'folder'
        ? installs.installPetFromFolderWithResult(path)
        : installs.installPetFromZipFileWithResult(path));
      return installedPet(installed.state, installed.petId, 'Local pet install did not complete.');
    },

    // Nothing here may wait: two sessions would get the same pool pet.
    'lease.acquire'(params, requestId) {
      const requestedPetId = validateRequestedPetId(params.requestedPetId);
      const clientPid = validateClientPid(params.clientPid);
      const sessionNonce = validateSessionNonce(params.sessionNonce);
      log.debug('ipc', 'lease acquire requested', { requestId, requestedPetId, clientPid, sessionNonce });
      const lease = leases.acquire(requestedPetId, clientPid, sessionNonce);
      // Told both the pet that was asked for and the lease that was given, before the client has
      // its answer.
      deps.onLeaseAcquired(requestedPetId, lease, clientPid, validateClientPid(params.agentPid));
      return lease;
    },

    'lease.heartbeat'(params, requestId) {
      const leaseId = validateLeaseId(params.leaseId);
      log.debug('ipc', 'lease heartbeat requested', { requestId, leaseId });
      return leases.heartbeat(leaseId);
    },

    'lease.release'(params, requestId) {
      const leaseId = validateLeaseId(params.leaseId);
      log.debug('ipc', 'lease release requested', { requestId, leaseId });
      return leases.release(leaseId);
    },

    'pet.react'(params, requestId) {
      // The validators come first, so a bad value throws before any pet moves.
      const reaction = validateReaction(params.reaction);
      const agentPid = validateClientPid(params.agentPid);
      const target = findTarget(params.leaseId, agentPid, validateSpeaker(params.speaker));
      log.debug('ipc', 'pet react requested', { requestId, reaction, ...leaseFields(target) });
      // The route depends on who speaks: an agent process id goes to atWork, a session with its
      // own pet to that pet, and the rest to the default pet. The process id wins even where a
      // lease was found; the target then still serves the log, the activity record and the answer.
      const { shown, reason } = agentPid
        ? deps.atWork.tell({ agentPid, reaction })
        : target.leaseId
          ? agentPets.applyAgentPetReaction(target.petId, reaction, ofSession(reaction, target))
          : defaultPet.applyExternalPetReaction(reaction, ofSession(reaction, target));
      noteShown('react', reaction, target);
      return { ok: true, reaction, shown, reason, leaseId: target.leaseId };
    },

    async 'pet.showMedia'(params, requestId) {
      const path = validateMediaPath(params.path);
      // The cheap checks run before the file is read, so a bad duration or link costs no work on
      // the picture.
      const wish: Omit<PetMedia, 'mediaPath'> = {
        message: ifGiven(params.message, validateSayMessage),
        reaction: ifGiven(params.reaction, validateReaction),
        durationMs: validateMediaDurationMs(params.durationMs),
        clickUrl: validateMediaClickUrl(params.clickUrl),
      };
      const { path: mediaPath, bytes: mediaBytes } = await deps.readMedia(path);
      const media: PetMedia = { ...wish, mediaPath };
      // Looked up only after the picture is ready, since the lease may have ended or changed
      // during the wait.
      const target = findTarget(params.leaseId);
      const { reaction, durationMs } = media;
      log.debug('ipc', 'pet showMedia requested', {
        requestId,
        reaction,
        mediaBytes,
        durationMs,
        ...leaseFields(target),
      });
      const { shown, reason } = target.leaseId
        ? agentPets.applyAgentPetShowMedia(target.petId, media)
        : defaultPet.applyExternalPetShowMedia(media);
      // Media counts as speech in the activity record, with or without a message.
      noteShown('say', reaction, target);
      return { ok: true, shown, reason, reaction, leaseId: target.leaseId };
    },

    'pet.say'(params, requestId) {
      const message = validateSayMessage(params.message);
      const reaction = ifGiven(params.reaction, validateReaction);
      const agentPid = validateClientPid(params.agentPid);
      const target = findTarget(params.leaseId, agentPid, validateSpeaker(params.speaker));
      // Logs how long the message is, not what it says.
      log.debug('ipc', 'pet say requested', {
        requestId,
        reaction,
        messageLength: message.length,
        ...leaseFields(target),
      });
      // Differs from pet.react in that atWork needs a reaction as well: a message with an agent
      // process id but no reaction goes to the session's pet or the default one.
      const { shown, reason } =
        agentPid && reaction
          ? deps.atWork.tell({ agentPid, reaction, message })
          : target.leaseId
            ? agentPets.applyAgentPetSay(target.petId, message, reaction, ofSession(reaction, target))
            : defaultPet.applyExternalPetSay(message, reaction, ofSession(reaction, target));
      noteShown('say', reaction, target);
      return { ok: true, shown, reason, reaction, leaseId: target.leaseId };
    },
  };

  // If the chosen id is not among the installed pets, the built-in pet is reported instead.
  function desktopStatus(): DesktopStatus {
    const { preferences, pets } = state.getAppStateSnapshot();
    const chosen = pets.installed.find(pet => pet.id === preferences.defaultPetId);
    return {
      ok: true,
      appRunning: true,
      protocolVersion: burrowlyIpcVersion,
      appVersion,
      // A broken choice is reported as it is, so that the agent can tell the user.
      defaultPet: listedPet(chosen ?? builtInPet),
      paused: defaultPet.getDefaultPetPaused(),
      defaultPetVisible: defaultPet.isDefaultPetVisible(),
      defaultPetElsewhere: defaultPet.isDefaultPetElsewhere(),
      openDefaultPetOnLaunch: preferences.openDefaultPetOnLaunch,
      speechBubblesEnabled: preferences.speechBubblesEnabled,
    };
  }

  // An explicit lease id comes first, then the lease of the agent's process, where `agentPid` goes
  // before the speaker's pid. With neither, the request is for the default pet, and only then is
  // the speaker kept, as a lease already says who is talking.
  function findTarget(givenLeaseId: unknown, agentPid?: number, speaker?: Speaker): Target {
    const pid = agentPid ?? speaker?.pid;
    const leaseId = validateOptionalLeaseId(givenLeaseId) ?? (pid ? deps.findLeaseOfAgent(pid) : undefined);
    if (leaseId === undefined)
      return { petId: getCurrentDefaultPetWithFallback(state.getAppStateSnapshot()).pet.id, speaker };
    const lease = leases.get(leaseId);
    // A lease that has ended is an error, not a reason to fall back: otherwise a session's words
    // would turn up on the default pet unnoticed.
    if (!lease) throw unknownLease();
    // Only an explicit lease has a pet to itself. For other kinds `leaseId` stays empty, which
    // sends the request to the default pet, while `lease` still names the session.
    return {
      petId: lease.actualTargetPetId,
      lease,
      leaseId: lease.targetKind === 'explicit' ? leaseId : undefined,
    };
  }

  // Tells the pet whose words these are. A lease takes precedence, then a speaker without one;
  // with neither the result is empty and the request stays anonymous.
  function ofSession(
    reaction: Reaction | undefined,
    { lease, speaker }: Target,
  ): Pick<ShowOptions, 'project' | 'session' | 'speaker' | 'signal'> {
    if (!lease) return speaker ? ofSpeaker(reaction, speaker) : {};
    // Only `waiting` puts a question to the user, so only then is there a signal to end it. The
    // lease id stands in as speaker when no agent process is known.
    const signal = reaction === 'waiting' ? deps.untilAnswered(lease.leaseId) : undefined;
    return {
      project: deps.nameProjectOf(lease.leaseId),
      session: lease.leaseId,
      speaker: deps.findAgentOf(lease.leaseId) ?? lease.leaseId,
      ...(signal && { signal }),
    };
  }

  // Terminal 0 speaks as the process itself: pid 4120 gives session `4120/0`, speaker 4120 and a
  // project name. Terminal 2 gives `4120/2` as both session and speaker, without a project.
  function ofSpeaker(reaction: Reaction | undefined, { pid, terminal }: Speaker) {
    const session = `${pid}/${terminal}`;
    return {
      session,
      ...(terminal === 0 ? { speaker: pid, project: deps.atWork.nameProject(pid) } : { speaker: session }),
      ...(reaction === 'waiting' && { signal: deps.atWork.untilAnswered(pid) }),
    };
  }

  /** The pet has shown it already, so a failure to count it stays in the log. */
  function noteShown(
    kind: BurrowlyActivity['kind'],
    reaction: Reaction | undefined,
    { petId, lease, leaseId }: Target,
  ): void {
    // Skipped for a session with its own pet. Otherwise the lease id is passed along if there is
    // one, so that the reaction can be tied to its session.
    if (reaction && !leaseId) deps.onDefaultPetReaction(reaction, lease?.leaseId);
    try {
      state.recordBurrowlyActivity({ kind, reaction, petId, surface: leaseId ? 'agent' : 'default' });
    } catch (failure) {
      log.debug('ipc', 'activity record failed', { error: messageOf(failure), kind, reaction, petId });
    }
  }

  return handleRawRequest;
}

/**
 * Only a missing value is let through. A null counts as given and goes to the validator.
 */
const ifGiven = <T>(value: unknown, validate: (value: unknown) => T): T | undefined =>
  value === undefined ? undefined : validate(value);

/**
 * Picks out just these fields, so the rest of an installed pet's record isn't sent to clients.
 * `broken` may be absent, which is reported as false.
 */
const listedPet = ({ id, displayName, builtIn, broken }: InstalledPet): ListedPet => ({
  id,
  displayName,
  builtIn,
  broken: broken === true,
});

/**
 * Without a lease this is undefined, and spreading that into a log entry adds nothing. It reads
 * the id from `lease`, so sessions shown on the default pet are logged as well.
 */
const leaseFields = ({ petId, lease }: Target) =>
  lease && { leaseId: lease.leaseId, targetKind: lease.targetKind, actualPetId: petId };

/**
 * Judges success by the resulting state: unless the pet is now in the installed list, the client
 * gets install_failed, even though the installer itself didn't throw.
 */
function installedPet(state: AppState, petId: string, complaint: string): PetInstalled {
  const pet = state.pets.installed.find(({ id }) => id === petId);
  if (!pet) throw new IpcProtocolError('install_failed', complaint);
  return { ok: true, petId, displayName: pet.displayName, installed: true };
}
