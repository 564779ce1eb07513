/*
 * Pins how many names there are and that each yields only self-closed SVG shapes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sessionIconNames, sessionIconPaths } from './icons';

test('plugins may name 23 drawings, and nothing else is one', () => {
  assert.equal(sessionIconNames.length, 23);
  for (const name of sessionIconNames)
    assert.match(
      sessionIconPaths(name) ?? '',
      /^(<(path|circle|rect|line|ellipse|polyline) [^<>]+\/>)+$/,
      name,
    );
  // 'toString' exists on every object's prototype, so a plain lookup would find it.
  for (const name of ['', 'flower-2', 'toString', undefined]) assert.equal(sessionIconPaths(name), undefined);
});
