import assert from 'node:assert/strict';
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { childOf, menuOpens, pixelAt, until, xdotool } from '../src/platform/gtk/test-rig';
import { closeXConnection } from '../src/platform/gtk/x-connection';
import { createHome, type Home } from './program';

/** What a program prints, or nothing when it has nothing to say. */
function output(program: string, ...args: string[]): string {
  try {
    return execFileSync(program, args, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim();
  } catch {
    return '';
  }
}

const activeWindow = () => output('xdotool', 'getactivewindow');
/** Found once: the search fails whenever another window closes meanwhile. */
let petWindow = '';

/** The pet's, as the display server has it. At the top of the screen, its window is wider: its words go beside it there. */
function place(): { x: number; y: number } {
  // It may rest with an empty edge of its window beyond the screen.
  const numbers = output('xdotool', 'getwindowgeometry', '--shell', petWindow).matchAll(/=(-?\d+)/g);
  const [, x = Number.NaN, y = Number.NaN, width = 0, height = 0] = [...numbers].map(match =>
    Number(match[1]),
  );
  return { x: x + (width - 340) / 2, y: y + height - 420 };
}

/** Its chest, which every animation keeps in place, beside an empty edge of its window. */
function isPetPainted(): boolean {
  const { x, y } = place();
  // It is drawn beside all screens first. And it may have come to rest partly beyond an edge.
  return x > -170 && pixelAt(x + 170, y + 350) !== pixelAt(x + (x < 0 ? 335 : 5), Math.max(0, y + 5));
}

/** At a point of the pet's window. */
const pointAt = (dx: number, dy: number) => {
  const { x, y } = place();
  xdotool('mousemove', `${x + dx}`, `${y + dy}`);
};

const stored = (home: Home) => JSON.parse(readFileSync(join(home.userData, 'burrowly-state.json'), 'utf8'));
const preferences = (home: Home) => stored(home).preferences;

/** The program saves a place when the pet has come to rest there. */
async function rested(): Promise<{ x: number; y: number }> {
  let now = place();
  await until(() => {
    now = place();
    const { position } = stored(home).defaultPet;
    return position?.x === now.x && position.y === now.y;
  });
  return now;
}

const slowestFlickMs = 100;

const home = createHome();
let typing: ReturnType<typeof spawn>;
let pid = 0;

before(async () => {
  typing = spawn('xterm', ['-geometry', '60x20+50+50'], { stdio: 'ignore' });
  await until(() => activeWindow() !== '');
  const said = await home.launch().says('Burrowly desktop shell ready.');
  pid = Number(/startup begin .* pid=(\d+)/.exec(said)?.[1]);
  await until(() => {
    petWindow = output('xdotool', 'search', '--name', 'Burrowly — Default Pet');
    return petWindow !== '';
  });
  await until(isPetPainted);
});
after(async () => {
  closeXConnection();
  typing.kill();
  await home.remove();
});

test('the pet stands in the corner, in no list of windows, and leaves the keyboard alone', () => {
  assert.deepEqual(place(), { x: 1556, y: 636 });
  assert.match(output('xprop', '-id', petWindow, '_NET_WM_STATE'), /SKIP_TASKBAR.*SKIP_PAGER/);
  const active = activeWindow();
  pointAt(170, 314);
  xdotool('click', '1');
  assert.equal(activeWindow(), active);
});

test('clicks beside the pet reach the window below, clicks on it do not', async () => {
  const below = spawn('xev', ['-geometry', '400x500+1500+560', '-event', 'button'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  let clicks = '';
  below.stdout.setEncoding('utf8').on('data', text => {
    clicks += text;
  });
  await until(() => output('xdotool', 'search', '--onlyvisible', '--name', 'Event Tester') !== '');
  const pressed = () => [...clicks.matchAll(/ButtonPress event.*?button (\d)/gs)].map(match => match[1]);
  pointAt(170, 314);
  xdotool('click', '1');
  pointAt(10, 10);
  xdotool('click', '2');
  await until(() => pressed().length > 0);
  assert.deepEqual(pressed(), ['2']);
  below.kill();
});

test('the pet follows the hand, flies off when it is flung, and comes to rest on the screen', async () => {
  const start = place();
  pointAt(170, 314);
  xdotool('mousedown', '1');
  for (let step = 0; step < 10; step++) xdotool('mousemove_relative', '--', '-20', '-10');
  await until(() => place().x === start.x - 200);
  assert.equal(place().y, start.y - 100);
  let [letGo, way] = [0, -1];
  await until(async () => {
    const { x } = place();
    way = x > 500 ? -1 : 1;
    letGo = x + 200 * way;
    // One command, so that the flick is as quick as a hand's.
    const step = ['mousemove_relative', '--', `${40 * way}`, '0', 'sleep', '0.008'];
    const begunAt = Date.now();
    xdotool(...Array<string[]>(5).fill(step).flat(), 'mouseup', '1');
    if (Date.now() - begunAt < slowestFlickMs) return true;
    // The machine was too busy for that, and the pet may only have been put down.
    await rested();
    pointAt(170, 314);
    xdotool('mousedown', '1');
    return false;
  });
  await until(() => (place().x - letGo) * way > 0);
  const { x, y } = await rested();
  // Its frame stands in the middle of the window. As it flew off, up to a fifth of that was empty on each side.
  assert.ok(x >= -127 && x <= 1920 - 213 && y >= -267 && y <= 1080 - 392, `${x}, ${y}`);
});

test('a right click changes the pet', async () => {
  // From a corner the menu would open under the pointer, and the keys begin at whatever lies there.
  await until(async () => {
    pointAt(170, 314);
    xdotool(...'mousedown 1 mousemove 960 500 sleep 0.3 mouseup 1'.split(' '));
    // A hand that isn't quite still gives it a little push.
    return Math.abs((await rested()).x - 790) < 100;
  });
  pointAt(170, 314);
  xdotool('click', '3');
  await menuOpens();
  // From below, since plugins add lines at the top.
  const keys = ['Up', 'Up', 'Up', 'Up', 'Right', 'Down', 'Down', 'Down', 'Return'];
  for (const key of keys) xdotool('key', key, 'sleep', '0.05');
  await until(() => preferences(home).petScale !== 0.75);
  assert.deepEqual([preferences(home).petScale, preferences(home).hudScale], [1, 1.4]);
});

test('a pet whose page dies comes back by itself', async () => {
  // That of a window closed a moment ago may still be ending.
  const pageProcesses = (): string[] =>
    output('pgrep', '-P', `${childOf(pid, 'gjs')}`, 'WebKitWeb').match(/\d+/g) ?? [];
  const killed = pageProcesses();
  spawnSync('kill', ['-KILL', ...killed]);
  await until(() => pageProcesses().some(one => !killed.includes(one)));
  await until(isPetPainted);
});
