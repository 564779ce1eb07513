/*
 * Runs the platform on a sway desktop without a screen and checks windows, monitors, idle time,
 * off-screen pages and the pointer there. One desktop and one rig serve all tests, so what a test
 * changes stays for the next: the second monitor remains, while the scale is set back. Warnings
 * and errors gather in `complaints` from the start, and the last test expects none.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, describe, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import sharp from 'sharp';
import type { Rig } from '../contract';
import type { Platform } from '../platform';
import { childOf, startRig, until } from './test-rig';
import { startWaylandDesktop, type WaylandDesktop } from './test-sway';
import { watchIdle } from './wayland-idle';

describe('on native Wayland', () => {
  let desktop: WaylandDesktop;
  let rig: Rig;
  let platform: Platform;
  let folder: string;
  const complaints: string[] = [];

  before(async () => {
    folder = mkdtempSync(join(tmpdir(), 'burrowly-wayland-'));
    desktop = await startWaylandDesktop();
    // The window process takes its environment from this process when it is spawned, so these
    // variables must be set before the rig starts.
    Object.assign(process.env, desktop.env);
    rig = await startRig({
      warn: (_, what) => complaints.push(what),
      error: (_, what) => complaints.push(what),
    });
    platform = rig.platform;
  });
  after(async () => {
    // If `before` failed halfway, one of these may be undefined. The rig stops first, while its
    // desktop still runs.
    await rig?.stop();
    await desktop?.stop();
    rmSync(folder, { recursive: true });
  });

  // Reads `platform` only when called, since `before` sets it after this line has run. Each caller
  // destroys its own window.
  const openOffscreen = () =>
    platform.windows.createOffscreen({
      title: 'Off-screen',
      kind: 'companion',
      bounds: { x: 0, y: 0, width: 300, height: 400 },
      page: { script: 'contract', processGroup: 'pets' },
    });

  test('a companion that nobody drags stands where it shall', async () => {
    const window = platform.windows.create({
      title: 'Sign',
      kind: 'companion',
      isUndraggable: true,
      bounds: { x: 900, y: 100, width: 100, height: 100 },
      page: { script: 'contract', processGroup: 'pets' },
    });
    const path = join(folder, 'sign.html');
    writeFileSync(path, '<!doctype html><body style="height: 100vh">');
    await window.page.loadFile(path);
    window.showInactive();
    await window.page.runScript(`window.clicks = [];
      addEventListener('mousedown', ({ clientX, clientY }) => clicks.push([clientX, clientY]));`);
    window.setPosition({ x: 500, y: 300 });
    const clicks = () => window.page.runScript('return clicks') as Promise<number[][]>;
    // The new position may take a moment, and clicks until then miss the window. So the click is
    // repeated until the page has noted one.
    await until(async () => {
      desktop.pointer.move(510, 320);
      desktop.pointer.hold();
      desktop.pointer.letGo();
      return (await clicks()).length > 0;
    });
    // The pointer was at 510, 320 and the window at 500, 300, which leaves 10, 20 inside the page.
    assert.deepEqual((await clicks())[0], [10, 20]);
    window.destroy();
  });

  test('panels come and go, and monitors come, and what is free is known', async t => {
    const { displays } = platform;
    const areas = () =>
      displays.all().map(({ id, workArea: { x, y, width, height } }) => [id, x, y, width, height]);
    assert.deepEqual(areas(), [['HEADLESS-1', 0, 0, 1600, 1000]]);
    const open = (panel: string, height: number) => {
      const opened = spawn('gjs', ['-m', fileURLToPath(new URL(panel, import.meta.url)), `${height}`]);
      t.after(() => opened.kill());
      return opened;
    };
    // A panel of 40 leaves 960 of the 1000 pixels.
    const panel = open('test-dock.js', 40);
    await until(() => displays.primary().workArea.height === 960);
    desktop.tell('create_output');
    await until(() => displays.all().length === 2);
    assert.deepEqual(areas()[1]?.slice(0, 3), ['HEADLESS-2', 1600, 0]);
    desktop.tell('output HEADLESS-2 resolution 1280x720');
    await until(() => displays.all()[1]?.bounds.width === 1280);
    // The second monitor begins where the first ends, at 1600, whatever its own width is.
    assert.equal(displays.all()[1]?.bounds.x, 1600);
    panel.kill();
    await once(panel, 'exit');
    await until(() => displays.primary().workArea.height === 1000);
    open('test-plasma.js', 60);
    await until(() => displays.primary().workArea.height === 940);
    assert.equal(displays.all()[1]?.workArea.x, 1600);
  });

  test('whoever touches the machine is there', async () => {
    const { idleSeconds } = watchIdle(desktop.env.WAYLAND_DISPLAY, 100);
    // After 100 ms without input the count starts at 0.1 seconds and grows, so more than 0.1 means
    // that the idle event came. While the watch knows nothing, `Number(undefined)` is NaN, and the
    // wait goes on.
    await until(() => Number(idleSeconds()) > 0.1);
    desktop.pointer.move(700, 500);
    await until(() => idleSeconds() === 0);
  });

  test('nothing opens over an off-screen page, or leaves it, which would end every window', async () => {
    const { window, touch } = openOffscreen();
    const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg"><rect width="99" height="99"/></svg>')}`;
    const things = [
      '<select><option>one<option disabled>two<option>three</select>',
      '<input list="list"><datalist id="list"><option>one</datalist>',
      '<input value="words to copy">',
      '<input type="color">',
      '<input type="file">',
      `<img src="${picture}">`,
      '<a href="https://example.org">a link</a>',
      '<p>words to drag</p>',
      `<iframe srcdoc="<body style='margin: 0'><img src='${picture}'>"></iframe>`,
    ];
    const path = join(folder, 'offscreen.html');
    const style =
      'body { margin: 0 } body > * { display: block; width: 300px; height: 40px; margin: 0; border: 0 }';
    writeFileSync(path, `<!doctype html><style>${style}</style>${things.join('\n')}`);
    await window.page.loadFile(path);
    window.showInactive();
    // With its words already selected, a press and a move on the paragraph drag them instead of
    // selecting anew.
    await window.page.runScript('getSelection().selectAllChildren(document.querySelector("p"))');
    const before = windowProcess();
    const answers = () => window.page.runScript('return document.querySelector("select")?.value');
    const chosen: unknown[] = [];
    for (const button of ['left', 'right'] as const)
      for (const at of things.keys()) {
        // Each thing is 40 pixels high, so the third, at index 2, has its middle at 100.
        const place = (x: number) => ({ at: { x, y: at * 40 + 20 }, pointer: { x, y: at * 40 + 20 } });
        touch({ kind: 'move', button, ...place(20) });
        touch({ kind: 'press', button, ...place(20) });
        // Waiting for the page's answer keeps press, moves and release from all going out at once.
        await answers();
        for (const x of [30, 60, 290]) touch({ kind: 'move', button, ...place(x) });
        await answers();
        touch({ kind: 'release', button, ...place(290) });
        chosen.push(await answers());
      }
    // The list began at `one`, and `two` is disabled, so the touches did choose something.
    assert.equal(chosen.at(-1), 'three');
    await platform.menus.popup(window, { x: 1, y: 1 }, [{ label: 'Menu' }]);
    // The same process id as before shows that nothing has ended the window process meanwhile.
    assert.equal(windowProcess(), before);
    window.destroy();
  });

  test('what a pet does again and again is drawn once, until its page changes', async () => {
    const { window, onPicture } = openOffscreen();
    const frames = await Promise.all(
      ['#f00', '#00f'].map(async background => {
        const path = join(folder, `${background.slice(1)}.png`);
        await sharp({ create: { width: 8, height: 8, channels: 4, background } }).toFile(path);
        return path;
      }),
    );
    const path = join(folder, 'repeated.html');
    writeFileSync(path, '<!doctype html>');
    await window.page.loadFile(path);
    const place = { middle: 0, bottom: 0, width: 100, height: 100, mirrored: false, opacity: 1 };
    window.setMovingPictures([{ layer: 'under', frames, frameMs: 100, startsAt: 0, ...place }]);
    window.showInactive();

    // A picture comes with the number of its look. A repeated look comes as the number alone, so
    // its colour is remembered here.
    const colours = new Map<number, string>();
    let repeated: (string | undefined)[] = [];
    const stop = onPicture((look, picture) => {
      if (picture) {
        // Row 350, column 150 of a picture 300 pixels wide, at four bytes a pixel: byte 420600.
        const belly = (350 * 300 + 150) * 4;
        colours.set(look, picture.data.subarray(belly, belly + 4).join());
        // Starting over at each new picture means that the four repeats must follow one another
        // with nothing drawn between.
        repeated = [];
      } else repeated.push(colours.get(look));
    });
    await until(() => repeated.length >= 4);
    assert.deepEqual(new Set(repeated), new Set(['255,0,0,255', '0,0,255,255']));
    // The pictures lie under the page, so a green body hides them, and a fresh picture must come
    // instead of a known look.
    await window.page.runScript('document.body.style = "height: 100vh; margin: 0; background: #0f0"');
    await until(() => [...colours.values()].includes('0,255,0,255'));
    stop();
    window.destroy();
  });

  test('pictures have the pixels of the sharpest monitor for whoever can show them', async () => {
    // The second monitor stays at scale 1, so the sharpest one decides: 300x400 becomes 600x800.
    desktop.tell('output HEADLESS-1 scale 2');
    await until(() => platform.displays.primary().scale === 2);
    const { window, onPicture } = openOffscreen();
    const path = join(folder, 'sharp.html');
    writeFileSync(path, '<!doctype html>Sharp');
    await window.page.loadFile(path);
    window.showInactive();
    const sizeOf = (isSharp: boolean) =>
      new Promise(resolve =>
        onPicture(
          (_, picture) => picture && resolve([picture.width, picture.height, picture.scale]),
          isSharp,
        ),
      );
    assert.deepEqual(await sizeOf(true), [600, 800, 2]);
    assert.deepEqual(await sizeOf(false), [300, 400, 1]);
    window.destroy();
    desktop.tell('output HEADLESS-1 scale 1');
  });

  test('the pointer is where the pets under it tell, and X11 is never asked', async () => {
    const offscreen = openOffscreen();
    const { displays } = platform;
    // Listens before anything moves, so that the report can't be missed.
    const moved = new Promise<void>(done => displays.whenPointerMoves(done));
    desktop.pointer.move(700, 700);
    const pointer = { x: 333, y: 444 };
    offscreen.touch({ kind: 'move', button: 'left', at: { x: 1, y: 2 }, pointer });
    await moved;
    // The desktop's own pointer went to 700, 700, yet the place told with the touch counts.
    assert.deepEqual(displays.pointer(), pointer);
    assert.deepEqual(await platform.windows.foreign(), []);
    offscreen.window.destroy();
    // Covers all tests above, so this one has to stay last.
    assert.deepEqual(complaints, []);
  });
});

const windowProcess = () => childOf(process.pid, 'gjs');
