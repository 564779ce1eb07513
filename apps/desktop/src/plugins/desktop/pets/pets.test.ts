/*
 * Runs plugin calls against pets whose windows, pages and pointer belong to a test desktop. A
 * shared setup installs two pets, opens the user's own one and waits for its page, then hands out
 * fake plugin runs that end when their signal is aborted. The cases act through the same calls
 * that plugins use, then look at window positions, at messages sent to the page, or at callbacks.
 * Many of them end a plugin halfway, because what it changed has to go at that moment while the
 * changes of others stay.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import {
  bubbleDismissed,
  petContentState,
  petScaleOverride,
  petSpriteOverride,
} from '../../../../protocol/pet-page';
import { createDefaultPet } from '../../../default-pet';
import { restingPositionOf } from '../../../motion';
import { createTestPetWindows } from '../../../pet-window/testing';
import type { DesktopWindow } from '../../../platform';
import { until } from '../../../testing';
import type { PluginStart } from '../../capabilities';
import { createPluginPetApi } from '../../runtime/pet-api';
import { createPluginPets } from './plugin-pets';

/**
 * One display without a taskbar, so the work area equals its bounds and expected positions can be
 * worked out by hand.
 */
const workArea = { x: 0, y: 0, width: 1920, height: 1080 };
/**
 * Where the user's pet rests at first. Places of other pets are counted from here, in steps of 144
 * to the left.
 */
const corner = { x: 1556, y: 636 };

/**
 * Both pets are installed and the user's pet is open and loaded before plugins get anything to
 * call, so a test can start with a plugin's first action.
 */
async function setUp(t: TestContext) {
  const test = createTestPetWindows(t, {
    displays: [{ id: '1', bounds: workArea, workArea, scale: 1 }],
  });
  const { state, addPetFiles, platform, motion } = test;
  for (const id of ['fern', 'moss']) {
    addPetFiles(id);
    state.installPetState({ id, displayName: id });
  }
  // Read through a closure each time it is asked for, so `visit` can change it after the pet has
  // been created.
  let isVisiting = false;
  const defaultPet = createDefaultPet({
    ...test,
    refreshTrayMenu() {},
    async openExternalUrl() {},
    isVisiting: () => isVisiting,
  });
  t.after(defaultPet.close);
  // The user's window is opened first, which is why the tests find it at index 0 and plugins' pets
  // after it.
  defaultPet.showDefaultPet();
  const usersWindow = defaultPet.getDefaultPetWindow() as DesktopWindow;
  await loaded(usersWindow);
  const plugins = createPluginPets({
    ...test,
    defaultPet,
    petApi: createPluginPetApi({ ...test, defaultPet }),
    events: { publishPetEvent() {} },
    nameOf: id => id,
    signatureOf: () => undefined,
  });
  t.after(motion.engine.motionStopAll);
  // One run of a plugin. `stop` aborts its signal, and abort listeners run before `stop` returns,
  // so a test may check right after it what they did. Two runs with the same id still have
  // separate signals.
  const start = (pluginId: string) => {
    const controller = new AbortController();
    return { pluginId, signal: controller.signal, stop: () => controller.abort() };
  };
  return {
    ...test,
    ...plugins,
    defaultPet,
    usersWindow,
    start,
    // Switches the flag alone; no window is told of it.
    visit(now: boolean) {
      isVisiting = now;
    },
    /** Until the user's pet shows it. */
    async shown(fits: (stage: string) => boolean) {
      // The newest content sent to the page counts. Before anything has been sent this is an empty
      // string, so `fits` can be asked at once.
      const stage = () => test.desktop.sentTo(usersWindow.page, petContentState).at(-1)?.[0].bodyHtml ?? '';
      await until(() => fits(stage()));
    },
    // In the order of the windows, as resting positions and not as raw window bounds.
    places: () => platform.windows.all().map(window => restingPositionOf(window.getBounds())),
  };
}

