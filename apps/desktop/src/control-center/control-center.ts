/** Puts the Control Center together. */
import { controlCenterPushes, type ShortcutName, type UpdateStatus } from '../../protocol/control-center';
import type { AgentSetupSnapshot } from '../../protocol/integrations';
import type { Preferences } from '../../protocol/state';
import { organizationsPageUrl } from '../../protocol/teams';
import type { Agents } from '../agents';
import { type AppStateStore, explainFailure, paperColorOf, type Shell } from '../app';
import type { PetAssistant } from '../assistant';
import type { ManagerCheckInService } from '../check-ins';
import type { DefaultPet, PinnedPets } from '../default-pet';
import { inActiveLanguage } from '../i18n';
import type { Installs } from '../installs';
import type { Integrations } from '../integrations';
import type { Log } from '../log';
import type { Motion } from '../motion';
import type { PetWindows } from '../pet-window';
import { createInstalledPets, createPetFolders } from '../pets';
import type { Platform } from '../platform';
import type { PluginService } from '../plugins';
import type { Providers } from '../providers';
import type { RemoteControl } from '../remote-control';
import type { TeamService } from '../teams';
import type { Visits } from '../visits';
import type { Voice } from '../voice';
import { serveControlCenter } from './handlers';
import { createPetHandlers } from './pet-handlers';
import { createPetPictures } from './pet-pictures';
import { createPluginHandlers } from './plugin-handlers';
import { createPreferenceUpdate } from './preference-handler';
import { createProviderHandlers } from './provider-handlers';
import { createRemoteHandlers } from './remote-handlers';
import { createSnapshots, isLaunchAtLoginSupported } from './snapshots';
import { createTeamHandlers } from './team-handlers';
import { createVoiceHandlers } from './voice-handlers';
import { createWhatsNewHandlers } from './whats-new-handlers';
import { type ControlCenterWindow, createControlCenterWindow } from './window';

export interface ControlCenter extends ControlCenterWindow {
  /** Both once, before the window can open. */
  installInternalUiProtocol(): void;
  installInternalUiHandlers(): void;
  /** Nobody has changed the app state here, and yet it has changed. */
  followChangesOutside(before: Preferences): void;
}

/**
 * Where a dependency is narrowed with Pick, only the members named here can be used below. Needing
 * another one means naming it here first.
 */
export interface ControlCenterDeps {
  platform: Platform;
  log: Log;
  environment: NodeJS.ProcessEnv;
  state: AppStateStore;
  shell: Pick<
    Shell,
    'icons' | 'releases' | 'shortcuts' | 'openExternalUrl' | 'refreshTrayMenu' | 'quitBurrowly'
  >;
  installs: Installs;
  motion: Motion;
  petWindows: PetWindows;
  defaultPet: DefaultPet;
  pinnedPets: PinnedPets;
  agents: Agents;
  integrations: Integrations;
  plugins: PluginService;
  teams: TeamService;
  managerCheckIns: ManagerCheckInService;
  providers: Providers;
  voice: Voice;
  assistant: Pick<PetAssistant, 'archive'>;
  visits: Pick<Visits, 'getVisitStatusSnapshot'>;
  remoteControl: Pick<RemoteControl, 'getRemoteControlService'>;
}

/**
 * Builds the parts in the order in which they need each other: the window first, then the
 * pictures, then the snapshots that use both, and the preference update last. No request is
 * answered until installInternalUiHandlers has run.
 */
