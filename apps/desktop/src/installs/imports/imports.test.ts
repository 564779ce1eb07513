/*
 * Tests how Codex pets are listed, read, imported and later repaired, on real folders and with
 * atlases that sharp draws when the tests load. Each test gets a new home folder with installs of
 * its own and fills the Codex folder in it through addCodexPet. What counts is the entries that
 * come back and the files that are installed. Complaints on the console are counted instead of
 * printed.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, mock, test } from 'node:test';
import sharp from 'sharp';
import { newFolder, openTestInstalls, petFiles, readFiles, type TestInstalls, writeFiles } from '../testing';

mock.method(console, 'log', () => {});

/** A still red frame at the neutral place of an otherwise green atlas. */
const v2Atlas = await sharp({ create: { width: 1536, height: 2288, channels: 4, background: '#0f08' } })
  .composite([
    { input: { create: { width: 192, height: 208, channels: 4, background: '#f00' } }, left: 1152, top: 0 },
  ])
  .webp({ lossless: true })
  .toBuffer();
/**
 * With frames of 192 by 208 this atlas has 8 columns and 9 rows; the one above, 2288 high, has 11
 * rows.
 */
const v1Atlas = await sharp({ create: { width: 1536, height: 1872, channels: 4, background: '#00f' } })
  .webp()
  .toBuffer();

let home: string;
let codexPets: string;
let burrowly: TestInstalls;
let complaints: number;

beforeEach(() => {
  home = newFolder('imports');
  burrowly = openTestInstalls(home);
  codexPets = join(burrowly.home, '.codex', 'pets');
  complaints = 0;
  mock.method(console, 'error', () => {
    complaints++;
  });
});
afterEach(() => rmSync(home, { recursive: true }));

/**
 * Pads the display name with spaces, so the tests can see that it is trimmed on the way in. Only
 * version 2 gets a mark in the document.
 */
function addCodexPet(id: string, version: 1 | 2 = 1): string {
  const folder = writeFiles(join(codexPets, id), petFiles(id));
  const petJson = { ...JSON.parse(readFileSync(join(folder, 'pet.json'), 'utf8')), displayName: ` ${id} ` };
  if (version === 2) petJson.spriteVersionNumber = 2;
  writeFileSync(join(folder, 'pet.json'), JSON.stringify(petJson));
  writeFileSync(join(folder, 'spritesheet.webp'), version === 2 ? v2Atlas : v1Atlas);
  return folder;
}

test('the pets of the other tool are shown with a picture at rest', async () => {
  // The Codex folder doesn't exist yet, which counts as having no pets and not as an error.
  assert.deepEqual(await burrowly.installs.getCodexPetsUiState(), { source: 'codex', pets: [] });
  addCodexPet('moss');
  addCodexPet('fern', 2);
  writeFiles(join(codexPets, 'broken'), { 'pet.json': '{}' });
  mkdirSync(join(codexPets, '.hidden'));
  symlinkSync(join(codexPets, 'moss'), join(codexPets, 'link'));

  const { pets, error } = await burrowly.installs.getCodexPetsUiState();
  assert.equal(error, undefined);
  // Only "broken" is complained about; the hidden folder and the link are left out before anything
  // is read.
  assert.equal(complaints, 1);
  assert.deepEqual(
    pets.map(({ id, displayName, spritesheet, spriteLayout }) => [
      id,
      displayName,
      spritesheet,
      spriteLayout.version,
    ]),
    [
      ['fern', 'fern', 'burrowly-codex://spritesheet/fern', 2],
      ['moss', 'moss', 'burrowly-codex://spritesheet/moss', 1],
    ],
  );
  const picture = Buffer.from(pets[0]?.preview.replace('data:image/png;base64,', '') ?? '', 'base64');
  // Without alpha a pixel takes three bytes, so the first three are the top left pixel. Red there
  // proves that the preview shows the neutral frame and not the green around it.
  const { data, info } = await sharp(picture).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  assert.deepEqual([info.width, info.height, ...data.subarray(0, 3)], [54, 58, 255, 0, 0]);

  const { bytes, mimeType } = await burrowly.installs.readCodexPetSpritesheet('fern');
  assert.ok(bytes.equals(v2Atlas));
  assert.equal(mimeType, 'image/webp');
  // The folder behind this path would not matter, for the id itself is refused.
  await assert.rejects(burrowly.installs.readCodexPetSpritesheet('../moss'), /Invalid installed pet id/);
});

