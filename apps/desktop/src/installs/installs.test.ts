/*
 * Installs, replaces and removes pets in a real temporary folder and compares the files on disk
 * with the recorded state. Each test starts with a new home and a new set of installs, so none
 * depends on another. The helpers build small packages as folders or ZIPs, and most tests look at
 * the pets folder as a whole, so that leftovers count as failures too. Several run installs
 * against readers, state changes or one another, to show that a pet is not seen half exchanged.
 */
import assert from 'node:assert/strict';
import { rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, mock, test } from 'node:test';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { writeZip, type ZipContent } from '@burrowly/catalog-server/zip';
import { createInstalledPets, createPetFolders } from '../pets';
import {
  type Files,
  installTeamPet,
  newFolder,
  openTestInstalls,
  packPet,
  petFiles,
  readFiles,
  type TestInstalls,
  writeFiles,
} from './testing';

mock.method(console, 'log', () => {});

let home: string;
let burrowly: TestInstalls;

beforeEach(() => {
  home = newFolder('installs');
  burrowly = openTestInstalls(home);
});
afterEach(() => rmSync(home, { recursive: true }));

/**
 * The user's own pets alone; those of a team lie next to this folder, in `team-pets`.
 */
const pets = (): Files => readFiles(burrowly.petsRoot);
const record = (petId: string) =>
  burrowly.state.getAppStateSnapshot().pets.installed.find(({ id }) => id === petId);
/**
 * `id` names the folder, while the pet's own id comes from its files. The two may differ, as with
 * `anything` below.
 */
const folderOf = (id: string, files: Files = petFiles(id)) => writeFiles(join(home, 'packages', id), files);
/**
 * Good for flat packages: a folder inside `files` would be an object, which the cast to a string
 * hides.
 */
const contentsOf = (files: Files): ZipContent[] =>
  Object.entries(files).map(([name, bytes]) => ({ name, bytes: bytes as string }));
const zipOf = (id: string) => packPet(petFiles(id));

test('a folder becomes a pet, and nothing else of it comes along', async () => {
  const fern = petFiles('fern', 'Fern');
  // The source folder has another name than the pet, so the id must come from `pet.json`. The
  // comparison below expects that file without its byte order mark, which `JSON.parse` would not
  // accept.
  const source = folderOf('anything', {
    ...fern,
    // As some editors write it.
    'pet.json': `\ufeff${fern['pet.json']}`,
    'notes.txt': 'mine',
    '.git': { config: '' },
  });
  const { petId, displayName, state } = await burrowly.installs.installPetFromFolderWithResult(source);
  assert.deepEqual([petId, displayName], ['fern', 'Fern']);
  assert.deepEqual(pets(), { fern });
  // A new state already has a pet in first place, so the installed one comes second.
  assert.deepEqual(state.pets.installed[1], record('fern'));
});

test('a pet of the same id takes the place of the old one', async () => {
  await burrowly.installs.installPetFromFolder(folderOf('fern'));
  const fern = petFiles('fern', 'New Fern');
  const zip = join(home, 'fern.zip');
  // All entries lie in one common folder, as when somebody zips a folder instead of its files. The
  // installed pet must not contain `any-name`.
  writeFileSync(zip, writeZip(contentsOf(fern).map(file => ({ ...file, name: `any-name/${file.name}` }))));
  await burrowly.installs.installPetFromZipFile(zip);
  assert.deepEqual(pets(), { fern });
  assert.equal(record('fern')?.displayName, 'New Fern');
  // One entry for the first install and one for the replacement, which has to be reported as well
  // or the old look would stay.
  assert.deepEqual(burrowly.shown, ['fern', 'fern']);
});

