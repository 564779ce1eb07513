/** What a developer can ask of a throwaway instance: what people and agents can do, and pictures. */
import { validateReaction, validateSayMessage } from '@burrowly/client';
import { type ControlCenterRouteTarget, isControlCenterRoute } from '../../protocol/control-center-route';
import { namedSounds } from '../../protocol/pet-page';
import type { AppStateStore } from '../app';
import type { PetAssistant } from '../assistant';
import type { ManagerCheckInService } from '../check-ins';
import type { ControlCenter } from '../control-center';
import type { DefaultPet, DefaultPetCheckIns } from '../default-pet';
import type { Installs } from '../installs';
import type { Log } from '../log';
import type { DesktopWindow, Platform } from '../platform';
import type { PluginService } from '../plugins';
import type { Providers } from '../providers';
import type { TeamService } from '../teams';
import { createChatMethods } from './chat-methods';
import { optionalNumber, type Parameters, requireFlag, requireRecord, requireText } from './parameters';
import { takeScreenshot } from './screenshot';
import type { CaptureMethods } from './socket';
import { createTeamMethods } from './team-methods';
import { waitUntil } from './wait-until';

/**
 * Each service is narrowed to the members used here, so a test can stand in for it with little.
 */
export interface CaptureMethodsDeps {
  platform: Platform;
  log: Log;
  state: AppStateStore;
  defaultPet: Pick<
    DefaultPet,
    | 'getDefaultPetWindow'
    | 'isDefaultPetVisible'
    | 'refresh'
    | 'applyExternalPetReaction'
    | 'applyExternalPetSay'
    | 'playOnDefaultPet'
    | 'setDefaultPetPanelState'
  >;
  controlCenter: Pick<ControlCenter, 'openControlCenterWindowTarget' | 'getControlCenterWindow'>;
  installs: Pick<Installs, 'setDefaultInstalledPet'>;
  plugins: Pick<PluginService, 'getSnapshot' | 'executeCommand' | 'deliveries'>;
  assistant: Pick<PetAssistant, 'conversation' | 'archive'>;
  providers: Pick<Providers, 'settings' | 'profiles'>;
  teams: Pick<
    TeamService,
    'handleDeepLink' | 'getSnapshot' | 'submitEnrollment' | 'syncNow' | 'approveTeamPluginPermissions'
  >;
  managerCheckIns: Pick<ManagerCheckInService, 'syncNow'>;
  defaultPetCheckIns: Pick<DefaultPetCheckIns, 'openDefaultPetCheckIn'>;
  /**
   * One object shared with the session, which changes it when the plugins' start succeeds or
   * fails. It must be passed on by reference and read at each request; a copy would stay at "not
   * ready".
   */
  startup: { ready: boolean; failure?: string };
}

/**
 * Leaves time for the answer to `quit` to reach the caller before the program goes down.
 */
const quitDelayMs = 50;
/**
 * Half an hour in milliseconds, after which a delivery shown for a picture expires.
 */
const deliveryMs = 30 * 60_000;

/**
 * Builds the table from method name to handler. Handlers check their parameters and throw on bad
 * ones, and what they return is the answer to the caller.
 */
