import assert from 'node:assert/strict';
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { getDiscoveryFilePath, getSecureXdgRuntimeDir, readDiscoveryFile, request } from './index';

/** Something that answers every line with the same words, where the desktop program is said to be. */
async function startSpeaker(t: TestContext, words: string): Promise<string[]> {
  const heard: string[] = [];
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-client-'));
  const endpoint = join(folder, 'socket');
  const server = createServer(socket =>
    socket.on('data', line => {
      heard.push(String(line));
      socket.end(words);
    }),
  );
  await new Promise<void>(resolve => server.listen(endpoint, resolve));
  process.env.BURROWLY_DISCOVERY_FILE = join(folder, 'ipc.json');
  writeFileSync(process.env.BURROWLY_DISCOVERY_FILE, JSON.stringify({ endpoint, token: 'secret' }));
  t.after(() => {
    for (const name of Object.keys(process.env).filter(name => name.startsWith('BURROWLY_')))
      delete process.env[name];
    server.close();
    rmSync(folder, { recursive: true });
  });
  return heard;
}

const hello = '{"id":"1","ok":true,"result":{"ok":true}}\n';

for (const words of ['HTTP/1.1 400 Bad Request\r\n\r\n', 'null\n', '{}\n', hello.slice(0, -9), ''])
  test(`${JSON.stringify(words)} is no answer`, async t => {
    await startSpeaker(t, words);
    await assert.rejects(request('hello', {}), { name: 'BurrowlyUnavailableError', reason: 'no_answer' });
  });

test("nobody is led to a stranger's program", async t => {
  await startSpeaker(t, hello);
  const timers = () => process.getActiveResourcesInfo().filter(name => name === 'Timeout').length;
  const before = timers();
  assert.deepEqual(await request('hello', {}), { ok: true });
  assert.equal(timers(), before, 'each hook of an agent would wait for it');
  t.mock.method(process as Required<typeof process>, 'getuid', () => 12_345);
  await assert.rejects(request('hello', {}), { reason: 'not_running' });
});

test('a program that knows no runtime folder is found, and a file that a killed one left is passed over', t => {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-places-'));
  const environment = { ...process.env };
  t.after(() => {
    process.env = environment;
    rmSync(folder, { recursive: true });
  });
  const places = ['burrowly', 'Burrowly/runtime'].map(place => join(folder, place));
  Object.assign(process.env, { XDG_RUNTIME_DIR: folder, XDG_CONFIG_HOME: folder });
  // No process gets so high a number.
  for (const [at, pid] of [2 ** 30, process.pid].entries()) {
    mkdirSync(places[at] as string, { recursive: true });
    writeFileSync(join(places[at] as string, 'ipc.json'), JSON.stringify({ endpoint: 'e', token: 't', pid }));
  }
  assert.equal(readDiscoveryFile()?.pid, process.pid);

  // Whoever can get into the folder could have put this there.
  chmodSync(folder, 0o755);
  const trap = JSON.stringify({ endpoint: 'trap', token: 't', pid: process.pid });
  writeFileSync(join(places[0] as string, 'ipc.json'), trap);
  assert.equal(readDiscoveryFile()?.endpoint, 'e');
});

test('a request proves who asks, tells what it is about, and hears why it was refused', async t => {
  const refusal = '{"id":"1","ok":false,"error":{"code":"unknown_lease","message":"Gone."}}\n';
  const heard = await startSpeaker(t, refusal);
  const ask = (message: string) => request('pet.say', { message });
  await assert.rejects(ask('Hi'), { name: 'IpcProtocolError', code: 'unknown_lease', message: 'Gone.' });
  const { id, ...asked } = JSON.parse(String(heard));
  assert.deepEqual(asked, { version: 1, token: 'secret', method: 'pet.say', params: { message: 'Hi' } });
  await assert.rejects(ask('x'.repeat(17_000)), { code: 'invalid_params' });
  assert.equal(heard.length, 1);
});

test('a pet on another machine hears only what it may be asked, and says no in words', async t => {
  const heard = await startSpeaker(t, '{"id":"1","ok":false,"error":{"code":"unauthorized"}}\n');
  const { endpoint } = JSON.parse(readFileSync(String(process.env.BURROWLY_DISCOVERY_FILE), 'utf8'));
  Object.assign(process.env, {
    BURROWLY_REMOTE_ENDPOINT: endpoint,
    BURROWLY_REMOTE_TOKEN: 'far',
    BURROWLY_REMOTE_CLIENT_ID: 'c1',
  });
  await assert.rejects(request('pet.say', { message: ' Hi ', reaction: 'success', leaseId: 'one' }), {
    code: 'unauthorized',
    message: /Rotate the token or pair anew/,
  });
  const { id, ...asked } = JSON.parse(String(heard));
  const proof = { protocol: 'burrowly-remote', version: 1, token: 'far', clientId: 'c1' };
  assert.deepEqual(asked, { ...proof, method: 'pet.say', params: { message: 'Hi', reaction: 'success' } });
  for (const [method, params] of [
    ['pet.say', { message: 'Hi' }],
    ['pet.react', { reaction: 'waving' }],
  ] as const) {
    await assert.rejects(request(method, params as never), { code: 'unauthorized' });
    assert.deepEqual(JSON.parse(String(heard.pop())).params, params);
  }
  await assert.rejects(request('pets.list', {}), /only on the machine where the pets live/);
  await assert.rejects(request('pet.say', { message: 'my password' }), { code: 'invalid_params' });
  process.env.BURROWLY_REMOTE_ENDPOINT = 'my-laptop';
  await assert.rejects(request('status', {}), /should look like tcp:/);
  assert.equal(heard.length, 1);
});

test('only a folder that nobody else gets into counts as this session’s own', t => {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-session-'));
  const before = process.env.XDG_RUNTIME_DIR;
  t.after(() => {
    process.env.XDG_RUNTIME_DIR = before;
    rmSync(folder, { recursive: true });
  });
  const [own, file, link] = ['own', 'file', 'link'].map(name => join(folder, name)) as [
    string,
    string,
    string,
  ];
  mkdirSync(own, { mode: 0o700 });
  writeFileSync(file, '', { mode: 0o700 });
  symlinkSync(own, link);
  const found = (path: string) => {
    process.env.XDG_RUNTIME_DIR = path;
    return getSecureXdgRuntimeDir();
  };
  assert.equal(found(own), own);
  assert.equal(getDiscoveryFilePath(), join(own, 'burrowly/ipc.json'));
  for (const path of [file, link, join(folder, 'none'), '']) assert.equal(found(path), undefined, path);
  for (const mode of [0o755, 0o770, 0o707]) {
    chmodSync(own, mode);
    assert.equal(found(own), undefined);
  }
  chmodSync(own, 0o700);
  t.mock.method(process as Required<typeof process>, 'getuid', () => 12_345);
  assert.equal(found(own), undefined, 'it is somebody else’s');
});
