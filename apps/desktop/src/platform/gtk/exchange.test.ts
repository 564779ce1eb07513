import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { test } from 'node:test';
import { newFolder } from '../../files/testing';
import { createExchange } from './exchange';

test('when another login ends and takes the runtime folder away, everything still arrives', async t => {
  const environment = { ...process.env };
  t.after(() => {
    process.env = environment;
  });
  const runtimeFolder = newFolder('runtime');
  process.env.XDG_RUNTIME_DIR = runtimeFolder;
  const exchange = createExchange();
  for (const words of ['before', 'after']) {
    assert.equal(
      Buffer.from(await exchange.take(await exchange.store(Buffer.from(words)))).toString(),
      words,
    );
    rmSync(runtimeFolder, { recursive: true, force: true });
  }
});
