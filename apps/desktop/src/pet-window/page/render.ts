/**
 * Builds the page of a pet's window. A page holds no script: what moves in it is styled, and the window's own page
 * script listens beside it.
 */
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { escapeHtml } from '../../../protocol/markup';
import { resolveCompanionDisplayName } from '../../../protocol/personality';
import type { PetLook } from '../../../protocol/pet-page';
import { type PetLooks, petLooksOf } from '../../../protocol/preferences';
import { isBusyReaction, type PetSpriteState } from '../../../protocol/reactions';
import type { AppState, InstalledPet } from '../../../protocol/state';
import type { TalkSnapshot } from '../../../protocol/talk';
import type { PetWardrobe } from '../../../protocol/wardrobe';
import { getActiveLocale, getActiveLocaleLang, t } from '../../i18n';
import type { Log } from '../../log';
import {
  builtInPet,
  builtInPetOutfitFileName,
  builtInPetWardrobe,
  defaultPetSprite,
  type GazeAnchor,
  getConfiguredSpriteCacheKey,
  getConfiguredSpriteStates,
  type InstalledPets,
  type PetFolders,
  petSourceOf,
  resolveEffectiveSpriteState,
  type WardrobeService,
} from '../../pets';
import type { Platform } from '../../platform';
import type { PetStanding } from '../on-top';
import {
  type Atlas,
  type DoubtedAtlases,
  doubtAtlas,
  findRenderableAtlas,
  isBeyondHelp,
  UnreadableAtlas,
} from './atlas-file';
import { createBubbleMarkup, type PetBubbleContent } from './bubble';
import { createButtonsMarkup } from './buttons';
import { fitPetScale, getPetWindowSpriteBottomInset } from './geometry';
import { createPinnedBubbleMarkup } from './plugin-bubble';
import { createCodexV2GazeCss, createSpriteBaseRule, createSpriteStateCss } from './sprite-styles';
import { createPetBodyMarkup, type PetRole } from './stage';
import { createPetLookCss, createPetWindowCss, type PetPageFonts } from './stylesheet';
import { textSizeOnPets } from './text-size';

/**
 * The plain fields are settled when the render is made. `look` and `html` are getters that build
 * their result again at each read, with the text size, drag region and painted state of that
 * moment. Both names are raw text and are escaped when the document is written.
 */
export interface PetRender {
  /** Names the look: with the same one, only the stage is new. */
  cacheKey: string;
  /** The `.stage` element. */
  bodyHtml: string;
  displayName: string;
  assetName: string;
  reactionState: PetSpriteState;
  atlas: Pick<Atlas, 'url' | 'layout'>;
  /**
   * Repeats the layout's version. The glance rules of the stylesheet exist for version 2 alone.
   */
  codexSpriteVersion: 1 | 2;
  /**
   * The key itself is missing when the pet's metadata has no anchor.
   */
  gazeAnchor?: GazeAnchor;
  petScale: number;
  gazeSpriteBottomInset: number;
  paused: boolean;
  flipped: boolean;
  /** What its bubble says, and how pressing that is. */
  words: { text: string; standing: PetStanding; asksUser: boolean };
  /** What takes the pointer besides the pet. */
  hasBubble: boolean;
  /**
   * True for a transient plugin bubble, for media unless the pet is paused, and for markup that
   * contains `long-message`.
   */
  hasTallBubble: boolean;
  hasPinned: boolean;
  // Both are built when they are asked for: most changes need only the stage.
  readonly look: PetLook;
  /** The whole document. */
  readonly html: string;
}

