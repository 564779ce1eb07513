/*
 * Runs the store against a real folder and compares what its calls return with the JSON that is
 * then on disk. A new store is made for every test; some tests open a second one over the same
 * folder, to play a restart, a later mount or another computer. Failures are made with real files:
 * a plain file where the folder was, or a folder where the state file was. Tests of the keeper's
 * regular look mock `setInterval` before they open the store that is to look, since loading starts
 * that interval.
 */
import assert from 'node:assert/strict';
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, test } from 'node:test';
import type { AppState } from '../../../protocol/state';
import { bundleProgram } from '../../files/testing';
import { createTestLog } from '../../log/testing';
import { until } from '../../testing';
import { createTestAppState, type TestAppState } from '../testing';
import { type AppStateDeps, createAppState } from './store';

/**
 * Shared by all tests and by `onDisk`. A test that needs other dependencies assigns its own store
 * here, so that `onDisk` reads the right file.
 */
let app: TestAppState;
/**
 * Parses the file anew on each call, so it shows what was written and not what the store holds in
 * memory. Keys whose value is undefined are missing here.
 */
const onDisk = () => JSON.parse(readFileSync(app.state.getStateFilePath(), 'utf8'));

// Runs before the `beforeEach` of an inner `describe`, which can therefore already install pets in
// this store.
beforeEach(() => {
  app = createTestAppState();
});

// The store is created but not loaded, so the keeper has no document yet and its `initialized`
// throws this message.
test('nothing can be read before the state is loaded', () =>
  assert.throws(
    () =>
      createAppState({
        ...createTestLog(),
        appVersion: '4.1.0',
        userDataPath: '/nowhere',
      }).getAppStateSnapshot(),
    { message: 'Burrowly app state has not been initialized.' },
  ));

test('a new user begins with the built-in pet, usual choices, and no old news', () => {
  const { version, preferences, pets } = onDisk();
  const usual = {
    defaultPetId: 'builtin',
    openDefaultPetOnLaunch: true,
    locale: 'system',
    appearanceTheme: 'system',
    speechBubblesEnabled: true,
    petScale: 0.75,
    hudScale: 1.1,
    waitingAnimationDurationMs: 1010,
    idleCursorGazeEnabled: true,
    onboardingCompleted: false,
    petPoolEnabled: true,
    petConfinementEnabled: true,
    petCrossDisplayEnabled: false,
    petGravityEnabled: false,
    petBounciness: 0.5,
    petFloorFriction: 0.3,
    personality: {
      petName: 'Burrowly',
      tone: 'Warm and clear',
      style: 'Friendly, grounded, and helpful.',
      ownerAddress: 'there',
      responseLength: 'balanced',
    },
    voiceAssistantShortcut: 'CommandOrControl+Shift+Space',
    preferredVoiceInputDeviceId: null,
    preferredVoiceOutputDeviceId: null,
    chatShortcut: '',
    petToggleShortcut: '',
    showChatButton: false,
    showTalkButton: false,
    petButtonsPosition: 'right',
    petButtonsSize: 'medium',
    lastSeenWhatsNewVersion: '4.1.0',
  };
  assert.equal(version, 1);
  // Laying the usual values over the stored ones must change nothing. So each value listed has to
  // be there already, while further keys in the file do no harm.
  assert.deepEqual({ ...preferences, ...usual }, preferences);
  assert.deepEqual(
    pets.installed.map((pet: { id: string }) => pet.id),
    ['builtin'],
  );
});

