/*
 * Runs the check-ins against a pet reduced to a real bubble arbiter, a panel state and a page that
 * records what it keeps. `setUp` catches the handlers that the code registers on the bridge, so a
 * test speaks as the page by calling them, and as the check-in service through `tell` and `due`.
 * What the arbiter renders lands in `shown` and `token`, which the assertions read. The cases
 * follow a question from its offer through the panel to the thanks, with the states that hold each
 * step back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  defaultPetCheckInClose,
  defaultPetCheckInSubmit,
  type LateAnswer,
  type ManagerCheckInPetItem,
  type ManagerCheckInPetSnapshot,
} from '../../protocol/check-ins';
import type { DefaultPetPanelState } from '../../protocol/pet-page';
import { t } from '../i18n';
import { createPetBubbleArbiter } from '../pet-window';
import type { DesktopWindow, Page } from '../platform';
import { createDefaultPetCheckIns } from '.';
import { createDueCheckIn } from './testing';

const nothingDue: ManagerCheckInPetSnapshot = { pendingCount: 0, activeItem: null, isAnswerKept: false };
const today = createDueCheckIn('day');

/** A pet of which only its bubbles and its panel count. */
function setUp(isAnswerKept = false) {
  let shown: string | undefined;
  let token: string | undefined;
  let panel: DefaultPetPanelState = 'collapsed';
  const pet = { isPaused: false, isElsewhere: false };
  /** What its page was told to show, and how many questions its button. */
  const kept: ManagerCheckInPetSnapshot[] = [];
  const counts: number[] = [];
  const page = {
    keep: (_: unknown, snapshot: ManagerCheckInPetSnapshot) => void kept.push(snapshot),
  } as Page;
  // Does nothing until `subscribe` puts the real listener here, which happens while
  // `createDefaultPetCheckIns` runs.
  let tell = (_: ManagerCheckInPetSnapshot) => {};
  let due = nothingDue;
  /** What the page says, by its message. */
  const says = new Map<unknown, (...said: unknown[]) => unknown>();
  const bubbles = createPetBubbleArbiter(
    (_, active) => {
      // The token changes with the active bubble, so `press` and `clickAway` act on whatever is
      // rendered at that moment.
      token = active?.token;
      shown = active?.bubble.markdownHtml ?? active?.bubble.text;
    },
    () => false,
  );
  const checkIns = createDefaultPetCheckIns({
    bridge: {
      on(message, hear) {
        says.set(message, hear as () => unknown);
        return () => {};
      },
      handle(message, answer) {
        says.set(message, answer as () => unknown);
        return () => {};
      },
    },
    defaultPet: {
      getDefaultPetPage: () => page,
      getDefaultPetPaused: () => pet.isPaused,
      isDefaultPetElsewhere: () => pet.isElsewhere,
      canDefaultPetCarry: () => true,
      summonDefaultPet: () => ({ page }) as DesktopWindow,
      getDefaultPetPanelState: () => panel,
      setDefaultPetPanelState(state) {
        panel = state;
      },
      setDefaultPetDueCheckIns: count => void counts.push(count),
      pluginBubbles: bubbles,
    },
    checkIns: {
      getPetSnapshot: () => due,
      subscribe(listener) {
        // Nothing is told on subscribing here, so `counts` holds just what a test tells by itself.
        tell = listener;
        return () => {};
      },
      // The reply never names an active item. The thanks must therefore come from the snapshot
      // read before submitting, which is why `answer` sets `due` first.
      submit: async () => ({ ...nothingDue, isAnswerKept }),
    },
  });
  const seen: string[] = [];
  return {
    seen,
    pet,
    kept,
    counts,
    panel: () => panel,
    async press(actionId: string) {
      assert.ok(token, 'nothing is asked');
      bubbles.handleAction(token, actionId);
    },
    becomeDue(item: ManagerCheckInPetItem) {
      due = { ...nothingDue, pendingCount: 1, activeItem: item };
    },
    tell: (snapshot: ManagerCheckInPetSnapshot) => tell(snapshot),
    shows: (words: string) => shown?.includes(words) ?? false,
    async answer(item: ManagerCheckInPetItem) {
      due = { ...nothingDue, pendingCount: 1, activeItem: item };
      // With its own panel open, `wouldBeSeen` is false, so the thanks have to wait for `close`.
      panel = 'expanded-check-in';
      await says.get(defaultPetCheckInSubmit)?.(page, {});
    },
    close: () => says.get(defaultPetCheckInClose)?.(page),
    asks: ({ title }: ManagerCheckInPetItem) => shown?.includes(title) ?? false,
    tellOfLate: (lateAnswer: LateAnswer) =>
      checkIns.presentManagerCheckInOffer({ item: null, lateAnswer }, () => seen.push('late')).shown,
    offer: (item: ManagerCheckInPetItem) =>
      checkIns.presentManagerCheckInOffer({ item, lateAnswer: undefined }, () => seen.push(item.cycleId))
        .shown,
    open(state: DefaultPetPanelState) {
      panel = state;
    },
    clickAway: () => bubbles.handleDismissed(token ?? ''),
    interrupt: () =>
      bubbles.show(
        'other',
        { text: 'Listen!', priority: 'urgent', sticky: true },
        { onAction() {}, onSubmit() {}, onDismiss() {} },
      ),
  };
}

