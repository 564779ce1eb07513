/*
 * Runs the check-ins against a teams server that is started for each test on a new organization
 * folder, with the clock standing at nine on Monday, 4 January 2027. `publish` rewrites what the
 * organization asks, `startProgram` enrolls a program or starts one again on earlier user data,
 * and `answerOf` fills in an answer to the item now due. Trouble comes in through
 * `server.interfere`, which may pass a request on, change its reply, refuse it or leave it
 * hanging. The outcome is read from the offers made, the snapshots and the requests the server has
 * seen.
 */
import assert from 'node:assert/strict';
import { cpSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, afterEach, beforeEach, mock, type TestContext, test } from 'node:test';
import { type Answer, type Asked, refuse, startTeamsServer, type TeamsServer } from '@burrowly/teams-server';
import type { ManagerCheckInFeelingCode, ManagerCheckInPetSnapshot } from '../../protocol/check-ins';
import { newFolder } from '../files/testing';
import { createTestTeams, writeOrganization } from '../teams/testing';
import { until } from '../testing';
import { createManagerCheckIns } from '.';

mock.method(console, 'log', () => {});
const home = newFolder('check-ins');
after(() => rmSync(home, { recursive: true }));
/**
 * Numbers the organization folders and the copies of user data alike, so no two share a name under
 * `home`.
 */
let folders = 0;

const employee = { id: 'robin', displayName: 'Robin' };
/**
 * Begins before the day on which the tests start, so such a check-in is due at once.
 */
const everyDay = { kind: 'daily', intervalDays: 1, startsOn: '2027-01-01' };
/**
 * `changes` comes last, so it can replace a default such as the title or recurrence, or add a
 * field such as `enabled`.
 */
const ask = (id: string, changes: object = {}) => ({
  id,
  name: id,
  title: `How is ${id}?`,
  introduction: 'A word is enough.',
  acknowledgement: 'Thank you.',
  notePlaceholder: 'If you like',
  labels: {
    good: 'Good',
    steady: 'Steady',
    stretched: 'Stretched',
    struggling: 'Hard',
    need_support: 'Help',
  },
  recurrence: everyDay,
  ...changes,
});

let organization: string;
let server: TeamsServer;
beforeEach(async t => {
  // Only `Date` is mocked: the date stands still until a test moves it, while timeouts and network
  // traffic run as usual. The moment is in local time because the due day is the local one.
  (t as TestContext).mock.timers.enable({ apis: ['Date'], now: new Date(2027, 0, 4, 9) });
  organization = join(home, String(folders++));
  publish(ask('today'));
  server = await startTeamsServer({ folder: organization });
});
afterEach(() => server.close());

/** From now on. */
function publish(...checkIns: object[]): void {
  // The whole list is replaced, so a check-in left out is withdrawn, and `publish()` withdraws
  // them all.
  writeOrganization(organization, { employee, checkIns });
}

/** With the user data of an earlier one, it is the program's next start. */
async function startProgram(t: TestContext, userData?: string) {
  const program = await createTestTeams(t, server, userData);
  const { teams, platform } = program;
  const offers: string[] = [];
  const checkIns = createManagerCheckIns({
    ...program,
    ...teams,
    session: platform.session,
    // Plays the pet: it notes which cycle was offered, or that an answer came too late, and
    // reports the offer as shown.
    offerWeeklyCheckIn({ item, lateAnswer }) {
      offers.push(lateAnswer ? 'too late' : (item?.cycleId ?? ''));
      return { shown: true };
    },
  });
  t.after(checkIns.stop);
  // Earlier user data already holds the enrollment, so a second start must not enroll again.
  if (!userData) {
    teams.handleDeepLink(server.invite());
    await teams.submitEnrollment('Lab');
  }
  await checkIns.start();
  // Waiting for a sync makes sure that the schedules are there before the test goes on.
  await checkIns.syncNow();
  return { ...program, checkIns, offers };
}

type Program = Awaited<ReturnType<typeof startProgram>>;