describe('preferences', () => {
  test('a change is on disk when its call returns, as text that people can read', () => {
    // 1.5 is above the largest size and is repaired to 1.25, not refused. Of the personality only
    // the tone is given; the pet's name has to survive that.
    const { preferences } = app.state.updatePreferences({ petScale: 1.5, personality: { tone: 'Dry' } });
    assert.deepEqual(onDisk().preferences, preferences);
    assert.equal(preferences.petScale, 1.25);
    assert.deepEqual([preferences.personality.tone, preferences.personality.petName], ['Dry', 'Burrowly']);
    // Asks for an indent of two spaces, the version as the first key and a line break at the end.
    // The `s` flag lets the dot run across lines.
    assert.match(readFileSync(app.state.getStateFilePath(), 'utf8'), /^\{\n {2}"version": 1,\n.*\}\n$/s);
  });

  test('a key given without a value goes back to its default', () => {
    // `process.execPath` is the running Node itself, so this command path names a file that exists
    // on every machine.
    app.state.updatePreferences({ claudeCommandPath: process.execPath, petScale: 1 });
    const { preferences } = app.state.updatePreferences({
      claudeCommandPath: undefined,
      petScale: undefined,
    });
    // An undefined size is repaired to the default 0.75. A command path has no default, so it is
    // simply gone.
    assert.deepEqual([preferences.claudeCommandPath, preferences.petScale], [undefined, 0.75]);
  });

  test('a snapshot is its reader’s own', () => {
    // Writes into a nested object on purpose: a copy of the top level alone would let this reach
    // the keeper's own document.
    app.state.getAppStateSnapshot().preferences.personality.tone = 'changed';
    assert.equal(app.state.getAppStateSnapshot().preferences.personality.tone, 'Warm and clear');
  });

  test('a change that cannot be written leaves everything as it was', () => {
    const before = app.state.getAppStateSnapshot();
    // With a plain file in place of the folder, no path below it can be opened or created. The
    // keeper saves before it shows a new document, so the error leaves it with the old one.
    rmSync(app.userDataPath, { recursive: true });
    writeFileSync(app.userDataPath, 'in the way');
    assert.throws(() => app.state.updatePreferences({ petScale: 1 }));
    assert.deepEqual(app.state.getAppStateSnapshot(), before);
  });

  test('notes stay seen after an older version ran', () => {
    app.state.markWhatsNewSeen('v4.2.0-beta.1');
    // The first call is kept as 4.2.0, without the prefix and the beta part. A lower version and
    // one that can't be read must both leave that alone.
    for (const version of ['4.0.0', 'x']) app.state.markWhatsNewSeen(version);
    assert.equal(app.state.getLastSeenWhatsNewVersion(), '4.2.0');
  });
});

