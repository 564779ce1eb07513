/** What a developer asks of a throwaway instance, through its socket. The pet and the Control Center are real. */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { type TestContext, test } from 'node:test';
import { createTestControlCenter } from '../control-center/testing';
import { newFolder } from '../files/testing';
import { pictureLibrary } from '../pets';
import type { DesktopWindow } from '../platform';
import { until } from '../testing';
import { type CaptureSessionDeps, createCaptureSession } from '.';

/** Notes each call, and answers with what is given for it. */
const standIn = (calls: unknown[][], answers: Record<string, unknown> = {}) =>
  new Proxy(answers, {
    // An object given as an answer comes back as it is, while any other name yields a function,
    // even one that nobody listed. So a test names only the members whose results matter.
    get: (_, name: string) =>
      typeof answers[name] === 'object'
        ? answers[name]
        : (...args: unknown[]) => {
            // Noted before the answer is worked out, so a call that fails is in the list as well.
            calls.push([name, ...args]);
            // A function among the answers is run with the arguments, and anything else is the
            // result itself. Names without an answer give undefined.
            return answers[name] instanceof Function ? answers[name](...args) : answers[name];
          },
  });

/**
 * Starts a real session with its socket in a fresh folder. Tests that care about the plugins'
 * start pass their own promise; the others get one that is already fulfilled.
 */
async function startSession(t: TestContext, pluginStartup = Promise.resolve()) {
  const rig = createTestControlCenter(t);
  const sessionDir = newFolder('capture-session');
  // The program quits before the folder is removed, because the socket lies in it.
  t.after(() => {
    rig.platform.app.quit();
    rmSync(sessionDir, { recursive: true });
  });
  const calls: unknown[][] = [];
  const profile = { label: 'Mine', adapter: 'openai-compatible-text' };
  // Both profiles share an adapter and so can fill the same roles, which makes it visible that the
  // first one is preferred.
  const profiles = { one: { id: 'one', ...profile }, two: { id: 'two', ...profile } };
  const selections: Record<string, string | null> = { text: null, stt: null, tts: 'two' };
  createCaptureSession({
    ...rig,
    sessionDir,
    installs: standIn(calls),
    assistant: {
      conversation: standIn(calls, {
        sendTypedMessage: async (message: string) =>
          message === 'fail' ? { status: 'failed', error: 'No model' } : { status: 'completed' },
      }),
      archive: standIn(calls),
    },
    providers: {
      settings: { current: () => ({ selections, profiles }) },
      profiles: standIn(calls, { select: async (role: string, id: string) => void (selections[role] = id) }),
    },
    teams: standIn(calls),
    managerCheckIns: standIn(calls),
    defaultPetCheckIns: standIn(calls),
  } as unknown as CaptureSessionDeps).startCaptureSession(pluginStartup);
  const socketPath = join(sessionDir, 'control.sock');
  return {
    ...rig,
    calls,
    sessionDir,
    socketPath,
    async showPet() {
      rig.defaultPet.showDefaultPet();
      // Showing isn't finished when the call returns, so the window is fetched once the pet is
      // reported visible.
      await until(rig.defaultPet.isDefaultPetVisible);
      return rig.defaultPet.getDefaultPetWindow() as DesktopWindow;
    },
    /** Answers the result, or why there is none. */
    async ask(method: string, params: object = {}) {
      // Each question uses a connection of its own. The line break ends the request, and reading
      // goes on until the session closes its side, so the whole answer is there to parse.
      const connection = connect(socketPath);
      await once(connection, 'connect');
      connection.write(`${JSON.stringify({ method, params })}\n`);
      const { result, error } = JSON.parse(await text(connection));
      // Errors come back as values instead of being thrown, so one table can hold good and bad
      // answers alike.
      return error ?? result;
    },
  };
}

