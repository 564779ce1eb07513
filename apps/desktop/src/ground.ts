/**
 * What the program stands on: its user data, its log and the desktop. It is there before the domains are loaded, since the
 * window process takes as long to start as they do.
 */
import { chmodSync, mkdirSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setFlagsFromString } from 'node:v8';
import { getActiveLocale } from './active-locale';
import { prepareCaptureProfile, resolveCaptureSessionDir } from './capture-folder';
import { isMissing } from './files';
import { applicationFolder, appVersion, isPackaged, resourcesFolder } from './installation';
import { createLogger } from './log';
import { createPlatform, userDataFolder } from './platform';
import { dropLostTemporaryFolder } from './session-folders';
import { readBackendSwitch } from './startup-backend-policy';
import { neverWaitForTheTerminal } from './terminal';

neverWaitForTheTerminal();
dropLostTemporaryFolder();
// The script that starts the program sets these. This process has begun with them, and others that it starts do without.
for (const name of Object.keys(process.env)) if (name.startsWith('MALLOC_')) delete process.env[name];
// What is busy for a while would leave a hundred megabytes of garbage behind.
for (const flag of ['--heap-growing-percent=40', '--semi-space-growth-factor=1']) setFlagsFromString(flag);

// Whoever has it may join the office, and nothing that this process starts has to.
const { BURROWLY_LAN_TOKEN } = process.env;
export const ownEnvironment = BURROWLY_LAN_TOKEN ? { BURROWLY_LAN_TOKEN } : {};
delete process.env.BURROWLY_LAN_TOKEN;

const name = 'Burrowly';
export const environment = process.env;
export const args = [process.execPath, ...process.argv.slice(2)];
export const requestedBackend = readBackendSwitch(args);
export const captureFolder = resolveCaptureSessionDir(environment, isPackaged);
/** Why the program can't start, as soon as there is a desktop to say it on. */
export let failure: unknown;
export const userData = prepareFolder(
  captureFolder ? prepareCaptureProfile(captureFolder, environment) : userDataFolder(name),
);

export const log = createLogger({
  userDataPath: userData,
  packaged: isPackaged,
  environment,
  openExternally: url => platform.app.openExternally(url),
});
export const platform = createPlatform({
  name,
  version: appVersion,
  packaged: isPackaged,
  application: applicationFolder,
  resources: resourcesFolder,
  icon: join(applicationFolder, 'assets', 'app-icon.png'),
  userData,
  displayBackend: requestedBackend === 'x11' || requestedBackend === 'wayland' ? requestedBackend : undefined,
  language: getActiveLocale,
  ownEnvironment,
  log,
});

export const other =
  failure === undefined
    ? await platform.app.claimSingleInstance(args).catch(error => {
        failure = error;
      })
    : undefined;
// Whoever waits for it hears why it fails.
if (!other?.answers) platform.app.whenReady().catch(() => {});

/** Private, and by its real path: installers compare paths to keep pets inside it. */
function prepareFolder(path: string): string {
  try {
    mkdirSync(path, { recursive: true, mode: 0o700 });
    // It may have been there before.
    chmodSync(path, 0o700);
    assureRoom(path);
    return realpathSync(path);
  } catch (error) {
    failure = error;
    return path;
  }
}

/** On a full disk the program would run, but no pet could be seen, and nothing that people set would last. */
function assureRoom(folder: string): void {
  const trial = join(folder, 'room');
  try {
    writeFileSync(trial, Buffer.alloc(1024 * 1024));
  } catch (error) {
    // The program on another computer with the same home starts, too, and has taken it away.
    if (!isMissing(error)) throw error;
  } finally {
    rmSync(trial, { force: true });
  }
}
