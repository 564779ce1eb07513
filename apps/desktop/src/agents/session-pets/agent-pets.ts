/**
 * The pets that belong to agent sessions. A pet stands in one window, however many sessions share it, from its first
 * lease to its last. One that the user closed stays away until then.
 */
import { isBusyReaction, type Reaction } from '@burrowly/client';
import type { AppStateStore, PetOwner } from '../../app';
import type { PetApplyResult, PetMedia } from '../../default-pet';
import { type Log, messageOf } from '../../log';
import { clampIntoTerminal, defaultPetWindowSize, type Motion, samePoint } from '../../motion';
import {
  createPetTransientPolicy,
  createPetTransientPresentation,
  createSeenTime,
  type PetContent,
  type PetStatus,
  type PetTransientDisplay,
  type PetTransientPresentation,
  type PetWindows,
} from '../../pet-window';
import type { DesktopWindow, Point, Rect } from '../../platform';
import type { Confinement } from '../terminals/confinement';

const cascadeStep = { x: 36, y: 24 };

/** Its name among all that move: a bare id could be "default", which is the user's own pet. */
const handlePrefix = 'agent:';
export const agentPetHandle = (petId: string): string => handlePrefix + petId;
export const petIdOfHandle = (petHandle: string): string | undefined =>
  petHandle.startsWith(handlePrefix) ? petHandle.slice(handlePrefix.length) : undefined;

export interface AgentPetApplyResult extends Omit<PetApplyResult, 'reason'> {
  /** The user closed the session's pet, or has paused all. */
  reason?: 'dismissed' | 'paused';
}

export interface ShowOptions
  extends Pick<PetTransientDisplay, 'project' | 'agentPid' | 'session' | 'speaker'> {
  /** The words end with it. */
  signal?: AbortSignal;
}

export interface AgentPets extends PetOwner {
  /** At a pet's first lease. */
  showAgentPet(petId: string): void;
  /** After its last. */
  clearAgentPetLeaseState(petId: string): void;
  /** The user closed it while it had sessions, and they still go on. */
  isDismissed(petId: string): boolean;
  applyAgentPetReaction(petId: string, reaction: Reaction, options?: ShowOptions): AgentPetApplyResult;
  applyAgentPetSay(
    petId: string,
    message: string,
    reaction?: Reaction,
    options?: ShowOptions,
  ): AgentPetApplyResult;
  applyAgentPetShowMedia(petId: string, media: PetMedia): AgentPetApplyResult;
  /** What its agents are at, until they are at something else. */
  setAgentPetWork(petId: string, work: PetStatus | undefined, onDismissed?: () => void): void;
  /** Puts a pet back inside the terminal that holds it. False: none does. */
  repositionConfinedPet(petId: string): boolean;
}

export interface AgentPetDeps {
  state: AppStateStore;
  log: Log;
  motion: Motion;
  petWindows: PetWindows;
  confinement: Confinement;
  openExternalUrl(url: string): Promise<void>;
  arePetsPaused(): boolean;
  isSomebodyThere?: (() => Promise<boolean>) | undefined;
  /** Absent where the system lets nobody raise another program's window. */
  focusTerminalWindow: ((terminalPid: number) => Promise<boolean>) | undefined;
}

interface AgentPet {
  presentation: PetTransientPresentation;
  window?: DesktopWindow | undefined;
  /** Until its terminal is found: where it stands on the desktop, and where it would if nobody else did. */
  beforeTerminal?: { stands: Point; wanted: Point } | undefined;
  isDismissed: boolean;
  /** It began while pets were paused, and appears when they go on. */
  isLate?: boolean;
  /** Its last session has ended, and people still look at what it made of that. */
  isLeaving: boolean;
}

