/*
 * Runs the media reader on real files in a throwaway folder. The first test follows one small and
 * one large picture, to see which is copied, at what size and with which file modes, and how many
 * copies remain. The second checks that unusable paths are refused with a fitting reason.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, rmSync, statSync, truncateSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { maxMediaFileBytes } from '@burrowly/client';
import sharp from 'sharp';
import { newFolder } from '../../files/testing';
import { createMediaReader } from './media';

const picture = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#07c' } })
    .png()
    .toBuffer();

test('a photograph is copied as small as a pet shows it, for its user’s eyes alone, and not for ever', async t => {
  const home = newFolder('media');
  t.after(() => rmSync(home, { recursive: true }));
  const copies = join(home, 'copies');
  mkdirSync(copies);
  writeFileSync(join(copies, 'of an earlier run'), '');
  const read = createMediaReader(copies);
  const [small, large] = [join(home, 'small.png'), join(home, 'large.png')];
  writeFileSync(small, await picture(300, 200));
  writeFileSync(large, await picture(2000, 1000));
  // At 300 by 200 it is within the limit of 600, so the original path comes back and no copy is
  // made.
  assert.deepEqual(await read(small), { path: small, bytes: statSync(small).size });

  const first = await read(large);
  // The size reported is that of the original, even though the path leads to the copy.
  assert.equal(first.bytes, statSync(large).size);
  assert.equal(dirname(first.path), copies);
  const { width, height } = await sharp(first.path).metadata();
  assert.deepEqual([width, height], [600, 300]);
  assert.deepEqual(
    [copies, first.path].map(path => statSync(path).mode & 0o777),
    [0o700, 0o600],
  );
  // With the first, that makes 21 copies, one over the limit, so the oldest goes. Had the file of
  // the earlier run survived, 21 would be left instead of 20.
  for (let more = 0; more < 20; more++) await read(large);
  const left = readdirSync(copies).map(name => join(copies, name));
  assert.deepEqual([left.length, left.includes(first.path)], [20, false]);
});

test('what is no picture file is refused with the reason', async t => {
  const home = newFolder('media');
  t.after(() => rmSync(home, { recursive: true }));
  const read = createMediaReader(join(home, 'copies'));
  await assert.rejects(read(join(home, 'missing.png')), /does not exist/);
  await assert.rejects(read(home), /is not a file/);
  const huge = join(home, 'huge.png');
  writeFileSync(huge, '');
  // Stretches the empty file to one byte over the limit without writing its content.
  truncateSync(huge, maxMediaFileBytes + 1);
  await assert.rejects(read(huge), /is too large/);
});
