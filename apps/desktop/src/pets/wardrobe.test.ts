/*
 * Checks the wardrobe rules on their own first, then the service that applies them. The rule tests
 * are mostly tables whose rows each become a test or an assertion. The service tests build a fresh
 * service through `setUp`, with a map as the store, a list of the refreshes and a mocked clock,
 * and reset that clock when they end. Time moves there only when a test moves it.
 */
import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import type { PetWardrobePreference } from '../../protocol/wardrobe';
import {
  builtInPet,
  builtInPetWardrobe,
  createWardrobeService,
  localTimeOf,
  matchesOutfitScheduleWhen,
  normalizePetWardrobePreferences,
  parseOutfitScheduleRule,
  resolveWornOutfitId,
  validatePetWardrobe,
} from './index';

/**
 * A date and time without a zone is read as local time, and `localTimeOf` reads local time back,
 * so the hours are the same wherever the tests run.
 */
const at = (text: string) => localTimeOf(new Date(text));

// 11 July 2026 is a Saturday and 15 July a Wednesday, so the three July rows differ by hour and
// weekday alone.
for (const [time, outfit] of [
  ['2022-12-24T23:00', 'holidays'],
  ['2026-07-11T23:00', 'pajamas'],
  ['2026-07-11T12:00', 'weekend'],
  ['2026-07-15T12:00', 'summer'],
  ['2026-03-11T12:00', 'default'],
] as const)
  test(`the built-in pet at ${time} wears ${outfit}`, () =>
    assert.equal(resolveWornOutfitId(builtInPetWardrobe, undefined, at(time)), outfit));

// The times lie on the edges where a window has them: the first and last minute inside, and their
// neighbours outside. 13 March 2026 is a Friday, so its 03:00 matches although that night began on
// Thursday, and Saturday's 03:00 doesn't.
for (const [what, when, inside, outside] of [
  [
    'a night',
    { time: { from: '22:00', to: '07:00' } },
    ['2026-03-11T22:00', '2026-03-11T06:59'],
    ['2026-03-11T07:00', '2026-03-11T21:59'],
  ],
  ['a day', { time: { from: '09:00', to: '17:00' } }, ['2026-03-11T09:00'], ['2026-03-11T17:00']],
  [
    'the turn of the year',
    { dates: { from: '12-15', to: '01-02' } },
    ['2026-12-15T00:00', '2026-01-02T23:59'],
    ['2026-12-14T12:00', '2026-01-03T00:00'],
  ],
  ['a leap day', { dates: { from: '02-29', to: '02-29' } }, ['2028-02-29T12:00'], ['2028-03-01T12:00']],
  [
    'friday nights by the calendar',
    { days: ['fri'], time: { from: '22:00', to: '07:00' } },
    ['2026-03-13T23:00', '2026-03-13T03:00'],
    ['2026-03-14T03:00'],
  ],
] as const)
  test(`a schedule matches ${what}`, () => {
    // Goes through the parser so that the matcher gets conditions in the form it gets them from a
    // real rule.
    const { when: parsed } = parseOutfitScheduleRule({ outfit: 'cape', when });
    for (const time of inside) assert.ok(matchesOutfitScheduleWhen(parsed, at(time)), time);
    for (const time of outside) assert.ok(!matchesOutfitScheduleWhen(parsed, at(time)), time);
  });

test('a schedule knows how long the months are, and the minutes of a clock', () => {
  // Turns the parser's throwing into a yes or no, so that whole ranges of values can be tried.
  const accepts = (when: object) => {
    try {
      return Boolean(parseOutfitScheduleRule({ outfit: 'cape', when }));
    } catch {
      return false;
    }
  };
  // Tries months 0 to 13 with days 0 to 32 and counts the accepted days, so the result is the
  // length of each month, with 0 for the two months that don't exist.
  const lengths = Array.from({ length: 14 }, (_, month) => {
    const days = Array.from({ length: 33 }, (_, day) => day).filter(day => {
      // The other end is a good date, so the one being tried decides alone.
      const [from, to] = [[month, day].map(part => String(part).padStart(2, '0')).join('-'), '01-01'];
      // Tried as start and as end, since each end has its own check.
      return accepts({ dates: { from, to } }) && accepts({ dates: { from: to, to: from } });
    });
    return days.length;
  });
  assert.deepEqual(lengths, [0, 31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31, 0]);
  for (const [time, isOne] of [
    ['00:01', true],
    ['23:59', true],
    ['24:00', false],
    ['12:60', false],
    ['1:00', false],
  ] as const) {
    // 12:00 differs from every time in the table, so a refusal can't come from equal ends.
    assert.equal(accepts({ time: { from: time, to: '12:00' } }), isOne, time);
    assert.equal(accepts({ time: { from: '12:00', to: time } }), isOne, time);
  }
  const { when } = parseOutfitScheduleRule({
    outfit: 'cape',
    when: { time: { from: '09:30', to: '09:45' } },
  });
  // The window is 570 to 585 minutes: 09:44 is 584 and inside, 09:45 is 585 and already outside.
  assert.deepEqual(
    ['09:29', '09:30', '09:44', '09:45'].map(time =>
      matchesOutfitScheduleWhen(when, at(`2026-03-11T${time}`)),
    ),
    [false, true, true, false],
  );
});

