/** What a plugin puts on the screen. */
import type { Stop } from './pets.js';
import type { OwnData, PluginHostSound, PluginUserSound } from './services.js';
import type { PluginSessionDescriptor, PluginSessionHandle } from './sessions.js';

// The plugin's own files

/** A file that the plugin's manifest declares. */
export interface PluginAssetRef {
  kind: 'icon' | 'image' | 'svg' | 'sprite' | 'sound';
  name: string;
}

export interface Assets {
  icon(name: string): PluginAssetRef;
  image(name: string): PluginAssetRef;
  svg(name: string): PluginAssetRef;
  sprite(name: string): PluginAssetRef;
  sound(name: string): PluginAssetRef;
}

/** Icons that the program draws. */
export type PluginHostIcon =
  | 'info'
  | 'check'
  | 'alert'
  | 'heart'
  | 'star'
  | 'bell'
  | 'coffee'
  | 'timer'
  | 'droplet'
  | 'sparkles'
  | 'zap'
  | 'moon'
  | 'sun'
  | 'food'
  | 'play'
  | 'pause';

export type PluginTone = 'info' | 'success' | 'warning' | 'error';

export interface Ui {
  /** On the user's own pet. Needs `pet:speak`. */
  bubble(bubble: string | PluginBubbleSpec): Promise<PluginBubbleHandle>;
  /** Stays until somebody sees to it. Needs `pet:speak`. */
  alert(alert: string | PluginAlertSpec): Promise<PluginAlertHandle>;
  /** Needs `ui:toast`. */
  toast(toast: { text: string; tone?: PluginTone; durationMs?: number }): Promise<void>;
  /**
   * A window with a page of the plugin's own. Of those that nobody has asked for by a command, two are open at once, and the next
   * waits until one of them closes. Needs `ui:panel`.
   */
  panel(panel: PluginPanelSpec): Promise<PluginSdkPanelHandle>;
  /** A courier brings a letter across the screen. Needs `ui:delivery`. */
  delivery(delivery: PluginDeliverySpec): Promise<PluginDeliveryHandle>;
  /**
   * For words that must reach the user. Settles only when they have confirmed them, which may take days: the pet says them once
   * somebody is there, and what nobody has clicked comes as a letter. Whatever hasn't settled when the plugin ends is
   * forgotten, so keep it, and ask again at the next start. Needs `pet:speak` and `ui:delivery`.
   */
  remind(reminder: PluginReminder): Promise<PluginReminderAnswer>;
  /** Takes back the one with this key, if it is still there. */
  stopReminding(key: string): Promise<void>;
  /** A guided practice around the user's own pet. Needs `ui:session`. Fails on native Wayland, where a pet has no room for it. */
  session(session: PluginSessionDescriptor): Promise<PluginSessionHandle>;
  readonly menu: PluginMenu;
}

// Bubbles

/** One of: text or markdown, a picture, or a HUD. */
export interface PluginBubbleSpec {
  text?: string;
  /** `**bold**`, `*emphasis*` and `` `code` ``. */
  markdown?: string;
  icon?: PluginHostIcon | PluginAssetRef;
  svg?: PluginAssetRef;
  image?: PluginAssetRef;
  /** Gauges beside the pet, in a pinned bubble. */
  hud?: { items: PluginBubbleHudItem[] };
  /** A small header above the text. */
  indicator?: false | PluginBubbleIndicator;
  tone?: PluginTone;
  accent?: 'blue' | 'purple' | 'green' | 'amber' | 'red' | 'pink' | 'slate';
  /** From 500 to 600,000. Without it, a bubble stays for six seconds. */
  durationMs?: number;
  /** Stays until it is dismissed. It also hides what agents say, so give it a `durationMs`, too. */
  sticky?: boolean;
  /**
   * Stays below the pet, whatever else is said there. A text stands as it is written: four lines at most, with room for some
   * 28 letters each. Needs `pet:pin`.
   */
  pin?: boolean;
  /** `low` also says that the words only tell the present, such as a song's name: your next ones take their place. */
  priority?: 'low' | 'normal' | 'high' | 'urgent';
  dismissOn?: ('timeout' | 'click' | 'petClick' | 'action' | 'outsideClick')[];
  /**
   * One to four buttons; leave it out for none. Needs `pet:interact`. Give people the time to press one, by a `durationMs` or
   * as `sticky`.
   */
  actions?: PluginBubbleAction[];
  /** Needs `pet:interact`. On native Wayland, where a pet has no keyboard, all but a `select` fail. */
  input?: PluginBubbleInput;
  /** The text comes from a model. Needs `pet:speak:dynamic`. */
  dynamic?: boolean;
}

export interface PluginBubbleHudItem {
  icon: PluginHostIcon | PluginAssetRef;
  /** From 0 to 100. */
  value: number;
  label?: string;
  tone?: 'amber' | 'blue' | 'green' | 'pink' | 'slate' | 'red';
}

