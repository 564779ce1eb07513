/*
 * Plays out small offices of two to six machines and checks on whose screen each pet stands after
 * it was pushed, hidden, called, or cut off from the server. A test opens its own office, gives
 * the machines time to join, acts on them, waits, and compares the lists from pets(). The waits
 * span several polls, because a machine learns where a pet belongs only from the server's answer
 * to its own report. Without everybodyHasOne the office shares one pet, listed as 'all'; with it,
 * each pet is listed under its owner's name.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { type Line, type OfficeMachine, openOffice } from './testing';

/**
 * No pet leaves from here. Putting one here first also makes the next push to an edge a new one.
 */
const middle = { x: 700, y: 300 };
/** As far as a hand can push it. */
const leftEdge = { x: -98, y: 300 };
/**
 * A pet pushed here enters the next machine in the order given to openOffice, and from the last
 * one it enters the first: of three, cid's right edge leads to ann.
 */
const rightEdge = { x: 1678, y: 300 };

/** Ann's machine is the server. */
async function annAndBob(t: TestContext, options?: { everybodyHasOne: boolean }) {
  const { machines, wait } = await openOffice(t, ['ann', 'bob'], options);
  const [ann, bob] = machines as [OfficeMachine, OfficeMachine];
  // Edges are open only while the last answer names more than one client, so a push before both
  // have joined would lead nowhere.
  await wait(5000);
  return { ann, bob, wait };
}

// Ann's report carries the edge, and its answer already hides the pet on her screen. Bob shows it
// after his own next poll, so for a moment nobody does.
test('the pet that all share leaves over an edge, and stands on the next desk', async t => {
  const { ann, bob, wait } = await annAndBob(t);
  assert.deepEqual([ann.pets(), bob.pets()], [['all'], []]);
  ann.put('all', rightEdge);
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [[], ['all']]);

  // It has come in far enough to be sent on at once.
  bob.put('all', leftEdge);
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [['all'], []]);
});

// The two modes poll differently: a shared pet takes one report, while pets with owners take one
// for the machine and one more for each pet standing there.
for (const everybodyHasOne of [false, true])
  test(`an answer that changes nothing touches nothing${everybodyHasOne ? ', with visitors' : ''}`, async t => {
    const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne });
    ann.put(everybodyHasOne ? 'ann' : 'all', rightEdge);
    // The move has to be over before the traces are taken. What follows is half a minute of polls
    // that bring the same answer again.
    await wait(15_000);
    const traces = () => [ann, bob].flatMap(machine => [machine.messages(), machine.windowCalls()]);
    const before = traces();
    await wait(30_000);
    assert.deepEqual(traces(), before);
  });

test('the pet that all share comes back from a desk whose pets are put away, and says why', async t => {
  const { ann, bob, wait } = await annAndBob(t);
  bob.defaultPet().hideDefaultPet();
  // Pausing alone would still let the shared pet in, as a later test shows. With his own pet
  // hidden as well, bob's screen takes nobody.
  bob.defaultPet().setDefaultPetPaused(true);
  ann.put('all', rightEdge);
  await wait(4000);
  // The server has the pet at bob's, but his reports carry no position. Ann counts them by their
  // lastSeen and allows two, as he hears of the pet with the first. The third makes her call it
  // back.
  assert.deepEqual([ann.pets(), bob.pets()], [[], []]);
  await wait(15_000);
  assert.deepEqual([ann.pets(), bob.pets()], [['all'], []]);
  assert.match(ann.stagesOf('all'), /bob has put all pets away/);
});

test('what was asked while the pet that all share was away can be read once it is called back', async t => {
  const { ann, wait } = await annAndBob(t);
  ann.put('all', rightEdge);
  await wait(8000);
  // An agent can't fetch a shared pet, so its reaction isn't shown anywhere now. It still has to
  // be there five minutes later.
  assert.deepEqual(ann.agentReacts('waiting'), { shown: false });
  await wait(300_000);
  ann.defaultPet().showDefaultPet();
  await ann.appears('all');
  // Only the last stage counts. An earlier one could match although the pet shows something else
  // by now.
  const isAsking = () => /Waiting/.test(ann.stagesOf('all').split('\n').at(-1) ?? '');
  // The page draws in its own time.
  for (let seconds = 0; seconds < 30 && !isAsking(); seconds++) await wait(1000);
  assert.ok(isAsking());
});

