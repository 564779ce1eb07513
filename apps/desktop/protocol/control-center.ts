/**
 * Every message between the host and the Control Center's page, and the records that they carry. The page itself sees
 * one object, `burrowlyControlCenter`, with a method for each.
 *
 * Parameters aren't checked on the way: the host's handlers do that, and refuse them in words that the page can show.
 */
import type { RemoteScope } from '@burrowly/client/protocol';
import type { PetSpriteLayout } from './atlas';
import { type Push, push, type Request, request } from './bridge';
import type { CatalogSearchUiState, CatalogUiState, CodexPetsUiState } from './catalog';
import { ownCheck, params } from './check';
import type { ManagerCheckInHistoryPage, ManagerCheckInsSnapshot } from './check-ins';
import { type ControlCenterScreen, isRouteTarget } from './control-center-route';
import type { ConversationHistoryMessage } from './conversation';
import type {
  AgentSetupAction,
  AgentSetupCommandPaths,
  AgentSetupSnapshot,
  CommandMode,
  ConnectableAgent,
} from './integrations';
import type { LocalePreference, SupportedLocale } from './locales';
import type {
  PluginActionResult,
  PluginCatalogSnapshot,
  PluginConfig,
  PluginInspectorState,
  PluginsSnapshot,
} from './plugins';
import type { PreferencePatch, Settings, ValueOption } from './preferences';
import type {
  ProviderConfigurationSaveInput,
  ProviderControlCenterSnapshot,
  ProviderGatesPatch,
  ProviderProfile,
  ProviderProfilePatch,
  ProviderRole,
  ProviderTestResult,
} from './providers';
import type { ReactionAnimationOverrides } from './reaction-animations';
import type { PetSpriteState, Reaction } from './reactions';
import type { RemoteClientCredentials, RemoteSnapshot } from './remote-control';
import type { ActivityCounters, InstalledPet, Preferences } from './state';
import type { TeamsSnapshot } from './teams';
import type { VisitStatusSnapshot } from './visits';
import type { VoiceDevicePreferences, VoiceDeviceSnapshot, VoicePlaybackOutcome } from './voice';
import type { PetWardrobeSnapshot, PetWardrobeUpdate } from './wardrobe';
import type { PendingWhatsNew } from './whats-new';

// What the page is told

export interface DashboardSnapshot {
  defaultPet: {
    id: string;
    /** The name that its owner gave it. */
    displayName: string;
    /** The name that it came with. */
    assetName: string;
    petName: string;
    previewSpriteUrl: string;
    spriteLayout: PetSpriteLayout;
  };
  letters: LetterEntry[];
  installedPetCount: number;
  catalog: Pick<CatalogUiState, 'source' | 'total' | 'page' | 'pageCount' | 'error'>;
  /** Absent while there are no plugins at all. */
  plugins?: { installed: number; enabled: number; broken: number };
  updateStatus: UpdateStatus;
  activity: ActivityCounters;
  /** Whoever of the counted pets is still installed, by their ids. */
  companions: Record<string, Pick<InstalledPetEntry, 'displayName' | 'spriteLayout'>>;
}

/** One that a plugin has sent, and that waits on the desktop. */
export interface LetterEntry {
  number: number;
  title: string;
  detail: string;
  /** Who has written it, unless that came with the program. */
  from?: string | undefined;
  /** Then it only says who it is from. */
  isSealed: boolean;
  /** None: it can only be put away. */
  choices: readonly LetterChoice[];
}

export interface LetterChoice {
  id: string;
  label: string;
}

export interface UpdateStatus {
  /** `idle` before the first check. */
  state: 'idle' | 'checking' | 'available' | 'current' | 'error';
  currentVersion: string;
  latestVersion?: string;
  releaseUrl?: string;
  /** In milliseconds since the epoch. */
  checkedAt?: number;
  error?: string;
  /** Then there was nothing to compare with, and nothing went wrong. */
  isNothingPublished?: boolean;
}

/** The settings, but for the language, which comes with the texts; and the lists that are ordered there. */
export type ShownPreferences = Omit<Settings, 'locale'> & Pick<Preferences, 'petPoolOrder' | 'pinnedPets'>;