test('a developer sees how the instance is, and it ends once they have heard so', async t => {
  // A placeholder until the promise hands out its `reject`, which lets the test choose when the
  // start fails.
  let fail = (_: Error) => {};
  const startup = new Promise<void>((_, reject) => {
    fail = reject;
  });
  const { ask, state, showPet, desktop, socketPath } = await startSession(t, startup);
  // The session turns the pet's gaze off as it starts, before any request.
  assert.equal(state.getAppStateSnapshot().preferences.idleCursorGazeEnabled, false);
  const stateNow = async () => {
    const { pluginsReady, pluginStartupError, petVisible, plugins } = await ask('status');
    return [pluginsReady, pluginStartupError, petVisible, plugins];
  };
  // While the start is pending there is no error yet, and the plugin list is empty.
  assert.deepEqual(await stateNow(), [false, null, false, []]);
  await showPet();
  fail(new Error('no plugins'));
  // After the failure the instance still answers: "ready" stays false, the reason is given, and
  // the pet shown in between counts as visible.
  assert.deepEqual(await stateNow(), [false, 'no plugins', true, []]);
  // The answer must arrive although the program is about to end, which the delay in `quit` makes
  // possible.
  assert.deepEqual(await ask('quit'), { quitting: true });
  // The end comes a moment later, so it is awaited. The socket file must be gone by then, as the
  // session stops listening before the quit.
  await until(() => desktop.ended() === 0);
  assert.ok(!existsSync(socketPath));
});

test('what is asked of pet, model and windows is done as people do it', async t => {
  const { ask, calls, showPet, defaultPet, controlCenter, state, desktop } = await startSession(t);
  await showPet();
  const clicked: string[] = [];
  // Stands in for the page: each script is kept, and one that mentions ".missing" is answered with
  // false, as if no element matched.
  desktop.answerScripts((_, code) => {
    clicked.push(code);
    return !code.includes('.missing');
  });
  // Each row is a method, its parameters and the expected answer. Text is an exact error, a
  // pattern is a loose one and an object is a result. The order counts: the click in the Control
  // Center is refused because the window is opened further down, and the last row sets the size
  // that is checked after the loop.
  for (const [method, params, answer] of [
    ['pet.say', { message: 'Hi', reaction: 'nope' }, /reaction/i],
    ['pet.play', { sound: 'gong' }, /^"sound" must be one of chime, /],
    ['pet.play', { sound: 'chime' }, { played: true }],
    ['pet.buttons', { chat: true, talk: 'yes' }, '"talk" must be true or false.'],
    ['pet.buttons', { chat: false, talk: true }, { chat: false, talk: true }],
    ['pet.select', { petId: 'fern' }, { petId: 'fern' }],
    ['chat.panel', { state: 'toString' }, '"state" must be collapsed, compact, or expanded.'],
    ['chat.panel', { state: 'expanded' }, { state: 'expanded' }],
    ['chat.send', { message: 'Hi' }, { status: 'completed' }],
    ['chat.send', { message: 'fail' }, 'Chat turn failed: No model'],
    ['chat.send', { message: 'fail', wait: false }, { status: 'started' }],
    ['chat.clear', {}, { cleared: true }],
    ['check-in.open', {}, { opened: true }],
    ['ui.click', { selector: '.pet' }, { clicked: '.pet' }],
    ['ui.click', { selector: '.missing' }, 'No element matches .missing.'],
    ['ui.type', { selector: 'input', text: 5 }, '"text" must be a string.'],
    ['ui.type', { selector: 'input', text: '' }, { typed: 'input' }],
    ['ui.click', { selector: '.pet', window: 'control-center' }, 'The control-center window is not open.'],
    ['control-center.open', { route: 'attic' }, '"route" is not a Control Center route.'],
    ['control-center.open', { route: 'pets', width: 639 }, '"width" must be a number from 640 to 2400.'],
    ['control-center.open', { route: 'providers' }, { route: 'providers', width: 1180, height: 800 }],
  ] as const) {
    const told = await ask(method, params);
    if (answer instanceof RegExp) assert.match(told, answer);
    else assert.deepEqual(told, answer, method);
  }
  // Rows refused for their parameters must leave no trace here. "fail" appears twice, once awaited
  // and once not, as both reach the conversation. `filter` drops the missing argument of calls
  // made without one.
  assert.deepEqual(
    calls.map(([name, value]) => [name, value].filter(Boolean).join(' ')),
    [
      'setDefaultInstalledPet fern',
      ...['Hi', 'fail', 'fail'].map(message => `sendTypedMessage ${message}`),
      'clear',
      'openDefaultPetCheckIn',
    ],
  );
  // Only the valid word took effect; the earlier "toString" was refused.
  assert.equal(defaultPet.getDefaultPetPanelState(), 'expanded-chat');
  const { showChatButton, showTalkButton } = state.getAppStateSnapshot().preferences;
  assert.deepEqual([showChatButton, showTalkButton], [false, true]);
  // The default size must have reached the real window, not just the answer.
  const { width, height } = controlCenter.getControlCenterWindow()!.getBounds();
  assert.deepEqual([width, height], [1180, 800]);
  assert.match(clicked.find(code => code.includes('.pet')) ?? '', /element\.click\(\)/);
});