describe('arranging pets', () => {
  test('pins are changed one by one and forget their place with the pin', () => {
    // The second "cat" adds no second pin, and the built-in pet gets none: once the cat is
    // unpinned, the dog alone is left.
    for (const petId of ['cat', 'cat', 'builtin', 'dog']) app.state.setPetPinned(petId, true);
    app.state.recordPinnedPetPosition('cat', { x: 1.4, y: 2 });
    // The bird isn't pinned, so its place is dropped. The cat's 1.4 is rounded to 1.
    app.state.recordPinnedPetPosition('bird', { x: 1, y: 2 });
    assert.deepEqual(onDisk().preferences.pinnedPetPositions, { cat: { x: 1, y: 2 } });
    const { preferences } = app.state.setPetPinned('cat', false);
    // With its last entry gone the map of places is left out altogether, hence undefined and not
    // an empty object.
    assert.deepEqual([preferences.pinnedPets, preferences.pinnedPetPositions], [['dog'], undefined]);
  });

  test('the default pet keeps its place on the eight displays it visited last', () => {
    // Visits nine displays, 0 to 8, which is one more than are remembered, so display 0 is
    // forgotten.
    for (let display = 0; display < 9; display++)
      app.state.recordDefaultPetPosition({ x: display, y: 0 }, `${display},0,100x100`);
    // A second visit moves display 1 to the end with its new place. That is why 10 comes last
    // below, and why 1 is missing from the front.
    app.state.recordDefaultPetPosition({ x: 10, y: 0 }, '1,0,100x100');
    // A key that names no display still sets the current position, but adds nothing to the places
    // per display.
    app.state.recordDefaultPetPosition({ x: 11, y: 0 }, 'bad key');
    // A position that isn't a number is ignored as a whole: the current x stays 11 and display 3
    // keeps its 3.
    app.state.recordDefaultPetPosition({ x: Number.NaN, y: 0 }, '3,0,100x100');
    const { position, perMonitorPositions } = app.state.getDefaultPetPositionState();
    assert.equal(position?.x, 11);
    // The order counts here, too. Keys such as "3,0,100x100" aren't integers, so an object lists
    // them as they were inserted, the oldest first.
    assert.deepEqual(
      Object.values(perMonitorPositions ?? {}).map(({ x }) => x),
      [2, 3, 4, 5, 6, 7, 8, 10],
    );
    // A reset forgets the places on all displays: only the position is left.
    assert.deepEqual(app.state.resetDefaultPetPosition({ x: 1, y: 1 }).defaultPet, {
      position: { x: 1, y: 1 },
    });
  });

  test('a pet is mirrored and turned back', () => {
    // Each call answers the new state, so two calls give true, then false.
    assert.deepEqual(
      [1, 2].map(() => app.state.togglePetHorizontalFlip('builtin')),
      [true, false],
    );
    // A capital letter makes the id unusable. Unlike a stored map, where bad entries are dropped,
    // a toggle throws.
    assert.throws(
      () => app.state.togglePetHorizontalFlip('Cat'),
      /^Error: Invalid pet id for horizontal flip: Cat$/,
    );
  });

  test('a pet may have the name of something that every object has', () => {
    // A plain lookup of this key in an empty object finds the inherited `Object` function. The pet
    // would then seem mirrored already, and its count would not start at zero.
    const petId = 'constructor';
    assert.equal(app.state.getPetWardrobePreference(petId), undefined);
    assert.equal(app.state.togglePetHorizontalFlip(petId), true);
    const { activity } = app.state.recordBurrowlyActivity({ kind: 'say', petId });
    assert.deepEqual(activity.perPetActivityCounts, { constructor: 1 });
  });

  test('a pet is thrown as its user has set it', () => {
    app.state.updatePreferences({ petGravityEnabled: true, petBounciness: 0.9, petFloorFriction: 0.2 });
    assert.deepEqual(app.state.getPetThrowPhysics(), {
      gravityEnabled: true,
      bounciness: 0.9,
      floorFriction: 0.2,
    });
    // Switching gravity off leaves the bounciness at 0.9, ready for when it is switched on again.
    app.state.setPetGravityEnabled(false);
    assert.deepEqual([app.state.getPetGravityEnabled(), app.state.getPetBounciness()], [false, 0.9]);
  });

  test('an outfit is chosen and given back to the schedule', () => {
    assert.deepEqual(app.state.setPetWardrobePreference('builtin', { outfit: 'pajamas' }), {
      outfit: 'pajamas',
    });
    assert.equal(app.state.setPetWardrobePreference('builtin', undefined), undefined);
    // The built-in pet had the only entry, so the whole map leaves the file with it.
    assert.equal(onDisk().preferences.petWardrobePreferences, undefined);
  });
});

