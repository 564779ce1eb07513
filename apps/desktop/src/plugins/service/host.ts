/** What this program does for plugins. */
import { t } from '../../i18n';
import { messageOf } from '../../log';
import type { PetWindows } from '../../pet-window';
import type { Platform } from '../../platform';
import { createPractices, type PracticeDeps } from '../../practice';
import type { Providers } from '../../providers';
import type { SecretsStore } from '../../secrets';
import type { Voice } from '../../voice';
import type { PluginCage } from '../cage';
import {
  type AudioCapabilityDeps,
  type Bubbles,
  createAudioCapability,
  createDefaultPluginHostCapabilities,
  createPluginSystem,
  type Pets,
  type PluginFiles,
  type PluginHostCapabilities,
  type PluginNotification,
  type PluginOauthBroker,
  type PluginSystemDeps,
  readSoundFile,
  type Secrets,
} from '../capabilities';
import { createPanels } from '../desktop/panels';
import type { createToasts } from '../desktop/toasts';
import { createWaitingRoom, type MayAppear } from '../desktop/waiting-room';
import {
  classifyPluginError,
  logPluginDiagnostic,
  type PluginDiagnosticFields,
} from '../runtime/diagnostics';
import type { PluginPetApi } from '../runtime/pet-api';

/**
 * Three factories below get this object whole (system, audio and panels), so the type joins their
 * needs with what is wired up here.
 */
export type PluginHostDeps = AudioCapabilityDeps &
  PluginSystemDeps & {
    platform: Pick<
      Platform,
      'app' | 'windows' | 'bridge' | 'displays' | 'session' | 'notifications' | 'sound'
    >;
    providers: Pick<Providers, 'ai' | 'settings'>;
    voice: Pick<Voice, 'pluginVoiceSpeak' | 'pluginVoiceListen'>;
    petWindows: Pick<PetWindows, 'keepAmongPets' | 'whatPetsNeed'>;
    /**
     * Asked at the moment of use, never remembered: whether anything may appear decides on dialogs
     * and quiet hours, whether letters are sealed decides on the wording of notices.
     */
    defaultPet: PracticeDeps['defaultPet'] & MayAppear;
    media: PracticeDeps['media'];
    info: PracticeDeps['info'];
    secretsStore: Omit<SecretsStore, 'clear'>;
    petApi: PluginPetApi;
    pets: Pets;
    bubbles: Bubbles;
    delivery: PluginHostCapabilities['delivery'];
    reminders: PluginHostCapabilities['reminders'];
    events: PluginHostCapabilities['events'];
    files: PluginFiles;
    oauth: PluginOauthBroker;
    showToast: ReturnType<typeof createToasts>;
    /** As people know the plugin. */
    nameOf(pluginId: string): string;
    /** The name that stands beside all its words. What comes with the program needs none. */
    signatureOf(pluginId: string): string | undefined;
    mostUninvitedPanels: PluginCage['mostUninvitedPanels'];
  };

/**
 * Spreads the defaults first and then puts the program's own capabilities over them. What could
 * disturb the user passes one of two gates: toasts and notices go through a waiting room, dialogs
 * and browser pages through ifAsked, which refuses at once. Failures of sign-in, AI and voice are
 * logged on their way back to the plugin.
 */