test('a pet that comes home steps aside for whoever has taken its place', async t => {
  const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne: true });
  ann.put('ann', rightEdge);
  await wait(8000);
  bob.put('bob', leftEdge);
  await wait(8000);
  ann.put('bob', middle);
  await wait(8000);
  // Ann's pet leaves over bob's left edge and so comes in at this side. At 1556 bob's pet is in
  // its way, yet short of the edge at 1678, so it doesn't leave itself.
  ann.put('bob', { x: 1556, y: 300 });
  bob.put('ann', leftEdge);
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [['ann', 'bob'], []]);
  const [own, visitor] = ['ann', 'bob'].map(owner => ann.windowOf(owner).getBounds().x) as [number, number];
  // Both could stand at the same x if the arrival ignored who is there.
  assert.ok(Math.abs(own - visitor) > 50, `${own} and ${visitor}`);
});

for (const everybodyHasOne of [false, true])
  test(`a pet that its user hides at an edge is neither back soon nor on the next desk${everybodyHasOne ? ', where others have theirs' : ''}`, async t => {
    const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne });
    ann.put(everybodyHasOne ? 'ann' : 'all', rightEdge);
    // There is no wait after the push, so the edge is touched but not yet reported. mayLeave
    // answers null for a hidden window, and the pet must not turn up at bob's.
    ann.defaultPet().hideDefaultPet();
    await wait(20_000);
    assert.deepEqual([ann.pets(), bob.pets()], [[], everybodyHasOne ? ['bob'] : []]);
    // Hiding holds only until an agent needs the pet, and the push from before must not carry it
    // off then.
    assert.deepEqual(ann.defaultPet().applyExternalPetReaction('working'), { shown: true });
    await ann.appears(everybodyHasOne ? 'ann' : 'all');
  });

test('a pet that its user brings up again where it had left from stays', async t => {
  const { ann, bob, wait } = await annAndBob(t);
  ann.put('all', rightEdge);
  await wait(8000);
  ann.defaultPet().showDefaultPet();
  await wait(20_000);
  assert.deepEqual([ann.pets(), bob.pets()], [['all'], []]);
  // This time the pet never gets away: it is hidden before the edge is reported. It must not leave
  // when it is shown at that same edge later.
  ann.put('all', rightEdge);
  ann.defaultPet().hideDefaultPet();
  await wait(8000);
  ann.defaultPet().showDefaultPet();
  await wait(20_000);
  assert.deepEqual([ann.pets(), bob.pets()], [['all'], []]);
});

test('who pauses pets while theirs is away keeps all others on the screen', async t => {
  const { ann, bob, wait } = await annAndBob(t);
  bob.defaultPet().setDefaultPetPaused(true);
  // The pet is at ann's when bob pauses, so this doesn't count as putting all pets away.
  assert.ok(bob.defaultPet().mayAnythingAppear());
  ann.put('all', rightEdge);
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [[], ['all']]);
});

test('a pet doesn’t leave somebody who writes to it', async t => {
  const { ann, bob, wait } = await annAndBob(t);
  // Any panel state but 'collapsed' counts as in use. That closes the edges for this window and
  // makes mayLeave answer null.
  ann.defaultPet().setDefaultPetPanelState('compact-chat');
  ann.put('all', rightEdge);
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [['all'], []]);
  // No second push is needed: for a shared pet the edge is read from where it stands with each
  // report, and it still stands there.
  ann.defaultPet().setDefaultPetPanelState('collapsed');
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [[], ['all']]);
});

test('a pet stays with whoever writes to it until that is closed, whoever else calls it', async t => {
  const { ann, bob, wait } = await annAndBob(t);
  ann.defaultPet().setDefaultPetPanelState('compact-chat');
  bob.defaultPet().showDefaultPet();
  await wait(30_000);
  // For once the shared pet is seen twice. The server has given it to bob, but ann's machine
  // doesn't take it away while she writes to it.
  assert.deepEqual([ann.pets(), bob.pets()], [['all'], ['all']]);
  ann.defaultPet().setDefaultPetPanelState('collapsed');
  await wait(5000);
  assert.deepEqual([ann.pets(), bob.pets()], [[], ['all']]);
});

