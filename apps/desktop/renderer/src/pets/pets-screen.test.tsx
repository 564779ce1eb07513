/*
 * Drives the pets page and the wardrobe panel as a user would, by the names of buttons and fields,
 * and checks both the text shown and the calls that reach the host. openGallery mounts the page
 * with a full set of answers, of which a test replaces the ones that it cares about; openWardrobe
 * mounts the panel alone and records each wish. Most steps wait for their effect before the next
 * one, since answers arrive asynchronously. Within a test, calls and wishes are read in order, so
 * a step that is left out shifts the later ones.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { PetWardrobeUpdate } from '../../../protocol/wardrobe';
import { until } from '../../../src/testing';
import {
  type Answers,
  askedSince,
  choose,
  nextAsked,
  offers,
  press,
  pressKey,
  show,
  shows,
  text,
  type,
} from '../testing';
import type { WardrobeProps } from './wardrobe/use-wardrobe';

/**
 * These imports run after the static ones, so the components load once the testing module has been
 * evaluated.
 */
const { Banners } = await import('../kit/Banners');
const { PetsScreen } = await import('./PetsScreen');
const { usePets } = await import('./use-pets');
const { PetWardrobePanel } = await import('./wardrobe/WardrobePanel');

/**
 * Uses the real usePets, and shows its error, success and busy label, because the tests read those
 * as text.
 */
function Gallery() {
  const pets = usePets(true);
  return (
    <>
      <Banners error={pets.error} success={pets.success} busy={pets.busyLabel} />
      <PetsScreen pets={pets} />
    </>
  );
}

/**
 * One pet for each rule about actions: built in, from the catalog, from a team, and broken.
 */
const quillby = { id: 'builtin', displayName: 'Quillby', builtIn: true, protected: true, installed: true };
const fern = { id: 'fern', displayName: 'Fern', installed: true, source: { kind: 'catalog', zip: 'a' } };
const marlow = { id: 'marlow', displayName: 'Marlow', installed: true, source: { kind: 'team' } };
const torn = { id: 'torn', displayName: 'Torn', installed: true, broken: true, brokenReason: 'Damaged.' };

/**
 * A test's own answers are spread last and win over the defaults. The result is a promise that
 * settles once Moss, the Codex pet, is on the page.
 */
function openGallery(t: TestContext, answers: Answers = {}) {
  const state = {
    preferences: { defaultPetId: 'builtin' },
    pets: { installed: [quillby, fern, marlow, torn] },
  };
  show(t, <Gallery />, {
    getPetsState: () => state,
    getCatalog: () => ({
      source: 'online',
      page: 0,
      pageCount: 2,
      pets: [
        { id: 'otto', displayName: 'Otto' },
        { id: 'next', displayName: 'Next', requiresBurrowlyVersion: '9' },
      ],
    }),
    getCatalogPage: () => ({
      source: 'online',
      page: 1,
      pageCount: 2,
      pets: [{ id: 'vela', displayName: 'Vela' }],
    }),
    getCatalogSearch: () => ({
      pets: [{ id: 'vela', displayName: 'Vela', searchText: 'owl', catalogPage: 1 }],
    }),
    getCodexPets: () => ({ pets: [{ id: 'moss', displayName: 'Moss' }] }),
    // The actions answer with the unchanged state, so one test can try them one after another on
    // the same pets.
    installPet: () => state,
    importCodexPet: () => state,
    setDefaultPet: () => state,
    removePet: () => state,
    ...answers,
  });
  return shows('Moss');
}

test('each pet offers what can be done with it, and nothing else', async t => {
  await openGallery(t);
  for (const [name, action] of [
    ['Install Otto', ['installPet', 'otto']],
    ['Import Moss from Codex', ['importCodexPet', 'moss']],
    ['Set Fern as default', ['setDefaultPet', 'fern']],
    ['Remove Fern', ['removePet', 'fern']],
    ['Remove Torn', ['removePet', 'torn']],
  ] as const) {
    await press(name);
    assert.deepEqual(await nextAsked(), action);
  }
  // Quillby is built in and the default, Marlow belongs to a team, Torn is broken, Next asks for
  // version 9, and Fern is installed already.
  for (const name of [
    'Set Quillby as default',
    'Remove Quillby',
    'Remove Marlow',
    'Set Torn as default',
    'Install Next',
    'Install Fern',
  ])
    assert.ok(!offers(name), name);
});