describe('installed pets', () => {
  const team = { organizationId: 'o', itemId: 'i', artifactVersionId: 'a', releaseId: 'r' };

  // Both pets get files but only the cat is installed. So the dog is unknown to the store, while a
  // lack of files can't be the reason for any failure.
  beforeEach(() => {
    for (const petId of ['cat', 'dog']) app.addPetFiles(petId);
    mkdirSync(join(app.userDataPath, 'team-pets'));
    app.state.installPetState({ id: 'cat', displayName: 'Cat', source: { kind: 'codex', path: '/cat' } });
  });

  // Each change is wrapped in a function because this table is built before any test runs, when
  // `app` is not set yet. The message also serves as the test's name.
  for (const [change, message] of [
    [() => app.state.installPetState({ id: 'cat', displayName: 'x' }), 'Pet is already installed: cat'],
    [
      () => app.state.installPetState({ id: 'builtin', displayName: 'x' }),
      'Pet is already installed: builtin',
    ],
    [() => app.state.setDefaultPet('dog'), 'Cannot set unknown pet as default: dog'],
    [() => app.state.removePetState('dog'), 'Pet is not installed: dog'],
    [() => app.state.removePetState('builtin'), 'Built-in pet cannot be removed.'],
    [
      () => app.state.installTeamPetState({ id: 'cat', displayName: 'x', source: { kind: 'team', ...team } }),
      'A personal pet already uses this id: cat',
    ],
  ] as const)
    test(message, () => assert.throws(change, { message }));

  test('a default pet that breaks or goes gives way to the built-in one', () => {
    app.state.setDefaultPet('cat');
    assert.equal(app.state.markPetBroken('cat', 'no picture').preferences.defaultPetId, 'builtin');
    assert.throws(() => app.state.setDefaultPet('cat'), { message: 'Cannot set broken pet as default: cat' });
    app.state.upsertPetState({ id: 'cat', displayName: 'New cat' });
    // The built-in pet is at index 0, so the cat stays at 1. The new entry replaces the old one
    // entirely: neither the source nor the broken mark is left.
    assert.deepEqual(onDisk().pets.installed[1], {
      id: 'cat',
      displayName: 'New cat',
      builtIn: false,
      protected: false,
      installed: true,
    });
    // Possible again only because the upsert took the broken mark away; the same call threw before
    // it.
    app.state.setDefaultPet('cat');
    assert.equal(app.state.removePetState('cat').preferences.defaultPetId, 'builtin');
  });

  test('a team’s pet goes with the team alone', () => {
    app.state.installTeamPetState({ id: 'dog', displayName: 'Dog', source: { kind: 'team', ...team } });
    assert.throws(() => app.state.removePetState('dog'), /^Error: Team pets can only be removed by leaving/);
    // Another item matches nothing, so the built-in pet, the cat and the dog remain. Another
    // release of the same item still matches and takes the dog away, which leaves two.
    assert.equal(app.state.removeTeamPetState({ ...team, itemId: 'x' }).pets.installed.length, 3);
    assert.equal(app.state.removeTeamPetState({ ...team, releaseId: 'x' }).pets.installed.length, 2);
  });
});

describe('pets whose files are away', () => {
  const petsFolder = () => join(app.userDataPath, 'pets');
  const away = () => join(app.userDataPath, 'elsewhere');
  // Opens a further store over the same folder while the first one stays open. The folder comes
  // last in the object, so `deps` can't replace it.
  const restart = (deps: Partial<AppStateDeps> = {}) =>
    createTestAppState({ ...deps, userDataPath: app.userDataPath }).state;
  // The two things that missing files alter in the view: which pet is the default, and whether the
  // cat at index 1 counts as broken.
  const shown = ({ preferences, pets }: AppState) => [preferences.defaultPetId, pets.installed[1]?.broken];

  beforeEach(() => {
    app.addPetFiles('cat');
    app.state.installPetState({ id: 'cat', displayName: 'Cat' });
    app.state.setDefaultPet('cat');
  });

  test('are back as they were when the files are', () => {
    renameSync(petsFolder(), away());
    assert.deepEqual(shown(restart().completeOnboarding()), ['builtin', true]);
    assert.deepEqual(shown(restart().markPetBroken('cat', 'no picture')), ['builtin', true]);
    const { preferences, pets } = onDisk();
    assert.deepEqual([preferences.defaultPetId, pets.installed[1].broken], ['cat', undefined]);
    renameSync(away(), petsFolder());
    assert.deepEqual(shown(restart().getAppStateSnapshot()), ['cat', undefined]);
  });

  test('stay their user’s choice, whatever the stand-in does meanwhile', () => {
    const claudeCommandPath = join(app.userDataPath, 'not-mounted/claude');
    const stored = onDisk();
    Object.assign(stored.preferences, { claudeCommandPath });
    const { state } = createTestAppState({ userDataPath: app.userDataPath, stored });
    // The cat's files are in fact there; the store is only told that someone failed to read them.
    // From here on the built-in pet stands in.
    state.missPetFiles('cat', 'EMFILE: too many open files');
    state.recordDefaultPetPosition({ x: 1, y: 2 }, '0,0,1920x1080');
    // Replaces the list of pets, the part of the document where a mark from the view could most
    // easily slip into the file.
    state.installPetState({ id: 'dog', displayName: 'Dog' });
    const { preferences, pets } = onDisk();
    assert.deepEqual(
      [preferences.defaultPetId, preferences.claudeCommandPath, pets.installed[1].broken],
      ['cat', claudeCommandPath, undefined],
    );
  });

  test('come back to a running program by themselves', t => {
    // Has to come before `restart`, which starts the interval while loading.
    t.mock.timers.enable({ apis: ['setInterval'] });
    const seen: unknown[] = [];
    const state = restart({ changedOutside: before => seen.push([shown(before), look()]) });
    // Declared after the callback that uses it, which works because the callback runs no earlier
    // than the tick below.
    const look = () => shown(state.getAppStateSnapshot());
    state.missPetFiles('cat', 'EMFILE: too many open files');
    assert.deepEqual(look(), ['builtin', true]);
    t.mock.timers.tick(5000);
    // One call, with the view from before and the one that is already current during the call. The
    // look tells of it directly, so nothing has to be awaited after the tick.
    assert.deepEqual(seen, [
      [
        ['builtin', true],
        ['cat', undefined],
      ],
    ]);
  });

  test('and were called broken by an earlier version are whole again', () => {
    const stored = onDisk();
    // The reason speaks of a missing file and not of a bad pet, so the mark must not outlast the
    // absence of the files.
    Object.assign(stored.pets.installed[1], { broken: true, brokenReason: "ENOENT: no such file, open 'x'" });
    const { state } = createTestAppState({ userDataPath: app.userDataPath, stored });
    assert.equal(state.getAppStateSnapshot().pets.installed[1]?.broken, undefined);
  });
});

