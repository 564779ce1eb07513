import assert from 'node:assert/strict';
import { test } from 'node:test';
import { internet } from '../../../network';
import { startTestPlugin } from '../testing';
import { createNetCalls } from '.';

const url = 'https://one.example/';

/** Every name leads to this machine, so nothing is ever sent. */
const startNet = (options: Parameters<typeof startTestPlugin>[0]) =>
  createNetCalls(startTestPlugin(options).context, { ...internet, resolve: async () => ['127.0.0.1'] });

for (const [what, options, message] of [
  ['approved and still asked for', {}, 'Plugin HTTP host resolves to a restricted address.'],
  ['no longer asked for', { manifest: { network: { hosts: [] } } }, 'Plugin HTTP host is not approved.'],
] as const)
  test(`a host that is ${what}`, async () => {
    // `One.example` is approved with a capital and asked for in lower case, so the first case also
    // shows that letter case doesn't matter.
    const calls = startNet({ permissions: ['network'], networkHosts: ['One.example'], ...options } as object);
    for (const route of ['net.fetch', 'http.fetch'] as const)
      await assert.rejects(calls[route](url) as Promise<unknown>, { message });
  });

// A refused connection proves that the call passed the checks and got as far as the socket.
test('only some of its calls reach the local network, even with leave for it', async () => {
  const calls = startNet({ permissions: ['network', 'network:local'], networkHosts: ['127.0.0.1:9'] });
  await assert.rejects(calls['net.fetch']('http://127.0.0.1:9/') as Promise<unknown>, /ECONNREFUSED/);
  await assert.rejects(calls['http.fetch']('http://127.0.0.1:9/') as Promise<unknown>, {
    message: 'Plugin HTTP fetch requires HTTPS (or HTTP with network:local).',
  });
});

test('an approved host of the local network takes leave for that, too', async () => {
  const calls = startNet({ permissions: ['network'], networkHosts: ['127.0.0.1:9'] });
  for (const address of ['http://127.0.0.1:9/', 'https://127.0.0.1:9/'])
    await assert.rejects(calls['net.fetch'](address) as Promise<unknown>, /requires HTTPS|restricted/);
});

// These throw at once instead of rejecting, since `needs` runs before there is a promise.
test('without permission nothing is written or read', () => {
  const reader = startNet({ permissions: ['network'] });
  assert.throws(() => reader['net.stream'](url, { method: 'POST' }, 'cb-1'), {
    message: 'Plugin permission is not approved: network:write',
  });
  assert.throws(() => startNet({})['net.fetch'](url), {
    message: 'Plugin permission is not approved: network',
  });
});
