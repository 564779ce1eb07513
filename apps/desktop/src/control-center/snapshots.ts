/** What the page is told, made anew for every question. */
import type {
  DashboardSnapshot,
  I18nSnapshot,
  InstalledPetEntry,
  LaunchAtLoginState,
  PetsStateSnapshot,
  ReactionAnimationSettingsSnapshot,
  SettingsStateSnapshot,
  ShortcutSnapshot,
  ShownPreferences,
} from '../../protocol/control-center';
import type { PetAssistantPersonality } from '../../protocol/personality';
import {
  hudScaleOptions,
  maxPinnedPets,
  petScaleOptions,
  type Settings,
  settings,
  waitingAnimationDurationOptions,
} from '../../protocol/preferences';
import { allowedReactions } from '../../protocol/reactions';
import type { InstalledPet, Preferences } from '../../protocol/state';
import { type AppStateStore, findDefaultPet, nameOfDefaultPet, type Shell } from '../app';
import {
  getActiveLocale,
  getActiveMessages,
  inActiveLanguage,
  LOCALE_LABELS,
  SUPPORTED_LOCALES,
  t,
} from '../i18n';
import type { Installs } from '../installs';
import { messageOf } from '../log';
import {
  codexV2SpriteLayout,
  defaultPetSprite,
  defaultReactionToSpriteState,
  getConfiguredSpriteStates,
  type InstalledPets,
  petSourceOf,
  selectableAnimations,
} from '../pets';
import type { Platform } from '../platform';
import type { PluginService } from '../plugins';
import type { PetPictures } from './pet-pictures';
import type { ControlCenterWindow } from './window';

export interface SnapshotDeps {
  platform: Pick<Platform, 'os' | 'app' | 'shortcuts'>;
  state: Pick<AppStateStore, 'getAppStateSnapshot' | 'keepsChanges'>;
  shell: Pick<Shell, 'shortcuts' | 'releases'>;
  installs: Pick<Installs, 'getCatalogUiState'>;
  installedPets: Pick<InstalledPets, 'readInstalledPetSpriteLayout'>;
  pictures: Pick<PetPictures, 'getDefaultPetPreview'>;
  plugins: Pick<PluginService, 'countPlugins' | 'deliveries'>;
  window: Pick<ControlCenterWindow, 'broadcastDashboardRefresh'>;
}

export type Snapshots = ReturnType<typeof createSnapshots>;

/**
 * The catalog summary is made once here, not per question, because it remembers its last answer
 * and any request still under way between dashboards.
 */