/** It may have before anybody could listen. */
async function loaded({ page }: DesktopWindow): Promise<void> {
  // The address is asked for as well, since a page that has not begun to load isn't loading
  // either.
  await until(() => page.getUrl() && !page.isLoading());
}
const nothing = () => {};

// Two plugins change the scale one after the other, and only the first one plays a strip.
test('what a plugin has changed of a pet goes with it, and what others have changed stays', async t => {
  const { pets, start, desktop, usersWindow } = await setUp(t);
  const { page } = usersWindow;
  const [one, two] = [start('one'), start('two')];
  const sprite = { kind: 'sprite', spritePath: '/hop.webp', fps: 8, loop: true } as const;
  await pets.setAnimation('default', one, sprite);
  await pets.setScale('default', one, 0.5);
  await pets.setScale('default', two, 1);
  assert.equal((await pets.getState('default')).currentAnimation, 'sprite');
  // The first plugin's scale was replaced by the second's, so its end takes back the strip but
  // sends no scale. The messages stay at 0.5 and 1.
  one.stop();
  assert.equal(desktop.sentTo(page, petSpriteOverride).at(-1)?.[0], null);
  assert.equal((await pets.getState('default')).currentAnimation, 'idle');
  assert.deepEqual(desktop.sentTo(page, petScaleOverride), [[0.5], [1]]);
  // Now the last one who wanted a scale is gone, and null gives the page back its usual size.
  two.stop();
  assert.deepEqual(desktop.sentTo(page, petScaleOverride).at(-1), [null]);
});

// Covers refusal, the row of places, handles and the list that listeners hear.
test('a plugin’s pets stand beside the user’s, and go with their plugin', async t => {
  const { pets, start, places } = await setUp(t);
  const lists: string[][] = [];
  pets.onChange(list => lists.push(list.map(({ id, name }) => `${id} ${name}`)));
  const plugin = start('one');
  // One of these is installed but built in, the other isn't installed at all. Both are refused
  // with the same message.
  for (const petId of ['builtin', 'nobody'])
    await assert.rejects(pets.spawn(plugin, { petId }, nothing), {
      message: `Pet is not installed or cannot be spawned: ${petId}`,
    });
  const first = await pets.spawn(plugin, { petId: 'fern', name: 'Rex' }, nothing);
  // As people write it.
  await pets.spawn(plugin, { petId: 'Fern' }, nothing);
  assert.equal(first, 'plugin-pet-1');
  const left = (by: number) => ({ ...corner, x: corner.x - by });
  // Three pets stand in a row: x is 1556 for the user's, then 1412 and 1268.
  assert.deepEqual(places(), [corner, left(144), left(288)]);
  assert.equal((await pets.getState(first)).visible, true);
  // After this the pet at 1412 is gone while the one at 1268 stays, which leaves a gap in the row.
  await pets.close(first);
  await assert.rejects(pets.getState(first), { message: 'Pet is not available: plugin-pet-1' });
  // Its place is free again, the next one isn't.
  await pets.spawn(start('two'), { petId: 'moss' }, nothing);
  assert.notDeepEqual(places()[2], places()[1]);
  // Takes the remaining fern along. The user's pet and the moss of the other plugin are left.
  plugin.stop();
  assert.equal(places().length, 2);
  // The moss is number 3 although number 1 was closed before it came, since handles are not given
  // out twice.
  assert.deepEqual(lists.at(-1), ['default Quillby', 'plugin-pet-3 moss']);
});

// Shows the cap on one step first, then a walk cut short by the end of the plugin that asked for
// it.
test('a plugin’s pet walks no further than it may at once, and stops where its plugin ends', async t => {
  const { pets, start, places, platform } = await setUp(t);
  const plugin = start('one');
  const position = { x: 800, y: 500 };
  const pet = await pets.spawn(plugin, { petId: 'fern', position }, nothing);
  await pets.moveBy(pet, plugin, { x: -300, y: -400, durationMs: 100 });
  // The wanted step is 500 long, and 160 of it is allowed. That share of 0.32 makes -300 and -400
  // into -96 and -128, so 800, 500 becomes 704, 372.
  assert.deepEqual(places()[1], { x: 704, y: 372 });
  const mover = start('two');
  // The second plugin ends as soon as the window first moves, so the ten-second walk below settles
  // early and short of its goal.
  platform.windows.all()[1]?.on('move', mover.stop);
  await pets.moveTo(pet, mover, position, { durationMs: 10_000 });
  assert.notDeepEqual(places()[1], position);
});