export function createControlCenter(deps: ControlCenterDeps): ControlCenter {
  const { platform, log, environment, state, shell, installs, motion, petWindows } = deps;
  const { defaultPet, pinnedPets, agents, integrations, plugins, providers, assistant } = deps;
  const { releases } = shell;

  const window = createControlCenterWindow({
    platform,
    log,
    environment,
    createAppIcon: shell.icons.createAppIcon,
    // Ends what only the page could have ended: a provider test under way and the recording of a
    // shortcut. Otherwise pressed shortcuts would go on being reported instead of doing their
    // work.
    pageGone() {
      void providers.tests.cancel();
      shell.shortcuts.rest(undefined);
    },
    whatPetsNeed: petWindows.whatPetsNeed,
    listsLetters: plugins.deliveries.areListedIn,
    // A function and not a value, so that the colour follows the preferences as they are when it
    // is asked for.
    getPaperColor: () => paperColorOf(state.getAppStateSnapshot().preferences, platform.session),
  });
  const pictures = createPetPictures({ platform, state, installs, plugins });
  const snapshots = createSnapshots({
    platform,
    state,
    shell,
    installs,
    installedPets: createInstalledPets(createPetFolders(platform.app.paths.userData)),
    pictures,
    plugins,
    window,
  });
  // Tells the page only that something changed, and the page then fetches the letters with its
  // next snapshot. The method is handed over without its object, so it must not rely on `this`.
  plugins.deliveries.subscribe(window.broadcastDashboardRefresh);
  const preferences = createPreferenceUpdate({
    platform,
    log,
    state,
    shell,
    motion,
    petWindows,
    defaultPet,
    pinnedPets,
    agents,
    window,
  });

  // The spread copies the window's members once. They have to be plain functions that keep their
  // state in a closure, since a value that changes later would stay stale here.
  return {
    ...window,
    followChangesOutside: preferences.followChangesOutside,
    installInternalUiProtocol: pictures.installInternalUiProtocol,
    // Applies the stored motion settings before the first request can arrive, so they hold even if
    // nobody opens the window. Among the handlers, a later spread would silently replace an
    // earlier one of the same name, so names must be unique. The sender is compared with the page
    // of the present window at each request, which shuts out pages of a window that has been
    // closed.
    installInternalUiHandlers() {
      preferences.applyMotion();
      serveControlCenter(
        { platform, log },
        {
          showsScreen: window.showsScreen,
          getDashboardSnapshot: snapshots.getDashboardSnapshot,
          // Arguments from a page are not bound by the types. A number of the wrong type is
          // ignored without an error, and a choice that is no text counts as none.
          takeLetter(number, choice) {
            if (typeof number === 'number')
              plugins.deliveries.take(number, typeof choice === 'string' ? choice : undefined);
          },
          getI18n: snapshots.getI18nSnapshot,
          getSettingsState: snapshots.getSettingsStateSnapshot,
          // Answers with the settings as they stand afterwards and not with the patch. If a
          // shortcut is held by another program, the page sees it turned down while the rest of
          // its change is stored.
          async updatePreferences(patch) {
            await preferences.updatePreferences(patch);
            return snapshots.getSettingsStateSnapshot();
          },
          // Only exactly `true` starts the recording, and anything else ends it.
          recordsShortcut(isRecording) {
            // Looks the window up at each press, so a press after it has closed goes nowhere.
            const tell = (name: ShortcutName) =>
              window.getControlCenterWindow()?.page.send(controlCenterPushes.onShortcutTaken, name);
            shell.shortcuts.rest(isRecording === true ? tell : undefined);
          },
          getKeySigns: () => platform.shortcuts.getKeySigns(),
          getReactionAnimationSettings: snapshots.getReactionAnimationSettingsSnapshot,
          getLaunchAtLogin: snapshots.getLaunchAtLoginState,
          // Where the platform has no such setting, nothing is written and nothing fails: the
          // answer simply shows the state as it is.
          setLaunchAtLogin(enabled) {
            if (typeof enabled !== 'boolean') throw new Error('Invalid launch-at-login value.');
            if (isLaunchAtLoginSupported(platform)) platform.app.setLaunchAtLogin(enabled);
            return snapshots.getLaunchAtLoginState();
          },
          getUpdateStatus: () => inSentences(releases.getUpdateStatus()),
          async checkForUpdates() {
            const status = await releases.checkForGitHubReleaseUpdate();
            // The check may have changed what the tray has to say about updates.
            shell.refreshTrayMenu();
            return inSentences(status);
          },
          quit: () => shell.quitBurrowly(),
          openUpdateReleasePage: releases.openUpdateReleasePage,
          openOrganizationsPage: () => shell.openExternalUrl(organizationsPageUrl),
          ...createPetHandlers({
            log,
            dialogs: platform.dialogs,
            state,
            shell,
            snapshots,
            installs,
            petWindows,
            defaultPet,
            pinnedPets,
            agents,
            window,
          }),
          getIntegrationsState: async (...asked) =>
            inTheirLanguage(await integrations.getAgentSetupSnapshot(...asked)),
          runIntegrationAction: async (...order) =>
            inTheirLanguage(await integrations.runAgentSetupAction(...order)),
          updateIntegrationCommandPaths: integrations.updateAgentSetupCommandPaths,
          ...createPluginHandlers({ log, plugins }),
          ...createTeamHandlers(deps.teams, deps.managerCheckIns),
          ...createProviderHandlers(providers, deps.voice),
          ...createVoiceHandlers(deps.voice),
          getLanStatus: deps.visits.getVisitStatusSnapshot,
          ...createRemoteHandlers(deps.remoteControl, platform.app.paths.application),
          getConversationHistory: () => [...assistant.archive.list()],
          deleteConversationHistoryMessage: id => ({ deleted: assistant.archive.delete(id) }),
          // Answers with the list after the change, as a copy, so the archive's own list is not
          // handed out.
          restoreConversationHistoryMessage(message) {
            assistant.archive.restore(message);
            return [...assistant.archive.list()];
          },
          clearConversationHistory() {
            assistant.archive.clear();
            return { cleared: true };
          },
          ...createWhatsNewHandlers({ log, environment, state, shell }),
        },
        sender => sender === window.getControlCenterWindow()?.page,
      );
    },
  };
}

/**
 * Makes a copy when there is an error to explain, so the status kept by the releases retains its
 * original wording.
 */
const inSentences = (status: UpdateStatus): UpdateStatus =>
  status.error ? { ...status, error: explainFailure(status.error) } : status;

/** What is said of agents stands in a journal, too, which is English. */
const saysSomething = /^(label|details|message)$/;
/**
 * Goes through the whole snapshot by way of JSON, at any depth, and puts the text under the three
 * names into the active language. {id: 'a', message: 'Warm and clear'} keeps its id and gets a new
 * message. Names must match in full, so `messages` is left alone, as are texts in a list, whose
 * names are their positions. The result is a copy that holds only what JSON can carry: members
 * that are undefined drop out.
 */
const inTheirLanguage = (snapshot: AgentSetupSnapshot): AgentSetupSnapshot =>
  JSON.parse(JSON.stringify(snapshot), (name, value) =>
    saysSomething.test(name) && typeof value === 'string' ? inActiveLanguage(value) : value,
  );
