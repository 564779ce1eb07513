/** The page in its real window, touched by a real pointer. */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, beforeEach, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath, pathToFileURL } from 'node:url';
import sharp from 'sharp';
import type { Notice, Push } from '../../protocol/bridge';
import {
  bubbleAction,
  bubbleDismissed,
  bubbleSubmit,
  type DefaultPetPanelState,
  defaultPetPanelState,
  petBubbleGivesWay,
  petContentState,
  petDragEnd,
  petDragMove,
  petDragStart,
  petEvent,
  petFigures,
  petGaze,
  petHasLeft,
  petHitTest,
  petLeaves,
  petMenuClose,
  petMenuData,
  petMenuSelect,
  petMotion,
  petReactionState,
  petReady,
  petScaleOverride,
  petSpriteOverride,
  petStaysInPage,
} from '../../protocol/pet-page';
import type { Preferences } from '../../protocol/state';
import {
  createPetPages,
  type PetBubbleContent,
  type PetRender,
  type PluginBubbleDescriptor,
} from '../../src/pet-window/page';
import { createPaintedPets } from '../../src/pet-window/painted/painted-pets';
import { builtInPet, createSpriteReader } from '../../src/pets';
import type { DesktopWindow } from '../../src/platform';
import type { Rig } from '../../src/platform/contract';
import { childOf, pixelAt, startRig, until, xdotool } from '../../src/platform/gtk/test-rig';
import { openEditor } from './testing';

const assets = fileURLToPath(new URL('../../assets', import.meta.url));
/**
 * The window's bounds on the screen. Other points here count from the page's corner, so body lies
 * at 600 + 170 = 770 and 300 + 330 = 630 on the screen.
 */
const place = { x: 600, y: 300, width: 340, height: 420 };
const body = { x: 170, y: 330 };
/** Within the sprite's box, where nothing is drawn. */
const corner = { x: 102, y: 240 };

let rig: Rig;
let folder: string;
let window: DesktopWindow;
/**
 * Read whenever content is rendered, so a test has to set it before it calls load.
 */
let flipped = false;
/** What the page has told, as words. */
let told: string[] = [];

const silent = () => {};
const log = { debug: silent, info: silent, warn: silent, error: silent };
/**
 * At a scale of 0.75 a frame of 192 by 208 is shown as 144 by 156. The sizes and places that the
 * tests expect follow from this.
 */
const preferences = { defaultPetId: 'builtin', petScale: 0.75, hudScale: 1.1, personality: { petName: '' } };
/**
 * Builds the renderer with a state of its own. The folders and the reader of installed pets fail
 * the test when they are asked, so the built-in pet has to be rendered without them.
 */
const pagesFor = (petDragRegion: 'drag' | 'no-drag') =>
  createPetPages({
    log,
    os: 'linux',
    assetsFolder: assets,
    getPetDragRegion: () => petDragRegion,
    textSize: () => 1,
    isPainted: false,
    state: {
      getAppStateSnapshot: () => ({
        preferences: preferences as Preferences,
        pets: { installed: [builtInPet] },
      }),
      isPetFlippedHorizontally: () => flipped,
      markPetBroken: silent,
      missPetFiles: silent,
    },
    folders: { getPetDir: () => assert.fail(), readInPlace: () => assert.fail() },
    installedPets: { readInstalledPetMetadata: () => assert.fail() },
    wardrobe: { resolveRenderedPetOutfit: () => 'default' },
  });
const pages = pagesFor('no-drag');

before(async () => {
  folder = mkdtempSync(join(tmpdir(), 'burrowly-pet-page-'));
  rig = await startRig();
  const { bridge, windows } = rig.platform;
  // Writes each message down as one line: the channel without its prefix, then the values, parted
  // by spaces, such as "pet-hit-test true mouse". Tests compare these lines literally.
  const hear = <P extends readonly unknown[]>(message: Notice<P>) =>
    bridge.on(message, (sender, ...values) => {
      // The window is looked up when a message arrives, not when the listener is set, so listening
      // can start before the window exists. What other pages say is left out.
      if (sender === window.page)
        told.push([message.channel.slice('burrowly:'.length), ...values.map(word)].join(' '));
    });
  for (const message of [
    petReady,
    petHitTest,
    petDragStart,
    petDragMove,
    petDragEnd,
    petEvent,
    petFigures,
    petHasLeft,
    petMenuSelect,
    bubbleAction,
    bubbleDismissed,
    bubbleSubmit,
  ])
    hear(message as Notice<unknown[]>);
  const { paintPet } = createPaintedPets({
    bridge,
    log,
    folder: join(folder, 'pet-frames'),
    readSpriteBytes: createSpriteReader({ log, roots: [assets] }),
    notPainted: silent,
  });
  window = windows.create({
    title: 'Pet',
    kind: 'companion',
    bounds: place,
    page: { script: 'pet', processGroup: 'pets' },
  });
  paintPet(window);
  window.showInactive();
});
after(async () => {
  // The rig goes first, since its window still has a page loaded from this folder.
  await rig.stop();
  rmSync(folder, { recursive: true });
});

