/*
 * Drives the window models with a driver that only writes down its calls, and compares those with
 * the events that listeners hear and the state the models keep. A test takes the written calls in
 * portions, so it can tell what a single step has cost. What a real driver or page would report,
 * such as focus, painting or loading, the tests tell the model themselves. Covered are windows on
 * the desktop, those drawn off the screen, and the handing on of a window to a new owner.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PageOptions, Rect, WindowOptions, WindowSurface } from './platform';
import { createWindowModels, type WindowDriver, type WindowState } from './window-model';

/** Windows whose driver writes down what it is asked for. */
function setUp(letsClicksThrough = true) {
  const asked: string[] = [];
  const failures: string[] = [];
  // Makes a driver method that notes its name, the window's id and the other arguments as JSON,
  // such as `place 1 {"x":5,...}`.
  const ask =
    (name: string) =>
    (id: number, ...args: unknown[]) =>
      void asked.push([name, id, ...args.map(arg => JSON.stringify(arg))].join(' '));
  const driver = {
    ...Object.fromEntries(
      ['place', 'change', 'focus', 'drag', 'destroy', 'watchPictures', 'touch', 'load', 'push', 'zoom'].map(
        name => [name, ask(name)],
      ),
    ),
    // Gets the whole state and not an id first, so it can't be made by `ask`.
    create: ({ id, offscreen, visible }: WindowState) =>
      asked.push(`create ${id}${offscreen ? ' offscreen' : ''}${visible ? ' visible' : ''}`),
    // Where a window goes whose bounds have no position.
    middleFor: () => ({ x: 300, y: 200 }),
    // Windows on the desktop therefore say that they can't be placed, while those off the screen
    // still can.
    canPlace: () => false,
    letsClicksThrough: () => letsClicksThrough,
    nativeId: async () => 7,
  } as unknown as WindowDriver;
  const windows = createWindowModels({
    driver,
    report: (what, error) => failures.push(`${what}: ${(error as Error).message}`),
    allClosed: () => asked.push('all closed'),
  });
  const options = (page: Partial<PageOptions> = {}, others: Partial<WindowOptions> = {}): WindowOptions => ({
    title: 'Pet',
    kind: 'companion',
    bounds: { x: 10, y: 20, width: 340, height: 420 },
    page: { script: 'pet', ...page },
    ...others,
  });
  // `took` empties the list, so each call returns only what was asked since the one before.
  return { windows, options, failures, took: () => asked.splice(0) };
}

test('a window goes to whole pixels, tells each move once, and stays where a place makes no sense', () => {
  const { windows, options, failures, took } = setUp();
  const { window } = windows.create(options({}, { bounds: { width: 300, height: 200 } }));
  assert.deepEqual(window.getBounds(), { x: 300, y: 200, width: 300, height: 200 });
  took();
  const moves: Rect[] = [];
  window.on('move', bounds => moves.push(bounds));
  // 4.5 and -0.6 round to 5 and -1, so the next line asks for the same place and must cause
  // neither a move nor a driver call.
  window.setPosition({ x: 4.5, y: -0.6 });
  window.setPosition({ x: 5, y: -1 });
  // A width of 0.2 becomes 1 and not 0: a window keeps at least one pixel.
  window.setContentSize({ width: 0.2, height: 99 });
  // NaN is reported as a failure and leaves the bounds alone. It is the one failure counted below.
  window.setPosition({ x: Number.NaN, y: 0 });
  const [first, second] = [
    { x: 5, y: -1, width: 300, height: 200 },
    { x: 5, y: -1, width: 1, height: 99 },
  ];
  assert.deepEqual(moves, [first, second]);
  assert.deepEqual(
    took(),
    [first, second].map(bounds => `place 1 ${JSON.stringify(bounds)}`),
  );
  assert.equal(failures.length, 1);
});

