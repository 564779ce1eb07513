/*
 * Runs the sound cache against a real folder, with a fake platform that fetches as a page would
 * and a download that answers from memory. `resolve` asks for an address and gives back the one
 * meant for pages, `fetch` reads it, `asked` lists the downloads that took place, and `kept` lists
 * the folder. The rig calls `start` before any test goes on, so the program's own sound already
 * lies among the kept files and counts towards the cache's size.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { newFolder } from '../files/testing';
import { createTestLog } from '../log/testing';
import { createFakePlatform } from '../platform/testing';
import { until } from '../testing';
import { createSessionMedia, type MediaDownload } from './media-cache';

const partUrl = 'https://media.example.com/a/part-1.mp3';
/**
 * The name under which `partUrl` is kept: the SHA-256 of the address in hex, then its ending.
 * Written out, so that a change in how names are formed fails here.
 */
const partId = 'efcf447d4a661dcc4ceef59ad024fc5c8e820fbf49a0e219b520a0e7e4f82e46.mp3';

async function createRig(t: TestContext, { maxCacheBytes }: { maxCacheBytes?: number } = {}) {
  const home = newFolder('session-media');
  t.after(() => rmSync(home, { recursive: true }));
  const { platform, desktop } = createFakePlatform();
  const { log, messages } = createTestLog();
  mkdirSync(join(home, 'sounds'));
  // Has to exist before `start`, which copies what it finds in this folder.
  writeFileSync(join(home, 'sounds', 'rain.ogg'), 'OggS rain');
  const media = createSessionMedia({
    log,
    schemes: platform.schemes,
    userDataPath: home,
    own: { folder: join(home, 'sounds'), address: 'https://catalog.example/sounds/' },
    ...(maxCacheBytes && { maxCacheBytes }),
  });
  await media.start();

  const asked: string[] = [];
  const resolve = (url: string, answer: Partial<MediaDownload> = {}) =>
    media.resolveSessionMedia(url, 'quiet', async (_, maxBytes) => {
      // The cache passes its own limit of 48 MiB, which is 50,331,648 bytes.
      assert.ok(maxBytes > 40e6 && maxBytes < 100e6, 'half an hour of sound');
      // Reached only when the cache really downloads, so a kept sound leaves no trace here.
      asked.push(url);
      return { status: 200, ok: true, contentType: 'audio/mpeg', body: Buffer.from('ID3 sound'), ...answer };
    });
  const kept = () => readdirSync(join(home, 'session-media')).sort();
  async function upgradeSounds(): Promise<void> {
    // The new sound is 12 bytes long and the old one 9. `start` compares lengths to decide whether
    // to copy, so the two have to differ.
    writeFileSync(join(home, 'sounds', 'rain.ogg'), 'OggS thunder');
    await media.start();
  }
  const folder = join(home, 'session-media');
  return { folder, fetch: desktop.fetch, asked, resolve, kept, messages, upgradeSounds };
}

test('a sound is downloaded once, however many ask for it', async t => {
  const { fetch, asked, resolve } = await createRig(t);
  // Both ask before the file exists, and the second joins the download that the first has begun.
  const addresses = await Promise.all([resolve(partUrl), resolve(partUrl)]);
  // This answer would be an error if it were used; the file is already kept, so no download takes
  // place.
  addresses.push(await resolve(partUrl, { ok: false }));
  assert.deepEqual(asked, [partUrl]);
  assert.deepEqual(new Set(addresses), new Set([`burrowly-session-media://media/${partId}`]));
  const { status, headers, body } = await fetch(addresses[0] as string);
  assert.equal(status, 200);
  assert.equal(headers?.['Content-Type'], 'audio/mpeg');
  assert.equal(String(body), 'ID3 sound');
});

test('pages get what is kept, and nothing else', async t => {
  const { fetch, resolve, folder } = await createRig(t);
  const address = await resolve(partUrl);
  // Lies in the right folder with a known ending, but its name isn't 64 hex digits, so pages can't
  // reach it.
  writeFileSync(join(folder, 'notes.mp3'), 'x');
  assert.equal((await fetch(address, { method: 'POST' })).status, 405);
  // Each differs from the good address in one way. "efce" is well formed but names no file; the
  // others don't fit the address pattern at all.
  for (const other of [
    `${address}?a=1`,
    `${address}#a`,
    address.replace('//media/', '//medium/'),
    address.replace('efcf', 'EFCF'),
    address.replace('efcf', 'efce'),
    'burrowly-session-media://media/notes.mp3',
    `burrowly-session-media://media/../session-media/${partId}`,
  ])
    assert.equal((await fetch(other)).status, 404, other);
});

