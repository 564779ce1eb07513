/*
 * Drives a default pet with its real carrier on a test desktop and checks where the window stands,
 * how large it is, who has the keyboard and what the page and listeners hear. Each test starts
 * from showPet, which puts the pet at atRest, and then changes the panel state, drags the pet or
 * hides it. Places are compared by the feet, the middle of the window's bottom edge, because a
 * panel changes the window's size around that point. Glides and messages to a loading page take a
 * few turns of the event loop, so such tests wait in a loop before they assert.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import {
  type DefaultPetPanelState,
  defaultPetPanelState,
  defaultPetScreen,
  petDragEnd,
  petDragMove,
  petDragStart,
} from '../../protocol/pet-page';
import { createTestPetWindows } from '../pet-window/testing';
import type { DesktopWindow } from '../platform';
import { createDefaultPet } from '.';

/**
 * Its feet are at 1000 + 340 / 2 = 1170 and 600 + 420 = 1020, and many of the numbers below follow
 * from these two.
 */
const atRest = { x: 1000, y: 600, width: 340, height: 420 };

/**
 * The position is recorded before the pet is created, so that its window opens there. The window
 * is shown without focus, so a later focus comes from the carrier, and listening begins last, so
 * heard starts empty.
 */
function showPet(t: TestContext) {
  const test = createTestPetWindows(t);
  test.state.recordDefaultPetPosition({ x: atRest.x, y: atRest.y }, 'display');
  const pet = createDefaultPet({ ...test, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  pet.showDefaultPet();
  const window = pet.getDefaultPetWindow() as DesktopWindow;
  window.showInactive();
  const heard: DefaultPetPanelState[] = [];
  pet.subscribeDefaultPetPanelState(state => heard.push(state));
  return { ...test, pet, window, heard };
}

/**
 * A window that grows from 340 to 420 wide around the same feet moves its x from 1000 to 960, so
 * comparing x and y alone would look like a step.
 */
const feetOf = ({ x, y, width, height }: typeof atRest) => [x + width / 2, y + height];

/**
 * Compares the feet as text, such as "1170,644". There is no limit of its own: a pet that doesn't
 * arrive keeps the test waiting.
 */
async function glidesTo(window: DesktopWindow, x: number, y: number): Promise<void> {
  while (`${feetOf(window.getBounds())}` !== `${[x, y]}`) await turn();
}

test('the pet stands still whatever its window carries, and gets the keyboard for it', async t => {
  const { desktop, pet, window, heard } = showPet(t);
  // Ends with collapsed on purpose: the focus must be given up again, and the last state is the
  // one a loading page is told.
  const sizes = [
    ['expanded-chat', 420, 640],
    ['expanded-session', 460, 644],
    ['expanded-check-in', 420, 640],
    ['compact-chat', 340, 420],
    ['collapsed', 340, 420],
  ] as const;
  for (const [state, width, height] of sizes) {
    pet.setDefaultPetPanelState(state);
    const bounds = window.getBounds();
    assert.deepEqual([bounds.width, bounds.height], [width, height], state);
    assert.deepEqual(feetOf(bounds), feetOf(atRest), state);
    assert.equal(window.isFocused(), state !== 'collapsed', state);
  }
  assert.deepEqual(
    heard,
    sizes.map(([state]) => state),
  );
  // A page that is still loading hears the end of it.
  const told = () => desktop.sentTo(window.page, defaultPetPanelState);
  while (told().length === 0) await turn();
  // The five changes count the sequence up to 5, and the page gets one message instead of five.
  assert.deepEqual(told(), [[{ type: 'panel-state', sequence: sizes.length, state: 'collapsed' }]]);
});

test('whoever asks for an open panel once more types there', async t => {
  const { desktop, pet, window } = showPet(t);
  const told = () => desktop.sentTo(window.page, defaultPetPanelState).map(([{ state }]) => state);
  pet.setDefaultPetPanelState('expanded-chat');
  while (told().length === 0) await turn();
  desktop.focusWindow(undefined);
  pet.focusDefaultPetPanel();
  // The state hasn't changed, yet the page is told a second time along with the focus.
  assert.deepEqual([window.isFocused(), told()], [true, ['expanded-chat', 'expanded-chat']]);
});

test('a pet walks away from no panel', async t => {
  const { pet } = showPet(t);
  pet.setDefaultPetPanelState('compact-chat');
  assert.deepEqual(await pet.applyExternalPetMoveBy({ x: 50, y: 0 }), {
    moved: false,
    reason: 'transient-display',
  });
});

test('a session is as high as its card', t => {
  const { pet, window } = showPet(t);
  pet.openDefaultPetSession(534);
  // The whole window is 910 high for a card of 534, so 376 of it belongs to what is around the
  // card.
  assert.equal(window.getBounds().height, 910);
  pet.setDefaultPetSessionMeasuredHeight(700);
  assert.equal(window.getBounds().height, 700);
  pet.openDefaultPetSession();
  // Asking again without a height refits the open session to the estimated card and drops the 700
  // measured before.
  assert.equal(window.getBounds().height, 644);
  pet.setDefaultPetPanelState('collapsed');
  // With the session closed a late measurement must change nothing, or the resting pet would get a
  // tall window.
  pet.setDefaultPetSessionMeasuredHeight(700);
  assert.deepEqual(window.getBounds(), atRest);
});

for (const [edge, x, y, screen] of [
  ['the lower right', 1580, 620, { left: 210, right: 170, above: 640, below: 0 }],
  ['the upper left', 0, 0, { left: 170, right: 210, above: 420, below: 0 }],
] as const)
  test(`in ${edge} corner the pet stands still, and its panel learns what can be seen`, async t => {
    // In the lower right the feet are at x 1580 + 170 = 1750. The panel is 420 wide, so 210 could
    // be seen on each side, but the screen ends at 1920 and leaves 170 on the right.
    const { desktop, pet, window } = showPet(t);
    const resting = { ...atRest, x, y };
    window.setBounds(resting);
    pet.setDefaultPetPanelState('expanded-chat');
    assert.deepEqual(feetOf(window.getBounds()), feetOf(resting));
    const told = () => desktop.sentTo(window.page, defaultPetScreen);
    while (told().length === 0) await turn();
    assert.deepEqual(told(), [[screen]]);
    pet.setDefaultPetPanelState('collapsed');
    assert.deepEqual(window.getBounds(), resting);
    // Both places would give the page other numbers if the carrier still watched the window after
    // the panel closed.
    for (const place of [atRest, { ...atRest, x: 790 }]) window.setBounds(place);
    await turn();
    assert.deepEqual(told(), [[screen]], 'each step would wake the page of a pet that only walks');
  });

test('a pet too high up for a session or a check-in glides down for it, and back', async t => {
  const { pet, window } = showPet(t);
  const resting = { ...atRest, y: 0 };
  window.setBounds(resting);
  pet.openDefaultPetSession();
  // A session needs its full height of 644 above the feet, so they go from 420 down to 644.
  await glidesTo(window, 1170, 644);
  pet.setDefaultPetPanelState('expanded-chat');
  await glidesTo(window, 1170, 420);
  pet.setDefaultPetPanelState('expanded-check-in');
  // The check-in panel needs 344 above the 188 at which it begins, which makes 532.
  await glidesTo(window, 1170, 532);
  pet.openDefaultPetSession();
  // Closes before the glide for the session has arrived. The pet must still find the place it had
  // before any panel opened.
  pet.setDefaultPetPanelState('collapsed');
  await glidesTo(window, 1170, 420);
  assert.deepEqual(window.getBounds(), resting);
});

test('a pet that hides or goes takes its panel along', t => {
  const { pet, window, heard } = showPet(t);
  pet.setDefaultPetPanelState('expanded-chat');
  pet.hideDefaultPet();
  assert.deepEqual(window.getBounds(), atRest);
  pet.setDefaultPetPanelState('expanded-chat');
  // There is no window left to shrink here, but the state must still become collapsed and the
  // listeners must hear of it.
  window.destroy();
  assert.equal(pet.getDefaultPetPanelState(), 'collapsed');
  assert.deepEqual(heard, ['expanded-chat', 'collapsed', 'expanded-chat', 'collapsed']);
});

test('a pet that is taken to the top of the screen during a session glides down when it is let go', async t => {
  const { desktop, pet, window } = showPet(t);
  pet.openDefaultPetSession();
  desktop.notify(window.page, petDragStart, { screenX: 0, screenY: 500 });
  desktop.movePointer({ x: 0, y: 0 });
  desktop.notify(window.page, petDragMove, { screenX: 0, screenY: 0 });
  const taken = feetOf(window.getBounds());
  // The pointer went up by 500, and so did the feet, from 1020 to 520.
  assert.deepEqual(taken, [1170, 520]);
  // The session now needs 700, but a pet in its user's hand must not glide away, so the feet are
  // checked before it is let go.
  pet.setDefaultPetSessionMeasuredHeight(700);
  assert.deepEqual(feetOf(window.getBounds()), taken);
  desktop.notify(window.page, petDragEnd);
  await glidesTo(window, 1170, 700);
  pet.setDefaultPetPanelState('collapsed');
  // It goes back to where it was let go, not to the 1020 from before the drag.
  await glidesTo(window, 1170, 520);
});