export interface PetPages {
  /** Always answers: the built-in pet stands in for a default pet that can't be rendered. */
  createDefaultPetRenderContent(
    content: PetBubbleContent & {
      paused: boolean;
      talk?: TalkSnapshot | undefined;
      dueCheckIns?: number;
      /** True when left out. Without, there are no buttons for what needs them. */
      hasKeyboardAndRoom?: boolean;
    },
  ): Promise<PetRender>;
  /** For every other window. Fails when the pet's files are unusable. */
  createExplicitPetRender(
    pet: InstalledPet,
    content: PetBubbleContent & { scale?: number; paused?: boolean },
  ): Promise<PetRender>;
  /** Of an outfit that the pet may wear next. Fails when the pet's files are unusable. */
  findAtlas(pet: InstalledPet, outfit: string): Promise<PetRender['atlas']>;
  /** A page could not show it. Later renders do without, if that is the picture's fault. */
  doubtAtlas(url: string): void;
}

/** `drag` where the desktop itself moves the window. */
export type PetDragRegion = 'drag' | 'no-drag';

export interface PetPageDeps {
  log: Log;
  os: Platform['os'];
  assetsFolder: string;
  /** Asked with each document. */
  getPetDragRegion(): PetDragRegion;
  /** How large the desktop wants its texts. */
  textSize(): number;
  /** The window shows the pet, and the page sleeps. */
  isPainted: boolean;
  state: {
    getAppStateSnapshot(): Pick<AppState, 'preferences' | 'pets'>;
    isPetFlippedHorizontally(petId: string): boolean;
    markPetBroken(petId: string, reason: string): unknown;
    missPetFiles(petId: string, reason: string): void;
  };
  folders: Pick<PetFolders, 'getPetDir' | 'readInPlace'>;
  installedPets: Pick<InstalledPets, 'readInstalledPetMetadata'>;
  wardrobe: Pick<WardrobeService, 'resolveRenderedPetOutfit'>;
}

/** A pet that is about to be shown, with its pictures found. */
interface Subject {
  /** Whose horizontal flip counts. */
  flipId: string;
  assetName: string;
  role: PetRole;
  scale: number;
  paused: boolean;
  /**
   * Opens the cache key. It keeps the default window and an explicit window of the same pet apart:
   * `default:fox` against `explicit:fox`.
   */
  cachePrefix: string;
  talk?: TalkSnapshot | undefined;
  dueCheckIns?: number | undefined;
  hasKeyboardAndRoom?: boolean | undefined;
  atlas: Atlas;
  gazeAnchor?: GazeAnchor;
  /** The installed pets' markup differs from the built-in one's. */
  sprite: { selector: string; markup: string; stageLabel: string };
}

