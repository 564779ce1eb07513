/*
 * Runs the reminders plugin in the test harness, on a clock that moves when a test passes minutes.
 * It starts at 9:00 on Monday, January 4, 2027, which the expected times below rely on. Bubbles
 * are collected in what the pet said, letters are counted as delivery windows, and many tests
 * empty the first list to count afresh. Reloading the plugin shows what comes from storage, and a
 * second storage on the same folder plays another computer. Several tests delete the glass of
 * water first, as it would be counted, too.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { createPluginStorage } from '../../../apps/desktop/src/plugins/sdk/storage';
import { runOfficialPlugins } from '../../../apps/desktop/src/plugins/testing';

const busy = { kind: 'react', reaction: 'working' } as const;

test('the pet offers water every two hours, and again ten minutes later where somebody wants that', async t => {
  const { said, pass } = await runOfficialPlugins(t, 'reminders');
  await pass(119);
  assert.equal(said.length, 0);
  await pass(2);
  assert.equal(said.length, 1);
  // Snoozing adds a reminder that comes once, ten minutes from now by default: nothing after 9
  // minutes, a bubble after 11.
  await said[0]?.press('later');
  await pass(9);
  assert.equal(said.length, 1);
  await pass(2);
  // The snoozed one keeps the words that were shown. Wording the water anew would take the next of
  // its lines.
  assert.equal(said[1]?.text, said[0]?.text);
  await said[1]?.press('done');
  await pass(100);
  // 232 minutes have passed by now, and the next glass is due after 240.
  assert.equal(said.length, 2);
});

test('an interval that is too short is refused, not changed', async t => {
  const { ask } = await runOfficialPlugins(t, 'reminders');
  await assert.rejects(ask('add', { text: 'Tea', minutes: 3, repeat: 'interval' }), /at least 10 minutes/);
  // The least interval doesn't apply to what comes once, so 3 minutes are fine here.
  await ask('add', { text: 'Tea', minutes: 3 });
});

test('what can wait waits for people and agents, and what can’t comes as a letter', async t => {
  const { said, pass, plugins, desktop } = await runOfficialPlugins(t, 'reminders');
  const remind = (answers: object) => plugins.executeCommand('reminders', 'add', answers);
  await remind({ text: 'Stretch', minutes: 10 });
  await remind({ text: 'Blink', minutes: 10, repeat: 'interval' });
  // These two are the bubbles that confirm the adding. They are cleared so that they don't count
  // as reminders.
  assert.equal(said.splice(0).length, 2);
  await pass(9);
  // Repeats the activity every five seconds, so that the agent still counts as busy when both
  // reminders fall due.
  const news = setInterval(() => plugins.events.publishAgentActivity(busy), 5_000);
  await pass(3);
  // "Stretch" comes once and turns into a letter. "Blink" has a short interval, so it is an offer
  // and waits.
  assert.deepEqual([said.length, plugins.deliveries.windows().length], [0, 1]);
  // Now the agent falls silent, but nobody is at the machine, so the offer goes on waiting.
  desktop.setIdleSeconds(300);
  await pass(1);
  clearInterval(news);
  await pass(5);
  assert.equal(said.length, 0);
  desktop.setIdleSeconds(0);
  await pass(1);
  assert.deepEqual(
    said.map(({ text }) => text),
    ['Blink'],
  );
});

test('what an agent’s words have cut short comes as a letter, if it comes only once', async t => {
  const { said, pass, settle, plugins } = await runOfficialPlugins(t, 'reminders');
  // Returns how many bubbles and letters there are once activity has interrupted a reminder. It
  // moves on minute by minute to interrupt the bubble soon after it appears, and gives up after 20
  // minutes.
  const seen = async (answers: object) => {
    await plugins.executeCommand('reminders', 'add', answers);
    await pass(1);
    said.splice(0);
    for (let minute = 0; said.length === 0 && minute < 20; minute++) await pass(1);
    plugins.events.publishAgentActivity(busy);
    await settle();
    await pass(1);
    return [said.length, plugins.deliveries.windows().length];
  };
  assert.deepEqual(await seen({ text: 'Blink', minutes: 10, repeat: 'interval' }), [1, 0]);
  // "Stretch" is due after 5 minutes, before "Blink" has its next turn, so the one bubble is its
  // own.
  assert.deepEqual(await seen({ text: 'Stretch', minutes: 5 }), [1, 1]);
});

test('the assistant adds, lists and deletes reminders, which outlive the plugin’s end', async t => {
  const { said, pass, plugins, ask } = await runOfficialPlugins(t, 'reminders');
  await ask('add', { text: 'Stretch', minutes: 10 });
  // The hour may have one digit: it is padded to "09:30" before it is parsed.
  await ask('add', { text: 'Write down the password', time: '9:30' });
  await plugins.reload('reminders');
  const { reminders } = (await ask('list', {})) as {
    reminders: { id: string; text: string; when: string }[];
  };
  assert.deepEqual(
    reminders.map(({ text, when }) => [text, when]),
    [
      ['Drink a glass of water', 'Every 120 min'],
      ['Stretch', '9:10 AM'],
      ['Write down the password', '9:30 AM'],
    ],
  );
  // Otherwise a glass of water would come at 11:00, within the 180 minutes below.
  await ask('delete', { id: 'water' });
  await pass(11);
  assert.deepEqual(
    said.map(({ text }) => text),
    ['Stretch'],
  );
  await pass(180);
  // No bubble says such a word.
  assert.deepEqual([said.length, plugins.deliveries.windows().length], [1, 1]);
  await assert.rejects(ask('add', { text: 'Yesterday', date: '2027-01-03' }), /still to come/);
  // "noon" makes an invalid date, whose time is NaN. The check asks whether the moment is later
  // than now, which NaN fails, so it is refused like a past one.
  await assert.rejects(ask('add', { text: 'When?', time: 'noon' }), /still to come/);
  const today = { date: '2027-01-04', time: '08:00' };
  // A time alone would move on to tomorrow. With a date it stays where it is, an hour ago.
  await assert.rejects(ask('add', { text: 'This morning', ...today }), /still to come/);
});

test('what comes every few days also comes to people who switch their machine off', async t => {
  const { said, pass, plugins, ask } = await runOfficialPlugins(t, 'reminders');
  await ask('delete', { id: 'water' });
  // At a day or more, an interval is no offer: its next time is stored rather than counted from
  // the start of the plugin.
  await ask('add', { text: 'Water the plants', repeat: 'interval', minutes: 2 * 24 * 60 });
  for (const times of [1, 2]) {
    await pass(24 * 60);
    assert.equal(said.length, times - 1);
    // Reloaded halfway through the two days. If the interval began again here, nothing would come
    // a day later.
    await plugins.reload('reminders');
    await pass(24 * 60 + 1);
    assert.equal(said.length, times);
    // Confirming sets the next time to two days from now, which the second round relies on.
    await said.at(-1)?.press('done');
  }
});

test('a daily reminder comes once a day', async t => {
  const { said, pass, ask } = await runOfficialPlugins(t, 'reminders');
  await ask('delete', { id: 'water' });
  await ask('add', { text: 'Stretch', time: '9:05', repeat: 'daily' });
  // Two schedules, a single one and a daily one, can fire for the same time. Each day still has to
  // bring one bubble: first at 9:05 today, then at 9:05 tomorrow.
  for (const minutes of [10, 24 * 60]) {
    await pass(minutes);
    assert.equal(said.length, 1);
    await said.pop()?.press('done');
  }
});

test('a daily reminder keeps its time in another time zone', async t => {
  const { TZ } = process.env;
  // The zone belongs to the whole process, so later tests would inherit it.
  t.after(() => {
    if (TZ === undefined) delete process.env.TZ;
    else process.env.TZ = TZ;
  });
  process.env.TZ = 'UTC';
  const { pass, desktop, plugins, ask } = await runOfficialPlugins(t, 'reminders');
  await ask('delete', { id: 'water' });
  await ask('add', { text: 'Stretch', time: '10:00', repeat: 'daily', important: true });
  // Six hours behind.
  process.env.TZ = 'America/Chicago';
  desktop.emitSession('time-zone-changed');
  const letters = () => plugins.deliveries.windows().length;
  await pass(6 * 60);
  // It is 9:00 in Chicago now. The schedule set for 10:00 UTC has passed, but by the local clock
  // the latest 10:00 was yesterday's, before the reminder was added.
  assert.equal(letters(), 0);
  await plugins.reload('reminders');
  await pass(2 * 60);
  assert.equal(letters(), 1);
  // What is stored is the time on the clock, not a moment, so it reads the same in both zones.
  assert.match(JSON.stringify(await ask('list', {})), /10:00 AM/);
});

test('a daily reminder that was slept through, or that nobody has confirmed, comes once somebody is there', async t => {
  const { said, pass, desktop, plugins, ask } = await runOfficialPlugins(t, 'reminders');
  await ask('delete', { id: 'water' });
  await ask('add', { text: 'Call the office', time: '10:00', repeat: 'weekdays' });
  // A Monday and a Tuesday. Each time the clock jumps to 14:00, past the reminder's 10:00, without
  // running the timers between.
  for (const date of [4, 5]) {
    desktop.emitSession('suspend');
    // Timers sleep as well.
    t.mock.timers.setTime(new Date(2027, 0, date, 14).getTime());
    desktop.emitSession('resume');
    await pass(1);
    assert.equal(said.length, 1);
    // Nobody has answered yet, and what was brought up is remembered in memory alone, so the
    // reload brings it again.
    await plugins.reload('reminders');
    await pass(1);
    assert.equal(said.length, 2);
    await said[1]?.press('done');
    // The answer has been stored as done up to 10:00, so this reload brings nothing, and the count
    // stays at two.
    await plugins.reload('reminders');
    await pass(10);
    assert.equal(said.splice(0).length, 2);
  }
  // On a Saturday nothing is due.
  t.mock.timers.setTime(new Date(2027, 0, 9, 14).getTime());
  desktop.emitSession('resume');
  await pass(1);
  // This is Friday's: looking back from Saturday skips the weekend and finds January 8 at 10:00,
  // which was slept through.
  await said[0]?.press('done');
  t.mock.timers.setTime(new Date(2027, 0, 10, 14).getTime());
  desktop.emitSession('resume');
  await pass(1);
  // From Sunday, too, the latest time is Friday's, which is done by now.
  assert.equal(said.length, 1);
});

test('what is set on another computer with the same home comes here, too, until somebody has answered it', async t => {
  const { said, pass, ask, log, userDataPath } = await runOfficialPlugins(t, 'reminders');
  // Adding one writes the list for the first time, including the glass of water, so that the other
  // storage finds both.
  await ask('add', { text: 'Stretch', time: '18:00' });
  const folder = join(userDataPath, 'plugin-storage');
  const there = createPluginStorage({ folder, log }).open('reminders', new AbortController().signal);
  const [water, stretch] = (await there.get('reminders')) as object[];
  const call = { id: 'call', text: 'Call Noor', repeat: 'once', at: Date.now() + 60 * 60_000 };
  const listed = async () => JSON.stringify(await ask('list', {}));
  await there.set('reminders', [water, stretch, call]);
  // The change arrives by a subscription, so small steps of time are passed until the list shows
  // it.
  while (!(await listed()).includes('Noor')) await pass(0.1);
  await pass(61);
  assert.deepEqual(
    said.map(({ text }) => text),
    ['Call Noor'],
  );
  // Leaving the call out is what answering it on the other computer does to the list. The open
  // reminder has to go here as well.
  await there.set('reminders', [water, stretch]);
  while ((await listed()).includes('Noor')) await pass(0.1);
  await pass(30);
  // It is still before 11:00, so the glass of water hasn't come in between.
  assert.equal(said.length, 1);
  assert.match(await listed(), /Stretch/);
});

test('reminders set on two computers with one home at the same moment are both kept', async t => {
  const { ask, log, userDataPath } = await runOfficialPlugins(t, 'reminders');
  const folder = join(userDataPath, 'plugin-storage');
  const there = createPluginStorage({ folder, log }).open('reminders', new AbortController().signal);
  for (let n = 0; n < 5; n++) {
    // In the first round nothing has been stored yet, as the plugin doesn't write its default list
    // at the start.
    const theirs = ((await there.get('reminders')) ?? []) as object[];
    const theirOwn = { id: `there-${n}`, text: `There ${n}`, repeat: 'once', at: Date.now() + 60 * 60_000 };
    await there.set('reminders', [...theirs, theirOwn]);
    // Both adds start together, right after the other computer has written. They are carried out
    // in turn, and each reads the stored list again before it writes. Without the turns one could
    // overwrite the other, and without the reading "There" would be lost.
    await Promise.all(['Here', 'And'].map(word => ask('add', { text: `${word} ${n}`, minutes: 60 + n })));
    const kept = JSON.stringify(await there.get('reminders'));
    for (const word of ['There', 'Here', 'And']) assert.ok(kept.includes(`${word} ${n}`), kept);
  }
});

test('what the menu asks for comes as it was asked for, and whoever forgets it hears nothing', async t => {
  const { said, pass, plugins, desktop } = await runOfficialPlugins(t, 'reminders');
  // Read when the plugin starts, and used for the snooze further down.
  await plugins.saveConfig('reminders', { snoozeMinutes: 30 });
  const run = async (command: string, answers: object) => {
    const { ok, error } = await plugins.executeCommand('reminders', command, answers);
    assert.ok(ok, error);
  };
  // Reads the choices of the form for forgetting, as the menu gets them. Without reminders the
  // command is gone, and the list is empty.
  const reminders = async () => {
    const [plugin] = (await plugins.getSnapshot()).plugins;
    const [field] = plugin?.commands?.find(({ id }) => id === 'forget')?.form?.fields ?? [];
    return field?.options ?? [];
  };
  // The form wants an id, which is looked up by how its label begins.
  const forget = async (text: string) =>
    run('forget', { id: (await reminders()).find(({ label }) => label.startsWith(text))?.value });
  await forget('Drink');
  await run('add', { text: 'Call Noor', time: '10:00', date: '2027-01-05' });
  await run('add', { text: 'Oven', minutes: 20 });
  await run('add', { text: 'Keys', minutes: 15, important: true });
  await run('add', { text: 'Nothing', minutes: 15 });
  await forget('Nothing');
  // The date is shown for what comes once on another day. Today's have the time alone.
  assert.deepEqual(
    (await reminders()).map(({ label }) => label),
    ['Call Noor (Jan 5, 2027, 10:00 AM)', 'Oven (9:20 AM)', 'Keys (9:15 AM)'],
  );
  said.splice(0);
  await pass(16);
  // It is 9:16. "Keys" came at 9:15 as a letter with a notice, and the forgotten one, due at the
  // same time, stayed silent.
  assert.deepEqual([said.length, plugins.deliveries.windows().length], [0, 1]);
  assert.equal(desktop.notices().length, 1);
  await pass(5);
  assert.equal(said.length, 1);
  // Snoozed at 9:21 for the configured 30 minutes, so it is due at 9:51: not yet at 9:49, but
  // there at 9:52.
  await said.pop()?.press('later');
  await pass(28);
  assert.equal(said.length, 0);
  await pass(3);
  assert.equal(said[0]?.text, 'Oven');
  await said.pop()?.press('done');
  const left = (await reminders()).map(({ label }) => label.split(' (')[0]);
  // "Keys" is still listed because nobody has answered its letter.
  assert.deepEqual(left, ['Call Noor', 'Keys'], 'what is done is forgotten');
  // This leads to 8:52 the next day, and the two hours after it pass 10:00, when the call is due.
  await pass(23 * 60);
  assert.equal(said.length, 0);
  await pass(2 * 60);
  assert.equal(said[0]?.text, 'Call Noor');
});