for (const letsClicksThrough of [true, false])
  test(`a window that grew keeps its room ${letsClicksThrough ? 'for the next time' : 'only while it needs it, or it would take clicks'}`, () => {
    const { windows, options } = setUp(letsClicksThrough);
    const { window, state } = windows.create(options({}, { room: { width: 600, height: 300 } }));
    assert.equal(state.room, undefined);
    window.setContentSize({ width: 500, height: 500 });
    // The larger of room and size counts for each side: 600 over 500 in width, 500 over 300 in
    // height.
    assert.deepEqual(state.room, { width: 600, height: 500 });
    window.setContentSize({ width: 340, height: 420 });
    assert.deepEqual(state.room, letsClicksThrough ? { width: 600, height: 500 } : undefined);
  });

test('each change of a window is heard once, and a closed one neither hears nor asks for anything', async () => {
  const { windows, options, took } = setUp();
  const model = windows.create(options());
  const { window } = model;
  const heard: string[] = [];
  for (const event of [
    'show',
    'hide',
    'focus',
    'blur',
    'minimize',
    'restore',
    'ready-to-show',
    'closed',
  ] as const)
    window.on(event, () => heard.push(event));
  // Everything is told twice, yet each event may be heard once only.
  for (let times = 0; times < 2; times++) {
    model.painted();
    window.showInactive();
    model.focusChanged(true);
    model.minimizedChanged(true);
  }
  window.restore();
  assert.ok(window.isFocused());
  window.hide();
  window.hide();
  assert.equal(window.isFocused(), false);
  // Hiding takes the focus along, so `blur` is heard before `hide` though no loss of focus was
  // reported.
  assert.deepEqual(heard.splice(0), [
    'ready-to-show',
    'show',
    'focus',
    'minimize',
    'restore',
    'blur',
    'hide',
  ]);
  took();
  window.destroy();
  // It was the only window, so its end is also the end of all.
  assert.deepEqual(took(), ['destroy 1', 'all closed']);
  window.show();
  window.setPosition({ x: 0, y: 0 });
  window.setTitle('Late');
  window.dragByDesktop();
  window.destroy();
  // `heard` was emptied above, so `closed` came once despite the second `destroy`. The id is
  // undefined although the driver would answer 7.
  assert.deepEqual([heard, took(), await window.nativeId()], [['closed'], [], undefined]);
});

test('a window that has to be built anew is as it was last wanted', () => {
  const { windows, options } = setUp();
  const { window, state } = windows.create(options());
  window.page.setZoom(0.9);
  window.setTitle('Fern');
  window.setAlwaysOnTop(true, 'screen-saver');
  window.setOpacity(0.5);
  window.setVisibleOnAllWorkspaces(false);
  // The driver creates windows from this state, so each setter has to leave its value here and not
  // just pass it on. `visible` is false because the window was never shown.
  const { page, title, onTop, opacity, onAllWorkspaces, visible } = state;
  assert.deepEqual(
    [page.zoom, title, onTop, opacity, onAllWorkspaces, visible],
    [0.9, 'Fern', 'screen-saver', 0.5, false, false],
  );
});

test('a shape that stays the same costs nothing', () => {
  const { windows, options, took } = setUp();
  const { window } = windows.create(options());
  took();
  // Each round passes a new array, so shapes are compared by content: 1, 1, 2 makes two calls.
  for (const x of [1, 1, 2]) window.setInputShape([{ x, y: 0, width: 9, height: 9 }]);
  assert.equal(took().length, 2);
});

