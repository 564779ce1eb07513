/** What tests of all domains wait with. */
import assert from 'node:assert/strict';

// A test may put a clock of its own in its place.
const { setTimeout } = globalThis;

/** Most things are there after a few turns. For what takes longer, others need the processor. */
const quickTurns = 1000;
/** Half a minute, and more on a busy machine, which gives fewer of them. */
const mostTurns = 12_000;

/** Waits for what happens, and for no time. Says so where it never does. */
export async function until(holds: () => unknown): Promise<void> {
  for (let turns = 0; !(await holds()); turns++) {
    assert.ok(turns < mostTurns, `This never came true: ${holds}`);
    await new Promise<void>(turn => (turns < quickTurns ? setImmediate(turn) : setTimeout(turn, 2)));
  }
}