export function createPetPages(deps: PetPageDeps): PetPages {
  const { log, state, folders, installedPets } = deps;
  // Taken off its object, so it is called without `this`. The same holds for
  // `resolveRenderedPetOutfit` below: whoever provides them must not rely on a receiver.
  const { getAppStateSnapshot } = state;
  const { resolveRenderedPetOutfit } = deps.wardrobe;
  // Going through `pathToFileURL` encodes spaces and characters such as `#` in the folder's path,
  // which would otherwise cut the address short.
  const assetUrl = (name: string) => pathToFileURL(join(deps.assetsFolder, name)).href;
  const fonts: PetPageFonts = {
    emoji: assetUrl('NotoColorEmoji.ttf'),
    text: assetUrl('Nunito.woff2'),
    textExtended: assetUrl('Nunito-Extended.woff2'),
  };

  // Shared by all renders of these pages: `doubtAtlas` adds to it, and each read of an installed
  // pet hands it to `findRenderableAtlas`. The built-in pet's pictures are not looked up in it.
  const doubted: DoubtedAtlases = new Map();
  // What the two public render methods decide. The name, atlas and sprite markup are added by the
  // built-in or the installed path, so a failed installed render can be repeated for the built-in
  // pet with the same request.
  type Request = Pick<
    Subject,
    'flipId' | 'role' | 'scale' | 'paused' | 'cachePrefix' | 'talk' | 'dueCheckIns' | 'hasKeyboardAndRoom'
  >;

  // An outfit without a file of its own gets the default picture. The layout is the same for all
  // outfits, so their files must share one grid of frames.
  const builtInAtlas = (outfit: string) => ({
    url: assetUrl(builtInPetOutfitFileName(outfit) ?? defaultPetSprite.fileName),
    layout: defaultPetSprite,
  });

  // Reads metadata and atlas inside a single `readInPlace` call for this pet. The outfit is chosen
  // by a callback because the wardrobe is known only once the metadata is read; a caller that
  // already knows the outfit ignores the argument. Any failure rejects, and the callers decide
  // what stands in.
  function readInstalledPet(pet: InstalledPet, chooseOutfit: (wardrobe: PetWardrobe | undefined) => string) {
    const source = petSourceOf(pet);
    return folders.readInPlace(pet.id, async () => {
      const metadata = await installedPets.readInstalledPetMetadata(pet.id, source);
      const outfitId = chooseOutfit(metadata.wardrobe);
      const folder = folders.getPetDir(pet.id, source);
      return { metadata, atlas: await findRenderableAtlas(folder, metadata, outfitId, doubted, log) };
    });
  }

  // Needs no pet folder and awaits nothing, which is why it can serve as the fallback. The outfit
  // goes into the cache token, so a change of clothes changes the key and brings a new look, not
  // just a new stage.
  function createBuiltInPetRender(request: Request, content: PetBubbleContent): PetRender {
    const outfit = resolveRenderedPetOutfit(builtInPet.id, builtInPetWardrobe);
    return render(
      {
        ...request,
        assetName: builtInPet.displayName,
        atlas: { ...builtInAtlas(outfit), cacheToken: `outfit-${outfit}` },
        sprite: {
          selector: '.sprite',
          markup: '<div class="sprite" role="img" aria-label="Quillby animated default pet"></div>',
          stageLabel: 'Burrowly default pet',
        },
      },
      content,
    );
  }

  async function createInstalledPetRender(
    pet: InstalledPet,
    request: Request,
    content: PetBubbleContent,
  ): Promise<PetRender> {
    const { metadata, atlas } = await readInstalledPet(pet, wardrobe =>
      resolveRenderedPetOutfit(pet.id, wardrobe),
    );
    // Escaped here because `createPetBodyMarkup` inserts its label as it is. `assetName` below
    // stays raw, since `createDocument` escapes it; passing the label there would escape it twice.
    const label = escapeHtml(pet.displayName);
    return render(
      {
        ...request,
        assetName: pet.displayName,
        atlas,
        ...(metadata.gazeAnchor && { gazeAnchor: metadata.gazeAnchor }),
        sprite: {
          selector: '.installed-sprite',
          markup: `<div class="installed-card" role="img" aria-label="${label}"><div class="installed-sprite"></div></div>`,
          stageLabel: label,
        },
      },
      content,
    );
  }

  // Joins a subject with its bubbles. It runs after the files are read and takes its own snapshot,
  // so preferences changed during the read already count, while the scale is still the one from
  // the request. An empty bubble string means there is none, and the flags below rest on that.
  function render(subject: Subject, content: PetBubbleContent): PetRender {
    const { preferences } = getAppStateSnapshot();
    const looks = petLooksOf(preferences);
    const { role, paused, scale, atlas, assetName, gazeAnchor } = subject;
    const flipped = state.isPetFlippedHorizontally(subject.flipId);
    // The name that people give their companion belongs to the default pet. A pet in any other
    // window goes by its own name, even if it is the same pet.
    const displayName =
      role === 'default'
        ? resolveCompanionDisplayName(preferences.personality.petName, assetName)
        : assetName;
    const bubble = createBubbleMarkup(content, paused);
    const pinned = createPinnedBubbleMarkup(content.pluginBubbles);
    // People write back, and it may stand for long.
    const isAnswer = content.pluginBubbles?.transient?.bubble.isAnswer;
    const shown = {
      displayName,
      assetName,
      reactionState: resolveEffectiveSpriteState(
        content.display?.reaction,
        content.badge,
        looks.reactionAnimationOverrides,
      ),
      flipped,
    };
    // Buttons belong to the default pet and give way to a bubble, unless that bubble is an answer
    // or a talk is going on. The words leave out the dismiss token, so the same bubble compares
    // equal from render to render. `asksUser` looks at the badge alone: with a transient plugin
    // bubble over a `waiting` badge it is true while the standing is `speaks`.
    return {
      ...shown,
      cacheKey: createCacheKey(subject, looks, flipped, deps.textSize()),
      bodyHtml: createPetBodyMarkup({
        label: subject.sprite.stageLabel,
        role,
        pinned,
        bubble,
        sprite: subject.sprite.markup,
        buttons:
          role === 'default' && (!bubble || isAnswer || subject.talk)
            ? createButtonsMarkup(looks, subject)
            : '',
      }),
      atlas,
      codexSpriteVersion: atlas.layout.version,
      ...(gazeAnchor && { gazeAnchor }),
      petScale: scale,
      gazeSpriteBottomInset: getPetWindowSpriteBottomInset(pinned !== '', looks.hudScale),
      paused,
      words: {
        text: withoutToken(bubble),
        standing: standingOf(content, bubble),
        asksUser: bubble !== '' && content.badge === 'waiting',
      },
      hasBubble: bubble !== '',
      hasTallBubble:
        content.pluginBubbles?.transient !== undefined ||
        (!paused && content.display?.mediaPath !== undefined) ||
        bubble.includes('long-message'),
      hasPinned: pinned !== '',
      get look() {
        return createLook(subject, flipped, looks);
      },
      // Relies on `this` being the render, whose `look` is then built within `createDocument`.
      get html() {
        return createDocument(this);
      },
    };
  }

  // The part of a page that can be exchanged while it lives. Attribute values are strings, as the
  // style rules match them literally, and `data-painted` is left out unless the window paints the
  // pet, because its rules ask for `"true"`.
  function createLook(subject: Subject, flipped: boolean, looks: PetLooks): PetLook {
    const { role, paused, atlas } = subject;
    return {
      styles: createStyles(subject, looks),
      attributes: {
        lang: getActiveLocaleLang(),
        'data-pet-role': role,
        'data-native-pet-drag': deps.getPetDragRegion() === 'drag' ? 'wayland' : 'manual',
        'data-flip-x': String(flipped),
        'data-codex-sprite-version': String(atlas.layout.version),
        'data-paused': String(paused),
        ...(deps.isPainted && { 'data-painted': 'true' }),
      },
      atlasUrl: atlas.url,
    };
  }

  // The root measures come first, then the base rule with the idle row, then the rules per state,
  // then the glances. The later ones override the custom properties that the base rule sets, and
  // they do so with more specific selectors. The last part is empty for a version 1 layout.
  function createStyles({ paused, scale, atlas, sprite }: Subject, looks: PetLooks): string {
    const { selector } = sprite;
    const states = getConfiguredSpriteStates(looks.waitingAnimationDurationMs);
    return [
      createPetLookCss({
        paused,
        scale,
        hudScale: looks.hudScale,
        textSize: textSizeOnPets(deps.textSize()),
        buttonsPosition: looks.petButtonsPosition,
        buttonsSize: looks.petButtonsSize,
      }),
      createSpriteBaseRule(selector, atlas.url, atlas.layout, states.idle),
      createSpriteStateCss(selector, states, atlas.layout),
      createCodexV2GazeCss(selector, atlas.layout),
    ].join('\n');
  }

  function createDocument({ look, bodyHtml, displayName, assetName, reactionState }: PetRender): string {
    // Reading `look` runs its getter, so it is taken once and used for both attributes and styles.
    const { lang, 'data-pet-role': role, ...others } = look.attributes;
    // A new page starts without motion or glance. No motion rule exists for `idle`, and the glance
    // rules know the indexes 0 to 15, so `neutral` matches none and the reaction state alone picks
    // the row.
    const attributes = {
      lang,
      'data-pet-role': role,
      'data-pet-display-name': escapeHtml(displayName),
      'data-pet-asset-name': escapeHtml(assetName),
      'data-reaction-state': reactionState,
      'data-motion-state': 'idle',
      ...others,
      'data-codex-gaze-index': 'neutral',
    };
    const windowCss = createPetWindowCss({
      plain: deps.os === 'win32',
      fonts,
    });
    // Each pair brings its own leading space, as in ` lang="en"`, so the joined text can follow
    // `<html` directly. Values are not escaped here: what may hold quotes must be escaped before.
    const root = Object.entries(attributes).map(([name, value]) => ` ${name}="${value}"`);
    // The look has a style element of its own, with an id, and stands after the window's styles.
    // Where both are equally specific the look wins, so the painted rules need their `!important`
    // to stop the animation.
    return `<!DOCTYPE html>
<html${root.join('')}>
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${contentSecurityPolicy}">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Burrowly ${t('integrations.defaultPet')}</title>
<style>${windowCss}</style>
<style id="look">${look.styles}</style>
</head>
<body>${bodyHtml}</body>
</html>
`;
  }

  return {
    async createDefaultPetRenderContent({ paused, talk, dueCheckIns, hasKeyboardAndRoom, ...content }) {
      const { preferences, pets } = getAppStateSnapshot();
      const request = {
        role: 'default',
        scale: preferences.petScale,
        paused,
        talk,
        dueCheckIns,
        hasKeyboardAndRoom,
      } as const;
      // A default pet that is no longer installed is not found, and one marked broken is passed
      // over, so its files are not tried again with each render.
      const chosen = pets.installed.find(({ id }) => id === preferences.defaultPetId);
      if (chosen && chosen.id !== builtInPet.id && !chosen.broken) {
        try {
          const own = { ...request, flipId: chosen.id, cachePrefix: `default:${chosen.id}` };
          // The `await` matters: without it a rejected render would leave this function directly
          // and skip the `catch`.
          return await createInstalledPetRender(chosen, own, content);
        } catch (error) {
          // Awaited so that the pet's state is settled before the built-in one is composed.
          await reportBroken(chosen, error);
        }
      }
      const flipId = getAppStateSnapshot().preferences.defaultPetId;
      return createBuiltInPetRender({ ...request, flipId, cachePrefix: 'default:builtin' }, content);
    },

    async createExplicitPetRender(pet, { scale, paused = false, ...others }) {
      // That pets are paused, the default one says for all.
      const content = paused ? { ...others, display: { reactionMessage: '', ...others.display } } : others;
      // A scale given by the caller wins over the preference, and either one is fitted. A scale of
      // 0 counts as given, since `??` passes over null and undefined alone.
      const request = {
        role: 'agent',
        flipId: pet.id,
        scale: fitPetScale(scale ?? getAppStateSnapshot().preferences.petScale),
        paused,
        cachePrefix: `explicit:${pet.id}`,
      } as const;
      if (pet.id === builtInPet.id) return createBuiltInPetRender(request, content);
      // A picture that can't be read is replaced by the built-in pet, under the same request. Any
      // other failure goes on to the caller. Unlike the default pet's path, this one leaves the
      // pet's state untouched.
      return createInstalledPetRender(pet, request, content).catch(error => {
        if (!(error instanceof UnreadableAtlas)) throw error;
        log.error('pet.window', 'pet damaged; showing the built-in one', error, { petId: pet.id });
        return createBuiltInPetRender(request, content);
      });
    },
    // Takes the outfit as given instead of asking what the pet wears now. Files of an installed
    // pet are read just as for a render, so doubted pictures count here, too.
    findAtlas: async (pet, outfit) =>
      pet.id === builtInPet.id ? builtInAtlas(outfit) : (await readInstalledPet(pet, () => outfit)).atlas,
    doubtAtlas: url => doubtAtlas(doubted, url),
  };

  // Sorts a failure into two kinds. Files that may come back are reported as missed, and the pet
  // keeps its place; a pet beyond help is marked broken, which makes later default renders skip
  // it.
  async function reportBroken(pet: InstalledPet, error: unknown): Promise<void> {
    const petId = pet.id;
    console.error(`Failed to render installed default pet ${petId}; falling back to built-in pet.`, error);
    // An error with an empty message, or a thrown value that is no `Error`, gets the general
    // sentence, so the reason is never empty.
    const reason = (error instanceof Error && error.message) || 'Installed pet rendering failed.';
    if (!(await isBeyondHelp(folders.getPetDir(petId, petSourceOf(pet)), error))) {
      log.warn('pet.window', 'default pet out of reach; the built-in one stands in', { petId, reason });
      return state.missPetFiles(petId, reason);
    }
    log.error('pet.window', 'default pet broken; showing the built-in one', error, { petId });
    // This runs inside the `catch` of the default render. An exception from here would reject that
    // render, and the built-in pet would not appear.
    try {
      state.markPetBroken(petId, reason);
    } catch (failure) {
      console.error(`Failed to mark installed pet ${petId} broken.`, failure);
    }
  }
}

