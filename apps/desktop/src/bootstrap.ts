/**
 * The program's first step. The display backend follows from the command line, so where that names the wrong one, a new
 * process with better arguments takes over before anything else has happened in this one.
 */
import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process';
import { isDisplayThere } from './display-socket';
import { isPackaged } from './installation';
import {
  type BootstrapHandoffMessage,
  planLinuxBackendBootstrap,
  selectReplacementProcessMode,
  superviseReplacement,
  waitForReplacementBootstrap,
} from './startup-backend-policy';
import { explainWhatIsMissing, notify } from './system-needs';

const [executable, script, ...ownArgs] = process.argv as [string, string, ...string[]];

const complaint = process.platform === 'linux' ? await explainWhatIsMissing() : undefined;
if (complaint) {
  console.error(complaint);
  // Nobody reads that where a file manager has started the program.
  if (!process.stderr.isTTY && (await isDisplayThere(process.env, undefined))) notify(complaint);
  process.exit(1);
}

try {
  const plan = planLinuxBackendBootstrap(process.platform, [executable, ...ownArgs], process.env);
  if (plan.action === 'relaunch') process.exit(await handOver(plan.args.slice(1)));
  const { other } = await import('./ground');
  // What is loaded from here on, the window process starts beside it.
  if (!other) (await import('./main')).start();
  // A second launch ends by itself, since nothing of it runs.
  else if (other.answers) console.log('Burrowly is already running.');
  else void (await import('./other-instance')).tellOfOther(other.where);
  await tellParent({ type: 'burrowly-bootstrap-ready' });
} catch (error) {
  console.error(
    'Burrowly startup bootstrap failed; refusing to start with an unintended Linux display backend.',
    error,
  );
  const message = error instanceof Error ? error.message : String(error);
  await tellParent({ type: 'burrowly-bootstrap-failed', message }).catch(failure =>
    console.error('Could not notify the original process about replacement startup failure.', failure),
  );
  process.exit(1);
}

/** Answers the exit code of this process, which stays only to watch a replacement in a developer's terminal. */
async function handOver(args: string[]): Promise<number> {
  const isDetached = selectReplacementProcessMode(isPackaged) === 'detached';
  const child = startReplacement(args, isDetached);
  await waitForReplacementBootstrap(child, () => child.kill());
  if (child.connected) child.disconnect();
  if (!isDetached) return superviseReplacement(child, process);
  child.unref();
  return 0;
}

function startReplacement(args: string[], isDetached: boolean): ChildProcess {
  const output = isDetached ? 'ignore' : 'inherit';
  const options: SpawnOptions = { detached: isDetached, stdio: ['ignore', output, output, 'ipc'] };
  // An image brings its own Node.js and script.
  const image = isPackaged && process.env.APPIMAGE;
  if (image) return spawn(image, args, options);
  return spawn(executable, [...process.execArgv, script, ...args], options);
}

function tellParent(message: BootstrapHandoffMessage): Promise<void> {
  return new Promise((resolve, reject) => {
    if (!process.send) return resolve();
    process.send(message, undefined, undefined, error => (error ? reject(error) : resolve()));
  });
}
