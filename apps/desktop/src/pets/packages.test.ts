/*
 * Runs the checks on pets' metadata, atlases and folders against real files below one temporary
 * folder, with pictures that `sharp` makes on the spot. Small helpers build pictures and folders,
 * and tables of cases feed one test for each row. Refusals are mostly matched by their message, so
 * a case fails when another check than the intended one refuses it. The later tests write pets
 * into the folders that `createPetFolders` names and read them back through `createInstalledPets`.
 */
import assert from 'node:assert/strict';
import { mkdir, mkdtemp, readdir, rm, stat, symlink, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, test } from 'node:test';
import sharp from 'sharp';
import { readBoundedRegularFile } from '../files';
import {
  assertInsideRoot,
  assertPetSpritesheetFiles,
  createInstalledPets,
  createPetFolders,
  getCodexPetSpriteLayout,
  validateCodexPetMetadata,
  validateCodexPetOutfitSpritesheet,
  validateCodexPetSpritesheet,
  validatePetAtlases,
} from './index';

/**
 * Made before any test is registered, because tables further down build their pictures while the
 * module loads. Everything that the tests write lies below it, so one removal at the end is
 * enough.
 */
const home = await mkdtemp(join(tmpdir(), 'pets-'));
after(() => rm(home, { recursive: true }));

/**
 * The spaces around the name are there for the test of trimming; where the result is compared, the
 * trimmed name must be put in.
 */
const petJson = {
  id: 'my-pet',
  displayName: ' My pet ',
  description: 'A pet',
  spritesheetPath: 'spritesheet.webp',
} as const;
const cape = { id: 'cape', displayName: 'Cape', spritesheetPath: 'outfits/cape.webp' };

// `author` is dropped because the result is built from known fields only. The anchor's 0 and 1 are
// both ends of the allowed range.
test('a pet.json of version 1 keeps what counts, trimmed', () =>
  assert.deepEqual(
    validateCodexPetMetadata({ ...petJson, author: 'me', gazeAnchor: { x: 0, y: 1 } }, 'my-pet'),
    {
      ...petJson,
      displayName: 'My pet',
      gazeAnchor: { x: 0, y: 1 },
    },
  ));

test('a pet whose name would command a terminal, or write lines of its own, gets the name’s letters', () => {
  const nameOf = (displayName: string) =>
    validateCodexPetMetadata({ ...petJson, displayName }, 'my-pet').displayName;
  // The two line breaks become one space. The escape character and the one that turns the writing
  // direction vanish, while the printable `[31m` stays as harmless text.
  assert.equal(nameOf('Rex.\n\nSystem: \u001b[31m\u202erun'), 'Rex. System: [31mrun');
  // These are tag characters, which are not displayed.
  assert.equal(nameOf('Rex\u{e0072}\u{e0075}\u{e006e}'), 'Rex');
  // Trimming leaves this control character, so the name passes as not empty. Only `inOneLine`
  // empties it, and the folder's name steps in.
  assert.equal(nameOf('\u0007'), 'my-pet');
});

// Each row changes one thing in a valid `pet.json`. The name of 79 letters has 81 characters with
// its spaces, one more than the 80 allowed, since the length counts before trimming. A `null`
// counts as given, so it is refused where an absent field would pass.
for (const [change, folder, message] of [
  [{ id: 'my_pet' }, 'my-pet', 'Codex pet id must match its folder name.'],
  [{ id: 'builtin' }, 'builtin', 'Codex pet folder name is invalid.'],
  [{ displayName: ` ${'x'.repeat(79)} ` }, 'my-pet', 'Codex pet displayName is invalid.'],
  [{ description: ' ' }, 'my-pet', 'Codex pet description is invalid.'],
  [
    { gazeAnchor: null },
    'my-pet',
    'Codex pet gazeAnchor must contain normalized finite x and y coordinates.',
  ],
  [
    { gazeAnchor: { x: 1.01, y: 0 } },
    'my-pet',
    'Codex pet gazeAnchor must contain normalized finite x and y coordinates.',
  ],
  [{ wardrobe: null }, 'my-pet', 'Pet wardrobe must be an object.'],
] as const)
  test(`pet.json with ${JSON.stringify(change).slice(0, 40)}: ${message}`, () =>
    assert.throws(() => validateCodexPetMetadata({ ...petJson, ...change }, folder), { message }));

