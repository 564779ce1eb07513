/*
 * Checks with plain numbers whom the guard would end, without any real process. One table gives
 * findGreedy memory in megabytes and expects names in the order they are to end; the other gives
 * findSender counts of touched memory pages, now and before. Both functions only choose, so
 * nothing has to be cleaned up.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { findGreedy, findSender } from './memory-guard';

/**
 * Twenty pages: 80 - 60 - 20 × 1.5 is -10 for shared, while 45 - 31 - 1.5 is 12.5 for alone.
 * Together they take 125 of 110, and 80 once alone is gone.
 */
const megabyte = 1024 ** 2;

/** In megabytes: what each takes, and what it needs. Then how many pages it has. */
for (const [what, processes, allowed, ended] of [
  ['nobody while there is room', { shared: [120, 110], alone: [60, 30] }, 180, []],
  [
    'who takes most beyond its needs, not the largest',
    { shared: [120, 110], alone: [70, 30] },
    180,
    ['alone'],
  ],
  ['the shared one when it is to blame', { shared: [170, 110], alone: [31, 30] }, 180, ['shared']],
  ['as few as make room', { one: [90, 30], two: [300, 30], three: [80, 30] }, 180, ['two']],
  [
    'one that grows alone, before twenty that hold a little each',
    { shared: [80, 60, 20], alone: [45, 31] },
    110,
    ['alone'],
  ],
  ['nobody who takes only what it needs', { shared: [120, 120], alone: [30, 31] }, 90, []],
] as const)
  test(`pages that take too much memory together: ends ${what}`, () => {
    const list = Object.entries<readonly number[]>(processes).map(
      ([name, [bytes = 0, needs = 0, pages = 1]]) => ({
        name,
        pid: 0,
        bytes: bytes * megabyte,
        needs: needs * megabyte,
        pages,
      }),
    );
    const greedy = findGreedy(list, allowed * megabyte) as typeof list;
    assert.deepEqual(
      greedy.map(({ name }) => name),
      ended,
    );
  });

// One without an earlier count starts from 20,000: 45,000 is 25,000 more and above the 7,500 that
// count as sending, while 19,000 is below the start.
for (const [who, touched, before, sender] of [
  ['who has touched most since then', { 1: 90_000, 2: 40_000 }, { 1: 89_000, 2: 10_000 }, 2],
  ['nobody who has only started', { 1: 90_000, 2: 19_000 }, { 1: 89_000 }, undefined],
  ['a new one that does more', { 1: 90_000, 2: 45_000 }, { 1: 89_000 }, 2],
] as const)
  test(`a process for the network that others fill: blames ${who}`, () => {
    const asMap = (pages: object) =>
      new Map(Object.entries(pages).map(([pid, count]) => [Number(pid), count]));
    assert.equal(findSender(asMap(touched), asMap(before)), sender);
  });
