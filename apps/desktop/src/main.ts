/** Puts the program together: the one file that knows every domain. */

import { chmodSync, closeSync, mkdirSync, realpathSync } from 'node:fs';
import { join } from 'node:path';
import { createAgents } from './agents';
import { createAppState, createShell, type PetOwners, type Services } from './app';
import { createCaptureSession, prepareCaptureProfile, resolveCaptureSessionDir } from './capture';
import { createControlCenter } from './control-center';
import { createDefaultPet, createPinnedPets } from './default-pet';
import { applicationFolder, appVersion, isPackaged } from './installation';
import { createInstalls } from './installs';
import { createIntegrations } from './integrations';
import { createLogger } from './log';
import { createMotion, createPetDisplayCoordinator } from './motion';
import { createPetWindows } from './pet-window';
import { createPlatform, userDataFolder } from './platform';
import { createPluginService } from './plugins';
import { readOzonePlatformSwitch } from './startup-backend-policy';
import { neverWaitForTheTerminal } from './terminal';

neverWaitForTheTerminal();
// These were for the memory of this process alone, and it has read them.
for (const name of Object.keys(process.env)) if (name.startsWith('MALLOC_')) delete process.env[name];

const name = 'Burrowly';
const args = [process.execPath, ...process.argv.slice(2)];
const requestedOzonePlatform = readOzonePlatformSwitch(args);
const captureFolder = resolveCaptureSessionDir(process.env, isPackaged);
/** Why the program can't start, as soon as there is a desktop to say it on. */
let failure: unknown;
const userData = prepareFolder(
  captureFolder ? prepareCaptureProfile(captureFolder, process.env) : userDataFolder(name),
);

const log = createLogger({
  userDataPath: userData,
  packaged: isPackaged,
  environment: process.env,
  openExternally: url => platform.app.openExternally(url),
});
const platform = createPlatform({
  name,
  version: appVersion,
  packaged: isPackaged,
  application: applicationFolder,
  icon: join(applicationFolder, 'assets', 'app-icon.png'),
  userData,
  displayBackend:
    requestedOzonePlatform === 'x11' || requestedOzonePlatform === 'wayland'
      ? requestedOzonePlatform
      : undefined,
  log,
});

// A second launch ends by itself, since nothing of it runs; the first has got its arguments.
const isFirst =
  failure !== undefined ||
  (await platform.app.claimSingleInstance(args).catch(error => {
    failure = error;
    return true;
  }));
if (isFirst) start();

function start(): void {
  const state = createAppState({
    userDataPath: userData,
    appVersion,
    log,
  });
  const services: Services = {};
  const shell = createShell({
    platform,
    log,
    state,
    services,
    environment: process.env,
    args,
    requestedOzonePlatform,
    throwaway: captureFolder !== undefined,
    failure,
  });

  const motion = createMotion({
    displays: platform.displays,
    log,
    preferences: () => state.getAppStateSnapshot().preferences,
    getEffectiveConfinementBounds: petHandle => agents.getEffectiveConfinementBounds(petHandle),
  });
  const petOwners: PetOwners = {};
  const petWindows = createPetWindows({
    platform,
    log,
    motion,
    state,
    owners: petOwners,
    canOpenControlCenter: () => true,
    openControlCenter: async target => controlCenter.openControlCenterWindowTarget(target),
    isFocusActionAvailable: () => agents.isFocusActionAvailable(),
  });
  const defaultPet = createDefaultPet({ state, log, motion, petWindows, ...shell });
  const pinnedPets = createPinnedPets({
    state,
    log,
    motion,
    petWindows,
    broadcastDashboardRefresh: () => controlCenter.broadcastDashboardRefresh(),
  });
  const installs = createInstalls({
    state,
    application: platform.app,
    environment: process.env,
    petInstalled(petId) {
      petWindows.refreshPetWindowsForPetId(petId, 'install');
      controlCenter.broadcastDashboardRefresh();
    },
  });
  const agents = createAgents({ platform, log, state, motion, petWindows, defaultPet, installs, ...shell });
  const plugins = createPluginService({
    platform,
    log,
    state,
    userDataPath: userData,
    defaultPet,
    getControlCenterWindow: () => controlCenter.getControlCenterWindow(),
    pluginsChanged() {
      controlCenter.broadcastPluginRecordsRefresh();
      controlCenter.broadcastDashboardRefresh();
    },
  });
  const controlCenter = createControlCenter({
    platform,
    log,
    environment: process.env,
    state,
    shell,
    installs,
    motion,
    petWindows,
    defaultPet,
    pinnedPets,
    agents,
    integrations: createIntegrations({
      log,
      state,
      userDataPath: userData,
      home: platform.app.paths.home,
      environment: process.env,
    }),
    plugins,
  });
  petOwners.default = defaultPet;
  petOwners.agent = agents.pets;
  petOwners.pinned = pinnedPets;
  services.petOwners = petOwners;
  services.installs = installs;
  services.defaultPet = defaultPet;
  services.pinnedPets = pinnedPets;
  services.agents = agents;
  services.plugins = plugins;
  services.controlCenter = controlCenter;
  services.petDisplays = createPetDisplayCoordinator({
    ...platform,
    owners: petOwners,
    recoverDefaultPetMouseInterop: defaultPet.recoverDefaultPetMouseInterop,
  });

  if (captureFolder)
    services.capture = createCaptureSession({
      sessionDir: captureFolder,
      platform,
      log,
      state,
      defaultPet,
      controlCenter,
      ...petWindows,
      ...installs,
    });

  // A fault in one corner shall not take the pets off the desktop.
  process.on('uncaughtException', error => log.error('app', 'unexpected error', error));
  // However the program ends, short of a kill.
  process.on('exit', exitCode => {
    state.flushActivity();
    log.info('app', 'ended', { exitCode });
    log.flush();
    // Node.js now restores its terminal, and crashes when that is gone. What is closed it leaves alone.
    for (const stream of [0, 1, 2]) closeSync(stream);
  });
  shell.installAppLifecycle();
  void shell.startUp();
}

/** Private, and by its real path: installers compare paths to keep pets inside it. */
function prepareFolder(path: string): string {
  try {
    mkdirSync(path, { recursive: true, mode: 0o700 });
    // It may have been there before.
    chmodSync(path, 0o700);
    return realpathSync(path);
  } catch (error) {
    failure = error;
    return path;
  }
}
