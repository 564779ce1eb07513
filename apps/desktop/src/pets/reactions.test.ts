/*
 * Holds down how a reaction turns into what a pet shows and says: the sprite state that wins, the
 * cell of the atlas it is drawn from, and the line that is spoken. The tests feed small tables of
 * input to functions that answer at once. One test decodes the bundled atlas instead and compares
 * its pixels with the declared rows and frame counts, so picture and table can only change
 * together.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { validateSayMessage } from '@burrowly/client/protocol';
import sharp from 'sharp';
import { allowedReactions } from '../../protocol/reactions';
import { localizedReactionMessagePools, reactionMessagePools } from '../i18n';
import {
  defaultPetSprite,
  getCodexPetSpritePosition,
  getCodexV2GazeSpritePosition,
  getConfiguredSpriteStates,
  mirrorCodexV2GazeIndex,
  mirrorDirectionalSpriteState,
  normalizeReactionAnimationOverrides,
  pickReactionMessage,
  resolveEffectiveSpriteState,
  shouldTrackCodexV2Gaze,
  validateReactionAnimationOverrides,
} from './index';

// A display reaction goes before the badge and may use its override freely. In these rows a badge
// brings only waiting, review or running: a success that would jump, or a thinking overridden with
// failed, leaves the pet idle. An idle badge stays idle even when its override says running.
for (const [display, badge, overrides, state] of [
  [undefined, 'testing', undefined, 'waiting'],
  [undefined, 'thinking', undefined, 'review'],
  [undefined, 'success', undefined, 'idle'],
  [undefined, undefined, undefined, 'idle'],
  ['success', 'thinking', undefined, 'jumping'],
  [undefined, 'thinking', { thinking: 'failed' }, 'idle'],
  ['thinking', undefined, { thinking: 'failed' }, 'failed'],
  [undefined, 'error', { error: 'running' }, 'running'],
  [undefined, 'idle', { idle: 'running' }, 'idle'],
] as const)
  test(`display ${display}, badge ${badge}, overrides ${JSON.stringify(overrides)}: ${state}`, () =>
    assert.equal(resolveEffectiveSpriteState(display, badge, overrides), state));

test('chosen animations are kept only where they differ, and refused when they are none', () => {
  // Nothing is left to keep here: review is what thinking shows anyway, and running-left is
  // dropped without an error.
  assert.equal(normalizeReactionAnimationOverrides({ thinking: 'review', error: 'running-left' }), undefined);
  assert.deepEqual(normalizeReactionAnimationOverrides({ dancing: 'idle', error: 'idle' }), {
    error: 'idle',
  });
  assert.equal(validateReactionAnimationOverrides({}), undefined);
  // Validation throws for the same unknown reaction that normalizing drops silently above.
  for (const [value, message] of [
    [null, 'Invalid reaction animation overrides.'],
    [{ dancing: 'idle' }, 'Invalid reaction animation reaction.'],
    [{ error: 'running-right' }, 'Invalid reaction animation state.'],
  ] as const)
    assert.throws(() => validateReactionAnimationOverrides(value), { message });
});

test('a relaxed wait changes one row of a copy', () => {
  assert.equal(getConfiguredSpriteStates(2200).waiting.durationMs, 2200);
  // Asked after the call above, so a write into the shared default would show up here as 2200.
  assert.equal(defaultPetSprite.states.waiting.durationMs, 1010);
});

test('a paused pet of version 2 stands in its neutral pose', () => {
  const still = getCodexPetSpritePosition(defaultPetSprite, defaultPetSprite.states.idle, true);
  // Start and end are the same column, so there is nothing to play.
  assert.deepEqual(still, { row: 0, startColumn: 6, endColumn: 6, animated: false });
});

test('a mirrored pet runs and looks the same way', () => {
  assert.deepEqual((['running-left', 'running-right', 'idle'] as const).map(mirrorDirectionalSpriteState), [
    'running-right',
    'running-left',
    'idle',
  ]);
  // Sixteen directions go round in a circle, and mirroring takes i to (16 - i) % 16: 1 becomes 15,
  // 4 becomes 12, while 0 and 8 stay. Numbers past 15 or between two directions have no mirror
  // image.
  assert.deepEqual([0, 1, 4, 8, 12, 16, 2.5].map(mirrorCodexV2GazeIndex), [
    0,
    15,
    12,
    8,
    4,
    undefined,
    undefined,
  ]);
  // Mirrored, 4 becomes 12, which is 8 + 4: column 4 of the second row of eight. The column alone
  // would be the same without mirroring, so it is the row that proves it.
  assert.deepEqual(getCodexV2GazeSpritePosition(4, true), { row: 10, column: 4 });
});

test('every reaction has twelve short lines, and no line comes twice', () => {
  const lines = allowedReactions.flatMap(reaction => {
    assert.equal(reactionMessagePools[reaction].length, 12, reaction);
    return reactionMessagePools[reaction];
  });
  // The lines of all reactions are pooled, so one shared by two reactions fails as well.
  assert.equal(new Set(lines).size, lines.length);
  for (const line of lines) {
    // From 3 to 36 characters on one line, with a plain capital first and a letter of any script
    // last, so no closing punctuation.
    assert.match(line, /^[A-Z][^\n]{1,34}[\p{L}]$/u);
    // Held to what agents may say.
    assert.equal(validateSayMessage(line), line);
  }
});

test('a random number picks the line, also at the very end of its range', () => {
  const lines = reactionMessagePools.success;
  // With twelve lines, 0.9999 gives 11.9988 and so index 11. A full 1 would give index 12, past
  // the end, and has to come back to the first line.
  for (const [random, line] of [
    [0, lines[0]],
    [0.9999, lines[11]],
    [1, lines[0]],
  ] as const)
    assert.equal(
      pickReactionMessage('success', () => random),
      line,
    );
});

test('each animation plays its own row of the atlas, from the first frame to the last that is drawn', async () => {
  const { columns, frameWidth, frameHeight, fileName, states, neutralPose } = defaultPetSprite;
  const atlas = sharp(join(import.meta.dirname, '../../assets', fileName));
  // Only the alpha channel is kept, one byte for each pixel, which is why y * width + x finds a
  // pixel below.
  const { data, info } = await atlas.extractChannel('alpha').raw().toBuffer({ resolveWithObject: true });
  const isDrawn = (row: number, column: number) => {
    // One pixel with an alpha above 8 of 255 is enough; fainter traces count as empty.
    for (let y = row * frameHeight; y < (row + 1) * frameHeight; y++)
      for (let x = column * frameWidth; x < (column + 1) * frameWidth; x++)
        if (data[y * info.width + x]! > 8) return true;
    return false;
  };
  const rows = Object.values(states).map(({ row }) => row);
  assert.equal(new Set(rows).size, rows.length);
  for (const [state, { row, frames }] of Object.entries(states)) {
    // The neutral pose may share a row with an animation without being one of its frames, so its
    // cell is left out. A row of 6 frames must then give exactly 0 to 5: a gap in the middle fails
    // just like a leftover picture behind the last frame.
    const drawn = Array.from({ length: columns }, (_, column) => column).filter(
      column => isDrawn(row, column) && !(neutralPose?.row === row && neutralPose.column === column),
    );
    assert.deepEqual(
      drawn,
      Array.from({ length: frames }, (_, frame) => frame),
      state,
    );
  }
});

test('only a pet at rest looks after the pointer', () => {
  const resting: Parameters<typeof shouldTrackCodexV2Gaze>[0] = {
    spriteVersion: 2,
    idleCursorGazeEnabled: true,
    paused: false,
    reactionState: 'idle',
    motionState: 'idle',
    pluginSpriteOverride: false,
  };
  // The unchanged state has to pass first. Each refusal below then comes from its single change.
  assert.ok(shouldTrackCodexV2Gaze(resting));
  for (const change of [
    { spriteVersion: 1 },
    { idleCursorGazeEnabled: false },
    { paused: true },
    { reactionState: 'waiting' },
    { motionState: 'run-left' },
    { pluginSpriteOverride: true },
  ] as const)
    assert.ok(!shouldTrackCodexV2Gaze({ ...resting, ...change }), JSON.stringify(change));
});

test('a pet speaks the language of its user', () => {
  const line = (locale?: 'fr' | 'en') => pickReactionMessage('success', () => 0, locale);
  assert.equal(line('fr'), localizedReactionMessagePools.fr?.success[0]);
  assert.notEqual(line('fr'), line());
});