export function createSnapshots(deps: SnapshotDeps) {
  const { platform, state, installedPets, plugins } = deps;
  const { getAppStateSnapshot } = state;
  const { shortcuts, releases } = deps.shell;
  const { getDefaultPetPreview } = deps.pictures;
  const getCatalogSummary = createCatalogSummary(deps);

  // Built-in pets share one known layout and need no reading. For the others a rejected read
  // becomes `undefined` and the pet goes out without a layout, so that one unreadable pet doesn't
  // fail the `Promise.all` of its callers.
  async function withLayout(pet: InstalledPet): Promise<InstalledPetEntry> {
    if (pet.builtIn) return { ...pet, spriteLayout: codexV2SpriteLayout };
    const spriteLayout = await installedPets
      .readInstalledPetSpriteLayout(pet.id, petSourceOf(pet))
      .catch(() => undefined);
    return spriteLayout ? { ...pet, spriteLayout } : pet;
  }

  return {
    getSettingsStateSnapshot(): SettingsStateSnapshot {
      // Read once, so that the preferences, the pet list and the default pet's name all come from
      // the same moment.
      const appState = getAppStateSnapshot();
      const { preferences, pets } = appState;
      return {
        preferences: visible(preferences),
        defaultPetName: nameOfDefaultPet(appState),
        areKept: state.keepsChanges(),
        petScaleOptions,
        hudScaleOptions,
        petPoolCandidates: pets.installed
          .filter(pet => !pet.builtIn && !pet.broken && pet.id !== preferences.defaultPetId)
          .map(({ id, displayName }) => ({ id, displayName })),
        pinnedPetsLimit: maxPinnedPets,
        voiceAssistantShortcutStatus: explained(shortcuts.talk.getSnapshot()),
        chatShortcutStatus: explained(shortcuts.chat.getSnapshot()),
        petToggleShortcutStatus: explained(shortcuts.petToggle.getSnapshot()),
        shortcutsReachEverywhere: platform.shortcuts.reachEverywhere,
      };
    },

    async getDashboardSnapshot(): Promise<DashboardSnapshot> {
      const appState = getAppStateSnapshot();
      const { preferences, pets, activity } = appState;
      const pet = findDefaultPet(appState);
      // A count of zero is dropped like a missing one. Counts whose pet is no longer installed
      // find no match here, so they stay in `activity` but get no entry in `companions`.
      const counted = pets.installed.filter(({ id }) => activity.perPetActivityCounts[id]);
      // Started together, so the wait is that of the slowest, not the sum. The catalog gives up
      // waiting by itself, but a preview that rejects fails the whole dashboard.
      const [preview, catalog, companions] = await Promise.all([
        getDefaultPetPreview(),
        getCatalogSummary(),
        Promise.all(counted.map(withLayout)),
      ]);
      // `appState` dates from before the wait, while letters, plugin count and update status are
      // read after it. `preview` is spread last, so its fields win over any of the same name
      // above.
      return {
        defaultPet: {
          id: pet?.id ?? preferences.defaultPetId,
          displayName: nameOfDefaultPet(appState),
          assetName: pet?.displayName ?? 'Burrowly',
          petName: preferences.personality.petName,
          ...preview,
        },
        letters: plugins.deliveries.letters(),
        installedPetCount: pets.installed.length,
        catalog,
        plugins: plugins.countPlugins(),
        updateStatus: releases.getUpdateStatus(),
        activity,
        companions: Object.fromEntries(
          companions.map(({ id, displayName, spriteLayout }) => [id, { displayName, spriteLayout }]),
        ),
      };
    },

    async getReactionAnimationSettingsSnapshot(): Promise<ReactionAnimationSettingsSnapshot> {
      const { waitingAnimationDurationMs, reactionAnimationOverrides = {} } =
        getAppStateSnapshot().preferences;
      const { previewSpriteUrl, spriteLayout } = await getDefaultPetPreview();
      const { neutralPose: _, ...sprite } = defaultPetSprite;
      // In `sprite` the pet's own layout overrides the default one, and `states` comes last
      // because it depends on the chosen waiting duration. Of the durations only 1010 is labelled
      // normal; any other value, including one added later, reads as relaxed.
      return {
        reactions: allowedReactions.map(id => ({
          id,
          label: t(`settings.reaction.${id}.label`),
          description: t(`settings.reaction.${id}.description`),
          defaultAnimation: defaultReactionToSpriteState[id],
        })),
        animations: selectableAnimations.map(id => ({
          id,
          label: t(`settings.animation.${id}.label`),
          description: t(`settings.animation.${id}.description`),
        })),
        sprite: { ...sprite, ...spriteLayout, states: getConfiguredSpriteStates(waitingAnimationDurationMs) },
        waitingAnimationDurationMs,
        waitingAnimationDurationOptions: waitingAnimationDurationOptions.map(({ value }) => ({
          value,
          label: t(
            value === 1010
              ? 'settings.waitingAnimationDuration.normal'
              : 'settings.waitingAnimationDuration.relaxed',
          ),
        })),
        overrides: reactionAnimationOverrides,
        previewSpriteUrl,
      };
    },

    getI18nSnapshot: (): I18nSnapshot => ({
      locale: getActiveLocale(),
      localePreference: getAppStateSnapshot().preferences.locale,
      availableLocales: SUPPORTED_LOCALES.map(value => ({ value, label: LOCALE_LABELS[value] })),
      messages: getActiveMessages(),
    }),

    // Where launching at login isn't supported, `&&` stops before the platform is asked, and
    // `enabled` is false.
    getLaunchAtLoginState(): LaunchAtLoginState {
      const supported = isLaunchAtLoginSupported(platform);
      return { supported, enabled: supported && platform.app.getLaunchAtLogin() };
    },

    async getPetsStateSnapshot(): Promise<PetsStateSnapshot> {
      const { preferences, pets } = getAppStateSnapshot();
      // `inSentences` must see the raw reason, and `withLayout` comes last because it turns each
      // pet into a promise. `Promise.all` keeps the installed order.
      const installed = pets.installed.map(inSentences).map(describePet).map(withLayout);
      return {
        preferences: { defaultPetId: preferences.defaultPetId },
        pets: { installed: await Promise.all(installed) },
      };
    },
  };
}

/** Pets of our own are described in English. */
export const describePet = <P extends { description?: string | undefined }>(pet: P): P =>
  pet.description ? { ...pet, description: inActiveLanguage(pet.description) } : pet;

