import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ManagerCheckInPetItem, ManagerCheckInPetSnapshot } from '../../protocol/check-ins';
import type { DefaultPetPanelState } from '../../protocol/pet-page';
import { createPetBubbleArbiter } from '../pet-window';
import { createDefaultPetCheckIns } from '.';
import { createDueCheckIn } from './testing';

const nothingDue: ManagerCheckInPetSnapshot = { pendingCount: 0, activeItem: null, isAnswerKept: false };
const today = createDueCheckIn('day');

/** A pet of which only its bubbles and its panel count. */
function setUp() {
  let shown: string | undefined;
  let panel: DefaultPetPanelState = 'collapsed';
  const pet = { isPaused: false, isElsewhere: false };
  let tell = (_: ManagerCheckInPetSnapshot) => {};
  const bubbles = createPetBubbleArbiter(
    (_, active) => {
      shown = active?.bubble.markdownHtml ?? active?.bubble.text;
    },
    () => false,
  );
  const checkIns = createDefaultPetCheckIns({
    bridge: { on: () => () => {}, handle: () => () => {} },
    defaultPet: {
      getDefaultPetWindow: () => undefined,
      getDefaultPetPaused: () => pet.isPaused,
      isDefaultPetElsewhere: () => pet.isElsewhere,
      canDefaultPetCarry: () => true,
      summonDefaultPet: () => undefined,
      getDefaultPetPanelState: () => panel,
      setDefaultPetPanelState(state) {
        panel = state;
      },
      setDefaultPetDueCheckIns() {},
      pluginBubbles: bubbles,
    },
    checkIns: {
      getPetSnapshot: () => nothingDue,
      subscribe(listener) {
        tell = listener;
        return () => {};
      },
      submit: async () => nothingDue,
    },
  });
  const seen: string[] = [];
  return {
    seen,
    pet,
    tell: (snapshot: ManagerCheckInPetSnapshot) => tell(snapshot),
    asks: ({ title }: ManagerCheckInPetItem) => shown?.includes(title) ?? false,
    offer: (item: ManagerCheckInPetItem) =>
      checkIns.presentManagerCheckInOffer({ item, lateAnswer: undefined }, () => seen.push(item.cycleId))
        .shown,
    open(state: DefaultPetPanelState) {
      panel = state;
    },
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
  const other = interrupt();
  assert.deepEqual([offer(today), offer(today), seen], [false, false, []]);
  other.dismiss();
  assert.deepEqual([asks(today), seen], [true, [today.cycleId]]);
  interrupt().dismiss();
  assert.deepEqual(seen, [today.cycleId]);
});

test('nobody sees an offer below an open panel, so it is made again', () => {
  const { seen, offer, open, interrupt } = setUp();
  open('expanded-chat');
  assert.deepEqual([offer(today), seen], [false, []]);
  open('collapsed');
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

test('the question goes once it isn’t asked any more', () => {
  const { tell, asks, offer } = setUp();
  assert.ok(offer(today));
  tell({ ...nothingDue, pendingCount: 1, activeItem: today });
  assert.ok(asks(today));
  tell(nothingDue);
  assert.ok(!asks(today));
});