test('an offer that waits for its turn is seen when it comes, and once, however often it was made', () => {
  const { seen, asks, offer, interrupt } = setUp();
  // Urgent goes before the offer's high priority, so `onPresent` isn't called during `show` and
  // both offers return false. The second offer dismisses the first, which leaves one in the queue.
  const other = interrupt();
  assert.deepEqual([offer(today), offer(today), seen], [false, false, []]);
  other.dismiss();
  assert.deepEqual([asks(today), seen], [true, [today.cycleId]]);
  // Being pushed aside and coming back is no new presentation: `seen` keeps its single entry.
  interrupt().dismiss();
  assert.deepEqual(seen, [today.cycleId]);
});

test('nobody sees an offer below an open panel, so it is made again', () => {
  const { seen, offer, open, interrupt } = setUp();
  open('expanded-chat');
  assert.deepEqual([offer(today), seen], [false, []]);
  open('collapsed');
  // Here the offer is queued while the panel is closed, and its turn comes when one is open.
  // `onPresent` checks `wouldBeSeen` again, so `presented` isn't called.
  const other = interrupt();
  offer(today);
  open('expanded-chat');
  other.dismiss();
  assert.deepEqual(seen, []);
});

test('a pet that is paused, or on a visit, asks later', () => {
  const { seen, pet, offer } = setUp();
  for (const state of ['isPaused', 'isElsewhere'] as const) {
    pet[state] = true;
    assert.equal(offer(today), false, state);
    pet[state] = false;
  }
  assert.deepEqual([offer(today), seen], [true, [today.cycleId]]);
});

test('whose answer came too late reads so, and why', () => {
  const { shows, tellOfLate, seen } = setUp();
  // The cast will do because the markup reads nothing but `note`.
  assert.ok(tellOfLate({ note: 'Slept well' } as LateAnswer));
  assert.deepEqual(
    [shows(t('teams.checkIn.late')), shows(t('teams.checkIn.lateNote')), seen],
    [true, true, ['late']],
  );
});

test('the question goes once it isn’t asked any more', () => {
  const { tell, asks, offer } = setUp();
  assert.ok(offer(today));
  // The same `cycleId` keeps the bubble. A snapshot without an active item gives undefined
  // instead, which differs from the offer's and dismisses it.
  tell({ ...nothingDue, pendingCount: 1, activeItem: today });
  assert.ok(asks(today));
  tell(nothingDue);
  assert.ok(!asks(today));
});

test('whoever has answered is thanked in their organization’s words, once the panel has gone', async () => {
  const { shows, answer, close, clickAway, open } = setUp();
  const { acknowledgement } = today;
  await answer(today);
  assert.ok(!shows(acknowledgement));
  close();
  assert.ok(shows(acknowledgement));
  clickAway();
  assert.ok(!shows(acknowledgement));
  // The first close emptied `thanks`, so opening and closing again has nothing left to show.
  open('expanded-check-in');
  close();
  assert.ok(!shows(acknowledgement), 'once');
});

test('whoever takes up the question has it before them, as it stands now, and closes no other panel', async () => {
  const { offer, press, panel, kept, counts, tell, becomeDue, close, open } = setUp();
  becomeDue(today);
  offer(today);
  await press('open-manager-check-in');
  assert.deepEqual([panel(), kept.map(({ activeItem }) => activeItem)], ['expanded-check-in', [today]]);
  // `kept` has one snapshot from opening and gets a second from this. With the chat open instead,
  // the next `tell` adds none, hence the length of 2 below.
  tell({ ...nothingDue, pendingCount: 3 });
  assert.deepEqual([kept.at(-1)?.pendingCount, counts], [3, [3]]);
  open('expanded-chat');
  tell(nothingDue);
  assert.equal(kept.length, 2);
  close();
  assert.equal(panel(), 'expanded-chat');
});

test('an organization’s words are no markup', () => {
  const { offer, shows } = setUp();
  // The title goes into `markdownHtml`, so it has to pass `escapeHtml` on its way.
  offer({ ...today, title: '<img src=x>' });
  assert.ok(shows('&lt;img') && !shows('<img'));
});

test('nobody is thanked for an answer that hasn’t arrived', async () => {
  // `isAnswerKept` in the reply makes `thanks` empty, although the question had an
  // acknowledgement.
  const { shows, answer, close } = setUp(true);
  await answer(today);
  close();
  assert.ok(!shows(today.acknowledgement));
});
