/** What a plugin has built up since its start, as far as others than the calls that made it look at it. */
import type { PluginCommandMeta, PluginMenuItem, PluginStatus } from '../../../protocol/plugins';
import type { BubbleHandle } from '../../pet-window';
import type { PluginFunction } from './context';
import type { PluginSchedule } from './schedule';
import { createPluginSubscriptions, type PluginSubscriptions } from './subscriptions';

export interface LiveBubble {
  handle: BubbleHandle;
  /** What the plugin wants to hear of it. */
  listeners: Partial<Record<'action' | 'submit' | 'dismiss', (value: unknown) => void>>;
}

export interface PluginSdkState {
  bubbles: Map<string, LiveBubble>;
  /** In the order of their first registration. */
  commands: Map<string, { meta: PluginCommandMeta; run: PluginFunction }>;
  /** Its user has run one of them, or chosen something in its menu, just now. */
  userCommandDepth: number;
  /** So many panels and file dialogs it has opened since its start, or is about to. */
  windowsOpened: number;
  menuItems: PluginMenuItem[];
  menuListeners: Set<(itemId: string) => Promise<void>>;
  status?: PluginStatus;
  /** In the order in which they were set. */
  schedules: Map<string, PluginSchedule>;
  /** Ids of the files that its user has chosen for it, or dropped on a pet. */
  pickedFiles: Set<string>;
  subscriptions: PluginSubscriptions;
}

export const createPluginSdkState = (): PluginSdkState => ({
  bubbles: new Map(),
  commands: new Map(),
  userCommandDepth: 0,
  windowsOpened: 0,
  menuItems: [],
  menuListeners: new Set(),
  schedules: new Map(),
  pickedFiles: new Set(),
  subscriptions: createPluginSubscriptions(),
});