// The reader goes on until the last replacement is done. If it ever met a moment without a
// complete pet, its read would fail, and `Promise.all` with it.
test('whoever reads a pet while another takes its place gets one of the two', async () => {
  const { readInstalledPetMetadata } = createInstalledPets(createPetFolders(join(burrowly.petsRoot, '..')));
  await burrowly.installs.installPetFromFolder(folderOf('fern'));
  let isReplaced = false;
  const read = async () => {
    while (!isReplaced) {
      assert.equal((await readInstalledPetMetadata('fern')).id, 'fern');
      // Reading waits for nothing, and would leave the install no time.
      await nextTurn();
    }
  };
  const replace = async () => {
    // Four exchanges in a row, to give the reader several chances to come in between.
    for (const name of ['Ann', 'Ben', 'Cleo', 'Dan'])
      await burrowly.installs.installPetFromFolder(folderOf('fern', petFiles('fern', name)));
    isReplaced = true;
  };
  await Promise.all([replace(), read()]);
});

test('a bad package leaves nothing behind, and the old pet as it was', async () => {
  await burrowly.installs.installPetFromFolder(folderOf('fern'));
  const before = pets();
  const install = (contents: ZipContent[]) =>
    burrowly.installs.installPetFromZipBufferWithResult(writeZip(contents));
  // Counts on `petFiles` naming `pet.json` first and the atlas second.
  const [petJson, atlas] = contentsOf(petFiles('fern')) as [ZipContent, ZipContent];
  // A path that climbs out of the package, a `pet.json` without an id, and a file under `outfits`
  // that doesn't belong to the pet.
  for (const [contents, message] of [
    [[{ ...petJson, name: '../pet.json' }], 'Zip entry contains parent traversal.'],
    [
      [{ ...petJson, bytes: '{"spritesheetPath":"spritesheet.webp"}' }, atlas],
      'Codex pet folder name is invalid.',
    ],
    [[petJson, atlas, { name: 'outfits/cape.webp', bytes: 'x' }], /outfits/],
  ] as const)
    await assert.rejects(install([...contents]), { message });
  await assert.rejects(burrowly.installs.installPetFromZipBufferWithResult(Buffer.from('GIF89a')), {
    message: 'Downloaded file has an unsupported zip signature.',
  });
  assert.deepEqual(pets(), before);
  // Only the install at the start was reported; the refused ones must not make anybody reload the
  // pet.
  assert.deepEqual(burrowly.shown, ['fern']);
});

test('links on the way to a folder or a ZIP are refused', async () => {
  const link = join(home, 'link');
  symlinkSync(folderOf('fern'), link);
  // Here the link is the folder above. `parent/fern` itself is a real directory, so it takes the
  // comparison of the whole path to refuse it.
  symlinkSync(join(home, 'packages'), join(home, 'parent'));
  writeFileSync(join(home, 'fern.zip'), zipOf('fern'));
  symlinkSync(join(home, 'fern.zip'), join(home, 'link.zip'));
  const { installPetFromFolder, installPetFromZipFile } = burrowly.installs;
  await assert.rejects(installPetFromFolder(link), { message: 'Pet folder cannot be a symlink.' });
  await assert.rejects(installPetFromFolder(join(home, 'parent', 'fern')), {
    message: 'Pet folder path is not canonical.',
  });
  await assert.rejects(installPetFromZipFile(join(home, 'link.zip')), {
    message: 'pet zip cannot be a symlink.',
  });
  await assert.rejects(installPetFromFolder(join(home, 'fern.zip')), {
    message: 'Pet folder must be a directory.',
  });
});

test("a team's pet is neither removed nor replaced", async () => {
  const source = {
    kind: 'team',
    organizationId: 'o',
    itemId: 'i',
    artifactVersionId: 'a',
    releaseId: 'r',
  } as const;
  // Files and record are put in place directly, without an install, so the test depends on the
  // refusals alone.
  writeFiles(join(burrowly.petsRoot, '..', 'team-pets', 'fern'), petFiles('fern'));
  burrowly.state.installTeamPetState({ id: 'fern', displayName: 'Team Fern', source });
  // Nobody has installed a pet of their own yet.
  await assert.rejects(burrowly.installs.removePet('fern'), /^Error: Team pets can only be removed/);
  await assert.rejects(burrowly.installs.installPetFromFolder(folderOf('fern')), {
    message: 'Team pets can only be replaced by organization policy.',
  });
  assert.deepEqual(record('fern')?.source, source);
  // The refusal comes at the commit, when a candidate had already been made. None of it may remain
  // in the user's folder.
  assert.deepEqual(pets(), {});
});

