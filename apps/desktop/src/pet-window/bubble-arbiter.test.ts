/*
 * Runs the bubble arbiter against a mocked clock and checks what is displayed, which callbacks
 * fire and in what order. Each test builds its own pet, whose present callback writes into `shows`
 * and `tokens`, while the bubbles' callbacks append to `told` and `seen`. Plain flags stand for
 * the keyboard, the covering panel and the pet's own words, and the arbiter reads them through
 * closures, so a test can flip them midway. Time passes by explicit ticks, and many assertions
 * empty a log with `splice(0)` so that the next one sees only newer entries.
 */
import assert from 'node:assert/strict';
import { beforeEach, mock, test } from 'node:test';
import { createPetBubbleArbiter } from './bubble-arbiter';
import type { PluginBubbleDescriptor } from './page';
import { createSeenTime } from './seen-time';

// Every pet enables the mocked timers anew, and enabling them twice without a reset in between
// throws.
beforeEach(() => mock.timers.reset());

/** Bubbles by their texts: what each place shows, and how those that ended did. */
function createPet() {
  mock.timers.enable({ apis: ['setTimeout'] });
  const shows: Record<string, string | undefined> = {};
  // Entries outlive their bubbles, so a test can still send an action with the token of one that
  // has ended.
  const tokens: Record<string, string> = {};
  const told: string[] = [];
  const seen: string[] = [];
  let isTypedInto = false;
  let isCovered = false;
  let hasOwnWords = false;
  const arbiter = createPetBubbleArbiter(
    (place, bubble) => {
      shows[place] = bubble?.bubble.text;
      if (bubble?.bubble.text) tokens[bubble.bubble.text] = bubble.token;
    },
    () => isTypedInto,
    createSeenTime(words => !isCovered || words === 'urgent'),
    () => hasOwnWords,
  );
  const show = (text: string, bubble: PluginBubbleDescriptor = {}, pluginId = 'a') =>
    arbiter.show(
      pluginId,
      { text, ...bubble },
      {
        onPresent: () => seen.push(text),
        onAction: id => told.push(`${text} ${id}`),
        onSubmit: values => told.push(`${text} ${JSON.stringify(values)}`),
        // Reading `shows.transient` inside the callback records what is on display when the owner
        // hears of the end, which pins down that the successor is drawn first.
        onDismiss: reason => told.push(`${text} ${reason}, then ${shows.transient}`),
      },
    );
  return {
    arbiter,
    show,
    shows,
    tokens,
    told,
    seen,
    typeInto: (types: boolean) => (isTypedInto = types),
    haveOwnWords: (has: boolean) => (hasOwnWords = has),
    /** A panel opens above the pet, or closes. */
    cover(covers: boolean) {
      // The flag has to change before the call, since the arbiter asks at once what can be seen.
      isCovered = covers;
      arbiter.sightChanged();
    },
  };
}

test('bubbles pass one after the other, the weightier first', () => {
  const { show, shows, told } = createPet();
  show('one');
  show('two');
  show('low', { priority: 'low' });
  show('three', { durationMs: 500 });
  show('high', { priority: 'high' });
  assert.deepEqual(told.splice(0), ['one replaced, then high']);
  // Sorting keeps arrival order within a rank, so the queue behind 'high' is two, three, low. The
  // third wait is three's own 500 ms, the others are the default 6000.
  const seen = [6000, 6000, 500, 6000].map(ms => {
    mock.timers.tick(ms);
    return shows.transient;
  });
  assert.deepEqual(seen, ['two', 'three', 'low', undefined]);
});

test('a bubble that shall stay gives its place to nobody', () => {
  const { show, shows, told } = createPet();
  const staying = show('stays', { sticky: true });
  show('urgent', { priority: 'urgent' });
  mock.timers.tick(600_000);
  assert.equal(shows.transient, 'stays');
  staying.dismiss();
  // The second call finds the token gone from the live bubbles, so `told` holds a single entry.
  staying.dismiss();
  assert.deepEqual([shows.transient, told], ['urgent', ['stays manual, then urgent']]);
});

test('whoever puts a staying bubble away sees next what it has kept waiting', () => {
  const { arbiter, show, shows, tokens, haveOwnWords } = createPet();
  const putAway = () => arbiter.handleDismissed(tokens[shows.transient as string] as string);
  const flood = (text: string) => show(text, { sticky: true, priority: 'high' }, 'flood');
  for (const text of ['buy', 'buy!', 'buy!!']) flood(text);
  show('rain soon', {}, 'weather');
  putAway();
  assert.equal(shows.transient, 'rain soon');
  mock.timers.tick(6000);
  assert.equal(shows.transient, 'buy!');
  haveOwnWords(true);
  // Only the flood's own bubbles wait now, so without the pet's own words 'buy!!' would follow at
  // once. With them the plugin is held back for 6000 ms, and even its new 'buy!!!' doesn't open
  // the empty place.
  putAway();
  flood('buy!!!');
  assert.equal(shows.transient, undefined);
  mock.timers.tick(6000);
  assert.equal(shows.transient, 'buy!!');
});