describe('activity', () => {
  test('is counted at once, told to plugins first, and written with the next change', () => {
    const told: unknown[] = [];
    app = createTestAppState({ publishPluginAgentActivity: activity => told.push(activity) });
    const file = readFileSync(app.state.getStateFilePath(), 'utf8');
    app.state.recordBurrowlyActivity({ kind: 'say' }, 5.5);
    const { activity } = app.state.recordBurrowlyActivity(
      { kind: 'say', reaction: 'success', petId: 'cat' },
      7,
    );
    // Counting has not touched the file: its text is the same as before both calls.
    assert.equal(readFileSync(app.state.getStateFilePath(), 'utf8'), file);
    assert.equal(told.length, 2);
    // Both calls count as messages, but only the second has a reaction and a pet, so the other
    // counters stand at 1.
    assert.deepEqual(
      [
        activity.messagesSent,
        activity.reactionsSent,
        activity.reactionCounts.success,
        activity.perPetActivityCounts,
      ],
      [2, 1, 1, { cat: 1 }],
    );
    // A change unrelated to activity. It writes the whole document, and the waiting counters go
    // with it.
    app.state.completeOnboarding();
    assert.deepEqual(onDisk().activity, activity);
  });

  test('reaches the disk by itself, and at the latest when the program ends', async () => {
    app.state.recordBurrowlyActivity({ kind: 'say' });
    // Timers are real here and nothing else triggers a write, so this waits out the keeper's delay
    // of ten seconds.
    await until(() => onDisk().activity.messagesSent > 0);
    app.state.recordBurrowlyActivity({ kind: 'say' });
    app.state.flushActivity();
    assert.equal(onDisk().activity.messagesSent, 2);
  });

  test('adds up where another computer with the same home has written meanwhile', () => {
    const { state, userDataPath } = app;
    // Both stores have loaded the same document with counters at zero, and neither knows of the
    // other's count.
    const there = createTestAppState({ userDataPath }).state;
    state.recordBurrowlyActivity({ kind: 'say', petId: 'cat' }, 7);
    there.recordBurrowlyActivity({ kind: 'say', petId: 'cat' }, 5);
    // Writes the waiting count along with the preference, so the file stands at 1 before the first
    // store saves.
    there.updatePreferences({ showChatButton: true });
    state.flushActivity();
    const { activity, preferences } = onDisk();
    const { messagesSent, perPetActivityCounts, lastActivityAt } = activity;
    // The first store adds only its own growth to what it finds: 1 in the file plus 1 - 0 gives 2.
    // The later time, 7, wins although 5 was written by the other store, and the other's
    // preference is kept.
    assert.deepEqual(
      [messagesSent, perPetActivityCounts, lastActivityAt, preferences.showChatButton],
      [2, { cat: 2 }, 7, true],
    );
  });

  test('of others is counted once, however often they write', t => {
    t.mock.timers.enable({ apis: ['setInterval'] });
    const { state, userDataPath } = createTestAppState();
    const there = createTestAppState({ userDataPath }).state;
    // Reading the other's counters must also move the base from which own growth is measured.
    // Otherwise a later save would add the same counts again.
    for (const expected of [1, 2]) {
      there.recordBurrowlyActivity({ kind: 'say' });
      there.flushActivity();
      t.mock.timers.tick(5000);
      assert.equal(state.getAppStateSnapshot().activity.messagesSent, expected);
    }
    // Both at the same moment.
    for (const one of [there, state]) {
      one.recordBurrowlyActivity({ kind: 'say' });
      one.flushActivity();
    }
    assert.equal(state.getAppStateSnapshot().activity.messagesSent, 4);
  });

  test('that cannot be written at the end of the program fails nothing else', () => {
    const log = createTestLog();
    app = createTestAppState(log);
    app.state.recordBurrowlyActivity({ kind: 'say' });
    rmSync(app.userDataPath, { recursive: true });
    writeFileSync(app.userDataPath, 'in the way');
    app.state.flushActivity();
    // The call above returns normally, and the failure shows up as this single warning.
    assert.deepEqual(log.messages(), ['activity counters could not be saved']);
  });
});