test('agents don’t tug at the pet that all share; its user calls it, for good', async t => {
  const { ann, bob, wait } = await annAndBob(t);
  assert.deepEqual(bob.agentReacts('working'), { shown: false });
  // Neither an agent's reaction nor a summons moves a shared pet, since callDefaultPetToWork
  // answers false at once in that mode.
  assert.equal(bob.defaultPet().summonDefaultPet(), undefined);
  await wait(5000);
  assert.deepEqual([ann.pets(), bob.pets()], [['all'], []]);
  bob.defaultPet().showDefaultPet();
  await bob.appears('all');
  assert.deepEqual(bob.agentReacts('working'), { shown: true });
  // Long enough for many polls: the call must have moved the pet for good, not only until the next
  // answer.
  await wait(20_000);
  assert.deepEqual([ann.pets(), bob.pets()], [[], ['all']]);
});

test('a laptop that leaves the office hides its pet once, and shows it again when its user wants it', async t => {
  const { ann, bob, wait } = await annAndBob(t);
  ann.put('all', rightEdge);
  await wait(8000);
  bob.line = 'cut';
  await wait(20_000);
  // Both sides come to this without talking to each other: the silent laptop hides the pet by its
  // own count of misses, and the server gives it to ann.
  assert.deepEqual([ann.pets(), bob.pets()], [['all'], []]);
  bob.defaultPet().showDefaultPet();
  // The misses go on all this time. Hiding happens only when their count equals
  // missesBeforeHiding, so a pet shown after that stays.
  await wait(60_000);
  assert.deepEqual(bob.pets(), ['all']);
  bob.line = 'open';
  await wait(20_000);
  // Either of them may have it now. The joined list checks that exactly one does.
  assert.deepEqual([...ann.pets(), ...bob.pets()], ['all']);
});

test('a restarted server knows with whom the pet is', async t => {
  const { ann, bob, wait } = await annAndBob(t);
  ann.put('all', rightEdge);
  await wait(8000);
  // Bob's session ends with the server. His next report fails, he registers again within the same
  // poll, and the answer must still name him as the host.
  ann.end();
  ann.start();
  await wait(20_000);
  assert.deepEqual([ann.pets(), bob.pets()], [[], ['all']]);
});

test('a server that restarts keeps nobody’s pet off the screen', async t => {
  const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne: true });
  ann.end();
  // Bob has missed it twice.
  await wait(10_000);
  ann.start();
  await wait(10_000);
  assert.deepEqual([ann.pets(), bob.pets()], [['ann'], ['bob']]);
  // The lists would look the same if bob's pet had been hidden and shown again in between, so the
  // calls to his windows are checked too.
  const calls = bob.windowCalls();
  assert.ok(!calls.includes('hide'), `${calls}`);
});

test('visitors don’t stand in a heap with the pet that lives there', async t => {
  const { machines, wait } = await openOffice(t, ['ann', 'bob', 'cid'], { everybodyHasOne: true });
  const [ann, bob, cid] = machines as [OfficeMachine, OfficeMachine, OfficeMachine];
  await wait(5000);
  ann.put('ann', rightEdge);
  // The two visitors enter bob's screen from opposite sides at about the same time.
  cid.put('cid', leftEdge);
  await wait(8000);
  const places = ['ann', 'bob', 'cid'].map(owner => bob.windowOf(owner).getBounds());
  // Each pair is compared once: 0 with 1, 0 with 2, and 1 with 2. The distance is the one between
  // the windows' top left corners.
  for (const [at, one] of places.entries())
    for (const other of places.slice(at + 1))
      assert.ok(Math.hypot(one.x - other.x, one.y - other.y) > 60, JSON.stringify(places));
});

test('pets visit each other, and one that is needed at work says goodbye and goes home', async t => {
  const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne: true });
  ann.put('ann', rightEdge);
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [[], ['ann', 'bob']]);
  // The reaction isn't shown yet, but it publishes a work activity. Bob's machine sees its new
  // sequence, lets the visitor say goodbye, and sends it home after the farewell.
  assert.deepEqual(ann.agentReacts('waiting'), { shown: false });
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [['ann'], ['bob']]);
  assert.deepEqual(ann.agentReacts('working'), { shown: true });
  // Without this line a pet fetched home directly, with no goodbye, would pass as well.
  assert.ok(bob.messages().includes('lan visiting pet preparing work return'));
});

for (const company of ['in company', 'alone'])
  test(`what an agent says while its pet visits somebody ${company} is told at home, for all of its time`, async t => {
    const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne: true });
    ann.put('ann', rightEdge);
    await wait(8000);
    // Bob's pet moves to ann's, which leaves ann's pet by itself on his screen. Then it is fetched
    // home directly instead of saying goodbye first.
    if (company === 'alone') bob.put('bob', leftEdge);
    await wait(8000);
    ann.agentReacts('error');
    ann.agentSays('The tests fail');
    // Small steps, to look at the pet right when it is back and before its page can have drawn the
    // message.
    while (!ann.pets().includes('ann')) await wait(16);
    assert.doesNotMatch(ann.stagesOf('ann'), /The tests fail/);
    // As long as short words last. The way in comes on top.
    await wait(4000);
    // Had the time of the message begun when the agent spoke, it could be over by now. It has to
    // count from the arrival at home.
    assert.match(ann.stagesOf('ann').split('\n').at(-1) ?? '', /The tests fail/);
  });

