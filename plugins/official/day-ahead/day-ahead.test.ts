/*
 * Runs the plugin against a pretended Google account and a clock that the tests move on by minutes
 * with `pass`. Appointments go into `accounts.events`, `signIn` lets the plugin fetch them, and
 * `said` collects what the pet tells, with buttons to press. Tests often empty `said` first, so
 * that the word spoken at sign-in isn't counted among the reminders. Most expectations rest on
 * when a reminder falls due: the start less the lead, five minutes unless configured.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { internet } from '../../../apps/desktop/src/network';
import { runWithAccounts } from '../with-accounts';

/**
 * Hours are local, as the pet says them, though the calendar gets them in UTC.
 */
const at = (hours: number, minutes = 0) => ({
  dateTime: new Date(2027, 0, 4, hours, minutes).toISOString(),
});
const meeting = 'https://meet.google.com/design';

test('the pet tells of the next appointment, opens its meeting, and forgets the calendar at sign-out', async t => {
  const { accounts, said, pass, signIn, opened, plugins, secretsStore } = await runWithAccounts(
    t,
    'day-ahead',
  );
  accounts.events.push(
    { id: '1', summary: 'Stay at home', start: { date: '2027-01-04' }, end: { date: '2027-01-05' } },
    { id: '2', summary: 'Design *review*', start: at(10), end: at(11), hangoutLink: meeting },
    { id: '3', summary: 'Change the password', start: at(12), end: at(13) },
  );
  await signIn();
  const words = () => said.map(({ text }) => text);
  // The first event has a date without a time and is left out. The asterisks are taken from the
  // title of the second, since they would count as markup in the bubble.
  assert.deepEqual(words(), ['<strong>Design review</strong><br>10:00 AM']);
  // The reminder for 10:00 falls due at 9:55, so it must be missing after 54 minutes and there
  // after 56.
  await pass(54);
  assert.equal(said.length, 1);
  await pass(2);
  assert.equal(said.length, 2);
  await said[1]?.press('join');
  assert.equal(opened.at(-1), meeting);

  // Others may read over a shoulder, and what is known needs no network.
  await accounts.close();
  // Long enough for the appointment at 12:00 to fall due at 11:55. Its title gives way to the
  // discreet words.
  await pass(120);
  assert.deepEqual(words().slice(1), ['Design review', 'Your next appointment']);

  await plugins.executeCommand('day-ahead', 'signOut');
  assert.deepEqual([...secretsStore.stored.keys()], []);
});

test('meetings that begin together, or during a sleep, are told of once somebody is there', async t => {
  const { accounts, said, pass, signIn, desktop, plugins } = await runWithAccounts(t, 'day-ahead');
  for (const summary of ['Design review', 'Lunch with Noor'])
    accounts.events.push({ id: summary, summary, start: at(10), end: at(10, 30) });
  await signIn();
  said.splice(0);
  desktop.emitSession('suspend');
  // Both ended at 10:30, so a calendar asked at 11:00 no longer lists them. They are told of
  // because `follow` goes through the known appointments before it looks.
  t.mock.timers.setTime(new Date(2027, 0, 4, 11).getTime());
  desktop.emitSession('resume');
  await pass(1);
  await said[0]?.press('seen');
  // The press has been kept with the appointment, so the new start tells of the other one and
  // doesn't repeat the first.
  await plugins.reload('day-ahead');
  await pass(1);
  assert.deepEqual(
    said.map(({ text }) => text),
    ['Design review', 'Lunch with Noor'],
  );
  // Behind slides, it becomes a letter.
  await pass(4);
  assert.deepEqual([said.length, plugins.deliveries.windows().length], [2, 1]);
});