/**
 * Objects become JSON, so an empty one reads {} and the order of keys matters to whoever compares
 * a line.
 */
const word = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value));
/**
 * The code is a function's body: it has to return its value, and it may await.
 */
const run = (code: string) => window.page.runScript(code);
const send = <P extends readonly unknown[]>(message: Push<P>, ...values: P) =>
  window.page.send(message, ...values);
const pointTo = ({ x, y }: { x: number; y: number }) =>
  xdotool('mousemove', `${place.x + x}`, `${place.y + y}`);
/**
 * Looks through everything told since the last reset, so a line from earlier in a test satisfies
 * it at once. Empty told before waiting for the same line again.
 */
const hears = (text: string) => until(() => told.includes(text));

/**
 * Renders content, sends it without the full html and waits for its reaction state. If that state
 * is the one already shown, the wait ends at once, so tests that need the new words wait for those
 * themselves.
 */
async function show(content: PetBubbleContent): Promise<void> {
  const { bodyHtml, displayName, assetName, reactionState } = await pages.createDefaultPetRenderContent({
    paused: false,
    ...content,
  });
  send(petContentState, { bodyHtml, displayName, assetName, reactionState });
  await until(
    async () => (await run('return document.documentElement.dataset.reactionState')) === reactionState,
  );
}

async function load({ paused = false, from = pages } = {}): Promise<void> {
  // Emptied before the page loads, so that the pet-ready awaited below comes from this load and
  // not from the one before.
  told = [];
  const path = join(folder, 'pet.html');
  writeFileSync(path, (await from.createDefaultPetRenderContent({ paused })).html);
  await window.page.loadFile(path);
  await hears('pet-ready');
}

beforeEach(async () => {
  // A point outside the window, so that each test begins with nothing under the pointer. It has to
  // move there before the load, since the page tells its first hit test as it starts.
  xdotool('mousemove', '10', '10');
  flipped = false;
  await load();
});

// These two come first, since a font that has come stays with the process.
test('a bubble is as wide as its words, also the first of all', async () => {
  await show({ badge: 'thinking', display: { message: 'A thought is on its way' } });
  // The range measures the words themselves, the element measures the box around them. They may
  // differ by less than 3 pixels, and it takes a wait because the font can arrive after the
  // bubble.
  await until(
    () =>
      run(`
        const text = document.querySelector('.bubble-text');
        const words = document.createRange();
        words.selectNodeContents(text);
        return text.getBoundingClientRect().width - words.getBoundingClientRect().width < 3;`) as Promise<boolean>,
  );
});

test('a page stays awake while its words wait for their font', async () => {
  const bubble = { text: 'Time for a break', indicator: { label: 'Tea', iconName: 'coffee' } } as const;
  const contents = [
    { badge: 'thinking', display: { message: 'A thought is on its way' } },
    { pluginBubbles: { transient: { token: 'plugin-bubble:1', pluginId: 'p', bubble } } },
  ] as const;
  // Rendered ahead, so that the changes below follow one another at a steady pace.
  const renders = await Promise.all(
    contents.map(content => pages.createDefaultPetRenderContent({ paused: false, ...content })),
  );
  // Ten changes, 150 ms apart, go back and forth between the two bubbles. The last is number 9,
  // and 9 % 2 = 1 picks the one labelled Tea, which is what the page has to show in the end.
  for (let change = 0; change < 10; change++) {
    send(petContentState, renders[change % 2] as PetRender);
    await sleep(150);
  }
  await until(
    async () => (await run('return document.querySelector(".bubble-status-label").textContent')) === 'Tea',
  );
});

// The whole list is compared, so a further message or the other order fails too.
test('a page first says that nothing is under the pointer, then that it listens', () =>
  assert.deepEqual(told, ['pet-hit-test false ready', 'pet-ready']));

test('the pet is where it is drawn', async () => {
  pointTo(body);
  await hears('pet-hit-test true mouse');
  // Until the atlas is read, everything counts as the pet.
  await until(() => {
    // Two places, one pixel apart, make the pointer really move in each round. Resting on the same
    // spot, it would give the page nothing new to test.
    pointTo(corner);
    pointTo({ ...corner, x: corner.x + 1 });
    return told.at(-1) === 'pet-hit-test false mouse';
  });
  // Emptied so that the hit awaited below is a new one. The click falls on the undrawn corner and
  // must not begin a drag once the pointer reaches the pet.
  told = [];
  xdotool('click', '1');
  pointTo(body);
  await hears('pet-hit-test true mouse');
  assert.ok(!told.some(line => line.startsWith('pet-drag')), told.join());
});