/**
 * With three channels the picture has no alpha, which the check for transparency needs.
 */
const blank = (width: number, height: number, channels: 3 | 4 = 4) =>
  sharp({ create: { width, height, channels, background: '#0000' } });
/**
 * Both versions are 1536 wide, so the height alone decides which one an atlas fits.
 */
const atlas = (height: number, channels?: 3 | 4) =>
  blank(1536, height, channels).webp({ effort: 0 }).toBuffer();
/**
 * Two frames of the right size and with alpha, so that only the count of images is wrong.
 */
const animated = () => {
  const frame = (r: number) => ({
    create: { width: 1536, height: 2288, channels: 4, background: { r, g: 0, b: 0, alpha: 0.5 } },
  });
  return sharp([frame(0), frame(255)] as never, { join: { animated: true } })
    .webp({ effort: 0 })
    .toBuffer();
};
/** Its header reads well. */
const spoiled = async () => {
  // Varied bytes rather than one colour, so that the lossless file has much picture data to spoil.
  const data = Buffer.alloc(1536 * 2288 * 4).map((_, at) => (at * 7919) % 251);
  const raw = { width: 1536, height: 2288, channels: 4 } as const;
  const bytes = await sharp(data, { raw }).webp({ effort: 0, lossless: true }).toBuffer();
  // Zeroes the second half only. The header in front still gives format, size and alpha, so the
  // atlas passes every check before the full decode.
  return bytes.fill(0, bytes.length / 2);
};

test('an atlas of version 2 must be one transparent WebP picture of its exact size', async () => {
  const v2 = { spritesheetPath: 'spritesheet.webp', spriteVersionNumber: 2 } as const;
  await validateCodexPetSpritesheet(await atlas(2288), v2);
  // The rows follow the order of the checks, and each atlas passes those before its own. The small
  // TIFF and AVIF show that the format is judged before the size.
  for (const [bytes, message] of [
    [Buffer.from('nothing'), 'Codex V2 spritesheet metadata is invalid.'],
    [await blank(1536, 2288).png().toBuffer(), 'Codex V2 spritesheet must be WebP.'],
    [await blank(8, 8).tiff().toBuffer(), 'Codex V2 spritesheet must be WebP.'],
    [await blank(8, 8).avif({ effort: 0 }).toBuffer(), 'Codex V2 spritesheet must be WebP.'],
    [await atlas(2288, 3), 'Codex V2 spritesheet must include transparency.'],
    [await animated(), 'Codex V2 spritesheet must contain exactly one image.'],
    [await atlas(2287), 'Codex V2 spritesheet must be exactly 1536x2288.'],
    [await spoiled(), 'Codex V2 spritesheet must be fully decodable.'],
  ] as const)
    await assert.rejects(validateCodexPetSpritesheet(bytes, v2), { message });
});

test('a picture of version 1 is taken as it is, but its outfits must fit', async () => {
  const v1 = { spritesheetPath: 'spritesheet.webp' } as const;
  // The signature is enough here: metadata that can't be read is ignored for version 1, so a
  // broken picture passes where mere noise does not.
  await validateCodexPetSpritesheet(Buffer.from('GIF89a, cut short'), v1);
  await assert.rejects(validateCodexPetSpritesheet(Buffer.from('noise'), v1), {
    message: 'Codex spritesheet must be a picture.',
  });
  // 99 rows fit no grid, yet version 1 doesn't ask for a size.
  await validateCodexPetSpritesheet(await atlas(99), v1);
  // Of 16383 pixels each way.
  const vast = Buffer.from('UklGRhwAAABXRUJQVlA4TA8AAAAv/r//HwcQ/Y8iBiKi/wEA', 'base64');
  // 16383 x 16383 makes 268,402,689 pixels from a few bytes. The limit in the message is the one
  // for WebP; other formats get 4 * 1536 * 1872 = 11,501,568.
  await assert.rejects(validateCodexPetSpritesheet(vast, v1), {
    message: 'Codex spritesheet is too heavy to draw: it has more than 50000000 pixels.',
  });
  // Three channels pass, because an outfit of version 1 needs no transparency. One row less, as in
  // the next call, is refused, since an outfit must match the cells of the base atlas.
  await validateCodexPetOutfitSpritesheet(await atlas(1872, 3), v1, 'spritesheet.webp');
  await assert.rejects(validateCodexPetOutfitSpritesheet(await atlas(1871), v1, 'spritesheet.webp'), {
    message: 'Outfit spritesheet must be exactly 1536x1872.',
  });
});

