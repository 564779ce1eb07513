/*
 * Tests the unpacking of a pet's ZIP, from the names alone up to files on disk. One table feeds
 * names straight to a ZipEntryPathTracker; a second builds archives, some with headers that don't
 * fit their content, and expects extractPetZip to refuse them. The other tests unpack an archive
 * at the file limit, damage a small one byte by byte, and check the first bytes by which a ZIP is
 * known. Tests that unpack take new folders under one temporary home, which is removed at the end.
 */
import assert from 'node:assert/strict';
import { mkdtemp, readdir, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { writeZip, type ZipContent } from '@burrowly/catalog-server/zip';
import { readFiles } from '../testing';
import { hasSupportedZipMagic, ZipEntryPathTracker } from './entry-paths';
import { extractPetZip } from './unpack';

const home = await mkdtemp(join(tmpdir(), 'burrowly-zip-'));
after(() => rm(home, { recursive: true }));

/**
 * An outfit's name may have 32 characters before its ending, one first and up to 31 more, so 33 is
 * the shortest that is too long.
 */
const longName = 'x'.repeat(33);

// A list as verdict gives the output path for each name, with '' for a folder; a text is the exact
// error. 'Outfits/' fails on layout and not as a collision: 'outfits/' counts as the top,
// 'Outfits/' as a folder of its own, and the tracker compares layouts first.
for (const [names, verdict] of [
  [
    ['pet.json', 'spritesheet.svg'],
    ['pet.json', 'spritesheet.svg'],
  ],
  [
    ['fern/', 'fern/pet.json', 'fern/outfits/', 'fern/outfits/pajamas.webp'],
    ['', 'pet.json', '', 'outfits/pajamas.webp'],
  ],
  [
    ['outfits/', 'outfits/summer.svg'],
    ['', 'outfits/summer.svg'],
  ],
  [['pet.json', 'fern/spritesheet.webp'], 'Zip contains mixed or multiple top-level layouts.'],
  [['pet.json', 'pet.json'], 'Duplicate zip entry path: pet.json'],
  [['outfits/', 'Outfits/'], 'Zip contains mixed or multiple top-level layouts.'],
  [['fern/outfits', 'fern/outfits/'], 'Unexpected zip file: outfits'],
  [['a/b/pet.json'], 'Zip must contain pet files at the root or under exactly one top-level directory.'],
  [['a/b/'], 'Zip directory layout is unsupported.'],
  [['../pet.json'], 'Zip entry contains parent traversal.'],
  [['./pet.json'], 'Zip entry contains current-directory segment.'],
  [['C:/pet.json'], 'Zip entry contains Windows drive path.'],
  [['/pet.json'], 'Zip entry is absolute.'],
  [['a//pet.json'], 'Zip entry contains empty path segment.'],
  [['fern\\pet.json'], 'Zip entry contains backslash separator.'],
  [['pet.json\0.webp'], 'Zip entry contains NUL byte.'],
  [['README.md'], 'Unexpected zip file: README.md'],
  [['Pet.json'], 'Unexpected zip file: Pet.json'],
  [['outfits/Pajamas.webp'], 'Unexpected zip file: Pajamas.webp'],
  [[`outfits/${longName}.webp`], `Unexpected zip file: ${longName}.webp`],
  [['a/b/outfits/x.webp'], 'Unexpected zip file: x.webp'],
  [[''], 'Unexpected zip file: '],
] as const)
  test(`names in a ZIP: ${JSON.stringify(names)}`, () => {
    const tracker = new ZipEntryPathTracker();
    const accept = () => names.map(name => tracker.accept(name).relativeOutputPath ?? '');
    // Nothing has called accept yet, so assert.throws can run it and catch a refusal of a later
    // name as well as the first.
    if (typeof verdict === 'string') assert.throws(accept, new Error(verdict));
    else assert.deepEqual(accept(), verdict);
  });

const petJson = { name: 'pet.json', bytes: '{}' };
/**
 * These bytes are no WebP picture, which doesn't matter here: unpacking doesn't look at what a
 * picture shows.
 */
const atlas = { name: 'spritesheet.webp', bytes: 'GIF89a' };
const outfits = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ name: `outfits/o${at}.webp`, bytes: 'x' }));
/**
 * 2 MiB is more than pet.json may hold, and far more than the 1000 bytes that the bomb declares.
 */
const zeros = Buffer.alloc(2 * 1024 * 1024);