test('a click is a click, and a drag is none', async () => {
  pointTo(body);
  xdotool('click', '1');
  await hears('pet-event pet:clicked {}');
  assert.equal(told.filter(line => line.startsWith('pet-event pet:hover')).length, 1);
  // Emptied before the button goes down, so that the first line has to be the start of the drag.
  told = [];
  xdotool('mousedown', '1');
  // First a small step of 3 pixels, then one of 30. The start is nevertheless expected where the
  // button went down, at 770 on the screen, and not where the pointer had got to by then.
  pointTo({ x: body.x + 3, y: body.y });
  pointTo({ x: body.x + 30, y: body.y });
  xdotool('mouseup', '1');
  await hears('pet-drag-end');
  const at = (x: number) => JSON.stringify({ screenX: place.x + x, screenY: place.y + body.y });
  assert.equal(told[0], `pet-drag-start ${at(body.x)}`);
  assert.ok(told.includes(`pet-drag-move ${at(body.x + 30)}`), told.join());
  pointTo(body);
  // A browser can send a click after the button is released. Waiting for a frame gives such a
  // click time to be told before the check that there was none.
  await run('await new Promise(requestAnimationFrame)');
  assert.ok(!told.includes('pet-event pet:clicked {}'), told.join());
  // Once that drag is over, the next click is one again.
  await until(() => {
    xdotool('click', '1');
    return told.includes('pet-event pet:clicked {}');
  });
});

test('a pet follows no hand that has let go elsewhere', async () => {
  // The press is followed by a move with buttons: 0, as when the button was released where the
  // page could not see it. The move is 40 pixels long, so a page that overlooked the buttons would
  // have something to follow.
  await run(`
    const pet = document.querySelector('.sprite');
    const press = { bubbles: true, clientX: ${body.x}, clientY: ${body.y}, screenX: 700, screenY: 600 };
    pet.dispatchEvent(new MouseEvent('mousedown', press));
    pet.dispatchEvent(new PointerEvent('pointermove', { ...press, screenX: 740, buttons: 0 }));`);
  await hears('pet-drag-end');
  assert.ok(!told.some(line => line.startsWith('pet-drag-move')), told.join());
});

test('a new bubble leaves the pet in peace, and goes when it is clicked', async () => {
  const breath = 'return document.querySelector(".sprite").getAnimations()[0].currentTime';
  // Marks the running animation. One that was started anew with the next bubble would be back near
  // 0 instead of at 20000 or more.
  await run('document.querySelector(".sprite").getAnimations()[0].currentTime = 20000');
  await show({ display: { message: 'One' }, dismissToken: '1' });
  // The element is kept on window, so that the next wait can tell a bubble whose words changed
  // from one that was replaced: the old element must still be in the document and read "Two".
  await until(
    () => run('return (window.bubble = document.querySelector(".bubble")) !== null') as Promise<boolean>,
  );
  await show({ display: { message: 'Two' }, dismissToken: '2' });
  await until(
    async () => (await run('return window.bubble.isConnected && window.bubble.textContent')) === 'Two',
  );
  assert.ok(((await run(breath)) as number) >= 20000);
  // The pet stands on 392 and is 156 high, so its box begins at 236. A point at 215 is above it,
  // on the bubble, and the click must not count for the pet as well.
  pointTo({ x: 170, y: 215 });
  xdotool('click', '1');
  await hears('bubble-dismissed 2');
  assert.equal(await run('return document.querySelector(".bubble")'), null);
  assert.ok(!told.includes('pet-event pet:clicked {}'), told.join());
});

test('a bubble that has been read goes', async () => {
  await show({ display: { message: 'One' } });
  await until(async () => (await run('return document.querySelectorAll(".bubble").length')) === 1);
  // Content without a message is how a bubble is taken away. The same render function is used,
  // with nothing in it.
  await show({});
  await until(async () => (await run('return document.querySelectorAll(".bubble").length')) === 0);
});

