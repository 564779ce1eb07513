/**
 * How soon people can write to their pet after they have pressed the shortcut, and how smoothly the open panel takes a long
 * answer. Beside the first stands a bare window that gets the keyboard, beside the others the panel at rest.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { TestExtension } from 'x11';
import type { PetAssistantConversationSnapshot } from '../protocol/conversation';
import { createDefaultPet, createDefaultPetChat } from '../src/default-pet';
import { silentTalk } from '../src/default-pet/testing';
import type { DesktopWindow } from '../src/platform';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { answerTo, xConnection } from '../src/platform/gtk/x-connection';
import { createPets, median } from './pets';
import { pixelThat } from './pixels';

const rounds = 20;
/**
 * Both have to mean the same key: the name is registered as the shortcut, the code is what `press`
 * sends.
 */
const [shortcut, keycode] = ['F9', 75];
/**
 * The sentence has 14 words, so 144 of them make an answer of about 2,000.
 */
const answer = 'A small hedgehog wanted to see the **sea**, and so it packed its bag. '.repeat(144);

const { state, log, platform, motion, petWindows, end } = await createPets();
const { client, root } = await xConnection();
const keyboard = await answerTo<TestExtension>(reply => client.require('xtest', reply));
/**
 * The X server handles these events like those of a real keyboard, so the time includes the way
 * through the shortcut's registration. The release has to follow, or the key would stay down.
 */
const press = () => {
  for (const event of [keyboard.KeyPress, keyboard.KeyRelease])
    keyboard.FakeInput(event, keycode, 0, root, 0, 0);
};

const listeners = new Set<() => void>();
/**
 * Replaced as a whole and never changed in place. `getSnapshot` hands out whatever object stands
 * here at that moment.
 */
let conversation: PetAssistantConversationSnapshot = {
  conversationId: 'conversation',
  items: [],
  activity: 'idle',
  lastSequence: 0,
  revision: 0,
};
const pet = createDefaultPet({
  ...{ state, log, motion, petWindows },
  refreshTrayMenu() {},
  openExternalUrl: async () => {},
});
/**
 * The panel is real, but its conversation is the variable above: what is typed goes nowhere, and
 * answers appear only when this bench puts them in.
 */
const chat = createDefaultPetChat({
  bridge: platform.bridge,
  defaultPet: pet,
  conversation: {
    getSnapshot: () => conversation,
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    sendTypedMessage: async () => {},
    cancelTypedTurn() {},
  },
  talk: silentTalk,
  hasModel: async () => true,
  openProviders() {},
});
chat.installDefaultPetChatIpcHandlers();
pet.showDefaultPet();
/**
 * The window is there only after `showDefaultPet`, which the cast relies on.
 */
const window = pet.getDefaultPetWindow() as DesktopWindow;
const run = (code: string) => window.page.runScript(code);
await sleep(4000);

/**
 * Its text field has a known padding and line height, so `cursors` can work out the place of the
 * cursor here just as in the panel.
 */
const bare = platform.windows.create({
  title: 'bare',
  kind: 'companion',
  bounds: { x: 100, y: 100, width: 340, height: 420 },
  page: { script: 'letter' },
});
await bare.page.loadUrl(
  'data:text/html,<body style="margin:0;background:white"><textarea style="font:20px/40px monospace;border:0;padding:0 20px" autofocus>',
);
bare.showInactive();
await sleep(1000);

/**
 * The colour is compared as one number, so its first two digits weigh most: 7fffff is still dark,
 * 808080 is not.
 */
const isDark = (colour: string) => Number.parseInt(colour, 16) < 0x808080;
const ms = (value: number) => `${value.toFixed(value < 100 ? 1 : 0)} ms`.padStart(8);

