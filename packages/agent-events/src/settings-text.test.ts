import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type MadeParts, readSettings, removeSetting, setSetting } from './settings-text';

const value = { command: 'node', args: ['a', 'b'] };

for (const text of [
  '',
  '{}\n',
  '{"a":[1,2],"deep":{"x":1}}',
  '{\n  "a": 1 // mine\n}\n',
  '{\n  "a": 1, /* mine */ // too\n}\n',
  '{"a": 1 // mine\n}',
  '{\n  "deep": {\n    // "x": {}\n  }\n}',
  '{\n\t"a": 1,\n\t"deep": {\n\t\t"x": 1, /* , */\n\t\t"y": [\n\t\t\t{}\n\t\t],\n\t},\n}',
  '{\r\n    "deep": {\r\n        "x": 1\r\n    },\r\n    "z": 1\r\n}\r\n',
])
  test(`what is put into ${JSON.stringify(text)} can be taken out without a trace`, () => {
    for (const path of [['new'], ['deep', 'new']]) {
      const made: MadeParts = new Set();
      const changed = setSetting(text, path, value, made);
      // One line in another manner would mark the whole file as changed elsewhere.
      if (text.includes('\r\n')) assert.doesNotMatch(changed, /[^\r]\n/);
      const found = readSettings(changed);
      assert.deepEqual(path.length === 1 ? found.new : (found.deep as typeof found).new, value);
      assert.equal(removeSetting(changed, path, made), text);
    }
  });

for (const [name, text, left] of [
  ['an empty object', '{"servers": {"ours": {}}}', '{"servers": {}}'],
  [
    'what is commented out',
    '{"servers": {\n  // "pg": {},\n  "ours": {}\n}}',
    '{"servers": {\n  // "pg": {},\n}}',
  ],
  [
    'what stands behind a comment',
    '{"servers": {\n  // "pg"\n  "ours": {}, "b": 1}}',
    '{"servers": {\n  // "pg"\n   "b": 1}}',
  ],
  ['another server', '{"servers": {"ours": {}, "b": {}}}', '{"servers": { "b": {}}}'],
] as const)
  test(`${name} stays when ours goes`, () => {
    assert.equal(removeSetting(text, ['servers', 'ours']), left);
    // Also where the object was made for ours, as long as somebody has written there since.
    if (name !== 'an empty object')
      assert.equal(removeSetting(text, ['servers', 'ours'], new Set(['servers'])), left);
  });

test('comments and neighbours survive changes in the middle', () => {
  const text = '{\n  // first\n  "a": 1, // one\n  "b": [1, 2], // two\n  "c": 3 // three\n}\n';
  assert.equal(removeSetting(text, ['b']), '{\n  // first\n  "a": 1, // one // two\n  "c": 3 // three\n}\n');
  assert.equal(
    removeSetting(text, ['c']),
    '{\n  // first\n  "a": 1, // one\n  "b": [1, 2] // two // three\n}\n',
  );
  assert.equal(setSetting(text, ['b', 2], 3), text.replace('2]', '2, 3]'));
  assert.equal(setSetting(text, ['b'], null), text.replace('[1, 2]', 'null'));
  assert.equal(setSetting(text, ['b'], { d: 1 }), text.replace('[1, 2]', '{"d":1}'));
  assert.equal(removeSetting(text, ['no', 'such']), text);
  // Of two with one name, agents heed the last.
  assert.equal(setSetting('{"a": 1, "a": 2}', ['a'], 3), '{"a": 1, "a": 3}');
  assert.equal(setSetting(text, ['d'], 4), text.replace('3 // three', '3, // three\n  "d": 4'));
});

test('a damaged text is refused, a blank one is not', () => {
  for (const text of ['{"a": 1', '[]', '{} x']) assert.throws(() => setSetting(text, ['b'], 1), SyntaxError);
  assert.throws(() => setSetting('{"a": 1}', ['a', 'b'], 1), /has no place/);
  assert.equal(setSetting(' ', ['b'], 1), '{\n  "b": 1\n}\n');
});
