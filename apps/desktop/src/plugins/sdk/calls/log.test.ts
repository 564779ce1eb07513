/*
 * Checks that small values reach the log unchanged and that huge ones are shortened, whether text,
 * bytes or nested.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { startTestPlugin } from '../testing';
import { createLogCalls } from './log';

test('a plugin’s log lines keep their values, and no flood', () => {
  const { context, log, lines } = startTestPlugin();
  const write = createLogCalls(context, log)['log.info'];
  write('Hi', { count: 3, done: null }, [true]);
  write('x'.repeat(1e6), new Uint8Array(1e6), { more: 'y'.repeat(1e6) });
  const [short, long] = lines.map(({ fields }) => fields?.args);
  assert.deepEqual(short, ['Hi', { count: 3, done: null }, [true]]);
  // More than the limit of 4000 characters, to leave room for JSON's own quotes and brackets.
  assert.ok(JSON.stringify(long).length < 5000);
});