test('who loses the office has their own pet again', async t => {
  const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne: true });
  bob.put('bob', leftEdge);
  await wait(8000);
  assert.deepEqual(ann.pets(), ['ann', 'bob']);
  bob.line = 'swallows';
  await wait(60_000);
  // Bob's machine brings his pet back after enough misses, without an answer. Ann's has to drop
  // the visitor by itself, or the pet would be on two screens.
  assert.deepEqual([ann.pets(), bob.pets()], [['ann'], ['bob']]);
  bob.line = 'open';
  await wait(30_000);
  assert.deepEqual([ann.pets(), bob.pets()], [['ann'], ['bob']]);
});

test('a pet that naps at an edge stays there; one that a hand has brought leaves', async t => {
  const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne: true });
  ann.put('ann', { x: 100, y: 300 });
  await wait(5000);
  // The move asks for 100 - 150 = -50, beyond the left edge, but no hand makes it. Pets with
  // owners leave only over an edge that a hand has pushed them to.
  void ann.defaultPet().applyExternalPetMoveBy({ x: -150, y: 0 });
  await wait(15_000);
  assert.ok(ann.windowOf('ann').getBounds().x < 18);
  assert.deepEqual([ann.pets(), bob.pets()], [['ann'], ['bob']]);
  ann.put('ann', leftEdge);
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [[], ['ann', 'bob']]);
  // Its host sends it on at once, before the server has heard that it is there.
  await bob.appears('ann');
  bob.put('ann', rightEdge);
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [['ann'], ['bob']]);
});

for (const forgetful of ['ann', 'cid'])
  test(`one machine of the office isn’t told that each has its own pet: ${forgetful}`, async t => {
    // This machine starts out as if the pet were shared. The first answer that lists pets with
    // owners makes it change over and register its own.
    const { machines, wait } = await openOffice(t, ['ann', 'bob', 'cid'], {
      everybodyHasOne: true,
      environments: { [forgetful]: { BURROWLY_LAN_PETS: '' } },
    });
    await wait(10_000);
    const pets = () => machines.map(machine => machine.pets());
    assert.deepEqual(pets(), [['ann'], ['bob'], ['cid']]);
    const [ann, , cid] = machines as [OfficeMachine, OfficeMachine, OfficeMachine];
    cid.put('cid', rightEdge);
    await wait(8000);
    assert.deepEqual(pets(), [['ann', 'cid'], ['bob'], []]);
    ann.put('ann', leftEdge);
    await wait(8000);
    assert.deepEqual(pets(), [['cid'], ['bob'], ['ann']]);
  });

test('a pet that was put at an edge while the server was off stays there when it is back', async t => {
  const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne: true });
  bob.line = 'cut';
  await wait(25_000);
  // By now bob has missed so many polls that nobody expects the pet to leave. The first answer
  // afterwards discards this push, and has to do so before the count of misses is reset.
  bob.put('bob', leftEdge);
  await wait(20_000);
  bob.line = 'open';
  await wait(30_000);
  assert.deepEqual([ann.pets(), bob.pets()], [['ann'], ['bob']]);
  // The old push is gone, so the pet has to be brought to the edge anew.
  bob.put('bob', middle);
  await wait(5000);
  bob.put('bob', leftEdge);
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets()], [['ann', 'bob'], []]);
});

/** A working day of three, each with a pet, on the machine of one of whom the office depends. */
async function workingDay(t: TestContext) {
  const { machines, wait } = await openOffice(t, ['ann', 'bob', 'cid'], { everybodyHasOne: true });
  const [ann, bob, cid] = machines as [OfficeMachine, OfficeMachine, OfficeMachine];
  await wait(5000);
  /** Whoever sits down there. */
  async function works(machine: OfficeMachine): Promise<void> {
    // Its result isn't checked, as it depends on whether the pet is away. If it is, this reaction
    // calls it, and the next one must find it at home.
    machine.agentReacts('thinking');
    await wait(8000);
    assert.deepEqual(machine.agentReacts('working'), { shown: true }, machine.name);
    await machine.appears(machine.name);
  }
  const everybodyHasTheirs = () =>
    assert.deepEqual(
      machines.map(machine => machine.pets()),
      [['ann'], ['bob'], ['cid']],
    );
  return { ann, bob, cid, machines, wait, works, everybodyHasTheirs };
}

