/** What people do to a pet with their hands, in the windows that owners get. */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { type TestContext, test } from 'node:test';
import { defaultPetPanelState, petHitTest } from '../../protocol/pet-page';
import { createTestPetOwner } from '../../src/app/testing';
import { setLocaleFromPreference } from '../../src/i18n';
import { isOpen, until, xdotool } from '../../src/platform/gtk/test-rig';
import { startPetRig } from './testing';

/**
 * In pixels of the screen. The tests add offsets to it, so 170 and 330 put the pointer at 770,
 * 630.
 */
const place = { x: 600, y: 300 };

/**
 * Answers only once the page has loaded and has reported the pointer on the pet, so that a test
 * can use the mouse at once.
 */
async function openPet(t: TestContext) {
  // It names `petWindows` and `window` before they are declared, which works only because it runs
  // later. A call before both are set would throw.
  const refresh = () => petWindows.loadDefaultPetContent(window, { paused: false });
  const test = await startPetRig(t, { owners: { default: createTestPetOwner({ refresh }) } });
  const { petWindows, platform } = test;
  const window = petWindows.createDefaultPetWindow({
    position: place,
    content: { paused: false },
    onPositionChanged() {},
    onHideRequested() {},
    onWindowCloseRequested() {},
  });
  const run = (code: string) => window.page.runScript(code);
  // A window that has not begun to load isn't loading either, so the address is asked for as well.
  await until(() => window.page.getUrl() !== '' && !window.page.isLoading());
  window.showInactive();
  // It is on its way to the screen until its page feels the pointer.
  let isFelt = false;
  platform.bridge.on(petHitTest, (_, isOnPet, _why) => {
    // Once true it stays true, though the next try first takes the pointer off the pet again.
    isFelt ||= isOnPet;
  });
  await until(() => {
    // Each try starts away from the pet, since a pointer that already stands at its goal would not
    // move, and the page would feel nothing.
    xdotool('mousemove', '10', '10', 'mousemove', `${place.x + 170}`, `${place.y + 330}`);
    return isFelt;
  });
  return { ...test, window, run, refresh };
}

test('what people type on a pet outlives its size, outfit, language and buttons', async t => {
  const { state, petWindows, window, run, refresh } = await openPet(t);
  // The language holds for the whole process, so it is set back even if the test fails.
  t.after(() => setLocaleFromPreference('en', ''));
  window.page.keep(defaultPetPanelState, { type: 'panel-state', sequence: 1, state: 'compact-chat' });
  window.focus();
  // Keys go to whatever window has the focus, so nothing is typed before the page has it.
  await until(() => run('return document.hasFocus()') as Promise<boolean>);
  const type = (text: string) => xdotool('type', text);
  const typed = async (text: string) => {
    await until(async () => (await run('return document.querySelector("textarea").value')) === text);
  };
  type('Dear');
  // All of the first word has to be there before anything changes, or late letters would blur what
  // the test shows.
  await typed('Dear');

  state.updatePreferences({ petScale: 1.25, showChatButton: true });
  setLocaleFromPreference('ja', '');
  refresh();
  // Each of the three changes is awaited by what the page shows of it, before the outfit changes
  // too.
  const shown = (test: string) => until(() => run(`return ${test}`) as Promise<boolean>);
  await shown('document.querySelector(".sprite").getBoundingClientRect().height === 260');
  await shown('document.querySelector("[data-burrowly-companion-launcher]") !== null');
  await shown('document.documentElement.lang === "ja"');
  await petWindows.wardrobe.updatePetWardrobe('builtin', { outfit: 'pajamas' });
  await shown('getComputedStyle(document.querySelector(".sprite")).backgroundImage.includes("pajamas")');
  // Nothing focuses the window or the field again. The words can only end as "Dear pet" if text,
  // focus and caret have all outlived the changes.
  type(' pet');
  await typed('Dear pet');
});