test('a long answer keeps its lines, whole, when the small field beside it closes', async () => {
  const text = 'אתמול סיימת את התרגום של הפרק השלישי, נכון? אם כן, כל הכבוד! '.repeat(12);
  const bubble = { text, isAnswer: true, priority: 'urgent' } as const;
  // Sums up the layout in one string: whether the text stays within its card, with 0.1 pixel for
  // rounding, how many rectangles its lines take up, and the size of its letters. Two equal
  // strings mean that no line broke differently.
  const read = () =>
    run(`
      const text = document.querySelector('.bubble-text');
      const { left, right } = text.getBoundingClientRect();
      const card = text.parentElement.getBoundingClientRect();
      const words = document.createRange();
      words.selectNodeContents(text);
      const isWhole = left >= card.left - 0.1 && right <= card.right + 0.1;
      return [isWhole, words.getClientRects().length, getComputedStyle(text).fontSize].join(' ');`);
  // The state sent later carries the higher sequence number, 1 for the open field and 2 for the
  // closed one. The wait is for the page's own mark, so the layout is read in the new state.
  const carry = async (state: DefaultPetPanelState) => {
    send(defaultPetPanelState, { type: 'panel-state', sequence: state === 'collapsed' ? 2 : 1, state });
    const isOpen = String(state === 'compact-chat');
    await until(
      async () => (await run('return document.documentElement.dataset.compactComposerOpen')) === isOpen,
    );
  };
  await carry('compact-chat');
  await show({ pluginBubbles: { transient: { token: 'plugin-bubble:1', pluginId: 'p', bubble } } });
  // Read while the field is open, to be compared with the same answer after it has closed.
  const beside = await read();
  await carry('collapsed');
  assert.match(String(beside), /^true \d+ 12.5px$/);
  assert.equal(await read(), beside);
});

test('a long question stands in the same letters as a short one, whole', async () => {
  const short = 'May I run the tests?';
  // The three differ in how they can be broken into lines: one fits easily, one has long words,
  // one has no spaces at all.
  for (const message of [
    short,
    'Darf ich die vierzehn Dateien des zweiten Kapitels umbenennen? '.repeat(2),
    '我可以重新命名第二章文件夹中的十四个文件吗？'.repeat(6),
  ]) {
    await show({ badge: 'waiting', display: { message } });
    const seen = await run(`
      const text = document.querySelector('.bubble-text');
      const isCut = [text, text.parentElement].some(part => part.scrollHeight > part.clientHeight + 1);
      return [getComputedStyle(text).fontSize, isCut];`);
    // scrollHeight is a rounded number, so one pixel more than the visible height does not yet
    // count as cut. The message is passed along to tell which text failed.
    assert.deepEqual(seen, ['12.5px', false], message);
  }
});

test('a field keeps what is typed while the rest of its bubble changes', async () => {
  const ask = (text: string) =>
    show({
      pluginBubbles: {
        transient: {
          token: 'plugin-bubble:1',
          pluginId: 'p',
          bubble: {
            text,
            input: { id: 'n', type: 'text' },
            actions: [{ id: 'later', label: 'Later', style: 'default' }],
          },
        },
      },
    });
  await ask('How many?');
  // Sets the property and not the attribute, as typing does. A field built anew from the html
  // would be empty, so the value survives only if it is kept on purpose.
  await run('document.querySelector("input").value = "seven"');
  await ask('How many now?');
  await until(
    async () => (await run('return document.querySelector(".bubble-text").textContent')) === 'How many now?',
  );
  assert.equal(await run('return document.querySelector("input").value'), 'seven');
  // The button's place depends on the text above it, so its middle is measured and not written
  // down.
  const { x, y } = (await run(
    'const r = document.querySelector("[data-bubble-action]").getBoundingClientRect(); return { x: r.x + r.width / 2, y: r.y + r.height / 2 }',
  )) as { x: number; y: number };
  pointTo({ x: Math.round(x), y: Math.round(y) });
  xdotool('click', '1');
  await hears('bubble-action plugin-bubble:1 later');
});

test('who reaches for a button sends nothing away that has just taken its place', async () => {
  const actions = [{ id: 'done', label: 'Done', style: 'primary' }] as const;
  const bubble = { text: 'Stretch', actions: [...actions] };
  await show({ pluginBubbles: { transient: { token: 'plugin-bubble:1', pluginId: 'p', bubble } } });
  const isShown = (words: string) => async () =>
    (await run(`return document.body.textContent.includes(${JSON.stringify(words)})`)) === true;
  // Finds the bubble that can be clicked, be it the old one or the question, so the same
  // expression serves for the early click and for the later one.
  const question = 'document.querySelector("[data-dismiss-token] .bubble-text, .bubble")';
  await until(isShown('Stretch'));
  // Within the page: on a busy machine, a click from outside may come after people have read what is new.
  await run(`
    new MutationObserver((_, observer) => {
      if (!document.body.textContent.includes('Which port?')) return;
      observer.disconnect();
      for (const type of ['mousedown', 'mouseup', 'click'])
        ${question}.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1 }));
      window.hasClicked = true;
    }).observe(document.body, { childList: true, subtree: true, characterData: true })`);
  // Sent after the observer is in place, so its click comes as soon as the new words are in the
  // document. The observer disconnects first and therefore clicks once.
  await show({ display: { message: 'Which port?' }, badge: 'waiting', dismissToken: 'asked' });
  await until(async () => (await run('return window.hasClicked')) === true);
  // Time for a wrong dismissal to be told, if there is one. The real click after it has to count,
  // so the bubble may not stay deaf for longer than this.
  await sleep(700);
  assert.ok(!told.some(words => words.startsWith('bubble-dismissed')), told.join());
  const { x, y, width, height } = (await run(
    `return ${question}.getBoundingClientRect().toJSON()`,
  )) as DOMRect;
  pointTo({ x: Math.round(x + width / 2), y: Math.round(y + height / 2) });
  xdotool('click', '1');
  await hears('bubble-dismissed asked');
});