test('a team’s pet is exchanged under everybody’s eyes, and goes with the team alone', async () => {
  const { installs, state } = burrowly;
  const teamPets = () => readFiles(join(burrowly.petsRoot, '..', 'team-pets'));
  await installTeamPet(burrowly, 'fern', packPet(petFiles('fern')));
  await installs.setDefaultInstalledPet('fern');
  // Whatever changes the state meanwhile looks at every pet's files.
  const watch = setInterval(() => state.setPetGravityEnabled(true), 0);
  for (const name of ['Fern 2', 'Fern 3', 'Fern 4'])
    await installTeamPet(burrowly, 'fern', packPet(petFiles('fern', name)));
  clearInterval(watch);
  assert.deepEqual(teamPets(), { fern: petFiles('fern', 'Fern 4') });
  assert.equal(state.getAppStateSnapshot().preferences.defaultPetId, 'fern');

  await installs.installPetFromFolder(folderOf('moss'));
  const outfits = { ...petFiles('elm'), 'outfits/cap.webp': 'GIF89a' };
  // The user has a pet of their own called `moss`; the package for `oak` says it is `elm`; the
  // last has a file under `outfits` besides the usual ones.
  for (const [petId, files] of [
    ['moss', petFiles('moss')],
    ['oak', petFiles('elm')],
    ['elm', outfits],
  ] as const)
    await assert.rejects(installTeamPet(burrowly, petId, packPet(files)));
  assert.deepEqual(pets(), { moss: petFiles('moss') });

  const { source } = record('fern') ?? {};
  // Also tells the compiler which kind of source it is, as `removeTeamPet` needs it.
  assert.ok(source?.kind === 'team');
  await installs.removeTeamPet('fern', source);
  assert.deepEqual([teamPets(), record('fern')], [{}, undefined]);
  assert.equal(state.getAppStateSnapshot().preferences.defaultPetId, 'builtin');
});

test('a removed pet is gone, and the built-in one takes its place on the desktop', async () => {
  // Taken off the object, so this also shows that the methods do without `this`.
  const { installPetFromFolder, setDefaultInstalledPet, removePet } = burrowly.installs;
  await installPetFromFolder(folderOf('fern'));
  await installPetFromFolder(folderOf('moss'));
  assert.equal((await setDefaultInstalledPet('fern')).preferences.defaultPetId, 'fern');
  assert.equal((await removePet('fern')).preferences.defaultPetId, 'builtin');
  assert.deepEqual(Object.keys(pets()), ['moss']);
  await assert.rejects(removePet('fern'), { message: 'Pet is not installed: fern' });
  await assert.rejects(removePet('builtin'), { message: 'Built-in pet cannot be removed.' });
  // Joined to the pets folder, such an id would lead out of it.
  await assert.rejects(removePet('../moss'), { message: 'Invalid installed pet id: ../moss' });
});

test('a pet that somebody put there by hand can be replaced and removed after the next start', async () => {
  // Written with ordinary permissions, so the folder isn't private and removing is refused.
  // Recovery makes it private, and after that both replacing and removing work.
  writeFiles(join(burrowly.petsRoot, 'fern'), petFiles('fern'));
  burrowly.state.upsertPetState({ id: 'fern', displayName: 'Fern' });
  await assert.rejects(burrowly.installs.removePet('fern'), { message: 'pets root must be private.' });
  await burrowly.installs.recoverPetInstallTransactions({ petsRoot: burrowly.petsRoot, onWarning() {} });
  await burrowly.installs.installPetFromFolder(folderOf('fern', petFiles('fern', 'New Fern')));
  await burrowly.installs.removePet('fern');
  assert.deepEqual(pets(), {});
});

test('installs that come all at once all arrive', async () => {
  const ids = ['ash', 'birch', 'elm', 'fern', 'moss', 'oak'];
  // Twelve installs, two for each of six ids. Those of one id have to take turns, and all of them
  // write to the same state.
  await Promise.all([...ids, ...ids].map(id => burrowly.installs.installPetFromFolder(folderOf(id))));
  assert.deepEqual(pets(), Object.fromEntries(ids.map(id => [id, petFiles(id)])));
});