export function createPluginHostCapabilities(deps: PluginHostDeps): PluginHostCapabilities {
  const { log, platform, providers, secretsStore, pets, bubbles, delivery, reminders } = deps;
  const { events, files, oauth } = deps;
  const { current, isInQuietHours } = providers.settings;
  const fallback = createDefaultPluginHostCapabilities(deps.petApi);
  // Functions rather than values, so a setting that changes while plugins run counts from the next
  // question on.
  const settings = {
    audioAllowed: () => current().allowPluginAudio,
    dynamicSpeechAllowed: () => current().allowDynamicSpeech,
    voiceAllowed: () => current().allowPluginVoice,
    listenAllowed: () => current().allowMicrophone,
    // Nor is anything heard of a pet that its user has sent away.
    inQuietHours: () => isInQuietHours() || !deps.defaultPet.mayAnythingAppear(),
  };

  const system = createPluginSystem(deps);
  // Toasts and notices have a room each, because both are kept under the plugin's id and would
  // otherwise share one key.
  const waitingToasts = createWaitingRoom<string>(deps.defaultPet);
  const waitingNotices = createWaitingRoom<string>(deps.defaultPet);
  const isSomebodyHere = () => platform.windows.all().some(window => window.isFocused());

  return {
    ...fallback,
    bubbles,
    pets,
    audio: createAudioCapability(deps),
    // The signature comes after the spread, so a plugin can't sign its toast with another name:
    // whatever it passes as from is overwritten, even by undefined.
    toast: ({ pluginId }, toast) =>
      waitingToasts.show(pluginId, () =>
        deps.showToast({ ...toast, from: deps.signatureOf(pluginId) }, pluginId),
      ),
    delivery,
    reminders,
    events,
    // The wording is chosen inside the callback, so whether letters are sealed is asked when the
    // notice is shown.
    notify: ({ pluginId }, notification) =>
      waitingNotices.show(pluginId, () => notify(pluginId, notification)),
    panels: { open: createPanels(deps) },
    secrets: askingSecrets(secretsStore, isSomebodyHere),
    auth: {
      // The gate lies inside the logging, so a sign-in refused for a clean screen is logged as a
      // failure too. Refreshing and signing out don't pass the gate.
      oauth: (plugin, config) =>
        logged('oauth', () => ifAsked(() => oauth.oauth(plugin, config)), {
          pluginId: plugin.pluginId,
          provider: config.provider,
        }),
      refresh: (pluginId, provider) =>
        logged('oauth refresh', () => oauth.refresh(pluginId, provider), { pluginId, provider }),
      signOut: (pluginId, provider) =>
        logged('oauth signout', () => oauth.signOut(pluginId, provider), { pluginId, provider }),
    },
    files: {
      ...files,
      pick: options => ifAsked(() => files.pick(options)),
      save: file => ifAsked(() => files.save(file)),
    },
    system: { ...system, openExternal: url => ifAsked(() => system.openExternal(url)) },
    ai: {
      available: providers.ai.available,
      // Logged without fields: a failure leaves its duration, reason and code, but not which
      // plugin asked.
      complete: request => logged('ai complete', () => providers.ai.complete(request)),
      stream: (request, onToken) => logged('ai stream', () => providers.ai.stream(request, onToken)),
    },
    voice: {
      speak: (...speech) => logged('voice speak', () => deps.voice.pluginVoiceSpeak(...speech)),
      listen: (...listen) => logged('voice listen', () => deps.voice.pluginVoiceListen(...listen)),
    },
    session: createPractices({
      platform,
      signatureOf: deps.signatureOf,
      log,
      defaultPet: deps.defaultPet,
      media: deps.media,
      info: deps.info,
      // Both must hold: with plugin audio allowed but the pet sent away, inQuietHours answers true
      // and the sound is refused.
      soundsAllowed: () => settings.audioAllowed() && !settings.inQuietHours(),
      readSound: readSoundFile,
    }),
    settings,
  };

  /** A dialog or a page in the browser can't wait for later: by then nobody knows what it was for. */
  async function ifAsked<T>(open: () => Promise<T>): Promise<T> {
    // On a clean screen nobody asks for anything but in a window of ours.
    const mayOpen = deps.defaultPet.mayAnythingAppear() || isSomebodyHere();
    // Thrown before open is called, so the plugin gets a rejected promise and no dialog has begun.
    if (!mayOpen) throw new Error('The user wants nothing on the screen now.');
    return open();
  }

  /** Sealed as letters are. */
  async function notify(pluginId: string, { title, body = '', sound }: PluginNotification): Promise<void> {
    const { notifications } = platform;
    const from = deps.signatureOf(pluginId);
    // A title "Drink" from a plugin signed "Pocket" becomes "Drink – Pocket"; without a signature
    // it stays "Drink".
    const open = { title: from ? `${title} – ${from}` : title, body };
    // Tells whose letter it is but nothing of what it says. A click shows the open one as a second
    // notice, for which no sound is requested.
    const sealed = {
      title: deps.nameOf(pluginId),
      body: t('letter.sealed'),
      clicked: () => void notifications.show(open),
    };
    const notice = deps.defaultPet.areLettersSealed() ? sealed : open;
    // A falsy answer is taken to mean that the system has no notifications. It is logged and
    // thrown, so the plugin doesn't believe its notice was shown.
    if (await notifications.show({ ...notice, audible: sound })) return;
    logPluginDiagnostic(log, 'warn', 'notify failed', { reason: 'unsupported' });
    throw new Error('OS notifications are not supported on this system.');
  }

  async function logged<T>(
    what: string,
    operation: () => Promise<T>,
    fields: PluginDiagnosticFields = {},
  ): Promise<T> {
    const begun = performance.now();
    try {
      // The await matters: without it a rejection would leave this function past the catch, and
      // nothing would be logged.
      return await operation();
    } catch (error) {
      logPluginDiagnostic(log, 'warn', `${what} failed`, {
        ...fields,
        durationMs: performance.now() - begun,
        reason: messageOf(error),
        errorCode: classifyPluginError(error),
      });
      // The same error goes on to the caller; logging doesn't swallow it.
      throw error;
    }
  }
}

/**
 * The desktop may ask for the password of a locked store, but only whoever has just wanted something of the plugin, or is at a
 * window of ours. There no plugin brings it up twice.
 */
function askingSecrets(store: PluginHostDeps['secretsStore'], isSomebodyHere: () => boolean): Secrets {
  // Lasts as long as these capabilities do. An id that is in it bars unwished questions, not
  // wished ones.
  const haveAsked = new Set<string>();
  // The question now open, if there is one. Writes that come meanwhile wait for it instead of
  // raising another.
  let asking: Promise<void> | undefined;

  async function ask(pluginId: string, isWished: boolean): Promise<void> {
    if (!isWished && (haveAsked.has(pluginId) || !isSomebodyHere())) return;
    // A store that is open already doesn't use up the plugin's one question, which stays for a
    // time when it is locked.
    if (await store.isOpen()) return;
    // Noted before unlocking, so a question that fails or is turned down counts as asked.
    haveAsked.add(pluginId);
    await store.unlock();
  }

  return {
    ...store,
    async set(pluginId, key, value, isWished = false) {
      // The finally callback runs after this assignment even when ask returns at once, so asking
      // can't be left holding a finished question.
      asking ??= ask(pluginId, isWished).finally(() => {
        asking = undefined;
      });
      // If unlocking rejects, so does this, and nothing is written. If no question was put, the
      // write is tried all the same and the store decides.
      await asking;
      await store.set(pluginId, key, value);
    },
  };
}