export function createCaptureMethods(deps: CaptureMethodsDeps): CaptureMethods {
  const { platform, log, state, defaultPet, controlCenter, installs, plugins, startup, defaultPetCheckIns } =
    deps;

  // Without a `window` parameter the pet's window is meant. A name that is unknown and a window
  // that is closed end in the same error, so callers get a window or an exception.
  function findWindow(parameters: Parameters): DesktopWindow {
    const name = parameters.window === undefined ? 'pet' : requireText(parameters, 'window');
    // The getters are handed over without their objects, so they must not depend on `this`.
    const find: Record<string, () => DesktopWindow | undefined> = {
      pet: defaultPet.getDefaultPetWindow,
      'control-center': controlCenter.getControlCenterWindow,
      // Several deliveries may be up at once; the first window of the list is taken.
      delivery: () => plugins.deliveries.windows()[0],
    };
    // Keeps names inherited by every object, such as "constructor", from being called as a getter.
    const window = Object.hasOwn(find, name) ? find[name]?.() : undefined;
    if (!window) throw new Error(`The ${name} window is not open.`);
    return window;
  }

  /** Runs `action` on the page's first match, which it knows as `element`. False: there was none. */
  async function onElement(parameters: Parameters, selector: string, action: string): Promise<boolean> {
    // `JSON.stringify` turns the selector into a quoted literal, so quotes or backslashes in it
    // can't break the script. The action is inserted as code and may itself return false to report
    // that the element doesn't suit.
    const found = await findWindow(parameters).page.runScript(`
      const element = document.querySelector(${JSON.stringify(selector)});
      if (!element) return false;
      ${action}
      return true;`);
    // The page's answer has no known type, so anything but true counts as not found.
    return found === true;
  }

  // For actions where a missing element is an error. Answers the selector, which the caller gets
  // back as confirmation.
  async function touch(parameters: Parameters, action: string): Promise<string> {
    const selector = requireText(parameters, 'selector');
    if (!(await onElement(parameters, selector, action))) throw new Error(`No element matches ${selector}.`);
    return selector;
  }

  async function listPlugins() {
    const snapshot = await plugins.getSnapshot();
    // Reduces the snapshot to what a caller needs to pick a command. The defaults give a plugin
    // without a broken reason null, and one without commands an empty list.
    return snapshot.plugins.map(({ id, enabled, brokenReason = null, commands = [] }) => ({
      id,
      enabled,
      broken: brokenReason,
      commands: commands.map(command => command.id),
    }));
  }

  return {
    // Can be asked at any time, also before the plugins have started: they are listed only once
    // `ready` is true, and until then, or after a failed start, the list is empty.
    status: async () => ({
      pid: process.pid,
      pluginsReady: startup.ready,
      pluginStartupError: startup.failure ?? null,
      petVisible: defaultPet.isDefaultPetVisible(),
      plugins: startup.ready ? await listPlugins() : [],
    }),

    async 'plugin.command'(parameters) {
      const pluginId = requireText(parameters, 'pluginId');
      const commandId = requireText(parameters, 'commandId');
      // Left out, the arguments stay undefined and are passed on so; given, they must be an
      // object.
      const args = parameters.args === undefined ? undefined : requireRecord(parameters, 'args');
      // Logs whether there were arguments, not what they held.
      log.info('capture', 'plugin command', { pluginId, commandId, hasArgs: args !== undefined });
      const { ok, error } = await plugins.executeCommand(pluginId, commandId, args);
      // The plugin service reports failure in its result, which has to become an exception here to
      // reach the caller as an error.
      if (!ok) throw new Error(error);
      return { pluginId, commandId };
    },

    'pet.say'(parameters) {
      const message = validateSayMessage(parameters.message);
      const reaction = parameters.reaction === undefined ? undefined : validateReaction(parameters.reaction);
      return defaultPet.applyExternalPetSay(message, reaction);
    },

    'pet.react': ({ reaction }) => defaultPet.applyExternalPetReaction(validateReaction(reaction)),

    'pet.play'(parameters) {
      const sound = requireText(parameters, 'sound');
      // Searching the list, rather than testing membership, gives the value the narrower type that
      // playing needs.
      const name = namedSounds.find(known => known === sound);
      if (!name) throw new Error(`"sound" must be one of ${namedSounds.join(', ')}.`);
      return { played: defaultPet.playOnDefaultPet({ kind: 'named', name }) };
    },

    ...createChatMethods(deps),

    'pet.buttons'(parameters) {
      // Both flags are read before anything changes, so a bad `talk` leaves the chat button as it
      // was.
      const chat = requireFlag(parameters, 'chat');
      const talk = requireFlag(parameters, 'talk');
      state.updatePreferences({ showChatButton: chat, showTalkButton: talk });
      // The preferences are stored first, so that the refresh has the new values to work with.
      defaultPet.refresh();
      return { chat, talk };
    },

    async 'control-center.open'(parameters) {
      const route = requireText(parameters, 'route');
      // `routeTarget` runs before the opening, so an unknown route throws without a window
      // appearing.
      controlCenter.openControlCenterWindowTarget(routeTarget(route));
      const window = controlCenter.getControlCenterWindow();
      if (!window) throw new Error('The Control Center window did not open.');
      // Opening and showing are separate moments; the size is set, and the caller answered, once
      // the window can be seen.
      await waitUntil(() => window.isVisible(), 'the Control Center window to show');
      const width = optionalNumber(parameters, 'width', { usual: 1180, min: 640, max: 2400 });
      const height = optionalNumber(parameters, 'height', { usual: 800, min: 480, max: 1600 });
      // Fractions are accepted as input and rounded here, while the answer repeats the numbers as
      // they were given or defaulted.
      window.setContentSize({ width: Math.round(width), height: Math.round(height) });
      return { route, width, height };
    },

    ...createTeamMethods(deps),

    'check-in.open'() {
      defaultPetCheckIns.openDefaultPetCheckIn();
      return { opened: true };
    },

    async 'delivery.show'(parameters) {
      // Read once, so that the key and the expiry rest on the same moment.
      const now = Date.now();
      // `map` yields an array of unknown length to the compiler; the cast restores the four
      // places, which hold because `requireText` throws for any that is missing.
      const [pluginId, courier, title, detail] = ['pluginId', 'courier', 'title', 'detail'].map(name =>
        requireText(parameters, name),
      ) as [string, string, string, string];
      // The time in the key sets deliveries from different milliseconds apart.
      await plugins.deliveries.send(pluginId, {
        key: `capture.${now}`,
        courier: { kind: 'sprite', name: courier },
        title,
        detail,
        expiresAt: now + deliveryMs,
      });
      // Sending may finish before a courier is on screen, and a shot taken right after this answer
      // needs a visible window. Any visible delivery window ends the wait.
      await waitUntil(
        () => plugins.deliveries.windows().some(window => window.isVisible()),
        'the courier window',
      );
      return { pluginId, courier };
    },
    'delivery.clear'(parameters) {
      // Takes the plugin's name, so deliveries are cleared for one plugin at a time.
      plugins.deliveries.teardown(requireText(parameters, 'pluginId'));
      return { cleared: true };
    },

    async 'pet.select'(parameters) {
      const petId = requireText(parameters, 'petId');
      // Awaited before the refresh, which would otherwise run while the choice is still being
      // made.
      await installs.setDefaultInstalledPet(petId);
      defaultPet.refresh();
      return { petId };
    },

    'ui.click': async parameters => ({ clicked: await touch(parameters, 'element.click();') }),

    'ui.scroll': async parameters => ({
      scrolled: await touch(parameters, "element.scrollIntoView({ block: 'start' });"),
    }),

    async 'ui.type'(parameters) {
      const selector = requireText(parameters, 'selector');
      const { text } = parameters;
      // Not `requireText`, since an empty string is a valid input here: it clears the field.
      if (typeof text !== 'string') throw new Error('"text" must be a string.');
      // False covers two cases, no match for the selector and a match without a `value`, so the
      // message speaks of a text field.
      if (!(await onElement(parameters, selector, typing(text))))
        throw new Error(`No text field matches ${selector}.`);
      return { typed: selector };
    },

    async shot(parameters) {
      const shot = await takeScreenshot(parameters, {
        displays: platform.displays,
        findWindow,
        // Compared at the time of asking, because the Control Center's window may be opened or
        // closed between shots.
        isFramed: window => window === controlCenter.getControlCenterWindow(),
      });
      log.info('capture', 'shot written', { ...shot });
      return shot;
    },

    quit() {
      // Quitting at once could cut the connection before the answer is written, so it waits until
      // this handler has returned.
      setTimeout(() => platform.app.quit(), quitDelayMs);
      return { quitting: true };
    },
  };
}

function routeTarget(word: string): ControlCenterRouteTarget {
  // "providers" is a shorthand for a tab inside the assistant route, so it is handled before the
  // check for real routes.
  if (word === 'providers') return { route: 'assistant', assistantTab: 'providers' };
  if (!isControlCenterRoute(word)) throw new Error('"route" is not a Control Center route.');
  return { route: word };
}

/** The prototype's setter, since page frameworks watch the element's own and would miss the change. */
const typing = (text: string): string => `
      if (!('value' in element)) return false;
      element.focus();
      Object.getOwnPropertyDescriptor(Object.getPrototypeOf(element), 'value').set.call(element, ${JSON.stringify(text)});
      element.dispatchEvent(new Event('input', { bubbles: true }));
      if (element.localName === 'select') element.dispatchEvent(new Event('change', { bubbles: true }));`;
