/** Pet windows for tests of their owners: all real, on a desktop in memory. */
import type { TestContext } from 'node:test';
import { createTestAppState } from '../app/testing';
import { createTestLog } from '../log/testing';
import { createMotion } from '../motion';
import { createFakePlatform, type FakeOptions } from '../platform/testing';
import { createPetWindows } from './create-pet-windows';
import type { PetOwners } from './refresh';

/** `stored` is the state file at the start. The windows close with the test. */
export function createTestPetWindows(
  t: TestContext,
  options: Pick<FakeOptions, 'displays' | 'application'> & {
    stored?: unknown;
    owners?: Partial<PetOwners>;
  } = {},
) {
  const { displays, application, stored, owners } = options;
  const { state, userDataPath, addPetFiles } = createTestAppState({ stored });
  const { platform, desktop } = createFakePlatform({
    userData: userDataPath,
    ...(displays && { displays }),
    ...(application && { application }),
  });
  t.after(() => {
    for (const window of platform.windows.all()) window.destroy();
  });
  const { log, lines, messages } = createTestLog();
  const motion = createMotion({
    displays: platform.displays,
    log,
    preferences: () => state.getAppStateSnapshot().preferences,
    getEffectiveConfinementBounds: () => undefined,
  });
  const opened: unknown[] = [];
  const petWindows = createPetWindows({
    platform,
    log,
    motion,
    state,
    owners: {
      refreshDefaultPetContent() {},
      refreshAgentPetContent() {},
      refreshPinnedPetContent() {},
      ...owners,
    },
    openControlCenter: async target => void opened.push(target),
    canOpenControlCenter: () => true,
    isFocusActionAvailable: () => false,
  });
  return {
    platform,
    desktop,
    motion,
    state,
    petWindows,
    userDataPath,
    addPetFiles,
    log,
    lines,
    messages,
    opened,
  };
}