for (const [what, url, answer, message] of [
  ['a missing file', partUrl, { status: 404, ok: false }, 'Session media download failed (HTTP 404).'],
  ['nothing at all', partUrl, { body: Buffer.of() }, 'Session media download failed (HTTP 200).'],
  [
    'a page that says so',
    partUrl,
    { contentType: 'text/html; charset=utf-8' },
    'Session media must be a sound, not a web page.',
  ],
  [
    'a page in disguise',
    partUrl,
    { body: Buffer.from('\n<!doctype html>') },
    'Session media must be a sound, not a web page.',
  ],
  [
    'another kind of file',
    'https://media.example.com/part.mp3.exe',
    {},
    'Session media must be an mp3, m4a, ogg, or wav file.',
  ],
] as const)
  test(`${what} is no sound, and the next request tries again`, async t => {
    const { resolve, kept } = await createRig(t);
    // Not empty: the program's own sound is there from the start.
    const before = kept();
    await assert.rejects(resolve(url, answer), { message });
    assert.deepEqual(kept(), before);
    // A failed download is forgotten, so the same address is fetched anew, this time with a good
    // answer. The address ending in ".exe" is left out, as it would be refused again.
    if (url === partUrl) assert.ok(await resolve(url));
  });

test('addresses differ by their query, and endings by more than their case', async t => {
  const { resolve, fetch } = await createRig(t);
  // The hash covers the whole address as written, so case and query each make a separate file,
  // while the ending is always lower case.
  const names = await Promise.all(
    ['a.MP3', 'a.mp3', 'a.mp3?v=2'].map(name => resolve(`https://media.example.com/${name}`)),
  );
  assert.equal(new Set(names).size, 3);
  assert.ok(names.every(name => name.endsWith('.mp3')));
  for (const [ending, type] of Object.entries({ m4a: 'mp4', ogg: 'ogg', wav: 'wav' })) {
    const { headers } = await fetch(await resolve(`https://media.example.com/a.${ending}`));
    assert.equal(headers?.['Content-Type'], `audio/${type}`);
  }
});

test('what was heard last stays when room is short', async t => {
  // Each sound has 9 bytes. The program's own and the first two make 27, which fits in 30;
  // "latest" makes 36, so exactly one has to go.
  const { folder, resolve, kept, messages } = await createRig(t, { maxCacheBytes: 30 });
  const nameOf = (address: string) => address.split('/').pop() as string;
  const sound = async (name: string) => nameOf(await resolve(`https://media.example.com/${name}.mp3`));
  const [favourite, forgotten] = [await sound('favourite'), await sound('forgotten')];
  // "favourite" starts out older than "forgotten" and would go first, unless asking for it again
  // below renews its time.
  utimesSync(join(folder, favourite), 1, 1);
  utimesSync(join(folder, forgotten), 2, 2);
  writeFileSync(join(folder, 'notes.txt'), 'somebody else’s');
  // The oldest file of all, but its name isn't one that the cache gives, so it is neither counted
  // nor removed.
  utimesSync(join(folder, 'notes.txt'), 0, 0);
  await sound('favourite');
  const latest = await sound('latest');
  // Eviction runs on after the sound has been handed out, so its message has to be waited for.
  await until(() => messages().includes('session media evicted'));
  assert.deepEqual(
    [favourite, latest, 'notes.txt', forgotten].map(name => kept().includes(name)),
    [true, true, true, false],
  );
});

test("the program's own sounds need no network", async t => {
  const { asked, fetch, resolve, upgradeSounds } = await createRig(t);
  const rain = async () =>
    String((await fetch(await resolve('https://catalog.example/sounds/rain.ogg'))).body);
  assert.equal(await rain(), 'OggS rain');
  // Starting again replaces the copy under the same name, so the address stays the same and the
  // content changes.
  await upgradeSounds();
  assert.equal(await rain(), 'OggS thunder');
  // Own sounds are stored under the name of their catalogue address, so they count as kept and are
  // never downloaded.
  assert.deepEqual(asked, []);
});