test('pages of one process share their storage, and those of one storage their sandbox', () => {
  const { windows, options } = setUp();
  windows.create(options({ processGroup: 'pets', storage: 'one' }));
  windows.create(options({ processGroup: 'pets', storage: 'one' }));
  windows.create(options({ storage: 'two' }));
  // The group `pets` already runs with storage `one`.
  assert.throws(() => windows.create(options({ processGroup: 'pets', storage: 'two' })), /share one storage/);
  const sandbox = { megabytes: 64 } as NonNullable<PageOptions['sandbox']>;
  // Storage `two` was first used without a sandbox, and that binds later pages as well.
  assert.throws(() => windows.create(options({ storage: 'two', sandbox })), /share one sandbox/);
  // Nobody said which, so it has one of its own.
  windows.create(options({ sandbox }));
  windows.create(options({ sandbox: { ...sandbox, megabytes: 32 } }));
  // Three with a storage and two without. The two that were refused left nothing behind.
  assert.equal(windows.all().length, 5);
});

test('a window off the screen follows its surface, keeps its size, and can come to the desktop as it is', () => {
  const { windows, options, took } = setUp();
  const offscreen = windows.createOffscreen(options());
  const { window } = offscreen;
  const told: string[] = [];
  const surface = Object.fromEntries(
    ['show', 'hide', 'move', 'destroy'].map(name => [
      name,
      (to?: object) => told.push(name + (to ? JSON.stringify(to) : '')),
    ]),
  );
  offscreen.showOn(surface as unknown as WindowSurface);
  window.show();
  window.setBounds({ x: 50, y: 60, width: 999, height: 999 });
  // Here the surface reports its own move. The model takes it over without sending a `move` back,
  // as the list below shows.
  offscreen.moved({ x: 70, y: 80 });
  // The 999 by 999 asked for above was ignored, only the position counted.
  assert.deepEqual(window.getBounds(), { x: 70, y: 80, width: 340, height: 420 });
  window.hide();
  window.show();
  assert.deepEqual(told.splice(0), ['show', 'move{"x":50,"y":60}', 'hide', 'show']);
  assert.ok(window.canBePlaced() && window.isOffscreen());
  window.minimize();
  window.dragByDesktop();
  assert.ok(!window.isMinimized());
  assert.ok(!took().some(call => /^(place|drag)/.test(call)));

  offscreen.comeToDesktop();
  // The driver's window is replaced under the same id, and is visible at once because it was shown
  // before.
  assert.deepEqual(took(), ['destroy 1', 'create 1 visible']);
  assert.deepEqual(told, ['destroy']);
  assert.ok(!window.isOffscreen() && !window.canBePlaced() && !window.isDestroyed());
  offscreen.comeToDesktop();
  // Once on the desktop, the window takes no more touches by this way, and coming there again does
  // nothing.
  offscreen.touch({ kind: 'move', at: { x: 0, y: 0 } } as Parameters<typeof offscreen.touch>[0]);
  assert.deepEqual(took(), []);
});

test('whoever gets the window of another hears nothing of that one, nor the other way round', () => {
  const { windows, options, took } = setUp();
  const model = windows.create(options());
  const { window: former, page } = model;
  const heard: string[] = [];
  former.on('closed', () => heard.push('former closed'));
  former.on('move', () => heard.push('former moved'));
  // Nobody awaits this load, and an unhandled rejection would fail the test.
  former.page.loadFile('/pet.html').catch(() => {});
  // A window can be passed on only when its page is there, so this has to come before `passOn`.
  page.loaded(1);
  took();
  const next = former.passOn();
  assert.ok(next && former.isDestroyed() && !next.isDestroyed());
  next.setPosition({ x: 1, y: 1 });
  former.setPosition({ x: 9, y: 9 });
  former.destroy();
  // The former owner hears its window close, once, and nothing of the move to 1. Its own move to 9
  // has no effect.
  assert.deepEqual([next.getBounds().x, heard], [1, ['former closed']]);
  // Only the new owner's `place` reached the driver: neither passing on nor the late `destroy`
  // touched the real window.
  assert.equal(took().length, 1);
  // One whose page isn't there is of no use to anybody.
  assert.equal(windows.create(options()).window.passOn(), undefined);
  // The window that couldn't be passed on is no longer listed either.
  assert.deepEqual(
    windows.all().map(({ window }) => window),
    [next],
  );
});
