/*
 * Builds archives in memory with `writeZip` and checks what the reader makes of them. `claims`
 * sets what an archive says of an entry, which gives the reader's checks something to refuse.
 * Descriptions are compared without reading any content, and names are judged apart from any
 * archive.
 */
import assert from 'node:assert/strict';
import { text as textOf } from 'node:stream/consumers';
import { test } from 'node:test';
import { writeZip, type ZipContent } from '@burrowly/catalog-server/zip';
import { dangerOfZipName, readZip, type ZipEntry } from '.';

/**
 * ASCII, so its 250,000 characters are as many bytes, and `rain.length` can serve as a byte limit.
 */
const rain = 'rain '.repeat(50_000);

async function read(content: ZipContent, maxBytes = rain.length): Promise<string> {
  for await (const entry of readZip(writeZip([content])))
    return textOf(await entry.read(maxBytes, 'Too large.'));
  return assert.fail('there is no entry');
}

test('a file comes out as it went in, up to the size that is allowed', async () => {
  for (const method of [0, 8]) assert.equal(await read({ name: 'a', bytes: rain, claims: { method } }), rain);
  await assert.rejects(read({ name: 'a', bytes: rain }, rain.length - 1), { message: 'Too large.' });
  // The doubled limit can't be the cause here, so the false size must be, whether yauzl or
  // `checked` notices it first.
  for (const wrong of [-1, 1])
    await assert.rejects(
      read({ name: 'a', bytes: rain, claims: { uncompressedSize: rain.length + wrong } }, 2 * rain.length),
    );
  const zip = writeZip([{ name: 'a', bytes: 'rain', claims: { method: 0 } }]);
  // Stored bytes stand in the archive as they are. 'rain' becomes 'rrin', as long as before, so
  // only the checksum can tell.
  zip.write('r', zip.indexOf('rain') + 1);
  for await (const entry of readZip(zip))
    await assert.rejects(textOf(await entry.read(4, '')), { message: 'Zip entry is damaged.' });
});

test('an archive tells what its entries are', async () => {
  // Beside each claim stands what differs from a plain, unencrypted, commonly compressed entry.
  // `0o120777` is a link and `0o010644` a pipe; `0o644` has no type bits, so it counts as plain.
  const kinds: [
    ZipContent['claims'],
    Partial<Record<'isPlain' | 'isEncrypted' | 'isCommonlyCompressed', boolean>>,
  ][] = [
    [{}, {}],
    [{ mode: undefined }, {}],
    [{ mode: 0o644 }, {}],
    [{ mode: 0o040755 }, {}],
    [{ mode: 0o120777 }, { isPlain: false }],
    [{ mode: 0o010644 }, { isPlain: false }],
    [{ flags: 0x801 }, { isEncrypted: true }],
    [{ method: 12 }, { isCommonlyCompressed: false }],
  ];
  // The position gives both name and size: entry 3 has 3 bytes, so a mixed-up order would show.
  const zip = writeZip(
    kinds.map(([claims], at) => ({ name: `${at}\\é/`, bytes: 'x'.repeat(at), ...(claims && { claims }) })),
  );
  const entries: ZipEntry[] = [];
  for await (const entry of readZip(zip)) entries.push(entry);
  assert.deepEqual(
    entries.map(({ name, uncompressedSize, isPlain, isEncrypted, isCommonlyCompressed }) => ({
      ...{ name, uncompressedSize, isPlain, isEncrypted, isCommonlyCompressed },
    })),
    kinds.map(([, more], at) => ({
      name: `${at}\\é/`,
      uncompressedSize: at,
      ...{ isPlain: true, isEncrypted: false, isCommonlyCompressed: true },
      ...more,
    })),
  );
});

// Dots matter only as a whole segment, so `b..c` and `...` do no harm.
for (const [name, isDangerous] of [
  ['pet.json', false],
  ['a/b..c/...', false],
  ['a/', false],
  ['../a', true],
  ['a/../b', true],
  ['a/..', true],
  ['./a', true],
  ['/a', true],
  ['c:/a', true],
  ['a//b', true],
  ['a\\b', true],
  ['a\0', true],
] as const)
  test(`the name ${JSON.stringify(name)} ${isDangerous ? 'may lead' : "doesn't lead"} out of its folder`, () =>
    assert.equal(dangerOfZipName(name) !== undefined, isDangerous));
