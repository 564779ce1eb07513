/*
 * Runs the desktop program in a home of its own and checks on the real screen that each agent's
 * pet keeps to the terminal its agent runs in. Two pets are installed first, because the terminals
 * start their agents with the ids of these pets. The windows are then found by title and their
 * frames compared, before and after the terminals move. At last one agent and one terminal are
 * killed, and their pets must go. The list of terminals is shared: the test relies on its order,
 * and the cleanup kills whatever is in it.
 */
import assert from 'node:assert/strict';
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { cpSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { readDiscoveryFile } from '@burrowly/client';
import type { Rect } from '../src/platform';
import { until } from '../src/platform/gtk/test-rig';
import { askProgram, createHome, type Program } from './program';

const home = createHome();
const terminals: ChildProcess[] = [];
let program: Program;

before(async () => {
  program = home.launch();
  await program.says('Burrowly desktop shell ready.');
  for (const [id, outfit] of [
    ['fern', 'summer'],
    ['moss', 'weekend'],
  ] as const) {
    const folder = join(home.path, 'pets', id);
    const pet = { id, displayName: id, description: id, spritesheetPath: 'spritesheet.webp' };
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, 'pet.json'), JSON.stringify({ ...pet, spriteVersionNumber: 2 }));
    // The picture is borrowed from the program's own outfits and copied under the name that
    // pet.json gives.
    const atlas = join(import.meta.dirname, '../assets/default-pet-outfits', `${outfit}.webp`);
    cpSync(atlas, join(folder, 'spritesheet.webp'));
    assert.deepEqual(await askProgram('pets.install-local', { path: folder, kind: 'folder' }), {
      ok: true,
      petId: id,
      displayName: id,
      installed: true,
    });
  }
});

after(async () => {
  for (const terminal of terminals) terminal.kill();
  await home.remove();
  assert.equal(readDiscoveryFile(), undefined);
});

/** A terminal in which an agent has just begun its session. */
function openTerminal(title: string, geometry: string, petId: string): void {
  const cli = join(import.meta.dirname, '../../../packages/cli/dist/index.js');
  const agent = [process.execPath, cli, 'mcp', '--pet', petId];
  // What follows `-e` is the command to run, so it has to come last.
  terminals.push(
    spawn('xterm', ['-title', title, '-geometry', geometry, '-e', ...agent], { stdio: 'ignore' }),
  );
}

const xdotool = (...args: string[]) =>
  execFileSync('xdotool', args, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] });

/** By its title; nothing where no such window can be seen. */
function frameOf(title: string): Rect | undefined {
  try {
    // The anchors keep a title from matching others that merely contain it. If nothing is found
    // the tool fails, which throws and ends in the catch below.
    const id = xdotool('search', '--onlyvisible', '--name', `^${title}$`).trim();
    const told = xdotool('getwindowgeometry', '--shell', id);
    // A figure that is not told becomes NaN. Every comparison with it is false, so the pet then
    // counts as not inside.
    const read = (name: string) => Number(new RegExp(`^${name}=(.*)$`, 'm').exec(told)?.[1]);
    return { x: read('X'), y: read('Y'), width: read('WIDTH'), height: read('HEIGHT') };
  } catch {
    return undefined;
  }
}

/**
 * A terminal that is smaller than a pet's window holds it by the middle of its lower edge. At the right one the window reaches
 * beyond it by what is empty beside the pet.
 */
function isInside(pet: Rect | undefined, terminal: Rect | undefined): boolean {
  if (!pet || !terminal) return false;
  // The tool counts the title bar twice.
  const titleBar = 50;
  const [right, down] = [pet.x - terminal.x, pet.y - terminal.y];
  // The room left over, negative where the terminal is smaller. A pet 300 wide on a terminal 200
  // wide leaves -100, so `right` may be from -55 to 55; on one 800 wide, from -5 to 605.
  const [width, height] = [terminal.width - pet.width, terminal.height - pet.height];
  return (
    right >= Math.min(0, width / 2) - 5 &&
    right <= Math.max(width, width / 2) + pet.width / 3 + 5 &&
    down >= Math.min(0, height) - titleBar &&
    down <= height + 5
  );
}

test('each agent has a pet in its terminal, as long as it lives', async () => {
  openTerminal('one', '100x40+20+20', 'fern');
  // So small that its own pet hides it, which must not count as covered.
  openTerminal('two', '40x15+900+100', 'moss');
  const isHome = (pet: string, terminal: string) => isInside(frameOf(`Burrowly — ${pet}`), frameOf(terminal));
  await until(() => isHome('fern', 'one') && isHome('moss', 'two'));

  const move = (title: string, x: number, y: number) =>
    xdotool('search', '--onlyvisible', '--name', `^${title}$`, 'windowmove', String(x), String(y));
  move('one', 700, 400);
  move('two', 100, 300);
  // The pets were at home before the move too, so without this the next wait could pass on the old
  // places. The limits lie between old and new: 20 to 700, and 900 to 100.
  const hasMoved = () => frameOf('one')!.x > 600 && frameOf('two')!.x < 200;
  await until(() => hasMoved() && isHome('fern', 'one') && isHome('moss', 'two'));

  const [first, second] = terminals as [ChildProcess, ChildProcess];
  // The agent is the child of its xterm, as that runs it directly.
  const agent = Number(execFileSync('ps', ['--ppid', String(first.pid), '-o', 'pid=']));
  // The two end differently: this agent is killed outright and cannot say goodbye, the other loses
  // its terminal.
  process.kill(agent, 'SIGKILL');
  second.kill();
  await until(() => !frameOf('Burrowly — fern') && !frameOf('Burrowly — moss'));
  // The default pet must remain, which shows that the program still runs and has only dropped the
  // agents' pets.
  assert.ok(frameOf('Burrowly — Default Pet'));
});
