/*
 * Drives pet windows through a simulated desktop and checks what comes out of them. A test opens a
 * pet, then either calls the pet windows as an owner would or lets the desktop act as the page,
 * the pointer or the window system. The results are read from the messages sent to the page, the
 * calls made on the window, the rendered files, the log and a shared list of what the owners were
 * told. Drawing and loading take time, so most tests wait for the page before they act, and wait
 * for a sign of the result before they compare. Tests about pauses and rests replace the timers
 * and move them on by hand.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync, statSync, utimesSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import {
  bubbleAction,
  bubbleDismissed,
  bubbleSubmit,
  longestStage,
  petAtlasUnreadable,
  petContentState,
  petDragEnd,
  petDragMove,
  petDragStart,
  petEvent,
  petFigures,
  petGaze,
  petHasLeft,
  petLeaves,
  petLook,
  petMotion,
  petScaleOverride,
  petSeen,
} from '../../protocol/pet-page';
import { createTestPetOwner } from '../app/testing';
import type { DesktopWindow, Page, Rect } from '../platform';
import { until } from '../testing';
import type { AgentPetWindowOptions, DefaultPetWindowOptions, PetContent } from './pet-windows';
import { createTestPetWindows } from './testing';

/**
 * Taken from the helper's own signature, so a setting added there can be used here at once.
 */
type Setup = Parameters<typeof createTestPetWindows>[1];

/**
 * Gives each test a desktop and pet windows of its own, with short ways to open pets and to read
 * back what happened to them. Nothing is shared between two calls, so counts and lists begin empty
 * in every test.
 */
function setUp(t: TestContext, setup?: Setup) {
  const test = createTestPetWindows(t, setup);
  const { desktop, petWindows, userDataPath, lines } = test;
  // Callbacks of all owners write here as a name followed by their arguments. One comparison
  // therefore checks who was told, with what, in which order, and that nothing else was told.
  const told: unknown[] = [];
  const tell =
    (what: string) =>
    (...values: unknown[]) =>
      void told.push([what, ...values]);

  // The given options come last, so a test can replace a callback or the content. With a window of
  // 340 by 420, this position puts the middle of its lower edge at 1726, 1056, which the tests of
  // the pointer build on.
  const openDefaultPet = (options: Partial<DefaultPetWindowOptions> = {}) =>
    petWindows.createDefaultPetWindow({
      position: { x: 1556, y: 636 },
      content: { paused: false },
      onPositionChanged: tell('position'),
      onHideRequested: tell('hide'),
      onPauseRequested: tell('pause'),
      onWindowCloseRequested: tell('close'),
      onBubbleSubmit: tell('submit'),
      onPetEvent: tell('event'),
      ...options,
    });
  // The pet of a session, in the corner of the screen. It records no bubble and no position unless
  // a test asks for that, so what a default pet's owner hears isn't mixed with it.
  const openPet = (options: Partial<AgentPetWindowOptions> = {}) =>
    petWindows.createAgentPetWindow({
      petId: 'builtin',
      displayName: 'Quillby',
      position: { x: 0, y: 0 },
      content: {},
      onCloseRequested: tell('close'),
      ...options,
    });
  const loadsOf = (page: Page) => desktop.callsOf(page).filter(({ name }) => name === 'loadFile');
  // The count runs from the page's beginning and not from this call: after one reload from the
  // file a test has to ask for 2. The call is noted before the load is over, hence the second
  // condition.
  const loaded = (window: DesktopWindow, times = 1) =>
    until(() => loadsOf(window.page).length >= times && !window.page.isLoading());
  // Rendered pages lie in a folder named after the machine, so the path has to be built with the
  // same host name.
  const renderedPath = (name: string) => join(userDataPath, 'rendered-pets', hostname(), name);
  // The latest shape replaces those before it. Before the first one this is undefined, whatever
  // the cast says, so a test that reads it early fails on the access.
  const shapeOf = (window: DesktopWindow) =>
    desktop.callsOf(window).findLast(({ name }) => name === 'setInputShape')?.args[0] as Rect[];
  /** What its page was last told to show. */
  const stageOf = ({ page }: DesktopWindow) =>
    desktop.sentTo(page, petContentState).flat().at(-1)?.bodyHtml ?? '';
  // Compares the whole message, not a part of it.
  const isLogged = (message: string) => lines.some(line => line.message === message);
  return {
    ...test,
    told,
    openDefaultPet,
    openPet,
    loadsOf,
    loaded,
    stageOf,
    renderedPath,
    shapeOf,
    isLogged,
  };
}

// Opening doesn't show a window: its owner does that later, which is why so many tests call
// showInactive first.
test('a pet window stands where it should, in nobody’s way', async t => {
  const { desktop, openDefaultPet, loaded, shapeOf } = setUp(t);
  const pet = openDefaultPet();
  const { title, kind } = desktop.optionsOf(pet);
  assert.deepEqual([title, kind, pet.isVisible()], ['Burrowly — Default Pet', 'companion', false]);
  const last = (asked: string) => desktop.callsOf(pet).findLast(({ name }) => name === asked)?.args;
  assert.deepEqual(
    [last('setAlwaysOnTop'), last('setVisibleOnAllWorkspaces')],
    [[true, 'screen-saver'], [true]],
  );
  await loaded(pet);
  // At the scale 0.75 a cell of 192 by 208 becomes 144 by 156, and 56 are added each way: 200 by
  // 212. Centred in 340 that begins at 70, and it ends at the lower edge, as 208 + 212 = 420.
  assert.deepEqual(shapeOf(pet), [{ x: 70, y: 208, width: 200, height: 212 }]);
});

