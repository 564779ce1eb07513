/** Plugins as people see them: what each may do, how it is doing, and its settings. */
import type { PluginConfigField, PluginConfigSchema, PluginConfigType } from './plugin-settings';
import type { TeamOwnership } from './state';

// What a plugin may do

/** What each lets a plugin do, for its author. */
const basePluginPermissions = {
  'pet:speak': 'Bubbles with words, on its own pets and on the user’s.',
  'pet:reaction': 'Reactions, such as `waving`.',
  'pet:move': 'Walking, following the pointer, falling.',
  timer: 'The timers of a plugin without code. A script asks for `schedule`.',
  schedule: 'Being called later: once, again and again, or at a time of the day.',
  storage: 'Keeping values until the next start, 5 MiB in all.',
  status: 'A line beside the plugin in the Control Center.',
  commands: 'Commands and lines in the pet’s menu.',
  network: 'Reading from the hosts that `network` names.',
};

/** What only manifests of version 3 can ask for. */
const laterPluginPermissions = {
  'pet:interact': 'Buttons and fields in bubbles. Beside `pet:speak`.',
  'pet:pin': 'Bubbles that stay below the pet. Beside `pet:speak`.',
  'pet:animate': 'The size of a pet, and pictures of the plugin’s own in its place.',
  'pet:speak:dynamic': 'Bubbles with words that a model has written. Beside `pet:speak`.',
  'pet:drop': 'Hearing what people drop on a pet. Beside `events`.',
  'pets:read': 'Which pets there are, and where they stand.',
  'pets:manage': 'Bringing further pets onto the desktop, showing and hiding them.',
  audio: 'Sounds.',
  events: 'Hearing of clicks on pets, of the time of the day, of agents and the like.',
  'ui:toast': 'Short notes at the edge of the screen.',
  'ui:panel': 'Windows with pages of the plugin’s own.',
  'ui:delivery': 'Letters that a courier brings.',
  'ui:session': 'Guided practices around the user’s pet.',
  notify: 'Notifications of the desktop.',
  bus: 'Messages to and from other plugins.',
  ai: 'Asking the model that people have set up for their plugins.',
  secrets: 'Keeping keys and passwords encrypted.',
  'voice:speak': 'Reading words aloud.',
  'voice:listen': 'Hearing one sentence through the microphone.',
  auth: 'Signing in at Google or Spotify.',
  files: 'Files that people choose, and saving some where they say.',
  'system:openExternal': 'Opening web pages in the browser.',
  'system:metrics': 'How busy the computer is.',
  clipboard: 'Reading and writing the clipboard’s text.',
  'network:write': 'Sending to these hosts, not only reading. Beside `network`.',
  'network:local': 'Hosts of this computer and its own network. Beside `network`.',
};

type Words<T> = readonly (keyof T)[];
export const pluginV3Permissions = Object.keys(laterPluginPermissions) as Words<
  typeof laterPluginPermissions
>;
export const pluginPermissionUses = { ...basePluginPermissions, ...laterPluginPermissions };
export type PluginPermission = keyof typeof pluginPermissionUses;
/** In the order in which approvals are stored and shown. */
export const pluginPermissions = Object.keys(pluginPermissionUses) as readonly PluginPermission[];

// Settings

export type {
  PluginConfigField,
  PluginConfigOption,
  PluginConfigSchema,
  PluginConfigType,
} from './plugin-settings';
/** The settings themselves. */
export type PluginConfig = Record<string, unknown>;

/** One thing that is wrong with a manifest or with settings. `path` begins with `$` and leads to it. */
export interface PluginManifestError {
  path: string;
  code: string;
  message: string;
}

/** A sound that the user chose from their disk; plugins never learn where it lies. */
export interface UserSoundRef {
  kind: 'user-sound';
  id: string;
  name: string;
}

// What the program tells of its plugins

export interface PluginsSnapshot {
  plugins: SafePluginRecord[];
  /** With the list of them: it was damaged, so that some are missing since this start, or it can't be read now. */
  trouble?: 'lost' | 'outOfReach';
}

/** From the catalog (or with the program), from a developer's folder, or from the organisation. */
export type PluginSource = 'catalog' | 'local' | 'team';
export type PluginRuntimeKind = 'declarative' | 'javascript';

