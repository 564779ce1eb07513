/** For tests in which people use a pet on a real desktop. */
import type { TestContext } from 'node:test';
import { fileURLToPath } from 'node:url';
import { createTestAppState } from '../../src/app/testing';
import { createPetWindowsOn } from '../../src/pet-window/testing';
import type { Platform } from '../../src/platform';
import { startRig } from '../../src/platform/gtk/test-rig';

export async function startPetRig(t: TestContext, owners?: Parameters<typeof createPetWindowsOn>[3]) {
  const rig = await startRig();
  const appState = createTestAppState();
  const { app, ...others } = rig.platform;
  const application = fileURLToPath(new URL('../..', import.meta.url));
  const paths = { ...app.paths, application, userData: appState.userDataPath };
  const platform: Platform = { ...others, app: { ...app, paths } };
  const test = createPetWindowsOn(t, platform, appState, owners);
  t.after(rig.stop);
  return { ...test, people: rig.people };
}