// Claims change what an entry says of itself and leave its bytes alone, so it can declare 1000
// bytes and hold 2 MiB. The row with 501 files is pet.json and 500 outfits, one over the limit.
for (const [what, contents, message] of [
  ['a path out of the folder', [{ ...petJson, name: '../pet.json' }], 'Zip entry contains parent traversal.'],
  ['an absolute path', [{ ...petJson, name: '/etc/pet.json' }], 'Zip entry is absolute.'],
  ['a path of Windows', [{ ...petJson, name: '..\\pet.json' }], 'Zip entry contains backslash separator.'],
  ['a name twice', [petJson, atlas, petJson], 'Duplicate zip entry path: pet.json'],
  [
    'a link',
    [{ name: 'pet.json', bytes: '/etc/passwd', claims: { mode: 0o120777 } }],
    'Zip entry special files are not supported.',
  ],
  ['a secret', [{ ...petJson, claims: { flags: 1 } }], 'Encrypted zip entries are not supported.'],
  [
    'an unknown packing',
    [{ ...petJson, claims: { method: 14 } }],
    'Unsupported zip entry compression method.',
  ],
  ['a pet.json that is too large', [{ name: 'pet.json', bytes: zeros }], 'pet.json is too large.'],
  [
    'a file that says it is too large',
    [{ ...atlas, claims: { uncompressedSize: 100 * 1024 * 1024 + 1 } }],
    'Zip entry uncompressed size is too large.',
  ],
  [
    'files that are too large together',
    ['a', 'b', 'c'].map(id => ({
      name: `outfits/${id}.svg`,
      bytes: zeros,
      claims: { uncompressedSize: 0x4300000 },
    })),
    /not enough bytes/,
  ],
  [
    'a bomb that says it is small',
    [{ name: 'spritesheet.webp', bytes: zeros, claims: { uncompressedSize: 1000 } }],
    /too many bytes/,
  ],
  ['501 files', [petJson, ...outfits(500)], 'Zip contains too many files.'],
  ['no atlas', [petJson], 'Pet package has no spritesheet.webp.'],
  ['nothing', [], 'Pet package has no pet.json.'],
] satisfies [string, ZipContent[], string | RegExp][])
  test(`a ZIP with ${what} is refused`, async () => {
    const folder = await mkdtemp(join(home, 'pet-'));
    // A text must equal the whole message, while a pattern needs to match only part of it.
    await assert.rejects(extractPetZip(writeZip(contents), folder), { message });
  });

test('a ZIP unpacks into files that only their owner reads', async () => {
  const folder = await mkdtemp(join(home, 'pet-'));
  // The folder's entry doesn't count, so pet.json, the atlas and 498 outfits make exactly the 500
  // files allowed. The replace keeps that entry from becoming 'fern/fern/'.
  await extractPetZip(
    writeZip(
      [{ name: 'fern/' }, petJson, atlas, ...outfits(498)].map(file => ({
        ...file,
        name: `fern/${file.name.replace('fern/', '')}`,
      })),
    ),
    folder,
  );
  assert.deepEqual((await readdir(folder)).sort(), ['outfits', 'pet.json', 'spritesheet.webp']);
  assert.equal((await readdir(join(folder, 'outfits'))).length, 498);
  // The mask drops the bits for the kind of file and leaves the permissions.
  for (const [name, mode] of [
    ['pet.json', 0o600],
    ['outfits', 0o700],
  ] as const)
    assert.equal((await stat(join(folder, name))).mode & 0o777, mode);
});

test('a ZIP with any one byte damaged is unpacked as it was, or refused', async () => {
  // The cap is stored without compression, so a changed byte in its content can't show up as a
  // failure to inflate.
  const sound = writeZip([
    petJson,
    atlas,
    { name: 'outfits/cap.svg', bytes: '<svg/>', claims: { method: 0 } },
  ]);
  const whole = await mkdtemp(join(home, 'whole-'));
  await extractPetZip(sound, whole);
  for (const at of sound.keys()) {
    const damaged = Buffer.from(sound);
    // XOR with 0xff flips all eight bits, so the byte surely differs: 0x50 becomes 0xaf.
    damaged.writeUInt8(damaged.readUInt8(at) ^ 0xff, at);
    const folder = await mkdtemp(join(home, 'damaged-'));
    // Success resolves to undefined and a refusal to its message, so files are compared only when
    // the damaged archive was unpacked.
    const refusal = await extractPetZip(damaged, folder).catch((error: Error) => error.message);
    if (!refusal) assert.deepEqual(readFiles(folder), readFiles(whole), `byte ${at}`);
  }
});

test('only a ZIP begins like a ZIP', () => {
  // An archive without entries begins with its end record, the second of the two signatures
  // accepted.
  assert.ok(hasSupportedZipMagic(writeZip([petJson])) && hasSupportedZipMagic(writeZip([])));
  for (const bytes of ['PK\x07\x08', 'PK\x03', 'GIF89a', ''])
    assert.ok(!hasSupportedZipMagic(Buffer.from(bytes)));
});
