/*
 * Checks where pets and their bubbles go when terminals, letters, panels or other pets need the
 * same room. A test opens pets through the real pet windows on a test desktop, then plays the
 * page's part by sending `petSeen` with rectangles measured inside the pet's window. The answer is
 * read in two ways: from the motion engine, as the window's destination, or from the
 * `petBubbleGivesWay` messages sent to the page, as a shift of the words within the window. Screen
 * positions are therefore the window's position plus the rectangle's. Where an answer may come
 * later, the tests poll turn by turn.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import { type GivenWay, petBubbleGivesWay, petSeen } from '../../protocol/pet-page';
import { areaOf, overlap } from '../motion';
import type { DesktopWindow, Point, Rect } from '../platform';
import type { PetBubbleContent } from './page';
import { createTestPetWindows } from './testing';

/**
 * Its lower edge is at 220, so 20 remain free above the pet's head at 240. Its middle is at 60 +
 * 110 = 170, the same as the body's at 110 + 60.
 */
const bubble: Rect = { x: 60, y: 160, width: 220, height: 60 };
/** Of the pet, in the middle of its window. */
const body: Rect = { x: 110, y: 240, width: 120, height: 152 };

function setUp(t: TestContext, terminal?: Rect) {
  const { platform, desktop, petWindows, motion } = createTestPetWindows(t, {
    ...(terminal && { terminal }),
  });
  // All pets here share one `petId`, so it is the `id` that tells them apart in the motion engine.
  // Without `registerPet` the engine would not know the window under that name.
  function openPet(id: string, position: Point, content: PetBubbleContent = {}): DesktopWindow {
    const pet = petWindows.createAgentPetWindow({
      petId: 'builtin',
      displayName: id,
      position,
      content,
      onCloseRequested() {},
    });
    pet.showInactive();
    motion.engine.registerPet(id, () => pet);
    return pet;
  }
  // A page that has not begun to load is not loading either, so `isLoading` alone would end the
  // wait too early. The recorded `loadFile` call shows that loading has begun.
  async function loaded({ page }: DesktopWindow): Promise<void> {
    while (page.isLoading() || !desktop.callsOf(page).some(({ name }) => name === 'loadFile')) await turn();
  }
  // Reports words without the pet's outline. Tests in which the body's place matters send
  // `petSeen` themselves with `pet: [body]`.
  const says = (pet: DesktopWindow, words: Rect | null) =>
    desktop.notify(pet.page, petSeen, { pet: null, others: [], bubble: words, buttons: null, fixed: [] });
  // Has no limit of its own: if the window does not get there, the test hangs here instead of
  // failing with an assertion.
  async function comesTo(pet: DesktopWindow, x: number, y: number): Promise<void> {
    while (pet.getBounds().x !== x || pet.getBounds().y !== y) await turn();
  }
  function openLetter(bounds: Rect): DesktopWindow {
    const letter = platform.windows.create({
      title: 'Letter',
      kind: 'companion',
      bounds,
      page: { script: 'letter' },
    });
    // Letters are windows of another kind. This call makes them known among the pets, and the
    // tests that open one expect words to keep clear of it.
    petWindows.keepAmongPets(letter, 'letter');
    letter.showInactive();
    return letter;
  }
  return { desktop, motion, petWindows, openPet, loaded, openLetter, says, comesTo };
}

/** Of a pet's window whose pet stands where lines end. */
const lineEnd = 468;

test('a pet leaves the question in its terminal to be read, and runs about for no other', async t => {
  const terminal = { x: 100, y: 100, width: 600, height: 500 };
  const { desktop, petWindows, motion, openPet, loaded, comesTo } = setUp(t, terminal);
  const pet = openPet('fern', { x: 200, y: 180 }, { badge: 'waiting' });
  await loaded(pet);
  desktop.notify(pet.page, petSeen, { pet: [body], others: [], bubble, buttons: null, fixed: [] });
  await comesTo(pet, lineEnd, 180);
  // The pet already stands at the line's end. Going to work and asking again must not give it a
  // new destination, or it would run to and fro with each change of badge.
  for (const badge of ['working', 'waiting'] as const) {
    petWindows.loadExplicitPetContent(pet, 'builtin', { badge });
    assert.deepEqual(motion.engine.destinationOf(pet), { x: lineEnd, y: 180 });
  }
  // The place it was given outlasts the detour: the window is at 468, while the resting place is
  // still 200.
  assert.deepEqual(motion.restingPlaceOf(pet), { x: 200, y: 180 });
});