test('whoever comes back to their desk finds their pet at work, wherever it was', async t => {
  const { ann, bob, cid, machines, wait, works, everybodyHasTheirs } = await workingDay(t);
  // All three visit the next desk, so each has only a stranger's.
  for (const machine of machines) machine.put(machine.name, rightEdge);
  await wait(8000);
  assert.deepEqual([ann.pets(), bob.pets(), cid.pets()], [['cid'], ['ann'], ['bob']]);
  // One after the other, so that pets still away have to come back from a machine whose own pet is
  // already home.
  for (const machine of machines) await works(machine);
  everybodyHasTheirs();

  ann.put('ann', rightEdge);
  await wait(8000);
  ann.defaultPet().showDefaultPet();
  await ann.appears('ann');
  await wait(8000);
  everybodyHasTheirs();
});

test('when the server is switched off at noon, everybody has their own pet all afternoon', async t => {
  const { ann, bob, cid, wait, works, everybodyHasTheirs } = await workingDay(t);
  // The server last knows bob's pet at cid's when it ends. After its return it must not send the
  // pet back there.
  bob.put('bob', rightEdge);
  await wait(8000);
  assert.deepEqual(cid.pets(), ['bob', 'cid']);
  ann.end();
  await wait(25_000);
  // Bob's machine brings his pet home after its misses, and cid's machine removes the visitor
  // after its own.
  assert.deepEqual([bob.pets(), cid.pets()], [['bob'], ['cid']]);
  await works(bob);
  await works(cid);
  await wait(60_000);
  ann.start();
  await wait(20_000);
  everybodyHasTheirs();
});

test('a visitor that can’t be seen goes home: its owner would have no pet at all', async t => {
  const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne: true });
  ann.put('ann', rightEdge);
  await wait(8000);
  // "Close pet".
  await bob.chooseInMenu('ann', 'Close pet');
  await wait(10_000);
  assert.deepEqual([ann.pets(), bob.pets()], [['ann'], ['bob']]);

  // Only ann's machine has this pet. Her next report finds that the server still names the old one
  // and registers the new one, which bob's machine can't show.
  ann.installPet('fern');
  await wait(5000);
  // What it says may be over in the office's time before its page has drawn it.
  const hasSaid = () => ann.messages().filter(message => message === 'transient display set').length;
  // The visitor that was closed may have given ann's pet something to say already, so only the
  // difference counts.
  const before = hasSaid();
  ann.put('ann', rightEdge);
  await wait(12_000);
  assert.deepEqual([ann.pets(), bob.pets()], [['ann'], ['bob']]);
  const complaints = bob.messages().filter(message => message === 'lan visiting pet unavailable');
  // One complaint for the whole visit, not one with each poll.
  assert.equal(complaints.length, 1);
  for (let seconds = 0; seconds < 30 && hasSaid() === before; seconds++) await wait(1000);
  assert.equal(hasSaid(), before + 1);
});

test('a pet that visits a clean screen comes home and says why, whether it has just come or stood there', async t => {
  const { ann, bob, wait } = await annAndBob(t, { everybodyHasOne: true });
  const clean = () => {
    bob.defaultPet().hideDefaultPet();
    bob.defaultPet().setDefaultPetPaused(true);
  };
  const countWords = () => ann.messages().filter(message => message === 'transient display set').length;
  // Here the screen is clean before the visitor comes; further down it becomes so while one stands
  // there.
  clean();
  ann.put('ann', rightEdge);
  await wait(15_000);
  assert.deepEqual([ann.pets(), bob.pets(), countWords()], [['ann'], [], 1]);

  // His own pet stays hidden, but others may appear again. That is why ann's is the only one on
  // his screen below.
  bob.defaultPet().setDefaultPetPaused(false);
  ann.put('ann', middle);
  await wait(5000);
  ann.put('ann', rightEdge);
  await wait(10_000);
  assert.deepEqual([ann.pets(), bob.pets()], [[], ['ann']]);
  clean();
  await wait(15_000);
  // The second reason reads like the first. It is said all the same, because the pet was away
  // until this answer.
  assert.deepEqual([ann.pets(), bob.pets(), countWords()], [['ann'], [], 2]);
});

