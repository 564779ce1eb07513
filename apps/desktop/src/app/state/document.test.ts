/*
 * Checks what stored state turns into when the program starts, and how the answer follows files
 * that come and go while it runs. The first tests pass a stored value through `read` and compare
 * the snapshot with the defaults or with a repaired value. The later ones keep a single state
 * alive and change the disk between calls, so their steps depend on their order. One path goes
 * through `/proc`, so that case needs a system that has it.
 */
import assert from 'node:assert/strict';
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { createTestAppState, type TestAppState } from '../testing';
import { createDefaultState } from './document';
import { getHudScaleForPetScale } from './preferences';

/**
 * The round trip through JSON drops keys whose value is undefined, which the strict `deepEqual`
 * tells apart from missing keys.
 */
const defaults = JSON.parse(JSON.stringify(createDefaultState()));

/** `root` is a link, so that `..` leads elsewhere than its letters say. */
const behindLink = `/proc/self/root/../..${process.execPath}`;

/** What a state file's content becomes at the next start. */
function read(stored: unknown, prepare?: (test: TestAppState) => void) {
  // This first state only provides a folder, so that `prepare` can put pet files there before the
  // second state starts on it with `stored`.
  const folder = createTestAppState();
  prepare?.(folder);
  const { state } = createTestAppState({ stored, userDataPath: folder.userDataPath });
  return state.getAppStateSnapshot();
}

// Covers a wrong type at each depth: no record at all, a list for `preferences`, a record where
// the list of pets belongs, and a version that is replaced.
for (const stored of [{}, [], 7, { preferences: [], pets: { installed: {} }, version: 7 }])
  test(`${JSON.stringify(stored)} reads as the defaults`, () => assert.deepEqual(read(stored), defaults));

test('each stored choice is kept or repaired by itself', () => {
  // Two more than are kept, so the expected value shows that the first eight win.
  const pins = Array.from({ length: 10 }, (_, at) => `pet-${at}`);
  // Each pair holds what is stored and what must be read. Repairs differ by key: a bounciness of
  // 1.7 moves to the nearest bound, 1, while a `hudScale` of 3 falls back to 1.1. Among the
  // commands, `node` isn't absolute, `/usr` is a folder, and this test file isn't named like
  // Node.js. The path behind the link must come back as it was written, not as the target it leads
  // to.
  const cases: Record<string, [stored: unknown, read: unknown][]> = {
    openDefaultPetOnLaunch: [
      [false, false],
      ['no', true],
    ],
    locale: [
      ['ja', 'ja'],
      ['de', 'system'],
    ],
    speechBubblesEnabled: [[false, true]],
    petScale: [
      [1.5, 1.25],
      [2, 0.75],
      ['1', 0.75],
      [1, 1],
    ],
    hudScale: [
      [2, 2],
      [3, 1.1],
    ],
    waitingAnimationDurationMs: [
      [2200, 2200],
      [1000, 1010],
    ],
    petBounciness: [
      [1.7, 1],
      [-3, 0],
      ['0.4', 0.5],
    ],
    reactionAnimationOverrides: [
      [{ thinking: 'review', error: 'waving', x: 'idle' }, { error: 'waving' }],
      [{}, undefined],
    ],
    personality: [
      [
        { tone: 'x'.repeat(97), petName: ' Ada ' },
        { ...defaults.preferences.personality, petName: 'Ada' },
      ],
    ],
    chatShortcut: [
      ['ctrl+k', ''],
      ['Control+K', 'Control+K'],
    ],
    voiceAssistantShortcut: [
      ['ctrl+k', 'CommandOrControl+Shift+Space'],
      ['', ''],
    ],
    preferredVoiceInputDeviceId: [
      ['default', null],
      ['a\u0007', null],
      ['mic', 'mic'],
      ['x'.repeat(513), null],
    ],
    petHorizontalFlip: [[{ builtin: true, cat: false, 'Bad Id': true }, { builtin: true }]],
    petPoolOrder: [
      [
        [' cat ', 'cat', '', 7, 'Cat', 'builtin', 'dog'],
        ['cat', 'dog'],
      ],
      [[], undefined],
    ],
    pinnedPets: [[pins, pins.slice(0, 8)]],
    lastSeenWhatsNewVersion: [
      ['v4.0.0-beta', '4.0.0'],
      ['new', undefined],
    ],
    claudeCommandPath: [
      [` ${process.execPath} `, process.execPath],
      ['node', undefined],
      ['/usr', undefined],
      [`${process.execPath}\n-x`, undefined],
    ],
    nodeCommandPath: [
      [process.execPath, process.execPath],
      [behindLink, behindLink],
      [import.meta.filename, undefined],
    ],
    defaultPetId: [
      [7, 'builtin'],
      ['missing', 'builtin'],
    ],
    unknown: [[1, undefined]],
  };
  // Every value gets a start of its own and is stored alone, so no other choice can influence the
  // result.
  for (const [key, values] of Object.entries(cases))
    for (const [stored, expected] of values) {
      const preferences = read({ preferences: { [key]: stored } }).preferences as unknown as Record<
        string,
        unknown
      >;
      // A missing key and a key holding undefined both pass where undefined is expected.
      assert.deepEqual(preferences[key], expected, `${key}: ${JSON.stringify(stored)}`);
    }
});