test('a pet at the side of its terminal stands where lines end, and goes along with it', async t => {
  const terminal = { x: 100, y: 100, width: 600, height: 500 };
  const { desktop, motion, openPet, loaded, comesTo } = setUp(t, terminal);
  const pet = openPet('fern', { x: 360, y: 180 });
  await loaded(pet);
  desktop.notify(pet.page, petSeen, { pet: [body], others: [], bubble, buttons: null, fixed: [] });
  await comesTo(pet, lineEnd, 180);
  // Moves the pet's own place from (360, 180) to (300, 150), that is by -60 and -30. The window,
  // standing aside at 468, must follow by the same amount to 408, and at once, since the bounds
  // are read without waiting.
  motion.engine.motionPut(pet, { x: 300, y: 150 });
  const { x, y } = pet.getBounds();
  assert.deepEqual({ x, y }, { x: lineEnd - 60, y: 150 });
});

test('a pet whose agent asks something steps on nobody who stands where lines end', async t => {
  const terminal = { x: 100, y: 100, width: 600, height: 500 };
  const { desktop, motion, openPet, loaded } = setUp(t, terminal);
  const seen = { pet: [body], others: [], bubble: null, buttons: null, fixed: [] };
  // At 470 the silent pet's body spans 580 to 700, which is the very spot the asking pet would
  // take at the line's end.
  const silent = openPet('moss', { x: 470, y: 180 });
  await loaded(silent);
  desktop.notify(silent.page, petSeen, seen);
  const asks = openPet('fern', { x: 200, y: 180 }, { badge: 'waiting' });
  await loaded(asks);
  desktop.notify(asks.page, petSeen, { ...seen, bubble });
  // Waits only until the pet has set out. What follows compares destinations, so it need not have
  // arrived.
  while (asks.getBounds().x === 200 && asks.getBounds().y === 180) await turn();
  const [one, other] = [asks, silent].map(pet => {
    const { x, y } = motion.engine.destinationOf(pet);
    return { ...body, x: x + body.x, y: y + body.y };
  }) as [Rect, Rect];
  assert.equal(areaOf(overlap(one, other)), 0, JSON.stringify([one, other]));
  // Keeping off the other pet is not enough: the asking one must also have gone to the right of
  // its old place and still be inside the terminal.
  assert.ok(one.x > 200 + body.x && one.x + one.width <= terminal.x + terminal.width, JSON.stringify(one));
});

test('with others speaking around it, a pet whose agent asks something still stands where lines end', async t => {
  const terminal = { x: 690, y: 60, width: 645, height: 436 };
  const { desktop, motion, openPet, openLetter, loaded } = setUp(t, terminal);
  // The letter covers 870 to 1350 across and 115 to 270 down, so much of the terminal's upper
  // right is taken. The other pet's words take 1076 to 1284 across, further down.
  openLetter({ x: 870, y: 115, width: 480, height: 155 });
  const seen = { pet: [body], others: [], buttons: null, fixed: [] };
  const speaks = openPet('moss', { x: 1010, y: 324 });
  await loaded(speaks);
  desktop.notify(speaks.page, petSeen, { ...seen, bubble: { x: 66, y: 103, width: 208, height: 100 } });
  const asks = openPet('fern', { x: 690, y: 76 }, { badge: 'waiting' });
  await loaded(asks);
  desktop.notify(asks.page, petSeen, { ...seen, bubble: { x: 82, y: 196, width: 176, height: 34 } });
  const { x } = motion.engine.destinationOf(asks);
  // The terminal ends at 690 + 645 = 1335. The body's right edge may miss that by less than 6, so
  // a small shift passes but standing elsewhere does not.
  assert.ok(Math.abs(x + body.x + body.width - (690 + 645)) < 6);
});

