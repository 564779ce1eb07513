/**
 * LAN mode: the pets of an office visit its machines. One of them is the server, and says where each pet is; every machine
 * reports where its pets stand, and shows or hides them as the answer says.
 */
import type { VisitEdge, VisitProblem, VisitState, VisitStatusSnapshot } from '../../protocol/visits';
import type { AppStateStore, PetOwner } from '../app';
import type { DefaultPet } from '../default-pet';
import { t } from '../i18n';
import { type Log, messageOf } from '../log';
import type { Motion } from '../motion';
import type { PetWindows } from '../pet-window';
import type { DesktopWindow } from '../platform';
import { resolveVisitAuthConfig, type VisitAuthConfig } from './auth';
import { readVisitConfiguration, type VisitConfiguration } from './configuration';
import { connectToVisitServer, type VisitConnection } from './connection';
import { countVisitTopologyLinks, validateVisitTopology } from './contract';
import { VisitCoordinator } from './coordinator';
import { HttpError } from './post-json';
import { startVisitServer } from './server';
import { getVisitStatusSnapshot } from './status';
import { getVisitRetryDelayMs, missesBeforeHiding, shortenVisitTimes } from './times';
import { createVisitors } from './visitors';
import { isInCompany, planLanWorkActivities } from './work';

/** It hears of the pet with its first one, and shows it before the next. */
const reportsUntilSeen = 2;

/** Closing ends LAN mode. */
export interface Visits extends PetOwner {
  /** Settles whether there is LAN mode, before anybody asks where the default pet is. */
  initializeVisitController(): void;
  startVisitController(): void;
  /** Whether the default pet is elsewhere. Without a server for long, nobody else has it any more. */
  isDefaultPetVisiting(): boolean;
  /** Its user wants the default pet here, for good. */
  callDefaultPetHome(): void;
  /**
   * An agent needs the default pet. One that all share stays with whoever has it. Answers whether the pet comes, but has yet to
   * say goodbye elsewhere.
   */
  callDefaultPetToWork(): boolean;
  getVisitStatusSnapshot(): VisitStatusSnapshot;
}

export interface VisitsDeps {
  userDataPath: string;
  environment: NodeJS.ProcessEnv;
  log: Log;
  state: AppStateStore;
  motion: Motion;
  petWindows: PetWindows;
  defaultPet: DefaultPet;
  /** How many times faster than usual everything happens. */
  haste?: number;
}