// Gravity is the user's wish here, and a plugin lifts it for a while.
test('a pet falls again as its user wants once no plugin holds it', async t => {
  const { pets, start, state, motion, usersWindow } = await setUp(t);
  state.updatePreferences({ petGravityEnabled: true });
  motion.roaming.applyRoamingToAllPets();
  const plugin = start('one');
  await pets.physics('default', plugin, { gravity: false, climbEdges: false });
  // With gravity off the pet stays in the air at 500 once it has arrived.
  await pets.moveTo('default', plugin, { x: 800, y: 500 }, { durationMs: 100 });
  assert.equal(usersWindow.getBounds().y, 500);
  plugin.stop();
  // Waits for the window to report 688, the height at which it lands. A pet that kept hanging at
  // 500 would never settle this promise.
  await new Promise<void>(landed => usersWindow.on('move', ({ y }) => y === 688 && landed()));
});

// Both ways of showing "Working" are tried, each with a run of its own, so nothing is left over
// from the first when the second begins.
test('what a plugin lets the user’s pet show goes with it, and an agent’s words stay', async t => {
  const { pets, start, defaultPet, shown } = await setUp(t);
  for (const ask of [
    (plugin: PluginStart) => pets.setStatusReaction('default', plugin, 'working'),
    (plugin: PluginStart) => pets.react('default', plugin, 'working', { showMessage: true }),
  ]) {
    const plugin = start('one');
    await ask(plugin);
    await shown(stage => stage.includes('Working'));
    plugin.stop();
    await shown(stage => !stage.includes('bubble'));
  }
  const plugin = start('one');
  // The agent speaks before the plugin reacts. The plugin's "Hi" is then shown, and its end must
  // bring the older words back.
  defaultPet.applyExternalPetSay('All tests pass');
  await pets.react('default', plugin, 'waving');
  await shown(stage => stage.includes('Hi'));
  plugin.stop();
  await shown(stage => stage.includes('All tests pass') && !stage.includes('Hi'));
});

// A strip and a reaction can't be seen together, so the reaction has to end the strip.
test('a reaction of a plugin’s pet passes, and takes the place of a strip', async t => {
  const { pets, start, desktop, platform } = await setUp(t);
  const plugin = start('one');
  const pet = await pets.spawn(plugin, { petId: 'fern' }, nothing);
  const window = platform.windows.all()[1] as DesktopWindow;
  await loaded(window);
  const animation = async () => (await pets.getState(pet)).currentAnimation;
  await pets.setAnimation(pet, plugin, { kind: 'sprite', spritePath: '/hop.webp', fps: 8, loop: true });
  assert.equal(await animation(), 'sprite');
  // Mocked just before the reaction, so that its timer can be moved by hand and the test needn't
  // wait four seconds.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  await pets.react(pet, plugin, 'waving');
  assert.deepEqual(desktop.sentTo(window.page, petSpriteOverride).at(-1), [null]);
  // One millisecond before the end the reaction is still reported; the next one makes it 4000 and
  // brings back idle.
  t.mock.timers.tick(3999);
  assert.equal(await animation(), 'waving');
  t.mock.timers.tick(1);
  assert.equal(await animation(), 'idle');
});

