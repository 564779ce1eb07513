/*
 * Runs `selectSpriteFrames` over a table of three cases, each with the row and columns it expects.
 * The columns are joined to text, as '0,1,2,3', so that each case stays one flat tuple.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectSpriteFrames, spriteLayoutV2, spriteStateAnimations } from './sprites';

const { idle, wave } = spriteStateAnimations;
for (const [title, selection, row, columns] of [
  [
    'a pet without a neutral pose moves while it rests',
    selectSpriteFrames(undefined, idle, true),
    0,
    '0,1,2,3,4,5',
  ],
  ['a pet with a neutral pose rests still', selectSpriteFrames(spriteLayoutV2, idle, true), 0, '6'],
  ['a neutral pose is for resting only', selectSpriteFrames(spriteLayoutV2, wave, true), 3, '0,1,2,3'],
] as const)
  test(title, () => {
    assert.deepEqual([selection.row, selection.frameColumns.join()], [row, columns]);
    // A lone frame, such as column 6 of the neutral pose, must come out as not animated.
    assert.equal(selection.animated, selection.frameColumns.length > 1);
  });