/** To what is due first. */
function answerOf({ checkIns }: Pick<Program, 'checkIns'>, feelingCode: ManagerCheckInFeelingCode = 'good') {
  // The ids and the revision are those of the item active now. A test that needs an answer after
  // submitting, stopping or republishing has to build it beforehand, as the item may be gone or
  // changed by then.
  const { activeItem } = checkIns.getPetSnapshot();
  assert.ok(activeItem, 'nothing is due');
  const { scheduleId, scheduleRevision, cycleId } = activeItem;
  return { scheduleId, scheduleRevision, cycleId, feelingCode, note: 'Slept well' };
}

test('the pet asks once for each, and one after the other', async t => {
  // Due on the 1st only, so not on the 4th. With `old` switched off, two of the four check-ins
  // remain.
  const first = { kind: 'monthly', intervalMonths: 1, dates: [1], startsOn: '2027-01-01' };
  publish(ask('work'), ask('old', { enabled: false }), ask('month', { recurrence: first }), ask('team'));
  const program = await startProgram(t);
  const { checkIns, offers, userDataPath } = program;
  // Two are due, but only the first is offered; the second waits for its answer.
  assert.deepEqual(offers, ['work:2027-01-04']);
  assert.equal(checkIns.getPetSnapshot().pendingCount, 2);
  const { pendingCount, activeItem } = await checkIns.submit(answerOf(program));
  assert.deepEqual([pendingCount, activeItem?.title], [1, 'How is team?']);
  await checkIns.syncNow();
  assert.deepEqual(offers.splice(0), ['work:2027-01-04', 'team:2027-01-04']);
  await checkIns.stop();

  const later = await startProgram(t, userDataPath);
  await later.checkIns.syncNow();
  // `team` was offered before the restart and is still unanswered, so the memory of offers must
  // outlast the program.
  assert.deepEqual(later.offers, []);
  const stale = answerOf(later);
  assert.equal((await later.checkIns.submit(stale)).activeItem, null);
  await assert.rejects(later.checkIns.submit(stale), /no longer due/);
  // One minute past midnight a new cycle begins, and `work` is due again although it was answered
  // the day before.
  t.mock.timers.setTime(new Date(2027, 0, 5, 0, 1).getTime());
  const told: (string | undefined)[] = [];
  later.checkIns.subscribe(({ activeItem }) => told.push(activeItem?.cycleId));
  await assert.rejects(later.checkIns.submit(stale), /no longer due/);
  // No sync is called after the clock moves, yet the listener hears of the new day's item both
  // times.
  assert.deepEqual(told, ['work:2027-01-05', 'work:2027-01-05']);
});

test('people read what their organization wrote, and are asked once, whatever else is asked meanwhile', async t => {
  const { checkIns, offers } = await startProgram(t);
  const { name, recurrence, id, ...words } = ask('today');
  const { activeItem } = checkIns.getPetSnapshot();
  // Spreading the published words over the item changes nothing only if the item already holds
  // each of them unaltered.
  assert.deepEqual({ ...activeItem, ...words }, activeItem);
  assert.match(activeItem?.visibilityNotice.text ?? '', /visible to your organization/);
  // `work` takes the first place and is withdrawn again. That makes `today` active a second time,
  // which must not offer it twice.
  publish(ask('work'), ask('today'));
  await checkIns.syncNow();
  publish(ask('today'));
  await checkIns.syncNow();
  assert.deepEqual(offers, ['today:2027-01-04', 'work:2027-01-04']);
});

test('the end of the program waits for no organization', async t => {
  const { checkIns } = await startProgram(t);
  let isAsked = false;
  server.interfere = () => {
    isAsked = true;
    // The request has reached the server but is never answered, so only an abort by `stop` can end
    // the sync.
    return new Promise(() => {});
  };
  // The expectation is attached before `stop` is called, so the rejection is handled when it
  // comes. Awaiting it here would hang.
  const sync = assert.rejects(checkIns.syncNow());
  await until(() => isAsked);
  let hasStopped = false;
  void checkIns.stop().then(() => {
    hasStopped = true;
  });
  await until(() => hasStopped);
  await sync;
  // A sync broken off by the program's own end is not reported as an error.
  assert.equal((await checkIns.getSnapshot()).lastError, undefined);
});

