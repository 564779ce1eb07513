/*
 * Pins down what of a plugin's fields, texts and errors reaches the log, and in which shape. Whole
 * results are compared, so a field that slips through fails as much as one that gets lost.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  classifyPluginError,
  redactPluginDiagnosticText,
  sanitizePluginDiagnosticsFields,
} from './diagnostics';

test('the log gets known fields of plugins alone, and short', () => {
  // `token` is no known field, NaN and null are dropped, 12.5 is rounded to 13, and false stays
  // although it is falsy.
  const given = { pluginId: 'a.b', token: 'x', durationMs: 12.5, count: Number.NaN, ok: false, reason: null };
  assert.deepEqual(sanitizePluginDiagnosticsFields(given), { pluginId: 'a.b', durationMs: 13, ok: false });
  const files = { source: '/home/ada/plugin/main.js', ext: 'bell.wav', reason: new Error('x'.repeat(200)) };
  assert.deepEqual(sanitizePluginDiagnosticsFields(files), {
    source: 'main.js',
    ext: '.wav',
    reason: 'x'.repeat(180),
  });
});

for (const [text, redacted] of [
  ['GET https://api.example.org/v1/me?key=3 (again)', 'GET https://api.example.org/… (again)'],
  ['at http://:bad', 'at [url]'],
  ["open '/home/ada/notes.txt' and C:\\Ada\\x.txt", "open 'notes.txt' and x.txt"],
  ['with api_key=abc&x=1 or sk-abcdefghijkl', 'with [redacted]&x=1 or [redacted]'],
] as const)
  test(`"${text}" is logged without what is private`, () =>
    assert.equal(redactPluginDiagnosticText(text), redacted));

test('failures are told apart by their words', () => {
  // The order of the classes decides the third: `host` fits the network words before `unavailable`
  // is tried for the host class.
  for (const [message, kind] of [
    ['Plugin timer permission is not approved.', 'permission'],
    ['Plugin command quota exceeded.', 'quota'],
    ['JavaScript plugin host is unavailable.', 'network'],
    ['Oh', 'unknown'],
  ])
    assert.equal(classifyPluginError(new Error(message)), kind);
});