export interface PluginBubbleIndicator {
  label?: string;
  icon?: PluginHostIcon | PluginAssetRef;
  svg?: PluginAssetRef;
  image?: PluginAssetRef;
  tone?: PluginTone;
  color?: string;
  background?: string;
  borderColor?: string;
}

export interface PluginBubbleAction {
  id: string;
  label: string;
  style?: 'default' | 'primary' | 'danger';
  icon?: PluginHostIcon;
  /** True when left out. */
  dismissesBubble?: boolean;
}

export interface PluginBubbleInput {
  id: string;
  type: 'text' | 'number' | 'select';
  placeholder?: string;
  submitLabel?: string;
  default?: string | number;
  options?: { value: string; label: string }[];
}

export interface PluginBubbleHandle {
  readonly id: string;
  update(patch: PluginBubbleSpec): Promise<void>;
  dismiss(): Promise<void>;
  pin(): Promise<void>;
  unpin(): Promise<void>;
  onAction(listener: (actionId: string) => void): void;
  onSubmit(listener: (values: Record<string, unknown>) => void): void;
  /** With why: `manual`, `unpinned`, `click`, `timeout`, `replaced`, … */
  onDismiss(listener: (reason: string) => void): void;
}

export interface PluginAlertSpec extends PluginBubbleSpec {
  sound?: string | PluginAssetRef;
  volume?: number;
  /** Also a notification of the system. Needs `notify`. */
  notify?: boolean | { title: string; body?: string; sound?: boolean };
  title?: string;
  body?: string;
}

export interface PluginAlertHandle extends PluginBubbleHandle {
  acknowledge(): Promise<void>;
}

// Panels

export interface PluginPanelSpec {
  /** The name under which the manifest declares it. */
  panel: string;
  title?: string;
  width?: number;
  height?: number;
}

/**
 * What a panel's page finds as `burrowlyPanel`. The page is one HTML file, in which its scripts and styles stand. Of the plugin's
 * folder it can show the pictures and play the sounds that the manifest declares in `assets`, by their paths; nothing else is
 * there, and nothing comes from the network. Without styles of its own it looks like the rest of the program.
 */
export interface PluginPanelPage {
  /**
   * Reaches the listener that the plugin has set with `onMessage`. Before that it is lost, so let the plugin speak first. Rejects
   * for what isn't JSON, or has more than 64 KiB.
   */
  postMessage(message: unknown): Promise<void>;
  /** What the plugin has said earlier is told to the first listener. Answers what ends it. */
  onMessage(listener: (message: OwnData) => void): () => void;
  close(): Promise<void>;
}

/** Once its window is closed, all but `close` fail. */
export interface PluginSdkPanelHandle {
  readonly id: string;
  show(): Promise<void>;
  hide(): Promise<void>;
  /** Up to 32 KiB of JSON. It waits until the page listens. */
  postMessage(message: unknown): Promise<void>;
  onMessage(listener: (message: OwnData) => void): void;
  close(): Promise<void>;
}

// Deliveries

export interface PluginDeliverySpec {
  /** A later delivery with the same key takes its place. */
  key: string;
  courier: PluginAssetRef;
  title: string;
  detail?: string;
  /** Milliseconds since 1970, at most a week ahead. */
  expiresAt: number;
}

export interface PluginDeliveryHandle {
  dismiss(): Promise<void>;
  onDismiss(listener: (reason: string) => void): void;
}

// Reminders

export interface PluginReminder {
  /** A later one with the same key takes its place. */
  key: string;
  /** Up to 200 characters in one line. What others had better not read over a shoulder comes as a letter. */
  text: string;
  /** What the pet says instead of such a text. */
  discreet?: string;
  /** A few words above it, such as what it is about. */
  title: string;
  icon?: PluginHostIcon | PluginAssetRef;
  /**
   * The time that the words are meant for, in milliseconds since 1970. They never come earlier, and when they come later, they
   * name it.
   */
  at?: number;
  /** Any of them confirms. Needs `pet:interact`. */
  actions?: PluginBubbleAction[];
  /** Is heard together with the words. Needs `audio`. */
  sound?: PluginHostSound | PluginAssetRef | PluginUserSound;
  /**
   * `letter`: comes as one at once. `offer`: nobody would miss it, so it waits until the pet has nothing else to do, is said
   * once, and needs no `ui:delivery`.
   */
  as?: 'letter' | 'offer';
}

export interface PluginReminderAnswer {
  /** Otherwise it was taken back or replaced, or was an offer that nobody took. */
  isConfirmed: boolean;
  /** The id of the button. */
  action?: string;
}

// The pet's menu

export interface PluginMenu {
  /** Takes the place of all that the plugin had there; at most 16. Needs `commands`. */
  setItems(items: PluginMenuItem[]): Promise<void>;
  onSelect(listener: (itemId: string) => void): Stop;
}

export interface PluginMenuItem {
  id: string;
  title: string;
  enabled?: boolean;
  checked?: boolean;
}