test('what a panel hides hasn’t been said, and gives way to what can’t wait', () => {
  const { show, shows, told, seen, cover } = createPet();
  show('song');
  mock.timers.tick(5000);
  cover(true);
  // The hidden song steps aside into the queue and isn't ended, so `told` stays empty. Tea's time
  // stands still below the panel, however long the tick.
  show('tea', { priority: 'high' });
  mock.timers.tick(600_000);
  assert.deepEqual([shows.transient, seen, told], ['tea', ['song'], []]);
  show('school', { priority: 'urgent' }, 'b');
  assert.deepEqual([shows.transient, seen.splice(0)], ['school', ['song', 'school']]);
  mock.timers.tick(6000);
  assert.deepEqual(told.splice(0), ['school timeout, then tea']);
  cover(false);
  assert.deepEqual(seen, ['tea']);
  // Song had 5000 of its 6000 ms before the panel came, yet gets the full time again, because each
  // display starts a new one.
  for (const ms of [6000, 6000]) mock.timers.tick(ms);
  assert.deepEqual(told, ['tea timeout, then song', 'song timeout, then undefined']);
});

test('what can’t wait comes before a staying bubble once a panel hides that', () => {
  const { show, shows, cover } = createPet();
  show('stays', { sticky: true });
  show('school', { priority: 'urgent' });
  assert.equal(shows.transient, 'stays');
  // No new bubble arrives here: the change of sight alone makes the arbiter compare the hidden
  // bubble with the first in the queue.
  cover(true);
  assert.equal(shows.transient, 'school');
  mock.timers.tick(6000);
  assert.equal(shows.transient, 'stays');
});

test('of a whole evening below a panel, a plugin’s last words are left', () => {
  const { show, shows, cover } = createPet();
  cover(true);
  // From the fourth on, each finds three unseen ones of its plugin and ends the oldest: 4 costs 1,
  // and 5 costs 2, which leaves 3 on display with 4 and 5 behind it.
  for (let hour = 1; hour <= 5; hour++) show(`${hour} o’clock`);
  cover(false);
  const heard = [0, 6000, 6000, 6000].map(ms => {
    mock.timers.tick(ms);
    return shows.transient;
  });
  assert.deepEqual(heard, ['3 o’clock', '4 o’clock', '5 o’clock', undefined]);
});

test('of what tells the present, only the latest is said', () => {
  const { show, shows, told } = createPet();
  const song = (name: string) => show(name, { priority: 'low' }, 'player');
  show('long', { durationMs: 30_000 });
  song('first');
  show('Rain soon', { priority: 'low' }, 'weather');
  // Each song ends the waiting one before it and queues up behind the weather, which is why the
  // rain comes first later on.
  for (const name of ['second', 'third']) song(name);
  assert.deepEqual(told.splice(0), ['first replaced, then long', 'second replaced, then long']);
  mock.timers.tick(30_000);
  assert.equal(shows.transient, 'Rain soon');
  mock.timers.tick(6000);
  assert.equal(shows.transient, 'third');
  song('fourth');
  assert.equal(shows.transient, 'fourth');
  // Whoever is about to press its button doesn't press the air.
  show('Skip it?', { priority: 'low', actions: [{ id: 'skip', label: 'Skip', style: 'primary' }] }, 'player');
  mock.timers.tick(6000);
  song('fifth');
  assert.equal(shows.transient, 'Skip it?');
});

test('a question waits for who writes an answer, and a statement doesn’t', () => {
  const { show, shows, typeInto } = createPet();
  typeInto(true);
  show('Tea?', { input: { id: 'answer', type: 'text' } });
  show('Yes');
  // Tea's time is over after 6000 ms, but a bubble with an input then asks again every 1000 ms
  // while the pet has the keyboard. That is why one more second is enough below.
  mock.timers.tick(60_000);
  assert.equal(shows.transient, 'Tea?');
  typeInto(false);
  mock.timers.tick(1000);
  assert.equal(shows.transient, 'Yes');
  typeInto(true);
  mock.timers.tick(6000);
  assert.equal(shows.transient, undefined);
});

