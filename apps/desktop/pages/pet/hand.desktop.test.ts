/** What people do to a pet with their hands, in the windows that owners get. */
import { after, before, type TestContext, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { createTestAppState } from '../../src/app/testing';
import { setLocaleFromPreference } from '../../src/i18n';
import { createPetWindowsOn } from '../../src/pet-window/testing';
import type { Platform } from '../../src/platform';
import type { Rig } from '../../src/platform/contract';
import { startRig, until, xdotool } from '../../src/platform/gtk/test-rig';

const place = { x: 600, y: 300 };

let rig: Rig;
before(async () => {
  rig = await startRig();
});
after(() => rig.stop());

async function openPet(t: TestContext) {
  const appState = createTestAppState();
  const { app, ...others } = rig.platform;
  const application = fileURLToPath(new URL('../..', import.meta.url));
  const paths = { ...app.paths, application, userData: appState.userDataPath };
  const platform: Platform = { ...others, app: { ...app, paths } };
  const refresh = () => petWindows.loadDefaultPetContent(window, { paused: false });
  const test = createPetWindowsOn(t, platform, appState, { owners: { refreshDefaultPetContent: refresh } });
  const { petWindows } = test;
  const window = petWindows.createDefaultPetWindow({
    position: place,
    content: { paused: false },
    onPositionChanged() {},
    onHideRequested() {},
    onWindowCloseRequested() {},
  });
  const run = (code: string) => window.page.runScript(code);
  await until(() => window.page.getUrl() !== '' && !window.page.isLoading());
  window.showInactive();
  return { ...test, window, run, refresh };
}

test('what people type on a pet outlives its size, outfit, language and buttons', async t => {
  const { state, petWindows, run, refresh } = await openPet(t);
  t.after(() => setLocaleFromPreference('en', ''));
  await run(`
    const draft = document.createElement('textarea');
    draft.style = 'position: fixed; z-index: 9; inset: auto 80px 0; height: 60px; pointer-events: auto';
    document.body.append(draft);`);
  xdotool('mousemove', `${place.x + 170}`, `${place.y + 390}`, 'click', '1');
  await until(() => run('return document.activeElement.localName === "textarea"') as Promise<boolean>);
  const type = (text: string) => xdotool('type', text);
  const typed = async (text: string) => {
    await until(async () => (await run('return document.querySelector("textarea").value')) === text);
  };
  type('Dear');
  await typed('Dear');

  state.updatePreferences({ petScale: 1.25, showChatButton: true });
  setLocaleFromPreference('ja', '');
  refresh();
  const shown = (test: string) => until(() => run(`return ${test}`) as Promise<boolean>);
  await shown('document.querySelector(".sprite").getBoundingClientRect().height === 260');
  await shown('document.querySelector("[data-burrowly-companion-launcher]") !== null');
  await shown('document.documentElement.lang === "ja"');
  await petWindows.wardrobe.updatePetWardrobe('builtin', { outfit: 'pajamas' });
  await shown('getComputedStyle(document.querySelector(".sprite")).backgroundImage.includes("pajamas")');
  type(' pet');
  await typed('Dear pet');
});
