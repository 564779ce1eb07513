/** Puts the calls of a plugin's start together, and clears away what the plugin leaves behind. */
import type { PluginDeliverySpec } from '@burrowly/plugin-sdk';
import type { PluginInspectorState } from '../../../protocol/plugins';
import type { Log } from '../../log';
import type { Internet } from '../../network';
import type { PluginHostCapabilities } from '../capabilities';
import type { PluginTexts } from '../package';
import type { PluginSdkApi } from './api';
import type { AssistantCapabilities } from './assistant';
import { createAccountCalls } from './calls/accounts';
import { createBusCalls, createPluginBus } from './calls/bus';
import { createCommandCalls } from './calls/commands';
import { createDeliveryCalls, validateLetter } from './calls/deliveries';
import { createEventCalls } from './calls/events';
import { createLogCalls } from './calls/log';
import { createModelCalls } from './calls/models';
import { createOwnCalls } from './calls/own';
import { createPanelCalls } from './calls/panels';
import { createPetCalls } from './calls/pets';
import { createReminderCalls } from './calls/reminders';
import { createSessionCalls } from './calls/sessions';
import { createSoundCalls } from './calls/sounds';
import { createSystemCalls } from './calls/system';
import { createUiCalls } from './calls/ui';
import { createPluginSdkContext, type PluginSdkContext, type PluginSdkStart } from './context';
import { createNetCalls } from './net';
import { createScheduleCalls, type ScheduleDeps } from './schedule';
import { createPluginSdkState } from './state';
import { createStorageCalls, type PluginStorage } from './storage';
import { executeCommand, executeMenuSelect, notRegistered } from './user-commands';

export interface PluginSdkDeps extends Pick<ScheduleDeps, 'whenClockMoves'> {
  log: Log;
  host: PluginHostCapabilities;
  internet: Internet;
  texts: Pick<PluginTexts, 'makePluginT' | 'resolvePluginText'>;
  storage: Pick<PluginStorage, 'open'>;
  assistant: Pick<AssistantCapabilities, 'createCalls'>;
  /** What running plugins say of themselves is other than before. */
  pluginsChanged(): void;
}

export interface PluginSdk {
  /** For one start of a plugin. Every call is refused once its signal has ended it. */
  createApi(start: PluginSdkStart): PluginSdkApi;

  /** With the names that their manifests give them, and the signals that end them. */
  listRunning(): (PluginPublicState & { id: string; name: string; signal: AbortSignal })[];
  // Of a plugin that doesn't run, there is nothing.
  getPublicState(pluginId: string): PluginPublicState;
  /**
   * A plugin that doesn't run has an empty state here too, and causes no error.
   */
  getInspectorState(pluginId: string): PluginInspectorState;
  /** `args` are what the command's form has asked for. Fails as the command does. */
  executeCommand(pluginId: string, commandId: string, args?: unknown): Promise<void>;
  executeMenuSelect(pluginId: string, itemId: string): Promise<void>;
  /** As if the plugin had asked for it. */
  deliver(pluginId: string, letter: PluginDeliverySpec): Promise<void>;
}

export type PluginPublicState = Pick<PluginInspectorState, 'commands' | 'menuItems' | 'status'>;

/**
 * A change at 0 ms and one at 200 ms are told together at 300. One at 310 is told at 610.
 */
const tellAfterMs = 300;

/**
 * Each start gets a context, which its calls share and which `running` holds under the plugin's id
 * until the signal aborts. The user's side goes through that map: reading gives an empty state for
 * an absent plugin, while running a command, choosing from the menu and delivering are refused.
 */
