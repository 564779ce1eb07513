/*
 * Runs the chat of the default pet against a real pet on a test desktop, with a conversation, a
 * talk and a model that the tests steer by hand. Messages go in as if the page had sent them, and
 * the tests read what comes back from desktop.sentTo, from the pet's panel state and from the list
 * of calls in asked. setUp installs the handlers once per test. Showing a pet and asking for the
 * model take turns of the event loop, which is why several tests wait in loops.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import {
  defaultPetChatCancelTurn,
  defaultPetChatCollapse,
  defaultPetChatCompactClose,
  defaultPetChatCompactOpen,
  defaultPetChatEvent,
  defaultPetChatExpand,
  defaultPetChatHasModel,
  defaultPetChatOpenProviders,
  defaultPetChatSendMessage,
  type PetAssistantConversationSnapshot,
} from '../../protocol/conversation';
import { defaultPetChatChange, defaultPetChatMissed } from '../../protocol/conversation-change';
import { defaultPetChatVoiceEvent, defaultPetChatVoiceRequests } from '../../protocol/talk';
import { createTestPetWindows } from '../pet-window/testing';
import type { DesktopWindow } from '../platform';
import { createDefaultPet, createDefaultPetChat } from '.';
import { silentTalk } from './testing';

/**
 * Also a marker: as long as the snapshot is this very object, no turn has begun, and
 * sendTypedMessage below compares by identity.
 */
const silence: PetAssistantConversationSnapshot = {
  conversationId: 'conversation',
  items: [],
  activity: 'idle',
  lastSequence: 0,
  revision: 0,
};

/**
 * The variables here are the state behind the stubs. say, talkIs and chooseModel change them, and
 * of these say and talkIs also tell the chat, while a new model waits until somebody asks.
 */