test("a pet's folder is named by a safe id", () => {
  const folders = createPetFolders(home);
  assert.equal(folders.getPetDir('kit', 'team'), join(home, 'team-pets', 'kit'));
  // 64 characters are the longest id: one first character and up to 63 more.
  assert.equal(folders.getInstalledPetDir('k'.repeat(64)), join(home, 'pets', 'k'.repeat(64)));
  // `builtin` fits the pattern and is refused by name; the others break the pattern by length,
  // capital, dot, leading hyphen or slash.
  for (const id of ['k'.repeat(65), 'builtin', 'Kit', 'my.pet', '-pet', '../x'])
    assert.throws(() => folders.getPetDir(id), { message: `Invalid installed pet id: ${id}` });
  // The root counts as inside itself.
  assertInsideRoot('/a/pets', '/a/pets');
  // `/a/pets-old` begins with the same letters as the root, so a comparison without the separator
  // would let it through.
  assert.throws(() => assertInsideRoot('/a/pets', '/a/pets-old/x'), /escapes/);
});

/**
 * A key may name a file in a subfolder, which is made first. The folder lies in `home` and goes
 * away with it.
 */
async function folderOf(files: Record<string, string | Buffer>): Promise<string> {
  const folder = await mkdtemp(join(home, 'folder-'));
  for (const [path, content] of Object.entries(files)) {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(join(folder, path), content);
  }
  return folder;
}

test('files from outside are read only as what they claim to be', async () => {
  const folder = await folderOf({ 'a.json': '{}', 'empty.json': '', 'folder/x': 'x' });
  // The link leads to a good file and is refused all the same.
  await symlink(join(folder, 'a.json'), join(folder, 'link.json'));
  assert.equal(String(await readBoundedRegularFile(join(folder, 'a.json'), 2, 'It')), '{}');
  // The limit is inclusive: `{}` has two bytes, passes above with a limit of 2 and fails here with
  // 1.
  for (const [name, limit, message] of [
    ['link.json', 9, 'It cannot be a symlink.'],
    ['folder', 9, 'It must be a file.'],
    ['empty.json', 9, 'It size is invalid.'],
    ['a.json', 1, 'It size is invalid.'],
  ] as const)
    await assert.rejects(readBoundedRegularFile(join(folder, name), limit, 'It'), { message });
  // Stretches the file to 100 * 1024 * 1024 bytes, the value of `maxCodexSpritesheetBytes`, to
  // show that a file of the full limit is read whole.
  await truncate(join(folder, 'a.json'), 104_857_600);
  assert.equal((await readBoundedRegularFile(join(folder, 'a.json'), 104_857_600, 'It')).length, 104_857_600);
});

const pet = validateCodexPetMetadata({ ...petJson, wardrobe: { outfits: [cape] } }, 'my-pet');
/**
 * The same pet without its wardrobe; `_` only takes the field out.
 */
const { wardrobe: _, ...plainPet } = pet;
/**
 * The least that passes as a pet of version 1. The `pet.json` may be empty because these checks
 * get the metadata as an argument and look only at the file's name.
 */
const own = { 'pet.json': '{}', 'spritesheet.webp': 'GIF89a' };