test('clicks pass where nothing is seen, close to the pet and beside its bubble', async t => {
  const { petWindows, window, run } = await openPet(t);
  const pressed: string[] = [];
  // A window of another program around the same place, from 580, 280 to 980, 780, prints each
  // button event that reaches it. What the pet's window lets through is heard there.
  const below = spawn('xev', ['-geometry', `400x500+${place.x - 20}+${place.y - 20}`, '-event', 'button'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  t.after(() => below.kill());
  const heard = createInterface({ input: below.stdout });
  heard.on('line', line => {
    // A line with "button 3," adds "3". Press and release both print one, so a button may stand in
    // the list twice, and the test only asks whether it is there.
    const [, button] = /button (\d),/.exec(line) ?? [];
    if (button) pressed.push(button);
  });
  await until(() => isOpen('Event Tester'));
  const click = (x: number, y: number, button: number) =>
    xdotool('mousemove', `${place.x + x}`, `${place.y + y}`, 'click', `${button}`);

  petWindows.loadDefaultPetContent(window, { paused: false, display: { message: 'Hello' } });
  await until(() => run('return document.querySelector(".bubble") !== null') as Promise<boolean>);
  // The middle of the bubble, counted from the corner of the stage and in whole pixels, as `click`
  // wants it.
  const bubble = (await run(`
    const { x, y, width, height } = document.querySelector('.bubble').getBoundingClientRect();
    const stage = document.querySelector('.stage').getBoundingClientRect();
    return [x + width / 2 - stage.x, y + height / 2 - stage.y].map(Math.round)`)) as number[];
  // Until its atlas is read, the pet takes the whole place around it.
  await until(() => {
    click(85, 400, 2);
    return pressed.includes('2');
  });
  // Each button stands for one question: 1 falls on the pet and on its bubble and must not come
  // through, while 3 falls beside the bubble, at its height, and must. As 3 is clicked last,
  // waiting for it gives a stray 1 time to show up before the check.
  click(170, 330, 1);
  click(bubble[0]!, bubble[1]!, 1);
  click(10, bubble[1]!, 3);
  await until(() => pressed.includes('3'));
  assert.ok(!pressed.includes('1'), pressed.join());
});

test('the pet can be grabbed again after a menu has swallowed the release of a button', async t => {
  const { window, motion, people } = await openPet(t);
  const isHeld = () => motion.drags.isPetWindowDragging(window);
  // Reads the bounds anew each time, since a drag moves the window. Further arguments go on in the
  // same xdotool call, right after the pointer has arrived.
  const onPet = (...then: string[]) => {
    const { x, y } = window.getBounds();
    xdotool('mousemove', `${x + 170}`, `${y + 330}`, ...then);
  };
  const closeMenu = () => people.chooseMenu([]);

  onPet('click', '3');
  await closeMenu();
  onPet('mousedown', '1');
  await until(isHeld);
  // Without the `--`, xdotool would take -40 for an option. The window has to follow from 600 to
  // 560.
  xdotool('mousemove_relative', '--', '-40', '0');
  await until(() => window.getBounds().x === place.x - 40);

  // Another button lets go of it.
  xdotool('mousedown', '3');
  await until(() => !isHeld());
  xdotool('mouseup', '1', 'mouseup', '3');
  await people.rest(window);
  const { x } = window.getBounds();
  // With both buttons up, a pet that was still held would follow these five pixels, and its `x`
  // would change.
  onPet('mousemove_relative', '5', '5');
  await people.rest(window);
  assert.equal(window.getBounds().x, x);
  // That button may have opened a menu after all, which the first press only closes.
  await until(async () => {
    // The button goes up before it goes down, because after a try that failed it is still pressed,
    // and pressing it again would do nothing.
    onPet('mouseup', '1', 'mousedown', '1');
    await people.rest(window);
    return isHeld();
  });
  // Leaves no button pressed on the display, and shows that an ordinary release ends the drag as
  // well.
  xdotool('mouseup', '1');
  await until(() => !isHeld());
});
