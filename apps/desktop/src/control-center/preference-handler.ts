/** Takes changes of preferences, and brings everything that runs in line with them. */
import { isDeepStrictEqual } from 'node:util';
import { type PreferencePatch, petLooks } from '../../protocol/preferences';
import type { Preferences } from '../../protocol/state';
import type { Agents } from '../agents';
import { type AppStateStore, resolveShortcutPreference, type Shell, validatePreferencePatch } from '../app';
import type { DefaultPet, PinnedPets } from '../default-pet';
import { getActiveLocale, setLocaleFromPreference } from '../i18n';
import type { Log } from '../log';
import type { Motion } from '../motion';
import type { PetWindows } from '../pet-window';
import type { Platform } from '../platform';
import type { ControlCenterWindow } from './window';

export interface PreferenceDeps {
  log: Log;
  platform: Pick<Platform, 'app'>;
  state: AppStateStore;
  shell: Pick<Shell, 'shortcuts' | 'refreshTrayMenu'>;
  motion: Pick<Motion, 'screens' | 'roaming'>;
  petWindows: Pick<PetWindows, 'refreshPetGazePreference' | 'refreshUsersPets' | 'refreshAllPets'>;
  defaultPet: DefaultPet;
  pinnedPets: Pick<PinnedPets, 'syncPinnedPets'>;
  agents: Agents;
  window: Pick<
    ControlCenterWindow,
    'broadcastDashboardRefresh' | 'broadcastPluginRecordsRefresh' | 'nameControlCenterWindow'
  >;
}

/**
 * A patch that names one of these refreshes the pets even if the value stays the same, while
 * `petLooks` count just when they differ.
 */
const buttons = ['showChatButton', 'showTalkButton', 'petButtonsPosition', 'petButtonsSize'] as const;

/**
 * Changes come in two ways. `updatePreferences` checks a patch, tries its shortcuts, stores it and
 * then calls `follow`; `followChangesOutside` finds the state already changed and starts from the
 * difference.
 */
export function createPreferenceUpdate(deps: PreferenceDeps) {
  const { platform, log, state, shell, motion, petWindows, agents, defaultPet, pinnedPets, window } = deps;
  const { shortcuts } = shell;
  // The keys are names of preferences, so both loops over shortcuts use this table; a new shortcut
  // needs an entry here to be configured.
  const shortcutOf = {
    voiceAssistantShortcut: shortcuts.talk,
    chatShortcut: shortcuts.chat,
    petToggleShortcut: shortcuts.petToggle,
  };
  // Read anew at each call, because a kept snapshot would show old values after an update.
  const preferences = () => state.getAppStateSnapshot().preferences;

  /** A shortcut that another program holds isn't stored; the rest of the patch is. */
  async function withWorkingShortcuts(patch: PreferencePatch): Promise<PreferencePatch> {
    // A copy, so that the patch itself still says what was asked for.
    const working = { ...patch };
    for (const name of Object.keys(shortcutOf) as (keyof typeof shortcutOf)[]) {
      const requested = patch[name];
      if (requested === undefined) continue;
      const outcome = await shortcutOf[name].configure(requested);
      // What gets stored depends on the value so far, the one wanted and how configuring it went.
      working[name] = resolveShortcutPreference(preferences()[name], requested, outcome);
    }
    return working;
  }

  // Needs the state to be updated already, since `applyMotion` reads it again.
  function follow(before: Preferences, now: Preferences, patch: PreferencePatch): void {
    // Compares by content: some preferences are objects, such as `personality`, and two snapshots
    // may hold equal ones that aren't the same object.
    const changed = (name: keyof Preferences) => !isDeepStrictEqual(before[name], now[name]);
    if (before.personality.petName !== now.personality.petName) {
      defaultPet.refresh();
      window.broadcastDashboardRefresh();
    }
    if (petLooks.some(changed) || buttons.some(name => name in patch))
      petWindows.refreshUsersPets('preference change');
    if (changed('idleCursorGazeEnabled')) petWindows.refreshPetGazePreference();
    // Must be read before the next line sets the language. Windows and menu are redone if the
    // language in use differs, not the preference: going from the system's language to the same
    // one by name changes nothing here.
    const language = getActiveLocale();
    if (setLocaleFromPreference(now.locale, platform.app.locale) !== language) {
      shell.refreshTrayMenu();
      petWindows.refreshAllPets('language change');
      window.broadcastPluginRecordsRefresh();
      window.nameControlCenterWindow();
    }
    applyMotion();
    if (changed('petPoolEnabled')) agents.dispatchPoolToggle(now.petPoolEnabled);
  }

  function applyMotion(): void {
    const { petConfinementEnabled, petCrossDisplayEnabled } = preferences();
    agents.setConfinementEnabled(petConfinementEnabled);
    motion.screens.setCrossDisplayRoamingEnabled(petCrossDisplayEnabled);
    motion.roaming.applyRoamingToAllPets();
  }

  return {
    /** Once at the start, too. */
    applyMotion,
    async updatePreferences(value: unknown): Promise<void> {
      const patch = validatePreferencePatch(value);
      const working = await withWorkingShortcuts(patch);
      // Taken after the wait for the shortcuts and right before the update, so that changes made
      // during that wait don't count as this patch's.
      const before = preferences();
      const { preferences: now } = state.updatePreferences(working);
      // Logs the names of the fields, not what the user wrote in them.
      if (patch.personality)
        log.debug('ui', 'Pet Assistant personality preferences updated', {
          fields: Object.keys(patch.personality),
        });
      follow(before, now, patch);
    },
    /** After others have changed the state file, or pets' files have come back. */
    followChangesOutside(before: Preferences): void {
      const now = preferences();
      // Nobody waits for the outcome here, and it isn't stored: the preference stays as the others
      // wrote it, even if the shortcut can't be had.
      for (const name of Object.keys(shortcutOf) as (keyof typeof shortcutOf)[])
        if (before[name] !== now[name]) void shortcutOf[name].configure(now[name]);
      // The empty patch names no buttons, but all pets are refreshed on the next line anyway.
      follow(before, now, {});
      petWindows.refreshAllPets('change from outside');
      pinnedPets.syncPinnedPets();
      window.broadcastDashboardRefresh();
      shell.refreshTrayMenu();
    },
  };
}