test('a plugin that repeats itself is heard once, and a flood costs its oldest bubble', () => {
  const { show, told } = createPet();
  show('Hi');
  show('Hi');
  assert.deepEqual(told.splice(0), ['Hi replaced, then Hi']);
  show('Hi', {}, 'b');
  // The queue holds 16. With b's 'Hi' in front, the numbers up to 15 fill it, and 16 ends that
  // 'Hi', not the one on display. It isn't b's repetition that ends it, as only bubbles of one
  // plugin are compared.
  for (let count = 1; count <= 16; count++) show(String(count));
  assert.deepEqual(told, ['Hi replaced, then Hi']);
});

test('a pin gives way to one of its own weight, and none to a lighter one', () => {
  const { show, shows, told } = createPet();
  show('high', { pin: true, priority: 'high' });
  // Normal ranks below high, so the newcomer itself is ended and the slot is left alone.
  show('light', { pin: true });
  assert.deepEqual([shows.pinned, told.splice(0)], ['high', ['light replaced, then undefined']]);
  const passing = show('passing', { priority: 'high' });
  show('next');
  // Leaving the passing place comes first, so 'next' is already up when the old pin hears that it
  // was replaced. Equal rank is enough to take the slot.
  passing.pin();
  assert.deepEqual(
    [shows, told.splice(0)],
    [{ pinned: 'passing', transient: 'next' }, ['high replaced, then next']],
  );
  mock.timers.tick(3000);
  passing.update({ text: 'changed' });
  assert.equal(shows.pinned, 'changed');
  passing.unpin();
  assert.deepEqual([shows.pinned, told], [undefined, ['passing unpinned, then next']]);
});

test('what people do to a bubble reaches its plugin', () => {
  const { arbiter, show, tokens, told } = createPet();
  const style = 'default';
  const actions = [
    { id: 'more', label: 'More', style, dismissesBubble: false },
    { id: 'done', label: 'Done', style },
  ] as const;
  show('one', { actions: [...actions] });
  const token = tokens.one ?? '';
  arbiter.handleSubmit(token, { name: 'Ada' });
  // 'more' keeps the bubble because of `dismissesBubble: false`, 'done' ends it as a click, and
  // 'late' meets a token that is no longer live, so nothing is logged for it.
  for (const id of ['more', 'done', 'late']) arbiter.handleAction(token, id);
  show('two');
  arbiter.handleDismissed(tokens.two ?? '');
  assert.deepEqual(told, [
    'one {"name":"Ada"}',
    'one more',
    'one done',
    'one click, then undefined',
    'two click, then undefined',
  ]);
});

test('a bubble changes in its place, and nothing that has ended comes back', () => {
  const { arbiter, show, shows, told } = createPet();
  const passing = show('Tea in 2 min');
  const waiting = show('Later');
  mock.timers.tick(5000);
  passing.update({ text: 'Tea in 1 min' });
  waiting.update({ text: 'Much later' });
  assert.equal(shows.transient, 'Tea in 1 min');
  // 5000 and 1000 make up the original 6000 ms: the update changed the words without restarting
  // the time.
  mock.timers.tick(1000);
  assert.equal(shows.transient, 'Much later');
  passing.update({ text: 'Tea' });
  passing.pin();
  assert.deepEqual([shows.transient, shows.pinned], ['Much later', undefined]);
  waiting.unpin();
  assert.equal(shows.transient, 'Much later');
  told.length = 0;
  show('pinned for a while', { pin: true, durationMs: 2000 });
  // Low ranks below the pin that is there, so this one ends at once. The other ends by its own
  // 2000 ms, which makes two entries in `told`.
  show('pinned', { pin: true, priority: 'low' });
  mock.timers.tick(2000);
  assert.deepEqual([shows.pinned, told.splice(0).length], [undefined, 2]);
  show('stays pinned', { pin: true });
  show('last');
  arbiter.endAll();
  assert.deepEqual([shows.transient, shows.pinned], [undefined, undefined]);
  // Cutting at the comma and sorting leaves only who ended and why, whatever the order and
  // whatever was on display then. 'Later' keeps its first text, since the callbacks hold on to the
  // one it was shown with.
  assert.deepEqual(told.map(text => text.split(',')[0]).sort(), [
    'Later manual',
    'last manual',
    'stays pinned manual',
  ]);
});

test('what can’t wait is read to its end, whatever comes meanwhile', () => {
  const { show, shows, told } = createPet();
  show('school', { priority: 'urgent' });
  show('tea', { priority: 'high' });
  // An equal rank doesn't displace, and an urgent bubble in sight yields to none, so 'bus' waits,
  // though ahead of the lighter 'tea' that came earlier.
  show('bus', { priority: 'urgent' });
  assert.deepEqual([shows.transient, told], ['school', []]);
  const seen = [6000, 6000, 6000].map(ms => {
    mock.timers.tick(ms);
    return shows.transient;
  });
  assert.deepEqual(seen, ['bus', 'tea', undefined]);
});
