/** Keeps the one state document in memory and on disk, always the same and always valid. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { ActivityCounters, AppState } from '../../../protocol/state';
import { openStoreFile } from '../../files';
import type { Log } from '../../log';
import { createPetFolders } from '../../pets';
import { acquireStartupInstallLock } from '../install-lock';
import { resolveStartupLastSeenWhatsNewVersion } from '../whats-new';
import { addActivity } from './activity';
import { asFound, createDefaultState, normalizeState } from './document';
import { createPetFilesCheck } from './installed-pets';

/** Counters change with every reaction of an agent, so they are written together. */
const activitySaveDelayMs = 10_000;

/** How soon a pet is back whose files were away, and settings that others have changed. */
const lookAgainMs = 5000;

export interface StateKeeperDeps {
  userDataPath: string;
  appVersion: string;
  log: Log;
  /** Not by an operation of this program: pets' files are back, or others have written the state file. */
  changedOutside?(before: AppState): void;
}

export interface StateKeeper {
  readonly path: string;
  load(): void;
  releaseLock(): void;
  /** False where the stored document can't be read: it may be whole, so it is left alone until it can. */
  keepsChanges(): boolean;
  /** The current document, which is never changed in place. */
  state(): AppState;
  /** The same as it is written down, without what a look at the pets' files has found. Changes are made to this one. */
  stored(): AppState;
  /** Puts parts of the document in place of the old ones. On disk when it returns; on a failure nothing changed. */
  change(part: Partial<Record<keyof AppState, unknown>>): void;
  /** Its files can't be read now, as whoever needed them has noticed. It is tried again soon. */
  missPet(petId: string, reason: string): void;
  /** As far as a glance tells. */
  hasSoundFiles(petId: string): boolean;
  /** Counters are on disk within some ten seconds. */
  count(activity: ActivityCounters): void;
  /** Writes counters that are still waiting. Never fails, since it is for the end of the program. */
  flush(): void;
}