test('the end of the program waits for no answer on its way, which arrives after the next start', async t => {
  const program = await startProgram(t);
  const { checkIns, userDataPath } = program;
  let isAsked = false;
  server.interfere = ({ route }, answer) => {
    // Matches both the request for a receipt and the submission itself; syncs still pass.
    if (!route.includes('submission')) return answer();
    isAsked = true;
    return new Promise(() => {});
  };
  const sending = checkIns.submit(answerOf(program));
  await until(() => isAsked);
  let hasStopped = false;
  void checkIns.stop().then(() => {
    hasStopped = true;
  });
  await until(() => hasStopped);
  // How the interrupted call settles doesn't matter here, only that the answer is kept and sent at
  // the next start.
  await sending.catch(() => {});
  assert.equal((await checkIns.getSnapshot()).lastError, undefined);
  server.interfere = undefined;
  const later = await startProgram(t, userDataPath);
  const [kept] = (await later.checkIns.getSnapshot()).submissions;
  assert.equal(kept?.note, 'Slept well');
});

test('once the program ends, nobody asks or tells the organization anything', async t => {
  const program = await startProgram(t);
  const { checkIns } = program;
  // Built before the stop, so that what is refused below is a proper answer.
  const answer = answerOf(program);
  await checkIns.stop();
  const before = server.requests.length;
  // A sync after the end resolves quietly, whereas an answer is refused, so that its person isn't
  // left thinking it was sent.
  await checkIns.syncNow();
  await assert.rejects(checkIns.submit(answer), /right now/);
  t.mock.timers.setTime(new Date(2027, 0, 9).getTime());
  assert.equal(server.requests.length, before);
});

test('each answer stands among the earlier ones as soon as it is given', async t => {
  publish(ask('work'), ask('team'), ask('today'));
  const program = await startProgram(t);
  // With each sync refused, the list can't come from there and has to include the answer as soon
  // as `submit` is done.
  server.interfere = (asked, answer) => (asked.route.includes('/sync') ? refuse(503, 'busy') : answer());
  const given: (string | undefined)[] = [];
  for (const id of ['work', 'team', 'today']) {
    await program.checkIns.submit(answerOf(program));
    // The newest answer is expected first.
    given.unshift(id);
    const { submissions } = await program.checkIns.getSnapshot();
    assert.deepEqual(
      submissions.map(({ scheduleId }) => scheduleId),
      given,
    );
  }
});

// On its way, an answer neither gets lost nor counts twice

/** Once everything works again. */
async function assertArrived({ checkIns, lines }: Program): Promise<void> {
  const { submissions, lastError, isAnswerKept } = await checkIns.syncNow();
  assert.deepEqual(
    submissions.map(({ note, cycleLocalDate }) => [note, cycleLocalDate]),
    [['Slept well', '2027-01-04']],
  );
  assert.deepEqual([lastError, isAnswerKept], [undefined, false]);
  // Gathers each attempt to submit, including those that the interference refused or spoiled.
  const sent = server.requests.flatMap(({ route, body }) => (route.endsWith('/submissions') ? body : []));
  // All attempts must carry the same id and the same receipt, which makes a repeat recognizable. A
  // size of one also shows that there was at least one attempt.
  for (const name of ['clientGeneratedId', 'receipt'])
    assert.equal(new Set(sent.map(answer => Object(answer)[name])).size, 1, name);
  // Neither the note nor the feeling may turn up in the log.
  assert.doesNotMatch(JSON.stringify(lines), /slept|good/i);
}

/**
 * Calling `answer` lets the server do its work. A trouble that doesn't call it leaves the request
 * undone; one that calls it and spoils the reply leaves it done without the program knowing.
 */
type Trouble = (answer: () => Promise<Answer>) => Answer | Promise<Answer>;
/**
 * `/submissions` is no ending of `/submission-receipts`, so each of the two steps can be disturbed
 * alone.
 */
