/** Builds the windows of all pets: the default pet's and every other one's. */
import { rm } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { petScaleOverride } from '../../protocol/pet-page';
import type { AppStateStore, PetOwners } from '../app';
import { makePrivate } from '../files';
import { t } from '../i18n';
import type { Log } from '../log';
import { carrierRoom, defaultPetWindowSize, type Motion } from '../motion';
import { createInstalledPets, createPetFolders, createSpriteReader, createWardrobeService } from '../pets';
import type { DesktopWindow, Platform, Point, Size } from '../platform';
import type { LayerShell } from '../wayland';
import { createPetContentLoader } from './content';
import {
  createPetContextMenu,
  type PetContextMenuAction,
  type PetContextMenuDeps,
  type PetMenuTalk,
} from './context-menu';
import { createPetGaze } from './gaze';
import { createPetInputShape } from './input-shape';
import { createPetInteraction } from './interaction';
import { installMotionStatePublisher } from './motion-state';
import { createPetsOnTop } from './on-top';
import { createPetPages, fitPetScale, type PetBubbleContent, type PetRender } from './page';
import { createPetPagePushes } from './page-pushes';
import { createOrbs } from './painted/orb';
import { createPaintedPets } from './painted/painted-pets';
import { createPetPlaces } from './pet-places';
import type { PetWindowInteractionHooks, PetWindows } from './pet-windows';
import type { PetMenuPlugins } from './plugin-menu';
import { createPetRefresh } from './refresh';
import { createRoomForWords } from './room-for-words';
import { createPetShowing } from './showing';
import { createSpareWindows } from './spare-windows';
import { createPetSpeech } from './speech';

/** The way out where a pet isn't seen, or leaves traces: its page shows it, at ten times the cost. */
const isPainted = process.env.BURROWLY_PETS_IN_PAGE !== '1';

/** What hasn't moved for this long has come to rest. */
const restsAfterMs = 150;

/**
 * What may be left out has a plain meaning: without `arePetsPaused` no pet counts as paused, and
 * without `chat`, `getTalk` or `getPlugins` the default pet's menu lacks those items.
 */
export interface PetWindowDeps {
  platform: Pick<Platform, 'os' | 'app' | 'windows' | 'bridge' | 'displays' | 'menus' | 'sound'>;
  log: Log;
  motion: Pick<Motion, 'drags' | 'throws' | 'screens' | 'engine' | 'placeOf' | 'restingPlaceOf'>;
  state: AppStateStore;
  /** Where the user wants pets to be on it. */
  layerShell?: LayerShell | undefined;
  /** May be filled until the first pet shows. */
  owners: PetOwners;
  openControlCenter: PetContextMenuDeps['openControlCenter'];
  /**
   * Called after the menu has stored a new size or outfit.
   */
  settingsChanged?(): void;
  /** Whether its user wants to see any pet now. */
  mayAppear?(): boolean;
  /**
   * Asked again for each render of an explicit pet and for each menu with a pause item, so the
   * answer may change at any time.
   */
  arePetsPaused?(): boolean;
  /** Whether the system lets this program bring another one's window to the front. */
  isFocusActionAvailable(): boolean;
  chat?: PetContextMenuDeps['chat'];
  getTalk?(): PetMenuTalk;
  /** Asked each time the default pet's menu opens. */
  getPlugins?(): PetMenuPlugins;
}

/**
 * Wires the parts that together show, move and paint pets. Some need each other before both exist,
 * so they get arrow functions that look up `content`, `makeRoom`, `said` or `notices` only when
 * called. None of these may be called while this function is still setting up, since a `const`
 * that isn't reached yet throws.
 */
