/** The user's pet where the desktop's layer shell shows it: with a pointer, and without keyboard or room for more. */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import {
  petContentState,
  petDragEnd,
  petDragStart,
  petMenuData,
  petMenuSelect,
} from '../../protocol/pet-page';
import { createTestPetWindows } from '../pet-window/testing';
import type { DesktopWindow, OffscreenWindow } from '../platform';
import type { LayerShellSurface } from '../wayland';
import { createDefaultPet } from '.';

function showPet(t: TestContext, { refuses = false } = {}) {
  const surface: LayerShellSurface = {};
  const shown: OffscreenWindow[] = [];
  // The owner's `refresh` reaches `pet`, a const declared further down, so nothing may refresh
  // before `createDefaultPet` has returned.
  const test = createTestPetWindows(t, {
    owners: { default: { refresh: () => pet.refresh(), reclamp() {}, close() {} } },
    layerShell: {
      isLayerShellHelperAvailable: () => true,
      adoptPetWindowForLayerShell(offscreen) {
        if (refuses) throw new Error('failed to spawn');
        shown.push(offscreen);
        return surface;
      },
    },
  });
  const pet = createDefaultPet({ ...test, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  test.state.updatePreferences({ showChatButton: true });
  pet.showDefaultPet();
  const window = pet.getDefaultPetWindow() as DesktopWindow;
  window.showInactive();
  return { ...test, pet, window, surface, shown };
}

test('a pet without a keyboard says so, until it comes to the desktop', async t => {
  const { desktop, pet, window, surface } = showPet(t);
  const stage = () => desktop.sentTo(window.page, petContentState).at(-1)?.[0].bodyHtml ?? '';
  // The carrier refuses the chat and the panel stays collapsed. The pet's words about it reach the
  // page later, so the loop lets the event loop turn until they are drawn.
  pet.setDefaultPetPanelState('compact-chat');
  assert.equal(pet.getDefaultPetPanelState(), 'collapsed');
  while (!stage().includes('keyboard')) await turn();
  assert.doesNotMatch(stage(), /companion-launcher/);

  // Calling the handler plays a helper that has died: the same window must go on as an ordinary
  // one, still visible.
  surface.onFatal?.();
  assert.ok(!window.isOffscreen() && window.isVisible());
  pet.applyExternalPetReaction('idle');
  while (!stage().includes('companion-launcher')) await turn();
  pet.setDefaultPetPanelState('compact-chat');
  assert.equal(pet.getDefaultPetPanelState(), 'compact-chat');
});

test('its page draws the menu, and nothing here moves the pet that it has in its hand', async t => {
  const { desktop, motion, pet, window, shown } = showPet(t);
  desktop.emitPage(window.page, 'context-menu', { x: 170, y: 330 });
  const menus = () => desktop.sentTo(window.page, petMenuData);
  while (menus().length === 0) await turn();
  assert.deepEqual(desktop.openMenus(), []);

  const before = window.getBounds();
  // Start and end of the drag carry no pointer movement, so the 200 px can only come from what the
  // helper reports through `moved`. Letting go must neither put the pet back nor throw it.
  desktop.notify(window.page, petDragStart, { screenX: 0, screenY: 0 });
  assert.ok(motion.drags.isPetWindowDragging(window));
  shown[0]?.moved({ x: before.x - 200, y: before.y });
  desktop.notify(window.page, petDragEnd);
  assert.ok(!motion.drags.isPetWindowDragging(window) && !motion.throws.isPetWindowThrown(window));
  assert.equal(window.getBounds().x, before.x - 200);

  // Hiding is expected as the menu's last entry; one added after it would be chosen here instead.
  const hide = menus()[0]?.[0].items.at(-1)?.clickIndex ?? -1;
  desktop.notify(window.page, petMenuSelect, hide);
  assert.ok(!pet.isDefaultPetVisible());
});

test('a pet whose helper does not start stands on the desktop at once', t => {
  const { window } = showPet(t, { refuses: true });
  assert.ok(!window.isOffscreen() && window.isVisible());
});
