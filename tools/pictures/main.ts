/**
 * `npm run pictures`: takes the README's pictures of the running program, on a desktop of its own. With `-- control-center` or
 * `-- pets-at-work` it takes one of them.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import sharp from 'sharp';
import { askCaptureSession } from '../../apps/desktop/e2e/program';
import { version } from '../../apps/desktop/package.json';
import { ensureSystemPackages, ensureTestPackages, root, runTool } from '../setup.mjs';
import { startVirtualDesktop } from '../virtual-desktop';
import { drawWallpaper, terminalColor } from './wallpaper';

/** For screens with small dots. */
const scale = 2;
/**
 * Sizes and places in this file are unscaled. What goes to the X server is multiplied by `scale`,
 * so the screen is 1760 by 960 pixels.
 */
const size = { width: 880, height: 480 };
/**
 * Shared by the wallpaper, which draws a frame around this place, and by xterm, which is put into
 * it.
 */
const terminal = { left: 40, top: 56, width: 468, height: 262 };
const seconds = 19;
const framesASecond = 12;
/** Until both pets stand there, on a busy machine too. */
const settlesMs = 15_000;
/** Of the pets that come with the sources: who works beside Quillby. */
const colleague = 'coral';

const pictures = join(root, 'docs', 'pictures');
const command = join(root, 'packages/cli/dist/index.js');

await ensureTestPackages();
await ensureSystemPackages(['ffmpeg', 'feh']);
// The agents run the built command line program, so the build comes first. If it fails, `runTool`
// ends this process before a desktop is started.
runTool('build');
mkdirSync(pictures, { recursive: true });

const desktop = await startVirtualDesktop({ width: size.width * scale, height: size.height * scale });
const folder = mkdtempSync(join(tmpdir(), 'burrowly-pictures-'));
/**
 * The program and the agents all get this environment, so they meet through files in the temporary
 * folder, apart from a Burrowly that is already running on this machine.
 */
const env: NodeJS.ProcessEnv = {
  ...desktop.env,
  GDK_SCALE: `${scale}`,
  BURROWLY_CAPTURE_SESSION_DIR: folder,
  BURROWLY_DISCOVERY_FILE: join(folder, 'ipc.json'),
};
const ask = (method: string, params = {}) => askCaptureSession(folder, method, params);
try {
  // Wallpaper and profile have to be in place before the program starts, as it finds its pets and
  // preferences there.
  await hangWallpaper();
  dressPets();
  const program = start(folder, join(root, 'tools/run.sh'));
  while (!(await ask('shot', { path: join(folder, 'pet.png') }).catch(() => undefined))?.ok) await sleep(200);
  // Each name skips the other picture, so no argument, or an unknown one, takes both.
  const only = process.argv[2];
  if (only !== 'control-center') await film();
  if (only !== 'pets-at-work') await photographControlCenter();
  program.kill();
  await new Promise(resolve => program.once('exit', resolve));
} finally {
  // The desktop goes first because its programs use the folder. The retries allow for some that
  // are still ending.
  await desktop.stop();
  rmSync(folder, { recursive: true, maxRetries: 9 });
}

/**
 * With `--pdeathsig` the kernel sends SIGTERM to the child when its parent dies, even if that
 * crashes before `finally`. `setpriv` replaces itself with the program, so `kill` on the returned
 * process reaches the program.
 */
function start(cwd: string, program: string, ...args: string[]): ChildProcess {
  return spawn('setpriv', ['--pdeathsig', 'TERM', program, ...args], { env, cwd, stdio: 'ignore' });
}

async function hangWallpaper(): Promise<void> {
  const wallpaper = join(folder, 'wallpaper.png');
  writeFileSync(wallpaper, await drawWallpaper(size.width, size.height, terminal, scale));
  execFileSync('feh', ['--no-fehbg', '--bg-center', wallpaper], { env });

  // The terminal's frame is on the wallpaper.
  const settings = join(env.HOME as string, '.config/openbox');
  mkdirSync(settings, { recursive: true });
  writeFileSync(
    join(settings, 'rc.xml'),
    `<openbox_config xmlns="http://openbox.org/3.4/rc"><theme><keepBorder>no</keepBorder></theme><applications>
      <application class="Terminal"><decor>no</decor></application>
    </applications></openbox_config>`,
  );
  // Openbox is already running, so it has to be told to read the new file. The class `Terminal` in
  // there must match the one given to xterm.
  execFileSync('openbox', ['--reconfigure'], { env });
}