test('places are rounded, and only pinned pets keep theirs', () => {
  const { preferences, defaultPet } = read({
    preferences: {
      pinnedPets: ['cat'],
      pinnedPetPositions: { cat: { x: 10.6, y: -3.2 }, dog: { x: 1, y: 1 } },
    },
    defaultPet: { position: { x: 10.5, y: -3.5 }, perMonitorPositions: { 'bad key': { x: 1, y: 1 } } },
  });
  // `dog` has a place but no pin, so its place goes.
  assert.deepEqual(preferences.pinnedPetPositions, { cat: { x: 11, y: -3 } });
  // `Math.round` takes halves upward, so 10.5 becomes 11 and -3.5 becomes -3. The only display key
  // is malformed, and with no place left `perMonitorPositions` is absent rather than empty.
  assert.deepEqual(defaultPet, { position: { x: 11, y: -3 } });
});

test('counters keep known reactions and pets', () => {
  const { activity } = read({
    activity: {
      messagesSent: -1,
      reactionsSent: 2.9,
      reactionCounts: { dancing: 4, error: 1 },
      perPetActivityCounts: { builtin: 3, 'Bad Id': 2, cat: 0 },
      lastActivityAt: 'now',
    },
  });
  // The strict comparison also proves that `lastActivityAt` is left out, since `now` is no number.
  assert.deepEqual(activity, {
    ...defaults.activity,
    reactionsSent: 2,
    reactionCounts: { ...defaults.activity.reactionCounts, error: 1 },
    perPetActivityCounts: { builtin: 3 },
  });
});