test('what is pinned under a pet at the top of the screen lifts it no further', async t => {
  const { desktop, motion, openPet, loaded, comesTo } = setUp(t);
  // At y = -240 the body's upper edge, 240 down in the window, is exactly at the top of the
  // screen.
  const pet = openPet('fern', { x: 700, y: -body.y });
  await loaded(pet);
  // The page has lifted the pet by 30 to make room for the pinned thing, so its head is at 210 in
  // the window. The window then belongs at -210 for the head to touch the top again, while
  // `placeOf` keeps -240.
  const lifted = { ...body, y: body.y - 30 };
  const pinned = { x: 76, y: 366, width: 188, height: 48 };
  desktop.notify(pet.page, petSeen, {
    pet: [lifted],
    others: [],
    bubble: null,
    buttons: null,
    fixed: [pinned],
  });
  await comesTo(pet, 700, -lifted.y);
  assert.deepEqual(motion.placeOf(pet), { x: 700, y: -body.y });
  // It leaps for joy.
  const leaps = { ...lifted, y: lifted.y - 26, height: lifted.height + 26 };
  desktop.notify(pet.page, petSeen, { pet: [leaps], others: [], bubble, buttons: null, fixed: [pinned] });
  // In the leap the head is at 184, which is 26 above the screen's top with the window at -210.
  // The feet stay at 362. The window must not come down for that, even though the pet now speaks
  // as well.
  assert.equal(motion.engine.destinationOf(pet).y, -lifted.y);
});

test('what is pinned under a pet that speaks covers no letter', async t => {
  const { desktop, motion, openPet, openLetter, loaded } = setUp(t);
  openLetter({ x: 880, y: 440, width: 356, height: 110 });
  const pet = openPet('fern', { x: 650, y: 100 });
  const pinned = { x: 76, y: 366, width: 188, height: 48 };
  await loaded(pet);
  desktop.notify(pet.page, petSeen, { pet: [body], others: [], bubble, buttons: null, fixed: [pinned] });
  // The bubble spans 260 to 320 down and misses the letter, which begins at 440. The pinned thing,
  // at 466 to 514, does not. The pet moves left to 880 - 6 - 60 - 220 = 594, where the bubble's
  // right edge is 6 short of the letter.
  assert.equal(motion.engine.destinationOf(pet).x, 880 - 6 - bubble.x - bubble.width);
});

test('nobody moves for a letter that only touches a bubble’s edge', async t => {
  const { desktop, motion, openPet, openLetter, loaded } = setUp(t);
  // The letter begins at 317 and the bubble ends at 320, so they share a strip 3 high. That is too
  // little to send the pet anywhere.
  openLetter({ x: 700, y: 100 + bubble.y + bubble.height - 3, width: 356, height: 110 });
  const pet = openPet('fern', { x: 650, y: 100 });
  await loaded(pet);
  desktop.notify(pet.page, petSeen, { pet: [body], others: [], bubble, buttons: null, fixed: [] });
  assert.deepEqual(motion.engine.destinationOf(pet), { x: 650, y: 100 });
});

test('a pet at the top of the screen comes down to speak, and goes back', async t => {
  const { motion, openPet, says, comesTo } = setUp(t);
  const pet = openPet('fern', { x: 700, y: -236 });
  says(pet, bubble);
  // At y = -236 the bubble's upper edge would be at -76. The window comes down to 4 - 160 = -156,
  // which puts that edge 4 below the top. The pet's own place stays as it was, and it returns
  // there once the words are gone.
  await comesTo(pet, 700, 4 - bubble.y);
  assert.deepEqual(motion.placeOf(pet), { x: 700, y: -236 });
  says(pet, null);
  await comesTo(pet, 700, -236);
});