test('while a pet moves in, nothing else begins; a failure is told and stays until the next try', async t => {
  let fail = (_: Error) => {};
  // The promise stays open until the test calls fail, which keeps the page in its busy state long
  // enough to look at it.
  await openGallery(t, { installPet: () => new Promise((_, reject) => (fail = reject)) });
  await press('Install Otto');
  await shows('Installing…');
  // The import button is still drawn but disabled, and a disabled button doesn't count as offered.
  assert.ok(!offers('Remove Fern') && !offers('Import pet'));
  fail(new Error('The disk is full.'));
  await shows('The disk is full.');
  await press('Remove Fern');
  await shows('Fern has moved out.');
  // The next action that begins clears the old failure.
  assert.ok(!text().includes('The disk is full.'));
});

test('a pet that is chosen stays where it stood last, not where it stood before it moved in', async t => {
  const moss = { id: 'moss', displayName: 'Moss', installed: true };
  const state = { preferences: { defaultPetId: 'builtin' }, pets: { installed: [quillby] as object[] } };
  openGallery(t, {
    // Each call gets a copy, so a pet that is added later doesn't slip into a state that the page
    // already holds.
    getPetsState: () => structuredClone(state),
    // push answers with a number, so the page can learn of the installed Moss only from
    // getPetsState.
    importCodexPet: () => state.pets.installed.push(moss),
  });
  // Moss has no description, so its id follows its name on the card. "Mossmoss" therefore finds
  // the card and not a message about Moss.
  const isBefore = () => text().indexOf('Mossmoss') < text().indexOf('Otto');
  await press('Import Moss from Codex');
  await until(() => offers('Set Moss as default'));
  assert.ok(!isBefore());
  // Just after the import, Moss still stands behind Otto. Once Tab lets the places go, it moves up
  // to the installed pets.
  await until(() => pressKey('Tab') && isBefore());
  await press('Set Moss as default');
  // The state goes on naming "builtin" as the default, so the button comes back when the action is
  // done.
  await until(() => offers('Set Moss as default'));
  assert.ok(isBefore());
});

test('pets of other pages are found by their words, and filters keep the others out', async t => {
  await openGallery(t);
  // Vela is on page 1, and so far only page 0 is loaded.
  assert.ok(!offers('View Vela'));
  // "owl" stands only in the search list's words, so this finds Vela's page first and then Vela.
  await type('Search pets...', 'owl');
  await until(() => offers('View Vela') && !offers('View Otto'));
  await type('Search pets...', '');
  await press('Installed');
  await until(() => offers('View Fern') && !offers('View Otto'));
  await press('Codex');
  await until(() => offers('View Moss') && !offers('View Fern'));
});

test('the catalog is leafed through, and a page that can’t be had leaves people where they are', async t => {
  let isOffline = true;
  await openGallery(t, {
    // With an empty search list no page is fetched in the background, so page 1 can come only from
    // pressing Next.
    getCatalogSearch: () => ({ pets: [] }),
    getCatalogPage: () =>
      isOffline
        ? { source: 'error', pets: [] }
        : { source: 'online', page: 1, pageCount: 2, pets: [{ id: 'vela', displayName: 'Vela' }] },
  });
  assert.ok(!offers('Prev'));
  await press('Next');
  await shows("The pet catalog can't be reached.");
  await shows('Page 1 of 2');
  isOffline = false;
  await press('Next');
  await shows('Page 2 of 2');
  // Pages add up: Otto from the first one is still there beside Vela.
  assert.ok(offers('View Vela') && offers('View Otto') && !offers('Next'));
  await press('Prev');
  await shows('Page 1 of 2');
});