test('pets with unusable files are broken, whatever was stored of them', () => {
  const pet = (id: string, more = {}) => ({ id, displayName: id, ...more });
  // A complete ownership; below, a `releaseId` of 161 characters, one over the limit, spoils it as
  // a whole.
  const team = { kind: 'team', organizationId: 'o', itemId: 'i', artifactVersionId: 'a', releaseId: 'r' };
  const { pets, preferences } = read(
    {
      preferences: { defaultPetId: 'empty' },
      pets: {
        installed: [
          pet('builtin', { displayName: 'Impostor' }),
          pet('Bad Id'),
          { id: 'nameless' },
          pet('whole', { description: 'd', source: { catalogVersion: 2, zip: 'z', preview: 'p' } }),
          pet('marked', { broken: true, brokenReason: 'x' }),
          pet('both'),
          pet('empty'),
          pet('missing'),
          pet('team-pet', { source: { ...team, releaseId: 'r'.repeat(161) } }),
        ],
      },
    },
    ({ userDataPath, addPetFiles }) => {
      // `missing` gets no files on purpose. `marked` gets intact ones, so only its stored mark can
      // make it broken.
      for (const id of ['whole', 'marked', 'both', 'empty', 'team-pet']) addPetFiles(id);
      // A second spritesheet beside the one already there makes it unclear which to show.
      writeFileSync(join(userDataPath, 'pets/both/spritesheet.svg'), '<svg/>');
      writeFileSync(join(userDataPath, 'pets/empty/spritesheet.webp'), '');
    },
  );
  const [builtin, ...others] = pets.installed;
  assert.equal(builtin?.displayName, 'Quillby');
  // `Bad Id` and `nameless` are gone from the list, not marked broken. The system's message for
  // `missing` contains a path that differs between runs, so it is cut to its code.
  assert.deepEqual(
    others.map(({ id, brokenReason }) => [id, brokenReason?.replace(/^ENOENT.*/, 'ENOENT')]),
    [
      ['whole', undefined],
      ['marked', 'x'],
      ['both', 'Installed pet contains multiple spritesheets.'],
      ['empty', 'Installed pet spritesheet is empty.'],
      ['missing', 'ENOENT'],
      ['team-pet', undefined],
    ],
  );
  // The stored source had no `kind`; it is recognised by its catalog fields and gets one.
  assert.deepEqual(others[0]?.source, { kind: 'catalog', catalogVersion: 2, zip: 'z', preview: 'p' });
  assert.equal(others.at(-1)?.source, undefined);
  // The stored default, `empty`, is broken, so the built-in pet takes over.
  assert.equal(preferences.defaultPetId, 'builtin');
});

test('a pet whose files change while the program runs is judged by the new ones', () => {
  const { state, userDataPath, addPetFiles } = createTestAppState();
  addPetFiles('cat');
  state.installPetState({ id: 'cat', displayName: 'Cat' });
  state.setDefaultPet('cat');
  // Makes the change, then calls a method that answers a freshly judged state. Index 1 is the cat,
  // because the built-in pet stands first.
  const reasonAfter = (change: () => void) => {
    change();
    return state.completeOnboarding().pets.installed[1]?.brokenReason;
  };
  const folder = join(userDataPath, 'pets/cat');
  assert.equal(
    reasonAfter(() => mkdirSync(join(folder, 'outfits'))),
    undefined,
  );
  // The parse error appears only if the changed `pet.json` is read again instead of its remembered
  // spritesheet name being used.
  assert.match(String(reasonAfter(() => writeFileSync(join(folder, 'pet.json'), '{'))), /JSON/);
  assert.equal(state.getAppStateSnapshot().preferences.defaultPetId, 'builtin');
  // With the folder gone, looking up `pet.json` fails before any remembered name can help.
  assert.match(String(reasonAfter(() => rmSync(folder, { recursive: true }))), /ENOENT/);
});

test('a program that is away is chosen again once it is back', () => {
  const { state, userDataPath } = createTestAppState();
  const path = join(userDataPath, 'claude');
  // An empty file without the right to execute is enough, since `findCommand` asks only for a
  // regular file.
  writeFileSync(path, '');
  state.updatePreferences({ claudeCommandPath: path });
  renameSync(path, `${path}.away`);
  assert.equal(state.completeOnboarding().preferences.claudeCommandPath, undefined);
  renameSync(`${path}.away`, path);
  // The path wasn't set again, so its return proves that the choice outlived the time the file was
  // away.
  assert.equal(state.completeOnboarding().preferences.claudeCommandPath, path);
});

// Small pets share a lower limit of 0.85, and a scale of 3 gets the same 1.1 as 0.75.
test('the bubble grows with the pet', () =>
  assert.deepEqual(
    [0.35, 0.5, 0.75, 1, 1.25, 2, 3].map(getHudScaleForPetScale),
    [0.85, 0.85, 1.1, 1.4, 1.7, 2, 1.1],
  ));