const inTrouble = (route: string, trouble: Trouble) => (asked: Asked, answer: () => Promise<Answer>) =>
  asked.route.endsWith(`/${route}`) ? trouble(answer) : answer();

const troubles: Record<string, Trouble> = {
  'the service is busy': () => refuse(503, 'busy'),
  'the service wants a pause': () => refuse(429, 'slower'),
  'the reply breaks off': async answer => ({ ...(await answer()), breaksAfter: 20 }),
  'the reply is no JSON': async answer => ({ ...(await answer()), content: Buffer.from('Slept well?') }),
};
for (const route of ['submission-receipts', 'submissions']) {
  for (const [name, trouble] of Object.entries(troubles))
    test(`${route}: an answer arrives once, though ${name}`, async t => {
      const program = await startProgram(t);
      const { checkIns } = program;
      // Both are built now, since nothing is due once the first is submitted. They differ only in
      // the feeling.
      const [given, other] = [answerOf(program), answerOf(program, 'stretched')];
      server.interfere = inTrouble(route, trouble);
      const { isAnswerKept, activeItem } = await checkIns.submit(given);
      assert.deepEqual([isAnswerKept, activeItem], [true, null]);
      // A kept answer may already have been heard, so a different one for the same cycle can't
      // take its place.
      await assert.rejects(checkIns.submit(other), /Your answer is kept here/);
      // Whoever looks at the earlier answers meanwhile hears of it too.
      const { submissions } = await checkIns.getHistory();
      // If the server stored the answer and only its reply was lost, the history contains it and
      // it need not be kept any longer. If the history is empty, it must still be kept.
      assert.equal((await checkIns.getSnapshot()).isAnswerKept, submissions.length === 0);
      // Giving the very same answer again is allowed, unlike the changed one above.
      if (submissions.length === 0) await checkIns.submit(given);
      server.interfere = undefined;
      // On the next day the answer must still count for 4 January, which `assertArrived` checks.
      t.mock.timers.setTime(new Date(2027, 0, 5, 0, 1).getTime());
      await assertArrived(program);
    });

  for (const moment of ['before', 'after'])
    test(`${route}: an answer arrives once, though the program ends ${moment} it is heard`, async t => {
      const program = await startProgram(t);
      const { checkIns, userDataPath } = program;
      // A copy of the user data, taken while the request hangs, is what a program killed at that
      // moment would leave behind.
      const killed = join(home, String(folders++));
      let submitted: Promise<ManagerCheckInPetSnapshot> | undefined;
      await new Promise<void>(resolve => {
        server.interfere = inTrouble(route, async answer => {
          // With `after`, the server has done its part before the program dies; with `before`, it
          // has done nothing.
          if (moment === 'after') await answer();
          cpSync(userDataPath, killed, { recursive: true });
          resolve();
          return new Promise(() => {});
        });
        submitted = checkIns.submit(answerOf(program));
      });
      await checkIns.stop();
      // An orderly stop settles the hanging call and reports the answer as kept.
      assert.equal((await submitted)?.isAnswerKept, true);
      server.interfere = undefined;
      // Both folders hold the same answer. Whichever start comes second finds it already
      // delivered, and there must still be just one.
      for (const userData of [killed, userDataPath]) await assertArrived(await startProgram(t, userData));
    });
}

test('a refused answer is gone, and the pet knows why', async t => {
  // Two installations of the same employee, so an answer given on one settles the question on the
  // other.
  const [program, other] = [await startProgram(t), await startProgram(t)];
  const { checkIns } = program;
  publish(ask('today', { title: 'How are you?' }));
  // The program hasn't synced since the change, so its answer still carries the old revision.
  await assert.rejects(checkIns.submit(answerOf(program)), /has just changed this check-in/);
  const { isAnswerKept, activeItem } = checkIns.getPetSnapshot();
  assert.deepEqual([isAnswerKept, activeItem?.title], [false, 'How are you?']);

  // The second program needs the new revision too; otherwise it would be refused for that and not
  // because the question is already answered.
  await other.checkIns.syncNow();
  const given = answerOf(program);
  await checkIns.submit(given);
  await assert.rejects(other.checkIns.submit(answerOf(other)), /no longer due/);
  assert.equal(other.checkIns.getPetSnapshot().pendingCount, 0);
  await checkIns.stop();
  await assert.rejects(checkIns.submit(given), /cannot be shared/);
});

