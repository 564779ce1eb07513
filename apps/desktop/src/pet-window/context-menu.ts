/** The menu under a right click on a pet, built from the live state each time. */
import { hasScreen } from '../../protocol/control-center-route';
import { petScaleOptions } from '../../protocol/preferences';
import { isTalkOn, type TalkSnapshot } from '../../protocol/talk';
import { type AppStateStore, getHudScaleForPetScale } from '../app';
import { t } from '../i18n';
import type { Log } from '../log';
import { automaticOutfitChoice, defaultOutfitId, type WardrobeService } from '../pets';
import type { Bridge, DesktopWindow, MenuItem, Menus } from '../platform';
import { createPageMenus } from './page-menu';
import type { PetWindows } from './pet-windows';
import { buildPluginItems, type PetMenuPlugins } from './plugin-menu';
import type { PetRefresh } from './refresh';

export interface PetContextMenuAction {
  /** The last item. It is read when the menu opens, in the language of that moment. */
  labelKey: 'pet.menu.hidePet' | 'pet.menu.closePet';
  click(): void;
  /** Pauses all pets, or lets them go on: for the default pet's menu. */
  pause?: (() => void) | undefined;
  /** The pet whose looks the menu changes. The default pet's menu has none and offers the program besides. */
  petId?: string | undefined;
  /** Stands above all else. */
  title?: string | undefined;
  focusSessionWindow?: (() => void) | undefined;
}

/** A page of the Control Center, and the pet it shall show. */
export type ControlCenterTarget = { route: 'plugins' | 'dashboard' | 'pets'; petId?: string };

export interface PetMenuTalk {
  getTalkSnapshot(): Pick<TalkSnapshot, 'status'>;
  toggleTalk(): Promise<unknown>;
  endTalk(): Promise<unknown>;
}

export interface PetContextMenuDeps {
  menus: Menus;
  bridge: Pick<Bridge, 'on'>;
  log: Log;
  state: Pick<
    AppStateStore,
    'getAppStateSnapshot' | 'updatePreferences' | 'isPetFlippedHorizontally' | 'togglePetHorizontalFlip'
  >;
  wardrobe: Pick<WardrobeService, 'getPetWardrobeSnapshot' | 'updatePetWardrobe'>;
  prepareOutfit: PetWindows['prepareOutfit'];
  refresh: PetRefresh;
  openControlCenter(target: ControlCenterTarget): Promise<void>;
  /** The menu has changed what the Control Center shows as well. */
  settingsChanged: (() => void) | undefined;
  /** Whether the system lets this program bring another one's window to the front. */
  isFocusActionAvailable(): boolean;
  arePetsPaused(): boolean;
  /** More than one pet is on the desktop. */
  hasCompany(): boolean;
  chat: { canOpen(): boolean; open(): void } | undefined;
  getTalk: (() => PetMenuTalk) | undefined;
  getPlugins: (() => PetMenuPlugins) | undefined;
}

const separator: MenuItem = { kind: 'separator' };