test('Escape puts away the bubble that has the focus, and nothing around it', async () => {
  for (const sticky of [false, true]) {
    // A token for each round, so that the second wait cannot be satisfied by what the first round
    // told.
    const token = `plugin-bubble:${sticky}`;
    const bubble: PluginBubbleDescriptor = {
      text: 'No model',
      isAnswer: true,
      sticky,
      dismissOn: ['click'],
      actions: [{ id: 'providers', label: 'Providers', style: 'primary' }],
    };
    await show({ pluginBubbles: { transient: { token, pluginId: 'p', bubble } } });
    const isThere = `return document.querySelector('[data-bubble-token="${token}"]') !== null`;
    await until(async () => (await run(isThere)) === true);
    // Events are dispatched synchronously, so the count is final when the code returns. It stays 0
    // only if the key was stopped on its way from the button to the document.
    const left = await run(`
      let left = 0;
      document.addEventListener('keydown', () => left++);
      const button = document.querySelector('.bubble-action');
      button.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
      return left`);
    assert.equal(left, 0);
    await hears(`bubble-dismissed ${token}`);
  }
});

test('the next question starts empty, and the last one gives the keyboard back', async () => {
  const ask = (token: string, input: boolean) =>
    show({
      pluginBubbles: {
        transient: {
          token,
          pluginId: 'p',
          bubble: {
            text: token,
            ...(input && { input: { id: 'n', type: token === 'first' ? 'text' : 'number' } }),
          },
        },
      },
    });
  const field = 'document.querySelector(".bubble-input-control")';
  const says = (text: string) =>
    until(async () => (await run('return document.querySelector(".bubble-text").textContent')) === text);
  await ask('first', true);
  await says('first');
  await run(`${field}.value = 'seven'`);
  // Another token makes it another question, so "seven" must not carry over. With an unchanged
  // token, the field keeps its value, as tested above.
  await ask('second', true);
  await says('second');
  assert.equal(await run(`return ${field}.value`), '');

  // Some other window must have the keyboard first, or there would be nobody to give it back to.
  const editor = await openEditor(rig.platform);
  const { x, y } = (await run(`return ${field}.getBoundingClientRect().toJSON()`)) as DOMRect;
  pointTo({ x: Math.round(x) + 20, y: Math.round(y) + 10 });
  xdotool('click', '1');
  await until(() => window.isFocused());
  xdotool('key', '8', 'Return');
  // The value of a number field is told as the number 8, not as the string "8".
  await hears('bubble-submit second {"n":8}');
  xdotool('key', 'Escape');
  await hears('bubble-dismissed second');
  // The next bubble has no field, so the pet's window has no more use for the keyboard, and the
  // editor has to get it back without a click.
  await ask('third', false);
  await until(() => editor.isFocused());
  editor.destroy();
});

test('a window that was given the keyboard keeps it when somebody leaves a field', async () => {
  const editor = await openEditor(rig.platform);
  // Two elements that can take the focus, put at the end of the body, give Tab somewhere to go.
  await run('document.body.insertAdjacentHTML("beforeend", "<input id=field><button id=go>Go</button>")');
  const carry = (state: DefaultPetPanelState) =>
    window.page.send(defaultPetPanelState, { type: 'panel-state', sequence: 1, state });
  window.focus();
  carry('expanded-session');
  await until(() => window.isFocused());
  await run('document.querySelector("#field").focus()');
  const isAt = (id: string) => until(async () => (await run('return document.activeElement.id')) === id);
  for (const [key, id] of [
    ['Tab', 'go'],
    // Around, instead of to where nobody sees it.
    ['Tab', 'field'],
    ['shift+Tab', 'go'],
    ['shift+Tab', 'field'],
  ] as const) {
    // Real keys go to the window that has the keyboard. That each one moves the focus in the page
    // shows that the window still has it after the field was left.
    xdotool('key', key);
    await isAt(id);
  }
  window.setFocusable(false);
  await until(() => editor.isFocused());
  // Made focusable again, since the later tests share this window.
  window.setFocusable(true);
  editor.destroy();
  carry('collapsed');
});

