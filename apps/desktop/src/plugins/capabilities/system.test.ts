import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createTestLog } from '../../log/testing';
import { createFakePlatform } from '../../platform/testing';
import { createPluginSystem } from './system';

test('a plugin learns what the machine is like, and nothing of where its user goes', async () => {
  const { platform } = createFakePlatform();
  const { log, lines } = createTestLog();
  const opened: string[] = [];
  const system = createPluginSystem({ log, platform, openExternalUrl: async url => void opened.push(url) });
  const { online, timezone, ...info } = await system.info();
  assert.deepEqual(info, {
    platform: 'linux',
    locale: 'en',
    theme: 'light',
    appVersion: platform.app.version,
  });
  assert.deepEqual([typeof online, timezone], ['boolean', Intl.DateTimeFormat().resolvedOptions().timeZone]);
  const { cpuPercent, memUsedPercent } = await system.metrics();
  assert.ok(cpuPercent >= 0 && cpuPercent <= 100, `${cpuPercent}`);
  // This test itself needs some.
  assert.ok(memUsedPercent > 0 && memUsedPercent < 100, `${memUsedPercent}`);

  await system.openExternal('https://example.org/private?key=1');
  assert.deepEqual(opened, ['https://example.org/private?key=1']);
  assert.doesNotMatch(JSON.stringify(lines), /private|key=1/);
  await system.writeClipboardText('x'.repeat(70_000));
  assert.equal((await system.readClipboardText()).length, 65_536);
});