test('a pet from somebody’s disk moves in and is shown, whatever was looked for before', async t => {
  const moved = [quillby, fern, { id: 'new', displayName: 'Newcomer', installed: true }];
  let installed: object[] = [quillby, fern];
  // Reads installed at each call, so after the import every new answer has Newcomer in it.
  const state = () => ({ preferences: { defaultPetId: 'builtin' }, pets: { installed } });
  await openGallery(t, {
    getPetsState: state,
    installLocalPet() {
      installed = moved;
      return state();
    },
  });
  await press('Codex');
  await type('Search pets...', 'moss');
  await press('Import pet');
  await shows('Newcomer has moved in.');
  // The Codex filter and the search for "moss" would both hide Newcomer. Otto isn't installed, so
  // seeing him too shows that the filter is back at "all".
  await until(() => offers('View Newcomer') && offers('View Otto'));
});

test('a catalog that can’t be searched is asked again', async t => {
  let isOffline = true;
  await openGallery(t, {
    getCatalogSearch: () => (isOffline ? { pets: [], error: 'offline' } : { pets: [] }),
  });
  await shows("The pet catalog can't be reached.");
  isOffline = false;
  await press('Retry');
  await until(() => !text().includes("The pet catalog can't be reached."));
});

test('close up, a pet can be chosen, sent away and given the outfits that it lacks', async t => {
  // Fern has no outfits, while the catalog entry below names a wardrobe package, so there is
  // something to fetch.
  const wardrobe = {
    petId: 'fern',
    outfits: [],
    schedule: [],
    choice: 'auto',
    wearing: 'default',
    scheduled: 'default',
  };
  await openGallery(t, {
    getCatalog: () => ({
      source: 'online',
      page: 0,
      pageCount: 1,
      pets: [{ id: 'fern', displayName: 'Fern', wardrobeZip: 'b' }],
    }),
    getPetWardrobe: () => wardrobe,
    installPetWardrobe: () => undefined,
  });
  await press('View Fern');
  await press('Update outfits');
  assert.deepEqual(await nextAsked(), ['installPetWardrobe', 'fern']);
  await press('Set Default Pet');
  assert.deepEqual(await nextAsked(), ['setDefaultPet', 'fern']);
  await press('Remove');
  assert.deepEqual(await nextAsked(), ['removePet', 'fern']);
  await press('Close');
  await press('View Torn');
  await shows('Damaged.');
  // Torn can't be made the default because it is broken, but its reason is shown.
  assert.ok(!offers('Set Default Pet') && !offers('Update outfits'));
});

/**
 * The first rule runs past midnight; the second names its days out of order and is still labelled
 * "Weekends".
 */
const night = { outfit: 'pajamas', when: { time: { from: '22:00', to: '07:00' } } };
const weekend = { outfit: 'cape', when: { days: ['sun', 'sat'] } };

/** Answers what the pet's owner last wanted, by the host's word. */
function openWardrobe(t: TestContext, { choice = 'auto', fails = false } = {}) {
  const snapshot = {
    petId: 'fern',
    outfits: [
      { id: 'pajamas', displayName: 'Pajamas' },
      { id: 'cape', displayName: 'Cape' },
    ],
    schedule: [night, weekend],
    scheduleCustomized: true,
    ...{ choice, wearing: 'pajamas', scheduled: 'pajamas', activeRuleIndex: 0 },
  };
  const wishes: object[] = [];
  const update = async (_: string, wish: PetWardrobeUpdate) => {
    // Noted before the failure is thrown, so a test can also read a wish that was refused.
    wishes.push(wish);
    if (fails) throw new Error('The disk is full.');
    // Defaults apply to undefined only. A wish without a schedule keeps the snapshot's rules,
    // while null gets through and is answered with no rules and scheduleCustomized false.
    const { outfit = choice, schedule = snapshot.schedule } = wish;
    return { ...snapshot, choice: outfit, schedule: schedule ?? [], scheduleCustomized: schedule !== null };
  };
  const panel = { load: async () => snapshot, update, prepare: async () => {} } as never as WardrobeProps;
  show(t, <PetWardrobePanel {...panel} petId="fern" spriteLayout={undefined} />, {});
  // Hands out the oldest wish and removes it, so each wish has to be read before the next one is
  // compared.
  return async () => {
    await until(() => wishes.length > 0);
    return wishes.shift();
  };
}