export function createPluginSdk(deps: PluginSdkDeps): PluginSdk {
  const { log, host, texts } = deps;
  // By plugin id, with at most one context each: a newer start takes the place of an older one.
  const running = new Map<string, PluginSdkContext>();
  // One for all plugins, or they couldn't hear each other.
  const bus = createPluginBus();

  let telling: NodeJS.Timeout | undefined;
  /** One after the other, plugins change several things at once. */
  function changed(): void {
    // Further changes don't begin the wait anew, so a plugin that keeps changing things can't put
    // the telling off forever.
    if (telling) return;
    telling = setTimeout(() => {
      // Cleared first, so that a change made while `pluginsChanged` runs sets a new timer and
      // isn't lost.
      telling = undefined;
      deps.pluginsChanged();
    }, tellAfterMs).unref();
  }

  // The empty state is made for the reader alone and isn't kept.
  const stateOf = (pluginId: string) => running.get(pluginId)?.state ?? createPluginSdkState();

  function getPublicState(pluginId: string): PluginPublicState {
    const { commands, menuItems, status } = stateOf(pluginId);
    // Of a command only its `meta` is handed out; whatever else its entry holds stays inside.
    return { commands: [...commands.values()].map(({ meta }) => meta), menuItems, status };
  }

  return {
    createApi(start) {
      const context = createPluginSdkContext(start, host);
      running.set(context.pluginId, context);
      // Made once, as the UI and reminder calls use the same sound calls that the API offers.
      const sounds = createSoundCalls(context);
      // Of two groups with a route of the same name, the later one would silently win, so their
      // names have to differ.
      const api = {
        ...createPetCalls(context),
        ...createUiCalls(context, sounds, texts),
        ...createDeliveryCalls(context),
        ...createReminderCalls(context, sounds),
        ...createPanelCalls(context),
        ...createSessionCalls(context, deps.internet),
        ...sounds,
        ...createEventCalls(context),
        ...createBusCalls(context, bus),
        ...createCommandCalls(context, changed),
        ...createModelCalls(context),
        ...createAccountCalls(context),
        ...createSystemCalls(context),
        ...createScheduleCalls(context, deps),
        ...createStorageCalls(context, deps.storage),
        ...createNetCalls(context, deps.internet),
        ...deps.assistant.createCalls(context),
        ...createOwnCalls(context, texts),
        ...createLogCalls(context, log),
      };
      start.signal.addEventListener('abort', () => {
        // An old start's signal may abort after the plugin has started anew. The entry is then the
        // new context's and has to stay.
        if (running.get(context.pluginId) === context) running.delete(context.pluginId);
        clearAway(context);
      });
      return api;
    },

    listRunning: () =>
      [...running.values()].map(({ pluginId: id, manifest: { name }, signal }) => ({
        id,
        name,
        signal,
        ...getPublicState(id),
      })),
    getPublicState,
    getInspectorState(pluginId) {
      const { schedules, bubbles, subscriptions } = stateOf(pluginId);
      // Entries that `createSchedules` makes also hold timers and functions, so just the plain
      // fields are picked. The quota counters belong to the context and not to its state, so they
      // are looked up in `running`.
      return {
        ...getPublicState(pluginId),
        schedules: [...schedules].map(([id, { type, nextRunMs }]) => ({ id, type, nextRunMs })),
        activeBubbles: bubbles.size,
        eventSubscriptions: subscriptions.count(),
        quotaCounters: running.get(pluginId)?.rates.counts() ?? {},
      };
    },
    // Async, so that an absent plugin too gives a rejected promise and not a throw.
    async executeCommand(pluginId, commandId, args) {
      const context = running.get(pluginId);
      if (!context) throw notRegistered(pluginId, commandId, []);
      await executeCommand(context, commandId, args);
    },
    async executeMenuSelect(pluginId, itemId) {
      const context = running.get(pluginId);
      if (!context) throw new Error('Plugin menu item is not registered.');
      await executeMenuSelect(context, itemId);
    },
    // The letter is validated with the plugin's own context first, and if that throws, nothing is
    // registered.
    async deliver(pluginId, letter) {
      const context = running.get(pluginId);
      if (!context) throw new Error('Plugin is unavailable for delivery.');
      await host.delivery.register(context, validateLetter(context, letter), () => {});
    },
  };
}

/** Nobody waits for any of it. */
function clearAway({ state, host, pluginId }: PluginSdkContext): void {
  state.subscriptions.endAll();
  // Goes over a copy, as dismissing a bubble may take it out of the map.
  for (const { handle } of [...state.bubbles.values()]) handle.dismiss();
  host.reminders.withdraw(pluginId);
  host.delivery.teardown(pluginId);
}