test('a pet comes before the others to speak, in the hand, and with its menu', async t => {
  const { desktop, petWindows, openPet, loaded } = setUp(t);
  const [speaker, other, third] = [openPet(), openPet(), openPet()];
  await Promise.all([speaker, other, third].map(pet => loaded(pet)));
  const raised: DesktopWindow[] = [];
  // The mock takes the place of the real call and notes the window, so the list holds the order in
  // which windows were raised. It is set after the loads, so that what happens while opening isn't
  // counted.
  for (const pet of [speaker, other, third]) t.mock.method(pet, 'setAlwaysOnTop', () => raised.push(pet));
  petWindows.loadExplicitPetContent(speaker, 'builtin', { display: { message: 'Look' } });
  await until(() => raised.length > 0);
  // A press is enough to bring a pet forward; it needn't be moved.
  desktop.notify(other.page, petDragStart, { screenX: 0, screenY: 0 });
  desktop.notify(other.page, petDragEnd);
  desktop.emitPage(third.page, 'context-menu', { x: 100, y: 300 });
  // But not before what somebody says.
  assert.deepEqual(raised, [speaker, other, speaker, third, speaker]);
  // What is new comes forward, but not before somebody who waits for an answer.
  const says = async (pet: DesktopWindow, content: PetContent) => {
    // One list serves all calls and is emptied here, so each result has to be compared before the
    // next call.
    raised.length = 0;
    petWindows.loadExplicitPetContent(pet, 'builtin', content);
    await until(() => raised.length > 0);
    return raised;
  };
  // The first speaker isn't raised again this time: a newer message may cover an older one.
  assert.deepEqual(await says(third, { display: { message: 'And now?' } }), [third]);
  assert.deepEqual(await says(other, { badge: 'waiting' }), [other]);
  // The other pet still has its waiting badge, so it is raised once more after the pet that has
  // just spoken, and ends on top.
  assert.deepEqual(await says(speaker, { display: { message: 'Done' } }), [speaker, other]);
});

test('whatever changes, the page stays, and learns of a new look once', async t => {
  const { petWindows, desktop, state, openDefaultPet, loaded, loadsOf, stageOf, renderedPath } = setUp(t);
  const pet = openDefaultPet();
  await loaded(pet);
  const file = renderedPath('default.html');
  // The time of the file's last change shows at the end that the new contents went to the page as
  // messages and the file wasn't written again.
  const { mtimeMs } = statSync(file);
  const looks = () => desktop.sentTo(pet.page, petLook).flat();
  const before = looks().length;
  // Two preferences change before anything is drawn, and the first content below also pauses the
  // pet. All three belong to one look.
  state.updatePreferences({ petScale: 1.25, petButtonsPosition: 'left' });
  for (const message of ['Built', 'Tested']) {
    petWindows.loadDefaultPetContent(pet, { paused: true, display: { message } });
    await until(() => stageOf(pet).includes(message));
  }
  // The second message changes the text alone, so it must not send the look again. A page that got
  // it twice would do the same work for nothing.
  assert.equal(looks().length, before + 1);
  assert.match(looks().at(-1)?.styles ?? '', /--pet-scale: 1\.25;/);
  assert.equal(looks().at(-1)?.attributes['data-paused'], 'true');
  assert.equal(loadsOf(pet.page).length, 1);
  assert.equal(statSync(file).mtimeMs, mtimeMs);
});

test('of many changes at once the last one is what the page shows', async t => {
  const { petWindows, desktop, state, openDefaultPet, loaded, stageOf } = setUp(t);
  const pet = openDefaultPet();
  await loaded(pet);
  const before = desktop.sentTo(pet.page, petContentState).length;
  // Nothing is awaited in this loop, so all three changes are asked for before the first can be
  // drawn.
  for (const petScale of [0.5, 1, 1.25]) {
    state.updatePreferences({ petScale });
    petWindows.loadDefaultPetContent(pet, { paused: false, display: { message: `size ${petScale}` } });
  }
  await until(() => stageOf(pet).includes('size 1.25'));
  // One message for three changes: the sizes 0.5 and 1 were passed over, not sent and then
  // replaced.
  assert.equal(desktop.sentTo(pet.page, petContentState).length, before + 1);
});

// Drawing may take longer for an earlier content than for a later one. The order in which they
// were asked for decides, not the order in which they are ready.
test('a change that is drawn sooner than the one before it is the one that stays', async t => {
  const { petWindows, openPet, loaded, stageOf, addPetFiles, state, isLogged } = setUp(t);
  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern' });
  const pet = openPet();
  await loaded(pet);
  let now = performance.now();
  // A frame later each time, so that neither waits for the other.
  t.mock.method(performance, 'now', () => (now += 100));
  // Its files have to be read first.
  petWindows.loadExplicitPetContent(pet, 'fern', { display: { message: 'earlier' } });
  // Lets the first update get under way. Without this the two would fall together into one, and
  // there would be nothing to overtake.
  await Promise.resolve();
  petWindows.loadExplicitPetContent(pet, 'builtin', { display: { message: 'later' } });
  // The log line tells that the slow update has finished and was dropped. A look at the page
  // before that would prove nothing, as the old text could still arrive.
  await until(() => isLogged('content update skipped'));
  assert.match(stageOf(pet), /later/);
});

// A stage beyond the limit goes to the page through its file. That loads the page anew, which
// would tear the pet out of the hand, so it has to wait for the end of the drag.
test('a stage that is too long for a message is loaded, once the pet is out of the hand', async t => {
  const { petWindows, desktop, messages, openDefaultPet, loaded, loadsOf, renderedPath } = setUp(t);
  const pet = openDefaultPet();
  await loaded(pet);
  desktop.notify(pet.page, petDragStart, { screenX: 0, screenY: 0 });
  // The text alone has as many characters as a stage may have, so with the markup around it the
  // stage is too long.
  const message = 'x'.repeat(longestStage);
  const begun = () => messages().filter(line => line === 'default content render begin').length;
  const before = begun();
  petWindows.loadDefaultPetContent(pet, { paused: false, display: { message } });
  await until(() => begun() > before);
  // Rendering has begun by now. One more turn of the event loop gives a load that doesn't wait the
  // chance to show itself before the count is taken.
  await turn();
  assert.equal(loadsOf(pet.page).length, 1);
  desktop.notify(pet.page, petDragEnd);
  // The first load was the opening; the second is the one that was held back.
  await loaded(pet, 2);
  assert.ok(readFileSync(renderedPath('default.html'), 'utf8').includes(message));
});