test('the keyboard goes back to who had it, also where a busy window manager says late who that was', async () => {
  const editor = await openEditor(rig.platform);
  // The pet's window takes the focus while the window manager still runs, so this is the last
  // change the manager knows of before it is stopped.
  window.focus();
  await until(() => window.isFocused());
  const parentOf = (pid: number) => Number(execFileSync('ps', ['-o', 'ppid=', '-p', `${pid}`]));
  // The window manager is looked up among the children of this process's grandparent.
  const manager = childOf(parentOf(process.ppid), 'openbox');
  // A stopped process handles nothing, but what is sent to it stays in its queue. So the editor
  // gets the focus without the manager having said so.
  process.kill(manager, 'SIGSTOP');
  try {
    // Sets the focus directly at the X server, without asking the window manager, which could not
    // answer now.
    xdotool('windowfocus', `${await editor.nativeId()}`);
    await until(() => editor.isFocused());
    window.focus();
    // It answers in the order of the questions.
    await window.nativeId();
  } finally {
    // In finally, because a manager left stopped would hold up each later test that needs the
    // focus.
    process.kill(manager, 'SIGCONT');
  }
  await until(() => window.isFocused());
  // Giving up the keyboard must lead to the editor, although the manager reported the editor's
  // turn late.
  window.setFocusable(false);
  await until(() => editor.isFocused());
  window.setFocusable(true);
  editor.destroy();
});

test('an animation starts at its first frame, whatever ran before', async () => {
  const animation = 'document.querySelector(".sprite").getAnimations()[0]';
  const rowOf = `return getComputedStyle(document.querySelector(".sprite")).backgroundPositionY`;
  // Far into the animation. If the next one took over this time, it would begin somewhere in the
  // middle or already be over.
  await run(`${animation}.currentTime = 60000`);
  send(petReactionState, 'jumping');
  // Rows are 208 pixels high in the sheet, whatever the pet's scale: 4 * 208 = 832 is the row for
  // jumping, and 2 * 208 = 416 the one for run-left.
  await until(async () => (await run(rowOf)) === '-832px');
  assert.equal(await run(`return ${animation}.playState`), 'running');
  send(petMotion, 'run-left');
  await until(async () => (await run(rowOf)) === '-416px');
});

test('a mirrored pet runs the way it moves, and a paused one stands still', async () => {
  const frame = `
    const { backgroundPosition, animationName } = getComputedStyle(document.querySelector('.sprite'));
    return [backgroundPosition.split(' ').at(-1), animationName, backgroundPosition.split(' ')[0]]`;
  // Set before the load, since the page is rendered there.
  flipped = true;
  await load();
  send(petMotion, 'run-left');
  // Mirroring turns the direction round, so run-left takes row 1, at -208px, where the pet that is
  // not mirrored took row 2.
  await until(async () => String(await run(frame)).startsWith('-208px,pet-frames'));
  await load({ paused: true });
  // Paused, the pet has no animation and stays on one frame: row 0, and column 6, as 6 * 192 =
  // 1152.
  assert.deepEqual(await run(frame), ['0px', 'none', '-1152px']);
});

test('what is dropped on the pet is told, within limits', async () => {
  // dispatchEvent returns false when a listener has called preventDefault, which is how a page
  // accepts a drop. The negation makes true mean accepted.
  const takes = await run(`
    const over = type => new DragEvent(type, { bubbles: true, cancelable: true });
    return ['dragenter', 'dragover'].map(type => !document.querySelector('.sprite').dispatchEvent(over(type)));`);
  assert.deepEqual(takes, [true, true], 'whoever lets go at once has only entered');
  await run(`
    const dataTransfer = new DataTransfer();
    for (const name of ['a', 'b', 'c', 'd', 'e']) dataTransfer.items.add(new File(['<' + name + '>'], name));
    document.querySelector('.sprite').dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true }));`);
  // Five files are dropped and four are told, so the fifth falls to the limit. Each holds three
  // bytes, such as "<a>", and the keys stand in the order in which the page writes them.
  const files = ['a', 'b', 'c', 'd'].map(name => ({
    name,
    sizeBytes: 3,
    bytes: new TextEncoder().encode(`<${name}>`),
  }));
  await hears(`pet-event pet:drop ${JSON.stringify({ kind: 'files', droppedFiles: files })}`);
});