test('a kept answer arrives after a weekend: the organization gets ready to take it once more', async t => {
  const program = await startProgram(t);
  const { checkIns, userDataPath } = program;
  // Receipts are still handed out, so the answer gets halfway before it is kept.
  server.interfere = inTrouble('submissions', () => refuse(503, 'busy'));
  await checkIns.submit(answerOf(program));
  await checkIns.stop();
  server.interfere = undefined;
  t.mock.timers.setTime(new Date(2027, 0, 7, 9).getTime());
  const later = await startProgram(t, userDataPath);
  const [{ note, cycleLocalDate } = {}, ...others] = (await later.checkIns.getSnapshot()).submissions;
  assert.deepEqual([note, cycleLocalDate, others.length], ['Slept well', '2027-01-04', 0]);
  // Looks at both routes: however often a receipt is asked for or the answer sent, it keeps its
  // id.
  const sent = server.requests.flatMap(({ route, body }) => (/submission/.test(route) ? Object(body) : []));
  assert.equal(new Set(sent.map(({ clientGeneratedId }) => clientGeneratedId)).size, 1);
  // The old answer settles only its own day, and the 7th has a question of its own.
  assert.equal(later.checkIns.getPetSnapshot().pendingCount, 1);
});

test('an answer on which the service always fails holds up no others, and is tried ever more rarely', async t => {
  publish(ask('today'), ask('work'));
  const program = await startProgram(t);
  const { checkIns, userDataPath } = program;
  let tries = 0;
  let isMended = false;
  server.interfere = (asked, answer) => {
    if (!asked.route.endsWith('/submissions') || isMended) return answer();
    // Only the answer to `today` fails, so the one to `work` shows whether others get past it.
    if (Object(asked.body).scheduleId !== 'today') return answer();
    tries++;
    return refuse(500, 'broken');
  };
  await checkIns.submit(answerOf(program));
  // After these failed tries, `work` must still be the next question and its answer must go
  // through.
  for (let sync = 0; sync < 3; sync++) await checkIns.syncNow();
  assert.equal(checkIns.getPetSnapshot().activeItem?.cycleId, 'work:2027-01-04');
  await checkIns.submit(answerOf(program));
  const { submissions, isAnswerKept } = await checkIns.syncNow();
  assert.deepEqual([submissions.map(({ scheduleId }) => scheduleId), isAnswerKept], [['work'], true]);
  await checkIns.stop();

  const later = await startProgram(t, userDataPath);
  assert.equal(later.checkIns.getPetSnapshot().activeItem, null);
  // The start itself may have tried, so counting begins after it.
  tries = 0;
  // 4 × 48 quarters of an hour are 192 syncs over two days, of which just five may try the broken
  // answer again.
  for (let quarter = 0; quarter < 4 * 48; quarter++) {
    t.mock.timers.setTime(Date.now() + 15 * 60_000);
    await later.checkIns.syncNow();
  }
  assert.equal(tries, 5);
  isMended = true;
  // Somebody has put a wrong clock right.
  t.mock.timers.setTime(Date.now() - 7 * 24 * 60 * 60_000);
  // The clock now stands a week before the last try. A pause measured from that moment alone would
  // hold the answer back for days more.
  const arrived = await later.checkIns.syncNow();
  const first = arrived.submissions.filter(({ cycleId }) => cycleId === 'today:2027-01-04');
  assert.deepEqual([first.length, arrived.isAnswerKept], [1, false]);
});