test('a pet whose page dies comes back with what it said last, without its picture, but not without a rest', async t => {
  const { petWindows, desktop, openDefaultPet, loaded, loadsOf, stageOf, renderedPath, isLogged } = setUp(t);
  const pet = openDefaultPet();
  await loaded(pet);
  petWindows.loadDefaultPetContent(pet, {
    paused: false,
    display: { message: 'Still here', mediaPath: '/heavy.png' },
  });
  await until(() => stageOf(pet).includes('/heavy.png'));
  // Each death brings one load: after the first there are 2, after the second 3, after the third
  // 4.
  for (let deaths = 1; deaths <= 3; deaths++) {
    desktop.emitPage(pet.page, 'process-gone', { reason: 'killed' });
    await loaded(pet, 1 + deaths);
    const page = readFileSync(renderedPath('default.html'), 'utf8');
    // The text comes back, but the picture is left out, since it may be what ended the page.
    assert.deepEqual([page.includes('Still here'), page.includes('/heavy.png')], [true, false]);
  }
  desktop.emitPage(pet.page, 'process-gone', { reason: 'killed' });
  await until(() => isLogged('page keeps ending; resting'));
  // The fourth death in a row brings no load, so that a page that can't live isn't started without
  // end.
  assert.equal(loadsOf(pet.page).length, 4);
  // New content ends the rest, as the reason may have gone with the old one.
  petWindows.loadDefaultPetContent(pet, { paused: false });
  await loaded(pet, 5);
});

// When one process ends under all windows, no single pet has caused it, so its next content may
// show the picture as before.
test('a picture is not to blame when all windows have ended together', async t => {
  const { desktop, openDefaultPet, loaded, stageOf, petWindows } = setUp(t);
  const pet = openDefaultPet({ content: { paused: false, display: { mediaPath: '/photo.png' } } });
  await loaded(pet);
  desktop.replaceWindowProcess();
  petWindows.loadDefaultPetContent(pet, {
    paused: false,
    display: { message: 'Look', mediaPath: '/photo.png' },
  });
  await until(() => stageOf(pet).includes('Look'));
  assert.match(stageOf(pet), /photo\.png/);
});

/**
 * The figures that a page would send for a pet standing still: one frame, drawn 144 by 156, which
 * is 192 by 208 at the scale 0.75. The atlas is added where they are used.
 */
const standing = {
  ...{ columns: 8, rows: 9, row: 0, column: 0, count: 1, frameMs: 100, startsAt: 0 },
  ...{ middle: 0, bottom: 28, width: 144, height: 156, mirrored: false, opacity: 1 },
};
// The page reports the damage outright. The window meets it when it tries to cut frames for the
// figures it was sent. Both ways have to lead to the same end.
for (const whoSeesIt of ['its page', 'its window'])
  test(`Quillby steps in for a pet whose picture is damaged, as ${whoSeesIt} has found`, async t => {
    const { desktop, state, userDataPath, addPetFiles, openDefaultPet, openPet, loaded, isLogged } = setUp(t);
    addPetFiles('fern');
    // On a busy machine they would seem settled by the time that somebody looks.
    const tomorrow = Date.now() / 1000 + 86_400;
    utimesSync(join(userDataPath, 'pets/fern/spritesheet.webp'), tomorrow, tomorrow);
    state.installPetState({ id: 'fern', displayName: 'Fern', description: 'A fern' });
    state.setDefaultPet('fern');
    // The latest look counts, so the same function sees first the damaged atlas and then the one
    // that replaces it.
    const atlasOf = ({ page }: DesktopWindow) => desktop.sentTo(page, petLook).flat().at(-1)?.atlasUrl ?? '';
    const pet = openPet({ petId: 'fern' });
    await loaded(pet);
    assert.match(atlasOf(pet), /pets\/fern/);
    if (whoSeesIt === 'its page') desktop.notify(pet.page, petAtlasUnreadable);
    else desktop.notify(pet.page, petFigures, { pet: { ...standing, atlas: atlasOf(pet) } });
    await until(() => atlasOf(pet).includes('default-pet'));
    // A pet opened afterwards mustn't start with the damaged atlas and find out for itself.
    const own = openDefaultPet();
    await until(() => atlasOf(own).includes('default-pet'));
    assert.ok(isLogged('default pet out of reach; the built-in one stands in'));
    // The choice itself has changed in the preferences, not just what this window shows.
    assert.equal(state.getAppStateSnapshot().preferences.defaultPetId, 'builtin');
  });

test('two windows of one pet have files of their own, which go with them', async t => {
  const { openPet, loaded, loadsOf } = setUp(t);
  const pets = [openPet({ content: { scale: 0.5 } }), openPet({ content: { scale: 1 } })] as const;
  await Promise.all(pets.map(pet => loaded(pet)));
  // The first argument of the first load is the path of the page's file.
  const [first, second] = pets.map(pet => loadsOf(pet.page)[0]?.args[0] as string) as [string, string];
  assert.notEqual(first, second);
  // Two pets of one kind but of different sizes would overwrite each other in a shared file, and
  // closing one would take the other's page away.
  pets[0].destroy();
  await until(() => !existsSync(first));
  assert.ok(existsSync(second));
});