export function createVisits(deps: VisitsDeps): Visits {
  const { userDataPath, environment, log, state, motion, defaultPet } = deps;
  const times = shortenVisitTimes(deps.haste ?? 1);
  const visitors = createVisitors(deps);
  const end = new AbortController();
  const preferences = () => state.getAppStateSnapshot().preferences;

  let coordinator = new VisitCoordinator(times);
  let configuration: VisitConfiguration | undefined;
  let localHost = '';
  /** From the start on. */
  let server!: VisitConnection;
  let multiPetEnabled = false;
  let lastAnswer: VisitState | undefined;
  /** Failures in a row. With the first one, the last answer may be out of date. */
  let missedPolls = 0;
  let problem: VisitProblem | null = null;
  let lastPollWarningAt = 0;
  /** Until the server knows that the default pet is wanted here. */
  let isCalledHome = false;
  /** To whom the pet that all share has just gone, and the reports in which that machine hasn't shown it. */
  let sentTo: { host: string; unseenAt: Set<number> } | undefined;
  /** While nothing is under way. */
  let nextPoll: NodeJS.Timeout | undefined;
  const seenSequences = new Map<string, number>();
  const pendingReturns = new Map<string, NodeJS.Timeout>();

  const currentState = () => (missedPolls === 0 ? lastAnswer : undefined);
  const ownPetIn = ({ pets }: VisitState) => pets.find(({ ownerHost }) => ownerHost === localHost);
  /** What the own pet says of a machine that has just sent it home. */
  function whyHome(state: VisitState): string | undefined {
    const { unknownTo, unseenBy } = ownPetIn(state) ?? {};
    if (unknownTo) return t('lan.unknownThere', { host: unknownTo });
    return unseenBy && t('lan.unseenThere', { host: unseenBy });
  }
  const isHere = (state: VisitState) =>
    (multiPetEnabled ? ownPetIn(state)?.currentHost : state.currentHost) === localHost;

  const isVisiting = () =>
    !isCalledHome && missedPolls < missesBeforeHiding && lastAnswer !== undefined && !isHere(lastAnswer);

  // What the server is told

  const register = (withPet = multiPetEnabled) =>
    server.post('/register', {
      host: localHost,
      position: defaultPet.getDefaultPetVisitPosition() ?? null,
      ...(withPet && { petId: preferences().defaultPetId }),
    });

  async function fetchDefaultPet(): Promise<VisitState> {
    // The server leaves a pet where it visits, unless it has forgotten that one. And nobody claims the other unheard.
    await register(false);
    return multiPetEnabled ? register() : server.post('/claim', { host: localHost });
  }

  async function reportPositions(): Promise<VisitState> {
    const known = currentState();
    const position = defaultPet.getDefaultPetVisitPosition() ?? null;
    if (!multiPetEnabled) {
      const edge = mayLeave(defaultPet.getDefaultPetWindow(), motion.crossings.detectEdge);
      // A hidden one isn't away from the edges: it would leave as soon as it is shown there.
      const seenAt = defaultPet.isDefaultPetVisible() ? position : null;
      return server.post('/position', { host: localHost, position: seenAt, edge });
    }
    let answer = await server.post('/position', { host: localHost, position, edge: null });
    for (const { ownerHost, currentHost } of known?.pets ?? []) {
      const window =
        ownerHost === localHost ? defaultPet.getDefaultPetWindow() : visitors.getVisitingPetWindow(ownerHost);
      if (currentHost !== localHost || !window) continue;
      const report = (edge: VisitEdge | null) =>
        server.post('/position', {
          host: localHost,
          position: motion.screens.readWindowPosition(window),
          edge,
          ownerHost,
        });
      answer = await report(null);
      // Only now the server lets one go that has just come.
      const edge = mayLeave(window, motion.crossings.takeEdgeOfHand);
      if (edge) answer = await report(edge);
    }
    // The server forgets the pet of a machine that was silent. And who chooses another one wants to see it.
    return ownPetIn(answer)?.petId === preferences().defaultPetId ? answer : fetchDefaultPet();
  }

  const isInUse = (window: DesktopWindow) =>
    window === defaultPet.getDefaultPetWindow() && defaultPet.getDefaultPetPanelState() !== 'collapsed';

  /** Nobody finds a hidden pet on another screen, nor does one walk away from somebody who writes to it. */
  function mayLeave(window: DesktopWindow | undefined, edgeOf: (window: DesktopWindow) => VisitEdge | null) {
    const edge = window && !isInUse(window) ? edgeOf(window) : null;
    return window?.isVisible() ? edge : null;
  }

  async function pollVisitServer(): Promise<void> {
    nextPoll = undefined;
    const isRegistered = server.hasSession();
    const wasCalled = isCalledHome;
    try {
      const report = wasCalled ? fetchDefaultPet : isRegistered ? reportPositions : register;
      let answer = await report().catch(error => {
        // A restarted server knows nobody. The next poll may be far away.
        if (!isRegistered || server.hasSession()) throw error;
        return register();
      });
      // Whoever shared a pet with machines that have their own would often have none, and take in no visitor.
      if (!multiPetEnabled && answer.pets.length > 0) {
        multiPetEnabled = true;
        answer = await register();
      }
      applyVisitState(answer);
    } catch (error) {
      if (!end.signal.aborted) missed(error, isRegistered);
    }
    const isJustCalled = isCalledHome && !wasCalled && missedPolls === 0;
    scheduleVisitPoll(isJustCalled ? 0 : getVisitRetryDelayMs(missedPolls, times));
  }

  function missed(error: unknown, wasRegistered: boolean): void {
    missedPolls++;
    const found = problemOf(error);
    // A machine that starts again finds its own name taken for a while.
    problem = found === 'name' && missedPolls <= missesBeforeHiding ? null : found;
    const fields = { error: messageOf(error), missedPolls };
    const now = Date.now();
    if (!wasRegistered) log.warn('app', 'lan register failed', fields);
    else if (now - lastPollWarningAt >= times.warningIntervalMs) {
      lastPollWarningAt = now;
      log.warn('app', 'lan poll failed', { ...fields, nextPollMs: getVisitRetryDelayMs(missedPolls, times) });
    }
    if (missedPolls !== missesBeforeHiding) return;
    visitors.syncVisitingPets(localHost, []);
    // Nobody else shows it any more.
    if (multiPetEnabled) bringHome();
    // Once: whoever is away from the office for longer may want a pet all the same.
    else if (!isCalledHome) defaultPet.hideDefaultPetForVisit();
  }

  function scheduleVisitPoll(delayMs: number): void {
    if (!end.signal.aborted) nextPoll = setTimeout(pollVisitServer, delayMs).unref();
  }

  function pollSoon(): void {
    if (!nextPoll) return;
    clearTimeout(nextPoll);
    scheduleVisitPoll(0);
  }

  function callHome(): void {
    const now = currentState();
    // The one that all share is claimed even then, so that it doesn't leave over the edge at which it was hidden.
    const isHome = multiPetEnabled && now && isHere(now);
    if (isCalledHome || !configuration || isHome) return;
    // A program that starts shows its pet. Who has the one that all share, is for the server to say.
    const hasTried = lastAnswer !== undefined || missedPolls > 0;
    if (!multiPetEnabled && !hasTried) return;
    isCalledHome = true;
    pollSoon();
  }

  /** Before the server answers. */
  function bringHome(): void {
    callHome();
    if (isCalledHome) defaultPet.showDefaultPetForVisit();
  }

  // What it answers

  /** Nobody may have it on their screen: its new host can have put all pets away. */
  function fetchUnseenPet(state: VisitState, hostBefore: string | null | undefined): void {
    const { currentHost, clients } = state;
    if (currentHost === null || currentHost === localHost) return;
    if (hostBefore === localHost) sentTo = { host: currentHost, unseenAt: new Set() };
    const there = clients.find(({ host }) => host === currentHost);
    if (there?.host !== sentTo?.host || there?.position) sentTo = undefined;
    if (!there || !sentTo) return;
    sentTo.unseenAt.add(there.lastSeen);
    if (sentTo.unseenAt.size > reportsUntilSeen) callHome();
  }

  function applyVisitState(state: VisitState): void {
    if (end.signal.aborted) return;
    const hostBefore = lastAnswer?.currentHost;
    const wasAway = isVisiting();
    const reasonBefore = lastAnswer && whyHome(lastAnswer);
    lastAnswer = state;
    // Nobody expects any more that it leaves.
    const window = defaultPet.getDefaultPetWindow();
    if (window && missedPolls >= missesBeforeHiding) motion.crossings.takeEdgeOfHand(window);
    missedPolls = 0;
    problem = null;
    const before = state.clients.find(({ host }) => host === hostBefore && host !== localHost);
    if (isHere(state)) isCalledHome = false;
    if (isHere(state) || isCalledHome)
      defaultPet.showDefaultPetForVisit(multiPetEnabled ? undefined : before?.position);
    else defaultPet.hideDefaultPetForVisit();
    if (!multiPetEnabled) {
      fetchUnseenPet(state, hostBefore);
      if (!isHere(state) || !sentTo) return;
      defaultPet.applyExternalPetSay(t('lan.unseenThere', { host: sentTo.host }));
      sentTo = undefined;
      return;
    }
    const reason = whyHome(state);
    // It may be back before anybody here has heard that it left.
    if (reason && (wasAway || reason !== reasonBefore)) defaultPet.applyExternalPetSay(reason);
    // Their owners would have no pet at all.
    for (const ownerHost of visitors.syncVisitingPets(localHost, state.pets))
      if (!pendingReturns.has(ownerHost)) scheduleReturn(ownerHost, 0);
    applyVisitWorkActivities(state);
  }

  function applyVisitWorkActivities(state: VisitState): void {
    for (const [ownerHost, timer] of pendingReturns)
      if (!visitorIn(state, ownerHost)) {
        clearTimeout(timer);
        pendingReturns.delete(ownerHost);
      }
    const { observed, departures } = planLanWorkActivities(
      localHost,
      state,
      seenSequences,
      times.longestCallMs,
    );
    for (const { ownerHost, sequence } of observed) seenSequences.set(ownerHost, sequence);
    for (const { ownerHost, sequence } of departures) {
      if (pendingReturns.has(ownerHost)) continue;
      if (!visitors.applyVisitingPetSay(ownerHost, t('lan.backToWork'), 'running')) continue;
      const fields = { ownerHost, host: localHost, sequence };
      log.info('pet.agent', 'lan visiting pet preparing work return', fields);
      scheduleReturn(ownerHost, times.farewellMs);
    }
  }

  const visitorIn = ({ pets }: VisitState, ownerHost: string) =>
    pets.find(pet => pet.ownerHost === ownerHost && pet.currentHost === localHost);

  function scheduleReturn(ownerHost: string, delayMs: number): void {
    const sequence = lastAnswer && visitorIn(lastAnswer, ownerHost)?.activity?.sequence;
    const isStillCalled = () => {
      const now = currentState();
      const visitor = now && visitorIn(now, ownerHost);
      return visitor !== undefined && visitor.activity?.sequence === sequence;
    };
    const timer = setTimeout(async () => {
      try {
        const answer = await server.post('/return', {
          host: localHost,
          ownerHost,
          reason: visitors.whyUnseen(ownerHost),
        });
        pendingReturns.delete(ownerHost);
        applyVisitState(answer);
      } catch (error) {
        pendingReturns.delete(ownerHost);
        if (end.signal.aborted) return;
        log.warn('app', 'lan work return failed', { ownerHost, error: messageOf(error) });
        if (isStillCalled()) scheduleReturn(ownerHost, times.pollMs);
      }
    }, delayMs).unref();
    pendingReturns.set(ownerHost, timer);
  }

  return {
    initializeVisitController() {
      const found = readVisitConfiguration(environment, log);
      if (found.mode === 'off') return;
      configuration = found;
      ({ localHost, multiPetEnabled } = found);
      motion.crossings.openEdges({
        areOpenTo: window => !isInUse(window) && (currentState()?.clients.length ?? 0) > 1,
        reached: pollSoon,
      });
    },

    startVisitController() {
      if (!configuration) return;
      const { mode, port, serverUrl, topology } = configuration;
      const serverMode = mode === 'server';
      let auth: VisitAuthConfig;
      try {
        auth = resolveVisitAuthConfig(userDataPath, environment, { serverMode });
      } catch (error) {
        log.error('app', 'lan token unavailable', error);
        return;
      }
      const { token } = auth;
      const { signal } = end;
      server = connectToVisitServer({ serverUrl, token, timeoutMs: times.requestTimeoutMs, signal });
      coordinator = new VisitCoordinator({ ...times, topology });
      const issues = validateVisitTopology(topology);
      for (const issue of issues) log.warn('app', 'lan topology issue', { ...issue });

      if (serverMode) {
        if (auth.insecure) {
          const risk = 'local_network_hosts_can_control_pet';
          log.warn('app', 'lan server started with explicit insecure auth', { risk });
        }
        // The log keeps every field to itself that is called after a token.
        if (auth.source === 'generated') log.info('app', 'lan token generated', { endsWith: auth.tokenHint });
        startVisitServer({
          coordinator,
          port,
          token,
          userDataPath,
          log,
          times,
          signal,
          listens: pollVisitServer,
          fails() {
            problem = 'port';
          },
        });
      } else if (token === null && !auth.insecure) {
        problem = 'token';
        log.warn('app', 'lan client has no token', { hint: 'set_BURROWLY_LAN_TOKEN_to_match_server' });
      } else void pollVisitServer();

      log.info('app', 'lan controller started', {
        mode,
        serverUrl,
        localHost,
        port,
        auth: token === null ? 'none' : 'token',
        authSource: auth.source,
        topologyHosts: topology.size,
        topologyLinks: countVisitTopologyLinks(topology),
        topologyIssues: issues.length,
      });
    },

    isDefaultPetVisiting: isVisiting,
    callDefaultPetHome: callHome,
    callDefaultPetToWork() {
      if (!multiPetEnabled || !isVisiting() || defaultPet.getDefaultPetPaused()) return false;
      const now = currentState();
      if (!now || !isInCompany(now, localHost)) {
        bringHome();
        return false;
      }
      server.post('/activity', { ownerHost: localHost, kind: 'work' }).then(applyVisitState, error => {
        log.warn('app', 'lan work activity publish failed', { error: messageOf(error) });
        bringHome();
      });
      return true;
    },

    getVisitStatusSnapshot: () =>
      getVisitStatusSnapshot(deps, coordinator, { problem, hasJoined: currentState() !== undefined }),

    refresh: visitors.refresh,
    reclamp: visitors.reclamp,
    close() {
      end.abort();
      clearTimeout(nextPoll);
      for (const timer of pendingReturns.values()) clearTimeout(timer);
      visitors.close();
    },
  };
}

function problemOf(error: unknown): VisitProblem {
  const status = error instanceof HttpError ? error.status : undefined;
  return status === 401 ? 'token' : status === 403 ? 'name' : 'server';
}
