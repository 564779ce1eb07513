/** For tests in which people use a pet on a real desktop. */
import type { TestContext } from 'node:test';
import { fileURLToPath } from 'node:url';
import { createTestAppState } from '../../src/app/testing';
import { createPetWindowsOn } from '../../src/pet-window/testing';
import type { DesktopWindow, Platform } from '../../src/platform';
import { startRig, until } from '../../src/platform/gtk/test-rig';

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

/** Another program, for people who turn away from the pet. It has the keyboard. */
export async function openEditor({ windows }: Pick<Platform, 'windows'>): Promise<DesktopWindow> {
  const editor = windows.create({
    title: 'Editor',
    kind: 'ordinary',
    bounds: { x: 20, y: 20, width: 200, height: 200 },
    page: { script: 'contract' },
  });
  editor.show();
  await until(() => editor.isFocused());
  return editor;
}