test('the model hears of the day only if the pet may say what it answers', async t => {
  const { accounts, said, signIn, settle, plugins, providers } = await runWithAccounts(t, 'day-ahead');
  accounts.events.push({ id: '1', summary: 'See the doctor', start: at(10), end: at(11) });
  const heard: unknown[] = [];
  t.mock.method(providers.ai, 'complete', async (request: unknown) => {
    heard.push(request);
    return { text: 'A calm day.' };
  });
  await signIn();
  for (const allowDynamicSpeech of [false, true]) {
    await providers.profiles.updateGates({ allowDynamicSpeech });
    said.splice(0);
    await plugins.executeCommand('day-ahead', 'day');
    await settle();
    // With the gate shut, the bubble that `tellDay` shows first is refused, and it turns to
    // `tellNext` before any request to the model.
    assert.deepEqual(
      [heard.length, said.at(-1)?.text],
      allowDynamicSpeech ? [1, 'A calm day.'] : [0, '<strong>See the doctor</strong><br>10:00 AM'],
    );
  }
});

test('what comes into the calendar during the day is told of in time, and what its user won’t attend isn’t', async t => {
  const { accounts, said, pass, signIn, opened, plugins } = await runWithAccounts(t, 'day-ahead');
  await signIn();
  assert.deepEqual(
    said.splice(0).map(({ text }) => text),
    ['Your calendar is free for a whole week.'],
  );
  // Neither event has a link of its own: the meeting of the first is found in its location. The
  // second is left out because the attendee marked `self` has declined.
  accounts.events.push(
    {
      ...{ id: '1', summary: 'Stand-up', start: at(10), end: at(10, 15), location: `Room 2, ${meeting}` },
      // Somebody else can't come.
      attendees: [{ responseStatus: 'declined' }, { self: true, responseStatus: 'accepted' }],
    },
    {
      ...{ id: '2', summary: 'Budget', start: at(10), end: at(11) },
      attendees: [{ self: true, responseStatus: 'declined' }],
    },
  );
  // A look every ten minutes finds the new events in time, and 9:55 lies between this pass and the
  // next.
  await pass(50);
  assert.equal(said.length, 0);
  await pass(6);
  assert.deepEqual(
    said.map(({ text }) => text),
    ['Stand-up'],
  );
  await said.pop()?.press('seen');
  // Having been seen ends the reminders, but whoever asks still hears of the appointment.
  await plugins.executeCommand('day-ahead', 'next');
  assert.match(said[0]?.text ?? '', /Stand-up.*10:00/);
  await said[0]?.press('join');
  assert.equal(opened.at(-1), meeting);
});

for (const [how, leave] of [
  ['has signed out', ({ plugins }) => plugins.executeCommand('day-ahead', 'signOut')],
  ['has taken back at Google what they allowed', ({ accounts }) => accounts.signIn.forgetEverybody()],
] as [string, (program: Awaited<ReturnType<typeof runWithAccounts>>) => unknown][])
  test(`whoever ${how} hears no more of their day, and can sign in again`, async t => {
    const program = await runWithAccounts(t, 'day-ahead');
    const { accounts, said, pass, signIn, plugins } = program;
    accounts.events.push({ id: '1', summary: 'Design review', start: at(11), end: at(12) });
    await signIn();
    await leave(program);
    // Permission taken back at Google shows when a refresh fails with `invalid_grant`, after which
    // the plugin signs itself out and says so. This pass leaves time for that, and its traces are
    // cleared before counting.
    await pass(70);
    said.splice(0);
    accounts.requests.splice(0);
    // Passes 11:55, when the appointment would have been told of.
    await pass(120);
    assert.deepEqual([said, accounts.requests], [[], []]);
    const [plugin] = (await plugins.getSnapshot()).plugins;
    assert.deepEqual(
      plugin?.commands?.map(({ id }) => id),
      ['signIn'],
    );
    assert.equal(plugin?.status?.text, 'Not signed in yet');
  });