test('of several answers that come back at once, words outweigh none', async t => {
  publish(ask('today'), ask('work'));
  const program = await startProgram(t);
  const { checkIns } = program;
  server.interfere = inTrouble('submissions', () => refuse(500, 'broken'));
  await checkIns.submit(answerOf(program));
  // Gives the first answer its failed tries, so that the second can be given while both are kept.
  for (let sync = 0; sync < 3; sync++) await checkIns.syncNow();
  assert.equal((await checkIns.submit({ ...answerOf(program), note: null })).isAnswerKept, true);
  // Withdraws both questions, so both kept answers come back at once. Only one can be the late
  // answer, and the older one is chosen because it has a note.
  publish();
  assert.equal((await checkIns.syncNow()).lateAnswer?.note, 'Slept well');
});

const work = ask('work');
// The last column names the check-in that is due once the change has arrived.
for (const [name, changed, asked] of [
  ['is another one', [ask('today', { title: 'How are you?' }), work], 'today'],
  ['is gone', [work], 'work'],
  ['is no longer asked', [ask('today', { enabled: false }), work], 'work'],
] as const)
  test(`a kept answer whose question ${name} comes back to its person, who may use the note again`, async t => {
    publish(ask('today'), work);
    const program = await startProgram(t);
    const { checkIns, offers, userDataPath } = program;
    server.interfere = inTrouble('submissions', () => refuse(503, 'busy'));
    await checkIns.submit(answerOf(program));
    server.interfere = undefined;
    publish(...changed);
    // Whoever looks at the earlier answers brings the news as well.
    await checkIns.getHistory();
    await checkIns.syncNow();
    await checkIns.syncNow();
    // The first offer was the question itself. The late answer is announced once despite the
    // repeated syncs, and the question now due isn't offered beside it.
    assert.deepEqual(offers.slice(1), ['too late']);
    await checkIns.stop();

    // The returned note must outlast a restart until its person has made use of it.
    const later = await startProgram(t, userDataPath);
    const unread = async () => (await later.checkIns.getSnapshot()).lateAnswer?.note;
    assert.equal(await unread(), 'Slept well');
    const { activeItem } = later.checkIns.getPetSnapshot();
    assert.deepEqual([activeItem?.scheduleId, activeItem?.unreadNote], [asked, 'Slept well']);
    const next = await later.checkIns.submit(answerOf(later));
    // The next answer clears the note everywhere, so it isn't proposed for the following question
    // as well.
    assert.deepEqual([await unread(), next.activeItem?.unreadNote], [undefined, undefined]);
  });

test('an answer arrives though this computer’s clock is a day ahead', async t => {
  const program = await startProgram(t);
  // Moves a time back by one day, so that seen from the server this computer is a day ahead.
  const elsewhere = (time: number) => new Date(time - 86_400_000);
  server.interfere = inTrouble('submission-receipts', async answer => {
    const { content, ...reply } = await answer();
    // The date header and the expiry are moved together. The receipt is good for ten minutes by
    // the server's clock, but by the local one it ran out almost a day ago, so the program has to
    // reckon with the difference.
    return {
      ...reply,
      headers: { date: elsewhere(Date.now()).toUTCString() },
      content: { ...content, expiresAt: elsewhere(Date.now() + 600_000).toISOString() },
    };
  });
  await program.checkIns.submit(answerOf(program));
  await assertArrived(program);
});

// When nobody is asked

test('nobody is asked while nobody is there, or while this computer is paused', async t => {
  const { checkIns, offers, desktop } = await startProgram(t);
  // Drops the offer made at the start, so only what follows counts.
  offers.length = 0;
  let due = 0;
  checkIns.subscribe(({ pendingCount }) => {
    due = pendingCount;
  });
  publish(ask('another'));
  // Being locked and being idle for ten minutes are tried one after the other, each with a sync
  // that could have led to an offer.
  desktop.emitSession('lock');
  await checkIns.syncNow();
  desktop.emitSession('unlock');
  desktop.setIdleSeconds(600);
  await checkIns.syncNow();
  desktop.setIdleSeconds(0);
  // The new check-in has arrived and counts as due; only the offer was held back.
  assert.equal(due, 1);
  assert.equal((await checkIns.setDevicePaused(true)).devicePaused, true);
  assert.equal(due, 0);
  await checkIns.syncNow();
  assert.deepEqual([offers, due], [[], 0]);
  await checkIns.setDevicePaused(false);
  // Ending the pause makes the offer by itself, without another sync being called.
  assert.deepEqual([offers, due], [['another:2027-01-04'], 1]);
});

