/*
 * Mixes hosts of both lists, then expects `isLocalNetworkHost` to pick out exactly `own`, in its
 * order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isLocalNetworkHost } from './network-hosts';

const own = [
  ...['localhost', 'tea.localhost', 'LOCALHOST.:80', '127.0.0.1:9', '10.1.2.3', '0.0.0.0', '169.254.7.7'],
  ...['172.16.0.1', '172.31.255.255', '192.168.0.1', '100.64.0.1', '100.127.0.1'],
];
/**
 * 172.15 and 172.32 border on the range from 172.16 to 172.31; the last two only begin like
 * addresses.
 */
const others = [
  ...['example.org', 'localhost.example', '8.8.8.8', '11.0.0.1', '169.253.0.1', '172.15.0.1', '172.32.0.1'],
  ...['192.169.0.1', '100.63.0.1', '100.128.0.1', '10.example.org', '10.0.0.1.example'],
];

test('a plugin needs more leave for hosts of its user’s own network than for others', () => {
  assert.deepEqual(
    [...own, ...others].filter(host => isLocalNetworkHost(host)),
    own,
  );
});