// A window that a pet has left is kept and given to the next pet, which spares it a new page. The
// new owner must find nothing of the former pet in it: no bubble, no place, no late message.
test('a pet that comes into the window of another finds it as new', async t => {
  const { desktop, petWindows, platform, openPet, loaded, loadsOf, told, shapeOf, stageOf } = setUp(t);
  const content = { display: { message: 'Bye' } };
  const former = openPet({ content, onBubbleDismissed: () => assert.fail('it has gone') });
  await loaded(former);
  former.showInactive();
  // Kept, as messages that arrive for the former page are sent through it further down.
  const { page } = former;
  petWindows.leavePetWindow(former);
  // For its former owner the window is gone, although the window itself lives on under a new
  // object.
  assert.ok(former.isDestroyed());
  const [spare] = platform.windows.all() as [DesktopWindow];
  assert.equal(desktop.sentTo(spare.page, petLeaves).length, 1);
  // An empty shape takes no clicks, so the hidden window can't get in anybody's way.
  assert.deepEqual(shapeOf(spare), []);
  assert.equal(spare.isVisible(), false);
  // What it still tells is of the former pet, so nobody gets it yet.
  const other = openPet();
  // The page hasn't yet said that its pet has left, so this pet gets a window of its own.
  assert.notEqual(other.id, former.id);
  desktop.notify(spare.page, petHasLeft);

  const next = openPet({ position: { x: 500, y: 80 }, onBubbleDismissed: token => told.push(token) });
  // The same id shows that the waiting window was used again.
  assert.equal(next.id, former.id);
  await until(() => stageOf(next) !== '');
  assert.doesNotMatch(stageOf(next), /Bye/);
  // The new pet came by messages alone; its page wasn't loaded.
  assert.equal(loadsOf(next.page).length, 0);
  // The window jumped from 0, 0 to 500, 80. That is a new place and not a walk, so the pet must
  // not run.
  assert.deepEqual(desktop.sentTo(next.page, petMotion), []);
  assert.deepEqual(next.getBounds(), { x: 500, y: 80, width: 340, height: 420 });
  assert.deepEqual(shapeOf(next), [{ x: 70, y: 208, width: 200, height: 212 }]);
  // Sent through the former page, the token 1 reaches neither owner: the first one's callback
  // would fail the test, and the second one's would add it to the list.
  desktop.notify(page, bubbleDismissed, '1');
  desktop.notify(next.page, bubbleDismissed, '2');
  assert.deepEqual(told, ['2']);

  // A window process that ends shows every page again, from its file.
  const path = fileURLToPath(next.page.getUrl());
  // The pet came without a load, so its file may not be there yet. It has to be written when the
  // page ends, or there would be nothing to show again.
  desktop.emitPage(next.page, 'process-gone', { reason: 'crashed' });
  await until(() => existsSync(path));
});

test('windows without a pet are few, and go after a while', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { desktop, petWindows, platform, openPet, loaded } = setUp(t);
  const pets = [openPet(), openPet(), openPet()];
  await Promise.all(pets.map(pet => loaded(pet)));
  for (const pet of pets) petWindows.leavePetWindow(pet);
  // Three windows became free, and two are kept; the third is closed at once.
  assert.equal(platform.windows.all().length, 2);
  // A session may end before its pet has come.
  desktop.holdLoads(true);
  const late = openPet();
  await until(() => late.page.isLoading());
  // The pet leaves while its page is held half loaded. Such a page can't take another pet, so its
  // window is destroyed.
  petWindows.leavePetWindow(late);
  desktop.finishLoad(late.page);
  assert.ok(late.isDestroyed());
  // An hour later the two spare windows have gone as well.
  t.mock.timers.tick(3_600_000);
  assert.deepEqual(platform.windows.all(), []);
});

// The damaged pet is installed in both rounds; the round decides which one is asked for. Both end
// with the same log line, and the page isn't loaded.
for (const petId of ['nobody', 'fern'])
  test(`a pet that is ${petId === 'fern' ? 'damaged' : 'not installed'} leaves the page as it is`, async t => {
    const { openPet, lines, loadsOf, state, addPetFiles } = setUp(t);
    addPetFiles('fern');
    state.installPetState({ id: 'fern', displayName: 'Fern' });
    state.markPetBroken('fern', 'damaged');
    const pet = openPet({ petId });
    await until(() => lines.some(({ message }) => message === 'explicit content load failed'));
    const failure = lines.find(({ message }) => message === 'explicit content load failed');
    assert.match(String(failure?.fields?.error), new RegExp(`Cannot render explicit pet: ${petId}`));
    assert.equal(loadsOf(pet.page).length, 0);
  });

test('while a pet’s files are away, the built-in one stands in', async t => {
  const { openDefaultPet, loaded, state, addPetFiles, desktop } = setUp(t);
  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern' });
  state.setDefaultPet('fern');
  // The pet remains installed and chosen, and just its files can't be found at the moment.
  state.missPetFiles('fern', 'ENOENT: no such file or directory');
  const pet = openDefaultPet();
  await loaded(pet);
  const look = desktop.sentTo(pet.page, petLook).flat().at(-1);
  assert.match(look?.atlasUrl ?? '', /default-pet/);
});

test('no owner makes its pet larger than the window', async t => {
  const { openPet, loaded, shapeOf } = setUp(t);
  const pet = openPet({ content: { scale: 5 } });
  await loaded(pet);
  // At the scale 5 the shape would be 5 × 192 + 56 = 1016 wide. The limit is the window's width
  // and the 56 around the pet: 396.
  assert.ok(
    shapeOf(pet).every(({ width }) => width <= 340 + 56),
    JSON.stringify(shapeOf(pet)),
  );
});

test('the owner hears where the pet came to rest, once', t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { desktop, openDefaultPet, told } = setUp(t);
  const pet = openDefaultPet();
  // Eleven moves, 16 ms apart, come too quickly for any pause between them to count as rest.
  for (let x = 1500; x >= 1400; x -= 10) {
    desktop.moveWindow(pet, { x });
    t.mock.timers.tick(16);
  }
  t.mock.timers.tick(150);
  // One report with the last place. The height was left out of every move, so it is still 636.
  assert.deepEqual(told, [['position', { x: 1400, y: 636 }]]);
});

