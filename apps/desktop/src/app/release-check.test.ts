/*
 * Runs the release check against a local server or a replaced `fetch` and compares the status it
 * ends in. Cases about HTTP answers go through `check`, which serves the given answer, asks twice
 * at once, opens the release page and returns the fields worth comparing. Where answers must
 * change between two checks, or the network must fail or stay unasked, the test's own mock takes
 * the place of `fetch`.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { test } from 'node:test';
import { githubRepository, releasesPageUrl } from './addresses';
import { createReleaseCheck } from './release-check';

/** One check against a server that answers as given. */
async function check(answer: RequestListener, timeoutMs = 60_000) {
  // Port 0 has the system pick a free port, which is known only after `listening`.
  const server = createServer(answer).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const opened: string[] = [];
  const releases = createReleaseCheck({
    appVersion: '4.1.0',
    apiUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    timeoutMs,
    isPublished: true,
    openExternalUrl: async url => void opened.push(url),
  });
  // Both calls are made before either settles, so they must share one request and get the same
  // answer.
  const [status, shared] = await Promise.all([
    releases.checkForGitHubReleaseUpdate(),
    releases.checkForGitHubReleaseUpdate(),
  ]);
  await releases.openUpdateReleasePage();
  // Cuts connections that `fetch` may keep for reuse, which could otherwise hold the server open.
  server.closeAllConnections();
  server.close();
  assert.deepEqual(shared, status);
  // The time of the check differs from run to run, so only its type can be compared.
  return { ...status, checkedAt: typeof status.checkedAt, opened: opened[0] };
}

const release =
  (document: unknown): RequestListener =>
  (_, response) =>
    response.end(JSON.stringify(document));

test('a newer release is found with one request, and its page is opened', async () => {
  const asked: unknown[] = [];
  const page = `${releasesPageUrl}/tag/v4.2.0`;
  const status = await check((request, response) => {
    asked.push([request.url, request.headers['user-agent'], request.headers.accept]);
    // The tag `nightly` holds no version, so the name of the release has to supply 4.2.0.
    release({ tag_name: 'nightly', name: 'v4.2.0', html_url: page })(request, response);
  });
  assert.deepEqual(asked, [
    [`/repos/${githubRepository}/releases/latest`, 'Burrowly/4.1.0', 'application/vnd.github+json'],
  ]);
  assert.deepEqual(status, {
    state: 'available',
    currentVersion: '4.1.0',
    latestVersion: '4.2.0',
    releaseUrl: page,
    checkedAt: 'number',
    opened: page,
  });
});

test('whoever asks again is told what is new by then', async t => {
  // A body can be read only once, hence one response for each check. The second is asked for only
  // if the first check let go of its shared promise.
  const answers = ['4.1.0', '4.2.0'].map(tag_name => Response.json({ tag_name }));
  t.mock.method(globalThis, 'fetch', async () => answers.shift());
  const { checkForGitHubReleaseUpdate: check } = createReleaseCheck({
    appVersion: '4.1.0',
    isPublished: true,
    openExternalUrl: async () => {},
  });
  assert.deepEqual([(await check()).state, (await check()).state], ['current', 'available']);
});

// They fail in turn by repository, scheme, host and type. The check itself still succeeds, and the
// general page is opened instead.
for (const html_url of [
  'https://github.com/other/releases/tag/v9',
  releasesPageUrl.replace('https', 'http'),
  `${releasesPageUrl.replace('://', '://evil.')}/tag/v9`,
  7,
])
  test(`${html_url} is no page of ours`, async () =>
    assert.equal((await check(release({ tag_name: '4.1.0', html_url }))).opened, releasesPageUrl));

// 131073 is one byte above the limit of 128 * 1024. The lone `{` is followed by silence, so the
// time limit must cover the body as well as the headers.
for (const [error, answer] of [
  ['No public Burrowly releases found yet.', (_, response) => response.writeHead(404).end()],
  [
    'GitHub release check failed with HTTP 301.',
    (_, response) => response.writeHead(301, { location: '/' }).end(),
  ],
  ['GitHub release response was not valid JSON.', (_, response) => response.end('<html>')],
  ['GitHub release response is too large.', (_, response) => response.end('x'.repeat(131073))],
  ['GitHub release check timed out.', (_, response) => response.write('{')],
  ['Latest GitHub release did not include a valid version tag.', release([1])],
  ['Latest GitHub release did not include a valid version tag.', release(null)],
] as [string, RequestListener][])
  test(error, async () => {
    // Only the silent server gets 300 ms; `undefined` leaves the default of a minute, so a slow
    // machine does not time out in the other cases.
    const status = await check(answer, error.endsWith('timed out.') ? 300 : undefined);
    assert.deepEqual([status.state, status.error, status.latestVersion], ['error', error, undefined]);
  });

test('a server that answers at none of its addresses is an error with words', async t => {
  // The message of this cause is empty, so its code is the only word left to show.
  const cause = Object.assign(new AggregateError([]), { code: 'ECONNREFUSED' });
  t.mock.method(globalThis, 'fetch', () => Promise.reject(new TypeError('fetch failed', { cause })));
  const releases = createReleaseCheck({
    appVersion: '4.1.0',
    isPublished: true,
    openExternalUrl: async () => {},
  });
  assert.equal((await releases.checkForGitHubReleaseUpdate()).error, 'ECONNREFUSED');
});

test('as long as nothing is published, nobody is asked', async t => {
  const fetch = t.mock.method(globalThis, 'fetch', () => Promise.reject(new Error('offline')));
  const releases = createReleaseCheck({
    appVersion: '4.1.0',
    isPublished: false,
    openExternalUrl: async () => {},
  });
  const { error } = await releases.checkForGitHubReleaseUpdate();
  assert.deepEqual([error, fetch.mock.callCount()], ['No public Burrowly releases found yet.', 0]);
});