/** As on any day: no outfit goes by the date, and nothing is new. */
function dressPets(): void {
  const profile = join(folder, 'profile');
  cpSync(join(root, 'packages/sample-pets', colleague), join(profile, 'pets', colleague), {
    recursive: true,
  });
  // Name and description are taken from the pet's own file, so the state can't disagree with it.
  // The id has to be the name of its folder.
  const { displayName, description } = JSON.parse(
    readFileSync(join(profile, 'pets', colleague, 'pet.json'), 'utf8'),
  );
  const pet = { id: colleague, displayName, description, builtIn: false, installed: true };
  const preferences = {
    petWardrobePreferences: { builtin: { outfit: 'default' } },
    lastSeenWhatsNewVersion: version,
  };
  const state = { version: 1, preferences, pets: { installed: [pet] } };
  writeFileSync(join(profile, 'burrowly-state.json'), JSON.stringify(state));
}

/** Its folder's name stands in the pet's bubble while there are others. */
function startAgent(project: string, run: (...command: string[]) => string[], ...args: string[]): void {
  const cwd = join(folder, project);
  mkdirSync(cwd);
  const agent = run(process.execPath, join(import.meta.dirname, 'agent.mjs'), command, ...args);
  // It ends with this process.
  start(cwd, ...(agent as [string, ...string[]])).unref();
}

async function film(): Promise<void> {
  startAgent('guide', (...agent) => agent, colleague);
  await sleep(settlesMs);
  // Takes hold of whatever stands at the first place, so both places depend on where the pet
  // appears and on `size`.
  carry([686, 365], [730, 392]);

  const look = ['-fa', 'DejaVu Sans Mono', '-fs', `${10 * scale}`, '-bg', terminalColor, '-fg', '#e8ecec'];
  // Columns and rows, then pixels: 54x15+80+112. A change to the font, the border or `terminal`
  // needs new columns and rows to fill the frame.
  const place = `54x15+${terminal.left * scale}+${terminal.top * scale}`;
  startAgent('lighthouse', (...agent) => [
    ...['xterm', ...look, '-b', '8', '-bw', '0', '-class', 'Terminal', '-geometry', place],
    ...['-e', ...agent],
  ]);
  // With `--sync`, xdotool waits for the window to be visible, so the film doesn't begin without
  // it.
  hands('search', '--sync', '--onlyvisible', '--class', '^Terminal$');

  const area = `${size.width * scale}x${size.height * scale}`;
  const screen = ['-f', 'x11grab', '-draw_mouse', '0', '-framerate', `${framesASecond}`, '-video_size', area];
  const frame = join(folder, 'frame-%04d.png');
  const options = { env, stdio: 'ignore' } as const;
  // Blocks this process for the whole film. The agents play on, being processes of their own.
  execFileSync('ffmpeg', [...screen, '-i', `${env.DISPLAY}`, '-t', `${seconds}`, frame], options);

  // The numbers are padded to four digits, so sorting by name is sorting by time. The filter
  // leaves out the other pictures in the folder.
  const frames = readdirSync(folder)
    .filter(name => name.startsWith('frame-'))
    .sort()
    .map(name => join(folder, name));
  // One delay per frame: 1000 / 12 is rounded to 83 ms, so 228 frames play for about 18.9 s.
  const delay = frames.map(() => Math.round(1000 / framesASecond));
  const { size: bytes } = await sharp(frames, { join: { animated: true } })
    .webp({ quality: 75, effort: 2, delay, loop: 0 })
    .toFile(join(pictures, 'pets-at-work.webp'));
  console.log(`${frames.length} frames, ${Math.round(bytes / 1024)} KiB`);
}

/** In a steady hand: what moves as it lets go is thrown. */
function carry(from: readonly [number, number], to: readonly [number, number]): void {
  const [x, y, toX, toY] = [...from, ...to].map(place => `${place * scale}`) as [
    string,
    string,
    string,
    string,
  ];
  hands('mousemove', x, y, 'sleep', '0.3', 'mousedown', '1', 'sleep', '0.3', 'mousemove', toX, toY);
  // The X server keeps the button down between the two calls. Afterwards the pointer goes to the
  // corner, away from the pet.
  hands('sleep', '0.8', 'mouseup', '1', 'mousemove', '0', '0');
}

function hands(...actions: string[]): void {
  execFileSync('xdotool', actions, { env, stdio: 'ignore' });
}

async function photographControlCenter(): Promise<void> {
  await ask('control-center.open', { route: 'pets', width: 1100, height: 720 });
  await sleep(settlesMs);
  const path = join(folder, 'control-center.png');
  // Asks the program for this window by name, whereas the film is grabbed from the screen.
  await ask('shot', { window: 'control-center', path });
  await sharp(path).webp({ quality: 80 }).toFile(join(pictures, 'control-center.webp'));
}