for (const [where, x, side, buttonsAside] of [
  ['at the top of the screen', 700, 'left', 0],
  ['in the left corner', -110, 'right', 0],
  ['in the right corner', 1690, 'left', -162],
] as const)
  test(`a pet ${where} stays there, and its words and buttons leave its face free`, async t => {
    const { desktop, openPet } = setUp(t);
    const pet = openPet('fern', { x, y: -236 });
    const buttons: Rect = { x: 240, y: 250, width: 22, height: 48 };
    // Both shapes end at 234 in the window, though one is far larger. They must therefore get the
    // same answer.
    for (const words of [
      { x: 110, y: 200, width: 120, height: 34 },
      { x: 60, y: 64, width: 220, height: 170 },
    ]) {
      const seen = { pet: [body], others: [], bubble: words, buttons, fixed: [] };
      desktop.notify(pet.page, petSeen, seen);
      const told = () => (desktop.sentTo(pet.page, petBubbleGivesWay) as [GivenWay][]).at(-1)?.[0];
      while (!told()) await turn();
      // The words start 70 from the pet's middle at 170, so 10 beside its body, and 6 below their
      // old lower edge, level with its head at 240. In the right corner the buttons go from 240 to
      // 240 - 162 = 78 and end at 100, again 10 beside the body.
      assert.deepEqual(told(), {
        bubble: { side, distance: 70, below: 6 },
        buttons: { aside: buttonsAside, up: 0 },
      });
      assert.deepEqual([pet.getBounds().x, pet.getBounds().y], [x, -236]);
    }
  });

test('what a pet holds up below its composer only goes sideways, as far as the screen', async t => {
  const { desktop, motion, petWindows, openPet, loaded } = setUp(t);
  const pet = openPet('fern', { x: 1680, y: 600 });
  await loaded(pet);
  petWindows.updatePetInputShape(pet, { isCompactOpen: true });
  const question: Rect = { x: 10, y: 370, width: 320, height: 32 };
  const composer: Rect = { x: 20, y: 120, width: 196, height: 80 };
  const seen = { pet: [body], others: [], bubble: question, buttons: null };
  const told = () => (desktop.sentTo(pet.page, petBubbleGivesWay) as [GivenWay][]).at(-1)?.[0].bubble;
  desktop.notify(pet.page, petSeen, { ...seen, fixed: [composer] });
  // The question would reach 1680 + 330 = 2010, and it may go no further than 1916. So it shifts
  // by -94, and not upwards, where the composer is. The window itself stays.
  assert.deepEqual(told(), { aside: 1916 - 1680 - 330, up: 0 });
  assert.deepEqual(motion.engine.destinationOf(pet), { x: 1680, y: 600 });
  // A panel has brought the pet to where there is room.
  petWindows.updatePetInputShape(pet, { isExpanded: true, isCompactOpen: false });
  desktop.notify(pet.page, petSeen, { ...seen, fixed: [] });
  assert.deepEqual(told(), { aside: 0, up: 0 });
});

test('two pets side by side can both be read, and neither moves', async t => {
  const { desktop, openPet, says } = setUp(t);
  const [left, right] = [openPet('fern', { x: 700, y: 600 }), openPet('moss', { x: 844, y: 600 })];
  for (const pet of [left, right]) says(pet, bubble);
  const told = () => desktop.sentTo(right.page, petBubbleGivesWay);
  while (told().length === 0) await turn();
  const [[{ bubble: way }]] = told() as [[GivenWay]];
  const { aside, up } = way as { aside: number; up: number };
  // Unshifted, the bubbles span 760 to 980 and 904 to 1124. The right one must go at least 76
  // aside or 60 up. Either will do, but the left pet's page must hear nothing.
  const isBeside = 844 + aside >= 700 + bubble.width;
  assert.ok(isBeside || up >= bubble.height, JSON.stringify({ aside, up }));
  assert.deepEqual(desktop.sentTo(left.page, petBubbleGivesWay), []);
  assert.deepEqual([left.getBounds().x, right.getBounds().x], [700, 844]);
});

test('a bubble goes aside rather than over neighbours who are silent', async t => {
  const { desktop, openPet, loaded } = setUp(t);
  const seen = { pet: [body], others: [], bubble: null, buttons: null, fixed: [] };
  const [speaks, above, ...silent] = [
    openPet('fern', { x: 1010, y: 324 }),
    openPet('reed', { x: 1110, y: 78 }),
    openPet('moss', { x: 810, y: 324 }),
    openPet('iris', { x: 1210, y: 324 }),
  ];
  // The speaker reports last, so the others are already known when its first answer is worked out.
  // That first answer is the one checked below.
  for (const pet of [speaks, above, ...silent]) await loaded(pet);
  for (const pet of silent) desktop.notify(pet.page, petSeen, seen);
  desktop.notify(above.page, petSeen, { ...seen, bubble });
  desktop.notify(speaks.page, petSeen, { ...seen, bubble: { x: 66, y: 134, width: 208, height: 100 } });
  const told = () => desktop.sentTo(speaks.page, petBubbleGivesWay) as [GivenWay][];
  while (told().length === 0) await turn();
  // Its right edge ends a little before whoever stands above.
  assert.deepEqual(told()[0]?.[0].bubble, { aside: 1110 + body.x - 6 - 1010 - 66 - 208, up: 0 });
});

