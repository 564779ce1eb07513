/**
 * What the program's start, end, tray and links ask of the domains above. One that isn't built yet is absent, and its
 * steps are left out. Each is made elsewhere with everything it needs; here stands only what has a place in the order.
 */
import type { RemoteStatusSnapshot } from '@burrowly/client/protocol';
import type { ControlCenterRoute } from '../../protocol/control-center-route';
import type { TalkSnapshot } from '../../protocol/talk';
import type { Stop } from '../platform';
import type { PetInstallLinkHandlerDeps, PetInstallLinkParseResult } from './pet-install-links';
import type { PetOwners } from './pet-owners';

export interface Services {
  petOwners?: PetOwners;
  installs?: Installs;
  defaultPet?: DefaultPet;
  defaultPetChat?: DefaultPetChat;
  pinnedPets?: { syncPinnedPets(): void };
  agents?: { startLocalIpcServer(): Promise<void>; stopLocalIpcServer(): void };
  /** Puts the pets back on a screen when displays change. */
  petDisplays?: { start(): void; stop(): void };
  controlCenter?: ControlCenter;
  /** Reads what the user has decided about models, and about what plugins may do. */
  providers?: { initialize(): void };
  plugins?: Plugins;
  teams?: Teams;
  managerCheckIns?: SyncedService;
  assistant?: { startPetAssistantHost(): Promise<void>; stopPetAssistantHost(): Promise<void> };
  voice?: Voice;
  talk?: Talk;
  visits?: { initializeVisitController(): void; startVisitController(): void };
  remoteControl?: RemoteControl;
  /** Lets a developer drive the program. */
  capture?: { startCaptureSession(pluginStartup: Promise<void>): void };
}

interface Installs {
  recoverPetInstallTransactions(options: {
    petsRoot: string;
    onWarning(warning: { message: string; petId?: string }): void;
  }): Promise<unknown>;
  migrateLegacyCodexV2ImportsAtStartup(): Promise<ImportRepair>;
  parsePetInstallLink(value: unknown): PetInstallLinkParseResult | null | undefined;
  findPetInstallLink(args: readonly string[]): PetInstallLinkParseResult | null | undefined;
  createPetInstallLinkHandler(deps: PetInstallLinkHandlerDeps): {
    handle(link: PetInstallLinkParseResult): Promise<void>;
  };
  installPetFromZipUrlWithResult(
    url: string,
    options: { maxBytes: number; validateUrl(url: string): void },
  ): Promise<{ petId: string }>;
  assertPetInstallZipUrl(url: string): void;
}

interface ImportRepair {
  repaired: number;
  skipped: number;
  entries: readonly { id: string; status: 'repaired' | 'skipped'; reason?: string }[];
}

interface DefaultPet {
  /** Show and hide also store whether the pet opens at the next start. */
  showDefaultPet(): void;
  hideDefaultPet(): void;
  isDefaultPetVisible(): boolean;
  defaultPetAppears(): Promise<void>;
  getDefaultPetPaused(): boolean;
  mayAnythingAppear(): boolean;
  areLettersSealed(): boolean;
  setDefaultPetPaused(paused: boolean): void;
  refresh(): void;
}

interface DefaultPetChat {
  installDefaultPetChatIpcHandlers(): void;
  isDefaultPetChatExpanded(): boolean;
  isDefaultPetChatCompactOpen(): boolean;
  canOpenDefaultPetChat(): boolean;
  setDefaultPetChatCompactOpen(open: boolean): void;
}

interface ControlCenter {
  installInternalUiProtocol(): void;
  installInternalUiHandlers(): void;
  openControlCenterWindow(route?: ControlCenterRoute): void;
  openControlCenterWindowTarget(target: unknown): void;
  /** Brings it to the front if it is open. */
  focusOpenTaskWindows(): void;
  broadcastDashboardRefresh(): void;
  /** Opens where a developer wants to begin. */
  openDevControlCenterRoute(value: string | undefined): void;
}

interface Plugins {
  initializePluginService(options: PluginOptions): void;
  startPluginService(): Promise<void>;
  /** The folders that developers load and watch, after everything that plugins may call runs. */
  loadLocalPlugins(folders: DevelopmentPlugins): Promise<void>;
  stopPluginService(): void;
}

interface PluginOptions {
  catalogOff: boolean;
  officialPluginRoots: readonly string[];
  seedsOfficialPlugins: boolean;
}

interface DevelopmentPlugins {
  /** Folders whose subfolders are plugins. */
  roots: readonly string[];
  /** Folders of single plugins. */
  paths: readonly string[];
}

interface SyncedService {
  start(): Promise<void>;
  syncNow(): Promise<unknown>;
  stop(): Promise<void>;
}

interface Teams extends SyncedService {
  parseTeamEnrollmentLink(value: unknown): { intentId: string } | null;
  handleDeepLink(link: string): boolean;
}

interface Voice {
  /** Whatever listens for somebody else than the pet itself. */
  getPluginVoiceOperation(): { phase: string; cancel(): unknown } | null;
  subscribePluginVoiceOperation(listener: () => void): Stop;
  shutdownPluginVoice(): Promise<void>;
}

interface Talk {
  startTalkHost(): Promise<void>;
  canTalk(): boolean;
  toggleTalk(): Promise<unknown>;
  endTalk(): Promise<unknown>;
  getTalkSnapshot(): Pick<TalkSnapshot, 'status'>;
  onTalkEvent(listener: () => void): Stop;
  stopTalkHost(): Promise<void>;
}

interface RemoteControl {
  initializeRemoteControlService(options: { getStatusSnapshot(): RemoteStatusSnapshot }): void;
  start(): Promise<void>;
  stopRemoteControlService(): Promise<void>;
}
