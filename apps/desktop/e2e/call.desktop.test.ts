/** A whole call with real sound. The vendor's stand-in hears by itself when somebody speaks, as vendors do. */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { createSound } from '../src/platform/gtk/sound';
import { startSoundRoom } from '../src/platform/gtk/sound/test-room';
import { until } from '../src/platform/gtk/test-rig';
import { openCalls } from '../src/talk/testing';

test('people speak, hear the answer, and speak into it', async t => {
  const room = await startSoundRoom();
  t.after(room.stop);
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-call-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const dist = fileURLToPath(new URL('../dist', import.meta.url));
  const call = await openCalls(t, {
    sound: createSound({ dist, exchange: { folder }, language: () => 'en' }),
    model: { answer: () => ({ say: 'This takes a while. '.repeat(50) }) },
  });
  /** With how many interruptions each turn began. */
  const turns: Record<string, number> = {};
  call.onTalkEvent(() => {
    const { turnId, interruptionCount } = call.getTalkSnapshot();
    if (turnId) turns[turnId] ??= interruptionCount;
  });

  await call.toggleTalk();
  const fallSilent = room.hum();
  await call.until(() => call.told.includes('listening') && Object.keys(turns).length === 1);
  fallSilent();
  await room.hear('sound');
  room.hum();
  await call.until(() => Object.keys(turns).length === 2);
  assert.deepEqual(turns, { 'voice-session-1-1': 0, 'voice-session-1-2': 1 });
  await call.endTalk();
  await until(async () => !(await room.programs()).includes('Burrowly'));
});