test('words that give way stay there while they change by a few letters', async t => {
  const { desktop, openPet, loaded, says } = setUp(t);
  const [left, right] = [openPet('fern', { x: 700, y: 600 }), openPet('moss', { x: 880, y: 600 })];
  for (const pet of [left, right]) await loaded(pet);
  for (const pet of [left, right]) says(pet, bubble);
  const told = () => desktop.sentTo(right.page, petBubbleGivesWay);
  while (told().length === 0) await turn();
  for (const shorter of [8, 20, 14, 0]) {
    // Shrinks the words evenly from both sides, so their middle stays at 170. With 20 less they
    // begin at 70 and are 200 wide.
    says(right, { ...bubble, x: bubble.x + shorter / 2, width: bubble.width - shorter });
    await turn();
  }
  // One message in all: the small changes of width must not send the page a new way, or the words
  // would jitter while being written.
  assert.equal(told().length, 1, JSON.stringify(told()));
});

test('words beside a pet stay there while their second line comes and goes', async t => {
  const { desktop, openPet, openLetter, loaded } = setUp(t);
  openLetter({ x: 700, y: 700, width: 480, height: 92 });
  const pet = openPet('fern', { x: 760, y: 600 });
  await loaded(pet);
  const says = (height: number) => {
    // The lower edge stays at 220 while the height changes. On screen one line begins at 794, just
    // below the letter's end at 792; two lines begin at 764 and would cover it. A height of 0
    // stands for silence.
    const words = height > 0 ? { ...bubble, y: bubble.y + 60 - height, height } : null;
    desktop.notify(pet.page, petSeen, { pet: [body], others: [], bubble: words, buttons: null, fixed: [] });
    const [told] = (desktop.sentTo(pet.page, petBubbleGivesWay) as [GivenWay][]).at(-1) ?? [];
    return told && 'side' in told.bubble ? 'beside' : 'above';
  };
  // One line has room above the pet, two have not.
  assert.deepEqual([26, 56, 26, 56, 26].map(says), ['above', 'beside', 'beside', 'beside', 'beside']);
  // Whoever begins anew does so at the usual place.
  assert.deepEqual([0, 26].map(says), ['beside', 'above']);
});

for (const [what, surface, panel] of [
  ['practice', { isSessionOpen: true }, { x: 0, y: -300, width: 340, height: 260 }],
  ['chat', {}, { x: -10, y: -200, width: 360, height: 420 }],
] as const)
  test(`whoever speaks goes out of the way of a ${what} that opens, and back after it`, async t => {
    const { desktop, petWindows, openPet, loaded, comesTo } = setUp(t);
    const seen = { pet: [body], others: [], bubble: null, buttons: null, fixed: [] };
    const [carrier, speaks] = [openPet('fern', { x: 900, y: 600 }), openPet('moss', { x: 860, y: 500 })];
    for (const pet of [carrier, speaks]) await loaded(pet);
    desktop.notify(carrier.page, petSeen, seen);
    desktop.notify(speaks.page, petSeen, { ...seen, bubble });
    await comesTo(speaks, 860, 500);
    // The window grows for the panel, but its lower edge stays at 1020. The panel's rectangle
    // still counts from the pet's place at (900, 600), hence the negative y.
    carrier.setBounds({ x: 840, y: 300, width: 460, height: 720 });
    petWindows.updatePetInputShape(carrier, { isExpanded: true, ...surface });
    desktop.notify(carrier.page, petSeen, { ...seen, fixed: [panel] });
    // What must stay free reaches from the panel's top down to the carrier's feet. For the
    // practice that is 300 to 992 on screen, for the chat 400 to 992. The speaker's body, at 740
    // to 892, starts out inside both.
    const taken = { ...panel, x: 900 + panel.x, y: 600 + panel.y, height: body.y + body.height - panel.y };
    const hidden = () => {
      const { x, y } = speaks.getBounds();
      return areaOf(overlap(taken, { ...body, x: x + body.x, y: y + body.y }));
    };
    while (hidden() > 0) await turn();
    petWindows.updatePetInputShape(carrier, { isExpanded: false, isSessionOpen: false });
    carrier.setBounds({ x: 900, y: 600, width: 340, height: 420 });
    desktop.notify(carrier.page, petSeen, seen);
    await comesTo(speaks, 860, 500);
  });

