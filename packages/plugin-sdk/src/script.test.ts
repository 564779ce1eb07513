/*
 * Gives small scripts to `findScriptFault` and compares its answer: nothing for either way of
 * handing over a plugin, otherwise a message that begins with the file and, for a syntax error or
 * an import, the line.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { findScriptFault } from './script';

for (const [code, fault] of [
  ['export default () => ({ start() {} });', undefined],
  ['BurrowlyPlugin.register({ start() {} });', undefined],
  ['export default () => ({\n  start() {\n});', /^main\.js:3\n.*SyntaxError/s],
  ['', /^main\.js: It exports no function/],
  [
    "\nimport { ask } from './ask.js';\nexport default () => ({ start: ask });",
    /^main\.js:2: It imports \.\/ask\.js/,
  ],
] as const)
  test(`a script is judged without being run: ${JSON.stringify(code)}`, () => {
    const found = findScriptFault('main.js', code);
    if (fault) assert.match(found ?? '', fault);
    else assert.equal(found, undefined);
  });