describe('the state file', () => {
  const restart = (log = createTestLog()) =>
    createTestAppState({ userDataPath: app.userDataPath, log: log.log }).state.getAppStateSnapshot();

  test('that is damaged is moved aside, not overwritten', t => {
    t.mock.method(console, 'error', () => {});
    const path = app.state.getStateFilePath();
    // Cut off in the middle of a key, so it can't be parsed, though it can be read.
    writeFileSync(path, '{"preferences": {"petSc');
    const { preferences } = restart();
    // The file existed, so this isn't a fresh install and the current notes aren't marked as seen,
    // even though the other values are defaults.
    assert.equal(preferences.lastSeenWhatsNewVersion, undefined);
    const aside = readdirSync(app.userDataPath).find(name => name.endsWith('.corrupt'));
    assert.equal(readFileSync(join(app.userDataPath, String(aside)), 'utf8'), '{"preferences": {"petSc');
  });

  test('that cannot be read is left alone for the whole run', t => {
    t.mock.method(console, 'error', () => {});
    const path = app.state.getStateFilePath();
    rmSync(path);
    // A folder at this path makes reading fail with an error, whatever rights the user has, while
    // the path still exists.
    mkdirSync(path);
    const { state } = createTestAppState({ userDataPath: app.userDataPath });
    assert.equal(state.updatePreferences({ petScale: 1 }).preferences.petScale, 1);
    assert.deepEqual([state.keepsChanges(), app.state.keepsChanges()], [false, true]);
    state.recordBurrowlyActivity({ kind: 'say' });
    state.flushActivity();
    // Neither the change nor the flush has put anything into the folder.
    assert.deepEqual(readdirSync(path), []);
  });

  test('that was mounted late gets the change, and what it lacks is kept beside it', () => {
    // Taken before the next line, so this document knows nothing of the dark theme.
    const theirs = { ...onDisk(), preferences: { ...onDisk().preferences, petScale: 1.25, locale: 'ja' } };
    app.state.updatePreferences({ appearanceTheme: 'dark' });
    writeFileSync(app.state.getStateFilePath(), JSON.stringify(theirs));
    const { preferences } = app.state.updatePreferences({ petGravityEnabled: true });
    assert.deepEqual(onDisk().preferences, preferences);
    // Only what this one change altered, the gravity, is carried into the file found there. The
    // dark theme belongs to an earlier change, so it reads "system" again and survives in the copy
    // set aside.
    assert.deepEqual(
      [preferences.petScale, preferences.locale, preferences.petGravityEnabled, preferences.appearanceTheme],
      [1.25, 'ja', true, 'system'],
    );
    const kept = readFileSync(`${app.state.getStateFilePath()}.corrupt`, 'utf8');
    assert.equal(JSON.parse(kept).preferences.appearanceTheme, 'dark');
  });

  test('that can be read again gets what was changed meanwhile', t => {
    t.mock.method(console, 'error', () => {});
    t.mock.timers.enable({ apis: ['setInterval'] });
    app.state.updatePreferences({ locale: 'ja' });
    const path = app.state.getStateFilePath();
    renameSync(path, `${path}.away`);
    mkdirSync(path);
    const { state } = createTestAppState({ userDataPath: app.userDataPath });
    state.updatePreferences({ petScale: 1 });
    rmSync(path, { recursive: true });
    renameSync(`${path}.away`, path);
    t.mock.timers.tick(5000);
    assert.equal(state.keepsChanges(), true);
    assert.deepEqual([onDisk().preferences.locale, onDisk().preferences.petScale], ['ja', 1]);
  });

  test('survives a kill at any moment and loses at most the last change', async () => {
    // The writer goes on from the stored position and raises x by one each time. It reports a
    // number only after the call has returned, so a reported change must be on disk.
    const script = `
      import { createTestAppState } from ${JSON.stringify(join(import.meta.dirname, '../testing.ts'))};
      const { state } = createTestAppState({ userDataPath: process.argv[2] });
      for (let x = state.getDefaultPetPositionState().position?.x ?? 0; ; ) {
        state.recordDefaultPetPosition({ x: ++x, y: 0 }, 'none');
        process.stdout.write(x + ' ');
      }`;
    const writer = bundleProgram('restless-writer', {
      stdin: { contents: script, resolveDir: import.meta.dirname },
    });
    let told = 0;
    for (let kills = 0; kills < 8; kills++) {
      const child = spawn(process.execPath, [writer, app.userDataPath], {
        stdio: ['ignore', 'pipe', 'inherit'],
      });
      // Kills after 1 to 25 further reports, chosen at random, so that the kill falls at a
      // different moment of a write each time. From 10, that is somewhere between 11 and 35.
      told = await killAfter(child, told + 1 + Math.floor(Math.random() * 25));
      const stored = onDisk().defaultPet.position.x;
      // One more than reported is fine: the kill may come after a write but before its report. One
      // less would be a lost change.
      assert.ok(stored === told || stored === told + 1, `told ${told}, stored ${stored}`);
      // The next writer starts from the stored number, which may be one ahead of the last report.
      told = stored;
    }
    // Dates everything back to 1970, so that whatever the kills have left behind is old by the
    // time of the restart that clears it away.
    for (const file of readdirSync(app.userDataPath)) utimesSync(join(app.userDataPath, file), 0, 0);
    restart();
    assert.deepEqual(readdirSync(app.userDataPath), ['burrowly-state.json']);
  });
});

/** Kills the writer once it has reported a change; answers the last change that it reported. */
async function killAfter(child: ChildProcess, change: number): Promise<number> {
  let output = '';
  // Takes the last number that has its space behind it. In "11 12 1" that is 12, as the final 1
  // may be the start of a longer number. Without any report it is 0.
  const last = () => Number(output.match(/(\d+) [^ ]*$/)?.[1] ?? 0);
  child.stdout?.on('data', chunk => {
    output += chunk;
    if (last() >= change) child.kill('SIGKILL');
  });
  // Waits for "close" and not "exit", since output may still arrive after the process has ended
  // and counts as reported.
  await once(child, 'close');
  return last();
}