test('an outfit is worn for good, and a second click on it follows the schedule again', async t => {
  const wished = openWardrobe(t);
  await shows('Following the schedule.');
  await press('Cape');
  assert.deepEqual(await wished(), { outfit: 'cape' });
  await shows('Always wearing Cape.');
  // The button of the chosen outfit has "Always" added to its name.
  await press('CapeAlways');
  assert.deepEqual(await wished(), { outfit: 'auto' });
});

test('rules are switched, moved, changed and taken away, each by itself', async t => {
  const wished = openWardrobe(t);
  await press('Move down: Pajamas, 22:00–07:00');
  // A wish carries the whole schedule and not just the changed rule, because the order is part of
  // it.
  assert.deepEqual(await wished(), { schedule: [weekend, night] });
  // Pajamas is now last, so it can only go up.
  await until(() => !offers('Move down: Pajamas, 22:00–07:00') && offers('Move up: Pajamas, 22:00–07:00'));
  await press('Rule enabled: Cape, Weekends');
  assert.deepEqual(await wished(), { schedule: [{ ...weekend, enabled: false }, night] });
  await press('Edit rule: Pajamas, 22:00–07:00');
  assert.ok(!offers('Delete rule: Cape, Weekends'), 'one thing at a time');
  // Four digits are enough: the field turns 2130 into 21:30.
  await type('From', '2130');
  await press('Save rule');
  const early = { outfit: 'pajamas', when: { time: { from: '21:30', to: '07:00' } } };
  assert.deepEqual(await wished(), { schedule: [{ ...weekend, enabled: false }, early] });
  await press('Delete rule: Pajamas, 21:30–07:00');
  assert.deepEqual(await wished(), { schedule: [{ ...weekend, enabled: false }] });

  // Whoever gives up their rules by mistake has them back.
  await press('Bring my rules back');
  // What comes back is the list just before the deletion, with the earlier edit and the
  // switched-off rule as they were.
  assert.deepEqual(await wished(), { schedule: [{ ...weekend, enabled: false }, early] });
  await press('Delete rule: Pajamas, 21:30–07:00');
  assert.deepEqual(await wished(), { schedule: [{ ...weekend, enabled: false }] });
  await press("Reset to pet's schedule");
  // null asks for the pet's own schedule, which differs from an empty list of rules.
  assert.deepEqual(await wished(), { schedule: null });
  await press('Bring my rules back');
  // Only the rule that was there at the reset returns, not the one deleted before it.
  assert.deepEqual(await wished(), { schedule: [{ ...weekend, enabled: false }] });
});

test('a rule that can’t be saved stays in its editor, and Escape leaves that alone', async t => {
  const wished = openWardrobe(t, { fails: true });
  await press('Add rule');
  await choose('Wear', 'Cape');
  // A new rule begins at 22:00, so this end makes both times equal, which can't be saved.
  await type('To', '22:00');
  await shows('Start and end times must differ.');
  assert.ok(!offers('Save rule'));
  await type('To', '23:00');
  await press('Save rule');
  const late = { outfit: 'cape', when: { time: { from: '22:00', to: '23:00' } } };
  // The new rule goes to the end of the schedule.
  assert.deepEqual(await wished(), { schedule: [night, weekend, late] });
  await shows('The disk is full.');
  // The editor stays open after the failure, so what was entered isn't lost.
  assert.ok(offers('Save rule'));
  await type('To', '23:30');
  // Gives up the change to 23:30: the editor closes, and nothing is asked of the host.
  pressKey('Escape');
  await until(() => offers('Add rule'));
  assert.deepEqual(askedSince(), []);
});
