/** Plugins as people see them: what each may do, how it is doing, and its settings. */
import type { TeamOwnership } from './state';

// What a plugin may do

const basePluginPermissions = [
  'pet:speak',
  'pet:reaction',
  'pet:move',
  'timer',
  'schedule',
  'storage',
  'status',
  'commands',
  'network',
] as const;

/** What only manifests of version 3 can ask for. */
export const pluginV3Permissions = [
  'pet:interact',
  'pet:pin',
  'pet:animate',
  'pet:speak:dynamic',
  'pet:drop',
  'pets:read',
  'pets:manage',
  'audio',
  'events',
  'ui:toast',
  'ui:panel',
  'ui:delivery',
  'ui:session',
  'notify',
  'bus',
  'ai',
  'secrets',
  'voice:speak',
  'voice:listen',
  'auth',
  'files',
  'system:openExternal',
  'system:metrics',
  'clipboard',
  'network:write',
  'network:local',
] as const;

/** In the order in which approvals are stored and shown. */
export const pluginPermissions = [...basePluginPermissions, ...pluginV3Permissions] as const;
export type PluginPermission = (typeof pluginPermissions)[number];

// Settings

export const pluginConfigTypes = [
  'text',
  'textarea',
  'number',
  'boolean',
  'select',
  'time',
  'date',
  'multiSelect',
  'list',
  'secret',
  'sound',
] as const;
export type PluginConfigType = (typeof pluginConfigTypes)[number];

/** The fields of a plugin's settings by their keys. */
export type PluginConfigSchema = Record<string, PluginConfigField>;
/** The settings themselves. */
export type PluginConfig = Record<string, unknown>;

export interface PluginConfigField {
  type: PluginConfigType;
  label?: string;
  description?: string;
  default?: unknown;
  /** Of `select` and `multiSelect`. */
  options?: PluginConfigOption[];
  /** Shows a select's options as moving pictures. */
  presentation?: 'sprite-grid';
  min?: number;
  max?: number;
  /** Of the number's input alone: other values are fine. */
  step?: number;
  /** In UTF-16 code units. */
  maxLength?: number;
  maxItems?: number;
  /** The fields of each item of a list. */
  itemSchema?: PluginConfigSchema;
}

export interface PluginConfigOption {
  label: string;
  value: string;
  previewSprite?: string;
}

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
  brokenReason?: string;
  approvedPermissions: PluginPermission[];
  runtime?: PluginRuntimeKind;
  sdkVersion?: string;
  catalogDisabled?: boolean;
  catalogDeprecated?: boolean;
  catalogStatusReason?: string;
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
