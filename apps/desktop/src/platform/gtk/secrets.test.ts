import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createSecrets } from './secrets';
import type { WindowProcess } from './window-process';

test('a keyring that was unlocked can be used at once, and gets one key alone', async () => {
  let isLocked = true;
  let made = 0;
  const ask = async (_: unknown, fresh: string) => {
    if (isLocked) return null;
    made++;
    return fresh;
  };
  const secrets = createSecrets({ ask } as unknown as WindowProcess);
  assert.equal(await secrets.reach(), false);
  isLocked = false;
  assert.deepEqual(await Promise.all([secrets.reach(), secrets.reach()]), [true, true]);
  assert.equal(made, 1);
  assert.equal(secrets.decrypt(secrets.encrypt('open sesame')), 'open sesame');
});

test('only somebody who waits is asked for a password', async () => {
  const asked: boolean[] = [];
  const ask = async (_: unknown, fresh: string, isAwaited: boolean) => {
    asked.push(isAwaited);
    return isAwaited ? fresh : null;
  };
  const secrets = createSecrets({ ask } as unknown as WindowProcess);
  assert.deepEqual(
    [await secrets.reach(), await secrets.unlock(), await secrets.unlock()],
    [false, true, true],
  );
  assert.deepEqual(asked, [false, false, true]);
});
