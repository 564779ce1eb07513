/*
 * Gives `findStrain` two readings ten seconds apart, built from a row's growth, and compares its
 * verdict, one row for each outcome or near miss.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { findStrain } from './strain';

/** In ten seconds, in megabytes and seconds of work. */
for (const [what, { held = 0, taken = 0, work = 0 }, plugins, strain] of [
  ['one that rests', { held: 0.3, taken: 1, work: 0.2 }, 1, undefined],
  ['one that takes more and more', { held: 1.5, taken: 2 }, 1, 'fills'],
  ['four that have just started', { held: 3.5, taken: 40, work: 4 }, 4, undefined],
  ['one that lets go of what it takes, again and again', { taken: 100 }, 1, 'fills'],
  ['one that never rests', { work: 9 }, 1, 'works'],
  ['one that has taken much at once', { held: 50, taken: 50 }, 1, 'is full'],
] as const satisfies [string, { held?: number; taken?: number; work?: number }, number, unknown][])
  test(`what a trial shows of ${what}`, () => {
    // The 80e6 taken earlier must not count, as one plugin may take only about 31e6 in ten
    // seconds. What is held counts in full: 30e6 + 50e6 is above 64 MiB, and `is full` is decided
    // before `fills`.
    const before = { heldBytes: 30e6, takenBytes: 80e6, workMs: 500 };
    const after = {
      heldBytes: before.heldBytes + held * 1e6,
      takenBytes: before.takenBytes + taken * 1e6,
      workMs: before.workMs + work * 1_000,
    };
    assert.equal(findStrain(before, after, 10, plugins), strain);
  });
