/**
 * Secrets are encrypted with a key that the desktop's secret service keeps. It is read once, so that everything else is
 * answered at once.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { askSecretKey } from '../../../protocol/window-process';
import type { Secrets } from '../platform';
import type { WindowProcess } from './window-process';

const algorithm = 'aes-256-gcm';
const version = 1;
const nonceLength = 12;
const tagLength = 16;
/** A locked service may be unlocked at any time, but asking it costs. */
const askAgainAfterMs = 30_000;

export function createSecrets(gtk: WindowProcess): Secrets {
  let key: Buffer | undefined;
  let lastAsked = 0;
  let asking: Promise<void> | undefined;

  async function ask(isAwaited: boolean): Promise<void> {
    lastAsked = performance.now();
    const fresh = randomBytes(32).toString('base64');
    const text = await gtk.ask(askSecretKey, fresh, isAwaited).catch(() => null);
    if (text !== null) key = Buffer.from(text, 'base64');
    asking = undefined;
  }

  /** One question at a time: each may make a new key. */
  async function reach(): Promise<boolean> {
    if (!key) await (asking ??= ask(false));
    return key !== undefined;
  }

  async function unlock(): Promise<boolean> {
    if (!(await reach())) await (asking ??= ask(true));
    return key !== undefined;
  }

  function isAvailable(): boolean {
    if (!key && performance.now() - lastAsked > askAgainAfterMs) reach();
    return key !== undefined;
  }

  function knownKey(): Buffer {
    if (!isAvailable() || !key) throw new Error('No secret service is available');
    return key;
  }

  return {
    isAvailable,
    reach,
    unlock,
    encrypt(text) {
      const nonce = randomBytes(nonceLength);
      const cipher = createCipheriv(algorithm, knownKey(), nonce);
      const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([Buffer.of(version), nonce, cipher.getAuthTag(), body]);
    },
    decrypt(secret) {
      const bytes = Buffer.from(secret);
      const bodyStart = 1 + nonceLength + tagLength;
      if (bytes[0] !== version || bytes.length < bodyStart) throw new Error('This is no secret of Burrowly');
      const decipher = createDecipheriv(algorithm, knownKey(), bytes.subarray(1, 1 + nonceLength));
      decipher.setAuthTag(bytes.subarray(1 + nonceLength, bodyStart));
      return decipher.update(bytes.subarray(bodyStart), undefined, 'utf8') + decipher.final('utf8');
    },
  };
}