// The fern is clicked and then closed by hand, while the moss loses its installed picture.
test('a click ends one bubble of a pet, its end all others, and one whose picture is removed closes', async t => {
  const { pets, bubbles, start, owner, state, places, platform, desktop } = await setUp(t);
  const plugin = start('one');
  const told: string[] = [];
  for (const petId of ['fern', 'moss']) {
    const pet = await pets.spawn(plugin, { petId }, () => told.push(`${petId} closed`));
    for (const text of ['one', 'two'])
      bubbles.show({
        petId: pet,
        pluginId: 'other',
        bubble: { text },
        callbacks: { onAction() {}, onSubmit() {}, onDismiss: reason => told.push(`${text} ${reason}`) },
      });
    // The moss stays open with both bubbles, for the second half of the test.
    if (petId === 'moss') continue;
    const { page } = platform.windows.all().at(-1) as DesktopWindow;
    // The token is written into the page's markup. Sending it back is how the page says which
    // bubble was clicked away.
    const token = () =>
      /data-dismiss-token="([^"]+)"/.exec(desktop.sentTo(page, petContentState).at(-1)?.[0].bodyHtml ?? '');
    await until(token);
    desktop.notify(page, bubbleDismissed, token()?.[1] as string);
    await pets.close(pet);
  }
  // Sorted, because the order of these calls isn't what is tested. `splice` empties the list too,
  // so the count below starts from zero.
  assert.deepEqual(told.splice(0).toSorted(), ['fern closed', 'one click', 'two manual']);
  state.removePetState('moss');
  // Removing the pet from the state doesn't close its window here; the refresh does. It adds three
  // entries: the end of two bubbles and of the pet.
  owner.refresh('moss');
  assert.equal(told.length, 3);
  assert.equal(places().length, 1);
});

// Both pets are moved to the same spot off the screen, so bringing each back on its own would
// stack them.
test('a plugin’s pets come back from a lost screen side by side', async t => {
  const { pets, owner, start, platform, desktop, places } = await setUp(t);
  const plugin = start('one');
  for (const petId of ['fern', 'moss']) await pets.spawn(plugin, { petId }, nothing);
  for (const window of platform.windows.all().slice(1)) desktop.moveWindow(window, { x: 5000, y: 300 });
  owner.reclamp('display-removed', platform.displays.primary());
  // The first comes back at the right edge, and the second 144 further left: 1678 - 144 = 1534.
  assert.deepEqual(places().slice(1), [
    { x: 1678, y: 300 },
    { x: 1534, y: 300 },
  ]);
});

// Listeners hear what plugins do to the user's pet, but not what the user does.
test('a plugin hides the user’s pet and shows it again, but not on a clean screen, nor while it is elsewhere', async t => {
  const { pets, start, defaultPet, visit } = await setUp(t);
  const told: (boolean | undefined)[] = [];
  await until(defaultPet.isDefaultPetVisible);
  pets.onChange(([users]) => told.push(users?.visible));
  await pets.hide('default');
  await pets.show('default');
  // Showing is told once the window has really appeared, which may be after `show` has settled.
  await until(() => told.length === 2);
  await pets.setAnimation('default', start('one'), { kind: 'reaction', reaction: 'waving' });
  assert.equal((await pets.getState('default')).currentAnimation, 'waving');
  // The user's own way of hiding, so `told` doesn't grow.
  defaultPet.hideDefaultPet();
  visit(true);
  await pets.show('default');
  visit(false);
  defaultPet.setDefaultPetPaused(true);
  await pets.show('default');
  // Neither attempt brought it back: the first was made during a visit, the second while it was
  // paused.
  assert.equal(defaultPet.isDefaultPetVisible(), false);
  assert.deepEqual(told, [false, true]);
});

