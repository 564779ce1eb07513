/** What every driver has to keep, the fake included. A driver's own test brings the platform and somebody to use it. */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, describe, test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import sharp from 'sharp';
import { notice, push, request } from '../../protocol/bridge';
import { number, ownCheck, params, text } from '../../protocol/check';
import { until } from '../testing';
import type {
  DesktopWindow,
  MachineState,
  MenuItem,
  Page,
  PageOptions,
  Platform,
  Point,
  PointerStep,
  Rect,
  Size,
  WindowEvents,
} from './platform';

/**
 * What a driver's test hands over: the platform to be checked, and hands that act on it from
 * outside. `stop` is called once, after the last test.
 */
export interface Rig {
  platform: Platform;
  people: People;
  stop(): Promise<void>;
}

/** What people, pages and other programs do. */
export interface People {
  /** The page says something to the host, as its own script would. */
  ask(page: Page, channel: string, ...params: unknown[]): Promise<unknown>;
  /** The page does nothing else until it has the answer. */
  askNow(page: Page, channel: string, ...params: unknown[]): Promise<unknown>;
  /**
   * Sends without an answer, so a test learns of the arrival only on the host's side.
   */
  tell(page: Page, channel: string, ...params: unknown[]): void;
  /** The next push that reaches the page on `contract:heard`. */
  heard(page: Page): Promise<unknown[]>;
  /** The page keeps a text for later, or reads what was kept. */
  keep(page: Page, text: string): Promise<void>;
  /**
   * Undefined when nothing is kept where this page looks.
   */
  kept(page: Page): Promise<string | undefined>;
  /** Whether the page gets anything from an address. */
  reaches(page: Page, url: string): Promise<boolean>;
  /** The page's script never comes to an end. */
  hang(page: Page): void;
  /** The page whose timers were the first to come round a few times. */
  fastest(pages: Page[]): Promise<Page>;
  moveWindow(window: DesktopWindow, to: Point): void;
  /**
   * Asks for the closing as a person does, so a `close-request` listener can still refuse it.
   */
  closeWindow(window: DesktopWindow): void;
  movePointer(to: Point): void;
  /** With the left button held. */
  drag(from: Point, to: Point): void;
  resizeDisplay(size: Size): void;
  /** Chooses from the open context menu, by the place of each item from the top. */
  chooseMenu(items: readonly MenuItem[], ...labels: string[]): Promise<void>;
  chooseTray(...labels: string[]): Promise<void>;
  /** Presses Return, or Escape, in the open message box. */
  answerBox(with_: 'default' | 'cancel'): Promise<void>;
  pressShortcut(accelerator: string): void;
  changeBattery(battery: NonNullable<MachineState['battery']>): Promise<void>;
  /** The page fills itself with a colour: red, green, blue, alpha. */
  fill(page: Page, colour: readonly number[]): Promise<void>;
  /** What the page has felt of the pointer, such as `press 10,20`. */
  felt(window: DesktopWindow): Promise<string[]>;
  /** The colour of the screen there, as `red,green,blue`. */
  colourAt(place: Point): Promise<string>;
  /** Waits until the window manager has done with a window whatever it wanted. */
  rest(window: DesktopWindow): Promise<void>;
}

/**
 * Registers the whole suite under the driver's name. One rig serves all tests, so what a test
 * leaves behind, such as a handler, a shortcut or a display size, would meet the next one.
 */
