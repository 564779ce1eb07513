/*
 * Plays the part of a pet's page before a faked desktop, and checks how the looks it reports
 * become the glow that its window is told to show.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { sessionOrb } from '../../../protocol/practice';
import type { Glow } from '../../platform';
import { until } from '../../testing';
import { createTestPetWindows } from '../testing';

test('the orb of a practice breathes as its page tells, rests for whoever wants no motion, and goes', async t => {
  const application = fileURLToPath(new URL('../../..', import.meta.url));
  const { petWindows, desktop } = createTestPetWindows(t, { application });
  const pet = petWindows.createDefaultPetWindow({
    position: { x: 0, y: 0 },
    content: { paused: false },
    onPositionChanged() {},
    onHideRequested() {},
    onPauseRequested() {},
    onWindowCloseRequested() {},
  });
  const glows = () =>
    desktop
      .callsOf(pet)
      .filter(({ name }) => name === 'setGlow')
      .map(({ args }) => args[0] as Glow | undefined | null);
  const look = {
    radius: 100,
    breath: 0.5,
    bottom: 40,
    tint: [0.5, 0.7, 1],
    energy: 0.8,
    still: false,
    rippledAt: 7,
  };
  // Counts the calls before it speaks: a glow may come only after its pictures are cut, and an
  // earlier one must not pass for the answer.
  const show = async (next: unknown) => {
    const before = glows().length;
    desktop.notify(pet.page, sessionOrb, next as never);
    await until(() => glows().length > before);
    return glows().at(-1);
  };
  // At radius 100 the width is 2 × 1.22 × 100 × (0.84 + 0.13 × 0.5), about 221, and the widest, at
  // full breath, about 237.
  const breathing = (await show(look)) as Glow;
  assert.ok(breathing.widest > breathing.width && breathing.width > 150 && breathing.roundMs > 0);
  assert.deepEqual([breathing.bottom, breathing.opacity, breathing.ringStartsAt], [40, 0.8, 7]);
  assert.ok(((await show({ ...look, breath: 1 })) as Glow).width > breathing.width);
  assert.equal(((await show({ ...look, still: true })) as Glow).roundMs, 0);
  // Null needs no pictures and reaches the window as it is.
  assert.ok(!(await show(null)));
});
