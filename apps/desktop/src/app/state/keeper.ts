/** Keeps the one state document in memory and on disk, always the same and always valid. */
import { join } from 'node:path';
import type { ActivityCounters, AppState } from '../../../protocol/state';
import { openDocumentFile, removeUnfinishedSaves } from '../../files';
import type { Log } from '../../log';
import { createPetFolders } from '../../pets';
import { acquireStartupInstallLock } from '../install-lock';
import { resolveStartupLastSeenWhatsNewVersion } from '../whats-new';
import { normalizeState } from './document';
import { createPetFilesCheck } from './installed-pets';

/** Counters change with every reaction of an agent, so they are written together. */
const activitySaveDelayMs = 1000;

export interface StateKeeperDeps {
  userDataPath: string;
  appVersion: string;
  log: Log;
}

export interface StateKeeper {
  readonly path: string;
  load(): void;
  releaseLock(): void;
  /** False where the stored document could not be read: it may be whole, so this run leaves it alone. */
  keepsChanges(): boolean;
  /** The current document, which is never changed in place. */
  state(): AppState;
  /** Puts parts of the document in place of the old ones. On disk when it returns; on a failure nothing changed. */
  change(part: Partial<Record<keyof AppState, unknown>>): void;
  /** Counters are on disk within about a second. */
  count(activity: ActivityCounters): void;
  /** Writes counters that are still waiting. Never fails, since it is for the end of the program. */
  flush(): void;
}

export function createStateKeeper(deps: StateKeeperDeps): StateKeeper {
  const { userDataPath, appVersion, log } = deps;
  const path = join(userDataPath, 'burrowly-state.json');
  const file = openDocumentFile(path);
  const validateInstalledPetFiles = createPetFilesCheck(createPetFolders(userDataPath));
  const normalize = (document: unknown) => normalizeState(document, validateInstalledPetFiles);

  let current: AppState | undefined;
  let releaseInstallLock: (() => void) | undefined;
  let keepsChanges = true;
  let activityOnDisk: ActivityCounters | undefined;
  /** Set from the first unsaved count until it is saved. */
  let activityTimer: NodeJS.Timeout | undefined;

  return {
    path,
    load() {
      releaseInstallLock = acquireStartupInstallLock(userDataPath);
      removeUnfinishedSaves(path);
      const { document, freshInstall } = read();
      const loaded = normalize(document);
      const lastSeenWhatsNewVersion = resolveStartupLastSeenWhatsNewVersion(
        loaded.preferences.lastSeenWhatsNewVersion,
        freshInstall,
        appVersion,
      );
      commit({ ...loaded, preferences: { ...loaded.preferences, lastSeenWhatsNewVersion } });
      console.log(`Burrowly state initialized at ${path}.`);
    },
    releaseLock() {
      releaseInstallLock?.();
      releaseInstallLock = undefined;
    },
    keepsChanges: () => keepsChanges,
    state,
    change: part => commit(normalize({ ...state(), ...part })),
    count(activity) {
      current = { ...state(), activity };
      if (!activityTimer) activityTimer = setTimeout(saveActivity, activitySaveDelayMs).unref();
    },
    flush() {
      if (!current || current.activity === activityOnDisk) return;
      try {
        commit(current);
      } catch (error) {
        activityIsLost(error);
      }
    },
  };

  function state(): AppState {
    if (!current) throw new Error('Burrowly app state has not been initialized.');
    return current;
  }

  function read(): { document: unknown; freshInstall: boolean } {
    const stored = file.read();
    if (stored.found === 'nothing') return { document: {}, freshInstall: true };
    if (stored.found === 'document') return { document: stored.document, freshInstall: false };

    console.error(`Failed to read Burrowly state from ${path}; using defaults.`, stored.error);
    if (stored.found === 'damage') {
      const movedTo = file.moveAside();
      log.error('state', 'damaged state file moved aside', stored.error, { movedTo });
    } else {
      keepsChanges = false;
      log.error('state', 'state file cannot be read; changes of this run are not kept', stored.error);
    }
    return { document: {}, freshInstall: false };
  }

  function commit(next: AppState): void {
    if (keepsChanges) file.save(next);
    current = next;
    activityOnDisk = next.activity;
  }

  async function saveActivity(): Promise<void> {
    const { activity } = state();
    try {
      if (keepsChanges && activity !== activityOnDisk) await file.saveInBackground(current);
      activityOnDisk = activity;
    } catch (error) {
      activityIsLost(error);
    }
    const isOutdated = state().activity !== activity;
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