/** An installed plugin. No path of an installation is in it. */
export interface SafePluginRecord extends Partial<PluginPresentation> {
  id: string;
  version: string;
  source: PluginSource;
  /** The developer's own folder. */
  sourcePath?: string;
  teamOwnership?: TeamOwnership;
  teamPolicy?: 'required' | 'optional';
  /** Comes with the program. */
  bundled?: true;
  enabled: boolean;
  isStarting?: true;
  brokenReason?: string;
  approvedPermissions: PluginPermission[];
  runtime?: PluginRuntimeKind;
  sdkVersion?: string;
  catalogDisabled?: boolean;
  catalogDeprecated?: boolean;
  catalogStatusReason?: string;
  /** What its folder asks for by now, and its user hasn't allowed. Until then the earlier copy runs. */
  waitsFor?: PluginWishes;
  /** Why what its folder holds by now can't be installed. Until then the earlier copy runs. */
  folderFault?: string;
}

export interface PluginWishes {
  permissions: PluginPermission[];
  hosts: string[];
}

/** What only a readable manifest tells. Its texts are translated. */
export interface PluginPresentation {
  name: string;
  description?: string;
  icon?: PluginIconName;
  /** An SVG picture of the plugin's own. */
  iconDataUrl?: string;
  /** It had one, which would have held up the page. */
  iconIsTooHeavy?: true;
  configSchema?: PluginConfigSchema;
  /** The settings in force. */
  effectiveConfig: PluginConfig;
  /** Why some of what is stored isn't in force. */
  configErrors: PluginManifestError[];
  spritePreviews?: Record<string, PluginSpritePreview>;
  /** Of the running plugin. */
  commands: PluginCommandMeta[];
  status?: PluginStatus;
}

export const pluginIconNames = [
  'plugin',
  'bell',
  'timer',
  'github',
  'heart',
  'sparkles',
  'coffee',
  'focus',
  'droplet',
] as const;
export type PluginIconName = (typeof pluginIconNames)[number];

/** How a strip of frames, side by side in one picture, is played. */
export interface PluginSpriteLayout {
  frameWidth: number;
  frameHeight: number;
  frames: number;
  /** Of one pass through all frames. */
  durationMs: number;
}

export interface PluginSpritePreview extends PluginSpriteLayout {
  url: string;
}

export interface PluginStatus {
  text: string;
  tone?: 'info' | 'success' | 'warning' | 'error';
}

/** One line of a plugin's own part of the pet's menu. */
export interface PluginMenuItem {
  id: string;
  title: string;
  enabled?: false;
  checked?: true;
}

/** What a running plugin is up to, for developers. */
export interface PluginInspectorState {
  schedules: { id: string; type: string; nextRunMs: number }[];
  commands: PluginCommandMeta[];
  menuItems: PluginMenuItem[];
  status?: PluginStatus;
  activeBubbles: number;
  eventSubscriptions: number;
  /** Calls in the current minute, by their kinds. */
  quotaCounters: Record<string, number>;
}

export interface PluginCommandMeta {
  id: string;
  title: string;
  description?: string;
  form?: PluginCommandForm;
  placement?: 'top' | 'submenu';
  priority?: number;
  featured?: true;
  icon?: string | { kind: 'icon'; name: string };
  timeoutMs?: number;
}

export interface PluginCommandForm {
  fields: PluginCommandFormField[];
  submitLabel?: string;
}

export interface PluginCommandFormField
  extends Pick<PluginConfigField, 'default' | 'options' | 'min' | 'max' | 'maxLength'> {
  id: string;
  type: Exclude<PluginConfigType, 'secret' | 'sound'>;
  label: string;
  required?: true;
}

/** What every operation on plugins answers, whether or not it succeeded. */
export interface PluginActionResult {
  ok: boolean;
  /** For the user, when it failed. */
  error?: string;
  snapshot: PluginsSnapshot;
  /** The user closed a picker or declined. */
  canceled?: true;
  sound?: UserSoundRef;
}

// The catalog

export interface PluginCatalogSnapshot {
  plugins: PluginCatalogListing[];
  /** For the user, when the catalog couldn't be read. */
  error?: string;
}

/** A plugin that this version of the program can install. */
export interface PluginCatalogListing {
  id: string;
  name: string;
  version: string;
  description: string;
  runtime: PluginRuntimeKind;
  icon?: PluginIconName;
  /** An SVG picture of the plugin's own. */
  iconDataUrl?: string;
  permissions: PluginPermission[];
  sdkVersion?: string;
  /** From the catalog, or with the program. */
  installed: boolean;
  bundled?: true;
  /** Who has it keeps it, and nobody else gets it. */
  deprecated?: true;
  statusReason?: string;
  publisherType?: 'official' | 'community';
}
