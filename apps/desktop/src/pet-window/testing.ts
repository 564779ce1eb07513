/** Pet windows for tests of their owners: all real, on a desktop in memory or on a real one. */
import type { TestContext } from 'node:test';
import type { PetOwners } from '../app';
import { createTestAppState, type TestAppState } from '../app/testing';
import { createTestLog } from '../log/testing';
import { createMotion } from '../motion';
import type { Platform, Rect } from '../platform';
import { createFakePlatform, type FakeOptions } from '../platform/testing';
import type { LayerShell } from '../wayland';
import { createPetWindows, type PetWindowDeps } from './create-pet-windows';

/** The first three are what the default pet's menu offers besides. */
type Options = Pick<PetWindowDeps, 'chat' | 'getTalk' | 'getPlugins'> & {
  owners?: PetOwners;
  layerShell?: LayerShell;
  settingsChanged?(): void;
  mayAppear?(): boolean;
  arePetsPaused?(): boolean;
  /** In which all pets are. */
  terminal?: Rect;
};

/** `stored` is the state file at the start. The windows close with the test. */
export function createTestPetWindows(
  t: Pick<TestContext, 'after'>,
  options: Pick<FakeOptions, 'displays' | 'application' | 'displayBackend'> &
    Options & { stored?: unknown } = {},
) {
  const { displays, application, displayBackend, stored, ...others } = options;
  const appState = createTestAppState({ stored });
  const { platform, desktop } = createFakePlatform({
    userData: appState.userDataPath,
    ...(displays && { displays }),
    ...(application && { application }),
    ...(displayBackend && { displayBackend }),
  });
  return { desktop, ...createPetWindowsOn(t, platform, appState, others) };
}

/** Where the windows keep their files, and find their pictures, is for the platform to say. */
export function createPetWindowsOn(
  t: { after(stop: () => void): void },
  platform: Platform,
  appState: TestAppState,
  {
    owners = {},
    layerShell,
    settingsChanged,
    mayAppear,
    arePetsPaused = () => false,
    terminal,
    ...company
  }: Options = {},
) {
  t.after(() => {
    for (const window of platform.windows.all()) window.destroy();
  });
  const { state } = appState;
  const { log, lines, messages } = createTestLog();
  const motion = createMotion({
    displays: platform.displays,
    log,
    preferences: () => state.getAppStateSnapshot().preferences,
    getEffectiveConfinementBounds: () => terminal,
    mayPetsWalk: () => !arePetsPaused(),
  });
  const opened: unknown[] = [];
  const petWindows = createPetWindows({
    platform,
    log,
    motion,
    state,
    layerShell,
    owners,
    openControlCenter: async target => void opened.push(target),
    ...(settingsChanged && { settingsChanged }),
    ...(mayAppear && { mayAppear }),
    arePetsPaused,
    isFocusActionAvailable: () => false,
    ...company,
  });
  return { ...appState, platform, motion, petWindows, log, lines, messages, opened };
}