/** The same each time. */
function createDice(seed: number): (sides: number) => number {
  // The seed must not be a multiple of 0x7fffffff, or each roll would be 0.
  let state = seed;
  return sides => {
    // The product stays below about 1.04e14, so a number holds it exactly. With seed 7 the first
    // state is 337897, and a roll among four gives 1, which is bob.
    state = (state * 48_271) % 0x7fffffff;
    return state % sides;
  };
}

for (const everybodyHasOne of [false, true])
  test(`a minute after the last fault, ${everybodyHasOne ? 'every pet' : 'the pet'} is on exactly one machine`, async t => {
    const names = ['ann', 'bob', 'cid', 'dee'];
    const { machines, wait } = await openOffice(t, names, { everybodyHasOne });
    // Each mode has a fixed seed, so a failure can be repeated. One roll more or less in the loop
    // changes all that follow.
    const roll = createDice(everybodyHasOne ? 28 : 7);
    const lines: Line[] = ['open', 'cut', 'swallows', 'slow'];
    // The office isn't opened anew, so each round starts with the pets where the last one left
    // them.
    for (let round = 0; round < 8; round++) {
      const told: string[] = [];
      for (let fault = 0; fault < 12; fault++) {
        const machine = machines[roll(machines.length)] as OfficeMachine;
        // 0 to 3 change the line, 4 ends the program, and 5 pushes each pet on that screen to an
        // edge or the middle.
        const kind = roll(6);
        told.push(`${machine.name} ${lines[kind] ?? (kind === 4 ? 'ends' : 'walks')}`);
        const line = lines[kind];
        if (line) machine.line = line;
        else if (kind === 4) {
          machine.end();
          // About half of those that end stay off until the faults of this round are over.
          if (roll(2)) machine.start();
        } else
          for (const pet of machine.pets())
            machine.put(pet, [leftEdge, rightEdge, middle][roll(3)] ?? middle);
        await wait(roll(12) * 1000);
      }
      for (const machine of machines) {
        machine.line = 'open';
        if (!machine.isRunning()) machine.start();
      }
      await wait(60_000);
      // The machines may hold the pets in any order. As names is in alphabetical order already, a
      // pet that is missing or on two screens shows up as a difference.
      const pets = machines.flatMap(machine => machine.pets()).sort();
      assert.deepEqual(pets, everybodyHasOne ? names : ['all'], `round ${round}: ${told.join(', ')}`);
    }
  });

test('a machine that can’t join says why', async t => {
  // Ann is the server. Eve wants to be one on the same port, bill takes bob's name, carl has
  // another token, and dora has none and so never asks.
  const { machines, wait } = await openOffice(t, ['ann', 'bob', 'bill', 'carl', 'dora', 'eve'], {
    environments: {
      eve: { BURROWLY_LAN_MODE: 'server' },
      bill: { BURROWLY_LAN_HOSTNAME: 'bob' },
      carl: { BURROWLY_LAN_TOKEN: 'garden' },
      dora: { BURROWLY_LAN_TOKEN: '' },
    },
  });
  const statuses = () => machines.map(({ visits }) => visits().getVisitStatusSnapshot());
  const problems = () => statuses().map(({ problem }) => problem);
  await wait(5000);
  // Bill is refused already, but a taken name counts only after more than missesBeforeHiding
  // failures, since a machine that starts again can meet its own name.
  assert.deepEqual(problems(), [null, null, null, 'token', 'token', 'port']);
  assert.deepEqual(
    statuses().map(({ hasJoined }) => hasJoined),
    [true, true, false, false, false, false],
  );
  await wait(30_000);
  assert.deepEqual(problems(), [null, null, 'name', 'token', 'token', 'port']);
  const [ann, bob, , , , eve] = machines as [OfficeMachine, OfficeMachine, ...OfficeMachine[]];
  // A machine that can't join still has its pet for its own agents.
  assert.deepEqual(eve?.agentReacts('working'), { shown: true });
  bob.line = 'cut';
  await wait(5000);
  // Unlike a taken name, a server that doesn't answer is reported with the first miss.
  assert.equal(problems()[1], 'server');
  bob.line = 'open';
  await wait(15_000);
  assert.equal(problems()[1], null);
  ann.end();
  await wait(20_000);
  // With ann gone the port is free. Eve's server gets it and starts to poll itself, and the first
  // answer clears the problem.
  assert.equal(eve?.visits().getVisitStatusSnapshot().problem, null);
});