test('whoever has the computer next is asked anew, unless the organization doesn’t know them', async t => {
  const { checkIns, offers } = await startProgram(t);
  writeOrganization(organization, { employee: { ...employee, id: 'sam' }, checkIns: [ask('today')] });
  await checkIns.syncNow();
  // The question and the day are the same, but the memory of offers belongs to the employee, who
  // has changed.
  assert.equal(offers.length, 2);
  await checkIns.setDevicePaused(true);
  writeOrganization(organization, { checkIns: [ask('today')] });
  const { availability, unavailableReason, schedules, devicePaused } = await checkIns.syncNow();
  assert.deepEqual([availability, unavailableReason], ['unavailable', 'employee_identity_required']);
  // The schedules go with the unknown employee, while the pause stays.
  assert.deepEqual([schedules, devicePaused], [[], true]);
});

test('what somebody has answered goes with the organization', async t => {
  const program = await startProgram(t);
  const { checkIns, teams, userDataPath } = program;
  await checkIns.submit(answerOf(program));
  await checkIns.setDevicePaused(true);
  await checkIns.stop();
  await teams.leave();
  await checkIns.start();
  // The pause outlasts leaving the organization, unlike the answers and schedules looked for in
  // the file below.
  assert.equal((await checkIns.syncNow()).devicePaused, true);
  const stored = readFileSync(join(userDataPath, 'burrowly-manager-check-in-state.json'), 'utf8');
  assert.doesNotMatch(stored, /Slept well|today/);
});

test('a keyring that is locked for a moment ends nothing', async t => {
  const { checkIns, desktop } = await startProgram(t);
  // Stopped before the timers are swapped, since a timeout set on the real clock wouldn't follow
  // `tick`. The mock has to be reset before it can be enabled with other parts.
  await checkIns.stop();
  t.mock.timers.reset();
  t.mock.timers.enable({ apis: ['Date', 'setTimeout'], now: new Date(2027, 0, 4, 9) });
  desktop.setSecretsAvailable(false);
  await checkIns.start();
  await assert.rejects(checkIns.syncNow(), /Teams secure credential storage is unavailable/);
  assert.equal((await checkIns.getSnapshot()).unavailableReason, 'secure_storage_unavailable');
  assert.equal(checkIns.getPetSnapshot().pendingCount, 0, 'nobody could answer');
  desktop.setSecretsAvailable(true);
  // After a minute the program tries again on its own; no sync is called until the question has
  // appeared.
  t.mock.timers.tick(60_000);
  await until(() => checkIns.getPetSnapshot().pendingCount > 0);
  await checkIns.syncNow();
  publish();
  const { length } = server.requests;
  // Fourteen minutes after the last sync nothing has been sent, and lifting a pause that isn't on
  // sends nothing either. The fifteenth minute brings the next sync, seen by the withdrawn
  // question going away.
  t.mock.timers.tick(14 * 60_000);
  await checkIns.setDevicePaused(false);
  assert.equal(server.requests.length, length);
  t.mock.timers.tick(60_000);
  await until(() => checkIns.getPetSnapshot().pendingCount === 0);
});

test('what is stored counts as far as it can be trusted', async t => {
  const { checkIns, userDataPath } = await startProgram(t);
  // Stopped first, so the program can't write over the files prepared below.
  await checkIns.stop();
  const path = join(userDataPath, 'burrowly-manager-check-in-state.json');
  const whole = { ...JSON.parse(readFileSync(path, 'utf8')), devicePaused: true };
  // A damaged pending answer is dropped alone, and the pause still counts. The short third form
  // names the pause differently and is understood too. With damaged schedules or text that breaks
  // off, nothing is taken over, so the pause is gone and the question is due again.
  for (const [stored, devicePaused] of [
    [JSON.stringify(whole), true],
    [JSON.stringify({ ...whole, pendingSubmission: { note: 'lost' } }), true],
    ['{"version":1,"organizationId":"acme","scheduledOffersPaused":true}', true],
    [JSON.stringify({ ...whole, schedules: ['today'] }), false],
    ['{"version":', false],
  ] as const) {
    writeFileSync(path, stored);
    const later = await startProgram(t, userDataPath);
    assert.equal((await later.checkIns.getSnapshot()).devicePaused, devicePaused, stored);
    assert.equal(later.checkIns.getPetSnapshot().pendingCount, devicePaused ? 0 : 1);
    await later.checkIns.stop();
  }
});