test('each role gets the first model that can fill it, and those that people chose stay', async t => {
  const { ask, calls } = await startSession(t);
  const { selections } = await ask('providers.auto');
  // "text" was open and takes the first profile that can fill it. "stt" stays null, as neither
  // profile can, and "tts" keeps the choice it had although "one" comes first.
  assert.deepEqual(selections, { text: 'one', stt: null, tts: 'two' });
  // A single call proves that the filled and the unfillable role were skipped rather than selected
  // again.
  assert.deepEqual(calls, [['select', 'text', 'one']]);
});

test('a picture shows what can be seen of a window, in a margin', async t => {
  const { ask, showPet, defaultPet, desktop, sessionDir } = await startSession(t);
  // The folder "pictures" doesn't exist yet, so the shot has to create it.
  const path = join(sessionDir, 'pictures', 'pet.png');
  assert.equal(await ask('shot', { path: 'pet.png' }), 'Shot path must be an absolute .png path.');
  // The path is good this time, so the check gets as far as the window, which hasn't been shown.
  assert.equal(await ask('shot', { path }), 'The pet window is not open.');
  const { page } = await showPet();
  // All zeros, so every pixel is transparent and there is nothing to frame.
  const data = new Uint8Array(10 * 10 * 4);
  desktop.paint(page, { width: 10, height: 10, scale: 1, data });
  assert.match(await ask('shot', { path, settleMs: 0 }), /fully transparent/);
  // One opaque pixel at x 5, y 5 is all that can be seen, so the picture's size depends on the
  // margin alone.
  data.set([1, 2, 3, 255], (5 * 10 + 5) * 4);
  desktop.paint(page, { width: 10, height: 10, scale: 1, data });
  // An undefined padding is dropped from the JSON, so the usual 24 applies: 2 * 24 + 1 = 49. With
  // 2 it is 2 * 2 + 1 = 5.
  for (const [padding, size] of [
    [undefined, 49],
    [2, 5],
  ] as const) {
    const shot = await ask('shot', { path, settleMs: 0, padding });
    assert.deepEqual(shot, { path, width: size, height: size, scaleFactor: 1 });
    const sharp = await pictureLibrary();
    // The file is opened again, so its real size is compared and not just the one reported.
    const picture = await sharp(readFileSync(path)).metadata();
    assert.deepEqual([picture.width, picture.height], [size, size]);
  }
  defaultPet.hideDefaultPet();
  // Either message will do, since the test leaves open whether hiding closes the pet's window or
  // merely conceals it.
  assert.match(await ask('shot', { path }), /not (visible|open)/);
});
