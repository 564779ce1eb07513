/*
 * Checks what parseTeamEnrollmentLink and validateTeamPack accept, with one table of cases for
 * each and one named test per row. A row that lacks its last element turns the expectation around:
 * without an id the link must give null, and without a message the pack must come back deep-equal
 * to its input.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseTeamEnrollmentLink } from './enrollment-link';
import { validateTeamPack } from './team-pack';

const link = 'burrowly://teams/enroll?intent=';
// `link.slice(8)` cuts off the scheme's name, so that row shows that the scheme may be in
// capitals, while the host `Teams` may not. 128 characters pass and 129 fail.
for (const [text, intentId] of [
  [`${link}a-B_1`, 'a-B_1'],
  [`BURROWLY${link.slice(8)}abc`, 'abc'],
  [link + 'a'.repeat(128), 'a'.repeat(128)],
  [link + 'a'.repeat(129)],
  [link],
  [`${link}a+b`],
  [`${link}a&intent=b`],
  [`${link}a&more=b`],
  [`${link}a#b`],
  ['burrowly://Teams/enroll?intent=a'],
  ['burrowly://teams/enroll/?intent=a'],
  ['burrowly://teams:80/enroll?intent=a'],
  ['burrowly://me@teams/enroll?intent=a'],
  ['https://teams/enroll?intent=a'],
  [7],
] as const)
  test(`${intentId ? 'an' : 'no'} invitation: ${String(text).slice(0, 60)}`, () =>
    assert.deepEqual(parseTeamEnrollmentLink(text), intentId ? { intentId } : null));

const pet = {
  id: 'fern',
  type: 'pet',
  name: 'Fern',
  versionId: 'v1',
  version: '1.0.0',
  sha256: 'a'.repeat(64),
  size: 1,
  itemId: 'fern',
  releaseId: 'r1',
};
/**
 * `id` and `itemId` change together because a pack item is refused when they differ. The dot is
 * allowed in a plugin's id but not in a pet's.
 */
const plugin = { ...pet, id: 'my.tea', itemId: 'my.tea', type: 'plugin', policy: 'optional' };
/**
 * The outermost object counts as depth 0, so `nested(8)` ends exactly at the limit of 8 and
 * `nested(9)` goes one beyond it.
 */
const nested = (depth: number): object => (depth === 0 ? {} : { in: nested(depth - 1) });
const invalidItem = 'Team Pack item is invalid.';
const invalidConfig = 'Team plugin configuration is invalid.';

// The 257 items are all the same pet, yet the expected message isn't the one for duplicates: the
// count is checked before an item is read.
for (const [what, changes, failure] of [
  ['a pet and a plugin of the same id', { items: [pet, { ...plugin, id: 'fern', itemId: 'fern' }] }],
  ['a digest', { digest: 'b'.repeat(64) }],
  ['no digest', { digest: null }],
  ['settings nested 8 deep', { items: [{ ...plugin, config: nested(8) }] }],
  ['settings nested 9 deep', { items: [{ ...plugin, config: nested(9) }] }, invalidConfig],
  ['129 values', { items: [{ ...plugin, config: { all: Array(129).fill(0) } }] }, invalidConfig],
  ['no settings at all', { items: [{ ...plugin, config: null }] }, invalidConfig],
  ['another version', { version: 2 }, 'Team Pack is invalid.'],
  ['a revision below 0', { revision: -1 }, 'Team Pack is invalid.'],
  ['257 items', { items: Array(257).fill(pet) }, 'Team Pack is invalid.'],
  ['something else', { more: 1 }, 'Team Pack contains unsupported fields.'],
  [
    'an item with something else',
    { items: [{ ...pet, more: 1 }] },
    'Team Pack item contains unsupported fields.',
  ],
  ['a pet twice', { items: [pet, pet] }, 'Team Pack contains duplicate items.'],
  [
    'a plugin without a policy',
    { items: [{ ...plugin, policy: 'never' }] },
    'Team plugin policy is invalid.',
  ],
  [
    'a pet with a policy',
    { items: [{ ...pet, policy: 'required' }] },
    'Team pet item contains plugin fields.',
  ],
  ['a pet with a dot', { items: [{ ...pet, id: 'my.pet', itemId: 'my.pet' }] }, invalidItem],
  ['a path for an id', { items: [{ ...plugin, id: '../x', itemId: '../x' }] }, invalidItem],
  ['two ids', { items: [{ ...pet, itemId: 'moss' }] }, invalidItem],
  ['a size of 50 MiB', { items: [{ ...pet, size: 52_428_800 }] }],
  ['a size above it', { items: [{ ...pet, size: 52_428_801 }] }, invalidItem],
  ['a loud digest', { digest: 'B'.repeat(64) }, 'Team Pack digest is invalid.'],
] as const)
  test(`a pack with ${what} is ${failure ? 'refused' : 'taken as it is'}`, () => {
    const pack = { version: 1, revision: 3, items: [pet, plugin], ...changes };
    // The exact message is compared, so a pack refused for another reason than its row names fails
    // the test.
    if (failure) assert.throws(() => validateTeamPack(pack), { message: failure });
    else assert.deepEqual(validateTeamPack(pack), pack);
  });