for (const [when, arrives] of [
  ['waits there', false],
  ['arrives there', true],
] as const)
  test(`what a pet says leaves a letter free that ${when}`, async t => {
    const { desktop, petWindows, openPet, loaded, openLetter, says } = setUp(t);
    const place = { x: 700, y: 560, width: 480, height: 155 };
    // A letter that arrives opens at the top of the screen first and is moved only after the pet
    // has spoken, so the pet must answer to the move. One that waits is there from the start, and
    // the later `setBounds` changes nothing.
    const letter = openLetter(arrives ? { ...place, y: 0 } : place);
    assert.deepEqual(petWindows.whatPetsNeed(), [letter.getBounds()], 'nor does anything else open there');
    const pet = openPet('fern', { x: 760, y: 500 });
    await loaded(pet);
    says(pet, bubble);
    letter.setBounds(place);
    const told = () => desktop.sentTo(pet.page, petBubbleGivesWay) as [GivenWay][];
    while (told().length === 0) await turn();
    const [[{ bubble: way }]] = told() as [[GivenWay]];
    const { up } = way as { up: number };
    // Unshifted, the words end at 500 + 220 = 720, inside the letter that begins at 560. They must
    // rise by at least 160.
    assert.ok(500 + bubble.y - up + bubble.height <= place.y, `${up}`);
  });

for (const [corner, x, y] of [
  ['upper right', 1640, -200],
  ['lower right', 1640, 640],
  ['lower left', -60, 640],
] as const)
  test(`pets that were dropped in the ${corner} corner by a letter can all be read`, async t => {
    const { desktop, motion, openPet, loaded, openLetter } = setUp(t);
    const letter = openLetter({ x: x < 0 ? 0 : 1424, y: Math.max(y, 0) + 60, width: 480, height: 155 });
    // Each pet is only 30 further left and 10 lower than the one before, so their words, 300 wide
    // and 140 high, would largely cover each other.
    const pets = [0, 1, 2].map(at => openPet(`pet ${at}`, { x: x - at * 30, y: y + at * 10 }));
    const long = { x: 20, y: 90, width: 300, height: 140 };
    for (const pet of pets) {
      await loaded(pet);
      desktop.notify(pet.page, petSeen, { pet: [body], others: [], bubble: long, buttons: null, fixed: [] });
    }
    // Works out where each pet's words end up on screen. Without a message they stay at their
    // usual place. A shift counts `up` against y, which grows downwards; words at a side start or
    // end `distance` from the pet's middle at 170, below their old lower edge.
    const words = pets.map(pet => {
      const [told] = (desktop.sentTo(pet.page, petBubbleGivesWay) as [GivenWay][]).at(-1) ?? [];
      const { x, y } = motion.engine.destinationOf(pet);
      const way = told?.bubble ?? { aside: 0, up: 0 };
      if (!('side' in way)) return { ...long, x: x + long.x + way.aside, y: y + long.y - way.up };
      const left = way.side === 'left' ? 170 - way.distance - long.width : 170 + way.distance;
      return { ...long, x: x + left, y: y + long.y + long.height + way.below };
    });
    // The letter and the three bubbles make six pairs, and no pair may share any area.
    const toRead = [letter.getBounds(), ...words];
    for (const [at, one] of toRead.entries())
      for (const other of toRead.slice(at + 1))
        assert.equal(areaOf(overlap(one, other)), 0, JSON.stringify(toRead));
  });
