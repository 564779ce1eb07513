/** Composer and panel on a real pet, used by hand. */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { PetAssistantConversationSnapshot } from '../../../protocol/conversation';
import { createDefaultPet, createDefaultPetChat } from '../../../src/default-pet';
import { silentTalk } from '../../../src/default-pet/testing';
import type { DesktopWindow } from '../../../src/platform';
import { until, xdotool } from '../../../src/platform/gtk/test-rig';
import { startPetRig } from '../testing';

/**
 * Taken from the snapshot type, so that the items which the tests make up follow the protocol when
 * it changes.
 */
type Item = PetAssistantConversationSnapshot['items'][number];

/**
 * What each call of `say` starts from. Since it carries no `terminal` and is idle, a conversation
 * that had failed is no longer failed once something new is said.
 */
const silence: PetAssistantConversationSnapshot = {
  conversationId: 'conversation',
  items: [],
  activity: 'idle',
  lastSequence: 0,
  revision: 0,
};

/** For a pet that nobody has seen yet. */
async function openChat(t: TestContext, typedAtOnce = '', hasModel = true) {
  // Within this function `test` is the rest of the rig and hides the imported test function.
  const { people, ...test } = await startPetRig(t);
  test.state.recordDefaultPetPosition({ x: 0, y: 0 }, 'display');
  const pet = createDefaultPet({ ...test, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  // Conversation and talk share one set, so a change of either calls the listeners of both. They
  // are told nothing but that something changed, and read the snapshots through the getters below.
  // The new snapshot must therefore be in place before they are called.
  const listeners = new Set<() => void>();
  let snapshot = silence;
  let talk = silentTalk.getTalkSnapshot();
  // Lays the changes over the talk as it is, so whatever a call leaves out stays. An error that
  // was told once has to be taken back with `error: null`.
  function tellTalk(changes: Partial<typeof talk>): void {
    talk = { ...talk, ...changes };
    for (const listener of listeners) listener();
  }
  // Takes the whole conversation, not just what is new: the items given replace those before. Both
  // counters go up by one, so the first call makes sequence 1 and revision 1.
  function say(...items: Item[]): void {
    const { lastSequence, revision } = snapshot;
    snapshot = { ...silence, items, lastSequence: lastSequence + 1, revision: revision + 1 };
    for (const listener of listeners) listener();
  }
  const sent: string[] = [];
  let refusal: Error | undefined;
  // Undefined until `keepWaiting` is called, and awaiting undefined holds nobody up.
  let judged: Promise<void> | undefined;
  const chat = createDefaultPetChat({
    bridge: test.platform.bridge,
    defaultPet: pet,
    conversation: {
      getSnapshot: () => snapshot,
      subscribe(listener) {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      // The refusal is looked up after the wait, so `refuse` still counts for a message that is
      // already on its way. A refused message never gets into `sent`.
      async sendTypedMessage(text) {
        await judged;
        if (refusal) throw refusal;
        sent.push(text);
      },
      cancelTypedTurn() {},
    },
    talk: {
      ...silentTalk,
      getTalkSnapshot: () => talk,
      onTalkEvent(listener) {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      // These two stand in for a real talk: they tell the next state at once. Toggling leaves the
      // status as it was, so a talk that was started stays active while its activity turns from
      // listening to thinking.
      startTalk: async () => tellTalk({ status: 'active', activity: 'listening', canSubmitRecording: true }),
      toggleTalk: async () => tellTalk({ activity: 'thinking', canSubmitRecording: false }),
    },
    hasModel: async () => hasModel,
    openProviders() {},
  });
  // The page sends its messages as requests, so somebody has to answer them before the composer
  // opens.
  chat.installDefaultPetChatIpcHandlers();
  chat.setDefaultPetChatCompactOpen(true);
  const window = pet.getDefaultPetWindow() as DesktopWindow;
  const { page } = window;
  // Waits for the window alone and not for the field, so the keys may come before the page is
  // ready for them. That is what the test about early typing needs.
  if (typedAtOnce) {
    await until(() => window.isFocused());
    xdotool('type', typedAtOnce);
  }
  const run = (code: string) => page.runScript(code);
  // Takes a JavaScript expression as text and waits until it is true in the page. The expression
  // has to begin on its first line, because a line break straight after `return` would end the
  // statement and give undefined.
  const shows = (test: string) => until(() => run(`return ${test}`) as Promise<boolean>);
  // From here on a test can type without waiting, since the keys go to the field that has the
  // keyboard.
  await shows('document.hasFocus() && document.activeElement?.localName === "textarea"');
  return {
    chat,
    pet,
    state: test.state,
    run,
    shows,
    people,
    sent,
    tellTalk,
    /** Whoever sends something waits for its answer until the answered function is called. */
    keepWaiting() {
      // The promise runs its function at once, so `goOn` already resolves it when the caller gets
      // the answer. The resolved promise stays in `judged`, so later messages pass without a wait
      // until this is called again.
      let goOn = () => {};
      judged = new Promise(resolve => (goOn = resolve));
      return () => goOn();
    },
    // Stays in force for later messages until it is called with undefined. An empty reason would
    // still refuse.
    refuse(reason: string | undefined) {
      refusal = reason === undefined ? undefined : new Error(reason);
    },
    say,
    // Changes nothing but the activity: items and counters stay as they are.
    work(activity: PetAssistantConversationSnapshot['activity']) {
      snapshot = { ...snapshot, activity };
      for (const listener of listeners) listener();
    },
    // Tells two snapshots, as a real turn would: first the question, then its failure, which names
    // the same turn. From revision 0 these are revisions 1 and 2. The question replaces whatever
    // was said before.
    failAt(question: string) {
      const turnId = 'failed';
      say({ kind: 'message', id: 'question', turnId, role: 'user', source: 'typed', text: question });
      const revision = snapshot.revision + 1;
      snapshot = { ...snapshot, revision, activity: 'failed', terminal: { turnId, status: 'failed' } };
      for (const listener of listeners) listener();
    },
  };
}

/**
 * What is written in the field that has the keyboard. If something without a value has it, this is
 * undefined, so comparing it with a text checks the focus as well.
 */
const field = 'document.activeElement?.value';

test('a message is written and sent by keyboard alone, and a refused one keeps its words', async t => {
  const { chat, run, shows, sent, refuse } = await openChat(t);
  xdotool('type', 'Hello');
  await shows(`${field} === "Hello"`);
  // With this one, an input method accepts its suggestion.
  const accepting = "{ key: 'Enter', isComposing: true, bubbles: true, cancelable: true }";
  // `dispatchEvent` gives false when a listener has prevented the default, which is possible just
  // for a cancelable event. True, with the words still there, means that the composer left this
  // Enter to the input method.
  const isLeftToIt = `document.activeElement.dispatchEvent(new KeyboardEvent('keydown', ${accepting}))`;
  assert.deepEqual([await run(`return ${isLeftToIt}`), await run(`return ${field}`)], [true, 'Hello']);
  refuse('Busy right now.');
  xdotool('key', 'Return');
  await shows(
    `${field} === "Hello" && document.querySelector(".compact-composer-error .chat-error-text").textContent === "Busy right now."`,
  );
  // The page has put the refused words back, so a second Return sends them without typing. `sent`
  // then has them once, since the refused try was not recorded.
  refuse(undefined);
  xdotool('key', 'Return');
  await until(() => !chat.isDefaultPetChatCompactOpen());
  assert.deepEqual(sent, ['Hello']);
});

test('a refused message comes back above what was written meanwhile', async t => {
  const { shows, refuse, keepWaiting, run } = await openChat(t);
  xdotool('type', 'Hello');
  await shows(`${field} === "Hello"`);
  refuse('Busy right now.');
  // Has to come before Return. Otherwise the refusal could arrive before the second text is typed.
  const goOn = keepWaiting();
  xdotool('key', 'Return');
  // The page empties the field before it asks the host, so there is room for new words while the
  // first message waits.
  await shows(`${field} === ""`);
  xdotool('type', 'And tea');
  await shows(`${field} === "And tea"`);
  goOn();
  await shows('document.querySelector(".compact-composer-error .chat-error-text").textContent !== ""');
  // The page joins the refused message and the present draft with a line break and skips an empty
  // one. That is why "Hello" came back without an extra line in the test before, where nothing had
  // been written meanwhile.
  assert.equal(await run(`return ${field}`), 'Hello\nAnd tea');
});

test('whoever writes too early is told what to wait for, and only until that is over', async t => {
  const { pet, shows, sent, work, tellTalk, run } = await openChat(t);
  pet.setDefaultPetPanelState('expanded-chat');
  // Composer and panel have a field each. Waiting for the one in the panel makes sure that the
  // keys go there.
  await shows('document.activeElement?.matches(".chat-textarea")');
  xdotool('type', 'Hello');
  await shows(`${field} === "Hello"`);
  const banner = 'document.querySelector(".chat-error-banner")';
  const status = 'document.querySelector(".chat-status-text").textContent';
  // One reason at a time: the page asks about the talk before it asks about the last message, so
  // with both going on the second reason would not be seen.
  for (const [begin, end, reason] of [
    [() => work('thinking'), () => work('idle'), "I'm still at your last message"],
    [() => tellTalk({ status: 'active' }), () => tellTalk({ status: 'ended' }), "We're still talking"],
  ] as const) {
    begin();
    // Until the page has heard of it, Return would send the message instead of showing a reason.
    await shows(`${status} !== "Ready"`);
    xdotool('key', 'Return');
    await shows(`!${banner}.hidden && ${banner}.textContent.includes(${JSON.stringify(reason)})`);
    end();
    await shows(`${status} === "Ready"`);
    // Read once, without waiting. The page takes the reason away in the same step in which it
    // writes "Ready", whereas a wait could also be ended by the timer that hides errors after 6000
    // ms.
    assert.deepEqual(await run(`return [${banner}.hidden, ${field}]`), [true, 'Hello'], reason);
  }
  assert.deepEqual(sent, []);
});

test('without a model, whoever sends something is told so, and keeps the words', async t => {
  const { pet, shows, sent } = await openChat(t, '', false);
  xdotool('type', 'Hello');
  // "Hello" is typed once, in the composer. The panel has it too because both fields show the same
  // draft.
  for (const [surface, notice] of [
    ['compact-chat', '.compact-composer-error'],
    ['expanded-chat', '.chat-error-banner'],
  ] as const) {
    pet.setDefaultPetPanelState(surface);
    await shows(`document.hasFocus() && ${field} === "Hello"`);
    // The page takes it that there is a model until the host says otherwise, and Return before
    // that would send the message. The button in the composer tells this for both rounds, because
    // the page updates both notices whichever is open.
    await shows('document.querySelector(".compact-composer-error .chat-providers-btn").hidden === false');
    xdotool('key', 'Return');
    const text = `document.querySelector("${notice} .chat-error-text")`;
    await shows(`${text}.textContent.includes("First choose a model") && ${field} === "Hello"`);
    // The notice has a height, so it is seen, and its text isn't taller than its box, so no line
    // is cut off.
    await shows(`${text}.offsetHeight > 0 && ${text}.scrollHeight <= ${text}.clientHeight`);
  }
  assert.deepEqual(sent, []);
});

test('a question without an answer is asked again with one press, in the composer and in the panel', async t => {
  const { pet, run, shows, sent, failAt } = await openChat(t);
  for (const [surface, card] of [
    ['compact-chat', '.burrowly-compact-composer'],
    ['expanded-chat', '.burrowly-chat-panel .chat-failure'],
  ] as const) {
    pet.setDefaultPetPanelState(surface);
    failAt('Why is it red?');
    const button = `document.querySelector("${card} .chat-retry-btn")`;
    // A hidden button has no height, so this waits until it can be seen and not merely until it
    // exists.
    await shows(`${button}?.offsetHeight > 0`);
    await run(`${button}.click()`);
    await until(() => sent.length > 0);
    // `splice` empties the list while it is compared. If the first message stayed, the wait in the
    // second round would be over before the button had done anything.
    assert.deepEqual(sent.splice(0), ['Why is it red?']);
  }
});

test('nothing is lost of what people type before the chat is there', async t => {
  const typed = 'Remind me to stretch';
  const { shows } = await openChat(t, typed);
  await shows(`${field} === ${JSON.stringify(typed)}`);
});

test('people go on writing after a look into the menu, and when they come back from elsewhere', async t => {
  const { pet, run, shows, people } = await openChat(t);
  const { x, y, width, height } = (pet.getDefaultPetWindow() as DesktopWindow).getBounds();
  // Places are given from the middle of the window and from its bottom edge, and turned into
  // places on the screen. `press(0, 90, '3')` is a right click 90 px above the bottom edge, in the
  // middle.
  const press = (fromMiddle: number, fromBottom: number, button: string) =>
    xdotool('mousemove', `${x + width / 2 + fromMiddle}`, `${y + height - fromBottom}`, 'click', button);
  press(0, 90, '3');
  await people.chooseMenu([]);
  xdotool('type', 'Hello');
  await shows(`${field} === "Hello"`);
  // So far to the right it lands beside the window, and the page loses the keyboard.
  press(600, 90, '1');
  await shows('!document.hasFocus()');
  // The middle of the field in the measure that `press` takes. The field is still the active
  // element although the window has lost the keyboard. In a page 420 px wide, a field that begins
  // at 110 and is 200 wide gives 110 + 100 - 210 = 0, straight below the middle.
  const [right = 0, above = 0] = (await run(`
    const { x, y, width, height } = document.activeElement.getBoundingClientRect();
    return [x + width / 2 - innerWidth / 2, innerHeight - y - height / 2];`)) as number[];
  press(right, above, '1');
  await shows('document.hasFocus()');
});

test('a paused pet, which says nothing in bubbles, answers in its panel', async t => {
  const { pet, shows } = await openChat(t);
  pet.setDefaultPetPaused(true);
  pet.refresh();
  // The page looks at this mark after sending, to choose between closing the composer and opening
  // the panel, so it has to be there before Return.
  await shows('document.documentElement.dataset.paused === "true"');
  xdotool('type', 'Hello');
  await shows(`${field} === "Hello"`);
  xdotool('key', 'Return');
  await until(() => pet.getDefaultPetPanelState() === 'expanded-chat');
});

test('people talk from the panel by keyboard alone', async t => {
  const { pet, run, shows, tellTalk } = await openChat(t);
  pet.setDefaultPetPanelState('expanded-chat');
  await shows('document.activeElement?.matches(".chat-textarea")');
  // The second button belongs to a talk that is going on, so the order of the rows matters. Return
  // on a button with the keyboard is a click for the page.
  for (const [button, answer] of [
    ['.chat-voice-btn', 'Listening to you...'],
    ['.chat-voice-action-btn.is-toggle', 'Thinking...'],
  ]) {
    await run(`document.querySelector("${button}").focus()`);
    xdotool('key', 'Return');
    await shows(`document.querySelector(".chat-voice-text").textContent === "${answer}"`);
  }
  // The button that was pressed is gone.
  await shows('document.activeElement?.matches(".chat-textarea")');
  // The panel shows why a talk ended if it was going on until now, which the two presses above
  // have seen to.
  tellTalk({ status: 'ended', error: { scope: 'input', message: 'Nobody spoke.' } });
  await shows('document.querySelector(".chat-error-banner").textContent.includes("Nobody spoke.")');
  // A talk that begins again clears the error in the page. `error: null` is needed here because
  // `tellTalk` keeps what it isn't given.
  tellTalk({ status: 'active', activity: 'speaking', muted: true, error: null });
  await shows('document.querySelector(".chat-voice-text").textContent === "Speaking..."');
  // No wait is needed: the page clears the banner before it writes the new voice text.
  assert.equal(await run('return document.querySelector(".chat-error-banner").hidden'), true);
  // The buttons stay in the page and are hidden when they don't apply, so the hidden ones are left
  // out. Sorting the names keeps their order in the panel out of the test.
  const offered = '[...document.querySelectorAll(".chat-voice-action-btn")].filter(({ hidden }) => !hidden)';
  assert.deepEqual(await run(`return ${offered}.map(({ dataset }) => dataset.voice).sort()`), [
    'end',
    'interrupt',
    'unmute',
  ]);
});

test('at the top of the screen the pet comes down until its composer is all there', async t => {
  const { pet, run, shows } = await openChat(t);
  await shows('document.querySelector(".burrowly-compact-composer").offsetHeight > 0');
  const window = pet.getDefaultPetWindow() as DesktopWindow;
  // Moves the window partly above the screen, where the composer on the pet's head would be cut
  // off.
  window.setBounds({ ...window.getBounds(), y: -290 });
  await until(async () => {
    const [top = 0, bottom = 0, lastLine = 0] = (await run(`
      const card = document.querySelector('.burrowly-compact-composer').getBoundingClientRect();
      const form = document.querySelector('.compact-composer-form').getBoundingClientRect();
      return [card.top - innerHeight, card.bottom, form.bottom];`)) as number[];
    // `top` is the upper edge of the card counted from the bottom of the page, so it is negative,
    // and adding `y + height` gives its place on the screen. With y -290, height 640 and `top`
    // -390 that is -40: 40 px are out of sight. The form must also end above the lower edge of its
    // card.
    const { y, height } = window.getBounds();
    return y > -290 && lastLine < bottom && y + height + top >= 0;
  });
});

test('in a corner of the screen the panel is all there, and what was written came along', async t => {
  const { pet, run, shows } = await openChat(t);
  xdotool('type', 'Draft');
  xdotool('key', 'shift+Return', 'type', 'of two lines');
  await shows(`${field} === "Draft\\nof two lines"`);
  pet.setDefaultPetPanelState('expanded-chat');
  await shows(`document.activeElement?.matches(".chat-textarea") && ${field} === "Draft\\nof two lines"`);
  // The field has grown with the text: with both lines in it there is nothing to scroll.
  await shows('document.activeElement.scrollHeight <= document.activeElement.clientHeight');
  await until(async () => {
    const { width, height } = (pet.getDefaultPetWindow() as DesktopWindow).getBounds();
    const place = (await run(`
      const { left, top, right } = document.querySelector('.burrowly-chat-panel').getBoundingClientRect();
      return [left - innerWidth / 2, innerHeight - top, right - innerWidth / 2];`)) as number[];
    // The zeros would not let a missing measure pass, since the panel has to be wider than 340 px.
    const [left = 0, above = 0, right = 0] = place;
    // At rest the window fills the corner: 170 px to the left of its middle, and 420 px above its bottom edge.
    return (
      width === 420 && height === 640 && left >= -170 && above <= 420 && right <= 210 && right - left > 340
    );
  });
});

test('what a model writes is text, and what is new leaves the rest alone', async t => {
  const { pet, run, shows, say } = await openChat(t);
  const message = { kind: 'message', source: 'typed' } as const;
  const question = { ...message, id: '1', turnId: '1', role: 'user', text: '<b>Hi</b>' } as const;
  // If this were taken as markup, the image would fail to load and remove the body, and the style
  // would hide the page.
  const markup = '<img src=x onerror="document.body.remove()"><style>*{display:none}</style>';
  pet.setDefaultPetPanelState('expanded-chat');
  say(question);
  await shows('document.querySelector(".chat-msg") !== null');
  // A mark on the element itself. It is lost if the list is built anew, so the comparison below
  // shows that the first message kept its element.
  await run('document.querySelector(".chat-msg").isOld = true');
  say(question, { ...message, id: '2', turnId: '1', role: 'assistant', text: markup });
  await shows('document.querySelectorAll(".chat-msg").length === 2');
  assert.deepEqual(
    await run(
      'return [...document.querySelectorAll(".chat-msg")].map(one => [one.isOld ?? false, one.textContent])',
    ),
    [
      [true, `You: ${question.text}`],
      [false, `Quillby: ${markup}`],
    ],
  );
  assert.equal(await run('return document.querySelectorAll(".chat-msg :is(b, img, style)").length'), 0);
});

test('whatever gets lost on the way, the panel has the whole conversation, and what people selected', async t => {
  const { pet, run, shows, say } = await openChat(t);
  const { page } = pet.getDefaultPetWindow() as DesktopWindow;
  const items = ['One', 'Two', 'Three', 'Four', 'Five'].map(
    (text): Item => ({ kind: 'message', source: 'typed', role: 'user', id: text, turnId: text, text }),
  );
  const words = 'Array.from(document.querySelectorAll(".chat-msg-bubble"), one => one.textContent).join(" ")';
  pet.setDefaultPetPanelState('expanded-chat');
  say(...items.slice(0, 2));
  await shows(`${words} === "One Two"`);
  // The selection hangs on the elements of the first message and would go with them if they were
  // replaced.
  await run('getSelection().selectAllChildren(document.querySelector(".chat-msg-bubble"))');

  // One change is lost on purpose: what is said while `send` does nothing doesn't reach the page.
  // The next change then builds on something the page never had. The page can't apply it and tells
  // the host that it missed something.
  const { send } = page;
  page.send = () => {};
  say(...items.slice(0, 3));
  page.send = send;
  say(...items.slice(0, 4));
  await shows(`${words} === "One Two Three Four"`);
  assert.equal(await run('return getSelection().toString()'), 'One');

  page.reload();
  // Said without waiting for the page to come back, so this may be told before anybody listens
  // there. The page still has to end up with all five.
  say(...items);
  await shows(`${words} === "One Two Three Four Five"`);
  // The oldest message goes, so the page has to take something out and not just add to its end.
  say(...items.slice(1));
  await shows(`${words} === "Two Three Four Five"`);
});

test('a message that was still entering when the panel closed stands in its place the next time', async t => {
  const { pet, run, shows, say } = await openChat(t);
  pet.setDefaultPetPanelState('expanded-chat');
  await run(`
    const slowly = document.createElement('style');
    slowly.textContent = '.chat-transcript > .is-new { animation-duration: 1h !important }';
    document.head.append(slowly);`);
  const message = { kind: 'message', source: 'typed', turnId: '1' } as const;
  const item = { ...message, role: 'assistant', text: 'Hello' } as const;
  say({ ...item, id: 'first' });
  await shows('document.querySelector(".chat-msg") !== null');
  // The first message already stands in the list, so the second one is what enters while the panel
  // is open.
  say({ ...item, id: 'first' }, { ...item, id: 'second' });
  await shows('document.querySelector(".chat-transcript > .is-new")?.getAnimations().length === 1');
  // With an animation of an hour, the mark can't go by itself in time. It goes because the page
  // settles its transcript on each change of surface, also when nothing of the chat stays open.
  pet.setDefaultPetPanelState('collapsed');
  await shows('document.querySelector(".chat-transcript > .is-new") === null');
});

test('a long answer is read from its question on, and whoever has read to its end stays there', async t => {
  const { pet, run, shows, say } = await openChat(t);
  const message = { kind: 'message', source: 'typed', turnId: '1' } as const;
  const question = { ...message, id: '1', role: 'user', text: 'Tell me a story' } as const;
  const answer = { ...message, id: '2', role: 'assistant', text: 'Once upon a time.\n'.repeat(60) } as const;
  const more = { ...message, id: '3', turnId: '2', role: 'assistant', text: 'Oh!' } as const;
  const list = 'document.querySelector(".chat-transcript")';
  // One pixel of tolerance, because `scrollTop` can have a fraction while the two heights are
  // rounded.
  const isAtEnd = `${list}.scrollTop + ${list}.clientHeight >= ${list}.scrollHeight - 1`;
  pet.setDefaultPetPanelState('expanded-chat');
  say(question, answer);
  // Makes sure that the answer is much longer than the list. Otherwise question and end would be
  // in sight together, and the checks below would prove nothing.
  await shows(`${list}.scrollHeight > 2 * ${list}.clientHeight`);
  // The question has to be in the upper half of the list. In a list from 100 to 500, its top may
  // be at 100 or lower, but above 300.
  await shows(`(() => {
    const { top } = document.querySelector('.is-user').getBoundingClientRect();
    const { top: edge, bottom } = ${list}.getBoundingClientRect();
    return top >= edge && top < (edge + bottom) / 2;
  })()`);
  await run(`${list}.scrollTop = ${list}.scrollHeight;`);
  await shows(isAtEnd);
  say(question, answer, more);
  // The count is asked together with the place, since the list was at its end before the new
  // message came, too.
  await shows(`document.querySelectorAll('.chat-msg').length === 3 && ${isAtEnd}`);
});

test('whoever answers a bubble by keyboard types on in the chat', async t => {
  const { pet, run, shows } = await openChat(t);
  const actions = [{ id: 'done', label: 'Done', style: 'primary' } as const];
  const nothing = () => {};
  const bubble = pet.pluginBubbles.show(
    'post',
    { text: 'Tea', priority: 'urgent', actions },
    { onPresent: nothing, onAction: nothing, onSubmit: nothing, onDismiss: nothing },
  );
  await shows('document.querySelector("[data-bubble-action]") !== null');
  await run('document.querySelector("[data-bubble-action]").focus()');
  await shows('document.activeElement.matches("[data-bubble-action]")');
  // The button that has the keyboard goes with its bubble. The focus must end up in a text field
  // and not on the body.
  bubble.dismiss();
  await shows('document.activeElement.matches("textarea, input")');
});

test('whoever scrolls back finds all of a long conversation, and what they read stays where it is', async t => {
  const { pet, run, shows, say } = await openChat(t);
  const message = { kind: 'message', source: 'typed', role: 'assistant' } as const;
  // The messages differ in height: number 0 has nothing added, number 19 has nineteen sentences
  // more, and number 20 has none again. A place worked out from one height for all would be wrong.
  const words = (at: number) => `Message ${at}. ${'And so on. '.repeat(at % 20)}`;
  const list = 'document.querySelector(".chat-transcript")';
  // In the list, since the panel comes in smaller and lower than it will stand.
  const placeOfFirst = `(${list}.isRead ??= ${list}.firstElementChild).offsetTop - ${list}.scrollTop`;
  pet.setDefaultPetPanelState('expanded-chat');
  say(
    ...Array.from({ length: 120 }, (_, at) => ({
      ...message,
      id: `${at}`,
      turnId: `${at}`,
      text: words(at),
    })),
  );
  await shows(`${list}.lastElementChild?.textContent.includes('Message 119')`);
  // Of 120 messages, fewer than 60 are in the page at first. The rest come as people scroll back.
  assert.ok(Number(await run(`return ${list}.childElementCount`)) < 60);
  await shows(`${list}.clientHeight > 0`);
  // The panel comes in from below.
  await shows('document.querySelector(".burrowly-chat-panel").getAnimations({ subtree: true }).length === 0');
  // Scrolling and measuring happen in one script, so no older messages can come in between. The
  // first element is remembered as the one being read. If it lies at 0, its place is -150. Once
  // 900 px have come in above it, 900 - 1050 is -150 again.
  const before = await run(`${list}.scrollTop = 150; return ${placeOfFirst}`);
  await shows(`${list}.firstElementChild !== ${list}.isRead`);
  assert.equal(await run(`return ${placeOfFirst}`), before);
  // Scrolls to the top again at each try, since older messages come in portions and push the top
  // away.
  await shows(`(${list}.scrollTop = 0, ${list}.firstElementChild.textContent.includes('Message 0.'))`);
  pet.setDefaultPetPanelState('collapsed');
  await shows(`${list}.childElementCount < 60`);
});

test('a click on an answer that the bubble cuts leads to the rest of it', async t => {
  const { chat, pet, run, shows } = await openChat(t);
  chat.setDefaultPetChatCompactOpen(false);
  // Compares the first nine characters, such as "Once upon", because a long text need not stand in
  // the bubble as a whole.
  const click = async (text: string) => {
    pet.sayToUser(text);
    await shows(
      `document.querySelector('.bubble')?.textContent.startsWith(${JSON.stringify(text.slice(0, 9))})`,
    );
    await run("document.querySelector('.bubble').click();");
  };
  await click('It is ten.');
  await shows('document.querySelector(".bubble") === null');
  assert.equal(pet.getDefaultPetPanelState(), 'collapsed');
  // 18 characters sixty times are 1080, more than the bubble shows.
  await click('Once upon a time. '.repeat(60));
  await until(() => pet.getDefaultPetPanelState() === 'expanded-chat');
});

test('people can write back while an answer stands', async t => {
  const { chat, pet, state, run, shows } = await openChat(t);
  state.updatePreferences({ showChatButton: true });
  chat.setDefaultPetChatCompactOpen(false);
  pet.sayToUser('Tea or coffee?', { stays: true });
  // The answer has to stand before the press, since it is what could cover the button. The press
  // goes to whatever lies on top at the middle of the button, so a covered one would not be
  // reached.
  await shows(`document.querySelector('.bubble')?.textContent.startsWith('Tea')`);
  // Where a hand would meet it.
  await run(`
    const { x, y, width, height } = document.querySelector('[data-burrowly-companion-launcher]').getBoundingClientRect();
    document.elementFromPoint(x + width / 2, y + height / 2).closest('button').click();`);
  await until(() => pet.getDefaultPetPanelState() === 'compact-chat');
});