function setUp(t: TestContext) {
  const test = createTestPetWindows(t);
  const pet = createDefaultPet({ ...test, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  const listeners = new Set<() => void>();
  let snapshot = silence;
  let hasModel: boolean | 'unknown' = false;
  let talk = silentTalk.getTalkSnapshot();
  let hearTalk = () => {};
  const asked: string[] = [];
  // Raises the revision and makes a new object each time, then calls the listeners at once, so a
  // test can assert right after it.
  function say(change: Partial<typeof snapshot>): void {
    snapshot = { ...snapshot, ...change, revision: snapshot.revision + 1 };
    for (const listener of listeners) listener();
  }
  const chat = createDefaultPetChat({
    bridge: test.platform.bridge,
    defaultPet: pet,
    conversation: {
      getSnapshot: () => snapshot,
      subscribe(listener) {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      sendTypedMessage(text) {
        // The first message replaces silence through say, so a second one in the same test is
        // refused with "Busy."
        if (snapshot !== silence) return Promise.reject(new Error('Busy.'));
        say({ activity: 'thinking', lastSequence: text.length });
        // This turn stays open for good. A request that is answered nevertheless was answered
        // because the conversation changed, not because the turn ended.
        return new Promise(() => {});
      },
      cancelTypedTurn: () => asked.push('cancel'),
    },
    talk: {
      ...(Object.fromEntries(
        Object.keys(silentTalk).map(name => [name, async () => void asked.push(name)]),
      ) as unknown as typeof silentTalk),
      getTalkSnapshot: () => talk,
      onTalkEvent(listener) {
        // Keeps one listener, which is enough as the handlers are installed once.
        hearTalk = listener;
        return () => {};
      },
    },
    async hasModel() {
      if (hasModel === 'unknown') throw new Error('The file can’t be read.');
      return hasModel;
    },
    // Notes the panel state at the moment of the call, so that a test can tell whether the chat
    // had closed by then.
    openProviders: () => asked.push(`providers ${pet.getDefaultPetPanelState()}`),
  });
  chat.installDefaultPetChatIpcHandlers();
  // The panel state is set at once, but a hidden pet becomes visible some turns later.
  async function openComposer(): Promise<void> {
    chat.setDefaultPetChatCompactOpen(true);
    while (!pet.isDefaultPetVisible()) await turn();
  }
  // Asks for the window each time, since there is none before the pet is first shown.
  const page = () => (pet.getDefaultPetWindow() as DesktopWindow).page;
  return {
    ...test,
    pet,
    chat,
    asked,
    openComposer,
    page,
    say,
    talkIs(change: Partial<typeof talk>) {
      talk = { ...talk, ...change };
      hearTalk();
    },
    chooseModel(now: typeof hasModel = true) {
      hasModel = now;
    },
  };
}

test('a hidden pet appears for the composer, and an open panel stays', async t => {
  const { chat, pet, openComposer, page, desktop } = setUp(t);
  await openComposer();
  assert.ok(chat.isDefaultPetChatCompactOpen());
  assert.ok(chat.canOpenDefaultPetChat());
  desktop.notify(page(), defaultPetChatExpand);
  desktop.focusWindow(undefined);
  chat.setDefaultPetChatCompactOpen(true);
  // Closes the composer, not the panel: with the large chat open this changes nothing.
  chat.setDefaultPetChatCompactOpen(false);
  assert.ok(chat.isDefaultPetChatExpanded());
  assert.ok(pet.getDefaultPetWindow()?.isFocused(), 'no other key leads there');
  assert.ok(!chat.canOpenDefaultPetChat());
});

test('only the page of the default pet chats', async t => {
  const { chat, pet, petWindows, desktop } = setUp(t);
  pet.showDefaultPet();
  const { page } = petWindows.createAgentPetWindow({
    petId: 'builtin',
    displayName: 'Another',
    position: { x: 0, y: 0 },
    content: {},
    onCloseRequested() {},
  });
  // A message without an answer is dropped silently when it comes from another pet's page, whereas
  // a request is refused with an error.
  desktop.notify(page, defaultPetChatCompactOpen);
  assert.equal(chat.isDefaultPetChatCompactOpen(), false);
  await assert.rejects(desktop.request(page, defaultPetChatSendMessage, 'Hi'), {
    message: 'Chat request came from an unexpected window.',
  });
});

test('each button of the chat does what it says', async t => {
  const { openComposer, page, desktop, asked, pet } = setUp(t);
  await openComposer();
  for (const [name, message] of Object.entries(defaultPetChatVoiceRequests)) {
    await desktop.request(page(), message);
    // Takes the entries out while comparing, so each button is checked against an empty list.
    assert.deepEqual(asked.splice(0), [`${name}Talk`]);
  }
  desktop.notify(page(), defaultPetChatCancelTurn);
  assert.deepEqual(asked.splice(0), ['cancel']);
  desktop.notify(page(), defaultPetChatExpand);
  assert.equal(pet.getDefaultPetPanelState(), 'expanded-chat');
  desktop.notify(page(), defaultPetChatCollapse);
  assert.equal(pet.getDefaultPetPanelState(), 'collapsed');
  await openComposer();
  desktop.notify(page(), defaultPetChatOpenProviders);
  // The panel was collapsed before the providers opened. In the other order this would read
  // "providers compact-chat".
  assert.deepEqual(asked, ['providers collapsed']);
});

test('a message is answered for once its turn has begun, or refused with the reason', async t => {
  const { openComposer, page, desktop } = setUp(t);
  await openComposer();
  // Returns although the stub's turn doesn't end, because the change to "thinking" already counts
  // as its beginning.
  await desktop.request(page(), defaultPetChatSendMessage, 'Hello');
  await assert.rejects(desktop.request(page(), defaultPetChatSendMessage, 'Again'), { message: 'Busy.' });
});

test('the page hears the conversation and of the model while it shows them', async t => {
  const { chat, openComposer, pet, page, desktop, chooseModel } = setUp(t);
  // Lists whole snapshots first and changes after them. That matches the order of events here, as
  // the page gets one snapshot and then a change.
  const heard = () => ({
    activities: [
      ...desktop.sentTo(page(), defaultPetChatEvent).map(([{ snapshot }]) => snapshot.activity),
      ...desktop.sentTo(page(), defaultPetChatChange).map(([{ now }]) => now.activity),
    ],
    model: desktop.sentTo(page(), defaultPetChatHasModel).at(-1)?.[0],
  });
  await openComposer();
  while (heard().model === undefined) await turn();
  assert.deepEqual(heard(), { activities: ['idle'], model: false });

  // Its user has been in the Control Center meanwhile.
  chooseModel();
  // The focus has to leave first, so that coming back is an event the chat can hear.
  desktop.focusWindow(undefined);
  desktop.focusWindow(pet.getDefaultPetWindow());
  await turn();
  assert.equal(heard().model, true);

  desktop.notify(page(), defaultPetChatCompactClose);
  // The composer is closed now. The message still goes through, but the page hears nothing of the
  // turn until the composer opens again.
  await desktop.request(page(), defaultPetChatSendMessage, 'Hello');
  assert.deepEqual(heard().activities, ['idle']);
  chat.setDefaultPetChatCompactOpen(true);
  assert.deepEqual(heard().activities, ['idle', 'thinking']);

  // Lets the answer about the model that the opening asked for arrive, so it isn't counted below.
  await turn();
  const before = desktop.sentTo(page(), defaultPetChatHasModel).length;
  desktop.focusWindow(undefined);
  desktop.focusWindow(pet.getDefaultPetWindow());
  await turn();
  // The chat has opened twice by now. A focus listener left over from the first time would make
  // this before + 2.
  assert.equal(desktop.sentTo(page(), defaultPetChatHasModel).length, before + 1, 'however often it opened');
});

test('a page that has missed a change is told the whole conversation', async t => {
  const { openComposer, page, desktop, say } = setUp(t);
  await openComposer();
  const items = [
    { kind: 'message', id: '1', turnId: '1', role: 'user', source: 'typed', text: 'Hi' },
  ] as const;
  say({ items });
  const whole = () => desktop.sentTo(page(), defaultPetChatEvent).map(([{ snapshot }]) => snapshot.items);
  // The new item went out as a change, so the only whole conversation the page has had is the
  // empty one.
  assert.deepEqual(whole(), [[]]);
  desktop.notify(page(), defaultPetChatMissed);
  assert.deepEqual(whole(), [[], items]);
});

test('talking brings a hidden pet up, its end doesn’t, and the open chat hears how it goes', async t => {
  const { pet, talkIs, openComposer, page, desktop } = setUp(t);
  // An ended talk must not create a window either, so this comes before the pet has ever been
  // shown.
  talkIs({ status: 'ended' });
  assert.equal(pet.getDefaultPetWindow(), undefined);
  talkIs({ status: 'active', activity: 'listening' });
  while (!pet.isDefaultPetVisible()) await turn();
  pet.hideDefaultPet();
  talkIs({ activity: 'speaking' });
  talkIs({ status: 'ended', activity: null });
  assert.equal(pet.isDefaultPetVisible(), false);
  await openComposer();
  talkIs({ status: 'active', activity: 'thinking' });
  const heard = desktop.sentTo(page(), defaultPetChatVoiceEvent).map(([{ activity }]) => activity);
  // Looks at the last message, because opening the composer has already sent the talk as it stood
  // then.
  assert.equal(heard.at(-1), 'thinking');
});

test('where nobody can tell whether there is a model, people may try', async t => {
  const { openComposer, page, desktop, chooseModel } = setUp(t);
  // Makes hasModel fail instead of answering no. The page is told true, so the composer doesn't
  // turn its user away over an unreadable setting.
  chooseModel('unknown');
  await openComposer();
  const told = () => desktop.sentTo(page(), defaultPetChatHasModel);
  while (told().length === 0) await turn();
  assert.deepEqual(told(), [[true]]);
});