export function keepsTheContract(driver: string, start: () => Promise<Rig>): void {
  describe(`${driver} keeps the platform's contract`, () => {
    let rig: Rig;
    let folder: string;

    before(async () => {
      folder = mkdtempSync(join(tmpdir(), 'burrowly-contract-'));
      rig = await start();
    });
    after(async () => {
      // The platform stops before the folder goes, since its pages were loaded from there.
      await rig.stop();
      rmSync(folder, { recursive: true });
    });

    // Makes a window that is neither shown nor loaded. Single values in `bounds` replace the usual
    // ones, and `room` is passed on only if given.
    function open(
      kind: 'companion' | 'ordinary' = 'companion',
      bounds: Partial<Rect> = {},
      room?: Size,
    ): DesktopWindow {
      return rig.platform.windows.create({
        title: 'Contract',
        kind,
        ...(room && { room }),
        bounds: { x: 40, y: 60, width: 340, height: 420, ...bounds },
        page: { script: 'contract', argument: { to: 'script' }, processGroup: 'contract' },
      });
    }

    // Writing the same name again replaces the file, so a page that is loaded later or reloaded
    // gets the newer body.
    function write(name: string, body: string): string {
      const path = join(folder, name);
      writeFileSync(path, `<!doctype html><title>Contract</title>${body}`);
      return path;
    }

    async function openPage(body = ''): Promise<DesktopWindow> {
      const window = open();
      await window.page.loadFile(write('page.html', body));
      return window;
    }

    // The bounds that a window reports have to be the ones last asked for, even before the window
    // manager has acted and after it has had its way.
    test('a window is where it was told to be, at once and after a rest', async () => {
      const window = open();
      assert.equal(window.isVisible(), false);
      const seen: string[] = [];
      // All four events go into one list, so their order among each other is checked too.
      for (const event of ['show', 'move', 'hide', 'closed'] as const)
        window.on(event, () => seen.push(event));

      window.showInactive();
      // The second place begins left of and above the screen's origin, and the third lies far to
      // the right and changes the size too. Neither may be pulled back.
      for (const place of [
        { x: 300, y: 200, width: 340, height: 420 },
        { x: -120, y: -80, width: 340, height: 420 },
        { x: 5000, y: 100, width: 200, height: 150 },
      ]) {
        window.setBounds(place);
        // Read without waiting, so a driver can't answer with what the system has made of the
        // window so far.
        assert.deepEqual(window.getBounds(), place);
      }
      await window.nativeId();
      window.hide();
      assert.equal(window.isVisible(), false);
      window.showInactive();
      // Hiding and showing give the window manager a chance to place the window anew, and its wish
      // must not win.
      await rig.people.rest(window);
      assert.deepEqual(window.getBounds(), { x: 5000, y: 100, width: 200, height: 150 });
      window.destroy();
      assert.ok(window.isDestroyed() && window.page.isDestroyed());
      // One `move` for each `setBounds`, also where the size changed with it, and none for later
      // corrections by the system.
      assert.deepEqual(seen, ['show', 'move', 'move', 'move', 'hide', 'show', 'closed']);
    });

    test('what a person does to a window is told', async () => {
      const window = open('ordinary');
      // Listens before it acts, here and below, because the event may come before `show` returns.
      const focused = happened(window, 'focus');
      window.show();
      await focused;
      assert.ok(window.isFocused());

      const moved = happened(window, 'move');
      rig.people.moveWindow(window, { x: 400, y: 300 });
      await moved;
      // Waits for the window manager so that the place compared is the final one.
      await rig.people.rest(window);
      assert.deepEqual([window.getBounds().x, window.getBounds().y], [400, 300]);

      // While this listener refuses, a person's wish to close only raises the event. Once it is
      // taken off, the same wish closes the window.
      const stop = window.on('close-request', ({ refuse }) => refuse());
      const asked = happened(window, 'close-request');
      rig.people.closeWindow(window);
      await asked;
      assert.equal(window.isDestroyed(), false);
      stop();
      const closed = happened(window, 'closed');
      rig.people.closeWindow(window);
      await closed;
    });

    // Runs once without a room and once with one of 420 × 620, which is exactly the size the
    // window grows to below.
    for (const room of [undefined, { width: 420, height: 620 }])
      test(`pictures move beside the page, and stand still while their window grows${room ? ' in its room' : ''}`, async () => {
        const window = open('companion', {}, room);
        await window.page.loadFile(write('page.html', ''));
        window.showInactive();
        // Two pictures of one plain colour each, red and blue, so a single pixel tells which frame
        // is showing.
        const frames = await Promise.all(
          ['255,0,0', '0,0,255'].map(async colour => {
            const path = join(folder, `${colour}.png`);
            const create = { width: 8, height: 8, channels: 4, background: `rgb(${colour})` } as const;
            await sharp({ create }).toFile(path);
            return path;
          }),
        );
        // Shared by both animations; the second one only moves `middle` to the other side.
        const place = { middle: 30, bottom: 20, width: 40, height: 60, mirrored: false, opacity: 1 };
        const endless = { layer: 'under', frames, frameMs: 150, startsAt: 0, ...place } as const;
        // Two rounds of two frames at 150 ms take 600 ms. The test looks for its first frame, red,
        // before and after the window grows.
        const ending = { ...endless, layer: 'over', rounds: 2, startsAt: Date.now(), middle: -30 } as const;
        window.setMovingPictures([endless, ending]);

        await rig.people.rest(window);
        const bounds = window.getBounds();
        assert.deepEqual(bounds, { x: 40, y: 60, width: 340, height: 420 });
        // The middle of the bottom edge: 40 + 340 / 2 = 210 across and 60 + 420 = 480 down. The
        // pictures are looked for relative to this point.
        const feet = { x: bounds.x + bounds.width / 2, y: bounds.y + bounds.height };
        // Asks again until the colour is there, since the frames go on changing while the screen
        // is read.
        const sees = (middle: number, colour: string) =>
          until(async () => (await rig.people.colourAt({ x: feet.x + middle, y: feet.y - 25 })) === colour);
        // Red, blue and red again in turn show that the frames alternate; a picture that stands
        // still would fail at the second colour.
        for (const colour of ['255,0,0', '0,0,255', '255,0,0']) await sees(30, colour);
        await sees(-30, '255,0,0');
        // Grows by 40 on both sides and by 200 upwards. The middle stays at 0 + 420 / 2 = 210 and
        // the bottom at -140 + 620 = 480, so the pictures must stay where they were and `feet`
        // still holds.
        window.setBounds({
          x: bounds.x - 40,
          y: bounds.y - 200,
          width: bounds.width + 80,
          height: bounds.height + 200,
        });
        for (const colour of ['0,0,255', '255,0,0']) await sees(30, colour);
        await sees(-30, '255,0,0');
        // The new list replaces the old one, and only the blue frame is left in it.
        window.setMovingPictures([{ ...endless, frames: frames.slice(1) }]);
        await sees(30, '0,0,255');
        // It may still be growing behind what is seen.
        await until(async () => {
          // The captured picture is as large as the page, 340 + 80 by 420 + 200, once the growing
          // is done.
          const { width, height } = await window.page.capture();
          return width === 420 && height === 620;
        });
        window.destroy();
      });

    test('an off-screen window shows its pictures to whoever has it, and its page feels the pointer', async () => {
      const offscreen = rig.platform.windows.createOffscreen({
        title: 'Off-screen',
        kind: 'companion',
        bounds: { x: 40, y: 60, width: 200, height: 150 },
        page: { script: 'contract', processGroup: 'contract' },
      });
      const { window } = offscreen;
      // What the one who shows the window is told, in order; it is compared as a whole at the end.
      const told: string[] = [];
      offscreen.showOn({
        move: ({ x, y }) => told.push(`move ${x},${y}`),
        show: () => told.push('show'),
        hide: () => told.push('hide'),
        destroy: () => told.push('destroy'),
      });
      await window.page.loadFile(write('offscreen.html', ''));
      const [red, green, blue] = [
        [255, 0, 0, 255],
        [0, 255, 0, 255],
        [0, 0, 255, 255],
      ] as const;
      const colours: string[] = [];
      let seen = () => {};
      const looks = new Map<number, string>();
      // A look comes with its picture the first time and may come again by its number alone, so
      // the pictures have to be remembered by number.
      offscreen.onPicture((look, picture) => {
        if (picture) {
          assert.deepEqual([picture.width, picture.height], [200, 150]);
          // The last four bytes are the last pixel as red, green, blue and alpha, which is enough
          // for a page of one colour.
          looks.set(look, picture.data.subarray(-4).join());
        }
        const colour = looks.get(look) ?? 'none';
        // Repeats of the same colour are left out, so the length of the list counts changes, not
        // pictures.
        if (colour !== colours.at(-1)) colours.push(colour);
        seen();
      });
      const sees = async (colour: readonly number[]) => {
        // Looks before it waits, since the colour may have come already; after that each picture
        // wakes it to look again.
        while (colours.at(-1) !== colour.join()) await new Promise<void>(done => (seen = done));
      };

      await rig.people.fill(window.page, red);
      window.showInactive();
      await sees(red);
      assert.equal((await window.page.capture()).data.subarray(-4).join(), red.join());
      await rig.people.fill(window.page, green);
      await sees(green);
      window.hide();
      // Red and blue are both drawn while the window is hidden. When it shows again, just one
      // change may come, from green to blue, so the red drawn in between is not delivered.
      await rig.people.fill(window.page, red);
      await rig.people.fill(window.page, blue);
      const before = colours.length;
      window.showInactive();
      await sees(blue);
      assert.equal(colours.length, before + 1);

      const pointer = { x: 510, y: 320 };
      // The page feels the place in `at`, inside the window, and not the one in `pointer`.
      for (const kind of ['move', 'press', 'release'] as const)
        offscreen.touch({ kind, button: 'left', at: { x: 10, y: 20 }, pointer });
      const felt = ['move 10,20', 'press 10,20', 'release 10,20'];
      await until(async () => (await rig.people.felt(window)).length >= felt.length);
      assert.deepEqual(await rig.people.felt(window), felt);

      // Only the place is taken over. The size stays 200 × 150, although 900 × 900 is asked for.
      window.setBounds({ x: 500, y: 300, width: 900, height: 900 });
      // Tells the window where it has been put. Its bounds follow, but no `move` goes back, as the
      // list below shows; otherwise the two sides could answer each other without end.
      offscreen.moved({ x: 510, y: 310 });
      assert.deepEqual(window.getBounds(), { x: 510, y: 310, width: 200, height: 150 });
      // Coming to the desktop loads the page once more, so the listener has to be there before.
      const loaded = new Promise<void>(done => window.page.on('loaded', done));
      offscreen.comeToDesktop();
      await loaded;
      assert.deepEqual([window.isOffscreen(), window.isVisible()], [false, true]);
      // The one who showed the window is told `destroy`, while the window itself lives on as an
      // ordinary visible one.
      assert.deepEqual(told, ['show', 'hide', 'show', 'move 500,300', 'destroy']);
      window.destroy();
    });

    test('a page loads with its query, and a newer load takes over', async () => {
      // The rest of the window is a copy of its own properties, so `destroy` has to be one of
      // them; a method on a prototype would be missing here.
      const { page, ...window } = open();
      const path = write('query.html', '');
      const seen: string[] = [];
      for (const event of ['load-started', 'dom-ready', 'loaded', 'load-failed'] as const)
        page.on(event, () => seen.push(event));

      // The `&`, the blank and the `ü` need encoding in an address, and must not keep the page
      // from loading.
      await page.loadFile(path, { route: 'pets', name: 'a&b ü' });
      assert.deepEqual(seen, ['load-started', 'dom-ready', 'loaded']);
      // Both loads begin in the same turn. The first has to reject, not hang or count as done when
      // the second has loaded.
      const overtaken = page.loadFile(path);
      const newer = page.loadFile(path, { second: '1' });
      await assert.rejects(overtaken, /newer load/);
      await newer;
      assert.match(page.getUrl(), /second=1$/);
      window.destroy();
      // A closed page rejects a load as well, so that nobody waits for it in vain.
      await assert.rejects(page.loadFile(path), /closed/);
    });

    test('a window that is passed on has closed for the one, and begins anew for the other', async () => {
      const window = await openPage();
      window.showInactive();
      const heard: string[] = [];
      window.on('closed', () => heard.push('closed'));
      window.on('move', () => heard.push('moved'));
      window.on('hide', () => heard.push('hidden'));
      // The same window goes on under a new object, still visible. The old object counts as
      // destroyed from here on.
      const next = window.passOn() as DesktopWindow;
      // Hiding and moving through the old object do nothing: the window stays visible, and no
      // `hidden` or `moved` is heard.
      window.hide();
      window.setPosition({ x: 0, y: 0 });
      assert.ok(window.isDestroyed() && window.page.isDestroyed() && next.isVisible());
      // This move is real but belongs to the new owner, so the old listeners stay silent.
      next.setPosition({ x: 90, y: 100 });
      assert.deepEqual(heard, ['closed']);
      assert.deepEqual(rig.platform.windows.all().includes(next), true);

      const { bridge } = rig.platform;
      // The handler answers whether the sender is the new page, so a question asked after the
      // handover must not arrive under the old object.
      const stop = bridge.handle(
        request<boolean>()('contract:heir', ownCheck<[]>()),
        sender => sender === next.page,
      );
      assert.equal(await rig.people.ask(next.page, 'contract:heir'), true);
      stop();
      next.hide();
      await rig.people.rest(next);
      next.destroy();

      const unloaded = open();
      // A window whose page was not loaded can't be passed on. It gives undefined and is destroyed
      // all the same, so the caller has nothing left to close.
      assert.equal(unloaded.passOn(), undefined);
      assert.ok(unloaded.isDestroyed());
    });

    test('pages ask and are answered; every value keeps its kind', async () => {
      // `destroy` is taken off its window and later called alone, so a driver's methods must work
      // without `this`.
      const { page, destroy } = await openPage();
      const other = await openPage();
      const { bridge } = rig.platform;
      // Answers by sender, which shows that the host can tell two pages apart on one channel.
      const stop = bridge.handle(
        request<unknown>()('contract:echo-back', ownCheck<unknown[]>()),
        async (sender, ...values) => (sender === page ? values : 'a stranger'),
      );
      // The bytes repeat every 251 places, which fits no power of two, so pieces that are swapped
      // or shifted by such a block would show.
      const bytes = new Uint8Array(300_000).map((_, at) => at % 251);
      // Values that JSON would lose or change. The strict comparison tells -0 from 0 and takes NaN
      // as equal to itself.
      const values = [undefined, null, Number.NaN, -0, 'Ä\0\n', { list: [undefined, 1] }, bytes];
      assert.deepEqual(await rig.people.ask(page, 'contract:echo-back', ...values), values);
      // The blocking way is asked without the bytes, the last value in the list.
      const short = values.slice(0, -1);
      assert.deepEqual(await rig.people.askNow(page, 'contract:echo-back', ...short), short);
      // 250,000 characters in one value, which must arrive whole in both directions.
      const long = 'long '.repeat(50_000);
      assert.deepEqual(await rig.people.ask(page, 'contract:echo-back', long), [long]);
      assert.equal(await rig.people.ask(other.page, 'contract:echo-back'), 'a stranger');
      stop();
      // Once the handler is gone, asking fails at once and doesn't wait for another.
      await assert.rejects(rig.people.ask(page, 'contract:echo-back'), /No handler registered/);

      // The handler throws whenever it is reached. `x` brings the other error, so the parameters
      // are checked before it runs.
      const strict = request<number>()('contract:strict', params(number));
      const stopStrict = bridge.handle(strict, (_, _number) => {
        throw new Error('Not today.');
      });
      await assert.rejects(rig.people.ask(page, 'contract:strict', 'x'), /Invalid parameters/);
      // The message of a handler's error reaches the page that asked.
      await assert.rejects(rig.people.ask(page, 'contract:strict', 1), /Not today\.$/);
      stopStrict();
      destroy();
      other.destroy();
    });

    // Opens a tiny page that is loaded but not shown, with the page options that a test is about.
    async function openHidden(options: Partial<PageOptions>): Promise<DesktopWindow> {
      const bounds = { width: 10, height: 10 };
      const page = { script: 'contract', ...options };
      const window = rig.platform.windows.create({ title: 'Hidden', kind: 'companion', bounds, page });
      await window.page.loadFile(write('hidden.html', ''));
      return window;
    }

    test('pages share what they keep with those of their storage, until the last one closes', async () => {
      const { keep, kept } = rig.people;
      const one = await openHidden({ storage: 'shared' });
      const two = await openHidden({ storage: 'shared' });
      // One page without a named storage and one in another process group; neither may see what
      // the two sharing pages keep.
      const others = [await openHidden({}), await openHidden({ processGroup: 'others' })];
      await keep(one.page, 'for later');
      assert.equal(await kept(two.page), 'for later');
      for (const { page } of others) assert.equal(await kept(page), undefined);
      // Pages that share a storage have to be in one process group, so a mixed pair is refused on
      // opening.
      await assert.rejects(openHidden({ processGroup: 'others', storage: 'shared' }), /share one storage/);

      // The page that wrote the text is closed first; the other one still finds it.
      one.destroy();
      assert.equal(await kept(two.page), 'for later');
      two.destroy();
      // Opened after the last sharing page has closed, it starts with nothing although the name is
      // the same.
      const later = await openHidden({ storage: 'shared' });
      assert.equal(await kept(later.page), undefined);
      for (const window of [...others, later]) window.destroy();
    });

    test('a page loads only what it may', async () => {
      // Answers every address of the scheme, so a page that gets nothing was held back by its own
      // list.
      const stop = rig.platform.schemes.serve('contract', () => ({ status: 200, body: Buffer.from('here') }));
      const free = await openHidden({});
      // An entry ending in a slash allows everything below it, and any other entry just that
      // address. So `page.js.map` is refused, and `openly` doesn't pass for `open/`.
      const bound = await openHidden({ mayLoad: ['contract://open/', 'contract://one/page.js'] });
      for (const [url, allowed] of [
        ['contract://open/any/where?at=all', true],
        ['contract://one/page.js', true],
        ['contract://one/page.js.map', false],
        ['contract://openly/any', false],
      ] as const) {
        assert.equal(await rig.people.reaches(free.page, url), true);
        assert.equal(await rig.people.reaches(bound.page, url), allowed, url);
      }
      const long = 'long '.repeat(50_000);
      // The list limits loading, not talking to the host: the error is the host's answer, so the
      // 250,000 characters got through.
      await assert.rejects(rig.people.ask(bound.page, 'contract:nobody', long), /No handler registered/);
      stop();
      free.destroy();
      bound.destroy();
    });

    test('a page in a sandbox that hangs is told of, and only it', async () => {
      const sandbox = { megabytes: 400 };
      const hanging = await openHidden({ sandbox, storage: 'others' });
      const other = await openHidden({ sandbox, storage: 'others' });
      // Two pages with the same sandbox and storage, and only the hanging one may be reported.
      other.page.on('unresponsive', () => assert.fail('it answers'));
      const told = new Promise<void>(done => hanging.page.on('unresponsive', done));
      rig.people.hang(hanging.page);
      await told;
      // A page has to be closable while its script is still running.
      hanging.destroy();
      // The other page still holds the storage with a sandbox, so one without it can't join.
      await assert.rejects(openHidden({ storage: 'others' }), /share one sandbox/);
      other.destroy();
    });

    test('a hidden page keeps its pace where it has work', async () => {
      const idle = await openHidden({});
      const working = await openHidden({ worksHidden: true });
      // Both pages are hidden; the one that said it works hidden must have its timers come round
      // first.
      assert.equal(await rig.people.fastest([idle.page, working.page]), working.page);
      idle.destroy();
      working.destroy();
    });

    test('notices and pushes arrive in order; unfit ones are dropped', async () => {
      const { page, destroy } = await openPage();
      const heard: string[] = [];
      const all = new Promise<void>(done =>
        rig.platform.bridge.on(notice('contract:wave', params(text(5))), (sender, word) => {
          // Each notice carries the page that sent it, not just some page.
          assert.equal(sender, page);
          heard.push(word);
          if (word === 'end') done();
        }),
      );
      // The number is no text, and the 280,000 characters exceed the limit of 5. Both are dropped
      // without holding up those that follow.
      for (const word of ['one', 7, 'much too long '.repeat(20_000), 'two', 'end'])
        rig.people.tell(page, 'contract:wave', word);
      // Notices keep their order, so by the time `end` arrives all earlier ones have been
      // delivered or dropped.
      await all;
      assert.deepEqual(heard, ['one', 'two', 'end']);

      const say = push('contract:heard', ownCheck<unknown[]>());
      const long = 'long '.repeat(50_000);
      const next = rig.people.heard(page);
      // The long push goes first and must be heard first; the short one may not overtake it.
      page.send(say, long, null, undefined, 1.5);
      page.send(say, 'short');
      assert.deepEqual(await next, [long, null, undefined, 1.5]);
      destroy();
    });

    test('a page is told after each load what it shall keep', async () => {
      const { page, destroy } = open();
      const say = push('contract:heard', ownCheck<unknown[]>());
      // Kept before anything is loaded. The second value replaces the first, so the page hears one
      // push after each load and not two.
      page.keep(say, 'old');
      page.keep(say, 'new');
      const path = write('page.html', '');
      for (const load of [() => page.loadFile(path), () => page.reload()]) {
        // Listens before the load begins, since the push comes by itself as soon as the page is
        // there.
        const told = rig.people.heard(page);
        load();
        assert.deepEqual(await told, ['new']);
      }
      const told = rig.people.heard(page);
      // On a page that is already loaded, a new value is sent at once.
      page.keep(say, 'newer');
      assert.deepEqual(await told, ['newer']);
      destroy();
    });

    test('a page hears what has changed, and all of it after each load or for another owner', async () => {
      const window = open();
      const say = push('contract:heard', ownCheck<[string]>());
      // The last argument sends just the change. It gets the value the page heard last, so it
      // suits a page that has already heard one.
      const keep = ({ page }: DesktopWindow, text: string) =>
        page.keepChanging(say, [text], last => page.send(say, `${last} is now ${text}`));
      const path = write('page.html', '');
      // Before the first load there is nobody to tell of a change, so the load brings the latest
      // value whole.
      keep(window, 'one');
      keep(window, 'two');
      for (const [act, hears] of [
        [() => window.page.loadFile(path), 'two'],
        [() => keep(window, 'three'), 'two is now three'],
        [() => window.page.reload(), 'three'],
      ] as const) {
        const told = rig.people.heard(window.page);
        act();
        assert.deepEqual(await told, [hears]);
      }
      // The page isn't loaded again here, yet the new owner's first value arrives whole, since
      // what the page heard came from the former owner.
      const next = window.passOn() as DesktopWindow;
      const told = rig.people.heard(next.page);
      keep(next, 'four');
      assert.deepEqual(await told, ['four']);
      next.destroy();
    });

    test('a menu tells what was chosen, in a submenu too, or that nothing was', async () => {
      const window = await openPage();
      window.showInactive();
      await rig.people.rest(window);
      const chosen: string[] = [];
      const item = (label: string) => ({ label, click: () => chosen.push(label) });
      // Holds one of each kind: an ordinary item, a separator, a disabled item and a submenu with
      // a ticked one.
      const items: MenuItem[] = [
        item('First'),
        { kind: 'separator' },
        { label: 'Not now', enabled: false },
        { label: 'More', submenu: [item('Inner'), { ...item('Ticked'), kind: 'checkbox', checked: true }] },
      ];
      const { menus } = rig.platform;
      // An empty list closes the menu without a choice. The popup has to come to an end then as
      // well, and no `click` may run.
      for (const labels of [['First'], ['More', 'Ticked'], []]) {
        const closed = menus.popup(window, { x: 20, y: 20 }, items);
        await rig.people.chooseMenu(items, ...labels);
        await closed;
      }
      assert.deepEqual(chosen, ['First', 'Ticked']);

      // A picture of one pixel, so its data has four bytes.
      rig.platform.tray.setIcon({ bitmap: { width: 1, height: 1, scale: 1, data: new Uint8Array(4) } }, 'Hi');
      rig.platform.tray.setMenu(items);
      await rig.people.chooseTray('More', 'Inner');
      assert.deepEqual(chosen.at(-1), 'Inner');
      window.destroy();
    });

    test('a message box answers the default button, or the cancelling one', async () => {
      const box = {
        type: 'question',
        title: 'T',
        message: 'Install?',
        buttons: ['Install', 'Cancel'],
      } as const;
      // The answer is the place of the button in the list: 0 for `Install`, 1 for `Cancel`.
      for (const [answer, expected] of [
        ['default', 0],
        ['cancel', 1],
      ] as const) {
        const chosen = rig.platform.dialogs.showMessage({ ...box, defaultId: 0, cancelId: 1 });
        await rig.people.answerBox(answer);
        assert.equal(await chosen, expected);
      }
    });

    test('a shortcut belongs to one, until it is given back', async () => {
      const { shortcuts } = rig.platform;
      let stopWaiting = () => {};
      const pressed = new Promise<void>(done => {
        stopWaiting = done;
      });
      assert.equal(await shortcuts.register('Control+Alt+K', () => stopWaiting()), 'registered');
      // The second attempt is refused and must leave the first in force, which the key press below
      // shows.
      assert.equal(await shortcuts.register('Control+Alt+K', () => {}), 'taken');
      // Keys without a main one are told apart from a shortcut that somebody else has.
      assert.equal(await shortcuts.register('Control+', () => {}), 'invalid');
      rig.people.pressShortcut('Control+Alt+K');
      await pressed;
      shortcuts.unregister('Control+Alt+K');
      // Can be had again once it is given back, which shows that `unregister` really frees it.
      assert.equal(await shortcuts.register('Control+Alt+K', () => {}), 'registered');
      shortcuts.unregister('Control+Alt+K');
    });

    test('the pointer tells where it went', async () => {
      const { displays } = rig.platform;
      for (const place of [
        { x: 111, y: 222 },
        { x: 640, y: 333 },
      ]) {
        // Asks to be told before the pointer moves, since the move may be over at once.
        const moved = new Promise<void>(done => displays.whenPointerMoves(done));
        rig.people.movePointer(place);
        await moved;
        assert.deepEqual(displays.pointer(), place);
      }
      // The point may lie outside every display, and still the nearest one is given.
      const { bounds, workArea } = displays.nearestTo({ x: -500, y: 100 });
      assert.ok(workArea.width > 0 && workArea.width <= bounds.width);
    });

    test('the way of a held button is known once it is let go', async () => {
      const window = await openPage();
      window.showInactive();
      await rig.people.rest(window);
      const [from, to] = [
        { x: 100, y: 300 },
        { x: 180, y: 340 },
      ];
      rig.people.drag(from, to);
      const { displays } = rig.platform;
      // The stroke is empty until the button is let go and the host has heard of it, so the test
      // asks until it is there.
      await until(() => displays.lastStroke().length > 0);
      const stroke = displays.lastStroke();
      const [first, last] = [stroke[0], stroke.at(-1)] as [PointerStep, PointerStep];
      assert.deepEqual([first.x, first.y, last.x, last.y], [from.x, from.y, to.x, to.y]);
      // The steps run from oldest to newest, and their ages count back from the present, so they
      // get smaller and don't go below zero.
      assert.ok(first.agoMs >= last.agoMs && last.agoMs >= 0);
      window.destroy();
    });

    test('a display that changes its size says so, and is still the same display', async () => {
      const { displays } = rig.platform;
      const { id, bounds } = displays.primary();
      // The second size is the original one, so the display is as before for the tests that
      // follow.
      for (const size of [
        { width: 1280, height: 720 },
        { width: bounds.width, height: bounds.height },
      ]) {
        const changed = new Promise<string>(done => {
          const stop = displays.on('changed', display => {
            // Stops listening after the first event, so the second round isn't answered by the
            // listener of the first.
            stop();
            done(display.id);
          });
        });
        rig.people.resizeDisplay(size);
        // The id stays the same across the change, so what is remembered by display id still fits.
        assert.equal(await changed, id);
        assert.deepEqual(displays.primary().bounds, { x: 0, y: 0, ...size });
      }
    });

    test('the machine tells how it stands, and what has changed', async () => {
      const full = { percent: 80, isPluggedIn: true };
      const used = { percent: 79, isPluggedIn: false };
      // Sets a known state first, since the machine's own battery could be anything.
      await rig.people.changeBattery(full);
      const { machine } = rig.platform;
      // Collects each state together with the one before it, until the battery is as given. The
      // first call tells the present state and has nothing before it.
      const told = (stopAt: MachineState['battery']) =>
        new Promise<unknown[]>(done => {
          const heard: unknown[] = [];
          const stop = machine.watch(({ battery }, before) => {
            heard.push([before?.battery, battery]);
            if (!isDeepStrictEqual(battery, stopAt)) return;
            stop();
            done(heard);
          });
        });
      // Begins watching while the battery is full, so it hears that state first and then the
      // change with both sides.
      const change = told(used);
      assert.deepEqual(await told(full), [[undefined, full]]);
      await rig.people.changeBattery(used);
      assert.deepEqual(await change, [
        [undefined, full],
        [full, used],
      ]);
      // A new watcher starts with the present state and learns nothing of the earlier change.
      assert.deepEqual(await told(used), [[undefined, used]]);
    });

    test('texts go to the clipboard and come back', async () => {
      // 100,000 code units with umlauts and an emoji that takes two of them, so a text cut or
      // encoded wrongly on the way comes back different.
      const long = 'Zwölf Boxkämpfer 🦔 '.repeat(5_000);
      for (const copied of ['short', long]) {
        rig.platform.clipboard.writeText(copied);
        assert.equal(await rig.platform.clipboard.readText(), copied);
      }
    });
  });
}

/**
 * Settles at the next such event and then stops listening. It must be called before the act that
 * raises the event, and it has no time limit of its own.
 */
const happened = <E extends keyof WindowEvents>(window: DesktopWindow, event: E) =>
  new Promise<void>(resolve => {
    const stop = window.on(event, () => {
      stop();
      resolve();
    });
  });