test('closing the default pet asks its owner; closing another pet closes it', t => {
  const { desktop, openDefaultPet, openPet, told } = setUp(t);
  const [own, other] = [openDefaultPet(), openPet()];
  desktop.closeWindow(own);
  desktop.closeWindow(other);
  // Both owners would note the same word, so the single entry shows that one was asked while the
  // other window simply closed.
  assert.deepEqual([own.isDestroyed(), other.isDestroyed(), told], [false, true, [['close']]]);
});

test('a pet is dragged by its own page only', async t => {
  const { desktop, motion, platform, openDefaultPet, openPet, loaded, told } = setUp(t);
  const [pet, other] = [openDefaultPet(), openPet()];
  await Promise.all([loaded(pet), loaded(other)]);
  pet.showInactive();
  desktop.movePointer({ x: 1702, y: 902 });
  // The pointer is at 1702 by now, but the page says that it was pressed at 1700. The place of the
  // press is what the way is measured from.
  desktop.notify(pet.page, petDragStart, { screenX: 1700, screenY: 900 });
  const anywhere = { screenX: 7, screenY: 7 };
  const stranger = platform.windows.create({
    ...{ title: 'Toast', kind: 'companion', bounds: { width: 1, height: 1 }, page: { script: 'toast' } },
  });
  // This window is no pet's, so it can't end the drag of one.
  desktop.notify(stranger.page, petDragEnd);
  assert.ok(motion.drags.isPetWindowDragging(pet));
  desktop.movePointer({ x: 1690, y: 890 });
  desktop.notify(other.page, petDragMove, anywhere);
  assert.deepEqual([pet.getBounds().x, other.getBounds().x], [1556, 0]);
  desktop.notify(pet.page, petDragMove, anywhere);
  // The pointer went from the press at 1700, 900 to 1690, 890, so the window moves by 10 each way:
  // 1556 becomes 1546 and 636 becomes 626. Measured from 1702 it would be 1544. The coordinates 7,
  // 7 in the message have no say.
  assert.deepEqual([pet.getBounds().x, pet.getBounds().y], [1546, 626]);
  assert.ok(motion.drags.isPetWindowDragging(pet));
  pet.hide();
  assert.equal(motion.drags.isPetWindowDragging(pet), false);
  // The drag ended with the hiding, so this late message tells the owner nothing, and the list
  // below has no end of a drag.
  desktop.notify(pet.page, petDragEnd);
  desktop.notify(pet.page, petEvent, 'pet:clicked', {});
  assert.deepEqual(told, [
    ['event', 'pet:dragStart', {}],
    ['event', 'pet:clicked', {}],
  ]);
});

test('what people do to a pet reaches its own owner, a press as a click and a way as a drag', async t => {
  const { desktop, openDefaultPet, openPet, loaded, told } = setUp(t);
  const tell =
    (what: string) =>
    (...values: unknown[]) =>
      void told.push([what, ...values]);
  const pet = openDefaultPet({
    onBubbleDismissed: tell('dismissed'),
    onBubbleAction: tell('action'),
    // Silent, as a report of where the pet came to rest would otherwise fall among the expected
    // entries at a time of its own.
    onPositionChanged() {},
  });
  const other = openPet({ onBubbleDismissed: tell('other') });
  await Promise.all([loaded(pet), loaded(other)]);
  pet.showInactive();
  // Presses, moves the pointer to the left by the given way, and lets go. The move message carries
  // zeros, since the place is read from the pointer.
  const drag = (way: number) => {
    desktop.movePointer({ x: 1700, y: 900 });
    desktop.notify(pet.page, petDragStart, { screenX: 1700, screenY: 900 });
    desktop.movePointer({ x: 1700 - way, y: 900 });
    desktop.notify(pet.page, petDragMove, { screenX: 0, screenY: 0 });
    desktop.notify(pet.page, petDragEnd);
  };
  // Without a way there is no drag: neither its start nor its end is told.
  drag(0);
  assert.deepEqual(told, []);
  drag(40);
  desktop.notify(pet.page, bubbleAction, '7', 'snooze');
  desktop.notify(pet.page, bubbleDismissed, '8');
  desktop.notify(other.page, bubbleDismissed, '9');
  // Each owner gets the tokens of its own bubbles, and the 9 reaches the session's owner alone.
  assert.deepEqual(told, [
    ['event', 'pet:dragStart', {}],
    ['event', 'pet:dragEnd', {}],
    ['action', '7', 'snooze'],
    ['dismissed', '8'],
    ['other', '9'],
  ]);
});

// In all these cases the page may not say any more that the hand has let go. A hold that stayed
// would leave the pet stuck to the pointer.
for (const [end, act] of [
  [
    'its page has ended',
    ({ desktop }, pet) => desktop.emitPage(pet.page, 'process-gone', { reason: 'crashed' }),
  ],
  ['its page begins anew', (_, pet) => pet.page.reload()],
  ['it is hidden', (_, pet) => pet.hide()],
  ['it has gone', (_, pet) => pet.destroy()],
  ['the machine wakes up', ({ petWindows }, pet) => petWindows.recoverPetMouseInterop(pet, 'resume')],
] as [string, (rig: ReturnType<typeof setUp>, pet: DesktopWindow) => void][])
  test(`nobody holds a pet any more once ${end}`, async t => {
    const rig = setUp(t);
    const { desktop, motion, openDefaultPet, loaded } = rig;
    const pet = openDefaultPet();
    await loaded(pet);
    pet.showInactive();
    desktop.notify(pet.page, petDragStart, { screenX: 0, screenY: 0 });
    assert.ok(motion.drags.isPetWindowDragging(pet));
    act(rig, pet);
    // Checked without waiting, so the hold has to end within the event itself and not a while
    // later.
    assert.ok(!motion.drags.isPetWindowDragging(pet));
  });