// What the organization tells

test('one word too much, and nothing of it counts', async t => {
  const { checkIns } = await startProgram(t);
  server.interfere = async (_, answer) => {
    const reply = await answer();
    // Adds one unknown field to an otherwise good reply, which must make the whole of it invalid.
    return { ...reply, content: { ...reply.content, mood: 'curious' } };
  };
  await assert.rejects(checkIns.syncNow(), /Manager check-in sync response is invalid/);
  const { lastError, schedules } = await checkIns.getSnapshot();
  assert.match(lastError ?? '', /An update of Burrowly may help/);
  // The schedule from the last good sync stays in place.
  assert.equal(schedules.length, 1);
});

test('hundreds of long answers: the newest are kept, and all can be looked up', async t => {
  const recordsPath = join(home, 'records.json');
  await server.close();
  // With a records file, the server's answers can be edited between two runs.
  server = await startTeamsServer({ folder: organization, recordsPath });
  const program = await startProgram(t);
  const { checkIns, userDataPath } = program;
  // One genuine answer serves as the pattern for the 300 made up below.
  await checkIns.submit(answerOf(program));
  await server.close();

  const records = JSON.parse(readFileSync(recordsPath, 'utf8'));
  // Each flower takes two UTF-16 units, so the note is 1 + 2 × 499 + 1 = 1,000 units long.
  const note = `a${'\u{1f33b}'.repeat(499)}b`;
  // 300 days from 1 January 2026 end on 27 October, so all of them are older than the genuine
  // answer.
  const before = Array.from({ length: 300 }, (_, at) => {
    const cycleLocalDate = new Date(Date.UTC(2026, 0, 1 + at)).toISOString().slice(0, 10);
    const id = String(at);
    return {
      ...records.answers[0],
      id,
      clientGeneratedId: id,
      note,
      cycleLocalDate,
      cycleId: `today:${cycleLocalDate}`,
    };
  });
  writeFileSync(recordsPath, JSON.stringify({ ...records, answers: [...before, ...records.answers] }));
  // The program knows the server by its origin, so the new one has to listen on the same port.
  const port = Number(new URL(server.origin).port);
  server = await startTeamsServer({ folder: organization, recordsPath, port });

  const [newest, next] = (await checkIns.syncNow()).submissions;
  assert.equal(newest?.note, 'Slept well');
  // The stored copy is shortened. 499 units are the "a" and 249 whole flowers; a cut at 500 would
  // leave half of the next one.
  assert.equal(next?.note, note.slice(0, 499));
  const { size } = statSync(join(userDataPath, 'burrowly-manager-check-in-state.json'));
  // The lower bound shows that a good many answers are kept, the upper one that the file doesn't
  // grow with the whole history.
  assert.ok(size > 256 * 1024 && size <= 512 * 1024, `${size} bytes`);

  const notes = [];
  let cursor: string | undefined;
  do {
    const page = await checkIns.getHistory(cursor);
    notes.push(...page.submissions.map(submission => submission.note));
    cursor = page.nextCursor ?? undefined;
  } while (cursor);
  // 300 older answers and the genuine one. The last is the oldest, and its note comes back at full
  // length, unlike the stored copy.
  assert.deepEqual([notes.length, notes[300]], [301, note]);
  const { submissions } = await checkIns.getSnapshot();
  // Paging back to the oldest answers must not push the newest out of the snapshot.
  assert.equal(submissions[0]?.note, 'Slept well');
});
