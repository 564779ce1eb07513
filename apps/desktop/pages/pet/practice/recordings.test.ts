/*
 * Checks how recordings share out their time and what they remember, with a decoder that turns a
 * number of bytes into a duration instead of reading real audio. start makes files from their
 * seconds and notes each url that is fetched. Its lengthOf reduces a recording to its rounded
 * length and whether it was cut, which is what the tests compare.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createRecordings } from './recordings';

const bytesPerSecond = 10_000;

/** Files by how many seconds they last, and how often each was asked for. */
function start(files: Record<string, number>) {
  const asked: string[] = [];
  const context = {
    async decodeAudioData(bytes: ArrayBuffer) {
      if (bytes.byteLength === 0) throw new Error('There is nothing.');
      return { duration: bytes.byteLength / bytesPerSecond };
    },
  };
  const load = createRecordings(context as unknown as BaseAudioContext, async url => {
    asked.push(url);
    const seconds = files[url];
    return seconds === undefined ? undefined : new Blob([new Uint8Array(seconds * bytesPerSecond)]);
  });
  const lengthOf = async (url: string) => {
    const found = await load(url);
    return found && [Math.round(found.samples.duration), found.isCut];
  };
  return { asked, lengthOf, files };
}

test('long files give their beginning, and all together a few minutes', async () => {
  const { lengthOf } = start({ short: 3, loop: 48, hour: 3600, other: 3600, third: 3600 });
  // The budget is spent in the order of asking: 3 + 48 + 150 + 150 are 351 of 360 seconds, so the
  // last file gets 9.
  assert.deepEqual(await Promise.all(['short', 'loop', 'hour', 'other', 'third'].map(lengthOf)), [
    [3, false],
    [48, false],
    [150, true],
    [150, true],
    [9, true],
  ]);
});

test('a file is fetched once, and again only if it could not be had', async () => {
  const { lengthOf, asked, files } = start({ loop: 10 });
  await Promise.all([lengthOf('loop'), lengthOf('loop')]);
  assert.equal(await lengthOf('late'), undefined);
  files.late = 5;
  assert.deepEqual(await lengthOf('late'), [5, false]);
  // Two requests at once share one fetch; only the failed one is repeated.
  assert.deepEqual(asked, ['loop', 'late', 'late']);
});