test('larger texts on the desktop reach every pet, and a pet that grows keeps on the screen', async t => {
  let refreshed = 0;
  const owners = { agent: createTestPetOwner({ refresh: () => refreshed++ }) };
  const { desktop, platform, petWindows, state, motion, openDefaultPet, loaded } = setUp(t, { owners });
  const grow = t.mock.method(motion.engine, 'motionGrow');
  const pet = openDefaultPet();
  await loaded(pet);
  const { id, scale } = platform.displays.primary();
  // Another scale of the display alone asks no owner to draw its pet again; larger texts do.
  desktop.changeDisplay(id, { scale: scale + 1 });
  assert.equal(refreshed, 0);
  desktop.enlargeTexts(1.5);
  assert.equal(refreshed, 1);
  state.updatePreferences({ petScale: 1 });
  petWindows.loadDefaultPetContent(pet, { paused: false });
  await until(() => grow.mock.callCount() > 0);
  // The size goes from 0.75 to 1, so the window's motion is told the factor 1 / 0.75, about 1.33,
  // and can keep the grown pet on the screen.
  assert.deepEqual(grow.mock.calls[0]?.arguments, [pet, 1 / 0.75]);
});

test('an owner whose pet can’t be drawn anew keeps no other from it', t => {
  const refreshed: string[] = [];
  const owners = {
    default: createTestPetOwner({
      // This owner comes first, so its error would stop the two after it if it weren't caught for
      // each one.
      refresh() {
        throw new Error('No luck');
      },
    }),
    agent: createTestPetOwner({ refresh: () => void refreshed.push('agent') }),
    pinned: createTestPetOwner({ refresh: () => void refreshed.push('pinned') }),
  };
  const { petWindows } = setUp(t, { owners });
  petWindows.refreshUsersPets('size');
  petWindows.refreshAllPets('language');
  // Two entries for each of the two calls: both ways to refresh go on after the error.
  assert.deepEqual(refreshed, ['agent', 'pinned', 'agent', 'pinned']);
});

test('panels keep away from pets and letters alike', t => {
  const { petWindows, platform, openDefaultPet } = setUp(t);
  const bounds = { x: 300, y: 200, width: 100, height: 80 };
  const letter = platform.windows.create({
    title: 'Letter',
    kind: 'companion',
    bounds,
    page: { script: 'toast' },
  });
  // A letter is a window without a pet that panels should keep clear of in the same way.
  petWindows.keepAmongPets(letter, 'letter');
  // The letter hasn't been shown, and what can't be seen needs no room.
  assert.deepEqual(petWindows.whatPetsNeed(), []);
  letter.showInactive();
  assert.deepEqual(petWindows.whatPetsNeed(), [bounds]);
  const pet = openDefaultPet();
  assert.equal(petWindows.whatPetsNeed().length, 1, 'a hidden pet is in nobody’s way');
  pet.showInactive();
  assert.equal(petWindows.whatPetsNeed().length, 2);
});

test('a session’s pet says in its menu whose it is, and sleeps with the others', async t => {
  const { desktop, openPet, loaded } = setUp(t, { arePetsPaused: () => true });
  const pet = openPet({ menuTitle: 'Garden' });
  await loaded(pet);
  // The content says nothing of a pause; it comes from the setting for all pets.
  assert.equal(desktop.sentTo(pet.page, petLook).flat().at(-1)?.attributes['data-paused'], 'true');
  desktop.emitPage(pet.page, 'context-menu', { x: 10, y: 10 });
  await until(() => desktop.openMenus().length > 0);
  const [title] = desktop.openMenus()[0]?.items ?? [];
  // The label is there to be read, so it can't be chosen.
  assert.deepEqual(title, { label: 'Garden', enabled: false });
});

// The place can fail while the window opens, or afterwards through the surface. Either way the
// same window comes to the desktop and gains keyboard and room.
for (const when of ['at once', 'later'] as const)
  test(`a pet whose place on the layer shell fails ${when} comes to the desktop, with all that is possible there`, async t => {
    // Starts empty: the code that opens the window puts its onFatal here, and the test calls that
    // later to play the failure.
    const surface: { onFatal?(): void } = {};
    let refreshed = 0;
    const { openDefaultPet, petWindows } = setUp(t, {
      owners: { default: createTestPetOwner({ refresh: () => refreshed++ }) },
      layerShell: {
        isLayerShellHelperAvailable: () => true,
        adoptPetWindowForLayerShell() {
          if (when === 'at once') throw new Error('failed to spawn');
          return surface;
        },
      },
    });
    const pet = openDefaultPet();
    // If it failed at once, the window is already on the desktop when it is handed out. Otherwise
    // it is still offscreen, without keyboard or room.
    assert.equal(petWindows.hasKeyboardAndRoom(pet), when === 'at once');
    // In the first round nothing has been set here, so the call does nothing.
    surface.onFatal?.();
    assert.deepEqual([pet.isOffscreen(), petWindows.hasKeyboardAndRoom(pet)], [false, true]);
    // A window that failed at once hasn't shown anything yet, so nobody has to draw it again. One
    // that fails later was drawn for less room, so its owner is asked once.
    assert.equal(refreshed, when === 'at once' ? 0 : 1);
  });

test('where the desktop moves windows, it takes the pet along, and nobody else does', async t => {
  const { desktop, openDefaultPet, loaded, motion } = setUp(t, { displayBackend: 'wayland' });
  const pet = openDefaultPet();
  await loaded(pet);
  pet.showInactive();
  const before = pet.getBounds();
  desktop.notify(pet.page, petDragStart, { screenX: 1700, screenY: 900 });
  desktop.movePointer({ x: 100, y: 100 });
  desktop.notify(pet.page, petDragMove, { screenX: 100, screenY: 100 });
  // The pointer has gone far, yet the window wasn't placed by the program. If both moved it, the
  // pet would jump between two places.
  assert.deepEqual(pet.getBounds(), before);
  // The desktop is asked once at the start, not again with each move.
  assert.equal(desktop.callsOf(pet).filter(({ name }) => name === 'dragByDesktop').length, 1);
  desktop.notify(pet.page, petDragEnd);
  assert.ok(!motion.drags.isPetWindowDragging(pet));
});