export function createStateKeeper(deps: StateKeeperDeps): StateKeeper {
  const { userDataPath, appVersion, log } = deps;
  const path = join(userDataPath, 'burrowly-state.json');
  const file = openStoreFile(path, {
    log,
    what: 'app state',
    read: normalizeState,
    join: (joined, { theirs, before, next }) => ({
      ...joined,
      activity: addActivity(theirs.activity, before.activity, next.activity),
    }),
  });
  const checkPetFiles = createPetFilesCheck(createPetFolders(userDataPath));
  /** Pets whose files others couldn't read, and why. */
  const missed = new Map<string, string>();

  let stored: AppState | undefined;
  let current: AppState | undefined;
  /** With what this run began instead of a document that can't be read. */
  let standIn: AppState | undefined;
  let releaseInstallLock: (() => void) | undefined;
  let activityOnDisk: ActivityCounters | undefined;
  /** Set from the first unsaved count until it is saved. */
  let activityTimer: NodeJS.Timeout | undefined;

  return {
    path,
    load() {
      releaseInstallLock = acquireStartupInstallLock(userDataPath);
      const freshInstall = !existsSync(path);
      const loaded = read(freshInstall);
      const lastSeenWhatsNewVersion = resolveStartupLastSeenWhatsNewVersion(
        loaded.preferences.lastSeenWhatsNewVersion,
        freshInstall,
        appVersion,
      );
      const first = { ...loaded, preferences: { ...loaded.preferences, lastSeenWhatsNewVersion } };
      standIn &&= first;
      stored = first;
      commit(first);
      setInterval(lookAgain, lookAgainMs).unref();
      console.log(`Burrowly state initialized at ${path}.`);
    },
    releaseLock() {
      releaseInstallLock?.();
      releaseInstallLock = undefined;
    },
    keepsChanges: () => !standIn,
    state: () => initialized(current),
    stored: () => initialized(stored),
    change(part) {
      // Others may lie in their folders now.
      if (part.pets) missed.clear();
      commit(normalizeState({ ...initialized(stored), ...part }));
    },
    missPet(petId, reason) {
      missed.set(petId, reason);
      show(initialized(stored));
    },
    hasSoundFiles: petId =>
      initialized(stored).pets.installed.some(
        ({ id, source }) => id === petId && checkPetFiles(id, source) === undefined,
      ),
    count(activity) {
      stored = { ...initialized(stored), activity };
      current = { ...initialized(current), activity };
      if (!activityTimer) activityTimer = setTimeout(saveActivity, activitySaveDelayMs).unref();
    },
    flush() {
      if (!stored || stored.activity === activityOnDisk) return;
      try {
        commit(stored);
      } catch (error) {
        activityIsLost(error);
      }
    },
  };

  function initialized(state: AppState | undefined): AppState {
    if (!state) throw new Error('Burrowly app state has not been initialized.');
    return state;
  }

  function read(freshInstall: boolean): AppState {
    try {
      const found = file.read();
      if (found) return found;
      if (!freshInstall) console.error(`Failed to read Burrowly state from ${path}; using defaults.`);
    } catch (error) {
      console.error(`Failed to read Burrowly state from ${path}; using defaults.`, error);
      log.error('state', 'state file cannot be read; changes are kept once it can', error);
      standIn = createDefaultState();
    }
    return createDefaultState();
  }

  function commit(next: AppState): void {
    const before = current;
    const mayBeNews = isAnyPetAway();
    const saved = save(next);
    show(saved);
    activityOnDisk = saved.activity;
    // After whatever follows from the caller's own change.
    if (before && (mayBeNews || saved !== next)) setImmediate(tell, before);
  }

  function save(next: AppState): AppState {
    try {
      const { activity } = initialized(stored);
      // Counts that wait to be saved are changes, too.
      const before = { ...initialized(stored), activity: activityOnDisk ?? activity };
      const saved = file.save(next, standIn ?? before);
      standIn = undefined;
      return saved;
    } catch (error) {
      if (!standIn) throw error;
      return next;
    }
  }

  function show(next: AppState): void {
    stored = next;
    current = asFound(next, (petId, source) => checkPetFiles(petId, source) ?? missed.get(petId));
  }

  function isAnyPetAway(): boolean {
    return current?.pets.installed.some((pet, at) => pet !== stored?.pets.installed[at]) ?? false;
  }

  function lookAgain(): void {
    if (standIn) {
      commit(initialized(stored));
      return;
    }
    const before = initialized(current);
    // Counts that wait to be saved find out themselves.
    const others = activityTimer ? undefined : file.readChanges();
    if (!others && !isAnyPetAway()) return;
    missed.clear();
    if (others) activityOnDisk = others.activity;
    show(others ?? initialized(stored));
    tell(before);
  }

  function tell(before: AppState): void {
    const { preferences, pets } = initialized(current);
    if (!isDeepStrictEqual([preferences, pets], [before.preferences, before.pets]))
      deps.changedOutside?.(before);
  }

  async function saveActivity(): Promise<void> {
    const { activity } = initialized(stored);
    try {
      if (activity !== activityOnDisk) {
        if (standIn || !(await file.saveInBackground(initialized(stored)))) commit(initialized(stored));
        else activityOnDisk = activity;
      }
    } catch (error) {
      activityIsLost(error);
    }
    const isOutdated = initialized(stored).activity !== activity;
    activityTimer = isOutdated ? setTimeout(saveActivity, activitySaveDelayMs).unref() : undefined;
  }

  function activityIsLost(error: unknown): void {
    log.warn('state', 'activity counters could not be saved', { error });
  }
}

/** Documents hold plain data only. */
export function copyOf<T>(value: T): T {
  if (Array.isArray(value)) return value.map(copyOf) as T;
  if (typeof value !== 'object' || value === null) return value;
  const copy: Record<string, unknown> = {};
  for (const [key, inner] of Object.entries(value)) if (inner !== undefined) copy[key] = copyOf(inner);
  return copy as T;
}
