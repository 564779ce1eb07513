/** Window managers that tile windows would tile the pet too, frame it, or give it a strip of the screen. */
import assert from 'node:assert/strict';
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { startVirtualDesktop } from '../../../tools/virtual-desktop';
import { until } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

/**
 * Each test points process.env to its own virtual desktop, so the values from before are put back
 * at the end.
 */
const environment = { ...process.env };
after(() => Object.assign(process.env, environment));

for (const [name = '', ...options] of [
  ['i3', '-c', '/dev/null'],
  ['dwm'],
  ['awesome'],
  ['bspwm', '-c', '/bin/true'],
])
  test(`${name} lets the pet stand where it likes, take the keyboard for a chat, and hide from a locked screen`, async t => {
    // Comes without a window manager, because an X screen accepts only one and the test starts its
    // own.
    const desktop = await startVirtualDesktop({ width: 1000, height: 800, windowManager: false });
    Object.assign(process.env, desktop.env);
    const home = createHome();
    const others: ChildProcess[] = [];
    // The program goes first and the desktop last, as the others still need its display.
    t.after(async () => {
      await home.remove();
      for (const other of others) other.kill();
      await desktop.stop();
    });
    const run = (program: string, ...args: string[]) => {
      const other = spawn(program, args, { stdio: 'ignore' });
      others.push(other);
      return other;
    };
    const ask = (program: string, ...args: string[]) => execFileSync(program, args, { encoding: 'utf8' });
    // The id is printed in hex, and Number understands it: 0x1400007 gives 20971527. Without an
    // active window there may be no id, which counts as 0.
    const active = () => Number(/0x\w+/.exec(ask('xprop', '-root', '_NET_ACTIVE_WINDOW'))?.[0] ?? 0);
    /** Corner and size. */
    const placeOf = (window: number) => ask('xdotool', 'getwindowgeometry', `${window}`).replace(/.*\n/, '');

    run(name, ...options);
    // xprop prints an equals sign only for a property that is set, so this waits until the window
    // manager has announced itself.
    await until(() => ask('xprop', '-root', '_NET_SUPPORTED').includes('='));
    run('xterm');
    await until(() => active() !== 0);
    const terminal = active();
    // Measured while the terminal is alone. If the pet were tiled or got a strip of the screen,
    // the terminal would have to shrink, and the comparison below would notice.
    const whole = placeOf(terminal);

    const session = join(home.path, 'session');
    process.env.BURROWLY_CAPTURE_SESSION_DIR = session;
    const program = home.launch();
    await program.says('load file complete');
    const pet = Number(ask('xdotool', 'search', '--sync', '--onlyvisible', '--name', 'Default Pet'));
    assert.match(placeOf(pet), /340x420/);
    assert.equal(placeOf(terminal), whole);

    // Asks the X server who has the keyboard, and not the window manager, whose active window
    // needn't be the pet.
    const owner = () => Number(ask('xdotool', 'getwindowfocus', '-f'));
    await until(async () => (await askCaptureSession(session, 'chat.panel', { state: 'compact' })).ok);
    await until(() => owner() === pet);
    // As short as a touchpad's tap.
    ask('xdotool', ...'mousemove 300 200 click 1'.split(' '));
    // The click lands beside the pet, and the keyboard has to leave it again.
    await until(() => owner() !== pet);

    const isSeen = () => ask('xwininfo', '-id', `${pet}`).includes('IsViewable');
    // Without --nofork the locker would go on in another process, and kill would not end the lock.
    const lock = run('i3lock', '--nofork');
    // The window still exists while it is hidden, so its map state is asked for and not its
    // presence.
    await until(() => !isSeen());
    lock.kill();
    await until(isSeen);
  });