await platform.shortcuts.register(shortcut, () => chat.setDefaultPetChatCompactOpen(true));
const opened = await cursors(window, '.compact-composer-textarea', () =>
  chat.setDefaultPetChatCompactOpen(false),
);
// The same key serves both measurements, so the first action has to let go of it before the second
// takes it.
platform.shortcuts.unregister(shortcut);
await platform.shortcuts.register(shortcut, () => bare.focus());
/**
 * There is no panel to close here. Taking the focus away and allowing it again lets each press
 * start from a window without the keyboard.
 */
const focused = await cursors(bare, 'textarea', () => {
  bare.setFocusable(false);
  bare.setFocusable(true);
});
console.log(`median of ${rounds} (aim: below 100 ms)`);
console.log(`  shortcut to cursor  ${ms(opened)}  in a bare window that gets the keyboard: ${ms(focused)}`);

pet.setDefaultPetPanelState('expanded-chat');
await sleep(4000);
const rests = await frameWhile(() => {});
/**
 * The new conversation has to stand before the listeners are called, since they may ask for the
 * snapshot at once.
 */
const appears = await frameWhile(() => {
  conversation = {
    ...conversation,
    items: [{ kind: 'message', id: '1', turnId: '1', role: 'assistant', source: 'typed', text: answer }],
    lastSequence: 1,
  };
  for (const listener of listeners) listener();
});
const { x, y, width, height } = window.getBounds();
// The wheel acts on what lies under the pointer, so it is moved over the panel first: to the
// middle of the window, 350 pixels above its lower edge.
xdotool('mousemove', `${x + width / 2}`, `${y + height - 350}`);
/**
 * 40 turns of the wheel, 20 ms apart, take about 800 ms and so fit into the two seconds that
 * `frameWhile` watches.
 */
const scrolls = await frameWhile(() => xdotool('click', '--repeat', '40', '--delay', '20', '4'));
console.log(`nine frames of ten, with ${answer.split(' ').length} words in the panel`);
console.log(`  they appear  ${ms(appears)}  while people scroll: ${ms(scrolls)}  at rest: ${ms(rests)}`);
end();

/** From the press of the key to the cursor on the screen. */
async function cursors(window: DesktopWindow, field: string, close: () => void): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    press();
    await until(() => window.page.runScript('return document.hasFocus()') as Promise<boolean>);
    await sleep(300);
    // The result is in coordinates of the screen: the left edge of the text, and a point 6 pixels
    // below the middle of the first line. In the bare window that is 20 to the right and 20 + 6
    // down from the field's corner.
    const [left = 0, top = 0] = (await window.page.runScript(`
      const { x, y } = document.querySelector('${field}').getBoundingClientRect();
      const { paddingLeft, lineHeight } = getComputedStyle(document.querySelector('${field}'));
      return [x + parseFloat(paddingLeft) + screenX, y + parseFloat(lineHeight) / 2 + 6 + screenY];`)) as number[];
    close();
    // The pixel has to be bright again before the clock starts. A cursor left from the first
    // opening would end the measurement at once.
    await sleep(400);
    const begin = performance.now();
    press();
    await pixelThat(Math.floor(left), Math.floor(top), isDark);
    times.push(performance.now() - begin);
    close();
    await sleep(400);
  }
  return median(times);
}

/** What nine frames of ten don't exceed, while the panel does what it has to do. */
async function frameWhile(act: () => void): Promise<number> {
  // Deliberately not awaited here: the page counts its frames for two seconds while this process
  // goes on to act. With 60 frames a second there are about 120 waits, and the one at index 108 of
  // the sorted list is returned.
  const waits = run(`
    const waits = [];
    let last = performance.now();
    const end = last + 2000;
    while (last < end) {
      const now = await new Promise(requestAnimationFrame);
      waits.push(now - last);
      last = now;
    }
    return waits.sort((a, b) => a - b)[Math.floor(0.9 * waits.length)];`);
  // Gives the page time to begin counting, so that the action falls inside the watched stretch.
  await sleep(200);
  act();
  return (await waits) as number;
}
