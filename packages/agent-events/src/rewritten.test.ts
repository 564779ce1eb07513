import assert from 'node:assert/strict';
import { test } from 'node:test';
import { restoreText } from './rewritten';

const rewritten = (value: unknown) => `${JSON.stringify(value, null, 2)}\n`;
const own = "{ // mine\n  a: 'it\\'s {x}', /* , */ list: ['x', 'y',], deep: 1 }\n";

for (const [what, value, restored] of [
  ['nothing', { a: "it's {x}", list: ['x', 'y'], deep: 1 }, own],
  ['the order', { deep: 1, list: ['x', 'y'], a: "it's {x}" }, own],
  ['a value', { a: 1, list: ['x', 'y'], deep: 1 }, own.replace("'it\\'s {x}'", '1')],
  ['a list', { a: "it's {x}", list: ['y', 'z'], deep: 1 }, own.replace("'x', 'y',", ' \'y\', "z",')],
  ['what holds others', { a: "it's {x}", list: {}, deep: 1 }, own.replace("['x', 'y',]", '{}')],
] as const)
  test(`a text whose agent has written it anew and changed ${what} keeps the rest`, () =>
    assert.equal(restoreText(own, rewritten(value)), restored));

test('a text that somebody has changed since isn’t put back, nor one that can’t be read', () => {
  assert.equal(restoreText(own, '{\n  // new\n  "a": 1\n}\n'), undefined);
  assert.equal(restoreText(own, '{"a": 1}'), undefined);
  for (const damaged of [
    '',
    '{a: 1',
    '{a 1}',
    "{a: 'x\n'}",
    '{a: 1} b',
    '[1]',
    '{a: b}',
    '{a: 1 b: 2}',
    '{,}',
  ])
    assert.equal(restoreText(damaged, rewritten({ a: 1 })), undefined, damaged);
});