export function createPetWindows(deps: PetWindowDeps): PetWindows {
  const { platform, log, motion, state } = deps;
  // Reads the state each time, so a changed preference counts from the next call on.
  const preferences = () => state.getAppStateSnapshot().preferences;
  const arePetsPaused = () => deps.arePetsPaused?.() ?? false;

  const { application, userData } = platform.app.paths;
  const assetsFolder = join(application, 'assets');
  const folders = createPetFolders(userData);
  const installedPets = createInstalledPets(folders);
  const refresh = createPetRefresh(deps.owners, log);
  const wardrobe = createWardrobeService({
    log,
    state,
    installedPets,
    refreshPetWindowsForPetId: refresh.refreshPetWindowsForPetId,
  });
  const { openPetWindow, hasKeyboardAndRoom, isMovedByDesktop } = createPetPlaces({
    platform,
    log,
    layerShell: deps.layerShell,
    // The default pet's owner may not be filled in yet, in which case there is nothing to refresh.
    cameToDesktop: () => deps.owners.default?.refresh(),
  });
  const pages = createPetPages({
    log,
    os: platform.os,
    assetsFolder,
    getPetDragRegion: () => (isMovedByDesktop() ? 'drag' : 'no-drag'),
    textSize: platform.displays.textSize,
    isPainted,
    state,
    folders,
    installedPets,
    wardrobe,
  });

  const { cache } = platform.app.paths;
  const framesFolder = join(cache, 'pet-frames');
  // Earlier versions let every user of the computer look in.
  makePrivate(cache).catch(error => log.warn('pet.window', 'others can see the kept pictures', { error }));
  // Earlier versions kept them among what people back up.
  rm(join(userData, 'pet-frames'), { recursive: true, force: true }).catch(() => {});
  const paintOrb = createOrbs({
    bridge: platform.bridge,
    log,
    assetsFolder,
    folder: join(framesFolder, 'orb'),
  });
  const { paintPet, preparePet, recallPet } = createPaintedPets({
    bridge: platform.bridge,
    log,
    folder: framesFolder,
    readSpriteBytes: createSpriteReader({ log, roots: [assetsFolder, userData] }),
    // A picture that can't be painted takes the same way as one a page couldn't read: its atlas is
    // doubted and the window is rendered again.
    notPainted: window => content.doubtPicture(window),
  });

  const gaze = createPetGaze({
    displays: platform.displays,
    isIdleCursorGazeEnabled: () => preferences().idleCursorGazeEnabled,
  });
  // Shape and room depend on each other: the shape asks for room, and `makeRoom` reads the shape.
  // The arrow function defers the lookup until `makeRoom` exists.
  const inputShape = createPetInputShape(platform, log, preferences, window => makeRoom(window));
  const { makeRoom } = createRoomForWords({
    motion,
    whatIsSeen: inputShape.whatIsSeen,
    carriesPanel: inputShape.carriesPanel,
    carriesPractice: inputShape.carriesPractice,
    carriesComposer: inputShape.carriesComposer,
    // A window that hasn't been rendered yet asks nothing.
    asksUser: window => said.get(window)?.asksUser ?? false,
    petScale: () => preferences().petScale,
    havePetsWeight: () => preferences().petGravityEnabled,
    letsClicksThrough: () => platform.windows.letsClicksThrough,
    notices: () => notices(),
  });
  // Has an outfit's pictures made before anybody chooses it. The menu runs through all outfits in
  // a loop that nobody awaits, so a failure is logged here: passed on, it would end that loop and
  // remain unhandled. Nothing happens for a pet that isn't installed, or where pages show the pets
  // themselves.
  async function prepareOutfit(petId: string, outfit: string): Promise<void> {
    const pet = state.getAppStateSnapshot().pets.installed.find(({ id }) => id === petId);
    if (!pet || !isPainted) return;
    try {
      await preparePet(await pages.findAtlas(pet, outfit));
    } catch (error) {
      log.warn('pet.wardrobe', 'outfit not prepared', { petId, outfit, error });
    }
  }

  const { getPetThrowPhysics } = state;
  // Answers how much a pet matters in the stacking order. The first match counts: a pet in the
  // hand is that even with a panel open, a panel counts before words, and a window without a
  // render is silent.
  const { keepOnTop, keepAmongPets, comeForward, arrange, notices } = createPetsOnTop(platform, log, pet => {
    if (motion.drags.isPetWindowDragging(pet)) return 'in hand';
    return inputShape.carriesPanel(pet) ? 'panel' : (said.get(pet)?.standing ?? 'silent');
  });
  const interaction = createPetInteraction({
    platform,
    log,
    motion,
    gaze,
    isMovedByDesktop,
    getPetThrowPhysics,
    comeForward,
    // Content that was too long to show in place may have waited for this moment. The loader only
    // plans that update, so room is made first with what the pet shows now.
    petLetGo(window) {
      content.petLetGo(window);
      // It may glide on from here, and its words are read on the way.
      makeRoom(window);
    },
  });
  const installPetContextMenu = createPetContextMenu({
    menus: platform.menus,
    bridge: platform.bridge,
    log,
    state,
    wardrobe,
    prepareOutfit,
    refresh,
    openControlCenter: deps.openControlCenter,
    settingsChanged: deps.settingsChanged,
    isFocusActionAvailable: deps.isFocusActionAvailable,
    arePetsPaused,
    // The size is one preference for all users' pets, and the menu says so as soon as the engine
    // knows a second window.
    hasCompany: () => motion.engine.petWindows().length > 1,
    chat: deps.chat,
    getTalk: deps.getTalk,
    getPlugins: deps.getPlugins,
  });
  // Another computer with the same home may start at the same moment, and shows its own pets.
  const folder = join(userData, 'rendered-pets', hostname());
  // Before it writes its first page the loader deletes this folder with all that is in it, so
  // nothing else may be kept there.
  const content = createPetContentLoader({
    log,
    bridge: platform.bridge,
    folder,
    doubtAtlas: pages.doubtAtlas,
    isHeld: motion.drags.isPetWindowDragging,
    rendered,
  });
  let textSize = platform.displays.textSize();
  platform.displays.on('changed', () => {
    // Displays also change in ways that leave the text size alone, and those need no new render.
    if (textSize === platform.displays.textSize()) return;
    textSize = platform.displays.textSize();
    refresh.refreshAllPets('text size');
  });
  const showing = createPetShowing(platform, log, deps.mayAppear);
  // `takeSpareWindow` stays in here for `createWindow`, while the rest becomes part of the
  // returned object.
  const { takeSpareWindow, ...spareWindows } = createSpareWindows(platform.bridge, showing.hidePetWindow);
  // Scales set for single windows, which count before the preference. Like the two maps below it
  // holds its windows weakly, so a closed window needs no cleaning up.
  const scaleOverrides = new WeakMap<DesktopWindow, number>();
  // The words of each window's latest render, to tell news from repetition and to rank the pets.
  const said = new WeakMap<DesktopWindow, PetRender['words']>();
  // The scale of each window's latest render. `setPetWindowScale` doesn't touch it, so the next
  // render measures growth from the last rendered scale.
  const sizes = new WeakMap<DesktopWindow, number>();

  /** Shape and gaze follow what the page is about to show. */
  function rendered(window: DesktopWindow, render: PetRender): void {
    const { petScale, words, hasBubble, hasTallBubble, hasPinned, flipped, paused, reactionState } = render;
    const scale = scaleOverrides.get(window) ?? petScale;
    // Not awaited: shape, order and gaze shall not wait for the pictures.
    if (isPainted) void preparePet(render.atlas);
    // How many times larger the pet has become: from 0.5 to 1 gives 2. The first render has
    // nothing to compare with and gives 1, so the motion engine isn't told of any growth.
    const times = scale / (sizes.get(window) ?? scale);
    sizes.set(window, scale);
    if (times !== 1) motion.engine.motionGrow(window, times);
    inputShape.updatePetInputShape(window, { scale, hasBubble, hasTallBubble, hasPinned });
    const before = said.get(window);
    // A pet that was at work and still is only reports progress. Its text may change with every
    // step without being news, or it would keep pushing itself forward.
    const goesOn = words.standing === 'at work' && before?.standing === 'at work';
    const isNews = hasBubble && !goesOn && before?.text !== words.text;
    // Has to come before the calls below, as `makeRoom` and the stacking order read the new words
    // from this map.
    said.set(window, words);
    // Only a change between asking and not asking calls for room here. A first render that asks
    // nothing isn't a change.
    if (words.asksUser !== (before?.asksUser ?? false)) makeRoom(window);
    // Without news the pet isn't brought forward, but its standing may still have changed, so the
    // order is worked out again.
    if (isNews) comeForward(window);
    else arrange();
    gaze.updatePetGaze(window, {
      codexSpriteVersion: render.codexSpriteVersion,
      gazeAnchor: render.gazeAnchor,
      spriteBottomInset: render.gazeSpriteBottomInset,
      scale,
      flipped,
      paused,
      reactionState,
    });
  }

  // Gives every pet its window and attaches all that follows it. Callers load the content last, so
  // that the first render already finds listeners, gaze and shape in place.
  function createWindow(
    title: string,
    position: Point,
    hooks: PetWindowInteractionHooks,
    room?: Size,
  ): DesktopWindow {
    const bounds = { ...position, ...defaultPetWindowSize };
    // A spare window is taken only when no special room is asked for. The default pet asks for
    // `carrierRoom` and therefore always gets a window of its own.
    const spare = room ? undefined : takeSpareWindow(title, bounds);
    const window =
      spare ??
      openPetWindow({
        title,
        ...(room && { room }),
        kind: 'companion',
        bounds,
        page: { script: 'pet', processGroup: 'pets' },
      });
    window.page.on('load-failed', ({ code, description }) =>
      log.error('pet.window', 'renderer load failed', {
        windowId: window.id,
        errorCode: code,
        errorDescription: description,
      }),
    );
    window.page.on('process-gone', details =>
      log.error('pet.window', 'renderer process gone', { windowId: window.id, details }),
    );
    window.page.on('console', ({ level, ...line }) => {
      // Level 3 is logged as an error, 2 as a warning and everything else for debugging only.
      const write = level === 3 ? log.error : level === 2 ? log.warn : log.debug;
      write('pet.window', 'renderer console', { windowId: window.id, level, ...line });
    });
    paintPet(window);
    gaze.registerPetGazeWindow(window);
    inputShape.trackPetInputShape(window);
    listenForRest(window, hooks.onPositionChanged);
    interaction.installPetWindowInteraction(window, hooks);
    installMotionStatePublisher(window, gaze);
    keepOnTop(window);
    return window;
  }

  // Order matters: `whatPetsNeed` and `updatePetInputShape` below replace the ones spread in from
  // `inputShape`. It has a name so that the create methods can call the load methods.
  const windows: PetWindows = {
    ...showing,
    ...createPetPagePushes(gaze),
    ...createPetSpeech(platform.sound, log),
    ...inputShape,
    ...refresh,
    ...spareWindows,
    // The inner call goes to the function from `createPetsOnTop`, not to this method. Once the
    // notice has moved and come to rest, visible pets make room again, as the space around them
    // may be different.
    keepAmongPets(notice, ...how) {
      keepAmongPets(notice, ...how);
      whenItRests(notice, () => {
        for (const pet of motion.engine.petWindows()) if (pet.isVisible()) makeRoom(pet);
      });
    },
    // Panels shall open beside a letter as well.
    whatPetsNeed: () => [...inputShape.whatPetsNeed(), ...notices()],
    // A new shape can mean that a panel has opened or closed, which changes the pet's rank.
    // `rendered` uses the inner function instead, since it sees to the order itself.
    updatePetInputShape(window, change) {
      inputShape.updatePetInputShape(window, change);
      arrange();
    },
    hasKeyboardAndRoom,
    wardrobe,
    recoverPetMouseInterop: interaction.recoverPetMouseInterop,
    refreshPetGazePreference: gaze.refreshPetGazePreference,

    createDefaultPetWindow(options) {
      const { position } = options;
      const window = createWindow(
        `Burrowly — ${t('integrations.defaultPet')}`,
        position,
        options,
        carrierRoom,
      );
      // Only the default pet's window gets the orb.
      paintOrb(window);
      log.info('pet.window', 'default window create', {
        windowId: window.id,
        position,
        paused: options.content.paused,
        ...describeContent(options.content),
      });
      // Without a `petId` the menu works on whichever pet is the default when it opens, and offers
      // the program's own items.
      installPetContextMenu(window, {
        labelKey: 'pet.menu.hidePet',
        click: options.onHideRequested,
        pause: options.onPauseRequested,
      });
      // The window refuses to close by itself. Its owner is told and decides what becomes of it.
      window.on('close-request', request => {
        request.refuse();
        const position = motion.placeOf(window);
        log.info('pet.window', 'default window close', { windowId: window.id, position });
        options.onWindowCloseRequested();
      });
      windows.loadDefaultPetContent(window, options.content);
      return window;
    },

    // The window of a certain pet, for a session or another owner. It asks for no special room, so
    // it may be a spare one that already exists.
    createAgentPetWindow(options) {
      const { petId, displayName, position } = options;
      const window = createWindow(`Burrowly — ${displayName}`, position, options);
      log.info('pet.window', 'agent window create', {
        windowId: window.id,
        petId,
        displayName,
        position,
        ...describeContent(options.content),
      });
      // The `petId` ties the menu's outfit and flip to this pet, whichever one is the default.
      const action: PetContextMenuAction = {
        labelKey: 'pet.menu.closePet',
        click: options.onCloseRequested,
        petId,
        title: options.menuTitle,
        focusSessionWindow: options.onFocusSessionWindow,
      };
      installPetContextMenu(window, action);
      windows.loadExplicitPetContent(window, petId, options.content);
      return window;
    },

    // Hands over a recipe, not a finished page: `render` runs when the loader gets to it, and
    // again after the page's process has ended, so it reads the preferences of that moment.
    loadDefaultPetContent(window, request) {
      content.showPetContent(window, {
        name: 'default',
        async render(sequence) {
          log.debug('pet.window', 'default content render begin', {
            windowId: window.id,
            sequence,
            paused: request.paused,
            ...describeContent(request),
            hasPluginBubble: request.pluginBubbles?.transient !== undefined,
            hasPinned: request.pluginBubbles?.pinned !== undefined,
            defaultPetId: preferences().defaultPetId,
          });
          // Comes after the spread, so the window's own answer counts and not one in the request.
          const render = await pages.createDefaultPetRenderContent({
            ...request,
            hasKeyboardAndRoom: hasKeyboardAndRoom(window),
          });
          if (isPainted) void recallPet(window, render);
          return render;
        },
        failed(error) {
          log.error('pet.window', 'default content load failed', error);
          console.error('Failed to load default pet URL.');
        },
      });
    },

    loadExplicitPetContent(window, petId, request) {
      content.showPetContent(window, {
        name: `explicit-${petId}-${window.id}`,
        async render(sequence) {
          // Looked up at each render, as the pet may have been removed or found broken since the
          // request. The error then reaches `failed`, and the page keeps what it showed before.
          const pet = state.getAppStateSnapshot().pets.installed.find(({ id }) => id === petId);
          if (!pet || pet.broken) throw new Error(`Cannot render explicit pet: ${petId}`);
          log.debug('pet.window', 'explicit content render begin', {
            windowId: window.id,
            sequence,
            petId,
            displayName: pet.displayName,
            ...describeContent(request),
          });
          // Whether pets are paused is decided at the time of the render and overrides what the
          // request says.
          return pages.createExplicitPetRender(pet, { ...request, paused: arePetsPaused() });
        },
        failed(error) {
          log.error('pet.window', 'explicit content load failed', error);
          console.error(`Failed to load explicit pet ${petId} URL.`);
        },
      });
    },

    prepareOutfit,
    // Renders the pet without any content just to learn its atlas, then has that painted ahead.
    // The caller doesn't wait for it.
    prepareInstalledPet(petId) {
      const pet = state.getAppStateSnapshot().pets.installed.find(({ id }) => id === petId);
      if (!pet || !isPainted) return;
      pages.createExplicitPetRender(pet, {}).then(
        ({ atlas }) => preparePet(atlas),
        error => log.warn('pet.window', 'installed pet not prepared', { petId, error }),
      );
    },

    // Gives one window its own scale, or with `undefined` returns it to the preference. It takes
    // effect at once in gaze, shape and page, without a new render.
    setPetWindowScale(window, wanted) {
      const scale = fitPetScale(wanted ?? preferences().petScale);
      // A scale that is no number, infinite, zero or negative changes nothing, and an earlier
      // override stays in force.
      if (!Number.isFinite(scale) || scale <= 0 || window.isDestroyed()) return;
      if (wanted === undefined) scaleOverrides.delete(window);
      else scaleOverrides.set(window, scale);
      gaze.updatePetGaze(window, { scale });
      inputShape.updatePetInputShape(window, { scale });
      // `null` tells the page that there is no override any more.
      window.page.keep(petScaleOverride, wanted === undefined ? null : scale);
    },
  };

  // The owner hears of the resting place before room is made for the pet's words. An owner that
  // gives no callback still gets the room.
  function listenForRest(window: DesktopWindow, rests: (position: Point) => void = () => {}): void {
    whenItRests(window, () => {
      rests(motion.restingPlaceOf(window));
      makeRoom(window);
    });
    // Once its owner has told who it is. While it was hidden, nothing of it needed room.
    window.on('show', () => setImmediate(makeRoom, window));
  }

  return windows;
}

/**
 * Calls `act` once a window has stopped moving. Each move starts the 150 ms again: moves at 0, 100
 * and 200 ms lead to a single call at about 350 ms. A window that doesn't move causes no call.
 */
function whenItRests(window: DesktopWindow, act: () => void): void {
  let timer: NodeJS.Timeout | undefined;
  window.on('move', () => {
    clearTimeout(timer);
    timer = setTimeout(act, restsAfterMs);
  });
  // A timer still running would otherwise act on a window that is gone.
  window.on('closed', () => clearTimeout(timer));
}

/**
 * For the log: it tells whether there is a message, but not what it says.
 */
const describeContent = ({ display, badge }: PetBubbleContent) => ({
  hasDisplay: display !== undefined,
  reaction: display?.reaction,
  hasMessage: display?.message !== undefined,
  badge,
});
