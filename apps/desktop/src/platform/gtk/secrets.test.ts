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
  // Both calls come before the first answer, so they must share one question. Two questions could
  // each make a key.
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
  // The first `reach` and the one inside `unlock` ask quietly; only then does `unlock` ask as
  // somebody who waits. The second `unlock` finds the key and asks nothing.
  assert.deepEqual(asked, [false, false, true]);
});

test('a secret that was changed, or is none, is refused, and without a key there is none at all', async () => {
  const answer = async (_: unknown, fresh: string) => fresh;
  const secrets = createSecrets({ ask: answer } as unknown as WindowProcess);
  assert.throws(() => secrets.encrypt('too early'), { message: 'No secret service is available' });
  await secrets.reach();
  const secret = Buffer.from(secrets.encrypt('open sesame'));
  assert.ok(!secret.includes('sesame'));
  // Each encryption draws a new nonce, so equal texts give different secrets.
  assert.notDeepEqual(Buffer.from(secrets.encrypt('open sesame')), secret);
  // One flipped bit in the nonce, which starts at 1, in the tag, which starts at 1 + 12 = 13, and
  // in the encrypted text at the end.
  for (const at of [1, 13, secret.length - 1]) {
    const changed = Buffer.from(secret);
    changed[at] = (changed[at] ?? 0) ^ 1;
    assert.throws(() => secrets.decrypt(changed), String(at));
  }
  // Refused by their form, before anything is decrypted: empty, shorter than the 29 bytes of
  // version, nonce and tag, or of another version.
  for (const foreign of [
    Buffer.alloc(0),
    secret.subarray(0, 20),
    Buffer.concat([Buffer.of(2), secret.subarray(1)]),
  ])
    assert.throws(() => secrets.decrypt(foreign), { message: 'This is no secret of Burrowly' });
});