export function createAgentPets(deps: AgentPetDeps): AgentPets {
  const { state, log, motion, petWindows, confinement } = deps;
  const { screens, company, roaming } = motion;
  const policy = createPetTransientPolicy(() => state.getAppStateSnapshot().preferences);
  const pets = new Map<string, AgentPet>();
  /** Paused pets show no status. */
  const time = createSeenTime(words => words !== 'status' || !deps.arePetsPaused(), deps.isSomebodyThere);

  function petOf(petId: string): AgentPet {
    const known = pets.get(petId);
    if (known) return known;
    const pet: AgentPet = {
      isDismissed: false,
      isLeaving: false,
      presentation: createPetTransientPresentation({
        policy,
        time,
        onRenderNeeded: () => render(petId, pet),
        onReactionIdle: () => pet.window && petWindows.setPetReactionState(pet.window, 'idle'),
      }),
    };
    pets.set(petId, pet);
    return pet;
  }

  function contentOf({ presentation }: AgentPet): PetContent {
    const { reaction: badge, ...status } = presentation.getHeading() ?? {};
    const dismissToken = presentation.getDismissToken();
    return { display: presentation.getDisplay(), badge, ...status, dismissToken };
  }

  function render(petId: string, pet: AgentPet): void {
    if (pet.isLeaving && !pet.presentation.getDisplay()) leave(petId, pet);
    else if (pet.window) petWindows.loadExplicitPetContent(pet.window, petId, contentOf(pet));
  }

  // The windows

  function show(petId: string): boolean {
    const pet = petOf(petId);
    pet.isLate = !pet.window && deps.arePetsPaused();
    if (pet.isLate) return false;
    if (pet.isDismissed) {
      log.info('pet.agent', 'show skipped', { petId, reason: 'dismissed' });
      return false;
    }
    pet.window ??= openWindow(petId, pet);
    log.info('pet.agent', 'show requested', {
      petId,
      windowId: pet.window.id,
      visible: pet.window.isVisible(),
    });
    if (pet.window.isMinimized()) pet.window.restore();
    repositionConfinedPet(petId);
    petWindows.showPetWindowInactive(pet.window);
    roaming.registerRoamingPet(agentPetHandle(petId), () => pet.window);
    return true;
  }

  function openWindow(petId: string, pet: AgentPet): DesktopWindow {
    const installed = state.getAppStateSnapshot().pets.installed.find(({ id }) => id === petId);
    if (!installed) throw new Error(`Installed pet is unavailable: ${petId}`);
    // Its agent may have gone on while the program started anew.
    const last = motion.findOnlyPlace(agentPetHandle(petId));
    const terminal = confinement.getEffectiveConfinementBounds(petId);
    const wanted = last ? screens.findAgain(last) : firstPosition(terminal);
    const position = last ? wanted : company.findRoom(wanted, terminal);
    pet.beforeTerminal = terminal ? undefined : { stands: position, wanted };
    const window = petWindows.createAgentPetWindow({
      petId,
      displayName: installed.displayName,
      position,
      content: contentOf(pet),
      onCloseRequested: () => dismiss(petId, pet),
      onBubbleDismissed: token => dismissBubble(petId, pet, token),
      ...(deps.focusTerminalWindow && { onFocusSessionWindow: () => focusTerminal(petId) }),
    });
    window.on('closed', () => {
      if (pet.window !== window) return;
      log.info('pet.agent', 'closed', { petId, windowId: window.id });
      forgetWindow(petId, pet);
    });
    motion.keepPlace(window, position, agentPetHandle(petId));
    log.info('pet.agent', 'created', { petId, windowId: window.id, position });
    return window;
  }

  /** Each further pet stands a little up and to the left of the one before. */
  function firstPosition(terminal: Rect | undefined): Point {
    const { width, height } = defaultPetWindowSize;
    const corner = terminal
      ? {
          x: terminal.x + Math.max(0, (terminal.width - width) / 2),
          y: terminal.y + Math.max(0, terminal.height - height),
        }
      : screens.getDefaultPetInitialPosition();
    const step = [...pets.values()].filter(({ window }) => window).length + 1;
    const position = { x: corner.x - cascadeStep.x * step, y: corner.y - cascadeStep.y * step };
    return terminal
      ? clampIntoTerminal(position, defaultPetWindowSize, terminal)
      : screens.clampToVisibleWorkArea(position);
  }

  function forgetWindow(petId: string, pet: AgentPet): void {
    // First of all, so that nothing moves a window that is gone.
    roaming.unregisterRoamingPet(agentPetHandle(petId));
    pet.window = undefined;
    pet.presentation.reset();
  }

  function closeWindow(petId: string, pet: AgentPet): void {
    const { window } = pet;
    forgetWindow(petId, pet);
    if (!window) return;
    log.info('pet.agent', 'close requested', { petId, windowId: window.id });
    petWindows.leavePetWindow(window);
  }

  function leave(petId: string, pet: AgentPet): void {
    confinement.clearConfinementState(petId);
    motion.forgetPlace(agentPetHandle(petId));
    closeWindow(petId, pet);
    pets.delete(petId);
  }

  function dismiss(petId: string, pet: AgentPet): void {
    log.info('pet.agent', 'dismiss requested', { petId });
    if (pet.isLeaving) {
      leave(petId, pet);
      return;
    }
    pet.isDismissed = true;
    closeWindow(petId, pet);
  }

  function repositionConfinedPet(petId: string): boolean {
    const terminal = confinement.getEffectiveConfinementBounds(petId);
    const pet = pets.get(petId);
    if (!terminal || !pet?.window) return false;
    const { window, beforeTerminal } = pet;
    const stands = motion.engine.belongingPlaceOf(window);
    // Whoever was in its way on the desktop may not be in the terminal, where lines begin on the left.
    const from = beforeTerminal && samePoint(stands, beforeTerminal.stands) ? beforeTerminal.wanted : stands;
    pet.beforeTerminal = undefined;
    const move = company.putBack(window, clampIntoTerminal(from, defaultPetWindowSize, terminal), terminal);
    if (move) log.debug('pet.agent', 'reposition confined', { petId, ...move });
    return true;
  }

  function focusTerminal(petId: string): void {
    const terminalPid = confinement.getConfinementState(petId)?.terminalOwnerPid;
    if (terminalPid)
      deps
        .focusTerminalWindow?.(terminalPid)
        .catch(error =>
          log.debug('pet.agent', 'focus session window failed', { petId, error: messageOf(error) }),
        );
  }

  // What they show

  function apply(petId: string, display: PetTransientDisplay, signal?: AbortSignal): AgentPetApplyResult {
    const { presentation } = petOf(petId);
    if (deps.arePetsPaused()) {
      presentation.keepStatusOf(display, signal);
      return { shown: false, reason: 'paused' };
    }
    // Plain words end a status that an earlier request left.
    if (!display.reaction) presentation.clearStatusBadge(display.session);
    presentation.setDisplay(display, signal);
    return show(petId) ? { shown: true } : { shown: false, reason: 'dismissed' };
  }

  function dismissBubble(petId: string, pet: AgentPet, token: string): void {
    const { matched, display } = pet.presentation.dismiss(token);
    if (!matched) return;
    if (display?.clickUrl)
      deps
        .openExternalUrl(display.clickUrl)
        .catch(error =>
          log.debug('pet.agent', 'media bubble click open failed', { petId, error: messageOf(error) }),
        );
    render(petId, pet);
  }

  const isInstalled = (petId: string): boolean =>
    state.getAppStateSnapshot().pets.installed.some(({ id }) => id === petId);

  function hasLastWords({ presentation }: AgentPet): boolean {
    const display = presentation.getDisplay();
    return display !== undefined && !(display.reaction && isBusyReaction(display.reaction));
  }

  function refresh(petId?: string): void {
    time.changed();
    for (const [id, pet] of pets) {
      if (petId !== undefined && id !== petId) continue;
      if (pet.isLate) show(id);
      else render(id, pet);
    }
  }

  return {
    showAgentPet(petId) {
      const pet = pets.get(petId);
      if (pet?.isLeaving) {
        pet.isLeaving = false;
        confinement.clearConfinementState(petId);
      }
      show(petId);
    },
    clearAgentPetLeaseState(petId) {
      const pet = pets.get(petId);
      if (!pet) return;
      log.info('pet.agent', 'lease state cleared', { petId, wasDismissed: pet.isDismissed });
      // An agent may end right after its work, and nobody would see how that went.
      pet.isLeaving = pet.window !== undefined && isInstalled(petId) && hasLastWords(pet);
      if (!pet.isLeaving) leave(petId, pet);
    },
    isDismissed: petId => pets.get(petId)?.isDismissed ?? false,
    applyAgentPetReaction: (petId, reaction, { signal, ...more } = {}) =>
      apply(petId, { reaction, ...more }, signal),
    applyAgentPetSay: (petId, message, reaction, { signal, ...more } = {}) =>
      apply(petId, { message, ...more, ...(reaction && { reaction }) }, signal),
    applyAgentPetShowMedia: (petId, { durationMs, ...media }) =>
      apply(petId, { ...media, displayDurationMs: durationMs }),
    setAgentPetWork: (petId, ...work) => pets.get(petId)?.presentation.setWork(...work),
    repositionConfinedPet,
    refresh,
    reclamp(reason) {
      for (const [petId, { window }] of pets) {
        // A terminal at the top of the screen holds its pet partly above it.
        if (!window || repositionConfinedPet(petId)) continue;
        const move = company.putBack(window);
        if (move) log.info('pet.agent', 'reclamp position', { petId, windowId: window.id, ...move });
      }
      // The shape for their clicks depends on the display's scale.
      if (reason === 'display-metrics-changed') refresh();
    },
    close() {
      log.info('pet.agent', 'close all requested', { pets: pets.size });
      for (const [petId, pet] of pets) closeWindow(petId, pet);
      petWindows.closeSpareWindows();
    },
  };
}
