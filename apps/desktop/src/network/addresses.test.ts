/*
 * Sorts sample addresses into public, local or neither, with one test for each row of a table.
 * Both predicates are asked about every row, so "neither" means that both say no. A last test
 * covers the hosts that hand out cloud keys.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isLocalAddress, isMetadataHost, isPublicAddress } from '.';

for (const [address, place] of [
  ['93.184.215.14', 'public'],
  ['192.0.0.9', 'public'],
  ['2606:2800:21f::1', 'public'],
  ['2001:20::1', 'public'],
  ['64:ff9b::808:808', 'public'],
  ['127.0.0.1', 'local'],
  ['10.255.255.255', 'local'],
  ['172.31.0.1', 'local'],
  ['100.64.0.1', 'local'],
  ['::1', 'local'],
  ['::ffff:127.0.0.1', 'local'],
  ['::ffff:7f00:1', 'local'],
  ['fe80::1%eth0', 'local'],
  ['192.168.0.1', 'local'],
  ['fdff::1', 'local'],
  ['febf::1', 'local'],
  ['172.32.0.1', 'public'],
  ['100.128.0.1', 'public'],
  ['64:ff9b::c000:9', 'public'],
  ['ff02::1', 'neither'],
  ['feff::1', 'neither'],
  ['224.0.0.1', 'neither'],
  ['0.0.0.0', 'neither'],
  ['192.0.0.8', 'neither'],
  ['255.255.255.255', 'neither'],
  ['2001:db8::1', 'neither'],
  ['fec0::1', 'neither'],
  ['64:ff9b::a00:1', 'neither'],
  ['example.org', 'neither'],
] as const)
  test(`${address} is ${place}`, () => {
    assert.equal(isPublicAddress(address), place === 'public');
    assert.equal(isLocalAddress(address), place === 'local');
  });

test('the keys of clouds are known by every spelling of their address', () => {
  for (const host of ['169.254.169.254', '::ffff:a9fe:a9fe', '169.254.170.2', 'fd00:ec2::254'])
    assert.ok(isMetadataHost(host), host);
  assert.ok(isMetadataHost('metadata.google.internal'));
  // Link-local like the first host above, but metadata hosts match by their whole address, not by
  // their network.
  assert.ok(!isMetadataHost('169.254.1.1'));
});