test('a pet of another size stands on the same feet', async () => {
  const feet =
    'const r = document.querySelector(".sprite").getBoundingClientRect(); return [r.x + r.width / 2, r.bottom, r.height]';
  // The height is 208 * 0.75 = 156, and with the override 208 * 1.5 = 312. The middle at 170 and
  // the lower edge at 392 stay, so the pet grows upwards and to both sides.
  assert.deepEqual(await run(feet), [170, 392, 156]);
  send(petScaleOverride, 1.5);
  await until(async () => ((await run(feet)) as number[])[2] === 312);
  assert.deepEqual(await run(feet), [170, 392, 312]);
});

test('a picture that has changed is seen as it is now', async () => {
  const mediaPath = join(folder, 'picture.png');
  // Both pictures are written to the same path. A page that kept the first one by its address
  // would still show red in the second round.
  for (const [background, color] of [
    ['#f00', '255,0,0'],
    ['#00f', '0,0,255'],
  ] as const) {
    await sharp({ create: { width: 100, height: 100, channels: 3, background } })
      .png()
      .toFile(mediaPath);
    await show({ display: { mediaPath } });
    // The middle is measured again in each try, as the preview may not be there yet or may still
    // move. The colour is read from the screen, so it is what people see.
    await until(async () => {
      const middle = await run(`
        const box = document.querySelector('.bubble-media-preview')?.getBoundingClientRect();
        return box && [Math.round(box.x + box.width / 2), Math.round(box.y + box.height / 2)]`);
      if (!middle) return false;
      const [x, y] = middle as [number, number];
      return pixelAt(place.x + x, place.y + y) === color;
    });
  }
});

test("a plugin's strip takes the pet's place until it is cleared", async () => {
  const path = join(folder, 'strip.png');
  // 480 by 60 makes 8 square frames. At 16 frames a second they last 8 / 16 = 0.5 s, hence the 500
  // ms in steps(8) below. The strip's lower edge is 392, where the pet's feet were.
  await sharp({ create: { width: 480, height: 60, channels: 4, background: '#f00' } })
    .png()
    .toFile(path);
  const seen = `
    const strip = document.querySelector('.plugin-sprite-override');
    const timing = strip?.getAnimations()[0].effect.getTiming();
    return [getComputedStyle(document.querySelector('.sprite')).visibility, timing && [timing.duration, timing.easing, strip.getBoundingClientRect().bottom]]`;
  send(petSpriteOverride, { fileUrl: pathToFileURL(path).href, fps: 16 });
  await until(async () => ((await run(seen)) as unknown[])[0] === 'hidden');
  assert.deepEqual(await run(seen), ['hidden', [500, 'steps(8)', 392]]);
  // New content comes while the strip is shown, and must not bring the pet back beneath it.
  await show({ display: { message: 'Still here' } });
  assert.equal(((await run(seen)) as unknown[])[0], 'hidden');
  send(petSpriteOverride, null);
  await until(async () => ((await run(seen)) as unknown[])[0] === 'visible');
});

test('a pet that leaves takes all of it along, and the next one begins anew', async () => {
  // Reaction, motion, gaze and the bubble's shift are all set away from their defaults first, so
  // that each has something to lose when the pet leaves.
  await show({ badge: 'working', display: { message: 'Not done yet', reaction: 'working' } });
  send(petMotion, 'run-left');
  send(petGaze, { index: 3 });
  const aside = 'return document.querySelector(".bubble").style.getPropertyValue("--aside")';
  send(petBubbleGivesWay, { bubble: { aside: 40, up: 0 }, buttons: { aside: 0, up: 0 } });
  await until(async () => (await run(aside)) === '40px');
  send(petLeaves);
  await hears('pet-has-left');
  assert.equal(await run('return document.querySelector(".stage")'), null);
  const { reactionState, motionState, codexGazeIndex } = (await run(
    'return { ...document.documentElement.dataset }',
  )) as Record<string, string>;
  assert.deepEqual([reactionState, motionState, codexGazeIndex], ['idle', 'idle', 'neutral']);
  // The next pet's content must neither find the old bubble beside its own nor inherit the 40
  // pixels by which that one had stepped aside.
  await show({ display: { message: 'Hello' } });
  assert.deepEqual(
    await run('return [...document.querySelectorAll(".bubble")].map(one => one.textContent)'),
    ['Hello'],
  );
  assert.equal(await run(aside), '');
});