/**
 * Gives back a copy, leaving the pet in the app state with its raw reason. Applying it twice would
 * go wrong: a translated sentence no longer begins with an error code.
 */
const inSentences = (pet: InstalledPet): InstalledPet =>
  pet.broken ? { ...pet, brokenReason: t(whyBroken(pet.brokenReason)) } : pet;

/** What the system says of files begins with its code, what was found in them doesn't. */
function whyBroken(reason = '') {
  // Must come before the general test below, which would match these codes too. "ENOENT: no such
  // file" gives away, "EACCES: permission denied" gives unreadable.
  if (/^(ENOENT|ENOTDIR)\b/.test(reason)) return 'pets.status.away';
  if (/\btoo heavy to draw\b/.test(reason)) return 'problem.tooHeavy';
  // Needs a capital straight after the E, so "Error: bad sheet" counts as damaged, as does an
  // empty or absent reason.
  return /^E[A-Z]+\b/.test(reason) ? 'pets.status.unreadable' : 'pets.status.damaged';
}

export const isLaunchAtLoginSupported = ({ os }: Pick<Platform, 'os'>): boolean => os !== 'linux';

function visible(preferences: Preferences): ShownPreferences {
  // The keys of `settings` decide what the page sees: a preference missing there isn't sent unless
  // added by hand, as the two pet lists are below.
  const names = Object.keys(settings) as (keyof typeof settings)[];
  // The locale is left out here; `getI18nSnapshot` reports it as `localePreference`.
  const { locale: _, ...shown } = Object.fromEntries(
    names.map(name => [name, preferences[name]]),
  ) as Settings;
  const { petPoolOrder, pinnedPets } = preferences;
  return { ...shown, personality: inWords(shown.personality), petPoolOrder, pinnedPets };
}

/**
 * An empty reason is dropped altogether, not passed on as an empty string.
 */
const explained = ({ reason, ...shortcut }: ShortcutSnapshot): ShortcutSnapshot =>
  reason ? { ...shortcut, reason: inActiveLanguage(reason) } : shortcut;

/** As long as nobody has written anything else there, it is in English. */
const inWords = (personality: PetAssistantPersonality): PetAssistantPersonality => ({
  ...personality,
  tone: inActiveLanguage(personality.tone),
  style: inActiveLanguage(personality.style),
  ownerAddress: inActiveLanguage(personality.ownerAddress),
});

type CatalogSummary = DashboardSnapshot['catalog'];

/** The network may take its time; the dashboard doesn't wait for it, and is told when there is news. */
const catalogPatienceMs = 150;

function createCatalogSummary({
  installs,
  window,
}: Pick<SnapshotDeps, 'installs' | 'window'>): () => Promise<CatalogSummary> {
  // The last answer, failures included; it stands in when the next one is slow.
  let known: CatalogSummary | undefined;
  // The request under way, shared by everyone who asks meanwhile; `undefined` when there is none.
  let asked: Promise<CatalogSummary> | undefined;

  // Turns a failed request into an answer. If it rejected instead, `asked` would never be cleared
  // and every later question would get the same failure.
  async function ask(): Promise<CatalogSummary> {
    try {
      const { source, total, page, pageCount, error } = await installs.getCatalogUiState();
      return { source, total, page, pageCount, error };
    } catch (error) {
      return { source: 'error', error: messageOf(error) || 'Catalog unavailable.' };
    }
  }

  return async () => {
    // The callback below sees the flag of the call that started the request. Calls that join later
    // run out of patience later, so if one of them is late, this one is too.
    let isLate = false;
    asked ??= ask().then(answer => {
      // Compared before `known` is replaced. Without this check, a slow catalog with an unchanged
      // answer could cause a refresh, a new question and another refresh, without end.
      const isNews = JSON.stringify(answer) !== JSON.stringify(known);
      known = answer;
      // Cleared so that the next question asks again; `known` only bridges the wait and doesn't
      // replace a request.
      asked = undefined;
      if (isLate && isNews) window.broadcastDashboardRefresh();
      return answer;
    });
    const patience = new Promise<undefined>(resolve => setTimeout(resolve, catalogPatienceMs, undefined));
    const answer = await Promise.race([asked, patience]);
    // `ask` gives an object, so `undefined` means the timer won. An answer after 80 ms is returned
    // directly, with no refresh. One after 400 ms is late: at 150 ms the caller gets `known`, or a
    // bare "remote" the first time, and at 400 ms a refresh goes out if the answer differs.
    isLate = answer === undefined;
    return answer ?? known ?? { source: 'remote' };
  };
}