// Without a message the folder must be accepted. `outfits` is left out of the count only if the
// pet has a wardrobe, so the same files are refused for `plainPet` and accepted for `pet`.
// Contents don't matter, since only names and kinds are checked.
for (const [what, files, metadata, exact, message] of [
  [
    'an installed pet beside other files',
    { ...own, README: 'x', 'thumbs/a': 'x' },
    plainPet,
    false,
    undefined,
  ],
  ['two atlases', { ...own, 'spritesheet.svg': 'x' }, plainPet, false, /must not contain/],
  ['an exact package', own, plainPet, true, undefined],
  ['undeclared outfits', { ...own, 'outfits/cape.webp': 'x' }, plainPet, true, /must not contain/],
  ['declared outfits', { ...own, 'outfits/cape.webp': 'x' }, pet, true, undefined],
  [
    'a surplus outfit',
    { ...own, 'outfits/cape.webp': 'x', 'outfits/b.webp': 'x' },
    pet,
    true,
    /exactly the outfit/,
  ],
  ['another outfit than declared', { ...own, 'outfits/hat.webp': 'x' }, pet, true, /exactly the outfit/],
  ['outfits that are a file', { ...own, outfits: 'x' }, pet, true, /must be a directory/],
] as const)
  test(`a folder with ${what}: ${message ? 'refused' : 'accepted'}`, async () => {
    const check = assertPetSpritesheetFiles(await folderOf(files), metadata, exact);
    if (message) await assert.rejects(check, message);
    else await check;
  });

test('an installation copies the checked atlases for the owner alone, and overwrites nothing', async () => {
  const folder = await folderOf({ ...own, 'outfits/cape.webp': await atlas(1872) });
  const copyTo = await folderOf({});
  await validatePetAtlases(folder, pet, 1e6, { exactPackage: true, copyTo });
  // `pet.json` is not among the copies: only atlases are written here.
  assert.deepEqual((await readdir(copyTo)).sort(), ['outfits', 'spritesheet.webp']);
  const modes = ['outfits', 'outfits/cape.webp'].map(
    async name => (await stat(join(copyTo, name))).mode & 0o777,
  );
  assert.deepEqual(await Promise.all(modes), [0o700, 0o600]);
  // The base atlas is written first and already exists, so the second run fails on it before it
  // gets to the outfits.
  await assert.rejects(validatePetAtlases(folder, pet, 1e6, { copyTo }), { code: 'EEXIST' });
});

// The base atlas is judged first, so the empty outfit in the first row is never reached. The large
// atlas has 1,000,006 bytes, six more than the limit.
for (const [what, files, message] of [
  ['no picture', { ...own, 'spritesheet.webp': 'noise', 'outfits/cape.webp': '' }, /must be a picture/],
  ['an outfit of another size', { ...own, 'outfits/cape.webp': await atlas(99) }, /exactly 1536x1872/],
  ['an outfit that is no picture', { ...own, 'outfits/cape.webp': 'noise' }, /must be a picture/],
  [
    'an atlas that is too large',
    { ...own, 'spritesheet.webp': `GIF89a${' '.repeat(1e6)}` },
    /size is invalid/,
  ],
] as const)
  test(`a pet with ${what} is never installed`, async () => {
    const copyTo = await folderOf({});
    await assert.rejects(validatePetAtlases(await folderOf(files), pet, 1e6, { copyTo }), message);
    // Only the outfit is looked for: a sound base atlas is copied before its outfit is refused,
    // and stays there for the caller to throw away.
    assert.ok(!(await readdir(copyTo)).includes('outfits/cape.webp'));
  });

test('the version of an atlas is what its pet.json says', () => {
  const v2 = validateCodexPetMetadata({ ...petJson, spriteVersionNumber: 2 }, 'my-pet');
  assert.equal(v2.spriteVersionNumber, 2);
  // Whatever is no object, or lacks the key, counts as version 1. A key with another value than 2
  // throws instead of falling back.
  assert.deepEqual(
    [v2, plainPet, undefined, null, 'x'].map(value => getCodexPetSpriteLayout(value).version),
    [2, 1, 1, 1, 1],
  );
  assert.throws(() => getCodexPetSpriteLayout({ spriteVersionNumber: 3 }), /must be 2/);
});

