import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { isProcessAlive, type Point } from '../src/platform';
import { until } from '../src/platform/gtk/test-rig';
import { startWaylandDesktop, type WaylandDesktop } from '../src/platform/gtk/test-sway';
import { createHome, type Home, type Program } from './program';

let desktop: WaylandDesktop;
let home: Home;
let program: Program;
let pid = 0;

before(async () => {
  desktop = await startWaylandDesktop({ monitors: 2 });
  Object.assign(process.env, desktop.env, { BURROWLY_NATIVE_WAYLAND: '1' });
  home = createHome();
  await start();
});
after(async () => {
  await home?.remove();
  await desktop?.stop();
});

async function start(): Promise<void> {
  program = home.launch();
  const output = await program.says('Burrowly desktop shell ready.');
  pid = Number(/startup begin .* pid=(\d+)/.exec(output)?.[1]);
}

const helper = () =>
  Number(
    execFileSync('pgrep', ['--parent', `${pid}`, '--full', 'burrowly-wayland-helper'], { encoding: 'utf8' }),
  );

const saved = (): Point | undefined =>
  JSON.parse(readFileSync(join(home.userData, 'burrowly-state.json'), 'utf8')).defaultPet.position;

/** Where the program has put the pet's window at its start. */
async function firstPlace(): Promise<Point> {
  const [, x, y] = /surface adopted .*?x=(-?\d+) y=(-?\d+)/.exec(await program.says('surface adopted')) ?? [];
  return { x: Number(x), y: Number(y) };
}

/** On its chest, which every animation keeps in place. */
const pointAtPet = ({ x, y }: Point) => desktop.pointer.move(x + 170, y + 350);

const timesSaid = async (text: string) => (await program.says('')).split(text).length - 1;

/** Clicks until the pet feels it, then carries it along. Answers where its window is in the hand at last. */
async function carry(from: Point, way: Point): Promise<Point> {
  const clicked = 'name="pet:clicked"';
  const before = await timesSaid(clicked);
  await until(async () => {
    pointAtPet(from);
    desktop.pointer.hold();
    desktop.pointer.letGo();
    // One that is felt late must not count as the next one.
    for (let look = 0; look < 50 && (await timesSaid(clicked)) === before; look++) await sleep(100);
    return (await timesSaid(clicked)) > before;
  });
  desktop.pointer.hold();
  for (let step = 1; step <= 10; step++)
    pointAtPet({ x: from.x + (way.x * step) / 10, y: from.y + (way.y * step) / 10 });
  desktop.pointer.letGo();
  return { x: from.x + way.x, y: from.y + way.y };
}

const isSavedAt = ({ x, y }: Point) => saved()?.x === x && saved()?.y === y;

test('the pet follows the hand, also after its helper was killed, and whole to the next monitor', async () => {
  await program.says('load file complete');
  const first = await carry(await firstPlace(), { x: -300, y: -200 });
  await until(() => isSavedAt(first));

  process.kill(helper(), 'SIGKILL');
  await until(async () => (await timesSaid('frame streaming attached')) === 2);
  const second = await carry(first, { x: -100, y: 50 });
  await until(() => isSavedAt(second));

  // In the hand it is cut off there, and the pointer is a little beyond the edge.
  const { y } = await carry(second, { x: 1450 - second.x, y: 0 });
  // Only the pet itself has to stand on the other monitor, not all of its window.
  const third = { x: 1494, y };
  await until(() => isSavedAt(third));

  desktop.tell('output HEADLESS-2 resolution 1600x900');
  const fourth = await carry(third, { x: 100, y: -20 });
  await until(() => isSavedAt(fourth));

  // The monitor on which it stands goes to the left of the other one.
  desktop.tell('output HEADLESS-1 position 1600 0');
  desktop.tell('output HEADLESS-2 position 0 0');
  const last = await carry(fourth, { x: 200, y: -50 });
  await until(() => isSavedAt(last));
});

test('a killed program leaves neither helper nor socket, and the next one has the pet where it was', async () => {
  const left = helper();
  const place = saved();
  process.kill(pid, 'SIGKILL');
  await until(() => !isProcessAlive(left));
  await start();
  assert.deepEqual(await firstPlace(), place);
  await program.says('helper surface ready');
  const files = readdirSync(process.env.XDG_RUNTIME_DIR as string);
  assert.deepEqual(
    files.filter(name => name.startsWith('burrowly-wayland')),
    [],
  );
});