export interface SettingsStateSnapshot {
  preferences: ShownPreferences;
  /** What it goes by. */
  defaultPetName: string;
  /** False where the stored settings can't be read: what is chosen then lasts until the program ends. */
  areKept: boolean;
  petScaleOptions: readonly ValueOption[];
  hudScaleOptions: readonly ValueOption[];
  /** Whoever may stand in for an agent's session: installed, whole, and not the user's own pet. */
  petPoolCandidates: { id: string; displayName: string }[];
  pinnedPetsLimit: number;
  voiceAssistantShortcutStatus?: ShortcutSnapshot;
  chatShortcutStatus?: ShortcutSnapshot;
  petToggleShortcutStatus?: ShortcutSnapshot;
  shortcutsReachEverywhere: boolean;
}

/** As its preference is called. */
export type ShortcutName = (typeof shortcutNames)[number];
const shortcutNames = ['petToggleShortcut', 'chatShortcut', 'voiceAssistantShortcut'] as const;
const isShortcutName = (value: unknown): value is ShortcutName =>
  shortcutNames.includes(value as ShortcutName);

/** How a global shortcut fared with the desktop. */
export interface ShortcutSnapshot {
  accelerator: string;
  status: 'registered' | 'invalid' | 'conflict' | 'unavailable';
  reason?: string;
  /** Other programs have its keys as long as it could do nothing. */
  rests?: true;
}

export interface ReactionAnimationSettingsSnapshot {
  reactions: { id: Reaction; label: string; description: string; defaultAnimation: PetSpriteState }[];
  animations: { id: PetSpriteState; label: string; description: string }[];
  /** The atlas that the previews show. */
  sprite: PetSpriteLayout & {
    states: Record<PetSpriteState, { row: number; frames: number; durationMs: number }>;
  };
  waitingAnimationDurationMs: number;
  waitingAnimationDurationOptions: ValueOption[];
  overrides: ReactionAnimationOverrides;
  previewSpriteUrl: string;
}

export interface I18nSnapshot {
  locale: SupportedLocale;
  localePreference: LocalePreference;
  /** Each language by its own name. */
  availableLocales: { value: SupportedLocale; label: string }[];
  messages: Record<string, string>;
}

export interface LaunchAtLoginState {
  supported: boolean;
  enabled: boolean;
}

export interface PetsStateSnapshot {
  preferences: { defaultPetId: string };
  pets: { installed: InstalledPetEntry[] };
}

/** Without a layout, the pet's package can't be read. */
export type InstalledPetEntry = InstalledPet & { spriteLayout?: PetSpriteLayout };

// What the page asks for

const asks = <P extends readonly unknown[], R>(channel: string): Request<P, R> =>
  request<R>()(channel, ownCheck<P>());