test('a bubble hands on eight answers at most, and only texts and numbers', t => {
  const { desktop, openDefaultPet, told } = setUp(t);
  const pet = openDefaultPet();
  // Of these, the boolean, the number that is none and the text of 1001 characters are refused.
  const answers = { name: 'Fern', agreed: true, broken: Number.NaN, size: 3, long: 'x'.repeat(1001) };
  const more = Object.fromEntries(Array.from({ length: 5 }, (_, at) => [`more${at}`, 'yes']));
  desktop.notify(pet.page, bubbleSubmit, '7', { ...answers, ...more });
  // Ten answers came. The first eight end with more2, and three of them are refused, which leaves
  // five. The cut comes before the choice: otherwise seven would pass, more3 and more4 among them.
  assert.deepEqual(told, [
    ['submit', '7', { name: 'Fern', size: 3, more0: 'yes', more1: 'yes', more2: 'yes' }],
  ]);
});

test('a pet that is moved while its page loads comes to rest', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { openPet, desktop, loaded } = setUp(t);
  const pet = openPet();
  // The page is still loading, so the run begins before it can show anything. Without the idle
  // that follows, the pet would run on the spot for good.
  pet.setPosition({ x: 300, y: 0 });
  await loaded(pet);
  t.mock.timers.tick(200);
  assert.deepEqual(desktop.sentTo(pet.page, petMotion).flat(), ['run-right', 'idle']);
});

test('a pet runs while it is moved sideways', t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { desktop, openDefaultPet } = setUp(t);
  const pet = openDefaultPet();
  // Small steps of 2 to 5 pixels, 100 ms apart, count as one run, so run-left is sent once and not
  // for each move.
  for (const x of [1554, 1552, 1549, 1544]) {
    desktop.moveWindow(pet, { x });
    t.mock.timers.tick(100);
  }
  // With the last 100 ms of the loop, 280 ms have passed since the last move, and the pet rests.
  // Then 3 pixels to the right are enough for a new run.
  t.mock.timers.tick(180);
  desktop.moveWindow(pet, { x: 1547 });
  assert.deepEqual(desktop.sentTo(pet.page, petMotion).flat(), ['run-left', 'idle', 'run-right']);
});

test('a resting pet looks after the pointer while that moves, and not for longer', async t => {
  const { desktop, openDefaultPet, loaded } = setUp(t);
  const pet = openDefaultPet();
  await loaded(pet);
  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval'] });
  let now = 0;
  t.mock.method(performance, 'now', () => now);
  // Moves the clock and the timers on together in steps of 100 ms. If one ran ahead of the other,
  // a look would seem to last longer or shorter than it does.
  const wait = (ms: number) => {
    for (let passed = 0; passed < ms; passed += 100) {
      now += 100;
      t.mock.timers.tick(100);
    }
  };
  const looks = () => desktop.sentTo(pet.page, petGaze).map(([{ index }]) => index);
  // The middle of the window's lower edge: 1726, 1056.
  const feet = { x: 1556 + 170, y: 636 + 420 };

  pet.showInactive();
  wait(200);
  desktop.movePointer({ x: feet.x + 24, y: feet.y });
  wait(100);
  desktop.movePointer({ x: feet.x + 25, y: feet.y });
  wait(1200);
  // To the right of its feet is the look 4. It is still held 1200 ms after the pointer stopped and
  // ends in the next 100, when null is sent.
  assert.deepEqual(looks(), [4]);
  wait(100);
  assert.deepEqual(looks(), [4, null]);
  desktop.movePointer({ x: feet.x, y: 0 });
  wait(100);
  // Straight above the feet is the look 0. It is a direction like the others, and null is what
  // stands for none.
  assert.deepEqual(looks(), [4, null, 0]);
  desktop.moveWindow(pet, { y: 600 });
  // No time passes here: a pet that moves gives up its look at once.
  assert.deepEqual(looks(), [4, null, 0, null]);
  wait(200);
  desktop.notify(pet.page, petDragStart, { screenX: 0, screenY: 0 });
  // Counted after the press, as that may itself send the end of a look.
  const inHand = looks().length;
  desktop.movePointer({ x: feet.x + 500, y: feet.y });
  wait(300);
  assert.equal(looks().length, inHand, 'it looks at nothing from a hand');
  desktop.notify(pet.page, petDragEnd);
  desktop.movePointer({ x: feet.x, y: 0 });
  wait(300);
  assert.equal(looks().at(-1), 0);
  desktop.movePointer({ x: feet.x + 1, y: 0 });
  // Long enough for the look to lapse, so that nothing is due when the pet is hidden.
  wait(2000);
  pet.hide();
  desktop.movePointer({ x: feet.x + 25, y: feet.y });
  const before = looks().length;
  wait(1000);
  assert.equal(looks().length, before);
});