test('the model gets what is left of today, and a pet without a network says what it knows', async t => {
  const { accounts, said, signIn, pass, plugins, providers } = await runWithAccounts(t, 'day-ahead');
  // Title, day in January, and the hours from and to. 9.1 hours are 546 minutes, so breakfast ends
  // at 9:06.
  const days = [
    ['Breakfast', 4, 8, 9.1],
    ['Dentist', 4, 14, 15],
    ['Holiday', 5, 10, 11],
  ] as const;
  for (const [summary, day, from, to] of days) {
    const [start, end] = [from, to].map(hours => new Date(2027, 0, day, 0, hours * 60).toISOString());
    accounts.events.push({ id: summary, summary, start: { dateTime: start! }, end: { dateTime: end! } });
  }
  let heard = '';
  t.mock.method(providers.ai, 'complete', async ({ messages }: { messages: { content: string }[] }) => {
    heard = messages.map(({ content }) => content).join();
    return { text: 'A calm day.' };
  });
  await signIn();
  await pass(15);
  await providers.profiles.updateGates({ allowDynamicSpeech: true });
  await plugins.executeCommand('day-ahead', 'day');
  // After the 15 minutes breakfast is over, and the holiday is tomorrow, so one line is left for
  // the model.
  assert.equal(heard, '2:00 PM–3:00 PM Dentist');
  await accounts.close();
  await plugins.executeCommand('day-ahead', 'next');
  assert.match(said.at(-1)?.text ?? '', /Dentist/);
});

test('whoever leaves the page of a sign-in hears no more of it', async t => {
  const { said, pass, plugins } = await runWithAccounts(t, 'day-ahead');
  const status = async () => (await plugins.getSnapshot()).plugins[0]?.status?.text;
  await plugins.saveConfig('day-ahead', { clientId: 'burrowly', clientSecret: 'shh' });
  await plugins.executeCommand('day-ahead', 'signIn');
  assert.equal(await status(), 'Waiting for you in the browser');
  // The attempt fails after more than the four minutes of `patienceMs`, so the status changes
  // without a bubble.
  await pass(6);
  assert.deepEqual([await status(), said], ['Not signed in yet', []]);
});

test('a calendar that can’t be reached isn’t taken for a free one', async t => {
  const { accounts, said, signIn, plugins } = await runWithAccounts(t, 'day-ahead');
  await signIn();
  await accounts.close();
  // The list is empty either way; `isOffline`, set by the failed look, decides between the two
  // answers.
  await plugins.executeCommand('day-ahead', 'next');
  assert.equal(said.at(-1)?.text, "I can't reach Google right now.");
});

test('after an hour, or a moment without a network, the pet knows the day again', async t => {
  const { accounts, said, pass, signIn, plugins, secretsStore } = await runWithAccounts(t, 'day-ahead');
  await signIn();
  const { send } = internet;
  // The real `send` comes last, which also restores it for what follows.
  for (const [way, words] of [
    [() => Promise.reject(new Error('No network')), "I can't reach Google right now."],
    [send, 'Your calendar is free for a whole week.'],
  ] as const) {
    internet.send = way;
    await plugins.executeCommand('day-ahead', 'next');
    assert.equal(said.pop()?.text, words);
  }
  said.splice(0);
  // A 401 makes the plugin drop its token, so a later look refreshes it and finds the new event
  // before 9:55.
  accounts.signIn.forgetTokens();
  accounts.events.push({ id: '1', summary: 'Design review', start: at(10), end: at(11) });
  await pass(56);
  assert.deepEqual(
    said.map(({ text }) => text),
    ['Design review'],
  );
  await said[0]?.press('seen');
  accounts.events.splice(0);
  // Once seen, the appointment is no longer held in `asked`, so a look that doesn't find it drops
  // it and rewrites the secret.
  await pass(70);
  assert.doesNotMatch([...secretsStore.stored.values()].join(), /Design review/, 'it is over');
});

test('appointments are told of as early as their user wants, and go with the account', async t => {
  const { accounts, said, pass, signIn, plugins } = await runWithAccounts(t, 'day-ahead');
  accounts.events.push({ id: '1', summary: 'Design review', start: at(10), end: at(11) });
  await signIn();
  // The lead is worked out in `start`, so the new value needs a new start of the plugin. It moves
  // the reminder to 9:30, between the two passes below.
  await plugins.saveConfig('day-ahead', { minutesBefore: 30 }, ['minutesBefore']);
  said.splice(0);
  await pass(28);
  assert.deepEqual(said, []);
  await pass(3);
  assert.equal(said.length, 1);
  await pass(6);
  assert.equal(plugins.deliveries.windows().length, 1);
  // Signing out stops the reminders still open by their keys, which takes away the window too.
  await plugins.executeCommand('day-ahead', 'signOut');
  await pass(0.2);
  assert.deepEqual(plugins.deliveries.windows(), []);
});
