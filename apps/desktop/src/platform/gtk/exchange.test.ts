import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, rmSync, statSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { largestParcel, longestInlineText } from '../../../protocol/window-process';
import { newFolder } from '../../files/testing';
import { createExchange } from './exchange';

function newRuntimeFolder(t: TestContext): string {
  const environment = { ...process.env };
  t.after(() => {
    process.env = environment;
  });
  const runtimeFolder = newFolder('runtime');
  t.after(() => rmSync(runtimeFolder, { recursive: true, force: true }));
  process.env.XDG_RUNTIME_DIR = runtimeFolder;
  return runtimeFolder;
}

test('when another login ends and takes the runtime folder away, everything still arrives', async t => {
  const runtimeFolder = newRuntimeFolder(t);
  const exchange = createExchange();
  for (const words of ['before', 'after']) {
    assert.equal(
      Buffer.from(await exchange.take(await exchange.store(Buffer.from(words)))).toString(),
      words,
    );
    rmSync(runtimeFolder, { recursive: true, force: true });
  }
});

test('whatever its length, a message arrives whole, can be read by its user alone, and leaves nothing', async () => {
  const exchange = createExchange();
  const left = () => readdirSync(exchange.folder);
  const long = 'ä'.repeat(longestInlineText + 1);
  for (const [text, bytes, isFile] of [
    ['short', [], false],
    [long, [], true],
    ['with bytes', [Uint8Array.of(1, 2, 3)], true],
  ] as const) {
    const wire = await exchange.send({ text, bytes: [...bytes] });
    assert.equal(wire.file !== undefined, isFile);
    if (wire.file) assert.equal(statSync(join(exchange.folder, wire.file)).mode & 0o777, 0o600);
    const received = await exchange.receive(wire);
    assert.deepEqual([received.text, received.bytes.length], [text, bytes.length]);
    assert.equal(await exchange.receiveText(await exchange.sendText(text)), text);
  }
  assert.deepEqual(left(), []);
  assert.deepEqual(exchange.glanceAt(await exchange.store(Uint8Array.of(1, 2))), Buffer.of(1, 2));
  assert.deepEqual(exchange.glanceAt(await exchange.store(Uint8Array.of(3))), Buffer.of(3));
  assert.deepEqual(left(), []);

  const file = await exchange.store(Uint8Array.of(1));
  truncateSync(join(exchange.folder, file), largestParcel + 1);
  await assert.rejects(async () => exchange.receive({ file }), { message: 'The message is too large' });
  assert.deepEqual(left(), []);
});

test('pictures stay when nobody is left to read the rest', async () => {
  const exchange = createExchange();
  const picture = { bitmap: { width: 1, height: 1, scale: 1, data: Uint8Array.of(1, 2, 3, 4) } };
  const kept = exchange.keep(picture);
  await exchange.store(Uint8Array.of(1));
  exchange.discard({ file: await exchange.store(Uint8Array.of(2)) });
  assert.equal(readdirSync(exchange.folder).length, 2);
  exchange.clear();
  assert.ok(existsSync(kept.path));
  assert.equal(readdirSync(exchange.folder).length, 1);
  assert.equal(exchange.keep(picture).path, kept.path);
  assert.equal(statSync(kept.path).mode & 0o077, 0);
  rmSync(kept.path);
  assert.ok(existsSync(exchange.keep(picture).path), 'something may have tidied it away');
  assert.deepEqual(exchange.keep({ path: '/a.png' }), { path: '/a.png' });
});

test('what a killed program left behind is tidied away, and nothing of one that runs', t => {
  const runtimeFolder = newRuntimeFolder(t);
  const { pid } = spawnSync('true');
  for (const name of [
    `burrowly-exchange-${pid}-a`,
    `burrowly-exchange-${process.ppid}-b`,
    `other-${pid}`,
    'burrowly-exchange-',
  ])
    mkdirSync(join(runtimeFolder, name));
  createExchange();
  const names = readdirSync(runtimeFolder).filter(
    name => !name.startsWith(`burrowly-exchange-${process.pid}-`),
  );
  assert.deepEqual(
    names.sort(),
    ['burrowly-exchange-', `burrowly-exchange-${process.ppid}-b`, `other-${pid}`].sort(),
  );
  assert.equal(readdirSync(runtimeFolder).length, 4);
});

test('when the system tidies up among temporary files, nothing stays behind', async t => {
  const runtimeFolder = newRuntimeFolder(t);
  const exchange = createExchange();
  const file = await exchange.store(Buffer.from('before'));
  rmSync(exchange.folder);
  await exchange.store(Buffer.from('after'));
  assert.equal(Buffer.from(await exchange.take(file)).toString(), 'before');
  assert.equal(readdirSync(runtimeFolder).length, 1);
});