test('a window takes the pointer where its page shows something', async t => {
  const { desktop, petWindows, openDefaultPet, loaded, shapeOf } = setUp(t);
  const pet = openDefaultPet({ content: { paused: false, display: { message: 'Hello' } } });
  await loaded(pet);
  // Points within the window. The two beside their thing lie in the rough box that is used until
  // the page has told the exact outline.
  const places = { pet: [170, 300], besidePet: [80, 400], bubble: [170, 200], besideBubble: [10, 200] };
  // Names the points that at least one rectangle of the latest shape covers. The right and lower
  // edges don't belong to a rectangle, so neighbours share no point.
  const taken = () =>
    Object.entries(places)
      .filter(([, [left = 0, top = 0]]) =>
        shapeOf(pet).some(
          ({ x, y, width, height }) => left >= x && left < x + width && top >= y && top < y + height,
        ),
      )
      .map(([name]) => name);
  const outline = { x: 120, y: 240, width: 100, height: 150 };
  const bubble = { x: 90, y: 180, width: 160, height: 40 };

  // The page has told nothing yet, so the rough boxes hold: 80, 400 lies in the pet's box, which
  // spans 70 to 270 and 208 to 420.
  assert.deepEqual(taken(), ['pet', 'besidePet', 'bubble', 'besideBubble']);
  desktop.notify(pet.page, petSeen, { pet: [outline], others: [bubble], bubble, buttons: null, fixed: [] });
  // The outline spans 120 to 220 and the bubble 90 to 250, so the points at 80 and at 10 let
  // clicks through.
  assert.deepEqual(taken(), ['pet', 'bubble']);
  // Its atlas can't be read.
  desktop.notify(pet.page, petSeen, { pet: null, others: [], bubble: null, buttons: null, fixed: [] });
  // Without an outline the pet falls back to its rough box, so that it can still be taken in the
  // hand. The bubble is gone, and its place is free.
  assert.deepEqual(taken(), ['pet', 'besidePet']);
  // What an earlier page has told holds for no other.
  desktop.emitPage(pet.page, 'load-started');
  petWindows.updatePetInputShape(pet, { hasBubble: true });
  assert.deepEqual(taken(), ['pet', 'besidePet', 'bubble', 'besideBubble']);
});

test('a bubble takes clicks again after a panel before it has closed', async t => {
  const { petWindows, openDefaultPet, loaded, shapeOf } = setUp(t);
  const pet = openDefaultPet({ content: { paused: false, display: { message: 'Hello' } } });
  await loaded(pet);
  const before = shapeOf(pet);
  petWindows.updatePetInputShape(pet, { isCompactOpen: true });
  assert.notDeepEqual(shapeOf(pet), before);
  // Each call names just what has changed. That there is a bubble must be remembered from before,
  // or its place would be missing from the shape now.
  petWindows.updatePetInputShape(pet, { isCompactOpen: false });
  assert.deepEqual(shapeOf(pet), before);
});

test('a plugin’s size for a pet fits its window and outlives a reload', async t => {
  const { desktop, petWindows, openPet, loaded, shapeOf, state } = setUp(t);
  const pet = openPet();
  await loaded(pet);
  petWindows.setPetWindowScale(pet, 2);
  const [[scale]] = desktop.sentTo(pet.page, petScaleOverride) as [[number]];
  // Twice the size would need 384 pixels where the window has 340, so the scale is held to about
  // 1.77 at most, yet may exceed the 1.25 that a user's preference reaches in these tests.
  assert.ok(scale > 1.25 && scale * 192 <= 340, String(scale));
  assert.equal(shapeOf(pet)[0]?.width, Math.ceil(192 * scale) + 56);
  pet.page.reload();
  await loaded(pet);
  // The page forgets the scale when it reloads, so the same one has to be sent to it again.
  assert.deepEqual(desktop.sentTo(pet.page, petScaleOverride), [[scale], [scale]]);
  petWindows.setPetWindowScale(pet, undefined);
  // Without the plugin's size the preference of 0.75 holds again: 144 + 56 = 200.
  assert.equal(shapeOf(pet)[0]?.width, 192 * 0.75 + 56);
  // From now on it has its user's size again.
  state.updatePreferences({ petScale: 1 });
  petWindows.loadDefaultPetContent(pet, { paused: false });
  await until(() => shapeOf(pet)[0]?.width === 192 + 56);
});

test('every speech ends with one report, before the next one is heard', async t => {
  const { desktop, petWindows, openPet } = setUp(t);
  const pet = openPet();
  const reports: string[] = [];
  // Subscribed first, so that its error comes before the listener that takes notes. That one must
  // still hear every report.
  petWindows.subscribePetWindowSpeechCompletion(() => {
    throw new Error('a listener in trouble');
  });
  petWindows.subscribePetWindowSpeechCompletion(({ requestId, outcome }) =>
    reports.push(`${requestId} ${outcome}`),
  );
  const { said } = desktop.sound;
  // Says its own id as the text, so that a speech can be recognised in the sound's list. The turn
  // of the event loop lets the speech begin before the test goes on.
  async function speak(requestId: string): Promise<void> {
    petWindows.speakPetWindowTts(pet, requestId, { requestId });
    await new Promise(setImmediate);
  }
  await speak('heard');
  said().at(-1)?.end();
  await speak('broken');
  said().at(-1)?.end(new Error('no voice'));
  await speak('replaced');
  // One pet has one voice: this speech ends the one before it, which is therefore reported as
  // stopped.
  await speak('silenced');
  assert.deepEqual(
    said().map(({ text, isOver }) => `${text} ${isOver}`),
    ['heard true', 'broken true', 'replaced true', 'silenced false'],
  );
  // Neither another request's id nor another pet may end this speech. Without an id, as further
  // down, whatever the pet is saying ends.
  petWindows.stopPetWindowTts(pet, 'another');
  petWindows.stopPetWindowTts(openPet());
  await new Promise(setImmediate);
  assert.equal(said().at(-1)?.isOver, false);
  petWindows.stopPetWindowTts(pet);
  await speak('closed');
  pet.destroy();
  await new Promise(setImmediate);
  assert.equal(said().at(-1)?.isOver, true, 'nobody hears a pet that has gone');
  // The window has gone, so nothing can be said. Whoever waits for this request still gets a
  // report, an error, and doesn't wait for ever.
  await speak('late');
  const other = openPet();
  petWindows.speakPetWindowTts(other, 'Slowly', { voice: 'English', rate: 0.5 });
  await new Promise(setImmediate);
  const { voice, rate } = said().at(-1)?.options ?? {};
  assert.deepEqual([voice, rate], ['English', 0.5]);
  // Six requests with an id, six reports, in the order in which they were made. The slow speech
  // had no id and isn't over, so it has no entry.
  assert.deepEqual(reports, [
    ...['heard ended', 'broken error', 'replaced stopped'],
    ...['silenced stopped', 'closed stopped', 'late error'],
  ]);
});