const cape = { id: 'cape', displayName: ' Cape ', spritesheetPath: 'outfits/cape.svg' };
/**
 * Saturday and Sunday, out of week order and with a duplicate, so the parser has something to put
 * right.
 */
const anyTime = { days: ['sat', 'sun', 'sat'] };

test("a creator's wardrobe is stored trimmed and in week order", () =>
  assert.deepEqual(
    validatePetWardrobe({ outfits: [cape], schedule: [{ outfit: 'default', enabled: true, when: anyTime }] }),
    {
      outfits: [{ ...cape, displayName: 'Cape' }],
      schedule: [{ outfit: 'default', when: { days: ['sun', 'sat'] } }],
    },
  ));

// The message is compared as a whole, so each row also shows which check comes first: 17 equal
// outfits fail by their number, before the duplicate is noticed.
for (const [wardrobe, message] of [
  [[], 'Pet wardrobe must be an object.'],
  [{ outfits: [] }, 'Pet wardrobe must list between 1 and 16 outfits.'],
  [{ outfits: [{ ...cape, id: 'default' }] }, 'Pet wardrobe outfit id is invalid.'],
  [{ outfits: [{ ...cape, id: 'Cape' }] }, 'Pet wardrobe outfit id is invalid.'],
  [{ outfits: Array(17).fill(cape) }, 'Pet wardrobe must list between 1 and 16 outfits.'],
  [{ outfits: [{ ...cape, id: 'auto' }] }, 'Pet wardrobe outfit id is invalid.'],
  [{ outfits: [{ ...cape, displayName: ' ' }] }, 'Pet wardrobe outfit displayName is invalid: cape'],
  [
    { outfits: [{ ...cape, spritesheetPath: 'outfits/../cape.svg' }] },
    'Pet wardrobe outfit spritesheetPath must be outfits/cape.webp or outfits/cape.svg.',
  ],
  [{ outfits: [cape, cape] }, 'Pet wardrobe outfit id is duplicated: cape'],
  [{ outfits: [cape], schedule: null }, 'Pet wardrobe schedule must be an array of at most 32 rules.'],
  [
    { outfits: [cape], schedule: [{ outfit: 'hat', when: anyTime }] },
    'Pet wardrobe schedule references an unknown outfit: hat',
  ],
  [
    { outfits: [cape], schedule: [{ outfit: 'cape', when: {} }] },
    'Outfit schedule rule needs at least one condition.',
  ],
  [
    { outfits: [cape], schedule: [{ outfit: 'cape', when: { time: { from: '7:00', to: '08:00' } } }] },
    'Outfit schedule time must have different from/to values in HH:MM.',
  ],
  [
    { outfits: [cape], schedule: [{ outfit: 'cape', when: { dates: { from: '02-30', to: '03-01' } } }] },
    'Outfit schedule dates must have from/to values in MM-DD.',
  ],
  [
    { outfits: [cape], schedule: [{ outfit: 'cape', when: { days: [] } }] },
    'Outfit schedule days must be a non-empty list of sun..sat.',
  ],
] as const)
  test(`a creator's wardrobe is refused: ${message}`, () =>
    assert.throws(() => validatePetWardrobe(wardrobe), { message }));

test('stored choices lose what is defective and keep the rest', () => {
  // No wardrobe is at hand when stored choices are read, so a rule for the unknown outfit `hat`
  // stays, even twice. The rule without `when` goes, as does `Builtin` for its capital letter.
  const rule = { outfit: 'hat', when: { days: ['mon'] } };
  assert.deepEqual(
    normalizePetWardrobePreferences({
      builtin: { outfit: 'default', schedule: [rule, { outfit: 'hat' }, rule] },
      Builtin: { outfit: 'default' },
      empty: {},
    }),
    { builtin: { outfit: 'default', schedule: [rule, rule] } },
  );
  // With no entry left the result is undefined, not an empty object.
  assert.equal(normalizePetWardrobePreferences({ empty: {} }), undefined);
});

/**
 * Starts the clock at `now` and hands out the store and the refreshes for the test to look into.
 * The caller has to reset the mocked timers.
 */
