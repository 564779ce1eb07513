/*
 * Puts damaged and whole copies of the real tray picture into a temporary application folder, and
 * checks which of them `createIcons` accepts.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { createIcons } from './icons';

test('a damaged picture gives way to the drawn one', t => {
  t.mock.method(console, 'error', () => {});
  const whole = readFileSync(join(import.meta.dirname, '../../assets/tray-icon.png'));
  const application = mkdtempSync(join(tmpdir(), 'burrowly-icons-'));
  t.after(() => rmSync(application, { recursive: true }));
  mkdirSync(join(application, 'assets'));
  const path = join(application, 'assets/tray-icon.png');
  // The first one lacks only its last byte, so it still begins as a PNG and just the look at its
  // end can refuse it.
  for (const bytes of [whole.subarray(0, -1), Buffer.from('<html>'), Buffer.alloc(0)]) {
    writeFileSync(path, bytes);
    assert.ok('bitmap' in createIcons(application).createTrayIcon());
  }
  writeFileSync(path, whole);
  assert.deepEqual(createIcons(application).createTrayIcon(), { path });
});