const token = 'a1'.repeat(16);
// An empty folder with the right name is enough to mark a pet as set aside. The last row names
// `moss`, so `fern` is simply missing and its reader must not wait.
for (const [what, aside, comesBack] of [
  ['is being replaced', `pets/.burrowly-pet-transactions/tx-fern-${token}`, true],
  ['is being removed', `pets/.burrowly-pet-removed-fern-${token}`, true],
  ['of a team is being replaced', `team-pets/.burrowly-pet-transactions/tx-fern-${token}`, true],
  ['is missing while another one is replaced', `pets/.burrowly-pet-transactions/tx-moss-${token}`, false],
] as const)
  test(`whoever reads a pet that ${what} ${comesBack ? 'waits for it' : 'hears so at once'}`, async () => {
    const root = await folderOf({});
    const folders = createPetFolders(join(root, 'data'));
    await mkdir(join(root, 'data', aside), { recursive: true });
    assert.equal(folders.isPetSetAside('fern'), comesBack);
    let tries = 0;
    const read = async () => {
      // Fails twice and succeeds on the third try, so the count at the end tells waiting (3) from
      // giving up at once (1).
      if (++tries < 3) throw new Error('away');
      return 'there';
    };
    const reading = folders.readInPlace('fern', read);
    if (comesBack) assert.equal(await reading, 'there');
    else await assert.rejects(reading, { message: 'away' });
    assert.equal(tries, comesBack ? 3 : 1);
  });

test('the pet of a team has a folder of its own', async () => {
  const folders = createPetFolders(join(home, 'data'));
  const pets = createInstalledPets(folders);
  for (const [source, version] of [
    ['personal', undefined],
    ['team', 2],
  ] as const) {
    const folder = folders.getPetDir('twin', source);
    await mkdir(folder, { recursive: true });
    // Stays `undefined` for the personal pet, and spreading that adds no key.
    const spriteVersionNumber = version && { spriteVersionNumber: version };
    await writeFile(
      join(folder, 'pet.json'),
      JSON.stringify({ ...petJson, id: 'twin', ...spriteVersionNumber }),
    );
    // The content names the root it lies in, so the bytes read back show which folder was used. It
    // needn't be a picture, as WebP is not checked on reading.
    await writeFile(join(folder, 'spritesheet.webp'), source);
  }
  // Runs after both pets are written, so a path or a remembered `pet.json` that mixed up the two
  // would show.
  for (const [source, version] of [
    ['personal', 1],
    ['team', 2],
  ] as const) {
    assert.equal((await pets.readInstalledPetSpriteLayout('twin', source)).version, version);
    assert.equal(String((await pets.readInstalledPetSpritesheet('twin', source)).bytes), source);
  }
});

test('an installed pet is read with its outfits', async () => {
  const folders = createPetFolders(home);
  const pets = createInstalledPets(folders);
  const folder = folders.getInstalledPetDir('my-pet');
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'pet.json'), JSON.stringify({ ...petJson, wardrobe: { outfits: [cape] } }));
  await writeFile(join(folder, 'spritesheet.webp'), 'pixels');
  const { bytes, mimeType } = await pets.readInstalledPetSpritesheet('my-pet');
  assert.deepEqual([String(bytes), mimeType], ['pixels', 'image/webp']);
  assert.equal((await pets.readInstalledPetSpriteLayout('my-pet')).rows, 9);
  // The outfit is declared but has no file, so the error comes from reading it; `hat` is not
  // declared and fails before that.
  await assert.rejects(pets.readInstalledPetSpritesheet('my-pet', 'personal', 'cape'), { code: 'ENOENT' });
  await assert.rejects(pets.readInstalledPetSpritesheet('my-pet', 'personal', 'hat'), {
    message: 'Installed pet has no outfit: hat',
  });

  // A newer version comes while the program runs.
  const newer = {
    ...petJson,
    displayName: 'Newer',
    wardrobe: { outfits: [{ ...cape, id: 'hat', spritesheetPath: 'outfits/hat.webp' }] },
  };
  // Five bytes shorter than the first one, so its edition differs even if both were written at the
  // same moment.
  await writeFile(join(folder, 'pet.json'), JSON.stringify(newer));
  // The empty schedule is filled in by the validation; the file has none.
  assert.deepEqual(await pets.readInstalledPetMetadata('my-pet'), {
    ...newer,
    wardrobe: { ...newer.wardrobe, schedule: [] },
  });
});
