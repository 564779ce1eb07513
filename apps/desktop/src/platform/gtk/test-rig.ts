/** A real platform for tests, and hands for the real desktop it stands on. */
import { type ChildProcess, execFile, execFileSync, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { build } from 'esbuild';
import { notice, push } from '../../../protocol/bridge';
import { ownCheck } from '../../../protocol/check';
import { newUserData } from '../../files/testing';
import type { Log } from '../../log';
import type { Rig } from '../contract';
import type { DesktopWindow, MenuItem, Page, Platform } from '../platform';
import { createGtkPlatform } from '.';
import { answerTo, numbers, viewable, xConnection } from './x-connection';

/**
 * Three folders up from here is `apps/desktop`, which holds `dist` and `pages`.
 */
const program = fileURLToPath(new URL('../../..', import.meta.url));
const run = promisify(execFile);
const anything = ownCheck<unknown[]>();

/**
 * The first output is the service's "ready", so its name is on the bus once this resolves.
 */
async function startPowerService(): Promise<ChildProcess> {
  const script = fileURLToPath(new URL('test-power.js', import.meta.url));
  const service = spawn('gjs', ['-m', script], { stdio: ['pipe', 'pipe', 'inherit'] });
  await once(service.stdout, 'data');
  return service;
}

/** Warnings and errors of the driver are shown; a test that causes them on purpose hands in its own log. */
const loud: Log = { debug() {}, info() {}, warn: console.warn, error: console.error };

/**
 * Makes a program folder of its own from the built `dist` and adds the page that the contract's
 * tests talk to. `remove` deletes just that folder; the platform has to be ended separately.
 */
export async function startPlatform(log: Log = loud): Promise<{ platform: Platform; remove(): void }> {
  const application = mkdtempSync(join(tmpdir(), 'burrowly-program-'));
  cpSync(join(program, 'dist'), join(application, 'dist'), { recursive: true });
  await build({
    entryPoints: [join(program, 'pages', 'contract.ts')],
    outdir: join(application, 'dist', 'pages'),
    bundle: true,
    format: 'iife',
    target: 'safari17',
  });
  // Tests have one bus, on which they play the system's services as well.
  process.env.DBUS_SYSTEM_BUS_ADDRESS ??= process.env.DBUS_SESSION_BUS_ADDRESS;
  const platform = createGtkPlatform(
    { name: 'Burrowly', version: '0', packaged: false, application, userData: newUserData(), log },
    code => {
      // Throwing stops the code that wanted to exit, just as a real exit would, while the test's
      // process lives on.
      throw new Ended(code);
    },
  );
  await platform.app.whenReady();
  return { platform, remove: () => rmSync(application, { recursive: true, force: true }) };
}

/**
 * A class of its own, so that `end` can tell a wished exit from a real failure.
 */
class Ended extends Error {
  constructor(readonly exitCode: number) {
    super(`The program ended with exit code ${exitCode}`);
  }
}

/** Lets the platform end as the program would, without ending the test. */
export function end(platform: Platform): void {
  try {
    platform.app.exit(0);
  } catch (error) {
    if (!(error instanceof Ended)) throw error;
  }
}

/**
 * Joins the platform with everything a person could do to it: pages are reached through the
 * bridge, the desktop through xdotool, xrandr and X messages. Log functions that are handed in
 * replace the loud ones one by one.
 */
export async function startRig(log: Partial<Log> = {}): Promise<Rig> {
  const { platform, remove } = await startPlatform({ ...loud, ...log });
  let power: ChildProcess | undefined;
  // Who waits for which question. Answers may come in any order, and the number leads each to its
  // own asker.
  const outcomes = new Map<number, (outcome: { value?: unknown; failure?: string }) => void>();
  let lastAsk = 0;
  platform.bridge.on(notice('contract:outcome', anything), (_, ...[number, outcome]) =>
    outcomes.get(number as number)?.(outcome as { value?: unknown }),
  );

  const askBy =
    (way: 'ask' | 'ask-now') =>
    async (page: Page, channel: string, ...params: unknown[]) => {
      const number = ++lastAsk;
      page.send(push(`contract:${way}`, anything), number, channel, params);
      // Nothing is awaited between sending and this entry, so an answer that arrives as a later
      // event finds its asker.
      const { value, failure } = await new Promise<{ value?: unknown; failure?: string }>(resolve =>
        outcomes.set(number, resolve),
      );
      // A failure travels as text and becomes an error again here, so a test can expect a
      // rejection.
      if (failure !== undefined) throw new Error(failure);
      return value;
    };

  return {
    platform,
    people: {
      ask: askBy('ask'),
      askNow: askBy('ask-now'),
      tell: (page, channel, ...params) => page.send(push('contract:tell', anything), channel, params),
      // Resolves with the first echo from this very page; those of other pages are passed over and
      // the listener stays until then.
      heard: page =>
        new Promise(resolve => {
          const stop = platform.bridge.on(notice('contract:echo', anything), (sender: Page, ...params) => {
            if (sender !== page) return;
            stop();
            resolve(params);
          });
        }),
      keep: async (page, text) => void (await page.runScript(`localStorage.kept = ${JSON.stringify(text)}`)),
      kept: async page => (await page.runScript('return localStorage.kept')) as string | undefined,
      reaches: async (page, url) =>
        (await page.runScript(
          `return fetch(${JSON.stringify(url)}).then(() => true, () => false)`,
        )) as boolean,
      // The script never finishes, so nobody waits for it, and the error when its page goes away
      // is swallowed.
      hang: page => void page.runScript('for (;;);').catch(() => {}),
      fastest: pages =>
        Promise.race(
          pages.map(async page => {
            // Even a hidden page has its first timers in time.
            const round = 'await new Promise(done => setTimeout(done, 50));';
            // Forty rounds of 50 ms take at least two seconds, enough for a slowed page to fall
            // behind the others.
            await page.runScript(round.repeat(40));
            return page;
          }),
        ),
      // Returns before the window has moved, since its id has to be fetched first; a test has to
      // wait for the effect.
      moveWindow: (window, { x, y }) =>
        void window.nativeId().then(id => xdotool('windowmove', `${id}`, `${x}`, `${y}`)),
      closeWindow: window => void window.nativeId().then(id => askToClose(id as number)),
      movePointer: ({ x, y }) => xdotool('mousemove', `${x}`, `${y}`),
      // One call does all four steps, so nothing else of this process comes between press and
      // release.
      drag: (from, to) =>
        xdotool(
          ...['mousemove', `${from.x}`, `${from.y}`, 'mousedown', '1'],
          ...['mousemove', `${to.x}`, `${to.y}`, 'mouseup', '1'],
        ),
      resizeDisplay({ width, height }) {
        const mode = `${width}x${height}`;
        const output = platform.displays.primary().id;
        // The server only changes to sizes that it has heard of. The numbers behind them mean nothing to it.
        const timing = [width, width, width, width, height, height, height, height].map(String);
        // For 1280x720 the list is searched for `1280x720 `, where the space keeps a longer height
        // such as 7200 from matching. A mode that is already listed isn't made again.
        if (!execFileSync('xrandr', { encoding: 'utf8' }).includes(`${mode} `)) {
          execFileSync('xrandr', ['--newmode', mode, '60', ...timing]);
          execFileSync('xrandr', ['--addmode', output, mode]);
        }
        execFileSync('xrandr', ['--output', output, '--mode', mode]);
      },
      async chooseMenu(items, ...labels) {
        // Keys pressed before the menu is there would go to whatever has the keyboard.
        await menuOpens();
        xdotool('key', ...(labels.length > 0 ? keysTo(items, labels) : ['Escape']));
      },
      async chooseTray(...labels) {
        // Resolves when the panel has chosen and ended, and rejects if the tray menu lacks a
        // label.
        await run('gjs', ['-m', fileURLToPath(new URL('test-panel.js', import.meta.url)), ...labels]);
      },
      async answerBox(answer) {
        const box = await windowOfType('_NET_WM_WINDOW_TYPE_DIALOG');
        // To be seen isn't enough: the key goes to the active window, so the box must be that one
        // first.
        await until(async () => (await numbers(await rootWindow(), '_NET_ACTIVE_WINDOW'))[0] === box);
        xdotool('key', answer === 'default' ? 'Return' : 'Escape');
      },
      // `Control+Shift+P` becomes `ctrl+shift+p`, as xdotool names the keys.
      pressShortcut: accelerator => xdotool('key', accelerator.replace('Control', 'ctrl').toLowerCase()),
      async changeBattery(battery) {
        // Started by the first change and kept for later ones, so a test that never asks for a
        // battery has no power service.
        power ??= await startPowerService();
        const { percent, isPluggedIn } = battery;
        power.stdin?.write(
          `${JSON.stringify({ IsPresent: true, Percentage: percent, OnBattery: !isPluggedIn })}\n`,
        );
        // Waits for "changed", which is printed after the signals were sent. At 30 percent and
        // unplugged, the line before says `Percentage` 30 and `OnBattery` true.
        await once(power.stdout as Readable, 'data');
      },
      fill: async (page, colour) => {
        const [red, green, blue, alpha = 255] = colour;
        // CSS wants alpha from 0 to 1, so 51 of 255 becomes 0.2, and a colour without alpha is
        // opaque.
        const background = `rgba(${red}, ${green}, ${blue}, ${alpha / 255})`;
        await page.runScript(`
          document.body.style.background = '${background}';
          window.felt ??= ['mousemove', 'mousedown', 'mouseup'].reduce((felt, type, at) => {
            const name = ['move', 'press', 'release'][at];
            addEventListener(type, event => felt.push(name + ' ' + event.clientX + ',' + event.clientY));
            return felt;
          }, []);`);
      },
      // Gives entries such as `press 10,20`, in the page's own coordinates. The list exists once
      // `fill` has run there, and filling again adds no second listeners.
      felt: async ({ page }) => (await page.runScript('return felt')) as string[],
      colourAt: async ({ x, y }) => pixelAt(x, y),
      rest,
    },
    async stop() {
      power?.kill();
      // The platform ends before its program folder is deleted from under it.
      end(platform);
      remove();
    },
  };
}

/**
 * Blocks this process until xdotool is done, so the program under test can't react in between.
 */
export function xdotool(...args: string[]): void {
  execFileSync('xdotool', args);
}

/** Whether a window of that title can be seen. */
export function isOpen(title: string): boolean {
  try {
    // xdotool fails when it finds no window, which here just means no.
    return execFileSync('xdotool', ['search', '--onlyvisible', '--name', title]).length > 0;
  } catch {
    return false;
  }
}

/** Holds a button down for as long as people do, while the program goes on. */
export const clickSlowly = (x: number, y: number, button: number) =>
  run('xdotool', ['mousemove', x, y, 'mousedown', button, 'sleep', 0.1, 'mouseup', button].map(String));

/** The processes of that name that another one has started. */
export function childrenOf(parent: number, name: string): number[] {
  // It fails where there are none.
  const { stdout } = spawnSync('ps', ['-o', 'pid=,comm=', '--ppid', `${parent}`], { encoding: 'utf8' });
  // Each line has the number before the name, and parsing stops at the first character that isn't
  // a digit: ` 4242 sway` gives 4242.
  return stdout
    .split('\n')
    .filter(line => line.includes(name))
    .map(line => Number.parseInt(line, 10));
}

/**
 * For tests that can't go on without the child: it throws rather than giving undefined, and takes
 * the first of several.
 */
export function childOf(parent: number, name: string): number {
  const [child] = childrenOf(parent, name);
  if (child === undefined) throw new Error(`${parent} has no ${name}`);
  return child;
}

/** A colour on the screen, as `red,green,blue`. */
export function pixelAt(x: number, y: number): string {
  // ImageMagick counts channels from 0 to 1. Adding .5 before cutting off rounds to the nearest
  // whole: 0.5 gives 127.5, then 128.
  const format = '%[fx:int(255*r+.5)],%[fx:int(255*g+.5)],%[fx:int(255*b+.5)]';
  const crop = `1x1+${x}+${y}`;
  return execFileSync('import', ['-window', 'root', '-crop', crop, '-format', format, 'info:-'], {
    encoding: 'utf8',
  }).trim();
}

/** Nothing has moved it for a while. */
export function rest(window: DesktopWindow): Promise<void> {
  // Each move starts the 300 ms again, and a window that doesn't move at all resolves after the
  // first 300.
  return new Promise(resolve => {
    const done = () => {
      stop();
      resolve();
    };
    let timer = setTimeout(done, 300);
    const stop = window.on('move', () => {
      clearTimeout(timer);
      timer = setTimeout(done, 300);
    });
  });
}

/** Waits for what must come true some time; gives up when it plainly doesn't. */
export async function until(isTrue: () => Promise<boolean> | boolean): Promise<void> {
  // Checks at least once, then every 20 ms or so for up to a minute. A check that rejects ends the
  // waiting at once, so it has to turn expected failures into false.
  for (const end = Date.now() + 60_000; !(await isTrue()); await sleep(20))
    if (Date.now() > end) throw new Error(`It never came true: ${isTrue}`);
}

const rootWindow = async () => (await xConnection()).root;

/**
 * The window is asked, not killed, so its program may still object. The data are no timestamp and
 * 2, the mark of a pager that acts for the user.
 */
const askToClose = (window: number) => askManager(window, '_NET_CLOSE_WINDOW', 0, 2);

/** Another program's window wants to be above the others as well. */
export const keepAbove = async (window: number) =>
  askManager(window, '_NET_WM_STATE', 1, await (await xConnection()).atom('_NET_WM_STATE_ABOVE'), 0, 1);

async function askManager(window: number, message: string, ...data: number[]): Promise<void> {
  // Such wishes go to the root window, where the window manager listens, and name the window they
  // are about inside the message.
  const { client, root, atom } = await xConnection();
  const type = await atom(message);
  await answerTo<void>(reply => client.SendClientMessage(root, window, type, 32, data, reply));
}

/** Waits for a window of that type to be seen, wherever the window manager has put it. */
async function windowOfType(type: string): Promise<number> {
  const { root, atom } = await xConnection();
  const wanted = await atom(type);
  let found: number | undefined;
  // Each round searches the whole tree anew from the root, as the window may appear or get a new
  // parent between two looks.
  await until(async () => {
    found = await findWindow(root, wanted);
    return found !== undefined;
  });
  return found as number;
}

/**
 * Shared by tests that open a menu and then steer it by keys.
 */
export const menuOpens = () => windowOfType('_NET_WM_WINDOW_TYPE_POPUP_MENU');

async function findWindow(parent: number, type: number): Promise<number | undefined> {
  const { client } = await xConnection();
  const { children } = await answerTo<{ children: number[] }>(reply => client.QueryTree(parent, reply));
  // Goes depth first, since a window manager may put a program's window inside a frame of its own.
  // Each child has its own `try`, so one that vanishes doesn't end the search among its siblings.
  for (const child of children)
    try {
      const { mapState } = await answerTo<{ mapState: number }>(reply =>
        client.GetWindowAttributes(child, reply),
      );
      // Nothing inside a window that isn't shown can be seen either, so the whole branch is left
      // out.
      if (mapState !== viewable) continue;
      if ((await numbers(child, '_NET_WM_WINDOW_TYPE')).includes(type)) return child;
      const inner = await findWindow(child, type);
      if (inner !== undefined) return inner;
    } catch {
      // It closed meanwhile.
    }
  return undefined;
}

/** The keys that lead to an item. Separators and disabled items are skipped; a submenu opens on its first item. */
function keysTo(items: readonly MenuItem[], [label, ...inner]: string[], isOpenedByKey = false): string[] {
  // An item that says nothing of `enabled` counts as enabled.
  const choosable = items.filter(item => item.kind !== 'separator' && item.enabled !== false);
  const at = choosable.findIndex(item => item.kind !== 'separator' && item.label === label);
  const item = choosable[at];
  if (!item || item.kind === 'separator') throw new Error(`The menu has no ${label}`);
  // A menu opened by pointer has nothing selected, so the first Down reaches item 0, and item 2
  // takes three. A submenu opened by key already stands on item 0, and item 2 takes two.
  const down = Array<string>(isOpenedByKey ? at : at + 1).fill('Down');
  // Right enters the submenu, and the remaining labels are sought there in the same way. The first
  // item of a submenu under the second item gives Down, Down, Right, Return.
  return inner.length > 0
    ? [...down, 'Right', ...keysTo(item.submenu ?? [], inner, true)]
    : [...down, 'Return'];
}
