/*
 * Feeds `parseIpcEndpoint` a table of addresses, with one test per row: the third column is the
 * expected result, or undefined where the call has to throw.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseIpcEndpoint } from './index';

const anywhere = { allowNonLoopback: true };

for (const [endpoint, options, found] of [
  ['/run/user/1/burrowly.sock', {}, { kind: 'path', path: '/run/user/1/burrowly.sock' }],
  ['tcp://127.0.0.1:1842', {}, { kind: 'tcp', host: '127.0.0.1', port: 1842 }],
  ['tcp://192.168.1.50:1842/', anywhere, { kind: 'tcp', host: '192.168.1.50', port: 1842 }],
  ['tcp://127.0.0.1:0', { allowPortZero: true }, { kind: 'tcp', host: '127.0.0.1', port: 0 }],
  // A door of this computer alone stays one.
  ['tcp://192.168.1.50:1842', {}, undefined],
  ['tcp://0.0.0.0:1842', {}, undefined],
  ['tcp://127.0.0.1:0', {}, undefined],
  ['tcp://127.0.0.1', {}, undefined],
  ['tcp://localhost:1842', anywhere, undefined],
  ['tcp://256.0.0.1:1842', anywhere, undefined],
  ['tcp://ada:pw@127.0.0.1:1842', {}, undefined],
  ['tcp://127.0.0.1:1842/x', {}, undefined],
  ['tcp://127.0.0.1:1842?x', {}, undefined],
  ['/a\0b', {}, undefined],
  ['', {}, undefined],
  ['x'.repeat(241), {}, undefined],
] as const)
  test(`the endpoint ${JSON.stringify(endpoint).slice(0, 40)} ${found ? 'leads somewhere' : 'is refused'} ${JSON.stringify(options)}`, () => {
    if (found) assert.deepEqual(parseIpcEndpoint(endpoint, options), found);
    else assert.throws(() => parseIpcEndpoint(endpoint, options), /^Error: Burrowly/);
  });