export const controlCenterRequests = {
  /** Tells which screen its user sees, for when the page has to load again. */
  showsScreen: asks<[screen: ControlCenterScreen], void>('burrowly:shows-screen'),
  getDashboardSnapshot: asks<[], DashboardSnapshot>('burrowly:get-dashboard-snapshot'),
  /** Opens one that is sealed, and puts away any other. */
  takeLetter: asks<[number: number, choice?: string], void>('burrowly:take-letter'),
  getI18n: asks<[], I18nSnapshot>('burrowly:get-i18n'),
  getSettingsState: asks<[], SettingsStateSnapshot>('burrowly:get-settings-state'),
  updatePreferences: asks<[patch: PreferencePatch], SettingsStateSnapshot>('burrowly:update-preferences'),
  /** From now on, or no more. Our own keys do nothing meanwhile. */
  recordsShortcut: asks<[isRecording: boolean], void>('burrowly:records-shortcut'),
  /** What stands on the keys that shortcuts name by an American keyboard, where it is something else. */
  getKeySigns: asks<[], Record<string, string>>('burrowly:get-key-signs'),
  getReactionAnimationSettings: asks<[], ReactionAnimationSettingsSnapshot>(
    'burrowly:get-reaction-animation-settings',
  ),
  getLaunchAtLogin: asks<[], LaunchAtLoginState>('burrowly:get-launch-at-login'),
  setLaunchAtLogin: asks<[enabled: boolean], LaunchAtLoginState>('burrowly:set-launch-at-login'),
  getUpdateStatus: asks<[], UpdateStatus>('burrowly:get-update-status'),
  checkForUpdates: asks<[], UpdateStatus>('burrowly:check-for-updates'),
  openUpdateReleasePage: asks<[], void>('burrowly:open-update-release-page'),
  openOrganizationsPage: asks<[], void>('burrowly:open-organizations-page'),
  quit: asks<[], void>('burrowly:quit'),
  resetDefaultPetPosition: asks<[], SettingsStateSnapshot>('burrowly:reset-default-pet-position'),

  getWhatsNew: asks<[], PendingWhatsNew | null>('burrowly:whats-new-get'),
  markWhatsNewSeen: asks<[], void>('burrowly:whats-new-mark-seen'),
  openWhatsNewLink: asks<[version: string, linkId: string], void>('burrowly:whats-new-open-link'),

  getPetsState: asks<[], PetsStateSnapshot>('burrowly:get-pets-state'),
  getCatalog: asks<[], CatalogUiState>('burrowly:get-catalog'),
  getCatalogPage: asks<[page: number], CatalogUiState>('burrowly:get-catalog-page'),
  getCatalogSearch: asks<[], CatalogSearchUiState>('burrowly:get-catalog-search'),
  getCodexPets: asks<[], CodexPetsUiState>('burrowly:get-codex-pets'),
  setDefaultPet: asks<[petId: string], PetsStateSnapshot>('burrowly:set-default-pet'),
  setPetPoolOrder: asks<[ids: string[]], SettingsStateSnapshot>('burrowly:set-pet-pool-order'),
  setPetPinned: asks<[{ petId: string; pinned: boolean }], SettingsStateSnapshot>('burrowly:set-pet-pinned'),
  getPetWardrobe: asks<[petId: string], PetWardrobeSnapshot | null>('burrowly:get-pet-wardrobe'),
  updatePetWardrobe: asks<[{ petId: string; patch: PetWardrobeUpdate }], PetWardrobeSnapshot>(
    'burrowly:update-pet-wardrobe',
  ),
  /** The pointer has reached it. */
  preparePetOutfit: asks<[{ petId: string; outfit: string }], void>('burrowly:prepare-pet-outfit'),
  installPetWardrobe: asks<[petId: string], PetsStateSnapshot>('burrowly:install-pet-wardrobe'),
  installPet: asks<[petId: string], PetsStateSnapshot>('burrowly:install-pet'),
  installLocalPet: asks<[], PetsStateSnapshot>('burrowly:install-local-pet'),
  importCodexPet: asks<[petId: string], PetsStateSnapshot>('burrowly:import-codex-pet'),
  removePet: asks<[petId: string], PetsStateSnapshot>('burrowly:remove-pet'),
  openGallery: asks<[], void>('burrowly:open-gallery'),
  /** The page of Forgelet, a service that draws new pets. */
  openDavovi: asks<[], void>('burrowly:open-davovi'),

  /**
   * Without a pet, agents get the next free one of the pool; without a mode, the usual one. With an agent, only its own
   * fields are told: some need seconds for them.
   */
  getIntegrationsState: asks<
    [selectedPetId?: string, commandMode?: CommandMode, agent?: ConnectableAgent],
    AgentSetupSnapshot
  >('burrowly:agent-setup-snapshot'),
  runIntegrationAction: asks<
    [action: AgentSetupAction, selectedPetId?: string, commandMode?: CommandMode],
    AgentSetupSnapshot
  >('burrowly:agent-setup-action'),
  /** Keys that are left out stay; an empty text takes a path back. */
  updateIntegrationCommandPaths: asks<[patch: Partial<AgentSetupCommandPaths>], AgentSetupCommandPaths>(
    'burrowly:agent-setup-command-paths',
  ),

  /** Asked before the plugins have started, it waits for them. */
  getPluginsSnapshot: asks<[], PluginsSnapshot>('burrowly:plugins-snapshot'),
  setPluginEnabled: asks<[id: string, enabled: boolean], PluginActionResult>('burrowly:plugins-set-enabled'),
  /** All settings, not only the changed ones. */
  /** `changed` names the settings that somebody has touched. Others stay as they are by now. */
  savePluginConfig: asks<[id: string, config: PluginConfig, changed?: string[]], PluginActionResult>(
    'burrowly:plugins-save-config',
  ),
  /** Answers with the sound for a field of the form; only saving the form keeps it. */
  pickPluginConfigSound: asks<[id: string], PluginActionResult>('burrowly:plugins-pick-config-sound'),
  reloadPlugin: asks<[id: string], PluginActionResult>('burrowly:plugins-reload'),
  /** Reads the folder of a local plugin again. */
  refreshLocalPlugin: asks<[id: string], PluginActionResult>('burrowly:plugins-refresh-local'),
  /** `args` are the answers to the command's form. */
  executePluginCommand: asks<
    [id: string, commandId: string, args?: Record<string, unknown>],
    PluginActionResult
  >('burrowly:plugins-execute-command'),
  getPluginInspector: asks<[id: string], PluginInspectorState>('burrowly:plugins-inspector'),
  /** The user chooses a folder. */
  loadLocalPlugin: asks<[], PluginActionResult>('burrowly:plugins-load-local'),
  /** Without `refresh`, as it was fetched last. */
  getPluginCatalogSnapshot: asks<[refresh?: boolean], PluginCatalogSnapshot>(
    'burrowly:plugins-catalog-snapshot',
  ),
  // Both may ask the user what the plugin may do.
  installCatalogPlugin: asks<[id: string], PluginActionResult>('burrowly:plugins-install-catalog'),
  updateCatalogPlugin: asks<[id: string], PluginActionResult>('burrowly:plugins-update-catalog'),
  uninstallPlugin: asks<[id: string], PluginActionResult>('burrowly:plugins-uninstall'),

  /** Asked before the plugins have started, it waits for them. */
  getTeamsSnapshot: asks<[], TeamsSnapshot>('burrowly:teams-snapshot'),
  /** Accepts the invitation, under the name that this computer gets in the organization. */
  submitTeamsEnrollment: asks<[displayName: string], TeamsSnapshot>('burrowly:teams-enroll'),
  syncTeamsNow: asks<[], TeamsSnapshot>('burrowly:teams-sync'),
  /** The token comes with what the plugin asks for, and stands for that alone. */
  approveTeamPluginPermissions: asks<[id: string, approvalToken: string], TeamsSnapshot>(
    'burrowly:teams-approve-plugin-permissions',
  ),
  setTeamPluginEnabled: asks<[id: string, enabled: boolean], TeamsSnapshot>(
    'burrowly:teams-set-plugin-enabled',
  ),
  /** The organization, or its invitation. */
  leaveTeams: asks<[], TeamsSnapshot>('burrowly:teams-leave'),

  getManagerCheckInsSnapshot: asks<[], ManagerCheckInsSnapshot>('burrowly:manager-check-ins-snapshot'),
  syncManagerCheckIns: asks<[], ManagerCheckInsSnapshot>('burrowly:manager-check-ins-sync'),
  /** Without a cursor, the newest. */
  getManagerCheckInsHistory: asks<[cursor?: string], ManagerCheckInHistoryPage>(
    'burrowly:manager-check-ins-history',
  ),
  setManagerCheckInDevicePaused: asks<[paused: boolean], ManagerCheckInsSnapshot>(
    'burrowly:manager-check-ins-set-device-paused',
  ),

  /** The oldest first. */
  getConversationHistory: asks<[], ConversationHistoryMessage[]>('burrowly:get-conversation-history'),
  deleteConversationHistoryMessage: asks<[id: string], { deleted: boolean }>(
    'burrowly:delete-conversation-history-message',
  ),
  /** One that was just deleted, as the page still knows it. */
  restoreConversationHistoryMessage: asks<
    [message: ConversationHistoryMessage],
    ConversationHistoryMessage[]
  >('burrowly:restore-conversation-history-message'),
  clearConversationHistory: asks<[], { cleared: true }>('burrowly:clear-conversation-history'),

  getProviderProfiles: asks<[], ProviderControlCenterSnapshot>('burrowly:provider-profiles-get'),
  createProviderProfile: asks<[profile: ProviderProfile], ProviderControlCenterSnapshot>(
    'burrowly:provider-profile-create',
  ),
  updateProviderProfile: asks<[id: string, patch: ProviderProfilePatch], ProviderControlCenterSnapshot>(
    'burrowly:provider-profile-update',
  ),
  /** A profile, its credential and its roles in one step. */
  saveProviderConfiguration: asks<[ProviderConfigurationSaveInput], ProviderControlCenterSnapshot>(
    'burrowly:provider-profile-save',
  ),
  /** Stores nothing. A newer test ends this one. */
  testProviderConfiguration: asks<[ProviderConfigurationSaveInput], ProviderTestResult>(
    'burrowly:provider-profile-test',
  ),
  /** The same for a model that hears: it records from now on. */
  beginProviderTranscriptionTest: asks<[ProviderConfigurationSaveInput], { sessionId: string }>(
    'burrowly:provider-profile-test-begin',
  ),
  finishProviderTranscriptionTest: asks<[session: string], ProviderTestResult>(
    'burrowly:provider-profile-test-finish',
  ),
  /** Settles once it no longer records. */
  awaitProviderTranscriptionTest: asks<[session: string], void>('burrowly:provider-profile-test-await'),
  /** Without a session, whatever is being tested. */
  cancelProviderTranscriptionTest: asks<[session?: string | null], { cancelled: boolean }>(
    'burrowly:provider-profile-test-cancel',
  ),
  deleteProviderProfile: asks<[id: string], ProviderControlCenterSnapshot>(
    'burrowly:provider-profile-delete',
  ),
  selectProviderProfile: asks<[role: ProviderRole, id: string | null], ProviderControlCenterSnapshot>(
    'burrowly:provider-profile-select',
  ),
  updateProviderGates: asks<[patch: ProviderGatesPatch], ProviderControlCenterSnapshot>(
    'burrowly:provider-gates-update',
  ),
  setProviderProfileCredential: asks<[id: string, credential: string], ProviderControlCenterSnapshot>(
    'burrowly:provider-profile-credential-set',
  ),
  getProviderProfileCredentialStatus: asks<[id: string], { hasCredential: boolean }>(
    'burrowly:provider-profile-credential-status',
  ),
  deleteProviderProfileCredential: asks<[id: string], ProviderControlCenterSnapshot>(
    'burrowly:provider-profile-credential-delete',
  ),

  /** Looks for them anew, as does the next one. */
  getVoiceDevices: asks<[], VoiceDeviceSnapshot>('burrowly:voice-devices-get'),
  refreshVoiceDevices: asks<[], VoiceDeviceSnapshot>('burrowly:voice-devices-refresh'),
  saveVoiceDevicePreferences: asks<[VoiceDevicePreferences], VoiceDeviceSnapshot>(
    'burrowly:voice-devices-save-preferences',
  ),
  /** Answers when it has been heard to its end. */
  playProviderPreview: asks<[clip: Uint8Array, mimeType: string], VoicePlaybackOutcome>(
    'burrowly:provider-preview-play',
  ),
  stopProviderPreview: asks<[], void>('burrowly:provider-preview-stop'),
  getSystemVoices: asks<[], { name: string; language: string }[]>('burrowly:system-voices-get'),
  speakSystemVoicePreview: asks<[voice: string], void>('burrowly:system-voice-preview'),

  getLanStatus: asks<[], VisitStatusSnapshot>('burrowly:get-lan-status'),

  getRemoteSnapshot: asks<[], RemoteSnapshot>('burrowly:remote-get-snapshot'),
  /** Opens or shuts the door for agents on other machines. Shut, it forgets where it was. */
  configureRemote: asks<[{ enabled: boolean; address?: string; port?: number }], RemoteSnapshot>(
    'burrowly:remote-configure',
  ),
  pairRemoteClient: asks<[{ name: string; scopes: RemoteScope[] }], RemoteClientCredentials>(
    'burrowly:remote-pair-client',
  ),
  rotateRemoteClient: asks<[clientId: string], RemoteClientCredentials>('burrowly:remote-rotate-client'),
  /** False: it was revoked before. */
  revokeRemoteClient: asks<[clientId: string], { revoked: boolean }>('burrowly:remote-revoke-client'),
};

