/*
 * Runs the server over HTTP on a temporary copy of the sample team and follows one computer from
 * its invitation to its departure. The steps build on each other: enrolling yields the credential
 * that later requests carry, and the first pack is the measure for the second. The copy matters
 * because the test edits a plugin's script, and the records lie beside it so that a second start
 * finds them.
 */
import assert from 'node:assert/strict';
import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { startTeamsServer } from './server';

const sample = join(import.meta.dirname, '../../sample-team');

test('a computer that has joined stays in over a restart, and the revision only rises', async t => {
  const place = await mkdtemp(join(tmpdir(), 'burrowly-teams-'));
  t.after(() => rm(place, { recursive: true }));
  const folder = join(place, 'team');
  await cp(sample, folder, { recursive: true });
  const start = () => startTeamsServer({ folder, recordsPath: join(place, 'records.json') });

  let teams = await start();
  // Reads `teams` when the test ends, so it closes the server of the second start. `ask` likewise
  // takes the origin anew for each request, as the port may change.
  t.after(() => teams.close());
  const ask = async (method: string, path: string, body?: object, headers?: Record<string, string>) => {
    const response = await fetch(teams.origin + path, {
      method,
      headers,
      body: body && JSON.stringify(body),
    });
    // A 304 has no body, and parsing one as JSON would throw.
    return { status: response.status, content: Object(response.status === 304 ? {} : await response.json()) };
  };
  const intent = `/v1/enrollment/intents/${teams.invite().split('=')[1]}`;
  const enroll = (desktopProof: string) =>
    ask('POST', `${intent}/complete`, {
      desktopProof,
      deviceInstallationId: 'desktop-1',
      displayName: "Ada's laptop",
    });
  assert.equal((await ask('GET', `${intent}/preview`)).content.status, 'started');
  const joined = await enroll('p'.repeat(43));
  // The same proof may be sent again and gets the same credential; another proof finds the
  // invitation taken.
  assert.deepEqual(await enroll('p'.repeat(43)), joined);
  assert.equal((await enroll('q'.repeat(43))).status, 409);

  const headers = { authorization: `Bearer ${joined.content.deviceCredential}` };
  const packNow = async () => (await ask('GET', '/v1/device/team-pack', undefined, headers)).content;
  const first = await packNow();
  assert.equal(first.revision, 1);
  const unchanged = await ask('GET', '/v1/device/team-pack', undefined, {
    ...headers,
    'if-none-match': '"1"',
  });
  assert.equal(unchanged.status, 304);

  const script = join(folder, 'handbook/main.js');
  await writeFile(script, `${await readFile(script, 'utf8')}\n`);
  const second = await packNow();
  assert.equal(second.revision, 2);
  // Of the three items, the edited script changes the version of the middle one alone.
  assert.deepEqual(
    second.items.map(
      (item: { versionId: string }, at: number) => item.versionId === first.items[at].versionId,
    ),
    [true, false, true],
  );

  await teams.close();
  teams = await start();
  // An unchanged folder keeps revision 2 after the restart.
  assert.deepEqual(await packNow(), second);
  assert.equal((await ask('DELETE', '/v1/device', undefined, headers)).status, 200);
  assert.equal((await ask('GET', '/v1/device/team-pack', undefined, headers)).status, 401);
});