// The clock is mocked halfway, once the walks and the status no longer need real time.
test('a plugin’s pet strolls near, goes home, and tells how time passes until it is gone', async t => {
  const { pets, owner, start, places, platform, desktop } = await setUp(t);
  const [plugin, other] = [start('one'), start('two')];
  const position = { x: 800, y: 500 };
  const pet = await pets.spawn(plugin, { petId: 'fern', position }, nothing);
  await pets.wander(pet, plugin, { distance: 1000, durationMs: 100 });
  const [, { x, y } = position] = places();
  // The direction is random, so just the length is checked, rounded to tens. The wanted 1000 is
  // cut to 160, which gives 16.
  assert.equal(Math.round(Math.hypot(x - position.x, y - position.y) / 10), 16);
  await pets.moveToHome(pet, plugin);
  // The user's pet stands in the corner, so home is the next place in the row.
  assert.deepEqual(places()[1], { ...corner, x: corner.x - 144 });

  const { page } = platform.windows.all()[1] as DesktopWindow;
  const stage = () => desktop.sentTo(page, petContentState).at(-1)?.[0].bodyHtml ?? '';
  // A plugin that didn't bring this pet sets its status, and the status goes with that plugin
  // while the pet stays.
  await pets.setStatusReaction(pet, other, 'working');
  await until(() => stage().includes('Working'));
  other.stop();
  await until(() => !stage().includes('Working'));

  t.mock.timers.enable({ apis: ['setInterval'] });
  let ticks = 0;
  pets.onTick(pet, () => ticks++);
  t.mock.timers.tick(300);
  await pets.hide(pet);
  t.mock.timers.tick(300);
  // 300 ms make three ticks of 100 ms. The 300 ms after hiding add none.
  assert.equal(ticks, 3);
  owner.close();
  assert.equal(places().length, 1);
});

// The goal lies far beyond the lower left corner. The pet may stick out over the edge, but part of
// it has to stay within reach.
test('no plugin takes a pet out of its user’s reach', async t => {
  const { pets, start, places } = await setUp(t);
  await pets.moveTo('default', start('one'), { x: -90_000, y: 90_000 }, { durationMs: 50 });
  const [{ x, y } = corner] = places();
  assert.ok(x > -200 && y < workArea.height, `${x}, ${y}`);
});

// The calls are made inside functions, so that each starts when `rejects` is ready for it.
test('a pet that isn’t there can’t be changed', async t => {
  const { pets, start, defaultPet } = await setUp(t);
  const plugin = start('one');
  defaultPet.close();
  for (const change of [
    () => pets.setScale('default', plugin, 2),
    () => pets.moveTo('default', plugin, { x: 0, y: 0 }, {}),
    () => pets.followCursor('default', plugin, { enabled: true }),
  ])
    await assert.rejects(change, /not available/);
});

// The method is watched but still does its work, so the counter in the state is real.
test('a plugin’s reaction is seen on the user’s pet, and counted', async t => {
  const { pets, start, state, defaultPet } = await setUp(t);
  const show = t.mock.method(defaultPet, 'applyExternalPetReaction');
  const plugin = start('one');
  await pets.react('default', plugin, 'success');
  await pets.setAnimation('default', plugin, { kind: 'reaction', reaction: 'waving' });
  assert.deepEqual(
    show.mock.calls.map(({ arguments: [reaction] }) => reaction),
    ['success', 'waving'],
  );
  assert.equal(state.getAppStateSnapshot().activity.reactionCounts.success, 1);
});

// Moving the user's pet settles before the walk is over, hence the waiting for its position.
test('a plugin lets the user’s pet walk, and follow the pointer for as long as it runs', async t => {
  const { pets, start, usersWindow, desktop, defaultPet } = await setUp(t);
  await until(defaultPet.isDefaultPetVisible);
  const plugin = start('one');
  const place = () => usersWindow.getBounds();
  const { x } = place();
  await pets.moveBy('default', plugin, { x: -300, y: 0, durationMs: 50 });
  await until(() => place().x < x);
  desktop.movePointer({ x: 200, y: 200 });
  await pets.followCursor('default', plugin, { enabled: true, lag: 0 });
  await until(() => place().x < 300);
  // From here on the pointer must no longer matter. A pet that still followed would set out from
  // below 300 towards 1500.
  plugin.stop();
  const left = place();
  desktop.movePointer({ x: 1500, y: 200 });
  await new Promise(resolve => setTimeout(resolve, 100));
  assert.ok(Math.abs(place().x - left.x) < 100);
});