function setUp(now: string) {
  const stored = new Map<string, PetWardrobePreference | undefined>();
  const refreshed: string[] = [];
  const silent = () => {};
  // May be created before the clock is mocked, because the service asks for the time and sets its
  // timer only when it is used.
  const service = createWardrobeService({
    log: { debug: silent, info: silent, warn: silent, error: silent },
    state: {
      getAppStateSnapshot: () => ({ pets: { installed: [builtInPet] } }),
      getPetWardrobePreference: petId => stored.get(petId),
      setPetWardrobePreference: (petId, preference) => stored.set(petId, preference),
    },
    installedPets: { readInstalledPetMetadata: () => assert.fail('the built-in pet has no file') },
    refreshPetWindowsForPetId: (petId, reason) => refreshed.push(`${petId} ${reason}`),
  });
  // Both are mocked together, since the service computes the delay of its timer from the date.
  mock.timers.enable({ apis: ['setTimeout', 'Date'], now: new Date(now) });
  return { service, stored, refreshed };
}

/** In steps, since the mocked clock shows a timer the end of the step, not its own time. */
function pass(seconds: number) {
  for (; seconds > 0; seconds--) mock.timers.tick(1000);
}

test('a pet goes to bed within a second of its time, and is watched for as long as it is rendered', t => {
  t.after(() => mock.timers.reset());
  const { service, refreshed } = setUp('2026-03-11T21:58:40');
  // Renders as a window would, which is also what makes the service watch the pet.
  const render = () => service.resolveRenderedPetOutfit('builtin', builtInPetWardrobe);
  assert.equal(render(), 'default');
  // 80 seconds lead to exactly 22:00:00. The check is due a quarter of a second later, so the next
  // step brings it.
  pass(80);
  assert.deepEqual(refreshed, []);
  pass(1);
  assert.deepEqual(refreshed, ['builtin outfit-schedule']);
  assert.equal(render(), 'pajamas');
  // Leads to 07:00:02, past the end of the night. The second refresh comes because the pet was
  // rendered again above.
  pass(9 * 3600 + 1);
  assert.deepEqual(refreshed, ['builtin outfit-schedule', 'builtin outfit-schedule']);
  // Nobody rendered it again, so nobody watches it.
  pass(24 * 3600);
  assert.equal(refreshed.length, 2);
});

test('an owner picks an outfit, edits the schedule and gives both back', async t => {
  t.after(() => mock.timers.reset());
  const { service, stored, refreshed } = setUp('2026-07-11T12:00');
  // Gives the choice, what is worn, what the schedule alone would choose, and whether the schedule
  // is the owner's.
  const worn = async (update: object) => {
    const snapshot = await service.updatePetWardrobe('builtin', update);
    return [snapshot?.choice, snapshot?.wearing, snapshot?.scheduled, snapshot?.scheduleCustomized];
  };
  assert.deepEqual(await worn({ outfit: 'halloween' }), ['halloween', 'halloween', 'weekend', false]);
  assert.deepEqual(await worn({ schedule: [] }), ['halloween', 'halloween', 'default', true]);
  assert.deepEqual(await worn({ outfit: 'auto' }), ['auto', 'default', 'default', true]);
  // The end is outside the window, so the minute 23:59 itself is left out; the clock stands at
  // noon, well inside.
  const always = { outfit: 'halloween', when: { time: { from: '00:00', to: '23:59' } } };
  for (const [enabled, outfit] of [
    [true, 'halloween'],
    [false, 'default'],
  ] as const)
    assert.equal((await worn({ schedule: [{ ...always, enabled }] }))[1], outfit);
  assert.deepEqual(await worn({ schedule: null }), ['auto', 'weekend', 'weekend', false]);
  // Both choices were given back, and their keys are gone, not set to undefined.
  assert.deepEqual(stored.get('builtin'), {});
  // One refresh for each of the six updates so far.
  assert.equal(refreshed.length, 6);

  // The schedule in this update is good, yet nothing of it is stored, because the outfit beside it
  // is refused.
  await assert.rejects(worn({ outfit: 'cape', schedule: [] }), { message: 'Unknown outfit.' });
  // 33 rules fail by their number, before any of them is read.
  await assert.rejects(worn({ schedule: Array(33).fill(null) }), { message: 'Invalid outfit schedule.' });
  assert.deepEqual(stored.get('builtin'), {});
  assert.equal(await service.getPetWardrobeSnapshot('unknown'), null);
});

test('a pet wears what its owner has chosen, whatever its schedule says', async t => {
  t.after(() => mock.timers.reset());
  const { service } = setUp('2026-07-11T12:00');
  const render = () => service.resolveRenderedPetOutfit('builtin', builtInPetWardrobe);
  assert.equal(render(), 'weekend');
  await service.updatePetWardrobe('builtin', { outfit: 'halloween' });
  assert.equal(render(), 'halloween');
  // Nothing is stored for `fern`, so the schedule of the wardrobe handed in decides.
  assert.equal(service.resolveRenderedPetOutfit('fern', builtInPetWardrobe), 'weekend');
  assert.equal(service.resolveRenderedPetOutfit('moss'), 'default');
});