test('an imported pet remembers where it came from, and is imported once', async () => {
  const source = addCodexPet('fern', 2);
  const { pets } = await burrowly.installs.importCodexPet('fern');
  // In a fresh state the import is the second entry.
  assert.deepEqual(pets.installed[1]?.source, { kind: 'codex', path: source });
  const imported = readFiles(burrowly.petsRoot);
  // The document in the Codex folder says " fern "; the installed one holds the trimmed name.
  assert.equal(JSON.parse((imported.fern as Record<string, string>)['pet.json'] ?? '').displayName, 'fern');

  // The second refusal shows that the first left nothing behind that changes the answer.
  for (let again = 0; again < 2; again++)
    await assert.rejects(burrowly.installs.importCodexPet('fern'), {
      message: 'Pet is already installed: fern',
    });
  assert.deepEqual(readFiles(burrowly.petsRoot), imported);
});

test('a pet whose atlas is not what its document says is neither shown nor imported', async () => {
  // Cut off after 100 bytes, the picture can't be decoded whole.
  writeFileSync(join(addCodexPet('torn', 2), 'spritesheet.webp'), v2Atlas.subarray(0, 100));
  // A sound picture, but 1872 high where the document promises the second layout with 2288.
  writeFileSync(join(addCodexPet('claims', 2), 'spritesheet.webp'), v1Atlas);
  symlinkSync(addCodexPet('fern'), join(codexPets, 'link'));
  const { pets } = await burrowly.installs.getCodexPetsUiState();
  assert.deepEqual(
    pets.map(({ id, description }) => [id, description]),
    [['fern', 'A pet named fern']],
  );
  for (const id of ['torn', 'claims', 'link', 'missing']) {
    // A string as the second argument is only the message of a failed assertion. Any error passes,
    // and the id tells which pet was accepted by mistake.
    await assert.rejects(burrowly.installs.readCodexPetSpritesheet(id), id);
    await assert.rejects(burrowly.installs.importCodexPet(id), id);
  }
  assert.deepEqual(readFiles(burrowly.petsRoot), {});
});

test('a folder of pets that leads elsewhere is not followed', async () => {
  mkdirSync(join(burrowly.home, '.codex'));
  // The link leads to an existing folder, so it is refused for being a link and not for being
  // broken.
  symlinkSync(home, codexPets);
  assert.deepEqual(await burrowly.installs.getCodexPetsUiState(), {
    source: 'codex',
    pets: [],
    error: 'Codex pets root cannot be a symlink.',
  });
});

test('imports that lost the mark of their atlas get it back, if it is still the same atlas', async () => {
  const manifestOf = (id: string) => join(burrowly.petsRoot, id, 'pet.json');
  for (const id of ['current', 'lost', 'changed', 'gone', 'plain']) {
    // Only "plain" has the first layout, so its source has no mark to give back.
    const folder = addCodexPet(id, id === 'plain' ? 1 : 2);
    await burrowly.installs.importCodexPet(id);
    // One more byte at the end makes the source differ from the imported copy. The migration reads
    // the source atlas without decoding it, so the comparison is what fails.
    if (id === 'changed')
      writeFileSync(join(folder, 'spritesheet.webp'), Buffer.concat([v2Atlas, Buffer.alloc(1)]));
    if (id === 'gone') rmSync(folder, { recursive: true });
    // Keeps its mark, while the others lose theirs below.
    if (id === 'current') continue;
    const { spriteVersionNumber, ...petJson } = JSON.parse(readFileSync(manifestOf(id), 'utf8'));
    // The extra field stands for anything the user added, which the repair has to keep.
    writeFileSync(manifestOf(id), JSON.stringify({ ...petJson, author: 'me' }));
  }
  const before = readFiles(burrowly.petsRoot);

  const { repaired, skipped, entries } = await burrowly.installs.migrateLegacyCodexV2ImportsAtStartup();
  // Five pets came from Codex: "lost" is repaired, and the other four are skipped, each for a
  // different reason.
  assert.deepEqual([repaired, skipped], [1, 4]);
  assert.deepEqual(
    entries.map(({ id, reason }) => [id, reason]),
    [
      ['current', 'already-current'],
      ['lost', undefined],
      ['changed', 'atlas-hash-mismatch'],
      ['gone', 'source-unavailable'],
      ['plain', 'source-not-v2'],
    ],
  );
  const { author, spriteVersionNumber } = JSON.parse(readFileSync(manifestOf('lost'), 'utf8'));
  assert.deepEqual([author, spriteVersionNumber], ['me', 2]);
  const { lost, ...others } = readFiles(burrowly.petsRoot);
  // With the old files of "lost" put back in, everything must equal the state before, so no
  // skipped pet was touched.
  assert.deepEqual({ ...others, lost: before.lost }, before);

  // By now "lost" has its mark, so a second start finds nothing to repair.
  const again = await burrowly.installs.migrateLegacyCodexV2ImportsAtStartup();
  assert.equal(again.repaired, 0);
});