/** Answers what gives a window its menu. */
export function createPetContextMenu(
  deps: PetContextMenuDeps,
): (window: DesktopWindow, action: PetContextMenuAction) => void {
  const { menus, log, state, wardrobe, refresh, chat, getTalk, getPlugins } = deps;
  const openInPage = createPageMenus(deps.bridge);

  /** Nobody waits for what a menu item does. */
  async function run(failure: string, action: () => Promise<unknown>, scope = 'pet.window'): Promise<void> {
    try {
      await action();
    } catch (error) {
      log.error(scope, failure, error);
    }
  }

  const petOf = ({ petId }: PetContextMenuAction) =>
    petId ?? state.getAppStateSnapshot().preferences.defaultPetId;

  async function buildItems(window: DesktopWindow, action: PetContextMenuAction): Promise<MenuItem[]> {
    const petId = petOf(action);
    const lead = action.petId === undefined ? await buildProgramItems(window) : buildSessionItems(action);
    const outfits = await buildOutfitItems(petId);
    const looks = [...outfits, buildSizeItem(), buildFlipItem(petId)];
    const title: MenuItem[] = action.title ? [{ label: action.title, enabled: false }, separator] : [];
    return [...title, ...lead, ...looks, separator, ...buildPauseItem(action), lastItem(action)];
  }

  const lastItem = ({ labelKey, click }: PetContextMenuAction): MenuItem => ({ label: t(labelKey), click });

  function buildPauseItem({ pause }: PetContextMenuAction): MenuItem[] {
    if (!pause) return [];
    return [{ label: t(deps.arePetsPaused() ? 'tray.resumeAllPets' : 'tray.pauseAllPets'), click: pause }];
  }

  async function buildProgramItems(window: DesktopWindow): Promise<MenuItem[]> {
    const open = (label: string, route: 'plugins' | 'dashboard'): MenuItem => ({
      label,
      enabled: hasScreen(route),
      click: () => run('open control center failed', () => deps.openControlCenter({ route })),
    });
    const company = [
      ...(getTalk ? [buildTalkItem(getTalk())] : []),
      // Where nobody can ever write to the pet, it would only take up room.
      ...(chat && !window.isOffscreen()
        ? [{ label: t('pet.menu.chat'), enabled: chat.canOpen(), click: chat.open }]
        : []),
    ];
    const plugins = getPlugins ? await buildPluginItems(getPlugins(), run) : [];
    return [
      ...company,
      ...(company.length > 0 && plugins.length > 0 ? [separator] : []),
      ...plugins,
      open(t('tray.plugins'), 'plugins'),
      open(t('pet.menu.openControlCenter'), 'dashboard'),
    ];
  }

  function buildTalkItem(talk: PetMenuTalk): MenuItem {
    const talks = isTalkOn(talk.getTalkSnapshot());
    return {
      label: t(talks ? 'tray.endTalk' : 'pet.menu.talk'),
      click: () => run('talk failed', talks ? talk.endTalk : talk.toggleTalk, 'voice'),
    };
  }

  function buildSessionItems({ focusSessionWindow }: PetContextMenuAction): MenuItem[] {
    if (!focusSessionWindow) return [];
    const label = deps.isFocusActionAvailable()
      ? t('pet.menu.focusSessionWindow')
      : t('pet.menu.focusSessionWindowNoA11y');
    return [{ label, click: focusSessionWindow }, separator];
  }

  /** None for a pet without a wardrobe, or one that can't be read. */
  async function buildOutfitItems(petId: string): Promise<MenuItem[]> {
    const snapshot = await wardrobe.getPetWardrobeSnapshot(petId).catch(error => {
      log.error('pet.wardrobe', 'outfit menu unavailable', error);
      return null;
    });
    if (!snapshot) return [];
    const { outfits, choice, scheduled } = snapshot;
    const nameOf = (outfit: string) =>
      outfits.find(({ id }) => id === outfit)?.displayName ?? t('pet.menu.outfitDefault');
    const choose = (outfit: string, label: string): MenuItem => ({
      kind: 'checkbox',
      label,
      checked: choice === outfit,
      click: () =>
        run(
          'outfit menu choice failed',
          async () => {
            await wardrobe.updatePetWardrobe(petId, { outfit });
            deps.settingsChanged?.();
          },
          'pet.wardrobe',
        ),
    });
    const submenu: MenuItem[] = [
      choose(automaticOutfitChoice, t('pet.menu.outfitAuto', { outfit: nameOf(scheduled) })),
      separator,
      ...[defaultOutfitId, ...outfits.map(({ id }) => id)].map(outfit => choose(outfit, nameOf(outfit))),
      separator,
      {
        label: t('pet.menu.editWardrobe'),
        click: () => run('open wardrobe failed', () => deps.openControlCenter({ route: 'pets', petId })),
      },
    ];
    return [{ label: t('pet.menu.outfit'), submenu }];
  }

  /** One after the other, for as long as somebody may choose one. */
  async function prepareOutfits(petId: string, closed: AbortSignal): Promise<void> {
    const snapshot = await wardrobe.getPetWardrobeSnapshot(petId).catch(() => null);
    for (const outfit of snapshot ? [defaultOutfitId, ...snapshot.outfits.map(({ id }) => id)] : [])
      if (!closed.aborted) await deps.prepareOutfit(petId, outfit);
  }

  function buildSizeItem(): MenuItem {
    const { petScale } = state.getAppStateSnapshot().preferences;
    const sizes = petScaleOptions.map(({ label, value }): MenuItem => {
      return { kind: 'checkbox', label, checked: petScale === value, click: () => changeScale(value) };
    });
    // Whoever clicks on one of several would take it for that one's.
    const whose: MenuItem[] = deps.hasCompany()
      ? [{ label: t('pet.menu.sizeOfAll'), enabled: false }, separator]
      : [];
    return { label: t('pet.menu.size'), submenu: [...whose, ...sizes] };
  }

  /** The pinned bubble under the pet keeps in proportion. */
  function changeScale(petScale: number): void {
    const hudScale = getHudScaleForPetScale(petScale);
    const { petScale: previousPetScale, hudScale: previousHudScale } =
      state.getAppStateSnapshot().preferences;
    if (petScale === previousPetScale && hudScale === previousHudScale) return;
    state.updatePreferences({ petScale, hudScale });
    log.info('pet.window', 'pet and HUD scale changed from context menu', {
      petScale,
      hudScale,
      previousPetScale,
      previousHudScale,
    });
    refresh.refreshUsersPets('scale change');
    deps.settingsChanged?.();
  }

  function buildFlipItem(petId: string): MenuItem {
    const checked = state.isPetFlippedHorizontally(petId);
    return {
      kind: 'checkbox',
      label: t('pet.menu.flipHorizontally'),
      checked,
      click() {
        const flipped = state.togglePetHorizontalFlip(petId);
        log.info('pet.window', 'pet horizontal flip toggled', { petId, flipped });
        refresh.refreshPetWindowsForPetId(petId, 'flip');
      },
    };
  }

  return (window, action) => {
    window.page.on('context-menu', async at => {
      const items = await buildItems(window, action).catch(error => {
        log.error('pet.window', 'context menu build failed', error);
        return [lastItem(action)];
      });
      if (window.isDestroyed()) return;
      if (window.isOffscreen()) return openInPage(window.page, at, items);
      const closed = new AbortController();
      prepareOutfits(petOf(action), closed.signal);
      await menus.popup(window, at, items).finally(() => closed.abort());
    });
  };
}
