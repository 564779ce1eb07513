/*
 * Plays promised reminders through against a test pet and a fake desktop, and checks where their
 * words end up: in a bubble, in a letter, or confirmed. setUp gives each test its own rig, in
 * which fake couriers keep letters in an array and a wrapper records what the pet's bubbles say. A
 * test promises words with remind, moves the mocked clock with pass, then reads said and written
 * or clicks. Labels and waits are checked to within seconds, so time may move only through ticks.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate as settle } from 'node:timers/promises';
import { createDefaultPet } from '../../../default-pet';
import type { PetBubbleArbiter } from '../../../pet-window';
import { createTestPetWindows } from '../../../pet-window/testing';
import type { DesktopWindow } from '../../../platform';
import type { DeliveryEnd, Letter, Reminder } from '../../capabilities';
import { createReminders } from './reminders';

const secondMs = 1_000;
const minuteMs = 60 * secondMs;

/** A Monday at four in the afternoon, a pet, and a plugin that has promised something. */
async function setUp(t: TestContext) {
  const rig = createTestPetWindows(t);
  const pet = createDefaultPet({ ...rig, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  t.after(pet.close);
  pet.showDefaultPet();
  // The pet is waited for on the real clock; the timers are mocked only once it is visible.
  while (!pet.isDefaultPetVisible()) await settle();
  // setImmediate isn't mocked, so settle can let promises run between ticks. The date is built in
  // local time, which keeps "4:05 PM" true in every time zone.
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'], now: new Date(2027, 0, 4, 16) });

  const arbiter = pet.pluginBubbles as PetBubbleArbiter;
  // Taken before the mock goes in, or the wrapper below would call itself.
  const { show } = arbiter;
  let bubble: { token: string; words: string; buttons: string[] } | undefined;
  t.mock.method(arbiter, 'show', (...[plugin, descriptor, callbacks]: Parameters<typeof show>) => {
    const handle = show(plugin, descriptor, {
      ...callbacks,
      onDismiss(reason) {
        // Cleared before the callback runs, so that a bubble put up from within it would stay on
        // record.
        bubble = undefined;
        callbacks.onDismiss(reason);
      },
    });
    // Noted only after show has returned: had it dismissed an earlier bubble on the way, that
    // one's onDismiss would have cleared the new record.
    bubble = {
      token: handle.id,
      words: `${descriptor.indicator?.label}: ${descriptor.text}`,
      buttons: (descriptor.actions ?? []).map(({ label }) => label),
    };
    return handle;
  });

  let letters: { letter: Letter; end(reason: DeliveryEnd, choice?: string): void }[] = [];
  const agent = { speak: (_: unknown) => {} };
  const couriers = { areIll: false, areReady: Promise.resolve() };
  const reminders = createReminders({
    ...rig,
    defaultPet: pet,
    nameOf: id => id,
    signatureOf: () => undefined,
    delivery: {
      async register(_plugin, letter, ended) {
        // A test can hold this promise open to catch a reminder that is sent but has no handle
        // yet.
        await couriers.areReady;
        if (couriers.areIll) throw new Error('No courier could be drawn.');
        const sent = {
          letter,
          end(reason: DeliveryEnd, choice?: string) {
            // The letter leaves the list before the reminders hear of it. As dismiss looks in the
            // list first, a letter that has ended doesn't end again through its handle.
            letters = letters.filter(other => other !== sent);
            ended(reason, choice);
          },
        };
        letters.push(sent);
        return { dismiss: async () => void (letters.includes(sent) && sent.end('manual')) };
      },
    },
    events: {
      subscribe(_event, listener) {
        // No bus stands between them: agent.speak runs the listener of the reminders before it
        // returns.
        agent.speak = listener;
        return () => {};
      },
    },
  });

  const rings: string[] = [];
  const confirmed: string[] = [];
  function remind(text: string, inMinutes = 0, more: Partial<Reminder> = {}) {
    const at = Date.now() + inMinutes * minuteMs;
    const ring = () => rings.push(text);
    // The text is the key, too. A second promise with the same key withdraws the first, so
    // reminders that shall stand side by side need different texts.
    const words = { key: text, text, title: 'Reminder', bubble: { text, priority: 'urgent' } } as const;
    // What a test adds comes last and replaces the bubble as a whole, so its urgency and its two
    // minutes are gone unless the test repeats them.
    const reminder = { ...words, bubble: { ...words.bubble, durationMs: 2 * minuteMs }, at, ring, ...more };
    void reminders
      .remind({ pluginId: 'post', signal: new AbortController().signal }, reminder)
      .then(answer => {
        // An entry tells which way it was confirmed: "School done" by a click on the pet, plain
        // "School" by a click on its letter. Answers without a confirmation are left out.
        if (answer.isConfirmed) confirmed.push([text, answer.action].filter(Boolean).join(' '));
      });
  }
  async function pass(seconds: number) {
    // Each look awaits something before it sets the next timer, so a single long tick would skip
    // the looks in between. Time is rounded up to whole steps: pass(12) takes 15 seconds.
    for (let passed = 0; passed < seconds; passed += 5) {
      t.mock.timers.tick(5 * secondMs);
      await settle();
    }
  }
  return {
    ...{ ...rig, pet, agent, couriers, reminders, rings, confirmed, remind, pass },
    // These are functions because bubble and letters are reassigned; tests that destructure the
    // rig would otherwise keep the values from its start.
    said: () => bubble?.words,
    buttons: () => bubble?.buttons,
    written: () => letters.map(({ letter }) => [letter.title, letter.detail].join(', ')),
    /** What people do with whatever they see of it. */
    async click() {
      // A bubble goes before any letter. It is sent "done" whatever its buttons are, while the
      // letter gets a click without a choice.
      if (bubble) arbiter.handleAction(bubble.token, 'done');
      else letters[0]?.end('click');
      await settle();
    },
    /** In the list of letters. */
    async choose(label: string) {
      const [first] = letters;
      // A label that isn't among the choices gives undefined, which counts as a plain click on the
      // courier.
      first?.end('click', first.letter.choices?.find(choice => choice.label === label)?.id);
      await settle();
    },
  };
}

type Rig = Awaited<ReturnType<typeof setUp>>;

/** What somebody is at when it is time, how it ends, and how they hear of it then. */
const badMoments: Record<string, [begin: (rig: Rig) => void, end: (rig: Rig) => void, 'bubble' | 'letter']> =
  {
    'behind slides': [() => {}, () => {}, 'letter'],
    'behind the lock screen': [
      ({ desktop }) => desktop.emitSession('lock'),
      ({ desktop }) => desktop.emitSession('unlock'),
      'bubble',
    ],
    'while the machine sleeps': [
      ({ desktop }) => desktop.emitSession('suspend'),
      ({ desktop }) => desktop.emitSession('resume'),
      'bubble',
    ],
    'away from the desk': [
      ({ desktop }) => desktop.setIdleSeconds(600),
      ({ desktop }) => desktop.setIdleSeconds(0),
      'letter',
    ],
    'while agents have news': [
      ({ agent }) => void setIntervalOf(agent),
      ({ agent }) => stopInterval(agent),
      'letter',
    ],
    'with the pet hidden': [({ pet }) => pet.hideDefaultPet(), ({ pet }) => pet.showDefaultPet(), 'letter'],
    'with pets paused': [
      ({ pet }) => pet.setDefaultPetPaused(true),
      ({ pet }) => pet.setDefaultPetPaused(false),
      'letter',
    ],
    'with a clean screen': [
      ({ pet }) => {
        pet.setDefaultPetPaused(true);
        pet.hideDefaultPet();
      },
      ({ pet }) => {
        pet.setDefaultPetPaused(false);
        pet.showDefaultPet();
      },
      'letter',
    ],
    'below a bubble that stays': [
      ({ pet }) =>
        pet.pluginBubbles.show(
          'other',
          { text: 'Listen', sticky: true },
          { onAction() {}, onSubmit() {}, onDismiss() {} },
        ),
      () => {},
      'letter',
    ],
  };

const intervals = new Map<object, NodeJS.Timeout>();
function setIntervalOf(agent: Rig['agent']) {
  // setInterval isn't mocked and would follow the real clock, so this sets a new timeout each
  // time.
  const speak = () => {
    // Five seconds is less than the twelve for which news keep the pet busy. The reminder
    // therefore finds no gap, and goes to the courier after its minute of patience.
    agent.speak({ surface: 'default' });
    intervals.set(agent, setTimeout(speak, 5 * secondMs));
  };
  speak();
}
const stopInterval = (agent: Rig['agent']) => clearTimeout(intervals.get(agent));

for (const [when, [begin, end, way]] of Object.entries(badMoments))
  test(`words that come due ${when} arrive, once`, async t => {
    const rig = await setUp(t);
    const { remind, pass, said, written, click, confirmed, rings } = rig;
    begin(rig);
    remind('School', 5);
    // 59 steps end five seconds before the reminder is due, so a ring or a letter by now would be
    // too early.
    await pass(295);
    assert.deepEqual([rings, written()], [[], []]);
    await pass(20 * 60);
    assert.deepEqual(confirmed, []);
    end(rig);
    await pass(10);
    const [bubbles, letters] = [said()?.includes('School') ? [said()] : [], written()];
    assert.deepEqual(
      [bubbles, letters],
      way === 'bubble' ? [['Due 4:05 PM: School'], []] : [[], ['School, Due Mon 4:05 PM']],
    );
    await click();
    // Had the click not settled the promise, an hour would be ample for a second letter.
    await pass(60 * 60);
    assert.deepEqual([confirmed.length, written(), rings], [1, [], ['School']]);
  });

test('what an agent asks for long leaves a reminder to the courier', async t => {
  const { pet, remind, pass, said, written } = await setUp(t);
  remind('Stretch', 0, { bubble: { text: 'Stretch', priority: 'urgent', sticky: true } });
  await pass(10);
  assert.equal(said(), 'Reminder: Stretch');
  // This sends no activity, so no news clear the sticky bubble. bringAll dismisses it once it has
  // been out of sight for a minute, and its onDismiss writes the letter.
  pet.setDefaultPetWork({ reaction: 'waiting' });
  await pass(150);
  assert.match(written().join(), /^Stretch, /);
});

test('of words that have waited, those that were due first come first', async t => {
  const { desktop, remind, pass, said } = await setUp(t);
  desktop.emitSession('lock');
  // Supper is promised first but due two minutes after School. Both are overdue at the unlock, so
  // only the sorting by dueAt puts School in front.
  remind('Supper', 3);
  remind('School', 1);
  await pass(300);
  desktop.emitSession('unlock');
  await pass(5);
  assert.match(said() ?? '', /School/);
});

test('an offer that nobody takes passes, and leaves no letter', async t => {
  const { remind, pass, said, written } = await setUp(t);
  // When its minute ends without a click, a reminder would become a letter; an offer is settled as
  // unconfirmed instead.
  remind('Tea?', 0, { as: 'offer', bubble: { text: 'Tea?', durationMs: minuteMs } });
  await pass(5);
  assert.match(said() ?? '', /Tea/);
  await pass(600);
  assert.deepEqual([said(), written()], [undefined, []]);
});

test('a practice and the chat hide no words that can’t wait', async t => {
  const { pet, remind, pass, said, click, confirmed, rings } = await setUp(t);
  // Any panel but the collapsed one makes offers wait, while a reminder is still said.
  pet.setDefaultPetPanelState('expanded-session');
  remind('School', 1);
  remind('Tea?', 1, { as: 'offer', bubble: { text: 'Tea?' } });
  await pass(70);
  assert.deepEqual([said(), rings], ['Reminder: School', ['School']]);
  await click();
  await pass(60);
  assert.deepEqual([said(), confirmed], [undefined, ['School done']]);
  pet.setDefaultPetPanelState('collapsed');
  await pass(5);
  // The offer is 75 seconds late by now and still has its plain title: only other words change to
  // "Due …" after a minute.
  assert.deepEqual([said(), rings], ['Reminder: Tea?', ['School', 'Tea?']]);
});

test('a song takes no words off the pet, and an agent’s news make a letter of them', async t => {
  const { agent, remind, pass, said, written } = await setUp(t);
  remind('School');
  await pass(5);
  // So do plugins that have the pet dance.
  agent.speak({ kind: 'react', reaction: 'celebrating', surface: 'agent' });
  await pass(5);
  assert.deepEqual([said(), written()], ['Reminder: School', []]);
  // Only the default surface counts as news. The bubble is dismissed within this call, and the
  // letter follows from its onDismiss.
  agent.speak({ kind: 'say', surface: 'default' });
  await pass(5);
  assert.deepEqual([said(), written().length], [undefined, 1]);
});

test('a reminder doesn’t fly away from under the hand that reaches for its buttons', async t => {
  const { desktop, pet, agent, remind, pass, said, written } = await setUp(t);
  remind('School');
  await pass(5);
  const { x, y } = (pet.getDefaultPetWindow() as DesktopWindow).getBounds();
  const reach = (to: number) => desktop.movePointer({ x: x + to, y: y + to });
  reach(20);
  // The pointer is on the pet, so the bubble isn't dismissed at once; a timer of four seconds
  // starts and remembers the place, 20.
  agent.speak({ kind: 'say', surface: 'default' });
  assert.equal(said(), 'Reminder: School');
  reach(60);
  // The pointer has gone from 20 to 60 meanwhile, so the hand still moves and gets four more
  // seconds.
  t.mock.timers.tick(4000);
  assert.equal(said(), 'Reminder: School');
  // Now it has rested at 60 through those four seconds, and the bubble gives way.
  await pass(5);
  assert.deepEqual([said(), written().length], [undefined, 1]);
});

test('whoever takes a letter with something to choose hears it from the pet, and loses nothing', async t => {
  const { agent, remind, pass, said, written, click, choose, confirmed } = await setUp(t);
  const actions: NonNullable<Reminder['bubble']>['actions'] = [
    { id: 'done', label: 'Done', style: 'primary' },
    { id: 'later', label: 'In 10 min', style: 'default' },
  ];
  for (const text of ['School', 'Shoes'])
    remind(text, 0, {
      as: 'letter',
      bubble: { text, priority: 'urgent', durationMs: 60 * secondMs, actions },
    });
  await pass(5);
  await click();
  // The click set isTaken, which lets this bubble stay through news that would send others away.
  agent.speak({ kind: 'say', surface: 'default' });
  assert.deepEqual([said(), written()], ['Reminder: School', ['Shoes, Due Mon 4:00 PM']]);
  // The bubble's sixty seconds run out unanswered, so School is written anew and now lies behind
  // Shoes.
  await pass(70);
  assert.deepEqual([said(), written().length, confirmed], [undefined, 2, []]);
  await click();
  await click();
  assert.deepEqual([confirmed, written().length], [['Shoes done'], 1]);
  // A choice from the list confirms at once with its id, here "later", without the way over the
  // pet.
  await choose('In 10 min');
  assert.deepEqual([confirmed, written()], [['Shoes done', 'School later'], []]);
});

test('words that came back from a letter give way to an agent, as any others do', async t => {
  const { pet, agent, remind, pass, said, written, click } = await setUp(t);
  const actions: NonNullable<Reminder['bubble']>['actions'] = [
    { id: 'done', label: 'Done', style: 'primary' },
  ];
  const bubble = { text: 'School', priority: 'urgent', durationMs: minuteMs, actions } as const;
  remind('School', 0, { as: 'letter', bubble });
  await pass(5);
  await click();
  // The bubble that was taken runs out after a minute, which also clears isTaken. Were it kept,
  // the news further down couldn't move the words.
  await pass(70);
  assert.deepEqual([said(), written().length], [undefined, 1]);
  pet.setDefaultPetPanelState('compact-chat');
  await pass(5);
  // While a panel is open, news leave bubbles alone, so it has to be collapsed before the agent
  // speaks.
  pet.setDefaultPetPanelState('collapsed');
  assert.match(said() ?? '', /School/);
  agent.speak({ kind: 'say', surface: 'default' });
  await pass(5);
  assert.deepEqual([said(), written().length], [undefined, 1]);
});

test('one with nothing to choose has a button all the same, of which its plugin knows nothing', async t => {
  const { remind, pass, said, buttons, choose, confirmed } = await setUp(t);
  remind('Break', 0, { as: 'letter' });
  remind('Tea');
  await pass(5);
  assert.deepEqual([said(), buttons()], ['Reminder: Tea', ['Got it']]);
  // The button's own id, "got-it", is dropped on confirming, so the answer carries no action.
  await choose('Got it');
  assert.deepEqual(confirmed, ['Break']);
});

test('two for one minute come one after the other, and a double click takes only the first', async t => {
  const { remind, pass, said, written, click, confirmed } = await setUp(t);
  for (const text of ['School', 'Oven']) remind(text, 1);
  await pass(60);
  assert.deepEqual([said(), written()], ['Reminder: School', []]);
  await click();
  await click();
  // Nor does one that has only just been asked for.
  remind('Tea');
  // The clock stands still here, so Tea's look finishes within the three seconds of breath after
  // the first click, and shows nothing.
  for (let turns = 0; turns < 9; turns++) await settle();
  await click();
  assert.deepEqual([said(), confirmed], [undefined, ['School done']]);
  await pass(5);
  // Oven and Tea are both due at 4:01 sharp. Sorting keeps equal ones in order, so the one
  // promised earlier is said first.
  assert.equal(said(), 'Reminder: Oven');
});

test('a letter that is gone, but not taken, comes again, and no more go out than a courier takes', async t => {
  const { remind, pass, written, click, confirmed, said } = await setUp(t);
  for (let at = 0; at < 20; at++) remind(`${at}`, 0, { as: 'letter' });
  await pass(5);
  // The other fourteen stay waiting, and each look tries them again.
  assert.equal(written().length, 6);
  for (let day = 0; day < 7; day++) await pass(24 * 60 * 60);
  assert.deepEqual([written().length, confirmed], [6, []]);
  while (written().length > 0 || said()) {
    await click();
    // Ten seconds are enough for the next look, which gives the free place to one that waits.
    await pass(10);
  }
  assert.equal(new Set(confirmed).size, 20);
});

test('whoever opens the chat gets the letters there, where the keyboard reaches them', async t => {
  const { pet, remind, pass, said, written, click, confirmed } = await setUp(t);
  for (const text of ['School', 'Oven']) remind(text, 0, { as: 'letter' });
  await pass(5);
  assert.deepEqual([said(), written().length], [undefined, 2]);
  pet.setDefaultPetPanelState('compact-chat');
  await pass(5);
  assert.deepEqual([said(), written().length], ['Reminder: School', 1]);
  await click();
  // The next letter is fetched only after the three seconds of breath, and one at a time.
  await pass(5);
  assert.deepEqual([said(), written(), confirmed], ['Reminder: Oven', [], ['School done']]);
  // Nobody has pressed anything.
  await pass(180);
  assert.deepEqual([said(), written().length], [undefined, 1]);
});

test('the end of its plugin takes everything along', async t => {
  const { remind, pass, said, written, reminders, confirmed, couriers } = await setUp(t);
  remind('School');
  remind('Oven', 0, { as: 'letter' });
  await pass(5);
  assert.deepEqual([said(), written().length], ['Reminder: School', 1]);
  let finish = () => {};
  // Shoes now hangs inside register, with no handle yet that withdraw could dismiss.
  couriers.areReady = new Promise(resolve => (finish = resolve));
  remind('Shoes', 0, { as: 'letter' });
  await pass(5);
  reminders.withdraw('post');
  // The handle arrives when the promise is already gone, so write itself has to dismiss the
  // letter.
  finish();
  await pass(300);
  assert.deepEqual([said(), written(), confirmed], [undefined, [], []]);
});

test('words for which no courier could be found are sent a minute later', async t => {
  const { couriers, remind, pass, written, click, confirmed } = await setUp(t);
  couriers.areIll = true;
  remind('School', 0, { as: 'letter' });
  await pass(5);
  couriers.areIll = false;
  // The first try fails at 5 seconds, as pass ticks before the look goes on. The next is due at
  // 65: nothing at 55, a letter at 70.
  await pass(50);
  assert.deepEqual(written(), []);
  await pass(15);
  assert.equal(written().length, 1);
  await click();
  assert.deepEqual(confirmed, ['School']);
});