test('a page whose window shows the pet says what that is, and sleeps', async () => {
  // Sets by hand the mark that tells the page that its window draws the pet.
  await run('document.documentElement.dataset.painted = "true"');
  send(petReactionState, 'running');
  // The latest figures count. Before the first ones, the empty string lets the tests below fail
  // quietly and try again.
  const figure = () => told.findLast(line => line.startsWith('pet-figures')) ?? '';
  // Bottom is measured from the window's lower edge, 420 - 392 = 28, and middle from its centre,
  // 170 - 340 / 2 = 0.
  await until(() => /"column":0,"row":7,"count":6,.*"middle":0,"bottom":28,/.test(figure()));
  await show({ badge: 'working' });
  await until(() => figure().includes('busyDot'));
  assert.deepEqual(
    await run('return document.getAnimations().map(({ animationName }) => animationName)'),
    [],
  );
  assert.equal(await run('return getComputedStyle(document.querySelector(".sprite")).visibility'), 'hidden');
  // From here on the page has to draw the pet itself again, so its animations must return.
  send(petStaysInPage);
  await until(async () => (await run('return document.getAnimations().length')) === 2);
});

test('a pet on Wayland has its menu in the page', async () => {
  // Gives null when there is no menu. The empty object lets the destructuring pass in that case.
  const look = () =>
    run(`
    const menu = document.querySelector('.burrowly-context-menu');
    const { left, top, bottom, height } = menu?.getBoundingClientRect() ?? {};
    return menu && { left, top, bottom, height }`) as Promise<DOMRect | null>;
  const isGone = () => until(async () => (await look()) === null);
  const click = async (words: string) => {
    const [x, y] = (await run(`
      const row = [...document.querySelectorAll('.burrowly-context-item')].find(row => row.textContent.endsWith('${words}'));
      const { x, y, height } = row.getBoundingClientRect();
      return [x + 60, y + height / 2]`)) as [number, number];
    pointTo({ x: Math.round(x), y: Math.round(y) });
    xdotool('click', '1');
  };
  const sizes = ['Small', 'Medium', 'Large'].map((label, clickIndex) => ({ label, clickIndex }));
  const items = [
    { label: 'Size', submenu: sizes, clickIndex: 3 },
    { label: 'Not now' },
    { label: 'Hide pet', submenu: [], clickIndex: 4 },
  ];
  const openAt = (x: number, y: number) => send(petMenuData, { x, y, items });
  openAt(300, 400);
  // The page was rendered with 'no-drag' and must ignore the same data that opens a menu further
  // down.
  assert.equal(await look(), null);

  await load({ from: pagesFor('drag') });
  openAt(300, 400);
  const low = await look();
  // The menu keeps 6 pixels from the window's edges: opened at 400, it is pushed up until its
  // lower edge is at 420 - 6 = 414.
  assert.deepEqual([low?.left, low?.bottom], [102, 414]);
  await hears('pet-hit-test true context-menu');
  // Opened, the group still fits.
  await click('Size');
  await until(async () => (await look())!.height > low!.height);
  // The opened group makes the menu higher, so it has to grow upwards from the same lower edge.
  assert.equal((await look())?.bottom, 414);
  // This item has no clickIndex. Clicking it neither selects anything nor closes the menu, or the
  // click on "Large" after it would find no row.
  await click('Not now');
  await click('Large');
  await hears('pet-menu-select 2');
  assert.equal(await look(), null);

  openAt(300, 400);
  // Opened again without closing, the second menu takes the first one's place. A point outside the
  // window is brought in to 6, 6.
  openAt(-20, -20);
  const high = await look();
  assert.deepEqual([high?.left, high?.top], [6, 6]);
  send(petMenuClose);
  await isGone();

  const many = Array.from({ length: 40 }, (_, place) => ({ label: `Plugin ${place}`, clickIndex: place }));
  send(petMenuData, { x: 20, y: 0, items: many });
  // Forty rows would be higher than the window, so the menu stops at 360 and scrolls instead.
  assert.equal((await look())?.height, 360);
  // At its lower edge it scrolls by itself.
  pointTo({ x: 136, y: 352 });
  await until(
    async () =>
      (await run(
        'const menu = document.querySelector(".burrowly-context-menu"); return menu.scrollTop === menu.scrollHeight - menu.clientHeight',
      )) as boolean,
  );
  // A click beside the menu closes it, and selects nothing.
  pointTo({ x: 300, y: 30 });
  xdotool('click', '1');
  await isGone();
  openAt(300, 400);
  send(petLeaves);
  await hears('pet-has-left');
  assert.equal(await look(), null, 'it would lie over the next pet');
  // Counted since the load above, one selection is all that was told. No click in or beside the
  // menu reached the pet as a click or a drag.
  assert.deepEqual(
    told.filter(message => /drag|event|select/.test(message)),
    ['pet-menu-select 2'],
  );
});