/** Each render has another one. */
const withoutToken = (bubble: string) => bubble.replace(/ data-dismiss-token="[^"]*"/, '');

/**
 * The first match decides. Without a bubble a `waiting` badge is still `silent`, and a transient
 * plugin bubble over that badge `speaks`. A busy badge is `at work` while no message is set; an
 * empty message counts as set and gives `speaks`.
 */
function standingOf({ badge, display, pluginBubbles }: PetBubbleContent, bubble: string): PetStanding {
  if (!bubble) return 'silent';
  if (pluginBubbles?.transient) return 'speaks';
  if (badge === 'waiting') return 'asks';
  return badge && isBusyReaction(badge) && display?.message === undefined ? 'at work' : 'speaks';
}

/** Pictures and fonts from files, sounds of practice sessions, and no script at all. */
const contentSecurityPolicy =
  "default-src 'none'; img-src file: data: blob:; media-src data: blob:; connect-src burrowly-session-media:; font-src file:; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'; frame-src 'none'";

/**
 * Must change whenever the styles do, as an equal key means that just the stage is exchanged.
 * Reaction, bubbles and names are absent because they don't alter the styles.
 */
function createCacheKey(subject: Subject, looks: PetLooks, flipped: boolean, textSize: number): string {
  // Fields named here are written out below in a fixed form or left out on purpose. Whatever else
  // the looks hold lands in `others` and enters the key by value, so a new preference counts
  // without a change here. Such values must be primitive: `join` turns differing objects into the
  // same text.
  const {
    // The subject has its own size, and this only chooses what the stage shows.
    petScale,
    reactionAnimationOverrides,
    hudScale,
    showChatButton,
    showTalkButton,
    petButtonsPosition,
    petButtonsSize,
    waitingAnimationDurationMs,
    ...others
  } = looks;
  // With the chat button shown, the talk button hidden and small buttons on the left, the button
  // part reads `btn10:left:small`.
  return [
    subject.cachePrefix,
    subject.paused,
    subject.scale,
    `hud${hudScale}`,
    `text${textSize}`,
    `btn${Number(showChatButton)}${Number(showTalkButton)}:${petButtonsPosition}:${petButtonsSize}`,
    subject.atlas.cacheToken,
    getConfiguredSpriteCacheKey(waitingAnimationDurationMs),
    getActiveLocale(),
    flipped ? 'flipx' : 'noflip',
    ...Object.values(others),
  ].join(':');
}