// What the host tells by itself

export const controlCenterPushes = {
  onRouteChange: push('burrowly:control-center-route', params(isRouteTarget)),
  onDashboardRefresh: push('burrowly:dashboard-refresh', params()),
  /** Somebody who is choosing new keys has pressed those of another shortcut of ours. */
  onShortcutTaken: push('burrowly:shortcut-taken', params(isShortcutName)),
  /** A plugin changed by itself, or all of them speak another language now. */
  onPluginsRefresh: push('burrowly:plugins-refresh', params()),
  /** What is due has changed, or how the last sync went. */
  onManagerCheckInsRefresh: push('burrowly:manager-check-ins-refresh', params()),
};

// The page's one object

type Requests = typeof controlCenterRequests;
type Pushes = typeof controlCenterPushes;
type Method<M> = M extends Request<infer P, infer R> ? (...params: P) => Promise<R> : never;
type Subscription<M> = M extends Push<infer P> ? (listener: (...params: P) => void) => () => void : never;

/** The page hands over several parameters, and the message carries them as one record. */
export type SentAsOneRecord = 'setPetPinned' | 'updatePetWardrobe';

export type ControlCenterApi = {
  [K in Exclude<keyof Requests, SentAsOneRecord>]: Method<Requests[K]>;
} & { [K in keyof Pushes]: Subscription<Pushes[K]> } & {
  setPetPinned(petId: string, pinned: boolean): Promise<SettingsStateSnapshot>;
  updatePetWardrobe(petId: string, patch: PetWardrobeUpdate): Promise<PetWardrobeSnapshot>;
};
