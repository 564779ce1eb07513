/*
 * Runs the GTK driver through the shared contract, then against a real X desktop: it moves the
 * pointer and types with xdotool, reads colours off the screen, and starts terminals, gjs scripts,
 * buses and keyrings as the other side. The tests of the second part share one platform and one
 * folder, so each clears away the windows it opened, or they would lie under the clicks of later
 * tests. The desktop and the other processes answer in their own time, which is why states are
 * polled with `until`. Where a wait could end too early, a test first waits for a sign that
 * something happened, and then compares exactly.
 */
import assert from 'node:assert/strict';
import { execFile, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { after, before, describe, type TestContext, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import sharp from 'sharp';
import x11 from 'x11';
import { notice, push, request } from '../../../protocol/bridge';
import { ownCheck } from '../../../protocol/check';
import { keepsTheContract, type Rig } from '../contract';
import type { DesktopWindow, ForeignWindow, MenuItem, Platform, Rect } from '../platform';
import {
  childOf,
  childrenOf,
  clickSlowly,
  end,
  isOpen,
  keepAbove,
  pixelAt,
  rest,
  startPlatform,
  startRig,
  until,
  xdotool,
} from './test-rig';
import { answerTo, numbers, xConnection } from './x-connection';

keepsTheContract('the GTK driver', startRig);

describe('on a real desktop', () => {
  let rig: Rig;
  let platform: Platform;
  let folder: string;

  before(async () => {
    folder = mkdtempSync(join(tmpdir(), 'burrowly-real-'));
    rig = await startRig({ warn: () => {} });
    platform = rig.platform;
  });
  // The rig stops first, because its windows load their pages from this folder.
  after(async () => {
    await rig.stop();
    rmSync(folder, { recursive: true });
  });

  // Gives back a window that is shown, loaded and at rest. Each page gets a file named after its
  // window, so several can be open in one test. The body has no margin, so a point of the page is
  // the window's corner plus its own place: 10, 20 in a window at 300, 200 is 310, 220 on the
  // screen. Pages are in the group `pets` by default; tests that watch or end a process pass a
  // group of their own.
  async function open(
    body: string,
    bounds: Rect,
    kind: 'companion' | 'ordinary' = 'companion',
    processGroup = 'pets',
  ): Promise<DesktopWindow> {
    const page = { script: 'contract', processGroup };
    const window = platform.windows.create({ title: 'Real', kind, bounds, page });
    window.showInactive();
    const path = join(folder, `${window.id}.html`);
    writeFileSync(path, `<!doctype html><style>body { margin: 0 }</style>${body}`);
    await window.page.loadFile(path);
    await rest(window);
    return window;
  }

  /** Another program with a window, which ends with the test whatever becomes of it. */
  async function openOther(t: TestContext, program: string, ...args: string[]): Promise<ForeignWindow> {
    const other = spawn(program, args, { stdio: 'ignore' });
    // `kill` only sends the signal. Waiting for the exit keeps the window from standing in the way
    // of the next test.
    t.after(async () => {
      other.kill();
      await once(other, 'exit');
    });
    // The program's window comes some time after its process, so the list is asked again until one
    // with the same process number is visible.
    let found: ForeignWindow | undefined;
    await until(async () => {
      found = (await platform.windows.foreign()).find(({ pid, visible }) => visible && pid === other.pid);
      return found !== undefined;
    });
    // The compiler doesn't see that the callback has set this, but `until` only gets here once it
    // has.
    return found as ForeignWindow;
  }
  // Forty columns by ten lines of text; `place` is the offset from the top left of the screen,
  // such as `+100+100`.
  const openTerminal = (t: TestContext, place: string) => openOther(t, 'xterm', '-geometry', `40x10${place}`);

  /** Counts the clicks that reach a page. */
  const countClicks = (window: DesktopWindow) =>
    window.page.runScript(`
      window.counting ??= addEventListener('mousedown', () => window.clicks++) ?? true;
      window.clicks = 0;`);
  // Reads the count that `countClicks` keeps in the page, so that one has to come first. It can be
  // called again to start from 0: `addEventListener` returns nothing, `?? true` turns that into a
  // mark in `window.counting`, and the mark keeps a second listener from counting each click
  // twice.
  const clicksOn = (window: DesktopWindow) => window.page.runScript('return window.clicks');

  // Takes places on the screen, not in a page. Button 1 is the left one, 3 the right one.
  function clickAt(x: number, y: number, button = 1): void {
    xdotool('mousemove', `${x}`, `${y}`, 'click', `${button}`);
  }

  test('a light takes on its colour under the page, and fades away', async () => {
    const window = await open('', { x: 300, y: 200, width: 200, height: 200 });
    // The middle of the window, 300 + 100 and 200 + 100. It is read before there is a light, since
    // the test ends by waiting for this colour to come back.
    const behind = pixelAt(400, 300);
    const [clear = '', white = ''] = await Promise.all(
      [0, 1].map(async alpha => {
        const path = join(folder, `light-${alpha}.png`);
        const background = { r: 255, g: 255, b: 255, alpha };
        await sharp({ create: { width: 8, height: 8, channels: 4, background } }).toFile(path);
        return path;
      }),
    );
    // Only `lights` gets the opaque white picture; body and ring get the one with alpha 0. So the
    // colour seen must come from the light, and white under the tint [1, 0, 0] is 255,0,0.
    const light = { bodies: [clear], lights: [white], ring: clear, roundMs: 0, widest: 100, width: 100 };
    const look = { bottom: 100, opacity: 1, ringStartsAt: 0, withinMs: 100 };
    const sees = (colour: string) => until(() => pixelAt(400, 300) === colour);
    window.setGlow({ ...light, ...look, tint: [1, 0, 0] });
    await sees('255,0,0');
    // The second light replaces the first one directly, without a `null` in between, and with the
    // same pictures. Only the tint differs.
    window.setGlow({ ...light, ...look, tint: [0, 0, 1] });
    await sees('0,0,255');
    window.setGlow(null);
    await sees(behind);
    window.destroy();
  });

  test('a notice shows its words as they are, and hears a click at once', async t => {
    const script = fileURLToPath(new URL('test-notices.js', import.meta.url));
    const service = spawn('gjs', ['-m', script], { stdio: ['ignore', 'pipe', 'inherit'] });
    t.after(async () => {
      service.kill();
      await once(service, 'exit');
    });
    // Output comes in pieces that needn't end with a line, so it is collected and compared as a
    // whole.
    let shown = '';
    service.stdout.on('data', data => {
      shown += data;
    });
    // Before this line the service may not be on the bus yet, and a notice would find nobody to
    // show it.
    await until(() => shown === 'ready\n');
    let isClicked = false;
    const clicked = () => {
      isClicked = true;
    };
    await platform.notifications.show({ title: 'Fern', body: 'run: burrowly <pet> & co', clicked });
    await until(() => isClicked);
    // The body of a desktop notice may hold markup, so `<`, `>` and `&` have to arrive escaped to
    // be shown as they are. This waits once more because the click and the printed words come by
    // different ways, in either order.
    await until(() => shown === 'ready\nFern: run: burrowly &lt;pet&gt; &amp; co\n');
  });

  test('a panel shows the tray as it was last told', async () => {
    const picture = { bitmap: { width: 1, height: 1, scale: 1, data: new Uint8Array(4) } };
    const item = (label: string, checked: boolean) =>
      ({ kind: 'checkbox', label, checked, click() {} }) as const;
    // Icon and menu are both set twice before the panel starts. It must find the second state of
    // each, with nothing left of the first.
    platform.tray.setIcon(picture, 'Burrowly');
    platform.tray.setMenu([item('Pause', true)]);
    platform.tray.setIcon(picture, 'Burrowly is paused');
    platform.tray.setMenu([item('my_pet', true), item('Pause', false)]);
    const panel = fileURLToPath(new URL('test-panel.js', import.meta.url));
    // The synchronous call would stop this process's event loop for as long as the panel runs, and
    // with it whatever has to be answered from here.
    const { stdout } = await promisify(execFile)('gjs', ['-m', panel]);
    // The tick stands for `checked`. GTK menus take an underscore in a label as the mark of an
    // access key, so `my_pet` also shows that the name keeps its own.
    assert.deepEqual(JSON.parse(stdout), { tooltip: 'Burrowly is paused', items: ['✓ my_pet', 'Pause'] });
    let clicks = 0;
    platform.tray.setMenu([item('my_pet', true), { label: 'Pause', click: () => void clicks++ }]);
    await rig.people.chooseTray('Pause');
    await until(() => clicks > 0);
    // The wait ends at the first click; the exact count then catches a choice that was told twice
    // by that time.
    assert.equal(clicks, 1);
  });

  test('the program hears when the screen is locked, the machine sleeps and the desktop turns dark', async () => {
    const { session } = platform;
    const heard: string[] = [];
    const events = ['lock', 'unlock', 'suspend', 'resume', 'theme-changed'] as const;
    const stops = events.map(event => session.on(event, () => void heard.push(event)));
    // Each row is a signal, its value and the one event it must cause. The rows depend on their
    // order: each reverses or follows the state before it, as in lock, unlock, lock, unlock, so
    // none merely repeats what the program already knows. All go over the session bus, those of
    // login1 too, which otherwise speaks on the system bus.
    for (const [signal, value, event] of [
      ['freedesktop.ScreenSaver.ActiveChanged', 'boolean:true', 'lock'],
      ['freedesktop.login1.Session.Unlock', '', 'unlock'],
      ['freedesktop.login1.Session.Lock', '', 'lock'],
      ['gnome.ScreenSaver.ActiveChanged', 'boolean:false', 'unlock'],
      ['freedesktop.login1.Manager.PrepareForSleep', 'boolean:true', 'suspend'],
      ['freedesktop.login1.Manager.PrepareForSleep', 'boolean:false', 'resume'],
      ['freedesktop.portal.Settings.SettingChanged', 'uint32:1', 'theme-changed'],
      ['freedesktop.portal.Settings.SettingChanged', 'uint32:0', 'theme-changed'],
    ] as const) {
      const isTheme = event === 'theme-changed';
      const setting = ['string:org.freedesktop.appearance', 'string:color-scheme', `variant:${value}`];
      // A changed setting carries three arguments: namespace, key and value. The others carry one
      // or none. An empty value must become an empty list, or `dbus-send` would get an empty
      // argument.
      const told = isTheme ? setting : value ? [value] : [];
      execFileSync('dbus-send', ['--session', '--type=signal', '/org/test', `org.${signal}`, ...told]);
      await until(() => heard.length > 0).catch(() => assert.fail(`${signal} ${value} was not heard`));
      // `splice(0)` takes out all that was heard, so the comparison finds a second event for one
      // signal, and the next row starts with an empty list.
      assert.deepEqual(heard.splice(0), [event]);
      if (isTheme) assert.equal(session.isDark(), value === 'uint32:1');
    }
    for (const stop of stops) stop();
  });

  test('a file dialog answers what people choose there, or nothing', async () => {
    const letter = join(folder, 'letter.txt');
    writeFileSync(letter, 'Dear Ada');
    const { clipboard, dialogs } = platform;
    const { openFiles, saveFile } = dialogs;
    const activeWindow = () => execFileSync('xdotool', ['getactivewindow'], { encoding: 'utf8' });
    // The dialog is no page that could run a script, so its field is read as a person would do it:
    // select all, copy, and look at the clipboard.
    const fieldText = () => {
      xdotool('key', 'ctrl+a', 'key', 'ctrl+c');
      return clipboard.readText();
    };
    // Each row is a title, the question, what is typed, and the expected answer. Without typed
    // text the dialog is simply left with Escape. Typed text without an expected answer is the
    // name of a file that exists, where the question about replacing it is declined.
    for (const [title, ask, typed, expected] of [
      ['Choose a letter', (title: string) => openFiles({ title, choose: 'file' }), letter, [letter]],
      ['Choose a folder', (title: string) => openFiles({ title, choose: 'folder' }), folder, [folder]],
      ['Choose nothing', (title: string) => openFiles({ title, choose: 'file' }), undefined, undefined],
      [
        'Save a letter',
        (title: string) => saveFile({ title, suggestedName: 'a.txt' }),
        `${letter}.new`,
        `${letter}.new`,
      ],
      [
        'Replace no letter',
        (title: string) => saveFile({ title, suggestedName: 'a.txt' }),
        letter,
        undefined,
      ],
    ] as const) {
      // Nothing chosen is answered with `undefined`, so the time before the answer needs a value
      // of its own.
      let answer: unknown = 'none yet';
      // Not awaited: the answer only comes after the keys below.
      void ask(title).then(chosen => (answer = chosen));
      await until(() => isOpen(title));
      xdotool('search', '--onlyvisible', '--name', title, 'windowactivate', '--sync');
      // Kept to tell the dialog from the question that opens over it in the last row.
      const dialog = activeWindow();
      if (typed) {
        // The path from the row before would also begin with a stroke, and would pass for the text
        // of the new field before anything was copied from it.
        await clipboard.writeText('');
        // The first sign opens the field for a path, which misses the next ones until it is there.
        xdotool('key', 'slash');
        await until(async () => (await fieldText()).startsWith('/'));
        // On a busy machine, the field completes a name into what was typed since. That of a folder gets a stroke at its end.
        await until(async () => {
          xdotool('key', 'ctrl+a', 'type', typed);
          return (await fieldText()).startsWith(typed);
        });
      }
      // `letter.txt` was written above, so Return brings up a question in a window of its own.
      // Each key waits for the active window to change, or it would go to the wrong one. Back in
      // the dialog, the Escape below leaves it without an answer.
      if (typed && !expected) {
        xdotool('key', 'Return');
        await until(() => activeWindow() !== dialog);
        // No to replacing the file that is there.
        xdotool('key', 'Escape');
        await until(() => activeWindow() === dialog);
      }
      // While it still proposes names, a key only ends that.
      await until(async () => {
        // The key is repeated until there is an answer. The pause lets the answer arrive before
        // another key is sent, which might reach whatever has the keyboard next.
        xdotool('key', expected ? 'Return' : 'Escape');
        await sleep(500);
        return answer !== 'none yet';
      });
      assert.deepEqual(answer, expected, title);
    }
  });

  test('a companion shows what is behind it, and passes on the clicks beside its shape', async () => {
    const place = { x: 200, y: 200, width: 340, height: 420 };
    const below = await open('<body style="background: rgb(0, 120, 0)">', place, 'ordinary', 'below');
    // The coloured part begins at 100, 200 in the page and measures 340 - 100 - 100 = 140 by 420 -
    // 200 - 100 = 120. On the screen that is 320 to 460 across and 440 to 560 down. So 350, 500
    // lies on the shape, and 230, 250 beside it but still in both windows.
    const pet = await open(
      '<div style="position: absolute; inset: 200px 100px 100px; background: rgba(255, 0, 0, 0.5)">',
      { ...place, x: 220, y: 240 },
    );
    await until(() => pixelAt(230, 250) === '0,120,0');
    // Half of red 255 is 127.5, and half of the green 120 behind it is 60. The pattern leaves room
    // for rounding.
    await until(() => /^12[78],(59|60|61),0$/.test(pixelAt(350, 500)));
    const { width, data } = await pet.page.capture();
    // The picture has four bytes for each pixel, row after row; this is the pixel at 150, 250, in
    // the coloured part. Red must be the full 255 beside an alpha of 128, so colours aren't
    // multiplied by their alpha. `data[3]` is the alpha of the first corner, where the page draws
    // nothing.
    const middle = (250 * width + 150) * 4;
    assert.deepEqual([...data.subarray(middle, middle + 4)], [255, 0, 0, 128]);
    assert.equal(data[3], 0);
    pet.setOpacity(0.5);
    // Half a window with a half clear shape leaves a quarter of red, 255 / 4 or about 64, and
    // three quarters of the green: 120 * 0.75 = 90.
    await until(() => /^6[2-5],(89|90|91),0$/.test(pixelAt(350, 500)));
    pet.setOpacity(1);

    // The same rectangle that the page colours.
    pet.setInputShape([{ x: 100, y: 200, width: 140, height: 120 }]);
    for (const again of ['first shown', 'hidden and shown']) {
      // The window manager takes the shape over in its own time.
      await Promise.all([countClicks(below), countClicks(pet)]);
      // Clicks until one gets through to the window below, which shows that the shape is in force.
      // How many that took is unknown, so both counts start again at 0 before the exact part.
      await until(async () => {
        clickAt(230, 250);
        return (await clicksOn(below)) !== 0;
      });
      await Promise.all([countClicks(below), countClicks(pet)]);
      clickAt(230, 250);
      await until(async () => (await clicksOn(below)) === 1);
      clickAt(350, 500);
      await until(async () => (await clicksOn(pet)) === 1);
      // One click beside the shape and one on it, each heard by one window only. The message tells
      // which round failed.
      assert.deepEqual([await clicksOn(below), await clicksOn(pet)], [1, 1], again);
      // Now the point on the shape lets clicks through as well. The window below has already
      // counted 1, so any other number means that a new one came.
      pet.setClickThrough(true);
      await until(async () => {
        clickAt(350, 500);
        return (await clicksOn(below)) !== 1;
      });
      pet.setClickThrough(false);
      // Input shape and click-through have to survive this: the second round checks the shape
      // again without setting it anew.
      pet.hide();
      pet.showInactive();
      await rest(pet);
    }
    pet.destroy();
    below.destroy();
  });

  test('a companion takes the keyboard only for typing, and gives it back', async t => {
    const terminal = await openTerminal(t, '+900+100');
    const active = async () => (await numbers((await xConnection()).root, '_NET_ACTIVE_WINDOW'))[0];
    // The terminal must hold the keyboard at first, or the test couldn't tell whether it was taken
    // away or given back. 950, 150 lies within the terminal.
    await until(async () => {
      clickAt(950, 150);
      return (await active()) === terminal.id;
    });

    // The button stands in the page's corner, so 105, 105 hits it. The field begins 100 further
    // down, at 200 on the screen, so 130, 210 hits that.
    const pet = await open('<input style="position: absolute; top: 100px"><button>b</button>', {
      x: 100,
      y: 100,
      width: 300,
      height: 200,
    });
    await countClicks(pet);
    clickAt(105, 105);
    // The click has to be heard first. Asked earlier, the terminal would still be active simply
    // because nothing had happened yet.
    await until(async () => (await clicksOn(pet)) === 1);
    assert.equal(await active(), terminal.id);

    clickAt(130, 210);
    await until(() => pet.isFocused());
    xdotool('type', 'hi');
    await until(
      async () => (await pet.page.runScript('return document.querySelector("input").value')) === 'hi',
    );
    // Back on the button, which needs no typing: the keyboard returns to the terminal without a
    // click there.
    clickAt(105, 105);
    await until(async () => (await active()) === terminal.id);
    pet.destroy();
  });

  test('other programs are listed with their frames, front-most first', async t => {
    const back = await openTerminal(t, '+100+100');
    const front = await openTerminal(t, '+300+200');
    // The second terminal opened later and lies on top. The list is asked again because the window
    // manager tells the new order in its own time.
    await until(async () => {
      const pids = (await platform.windows.foreign()).map(({ pid }) => pid);
      return pids.indexOf(front.pid) < pids.indexOf(back.pid);
    });
    const first = (await platform.windows.foreign()).find(({ pid }) => pid === front.pid);
    // The offset given to xterm is that of the frame's outer corner, not of the text inside. So
    // 300, 200 only comes out if the frame is counted in.
    assert.deepEqual([first?.program, first?.bounds.x, first?.bounds.y], ['xterm', 300, 200]);
  });

  // `32c` writes a number of 32 bits and `32a` an atom. Workspaces count from 0, so 3 is the
  // fourth.
  for (const [name, property, type, elsewhere] of [
    ['on another workspace', '_NET_WM_DESKTOP', '32c', '3'],
    ['minimized', '_NET_WM_STATE', '32a', '_NET_WM_STATE_HIDDEN'],
  ] as const)
    test(`a window ${name} is not on the screen, even if the desktop keeps it mapped`, async t => {
      const { id } = await openTerminal(t, '+100+100');
      // Writing the property directly doesn't ask the window manager to do anything, so the window
      // stays mapped. What makes it invisible must then be read from the property.
      execFileSync('xprop', ['-id', `${id}`, '-f', property, type, '-set', property, elsewhere]);
      const found = (await platform.windows.foreign()).find(window => window.id === id);
      // Exactly `false`, so the window must still be in the list: one that is missing would give
      // `undefined`.
      assert.equal(found?.visible, false);
    });

  test('a companion that is covered is told, and raising it settles the matter', async t => {
    const place = { x: 100, y: 100, width: 300, height: 300 };
    // Both lie at the same place, so raising one also covers the other. That must not count as
    // being covered by another program.
    const pets = [await open('', place), await open('', place)];
    const terminal = await openTerminal(t, '+100+100');
    let told = 0;
    const stop = platform.windows.onRestacked(() => {
      told++;
      for (const pet of pets) pet.setAlwaysOnTop(true, 'screen-saver');
    });
    await keepAbove(terminal.id);
    xdotool('windowactivate', `${terminal.id}`);
    await until(() => told > 0);
    for (const pet of pets) await rest(pet);
    const afterRaising = told;
    for (const pet of pets) await rest(pet);
    // Raising changes the order of windows too. If the driver told of that, the handler would
    // raise again and be told again, without end. So the count may no longer grow once the pets
    // have come to rest.
    assert.equal(told, afterRaising);
    stop();
    for (const pet of pets) pet.destroy();
  });

  test('files that are dropped on a page reach it', async t => {
    const files = ['one.txt', 'two.txt'].map(name => join(folder, name));
    for (const file of files) writeFileSync(file, `in ${basename(file)}`);
    const source = fileURLToPath(new URL('test-drag-source.js', import.meta.url));
    const { bounds } = await openOther(
      t,
      'gjs',
      '-m',
      source,
      ...files.map(file => pathToFileURL(file).href),
      'file:///',
    );
    const { page, destroy } = await open('', { x: 200, y: 200, width: 300, height: 300 });
    // A page only takes a drop if it cancels `dragover`. Reading the text of each file shows that
    // the page gets its content and not just a name.
    await page.runScript(`
      window.dropped = '';
      addEventListener('dragover', event => event.preventDefault());
      addEventListener('drop', async ({ dataTransfer: { files } }) => {
        const texts = await Promise.all([...files].map(file => file.text()));
        window.dropped = [...files].map((file, at) => file.name + ': ' + texts[at]).join();
      });`);
    // The whole drag is repeated until it succeeds. It takes hold 100 by 100 into the source,
    // leaves it with the button held down, and ends at 350, 350, inside the page that reaches from
    // 200 to 500.
    await until(async () => {
      const grip = [bounds.x + 100, bounds.y + 100].map(String);
      xdotool('mousemove', ...grip, 'mousedown', '1', 'mousemove', '700', '400', 'sleep', '0.1');
      // A source that is slow to begin its drag hears only of later moves.
      for (const x of ['400', '375', '350']) xdotool('mousemove', x, '350', 'sleep', '0.1');
      xdotool('mouseup', '1', 'sleep', '0.5');
      return (await page.runScript('return window.dropped')) === 'one.txt: in one.txt,two.txt: in two.txt';
    });
    destroy();
  });

  test('a companion keeps its size, whoever changes it', async () => {
    const pet = await open('', { x: 300, y: 300, width: 340, height: 420 });
    const id = (await pet.nativeId()) as number;
    const { client } = await xConnection();
    const { StructureNotify } = x11.eventMask;
    // On an X server each client has its own event mask for a window, so listening from here takes
    // no events from the window's owner.
    await answerTo<void>(reply => client.ChangeWindowAttributes(id, { eventMask: StructureNotify }, reply));
    const sizes: string[] = [];
    // The connection delivers events of other windows too, hence the check of the id.
    client.on('event', ({ name, wid, width, height }) => {
      if (name === 'ConfigureNotify' && wid === id) sizes.push(`${width}x${height}`);
    });
    xdotool('windowsize', `${id}`, '170', '210');
    // The wrong size has to be seen as well. The right one alone would prove nothing, since the
    // window has it before anything happens.
    await until(() => sizes.includes('170x210') && sizes.at(-1) === '340x420');
    assert.deepEqual(pet.getBounds(), { x: 300, y: 300, width: 340, height: 420 });
    pet.destroy();
  });

  test('a companion that keeps clicks from windows below it gives its room back', async t => {
    // Programs started from now on inherit this. It is taken out again because later tests have
    // the window process started anew.
    process.env.WAYLAND_DISPLAY = 'somebody-elses';
    t.after(() => delete process.env.WAYLAND_DISPLAY);
    const bounds = { x: 600, y: 300, width: 100, height: 100 };
    const window = platform.windows.create({
      title: 'Roomy',
      kind: 'companion',
      bounds,
      room: { width: 300, height: 200 },
      page: { script: 'contract', processGroup: 'pets' },
    });
    window.showInactive();
    // Asks the X server, since the window there may be larger than what `getBounds` tells.
    const geometry = async () =>
      execFileSync('xdotool', ['getwindowgeometry', `${await window.nativeId()}`], { encoding: 'utf8' });
    const size = async () => /\d+x\d+/.exec(await geometry())?.[0];
    // The content grows to 200 by 150, but the window on the server takes its whole room at once,
    // 300 by 200. Setting the small bounds again gives the room back.
    window.setContentSize({ width: 200, height: 150 });
    await until(async () => (await size()) === '300x200');
    window.setBounds(bounds);
    await until(async () => (await size()) === '100x100');
    // For what its page draws beside the window.
    window.setRoom({ width: 260, height: 100 });
    await until(async () => (await size()) === '260x100');
    // Room isn't part of the bounds: they stay at 100 by 100 while the server has 260 by 100.
    assert.deepEqual(window.getBounds(), bounds);
    // In the hand, too.
    window.setPosition({ x: 640, y: 300 });
    // The room is 160 wider than the window, with half of that on each side: 640 - 80 = 560. It is
    // no higher, so 300 stays.
    await until(async () => (await geometry()).includes('560,300'));
    assert.equal(await size(), '260x100');
    window.setRoom(null);
    await until(async () => (await size()) === '100x100');
    window.destroy();
  });

  test('a companion that comes back shows nothing of what its page was before', async () => {
    const place = { x: 300, y: 250, width: 200, height: 200 };
    const window = await open('<body style="background: rgb(200,0,0)">', place);
    const colour = () => pixelAt(place.x + 50, place.y + 50);
    await until(() => colour() === '200,0,0');
    window.hide();
    // Waits until the old colour has left the screen, so that red seen later would have come back.
    await until(() => colour() !== '200,0,0');
    // Changed while hidden. The page is then kept busy for 600 ms, so the window is shown before
    // its page can draw the blue.
    await window.page.runScript('document.body.style.background = "rgb(0,0,200)"');
    // It takes its time to draw.
    const busy = window.page.runScript('for (const start = Date.now(); Date.now() - start < 600; );');
    window.showInactive();
    // What stands there until the page has drawn doesn't matter, as long as it isn't the old red:
    // each look checks that first.
    await until(() => {
      const seen = colour();
      assert.notEqual(seen, '200,0,0');
      return seen === '0,0,200';
    });
    await busy;
    window.destroy();
  });

  // The last two numbers are the middle of the strip, before and after. It is 40 high at the
  // bottom of a window that ends at 250 + 200 = 450, so its middle is 430. In the first row the
  // window ends at 250 + 300 = 550, which makes 530. In the second it still ends at 450, and the
  // strip moves up by 100 to 330.
  for (const [what, place, bottomThen, seenFirst, seenThen] of [
    ['a companion that grows and moves', { x: 280, y: 250, width: 240, height: 300 }, 0, 430, 530],
    ['what moves in a companion that grows', { x: 280, y: 150, width: 240, height: 300 }, 100, 430, 330],
  ] as const)
    test(`${what} is never seen at two places`, async () => {
      const window = await open(
        '<div style="position: fixed; bottom: 0; width: 100%; height: 40px; background: rgb(0,0,200)">',
        { x: 300, y: 250, width: 200, height: 200 },
      );
      const { client, root } = await xConnection();
      /** In one picture of the screen, or it might move in between. */
      async function isSeenAt(...heights: number[]): Promise<boolean[]> {
        // One column of the screen, a pixel wide and 600 high, at 400, where the window is both
        // before and after. Each pixel takes four bytes with blue first, so 0x0000c8 is the blue
        // of 200 in the strip.
        const { data } = await answerTo<{ data: Buffer }>(reply =>
          client.GetImage(2, root, 400, 0, 1, 600, 0xffffffff, reply),
        );
        return heights.map(y => data.readUIntLE(y * 4, 3) === 0x0000c8);
      }
      await until(() => pixelAt(400, 430) === '0,0,200');
      window.setBounds(place);
      // Not awaited, so that looking begins while the window and its page are still changing.
      const moved = window.page.runScript(
        `document.querySelector('div').style.bottom = '${bottomThen}px'; undefined`,
      );
      // Each picture may show the strip at the old place, at the new one or at neither, but not at
      // both. The loop ends with the first picture that has it at the new place.
      for (let hasCome = false; !hasCome; ) {
        const [before, now] = await isSeenAt(seenFirst, seenThen);
        assert.ok(!(before && now));
        hasCome = now === true;
      }
      await moved;
      window.destroy();
    });

  test('a click on a companion that grows reaches its page, and no window below', async () => {
    const counting = `<script>
      window.clicks = 0;
      addEventListener('mousedown', () => clicks++);
      addEventListener('click', () => clicks++);</script>`;
    const below = await open(counting, { x: 200, y: 200, width: 400, height: 300 }, 'ordinary');
    const window = await open(counting, { x: 300, y: 250, width: 200, height: 200 });
    window.setBounds({ x: 250, y: 150, width: 300, height: 300 });
    // The page counts press and click separately, and a click only follows if press and release
    // both reached it. Twelve clicks therefore make 24. The point 400, 400 lies in the window
    // before and after it grows, and in the one below.
    const clicks = 12;
    for (let at = 0; at < clicks; at++) await clickSlowly(400, 400, 1);
    const heard = (page: DesktopWindow) => page.page.runScript('return window.clicks');
    await until(async () => (await heard(window)) === 2 * clicks);
    assert.equal(await heard(below), 0);
    window.destroy();
    below.destroy();
  });

  test('a menu stays open when the button that opened it is let go', async () => {
    const window = await open('', { x: 300, y: 300, width: 100, height: 100 });
    // A promise keeps its first answer. So `First` only comes out if the choice is told before
    // `popup` ends, and a menu that closes early gives `nothing`.
    const chosen = new Promise<string>(resolve => {
      window.page.on('context-menu', async at => {
        await platform.menus.popup(window, at, [{ label: 'First', click: () => resolve('First') }]);
        resolve('nothing');
      });
    });
    await clickSlowly(350, 350, 3);
    await rig.people.chooseMenu([{ label: 'First' }], 'First');
    assert.equal(await chosen, 'First');
    window.destroy();
  });

  test('a menu ends whatever becomes of it', async () => {
    const window = await open('', { x: 0, y: 0, width: 100, height: 100 });
    const ended: string[] = [];
    const openMenu = (name: string, items: MenuItem[] = [{ label: name }]) =>
      void platform.menus.popup(window, { x: 5, y: 5 }, items).then(() => ended.push(name));
    // Looks at the last one that ended, so each step must end exactly the menu it names: an empty
    // one ends by itself, `first` when `second` opens, `second` when its window hides, and `third`
    // when its window is destroyed.
    const ends = (name: string) => until(() => ended.at(-1) === name);
    openMenu('empty', []);
    await ends('empty');
    openMenu('first');
    openMenu('second');
    await ends('first');
    window.hide();
    await ends('second');
    window.showInactive();
    openMenu('third');
    window.destroy();
    await ends('third');
  });

  test('a box keeps its buttons on the screen, however much it says', async () => {
    // The two parts strain different sides: a word of 250 letters without a place to break could
    // widen the box, and 5,000 repeated names could make it higher than the screen.
    const answer = platform.dialogs.showMessage({
      type: 'question',
      title: 'Much to read',
      message: 'Go there?',
      detail: `${'w'.repeat(250)}.example ${'example.org, '.repeat(5_000)}`,
      buttons: ['Go', 'Stay'],
      defaultId: 0,
    });
    await until(async () => isOpen('Much to read'));
    const find = ['search', '--onlyvisible', '--name', 'Much to read'];
    const shape = execFileSync('xdotool', [...find, 'getwindowgeometry', '--shell'], { encoding: 'utf8' });
    const { bounds } = platform.displays.primary();
    // A size that isn't found becomes `NaN`, which is smaller than nothing, so the check fails
    // then too.
    assert.ok(Number(/HEIGHT=(\d+)/.exec(shape)?.[1]) < bounds.height / 2, shape);
    assert.ok(Number(/WIDTH=(\d+)/.exec(shape)?.[1]) < bounds.width / 2, shape);
    await rig.people.answerBox('default');
    assert.equal(await answer, 0);
  });

  test('what it opens gets a session of its own', async t => {
    const seen = join(folder, 'seen');
    const applications = join(folder, 'applications');
    const before = process.env.XDG_DATA_HOME;
    process.env.XDG_DATA_HOME = folder;
    // Assigning `undefined` to an environment variable would store the word "undefined", so one
    // that wasn't set has to be deleted.
    t.after(() => {
      if (before === undefined) delete process.env.XDG_DATA_HOME;
      else process.env.XDG_DATA_HOME = before;
    });
    mkdirSync(applications);
    const program = join(folder, 'program.sh');
    // Writes the number of its session and the address it was given. The file gets its final name
    // only when it is complete, because the test reads it as soon as it exists.
    writeFileSync(program, `(ps -o sid= -p $$; echo $1) >${seen}.new; mv ${seen}.new ${seen}`);
    writeFileSync(
      join(applications, 'test.desktop'),
      `[Desktop Entry]\nType=Application\nName=Test\nExec=sh ${program} %u\n`,
    );
    // Makes the program above the one for this scheme. Both files lie where `XDG_DATA_HOME` now
    // points.
    writeFileSync(
      join(applications, 'mimeapps.list'),
      '[Default Applications]\nx-scheme-handler/burrowly-test=test.desktop\n',
    );
    await platform.app.openExternally('burrowly-test:x');
    await until(() => existsSync(seen));
    const [session, url] = readFileSync(seen, 'utf8').trim().split('\n');
    const own = execFileSync('ps', ['-o', 'sid=', '-p', `${process.pid}`], { encoding: 'utf8' });
    assert.equal(url, 'burrowly-test:x');
    // `ps` pads its numbers with blanks, hence the trimming on both sides.
    assert.notEqual(session?.trim(), own.trim());
    await assert.rejects(platform.app.openExternally('burrowly-nobody:x'), /has no program/);
  });

  /** One of its own, since another test may have woken the keyring of the real one. Programs start there. */
  async function openBus(t: TestContext) {
    const bus = spawn('dbus-daemon', ['--session', '--nofork', '--print-address'], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    t.after(() => bus.kill());
    const [address] = await once(bus.stdout, 'data');
    const environment = { ...process.env, DBUS_SESSION_BUS_ADDRESS: `${address}`.trim() };
    async function start(): Promise<Platform> {
      // The platform takes the address of its bus from the environment of this process, so that is
      // changed for as long as it starts and put back even if it fails. Two starts must not
      // overlap, or the second would remember the first one's address as the usual one.
      const usualBus = process.env.DBUS_SESSION_BUS_ADDRESS;
      process.env.DBUS_SESSION_BUS_ADDRESS = environment.DBUS_SESSION_BUS_ADDRESS;
      const own = await startPlatform().finally(() => {
        process.env.DBUS_SESSION_BUS_ADDRESS = usualBus;
      });
      t.after(() => {
        end(own.platform);
        own.remove();
      });
      return own.platform;
    }
    return { environment, start };
  }

  // Each row is a name, the method of `secrets` to call, and further arguments for the script that
  // plays the keyring.
  for (const [what, ask, ...how] of [
    ['never stops asking its user', 'reach'],
    ['another computer with the same home has made meanwhile', 'unlock', 'late'],
  ] as const)
    test(`a keyring that ${what} is given up`, { timeout: 60_000 }, async t => {
      const { environment, start } = await openBus(t);
      const script = fileURLToPath(new URL('test-keyring.js', import.meta.url));
      const keyring = spawn('gjs', ['-m', script, ...how], {
        env: environment,
        stdio: ['ignore', 'pipe', 'inherit'],
      });
      t.after(() => keyring.kill());
      const { secrets } = await start();
      await once(keyring.stdout, 'data');
      // Set up before the question, since the script may print while that is still under way.
      const asked = once(keyring.stdout, 'data');
      // The call has to come back with `false` instead of waiting along. `asked` then shows that
      // the keyring really was asked, and that the answer didn't come from finding none.
      assert.equal(await secrets[ask](), false);
      await asked;
    });

  /** Opens the keyring with the password. Answers what ends that. */
  function logIn(t: TestContext, env: NodeJS.ProcessEnv): () => Promise<void> {
    const keyring = spawn('gnome-keyring-daemon', ['--unlock', '--components=secrets', '--foreground'], {
      env,
      stdio: ['pipe', 'ignore', 'ignore'],
    });
    // The daemon reads the password up to the end of its input, so the stream has to be closed.
    keyring.stdin.end('sesame');
    // Listened for from the start, because `end` may run twice, once by the test and once after
    // it. The second time the process is long gone, and the promise is already settled.
    const ended = once(keyring, 'exit');
    const end = async () => {
      keyring.kill();
      await ended;
    };
    t.after(end);
    return end;
  }

  test('secrets outlast the program, and a locked keyring is left as it is', {
    timeout: 120_000,
  }, async t => {
    const { environment, start } = await openBus(t);
    const home = mkdtempSync(join(tmpdir(), 'burrowly-keyring-'));
    // The keyring keeps its files below these folders, so the test has an empty one of its own and
    // leaves the user's alone.
    const env = { ...environment, HOME: home, XDG_DATA_HOME: home, XDG_RUNTIME_DIR: home };
    t.after(() => rmSync(home, { recursive: true }));
    const logOut = logIn(t, env);
    const { secrets: first } = await start();
    await until(first.reach);
    const secret = first.encrypt('swordfish');
    // A second platform on the same bus has nothing from the first but the keyring. That it can
    // read the secret shows that the key came from there.
    const { secrets: second } = await start();
    assert.equal(await second.reach(), true);
    assert.equal(second.decrypt(secret), 'swordfish');

    const place = '/org/freedesktop/secrets';
    const lock = ['org.freedesktop.Secret.Service.Lock', `array:objpath:${place}/collection/login`];
    const ask = ['--session', '--print-reply', '--dest=org.freedesktop.secrets'];
    execFileSync('dbus-send', [...ask, place, ...lock], { env });
    // A new one again, since those before have already reached the keyring. Against the locked one
    // it must answer `false`.
    const { secrets: third } = await start();
    assert.equal(await third.reach(), false);
    await logOut();
    // The same password opens it as at a new login. The old secret must still be readable, so the
    // attempt while it was locked must not have replaced the key.
    logIn(t, env);
    const { secrets: next } = await start();
    await until(next.reach);
    assert.equal(next.decrypt(secret), 'swordfish');
  });

  test('what one computer keeps in the keyring, another one with the same home can read', {
    timeout: 120_000,
  }, async t => {
    const home = mkdtempSync(join(tmpdir(), 'burrowly-keyring-'));
    t.after(() => rmSync(home, { recursive: true }));
    const starts: (() => Promise<Platform>)[] = [];
    for (const computer of ['here', 'there']) {
      const { environment, start } = await openBus(t);
      // The two computers share a home but neither bus nor runtime folder, as two machines would.
      // The folder is open to its owner alone, as is the rule for `XDG_RUNTIME_DIR`.
      const runtimeFolder = join(home, computer);
      mkdirSync(runtimeFolder, { mode: 0o700 });
      const env = { ...environment, HOME: home, XDG_DATA_HOME: home, XDG_RUNTIME_DIR: runtimeFolder };
      logIn(t, env);
      const isOpen = ['org.freedesktop.DBus.NameHasOwner', 'string:org.freedesktop.secrets'];
      const ask = ['--session', '--print-reply', '--dest=org.freedesktop.DBus', '/', ...isOpen];
      await until(() => String(execFileSync('dbus-send', ask, { env })).includes('true'));
      // Only kept here and called later, so both keyrings are running before either platform makes
      // a key.
      starts.push(start);
    }
    const [here, there] = starts;
    // Their services see no change within the second in which the keyring was made.
    await sleep(1100);
    const { secrets: first } = await here!();
    await until(first.reach);
    const secret = first.encrypt('swordfish');
    const { secrets: second } = await there!();
    // The second one has to find the key that the first has just made, and not make another. Only
    // then does its `decrypt` give back the word.
    await until(second.reach);
    assert.equal(second.decrypt(secret), 'swordfish');
  });

  test('own addresses answer pictures, fetch and the wrong method', async () => {
    const asked: string[] = [];
    const stop = platform.schemes.serve('burrowly-test', ({ method, url }) => {
      asked.push(`${method} ${url}`);
      const body = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="7" height="5"/>');
      // A query or any method but GET gets 405, so the `POST` to `b?c` fails on both counts.
      return method === 'GET' && !url.includes('?')
        ? { status: 200, headers: { 'Content-Type': 'image/svg+xml', 'X-Kind': 'test' }, body }
        : { status: 405 };
    });
    const { page, destroy } = await open('', { x: 0, y: 0, width: 100, height: 100 });
    const seen = await page.runScript(`
      const picture = new Image();
      picture.src = 'burrowly-test://a/B%20c';
      await picture.decode();
      const good = await fetch('burrowly-test://a/b');
      const bad = await fetch('burrowly-test://a/b?c', { method: 'POST', body: 'x' });
      return [picture.width, good.headers.get('x-kind'), (await good.text()).length, bad.status];`);
    // The picture is 7 wide, the body 62 characters long. The address below keeps its `%20`, so
    // the handler gets it as the page wrote it.
    assert.deepEqual(seen, [7, 'test', 62, 405]);
    assert.deepEqual(asked[0], 'GET burrowly-test://a/B%20c');
    stop();
    // With its handler gone the scheme still answers, with 404, so `fetch` doesn't throw.
    assert.equal(await page.runScript('return (await fetch("burrowly-test://a/b")).status'), 404);
    destroy();
  });

  test('a page goes nowhere, sees no bridge, and uses what its script publishes', async () => {
    const { page, destroy } = await open('', { x: 0, y: 0, width: 100, height: 100 });
    const before = await page.runScript('return location.href');
    // Tries a new window and then a new address, and gives both 100 ms to take effect before the
    // address is compared.
    await page.runScript(`
      window.open('file:///etc/hostname');
      setTimeout(() => { location.href = 'file:///etc/hostname'; }, 0);
      await new Promise(done => setTimeout(done, 100));`);
    assert.equal(await page.runScript('return location.href'), before);
    // WebKit's own object for messages to the program is hidden from the page. What remains is the
    // object that the script publishes.
    assert.deepEqual(await page.runScript('return [typeof webkit, Object.keys(contract)]'), [
      'undefined',
      ['argument', 'time', 'ask', 'onHeard'],
    ]);
    const greet = platform.bridge.handle(request<string>()('contract:greet', ownCheck<[]>()), () => {
      throw new Error('Go away.');
    });
    const failure = await page.runScript(
      'return contract.ask("contract:greet").catch(error => [error instanceof Error, error.message])',
    );
    // The page gets a real `Error`, whose message names the method and holds that of the handler.
    assert.deepEqual(failure, [true, "Error invoking remote method 'contract:greet': Error: Go away."]);
    greet();
    destroy();
  });

  test('a page has nothing to ask or to print, and cannot hold up the next one', async () => {
    const { page, destroy } = await open('', { x: 0, y: 0, width: 100, height: 100 });
    const answers = await page.runScript('print(); return [alert("a"), confirm("b"), prompt("c", "d")]');
    // `alert` returns nothing, which arrives here as `null`. The other two answer as if they had
    // been cancelled.
    assert.deepEqual(answers, [null, false, null]);
    await page.runScript('addEventListener("beforeunload", event => event.preventDefault())');
    // Browsers heed `beforeunload` only once somebody has used the page. Without the click the
    // next load would prove nothing.
    clickAt(50, 50);
    await page.loadUrl(page.getUrl());
    destroy();
  });

  test('a page that is not there says so, and the next one loads', async () => {
    const { page, destroy } = await open('', { x: 0, y: 0, width: 100, height: 100 });
    const good = page.getUrl();
    // Listened for before loading, since the event comes while `loadFile` is still running.
    const failed = new Promise<string>(done => page.on('load-failed', ({ url }) => done(url)));
    await assert.rejects(page.loadFile(join(folder, 'missing.html')), /did not load/);
    assert.match(await failed, /missing\.html$/);
    await page.loadUrl(good);
    destroy();
  });

  test('nothing that a page sends ends anything', async () => {
    const { page, destroy } = await open('', { x: 0, y: 0, width: 100, height: 100 });
    platform.schemes.serve('burrowly-noise', () => ({ status: 200 }));
    // If this process ended, another would take its place and much would go on working. So its
    // number is compared at the end.
    const before = windowProcess();
    const noise = new Uint8Array(100 * 1024 * 1024 - 100).fill(65);
    // Just under 100 MiB has to arrive whole: the answer that nobody handles it can only come
    // after that.
    await assert.rejects(rig.people.ask(page, 'contract:noise', noise), /No handler registered/);
    rig.people.tell(page, 'contract:noise', { $: 'record' }, { $: 7 });
    const unseen = platform.windows.create({
      title: 'Unseen',
      kind: 'companion',
      bounds: { width: 10, height: 10 },
      page: { script: 'contract' },
    });
    // Two reasons to have no picture, told apart: first the window was never shown, then it is
    // shown but has loaded nothing.
    await assert.rejects(unseen.page.capture(), /never shown/);
    unseen.showInactive();
    await assert.rejects(unseen.page.capture(), /No page/);
    unseen.destroy();
    // Sends bodies of three kinds, an address and a header of 100,000 characters that must both be
    // refused with 431, a very long line for the console, and events whose JSON breaks off in the
    // middle.
    await page.runScript(`
      const file = new Blob(['x'.repeat(1000)]);
      const form = new FormData();
      form.append('file', file, 'name');
      for (const scheme of ['burrowly-noise', 'burrowly-parcel'])
        for (const body of [file, form, 'text'])
          await fetch(scheme + '://x/asks', { method: 'POST', body }).catch(() => {});
      const long = 'x'.repeat(100_000);
      for (const [address, headers] of [[long, {}], ['', { accept: long }]])
        if ((await fetch('burrowly-noise://x/' + address, { headers })).status !== 431) throw new Error('It passed');
      const line = { level: 3, message: 'x'.repeat(20_000_000), line: 1, source: '' };
      document.dispatchEvent(new CustomEvent('burrowly:console', { detail: JSON.stringify(line) }));
      for (const name of ['burrowly:offer', 'burrowly:console', 'burrowly:offers-wanted'])
        document.dispatchEvent(new CustomEvent(name, { detail: '{"name":' }));
      postMessage('burrowly:portcontract', '*');`);
    const told = new Promise<void>(done => {
      platform.bridge.on(notice('contract:alive', ownCheck<[]>()), () => done());
    });
    // After all that, an ordinary notice must still get through.
    rig.people.tell(page, 'contract:alive');
    await told;
    assert.equal(windowProcess(), before);
    destroy();
  });

  test('nothing is kept for pages that are gone', async () => {
    const { page, destroy } = await open('', { x: 0, y: 0, width: 100, height: 100 });
    const long = 'long '.repeat(50_000);
    // The handler below puts the real function here, so the question stays open until the page is
    // gone.
    let answer = (_: string) => {};
    const asked = new Promise<void>(done =>
      platform.bridge.handle(request<string>()('contract:late', ownCheck<[]>()), () => {
        done();
        return new Promise<string>(resolve => {
          answer = resolve;
        });
      }),
    );
    rig.people.ask(page, 'contract:late');
    await asked;
    // The page is destroyed right after this is sent, so it may never fetch the 250,000
    // characters. The same text is then given as an answer that nobody waits for.
    page.send(push('contract:heard', ownCheck<unknown[]>()), long);
    destroy();
    answer(long);
    const runtime = process.env.XDG_RUNTIME_DIR as string;
    const folders = readdirSync(runtime).filter(name => name.startsWith(`burrowly-exchange-${process.pid}-`));
    // Read anew at each look, while the folders stay the same. A file as large as the text would
    // be one that was left behind.
    const files = () =>
      folders.flatMap(name => readdirSync(join(runtime, name)).map(file => join(runtime, name, file)));
    await until(() => files().every(file => statSync(file).size < long.length));
  });

  test('what a page has heard doesn’t stay in its process', async () => {
    const others = childrenOf(windowProcess(), 'WebKitWeb');
    const { page, destroy } = await open(
      '',
      { x: 0, y: 0, width: 100, height: 100 },
      'companion',
      'listener',
    );
    // The page's group is new, so its process is the one that wasn't there before.
    const [listener] = childrenOf(windowProcess(), 'WebKitWeb').filter(pid => !others.includes(pid));
    const megabytes = () =>
      Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${listener}/status`, 'utf8'))?.[1]) / 1024;
    const before = megabytes();
    const heard = push('contract:heard', ownCheck<unknown[]>());
    // The number and a blank, 10,000 times: 50,000 characters for 1,000 and above, and nearly 89
    // million in all. Kept in the process, they would go far beyond the 30 MB allowed below.
    for (let at = 0; at < 2_000; at++) page.send(heard, `${at} `.repeat(10_000));
    await page.runScript('return 1');
    await until(() => megabytes() < before + 30);
    destroy();
  });

  test('a page whose process ends can be loaded again; pages of other groups live on', async () => {
    const bounds = { x: 0, y: 0, width: 100, height: 100 };
    const webProcesses = () => childrenOf(windowProcess(), 'WebKitWeb');
    // Those of earlier pages may take their time to end.
    const earlier = webProcesses();
    const one = await open('', bounds, 'companion', 'doomed');
    const doomed = webProcesses().find(pid => !earlier.includes(pid)) as number;
    const two = await open('', bounds, 'companion', 'doomed');
    const other = await open('', bounds, 'companion', 'other');
    const gone: string[] = [];
    const both = new Promise<void>(done => {
      // `push` returns the new length, so the promise is kept at the second one. `other` is
      // listened to as well, and would show up in the comparison if it went.
      for (const [name, window] of Object.entries({ one, two, other }))
        window.page.on('process-gone', () => gone.push(name) === 2 && done());
    });
    // A stopped process can't finish the picture, so the request is still open when the process is
    // killed. Reading the clipboard in between gives it time to arrive.
    process.kill(doomed, 'SIGSTOP');
    const picture = one.page.capture();
    await platform.clipboard.readText();
    process.kill(doomed, 'SIGKILL');
    await assert.rejects(picture, /process ended/);
    await both;
    await assert.rejects(one.page.capture(), /No page/);
    // Sorted, because the two may be told in either order.
    assert.deepEqual(gone.sort(), ['one', 'two']);
    assert.equal(await other.page.runScript('return 1'), 1);
    for (const { page } of [one, two]) {
      await page.loadUrl(page.getUrl());
      assert.equal(await page.runScript('return 2'), 2);
    }
    for (const window of [one, two, other]) window.destroy();
  });

  test('a page in a sandbox takes its process along, whatever it does', async () => {
    const earlier = childrenOf(windowProcess(), 'bwrap');
    const bounds = { x: 0, y: 0, width: 10, height: 10 };
    const page = { script: 'contract', sandbox: { megabytes: 200 } };
    const openCaged = async () => {
      const window = platform.windows.create({ title: 'Caged', kind: 'ordinary', bounds, page });
      await window.page.loadUrl('data:text/html,<!doctype html>');
      return window;
    };
    const cages = () => childrenOf(windowProcess(), 'bwrap').filter(pid => !earlier.includes(pid));
    const hanging = await openCaged();
    assert.ok(cages().length > 0);
    const { heldBytes, takenBytes, workMs } = hanging.page.processUse();
    assert.ok(heldBytes > 10_000_000 && takenBytes > heldBytes && workMs > 10, `${takenBytes} ${workMs}`);
    await assert.rejects(hanging.page.runScript("return 'x'.repeat(2e6)"), /too long/);
    // This only ends with the page, and then with an error, which is caught so that it doesn't
    // fail the test as an unhandled one. A page that never returns must still go when its window
    // is destroyed.
    hanging.page.runScript('for (;;);').catch(() => {});
    hanging.destroy();
    await until(() => cages().length === 0);

    // The first fills its memory as fast as it can. The second slows down past 40 pieces of 10 MB
    // to one each half second, so it must be ended without a steep rise as well. Filling the
    // arrays matters, since memory that is never written takes up no room.
    for (const pause of ['', 'if (kept.length > 40) await new Promise(done => setTimeout(done, 500));']) {
      const greedy = await openCaged();
      const gone = new Promise<string>(done => greedy.page.on('process-gone', ({ reason }) => done(reason)));
      greedy.page
        .runScript(`const kept = []; for (;;) { kept.push(new Uint8Array(10e6).fill(1)); ${pause} }`)
        .catch(() => {});
      assert.equal(await gone, 'out of memory');
      greedy.destroy();
    }
  });

  test('many small pages of other people’s may stay while a greedy one ends', async () => {
    const bounds = { x: 0, y: 0, width: 10, height: 10 };
    const page = { script: 'contract', sandbox: { megabytes: 200 } };
    async function openCaged(processGroup: string): Promise<DesktopWindow> {
      const window = platform.windows.create({
        title: 'Caged',
        kind: 'ordinary',
        bounds,
        page: { ...page, processGroup, storage: processGroup },
      });
      await window.page.loadUrl('data:text/html,<!doctype html>');
      return window;
    }
    const small: DesktopWindow[] = [];
    const gone: string[] = [];
    // They all share one group and one storage. The greedy page has its own of both, so its end
    // must take none of them along.
    for (let number = 0; number < 120; number++) {
      const window = await openCaged('small');
      window.page.on('process-gone', ({ reason }) => gone.push(reason));
      small.push(window);
    }
    const greedy = await openCaged('greedy');
    const ended = new Promise<string>(done => greedy.page.on('process-gone', ({ reason }) => done(reason)));
    greedy.page
      .runScript('const kept = []; for (;;) kept.push(new Uint8Array(10e6).fill(1));')
      .catch(() => {});
    assert.equal(await ended, 'out of memory');
    assert.deepEqual(gone, []);
    for (const window of [...small, greedy]) window.destroy();
  });

  test('a page that gets no time doesn’t hang', async () => {
    const bounds = { x: 0, y: 0, width: 10, height: 10 };
    const page = { script: 'contract', sandbox: { megabytes: 200 } };
    async function openCaged(): Promise<DesktopWindow> {
      const window = platform.windows.create({ title: 'Caged', kind: 'ordinary', bounds, page });
      await window.page.loadUrl('data:text/html,<!doctype html>');
      return window;
    }
    // The page's process lies two levels deep: a `bwrap`, another one inside it, and the process
    // below that.
    const caged = () =>
      childrenOf(windowProcess(), 'bwrap')
        .flatMap(pid => childrenOf(pid, 'bwrap'))
        .flatMap(pid => childrenOf(pid, 'WebKitWeb'));
    const earlier = caged();
    const late = await openCaged();
    late.page.on('unresponsive', () => assert.fail('it may only be late'));
    const itsProcess = caged().find(pid => !earlier.includes(pid)) as number;
    // Stopped, it gets no processor time at all, like a page on an overloaded machine. It falls
    // silent before `hanging` does, and still must not be reported by the time that one is, which
    // runs without ever coming back.
    process.kill(itsProcess, 'SIGSTOP');

    const hanging = await openCaged();
    const told = new Promise<void>(done => hanging.page.on('unresponsive', done));
    hanging.page.runScript('for (;;);').catch(() => {});
    await told;
    process.kill(itsProcess, 'SIGCONT');
    for (const window of [late, hanging]) window.destroy();
  });

  test('a page that waits for an answer can end, or lose its process', async () => {
    const asked = request<string>()('contract:never', ownCheck<[]>());
    const bounds = { x: 0, y: 0, width: 100, height: 100 };
    for (const end of ['window', 'process'] as const) {
      const { page, destroy } = await open('', bounds, 'companion', `waits ${end}`);
      const answers: (() => void)[] = [];
      const waits = new Promise<void>(done => {
        // Removes itself at the first question, so the next round can register the same name.
        const stop = platform.bridge.handle(asked, () => {
          stop();
          done();
          return new Promise(resolve => answers.push(() => resolve('late')));
        });
      });
      rig.people.askNow(page, 'contract:never').catch(() => {});
      await waits;
      const before = windowProcess();
      if (end === 'process') {
        const gone = new Promise(done => page.on('process-gone', done));
        // Pages of earlier tests are gone, so this may end all web processes.
        for (const pid of childrenOf(before, 'WebKitWeb')) process.kill(pid, 'SIGKILL');
        await gone;
      }
      destroy();
      // The answer comes when nobody is there to take it. The round trip to the clipboard then
      // gives the window process time to fail over it, before its number is compared.
      for (const answer of answers) answer();
      await platform.clipboard.readText();
      assert.equal(windowProcess(), before);
    }
  });

  test('the last page of a storage takes its network process along', async () => {
    const networks = () => childrenOf(windowProcess(), 'WebKitNetwork').length;
    const bounds = { x: 0, y: 0, width: 100, height: 100 };
    const stays = await open('', bounds, 'companion', 'stays');
    for (let round = 0; round < 5; round++) (await open('', bounds, 'companion', `goes ${round}`)).destroy();
    await until(() => networks() === 1);
    // Gives 1 whether the fetch succeeds or not. What counts is that it comes to an end, so the
    // page that stays still has a network process that answers.
    assert.equal(await stays.page.runScript('return (await fetch(location.href).catch(() => 1)) && 1'), 1);
    stays.destroy();
  });

  test('the window process is killed: every window comes back as it was', async () => {
    const place = { x: 300, y: 250, width: 200, height: 200 };
    const pet = await open('<body style="background: rgb(0, 0, 200)">', place);
    pet.setPosition({ x: 333, y: 111 });
    pet.setInputShape([{ x: 0, y: 0, width: 50, height: 50 }]);
    const hidden = await open('', place);
    hidden.hide();
    await rest(pet);
    // Listened for before the kill, or the event could be missed.
    const back = new Promise<void>(done => pet.page.on('loaded', done));
    process.kill(windowProcess(), 'SIGKILL');
    await back;
    await until(() => pixelAt(340, 300) === '0,0,200');
    assert.deepEqual([pet.getBounds().x, pet.isVisible(), hidden.isVisible()], [333, true, false]);
    // The page was loaded anew, so nothing is left of an earlier script.
    await countClicks(pet);
    // With the window at 333, 111, this is 17, 19 in the page and within the 50 by 50 that take
    // clicks. The point 450, 250 is 117, 139 and lies outside. So only the last click raises the
    // count, to 2.
    clickAt(350, 130);
    await until(async () => (await clicksOn(pet)) === 1);
    clickAt(450, 250);
    clickAt(351, 131);
    await until(async () => (await clicksOn(pet)) === 2);
    pet.destroy();
    hidden.destroy();
  });

  test('however the desktop enlarges its texts, a companion still fits its window', async t => {
    const { client, root, atom } = await xConnection();
    const [resources, text] = [await atom('RESOURCE_MANAGER'), await atom('STRING')];
    // Replaces the whole list of resources on the root window, where programs look up the
    // resolution for texts. 96 is the usual one.
    const setDpi = (dpi: number) =>
      answerTo<void>(reply =>
        client.ChangeProperty(0, root, resources, text, 8, [...Buffer.from(`Xft.dpi: ${dpi}\n`)], reply),
      );
    t.after(() => {
      delete process.env.GDK_DPI_SCALE;
      return setDpi(96);
    });
    const bounds = { x: 0, y: 0, width: 300, height: 300 };
    const windows = [await open('', bounds), await open('', bounds, 'ordinary', 'other')];
    const widths = () => Promise.all(windows.map(({ page }) => page.runScript('return innerWidth')));
    assert.deepEqual([await widths(), platform.displays.textSize()], [[300, 300], 1]);

    // The enlargement is 144 / 96 = 1.5, so an ordinary window of 300 has room for 300 / 1.5 =
    // 200. With a further scale of 0.5 it is 0.75, and 300 / 0.75 = 400. The companion keeps 300
    // in both.
    for (const [dpi, dpiScale, ordinary, textSize] of [
      [144, undefined, 200, 1.5],
      [144, '0.5', 400, 0.75],
    ] as const) {
      await setDpi(dpi);
      if (dpiScale) process.env.GDK_DPI_SCALE = dpiScale;
      const back = Promise.all(windows.map(({ page }) => new Promise<void>(done => page.on('loaded', done))));
      // The new process reads the settings as it starts.
      process.kill(windowProcess(), 'SIGKILL');
      await back;
      assert.deepEqual([await widths(), platform.displays.textSize()], [[300, ordinary], textSize]);
    }
    for (const window of windows) window.destroy();
  });

  test('a digit whose key on the keypad belongs to another program is free above the letters', async t => {
    const { root } = await xConnection();
    const keypad1 = 87;
    await answerTo<void>(answer => {
      // A grab belongs to a connection, so the other program is a second client here. 12 is
      // Control and Alt together, 4 + 8. The server refuses the same keys to any other client as
      // long as this one lives.
      const other = x11.createClient({ shm: false }, error =>
        error ? answer(error, undefined) : other.GrabKey(root, 0, 12, keypad1, 1, 1, answer),
      );
      t.after(() => other.terminate());
    });
    let stopWaiting = () => {};
    const pressed = new Promise<void>(done => {
      stopWaiting = done;
    });
    // Must succeed although one of the two keys for the digit is taken.
    assert.equal(await platform.shortcuts.register('Control+Alt+1', stopWaiting), 'registered');
    xdotool('key', 'ctrl+alt+1');
    await pressed;
    platform.shortcuts.unregister('Control+Alt+1');
  });

  test('every window comes back too where the exchange folder went with the window process', async () => {
    const pet = await open('', { x: 0, y: 0, width: 100, height: 100 });
    const back = new Promise<void>(done => pet.page.on('loaded', done));
    const runtime = process.env.XDG_RUNTIME_DIR as string;
    for (const name of readdirSync(runtime))
      if (name.startsWith(`burrowly-exchange-${process.pid}-`))
        rmSync(join(runtime, name), { recursive: true });
    process.kill(windowProcess(), 'SIGKILL');
    await back;
    const long = 'long '.repeat(50_000);
    // The text is 250,000 characters long. It must reach the bridge, which then finds no handler,
    // so the exchange works again without its old folder.
    await assert.rejects(rig.people.ask(pet.page, 'contract:nobody', long), /No handler registered/);
    pet.destroy();
  });
});

/**
 * Looked up at each call, since tests kill this process and another one with a new number takes
 * its place.
 */
const windowProcess = () => childOf(process.pid, 'gjs');
